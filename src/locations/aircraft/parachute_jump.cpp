#include "behaviours/characters/character.h"
#include "behaviours/generic/free_place.h"
#include "behaviours/vehicles/parachute.h"
#include "core/game/camera_manager.h"
#include "core/game/rooms.h"
#include "locations/aircraft/flight.h"

// The way out of a flying aircraft, a harness or an open door: whoever is held over it for a moment jumps, and sways
// down through the sky.
namespace {

class KTCAirportParachuteSky : public KTResponse {
    COMPONENT(KTCAirportParachuteSky, KTResponse)
    Ref<Transform> camPos;         // where the jump begins; another room is then shown
    Ref<Transform> topOfEntrance;  // where it ends, or beside who landed there before
    float seconds = 10;
    RComponent leverScript;    // of the aircraft, if that doesn't always fly
    RComponent parachutePool;  // spare parachutes for those who have none
    Ref<AudioClip> jumpSound, landingSound;

    bool Refuses(KTDraggableObject* who) override {
        auto lever = leverScript.GetTarget<KTCAirportSpeedLever>();
        if (lever && !lever->inAir) return true;
        return parachuteist || !who->Get<KTECharacterController>() || !(WornBy(who) || Spare());
    }
    void OnReceivedObject(Object*, KTDraggableObject* who) override {
        parachuteist = who;
        CancelAllAfter();  // who jumps again at once keeps what was lent
        if (lent && !lent->transform->IsBelow(who->transform)) TakeBack();
        auto accessories = AccessoriesOf(who);
        if (auto spare = Spare(); spare && !WornBy(who)) {
            lent = spare;
            accessories->DiscardAll();
            Pool()->Remove(lent);
            accessories->Receive(lent);
        }
        if (auto parachute = WornBy(who)) parachute->OpenParachute();
        PlaySound(jumpSound);
        if (auto room = camPos->Above<KTRoom>(); !room->IsInThisRoom())
            KTCameraManager::Instance()->GoToRoom(room->Name());
        jump = StartRoutine(YJump());
    }
    void OnRemovedObject(Object*, KTDraggableObject*) override { End(); }
    void OnDraggableHoldOverMe(Object*, KTDraggableObject* who, Vector2) override {
        if (Socket()->GetHoverTime(who) > kHesitation) KTCameraManager::Instance()->DropDraggable(who);
    }
    void BeforeSave() override { Land(), TakeBack(); }
    void Start() override {
        home = LocalPosition();
        Listen(KTCameraManager::Instance()->onRoomChanged, &Self::HandleRoomChanged);
    }

  private:
    static constexpr float kHesitation = 0.5f;  // seconds

    Routine YJump() {
        Vector2 from = camPos->Position(),
                to = landing = FreePlace(parachuteist.get(), topOfEntrance->Position(), 1.6f);
        co_await Over(seconds, [=, this](float part) {
            SetWorldPosition(Lerp(from, to, part) + Vector2(std::sin(part * 12) * 0.8f, 0));
            SetLocalRotation(13 * std::cos(part * 12));
        });
        PlaySound(landingSound);
        Land();
    }
    void Land() {
        if (!parachuteist) return;
        SetWorldPosition(landing);
        SetLocalRotation(0);
        Socket()->Discard(parachuteist);
    }
    void HandleRoomChanged(RoomInformations* next) {
        if (!camPos->Above<KTRoom>()->IsInThisRoom(next)) Land();
    }
    // However it ended, also by a finger.
    void End() {
        jump.Stop();
        auto who = std::exchange(parachuteist, nullptr);
        SetLocalPosition(home);
        SetLocalRotation(0);
        if (auto parachute = who ? WornBy(who) : nullptr) parachute->LetDownParachute();
        if (lent) After(2, &Self::TakeBack);
    }
    void TakeBack() {
        auto parachute = std::exchange(lent, nullptr);
        if (!parachute || parachute->IsMoving()) return;
        if (auto socket = parachute->CurrentSocketParent()) socket->Remove(parachute);
        Pool()->Receive(parachute);
    }

    static Ref<KTSocket> AccessoriesOf(KTDraggableObject* who) {
        return who->Get<KTECharacterController>()->socketData.accesory;
    }
    static Ref<KTEParachuteFixer> WornBy(KTDraggableObject* who) {
        auto accessories = AccessoriesOf(who);
        return accessories ? accessories->Below<KTEParachuteFixer>() : nullptr;
    }
    Ref<KTSocket> Pool() const { return parachutePool.GetTarget<KTSocket>(); }
    Ref<KTDraggableObject> Spare() const { return Pool() ? Pool()->FirstChild() : nullptr; }

    Vector2 home, landing;
    Ref<KTDraggableObject> parachuteist, lent;
    RoutineHandle jump;
};
DESCRIBE(KTCAirportParachuteSky, camPos, topOfEntrance, seconds, leverScript, parachutePool, jumpSound, landingSound)
.NotSaved();

// Two lamps beside the harness: red while somebody is held before it, and green blinking for who jumps.
class KTCAirportParachuteLights : public KTResponse {
    COMPONENT(KTCAirportParachuteLights, KTResponse)
    Ref<GameObject> redLight, greenLight;

    void Start() override { Show(false, false); }
    void OnDraggableEnterOverMe(Object*, KTDraggableObject*, Vector2) override { Show(true, false); }
    void OnDraggableExitOverMe(Object*, KTDraggableObject*, Vector2) override { Show(false, false); }
    void OnReceivedObject(Object*, KTDraggableObject*) override { StartRoutine(YGreen()); }

  private:
    void Show(bool red, bool green) { redLight->SetActive(red), greenLight->SetActive(green); }
    Routine YGreen() {
        for (int i = 0; i < 12; ++i) {
            Show(false, i % 2 == 0);
            co_await Seconds(0.2f);
        }
    }
};
DESCRIBE(KTCAirportParachuteLights, redLight, greenLight)
.NotSaved();

}  // namespace
