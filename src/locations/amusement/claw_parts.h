#pragma once
#include "core/script.h"
#include "engine/physics/rigidbody.h"

// What the claw machines of claw_machine.cpp and octopus.cpp have in common.

// A toy in the machine. It is hidden while its prize is with a child.
class KTCVimble1ClawMachineItem : public KTBehaviour {
    COMPONENT(KTCVimble1ClawMachineItem, KTBehaviour)
    Vector2 defaultPosition;
    bool startPositionAsDefault = true;  // where it stands at first

    void Awake() override {
        home = transform->Parent();
        if (startPositionAsDefault) defaultPosition = LocalPosition();
    }

    bool IsActive() const { return Picture()->Enabled(); }
    Ref<Sprite> GetSprite() const { return Picture()->GetSprite(); }
    void Reset(const Ref<Sprite>& look) {
        if (look) Picture()->SetSprite(look);
        transform->SetParent(home);
        SetLocalPosition(defaultPosition);
        SetLocalRotation(0);
        SetPresent(true);
    }

    void InvokeReset(float delay);  // for content: it is back with a new look after some seconds
    void Disable() { SetPresent(false); }
    void FallFree() {                  // from between the hooks
        constexpr float kFree = 0.2f;  // seconds
        SetTouchable(false);
        After(kFree, [this] { SetTouchable(IsActive()); });
    }

  private:
    Ref<SpriteRenderer> Picture() const { return Within<SpriteRenderer>(Inactive::Include); }
    void SetTouchable(bool on) {
        if (auto collider = Within<Collider2D>(Inactive::Include)) collider->SetEnabled(on);
    }

    void SetPresent(bool present) {
        Picture()->SetEnabled(present);
        SetTouchable(present);
        auto body = Within<Rigidbody2D>(Inactive::Include);
        if (body) body->SetBodyType(present ? RigidbodyType2D::Dynamic : RigidbodyType2D::Static);
    }

    Ref<Transform> home;
};

// The stick. It follows a finger up to sin(angleLimit / 2) units to either side: with these values it leans 15 degrees
// at most.
struct Joystick {
    RECORD(Joystick)
    Ref<Transform> spriteRendererPivot;
    Ref<KTClickableObject> clickable;
    float sensitivity = 30;  // degrees for each unit that the finger is away from where it pressed
    float angleLimit = 60;

    void Turn(float offset) const {
        float limit = std::sin(angleLimit / kDegrees / 2);
        if (spriteRendererPivot)
            spriteRendererPivot->SetLocalEuler({0, 0, -sensitivity * Clamp(offset, -limit, limit)});
    }
};

struct Sounds {
    RECORD(Sounds)
    Ref<AudioClip> grabToy, clawInMotionLoop, clawOpenClose, clawStop;
};
