#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/away.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/town_opening.h"
#include "core/basics/touch_lock.h"
#include "core/objects/camera_manager.h"
#include "core/script.h"
#include "engine/math/random.h"

// The two ways from the basement up to other rooms.
namespace {

// The base of ways up. A person who is put on it climbs up and comes out in another room, and the view follows. If the
// player leaves the room before, the person comes down again.
class WayUp : public KTBehaviour {
    COMPONENT(WayUp, KTBehaviour)

    void BeforeSave() override { ComeDown(); }
    void OnRoomShownOrHidden(bool shown) override {
        if (!shown) ComeDown();
    }

  protected:
    WayUp() = default;
    void Climb(KTSocket* from, KTDraggableObject* person) {
        if (!Top() || !Exit()) return;
        ComeDown();  // whoever still climbs
        climber = person;
        rung = from;
        climbStart = person->WorldPosition();
        person->Physics()->DraggableCollider()->SetEnabled(false);
        climbing = StartRoutine(YClimb());
    }

    virtual GameObject* Top() const = 0;
    virtual GameObject* Exit() const = 0;  // in the other room
    RoomInformations room;

  private:
    Routine YClimb() {
        co_await Seconds(0.1f);
        if (!climber) co_return;
        Vector2 from = climber->WorldPosition(), to = Top()->transform->Position();
        co_await Over(1, [=, this](float part) {
            if (climber) climber->SetWorldPosition(Lerp(from, to, part));
        });
        Ref<KTDraggableObject> person = climber;
        climber = nullptr;
        if (!person) co_return;
        KTCameraManager::Instance()->GoToRoom(room, 1);  // first, because this opens a shut cell
        constexpr float kAside = 0.8f;                   // so that people don't hide each other
        LetGo(person, Vector2(Exit()->transform->Position()) + Vector2(Random::Range(-kAside, kAside), 0));
    }

    void ComeDown() {
        climbing.Stop();
        if (climber) LetGo(climber, climbStart);
        climber = nullptr;
    }

    void LetGo(const Ref<KTDraggableObject>& person, Vector2 position) {
        if (IsAway(person)) person->Get<KTECharacterController>()->PullOutFromMenu();  // the view has moved on already
        person->Physics()->DraggableCollider()->SetEnabled(true);
        person->SetWorldPosition(position);
        rung->Discard(person);
    }

    Vector2 climbStart;
    Ref<KTDraggableObject> climber;
    Ref<KTSocket> rung;
    RoutineHandle climbing;
};
DESCRIBE(WayUp);

// A rope.
class KTCPoliceRope : public WayUp {
    COMPONENT(KTCPoliceRope, WayUp)
    RGameObject ropeSocket;
    RGameObject charUp, charRoomPos;

    void WhenLoaded() override { Listen(Rung()->OnReceivedObject, &Self::OnReceive); }

  private:
    Ref<KTSocket> Rung() const { return GetFrom<KTSocket>(ropeSocket.Target()); }
    GameObject* Top() const override { return charUp.Target(); }
    GameObject* Exit() const override { return charRoomPos.Target(); }
    void OnReceive(KTDraggableObject* person) { Climb(Rung(), person); }
};
DESCRIBE(KTCPoliceRope, ropeSocket, charUp, charRoomPos, room).NotSaved();

// The lever of a manhole. It opens the manhole, and a ladder comes down. Bricks in front of the lever block it.
class KTCPoliceManHole : public WayUp {
    COMPONENT(KTCPoliceManHole, WayUp)
    Event<> OnLadderActivated;

    RGameObject left, right;  // the halves of the manhole's cover
    RGameObject bricksGo;     // a visible thing that comes into a socket below it blocks the lever, too
    RComponent ledderSocket;
    RGameObject brickSocket, brickSocket1;
    RComponent rledder;
    RGameObject charUp, charRoomPos;
    RGameObject arrow;         // seen while the ladder is down
    RGameObject holeOutside;   // the lid in the other room, while it is closed
    RGameObject goToBasement;  // the way down from there, while it is open
    Ref<AudioClip> closeSound, openSound, ledderSound;

    void WhenLoaded() override {
        if (!opening.IsNow()) return;
        auto lever = Get<KTEClickObjectAnimation>();
        if (!lever || !Rung() || !Ladder()) return;
        Listen(lever->onEndAnimReached, &Self::LeverAnim_onEndAnimReached);
        Listen(lever->onStartAnimReached, &Self::LeverAnim_onStartAnimReached);
        Listen(Ladder()->onEndAnimReached, &Self::Ledder_onEndAnimReached);
        Listen(Rung()->OnReceivedObject, &Self::LedderSocket_OnReceivedObject);
        for (auto& socket : BrickSockets()) {
            Listen(socket->OnReceivedObject, &Self::HandleBrick);
            Listen(socket->OnRemovedObject, &Self::UpdateBrickLock);
            Listen(socket->OnGrownBack, &Self::UpdateBrickLock);
        }
        MakeTouchable(this);
        isOpen = lever->index != 0;
        PlaceCover(isOpen ? kOpen : kShut);
        PutAtStartOrEnd(lever, isOpen);
        PutAtStartOrEnd(Ladder(), isOpen);
        ShowWays();
        UpdateBrickLock();
    }

    // The lever can't be pulled while its second child is shown: mostly its picture half way.
    void Update() override {
        bool isBehind = transform->ChildCount() > 1 && transform->Child(1)->gameObject->ActiveInHierarchy();
        if (!isBehind) halfWayLock.Open();
        if (isBehind) halfWayLock.Close(this);
    }

  private:
    struct Halves {
        float left, right;
    };
    static constexpr Halves kOpen{2.8f, 5.25f}, kShut{3.781f, 4.407f};      // where they stand along x
    static constexpr float kSlides = 1.2f, kShuts = 0.45f, kLadder = 0.7f;  // seconds

    GameObject* Top() const override { return charUp.Target(); }
    GameObject* Exit() const override { return charRoomPos.Target(); }
    Ref<KTSocket> Rung() const { return ledderSocket.GetTarget<KTSocket>(); }
    Ref<KTEObjectAnimation> Ladder() const { return rledder.GetTarget<KTEObjectAnimation>(); }

    void LeverAnim_onEndAnimReached() { StartMoving(OpenManhole()); }
    void LeverAnim_onStartAnimReached() { StartMoving(CloseManhole()); }
    void Ledder_onEndAnimReached() { SetShown(arrow, isOpen); }
    void StartMoving(Routine routine) {
        sliding.Stop();
        movingLock.Open();
        movingLock.Close(this);
        sliding = StartRoutine(std::move(routine));
    }

    Routine OpenManhole() {
        isOpen = true;
        PlaySound(openSound);
        SlideCover(kOpen);
        ShowHole();
        co_await Seconds(kSlides);
        MoveLadder();
        Rung()->SetCollider(true);
        co_await Seconds(kLadder);
        movingLock.Open();
        OnLadderActivated();
    }

    Routine CloseManhole() {
        isOpen = false;
        ShowWays();
        MoveLadder();
        co_await Seconds(kSlides);
        SlideCover(kShut);
        co_await Seconds(kShuts);
        PlaySound(closeSound);
        co_await Seconds(kLadder);
        movingLock.Open();
    }

    void MoveLadder() {
        PlaySound(ledderSound);
        Ladder()->PlayTheAnimation();
    }

    void ShowWays() {
        Rung()->SetCollider(isOpen);
        SetShown(arrow, isOpen);
        ShowHole();
    }

    void ShowHole() {  // in the other room; the first two children of holeOutside are the lid, if it has so many
        SetShown(goToBasement, isOpen);
        auto lid = holeOutside.Target();
        if (!lid || lid->transform->ChildCount() < 2)
            SetShown(holeOutside, !isOpen);
        else
            for (int half : {0, 1}) lid->transform->Child(half)->gameObject->SetActive(!isOpen);
    }

    void SlideCover(Halves places) {
        Slide(left.Target(), places.left);
        Slide(right.Target(), places.right);
    }

    static void Slide(const Ref<GameObject>& half, float x) {
        if (half) Tween::MoveTo(half, OnlyX(x)).Local().Speed(2).Ease(Ease::InSine);
    }

    void PlaceCover(Halves places) {
        PlaceAt(left.Target(), OnlyX(places.left));
        PlaceAt(right.Target(), OnlyX(places.right));
    }

    void HandleBrick(KTDraggableObject* brick) {
        if (brick->Sprites()->gameObject->ActiveInHierarchy()) brickLock.Close(this);
    }

    // The lever is free as soon as nothing is in the two sockets in front of it, not even something hidden.
    void UpdateBrickLock() {
        brickLock.Open();
        for (auto* place : {&brickSocket, &brickSocket1}) {
            auto socket = GetFrom<KTSocket>(place->Target());
            if (socket && socket->FirstPresent()) brickLock.Close(this);
        }
    }

    List<Ref<KTSocket>> BrickSockets() const {
        List<Ref<KTSocket>> sockets;
        if (auto bricks = bricksGo.Target())
            for (auto* socket : bricks->AllOwn<KTSocket>(Inactive::Include)) sockets.push_back(socket);
        for (auto* brick : {&brickSocket, &brickSocket1})
            if (auto socket = GetFrom<KTSocket>(brick->Target())) sockets.push_back(socket);
        return sockets;
    }

    void LedderSocket_OnReceivedObject(KTDraggableObject* person) {
        if (!Top() || !Exit()) return;
        Climb(Rung(), person);
        person->UpdateSorting(person->SortingOrder(), SpriteLayer::S_DRAGGABLE);  // in front of the hole
    }

    bool isOpen = false;
    TownOpening opening;
    RoutineHandle sliding;
    TouchLock movingLock, brickLock, halfWayLock;
};
DESCRIBE(KTCPoliceManHole, left, right, bricksGo, ledderSocket, brickSocket, brickSocket1, rledder, charUp, charRoomPos,
         room, arrow, holeOutside, goToBasement, closeSound, openSound, ledderSound);
EVENTS(KTCPoliceManHole, OnLadderActivated);

}  // namespace
