#include <gtest/gtest.h>

#include "core/objects/character.h"
#include "core/objects/hovering.h"
#include "core/town.h"

namespace {

class Somebody : public KTBehaviour, public ICharacter {
    COMPONENT(Somebody, KTBehaviour)
};
DESCRIBE(Somebody);

// Things are half a unit large, and so are the places that take them. At a distance of 0.5 or more, the two don't
// touch.
struct ReachTest : testing::Test, Town {
    static constexpr Vector2 kSmall{0.5f, 0.5f}, kFloor{-12, 1.25f};

    static KTSocket* Place(const char* name, Vector2 at, const char* type = "Cup") {
        return Socket(name, at, type, kSmall);
    }

    // Carries the thing there from afar, lets it go, and returns the name of the place that took it.
    std::string Taker(KTDraggableObject* thing, Vector2 at) {
        Drag(thing->WorldPosition(), kFloor);
        Frame::Advance(20);
        Drag(thing->WorldPosition(), at);
        Frame::Advance(40);
        auto place = thing->CurrentSocketParent();
        return place ? place->GetName() : "";
    }

    KTDraggableObject* cup = Thing("cup", {-10, 1}, {{"Cup"}});
};

TEST_F(ReachTest, WhatIsLetGoALittleBesideItsPlaceGetsThere) {
    Place("Hook", {0, 6});
    Place("Next hook", {1.6f, 6});
    Place("Full hook", {-5, 6})->Receive(Thing("jug", {-5, 6}, {{"Cup"}}));
    Place("Spare hook", {-5, 7.1f});
    Place("Hat hook", {5, 6}, "Hat");
    Place("Bin", {9, 6}, "Miscs\\TrashCan");
    Place("Hand", {13, 6})->transform->SetParent(GameObject::Create("Doll")->Add<Somebody>()->transform);
    Shelf({0, 3}, 4);
    Place("Plate", {0, 3.25f});
    Frame::Advance();
    struct {
        Vector2 at;
        const char* taker;
    } cases[] = {
        {{0, 6}, "Hook"},          {{-0.9f, 6}, "Hook"},       {{0, 6.7f}, "Hook"},
        {{-0.6f, 5.4f}, "Hook"},   {{0.65f, 6}, "Hook"},  // the nearer one of two hooks
        {{0.95f, 6}, "Next hook"}, {{-1.3f, 6}, ""},      // too far away
        {{-5.7f, 6}, ""},                                 // the hook is full, or for other things
        {{5.7f, 6}, ""},           {{-5, 6.3f}, "Spare hook"}, {{9.7f, 6}, ""},  // nothing gets into a bin by mistake,
        {{13.7f, 6}, ""},         // and nobody is given a thing that passes
        {{0.8f, 3.3f}, ""},       // laid down beside a plate
        {{0.8f, 3.9f}, "Plate"},  // dropped above the plate
    };
    for (auto& [at, taker] : cases) EXPECT_EQ(Taker(cup, at), taker) << at.x << " " << at.y;
}

TEST_F(ReachTest, WhatIsTakenOutOrPutBackOrThrownStaysAway) {
    auto* hook = Place("Hook", {0, 6});
    Place("Basket", {6, 1.25f});
    Frame::Advance();
    ASSERT_EQ(Taker(cup, {0, 6}), "Hook");
    Drag(cup->WorldPosition(), {0.8f, 6});
    EXPECT_EQ(hook->Count(), 0) << "it was taken out";
    Frame::Advance(40);

    Socket("Machine", {12, 2}, "Cup", {3, 3});
    auto* ball = Thing("ball", {12, 1}, {{"Cup"}});
    Frame::Advance();
    Drag(ball->WorldPosition(), {14.1f, 1.25f});
    EXPECT_FALSE(ball->CurrentSocketParent()) << "the machine gave it out";

    ASSERT_EQ(Taker(cup, {7.2f, 1.25f}), "");
    Drag(cup->WorldPosition(), cup->WorldPosition() + Vector2(-0.3f, 0));
    EXPECT_NEAR(cup->WorldPosition().x, 6.9f, 0.01f) << "it was hardly moved";

    Press(cup->WorldPosition());
    Move(cup->WorldPosition(), {3, 4}, 10);
    Move({3, 4}, {0.8f, 5.6f}, 4);
    Release();
    EXPECT_EQ(hook->Count(), 0) << "it flies past";
}

TEST_F(ReachTest, WhoOnlyListensHearsItToo) {
    auto* nose = Area<KTHovering>(
        "Nose", {0, 6}, [](auto* region) { region->hoverTag = "Smell"; }, kSmall);
    int smelt = 0;
    nose->OnDraggableDropOverRegion.Add(nose, [&](auto...) { ++smelt; });
    cup->hoverTags = {{"Smell"}};
    Frame::Advance();
    for (float beside : {0.2f, 0.9f, 1.3f}) Taker(cup, {beside, 6});
    EXPECT_EQ(smelt, 2);
}

}  // namespace
