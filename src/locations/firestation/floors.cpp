#include "locations/firestation/floors.h"

#include "behaviours/characters/away.h"
#include "behaviours/characters/visibility.h"
#include "behaviours/toolkit/set_shown.h"
#include "engine/object/kept.h"

DESCRIBE_WITH_KEPT(KTCFireStationOpenLadder, ladder1, ladder2, ladder3, Lace1, isanim, isgoingdown, KEPT(float, offset),
                   openstate, closestate, opendoor, closedoor, hideButton, beforeClickPosition, afterClickPosition,
                   ladderParent, sound, PoleSocket, LadderSocket, KEPT(Ref<Transform>, minYControlRoom),
                   maxYControlRoom, minYHelipadRoom, UpButton, exit)
.Content({"exit"});

// Heights of the ladder's parts. Folded, all parts are in the hatch. Unfolded, the highest part comes first.
static constexpr float kFolded = 1.896f, kUnfolded[] = {-0.21f, -2.31f, -4.31f};

// Returns a free place at or beside the given one, because other people may stand there.
static Vector2 RoomBeside(const KTDraggableObject* who, Vector2 place) {
    auto isTaken = [&](auto* other) {  // people in the menu strip keep the place to which they will return
        const Component* there = other;
        if (other->IsInMenu() && other->Visibility()) there = other->Visibility().get();
        Vector2 way = Vector2(there->transform->Position()) - place;
        return other->gameObject != who->gameObject && std::abs(way.x) < 1.7f && std::abs(way.y) < 3;
    };
    for (int steps = 0; steps < 8 && std::ranges::any_of(KTECharacterController::characters, isTaken); ++steps)
        place.x += 1.8f;
    return place;
}

// far is for an object in another room, because only a saved reference finds it again.
static Vector2 PlaceOf(const Ref<Transform>& near, const RGameObject& far) {
    return near ? near->Position() : far.Target() ? far.Target()->transform->Position() : Vector3();
}

// Moves a person from one place to another while the socket holds them. The menu strip interrupts the way: a person who
// waits there moves on after the return.
static Routine Move(Ref<KTSocket> socket, Ref<KTDraggableObject> who, Vector2 from, Vector2 to, float seconds,
                    float power = 1) {
    TouchLock onTheWay;  // open while the person is in the menu strip, so that a finger can take them
    for (float time = 0; who && socket->Contains(who) && (time < seconds || IsAway(who)); co_await NextFrame()) {
        if (IsAway(who)) {
            onTheWay.Open();
            continue;
        }
        if (!onTheWay) onTheWay.Close(who->Physics()->DraggableCollider());
        time += Time::Delta();
        who->SetWorldPosition(Lerp(from, to, std::pow(Clamp01(time / seconds), power)));
    }
}

// Puts a person down at a place in another room.
static void SetDown(KTDraggableObject* who, Vector2 place) {
    who->SetWorldPosition(place);
    if (auto socket = who->CurrentSocketParent()) socket->Discard(who);
}

void KTCFireStationOpenLadder::WhenLoaded() {
    if (auto lace = Lace1.GetTarget<KTClickableObject>()) Listen(lace->OnPointerDown, &Self::HandleLace);
    if (auto foot = LadderSocket.GetTarget<KTSocket>()) {
        Listen(foot->OnReceivedObject, &Self::HandleReceived);
        foot->DiscardAll();
    }
    BeforeSave();
}

void KTCFireStationOpenLadder::BeforeSave() {
    moving.Stop();
    isanim = false;
    const RGameObject* parts[] = {&ladder1, &ladder2, &ladder3};
    for (int i = 0; i < 3; ++i) {
        if (auto part = parts[i]->Target())
            part->transform->SetLocalPosition({0, isgoingdown ? kUnfolded[i] : kFolded, 0});
    }
    Show(isgoingdown);
}

void KTCFireStationOpenLadder::Show(bool down) {
    for (auto* seen : {&openstate, &opendoor}) SetShown(*seen, down);
    for (auto* seen : {&closestate, &closedoor, &hideButton}) SetShown(*seen, !down);
    if (auto pole = PoleSocket.GetTarget<KTSocket>()) pole->SetCollider(!down);
    if (auto foot = LadderSocket.GetTarget<KTSocket>()) foot->SetCollider(down);
    if (ladderParent.Target() && beforeClickPosition != afterClickPosition)
        ladderParent.Target()->transform->SetLocalPosition(down ? afterClickPosition : beforeClickPosition);
}

void KTCFireStationOpenLadder::Lace() {
    isgoingdown = !isgoingdown;
    PlaySoundHere(sound);
    moving.Stop();
    moving = StartRoutine(Unfold(isgoingdown));
}

Routine KTCFireStationOpenLadder::Unfold(bool down) {
    isanim = true;
    if (down) Show(true);
    Ref<GameObject> parts[] = {ladder1.Target(), ladder2.Target(), ladder3.Target()};
    for (int i = 0; i < 3; ++i) {
        int number = down ? i : 2 - i;
        auto part = parts[number];
        if (!part) continue;
        float from = part->transform->LocalPosition().y, to = down ? kUnfolded[number] : kFolded;
        co_await Over(0.5f, [=](float way) { part->transform->SetLocalPosition({0, Lerp(from, to, way), 0}); });
    }
    if (!down) Show(false);
    isanim = false;
}

void KTCFireStationOpenLadder::HandleReceived(Object*, KTDraggableObject* climber) {
    if (auto person = climber->Get<KTECharacterController>())
        for (auto& hand : {person->socketData.leftHand, person->socketData.rightHand})
            if (hand) hand->DiscardAll();
    StartRoutine(Climb(climber));
}

Routine KTCFireStationOpenLadder::Climb(Ref<KTDraggableObject> climber) {
    auto foot = LadderSocket.GetTarget<KTSocket>();
    Vector2 from = climber->WorldPosition(), to(from.x, maxYControlRoom->Position().y);
    co_await Move(foot, climber, from, to, 1.2f);  // slowly enough to be seen
    if (!climber || !foot->Contains(climber)) co_return;
    SetDown(climber.get(), RoomBeside(climber.get(), PlaceOf(minYHelipadRoom, exit)));
    if (auto up = UpButton.GetTarget<KTRoomNavigator>(); up && IsRoomShown()) up->ChangeRoom(true, false);
}

namespace {

// The pole down to the garage.
class KTCFireStationPole : public KTBehaviour {
    COMPONENT(KTCFireStationPole, KTBehaviour)
    Ref<KTSocket> socket;
    Ref<Transform> minYControlRoom;           // lower end of the pole in this room
    Ref<Transform> maxYHallway, minYHallway;  // both ends of the pole in the garage
    RGameObject rDownButton;                  // holds the arrow to the garage
    RGameObject top, foot;                    // used instead of the two Hallway ones if these are in another room

    void WhenLoaded() override {
        Listen(socket->OnReceivedObject, &Self::HandleReceived);
        socket->DiscardAll();
    }

  private:
    void HandleReceived(Object*, KTDraggableObject* who) { StartRoutine(Slide(who)); }
    Routine Slide(Ref<KTDraggableObject> who) {
        co_await Down(who, who->WorldPosition(), minYControlRoom->Position(), 0.5f);
        if (!who || !socket->Contains(who)) co_return;
        auto arrow = rDownButton.Target();
        auto down = arrow ? arrow->Below<KTRoomNavigator>(Inactive::Include) : nullptr;
        if (down && IsRoomShown()) down->ChangeRoom(true, false);
        const Vector2 below = PlaceOf(minYHallway, foot);
        co_await Down(who, PlaceOf(maxYHallway, top), below, 1);
        if (!who) co_return;
        const Vector2 aside = RoomBeside(who.get(), below);
        co_await Down(who, below, aside, 0.2f);
        if (who && socket->Contains(who)) SetDown(who.get(), aside);
    }

    Routine Down(Ref<KTDraggableObject> who, Vector2 from, Vector2 to, float seconds) {
        return Move(socket, who, from, to, seconds, 2);
    }
};
DESCRIBE(KTCFireStationPole, socket, minYControlRoom, maxYHallway, minYHallway, rDownButton, top, foot)
.Content({"top", "foot"});

}  // namespace
