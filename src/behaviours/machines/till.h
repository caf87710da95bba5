#pragma once
#include "core/objects/spawners.h"
#include "core/script.h"

// The base of the tills in cinema and hotel. One opens after some taps, and the next tap shuts it. For new places, take
// a CashRegister. It counts the taps in another way, and saved rooms know both.
class Till : public KTInteractive {
    COMPONENT(Till, KTInteractive)
    Ref<KTClickSpawner> spawner;  // of money; its target is where the money lies
    Ref<AudioClip> openSound, closeSound, billSpawn;
    int nrOfClicks = 0;     // taps that don't open it yet
    bool canChange = true;  // taps work
    int clickSum = 0;       // taps since it was shut, counted from -1
    bool spawnCustomAngle = false;
    float customAngle = 0;  // degrees, of new money
    bool isOpen = false;
    bool firstStart = false;  // true after the first start; the name is wrong, but saved rooms know it

    void WhenLoaded() override;
    void OnPointerDown(Vector2) override;

  protected:
    Till() = default;
    virtual void HandleOpened() = 0;
    virtual void HandleShut() = 0;
    Ref<KTDraggableObject> Money() const;  // null when none lies there
    void HandOutMoney();                   // unless some lies there
};
