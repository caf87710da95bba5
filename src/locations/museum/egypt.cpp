#include "behaviours/characters/character.h"
#include "behaviours/generic/effect.h"
#include "behaviours/generic/frame_animation.h"
#include "behaviours/generic/work.h"
#include "engine/animate/tween.h"

// The hall of the pharaohs. Jewels wake what sleeps here.
namespace {

// Rocks for a while, ever more, when it is tapped.
class KTCMuseumPharaohHead : public KTInteractive {
    COMPONENT(KTCMuseumPharaohHead, KTInteractive)

    void OnPointerDown(Object*, Vector2) override {
        if (rocking) return;
        rocking.Begin(this, kSeconds, &Self::HandleStill);
        rocking.lock.Close(this);
        swings = StartRoutine(Over(kSeconds, [this](float part) {
            float time = part * kSeconds;
            SetLocalRotation(kAngle * Clamp01(time / 2) * std::sin(kPi * time));
        }));
    }

  private:
    static constexpr float kSeconds = 6, kAngle = 25;
    void HandleStill() {
        swings.Stop();
        SetLocalRotation(0);
    }
    Work rocking;
    RoutineHandle swings;
};
DESCRIBE(KTCMuseumPharaohHead)
.NotSaved();

// Takes jewels. Who lies in one of its two places sleeps until there are enough of them.
class KTCMuseumPharaohWakeUp : public KTResponse {
    COMPONENT(KTCMuseumPharaohWakeUp, KTResponse)
    Ref<KTSocket> leftSocket, rightSocket;
    int maxJewels = 3;

    void WhenLoaded() override {
        for (auto& place : {leftSocket, rightSocket}) {
            Listen(place->OnReceivedObject, &Self::HandleLaidDown);
            Listen(place->OnRemovedObject, &Self::HandleTakenOut);
        }
        Lull();
    }
    void OnReceivedObject(Object*, KTDraggableObject*) override {
        if (Socket()->Count() != maxJewels) return;
        for (auto& place : {leftSocket, rightSocket})
            if (auto sleeper = place->FirstChild()) HandleTakenOut(place, sleeper);
    }

  private:
    void Lull() {
        if (Socket()->Count() >= maxJewels) return;
        for (auto& place : {leftSocket, rightSocket}) HandleLaidDown(place, place->FirstChild());
    }
    void HandleLaidDown(Object*, KTDraggableObject* who) {
        auto sleeper = who ? who->Get<KTECharacterController>() : nullptr;
        if (!sleeper) return;
        Unlisten(sleeper->OnBecameVisible, &Self::Lull);
        Listen(sleeper->OnBecameVisible, &Self::Lull);  // who comes into view again opens their eyes
        StartRoutine(Sleep(sleeper));
    }
    Routine Sleep(Ref<KTECharacterController> sleeper) {
        co_await Seconds(0.1f);  // after the face, which has just sat down
        auto place = sleeper ? sleeper->DraggableObject()->CurrentSocketParent() : nullptr;
        if (!place || (place != leftSocket && place != rightSocket)) co_return;
        sleeper->CloseCharacterEyes(true);
        sleeper->visualData.CloseEyes();
    }
    void HandleTakenOut(Object*, KTDraggableObject* who) {
        auto sleeper = who->Get<KTECharacterController>();
        if (!sleeper) return;
        Unlisten(sleeper->OnBecameVisible, &Self::Lull);
        sleeper->visualData.OpenEyes();
        sleeper->OpenCharacterEyes(false);
    }
};
DESCRIBE(KTCMuseumPharaohWakeUp, leftSocket, rightSocket, maxJewels)
.NotSaved();

// With all its jewels it shows what was hidden in it, for ever. The first time there is a bang.
class KTEPharaohOpeningEyes : public KTBehaviour {
    COMPONENT(KTEPharaohOpeningEyes, KTBehaviour)
    Ref<KTSocket> jewelSocket;
    Ref<AudioClip> explosionSound;
    Ref<Transform> moveThis;  // what is hidden
    bool hasPlayed = false;
    bool sendItAway = true;  // it still is

    void WhenLoaded() override {
        Listen(jewelSocket->OnReceivedObject, &Self::HandleReceive);
        moveThis->gameObject->SetActive(!sendItAway);
    }

  private:
    void HandleReceive() {
        if (jewelSocket->Count() != jewelSocket->maxAcceptedItems) return;
        sendItAway = false;
        moveThis->gameObject->SetActive(true);
        if (std::exchange(hasPlayed, true)) return;
        PlaySound(explosionSound);
        Effect(Below<KTEInstantiateParticleSystem>()).Play();
    }
};
DESCRIBE(KTEPharaohOpeningEyes, jewelSocket, explosionSound, moveThis, hasPlayed, sendItAway);

// The lid of a sarcophagus. A tap slides it open; who lives inside closes it.
class KTCMuseumSarcophag : public KTInteractive {
    COMPONENT(KTCMuseumSarcophag, KTInteractive)
    Delegate OnOpening, OnClosing;  // begins to open; is shut
    float distance = 1;             // to the left
    bool isOpened = false;
    Ref<AudioClip> openCloseSound;

    void Start() override {
        slide = KeepSound(openCloseSound);
        shut = LocalPosition().x + (isOpened ? distance : 0);
        SetCollider(!isOpened);
    }
    void OnPointerDown(Object*, Vector2) override { MovingAnimation(); }
    void BeforeSave() override {
        if (!isOpened && !sliding) return;
        sliding.Stop();
        isOpened = false;
        SetLocalPositionX(shut);
        HandleShut();
    }
    void MovingAnimation() {
        sliding.Stop();
        slide.Play();
        isOpened = !isOpened;
        SetCollider(false);
        if (isOpened) OnOpening(this);
        sliding = StartRoutine(LerpingSarcofag());
    }

  private:
    Routine LerpingSarcofag() {
        float from = LocalPosition().x, to = shut - (isOpened ? distance : 0);
        co_await Over(2, [=, this](float part) { SetLocalPositionX(Lerp(from, to, part)); });
        if (!isOpened) HandleShut();
    }
    void HandleShut() {
        OnClosing(this);
        SetCollider(true);
    }
    float shut = 0;  // where it is then
    OwnSound slide;
    RoutineHandle sliding;
};
DESCRIBE(KTCMuseumSarcophag, distance, isOpened, openCloseSound)
.NotSaved();

// Who lies in a sarcophagus: after its little show the lid closes, and it lies as before.
class KTCMuseumMummySkeletonController : public KTBehaviour {
    COMPONENT(KTCMuseumMummySkeletonController, KTBehaviour)
    Ref<FrameAnimation> skeletonOrMummy;
    Ref<KTCMuseumSarcophag> sarDoor;

    void WhenLoaded() override {
        Listen(skeletonOrMummy->onEndAnimReached, &Self::HandleReached);
        Listen(sarDoor->OnClosing, &Self::HandleOnClose);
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
DESCRIBE(KTCMuseumMummySkeletonController, skeletonOrMummy, sarDoor)
.NotSaved();

// The jaw of a sphinx. It has a place for a jewel in its mouth.
class KTCMuseumSphinxMouth : public KTInteractive {
    COMPONENT(KTCMuseumSphinxMouth, KTInteractive)
    Ref<KTSocket> jewelSocket;
    Ref<AudioClip> mothOpenSound;
    float rotate = 30;  // degrees, when it is open
    bool isOpened = false;

    void WhenLoaded() override { Settle(); }
    void BeforeSave() override { Settle(); }
    void OnPointerDown(Object*, Vector2) override {
        isOpened = !isOpened;
        PlaySoundHere(mothOpenSound);
        LockFor(1);
        Tween::RotateTo(this, Angle(), 1).Local().Ease(Ease::Linear);
        After(0.5f, &Self::ShowPlace);
    }

  private:
    float Angle() const { return isOpened ? -rotate : 0; }
    void ShowPlace() { jewelSocket->SetActive(isOpened); }
    void Settle() {
        Tween::Stop(this);
        SetLocalRotation(Angle());
        ShowPlace();
    }
};
DESCRIBE(KTCMuseumSphinxMouth, jewelSocket, mothOpenSound, rotate, isOpened);

}  // namespace
