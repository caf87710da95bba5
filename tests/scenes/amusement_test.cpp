#include "../visit.h"
#include "behaviours/containers/data_holder.h"
#include "engine/draw/text_mesh.h"

namespace {

struct AmusementTest : Visit {
    static int Written(const std::string& path) {
        auto text = At<TextMesh>(path)->Text();
        return text.empty() ? 0 : std::stoi(text);
    }
    static int TicketsIn(const std::string& place) { return At<KTSocket>(place)->Count(); }

    // Six moles and more, as a quick child would.
    static void HitMoles(float seconds) {
        for (float time = 0; time < seconds; time += 0.2f) {
            for (int hole = 1; hole <= 6; ++hole) {
                auto path = "Things/Moles/Hole " + std::to_string(hole);
                if (At<Transform>(path + "/Mole")->LocalPosition().y > -0.2f) Touch(Place(path) + Vector2(0, 0.6f), 0.04f);
            }
            Wait(0.2f);
        }
    }
};

TEST_F(AmusementTest, MolesWinTicketsThatBuyAToy) {
    const std::string moles = "Things/Moles/", machine = "Prize hall/Things/Prize machine/";
    Open("Games street", {"Prize hall"});
    Wait(2);
    Touch(moles + "Panel/Tickets");
    Wait(0.5f);
    EXPECT_EQ(TicketsIn(moles + "Panel/Mouth"), 0) << "nothing was won yet";
    Touch(moles + "Panel/Play");
    HitMoles(12);
    EXPECT_GE(Written(moles + "Board/Points"), 5);
    OpenAgain();
    int best = Written(moles + "Board/Best");
    EXPECT_GE(best, 5) << "a game that was cut off by the end of the day counts";
    Wait(2);
    Touch(moles + "Panel/Tickets");
    Wait(1);
    ASSERT_EQ(TicketsIn(moles + "Panel/Mouth"), 1);
    Put(moles + "Panel/Mouth/Ticket", Vector2(3.8f, 0.6f));
    EXPECT_EQ(TicketsIn(moles + "Panel/Mouth"), 0);
}

TEST_F(AmusementTest, HoopsCountOnlyDuringAGame) {
    Open("Games street");
    const std::string hoops = "Things/Hoops/";
    auto flick = [&](const std::string& ball) {
        Press(Middle(hoops + "Rack/" + ball));
        Move(Middle(hoops + "Rack/" + ball) + Vector2(0, 0.9f), 4);
        Release();
        Wait(2);
    };
    flick("Blue ball");
    EXPECT_EQ(Written(hoops + "Board/Points"), 0);
    Touch(hoops + "Panel/Play");
    for (auto* ball : {"Blue ball", "Yellow ball", "Pink ball", "Orange ball", "Blue ball", "Yellow ball"}) flick(ball);
    int points = Written(hoops + "Board/Points");
    EXPECT_GT(points, 2);
    Wait(30);
    EXPECT_EQ(Written(hoops + "Board/Best"), points);
    EXPECT_EQ(Written(hoops + "Board/Time"), 0) << "it is over";
    EXPECT_TRUE(IsThere(hoops + "Panel/Over/1"));
    EXPECT_FALSE(IsThere(hoops + "Panel/Ready"));
}

}  // namespace
