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

    void Start() override { Stop(); }
    void OnPointerUp(Object*, Vector2) override {
        PlaySoundHere(isOff ? onSound : offSound);
        if (!isOff) {
            Stop();
            return;
        }
        isOff = false;
        invokeBlink ? Every(0.2f, 0.5f, &Self::Blinkings) : void(StartRoutine(Blinking()));
        invokeBlink = !invokeBlink;
    }

  private:
    Routine Blinking() {
        while (true) {
            co_await Seconds(0.1f);
            for (auto& light : Lights()) {
                if (light) Flip(light);
                co_await Seconds(0.1f);
            }
        }
    }

    void Blinkings() {
        for (auto& light : Lights()) Flip(light);
    }

    void Stop() {
        isOff = true;
        StopAllRoutines();
        CancelAllAfter();
        for (auto& light : Lights()) light->SetEnabled(false);
    }

    static void Flip(SpriteRenderer* light) { light->SetEnabled(!light->Enabled()); }
    std::vector<Ref<SpriteRenderer>> Lights() const {
        auto all = lights->gameObject->AllBelow<SpriteRenderer>();
        return {all.begin(), all.end()};
    }

    bool isOff = true, invokeBlink = false;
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
        if (IsAsItShouldBe()) return bell ? bell->SendEvent("Stays") : void();
        PlaySoundHere(curtainSound);
        for (int side : {0, 1}) {
            moving[side].Stop();
            moving[side] = StartRoutine(Show(Curtain(side), side ? -1 : 1));
        }
    }

    void BeforeSave() override {
        if (!curtainParentRGO.IsAssigned()) return;
        for (int side : {0, 1}) {
            if (!moving[side]) continue;
            moving[side].Stop();
            Tween::Stop(Curtain(side));
            Curtain(side)->SetLocalScale({side ? -kOpen : kOpen, 1, 1});
        }
    }

  private:
    static constexpr float kOpen = 0.1f;

    Transform* Curtain(int side) const { return curtainParentRGO.Target()->transform->Child(side); }
    Ref<KTEPetMannequin> OnShow() const {
        Ref<KTEPetMannequin> shown;
        for (auto* one : mannequins->Children())
            if (one->LocalPosition().y == 0) shown = one->Get<KTEPetMannequin>();
        return shown;
    }

    bool IsAsItShouldBe() const {
        auto pet = Below<KTEPetController>();
        auto shown = OnShow();
        return pet && shown && shown->bodyType == pet->bodyType;
    }

    void HandlePet() {
        if (bell && !IsAsItShouldBe()) bell->SendEvent("OnPointerDown");
    }

    Routine Show(Ref<Transform> curtain, float closed) {
        co_await Tween::ScaleTo(curtain, OnlyX(closed), 0.5f).Ease(Ease::OutSine);
        co_await Seconds(0.5f);
        co_await Tween::ScaleTo(curtain, OnlyX(closed * kOpen), 0.5f).Ease(Ease::OutSine);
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
        petSocket->SetActive(curtainLeft->Scale().x <= 0.95f || curtainRight->Scale().x >= -0.95f);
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
    void BeforeSave() override { Show(); }

  private:
    void HandleSpawn(Object*, KTDraggableObject* draggable) {
        print = draggable;
        print->SetActive(false);
        LockFor(4);
        if (!printing.IsPlaying()) printing.Play();
        After(2, &Self::Show);
    }

    void Show() {
        CancelAfter(&Self::Show);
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

    void Start() override { Hide(); }
    void BeforeSave() override {
        for (auto& one : gameObjects) {
            if (!one.go) continue;
            one.active = one.go->ActiveSelf();
            one.go->SetActive(true);
        }
        After(0, &Self::Hide);
    }

  private:
    void Hide() {
        for (auto& one : gameObjects)
            if (one.go && !one.active) one.go->SetActive(false);
    }
};
DESCRIBE(KTCPetstoreSaveHandler::Checker, active, go);
DESCRIBE(KTCPetstoreSaveHandler, gameObjects)
.NotSaved();

}  // namespace
