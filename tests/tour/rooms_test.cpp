#include "core/game/room_navigator.h"
#include "core/persistence/save_manager.h"
#include "tour.h"

namespace {

// Takes the arrow that was taken least, over and over: so it comes through all of them, and leaves a picture of every
// room in the build folder.
TEST_F(Tour, ArrowsLeadToEveryRoom) {
    std::set<std::string> unseen;
    for (auto& room : KTGeneralGameManager::Instance()->rooms) unseen.insert(room.RoomName);
    std::map<KTRoomNavigator*, int> taken;
    for (auto* arrow : GameObject::FindAll<KTRoomNavigator>()) taken[arrow] = 0;
    auto isNew = [](auto& arrow) { return arrow.second == 0; };

    for (size_t most = 10 * taken.size(); most && std::any_of(taken.begin(), taken.end(), isNew); --most) {
        std::string room = Room();
        if (unseen.erase(room)) TakePicture(room, kPhone), TakePicture(room + " on a tablet", kTablet);
        KTRoomNavigator* next = nullptr;
        for (auto& [arrow, times] : taken)
            if (arrow->Above<KTRoom>()->IsInThisRoom() && (!next || times < taken[next])) next = arrow;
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
    EXPECT_EQ(unseen, std::set<std::string>()) << "no arrows lead there";
}

}  // namespace
