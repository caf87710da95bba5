#include "behaviours/motion/floating.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/settle.h"
#include "engine/physics/joints.h"

// Boats, which a finger pulls across the water.
namespace {

// The base of boats. A boat glides on for a while when it is let go, and never leaves its water.
class PulledBoat : public KTBehaviour {
    COMPONENT(PulledBoat, KTBehaviour)
    RComponent rRightLimit, rLeftLimit;                 // the ends of its way; null: it goes on there
    RComponent rCharacterSocket;                        // the seat
    Ref<GameObject> staticAnimation, dynamicAnimation;  // how it looks at rest, and on its way
    Ref<AudioClip> movingSound;
    Ref<Transform> hull;  // rocks on the waves; null: nothing does

    void Start() override {
        sound = LoopSound(movingSound);
        auto clickable = Get<KTClickableObject>();
        Listen(clickable->OnPointerDown, &Self::PointerDown);
        Listen(clickable->OnPointerDrag, &Self::HandleDrag);
        Listen(clickable->OnPointerUp, &Self::PointerUp);
    }

    void Update() override {
        if (!IsRoomShown() || !Body()) return;
        float x = WorldPosition().x;
        PlaceAt(hull, OnlyY(Floating::WaveAt(x)));
        if (hull) hull->SetLocalEuler({0, 0, Floating::SlopeAt(x) / 2});
        UpdateLook(Body()->Velocity().x);
        StayInWater();
    }

    void BeforeSave() override { StopBoat(); }
    void OnRoomShownOrHidden(bool shown) override {
        if (!shown) StopBoat();
    }

  protected:
    PulledBoat() = default;
    virtual void HandleRelease() {}
    Ref<Rigidbody2D> Body() const { return Get<Rigidbody2D>(); }

  private:
    void StopBoat() {
        if (!Body()) return;
        DestroyTargetJoint();
        Body()->SetVelocity({});
        UpdateLook(0);
        sound.Stop();
    }

    void PointerDown(Vector2 finger) {
        DestroyTargetJoint();
        fingerJoint = gameObject->Add<TargetJoint2D>();
        fingerJoint->SetDampingRatio(2);
        fingerJoint->SetFrequency(5);
        fingerJoint->SetAnchor(WorldToLocal(finger));
        fingerJoint->SetTarget(finger);
    }

    void HandleDrag(Vector2 finger) {
        if (fingerJoint) fingerJoint->SetTarget(finger);
    }

    void PointerUp() {
        DestroyTargetJoint();
        HandleRelease();
    }

    void DestroyTargetJoint() {
        if (fingerJoint) DestroyNow(fingerJoint);
        fingerJoint = nullptr;
    }

    void UpdateLook(float speed) {
        constexpr float kMoves = 0.5f;
        bool moves = std::abs(speed) > kMoves;
        ShowOnOrOff(moves, dynamicAnimation, staticAnimation);
        if (moves && dynamicAnimation) dynamicAnimation->transform->SetLocalScale({speed > 0 ? 1.f : -1, 1, 1});
        SetHeard(moves && fingerJoint);
    }

    // A boat is heard while a finger pulls it. It glides on in silence.
    void SetHeard(bool on) {
        if (on == isHeard) return;
        isHeard = on;
        if (!on) {
            sound.FadeOut(fingerJoint ? 0.5f : 1);
            return;
        }
        if (!sound.IsPlaying()) {
            sound.Play();
            sound.SetVolume(0);
        }
        sound.FadeIn(0.5f);
    }

    void StayInWater() {
        auto right = rRightLimit.GetTarget<Transform>(), left = rLeftLimit.GetTarget<Transform>();
        if (right && WorldPosition().x > right->Position().x) BumpBack(right->Position().x, -1);
        if (left && WorldPosition().x < left->Position().x) BumpBack(left->Position().x, 1);
    }

    // At an end of its way the boat turns back, and the finger loses it.
    void BumpBack(float end, float direction) {
        DestroyTargetJoint();
        SetWorldPositionX(end + 0.1f * direction);
        Body()->SetVelocity({});
        Body()->AddForce({5 * direction, 0}, ForceMode2D::Impulse);
    }

    Ref<TargetJoint2D> fingerJoint;  // null: no finger pulls the boat
    bool isHeard = false;
    OwnSound sound;
};
DESCRIBE(PulledBoat);

// A boat, which soon lies still.
class KTCBeachBoat : public PulledBoat {
    COMPONENT(KTCBeachBoat, PulledBoat)
    void Start() override {
        Super::Start();
        Body()->SetDrag(6);
    }
};
DESCRIBE(KTCBeachBoat, rRightLimit, rCharacterSocket, staticAnimation, dynamicAnimation, movingSound, hull, rLeftLimit)
    .ContentOnly({"hull", "rLeftLimit"});

// A board with a sail.
class KTCWindsurfBoard : public PulledBoat {
    COMPONENT(KTCWindsurfBoard, PulledBoat)
    Event<> OnRelease;

  private:
    void HandleRelease() override { OnRelease(); }
};
DESCRIBE(KTCWindsurfBoard, rRightLimit, rCharacterSocket, staticAnimation, dynamicAnimation, movingSound, hull,
         rLeftLimit)
    .ContentOnly({"hull", "rLeftLimit"});
EVENTS(KTCWindsurfBoard, OnRelease);

}  // namespace
