#include "behaviours/pets/pet.h"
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
    void WhenLoaded() override {
        if (Socket()->Count()) OnReceivedObject(this, Socket()->FirstChild());
    }

    void OnReceivedObject(Object*, KTDraggableObject* thing) override {
        if (!IsHamster(thing)) return Socket()->DiscardAll();
        Hang(rightBasket, rightRope, false);  // after a restart the baskets may be anywhere
        Hang(leftBasket, leftRope, true).Then(this, &Self::DoTweens);
    }

    void OnRemovedObject(Object*, KTDraggableObject* thing) override {
        if (!IsHamster(thing)) return;  // the wheel didn't turn
        squeaking.Stop();
        for (Transform* part : Parts()) Tween::Stop(part);
        Tween::RotateBy(wheel, -1, kStart).Ease(Ease::Linear);
        Hang(leftBasket, leftRope, true);
        Hang(rightBasket, rightRope, false);
    }

  private:
    static constexpr float kHigh = 3, kLow = 2.3f;                // local heights of a basket
    static constexpr float kShortRope = 0.31f, kLongRope = 0.8f;  // the scales of its rope at these heights
    static constexpr float kStart = 0.5f;                         // seconds

    static bool IsHamster(const KTDraggableObject* thing) {
        auto pet = thing->Get<KTEPetController>();
        return pet && pet->bodyType == KTEPetController::PetBodyType::Hamster;
    }

    std::vector<Transform*> Parts() const {
        return {wheel, leftBasket, rightBasket, leftRope.Target()->transform, rightRope.Target()->transform};
    }

    void DoTweens() {
        squeaking.Play();
        Tween::RotateBy(wheel, -1).Ease(Ease::Linear).Loop();
        Tween::MoveTo(leftBasket, OnlyY(kLow)).Local().Ease(Ease::Linear).PingPong();
        Tween::MoveTo(rightBasket, OnlyY(kHigh)).Local().Ease(Ease::Linear).PingPong();
        Tween::ScaleTo(leftRope.Target(), OnlyY(kLongRope)).Ease(Ease::Linear).PingPong();
        Tween::ScaleTo(rightRope.Target(), OnlyY(kShortRope)).Ease(Ease::Linear).PingPong();
    }

    Tween Hang(Transform* basket, const RGameObject& rope, bool high) {
        Tween::ScaleTo(rope.Target(), OnlyY(high ? kShortRope : kLongRope), kStart).Ease(Ease::Linear);
        return Tween::MoveTo(basket, OnlyY(high ? kHigh : kLow), kStart).Local().Ease(Ease::Linear);
    }

    OwnSound squeaking;
};
DESCRIBE(KTCPetstoreHamsterWheelSwing, wheel, leftRope, rightRope, leftBasket, rightBasket, loop);

// A seat that is made for larger pets. It moves hamsters and birds a little, so that they sit right.
class KTCPetstoreOffsetHamster : public KTResponse {
    COMPONENT(KTCPetstoreOffsetHamster, KTResponse)
    Vector3 hamsterOffset, birdOffset;

    void OnReceivedObject(Object*, KTDraggableObject* thing) override {
        auto pet = thing->Above<KTEPetController>();
        if (!pet) return;
        using enum KTEPetController::PetBodyType;
        Vector3 offset = pet->bodyType == Hamster ? hamsterOffset : pet->bodyType == Bird ? birdOffset : Vector3();
        thing->transform->SetLocalPosition(thing->LocalPosition3() + offset);
    }
};
DESCRIBE(KTCPetstoreOffsetHamster, hamsterOffset, birdOffset);

}  // namespace
