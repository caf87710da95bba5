#pragma once
#include "core/script.h"
#include "engine/animate/animator.h"

// A door, which taps open and the next one closes. Its animator has the states "open1" and "close1", whose clips may
// call ResetCollider. One without a clickable drives two wings, which are isControlled themselves. Every door is closed
// when its room is entered anew.
class KTEDoor : public KTBehaviour {
    COMPONENT(KTEDoor, KTBehaviour)

    std::vector<Vector2> size, offset;  // of the box collider: closed, open
    bool isControlled = false;          // leaves taps to others
    bool doubleOpen = false;            // both wings at once
    Ref<KTEDoor> door1, door2;          // the wings
    Ref<KTEDoor> openWhenThis;          // is tapped with this one
    Ref<AudioClip> clickSound, openSound, closeSound;
    int clickNum = 1;  // taps until it opens

    Delegate onOpening, onClosing;  // by taps

    void Open(bool sound);
    void Close(bool sound);
    bool isOpen() const { return open; }
    float CloseTime() { return Anim()->StateLength(); }  // seconds
    Ref<Animator> Anim() const { return Get<Animator>(); }
    void NextState();  // a tap; none counts while the door moves
    void ResetCollider();

    void Start() override;

  private:
    void HandleClick();
    void HandleDoor1() { TapWings(true, doubleOpen); }
    void HandleDoor2() { TapWings(doubleOpen, true); }
    void TapWings(bool first, bool second);

    int curClick = 0;
    bool open = false;
};

// A curtain that a finger draws open and closed.
class KTECurtainSliding : public KTInteractive {
    COMPONENT(KTECurtainSliding, KTInteractive)

    bool isLeft = true;                                              // grows to the left
    float speed = 0.05f, minFloat = 0.2f, maxFloat = 1, yScale = 1;  // of its width, for every movement of the finger

    void OnPointerDown(Object* sender, Vector2 position) override;
    void OnPointerDrag(Object* sender, Vector2 position) override;

  private:
    Vector2 lastMousePosition;
};
