#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/characters/washable.h"
#include "behaviours/pets/pet.h"
#include "core/objects/placement.h"
#include "engine/machine/state_machine.h"

namespace {

// A door that a finger slides to the side.
class KTCApartmentHomelessDoor : public KTInteractive {
    COMPONENT(KTCApartmentHomelessDoor, KTInteractive)
    float maxX = 0, minX = 0;  // limits of its local x
    void OnPointerDrag(Object*, Vector2 position) override {
        SetLocalPositionX(std::clamp(transform->Parent()->InverseTransformPoint(position).x, minX, maxX));
    }
};
DESCRIBE(KTCApartmentHomelessDoor, maxX, minX)
.NotSaved();

// A baby walker. A finger rolls it to and fro along a line, together with the baby in it.
class KTCApartmentBabyWalker : public KTInteractive {
    COMPONENT(KTCApartmentBabyWalker, KTInteractive)
    float maxX = 0, minX = 0, clampY = 0;  // limits of its local x, and its fixed local y
    Ref<AudioClip> sound;

    void Start() override { rolling = LoopSound(sound); }
    void OnPointerDown(Object*, Vector2 position) override {
        dragPos = position;
        distance = LocalPosition().x - LocalX(position);
    }

    void OnPointerHold(Object*, Vector2 position) override {
        if (position.x == dragPos.x)
            rolling.Stop();
        else if (!rolling.IsPlaying())
            rolling.Play();
        dragPos = position;
    }

    void OnPointerDrag(Object*, Vector2 position) override {
        SetLocalPosition({std::clamp(LocalX(position) + distance, minX, maxX), clampY});
    }

    void OnPointerUp(Object*, Vector2) override { rolling.Stop(); }

  private:
    float LocalX(Vector2 position) const { return transform->Parent()->InverseTransformPoint(position).x; }
    Vector2 dragPos;
    float distance = 0;  // between the walker and the finger
    OwnSound rolling;
};
DESCRIBE(KTCApartmentBabyWalker, maxX, minX, clampY, sound);

// A folding bed. A tap folds it out. The next tap folds it in again, but only if nobody lies in it.
class KTCApartmentFoldingBed : public KTInteractive {
    COMPONENT(KTCApartmentFoldingBed, KTInteractive)
    Ref<AudioClip> openSound, closeSound;
    bool isOut = false;

    void WhenLoaded() override {
        Listen(Get<KTEObjectAnimation>()->onStartAnimReached, &Self::ObjAnim_onStartAnimReached);
        Listen(Get<KTEObjectAnimation>()->onEndAnimReached, &Self::ObjAnim_onStartAnimReached);
        SetPlaces();
    }

    void OnPointerDown(Object*, Vector2) override {
        if (Get<KTEObjectAnimation>()->isPlaying || (isOut && Bed()->Count())) return;
        isOut = !isOut;
        PlaySoundHere(isOut ? openSound : closeSound);
        SetPlaces();
        Get<KTEObjectAnimation>()->PlayTheAnimation();
    }

  private:
    void SetPlaces() {
        Bed()->SetCollider(isOut);
        auto edge = Below<KTPlacementCollider>(Inactive::Include);
        if (edge && isOut) edge->EnableCollider();
        if (edge && !isOut) edge->DisableCollider();  // things on the edge fall down
    }

    Ref<KTSocket> Bed() const { return Below<KTSocket>(Inactive::Include); }
    void ObjAnim_onStartAnimReached() {
        if (!isOut) Bed()->DiscardAll();
    }
};
DESCRIBE(KTCApartmentFoldingBed, openSound, closeSound, isOut);

void WashOff(const KTDraggableObject* bather) {
    if (auto character = bather->Get<KTECharacterController>()) character->removeShampooPS();
    if (auto pet = bather->Get<KTEPetController>()) {
        pet->removeShampooPS();
        pet->ResetDirtPatterns();
    }
}

// A place under a shower. While the water runs, it washes off the shampoo of people and pets, and the mud of pets.
class KTCApartmentShowerBubbleDestroyer : public KTResponse {
    COMPONENT(KTCApartmentShowerBubbleDestroyer, KTResponse)
    RGameObject RShowerFsm;  // the shower; its state machine has the variable "isRunning"

    void Start() override { Every(1, 1, &Self::RinseBather); }  // the water may be turned on later
    void OnReceivedObject(Object*, KTDraggableObject*) override { RinseBather(); }

  private:
    void RinseBather() {
        auto bather = Socket()->FirstChild();
        auto shower = GetFrom<StateMachineFSM>(RShowerFsm.Target());
        if (bather && shower && shower->Get<FsmBool>("isRunning")) WashOff(bather);
    }
};
DESCRIBE(KTCApartmentShowerBubbleDestroyer, RShowerFsm);

// The water over a bathtub. While it runs, it cleans the person or pet in the tub every few seconds.
class KTCApartmentShowerBubbleDestroyer1 : public KTBehaviour {
    COMPONENT(KTCApartmentShowerBubbleDestroyer1, KTBehaviour)
    RComponent bathtubSocket;

    void Start() override { Every(12, 12, &Self::CheckShampoo); }

  private:
    void CheckShampoo() {
        auto tub = bathtubSocket.GetTarget<KTSocket>();
        auto bather = tub ? tub->FirstChild() : nullptr;
        auto* water = Effect(Below<KTEInstantiateParticleSystem>()).System();
        if (!bather || !water || !water->IsEmitting()) return;
        WashOff(bather);
        auto skin = bather->Below<KTEPolygon>();
        if (skin && !skin->cleanParticle.IsPlaying()) skin->ShowCleanParticle();
    }
};
DESCRIBE(KTCApartmentShowerBubbleDestroyer1, bathtubSocket)
.NotSaved();

}  // namespace
