#include <gtest/gtest.h>

#include "behaviours/generic/door.h"
#include "behaviours/generic/effect.h"
#include "behaviours/generic/frame_animation.h"
#include "behaviours/tools/toilet_paper.h"
#include "core/game/camera_manager.h"
#include "core/game/game_manager.h"
#include "engine/device/device.h"
#include "engine/device/touch.h"
#include "engine/scene/scene.h"

namespace {

// The garden, as a child finds out what its things do.
class Garden : public testing::Test {
  protected:
    void SetUp() override {
        Camera::SetScreenSize({1280, 720});
        Scene::Load("Town");
        for (int i = 0; i < 300 && !KTGameManager::GameStarted(); ++i) Frame::Advance();
        ASSERT_TRUE(KTGameManager::GameStarted());
        Frame::Advance(30);
    }
    void TearDown() override { EXPECT_EQ(log.Count(LogLevel::Error), 0) << log.All(); }
    void OpenAgain() {
        Device::ReportPause(true);
        Frame::Reset();
        SetUp();
    }

    static GameObject* At(const std::string& path) {
        auto* object = GameObject::Find("Garden/" + path);
        if (!object) throw std::runtime_error("there is no " + path);
        return object;
    }
    static bool IsThere(const std::string& path) { return GameObject::Find("Garden/" + path); }
    static Vector2 Middle(const std::string& path) { return At(path)->Get<Collider2D>()->GetBounds().center; }
    static Vector2 Pixel(Vector2 place) { return KTCameraManager::Instance()->GameCamera()->WorldToScreen(place); }
    static void Press(Vector2 place) {
        auto* room = KTGeneralGameManager::Instance()->ReturnReferencedRoom("Garden");
        KTCameraManager::Instance()->GoToRoom(*room, InverseLerp(room->leftLimit, room->rightLimit, place.x));
        Frame::Advance();
        Input::Press(0, Pixel(place));
        Frame::Advance();
    }
    static void Release() { Input::Release(0), Frame::Advance(3); }
    static void Touch(const std::string& path) { Press(Middle(path)), Release(); }
    static void Take(const std::string& path) {
        auto* thing = At(path);
        Press(thing->Get<Collider2D>()->GetBounds().center);
        Frame::Advance(10);
        ASSERT_TRUE(thing->Get<KTDraggableObject>()->IsMoving()) << path;
    }
    static void CarryTo(Vector2 place) {
        Vector2 from = KTCameraManager::Instance()->GameCamera()->ScreenToWorld(Input::Touches()[0].position);
        for (int i = 1; i <= 16; ++i) Input::Move(0, Pixel(Lerp(from, place, i / 16.f))), Frame::Advance();
        Frame::Advance(3);
    }
    static void Put(const std::string& path, const std::string& where) {
        Take(path);
        CarryTo(Middle(where));
        Release();
        Frame::Advance(20);
    }
    static void Wait(float seconds) { Frame::Advance(int(seconds * 30)); }

    LogCapture log;
};

TEST_F(Garden, AFlaskOverAFlameSmokesAndBursts) {
    const std::string bench = "Things/Workbench/", stand = bench + "Stand/";
    Effect smoke = At(stand + "Over/Smoke")->Get<KTEInstantiateParticleSystem>();
    auto* flask = At(bench + "Surface/Purple flask");
    Vector2 home = flask->transform->Position();
    Put(bench + "Surface/Burner", stand + "Under");
    Put(bench + "Surface/Purple flask", stand + "Over");
    Wait(2);
    EXPECT_FALSE(smoke.IsPlaying());
    Touch(stand + "Under/Burner/Knob");
    EXPECT_TRUE(At(stand + "Under/Burner/Knob/Flame")->Get<SpriteRenderer>()->Enabled());
    Wait(1.5f);
    EXPECT_TRUE(smoke.IsPlaying());
    EXPECT_EQ(smoke.System()->startColor.min, Color(0x9b / 255.f, 0x78 / 255.f, 0xd4 / 255.f, 1));

    Touch(stand + "Under/Burner/Knob");  // just in time
    Wait(6);
    EXPECT_TRUE(IsThere(stand + "Over/Purple flask"));
    EXPECT_FALSE(smoke.IsPlaying());

    Touch(stand + "Under/Burner/Knob");
    Wait(3.2f);
    EXPECT_FALSE(IsThere(stand + "Over/Purple flask"));
    Wait(40);
    EXPECT_LT(Distance(home, Vector2(flask->transform->Position())), 0.1f) << "it has grown back";
}

TEST_F(Garden, ThePaperEndsAndItsCoreDropsOut) {
    const std::string rod = "Things/Paper holder/Rod";
    Put("Things/Floor/Leaf blower", rod);
    EXPECT_EQ(At(rod)->Get<KTSocket>()->Count(), 0);
    Put("Things/Floor/Paper roll", rod);
    EXPECT_TRUE(At(rod + "/Roll")->Get<SpriteRenderer>()->Enabled());
    for (int i = 0; i < 4; ++i) {
        ASSERT_TRUE(IsThere(rod + "/Paper roll")) << i;
        Press(Middle(rod) + Vector2(0, -0.4f)), Release();
        Wait(1);
    }
    EXPECT_FALSE(At(rod + "/Roll")->Get<SpriteRenderer>()->Enabled());
    EXPECT_FALSE(IsThere(rod + "/Paper roll"));
    EXPECT_EQ(At(rod)->Get<KTSocket>()->Count(), 0);
}

TEST_F(Garden, AHolderIsEmptyWhenTheTownIsOpenedAgain) {
    Put("Things/Floor/Paper roll", "Things/Paper holder/Rod");
    OpenAgain();
    EXPECT_EQ(At("Things/Paper holder/Rod")->Get<KTSocket>()->Count(), 0);
    auto papers = GameObject::FindAll<KTEToiletPaper>();
    std::erase_if(papers, [](auto* paper) { return !paper->transform->IsBelow(At("Things")->transform); });
    ASSERT_EQ(papers.size(), 1u);
    EXPECT_TRUE(papers[0]->isEmpty && papers[0]->Draggable()->Enabled());
    EXPECT_LT(papers[0]->WorldPosition().y, 2);
}

TEST_F(Garden, PuzzlePiecesKnowTheirPlaces) {
    const std::string board = "Things/Caterpillar";
    auto drop = [&](const std::string& piece, Vector2 where) {
        Take(piece);
        CarryTo(where);
        Release();
        Wait(1);
    };
    Vector2 first = At(board + "/1")->transform->Position();
    drop("Things/Floor/Head", first + Vector2(1.7f, 0.5f));
    EXPECT_TRUE(IsThere("Things/Crate/Inside/Head")) << "that was the place of another";
    drop("Things/Crate/Inside/Head", first + Vector2(0.3f, 0.6f));
    EXPECT_EQ(Vector2(At(board + "/Head")->transform->Position()), first);
    OpenAgain();
    EXPECT_EQ(Vector2(At(board + "/Head")->transform->Position()), first);
}

TEST_F(Garden, TheBlowerBlowsLeavesAwayAndTheyComeBack) {
    auto stage = [] {
        int seen = 0;
        for (auto* leaves : At("Leafpile")->transform->Children())
            seen += leaves->gameObject->ActiveSelf() * std::stoi(leaves->GetName());
        return seen;
    };
    auto* lamp = At("Things/Floor/Leaf blower")->transform->FindChild("Lamp")->gameObject;
    Take("Things/Floor/Leaf blower");
    EXPECT_TRUE(lamp->ActiveSelf());
    CarryTo(Middle("Leafpile") + Vector2(1, 0.3f));
    Wait(2.2f);
    EXPECT_EQ(stage(), 2);
    Release();
    EXPECT_FALSE(lamp->ActiveSelf());
    Wait(6.5f);
    EXPECT_EQ(stage(), 4);
}

TEST_F(Garden, TheShedOpensWingByWing) {
    auto left = At("Things/Shed/Left")->Get<KTEDoor>(), right = At("Things/Shed/Right")->Get<KTEDoor>();
    auto hook = At("Things/Hook/End")->Get<Collider2D>();
    Touch("Things/Shed/Left");
    EXPECT_TRUE(left->isOpen() && !right->isOpen() && !hook->Enabled());
    Touch("Things/Shed/Right");
    EXPECT_TRUE(right->isOpen() && hook->Enabled());
    Touch("Things/Shed/Right");
    EXPECT_TRUE(right->isOpen()) << "it was still moving";
    Wait(0.5f);
    Touch("Things/Shed/Right");
    EXPECT_FALSE(right->isOpen() || hook->Enabled());
    EXPECT_TRUE(left->isOpen());
    Wait(0.5f);
    EXPECT_FALSE(left->isOpen()) << "it follows the other";
}

TEST_F(Garden, ATapLightsCandleAndGrill) {
    auto flame = At("Things/Workbench/Candle/Flame")->Get<SpriteRenderer>();
    Touch("Things/Workbench/Candle");
    Wait(1);
    EXPECT_TRUE(flame->Enabled());
    EXPECT_NEAR(flame->transform->LocalScale().y, 1, 0.12f);
    Touch("Things/Workbench/Candle");
    EXPECT_FALSE(flame->Enabled());

    auto glow = [](const char* coal) {
        return At(std::string("Things/Grill/") + coal)->Get<SpriteRenderer>()->GetColor().a;
    };
    Touch("Things/Grill");
    Wait(5.5f);
    EXPECT_EQ(glow("2"), 1);
    EXPECT_EQ(glow("3"), 0);
    OpenAgain();
    Wait(2);
    EXPECT_EQ(glow("1"), 1) << "it was left on";
}

TEST_F(Garden, SunflowersWakeTogether) {
    auto awake = [](const char* flower) { return IsThere(std::string("Things/Sunflower ") + flower + "/Open"); };
    Touch("Things/Watering can");
    Wait(1);
    EXPECT_TRUE(awake("1") && awake("2") && awake("3"));
    Touch("Things/Watering can");
    Wait(1);
    EXPECT_TRUE(awake("1")) << "water doesn't send them to sleep";
    Touch("Things/Sunflower 1");
    Wait(1);
    EXPECT_FALSE(awake("1") || awake("2"));
}

}  // namespace
