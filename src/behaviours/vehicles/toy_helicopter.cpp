/*
 * Flies a toy helicopter with a remote on the screen. Letting go of it calls TurnOn, which brings
 * out the remote. A button's first touch goes to PressButton, which starts the flight through Fly
 * or begins a landing, and holding it goes to HoldButton, which turns the helicopter or moves it
 * through MoveBy. Stop and TurnOff both end a flight through EndFlight, but only TurnOff drops the
 * helicopter. The flags isOn, flying and landing tie these steps together.
 */
#include "behaviours/animation/frame_animation.h"
#include "behaviours/vehicles/ground.h"
#include "core/basics/in_front.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "engine/object/unused_fields.h"
#include "engine/particles/particle_system.h"

namespace {

// A remote control: four buttons.
class KTEToyController : public KTBehaviour {
    COMPONENT(KTEToyController, KTBehaviour)
    Ref<KTClickableObject> up, down, left, right;
};
DESCRIBE(KTEToyController, up, down, left, right);

// A toy helicopter. When a finger lets it go, its remote control appears in the corner of the screen, and its buttons
// fly the helicopter. A touch anywhere else lets it come down.
class KTEHelicopter : public KTInteractive, public IContacts {
    COMPONENT(KTEHelicopter, KTInteractive)
    enum class HorizontalControl { Direction, Rotation };
    enum class UpwardsControl { Absolute, Relative };  // straight up, or the way that it points
    enum class DownwardsControl { Direction, Land };
    enum class Side { Left, Right };

    RComponent controller;
    Ref<SpriteRenderer> myMainSrite;  // the picture with a still rotor
    Ref<GameObject> trailGameObject, landGameObject;
    float roomLimitIncrement = 0.1f;  // units kept from the ends of the room, and from above and below
    // Units kept from the sides of the view, which follows it. A helicopter that flies where it points keeps twice as
    // much from the sides and from above, and comes down no lower than this height.
    float cameraLimitIncrement = 1;
    Ref<AudioClip> loopSound, startSound, endSound;
    Side mySide = Side::Left;
    float movingSpeed = 0.05f, climbingSpeed = 0.05f;  // units in a frame; the second is for straight up and down
    float rotationSpeed = 100;
    float landingLimiter = -1;  // the highest speed of a landing; below 0 is down
    HorizontalControl horizontalControl{};
    UpwardsControl upwardsControl{};
    DownwardsControl downwardsControl{};
    Ref<ParticleSystem> trailPS, landPS;

    Delegate OnHelicopterTurnOn;

    void Start() override {
        motor = LoopSound(loopSound);
        // The effects may sit on inactive objects, so the search includes those.
        if (trailGameObject) trailPS = trailGameObject->Within<ParticleSystem>(Inactive::Include);
        if (landGameObject) landPS = landGameObject->Within<ParticleSystem>(Inactive::Include);
        StopRotor();
        StartRoutine(ResetOnFall());  // it may have been saved on its way down
        StopWhenThrownAway(*this, &Self::Stop);
        remote = controller.GetTarget<KTEToyController>();
        // Without a remote no button or camera event is connected, and TurnOn does nothing.
        if (!remote) return;
        remote->SetActive(false);
        // The press decides once what happens, such as take-off, side or landing. The hold does
        // the moving.
        auto add = [this](const Ref<KTClickableObject>& button, Vector2 direction) {
            if (!button) return;
            button->OnPointerDown.Add(this, [this, direction](Object*, Vector2) { PressButton(direction); });
            button->OnPointerHold.Add(this, [this, direction](Object*, Vector2) { HoldButton(direction); });
        };
        add(remote->up, {0, 1});
        add(remote->down, {0, -1});
        add(remote->left, {-1, 0});
        add(remote->right, {1, 0});
        Listen(KTCameraManager::Instance()->onRoomChanged, &Self::HandleRoomChanged);
        Listen(KTCameraManager::Instance()->onPointerDown, &Self::HandlePointerDown);
    }

    void WhenPaused() override { TurnOff(); }
    void OnPointerUp(Vector2) override { TurnOn(); }

    void OnPointerDown(Vector2) override { Stop(); }

    void PhysicsUpdate() override {
        if (!landing) return;
        auto body = Draggable()->Physics()->Body2D();
        // Gravity comes on top of the velocity set here, so it is taken off beforehand. With a
        // limit of -1 and a pull of -0.2, a velocity of -0.9 would become -1.1. It is set to -0.8
        // instead, and the step ends at exactly -1.
        float pull = Physics2D::gravity.y * body->GravityScale() * Time::kStep;  // the next step of the physics adds it
        Vector2 velocity = body->Velocity();
        if (velocity.y + pull < landingLimiter) body->SetVelocity({velocity.x, landingLimiter - pull});
    }

    void OnCollisionEnter2D(const Collision2D& collision) override {
        int layer = collision.otherObject->Layer();
        if (layer == PhysicsLayer::L_FLOOR() || layer == PhysicsLayer::L_NON_FLOOR()) StopLanding(true);
    }

    void TurnOn() {
        if (!remote || Above<KTSocket>()) return;
        isOn = true;
        auto camera = KTCameraManager::Instance()->GameCamera();
        // As a child of the camera the remote keeps its corner while the view slides.
        remote->transform->SetParent(camera->transform, KeepPlace::InParent);
        remote->SetActive(true);
        remote->SetLocalRotation(0);
        constexpr float kGap = 0.2f;
        auto view = camera->View();
        // Measured after the remote is active and upright, since a tilted one would have other
        // bounds.
        Rectangle size = KTUtilities::CalculateBoundsFromRenderers(remote->gameObject, KTUtilities::Pictures::All);
        // The place is that of the remote's middle, so half its size is added to the gap. With the
        // view's right end at 10 and a width of 2, x becomes 8.8.
        remote->SetWorldPosition({view.XMax() - kGap - size.width / 2, view.y + kGap + size.height / 2});
        remote->SetLocalPositionZ(1);
        // The buttons are sorted one above the remote's own picture, or it could cover them.
        for (auto* button : remote->gameObject->AllWithin<KTClickableObject>())
            button->UpdateSorting(kHeld + 1, SpriteLayer::S_DRAGGABLE);
        if (auto picture = remote->Get<SpriteRenderer>()) {
            picture->SetSortingLayer("S_DRAGGABLE");
            picture->SetSortingOrder(kHeld);
        }
        OnHelicopterTurnOn(this);
    }

    // If it never took off, this only puts the remote away: there is nothing to drop or turn
    // upright.
    void TurnOff() {
        if (!EndFlight()) return;
        Draggable()->Physics()->SetKinematic(false);
        Draggable()->BeginDrop();
        StartRoutine(ResetOnFall());
    }

    void Fly() {
        // Further presses in the air stop here, so the start sound and the rotor don't begin anew.
        if (flying) return;
        isOn = flying = true;
        // A ResetOnFall that is still running would turn the helicopter back while the buttons
        // steer it.
        StopAllRoutines();
        LiftOffSurface(Draggable());
        Draggable()->UpdateSorting(kInFront, SpriteLayer::S_INTERACTIVE);
        TurnRotor();
        PlaySound(startSound);
        motor.Play();
    }

    // Without effects this only clears the flag, and PhysicsUpdate no longer brakes the fall.
    void StopLanding(bool withEffects) {
        landing = false;
        if (!withEffects) return;
        if (landPS) landPS->Play();
        if (trailPS) trailPS->Stop();
    }

    void SetSprites() {  // hides the pictures of the turning rotors
        auto rotor = Get<KTEObjectAnimation>();
        if (!rotor) return;
        ShowOnly(rotor->objects, -1);
        for (int i = 0; i < int(rotor->twins.size()); ++i)
            if (auto twin = rotor->GetTwin(i)) ShowOnly(twin->objects, -1);
    }

  private:
    // Used when a finger takes the helicopter or it is thrown away. It is turned upright but not
    // dropped, unlike in TurnOff.
    void Stop() {
        landing = false;
        if (EndFlight()) StartRoutine(ResetOnFall());
    }

    // Puts away the remote in either case, then returns true only if the helicopter was flying.
    // The callers need this to know whether there is a fall or a tilt to deal with.
    bool EndFlight() {  // false when it stood on the ground
        if (!isOn) return false;
        isOn = false;
        if (remote) {
            remote->SetActive(false);
            // Back under the helicopter, the remote no longer hangs on the camera.
            remote->transform->SetParent(transform, KeepPlace::InParent);
        }
        StopRotor();
        SetShown(trailGameObject, false);
        if (!flying) return false;
        flying = false;
        motor.Stop();
        PlaySound(endSound);
        return true;
    }

    void TurnRotor() {
        auto rotor = Get<KTEObjectAnimation>();
        if (!rotor) return;
        SetShown(myMainSrite, false);
        rotor->PlayTheAnimation();
    }

    void StopRotor() {
        auto rotor = Get<KTEObjectAnimation>();
        if (!rotor) return;
        SetShown(myMainSrite, true);
        rotor->StopAnimation();
        SetSprites();
    }

    Routine ResetOnFall() {  // turns it upright, the shorter way
        while (LocalRotation() != 0) {
            // DeltaAngle gives a signed angle, so 350 degrees counts as -10 and turns forward by
            // 10 instead of back by 350. At 600 degrees a second even half a turn takes 0.3
            // seconds.
            SetLocalRotation(MoveTowards(DeltaAngle(0, LocalRotation()), 0, 600 * Time::Delta()));
            co_await NextFrame();
        }
    }

    void PressButton(Vector2 direction) {
        landing = false;
        // TurnOff ends the flight and drops the helicopter. The landing flag then makes
        // PhysicsUpdate hold the fall to landingLimiter. Any later press clears the flag and can
        // take off again.
        if (direction.y < 0 && downwardsControl == DownwardsControl::Land) {
            TurnOff();
            landing = true;
            return;
        }
        if (direction.x != 0 && horizontalControl == HorizontalControl::Direction) {
            mySide = direction.x < 0 ? Side::Left : Side::Right;
            auto pictures = Draggable()->Sprites();
            // The picture looks left at a positive scale, so a direction of -1 gives a positive x
            // and 1 a negative one. Taking the absolute value first keeps repeated presses from
            // flipping it back.
            pictures->SetScale({std::abs(pictures->Scale().x) * -direction.x, pictures->Scale().y});
        }
        Fly();
    }

    void HoldButton(Vector2 direction) {
        // After a press that starts a landing flying is false, so holding the same button doesn't
        // push the helicopter down.
        if (!flying) return;
        if (direction.y > 0 && trailGameObject) trailGameObject->SetActive(true);
        if (direction.y > 0 && trailPS && !trailPS->IsPlaying()) trailPS->Play();
        // Right lowers the angle, which turns it clockwise.
        if (direction.x != 0 && horizontalControl == HorizontalControl::Rotation)
            SetLocalRotation(LocalRotation() - direction.x * rotationSpeed * Time::Delta());
        else if (direction.y > 0 && upwardsControl == UpwardsControl::Relative)
            MoveBy(Vector2(transform->Up()) * movingSpeed, Limits::Pointed);
        else
            MoveBy(direction * (direction.x != 0 ? movingSpeed : climbingSpeed));
    }

    // Moves it within the room. The view goes along.
    enum class Limits { Usual, Pointed };  // Pointed: those of a helicopter that flies where it points
    // Takes a step, lets the view slide if the helicopter nears its side, and then clamps the
    // place to both the view and the room.
    void MoveBy(Vector2 step, Limits limits = Limits::Usual) {
        bool isPointed = limits == Limits::Pointed;
        float gap = isPointed ? 2 * cameraLimitIncrement : roomLimitIncrement;
        auto& cameras = KTCameraManager::Instance();
        Vector2 half = Vector2(Get<BoxCollider2D>()->GetBounds().extents);
        Vector2 position = WorldPosition() + step;
        auto room = cameras->CurrentRoom();
        Rect view = cameras->GameCamera()->View();
        // The view slides at margin, before the clamp at edge stops the helicopter. With half a
        // width of 1 and the default limits, margin is 2 and edge 1.1. For Pointed both are 3.
        float margin = half.x + std::max(gap, cameraLimitIncrement), edge = half.x + gap;
        if (step.x < 0 && position.x < view.x + margin) cameras->Slide({-4.1f, 0});
        if (step.x > 0 && position.x > view.XMax() - margin) cameras->Slide({4.1f, 0});
        // Read again, because Slide may have moved the view and the clamp must use its present
        // place.
        view = cameras->GameCamera()->View();
        position.x =
            Clamp(position.x, std::max(view.x, room->leftLimit) + edge, std::min(view.XMax(), room->rightLimit) - edge);
        float lowest = view.y + half.y + roomLimitIncrement;
        // A helicopter already below the height limit isn't pulled up to it: its own height
        // becomes the limit. With half a height of 0.5 the limit is 1.5, but at 0.8 it may stay at
        // 0.8 and not sink further, if the view allows that.
        if (isPointed) lowest = std::max(lowest, std::min(cameraLimitIncrement + half.y, WorldPosition().y));
        position.y = Clamp(position.y, lowest, view.YMax() - half.y - gap);
        SetWorldPosition(position);
    }

    // A touch on the helicopter or on any picture of the remote leaves the flight alone.
    void HandlePointerDown(Vector2 position) {
        if (!isOn || Get<BoxCollider2D>()->GetBounds().Contains(Vector3(position))) return;
        for (auto* picture : remote->gameObject->AllWithin<SpriteRenderer>()) {
            Bounds bounds = picture->GetBounds();
            // The remote lies at another depth than the touch, and a flat picture would miss it
            // without this.
            bounds.center.z = 0;
            if (bounds.Contains(Vector3(position))) return;
        }
        TurnOff();
    }

    // Only the remote is hidden in a menu. isOn stays set, so it shows again in the next ordinary
    // room.
    void HandleRoomChanged(RoomInformations* room) {
        bool isMenu =
            KTGeneralGameManager::Instance()->IsStartRoom(room) || room->RoomName.find("MainMenu") != std::string::npos;
        if (isOn) remote->SetActive(!isMenu);
    }

    Ref<KTEToyController> remote;
    // flying implies isOn, while isOn alone means that the remote is out and the helicopter still
    // rests. landing is set after the flight has ended.
    bool isOn = false, flying = false, landing = false;
    OwnSound motor;
};
DESCRIBE_WITH_UNUSED(KTEHelicopter, UNUSED_FIELD(RComponent, toy), controller, myMainSrite, trailGameObject,
                     landGameObject, roomLimitIncrement, cameraLimitIncrement, loopSound, startSound, endSound, mySide,
                     movingSpeed, rotationSpeed, landingLimiter, horizontalControl, upwardsControl, downwardsControl,
                     trailPS, landPS, climbingSpeed)
    .ContentOnly({"climbingSpeed"});
METHODS(KTEHelicopter, TurnOn, TurnOff, Fly, StopLanding, SetSprites, ResetOnFall);
EVENTS(KTEHelicopter, OnHelicopterTurnOn);

}  // namespace
