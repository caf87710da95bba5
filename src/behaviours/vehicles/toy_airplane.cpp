/*
 * Flies a toy airplane round an oval when it is tapped outside a socket. A tap lifts it off its
 * surface and starts MakingACircle, which sets its place and tilt frame by frame and ends in Land,
 * where physics takes over again. The routine stores takeOffPlace first, because WhenPaused
 * returns the airplane there when a flight is cut short.
 */
#include "behaviours/vehicles/ground.h"
#include "core/basics/in_front.h"
#include "core/game/general_game_manager.h"
#include "core/game/utilities.h"

namespace {

// A toy airplane that flies a loop after a tap.
class KTEAirplane : public KTInteractive {
    COMPONENT(KTEAirplane, KTInteractive)
    int numberOfFlips = 2;  // half loops
    Ref<Transform> saveParent;
    Ref<AudioClip> planeSound;

    void Start() override {
        propeller = KeepSound(planeSound);
        StopWhenThrownAway(*this, &Self::Stop);
    }
    void OnPointerDown(Vector2) override { Stop(); }
    void OnTapped(Vector2) override {
        if (Above<KTSocket>()) return;
        if (!flight) saveParent = transform->Parent();
        Stop();  // in the air another loop begins
        LiftOffSurface(Draggable());
        Draggable()->UpdateSorting(kInFront, SpriteLayer::S_INTERACTIVE);
        propeller.Play();
        flight = StartRoutine(MakingACircle());
    }

  private:
    void Stop() {
        flight.Stop();
        propeller.Stop();
        SetLocalRotation(0);
    }

    void WhenPaused() override {
        if (!flight) return;
        Stop();
        SetWorldPosition(takeOffPlace);
        Land();
    }

    // Kinematic has to go off again here, or the airplane would not fall under physics after the
    // drop.
    void Land() {
        if (saveParent) KTUtilities::SetParent(this, saveParent);
        Draggable()->Physics()->SetKinematic(false);
        Draggable()->BeginDrop();
    }

    Routine MakingACircle() {
        takeOffPlace = WorldPosition();
        auto* room = KTGeneralGameManager::Instance()->RoomAt(takeOffPlace.x);
        float toLeft =
            room ? std::min(takeOffPlace.x - room->leftLimit, 4.f) : 4;  // it must stay out of the room next door
        float toRight = room ? std::min(room->rightLimit - takeOffPlace.x, 4.f) : 4;
        Vector2 before = takeOffPlace;
        for (float turn = 0; turn < float(numberOfFlips) * kPi; turn += Time::Delta()) {
            float side = -std::sin(turn);
            // The sine picks the side: the first half loop goes left and up to 3 units, the second
            // comes back down on the right.
            SetWorldPosition(takeOffPlace +
                             Vector2(side * (side < 0 ? toLeft : toRight), 1.5f - 1.5f * std::cos(turn)));
            Vector2 step = WorldPosition() - before;
            before = WorldPosition();
            // The picture looks left, hence the 180. A frame without movement has no direction, so
            // the old tilt stays.
            if (step != Vector2()) SetLocalRotation(std::atan2(step.y, step.x) * kDegrees + 180);
            co_await NextFrame();
        }
        SetLocalRotation(0);
        // It lands up to 0.1 to the right, less near the room's end: with toRight 1.05 the shift
        // is 0.05.
        SetWorldPositionX(takeOffPlace.x + Clamp(toRight - 1, 0.f, 0.1f));
        Land();
    }

    RoutineHandle flight;
    OwnSound propeller;
    Vector2 takeOffPlace;
};
DESCRIBE(KTEAirplane, numberOfFlips, saveParent, planeSound);

}  // namespace
