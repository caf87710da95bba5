/*
 * Leads a visitor over the board of the room "Start" and through a door of the "Avenue", and
 * checks which room opens and what the camera then shows. Card searches the board at the moment it
 * is called, so TouchCard must come after the page or group that holds the card has come into
 * view. The waits after a touch let the board or the camera arrive before the next step.
 */
#include "engine/device/device.h"
#include "ui/object_list.h"
#include "visit.h"

namespace {

struct AvenueTest : Visit {
    // The path of a card that is in view.
    static std::string Card(const std::string& name) {
        // A list that isn't showing is passed over, so a card on another page counts as missing.
        // For "garden" the path ends in "RUNTIME LIST/garden/garden".
        for (auto* list : At("Ground/Board")->AllWithin<KTEScrollableObjectList>()) {
            if (list->showing && list->transform->FindChild("RUNTIME LIST/" + name + "/" + name))
                return list->transform->FindChild("RUNTIME LIST/" + name + "/" + name)->gameObject->Path();
        }
        throw std::runtime_error("there is no card " + name);
    }

    static void TouchCard(const std::string& name) {
        Touch(Card(name));
        Wait(1);
    }

    static void TurnPage() {
        Touch("Ground/Board/Next");
        Wait(1.5f);
    }
};

TEST_F(AvenueTest, TwoTapsLeadToEveryRoom) {
    Open("Start", {"Home", "Bathroom", "Garden"});
    EXPECT_THROW(Card("Bathroom"), std::runtime_error);
    EXPECT_TRUE(IsThere("Ground/Board/Next"));
    TouchCard("garden");
    EXPECT_FALSE(IsThere("Ground/Board/Next")) << "there is only one page of rooms";
    TouchCard("Back");
    TurnPage();
    for (int visits = 0; visits < 2; ++visits) {  // the board stays on that page
        TouchCard("wedding");
        TouchCard("Back");
    }
    TurnPage();
    // The point is kept because the first tap may already replace the cards, and Card would throw
    // for one that is gone.
    Vector2 card = Middle(Card("home"));
    for (int taps = 0; taps < 2; ++taps) {
        Touch(card);
        Wait(0.15f);
    }
    Wait(1);
    EXPECT_EQ(Room(), "Start") << "who taps twice hasn't chosen a room";
    TouchCard("Bathroom");
    EXPECT_EQ(Room(), "Bathroom");
    GoTo("Start", 0);
    Wait(1);
    TouchCard("garden");
    TouchCard("Garden");
    EXPECT_EQ(Room(), "Garden");
}

TEST_F(AvenueTest, AnUprightWindowShowsTheWholeBoard) {
    Open("Start");
    Wait(3);  // until the play button is there
    auto wide = Place("Ground/Play");
    auto usual = Device::ScreenSize();
    Device::SetScreenSize({500, 900});
    KTCameraManager::Instance()->GoToRoom("Start", 0.6f);  // as if a finger had slid the room
    Wait(0.1f);
    auto view = KTCameraManager::Instance()->GameCamera()->View();
    const std::string buttons[] = {Card("airport"), "Ground/Play", "Ground/Board/Back", "Ground/Board/Next"};
    for (auto& button : buttons) {
        auto area = At<SpriteRenderer>(button)->GetBounds();
        // The view is an upright rectangle, so a button whose two opposite corners lie in it is in
        // it as a whole.
        EXPECT_TRUE(view.Contains(area.Min()) && view.Contains(area.Max())) << button;
    }
    Device::SetScreenSize(usual);
    Wait(0.1f);
    EXPECT_LT(Distance(Place("Ground/Play"), wide), 0.01f);
}

TEST_F(AvenueTest, TheCardOfTheTankLeadsBesideItsWayOut) {  // because no other button is there
    Open("Start", {"Daycare", "HamsterTank"});
    TurnPage();
    TouchCard("daycare");
    TouchCard("HamsterTank");
    ASSERT_EQ(Room(), "HamsterTank");
    auto wayOut = At("HamsterTank/Out of the tank")->transform->Position();
    EXPECT_GT(KTCameraManager::Instance()->GameCamera()->WorldToScreen(wayOut).x, 0);
}

TEST_F(AvenueTest, WhoComesOutOfAPlaceStandsBeforeItsDoor) {
    Open("Avenue", {"Garden", "Home"});
    Touch("garden/Door");
    Wait(1);
    EXPECT_EQ(Room(), "Garden");
    KTCameraManager::Instance()->GoToRoom("Avenue");
    Wait(1);
    EXPECT_NEAR(KTCameraManager::Instance()->GameCamera()->transform->Position().x, Place("garden").x, 1);
    // What has the lower order is drawn first, so the sweeper is seen in front of the door.
    EXPECT_LT(At<SortingGroup>("garden/Door")->SortingOrder(),
              At<SortingGroup>("Things/Floor/Street sweeper")->SortingOrder());
}

}  // namespace
