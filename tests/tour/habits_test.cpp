#include "../visit.h"
#include "core/game/room_navigator.h"
#include "core/objects/character.h"
#include "core/objects/clickable.h"
#include "core/objects/spawners.h"
#include "engine/scene/content.h"
#include "player.h"

namespace {

// What every child does in every room: take all there is, and put things back.
class TourOfHabits : public Visit, public testing::WithParamInterface<std::string> {
  protected:
    TourOfHabits() { isSecondDay = false; }
    void SetUp() override;

    void EmptyOut(KTClickableObject* button);
    void PutBack(const Ref<KTDraggableObject>& thing);

  private:
    void TakeAway(const Ref<KTDraggableObject>& piece, float x);
    std::map<KTSpawnerBase*, int> given;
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
    auto place = Reach(piece);
    if (!place) return;
    Press(*place);
    Move({x, 0.5f}, 6);
    Release();
}

// Taps and takes what comes, more often than there are pieces.
void TourOfHabits::EmptyOut(KTClickableObject* button) {
    auto spawners = FurnitureOf(button)->gameObject->AllBelow<KTSpawnerBase>(Inactive::Include);
    if (spawners.empty()) return;
    size_t most = 0;
    for (auto* spawner : spawners) most = std::max(most, spawner->prefabsToSpawn.size());
    const std::string name = button->gameObject->Path();
    Ref<KTClickableObject> machine = button;
    auto all = [&] {
        int sum = 0;
        for (auto* spawner : spawners) sum += given[spawner];
        return sum;
    };
    const int first = all();
    int got = 0, tapsInVain = 0;
    while (machine && got <= int(most) + 2 && tapsInVain < (got ? 10 : 3)) {
        Show(machine);
        auto place = Reach(machine);
        const int before = all();
        const float x = machine->WorldPosition().x + (machine->WorldPosition().x > 0 ? -3.f : 3.f);
        newest = nullptr;
        if (place) {
            Press(*place);
            Frame::Advance(3);
            if (newest && newest->IsMoving()) Move({x, 0.5f}, 6);
            Release();
        }
        Frame::Advance(30);
        if (newest && newest->HaveASocketParent()) TakeAway(newest, x);
        all() > before ? (tapsInVain = 0, got = all() - first) : ++tapsInVain;
        if (!got && !place) break;
    }
    EXPECT_TRUE(!got || got > int(most)) << name << " gives only " << got << " things, and has " << most;
}

TEST_P(TourOfHabits, WhatGivesThingsNeverEnds) {
    for (auto& room : RoomsOf(GetParam())) {
        GoTo(room, 0);
        std::vector<Ref<KTClickableObject>> buttons;
        for (auto* button : GameObject::FindAll<KTClickableObject>())
            if (RoomOf(button) == room && !button->Get<KTRoomNavigator>()) buttons.push_back(button);
        for (auto& button : buttons)
            if (button) EmptyOut(button);
    }
}

void TourOfHabits::PutBack(const Ref<KTDraggableObject>& thing) {
    auto socket = thing->CurrentSocketParent();
    const std::string name = thing->gameObject->Path(), home = socket->gameObject->Path();
    Show(thing);
    auto place = Reach(thing);
    if (!place) return;
    const Vector2 middle = Tour::Middle(thing);
    Press(*place);
    Move(*place + Vector2(0, 0.3f), 3);
    Frame::Advance(9);
    if (!thing || !thing->IsMoving()) return Release();
    Move(*place + Vector2(middle.x > 0 ? -2 : 2, 1), 8);
    Frame::Advance(5);
    for (int frames : {8, 4, 3})
        if (thing) Move(Finger() + middle - Tour::Middle(thing), frames);
    Frame::Advance(3);
    Release();
    if (!thing) return;
    Settle(thing);
    EXPECT_TRUE(thing && socket && socket->Contains(thing))
        << name << " can't be put back into " << home << ", but is "
        << (thing && thing->CurrentSocketParent() ? "in " + thing->CurrentSocketParent()->gameObject->Path() : "loose");
    if (thing && !thing->HaveASocketParent()) thing->ResetToInitialPosition();
}

TEST_P(TourOfHabits, WhatBeginsInAPlaceCanBePutBack) {
    for (auto& room : RoomsOf(GetParam())) {
        GoTo(room, 0);
        std::vector<Ref<KTDraggableObject>> things;
        for (auto* thing : GameObject::FindAll<KTDraggableObject>()) {
            bool isWorn = thing->Get<IWearable>() && thing->Above<ICharacter>();  // leaves a body only when it gets another
            if (thing->Enabled() && thing->HaveASocketParent() && !isWorn && RoomOf(thing) == room) things.push_back(thing);
        }
        for (auto& thing : things)
            if (thing && thing->HaveASocketParent()) PutBack(thing);
    }
}

INSTANTIATE_TEST_SUITE_P(Places, TourOfHabits, testing::ValuesIn(Content::List("data/places", ".json")),
                         [](auto& place) { return place.param; });

}  // namespace
