#include "behaviours/pets/pet.h"
#include "behaviours/toolkit/missing_sound.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/objects/spawners.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

// Furniture of the beauty salon, and how things lie on it.
namespace {

// A painting that swings after a tap.
class KTCBeautyContestSwingPainting : public KTInteractive {
    COMPONENT(KTCBeautyContestSwingPainting, KTInteractive)
    RGameObject itemToSwing;
    float totalDuration = 1, minimumRotation = -10, maximumRotation = 10;

    void Start() override {
        if (auto painting = itemToSwing.Target()) rest = painting->transform->LocalEuler().z;
    }

    void OnPointerDown(Vector2) override {
        if (!swinging) swinging = StartRoutine(Swing());
    }

    void BeforeSave() override {
        if (!swinging) return;
        swinging.Stop();
        Tween::Stop(itemToSwing.Target());
        itemToSwing.Target()->transform->SetLocalEuler({0, 0, rest});
    }

  private:
    Routine Swing() {
        auto painting = itemToSwing.Target();
        co_await Tween::RotateTo(painting, minimumRotation, totalDuration / 4).Local().Ease(Ease::OutSine);
        co_await Tween::RotateTo(painting, maximumRotation, totalDuration / 2).Local().Ease(Ease::InOutSine);
        co_await Tween::RotateTo(painting, rest, totalDuration / 4).Local().Ease(Ease::InSine);
    }

    float rest = 0;  // degrees
    RoutineHandle swinging;
};
DESCRIBE(KTCBeautyContestSwingPainting, itemToSwing, totalDuration, minimumRotation, maximumRotation).NotSaved();

// A picture that appears slowly while a finger holds it. When it is fully there, the next touch begins from the start.
class KTCBeautyContestFadeInOnHold : public KTInteractive {
    COMPONENT(KTCBeautyContestFadeInOnHold, KTInteractive)
    Ref<SpriteRenderer> spriteToFade;
    float fadeInTime = 1;

    void OnPointerDown(Vector2) override {
        if (!spriteToFade) return;
        if (spriteToFade->GetColor().a >= 0.95f) spriteToFade->SetAlpha(0);
        Tween::FadeTo(spriteToFade, 1, fadeInTime * (1 - spriteToFade->GetColor().a)).Ease(Ease::Linear);
    }

    void OnPointerUp(Vector2) override { Tween::Stop(spriteToFade); }
};
DESCRIBE(KTCBeautyContestFadeInOnHold, spriteToFade, fadeInTime).NotSaved();

// A drawer, with one object for shut and one for open.
class KTCBeautyContestSalonDrawer : public KTBehaviour {
    COMPONENT(KTCBeautyContestSalonDrawer, KTBehaviour)
    Ref<KTClickableObject> drawerClosedClickable, drawerOpenedClickable;
    Ref<GameObject> closedDrawerGO, openedDrawerGO;
    Ref<AudioClip> openSound, closeSound;
    bool keepsOpen = false;  // after a restart it's as it was left; otherwise shut

    void Start() override {
        for (auto& sound : {openSound, closeSound}) WarnIfMissing(sound, *this);
        if (drawerClosedClickable) Listen(drawerClosedClickable->OnPointerDown, &Self::OpenDrawer);
        if (drawerOpenedClickable) Listen(drawerOpenedClickable->OnPointerDown, &Self::CloseDrawer);
        SetOpen(keepsOpen && closedDrawerGO && !closedDrawerGO->ActiveSelf());
    }

  private:
    void OpenDrawer() {
        PlaySoundHere(openSound);
        SetOpen(true);
    }

    void CloseDrawer() {
        PlaySoundHere(closeSound);
        SetOpen(false);
    }

    void SetOpen(bool open) { ShowOnOrOff(open, openedDrawerGO, closedDrawerGO); }
};
DESCRIBE(KTCBeautyContestSalonDrawer, drawerClosedClickable, drawerOpenedClickable, closedDrawerGO, openedDrawerGO,
         openSound, closeSound, keepsOpen)
    .ContentOnly({"keepsOpen"});

// A music player. A tap starts its tune, and the next one stops it.
class KTCBeautyContestPlaySoundLoopOnClick : public KTBehaviour {
    COMPONENT(KTCBeautyContestPlaySoundLoopOnClick, KTBehaviour)
    Ref<AudioClip> sound;
    float volume = 1, pitch = 1;
    bool playOnAwake = false;

    void Start() override {
        WarnIfMissing(sound, *this);
        tune = LoopSound(sound, volume);
        tune.SetPitch(pitch);
        if (playOnAwake) tune.Play();
        Listen(Within<KTClickableObject>()->OnPointerDown, &Self::HandlePointerDown);
    }

  private:
    void HandlePointerDown() { tune.PlayOrStop(!tune.IsPlaying()); }
    OwnSound tune;
};
DESCRIBE(KTCBeautyContestPlaySoundLoopOnClick, sound, volume, pitch, playOnAwake).NotSaved();

// A seat for pets. Each kind of pet has its own place on it.
class KTCBeautyContestPetsSocketPosition : public KTResponse {
    COMPONENT(KTCBeautyContestPetsSocketPosition, KTResponse)
    Vector3 dogPosition, catPosition, hamsterPosition, birdsPosition, lizardPosition, slothPosition, bunnyPosition;

    void OnReceivedObject(KTDraggableObject* thing) override {
        auto pet = thing->Get<KTEPetController>();
        if (!pet) return;
        const Vector3* places[] = {&dogPosition,    &catPosition,   &hamsterPosition, &birdsPosition,
                                   &lizardPosition, &slothPosition, &bunnyPosition};
        auto kind = size_t(pet->bodyType);
        if (kind < std::size(places))
            pet->transform->SetLocalPosition(*places[kind]);
        else
            LogError("Unknown pet type");
    }
};
DESCRIBE(KTCBeautyContestPetsSocketPosition, dogPosition, catPosition, hamsterPosition, birdsPosition, lizardPosition,
         slothPosition, bunnyPosition);

// Fits the area for fingers to the pictures of a thing, as soon as these have their full size in the socket.
Routine YFitTouchArea(Ref<KTDraggableObject> thing, float delay = 0) {
    co_await Seconds(delay);
    while (thing && std::abs(thing->Sprites()->Scale().x) < 0.95f) co_await NextFrame();
    if (thing) thing->Physics()->UpdateDragCollider();
}

// Moves a received thing so that it is inside the socket's area.
class KTCBeautyContestMakeSureIsInsideCollider : public KTResponse {
    COMPONENT(KTCBeautyContestMakeSureIsInsideCollider, KTResponse)
    bool horizontal = false, vertical = false;

    void Start() override { Socket()->MakeShureIsInsideCollider = false; }
    void OnReceivedObject(KTDraggableObject* thing) override {
        auto area = Socket()->Collider()->GetBounds();
        auto outline = thing->Physics()->DraggableCollider()->GetBounds();
        // A thing that is too large keeps its lower left corner inside.
        auto push = [](float low, float high, float from, float to) {
            return std::max(std::min(to - high, 0.f), from - low);
        };
        Vector2 shift;
        if (horizontal) shift.x = push(outline.Min().x, outline.Max().x, area.Min().x, area.Max().x);
        if (vertical) shift.y = push(outline.Min().y, outline.Max().y, area.Min().y, area.Max().y);
        thing->SetWorldPosition(thing->WorldPosition() + shift);
        StartRoutine(YFitTouchArea(thing));
    }
};
DESCRIBE(KTCBeautyContestMakeSureIsInsideCollider, horizontal, vertical);

// A socket that turns the things which it receives.
class KTCBeautyContestSocketRotation : public KTResponse {
    COMPONENT(KTCBeautyContestSocketRotation, KTResponse)
    bool toSetSpriteRotationAsWell = false;
    float rotationInSocket = 0;  // degrees

    void OnReceivedObject(KTDraggableObject* thing) override {
        thing->SetLocalRotation(rotationInSocket);
        auto picture = toSetSpriteRotationAsWell ? thing->Sprites()->mainSprite : nullptr;
        if (picture) picture->transform->SetLocalEuler({0, 0, rotationInSocket});
        StartRoutine(YFitTouchArea(thing));
    }
};
DESCRIBE(KTCBeautyContestSocketRotation, toSetSpriteRotationAsWell, rotationInSocket);

// Fits the area for fingers to the pictures of a thing, five seconds after the socket has received the thing.
class KTCBeautyContestFixSocketEnterDragCollider : public KTResponse {
    COMPONENT(KTCBeautyContestFixSocketEnterDragCollider, KTResponse)
    void OnReceivedObject(KTDraggableObject* thing) override { StartRoutine(YFitTouchArea(thing, 5)); }
};
DESCRIBE(KTCBeautyContestFixSocketEnterDragCollider);

// A socket that puts all things at one depth.
class KTCBeautyContestSetZOnReceive : public KTResponse {
    COMPONENT(KTCBeautyContestSetZOnReceive, KTResponse)
    float zToSet = 0;

    void WhenLoaded() override {
        auto thing = Socket() ? Socket()->FirstChild() : nullptr;
        if (thing) OnReceivedObject(thing);
    }

    void OnReceivedObject(KTDraggableObject* thing) override { thing->SetLocalPositionZ(zToSet); }
};
DESCRIBE(KTCBeautyContestSetZOnReceive, zToSet);

// Turns the things that come back to a spawner, so that they lie as before.
class KTCResetTransformOnSpawn : public KTBehaviour {
    COMPONENT(KTCResetTransformOnSpawn, KTBehaviour)
    float rotationTo = 0;  // degrees

    void Start() override { Listen(Get<KTConstantSpawner>()->OnDraggableAdded, &Self::HandleAdded); }

  private:
    void HandleAdded(KTBehaviour* thing) { thing->SetLocalRotation(rotationTo); }
};
DESCRIBE_WITH_UNUSED(KTCResetTransformOnSpawn, UNUSED_FIELD(Vector2, scaleTo, 1, 1), rotationTo);

}  // namespace
