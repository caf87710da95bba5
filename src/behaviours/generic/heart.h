#pragma once
#include "core/objects/interactive.h"

// A heart that a touch sends into the hearts bar, where it counts.
class FlyingHeart : public KTInteractive {
    COMPONENT(FlyingHeart, KTInteractive)
    void SendToMenu();

    void Awake() override;
    void OnPointerDown(Object*, Vector2) override { SendToMenu(); }

  protected:
    FlyingHeart() = default;
    void LetTouch();             // full size, in its place among the others
    virtual void HasLeft() = 0;  // the flight is over

  private:
    void Echo();
    Routine YGoToMenu();
    Routine YGrow(float size);
    std::vector<int> orders;  // of its pictures
};

// One that waits, hidden, somewhere in a room until it is its turn to be found.
class KTEHeart : public FlyingHeart {
    COMPONENT(KTEHeart, FlyingHeart)
    static void GenereateHearts();  // up to three more, while fewer than five are seen and a gift is left to be won
    static void Disable();          // all of them, for good

    void EnableMe();

    void Awake() override;
    void OnEnable() override { HasLeft(); }  // it waits again, also when its room was away
    void OnDisable() override;

  protected:
    void HasLeft() override;

  private:
    void Show(bool on);
    Vector2 startPosition;
};

// One that a script makes as a reward.
class KTCHeart : public FlyingHeart {
    COMPONENT(KTCHeart, FlyingHeart)
    void EnableMe();  // it has come out, and can be taken

    void Awake() override;

  protected:
    void HasLeft() override { Destroy(gameObject); }
};
