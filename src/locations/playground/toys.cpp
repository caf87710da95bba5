#include "behaviours/animation/run_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/characters/place_at_end.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/hovering.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

namespace {

// A slide. A person who is put on top of it slides down, and stands up at the end.
class KTCBakerySlide : public KTResponse {
    COMPONENT(KTCBakerySlide, KTResponse)
    Ref<AudioClip> slideSound, endSlideSound;
    Vector2 bottom{0.32f, -1.15f};  // the end, from the slide's socket

    void Start() override { rushing = KeepSound(slideSound); }
    void OnReceivedObject(KTDraggableObject* thing) override {
        constexpr float kSlides = 1.5f;  // seconds
        _character = thing->Get<KTECharacterController>();
        if (_character && Distance(thing->LocalPosition(), bottom) < 0.1f) {
            _character->ChangeToStanding();
            return;
        }
        rushing.Play();
        if (!_character) return;
        Tween::MoveTo(thing, bottom, kSlides).Local().Ease(Ease::InSine);
        sliding.Begin(this, kSlides, &Self::TweenComplete);
    }

    void OnRemovedObject(KTDraggableObject* thing) override {
        if (_character && _character->Draggable() != thing) return;
        StopSliding(thing);
        isInterrupted = false;
    }

    // A person who goes into the menu strip stops sliding, and stands at the bottom when the slide is shown again.
    void OnGuestHidden(KTDraggableObject* person) override {
        if (!sliding) return;
        StopSliding(person);
        isInterrupted = true;
    }

    void OnGuestSeen(KTDraggableObject*) override {
        if (std::exchange(isInterrupted, false)) TweenComplete();
    }

  private:
    void StopSliding(KTDraggableObject* thing) {
        Tween::Stop(thing);
        sliding.Stop();
        rushing.Stop();
    }

    void TweenComplete() {
        if (!_character) return;
        Tween::Stop(_character);
        _character->SetLocalPosition(bottom);
        _character->ChangeToStanding();
        Effect(Within<KTEInstantiateParticleSystem>()).Play();
        PlaySoundHere(endSlideSound);
        Ref<KTDraggableObject> person = _character->DraggableObject();
        Vector2 place = FreePlaceAtEnd(person.get());
        if (place == person->WorldPosition()) return;
        person->SetWorldPosition(place);
        Socket()->Discard(person);
    }

    Ref<KTECharacterController> _character;  // the last person on the slide
    bool isInterrupted = false;              // this person has gone into the menu strip on the way down
    TimedWork sliding;
    OwnSound rushing;
};
DESCRIBE(KTCBakerySlide, slideSound, endSlideSound, bottom).ContentOnly({"bottom"});

// Drums that somebody plays as long as they sit there.
class KTCBakeryPlayDrums : public KTBehaviour {
    COMPONENT(KTCBakeryPlayDrums, KTBehaviour)
    List<Ref<AudioClip>> audios;  // one for each drum, like the effects
    List<Ref<GameObject>> drums;
    List<Ref<KTEInstantiateParticleSystem>> psInstances;
    Ref<KTSocket> _charSocket;
    float soundIntervalChange = 0.5f;  // seconds between two beats

    void WhenLoaded() override {
        if (!_charSocket) return;
        Listen(_charSocket->OnReceivedObject, &Self::StartSequence);
        Listen(_charSocket->OnRemovedObject, &Self::StopSequence);
        if (_charSocket->Count() > 0 && !drumming) StartSequence();
    }

  private:
    void StartSequence() {
        StopSequence();
        drumming = StartRoutine(Drum());
    }

    void StopSequence() {
        drumming.Stop();
        StopParticleSystems();
    }

    Routine Drum() {
        for (;; co_await Seconds(soundIntervalChange)) PlaySoundAndPS();
    }

    void PlaySoundAndPS() {
        StopParticleSystems();
        int complete = int(std::min({audios.size(), drums.size(), psInstances.size()}));
        if (complete == 0) return;
        int beaten = Random::Index(complete);
        PlaySoundHere(audios[beaten]);
        if (!drums[beaten]) return;
        Effect(psInstances[beaten]).PlayAt(Vector2(drums[beaten]->transform->Position()) + Vector2(0, 0.5f));
    }

    void StopParticleSystems() {
        for (auto& notes : psInstances) Effect(notes).Stop();
    }

    RoutineHandle drumming;
};
DESCRIBE(KTCBakeryPlayDrums, audios, drums, psInstances, _charSocket, soundIntervalChange);

// A fan on the floor.
class KTCBakeryFloorFan : public SwitchedProp {
    COMPONENT(KTCBakeryFloorFan, SwitchedProp)
    Ref<GameObject> fan;  // the picture of the fan at rest
    Effect psInt;         // the wind
    Ref<KTEObjectAnimation> anim;
    Ref<AudioClip> fanLoop;
    float volume = 1;
    bool staysAsLeft = false;  // after a restart it runs if it ran before; false: isOn says whether it runs

    void Start() override {
        if (anim && !staysAsLeft) anim->SetActive(isOn);
        whileOn = {.hidden = fan, .sound = LoopSound(fanLoop, volume), .effect = psInt};
        if (anim) whileOn.seen = anim->gameObject;
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        RunOrReset(anim, on);
    }
};
DESCRIBE(KTCBakeryFloorFan, fan, isOn, psInt, anim, fanLoop, volume, staysAsLeft).NotSaved();

// A window that cracks at the first tap and breaks at the next. Its first child is the cracked pane, the second the
// whole one.
class KTCBakeryGlasses : public KTInteractive {
    COMPONENT(KTCBakeryGlasses, KTInteractive)
    Ref<AudioClip> glassTap, glassBreak;
    bool isBroken = false;
    int state = 1;                 // index of the shown pane
    Ref<KTHovering> windowSocket;  // off while there is no pane
    Ref<ParticleSystem> ps;        // shards
    float respawnTime = 10;        // seconds until there is a new one

    void Start() override {
        paneCount = std::max(state, kWhole) + 1;
        if (isBroken)
            Break();
        else
            ShowPane(state);
    }

    void OnPointerDown(Vector2) override {
        if (isBroken) return;
        if (state == 0) {
            if (ps) ps->Play();
            PlaySound(glassBreak);
            Break();
            return;
        }
        PlaySound(glassTap);
        ShowPane(state - 1);
    }

  private:
    static constexpr int kNone = -1, kWhole = 1;
    void Break() {
        ShowPane(kNone);
        LockFor(respawnTime);
        After(respawnTime, &Self::Respawn);
    }

    void Respawn() {
        ShowPane(kWhole);
        SetCollider(true);
    }

    void ShowPane(int pane) {
        state = pane;
        isBroken = pane == kNone;
        for (int i = 0; i < std::min(paneCount, NumOfChilds()); ++i)
            SetPictureShown(transform->Child(i)->Get<SpriteRenderer>(), i == pane);
        SetShown(windowSocket, !isBroken);
    }

    int paneCount = 0;  // the first children are panes
};
DESCRIBE(KTCBakeryGlasses, glassTap, glassBreak, isBroken, state, windowSocket, ps, respawnTime).NotSaved();

// A sandcastle: one tap, and it is dust.
class KTCBakerySandTap : public KTInteractive {
    COMPONENT(KTCBakerySandTap, KTInteractive)
    Ref<AudioClip> tapSound;

    void OnPointerDown(Vector2) override {
        constexpr float kFalls = 0.5f;  // seconds
        Effect(Get<KTEInstantiateParticleSystem>()).Play();
        PlaySoundHere(tapSound);
        Destroy(gameObject, kFalls);
    }
};
DESCRIBE(KTCBakerySandTap, tapSound);

}  // namespace
