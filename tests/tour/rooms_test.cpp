#include "../visit.h"
#include "core/game/room_navigator.h"
#include "core/persistence/save_manager.h"
#include "map/map_room.h"
#include "tour.h"

namespace {

// Always goes to the nearest arrow that it hasn't taken: so it comes through all of them, and leaves a picture of every
// room in the build folder.
TEST_F(Tour, ArrowsLeadToEveryRoom) {
    std::set<std::string> unseen;
    for (auto& room : KTGeneralGameManager::Instance()->rooms) unseen.insert(room.RoomName);
    std::map<KTRoomNavigator*, int> taken;
    auto lookForArrows = [&] {
        for (auto* arrow : GameObject::FindAll<KTRoomNavigator>())
            if (arrow->WorldPosition().y < 100) taken.try_emplace(arrow, 0);  // no list has put it away
    };
    lookForArrows();
    auto isNew = [](auto& arrow) { return arrow.second == 0; };
    auto isDone = [&] { return !unseen.count(Room()) && std::none_of(taken.begin(), taken.end(), isNew); };

    // The arrow of this room with which the shortest way to one begins that wasn't taken yet; null without any.
    auto towardsNew = [&]() -> KTRoomNavigator* {
        std::vector<std::pair<std::string, KTRoomNavigator*>> rooms{{Room(), nullptr}};
        std::set<std::string> known{Room()};
        for (size_t i = 0; i < rooms.size(); ++i)
            for (auto& [arrow, times] : taken) {
                auto room = arrow->Above<KTRoom>();
                if (room ? room->Name() != rooms[i].first : i > 0) continue;
                auto* first = rooms[i].second ? rooms[i].second : arrow;
                if (times == 0) return first;
                auto& target = arrow->goToRoom.RoomName;
                if (known.insert(target).second) rooms.emplace_back(target, first);
            }
        return nullptr;
    };
    for (size_t most = 10 * taken.size(); most && !isDone(); --most) {
        std::string room = Room();
        if (unseen.erase(room)) TakePicture(room, kPhone), TakePicture(room + " on a tablet", kTablet);
        if (room == GPSMap::kRoom) {
            Tap(GPSMap::instance->exitButton->WorldPosition());
            EXPECT_NE(Room(), room);
            continue;
        }
        lookForArrows();  // some come out only when somebody is there
        KTRoomNavigator* next = towardsNew();
        for (auto& [arrow, times] : taken)
            if (!next && IsHere(arrow)) next = arrow;
        ASSERT_TRUE(next) << "no arrow leads out of " << room;
        ++taken[next];

        Show(next);
        auto place = Reach(next);
        for (int i = 0; i < 60 && !place; ++i) Frame::Advance(), place = Reach(next);  // it rests after a use
        ASSERT_TRUE(place) << next->Describe() << " is covered";
        auto last = KTSaveManager::Instance()->roomInformations.lastRoom;
        auto& expected = next->navigateToLastRoom && !last.empty() ? last : next->goToRoom.RoomName;
        Tap(*place);
        for (int i = 0; i < 60 && Room() == room; ++i) Frame::Advance();
        EXPECT_EQ(Room(), expected) << "by " << next->Describe();
        Check("going to " + Room());
    }
    // The ways to others come out only by play: a manhole is opened, an aircraft takes off.
    for (auto& room : unseen) {
        auto arrows = GameObject::FindAll<KTRoomNavigator>(Inactive::Include);
        EXPECT_TRUE(std::any_of(arrows.begin(), arrows.end(), [&](auto* arrow) { return arrow->goToRoom.RoomName == room; }))
            << "no arrow leads to " << room;
        GoTo(room, 0);
        TakePicture(room, kPhone), TakePicture(room + " on a tablet", kTablet);
    }
}

// Where a child goes through, nothing may stand from the start.
TEST_F(Tour, NothingStandsBeforeADoor) {
    constexpr float kMost = 0.2f;  // of the door; pictures have empty corners
    constexpr float kBackdrop = 6;
    auto overlap = [](const Bounds& a, const Bounds& b) {
        float width = std::min(a.Max().x, b.Max().x) - std::max(a.Min().x, b.Min().x);
        float height = std::min(a.Max().y, b.Max().y) - std::max(a.Min().y, b.Min().y);
        return std::max(0.f, width) * std::max(0.f, height);
    };
    for (auto* arrow : GameObject::FindAll<KTRoomNavigator>()) {
        auto room = arrow->Above<KTRoom>();
        auto door = arrow->Get<SpriteRenderer>();
        if (!room || !door || !door->GetSprite()) continue;
        auto bounds = door->GetBounds();
        auto* things = room->transform->FindChild("Things");
        for (auto* picture : things->gameObject->AllBelow<SpriteRenderer>()) {
            if (picture->transform->IsBelow(arrow->transform) || !picture->GetSprite()) continue;
            if (picture->GetBounds().Size().x > kBackdrop) continue;  // a sea, the light of a lamp
            float covered = overlap(bounds, picture->GetBounds()) / (bounds.Size().x * bounds.Size().y);
            EXPECT_LT(covered, kMost) << room->Name() << ": " << picture->gameObject->Path() << " before " << arrow->gameObject->name;
        }
    }
}

// What was saved knows its place in the world.
struct TourOfPlaces : Visit {};

TEST_F(TourOfPlaces, StayWhereTheyStoodWhenOthersAreBuilt) {
    Open("Kitchen", {"Street"});
    Vector2 kitchen = Place("Things"), street = Place("Street");
    EXPECT_NE(kitchen, street);
    Frame::Reset();
    Open("Kitchen", {"Bedroom", "Street"});
    EXPECT_EQ(Place("Things"), kitchen);
    EXPECT_EQ(Place("Street"), street);
    EXPECT_GT(Place("Bedroom").x, street.x);
}

}  // namespace
