// Does a room stand what every child does there? In each place the tour takes all there is, puts things back where they
// began, and asks machines and boxes for more and more.

#include "core/objects/character.h"
#include "core/objects/clickable.h"
#include "core/objects/room_navigator.h"
#include "core/objects/spawners.h"
#include "engine/scene/content.h"
#include "player.h"
#include "visit.h"

namespace {

// These givers need more than taps before they give again.
const std::set<std::string> kOtherGivers{
    "Apartment/Things/Doormat",                 // new letters come by themselves when old ones are thrown away
    "Dentist/Things/Tickets/Slot",              // each ticket needs a press of the button
    "Fruit tent/Things/Orchard/Panel/Tickets",  // children win these tickets
    "Gift room/Things/Cake lift/Send",          // the lift sends up only cakes that were brought back or eaten
    "Pier/Things/Fishing stand",                // fish bite while somebody sits there
};
// The tour comes from the basement, which breaks this wall open: the last brick falls while a finger holds it.
const std::string kFallingBrick = "GroundFloorRoom/Things/Cell/Slot 1/Brick 1";

class TourOfHabits : public Visit, public testing::WithParamInterface<std::string> {
  protected:
    TourOfHabits() { isSecondDay = false; }
    void SetUp() override;

    void EmptyOut(KTClickableObject* button);
    void PutBack(const Ref<KTDraggableObject>& thing);
    void GiveThree(const Ref<KTClickableObject>& button);

  private:
    void TakeAway(const Ref<KTDraggableObject>& piece, float x);
    int CountGiven(const std::vector<KTSpawnerBase*>& spawners);
    static void TapButtonsOf(const GameObject* furniture);

    std::map<KTSpawnerBase*, int> given;  // how many things each one has given
    Ref<KTDraggableObject> newest;
};

void TourOfHabits::SetUp() {
    OpenRooms(RoomsOf(GetParam()));
    for (auto* spawner : GameObject::FindAll<KTSpawnerBase>(Inactive::Include))
        spawner->OnDraggableSpawned.Add(spawner, [this, spawner](Object*, KTDraggableObject* piece) {
            ++given[spawner];
            newest = piece;
        });
}

void TourOfHabits::TakeAway(const Ref<KTDraggableObject>& piece, float x) {
    if (!piece || !piece->gameObject->ActiveInHierarchy()) return;
    auto place = TouchPlaceOf(piece);
    if (!place) return;
    Press(*place);
    Move({x, 0.5f}, 6);
    Release();
}

// The spawners in this furniture that must never run out. Those that take things back, or that somebody fills, may.
std::vector<KTSpawnerBase*> EndlessSpawners(const GameObject* furniture) {
    std::vector<KTSpawnerBase*> spawners;
    for (auto* spawner : furniture->AllWithin<KTSpawnerBase>(Inactive::Include)) {
        auto* box = As<KTClickSpawner>(spawner);
        bool takesBack = spawner->Get<KTSocket>() || spawner->transform->FindChild("Put back");
        bool isLimited = spawner->runsOut || (box && (box->itemsLeft >= 0 || box->spawnAfterOldDestroyed));
        if (!takesBack && !isLimited) spawners.push_back(spawner);
    }
    return spawners;
}

int TourOfHabits::CountGiven(const std::vector<KTSpawnerBase*>& spawners) {
    int sum = 0;
    for (auto* spawner : spawners) sum += given[spawner];
    return sum;
}

void TourOfHabits::TapButtonsOf(const GameObject* furniture) {
    for (auto* button : furniture->AllWithin<KTClickableObject>()) {
        if (auto place = TouchPlaceOf(button)) {
            Tap(*place);
            Frame::Advance(10);
        }
    }
}

// Takes more things out than the furniture has pieces.
void TourOfHabits::EmptyOut(KTClickableObject* button) {
    const auto* furniture = FurnitureOf(button)->gameObject;
    auto spawners = EndlessSpawners(furniture);
    if (spawners.empty()) return;
    size_t largestStock = 0;
    for (auto* spawner : spawners) largestStock = std::max(largestStock, spawner->prefabsToSpawn.size());
    int enough = int(largestStock) + 2;
    int givenBefore = CountGiven(spawners);
    auto countTaken = [&] { return CountGiven(spawners) - givenBefore; };
    Ref<KTClickableObject> machine = button;
    std::string name = button->gameObject->Path();
    constexpr int kPatience = 8;  // taps in vain: some givers open first, or want to be stroked
    int inVain = 0;
    while (machine && countTaken() < enough && inVain < (countTaken() > 0 ? kPatience : 3)) {
        int takenBefore = countTaken();
        float x = machine->WorldPosition().x + (machine->WorldPosition().x > 0 ? -3.f : 3.f);
        newest = nullptr;
        Show(machine);
        auto place = TouchPlaceOf(machine);
        if (!place && countTaken() == 0) return;
        if (place) {
            Press(*place);
            Frame::Advance(3);
            if (newest && newest->IsMoving()) Move({x, 0.5f}, 6);
            Release();
        }
        Frame::Advance(30);
        TakeAway(newest, x);
        inVain = countTaken() > takenBefore ? 0 : inVain + 1;
        if (inVain == kPatience / 2) TapButtonsOf(furniture);  // perhaps another button must be pressed first
    }
    int taken = countTaken();
    EXPECT_TRUE(!taken || taken >= enough || kOtherGivers.count(name))
        << name << " gives " << taken << " things and then no more; there are " << largestStock;
}

// All buttons of the room, without its arrows to other rooms.
std::vector<Ref<KTClickableObject>> ButtonsOf(const std::string& room) {
    std::vector<Ref<KTClickableObject>> buttons;
    for (auto* button : GameObject::FindAll<KTClickableObject>())
        if (RoomOf(button) == room && !button->Get<KTRoomNavigator>()) buttons.push_back(button);
    return buttons;
}

TEST_P(TourOfHabits, WhatGivesThingsNeverEnds) {
    for (auto& room : RoomsOf(GetParam())) {
        GoTo(room, 0);
        for (auto& button : ButtonsOf(room))
            if (button) EmptyOut(button);
    }
}

// Takes the thing out and carries it back to where it was. If that fails, the finger returns to the point where it took
// the thing.
void TourOfHabits::PutBack(const Ref<KTDraggableObject>& thing) {
    auto socket = thing->CurrentSocketParent();
    std::string name = thing->gameObject->Path();
    std::string home = socket->gameObject->Path();
    auto middle = [&] { return Vector2(thing->Physics()->DraggableCollider()->GetBounds().center); };
    Vector2 seen = middle();
    std::optional<Vector2> taken;
    for (bool byFinger : {false, true}) {
        Show(thing);
        auto place = TouchPlaceOf(thing);
        if (!place) break;
        if (!taken) taken = place;
        Press(*place);
        Move(*place + Vector2(0, 0.3f), 3);
        Frame::Advance(9);
        if (!thing || !thing->IsMoving()) {  // it can't be taken
            Release();
            return;
        }
        Move(*taken + Vector2(seen.x > 0 ? -2 : 2, 1), 8);
        Frame::Advance(5);
        for (int frames : {8, 3, 3})
            if (thing) Move(byFinger ? *taken : Finger() + seen - middle(), frames);
        Frame::Advance(3);
        Release();
        if (!thing) return;
        WaitUntilStill(thing);
        if (!thing || !socket) return;
        auto taker = thing->CurrentSocketParent();  // the other side of the same bed is right, too
        if (taker && FurnitureOf(taker.get()) == FurnitureOf(socket.get())) return;
    }
    bool isTakenAgain = socket->Count() > 0;  // the next thing has already come
    if (!taken || isTakenAgain || name == kFallingBrick) return;
    ADD_FAILURE() << name << " can't be put back into " << home;
    thing->ResetToInitialPosition();
}

TEST_P(TourOfHabits, WhatBeginsInAPlaceCanBePutBack) {
    for (auto& room : RoomsOf(GetParam())) {
        GoTo(room, 0);
        std::vector<Ref<KTDraggableObject>> things;
        for (auto* thing : GameObject::FindAll<KTDraggableObject>()) {
            bool isOnSomebody = thing->Above<ICharacter>() && !thing->Get<ICharacter>();  // hands take many things
            if (thing->Enabled() && thing->HaveASocketParent() && !isOnSomebody && RoomOf(thing) == room)
                things.push_back(thing);
        }
        for (auto& thing : things)
            if (thing && thing->HaveASocketParent()) PutBack(thing);
    }
}

using Places = std::map<KTDraggableObject*, Vector2>;

// The places of all things that lie about loose.
Places LooseThings(const std::string& room) {
    Places places;
    for (auto* thing : GameObject::FindAll<KTDraggableObject>()) {
        auto collider = thing->Physics()->DraggableCollider();
        bool isLocked = !thing->Enabled() || !collider->Enabled() || collider->IsLocked();
        bool isLoose = !thing->HaveASocketParent() && !thing->Get<ICharacter>() && thing->Sprites()->Active();
        if (isLoose && !isLocked && RoomOf(thing) == room) places[thing] = thing->WorldPosition();
    }
    return places;
}

// Taps three times. The things that come out must lie side by side, so that a finger reaches each of them.
void TourOfHabits::GiveThree(const Ref<KTClickableObject>& button) {
    std::string name = button->gameObject->Path();
    std::string room = RoomOf(button);
    Places before = LooseThings(room);
    auto arrived = [&] {
        std::vector<Ref<KTDraggableObject>> things;
        for (auto& [thing, place] : LooseThings(room)) {
            auto earlier = before.find(thing);
            if (earlier == before.end() || Distance(earlier->second, place) > 0.3f) things.push_back(thing);
        }
        return things;
    };
    for (int tap = 0; tap < 3; ++tap) {
        if (!button) return;
        Show(button);
        auto place = TouchPlaceOf(button);
        if (!place) break;
        Tap(*place);
        Frame::Advance(45);
        if (arrived().empty()) Frame::Advance(90);
        if (arrived().empty()) return;
    }
    Frame::Advance(60);
    auto things = arrived();
    for (auto& thing : things) {
        Show(thing);
        Frame::Advance(2);
        bool isGone = !thing || !LooseThings(room).count(thing.get());
        if (isGone || thing->Physics()->Velocity() != Vector2()) continue;  // it still moves, like a balloon
        EXPECT_TRUE(TouchPlaceOf(thing)) << name << " gives " << thing->Describe() << " out of reach, at "
                                         << DescribePlace(thing->WorldPosition());
    }
    for (auto& thing : things) {
        if (!thing) continue;
        if (before.count(thing))
            thing->ResetToInitialPosition();
        else
            thing->DestroyMe();
    }
    Frame::Advance(60);
}

TEST_P(TourOfHabits, WhatIsGivenOutCanBeTaken) {
    for (auto& room : RoomsOf(GetParam())) {
        GoTo(room, 0);
        for (auto& button : ButtonsOf(room))
            if (button) GiveThree(button);
    }
}

INSTANTIATE_TEST_SUITE_P(Places, TourOfHabits, testing::ValuesIn(Content::NamesIn("data/places", ".json")),
                         [](auto& place) { return place.param; });

}  // namespace
