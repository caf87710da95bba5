/*
 * Checks that a town's rooms and the things in them survive being saved and loaded, using the
 * SavedTown fixture. Tests open the town, change or add something, call Pause, then open it again
 * and compare what comes back. Pause has to come after the last change, since the reopened town is
 * expected to match the state at that point.
 */
#include "engine/animate/animator.h"
#include "saved_town.h"

namespace {

using RoomsTest = SavedTown;

TEST_F(RoomsTest, TheTownStandsAsItWasLeft) {
    Open();
    auto* ball = Find("Ball");
    ball->transform->SetParent(Floor("Cellar"));
    ball->transform->SetPosition({30, 1.5f, 0});
    ball->transform->SetLocalEuler({0, 0, 30});
    Find("Duck")->SetActive(false);
    Pause();
    // This move comes after the first Pause, so the save holds x = 30 while the live ball is at
    // 31. If Resume read the save back, the ball would jump to 30 or be a different object.
    ball->transform->SetPosition({31, 1.5f, 0});
    Resume();
    EXPECT_EQ(Find("Ball"), ball) << "what is still there isn't read again";
    EXPECT_EQ(ball->transform->Position().x, 31);
    Pause();

    // Capturing starts just before reopening, so only errors logged from here on count.
    LogCapture log;
    OpenAgain();
    EXPECT_EQ(log.Count(LogLevel::Error), 0) << log.All();
    ball = Find("Ball");
    EXPECT_EQ(ball->transform->Parent(), Floor("Cellar"));
    EXPECT_NEAR(ball->transform->Position().x, 31, 1e-4);
    EXPECT_NEAR(ball->transform->LocalEuler().z, 30, 1e-4);
    EXPECT_EQ(ball->Within<SpriteRenderer>()->GetSprite(), Assets::Load<Sprite>("toys/ball"));
    // The two checks work together: Count shows the duck exists exactly once, and the failed Find
    // shows it is still inactive rather than lost.
    EXPECT_EQ(Count("Duck"), 1);
    EXPECT_EQ(GameObject::Find("Duck"), nullptr) << "it is still switched off";
}

TEST_F(RoomsTest, ARoomThatOpensLaterIsAsItWasLeft) {
    Add(R"({"name": "Attic", "active": false, "KTRoom": {"SaveHierarchy": "Saved"}, "children": [
        {"name": "Saved", "children": [{"use": "SavedThing", "name": "Kite", "at": [5, 1]}]}]})");
    // The first pass sees the kite where the JSON puts it, x = 5, then moves it to 8 and pauses.
    // The second pass must find 8, and it looks before the attic is activated.
    for (float place : {5.f, 8.f}) {
        Open();
        auto* attic = KTRoom::All().back();
        auto* kite = attic->Within<KTDraggableObject>(Inactive::Include)->transform;
        EXPECT_EQ(kite->LocalPosition().x, place);
        attic->SetActive(true);
        kite->SetLocalPosition({8, 1, 0});
        Pause();
        Frame::Reset();
    }
}

TEST_F(RoomsTest, ARoomWithANewNameStaysInItsPlaceInTheRow) {
    for (std::string name : {"Barn", "Loft", "Shed"}) {
        // Only RoomTag differs between passes. The object is still named Barn, so the same lookup
        // works and x must stay 60 for each tag.
        Add(R"({"name": "Attic", "KTRoom": {}}, {"name": "Barn", "KTRoom": {"RoomTag": ")" + name + R"("}})");
        OpenAgain();
        EXPECT_EQ(GameObject::Find("Barn")->transform->Position().x, 60) << name;
    }
}

TEST_F(RoomsTest, AnAnimationOfOneThingAloneComesBack) {
    Open();
    Content::Build(R"({"name": "Radio", "Animator": {"controller": {"states": [{"name": "Play", "clip": {"loop": true,
        "tracks": [["at", [0, [1, 2]], [0.5, [3, 4]]]], "events": [[0.2, "Say", "boo"]]}}]}}})",
                   Floor("Kitchen"));
    Pause();
    OpenAgain();
    auto animator = GameObject::Find("Radio")->Get<Animator>();
    // An assertion that ends the test, because the lines below dereference the controller.
    ASSERT_TRUE(animator->Controller());
    EXPECT_EQ(animator->StateName(), "Play");
    auto& clip = *animator->Controller()->states[0].clip;
    EXPECT_TRUE(clip.loop);
    // Key 1 is the [0.5, [3, 4]] entry of the "at" track.
    EXPECT_EQ(clip.tracks.at(0).keys.at(1).numbers, (Property::Numbers{3, 4}));
    EXPECT_EQ(clip.events.at(0).argument, Argument("boo"));
}

TEST_F(RoomsTest, EachKeepsItsThingsHoweverItIsBuilt) {
    auto room = [](const char* name, const char* saved, const char* thing) {
        std::ostringstream json;
        json << R"({"name": ")" << name << R"(", "at": [40, 0], "KTRoom": {"SaveHierarchy": ")" << saved
             << R"("}, "children": [{"name": "Shelf", "at": [3, 2], "children": [{"name": "Saved", "at": [1, 0],
                "children": [{"use": "SavedThing", "name": ")"
             << thing << R"(", "at": [5, 1]}]}]}]})";
        return json.str();
    };
    // Both Attics share a name and a SaveHierarchy path, so only their contents tell them apart.
    // The Cave's "." makes the room its own saved hierarchy.
    Add(room("Attic", "Shelf/Saved", "Kite") + "," + room("Attic", "Shelf/Saved", "Drum") + "," +
        room("Cave", ".", "Bat"));
    LogCapture log;
    Open();
    // Different positions, 42 and 43, would reveal the two Attics swapping or sharing their saves.
    Find("Kite")->transform->SetPosition({42, 1, 0});
    Find("Drum")->transform->SetPosition({43, 1, 0});
    // The second round saves what the first one loaded, so a loss or a duplicated Bat that builds
    // up over reloads would show.
    for (int day = 0; day < 2; ++day) {
        Pause();
        OpenAgain();
        EXPECT_EQ(Find("Kite")->transform->Position().x, 42);
        EXPECT_EQ(Find("Drum")->transform->Position().x, 43);
        EXPECT_EQ(Count("Bat"), 1);
    }
    EXPECT_TRUE(log.Has("two rooms are called Attic"));
    EXPECT_TRUE(log.Has("its SaveHierarchy contains the room (KTRoom on Cave)"));
}

}  // namespace
