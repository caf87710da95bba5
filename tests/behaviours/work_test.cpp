/*
 * Tests taps that start something lasting: timed work that locks the tapped thing, and a mini game
 * that holds its room. Two small components write a word for each callback into one shared string.
 * Story() returns that string and empties it, so a comparison sees just what happened since the
 * string was last read.
 */
#include <gtest/gtest.h>

#include "behaviours/toolkit/mini_game.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/camera_manager.h"
#include "visit.h"

namespace {

std::string story;  // what happened, a word each
std::string Story() { return std::exchange(story, ""); }

// A mill that works for two seconds after a tap, and fills a sack.
class Mill : public KTInteractive {
    COMPONENT(Mill, KTInteractive)
    void OnPointerDown(Vector2) override {
        story += "tap ";
        grinding.Begin(this, 2, &Self::HandleGround);
        grinding.lock.Close(this);
    }

    void HandleGround() {
        story += "ground ";
        ++sacks;
    }

    TimedWork grinding;
    int sacks = 0;
};
DESCRIBE(Mill, sacks);

class Duel : public KTInteractive {
    COMPONENT(Duel, KTInteractive)
    void OnPointerDown(Vector2) override { shell.Begin(this, &Self::HandleEnd); }
    void HandleEnd() { story += "over "; }
    void OnRoomShownOrHidden(bool shown) override { story += shown ? "here " : "away "; }
    MiniGame shell;
};
DESCRIBE(Duel);

struct WorkTest : Visit {
    // The string outlives a test, so words of an earlier one are dropped here.
    WorkTest() { story.clear(); }
};

TEST_F(WorkTest, IsLockedUntilItIsDone) {
    Open(R"({"use": "Button", "name": "Mill", "at": [0, 3], "picture": "toys/drum", "Mill": {}})");
    auto box = At<Collider2D>("Mill");
    Story();
    Touch("Mill");
    EXPECT_TRUE(box->IsLocked());
    Touch(Middle("Mill"));
    EXPECT_EQ(Story(), "tap ") << "nobody reaches inside";
    Wait(2);
    EXPECT_EQ(Story(), "ground ");
    EXPECT_FALSE(box->IsLocked());

    Touch("Mill");
    Wait(1);
    UseAnotherApp();
    Wait(0.5f);
    // One and a half of the two seconds have passed here. The next second brings the work to its
    // end.
    EXPECT_TRUE(box->IsLocked()) << "a look at another app ends nothing";
    EXPECT_EQ(Story(), "tap ");
    Wait(1);
    EXPECT_EQ(Story(), "ground ");

    Touch("Mill");
    OpenAgain();
    // Two grinds ended in time. The third was cut short by opening again and counts as finished,
    // which makes three.
    EXPECT_EQ(At<Mill>("Mill")->sacks, 3) << "after a restart nothing is half done";
    Story();
    Touch("Mill");
    EXPECT_EQ(Story(), "tap ") << "nor locked";
}

TEST_F(WorkTest, ALockLeavesWhatThingsStandOn) {
    Open(R"({"name": "Crate", "BoxCollider2D": [{"size": [1, 0.1]}, {"isTrigger": true, "size": [1, 1]}]})");
    auto colliders = At("Crate")->GetAll<Collider2D>();
    ASSERT_EQ(colliders.size(), 2u);
    TouchLock lock;
    lock.CloseAll(At<Transform>("Crate"));
    // The first collider is solid and the second is a trigger. CloseAll locks the trigger alone.
    EXPECT_FALSE(colliders[0]->IsLocked());
    EXPECT_TRUE(colliders[1]->IsLocked());
}

TEST_F(WorkTest, AMiniGameHoldsTheRoomUntilItIsLeft) {
    Open("Home", {"Playroom"});
    auto duel = At("Things")->Add<Duel>();
    auto& cameras = KTCameraManager::Instance();
    auto home = cameras->CurrentRoom();
    duel->OnPointerDown({});
    EXPECT_TRUE(home->DisableSliderInThisRoom);
    Story();
    cameras->GoToRoom("Playroom");
    Wait(1);
    EXPECT_FALSE(home->DisableSliderInThisRoom);
    // Nothing here ends the game by hand. Changing the room does it, after the room is hidden.
    EXPECT_EQ(Story(), "away over ");
    cameras->GoToRoom("Home");
    Wait(1);
    // Coming back shows the room, but a game that is over doesn't end twice.
    EXPECT_EQ(Story(), "here ");
}

}  // namespace
