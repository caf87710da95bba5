#include "behaviours/toolkit/while_shown.h"
#include "core/basics/touch_lock.h"

// Things on the runway: some answer a tap in one simple way, and one light always moves.
namespace {

// The base of things that a tap moves from one state to the other. While they move, taps do nothing.
class MovesOnTap : public KTInteractive {
    COMPONENT(MovesOnTap, KTInteractive)
    bool isOpen = false;
    float animationSeconds = 1;

    void Start() override { ShowOpened(isOpen); }
    void OnPointerDown(Vector2) override {
        if (!moving) moving = StartRoutine(Move());
    }

  protected:
    MovesOnTap() = default;
    virtual void ShowOpened(float opened) = 0;  // 0 to 1

  private:
    Routine Move() {
        isOpen = !isOpen;
        bool opens = isOpen;
        co_await Over(animationSeconds, [=, this](float part) { ShowOpened(opens ? part : 1 - part); });
    }

    RoutineHandle moving;
};
DESCRIBE(MovesOnTap);

// A thing that a tap makes larger, or small again.
class KTCAirportOnClickScale : public MovesOnTap {
    COMPONENT(KTCAirportOnClickScale, MovesOnTap)
    Vector2 closedScale{1, 1}, openScale{1, 1};

  private:
    void ShowOpened(float opened) override { SetScale(Lerp(closedScale, openScale, opened)); }
};
DESCRIBE(KTCAirportOnClickScale, closedScale, openScale, isOpen, animationSeconds).NotSaved();

// A thing that a tap moves to another place, and back.
class KTCAirportOnClickTranslate : public MovesOnTap {
    COMPONENT(KTCAirportOnClickTranslate, MovesOnTap)
    Vector2 closedPos, openPos;

  private:
    void ShowOpened(float opened) override { SetLocalPosition(Lerp(closedPos, openPos, opened)); }
};
DESCRIBE(KTCAirportOnClickTranslate, closedPos, openPos, isOpen, animationSeconds).NotSaved();

// Every tap changes between two pictures.
class KTCAirportChangeSpriteOnClick : public KTInteractive {
    COMPONENT(KTCAirportChangeSpriteOnClick, KTInteractive)
    Ref<SpriteRenderer> spriteRenderer;
    Ref<Sprite> onSprite, offSprite;
    float timeToChangeBack = 0;  // seconds; 0: never
    bool isOn = false;
    bool isReadySoon = false;  // taps count again when it has changed back, and not only after this time once more

    void OnPointerDown(Vector2) override {
        ChangePicture();
        if (timeToChangeBack <= 0) return;
        lock.Close(this);
        hasToChange = true;
        After(timeToChangeBack, &Self::ChangeBack);
    }

    void BeforeSave() override {
        if (hasToChange) ChangeBack();
    }

  private:
    void ChangePicture() {
        isOn = !isOn;
        if (spriteRenderer) spriteRenderer->SetSprite(isOn ? onSprite : offSprite);
    }

    void ChangeBack() {
        CancelAllAfter();
        hasToChange = false;
        ChangePicture();
        if (isReadySoon)
            lock.Open();
        else
            After(timeToChangeBack, [this] { lock.Open(); });
    }

    bool hasToChange = false;  // back
    TouchLock lock;
};
DESCRIBE(KTCAirportChangeSpriteOnClick, spriteRenderer, onSprite, offSprite, timeToChangeBack, isOn, isReadySoon)
    .ContentOnly({"isReadySoon"});

// A light that moves in steps. At the end of its way it begins again at the start.
class KTCAirportSpriteBlink : public WhileShown {
    COMPONENT(KTCAirportSpriteBlink, WhileShown)
    enum class Direction : int32_t { up, down, left, right };
    Vector3 startPosition;                   // all places are in its parent's space
    float maxPosition = 0, minPosition = 0;  // where it ends; minPosition when it goes left
    Vector3 goByAmount;                      // a step, along its own axes
    float waitAmount = 1;                    // seconds between steps
    Direction direction{};

  private:
    Routine Play() override {
        for (;;) {
            transform->SetLocalPosition(transform->LocalPosition() + transform->LocalRotation() * goByAmount);
            if (HasArrived(LocalPosition())) transform->SetLocalPosition(startPosition);
            co_await Seconds(waitAmount);
        }
    }

    bool HasArrived(Vector2 place) const {
        switch (direction) {
            case Direction::up: return place.y >= maxPosition;
            case Direction::down: return place.y <= maxPosition;
            case Direction::left: return place.x <= minPosition;
            case Direction::right: return place.x >= maxPosition;
        }
        return false;
    }
};
DESCRIBE(KTCAirportSpriteBlink, startPosition, maxPosition, minPosition, goByAmount, waitAmount, direction).NotSaved();

}  // namespace
