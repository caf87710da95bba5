#include "../visit.h"
#include "core/game/room_navigator.h"
#include "core/persistence/save_manager.h"
#include "map/map_room.h"
#include "tour.h"

namespace {

// Takes every arrow of the rooms to which arrows have led so far, and leaves a picture of every room in the build folder.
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

    for (size_t most = 10 * taken.size(); most && !isDone(); --most) {
        std::string room = Room();
        if (unseen.erase(room)) TakePicture(room, kPhone), TakePicture(room + " on a tablet", kTablet);
        if (room == GPSMap::kRoom) {
            Tap(GPSMap::instance->exitButton->WorldPosition());
            EXPECT_NE(Room(), room);
            continue;
        }
        lookForArrows();  // some come out only when somebody is there
        KTRoomNavigator* next = nullptr;
        for (auto& [arrow, times] : taken)
            if (IsHere(arrow) && (!next || times < taken[next])) next = arrow;
        ASSERT_TRUE(next) << "no arrow leads out of " << room;
        if (taken[next])
            for (auto& [arrow, times] : taken)
                if (auto there = RoomOf(arrow); !times && !there.empty() && !unseen.count(there)) next = arrow;
        ++taken[next];

        Show(next);
        room = Room();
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
    EXPECT_EQ(unseen, std::set<std::string>()) << "no arrows lead there";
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
