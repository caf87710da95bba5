#include "behaviours/tools/held_tool.h"
#include "core/objects/sensitive_targets.h"
#include "core/script.h"
#include "engine/object/unused_fields.h"
#include "engine/particles/particle_system.h"
#include "locations/museum/looks.h"

// Bones lie in the mud. Children find them, clean them, and build a dinosaur.
namespace {

// A bone. It joins the dinosaur when it is clean.
class KTEDinoBones : public KTInteractive {
    COMPONENT(KTEDinoBones, KTInteractive)
    bool hasBeenMoved = false;  // touched since it last came into the mud
    SensitiveType mudTag, washingTag;
    List<Ref<Sprite>> states;    // from dirty to clean
    float changingSpeed = 0.5f;  // seconds in water until the next state
    int curr = 0;
    bool hasBeenWashed = false;

    void Start() override { Listen(Draggable()->OnDestroyEvent, &Self::DraggableDestroy); }
    void OnPointerDown(Vector2) override { hasBeenMoved = true; }
    void OnOverSocketRecieve(KTSocket* socket) override {
        if (socket->HasTag(mudTag)) hasBeenMoved = false;
    }

    bool RefusesSocket(KTSocket* socket) override {
        return socket->HasTag(washingTag) && curr < LastIndex() && socket->Within<KTSimpleSensitiveTarget>();
    }

    void StartWashing() {
        if (!hasBeenWashed && !washing) washing = StartRoutine(WashingBones());
    }

    void StopWashing() { washing.Stop(); }
    void CleaningWithBrush() {  // makes it one state cleaner
        if (curr >= LastIndex())
            hasBeenWashed = true;
        else
            SetToState(++curr);
    }

    Ref<Sprite> CleanLook() const { return states.empty() ? nullptr : states.back(); }
    void SetToState(int look) {  // only shows it
        if (look >= 0 && look <= LastIndex()) Draggable()->Sprites()->MainSprite()->SetSprite(states[look]);
    }

  private:
    int LastIndex() const { return int(states.size()) - 1; }
    Routine WashingBones() {
        while (!hasBeenWashed) {
            co_await Seconds(changingSpeed);
            CleaningWithBrush();
        }
    }

    void DraggableDestroy() {  // the bone comes back later, dirty again
        hasBeenMoved = hasBeenWashed = false;
        SetToState(curr = 0);
    }

    RoutineHandle washing;
};
DESCRIBE(KTEDinoBones, hasBeenMoved, mudTag, washingTag, states, changingSpeed, curr, hasBeenWashed);
METHODS(KTEDinoBones, StartWashing, StopWashing, CleaningWithBrush, SetToState);

// A brush. It cleans the bone over which it is held.
class KTEBrushForDinos : public HeldTool {
    COMPONENT(KTEBrushForDinos, HeldTool)
    Ref<AudioClip> brushingSound;
    float animSpeed = 1;  // seconds until the bone is one state cleaner

    void Start() override {
        whileOn.effect = Within<KTEInstantiateParticleSystem>();
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        if (!whileOn.effect) PlayOrStop(Within<ParticleSystem>().get(), on);
    }

    void OnPointerHold(Vector2) override {
        WorkOn(Find<KTEDinoBones>(WorldPosition(), 0, [](KTEDinoBones* bone) { return !bone->hasBeenWashed; }));
    }

  private:
    Routine YWork() override {
        Switch(true);
        swinging = StartRoutine(Swing());
        while (auto bone = Target<KTEDinoBones>()) {
            co_await Seconds(animSpeed);
            bone->CleaningWithBrush();
        }
    }

    Routine Swing() {
        constexpr float kAngle = 45, kHalfSwing = 0.25f;  // seconds
        co_await Tip(kAngle, kHalfSwing);
        for (float side = -kAngle;; side = -side) {
            PlaySoundHere(brushingSound);
            co_await Tip(side, 2 * kHalfSwing);
        }
    }

    void Rest() override {
        swinging.Stop();
        Super::Rest();
    }

    RoutineHandle swinging;
};
DESCRIBE_WITH_UNUSED(KTEBrushForDinos, brushingSound, UNUSED_FIELD(bool, hasBeenCalled), animSpeed);

// A bucket of water, which washes bones. Things that are too large for it become smaller while they are inside.
class KTEBucketForDinos : public KTResponse {
    COMPONENT(KTEBucketForDinos, KTResponse)
    struct ExceptionScaling {
        RECORD(ExceptionScaling)
        Vector3 scaling{1, 1, 1};
        KTIdentifierHolder exceptionItem;
        Vector3 defaultScale;  // the thing's own scale while it is inside, or else 0
    };
    List<ExceptionScaling> exceptions;

    void WhenLoaded() override {
        for (auto& thing : Socket()->DraggablesList())
            if (auto bone = thing->Get<KTEDinoBones>()) bone->StartWashing();
    }

    void OnReceivedObject(KTDraggableObject* thing) override {
        if (auto* exception = GetException(thing)) {
            if (exception->defaultScale == Vector3()) exception->defaultScale = thing->transform->LocalScale();
            thing->transform->SetLocalScale(exception->scaling);
        }
        if (auto bone = thing->Get<KTEDinoBones>()) bone->StartWashing();
    }

    void OnRemovedObject(KTDraggableObject* thing) override {
        if (auto* exception = GetException(thing); exception && exception->defaultScale != Vector3())
            thing->transform->SetLocalScale(std::exchange(exception->defaultScale, {}));
        if (auto bone = thing->Get<KTEDinoBones>()) bone->StopWashing();
    }

  private:
    ExceptionScaling* GetException(KTDraggableObject* thing) {
        int id = thing->IdentifierID();
        for (auto& exception : exceptions)
            if (exception.exceptionItem.ID() == id) return &exception;
        return nullptr;
    }
};
DESCRIBE(KTEBucketForDinos::ExceptionScaling, scaling, exceptionItem, defaultScale);
DESCRIBE_WITH_UNUSED(KTEBucketForDinos, exceptions, UNUSED_FIELD(Ref<KTSocket>, bucket));

// The tap of a wash tub. While the water runs, the tray is under it.
class KTEWashingBones : public KTInteractive {
    COMPONENT(KTEWashingBones, KTInteractive)
    Ref<KTSocket> socket;                          // the tray
    Ref<Transform> animationTr;                    // the water: it has one look for on, one for off
    Ref<Transform> firstPosition, secondPosition;  // of the tray, with and without water

    void WhenLoaded() override {
        if (!socket) return;
        Listen(socket->OnReceivedObject, &Self::HandleSocketReceive);
        Listen(socket->OnRemovedObject, &Self::HandleSocketRemove);
        if (!firstPosition || !secondPosition) return;
        Vector2 tray = socket->WorldPosition();  // it is saved, as the water is
        inWater = Distance(tray, firstPosition->Position()) < Distance(tray, secondPosition->Position());
        for (auto& thing : socket->DraggablesList()) HandleSocketReceive(thing);
    }

    void OnPointerDown(Vector2) override {
        inWater = !inWater;
        SwapLooks(animationTr);
        if (!socket) return;
        if (auto& place = inWater ? firstPosition : secondPosition) socket->SetWorldPosition(place->Position());
        for (auto& thing : socket->DraggablesList()) {
            if (inWater)
                HandleSocketReceive(thing);
            else
                HandleSocketRemove(thing);
        }
    }

  private:
    void HandleSocketReceive(KTDraggableObject* thing) {
        if (auto bone = thing->Get<KTEDinoBones>(); bone && inWater) bone->StartWashing();
    }

    void HandleSocketRemove(KTDraggableObject* thing) {
        if (auto bone = thing->Get<KTEDinoBones>()) bone->StopWashing();
    }

    bool inWater = false;
};
DESCRIBE(KTEWashingBones, socket, animationTr, firstPosition, secondPosition).NotSaved();

// A magnifying glass. Over a dirty bone in the mud it shows the clean bone.
class KTEMagnifyingForBones : public HeldTool {
    COMPONENT(KTEMagnifyingForBones, HeldTool)
    Ref<Material> mat;  // of the clean bone that the glass shows
    Ref<AudioClip> foundSound;
    Vector2 lens;  // where the glass is, seen from the thing's position

    void OnPointerHold(Vector2) override {
        WorkOn(Find<KTEDinoBones>(WorldPosition() + lens, 0, [](KTEDinoBones* bone) { return !bone->hasBeenMoved; }));
    }

  private:
    Routine YWork() override {
        PlaySound(foundSound);
        auto bone = Target<KTEDinoBones>();
        if (!bonePicture) CreateBonePicture(bone->transform->Root());
        bonePicture->SetSprite(bone->CleanLook());
        auto look = bone->Draggable()->Sprites()->MainSprite();
        bonePicture->SetFlip(look->FlipX(), look->FlipY());
        bonePicture->transform->SetPosition(look->transform->Position());
        bonePicture->transform->SetRotation(look->transform->Rotation());
        bonePicture->transform->SetLossyScale(look->transform->LossyScale());
        bonePicture->gameObject->SetActive(true);
        co_return;
    }

    void Rest() override { SetShown(bonePicture, false); }

    void CreateBonePicture(Transform* room) {
        constexpr int kInFront = 30000;  // of all things in the room
        auto* object = GameObject::Create("Found bone", room);
        object->hideFlags = GameObject::DontSave;
        bonePicture = object->Add<SpriteRenderer>();
        bonePicture->SetSharedMaterial(mat);
        bonePicture->SetSortingLayer("S_INTERACTIVE");
        bonePicture->SetSortingOrder(kInFront);
    }

    Ref<SpriteRenderer> bonePicture;
};
DESCRIBE_WITH_UNUSED(KTEMagnifyingForBones, mat, foundSound, UNUSED_FIELD(bool, hasFound),
                     UNUSED_FIELD(RGameObject, secondFloorRndObj), UNUSED_FIELD(RGameObject, caveRndObj), lens)
    .ContentOnly({"lens"});

// Celebrates when the dinosaur has its last bone. Then it sends "OnTrigger" to its state machine, if it has one.
class KTEDinoParticleEffectController : public KTBehaviour {
    COMPONENT(KTEDinoParticleEffectController, KTBehaviour)
    RGameObject particleParent;
    Ref<KTSocket> dinoSocket;
    Ref<AudioClip> healSound;

    void WhenLoaded() override {
        if (dinoSocket) Listen(dinoSocket->OnReceivedObject, &Self::HandleReceived);
    }

  private:
    void HandleReceived() {
        if (dinoSocket->Count() != dinoSocket->maxAcceptedItems) return;
        PlaySoundHere(healSound);
        if (auto joy = particleParent.Target()) PlayOrStop(joy->Within<ParticleSystem>().get(), true);
        TellMachine("OnTrigger");
    }
};
DESCRIBE(KTEDinoParticleEffectController, particleParent, dinoSocket, healSound);

}  // namespace
