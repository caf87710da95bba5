/*
 * Tries the strip of waiting people below the room, and a popup with a list of buttons, in a small
 * town built for the test. Make puts guests into a group of the strip, SetActiveMenuGroup chooses
 * the group, and ShowMenu lowers the camera until the strip is in view. The tests then follow
 * people in and out, and check where they stand and whether their physics runs. Most checks come
 * some frames after a step, because the strip moves and settles over time.
 */
#include "core/game/game_town.h"
#include "core/objects/character.h"
#include "core/objects/draggable.h"
#include "core/town.h"
#include "ui/bottom_menu.h"
#include "ui/button_list_popup.h"

namespace {

// A person who may wait in the strip.
class Guest : public KTBehaviour, public ICharacter, public IMenuLayoutElement {
    COMPONENT(Guest, KTBehaviour)
    std::string group = "Guests";
    Vector2 GetOffsetInMenu() override { return {0, 1}; }
    std::string GetGroupString() const override { return group; }
};
DESCRIBE(Guest);

// The strip is 3 units high, and the view 9.
struct MenuTest : GameTown {
    void SetUp() override {
        LoadTown();
        Cameras().GoToRoom("Kitchen", 0);
        Frame::Advance(2);
        // The menu sleeps until it has its wall, so that it doesn't wake without one. One pixel at
        // a third of a pixel per unit is 3 units wide and high, which matches the strip.
        auto* host = GameObject::CreateAsleep("Menu");
        menu = host->Add<BottomMenu>();
        menu->wall = Sprite::Create(Texture2D::FromPixels(1, 1, std::vector<uint8_t>(4, 255)), {0, 0, 1, 1},
                                    {0.5f, 0.5f}, 1 / 3.f);
        host->WakeUp();
        Frame::Advance();
    }

    // Puts a new person into the strip without a finger. The group is given twice, to the person
    // and to the menu, and both must agree.
    GameObject* Make(const char* name, const char* group = "Guests") {
        auto* thing = Town::Thing(name, {48, 2});
        thing->gameObject->Add<Guest>()->group = group;
        menu->AddObjectToMenu(group, thing->gameObject, false, false);
        return thing->gameObject;
    }

    static float CameraY() { return Cameras().CameraTransform()->Position().y; }
    // Names in the order of the layout, from left to right. Names of one letter keep the result
    // readable.
    std::string Row() {
        std::string row;
        for (auto& entry : menu->Layout().Entrys) row += entry.gameObject->name;
        return row;
    }

    Ref<BottomMenu> menu;
};

TEST_F(MenuTest, ShowsOneGroupAndSwapsToAnother) {
    for (auto* name : {"a", "b", "c"}) Make(name);
    auto* other = Make("d", "Others");
    menu->SetActiveMenuGroup("Guests");
    menu->ShowMenu();
    Frame::Advance(20);
    EXPECT_TRUE(menu->IsVisible());
    // The middle of a view 9 units high is at 4.5. The open strip takes the camera 3 down to 1.5,
    // so the view then begins at -3 and the strip fills the heights from there to 0.
    EXPECT_FLOAT_EQ(CameraY(), 4.5f - 3);
    EXPECT_EQ(Row(), "cba") << "the last one stands at the left end";
    // With 2 units between neighbours, a centred row of three stands at -2, 0 and 2.
    EXPECT_EQ(menu->GetLocalOffset(menu->menuObjects["Guests"][0]), 2);
    EXPECT_TRUE(menu->IsPutAway(other));

    menu->SwapGroups("Others");
    Frame::Advance(40);
    EXPECT_TRUE(menu->IsVisible());
    EXPECT_EQ(Row(), "d");
    EXPECT_NEAR(other->transform->Position().x, CameraX(), 0.31f);

    Cameras().GoToRoom("Start");
    Frame::Advance(2);
    EXPECT_FALSE(menu->IsVisible());
    EXPECT_FLOAT_EQ(CameraY(), 4.5f);
    menu->ShowMenu();
    EXPECT_FALSE(menu->IsVisible()) << "the start room has none";
}

TEST_F(MenuTest, TheLastOfManyCanBeReached) {
    for (int guest = 0; guest < 100; ++guest) Make("guest");
    menu->SetActiveMenuGroup("Guests");
    menu->ShowMenu();
    Frame::Advance(20);
    auto& view = KTCameraBounds::Instance()->Rect();
    for (int swipe = 0; swipe < 30; ++swipe) {
        // Both ends of the swipe are 1 unit inside the view and at a height within the strip, so
        // the finger moves the row and doesn't touch the room.
        Vector2 right = Pixel({view.xMax() - 1, -2.5f});
        Vector2 left = Pixel({view.xMin() + 1, -2.5f});
        Press(right);
        Move(right, left, 5);
        Release();
    }
    // Gives the row time to come to rest after the last swipe.
    Frame::Advance(60);
    EXPECT_LT(menu->Layout().Entrys.back().gameObject->transform->Position().x, view.xMax());
}

TEST_F(MenuTest, ClosesForWhoeverTurnsToTheRoom) {
    Make("a");
    auto* thing = Town::Thing("toy", {46, 2});
    menu->SetActiveMenuGroup("Guests");
    auto open = [&] {
        menu->ShowMenu();
        Frame::Advance(20);
        return menu->IsVisible();
    };
    // An assertion, because a strip that didn't open would pass the check for closing.
    ASSERT_TRUE(open());
    Press(Pixel(thing->WorldPosition()));
    Frame::Advance(3);
    EXPECT_FALSE(menu->IsVisible()) << "a toy can't go into the strip";
    Release();
    Frame::Advance(20);
    ASSERT_TRUE(open());
    Press(Pixel({50, 4}));
    EXPECT_FALSE(menu->IsVisible()) << "a tap into the room";
    Release();
}

TEST_F(MenuTest, AFingerBetweenTwoTakesTheNearerOneOut) {
    for (auto* name : {"a", "b"}) Make(name);
    menu->SetActiveMenuGroup("Guests");
    menu->ShowMenu();
    Frame::Advance(20);
    auto* nearer = menu->menuObjects["Guests"][0]->transform;
    // The finger is 0.9 from this person and 1.1 from the other, so it is just nearer to this one.
    Vector2 beside = nearer->Position() + Vector3(-0.9f, 0.2f);  // people stand 2 units apart
    Press(Pixel(beside));
    Move(Pixel(beside), Pixel({48, 3}), 8);
    EXPECT_GT(nearer->Position().y, 1);
    EXPECT_TRUE(menu->IsVisible());
    Release();
}

TEST_F(MenuTest, WhoComesWhileItIsClosedStandsAtOnce) {
    menu->SetActiveMenuGroup("Guests");
    for (int guest = 0; guest < 100; ++guest) Make("guest");  // as after a pause
    // Two frames are too few for a walk along a row of 100, so they must have been put straight
    // into their places.
    Frame::Advance(2);
    for (auto& entry : menu->Layout().Entrys) {
        EXPECT_NEAR(entry.gameObject->transform->LocalPosition().x, entry.localOffset, 0.31f);
        EXPECT_FALSE(entry.gameObject->Get<KTPhysics>()->Simulated()) << "they would touch each other";
    }
}

TEST_F(MenuTest, WhatLeavesItCanFallAgain) {
    auto* guest = Make("a");
    auto* toy = Town::Thing("toy", {48, 2}, {}, {0.5f, 0.5f}, guest->transform);
    Frame::Advance();
    menu->SetActiveMenuGroup("Guests");
    menu->ShowMenu();
    Frame::Advance(5);
    EXPECT_FALSE(toy->Physics()->Simulated());
    // The empty group finds the guest though he waits in another one. The result tells whether he
    // was there, which is why the second call returns false.
    EXPECT_TRUE(menu->RemoveIfInMenu("", guest));
    EXPECT_TRUE(toy->Physics()->Simulated());
    EXPECT_FALSE(menu->RemoveIfInMenu("", guest));
}

// Hidden people must not touch each other, though they wait close together.
TEST_F(MenuTest, WhoIsHiddenTouchesNothing) {
    // Made by hand instead of with Make, because the toy must hang on the guest before he enters
    // the strip.
    auto* guest = Town::Thing("a", {48, 2})->gameObject;
    guest->Add<Guest>();
    auto* toy = Town::Thing("toy", {48, 2}, {}, {0.5f, 0.5f}, guest->transform);
    menu->AddObjectToMenu("Guests", guest, false, false);  // in the same frame in which the guest is made
    Frame::Advance(5);
    EXPECT_FALSE(guest->Get<KTPhysics>()->Simulated());
    EXPECT_FALSE(toy->Physics()->Simulated());
    // Choosing a group isn't enough to switch physics on; the strip must be open as well.
    menu->SetActiveMenuGroup("Guests");
    EXPECT_FALSE(guest->Get<KTPhysics>()->Simulated()) << "the strip is closed";
    menu->ShowMenu();
    Frame::Advance();
    EXPECT_TRUE(guest->Get<KTPhysics>()->Simulated());
    menu->HideMenu();
    Frame::Advance(20);
    EXPECT_FALSE(guest->Get<KTPhysics>()->Simulated()) << "it is closed again";
    menu->RemoveIfInMenu("Guests", guest);
    EXPECT_TRUE(guest->Get<KTPhysics>()->Simulated());
    EXPECT_TRUE(toy->Physics()->Simulated());
}

TEST_F(MenuTest, OnlyWhoWasMadeWhilePlayingGoesIntoTheBin) {
    Ref<GameObject> neighbour = Make("a");
    Ref<GameObject> made = Make("b");
    // Only the neighbour gets an origin in a scene, and this is what tells him from somebody made
    // during play.
    neighbour->sceneOrigin = Origin{-1, 1};
    menu->SetActiveMenuGroup(BottomMenu::kDelete);
    menu->ShowMenu();
    Frame::Advance(20);
    // References, because the bin destroys one of the two, and a reference to a destroyed object
    // becomes false.
    for (auto& guest : {made, neighbour}) {
        menu->RemoveIfInMenu("", guest);
        menu->AddObjectToMenu("", guest, true, false);
    }
    Frame::Advance(40);
    EXPECT_FALSE(made);
    ASSERT_TRUE(neighbour);
    EXPECT_TRUE(menu->IsVisible());
    EXPECT_EQ(Row(), "a") << "back in the strip";
}

TEST_F(MenuTest, WhoComesBackFromTheBinIsInSight) {
    // With 41 people 2 units apart, the row is far wider than the view, so the strip has to scroll
    // to the one who comes back.
    for (int guest = 0; guest < 40; ++guest) Make("guest");
    auto* neighbour = Make("a");
    neighbour->sceneOrigin = Origin{-1, 1};
    menu->SetActiveMenuGroup(BottomMenu::kDelete);
    menu->ShowMenu();
    Frame::Advance(20);
    menu->RemoveIfInMenu("", neighbour);
    menu->AddObjectToMenu("", neighbour, true, false);
    Frame::Advance(40);
    // He must stand at least 1 unit inside the edge of the view.
    EXPECT_NEAR(neighbour->transform->Position().x, CameraX(), KTCameraBounds::Instance()->Rect().width / 2 - 1);
}

TEST_F(MenuTest, WhoIsGoneKeepsNobodyFromLeaving) {
    std::vector<std::pair<GameObject*, KTDraggableObject*>> guests;
    for (auto* name : {"a", "b", "c"}) {
        auto* guest = Make(name);
        guests.emplace_back(guest, Town::Thing("toy", {48, 2}, {}, {0.5f, 0.5f}, guest->transform));
    }
    Frame::Advance();
    menu->SetActiveMenuGroup("Guests");
    menu->ShowMenu();
    Frame::Advance(5);
    // Sorted by address, so that the destroyed guest lies between the other two in memory. A
    // search ordered by address would then have to cope with him on the way to them.
    std::sort(guests.begin(), guests.end());
    DestroyNow(guests[1].first);
    for (size_t i : {0, 2}) {
        EXPECT_FALSE(guests[i].second->Physics()->Simulated());
        menu->RemoveIfInMenu("", guests[i].first);
        EXPECT_TRUE(guests[i].second->Physics()->Simulated()) << i;
    }
}

TEST_F(MenuTest, ButtonsPopUpAndGoAfterHalfAMinuteWithoutAPress) {
    auto* host = GameObject::CreateAsleep("Popup");
    auto* popup = host->Add<KTButtonListPopup>();
    for (int i = 0; i < 3; ++i)
        popup->elements.push_back(GameObject::Create("Button", host->transform)->Add<LayoutElement>());
    host->WakeUp();
    Frame::Advance();
    popup->Clicked();
    Frame::Advance(60);
    EXPECT_TRUE(popup->IsVisible());
    EXPECT_FALSE(popup->Animating());
    for (auto& element : popup->elements) EXPECT_NEAR(element->PreferredHeight(), 100, 1);
    // At 30 frames a second, the press comes after 25 more seconds and starts the half minute
    // anew. The popup is still there 20 seconds later, though 45 have passed, and is gone after
    // another 12, which makes 32 since the press.
    Frame::Advance(25 * 30);
    popup->ChildPressed();
    Frame::Advance(20 * 30);
    EXPECT_TRUE(popup->IsVisible());
    Frame::Advance(12 * 30);
    EXPECT_FALSE(popup->IsVisible());
    EXPECT_EQ(popup->elements[1]->PreferredHeight(), 0);
}

}  // namespace
