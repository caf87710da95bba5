#pragma once
#include "core/script.h"
#include "engine/animate/animator.h"

// A door: taps open it, and one more closes it. Its animator has the states "open1" and "close1", whose clips may call
// ResetCollider. A door with two wings has no clickable of its own, and its wings are set to isControlled. Every door
// is closed after loading, unless content sets it to open.
class KTEDoor : public KTBehaviour {
    COMPONENT(KTEDoor, KTBehaviour)

    List<Vector2> size, offset;  // of the box collider: closed, open
    bool isControlled = false;   // ignores taps; another door calls NextState
    bool doubleOpen = false;     // a tap on one wing moves both
    Ref<KTEDoor> door1, door2;   // the wings
    Ref<KTEDoor> openWhenThis;   // a tap on this door counts for that one, too
    Ref<AudioClip> clickSound, openSound, closeSound;
    int clickNum = 1;  // taps until it opens

    Delegate onOpening, onClosing;  // called after taps, not by Open and Close

    void Open(bool sound = true);  // a call by name has the argument true for the sound
    void Close(bool sound = true);
    bool isOpen() const { return open; }
    float CloseTime() { return Anim()->StateLength(); }  // seconds
    Ref<Animator> Anim() const { return Get<Animator>(); }
    void NextState();  // what a tap does; nothing while the door moves
    void ResetCollider();
    void OpenSound() { PlaySound(openSound); }
    void CloseSound() { PlaySound(closeSound); }
    void ClickSound() { PlaySound(clickSound); }

    void Start() override;

  private:
    void HandleClick();
    void HandleDoor1() { TapWing(door1); }
    void HandleDoor2() { TapWing(door2); }
    void TapWing(const KTEDoor* tapped);

    int curClick = 0;
    bool open = false;
};
