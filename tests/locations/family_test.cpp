#include <gtest/gtest.h>

#include <set>

#include "behaviours/characters/character.h"
#include "core/game/camera_manager.h"
#include "core/game/game_manager.h"
#include "core/objects/draggable.h"
#include "core/persistence/identifier.h"
#include "engine/device/device.h"
#include "engine/device/touch.h"

namespace {

// The town as it is shipped, touched where its things stand.
struct FamilyTest : testing::Test {
    void Begin() {
        Preferences::Set("DisableSave", 1);
        Camera::SetScreenSize({1600, 900});
        Scene::Load("Town");
        Frame::Advance(5);
    }
    static void GoTo(const char* room, float place = 0.5f) {
        KTCameraManager::Instance()->GoToRoom(room, place);
        Frame::Advance(2);
    }
    static KTDraggableObject* Thing(const std::string& path) {
        return GameObject::Find(path)->Get<KTDraggableObject>().get();
    }
    static Vector2 Pixel(Vector2 world) { return KTCameraManager::Instance()->GameCamera()->WorldToScreen(world); }
    // Takes it a little above its feet and lets go of it there.
    static void Carry(KTDraggableObject* thing, Vector2 to) {
        Vector2 from = thing->WorldPosition(), grip{0, 0.3f};
        Input::Press(0, Pixel(from + grip));
        Frame::Advance(10);
        for (int i = 1; i <= 10; ++i) Input::Move(0, Pixel(Lerp(from, to, i / 10.f) + grip)), Frame::Advance();
        Frame::Advance(5);
        Input::Release(0);
        Frame::Advance(20);
    }
    static void Tap(GameObject* object) {
        Input::Press(0, Pixel(object->Get<Collider2D>()->GetBounds().center));
        Frame::Advance(2);
        Input::Release(0);
        Frame::Advance(3);
    }
};

TEST_F(FamilyTest, TheTownLoadsWithoutAFaultAndNumbersItsThingsAlikeEveryTime) {
    LogCapture log;
    std::map<std::string, int> first;
    for (int round = 0; round < 2; ++round) {
        Begin();
        std::map<std::string, int> numbers;
        std::set<int> different;
        for (auto* identifier : GameObject::FindAll<KTIdentifier>(Inactive::Include)) {
            numbers[identifier->gameObject->Path()] = identifier->ID;
            EXPECT_TRUE(identifier->ID && different.insert(identifier->ID).second) << identifier->Describe();
        }
        EXPECT_GT(numbers.size(), 50u);
        if (round == 0) first = numbers;
        EXPECT_EQ(numbers, first);
    }
    EXPECT_EQ(log.Count(LogLevel::Error), 0) << log.All();
}

TEST_F(FamilyTest, TheyLaughSitAndSleep) {
    Begin();
    GoTo("Home", 0);
    auto* grandmother = Thing("Home/Things/Floor/Grandmother");
    auto person = grandmother->Get<KTECharacterController>();
    Input::Press(0, Pixel(grandmother->WorldPosition() + Vector2(0, 1)));
    Frame::Advance(10);
    EXPECT_TRUE(person->visualData.IsLaughing());
    Input::Release(0);
    Frame::Advance(10);
    EXPECT_FALSE(person->visualData.IsLaughing());
    Carry(grandmother, GameObject::Find("Home/Things/Sofa/Seat")->transform->Position() + Vector3(0, -0.5f));
    EXPECT_EQ(person->charState(), CharState::Sitting);

    GoTo("Bedroom", 0);
    auto* baby = Thing("Bedroom/Things/Floor/Baby");
    Carry(baby, GameObject::Find("Bedroom/Things/Bed/Mattress")->transform->Position() + Vector3(1, -0.5f));
    EXPECT_EQ(baby->Get<KTECharacterController>()->charState(), CharState::Sleeping);
}

TEST_F(FamilyTest, WhatTheBinTakesGrowsBackWhereItBelongs) {
    Begin();
    GoTo("Kitchen", 0);
    auto* banana = Thing("Kitchen/Things/Floor/banana");
    Vector2 home = banana->WorldPosition();
    Carry(banana, GameObject::Find("Kitchen/Things/Bin/Opening")->transform->Position());
    EXPECT_FALSE(banana->IsVisibleByCamera());
    Frame::Advance(32 * 30);
    EXPECT_TRUE(banana->IsVisibleByCamera());
    EXPECT_LT(Distance(banana->WorldPosition(), home), 0.01f);
}

TEST_F(FamilyTest, TheFridgeKeepsWhatIsPutInside) {
    Begin();
    GoTo("Kitchen", 1);
    auto* fridge = GameObject::Find("Kitchen/Things/Fridge");
    auto* cup = Thing("Kitchen/Things/Counter/cup_green");
    Tap(fridge);
    Vector2 board = GameObject::Find("Kitchen/Things/Fridge/On/Middle")->transform->Position();
    Carry(cup, board + Vector2(0, 0.1f));
    EXPECT_NEAR(cup->WorldPosition().y, board.y, 0.05f);
    Tap(GameObject::Find("Kitchen/Things/Fridge/On/Door"));  // which is open
    Frame::Advance(30);
    EXPECT_FALSE(cup->gameObject->ActiveInHierarchy());
    Tap(fridge);
    Frame::Advance(30);
    EXPECT_TRUE(cup->gameObject->ActiveInHierarchy());
    EXPECT_NEAR(cup->WorldPosition().y, board.y, 0.05f);
}

}  // namespace
