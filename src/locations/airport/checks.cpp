#include "behaviours/animation/blink.h"
#include "behaviours/sounds/object_sound.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/work.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"
#include "locations/airport/luggage.h"

// The scanners of the security check: one for bags, and one for people.
namespace {

// A belt through a tunnel. Inside, each thing is checked (a suitcase by its contents); at the far end it falls out. On
// the way, no finger can take the thing. The monitor is the first picture on the object or below it, and the belt the
// first socket.
class KTCAirportMiniScanner : public KTBehaviour {
    COMPONENT(KTCAirportMiniScanner, KTBehaviour)
    ForbiddenWords forbiddenNames;
    Ref<Sprite> goodSprite, badSprite;  // what the monitor shows
    Ref<AudioClip> sound;
    Ref<GameObject> redLight, greenLight;  // lit while the belt is free, and while it runs
    Ref<AudioClip> goodAudio, badAudio;
    Ref<Transform> endPos;      // behind the tunnel
    Ref<KTSocket> otherBelt;    // one more at the same place, for things that the first one refuses
    bool staysUpright = false;  // suitcases don't lie down on the belt

    void Start() override {
        humming = LoopSound(sound);
        ride.signs = {.seen = greenLight, .hidden = redLight};
        ride.signs.Switch(false);
        auto monitor = Within<SpriteRenderer>();
        if (monitor && IsListed(List{goodSprite, badSprite}, monitor->GetSprite())) DisableMonitor();  // saved with it
    }

    void WhenLoaded() override {
        for (auto& belt : Belts())
            if (belt) Listen(belt->OnReceivedObject, &Self::OnReceivedSocket);
    }

  private:
    static constexpr float kSecondsToMiddle = 2;  // and as many from there to the end
    static constexpr float kToEnd = 2.5f;         // units to the right, without an endPos

    List<Ref<KTSocket>> Belts() const { return {Within<KTSocket>(), otherBelt}; }

    void OnReceivedSocket(KTDraggableObject* thing) {
        riding = thing;
        ride.signs.sound = IsSuitcase(thing) ? humming : OwnSound();  // only a heavy thing lets the belt hum
        ride.Begin(this, 2 * kSecondsToMiddle, &Self::SetDynamic);
        ride.lock.Close(thing);
        if (IsSuitcase(thing) && !staysUpright) thing->SetWorldRotation(kLyingSuitcase);
        for (auto& belt : Belts()) ride.lock.Close(belt.get());
        Tween::MoveTo(thing, OnlyX(End()), 2 * kSecondsToMiddle).Ease(Ease::Linear);
        After(kSecondsToMiddle, &Self::TestTheLuggage);
    }

    void TestTheLuggage() {
        if (!riding) return;
        auto inside = riding->Within<KTSocket>(Inactive::Include);
        bool isBad =
            inside ? IsAnyForbidden(inside->DraggablesList(), forbiddenNames) : NameContainsAny(riding, forbiddenNames);
        ShowResult(isBad ? badSprite : goodSprite);
        PlaySoundHere(isBad ? badAudio : goodAudio);
        Postpone(3, &Self::DisableMonitor);
    }

    void DisableMonitor() { ShowResult(nullptr); }
    void ShowResult(const Ref<Sprite>& picture) {
        if (auto monitor = Within<SpriteRenderer>()) monitor->SetSprite(picture);
    }

    float End() const { return endPos ? endPos->Position().x : WorldPosition().x + kToEnd; }
    void SetDynamic() {
        auto thing = std::exchange(riding, nullptr);
        auto belt = thing ? thing->CurrentSocketParent() : nullptr;
        if (!belt) return;
        Tween::Stop(thing);
        thing->SetWorldPositionX(End());
        belt->Discard(thing);
    }

    Ref<KTDraggableObject> riding;
    OwnSound humming;
    TimedWork ride;
};
DESCRIBE_WITH_UNUSED(KTCAirportMiniScanner, forbiddenNames, goodSprite, badSprite, sound, redLight, greenLight,
                     goodAudio, badAudio, UNUSED_FIELD(Ref<Transform>, middlePos), endPos, otherBelt, staysUpright)
    .NotSaved();

// A frame to stand in. A bar of light moves over the person in it, four times, and finds forbidden things.
class KTCAirportPeopleScanner : public KTBehaviour {
    COMPONENT(KTCAirportPeopleScanner, KTBehaviour)
    ForbiddenWords forbiddenNames;
    Ref<GameObject> xrayToMove, xrayBGToMove;  // the bar, and its glow
    Ref<KTSocket> socket;
    Vector3 moveToDown, moveToUp;  // the ends of the bar's way, in its parent's space
    Ref<GameObject> redLight, redLightDoor;
    Ref<KTCMallSoundManager> scanningSound;
    Ref<AudioClip> goodAudio, badAudio;
    Vector2 barScale{0.6f, 0.08f};  // of the bar and its glow during a scan

    void Start() override {
        if (socket) StopScan();
    }

    void WhenLoaded() override {  // not yet in Start, because a restart scans nobody who stands there
        if (!socket) return;
        Listen(socket->OnReceivedObject, &Self::SocketReceive);
        Listen(socket->OnRemovedObject, &Self::StopScan);
    }

  private:
    static constexpr float kSweep = 1.5f;

    void SocketReceive(KTDraggableObject* character) {
        StopScan();
        StartRoutine(Scan(character));
    }
    void StopScan() {
        StopAllRoutines();
        HideBars();
        SetAlarm(false);
    }

    void HideBars() {
        PlayOrStop(scanningSound, false);
        EachBar([&](GameObject* bar) {
            Tween::Stop(bar);
            bar->SetActive(false);
        });
    }

    template <class F>
    void EachBar(F&& visit) {
        for (auto& bar : {xrayToMove, xrayBGToMove})
            if (bar) visit(bar.get());
    }

    Routine Scan(Ref<KTDraggableObject> character) {
        PlayOrStop(scanningSound, true);
        EachBar([&](GameObject* bar) {
            bar->transform->SetLocalPosition(moveToUp);
            bar->transform->SetLocalScale({barScale.x, barScale.y, 1});
            bar->SetActive(true);
        });
        for (int sweep = 0; sweep < 4; ++sweep) {
            EachBar([&](GameObject* bar) {
                Tween::MoveTo(bar, sweep % 2 ? moveToUp : moveToDown, kSweep).Local().Ease(Ease::Linear);
            });
            co_await Seconds(kSweep);
            TestTheCharacter(character, sweep == 0);
        }
        HideBars();
        for (auto& light : {redLight, redLightDoor}) SetBlinking(light, false);  // after an alarm they stay lit
    }

    void TestTheCharacter(KTDraggableObject* character, bool isFirst) {
        auto carried = character->gameObject->AllWithin<KTDraggableObject>();
        bool isBad = IsAnyForbidden({carried.begin(), carried.end()}, forbiddenNames);
        if (isFirst) PlaySoundHere(isBad ? badAudio : goodAudio);
        SetAlarm(isBad);
    }

    void SetAlarm(bool on) {
        for (auto& light : {redLight, redLightDoor}) {
            if (!light) continue;
            light->SetActive(on);
            SetBlinking(light, on, 0.5f);
        }
    }
};
DESCRIBE(KTCAirportPeopleScanner, forbiddenNames, xrayToMove, xrayBGToMove, socket, moveToDown, moveToUp, redLight,
         redLightDoor, scanningSound, goodAudio, badAudio, barScale)
    .ContentOnly({"barScale"});

}  // namespace
