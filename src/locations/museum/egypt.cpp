#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/toolkit/work.h"
#include "core/basics/saving.h"
#include "core/script.h"
#include "locations/museum/looks.h"

// The hall of the pharaohs. Jewels wake the people who sleep here, and make hidden things appear.
namespace {

// The head of a pharaoh. After a tap it rocks for a few seconds, first a little and then more.
class KTCMuseumPharaohHead : public KTInteractive {
    COMPONENT(KTCMuseumPharaohHead, KTInteractive)

    void OnPointerDown(Vector2) override {
        if (rocking) return;
        restAngle = LocalRotation();
        rocking.Begin(this, kSeconds, &Self::HandleRockingEnd);
        rocking.lock.Close(this);
        swings = StartRoutine(Over(kSeconds, [this](float part) {
            float time = part * kSeconds;
            SetLocalRotation(restAngle + kAngle * Clamp01(time / 2) * std::sin(kPi * time));
        }));
    }

    void WhenPaused() override {
        rocking.Finish();
        MakeTouchable(this);
    }

  private:
    static constexpr float kSeconds = 6, kAngle = 25;
    void HandleRockingEnd() {
        swings.Stop();
        SetLocalRotation(restAngle);
    }

    float restAngle = 0;
    TimedWork rocking;
    RoutineHandle swings;
};
DESCRIBE(KTCMuseumPharaohHead).NotSaved().Ignores({"isPlaying"});

// An altar for jewels. People who sit on the throne to its left or right sleep until there are enough jewels on it.
class KTCMuseumPharaohWakeUp : public KTResponse {
    COMPONENT(KTCMuseumPharaohWakeUp, KTResponse)
    Ref<KTSocket> leftSocket, rightSocket;
    int maxJewels = 3;

    void WhenLoaded() override {
        for (auto& socket : {leftSocket, rightSocket}) {
            if (!socket) continue;
            Listen(socket->OnReceivedObject, &Self::HandleLaidDown);
            Listen(socket->OnRemovedObject, &Self::HandleTakenOut);
        }
        CloseSleepersEyes();
    }

    void OnReceivedObject(KTDraggableObject*) override {
        if (Socket()->Count() != maxJewels) return;
        for (auto& socket : {leftSocket, rightSocket})
            if (auto sleeper = SleeperOn(socket)) HandleTakenOut(sleeper);
    }

  private:
    void CloseSleepersEyes() {
        if (Socket()->Count() >= maxJewels) return;
        for (auto& socket : {leftSocket, rightSocket}) HandleLaidDown(SleeperOn(socket));
    }

    static Ref<KTDraggableObject> SleeperOn(const Ref<KTSocket>& socket) {
        return socket ? socket->FirstChild() : nullptr;
    }

    void HandleLaidDown(KTDraggableObject* thing) {
        auto sleeper = GetFrom<KTECharacterController>(thing);
        if (!sleeper) return;
        // People open their eyes when they come into view again.
        Listen(sleeper->OnBecameVisible, &Self::CloseSleepersEyes);
        StartRoutine(Sleep(sleeper));
    }

    Routine Sleep(Ref<KTECharacterController> sleeper) {
        co_await Seconds(0.1f);  // later, because the face still changes right after its person was put down
        auto socket = sleeper ? sleeper->DraggableObject()->CurrentSocketParent() : nullptr;
        if (!socket || (socket != leftSocket && socket != rightSocket)) co_return;
        sleeper->CloseCharacterEyes(true);
        sleeper->visualData.CloseEyes();
    }

    void HandleTakenOut(KTDraggableObject* thing) {
        auto sleeper = thing->Get<KTECharacterController>();
        if (!sleeper) return;
        Unlisten(sleeper->OnBecameVisible, &Self::CloseSleepersEyes);
        sleeper->visualData.OpenEyes();
        sleeper->OpenCharacterEyes(false);
    }
};
DESCRIBE(KTCMuseumPharaohWakeUp, leftSocket, rightSocket, maxJewels).NotSaved().Ignores({"jewelCounter"});

// A pharaoh with a secret. Once he has all his jewels, the hidden thing appears with a bang, and stays for ever.
class KTEPharaohOpeningEyes : public KTBehaviour {
    COMPONENT(KTEPharaohOpeningEyes, KTBehaviour)
    Ref<KTSocket> jewelSocket;
    Ref<AudioClip> explosionSound;
    Ref<Transform> moveThis;  // the hidden thing
    bool hasPlayed = false;
    bool sendItAway = true;  // moveThis is still hidden
    Vector3 appearsAt;       // its place below its parent

    void WhenLoaded() override {
        if (jewelSocket) Listen(jewelSocket->OnReceivedObject, &Self::HandleReceive);
        SetShown(moveThis, !sendItAway);
    }

  private:
    void HandleReceive() {
        if (jewelSocket->Count() != jewelSocket->maxAcceptedItems) return;
        sendItAway = false;
        if (moveThis) {
            moveThis->SetLocalPosition(appearsAt);
            moveThis->gameObject->SetActive(true);
        }
        if (hasPlayed) return;
        hasPlayed = true;
        PlaySound(explosionSound);
        PlayOrStop(Within<ParticleSystem>().get(), true);
    }
};
DESCRIBE(KTEPharaohOpeningEyes, jewelSocket, explosionSound, moveThis, hasPlayed, sendItAway, appearsAt)
    .ContentOnly({"appearsAt"});

// The lid of a sarcophagus. A tap slides it open. The mummy or skeleton inside closes it.
class KTCMuseumSarcophag : public KTInteractive {
    COMPONENT(KTCMuseumSarcophag, KTInteractive)
    Delegate OnOpening, OnClosing;  // when the lid begins to open, and when it is shut
    float distance = 1;             // how far the lid slides to the left
    bool isOpened = false;
    Ref<AudioClip> openCloseSound;

    void Start() override {
        slideSound = KeepSound(openCloseSound);
        beginsOpen = isOpened;
        shutX = LocalPosition().x + (isOpened ? distance : 0);
        SetCollider(true);  // a lid that is open at first can be tapped shut
    }

    void OnPointerDown(Vector2) override { MovingAnimation(); }
    void BeforeSave() override { Settle(this, OnlyX(PlaceWhen(beginsOpen))); }  // because isOpened isn't saved

    void MovingAnimation() {
        sliding.Stop();
        slideSound.Play();
        isOpened = !isOpened;
        SetCollider(false);
        if (isOpened) OnOpening(this);
        sliding = StartRoutine(LerpingSarcofag());
    }

  private:
    Routine LerpingSarcofag() {
        float from = LocalPosition().x, to = PlaceWhen(isOpened);
        co_await Over(2, [=, this](float part) { SetLocalPositionX(Lerp(from, to, part)); });
        if (isOpened) co_return;
        OnClosing(this);
        SetCollider(true);
    }

    float PlaceWhen(bool open) const { return shutX - (open ? distance : 0); }  // its x

    bool beginsOpen = false;
    float shutX = 0;  // of the lid
    OwnSound slideSound;
    RoutineHandle sliding;
};
DESCRIBE(KTCMuseumSarcophag, distance, isOpened, openCloseSound).NotSaved();
METHODS(KTCMuseumSarcophag, MovingAnimation);
EVENTS(KTCMuseumSarcophag, OnOpening, OnClosing);

// The mummy or skeleton in a sarcophagus. At the end of its animation it closes the lid, and lies down as before.
class KTCMuseumMummySkeletonController : public KTBehaviour {
    COMPONENT(KTCMuseumMummySkeletonController, KTBehaviour)
    Ref<FrameAnimation> skeletonOrMummy;
    Ref<KTCMuseumSarcophag> sarDoor;

    void Start() override {
        if (!skeletonOrMummy || !sarDoor) return;
        Listen(skeletonOrMummy->onEndAnimReached, &Self::HandleReached);
        Listen(sarDoor->OnClosing, &Self::HandleOnClose);
        if (!sarDoor->isOpened) HandleOnClose();  // it may have been awake when the room was saved
    }

  private:
    void HandleReached() {
        if (sarDoor->isOpened) sarDoor->MovingAnimation();
    }

    void HandleOnClose() {
        skeletonOrMummy->StopAnimation();
        skeletonOrMummy->inverse = false;
        skeletonOrMummy->ResetAnimation();
    }
};
DESCRIBE(KTCMuseumMummySkeletonController, skeletonOrMummy, sarDoor).NotSaved();

// The jaw of a sphinx. It has a place for a jewel in its mouth.
class KTCMuseumSphinxMouth : public KTInteractive {
    COMPONENT(KTCMuseumSphinxMouth, KTInteractive)
    Ref<KTSocket> jewelSocket;
    Ref<AudioClip> mothOpenSound;
    float rotate = 30;  // degrees, when it is open
    bool isOpened = false;

    void Start() override { SettleJaw(); }
    void BeforeSave() override {
        SettleJaw();
        MakeTouchable(this);
    }

    void OnPointerDown(Vector2) override {
        isOpened = !isOpened;
        PlaySoundHere(mothOpenSound);
        LockFor(1);
        Tween::RotateTo(this, JawAngle(), 1).Local().Ease(Ease::Linear);
        After(0.5f, &Self::ShowJewelPlace);
    }

  private:
    float JawAngle() const { return isOpened ? -rotate : 0; }
    void ShowJewelPlace() { SetShown(jewelSocket, isOpened); }

    void SettleJaw() {
        Tween::Stop(this);
        SetLocalRotation(JawAngle());
        ShowJewelPlace();
    }
};
DESCRIBE(KTCMuseumSphinxMouth, jewelSocket, mothOpenSound, rotate, isOpened);

// An alarm. A tap starts it, and the next tap stops it.
class KTCMuseumAlarm : public SwitchedProp {
    COMPONENT(KTCMuseumAlarm, SwitchedProp)
    Ref<AudioClip> alarmSound;

    void Awake() override {
        if (!Saving::IsLoading()) ShowLook(this, isOn);
    }

    void Start() override {
        isOn = IsOn(this, isOn);
        whileOn.sound = LoopSound(alarmSound);
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        ShowLook(this, on);
    }
};
DESCRIBE(KTCMuseumAlarm, alarmSound, isOn).NotSaved();

// Fans that open one after another, and close in the same way.
class KTCMuseumFans : public KTInteractive {
    COMPONENT(KTCMuseumFans, KTInteractive)
    struct FanWithEndBeginPosition {
        RECORD(FanWithEndBeginPosition)
        Ref<Transform> endTransform, beginTransform;  // with the angles of the open and of the shut fan
        Ref<Transform> fanTransform;

        Vector3 Angles(bool open) const { return (open ? endTransform : beginTransform)->LocalEuler(); }
    };
    List<FanWithEndBeginPosition> fanList;
    bool isOpen = false;
    Ref<AudioClip> fanSound;

    void Start() override {
        MakeTouchable(this);
        std::erase_if(fanList, [](auto& fan) { return !fan.fanTransform || !fan.beginTransform || !fan.endTransform; });
        if (fanList.empty()) return;
        auto& fan = fanList.front();
        auto distanceTo = [&](const Ref<Transform>& mark) {
            return Angle(fan.fanTransform->LocalRotation(), mark->LocalRotation());
        };
        isOpen = distanceTo(fan.endTransform) < distanceTo(fan.beginTransform);
    }

    void BeforeSave() override {
        for (auto& fan : fanList) fan.fanTransform->SetLocalEuler(fan.Angles(isOpen));
    }

    void OnPointerDown(Vector2) override {
        isOpen = !isOpen;
        PlaySoundHere(fanSound);
        LockFor(isOpen ? float(fanList.size()) : 1);  // a tap can open the fans again before all of them are shut
        StopAllRoutines();
        StartRoutine(Rotate());
    }

  private:
    Routine Rotate() {
        for (size_t i = 0; i < fanList.size(); ++i) {
            auto fan = fanList[i].fanTransform;
            Vector3 from = fan->LocalEuler(), to = fanList[i].Angles(isOpen);
            co_await Over(1, [=](float part) { fan->SetLocalEuler(Lerp(from, to, part)); });
        }
    }
};
DESCRIBE(KTCMuseumFans::FanWithEndBeginPosition, endTransform, beginTransform, fanTransform);
DESCRIBE(KTCMuseumFans, fanList, fanSound).NotSaved().Ignores({"isPlaying", "isOpen"});

}  // namespace
