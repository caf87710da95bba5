#pragma once
#include "core/objects/spawners.h"
#include "core/script.h"

// The base of cash registers. After a few taps the drawer springs open, and something comes out of the spawner. The
// next tap shuts the drawer.
class CashRegister : public KTInteractive {
    COMPONENT(CashRegister, KTInteractive)
    Ref<AudioClip> openSound, closeSound;
    Ref<KTClickSpawner> spawner;
    int numberTimesClicked = 0, clickTimeNeeded = 3;
    std::string open, close;  // states of its animator
    bool isOpen = false;

    void OnPointerDown(Vector2) override { TriggerCashRegister(); }
    void TriggerCashRegister(bool forceOpen = false);  // the same as a tap, or one that opens it at once
    void OpenCashRegister();
    void CloseCashRegister();

  protected:
    CashRegister() = default;
    virtual void ShowDrawer();  // open or shut, as isOpen says
    virtual void HandOut();     // something new, when the drawer opens
};
