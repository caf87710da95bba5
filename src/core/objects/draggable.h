#pragma once
#include <optional>

#include "core/basics/drop_sound.h"
#include "core/basics/rectangle.h"
#include "core/basics/veto.h"
#include "core/objects/input.h"
#include "core/objects/physics.h"
#include "core/objects/sprites.h"

class KTClickableObject;
class KTHovering;
class KTRoomNavigator;
class KTSocket;
struct RoomInformations;

// Anything that a finger picks up, drags, drops into a socket, throws or taps. It needs a KTPhysics on the same object
// and a KTSprites below it.
class KTDraggableObject : public IRequireOrderAndLayerUpdate, public IInput, public IContacts, public IApart {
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
    DelegateCollision OnGroundDroped;  // came to rest against something solid
    DelegateCollider OnGroundPlaced;   // was put on a surface
    Delegate OnAir;                    // every physics step of a fall

    Vector2 draggableOffset;      // away from the finger, more on small screens
    float draggableScale = 0;     // percent that the sprites grow while held
    float draggableRotation = 0;  // of the sprites while held, in degrees
    float defaultRotation = 0;    // of the sprites when not held, in degrees
    bool recalcCollider = false;  // keeps the pointer collider as large as the sprites
    GeneralDropSoundClipsType dropSound = GeneralDropSoundClipsType::Default;
    float dropPitch = 1;
    Pointer pointerDown, pointerHold, pointerUp;
    std::vector<KTSocketTag> socketTags;
    std::vector<KTHoverTag> hoverTags;
    float startXPos = 0, startYPos = 0;  // its home in the world; 0, 0 becomes the place where it is created
    int startSocket = 0;                 // identifier of its home socket; -1: none, 0: not looked up yet
    bool canBeDestroyed = true;          // goes into any trash can

    bool belongsToRooms = false;  // it was in a room or in a finger before, so it is saved wherever it stands
    bool lockPosition = false;    // doesn't follow the finger; all else goes on
    int16_t bonusOrderWhenHeld = 0;
    float dropSoundVolume = 0;                                      // of the next landing
    bool IgnoreTriggerWhenNotDroppedOnGround = false;               // falls past floors until something solid stops it
    ObjectInterogation<KTSocket*> socketIgnoreInterogations;        // scripts that keep it out of sockets
    ObjectInterogation<RoomInformations*> roomIgnoreInterogations;  // scripts that keep it out of rooms

    Ref<KTPhysics> Physics();
    Ref<KTSprites> Sprites();
    // The socket that holds the thing. While a finger holds the thing: the socket that would take it.
    Ref<KTSocket> CurrentSocketParent() const { return currentSocketParent; }
    void SetCurrentSocketParent(Ref<KTSocket> socket) { currentSocketParent = std::move(socket); }
    const KTSocketTag* CurrentSocketTag() const { return currentSocketTag ? &*currentSocketTag : nullptr; }
    Ref<KTPlacementCollider> CurrentPlacementParent() const { return currentPlacementParent; }
    void SetCurrentPlacementParent(Ref<KTPlacementCollider> surface) { currentPlacementParent = std::move(surface); }
    Ref<IInput> CurrentInput() const { return currentInput; }
    // These two aren't opposites: both are false while a finger holds the thing over a socket that would take it.
    bool HaveASocketParent() const;                                       // a socket contains it
    bool DoNotHaveASocketParent() const { return !currentSocketParent; }  // no socket contains it or would take it
    bool IsFalling() const { return bool(fallingCorutine); }
    bool IsGliding() const { return bool(resetOffsetCorutine); }  // moves by itself to a better place
    void StopFalling() {
        fallingCorutine.Stop();
        resetOffsetCorutine.Stop();
    }

    bool IsMoving() const { return isMoving; }  // a finger holds it
    // After the thing was eaten or thrown away: it is back at its home, but invisible for half a minute.
    bool IsGrowingBack() const { return isGrowingBack; }
    bool IsVisibleByCamera();
    float TimeHoverSocket() const;
    void SetTimeHoverSocket(float seconds);
    void ResetHoverTime() { SetTimeHoverSocket(0); }
    float TapDelay() const { return tapDelay; }
    void SetTapDelay(float seconds) { tapDelay = seconds; }
    bool IgnoreDropOverDragables() const { return ignoreDropOverDragables; }
    float ExpectedHeight() const { return expectedHeight; }
    // From the finger to the thing, for the next pick-up. Zero: the finger holds the thing where it touches it.
    Vector2 PointerOffset() const { return pointerOffset.value_or(Vector2()); }
    void SetPointerOffset(Vector2 offset) {
        pointerOffset = offset == Vector2() ? std::nullopt : std::optional(offset);
    }

    // The thing's tag for a type, or null. With canBeDestroyed, it always has a tag for trash cans.
    const KTSocketTag* ContainsSocketTag(const SensitiveType& socketType) const;
    const KTHoverTag* ContainsHoverTag(const SensitiveType& hoverType) const;
    const KTSocketTag* ContainsTagType(std::string_view socketTypeName) const;

    void PointerDown(Vector2 position) final;
    void PointerUp(Vector2 position) final;
    bool PointerHold(Vector2 position, int pointerIndex) final;
    void PointerDrag(Vector2 position, Vector2 delta) final;
    void IgnoreThisTap() { touchState = TouchState::Lifts; }                // the next PointerHold lifts it at once
    void IgnoreSamePositionCheck() { pointerDownPosition = {9999, 9999}; }  // it won't glide back when it is let go

    void BeginDrop();     // settles or falls from where it is
    void StartFalling();  // even when it lies on a surface
    void ResetToInitialPosition(bool toSocket = true);
    void ResetTransScaleAndRotationToDefault();
    void RefitPointerCollider();  // to the pictures, when recalcCollider asks for it

    // Falls past the surfaces between itself and another draggable that stands lower.
    bool IgnoreHeightInterval(float start, float end, KTDraggableObject* over);
    void IgnoreTo(float endY, KTDraggableObject* over);

    // For sockets.
    void PreReceivedBySocket(KTSocket* socket, const KTSocketTag* tagData = nullptr);
    void ReceivedBySocket(KTSocket* socket, const KTSocketTag* tagData = nullptr, bool playSound = false);
    void TriggerRemovedFromSocket(Object* sender, KTSocket* socket);

    void OnTriggerEnter2D(Collider2D* area) override;
    void OnTriggerStay2D(Collider2D* area) override;
    void OnCollisionEnter2D(const Collision2D& collision) override;
    void OnCollisionStay2D(const Collision2D& collision) override;
    void OnDisable() override;

  protected:
    void Prepare() override;

  private:
    friend class KTSocket;
    friend class KTPoolManager;

    // What a finger does that touches the thing, but doesn't hold it.
    enum class TouchState : uint8_t {
        None,
        MayTap,  // if the finger lifts within tapDelay after tapStart, it was a tap; if not, it lifts the thing
        Lifts    // the finger has moved: it lifts the thing in the next frame
    };
    // The region and the input under a held thing. Each is null when it must not react to the thing.
    struct Under {
        Ref<ISensitive> region;
        Ref<IInput> input;
    };
    void FindStartSocket();
    bool IsInMenu() const;
    bool IsOnFloor() const;
    bool BelongsToSocket() const;  // a socket has it, or would take it
    void SetCurrentSocketTag(const KTSocketTag* tag);
    void ForgetSocket();

    // In a finger.
    Rectangle Pictures();
    bool MayBeTap() const;
    void Lift(Vector2 position);
    void GrowInMenu();
    Vector2 Follow(Vector2 position);
    Under LookUnder(Vector2 position);
    void Sense(Vector2 position);
    void UpdateRegion(const Ref<ISensitive>& region, Vector2 position);
    void UpdateRoomArrow(Vector2 position, Vector2 target);
    void UpdateSocket(Ref<KTSocket> socket, const Ref<KTSocket>& socketBefore, Vector2 position);

    // Let go, in the order of PointerUp.
    void Tap(Vector2 position);
    void ReachForPlace(Vector2 position);
    void EndHover(Vector2 position);
    void LeaveFinger(Vector2 position);
    Ref<KTPlacementCollider> FindGround();
    bool DropIntoSocket(Vector2 position);
    void DropBesideSockets(Vector2 position, const Ref<KTPlacementCollider>& ground, bool isThrown);
    void LeaveSensitive(Vector2 position);
    void Throw();
    void Drop(Ref<KTPlacementCollider> surface);
    bool FallTowardsDraggable(Ref<KTPlacementCollider>& surface);
    void EndRelease(Vector2 position);

    // Falling and landing.
    void StopFallingPast();
    bool HasPassedIgnored();
    bool IsOnItsSurface();
    void SetGround(KTPlacementCollider* surface);  // it belongs to the surface now, also while it still falls there
    bool IsPutByFinger() const;                    // it lies where a finger has let it go
    void ComeIntoReach(KTPlacementCollider* ground);
    void PlayDropSound();
    void PlayReceiveSound(KTSocket* socket);
    void RestoreIgnoredCollidersFromInterval();
    void FallFromStart();
    bool ReturnToStartSocket();

    void StartEnterAnimation(Routine routine);
    void StopEnterAnimation();  // and lets fingers take it again
    Routine YScaleAndRotate();
    Routine YResetScaleAndRotation();
    Routine Glide(Vector2 from, Vector2 to, bool settles);  // settles: at the end it lies down there, or falls
    Routine YFalling();

    // Of the finger.
    TouchState touchState = TouchState::None;
    float tapStart = 0, tapDelay = 0.25f, tapTimerInMenu = 0;
    Vector2 pointerDownPosition, pointerUpPosition, startPositionWhenPointerIsDown, positionWhenPointerIsUp;
    std::optional<Vector2> pointerOffset;  // none: found at the next pick-up
    Vector2 mouseDelta;                    // the thing's movement per frame, smoothed
    Vector2 lastWorldPosition;
    float offsetAnimationProgress = 0;  // from 0 to 1: how much of draggableOffset counts
    float timeOverNavigator = 0;
    bool isMoving = false;
    bool isCarriedIn = false;  // an arrow has changed the room, and the finger is still over an arrow
    Ref<KTRoomNavigator> lastNavigator;
    Ref<ISensitive> currentSensitive;
    Ref<IInput> currentInput;

    // Of a fall past surfaces, to somebody who stands lower. Heights are in the world.
    bool ignoreDropOverDragables = false;                     // it falls so now
    float expectedHeight = 0;                                 // where it will probably land
    float ignoredHeightOverDragables = -9999;                 // below this height, the next surface stops it
    std::vector<Ref<Collider2D>> collidersListOverDragables;  // the surfaces

    bool isOnCollision = true;
    bool isLanding = false;  // it falls, or has landed and doesn't lie still yet
    bool isGrowingBack = false;
    Ref<KTPhysics> physics;
    Ref<KTSprites> sprites;
    Ref<KTPlacementCollider> currentPlacementParent;
    Ref<KTSocket> currentSocketParent, cameFrom;  // cameFrom: its socket before a finger took it
    std::optional<KTSocketTag> currentSocketTag;
    RoutineHandle fallingCorutine, scaleAndRotateCorutine, resetScaleAndRotateCorutine, resetOffsetCorutine;
    RoutineHandle enterAnimation;
};
