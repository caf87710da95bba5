/*
 * Runs coroutines as scripts write them and checks both their timing and the lifetime of what they
 * hold. YInvite passes lambdas, text and Guests through many kinds of co_await, and each step adds
 * words to the host's story, which Tell returns and clears. The count shared by the guests shows
 * whether every copy was destroyed exactly once.
 */
#include "engine/scene/routine.h"

#include <gtest/gtest.h>

#include "engine/animate/tween.h"
#include "engine/scene/frame.h"

namespace {

// Counts how many guests exist, to find copies that are never destroyed.
struct Guest {
    std::shared_ptr<int> count;
    std::string name = "a name that is too long to stand inside the text itself", nick = "Guest";

    explicit Guest(std::shared_ptr<int> count) : count(std::move(count)) { ++*this->count; }
    // Declaring a copy constructor and a destructor leaves the class without a move, so moving a
    // guest copies and counts it too.
    Guest(const Guest& o) : count(o.count), name(o.name), nick(o.nick) { ++*count; }
    ~Guest() { --*count; }
};

class Host : public Component {
    COMPONENT(Host, Component)
    std::string story;
    std::shared_ptr<int> guests = std::make_shared<int>();

    // Scripts write lines like this: lambdas that hold references and text, inside a co_await.
    Routine YInvite() {
        Guest guest(guests);
        Ref<Host> host = this;
        std::string greeting = "hello ";
        // Copies host, greeting and guest into the lambda, so each further copy of greet holds a
        // guest of its own.
        auto greet = [=] { host->story += greeting + guest.nick + " "; };
        co_await Until([=] {
            greet();
            return true;
        });
        co_await Tween::Value(this, 0, 1, 0.1f, [=](float) { greet(); }).Then([host, guest] { host->story += "end "; });
        co_await Tween::MoveTo(this, {1, 0}, 0).AtStart(this, [host, name = guest.name] {
            host->story += name.substr(0, 6) + " ";
        });
        co_await Over(0, [host, guest = Guest(guests), greeting](float) { host->story += guest.nick + " "; });
        co_await YDo([greet = std::function<void()>(greet)] { greet(); });
        // The seat is a temporary with a guest inside, and the second argument comes from a choice
        // between two values. Both must reach the routine's parameters intact.
        co_await YSeat({guest, greeting + "seat "}, guest.nick.empty() ? nullptr : host);
        // Nobody awaits this tween, so the routine goes on at once. It still greets, as the last
        // words of the expected story show.
        Tween::MoveTo(this, {2, 0}, 0).Then([=] { greet(); });
        co_await NextFrame();
    }

    Routine YDo(std::function<void()> what) {
        what();
        co_return;
    }

    struct Seat {
        Guest guest;
        std::string name;
    };
    Routine YSeat(Seat seat, Ref<Host> at) {
        at->story += seat.name;
        co_return;
    }

    Routine YShrink() {
        co_await Over(0.1f, [this](float part) { story += std::to_string(int(part * 100)) + " "; });
        story += "gone ";
    }
};
DESCRIBE(Host);

struct RoutineTest : testing::Test {
    Host* host = GameObject::Create("host")->Add<Host>();
    std::string Tell() { return std::exchange(host->story, ""); }
};

TEST_F(RoutineTest, AFunctionInsideAWaitMayHoldAnything) {
    host->StartRoutine(host->YInvite());
    Frame::Advance(20);
    // Until greets once and the tween of 0.1 seconds three times, once a frame, which makes the
    // four greetings before the end.
    EXPECT_EQ(Tell(),
              "hello Guest hello Guest hello Guest hello Guest end a name Guest hello Guest hello seat hello Guest ");
    // A copy that was never destroyed would leave the count above 0, one destroyed twice below it.
    EXPECT_EQ(*host->guests, 0) << "each was destroyed once";
}

TEST_F(RoutineTest, TheClockBeginsAtZeroAfterAReset) {
    Time::SetStopped(true);
    Frame::Advance(3);
    Frame::Reset();
    EXPECT_EQ(Time::Now(), 0);
}

TEST_F(RoutineTest, OverCountsFromTheFirstFrameToTheWhole) {
    host->StartRoutine(host->YShrink());
    // Three frames make 0.1 seconds here. The first part is told within StartRoutine and already
    // counts a whole frame, hence 33 and not 0.
    EXPECT_EQ(Tell(), "33 ");
    Frame::Advance(2);
    EXPECT_EQ(Tell(), "66 100 ");
    // The routine goes on in the frame after the whole was reached.
    Frame::Advance();
    EXPECT_EQ(Tell(), "gone ");
}

}  // namespace
