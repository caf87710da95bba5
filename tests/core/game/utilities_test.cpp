/*
 * Tests helpers one by one on small objects and data that it builds itself: who is in front,
 * bounds of pictures, shortest ways, hulls and drivable areas, waits, predominant colours, random
 * numbers and ranges. No town is loaded, and only the test of the waits advances frames. The
 * expected values can be worked out by hand from the numbers that go in.
 */
#include "core/game/utilities.h"

#include "core/basics/polygons.h"
#include "core/basics/predominant_color.h"
#include "core/basics/randomizer.h"
#include "core/basics/waits.h"
#include "game_town.h"
#include "map/graph.h"

namespace {

SortingGroup* Group(const char* name, int order, float z, Transform* parent = nullptr) {
    auto* object = GameObject::Create(name, parent);
    object->transform->SetLocalPosition({0, 0, z});
    auto* group = object->Add<SortingGroup>();
    group->SetSortingOrder(order);
    return group;
}

TEST(UtilitiesTest, OuterGroupsDecideWhoIsInFront) {
    auto* low = Group("low", 1, 0);
    auto* high = Group("high", 2, 0);
    // This one has the same order as low and a z of -1, so it wins by depth, but against high its
    // order loses first. The group in low has 1000 but sits in an outer group of order 1, so high
    // with 2 is still in front of it.
    auto* near = Group("near", 1, -1);
    auto* inLow = Group("in low", 1000, 0, low->transform);
    auto* picture = GameObject::Create("picture", high->transform)->Add<SpriteRenderer>();
    const std::pair<SortingGroup*, SortingGroup*> inFront[] = {
        {high, low}, {near, low}, {high, near}, {high, inLow}, {inLow, low}};
    for (auto [a, b] : inFront) {
        EXPECT_TRUE(KTUtilities::IsAInFront(a, b)) << a->gameObject->name << " of " << b->gameObject->name;
        EXPECT_FALSE(KTUtilities::IsAInFront(b, a)) << b->gameObject->name << " of " << a->gameObject->name;
    }
    EXPECT_TRUE(KTUtilities::IsAInFront(picture, inLow)) << "its own order doesn't matter";
    // Equal order and depth put neither in front. If both answers were true, the function would be
    // unfit for sorting.
    auto* twin = Group("twin", 1, 0);
    EXPECT_FALSE(KTUtilities::IsAInFront(low, twin));
    EXPECT_FALSE(KTUtilities::IsAInFront(twin, low));
}

TEST(UtilitiesTest, BoundsAreThoseOfAFreeObjectOfScaleOne) {
    auto* parent = GameObject::Create("parent")->transform;
    parent->SetLocalScale({-3, 3, 1});
    auto* object = GameObject::Create("object", parent);
    object->transform->SetPosition({10, 5});
    // Neither the mirrored, tripled parent nor this scale of zero may enter the result, or the
    // bounds below would be flipped, too large or empty.
    object->transform->SetLocalScale({0, 0, 1});  // like a thing that is about to grow
    EXPECT_EQ(KTUtilities::CalculateBoundsFromRenderers(object).width, 0);

    auto square = Sprite::Create(Texture2D::FromPixels(4, 4, std::vector<uint8_t>(64, 255)), {0, 0, 4, 4}, {0, 0}, 4);
    auto picture = [&](const char* layer, Vector2 at) {
        auto* renderer = GameObject::Create("picture", object->transform)->Add<SpriteRenderer>();
        renderer->SetSprite(square);
        renderer->transform->SetLocalPosition(at);
        renderer->gameObject->SetLayer(Layers::Number(layer));
        return renderer;
    };
    auto* shadow = picture("L_IGNOREBOUNDS", {-9, 0});
    EXPECT_EQ(KTUtilities::CalculateBoundsFromRenderers(object).width, 0) << "nothing to measure";
    // The sprite has 4 pixels at 4 per unit and its pivot in the lower left corner, so it measures
    // 1 by 1. At (1, 1) and twice as wide it covers 11 to 13 and 6 to 7, which gives the centre
    // (12, 6.5).
    picture("Default", {1, 1})->transform->SetLocalScale({2, 1, 1});
    picture("Default", {50, 0})->SetEnabled(false);
    auto bounds = KTUtilities::CalculateBoundsFromRenderers(object);
    EXPECT_NEAR(bounds.width, 2, 0.01f);
    EXPECT_NEAR(bounds.height, 1, 0.01f);
    EXPECT_NEAR(bounds.x, 12, 0.01f);
    EXPECT_NEAR(bounds.y, 6.5f, 0.01f);
    // The disabled picture covers 60 to 61, so the width now runs from 11 to 61. The shadow at 1
    // stays out even here.
    EXPECT_NEAR(KTUtilities::CalculateBoundsFromRenderers(object, KTUtilities::Pictures::All).width, 50, 0.01f)
        << "with what is off";
    // A renderer that is passed in is measured alone, even on the ignored layer: it covers 1 to 2,
    // with its centre at 1.5.
    EXPECT_NEAR(KTUtilities::CalculateBoundsFromRenderers(object, shadow).x, 1.5f, 0.01f);
}

TEST(UtilitiesTest, LowerThingsAreInFront) {
    auto* camera = GameObject::Create("camera");
    camera->Add<Camera>()->orthographicSize = 5;
    camera->Add<KTCameraBounds>();
    // A unit of height costs 3100 orders, 30996 - 27896 from 0 to 1, and five units cost 15500.
    // Higher things thus get lower orders and are drawn behind.
    const std::pair<float, int> cases[] = {{-0.001f, 31000}, {0, 30996}, {1, 27896}, {5, 15496}, {10, -3}};
    for (auto [y, order] : cases) EXPECT_EQ(KTUtilities::GetOrderByY(y), order) << "at " << y;
}

// ---- ways and shapes

TEST(PathsTest, TheShortestWayIsFoundAndEnds) {
    // The nodes keep pointers to each other, so the vector gets its full size first and must not
    // grow afterwards.
    std::vector<GraphNode<char>> nodes(6);
    for (size_t i = 0; i < nodes.size(); ++i) nodes[i].Value = char('a' + i);
    auto join = [&](char a, char b, int distance) { nodes[a - 'a'].AddNeighbour(&nodes[b - 'a'], distance); };
    join('a', 'b', 4);
    join('a', 'c', 1);
    join('c', 'b', 2);
    join('b', 'd', 0);
    join('d', 'e', 0);
    join('e', 'b', 0);
    auto way = [&](char from, char to) {
        std::string names;
        for (auto* node : Dijkstra::FindShortestPathBetween(&nodes[from - 'a'], &nodes[to - 'a'])) names += node->Value;
        return names;
    };
    // Over c the way costs 1 + 2 = 3, less than the direct 4. The places b, d and e form a ring of
    // length zero, in which a careless search could run for ever. To e, the way a-c-b-e costs the
    // same 3 as the expected one, so the test also fixes the choice between equals.
    EXPECT_EQ(way('a', 'b'), "acb");
    EXPECT_EQ(way('d', 'a'), "dbca");
    EXPECT_EQ(way('a', 'e'), "acbde") << "places without a distance between them are no trap";
    EXPECT_EQ(way('a', 'a'), "a");
    LogCapture log;
    EXPECT_EQ(way('a', 'f'), "");
}

TEST(PolygonsTest, TheHullGoesRoundFromTheLowestPoint) {
    // The point in the middle and the one on the lower edge are no corners and drop out. Of the
    // two lowest corners the left one comes first, and the others follow counterclockwise.
    EXPECT_EQ(ConvexHull::MakeConvexHull({{1, 1}, {0.5f, 0.5f}, {0, 1}, {1, 0}, {0, 0}, {0.5f, 0}}),
              (std::vector<Vector2>{{0, 0}, {1, 0}, {1, 1}, {0, 1}}));
    EXPECT_EQ(ConvexHull::MakeConvexHull({{0, 5}, {0, 2}}), (std::vector<Vector2>{{0, 2}, {0, 5}}));
}

TEST(PolygonsTest, WhatIsDrivenStaysInItsAreas) {
    auto area = [](float left, float right) {
        auto* object = GameObject::Create("road");
        object->SetLayer(Layers::Number("L_DRIVABLE_ZONE"));
        object->transform->SetPosition({(left + right) / 2, 0});
        // The areas are 2 high around zero, so the road ends at a height of 1, where the drive
        // towards 9 is stopped below.
        object->Add<BoxCollider2D>()->SetSize({right - left, 2});
    };
    area(0, 5);
    area(5, 10);
    area(12, 20);
    auto road = LayerMask::Of("L_DRIVABLE_ZONE");
    auto drive = [&](Vector2 to, Vector2 from) {
        return PolyNavigation::GetLimitedDestinationInPolygon(to, from, road);
    };
    EXPECT_EQ(drive({8, 0}, {1, 0}).point, Vector2(8, 0)) << "over the seam of two areas";
    EXPECT_NEAR(drive({15, 0}, {1, 0}).point.x, 10, 0.05f) << "not over the gap";
    EXPECT_NEAR(drive({3, 9}, {3, 0}).point.y, 1, 0.05f);
    EXPECT_EQ(drive({3.1f, 0}, {3, 0}).point, Vector2(3.1f, 0));

    auto next = [&](Vector2 to, Vector2 from) {
        return PolyNavigation::GetSlidedDestinationInPolygon(from, drive(to, from), 0.5f, 0.4f, 0.1f, road);
    };
    EXPECT_NEAR(next({3, 0.8f}, {3, 0}).y, 0.4f, 0.01f);
    EXPECT_NEAR(Distance(next({3, 9}, {3, 0.95f}), {3, 0.95f}), 0, 0.01f) << "straight at the edge it stops";
    EXPECT_GT(next({9, 3}, {3, 0.95f}).x, 3.05f) << "aslant it slides along";
}

TEST(PolygonsTest, InsideIsWhollyInside) {
    auto box = [](const char* name, Vector2 at, Vector2 size) {
        auto* object = GameObject::Create(name);
        object->transform->SetPosition(at);
        object->Add<BoxCollider2D>()->SetSize(size);
        return object;
    };
    auto *room = box("room", {0, 0}, {10, 10}), *chair = box("chair", {2, 2}, {1, 1}),
         *door = box("door", {5, 0}, {1, 2});
    EXPECT_TRUE(Physics2DExtensions::IsInsideGameObject(chair, room));
    EXPECT_FALSE(Physics2DExtensions::IsInsideGameObject(room, chair));
    // The door spans 4.5 to 5.5 and the room ends at 5, so half of it sticks out, which is enough
    // for a no.
    EXPECT_FALSE(Physics2DExtensions::IsInsideGameObject(door, room));
    EXPECT_FALSE(Physics2DExtensions::IsInsideGameObject(chair, GameObject::Create("nothing")));
}

// ---- waits

class Waiter : public Component {
    COMPONENT(Waiter, Component)
    Routine Wait(std::shared_ptr<bool> enough) {
        // The routine holds copies of the pointer, in its parameter and in the lambda. The count
        // of 1 at the end of the test shows that both are gone once the routine is over.
        co_await KTWaitForSeconds(0.5f, [enough] { return *enough; });
        ended = Time::FrameCount();
    }

    int ended = 0;
};
DESCRIBE(Waiter);

TEST(WaitsTest, AWaitEndsInTimeOrWhenItIsEnough) {
    auto* waiter = GameObject::Create("waiter")->Add<Waiter>();
    for (int early : {0, 4}) {
        auto enough = std::make_shared<bool>(false);
        int begun = Time::FrameCount();
        waiter->StartRoutine(waiter->Wait(enough));
        Frame::Advance(early);
        *enough = early;
        Frame::Advance(20);
        // Half a second is 15 frames. When the flag is set after 4 frames, the next one ends the
        // wait, hence 5.
        EXPECT_EQ(waiter->ended - begun, early ? 5 : 15);
        EXPECT_EQ(enough.use_count(), 1);
    }
}

// ---- colours and numbers

TEST(ColorsTest, TheColourThatCoversMostComesLast) {
    std::vector<uint8_t> pixels;
    for (int i = 0; i < 64; ++i) {
        // Two of eight columns are red, and the last row has an alpha of only 100. Without that
        // row 14 pixels are red and 42 blue, so blue comes last.
        bool red = i % 8 < 2, hidden = i >= 56;
        pixels.insert(pixels.end(), {uint8_t(red ? 255 : 0), 0, uint8_t(red ? 0 : 255), uint8_t(hidden ? 100 : 255)});
    }
    auto colors = KMeansPredominantColor::Compute(*Texture2D::FromPixels(8, 8, pixels), 2);
    ASSERT_EQ(colors.size(), 2u);
    EXPECT_EQ(colors[0], (Color{1, 0, 0, 1}));
    EXPECT_EQ(colors[1], (Color{0, 0, 1, 1}));
    EXPECT_TRUE(KMeansPredominantColor::Compute(*Texture2D::FromPixels(1, 1, {9, 9, 9, 0}), 3).empty());
}

TEST(NumbersTest, TheRandomizerRepeatsNothing) {
    Randomizer numbers(8, 1);
    std::vector<int> drawn;
    for (int i = 0; i < 8; ++i) drawn.push_back(numbers.getRandom());
    std::sort(drawn.begin(), drawn.end());
    EXPECT_EQ(drawn, (std::vector{1, 2, 3, 4, 5, 6, 7, 8}));
    EXPECT_THROW(numbers.getRandom(), std::out_of_range);
    // getSemi only avoids the number drawn just before, so it still works here, where getRandom
    // has run out and throws.
    for (int i = 0, last = numbers.getSemi(); i < 50; ++i) {
        int next = numbers.getSemi();
        EXPECT_NE(next, last);
        last = next;
    }
    Randomizer one(3, 3);
    EXPECT_EQ(one.getSemi(), 3);
    EXPECT_EQ(one.getSemi(), 3) << "it has no other";
    // 0.29f is a little less than 0.29, so its exact product with 100 is just below 29. Cutting
    // that off would give 28, and the case makes sure that it doesn't happen.
    for (auto [number, decimals, digits] : {std::tuple(1.5f, 2, 150), {3.14159f, 2, 314}, {0.29f, 2, 29}, {7, 1, 70}})
        EXPECT_EQ(Randomizer::normalizeFloat(number, decimals), digits) << number;
}

TEST(NumbersTest, ARangeKnowsWhichEndsBelongToIt) {
    using enum NumberRange::ComparisonMethod;
    NumberRange range(2, 5);
    auto belonging = [&](auto ends) {
        List<int> numbers;
        // The numbers 0 to 7 reach past both ends of the range, so a wrong answer outside it would
        // show as well as one at 2 or 5.
        for (int number = 0; number < 8; ++number)
            if (range.verify(number, ends)) numbers.push_back(number);
        return numbers;
    };
    EXPECT_EQ(belonging(EQ), range.getArray());
    EXPECT_EQ(belonging(EQ_MIN_ONLY), (List<int>{2, 3, 4}));
    EXPECT_EQ(belonging(EQ_MAX_ONLY), (List<int>{3, 4, 5}));
    EXPECT_EQ(belonging(EQ_NONE), (List<int>{3, 4}));
}

}  // namespace
