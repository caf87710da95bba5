#pragma once
#include "behaviours/food/vessels.h"
#include "behaviours/generic/effect.h"

// The base of taps with one drink: a touch fills the glass below, one portion of a tank that is full again some time
// after the last one. Without a glass it runs for a moment, and one that is put there meanwhile is filled for nothing.
class DrinkTap : public KTInteractive {
    COMPONENT(DrinkTap, KTInteractive)
    Delegate OnIsFull;  // it doesn't fill a glass any more
    Delegate OnFilling;

    Color32 liquidColor{255, 255, 255, 255};
    Ref<GameObject> liquidLevel;  // the gauge
    Ref<AudioClip> sound, soundWithNoGlass;
    Effect partInst;            // the stream
    int refills = 10;           // portions
    float refillInterval = 30;  // seconds
    bool isOn = false;
    bool refillWhenEmpty = true;
    Ref<KTSocket> _socket;

    int CurrentLevel() const { return _currentLevel; }
    void SetCurrentLevel(int portions);

    void Start() override;
    void WhenLoaded() override;
    void OnPointerDown(Object*, Vector2) override;

  protected:
    DrinkTap() = default;
    virtual void ShowTap(bool on) = 0;
    virtual float Spills() const { return 1; }  // seconds without a glass

  private:
    Ref<KTECup> Cup() const { return _socket->Below<KTECup>(); }
    bool IgnoreInteractionWithDraggable(KTDraggableObject* thing, Vector2) { return !thing->Below<KTECup>(); }
    void Socket_OnReceivedObject();
    void Socket_OnRemovedObject(Object*, KTDraggableObject* thing);
    void Controller_OnIsFull();
    void Run(OwnSound& heard);
    void Fill(const Ref<KTECup>& cup);
    void StopPouring();
    void Order();
    void Refill();

    OwnSound filling, spilling;
    int _currentLevel = 0;
};
