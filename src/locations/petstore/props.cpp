#include "behaviours/doors/door.h"
#include "behaviours/pets/pet.h"
#include "behaviours/pets/wearable.h"
#include "core/game/sound_manager.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/machine/state_machine.h"
#include "engine/object/kept.h"

namespace {

// A switch for a string of lights. When it is switched on, the lights blink one after another, and the next time all
// together.
class KTCPetstoreLightOnOrToggle : public KTInteractive {
    COMPONENT(KTCPetstoreLightOnOrToggle, KTInteractive)
    Ref<Transform> lights;
    Ref<AudioClip> onSound, offSound;

    void Start() override { TurnOff(); }
    void OnPointerUp(Object*, Vector2) override {
        PlaySoundHere(isOff ? onSound : offSound);
        if (!isOff) {
            TurnOff();
            return;
        }
        isOff = false;
        if (blinkTogether)
            Every(0.2f, 0.5f, &Self::Blinkings);
        else
            StartRoutine(Blinking());
        blinkTogether = !blinkTogether;
    }

  private:
    Routine Blinking() {
        while (true) {
            co_await Seconds(0.1f);
            for (auto& light : Lights()) {
                if (light) ToggleLight(light);
                co_await Seconds(0.1f);
            }
        }
    }

    void Blinkings() {
        for (auto& light : Lights()) ToggleLight(light);
    }

    void TurnOff() {
        isOff = true;
        StopAllRoutines();
        CancelAllAfter();
        for (auto& light : Lights()) light->SetEnabled(false);
    }

    static void ToggleLight(SpriteRenderer* light) { light->SetEnabled(!light->Enabled()); }
    std::vector<Ref<SpriteRenderer>> Lights() const {
        auto pictures = lights->gameObject->AllBelow<SpriteRenderer>();
        return {pictures.begin(), pictures.end()};
    }

    bool isOff = true;
    bool blinkTogether = false;  // the next time
};
DESCRIBE(KTCPetstoreLightOnOrToggle, lights, onSound, offSound)
.NotSaved();

// Works beside a spawner. It plays the sound of each new thing's fall.
class KTCPetstorePlayDropSound : public KTBehaviour {
    COMPONENT(KTCPetstorePlayDropSound, KTBehaviour)
    GeneralDropSoundClipsType dropSound = GeneralDropSoundClipsType::Default;
    float waitTime = 0;  // seconds

    void WhenLoaded() override { Listen(Get<KTClickSpawner>()->OnDraggableSpawned, &Self::HandleSpawned); }

  private:
    void HandleSpawned() { After(waitTime, &Self::Play); }
    void Play() { KTSoundManager::Instance()->Play(dropSound, 1); }
};
DESCRIBE_WITH_KEPT(KTCPetstorePlayDropSound, dropSound, KEPT(float, dropPitch, 1), waitTime);

// -------------------------------------------------------------------------------------------------------- fitting room

// The curtains of a fitting room. They close for a moment while the mannequin is changed. A pet that comes in rings the
// bell until a mannequin of its own kind is there. Then the bell's state machine gets "Stays".
class KTCPetStoreCurtainController : public KTBehaviour {
    COMPONENT(KTCPetStoreCurtainController, KTBehaviour)
    RGameObject curtainParentRGO;  // first children: the left and the right curtain; at full width they are shut
    Ref<Transform> mannequins;     // its children; the one on show has the local y 0
    Ref<AudioClip> curtainSound;
    Ref<StateMachineFSM> bell;

    void WhenLoaded() override {
        if (auto seat = Below<KTSocket>(Inactive::Include)) Listen(seat->OnReceivedObject, &Self::HandlePet);
    }

    void CloseCurtains() {
        if (!curtainParentRGO.IsAssigned()) return;
        if (FitsPet(MannequinOnShow())) {
            if (bell) bell->SendEvent("Stays");
            return;
        }
        PlaySoundHere(curtainSound);
        for (int side : {kLeft, kRight}) {
            moving[side].Stop();
            moving[side] = StartRoutine(CloseForMoment(side));
        }
    }

    void BeforeSave() override {
        if (!curtainParentRGO.IsAssigned()) return;
        for (int side : {kLeft, kRight}) {
            if (!moving[side]) continue;
            moving[side].Stop();
            Tween::Stop(Curtain(side));
            Curtain(side)->SetLocalScale({kOpen * Mirrored(side), 1, 1});
        }
    }

  private:
    static constexpr int kLeft = 0, kRight = 1;
    static constexpr float kOpen = 0.1f;  // the width of an open curtain

    static float Mirrored(int side) { return side == kRight ? -1 : 1; }
    Transform* Curtain(int side) const { return curtainParentRGO.Target()->transform->Child(side); }
    Ref<KTEPetMannequin> MannequinOnShow() const {
        Ref<KTEPetMannequin> shown;
        for (auto* mannequin : mannequins->Children())
            if (mannequin->LocalPosition().y == 0) shown = mannequin->Get<KTEPetMannequin>();
        return shown;
    }

    bool FitsPet(const Ref<KTEPetMannequin>& mannequin) const {
        auto pet = Below<KTEPetController>();
        return pet && mannequin && mannequin->bodyType == pet->bodyType;
    }

    void HandlePet() {
        if (bell && !FitsPet(MannequinOnShow())) bell->SendEvent("OnPointerDown");
    }

    Routine CloseForMoment(int side) {
        Ref<Transform> curtain = Curtain(side);
        co_await Tween::ScaleTo(curtain, OnlyX(Mirrored(side)), 0.5f).Ease(Ease::OutSine);
        co_await Seconds(0.5f);
        co_await Tween::ScaleTo(curtain, OnlyX(kOpen * Mirrored(side)), 0.5f).Ease(Ease::OutSine);
    }

    RoutineHandle moving[2];
};
DESCRIBE(KTCPetStoreCurtainController, curtainParentRGO, mannequins, curtainSound, bell)
.Content({"bell"});
METHODS(KTCPetStoreCurtainController, CloseCurtains);

// Switches the pet's seat off while the curtains are closed.
class KTCPetstoreCurtainSocket : public KTBehaviour {
    COMPONENT(KTCPetstoreCurtainSocket, KTBehaviour)
    Ref<KTClickableObject> curtainLeft, curtainRight;
    Ref<GameObject> petSocket;

    void Update() override {
        constexpr float kClosed = 0.95f;  // the right curtain is mirrored
        const bool areClosed = curtainLeft->Scale().x > kClosed && curtainRight->Scale().x < -kClosed;
        petSocket->SetActive(!areClosed);
    }
};
DESCRIBE(KTCPetstoreCurtainSocket, curtainLeft, curtainRight, petSocket);

// ------------------------------------------------------------------------------------------------------------- printer

// A printer. The print from its spawner comes out after a moment. Until then the printer can't be tapped again.
class KTCPetstoreLaserPrinter : public KTBehaviour {
    COMPONENT(KTCPetstoreLaserPrinter, KTBehaviour)
    Ref<AudioClip> onSpawnSound;
    float onSpawnSoundVolume = 1;

    void Start() override { printing = KeepSound(onSpawnSound, onSpawnSoundVolume); }
    void WhenLoaded() override { Listen(Get<KTClickSpawner>()->OnDraggableSpawned, &Self::HandleSpawn); }
    void BeforeSave() override { ShowPrint(); }

  private:
    void HandleSpawn(Object*, KTDraggableObject* draggable) {
        print = draggable;
        print->SetActive(false);
        LockFor(4);
        if (!printing.IsPlaying()) printing.Play();
        After(2, &Self::ShowPrint);
    }

    void ShowPrint() {
        CancelAfter(&Self::ShowPrint);
        if (print) print->SetActive(true);
        print = nullptr;
    }

    Ref<KTDraggableObject> print;  // the one that is still inside, or null
    OwnSound printing;
};
DESCRIBE(KTCPetstoreLaserPrinter, onSpawnSound, onSpawnSoundVolume);

// Keeps things hidden until somebody needs them. During a save they are active, so that other scripts find them after
// a restart.
class KTCPetstoreSaveHandler : public KTBehaviour {
    COMPONENT(KTCPetstoreSaveHandler, KTBehaviour)
    struct Checker {
        RECORD(Checker)
        bool active = true;
        Ref<GameObject> go;
    };
    std::vector<Checker> gameObjects;

    void Start() override { HideAgain(); }
    void BeforeSave() override {
        for (auto& [wasActive, thing] : gameObjects) {
            if (!thing) continue;
            wasActive = thing->ActiveSelf();
            thing->SetActive(true);
        }
        After(0, &Self::HideAgain);
    }

  private:
    void HideAgain() {
        for (auto& [wasActive, thing] : gameObjects)
            if (thing && !wasActive) thing->SetActive(false);
    }
};
DESCRIBE(KTCPetstoreSaveHandler::Checker, active, go);
DESCRIBE(KTCPetstoreSaveHandler, gameObjects)
.NotSaved();

}  // namespace
