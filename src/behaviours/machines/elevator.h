#pragma once
#include "core/script.h"

// The elevator of one floor. All floors of a house share one cabin floor: it comes to wherever the doors open, with
// whoever and whatever stands on it, so that nothing that rides is ever lost. The doors shut by themselves after a
// while, but not as long as a finger holds anything.
// Derive from it, say where the cabin floor is and where it belongs here, and move doors and buttons in Show:
//
//     Transform* CabinFloor() const override { return …; }  // the same for all floors, with a KTPlacementCollider
//     Transform* Place() const override { return …; }       // where it belongs here, below the elevator's own object
//     void Show(bool open) override { … }                   // also called with every load
//     …
//     Open();         // a call from outside
//     RideTo(other);  // a button inside; taking the camera there is left to the subclass
class Elevator : public KTBehaviour {
    COMPONENT(Elevator, KTBehaviour)

    void Open();
    void Shut();
    void RideTo(Elevator* other);  // null: the doors just shut
    bool IsOpen() const { return isOpen; }
    bool HasCabin() const;

    void WhenLoaded() override;  // every elevator begins shut

  protected:
    Elevator() = default;
    virtual Transform* CabinFloor() const = 0;
    virtual Transform* Place() const = 0;
    virtual void Show(bool open) = 0;
    virtual void PlayDoors(bool /*open*/) {}          // what is heard of them
    virtual float Departure() const { return 0.7f; }  // seconds until who rides isn't seen here any more

  private:
    static constexpr float kStaysOpen = 5, kRides = 0.8f;  // seconds

    void Fetch();
    void ShutInTime();
    void HandleShut();
    void HandleArrived();
    void SetFloor(bool solid);
    bool isOpen = false;
    Ref<Elevator> next;  // where it rides to
};
