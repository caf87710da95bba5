#include "locations/firestation/floors.h"

#include "behaviours/characters/away.h"
#include "behaviours/toolkit/make_touchable.h"
#include "core/basics/touch_lock.h"
#include "core/script.h"
#include "engine/object/unused_fields.h"

DESCRIBE_WITH_UNUSED(KTCFireStationOpenLadder, ladder1, ladder2, ladder3, Lace1, isanim, isgoingdown,
                     UNUSED_FIELD(float, offset), openstate, closestate, opendoor, closedoor, hideButton,
                     beforeClickPosition, afterClickPosition, ladderParent, sound, PoleSocket, LadderSocket,
                     UNUSED_FIELD(Ref<Transform>, minYControlRoom), maxYControlRoom, minYHelipadRoom, UpButton, exit)
    .ContentOnly({"exit"});
METHODS(KTCFireStationOpenLadder, Lace, QuickSet);

// Heights of the ladder's parts. Folded, all parts are in the hatch. Unfolded, the highest part comes first.
static constexpr float kFolded = 1.896f, kUnfolded[] = {-0.21f, -2.31f, -4.31f};

// Returns a free place at or beside the given one, because other people may stand there.
static Vector2 FreePlaceBeside(const KTDraggableObject* person, Vector2 place) {
    auto isTaken = [&](auto* neighbour) {
        Vector2 distance = neighbour->PlaceInRoom() - place;
        return neighbour->gameObject != person->gameObject && std::abs(distance.x) < 1.7f && std::abs(distance.y) < 3;
    };
    for (int steps = 0; steps < 8 && std::ranges::any_of(KTECharacterController::characters, isTaken); ++steps)
        place.x += 1.8f;
    return place;
}

// farObject is used if the place is in another room, because only a saved reference finds it again. Without both, the
// person stays at here.
static Vector2 PlaceOf(const Ref<Transform>& nearObject, const RGameObject& farObject, Vector2 here) {
    if (nearObject) return nearObject->Position();
    return farObject.Target() ? Vector2(farObject.Target()->transform->Position()) : here;
}

// Moves a person from one place to another while the socket holds them. The menu strip interrupts the way: a person who
// waits there moves on after the return.
static Routine MovePerson(Ref<KTSocket> socket, Ref<KTDraggableObject> person, Vector2 from, Vector2 to, float seconds,
                          float power = 1) {
    TouchLock onTheWay;  // open while the person is in the menu strip, so that a finger can take them
    for (float time = 0; person && socket->Contains(person) && (time < seconds || IsAway(person));
         co_await NextFrame()) {
        if (IsAway(person)) {
            onTheWay.Open();
            continue;
        }
        if (!onTheWay) onTheWay.Close(person->Physics()->DraggableCollider());
        time += Time::Delta();
        person->SetWorldPosition(Lerp(from, to, std::pow(Clamp01(time / seconds), power)));
    }
}

// Puts a person down at a place in another room.
static void PutPersonDown(KTDraggableObject* person, Vector2 place) {
    person->SetWorldPosition(place);
    if (auto socket = person->CurrentSocketParent()) socket->Discard(person);
}

static List<Ref<KTDraggableObject>> PeopleIn(const Ref<KTSocket>& socket) {
    if (!socket) return {};
    socket->RemoveNulls();
    return socket->DraggablesList();
}

void KTCFireStationOpenLadder::WhenLoaded() {
    if (auto lace = Lace1.GetTarget<KTClickableObject>()) Listen(lace->OnPointerDown, &Self::HandleLace);
    if (auto foot = LadderSocket.GetTarget<KTSocket>()) Listen(foot->OnReceivedObject, &Self::HandleReceived);
    if (opening.IsNow()) QuickSet(!isgoingdown);
}

void KTCFireStationOpenLadder::BeforeSave() {
    for (auto& climber : PeopleIn(LadderSocket.GetTarget<KTSocket>())) PutOnRoof(climber.get());
}

void KTCFireStationOpenLadder::QuickSet(bool isUp) {
    for (auto* way : {&LadderSocket, &PoleSocket})
        if (auto socket = way->GetTarget<KTSocket>()) socket->DiscardAll();
    isgoingdown = !isUp;
    moving.Stop();
    hatchLock.Open();
    isanim = false;
    const RGameObject* parts[] = {&ladder1, &ladder2, &ladder3};
    for (int i = 0; i < 3; ++i) {
        if (auto part = parts[i]->Target())
            part->transform->SetLocalPosition({0, isgoingdown ? kUnfolded[i] : kFolded, 0});
    }
    SetLadderUnfolded(isgoingdown);
    OpenOrClosePole();
}

void KTCFireStationOpenLadder::OpenOrClosePole() {
    if (auto pole = PoleSocket.GetTarget<KTSocket>()) pole->SetCollider(!isgoingdown);
}

void KTCFireStationOpenLadder::SetLadderUnfolded(bool down) {
    for (auto* seen : {&openstate, &opendoor}) SetShown(*seen, down);
    for (auto* seen : {&closestate, &closedoor, &hideButton}) SetShown(*seen, !down);
    for (auto* door : {&opendoor, &closedoor}) MakeTouchable(door->Target());
    if (auto foot = LadderSocket.GetTarget<KTSocket>()) foot->SetCollider(down);
    if (ladderParent.Target() && beforeClickPosition != afterClickPosition)
        ladderParent.Target()->transform->SetPosition(down ? afterClickPosition : beforeClickPosition);
}

void KTCFireStationOpenLadder::Lace() {
    isgoingdown = !isgoingdown;
    OpenOrClosePole();
    PlaySoundHere(sound);
    moving.Stop();
    moving = StartRoutine(MoveLadder(isgoingdown));
}

Routine KTCFireStationOpenLadder::MoveLadder(bool down) {
    isanim = true;
    hatchLock.Open();
    for (auto* door : {&opendoor, &closedoor}) hatchLock.Close(GetFrom<Collider2D>(door->Target()));
    hatchLock.Close(LadderSocket.target.get());
    if (down) SetLadderUnfolded(true);
    Ref<GameObject> parts[] = {ladder1.Target(), ladder2.Target(), ladder3.Target()};
    for (int i = 0; i < 3; ++i) {
        int number = down ? i : 2 - i;
        auto part = parts[number];
        if (!part) continue;
        float from = part->transform->LocalPosition().y, to = down ? kUnfolded[number] : kFolded;
        co_await Over(0.5f, [=](float progress) {
            part->transform->SetLocalPosition({0, Lerp(from, to, progress), 0});
        });
    }
    if (!down) {
        co_await Seconds(0.2f);  // the hatch shuts a moment later
        SetLadderUnfolded(false);
    }
    if (auto way = GetFrom<KTRoomNavigator>(hideButton.Target()); way && !down) way->startLocation = 1;
    hatchLock.Open();
    isanim = false;
}

void KTCFireStationOpenLadder::HandleReceived(KTDraggableObject* climber) {
    if (auto person = climber->Get<KTECharacterController>()) person->DropHeldThings();
    StartRoutine(ClimbUp(climber));
}

void KTCFireStationOpenLadder::PutOnRoof(KTDraggableObject* climber) {
    Vector2 here = climber->WorldPosition();
    Vector2 overFeet(0, here.y - climber->Physics()->SupportBottom() + 0.01f);
    Vector2 feet = PlaceOf(minYHelipadRoom, exit, here - overFeet);
    PutPersonDown(climber, FreePlaceBeside(climber, feet + overFeet));
}

Routine KTCFireStationOpenLadder::ClimbUp(Ref<KTDraggableObject> climber) {
    auto foot = LadderSocket.GetTarget<KTSocket>();
    Vector2 from = climber->WorldPosition(), to(from.x, PlaceOf(maxYControlRoom, RGameObject(), from).y);
    float seconds = 2 / std::max(std::abs(to.y - from.y), 1.f);  // people climb a long ladder faster than a short one
    co_await MovePerson(foot, climber, from, to, seconds);
    if (!climber || !foot->Contains(climber)) co_return;
    PutOnRoof(climber.get());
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
        if (!socket) return;
        Listen(socket->OnReceivedObject, &Self::HandleReceived);
        if (opening.IsNow()) socket->DiscardAll();
    }

    void BeforeSave() override {
        for (auto& person : PeopleIn(socket))
            PutPersonDown(person.get(),
                          FreePlaceBeside(person.get(), PlaceOf(minYHallway, foot, person->WorldPosition())));
    }

  private:
    void HandleReceived(KTDraggableObject* person) { StartRoutine(SlideToGround(person)); }
    Routine SlideToGround(Ref<KTDraggableObject> person) {
        Vector2 from = person->WorldPosition(), floor = PlaceOf(minYControlRoom, RGameObject(), from);
        co_await SlideDown(person, from, floor, 0.5f);
        if (!person || !socket->Contains(person)) co_return;
        auto arrow = rDownButton.Target();
        auto down = arrow ? arrow->Within<KTRoomNavigator>(Inactive::Include) : nullptr;
        if (down && IsRoomShown()) down->ChangeRoom(true, false);
        Vector2 below = PlaceOf(minYHallway, foot, floor);
        co_await SlideDown(person, PlaceOf(maxYHallway, top, below), below, 1);
        if (!person) co_return;
        Vector2 aside = FreePlaceBeside(person.get(), below);
        co_await SlideDown(person, below, aside, 0.2f);
        if (person && socket->Contains(person)) PutPersonDown(person.get(), aside);
    }

    Routine SlideDown(Ref<KTDraggableObject> person, Vector2 from, Vector2 to, float seconds) {
        return MovePerson(socket, person, from, to, seconds, 2);
    }

    TownOpening opening;
};
DESCRIBE(KTCFireStationPole, socket, minYControlRoom, maxYHallway, minYHallway, rDownButton, top, foot)
    .ContentOnly({"top", "foot"});

}  // namespace
