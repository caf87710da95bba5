#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/doors/curtain.h"
#include "core/persistence/sharing.h"
#include "core/script.h"
#include "engine/math/random.h"

// Beds, the alarm clock and the other things of the bedroom.
namespace {

// A bed. Its blanket covers the people who lie in it.
class KTCHomeBed : public KTResponse {
    COMPONENT(KTCHomeBed, KTResponse)
    Ref<GameObject> blanket;

    void OnReceivedObject(KTDraggableObject*) override { UpdateBlanket(); }
    void OnRemovedObject(KTDraggableObject*) override { UpdateBlanket(); }

  private:
    void UpdateBlanket() { SetShown(blanket, Socket()->Count() > 0); }
};
DESCRIBE(KTCHomeBed, blanket);

// A socket that takes only people of one age.
class KTCHomeReceiveThat : public KTBehaviour {
    COMPONENT(KTCHomeReceiveThat, KTBehaviour)
    CharacterBodyType characterType{};

    void Start() override { Get<KTSocket>()->draggableIgnoreInterogations.Add(this, &Self::Refuses); }

  private:
    bool Refuses(KTDraggableObject* thing) {
        auto character = thing->Get<KTECharacterController>();
        return !character || character->bodyType != characterType;
    }
};
DESCRIBE(KTCHomeReceiveThat, characterType);

// The mobile above a cot: toys that go round, with music. A tap starts and stops it.
class KTCHomeCribToy : public KTBehaviour {
    COMPONENT(KTCHomeCribToy, KTBehaviour)
    Ref<AudioClip> sound;
    bool isRunning = false;

    void Start() override {
        music = LoopSound(sound);
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandleOnPointerDown);
        if (isRunning) Switch(true);
    }

  private:
    void HandleOnPointerDown() { Switch(!isRunning); }
    void Switch(bool on) {
        auto turning = Get<KTEObjectAnimation>();
        if (!turning) return;
        isRunning = on;
        if (on)
            turning->PlayTheAnimation();
        else
            turning->StopAnimation();
        music.SetPlaying(on);
    }

    OwnSound music;
};
DESCRIBE(KTCHomeCribToy, sound, isRunning);

// An alarm clock. A tap wakes everybody who sleeps in its beds, one after the other.
class KTCHomeWakeUp : public KTBehaviour {
    COMPONENT(KTCHomeWakeUp, KTBehaviour)
    List<RComponent> rsockets;  // the beds
    Ref<KTClickableObject> clickable;
    Vector2 delayInterval;  // seconds, from and to

    void Start() override {
        if (clickable) Listen(clickable->OnPointerDown, &Self::Clickable_OnPointerDown);
    }

    void StartWakeUp(KTECharacterController* character) { StartRoutine(WakeUp(character)); }

  private:
    void Clickable_OnPointerDown() {
        for (auto& bed : rsockets) {
            if (auto socket = bed.GetTarget<KTSocket>())
                for (auto* character : socket->gameObject->AllWithin<KTECharacterController>()) StartWakeUp(character);
        }
    }

    Routine WakeUp(Ref<KTECharacterController> character) {
        co_await Seconds(Random::Range(delayInterval.x, delayInterval.y));
        if (!character || character->visualData.AreEyesOpen() || character->visualData.IsLaughing()) co_return;
        character->visualData.OpenEyes();
        character->OpenCharacterEyes(false);
    }
};
DESCRIBE(KTCHomeWakeUp, rsockets, clickable, delayInterval).NotSaved();
METHODS(KTCHomeWakeUp, StartWakeUp);

// A curtain. The further it is closed, the darker the room becomes.
class KTCHomeCurtainDarkness : public KTECurtainSliding {
    COMPONENT(KTCHomeCurtainDarkness, KTECurtainSliding)
    Ref<KTSprites> darkness;

    void Start() override { Darken(); }
    void OnPointerDrag(Vector2 position) override {
        Super::OnPointerDrag(position);
        Darken();
    }

  private:
    void Darken() {
        if (!darkness) return;
        float closed = (std::abs(Scale().x) - minFloat) / (maxFloat - minFloat);
        for (auto& shadow : darkness->Renderers())
            if (shadow) shadow->SetColor(kWhite.WithAlpha(Clamp01(closed)));
    }
};
DESCRIBE(KTCHomeCurtainDarkness, darkness).NotSaved();

// Makes things appear one by one.
class KTCHomeInvokeEnable : public KTBehaviour {
    COMPONENT(KTCHomeInvokeEnable, KTBehaviour)
    List<Ref<GameObject>> items;
    Vector2 time;               // seconds, from and to
    bool waitsForRoom = false;  // the seconds begin when the room is shown

    void Start() override {
        for (auto& item : items) StartRoutine(YShow(item));
    }

  private:
    Routine YShow(Ref<GameObject> item) {
        while (waitsForRoom && !IsRoomShown()) co_await NextFrame();
        co_await Seconds(Random::Range(time.x, time.y));
        SetShown(item, true);
    }
};
DESCRIBE(KTCHomeInvokeEnable, items, time, waitsForRoom).NotSaved();

// A cupboard that is too full: when it is opened, everything in it falls out.
class KTCHomeOnEnableDiscard : public KTBehaviour {
    COMPONENT(KTCHomeOnEnableDiscard, KTBehaviour)
    void OnEnable() override {
        if (Saving::IsLoading()) return;  // the cupboard was saved open
        for (auto* thing : gameObject->AllWithin<KTDraggableObject>()) {
            auto shelf = thing->CurrentSocketParent();
            if (!shelf)
                thing->BeginDrop();
            else if (!shelf->DraggableParent())  // things in a bag stay there
                shelf->Discard(thing);
        }
    }
};
DESCRIBE(KTCHomeOnEnableDiscard).NotSaved();

}  // namespace
