#include "behaviours/vehicles/skateboards.h"

#include "behaviours/characters/character.h"
#include "behaviours/pets/pet.h"
#include "behaviours/things/data_holder.h"
#include "behaviours/vehicles/ground.h"
#include "behaviours/wearables/rollerblades.h"
#include "core/objects/camera_manager.h"

namespace {

// The base of skateboards, scooters and the like. Put down with a rider, it rolls on in the direction in which a finger
// carried it, to the end of the ground or of the view.
class Ride : public KTInteractive {
    COMPONENT(Ride, KTInteractive)
    float rollDistance = 3, speed = 2;  // their product is the speed in units a second
    Ref<AudioClip> rollSound;
    float stoppingOffset = 0.2f;     // units kept from the end of the ground
    float cameraLimitOffset = 0.5f;  // half of the units kept from the side of the view

    void Awake() override {
        charSocket = Within<KTSocket>();
        if (charSocket) charSocket->draggableIgnoreInterogations.Add(this, &Self::HandleDraggableIgnore);
    }

    bool RefusesSocket(KTSocket*) override { return Within<KTECharacterController>(); }
    void Start() override {
        rolling = LoopSound(rollSound);
        for (auto* clickable : gameObject->AllOwn<KTClickableObject>(Inactive::Include)) {
            auto mark = clickable->Get<KTEDataHolder>();
            if (mark && mark->strings == "char_click_blocker") riderCover = clickable;
        }
        if (!riderCover) {
            LogInfo("[KTESkateboard] Missing char click blocker in children!", this);
        } else {
            Listen(riderCover->OnPointerDown, &Self::Stop);
            Listen(riderCover->OnPointerDrag, &Self::TakeByBlocker);
        }
        if (!charSocket) return;
        Listen(charSocket->OnReceivedObject, &Self::HandleRiderChanged);
        Listen(charSocket->OnRemovedObject, &Self::CharSocket_OnRemovedObject);
        HandleRiderChanged();
    }

    void BeforeSave() override { Uncover(); }
    void OnPointerDown(Vector2) override {
        Stop();
        lastTurnX = WorldPosition().x;
    }

    void OnPointerHold(Vector2) override {
        float distance = WorldPosition().x - lastTurnX;
        if (std::abs(distance) < 0.1f) return;
        lastTurnX += distance;
        SetScale({distance < 0 ? 1.f : -1.f, 1});
    }

    void OnGroundDroped(const Collision2D& collision) override { StartMove(collision.other); }
    void OnGroundPlaced(Collider2D* ground) override { StartMove(ground); }

  protected:
    Ride() = default;
    virtual void Roll() {}                       // every frame
    Ref<KTECharacterController> Rider() const {  // null for a toy on the seat
        return charSocket ? GetFrom<KTECharacterController>(charSocket->FirstChild()) : nullptr;
    }
    Ref<KTSocket> charSocket;

  private:
    void HandleRiderChanged() { SetShown(riderCover, Rider()); }

    void CharSocket_OnRemovedObject() {
        Stop();
        SetShown(riderCover, false);
        Postpone(0.1f, &Self::Uncover);
    }

    void Uncover() { ComeOutOfCover(Draggable()); }

    void Stop() {
        moving.Stop();
        rolling.Stop();
    }

    void TakeByBlocker(Vector2 position) {
        KTCameraManager::Instance()->SetDraggable(riderCover.get(), Draggable().get(), position);
    }

    void StartMove(Ref<Collider2D> ground) {
        if (!Rider() || moving) return;
        rolling.Play();
        moving = StartRoutine(IE_Move(ground));
    }

    Routine IE_Move(Ref<Collider2D> ground) {
        while (GroundGoesOn(ground, WorldPosition(), GoesLeft(), stoppingOffset) && !HitCameraLimit()) {
            float from = WorldPosition().x;
            float step = rollDistance * speed * Time::Delta();
            SetWorldPositionX(from + (GoesLeft() ? -step : step));
            Roll();
            co_await NextFrame();
            bool isPushedBack = std::abs(WorldPosition().x - from) < step / 2 && !Draggable()->IsGliding();
            if (isPushedBack) break;  // by the side of the room, which a wide ride reaches before its rider does
        }
        rolling.Stop();
        Uncover();
    }

    bool GoesLeft() const { return Scale().x > 0; }  // its pictures look to the left
    bool HitCameraLimit() const {
        auto view = KTCameraManager::Instance()->GameCamera()->View();
        // A rider out of view would go to the menu strip.
        float x = charSocket->WorldPosition().x;
        float margin = 2 * cameraLimitOffset;
        float left = view.x;
        float right = view.XMax();
        auto* room = IsRoomShown() ? nullptr : KTGeneralGameManager::Instance()->RoomAt(x);
        if (room) {  // the view is elsewhere
            left = room->leftLimit;
            right = room->rightLimit;
        }
        return GoesLeft() ? x < left + margin : x > right - margin;
    }

    bool HandleDraggableIgnore(KTDraggableObject* thing) {
        auto place = Above<KTSocket>();
        bool isHeld = place && place->socketTag.name != "Street\\Skateboard";  // on a ramp people can still get on
        return thing->Get<KTEPetController>() || WearsRollerblades(thing) || isHeld;
    }

    Ref<KTClickableObject> riderCover;  // or a finger would pick up the rider
    float lastTurnX = 0;
    RoutineHandle moving;
    OwnSound rolling;
};
DESCRIBE(Ride);

// A ride with wheels that turn.
class WheeledRide : public Ride {
    COMPONENT(WheeledRide, Ride)
    void OnOverSocketRecieve(KTSocket* socket) override {
        if (Rider()) socket->Discard(Draggable());
    }

  protected:
    WheeledRide() = default;
    static void Turn(const Ref<GameObject>& wheel) {
        constexpr float kTurn = 120;  // degrees a second
        if (!wheel) return;
        wheel->transform->SetLocalEuler(wheel->transform->LocalEuler() + Vector3(0, 0, kTurn * Time::Delta()));
    }
};
DESCRIBE(WheeledRide);

// A scooter with its two wheels side by side.
class KTCAirportSegway : public WheeledRide {
    COMPONENT(KTCAirportSegway, WheeledRide)
    Ref<GameObject> wheelToRotate;

  private:
    void Roll() override { Turn(wheelToRotate); }
};
DESCRIBE(KTCAirportSegway, rollDistance, speed, rollSound, wheelToRotate, stoppingOffset, cameraLimitOffset);

// A scooter with a front wheel and a back wheel.
class KTCGarageSchooter : public WheeledRide {
    COMPONENT(KTCGarageSchooter, WheeledRide)
    Ref<GameObject> wheelToRotate1, wheelToRotate2;

  private:
    void Roll() override {
        Turn(wheelToRotate1);
        Turn(wheelToRotate2);
    }
};
DESCRIBE(KTCGarageSchooter, rollDistance, speed, rollSound, wheelToRotate1, wheelToRotate2, stoppingOffset,
         cameraLimitOffset);

// A skateboard. Its rider gets off when it goes into a hand or a trash can.
class KTESkateboard : public Ride {
    COMPONENT(KTESkateboard, Ride)
    void Start() override {
        Super::Start();
        if (Above<KTSocket>()) DropCharacter();
    }

    void OnBeforeSocketReceive(KTSocket*) override { DropCharacter(); }

  private:
    void DropCharacter() {
        auto rider = charSocket ? charSocket->FirstChild() : nullptr;
        if (!rider) return;
        charSocket->RemoveAll();
        rider->BeginDrop();
    }
};
DESCRIBE(KTESkateboard, rollDistance, speed, rollSound, stoppingOffset, cameraLimitOffset);
METHODS(KTESkateboard, DropCharacter);

}  // namespace

Ref<KTInteractive> SkateboardOf(const Ref<KTDraggableObject>& thing) { return GetFrom<KTESkateboard>(thing); }
