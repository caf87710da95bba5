#include "behaviours/doors/door_follower.h"
#include "core/objects/touch_lock.h"

// Things that answer a tap in one simple way, and scripts that follow a door.
namespace {

// The base of things that a tap moves from one state to the other. While they move, taps do nothing.
class ToAndFro : public KTInteractive {
    COMPONENT(ToAndFro, KTInteractive)
    bool isOpen = false;
    float animationSeconds = 1;

    void Start() override { Show(isOpen); }
    void OnPointerDown(Object*, Vector2) override {
        if (!moving) moving = StartRoutine(DoStuff());
    }

  protected:
    ToAndFro() = default;
    virtual void Show(float opened) = 0;  // 0 to 1

  private:
    Routine DoStuff() {
        const bool opens = isOpen = !isOpen;
        co_await Over(animationSeconds, [=, this](float part) { Show(opens ? part : 1 - part); });
    }

    RoutineHandle moving;
};
DESCRIBE(ToAndFro);

class KTCAirportOnClickScale : public ToAndFro {
    COMPONENT(KTCAirportOnClickScale, ToAndFro)
    Vector2 closedScale{1, 1}, openScale{1, 1};

  private:
    void Show(float opened) override { SetScale(Lerp(closedScale, openScale, opened)); }
};
DESCRIBE(KTCAirportOnClickScale, closedScale, openScale, isOpen, animationSeconds)
.NotSaved();

class KTCAirportOnClickTranslate : public ToAndFro {
    COMPONENT(KTCAirportOnClickTranslate, ToAndFro)
    Vector2 closedPos, openPos;

  private:
    void Show(float opened) override { SetLocalPosition(Lerp(closedPos, openPos, opened)); }
};
DESCRIBE(KTCAirportOnClickTranslate, closedPos, openPos, isOpen, animationSeconds)
.NotSaved();

// Every tap changes between two pictures.
class KTCAirportChangeSpriteOnClick : public KTInteractive {
    COMPONENT(KTCAirportChangeSpriteOnClick, KTInteractive)
    Ref<SpriteRenderer> spriteRenderer;
    Ref<Sprite> onSprite, offSprite;
    float timeToChangeBack = 0;  // seconds; 0: never
    bool isOn = false;

    void OnPointerDown(Object*, Vector2) override {
        Change();
        if (timeToChangeBack <= 0) return;
        lock.Close(this);
        After(timeToChangeBack, &Self::ChangeBack);
    }

    void BeforeSave() override {
        if (lock) ChangeBack();
    }

  private:
    void Change() {
        isOn = !isOn;
        spriteRenderer->SetSprite(isOn ? onSprite : offSprite);
    }

    void ChangeBack() {
        CancelAllAfter();
        lock.Open();
        Change();
    }

    TouchLock lock;
};
DESCRIBE(KTCAirportChangeSpriteOnClick, spriteRenderer, onSprite, offSprite, timeToChangeBack, isOn);

// The thing behind a door can be touched only while the door is open.
class KTCAirportDisableAComponentWithObjectAnimation : public DoorFollower {
    COMPONENT(KTCAirportDisableAComponentWithObjectAnimation, DoorFollower)
    RComponent colliderToDeactivate;

  private:
    void Follow(bool isOpen) override {
        if (auto collider = colliderToDeactivate.GetTarget<BoxCollider2D>()) collider->SetEnabled(isOpen);
    }
};
DESCRIBE(KTCAirportDisableAComponentWithObjectAnimation, colliderToDeactivate)
.NotSaved();

// The thing behind a door is shown only while the door is open.
class KTCAirportActivateWhileOpenADoor : public DoorFollower {
    COMPONENT(KTCAirportActivateWhileOpenADoor, DoorFollower)
    Ref<GameObject> whatToDeactivate;

  private:
    void Follow(bool isOpen) override { whatToDeactivate->SetActive(isOpen); }
};
DESCRIBE(KTCAirportActivateWhileOpenADoor, whatToDeactivate)
.NotSaved();

}  // namespace
