#include "behaviours/characters/character.h"
#include "behaviours/characters/empty_hands.h"
#include "behaviours/toolkit/effect.h"
#include "core/game/audio_controller.h"
#include "engine/animate/tween.h"
#include "locations/preschool/pictures.h"

namespace {

// Opens or closes a child's eyes until the next call. Without this, the face would go on blinking.
void SetEyes(KTECharacterController* child, bool open) {
    if (open) {
        child->visualData.OpenEyes();
        child->OpenCharacterEyes(true);
    } else {
        child->visualData.CloseEyes();
        child->CloseCharacterEyes(true);
    }
}

void PutToSleep(KTECharacterController* child) {
    SetEyes(child, false);
    child->SleepSound().Play();
}

void WakeChild(KTECharacterController* child) {
    SetEyes(child, true);
    child->SleepSound().Stop();
}

// A bed. A person who is put into it closes their eyes and snores.
class KTCPreschoolBedFixer : public KTResponse {
    COMPONENT(KTCPreschoolBedFixer, KTResponse)
    void OnReceivedObject(KTDraggableObject* thing) override {
        if (auto sleeper = thing->Get<KTECharacterController>()) StartRoutine(FallAsleep(sleeper));
    }

    void OnRemovedObject(KTDraggableObject* thing) override {
        auto sleeper = thing->Get<KTECharacterController>();
        if (!sleeper) return;
        WakeChild(sleeper);
        sleeper->OpenCharacterEyes(false);  // the person may blink again
    }

  private:
    Routine FallAsleep(Ref<KTECharacterController> sleeper) {
        co_await Seconds(0.1f);
        if (sleeper && Socket()->Contains(sleeper->DraggableObject())) PutToSleep(sleeper);
    }
};
DESCRIBE(KTCPreschoolBedFixer);

// An alarm clock beside a bed. The child in the bed wakes up, looks around, and falls asleep again.
class KTCPreschoolBedroomClock : public KTInteractive {
    COMPONENT(KTCPreschoolBedroomClock, KTInteractive)
    Pictures frames;              // the first is at rest
    float animationSpeed = 0.1f;  // seconds for each
    Ref<KTSocket> bedSocket;

    void Start() override { ShowFirst(this, frames); }
    void WhenLoaded() override {
        if (bedSocket) Listen(bedSocket->OnRemovedObject, &Self::HandleRemoveFromSocket);
    }

    void OnPointerDown(Vector2) override {
        if (alarm) return;
        alarm = StartRoutine(Ring());
        waking.Stop();
        waking = StartRoutine(BlinkWakeUp());
    }

  private:
    void HandleRemoveFromSocket() { waking.Stop(); }
    Routine Ring() {
        for (int pass = 0; pass < 3; ++pass) co_await PlayPictures(Get<SpriteRenderer>(), frames, animationSpeed);
        ShowFirst(this, frames);
    }

    Routine BlinkWakeUp() {
        auto child = GetWithin<KTECharacterController>(bedSocket);
        if (!child) co_return;
        co_await Seconds(0.3f);
        for (bool open : {true, false, true, false, true}) {
            if (!child) co_return;
            SetEyes(child, open);
            co_await Seconds(0.2f);
        }
        co_await Seconds(1);
        for (float closed = 0; closed <= 1; closed += 0.25f) {  // the eyes stay closed longer each time
            if (child) SetEyes(child, false);
            co_await Seconds(closed);
            if (child) SetEyes(child, true);
            co_await Seconds(1 - closed);
        }
        if (child) PutToSleep(child);
    }

    RoutineHandle alarm, waking;
};
DESCRIBE(KTCPreschoolBedroomClock, frames, animationSpeed, bedSocket);

// Part of a bed. A person who is put into it loses their hat.
class KTCPreschoolDiscardHatWhenSleeping : public KTResponse {
    COMPONENT(KTCPreschoolDiscardHatWhenSleeping, KTResponse)
    void OnReceivedObject(KTDraggableObject* thing) override {
        auto sleeper = thing->Get<KTECharacterController>();
        if (sleeper && sleeper->socketData.hat) sleeper->socketData.hat->DiscardAll();
    }
};
DESCRIBE(KTCPreschoolDiscardHatWhenSleeping);

// A place where people drop the things in their hands, and can't get new ones, also after they were in the menu strip.
class KTCPreschoolEmptyHandsInSocket : public EmptyHands {
    COMPONENT(KTCPreschoolEmptyHandsInSocket, EmptyHands)
    void OnGuestSeen(KTDraggableObject*) override { LockHands(); }
};
DESCRIBE(KTCPreschoolEmptyHandsInSocket);

// A chair for babies and dolls.
class KTCPreschoolKidsChair : public KTResponse {
    COMPONENT(KTCPreschoolKidsChair, KTResponse)
    bool Refuses(KTDraggableObject* thing) override {
        auto person = thing->Get<KTECharacterController>();
        return person ? person->bodyType != CharacterBodyType::Baby : !IsDoll(thing);
    }

  private:
    static bool IsDoll(const Object* thing) { return NameContains(thing, "doll") || thing->GetName() == "Doll"; }
};
DESCRIBE(KTCPreschoolKidsChair);

// A cradle for a doll. Its sound plays as long as a finger moves on it.
class KTCPreschoolDollCradle : public KTInteractive {
    COMPONENT(KTCPreschoolDollCradle, KTInteractive)
    Ref<AudioClip> sound;
    float tilt = 0;  // degrees at most, to the side of the finger; 0: the cradle stays as it is

    void Awake() override { atRest = LocalRotation(); }
    void Start() override { rocking = LoopSound(sound); }
    void OnPointerDown(Vector2 finger) override {
        prevPos = -finger;  // a different place, so that the sound plays at once
        grip = finger.x;
        rocking.Play();
    }

    void OnPointerHold(Vector2 finger) override {
        constexpr float kFarthest = 0.8f;  // units from where it was gripped
        if (finger == prevPos)
            rocking.Pause();
        else
            rocking.Resume();
        prevPos = finger;
        if (tilt != 0) SetLocalRotation(atRest - tilt * Clamp((finger.x - grip) / kFarthest, -1.f, 1.f));
    }

    void OnPointerUp(Vector2) override {
        rocking.Stop();
        if (tilt != 0) Tween::RotateTo(this, atRest, 0.4f).Local();
    }

  private:
    Vector2 prevPos;
    float grip = 0, atRest = 0;
    OwnSound rocking;
};
DESCRIBE(KTCPreschoolDollCradle, sound, tilt).ContentOnly({"tilt"});

// A radio. All its tunes run all the time, but only one has a volume. A missing tune is silence. While a tune is heard,
// the children in the beds stay awake.
class KTCPreschoolClickRadio : public KTInteractive {
    COMPONENT(KTCPreschoolClickRadio, KTInteractive)
    List<Ref<AudioClip>> audios;
    int currentSound = 0;  // -1: silent until the first tap
    bool loop = true;
    float volume = 1, minDistance = 1, maxDistance = 500;
    AudioRolloffMode volumeRoloff{};
    Effect ps;  // musical notes; without them, the radio wakes nobody
    List<RComponent> bedSockets;

    void Start() override {
        for (auto& clip : audios) {
            auto& tune = sounds.emplace_back(loop ? LoopSound(clip, 0) : KeepSound(clip, 0));
            if (auto controller = tune.Controller()) {
                controller->SetDistance(minDistance);
                controller->SetMaxDistance(maxDistance);
                controller->Source()->rolloffMode = volumeRoloff;
            }
            tune.Play();
        }
    }

    void WhenLoaded() override {
        for (auto& bed : bedSockets)
            if (auto socket = bed.GetTarget<KTSocket>()) Listen(socket->OnReceivedObject, &Self::HandleRecieve);
        if (currentSound > 0 && !isHeard) PlayCurrentTune();
    }

    void OnPointerDown(Vector2) override {
        if (sounds.empty()) return;
        if (currentSound >= 0) sounds.at(currentSound).SetVolume(0);
        currentSound = Wrap(currentSound + 1, sounds.size());
        PlayCurrentTune();
    }

    void PlayParticleSystem() { SetHeard(true); }
    void StopParticleSystem() { SetHeard(false); }

  private:
    void PlayCurrentTune() {
        auto& tune = sounds.at(currentSound);
        tune.SetVolume(volume);
        SetHeard(bool(tune));
    }

    void SetHeard(bool heard) {  // with its notes, and the children in the beds
        if (!ps) return;
        isHeard = heard;
        ps.PlayOrStop(isHeard);
        CancelAfter(&Self::WakeSleepers);
        if (isHeard) Every(0, 0.5f, &Self::WakeSleepers);
        if (!isHeard) ForEachSleeper(PutToSleep);
    }

    // Also wakes children who fell asleep again after an alarm clock, or who came back from the menu strip.
    void WakeSleepers() {
        ForEachSleeper([](KTECharacterController* child) {
            if (!child->visualData.AreEyesOpen()) WakeChild(child);
        });
    }

    template <class F>
    void ForEachSleeper(F&& visit) const {
        for (auto& bed : bedSockets) {
            auto socket = bed.GetTarget<KTSocket>();
            auto child = GetWithin<KTECharacterController>(socket);
            if (child) visit(child.get());
        }
    }

    void HandleRecieve(KTDraggableObject* thing) {
        if (isHeard) StartRoutine(KeepAwake(thing->Get<KTECharacterController>()));
    }

    Routine KeepAwake(Ref<KTECharacterController> child) {
        co_await Seconds(0.2f);  // by then the bed has sent the child to sleep
        if (child && isHeard) WakeChild(child);
    }

    List<OwnSound> sounds;
    bool isHeard = false;
};
DESCRIBE(KTCPreschoolClickRadio, audios, currentSound, loop, volume, minDistance, maxDistance, volumeRoloff, ps,
         bedSockets)
    .NotSaved();
METHODS(KTCPreschoolClickRadio, PlayParticleSystem, StopParticleSystem);

}  // namespace
