#include "behaviours/animation/frame_animation.h"
#include "behaviours/doors/door_follower.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/town_opening.h"
#include "core/basics/touch_lock.h"
#include "core/objects/camera_manager.h"
#include "core/objects/placement.h"
#include "engine/object/unused_fields.h"

// The cell with its door and its key, and the wall through which a thief can escape.
namespace {

constexpr auto kCellsRoom = "GroundFloorRoom";

// A hole in the wall, which bricks close from the bottom to the top. A tap on the wall lets the bricks fall again; so
// does the player who comes back from the basement. A poster covers the whole hole.
class KTCPoliceBricks : public KTBehaviour {
    COMPONENT(KTCPoliceBricks, KTBehaviour)
    Event<> OnEscapeRouteRevealed;
    Event<> OnLanding;  // bricks or a person from the basement will land in the cell now, or there is a hole

    List<Ref<GameObject>> bricksList;  // the slots for bricks, from the bottom to the top
    Ref<KTClickableObject> clickable;  // the wall; without it only a tap on a brick lets them fall
    RGameObject goTo;                  // the way out
    Ref<KTSocket> socketPoster;        // may be missing
    Ref<EdgeCollider2D> coll;          // becomes solid when bricks fall; may be missing
    RComponent cellDoorR;              // the door of this cell, unless it stands below this object
    bool isFalling = false, isEmpty = true;

    void Start() override {
        if (clickable) Listen(clickable->OnPointerDown, &Self::Fall);
        Listen(KTCameraManager::Instance()->onRoomChanged, &Self::OnRoomChange);
    }

    void WhenLoaded() override {
        slots.clear();
        for (auto& slot : bricksList) {
            auto socket = GetFrom<KTSocket>(slot);
            if (!socket) continue;
            slots.push_back(socket);
            ListenTo(socket);
            Listen(socket->OnGrownBack, &Self::HandleGrownBack);
        }
        if (socketPoster) ListenTo(socketPoster);
        if (auto shown = KTCameraManager::Instance()->CurrentRoom()) previousRoom = shown->RoomName;
        UpdateSlots();
        if (!falling) EndFall();
    }

    void BeforeSave() override { EndFall(); }
    bool HasHole() const {  // that no poster covers
        auto isFree = [](auto& slot) { return !slot->FirstPresent(); };
        return !IsCovered() && std::ranges::any_of(slots, isFree);
    }

  private:
    bool IsCovered() const { return socketPoster && socketPoster->Count() > 0; }
    void EndFall() {
        if (!isFalling) return;
        for (size_t i = slots.size(); i-- > 0;) DropBrick(i);
        RevealEscapeRoute();
    }

    void ListenTo(const Ref<KTSocket>& socket) {
        Listen(socket->OnReceivedObject, &Self::UpdateSlots);
        Listen(socket->OnRemovedObject, &Self::HandleRemoved);
    }

    void HandleRemoved(KTDraggableObject* brick) {
        Unlisten(brick->OnTapped, &Self::Fall);
        UpdateSlots();
        if (!isFalling && HasHole()) OnLanding();
    }

    // Only the lowest free slot takes a brick. A tap on a brick counts as a tap on the wall.
    void UpdateSlots() {
        bool isCovered = IsCovered();
        bool isNext = !isCovered && !isFalling;
        isEmpty = true;
        for (auto& slot : slots) {
            bool isFree = !slot->FirstPresent();
            isEmpty = isEmpty && isFree;
            slot->SetCollider(isNext && isFree);
            if (isFree) isNext = false;
            if (auto brick = slot->FirstChild()) Listen(brick->OnTapped, &Self::Fall);
        }
        if (clickable) clickable->SetCollider(!isEmpty && !isCovered && !isFalling);
        if (goTo.IsAssigned()) goTo.Target()->SetActive(isEmpty && !isCovered);
    }

    // A brick that grows back moves to the lowest free slot, because it can't hang in the air.
    void HandleGrownBack(Object* slot, KTDraggableObject* brick) {
        As<KTSocket>(slot)->ForceRemove(brick);
        auto& lowest = *std::ranges::find_if(slots, [](auto& candidate) { return candidate->Count() == 0; });
        lowest->Receive(brick, KTSocket::Entrance::Silent);
    }

    void DropBrick(size_t number) {
        constexpr size_t kBricksInRow = 3;
        constexpr float kAside = 0.185f;
        auto brick = slots[number]->FirstChild();
        if (!brick) return;
        auto row = float(number / kBricksInRow);
        brick->SetLocalPositionX((1 - row) * kAside);  // no brick falls directly onto another
        MakeTouchable(brick);
        slots[number]->DiscardAll();
    }

    void Fall() {
        if (!isFalling && !isEmpty) falling = StartRoutine(BricksFall());
    }

    Routine BricksFall() {
        constexpr float kPause = 0.25f;
        isFalling = true;
        if (coll) coll->SetTrigger(false);
        OnLanding();
        UpdateSlots();
        for (size_t i = slots.size(); i-- > 0;) {
            if (slots[i]->Count() == 0) continue;
            co_await Seconds(kPause);
            DropBrick(i);
        }
        RevealEscapeRoute();
    }

    void RevealEscapeRoute() {
        isFalling = false;
        UpdateSlots();
        OnEscapeRouteRevealed();
    }

    void OnRoomChange(RoomInformations* room) {
        constexpr auto kBasement = "BasementRoom";
        bool isBack = previousRoom == kBasement && room->RoomName == kCellsRoom;
        previousRoom = room->RoomName;
        if (!isBack) return;
        OnLanding();
        if (socketPoster) socketPoster->DiscardAll();
        Fall();
    }

    List<Ref<KTSocket>> slots;
    std::string previousRoom;
    RoutineHandle falling;
};
DESCRIBE_WITH_UNUSED(KTCPoliceBricks, bricksList, clickable, goTo, socketPoster, coll, cellDoorR, isFalling, isEmpty,
                     UNUSED_FIELD(List<Ref<KTDraggableObject>>, bricksDob));
EVENTS(KTCPoliceBricks, OnEscapeRouteRevealed, OnLanding);

class KTCPoliceBricksDummy : public KTBehaviour {
    COMPONENT(KTCPoliceBricksDummy, KTBehaviour)
};
DESCRIBE(KTCPoliceBricksDummy).NotInContent("only kept, for saved rooms");

// The cell's door. It opens only with a key in its lock, and while it is open, the key can't be taken out. While it is
// shut, nothing can be hung on the cell's wall, and nobody gets in or out unless this wall has a hole.
class KTCPoliceCellDoor : public DoorFollower {
    COMPONENT(KTCPoliceCellDoor, DoorFollower)
    Ref<GameObject> state0, state1, state2;  // shut, half open, open; the first child of each is the key in its lock
    Ref<KTSocket> posterSocket;
    RoomInformations room;  // only in the room of the cells a shut door keeps posters off the wall
    Ref<KTSocket> socket;   // the keyhole; without it the door needs no key
    List<std::string> keys{"105_others_keys", "105_others_keys_2"};  // the names of all keys that fit
    bool isOpened = false;
    bool staysSolid = false;        // a finger also touches the shut door while no key is in its lock
    Ref<KTPlacementCollider> coll;  // the floor of the cell

    void WhenLoaded() override {
        if (!opening.IsNow()) return;
        wall = FindWall();
        Super::WhenLoaded();
        if (socket) {
            socket->draggableIgnoreInterogations.Add(this, &Self::IgnoreDraggables);
            Listen(socket->OnReceivedObject, &Self::UpdateLocks);
            Listen(socket->OnRemovedObject, &Self::Socket_OnRemovedObject);
        }
        if (posterSocket) posterSocket->draggableIgnoreInterogations.Add(this, &Self::IgnorePoster);
        if (wall) Listen(wall->OnLanding, &Self::LetPrisonersIn);
    }

    // Catches all who are in the cell now, if its door is shut.
    void DisableColl() { After(0.95f, &Self::Shut); }

  private:
    Ref<KTCPoliceBricks> FindWall() const {
        auto walls = GameObject::FindAll<KTCPoliceBricks>(Inactive::Include);
        auto isMine = [&](auto* other) { return other->cellDoorR.template GetTarget<KTCPoliceCellDoor>() == this; };
        auto ownWall = std::ranges::find_if(walls, isMine);
        return ownWall != walls.end() ? Ref<KTCPoliceBricks>(*ownWall) : Above<KTCPoliceBricks>();
    }

    static Ref<GameObject> KeyPicture(const Ref<GameObject>& state) {  // may be null
        return state && state->transform->ChildCount() ? state->transform->Child(0)->gameObject : nullptr;
    }

    // A finger takes a key from the lock by its picture there, because its own pictures are hidden.
    static void SetPicture(KTDraggableObject* key, const Ref<SpriteRenderer>& inLock) {
        key->Sprites()->SetActive(!inLock);
        key->Physics()->customBounds = inLock;
        key->Physics()->UpdateColliders();
    }

    bool IgnoreDraggables(KTDraggableObject* key) { return !IsListed(keys, key->GetName()); }
    bool IgnorePoster() { return !isOpened && room.RoomName == kCellsRoom; }
    // Opens the shut cell for a moment, so that bricks and people from the basement land in it. Then they are caught.
    void LetPrisonersIn() {
        constexpr float kWhile = 3;  // seconds
        inside.Open();
        if (auto floor = GetFrom<EdgeCollider2D>(coll)) floor->SetTrigger(false);
        CancelAfter(&Self::Shut);
        if (!isOpened) After(kWhile, &Self::Shut);
    }

    void Shut() {
        if (!coll || isOpened) return;
        UpdateLocks();
        if (HasHole()) {  // until bricks close the hole
            After(1, &Self::Shut);
            return;
        }
        auto caught = coll->gameObject->AllWithin<KTDraggableObject>();
        auto isOnTheWay = [](auto* prisoner) { return prisoner->Physics()->Velocity() != Vector2(); };
        if (std::ranges::any_of(caught, isOnTheWay)) {  // they still fall
            After(0.2f, &Self::Shut);
            return;
        }
        for (auto* prisoner : caught) prisoner->Physics()->SetKinematic(true);
        inside.CloseAll(coll);
        inside.Close(coll);  // nobody falls, although the floor is off now
    }

    void Follow(bool isOpen) override {
        isOpened = isOpen;
        if (auto doorway = Above<BoxCollider2D>()) doorway->SetEnabled(!isOpen);  // keeps fingers out of a shut cell
        if (socket && !isOpen) {
            MakeTouchable(socket);
            MakeTouchable(socket->FirstPresent());
        }
        UpdateLocks();
        LetPrisonersIn();
    }

    void Socket_OnRemovedObject(KTDraggableObject* key) {
        SetPicture(key, nullptr);
        UpdateLocks();
    }

    void UpdateLocks() {
        auto key = socket ? socket->FirstChild() : nullptr;
        for (auto& state : {state0, state1, state2})
            if (auto picture = KeyPicture(state)) SetPictureShown(picture.get(), bool(key));
        if (auto shutDoor = GetFrom<BoxCollider2D>(state0); shutDoor && !staysSolid)
            shutDoor->SetEnabled(!socket || key);
        if (key) SetPicture(key, GetFrom<SpriteRenderer>(KeyPicture(state0)));
        Get<KTEClickObjectAnimation>()->SetEnabled(!socket || key || isOpened);
        barsLock.Open();
        keyLock.Open();
        if (isOpened) keyLock.CloseAll(socket);
        if (!key && !isOpened && HasHole()) barsLock.CloseAll(this);  // fingers reach through the bars
    }

    bool HasHole() const { return wall && wall->HasHole(); }
    Ref<KTCPoliceBricks> wall;  // of this cell, or null
    TouchLock keyLock, inside, barsLock;
    TownOpening opening;
};
DESCRIBE(KTCPoliceCellDoor, state0, state1, state2, coll, isOpened, posterSocket, room, socket, keys, staysSolid)
    .ContentOnly({"keys", "staysSolid"});
METHODS(KTCPoliceCellDoor, DisableColl);

// A place for a thing in front of a brick. Meanwhile no finger sees or touches the brick. When the brick falls, the
// thing falls, too.
class KTCPoliceInsideBrickSockets : public KTResponse {
    COMPONENT(KTCPoliceInsideBrickSockets, KTResponse)
    Ref<KTSocket> socketBrick;
    Effect particle;

    void WhenLoaded() override {
        if (socketBrick) Listen(socketBrick->OnRemovedObject, &Self::HandleFallen);
        SetBrickVisible(Socket()->Count() == 0);
    }

    bool Refuses(KTDraggableObject*) override { return socketBrick && !socketBrick->FirstPresent(); }
    void OnReceivedObject(KTDraggableObject*) override {
        particle.PlayAt(WorldPosition());
        SetBrickVisible(false);
    }

    void OnRemovedObject(KTDraggableObject*) override { SetBrickVisible(true); }

  private:
    void SetBrickVisible(bool on) {
        auto brick = socketBrick ? socketBrick->FirstPresent() : nullptr;
        brickLock.Open();
        if (brick) brick->Sprites()->SetActive(on);
        if (on)
            MakeTouchable(brick);
        else
            brickLock.CloseAll(brick.get());
    }

    void HandleFallen(KTDraggableObject* brick) {
        brick->Sprites()->SetActive(true);
        Socket()->DiscardAll();
    }

    TouchLock brickLock;
};
DESCRIBE(KTCPoliceInsideBrickSockets, socketBrick, particle);

}  // namespace
