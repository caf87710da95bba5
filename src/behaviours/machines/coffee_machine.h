#pragma once
#include "behaviours/food/food_item.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/spawners.h"

// The base of coffee machines: coffee runs into a cup, picture by picture, and nobody takes the cup away meanwhile. A
// cup is food whose pictures go from full to empty.
class CoffeeMachine : public KTBehaviour {
    COMPONENT(CoffeeMachine, KTBehaviour)

    static bool IsFull(const KTEFoodItem* cup) { return cup->currentState >= cup->StateCount() - 1; }
    static void Empty(KTEFoodItem* cup) { cup->Reset(cup->StateCount() - 1); }

  protected:
    CoffeeMachine() = default;
    void Pour(Ref<KTEFoodItem> into, float seconds, float delay = 0);
    virtual void HandlePoured();  // called when the cup is full

    TimedWork pouring;  // the subclass sets its signs and its lock

  private:
    Routine YPour(float seconds, float delay);
    Ref<KTEFoodItem> cup;
    RoutineHandle filling;
};

// A coffee machine whose button brings a new cup. The cup is carried down to the tap and filled there.
class KTCPoliceCoffeeMachine : public CoffeeMachine {
    COMPONENT(KTCPoliceCoffeeMachine, CoffeeMachine)

    Ref<KTClickableObject> clickSpawner;  // the button
    Ref<KTClickableObject> clickMachine;  // the machine itself taps it when it pours; this shows the coffee
    Ref<KTSocket> socketMachine;          // holds the cup, and goes down with it
    float socketMachineCurrentPos = 12.65f,
          socketMachineAfterPos = 11.896f;  // local heights of socketMachine: at rest, below the tap
    Ref<KTClickSpawner> spawner;            // of the cups
    RGameObject tap;
    bool isPouring = false;  // from the press until the cup can be taken
    Ref<AudioClip> loopSound;

    void Start() override;
    void WhenLoaded() override;

  protected:
    void HandlePoured() override;

  private:
    void ClickSpawner_OnPointerDown();
    void Spawner_OnDraggableSpawned(KTDraggableObject* cup);
    void SocketMachine_OnRemovedObject();
    void ParticlePos();  // puts the steam above the next cup
    void LowerTap();
    void PressMachine();
    void StopHum();
    void MoveTap(float height, float speed);
    OwnSound hum;  // while a cup comes
};
