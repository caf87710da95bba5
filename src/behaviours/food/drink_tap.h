#pragma once
#include "behaviours/food/vessels.h"
#include "behaviours/toolkit/effect.h"

// The base of taps for one drink. A touch fills the glass below with one portion. An empty tank is full again after a
// while. Without a glass the tap runs for a moment; a glass that comes then is filled, but takes no portion.
class DrinkTap : public KTInteractive {
    COMPONENT(DrinkTap, KTInteractive)
    Delegate OnIsFull;  // it has stopped filling a glass
    Delegate OnFilling;

    Color32 liquidColor{255, 255, 255, 255};
    Ref<GameObject> liquidLevel;  // the gauge
    Ref<AudioClip> sound, soundWithNoGlass;
    Effect partInst;            // the stream
    int refills = 10;           // portions in a full tank
    float refillInterval = 30;  // seconds until an empty tank is full again
    bool isOn = false;
    bool refillWhenEmpty = true;
    Ref<KTSocket> _socket;  // null: it only spills

    int CurrentLevel() const { return _currentLevel; }  // for partners
    void SetCurrentLevel(int portions);
    void Refill();  // the tank, at once

    void Start() override;
    void WhenLoaded() override;
    void OnPointerDown(Vector2) override;

  protected:
    DrinkTap() = default;
    virtual void ShowTap(bool isOpen) = 0;
    virtual float SpillTime() const { return 1; }  // seconds that it runs without a glass

  private:
    Ref<KTECup> Cup() const { return GetWithin<KTECup>(_socket); }
    bool IsTaken() const { return _socket && _socket->Count() > 0; }
    bool IgnoreInteractionWithDraggable(KTDraggableObject* thing) { return !thing->Within<KTECup>(); }
    void Socket_OnReceivedObject();
    void Socket_OnRemovedObject(KTDraggableObject* thing);
    void Controller_OnIsFull();
    void StartPouring(OwnSound& noise);
    void FillCup(const Ref<KTECup>& cup);
    void StopPouring();  // the last drops still fall
    void EndSpill();
    void RefillLater();

    OwnSound filling, spilling;
    int _currentLevel = 0;
};
