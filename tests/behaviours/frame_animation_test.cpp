/*
 * Plays animations made of three child objects, of which one is switched on at a time, and writes
 * down frame by frame which one is seen. A run becomes a text such as 012100 that can be compared
 * at a glance. Make builds the object, Shown reads it, and the tests start, stop, click, link or
 * reload it in between.
 */
#include "behaviours/animation/frame_animation.h"

#include <gtest/gtest.h>

#include "engine/scene/content.h"

namespace {

struct FrameAnimationTest : testing::Test {
    // Makes an animation of three pictures, each shown for one frame.
    template <class T = KTEObjectAnimation>
    static T* Make(const std::string& fields = "") {
        // The given fields go straight behind the last one, so they must begin with a comma. They
        // may also close the component and open another one, whose closing brace then comes from
        // here.
        GameObject* object =
            Content::Build(R"({"name": "Door", "KTClickableObject": {"actAsBackground": false}, ")" + TypeOf<T>().name +
                           R"(": {"objects": ["0", "1", "2"], "frameSpeed": 0.033)" + fields +
                           R"(}, "children": [{"name": "0"}, {"name": "1"}, {"name": "2"}]})");
        // One frame passes so that the animation has started up before a test touches it.
        Frame::Advance();
        return object->Get<T>().get();
    }

    static std::string Shown(const FrameAnimation* animation) {
        // Joins the names of the pictures that are on. Two at once would lengthen the text and
        // none would shorten it, so the comparisons also notice those mistakes.
        std::string shown;
        for (auto& picture : animation->objects)
            if (picture->ActiveSelf()) shown += picture->name;
        return shown;
    }
};

// Each row holds the fields, seven frames of pictures, the events in the same seven frames, and
// the index and direction at the end. The first row stops on 2 with the direction turned round,
// ready to run back, while the circular one still shows 2 but has its index at 0 for the next
// round.
TEST_F(FrameAnimationTest, RunsBackAndForthOrInACircleOnceOrForEver) {
    struct {
        const char *fields, *pictures, *ends;
        int index;
        bool inverse;
    } rows[] = {{"", "0122222", "  >    ", 2, true},
                {R"(, "circularPlay": true)", "0122222", "  >    ", 0, false},
                {R"(, "loop": true)", "0122100", "  >  < ", 2, false},
                {R"(, "loop": true, "circularPlay": true)", "0120120", "  >  > ", 2, false},
                {R"(, "inverse": true, "index": 2)", "2100000", "  <    ", 0, false}};
    char end = ' ';  // the last event: the end (>) or the start (<) was reached
    for (auto& row : rows) {
        SCOPED_TRACE(row.fields);
        auto* animation = Make(row.fields);
        std::string pictures, ends;
        animation->onEndAnimReached.Add(animation, std::function([&](Object*) { end = '>'; }));
        animation->onStartAnimReached.Add(animation, std::function([&](Object*) { end = '<'; }));
        animation->PlayTheAnimation();
        // The picture is noted before the frame advances, so the first character belongs to the
        // moment of starting.
        for (int i = 0; i < 7; ++i, Frame::Advance()) {
            pictures += Shown(animation);
            // Taking the event also clears it, so it appears in one column, beneath the picture
            // with which it came.
            ends += std::exchange(end, ' ');
        }
        EXPECT_EQ(pictures, row.pictures);
        EXPECT_EQ(ends, row.ends);
        EXPECT_EQ(animation->index, row.index);
        EXPECT_EQ(animation->inverse, row.inverse);
        EXPECT_EQ(animation->isPlaying, animation->loop);
        // A looping animation would go on during the next row and write its events into the same
        // variable.
        animation->StopAnimation();
    }
}

TEST_F(FrameAnimationTest, AListenerMayStartTheNextRun) {
    auto* animation = Make();
    // The first run ends with the direction reversed, so playing again leads back to 0. That run
    // reaches the start and not the end, so this listener isn't called again and the animation
    // stops.
    animation->onEndAnimReached.Add(animation, std::function([&](Object*) { animation->PlayAnimation(); }));
    animation->PlayAnimation();
    std::string pictures;
    for (int i = 0; i < 6; ++i, Frame::Advance()) pictures += Shown(animation);
    EXPECT_EQ(pictures, "012100") << "the door falls shut by itself";
    EXPECT_FALSE(animation->isPlaying);
}

TEST_F(FrameAnimationTest, ShowsAllPicturesAlsoWhenItsObjectWasJustSwitchedOn) {
    // The copy is played without a frame in between, so it has had no time to start up. The first
    // picture must still last its full three frames.
    auto copy = Instantiate(Make()->gameObject)->Get<KTEObjectAnimation>();
    copy->frameSpeed = 0.099f;  // three frames
    copy->PlayTheAnimation();
    std::string pictures;
    for (int i = 0; i < 8; ++i, Frame::Advance()) pictures += Shown(copy.get());
    EXPECT_EQ(pictures, "00011122");
}

TEST_F(FrameAnimationTest, AFingerOpensAndClosesIt) {
    auto* door = Make<KTEClickObjectAnimation>();
    auto touch = [&] { door->Clickable()->SimulatePointerDown({}); };
    touch();
    Frame::Advance();
    touch();  // the door moves, so it doesn't react
    // The door counts as changed as soon as it begins to open, not when it is fully open.
    EXPECT_FALSE(door->isInOriginalState());
    Frame::Advance(3);
    EXPECT_EQ(Shown(door), "2");
    touch();
    Frame::Advance(3);
    EXPECT_EQ(Shown(door), "0");
    EXPECT_TRUE(door->isInOriginalState());

    // Now a touch on the moving door stops it where it is instead of being ignored. Picture 1
    // stays on, while the index goes back to 0.
    door->stopIfLooping = true;
    touch();
    Frame::Advance();
    touch();
    Frame::Advance(3);
    EXPECT_EQ(Shown(door), "1");
    EXPECT_EQ(door->index, 0);

    // The door was saved while it moved, outside of the rooms.
    door->stopIfLooping = false;
    // These fields stand in for loaded values, so they are set before LoadedStaticData. A touch
    // must then still bring the door to its last picture.
    door->index = 1;
    door->isPlaying = true;
    door->LoadedStaticData();
    touch();
    Frame::Advance(3);
    EXPECT_EQ(Shown(door), "2");
}

TEST_F(FrameAnimationTest, TwinsGoAlong) {
    auto* left = Make(R"(, "loop": true, "stopIfLooping": true)");
    auto* right = Make();
    // The first twin is left without a target, so an empty entry in the list must do no harm.
    left->twins.resize(2);
    left->twins[1].target = right;
    left->PlayTheAnimation();
    Frame::Advance();
    EXPECT_EQ(Shown(right), "1");
    // As the left one loops and has stopIfLooping, playing it again stops it, and its twin too.
    // Both stay on picture 1.
    left->PlayTheAnimation();
    Frame::Advance(3);
    EXPECT_EQ(Shown(left) + Shown(right), "11");
    left->ResetAnimation();
    EXPECT_EQ(Shown(left) + Shown(right), "00");
}

// Nobody calls play here. The fields alone, as a save would hold them, must make it go on from
// picture 1.
TEST_F(FrameAnimationTest, GoesOnAfterARestart) {
    auto* animation = Make(R"(, "index": 1, "isPlaying": true)");
    EXPECT_EQ(Shown(animation), "1");
    Frame::Advance();
    EXPECT_EQ(Shown(animation), "2");
}

TEST_F(FrameAnimationTest, AFountainThatWasStoppedStaysSoAfterARestart) {
    // The text closes the animation and adds a saver with ID 1. Both objects made here share that
    // ID, and through it the second finds the state of the first.
    auto make = [] { return Make(R"(, "loop": true, "playFromStart": true}, "ClickObjectAnimationSaver": {"ID": 1)"); };
    make()->StopAnimation();
    SerializationWriter file;
    StaticSaverBase::SaveData(file);
    Frame::Reset();
    // The data is loaded before the object is made again, so its stopped state must win over
    // playFromStart.
    StaticSaverBase::LoadData(file.Bytes());
    EXPECT_FALSE(make()->isPlaying);
}

}  // namespace
