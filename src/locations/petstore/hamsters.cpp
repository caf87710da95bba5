#include "behaviours/pets/pet.h"
#include "core/script.h"
#include "engine/animate/tween.h"

namespace {

// The seat in a hamster wheel. A hamster on it turns the wheel, which moves two baskets on ropes up and down.
class KTCPetstoreHamsterWheelSwing : public KTResponse {
    COMPONENT(KTCPetstoreHamsterWheelSwing, KTResponse)
    Ref<Transform> wheel;
    RGameObject leftRope, rightRope;
    Ref<Transform> leftBasket, rightBasket;
    Ref<AudioClip> loop;

    void Start() override { squeaking = LoopSound(loop); }
    void OnReceivedObject(KTDraggableObject* thing) override {
        if (!IsHamster(thing)) {
            Socket()->DiscardAll();
            return;
        }
        MoveBasket(rightBasket, rightRope, Height::Low);  // after a restart the baskets may be anywhere
        MoveBasket(leftBasket, leftRope, Height::High);
        After(kStart, &Self::DoTweens);
    }

    void OnRemovedObject(KTDraggableObject* thing) override {
        if (!IsHamster(thing)) return;  // the wheel didn't turn
        squeaking.Stop();
        CancelAfter(&Self::DoTweens);
        if (wheel) Tween::RotateBy(wheel, -1, kStart).Ease(Ease::Linear);
        MoveBasket(leftBasket, leftRope, Height::High);
        MoveBasket(rightBasket, rightRope, Height::Low);
    }

  private:
    static constexpr float kHigh = 3, kLow = 2.3f;                // local heights of a basket
    static constexpr float kShortRope = 0.31f, kLongRope = 0.8f;  // the scales of its rope at these heights
    static constexpr float kStart = 0.5f;                         // seconds

    static bool IsHamster(const KTDraggableObject* thing) {
        auto pet = thing->Get<KTEPetController>();
        return pet && pet->bodyType == KTEPetController::PetBodyType::Hamster;
    }

    void DoTweens() {
        squeaking.Play();
        if (wheel) Tween::RotateBy(wheel, -1).Ease(Ease::Linear).Loop();
        MoveBasket(leftBasket, leftRope, Height::Low, 1, LoopType::PingPong);
        MoveBasket(rightBasket, rightRope, Height::High, 1, LoopType::PingPong);
    }

    enum class Height { Low, High };
    static void MoveBasket(const Ref<Transform>& basket, const RGameObject& rope, Height height, float seconds = kStart,
                           LoopType loop = LoopType::None) {
        float ropeLength = height == Height::High ? kShortRope : kLongRope;
        float y = height == Height::High ? kHigh : kLow;
        if (rope.IsAssigned()) Tween::ScaleTo(rope.Target(), OnlyY(ropeLength), seconds).Ease(Ease::Linear).Loop(loop);
        if (basket) Tween::MoveTo(basket, OnlyY(y), seconds).Local().Ease(Ease::Linear).Loop(loop);
    }

    OwnSound squeaking;
};
DESCRIBE(KTCPetstoreHamsterWheelSwing, wheel, leftRope, rightRope, leftBasket, rightBasket, loop);

// A seat that is made for larger pets. It moves hamsters and birds a little, so that they sit right.
class KTCPetstoreOffsetHamster : public KTResponse {
    COMPONENT(KTCPetstoreOffsetHamster, KTResponse)
    Vector3 hamsterOffset, birdOffset;

    void OnReceivedObject(KTDraggableObject* thing) override {
        auto pet = thing->Above<KTEPetController>();
        if (!pet) return;
        using enum KTEPetController::PetBodyType;
        Vector3 offset;
        if (pet->bodyType == Hamster) offset = hamsterOffset;
        if (pet->bodyType == Bird) offset = birdOffset;
        if (isQuiet)  // it sat here before a restart, and moves only as far as the seat has put it back
            offset = {Socket()->GoToAnchorX ? offset.x : 0, Socket()->GoToAnchorY ? offset.y : 0, 0};
        thing->transform->SetLocalPosition(thing->LocalPosition3() + offset);
    }
};
DESCRIBE(KTCPetstoreOffsetHamster, hamsterOffset, birdOffset);

}  // namespace
