#pragma once
#include "core/objects/interactive.h"

// A heart that a touch sends into the hearts bar, where it counts.
class FlyingHeart : public KTInteractive {
    COMPONENT(FlyingHeart, KTInteractive)
    void SendToMenu();

    void Awake() override;
    void OnPointerDown(Vector2) override { SendToMenu(); }
    void WhenPaused() override;  // a heart that flies to the bar counts at once: it would be lost
    bool IsTaken() const { return isTaken; }

  protected:
    FlyingHeart() = default;
    void LetTouch();                   // ends its motion at full size, and makes it touchable
    virtual void HandleArrived() = 0;  // called when the flight is over

  private:
    void Echo();
    Routine YGoToMenu();
    Routine Grow(float size);
    List<int> ordersBeforeFlight;  // sorting orders of its pictures
    RoutineHandle flight;
    bool isTaken = false;
    bool counts = false;  // the hearts bar was there when it was touched
};

// A heart that waits in a room. It is hidden until it is its turn to be found.
class KTEHeart : public FlyingHeart {
    COMPONENT(KTEHeart, FlyingHeart)
    static void GenereateHearts();  // shows up to three more, while fewer than five are seen and a gift can be won
    static void Disable();          // hides all hearts of rooms for good

    void EnableMe();
    void HideSprites() { SetVisible(false); }
    void ShowSprites() { SetVisible(true); }

    void Awake() override;
    void BeforeSave() override { SetLocalPosition(startPosition); }  // saved on its way, it would stay there
    void OnEnable() override { HandleArrived(); }  // it is hidden again, also after its room was switched off
    void OnDisable() override;

  protected:
    void HandleArrived() override;

  private:
    void SetVisible(bool visible);
    Vector2 startPosition;
};

// A heart that a script makes as a reward.
class KTCHeart : public FlyingHeart {
    COMPONENT(KTCHeart, FlyingHeart)
    void EnableMe();  // call it when the heart has come out: now it can be touched

    void Awake() override;

  protected:
    void HandleArrived() override { Destroy(gameObject); }
};
