/*
 * Lets a wearer roll on after being put down. The shoes' equip events attach this object to the
 * wearer's pointer and ground events and detach it again. While a finger drags the wearer, the
 * direction is noted; a landing starts a routine that moves the wearer each frame until there is
 * no room ahead, and a new touch stops it.
 */
#include "behaviours/wearables/rollerblades.h"

#include "behaviours/vehicles/ground.h"
#include "behaviours/wearables/shoes.h"
#include "core/game/camera_bounds.h"
#include "core/objects/camera_manager.h"
#include "core/script.h"

namespace {

// Rollerblades. A wearer who is put down rolls on in the direction of the drag, until the floor or the view ends.
class KTERollerblades : public KTEShoes {
    COMPONENT(KTERollerblades, KTEShoes)
    float rollDistance = 3, speed = 2;    // both multiplied: units each second
    float supportColliderOffset = 0.15f;  // how much higher the wearer stands than on the wheels' pictures
    Ref<AudioClip> rollSound;
    float stoppingOffset = 0.2f;     // before the end of the floor
    float cameraLimitOffset = 0.1f;  // twice that before the end of the view

    float Lift() const override { return supportColliderOffset; }
    void Awake() override {
        Super::Awake();
        rolling = LoopSound(rollSound);
        Listen(OnEquip, &Self::Join);
        Listen(OnUnequip, &Self::Leave);
    }

    // A save may come in the middle of a roll, before Move gets to its own call.
    void BeforeSave() override { ComeOutOfCover(wearer); }

  private:
    void Join() {
        // Drops the listeners of an earlier wearer first, so none is attached twice. On a
        // mannequin Character() is null and nothing is attached.
        Leave();
        if (!Character()) return;
        wearer = Character()->DraggableObject();
        Listen(wearer->OnPointerDown, &Self::Stop);
        Listen(wearer->OnPointerHold, &Self::TurnWithFinger);
        Listen(wearer->OnGroundDroped, &Self::RollOnto);
        Listen(wearer->OnGroundPlaced, &Self::Roll);
    }

    void Leave() {
        Stop();
        if (!wearer) return;
        Unlisten(wearer->OnPointerDown, &Self::Stop);
        Unlisten(wearer->OnPointerHold, &Self::TurnWithFinger);
        Unlisten(wearer->OnGroundDroped, &Self::RollOnto);
        Unlisten(wearer->OnGroundPlaced, &Self::Roll);
        wearer = nullptr;
    }

    // Steps below 0.1 don't count, so a trembling finger doesn't turn the wearer. previousX stays
    // put until a step counts, so slow drags add up: at 0.04 a call, the third call (0.12) sets
    // the direction.
    void TurnWithFinger() {
        constexpr float kStep = 0.1f;
        float x = WorldPosition().x;
        if (std::abs(x - previousX) < kStep) return;
        direction = x < previousX ? -1.f : 1.f;
        previousX = x;
    }

    void RollOnto(const Collision2D& collision) { Roll(collision.other); }
    void Roll(Collider2D* ground) {
        // A new landing replaces the roll that still runs, so two routines never push the same
        // wearer.
        Stop();
        roll = StartRoutine(Move(ground));
    }

    void Stop() {
        roll.Stop();
        rolling.Stop();
    }

    Routine Move(Ref<Collider2D> ground) {
        rolling.Play();
        while (HasRoomAhead(ground)) {
            // With the defaults this is 3 * 2 = 6 units a second, or 0.12 in a frame of 0.02
            // seconds.
            wearer->SetWorldPositionX(wearer->WorldPosition().x + direction * rollDistance * speed * Time::Delta());
            co_await NextFrame();
        }
        // Reached only when the roll ends by itself. Stop() ends the routine before this point and
        // silences the sound on its own.
        rolling.Stop();
        ComeOutOfCover(wearer);
    }

    // Asked anew before each step, because the floor or the wearer may be gone by then, or the
    // wearer may sit in a socket. With the default offset, a view that ends at 10 stops a roll to
    // the right beyond 9.8.
    bool HasRoomAhead(const Ref<Collider2D>& ground) {
        if (!ground || !wearer || wearer->HaveASocketParent()) return false;
        float x = wearer->WorldPosition().x;
        float ahead = x + direction * stoppingOffset;
        float edge = 2 * cameraLimitOffset;
        auto& view = KTCameraBounds::Instance()->Rect();
        auto room = KTCameraManager::Instance()->CurrentRoom();
        if (direction < 0 ? x < view.xMin() + edge : x > view.xMax() - edge) return false;
        if (direction > 0 && room && x >= room->rightLimit) return false;
        return GroundGoesOn(ground, {ahead, wearer->Physics()->SupportBottom() + 0.05f}, direction < 0, 0);
    }

    Ref<KTDraggableObject> wearer;
    RoutineHandle roll;
    OwnSound rolling;
    float direction = 1, previousX = 0;
};
DESCRIBE(KTERollerblades, rollDistance, speed, supportColliderOffset, rollSound, stoppingOffset, cameraLimitOffset);

}  // namespace

bool WearsRollerblades(const KTDraggableObject* person) { return person->Within<KTERollerblades>(); }
