#pragma once
#include <optional>

#include "core/basics/drop_sound.h"
#include "core/basics/rectangle.h"
#include "core/basics/veto.h"
#include "core/objects/fall.h"
#include "core/objects/finger_hold.h"
#include "core/objects/input.h"
#include "core/objects/physics.h"
#include "core/objects/picture_pose.h"

class KTHovering;
struct RoomInformations;

// Anything that a finger picks up, drags, drops into a socket, throws or taps. It needs a KTPhysics on the same object
// and a KTSprites there or below. Its parts do most of the work: FingerHold and Release while a finger has it, Fall
// until it lies on its surface, and PicturePose for its looks.
class KTDraggableObject : public IRequireOrderAndLayerUpdate, public IInput, public IContacts, public ISeparate {
    COMPONENT(KTDraggableObject, IRequireOrderAndLayerUpdate)

    struct Pointer {
        RECORD(Pointer)
        Ref<AudioClip> sound;
        float volume = 0;
    };
    static constexpr float ChangeRoomTime = 1;  // seconds over a room's arrow until the room changes

    // The sender is the draggable.
    DelegatePosition OnPointerDown;              // a finger has lifted it
    DelegatePosition OnPointerHold;              // every frame while it is held
    DelegatePosition OnPointerUp;                // let go, also into a socket
    DelegatePosition OnPointerDrag;              // the finger moved
    Delegate OnEndRotation, OnEndResetRotation;  // after the sprites grew and turned; after they went back
    DelegatePosition OnTapped;                   // touched for a moment, never lifted
    DelegateSocket OnOverSocketEnter, OnOverSocketDrag, OnOverSocketHold, OnOverSocketExit, OnOverSocketUp;
    DelegateSocket OnOverSocketRecieve, OnBeforeSocketReceieve, OnRemovedFromSocket;
    DelegateHovering OnOverHoverEnter, OnOverHoverExit, OnOverHoverHold, OnOverHoverDrag, OnOverHoverUp;
    DelegateCollision OnGroundDroped;  // has landed on something solid, or was hit in a socket
    DelegateCollider OnGroundPlaced;   // stands on a surface without having hit it
    Delegate OnAir;                    // every physics step of a fall

    Vector2 draggableOffset;      // away from the finger, more on small screens
    float draggableScale = 0;     // percent that the sprites grow while held
    float draggableRotation = 0;  // rotation of the sprites while held, in degrees
    float defaultRotation = 0;    // rotation of the sprites when not held, in degrees
    bool recalcCollider = false;  // keeps the pointer collider as large as the sprites
    GeneralDropSoundClipsType dropSound = GeneralDropSoundClipsType::Default;
    float dropPitch = 1;
    Pointer pointerDown, pointerHold, pointerUp;
    List<KTSocketTag> socketTags;
    List<KTHoverTag> hoverTags;
    float startXPos = 0, startYPos = 0;  // its home in the world; 0, 0 becomes the place where it is created
    int startSocket = 0;                 // identifier of its home socket; -1: none, 0: not looked up yet
    bool canBeDestroyed = true;          // goes into any trash can

    bool belongsToRooms = false;  // it was in a room or in a finger before, so it is saved wherever it stands
    void BelongToRooms();         // with all that it holds
    bool lockPosition = false;    // doesn't follow the finger; all else goes on
    int16_t bonusOrderWhenHeld = 0;
    float dropSoundVolume = 0;                                      // 1: the next hit is heard; 0: no hit is heard
    bool IgnoreTriggerWhenNotDroppedOnGround = false;               // a floor that it falls through isn't its surface
    ObjectInterogation<KTSocket*> socketIgnoreInterogations;        // scripts that keep a held thing out of sockets
    ObjectInterogation<RoomInformations*> roomIgnoreInterogations;  // scripts that keep a held thing out of rooms

    Ref<KTPhysics> Physics();
    Ref<KTSprites> Sprites();

    Ref<KTSocket> Holder() const;  // the socket that contains the thing, or null
    void LeaveSocket();            // leaves its Holder, if there is one
    bool HaveASocketParent() const { return bool(Holder()); }
    // The Holder. But while a finger holds the thing, there is no Holder; then this is the socket below the thing that
    // would react if the finger let go now: it takes the thing, or only notices it.
    Ref<KTSocket> CurrentSocketParent() const { return currentSocketParent; }
    void SetCurrentSocketParent(Ref<KTSocket> socket) { currentSocketParent = std::move(socket); }
    bool DoNotHaveASocketParent() const { return !currentSocketParent; }  // not the opposite of HaveASocketParent
    const KTSocketTag* CurrentSocketTag() const { return currentSocketTag ? &*currentSocketTag : nullptr; }
    void SetCurrentSocketTag(const KTSocketTag* tag);

    Ref<KTPlacementCollider> CurrentPlacementParent() const { return currentPlacementParent; }
    void SetCurrentPlacementParent(Ref<KTPlacementCollider> surface) { currentPlacementParent = std::move(surface); }

    // After the thing was eaten or thrown away: it is back at its home, but invisible for half a minute.
    bool IsGrowingBack() const { return isGrowingBack; }
    void SetGrowingBack(bool isHidden) { isGrowingBack = isHidden; }  // for KTPoolManager
    bool IsVisibleByCamera();

    // The thing's tag for a type, or null. With canBeDestroyed, ContainsSocketTag has one for trash cans.
    const KTSocketTag* ContainsSocketTag(const SensitiveType& socketType) const;
    const KTHoverTag* ContainsHoverTag(const SensitiveType& hoverType) const;
    const KTSocketTag* ContainsTagType(std::string_view socketTypeName) const;

    // In a finger.
    void PointerDown(Vector2 position) final { finger.PointerDown(position); }
    void PointerUp(Vector2 position) final { finger.PointerUp(position); }
    bool PointerHold(Vector2 position, int pointerIndex) final { return finger.PointerHold(position, pointerIndex); }
    void PointerDrag(Vector2 position, Vector2 delta) final { finger.PointerDrag(position, delta); }
    bool IsMoving() const { return finger.isMoving; }                // a finger holds it
    void IgnoreThisTap() { finger.LiftSoon(); }                      // the next PointerHold lifts it at once
    void IgnoreSamePositionCheck() { finger.ForgetDownPosition(); }  // it won't glide back when let go
    float TapDelay() const { return finger.tapDelay; }
    void SetTapDelay(float seconds) { finger.tapDelay = seconds; }
    // From the finger to the thing, in this touch or else in the next one. If it is zero when a touch begins, the
    // finger holds the thing where it touches it.
    Vector2 PointerOffset() const { return finger.pointerOffset.value_or(Vector2()); }
    void SetPointerOffset(Vector2 offset) {
        finger.pointerOffset = offset == Vector2() ? std::nullopt : std::optional(offset);
    }
    Ref<IInput> CurrentInput() const { return finger.hover.currentInput; }  // the one below the held thing
    // For how many seconds the held thing has been over its region. Over a socket with room for the thing, this time
    // runs faster, and the scripts of the town are tuned to that: see KTSocket::kHoverSpeed.
    float TimeHoverSocket() const;
    void SetTimeHoverSocket(float time);
    void ResetHoverTime() { SetTimeHoverSocket(0); }

    // In the air.
    void BeginDrop() { fall.BeginDrop(); }        // settles or falls from where it is
    void StartFalling() { fall.StartFalling(); }  // falls, unless its body is kinematic
    void StopFalling() { fall.StopFalling(); }
    bool IsFalling() const { return fall.IsFalling(); }
    bool IsGliding() const { return fall.IsGliding(); }  // moves by itself to a better place
    // Glides to where a finger reaches it, if something hides it on its surface.
    void ComeIntoReach(KTPlacementCollider* surface) { fall.ComeIntoReach(surface); }
    // Makes it fall past the surfaces between itself and another draggable that stands lower.
    bool IgnoreHeightInterval(float start, float end, KTDraggableObject* over) {
        return fall.IgnoreHeightInterval(start, end, over);
    }
    void IgnoreTo(float endY, KTDraggableObject* over) { fall.IgnoreTo(endY, over); }
    bool IgnoreDropOverDragables() const { return fall.IsFallingPast(); }  // it falls so now
    float ExpectedHeight() const { return fall.expectedHeight; }

    void ResetToInitialPosition();   // into its home socket, if it has one
    void ResetTo(Vector2 position);  // it falls from there
    void ResetTransScaleAndRotationToDefault();
    void ResetPictures();         // to scale 1 and the rotation of a thing that no finger holds
    void RefitPointerCollider();  // to the pictures, when recalcCollider asks for it

    // For sockets.
    void PreReceivedBySocket(KTSocket* socket, const KTSocketTag* tagData = nullptr);
    void ReceivedBySocket(KTSocket* socket, const KTSocketTag* tagData = nullptr, bool playSound = false);
    void TriggerRemovedFromSocket(Object* sender, KTSocket* socket);
    void StartEnterAnimation(Routine routine);
    void StopEnterAnimation();  // also lets fingers take it again
    void FallFromStart();       // from its place; behind a shut door, it stays on its home board

    void OnTriggerEnter2D(Collider2D* area) override { fall.HandleArea(area); }
    void OnTriggerStay2D(Collider2D* area) override { fall.HandleArea(area); }
    void OnCollisionEnter2D(const Collision2D& collision) override { fall.HandleHit(collision); }
    void OnCollisionStay2D(const Collision2D& collision) override { fall.HandleContact(collision); }
    void OnDisable() override;

  protected:
    void Prepare() override;

  private:
    // The parts of a draggable. They use each other, and the functions up to PlayDropSound.
    friend class FingerHold;
    friend class Release;
    friend class Fall;
    FingerHold finger{*this};
    Fall fall{*this};
    PicturePose pose{*this};

    bool SocketTakesIt() const;  // CurrentSocketParent doesn't only notice it
    void ForgetSocket();
    bool IsInMenu() const;
    bool MayStayInMenu() const;  // a person, while the menu is open
    bool IsOnFloor() const;
    bool IsOnTiltedParent() const;  // for example a swing
    Rectangle PictureArea();
    void PlayDropSound();

    // Only for the draggable itself.
    void PlayReceiveSound(KTSocket* socket);
    void FindStartSocket();
    bool ReturnToStartSocket();
    bool MoveAndSwitchOn(Vector2 position);

    bool isGrowingBack = false;
    Ref<KTPhysics> physics;
    Ref<KTSprites> sprites;
    Ref<KTPlacementCollider> currentPlacementParent;
    Ref<KTSocket> currentSocketParent;
    std::optional<KTSocketTag> currentSocketTag;
    RoutineHandle enterAnimation;
};
