/*
 * Checks that a pause saves the town in a copy of the process, so that what saving changes stays
 * out of the running game. The oven alters itself before a save and can send its copy a signal,
 * which lets the tests kill, end or halt that copy. A test usually pauses, resumes to look at the
 * living town, and opens the app again to see what was saved. If the copy fails, the game saves by
 * itself and is rebuilt from that save when it resumes. The later tests cover things that vanish
 * or arrive during a save.
 */
#include <csignal>

#include "core/objects/socket.h"
#include "engine/animate/tween.h"
#include "engine/device/background_copy.h"
#include "engine/files/files.h"
#include "failing_disk.h"
#include "saved_town.h"

namespace {

// An oven that is on. A look at another app finds it without its bread, and a restart finds it off.
class BreadOven : public Component {
    // Both start as true, so a false after a restart must come from the save.
    COMPONENT(BreadOven, Component)
    bool isHot = true, hasBread = true;

    // This happens in the game itself, so the bread is still missing after Resume, while the
    // changes of BeforeSave stay in the copy.
    void WhenPaused() override { hasBread = false; }

    void BeforeSave() override {
        isHot = false;
        transform->SetLocalEuler({});
        Tween::PunchScale(this, {1, 1}).Then(this, &Self::Steam);
        // Logged before the signal, so that a copy that fails is counted as well.
        LogWarning("the oven is off");
        // Signal 0 does nothing, so by default the copy finishes its work.
        if (BackgroundCopy::IsCopy()) raise(signalInCopies);
    }

    void Steam() {
        auto* steam = GameObject::Create("Steam", transform);
        steam->Add<KTIdentifier>();
        Destroy(steam, 5);
    }

    void LateUpdate() override {
        // The last value is kept when the cover is destroyed with its town, so a test can read it
        // afterwards.
        if (cover) isCovered = cover->ActiveSelf();
    }

    static inline int signalInCopies = 0;  // SIGKILL: there is too little memory; SIGALRM: the copy hangs
    static inline Ref<GameObject> cover;   // of the town that the test pauses
    static inline bool isCovered = false;  // in the last frame of that town
};
DESCRIBE(BreadOven, isHot, hasBread);

struct PauseTest : SavedTown {
    void SetUp() override {
        // The field is static and would carry a signal over from the test before.
        BreadOven::signalInCopies = 0;
        Furnish(R"({"use": "SavedThing", "name": "Oven", "BreadOven": {}})");
        Open();
    }

    // Looks the oven up anew at each call, since a reference from before a restart is empty.
    static Ref<BreadOven> TheOven() { return Find("Oven")->Get<BreadOven>(); }
};

TEST_F(PauseTest, WhatTheSaveEndsGoesOn) {
    LogCapture log;
    Pause();
    EXPECT_TRUE(log.Has("the oven is off")) << "the game repeats what its copy logs";
    Resume();
    EXPECT_TRUE(TheOven()->isHot);
    EXPECT_FALSE(TheOven()->hasBread);
    OpenAgain();
    EXPECT_FALSE(TheOven()->isHot);
    EXPECT_FALSE(TheOven()->hasBread);
}

TEST_F(PauseTest, WhatMovesOrVanishesIsSavedAtItsEnd) {
    Ref<GameObject> oven = TheOven()->gameObject;
    TheOven()->Steam();
    Tween::RotateBy(oven, 1, 7).Loop();  // BeforeSave puts it upright
    // The save has to follow the chain to its end: first to 2, then through the delayed tween to
    // 3. The rotation loops and has no end, so the saved angle comes from BeforeSave.
    Tween::ScaleTo(oven, {2, 2}, 20).Then(oven, [=] { Tween::ScaleTo(oven, {3, 3}).Delay(0.5f); });
    Frame::Advance(5);
    Pause();
    Resume();
    EXPECT_LT(oven->transform->LocalScale().x, 2) << "here it goes on";
    EXPECT_EQ(Count("Steam"), 1);
    OpenAgain();
    EXPECT_EQ(TheOven()->transform->LocalScale().x, 3);
    EXPECT_EQ(TheOven()->transform->LocalEuler().z, 0);
    EXPECT_EQ(Count("Steam"), 0);
}

TEST_F(PauseTest, ATownWhoseCopyIsKilledIsSavedAndOpenedAgain) {
    BreadOven::signalInCopies = SIGKILL;
    SetNumber(7);
    Ref<BreadOven> before = TheOven();
    Tween::RotateBy(before, 1, 7).Loop();
    Frame::Advance();
    {
        // The disk fails for this one pause. With the copy killed as well, there is no new save to
        // rebuild the town from, so the old one must go on.
        FailingDisk disk(Shared() / "Save.draft", 1, 1);
        Pause();
    }
    Resume();
    EXPECT_EQ(TheOven(), before) << "the last save is older than what the disk has refused";
    EXPECT_NE(before->transform->LocalEuler(), Vector3()) << "it turns on";
    BreadOven::cover = KTGameManager::Instance()->loadObject = GameObject::Create("Cover");
    Pause();
    Resume();
    EXPECT_TRUE(BreadOven::isCovered) << "nobody sees the old town while the new one is built";
    Frame::Advance(30);
    EXPECT_TRUE(KTGameManager::GameStarted());
    EXPECT_FALSE(before) << "what the save has ended begins anew";
    EXPECT_EQ(Numbers(), std::set({7}));
    before = TheOven();
    // Now the copy succeeds, the game needn't save by itself, and the same oven stays.
    BreadOven::signalInCopies = 0;
    Pause();
    Resume();
    Frame::Advance(30);
    EXPECT_EQ(TheOven(), before) << "only once";
}

TEST_F(PauseTest, AfterACopyThatHungTheGameSavesByItself) {
    BreadOven::signalInCopies = SIGALRM;
    // At the first pause the copy logs once and the game, saving after it, once more. At the
    // second the game tries no copy, which leaves one line.
    for (int saves : {2, 1}) {
        int count = 0;
        LogListener listener([&](LogLevel, auto& line) { count += line.find("the oven is off") != line.npos; });
        Pause();
        EXPECT_EQ(count, saves);
        Resume();
        Frame::Advance(30);
        EXPECT_FALSE(TheOven()->isHot);
        // Heats the oven again, so that the next round shows a new save and not the result of this
        // one.
        TheOven()->isHot = true;
    }
}

TEST_F(PauseTest, ACopyThatWasHaltedGoesOn) {
    // A halted process can't wake itself. It stays so until it is told to continue, which the game
    // must do while it waits.
    BreadOven::signalInCopies = SIGSTOP;
    Ref<BreadOven> before = TheOven();
    Pause();
    Resume();
    Frame::Advance(30);
    EXPECT_EQ(TheOven(), before) << "the game needn't save by itself";
}

// The disk refuses once to write a thing that goes home, with a picture that is new to the apps.
TEST_F(PauseTest, WhatIsNewKeepsItsPictureWhenAnotherThingCannotGoHome) {
    for (std::string name : {"drum", "car"})
        Write("art/toys/" + name + "@2x.pixels", ReadFile(Content::Find("art/toys/ball@2x.pixels")));
    // SetUp opened the town before these pictures existed.
    OpenAgain();
    auto show = [](GameObject* thing, const char* picture) {
        thing->Within<SpriteRenderer>()->SetSprite(Assets::Load<Sprite>(picture));
    };
    // The huge memory is far above what guests may use, so this one is sent home at the pause.
    show(AddShared(Floor("Kitchen"), "away", 70, 1e9f)->gameObject, "toys/drum");
    show(Find("Duck"), "toys/car");
    std::filesystem::create_directories(Shared() / "away");
    std::ofstream(Shared() / "away/Save.json") << "{}";
    {
        FailingDisk disk(Shared() / "Save.draft/away", 1);
        Pause();
        // Makes sure that the refusal took place, as the test would prove nothing without it.
        EXPECT_EQ(disk.Calls(), 1);
    }
    OpenAgain();
    auto sprite = Find("Duck")->Within<SpriteRenderer>()->GetSprite();
    EXPECT_TRUE(sprite && sprite->name == "toys/car");
}

using CrumbTest = SavedTown;

TEST_F(CrumbTest, WhatShallBeGoneBeforeASaveIsGoneAfterwards) {
    Furnish(R"({"use": "SavedThing", "name": "Crumb", "KTCDestroyGameObjectBeforeSave": {}})");
    Open();
    EXPECT_EQ(Count("Crumb"), 1);
    Pause();
    Resume();
    // Unlike the changes to the oven, this one shows in the running town too.
    EXPECT_EQ(Count("Crumb"), 0);
}

// A basket that counts what it gets.
class Basket : public KTBehaviour {
    COMPONENT(Basket, KTBehaviour)
    int things = 0;
    void WhenLoaded() override { Listen(Get<KTSocket>()->OnReceivedObject, &Self::Count); }
    // What a socket receives while it is quiet doesn't count.
    void Count() { things += !KTSocket::isQuiet; }
};
DESCRIBE(Basket, things);

using BasketTest = SavedTown;

TEST_F(BasketTest, HearsOfWhatGlidesInWhileTheTownIsSaved) {
    Write("data/tags/test.json",
          R"({"type": "KTTagsDefinitions", "categories": [{"name": "Test", "socketTypes": ["Place"]}]})");
    Furnish(R"({"use": "SavedThing", "name": "Apple", "KTDraggableObject": {"socketTags": ["Test\\Place"]}},
               {"use": "SavedThing", "name": "Pear", "KTDraggableObject": {"socketTags": ["Test\\Place"]}},
               {"use": "SavedThing", "name": "Basket", "Basket": {}, "SortingGroup": {}, "KTSocket": {
                   "socketTag": "Test\\Place", "MoveAnimation": true, "GoToAnchorX": true, "GoToAnchorY": true,
                   "maxAcceptedItems": 2}})");
    Open();
    auto put = [](const char* fruit) {
        EXPECT_TRUE(Find("Basket")->Get<KTSocket>()->Receive(Find(fruit)->Get<KTDraggableObject>().get()));
    };
    put("Apple");
    // When the town is paused, the pear is still on its way and the apple may still glide. The
    // save must finish both and let the basket hear of them.
    Tween::MoveTo(Find("Pear"), {3, 3}, 20).Then([=] { put("Pear"); });
    Frame::Advance();
    Pause();
    // The running town has heard of nothing yet. The reopened one has the 2 that were counted
    // during the save.
    for (int thingsHeard : {0, 2}) {
        EXPECT_EQ(Find("Basket")->Get<Basket>()->things, thingsHeard);
        OpenAgain();
    }
    EXPECT_EQ(Find("Apple")->transform->LocalPosition(), Vector3());
}

}  // namespace
