#pragma once
#include "behaviours/toolkit/town_opening.h"
#include "core/script.h"

// The base of elevators: each floor of a house has its own elevator, but all share one cabin. Its ground comes to the
// floor where the doors open, with all the people and things on it, so nothing is ever lost on a ride. The doors shut
// after a while, but not as long as a finger holds anything. A subclass tells where the cabin's ground is and where it
// belongs on this floor, and moves doors and buttons in MoveDoors:
//
//     Transform* CabinGround() const override { return …; }   // the same for all floors, with a KTPlacementCollider
//     Transform* GroundParent() const override { return …; }  // on this floor, below this object
//     void MoveDoors(bool open) override { … }                // also called at the start, to shut them
//     …
//     Open();         // a call from outside
//     RideTo(other);  // a button inside; taking the camera there is left to the subclass
class Elevator : public KTBehaviour {
    COMPONENT(Elevator, KTBehaviour)

    void Open();
    void Shut();
    void RideTo(Elevator* floor);  // null: the doors just shut
    bool IsOpen() const { return isOpen; }
    bool HasCabin() const;

    void WhenLoaded() override;  // every elevator begins shut, but goes on after a pause

  protected:
    Elevator() = default;
    virtual Transform* CabinGround() const = 0;
    virtual Transform* GroundParent() const = 0;
    virtual void MoveDoors(bool open) = 0;
    virtual void PlayDoorSound(bool /*open*/) {}
    virtual void PushDrivable() {}  // pushes a vehicle out of the doors or all the way into the cabin, before they shut
    virtual float OpeningTime() const { return 0; }       // seconds until the doors are open
    virtual float DepartureTime() const { return 0.7f; }  // seconds until the people in the cabin are out of sight

  private:
    static constexpr float kStaysOpen = 5, kRides = 0.8f;  // seconds

    void FetchCabin();
    void ShutInTime();
    void HandleShut();
    void HandleArrived();
    void SetGroundSolid(bool solid);
    bool isOpen = false;
    TownOpening opening;
    Ref<Elevator> destination;  // the floor to which it rides; null while it doesn't ride
};
