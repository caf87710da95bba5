// Is anybody or anything lost while a child plays? Two fingers play at random in all rooms of a place, and then every
// person and thing must be found again.

#include "belongings.h"
#include "engine/scene/content.h"
#include "player.h"
#include "shell/parental_gate.h"
#include "ui/gift_system.h"

namespace {

struct TourOfLoss : Search, testing::WithParamInterface<std::string> {
    void SetUp() override { OpenRooms(RoomsOf(GetParam())); }
};

// Plays at random, with a restart after every ten rooms and at the end. TOWN_MINUTES plays longer.
TEST_P(TourOfLoss, NobodyAndNothingIsLost) {
    constexpr int kStay = 10 * 30, kVisits = 10;  // frames in a room; rooms between two restarts
    auto rooms = RoomsOf(GetParam());
    int visits = std::max(NumberFromEnvironment("TOWN_MINUTES", 0) * 60 * 30 / kStay, int(rooms.size()));
    Player player(100);
    auto story = [&] { return player.Story(); };
    Belongings belongings;
    for (int visit = 0; visit < visits; ++visit) {
        GoTo(rooms[size_t(visit) % rooms.size()], 0);
        for (int frame = 0; frame < kStay; ++frame) {
            player.Play();
            if (frame % 10 == 0) belongings.NoteLost(story);
        }
        CheckLog(player.Story());
        if (visit % kVisits < kVisits - 1 && visit + 1 < visits) continue;
        player.LetGo();
        if (auto question = GameObject::FindAny<UIScreenParentalControl>()) question->Close();
        if (auto& gifts = KTGiftSystem::Instance()) gifts->HideGiftScreen();
        constexpr int kRest = 40, kOfSpells = 160;  // seconds; who drank a potion is a duck for two minutes
        for (int second = 0; second < kRest || (second < kOfSpells && belongings.IsAnyAway()); ++second) {
            Frame::Advance(30);
            belongings.NoteLost(story);
        }
        Check(player.Story());
        belongings.Check("after a rest");
        for (auto& thing : belongings.Loose()) {
            if (auto fault = thing ? FaultOf(thing) : ""; !fault.empty())
                ADD_FAILURE() << thing->Describe() << " " << fault << ", after " << player.Story();
        }
        CloseApp();
        OpenRooms(rooms);
        belongings.FindAgain();
        belongings.Check("after a restart");
    }
}

INSTANTIATE_TEST_SUITE_P(Places, TourOfLoss, testing::ValuesIn(Content::NamesIn("data/places", ".json")),
                         [](auto& place) { return place.param; });

}  // namespace
