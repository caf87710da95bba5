/*
 * Lets a finger carry a toy vehicle while its seat is empty and drive it once a character sits
 * there. The seat's events switch between the two: they set the character and constrainMovement,
 * which the pointer methods check first. Those methods note a target, a direction and what is left
 * of a slide, and Update turns this into one step a frame through DriveTowards. Start has to
 * connect the seat and the rider's cover before it handles a rider who is already there.
 */
#include "behaviours/characters/character.h"
#include "behaviours/vehicles/driving.h"
#include "core/game/utilities.h"

namespace {

// A scooter or go-kart. A finger carries it like any other thing until somebody sits on it. Then a finger drives it
// within its zone. It slides on when the finger lets go, and a tap gives it a push.
class KTEDrivableDraggable : public DrivenVehicle, public IContacts {
    COMPONENT(KTEDrivableDraggable, DrivenVehicle)
    bool requireCharacter = false;
    float tapSlideDuration = 1;
    float tapSlideSpeed = 0.1f;  // units in the first frame
    LayerMask layer;             // of the zones; people can get on only there

    // A speed of 1 takes the whole way to the target in one frame, where the base class takes half
    // of it.
    KTEDrivableDraggable() { normalSpeed = slideSpeed = inertiaForce = 1; }

    bool RefusesSocket(KTSocket*) override { return requireCharacter && charSocket && charSocket->Count() > 0; }
    void Start() override {
        bool stands = Draggable()->Physics()->Kinematic();  // else it was falling when the game was closed
        Super::Start();
        // Super::Start makes the body kinematic, so the state is read before that call and put
        // back after it. Otherwise a falling vehicle would hang in the air.
        Draggable()->Physics()->SetKinematic(stands);
        goingLeft = Scale().x > 0;
        Draggable()->roomIgnoreInterogations.Add(this, &Self::ShouldIgnoreRoomChange);
        charSocket = Within<KTSocket>();
        if (charSocket && requireCharacter) {
            // Until a rider comes, the pointer methods return at once and leave the vehicle to
            // ordinary carrying.
            constrainMovement = true;
            Listen(charSocket->OnReceivedObject, &Self::CharSocket_OnReceivedObject);
            Listen(charSocket->OnRemovedObject, &Self::CharSocket_OnRemovedObject);
            charSocket->draggableIgnoreInterogations.Add(this, &Self::CharSocket_Ignore);
        } else if (charSocket) {
            // Closes the seat. Without a character, driving stays false.
            charSocket->maxAcceptedItems = 0;
        }
        riderCover = Own<KTClickableObject>(Inactive::Include);
        if (riderCover) {
            Listen(riderCover->OnPointerDown, &Self::OnPointerDown);
            Listen(riderCover->OnPointerUp, &Self::OnPointerUp);
            Listen(riderCover->OnPointerHold, &Self::OnPointerHold);
            riderCover->SetActive(false);
        } else {
            LogInfo("[KTEDrivableDraggable] Missing char click blocker in children!", this);
        }
        // The listeners are new, so a rider who already sits here is handed to the method
        // directly. Without this the vehicle could not be driven until the rider got off and on
        // again.
        auto rider = requireCharacter && charSocket ? charSocket->FirstChild() : nullptr;
        if (rider) CharSocket_OnReceivedObject(rider);
    }

    // A count, not a flag, because zones may overlap: after entering two and leaving one it is 1,
    // and people can still get on.
    void OnTriggerEnter2D(Collider2D* touched) override { touchedZones += layer.Has(touched->gameObject->Layer()); }
    void OnTriggerExit2D(Collider2D* left) override { touchedZones -= layer.Has(left->gameObject->Layer()); }

    void OnPointerDown(Vector2 position) override {
        if (constrainMovement) return;
        before = mousePosition = position;
        driving = character;
        Draggable()->lockPosition = driving;
        isTapped = false;
        // The timer of an earlier tap would otherwise cut short the slide of a new one.
        CancelAfter(&Self::StopSlide);
        PlaySound(startSound, startSoundVolume);
    }

    void OnPointerHold(Vector2 position) override {
        if (constrainMovement) return;
        driving = character;  // another finger may have let go
        // Small moves change neither target nor direction, so a trembling finger doesn't turn the
        // vehicle. The distance is measured from the last point that counted, so slow moves add
        // up.
        if (Distance(position, before) < 0.1f) return;
        goingLeft = position.x < before.x;
        before = mousePosition = position;
    }

    void OnPointerUp(Vector2) override {
        if (constrainMovement) return;
        if (driving) {
            // The units that are left to slide. Drive takes off a little more than each step: from
            // 1, with a tapSlideSpeed of 0.1, it takes off 0.101, 0.102 and so on, and reaches 0
            // in the tenth frame.
            inertia = inertiaForce;
            slideStep = tapSlideSpeed;
        }
        driving = false;
        PlaySound(endSound, endSoundVolume);
    }

    // Unlike the slide after a drive, this one ends by time. More taps during it don't prolong it.
    void OnTapped(Vector2) override {
        if (!character || isTapped) return;
        isTapped = true;
        slideStep = tapSlideSpeed;
        After(tapSlideDuration, &Self::StopSlide);
    }

    void Update() override {
        moveSpeed = 0;
        if (driving || inertia > 0 || isTapped) {
            Drive();
            UpdateEngineSound();
        } else {
            StandStill();
        }
    }

  private:
    void Drive() {
        // A slide replaces the finger's x with a point just one step ahead; y stays as it was.
        // Without turnToDirection it goes to the left, where the pictures look.
        if (isTapped || inertia > 0) {  // faster with every frame
            bool left = !turnToDirection || goingLeft;
            mousePosition.x = WorldPosition().x + (left ? -slideStep : slideStep);
            slideStep += 0.001f;
            inertia = std::max(inertia - slideStep, 0.f);
        }
        DriveTowards(mousePosition, layer);
        Draggable()->UpdateSorting(KTUtilities::GetOrderByY(WorldPosition().y), SpriteLayer::S_INTERACTIVE);
    }

    void StopSlide() { isTapped = false; }

    void CharSocket_OnReceivedObject(KTDraggableObject* thing) {
        character = thing->Get<KTECharacterController>();
        // A toy on the seat is no rider, so the vehicle stays one that is carried.
        if (!character) return;
        constrainMovement = false;
        SetShown(riderCover, true);
    }

    void CharSocket_OnRemovedObject(KTDraggableObject* thing) {
        if (thing->Get<KTECharacterController>()) Reset();
    }

    void Reset() {  // nobody sits on it any more
        character = nullptr;
        constrainMovement = true;
        driving = isTapped = false;
        // OnPointerUp leaves this lock on, so it has to be released here, or the empty vehicle
        // would keep it.
        Draggable()->lockPosition = false;
        SetShown(riderCover, false);
    }

    bool ShouldIgnoreRoomChange() { return !constrainMovement; }
    bool CharSocket_Ignore() { return touchedZones == 0; }

    Ref<KTSocket> charSocket;
    Ref<KTECharacterController> character;  // the rider, or null
    Ref<KTClickableObject> riderCover;      // or a finger would pick up the rider
    bool constrainMovement = false;         // true until somebody sits on it
    int touchedZones = 0;
    Vector2 mousePosition, before;
    bool goingLeft = false, isTapped = false;
    float inertia = 0, slideStep = 0;
};
DESCRIBE(KTEDrivableDraggable, normalSpeed, slideSpeed, turnToDirection, inertiaForce, startSound, startSoundVolume,
         endSound, endSoundVolume, dragSound, dragSoundMaxVolume, dragSoundWhenIdle, dragSoundSpeed, dragSoundPitch,
         requireCharacter, tapSlideDuration, tapSlideSpeed, layer)
    .NotSaved();
METHODS(KTEDrivableDraggable, StopSlide, Reset);

}  // namespace
