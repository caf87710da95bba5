#include <gtest/gtest.h>

#include "core/game/utilities.h"
#include "core/objects/clickable.h"
#include "core/town.h"

namespace {

struct ReleaseTest : testing::Test, Town {
    static std::string Ground(KTDraggableObject* thing) {
        auto parent = thing->transform->Parent();
        return parent ? parent->gameObject->name : "";
    }
};

TEST_F(ReleaseTest, ThingsComeToRestWhereTheyFall) {
    Shelf({0, 4}, 4, 7);
    auto* cup = Thing("cup", {-6, 1});
    auto* jug = Thing("jug", {-8, 1});
    Frame::Advance();
    struct {
        Vector2 to;
        float bottom;
        const char* ground;
    } cases[] = {
        {{0.5f, 8}, 4.01f, "Shelf"},              // falls onto the shelf
        {{1.8f, 8}, 4.01f, "Shelf"},              // with one foot in the air
        {{2.3f, 8}, 0.21f, "Edge of the floor"},  // past the shelf, to the near edge of the floor
        {{5, 1.2f}, 0.95f, "Floor"},              // stays where it was put on the floor
        {{6, -0.5f}, 0.46f, "Floor"},             // from below the floor onto it
        {{0.5f, 4.1f}, 3.9f, "Shelf"},            // a little into the board
        {{0.5f, 4}, 4.01f, "Shelf"},              // deeper: the board pushes it out
    };
    for (auto& [to, bottom, ground] : cases) {
        Drag(cup->WorldPosition(), to);
        Frame::Advance(35);
        EXPECT_NEAR(cup->Physics()->SupportBottom(), bottom, 0.02f) << to.x << " " << to.y;
        EXPECT_EQ(Ground(cup), ground) << to.x << " " << to.y;
        Vector2 rest = cup->WorldPosition();
        Frame::Advance(60);
        EXPECT_EQ(cup->WorldPosition(), rest) << "nothing slides or trembles";
    }
    Drag(jug->WorldPosition(), {0.6f, 8});
    Frame::Advance(35);
    EXPECT_NEAR(jug->Physics()->SupportBottom(), 4.01f, 0.02f) << "things stand in front of each other";
    EXPECT_GT(jug->SortingOrder(), cup->SortingOrder());
}

TEST_F(ReleaseTest, AFlickThrowsInAnArc) {
    auto* ball = Thing("ball", {-4, 1});
    Frame::Advance();
    Press(ball->WorldPosition());
    Move(ball->WorldPosition(), ball->WorldPosition() + Vector2(3, 4.5f), 4);
    Input::Release(0);
    float start = ball->WorldPosition().y;
    float top = start;
    for (int i = 0; i < 60; ++i) {
        Frame::Advance();
        top = std::max(top, ball->WorldPosition().y);
    }
    EXPECT_GT(top, start + 1);
    EXPECT_LT(top, start + 4);
    EXPECT_GT(ball->WorldPosition().x, 1);
    EXPECT_LT(ball->WorldPosition().x, 12);
    EXPECT_NEAR(ball->Physics()->SupportBottom(), 0.21f, 0.02f);
}

TEST_F(ReleaseTest, WhatSlidesOffAShelfBelongsToItNoMore) {
    auto* shelf = Shelf({0, 4}, 2);
    auto* ball = Thing("ball", {-6, 1});
    Frame::Advance();
    for (bool isCarried : {false, true}) {  // by a thing that stands on the edge of the floor itself
        if (isCarried) shelf->transform->SetParent(GameObject::Find("Edge of the floor")->transform);
        shelf->transform->SetLocalEuler({});
        Drag(ball->WorldPosition(), {0, 5});
        Frame::Advance(30);
        EXPECT_EQ(Ground(ball), "Shelf");
        shelf->transform->SetLocalEuler({0, 0, -6});  // like a swing
        ball->Physics()->SetVelocity({8, 0});
        Frame::Advance(60);
        EXPECT_EQ(Ground(ball), "Edge of the floor");
        EXPECT_NEAR(ball->LocalRotation(), 0, 0.1f);
    }
}

// A thing that hangs over the edge would lie on the floor when the town is opened again.
TEST_F(ReleaseTest, NothingStaysBeyondTheEdgeOfAShelf) {
    Shelf({0, 4}, 2);
    auto* ball = Thing("ball", {-6, 1});
    Frame::Advance();
    Drag(ball->WorldPosition(), {1.03f, 5});
    Frame::Advance(60);
    ASSERT_EQ(Ground(ball), "Shelf");
    EXPECT_LT(ball->WorldPosition().x, 1);
}

// A thing is dropped over somebody who stands lower. It falls past the shelves behind this person, but not past those
// in front.
TEST_F(ReleaseTest, AThingFallsToThoseWhoWaitForIt) {
    for (bool isInFront : {false, true}) {
        auto* shelf = Shelf({0, 3}, 4, isInFront ? 30000 : 0);
        auto* doll = Thing("doll", {0, 1}, {}, {1, 3});
        doll->SetSortingOrder(27000);
        auto* cup = Thing("cup", {-6, 1});
        int landings = 0;
        cup->OnGroundPlaced.Add(cup, [&](Object*, Collider2D*) { ++landings; });
        cup->OnGroundDroped.Add(cup, [&](Object*, const Collision2D&) { ++landings; });
        Frame::Advance();
        Drag(cup->WorldPosition(), {0, 3.6f});
        EXPECT_EQ(landings, 0);
        Frame::Advance(40);
        EXPECT_EQ(landings, 1) << "whoever falls has to hear of it";
        EXPECT_NEAR(cup->Physics()->SupportBottom(), isInFront ? 3 : 1, 0.15f);
        EXPECT_EQ(Ground(cup), isInFront ? "Shelf" : "Floor");
        for (auto* thing : {shelf->gameObject, doll->gameObject, cup->gameObject}) DestroyNow(thing);
    }
}

// A dish that may break asks which floor is below when it is let go.
TEST_F(ReleaseTest, WhoAsksForTheSurfaceDoesntChangeTheFall) {
    auto* seat = Socket("Seat", {0, 3.6f}, "Cake", {3, 1});
    Shelf({0, 3}, 4)->onCollisionGo = seat;
    Thing("doll", {0, 1}, {}, {1, 3})->SetSortingOrder(27000);
    auto* cup = Thing("cup", {-6, 1});
    cup->OnPointerUp.Add(cup, [&](Object*, Vector2) { cup->Physics()->PlacementHit(); });
    Frame::Advance();
    Drag(cup->WorldPosition(), {0, 3.6f});
    Frame::Advance(40);
    EXPECT_EQ(Ground(cup), "Floor");
}

TEST_F(ReleaseTest, AThingStaysOnTheFloorBehindSomebodyBelowTheView) {
    GameObject::Find("Floor")->Get<PolygonCollider2D>()->SetPoints({{-19, -1}, {19, -1}, {19, 2}, {-19, 2}});
    Thing("doll", {5, -0.3f}, {}, {1, 3})->SetSortingOrder(31000);
    auto* cup = Thing("cup", {-6, 1});
    Frame::Advance();
    Drag(cup->WorldPosition(), {5, 1.2f});
    Frame::Advance(40);
    EXPECT_EQ(Ground(cup), "Floor");
    EXPECT_NEAR(cup->Physics()->SupportBottom(), 0.95f, 0.02f);
}

// A thing falls past somebody in a high seat, down to the floor in front of the seat.
TEST_F(ReleaseTest, AThingIsDrawnWhereItLands) {
    Thing("doll", {0, 3}, {}, {1, 3});
    auto* cup = Thing("cup", {-6, 1});
    Frame::Advance();
    Drag(cup->WorldPosition(), {0, 3.8f});
    Frame::Advance(60);
    EXPECT_LT(cup->Physics()->SupportBottom(), 1);
    EXPECT_NEAR(cup->SortingOrder(), KTUtilities::GetOrderByY(cup->Physics()->SupportBottom()), 100);

    Drag(cup->WorldPosition(), {0, 3.8f});
    Frame::Advance(2);
    Drag(cup->WorldPosition(), {5, 1.2f});
    Frame::Advance(10);
    EXPECT_NEAR(cup->SortingOrder(), KTUtilities::GetOrderByY(cup->Physics()->SupportBottom()), 100) << "caught";
}

TEST_F(ReleaseTest, ThingsStayInTheirRoom) {
    auto* cup = Thing("cup", {-15, 1});
    KTCameraManager::Instance()->GoToRoom("Home", 0);
    Frame::Advance();
    Drag(cup->WorldPosition(), {-19.7f, 6});
    EXPECT_NEAR(cup->WorldPosition().x, -20 + 0.5f, 0.01f);

    Press(cup->WorldPosition());
    Move(cup->WorldPosition(), {-17, 2}, 5);
    Move({-17, 2}, {-18.8f, 6}, 4);
    Input::Release(0);
    float least = 0;
    for (int i = 0; i < 90; ++i, least = std::min(least, cup->Physics()->DraggableCollider()->GetBounds().Min().x))
        Frame::Advance();
    EXPECT_NEAR(least, -20, 0.02f) << "thrown against the wall, it shows all of itself";
}

// A thing isn't lost behind a car, because it comes in front of the car. Nor is it lost below an arrow, which is in
// front of everything.
TEST_F(ReleaseTest, NothingIsLostBehindWhatStandsThere) {
    auto place = [](const char* name, Vector2 at, int order) {
        Area<KTClickableObject>(name, at, [](auto*) {}, {3, 1.6f})->SetSortingOrder(order);
    };
    place("Car", {0, 1}, KTUtilities::GetOrderByY(1));
    place("Arrow", {6, 1}, 31500);
    auto* doll = Thing("doll", {-6, 1}, {}, {0.5f, 2.5f});
    auto* cup = Thing("cup", {-4, 1});
    Frame::Advance();
    Drag(cup->WorldPosition(), {0, 1.5f});
    Frame::Advance(10);
    EXPECT_NEAR(cup->Physics()->SupportBottom(), 0.9f, 0.01f);
    EXPECT_EQ(KTCameraManager::Instance()->GetObjectAtPosition(cup->WorldPosition()), cup);
    cup->ResetTo({0, 1.5f});  // it comes home, and its place on the car is taken
    Frame::Advance(10);
    EXPECT_NEAR(cup->Physics()->SupportBottom(), 0.9f, 0.01f);
    Drag(cup->WorldPosition(), {6, 1});
    Frame::Advance(10);
    EXPECT_LT(cup->WorldPosition().x, 4.5f);
    EXPECT_EQ(Ground(cup), "Floor");
    Drag(cup->WorldPosition(), {6, 5});  // the cup falls there
    Frame::Advance(60);
    EXPECT_LT(cup->WorldPosition().x, 4.5f);
    EXPECT_FALSE(cup->IsFalling());
    Drag(doll->WorldPosition() + Vector2(0, 0.5f), {0, 3});
    Frame::Advance(10);
    EXPECT_GT(doll->Physics()->SupportBottom(), 1) << "who looks over it may stay there";
}

// A finger that lay still puts a thing back where it was. When that place is in the air, the thing falls, though the
// finger let it go just above the floor.
TEST_F(ReleaseTest, WhatIsPutBackIntoTheAirFalls) {
    auto* cup = Thing("cup", {0, 4});
    cup->SetPointerOffset({0, -3});
    Frame::Advance();
    Press(cup->WorldPosition());
    Frame::Advance(10);
    ASSERT_NEAR(cup->Physics()->SupportBottom(), 1, 0.01f);
    Release();
    Frame::Advance(60);
    EXPECT_NEAR(cup->Physics()->SupportBottom(), 0.21f, 0.02f);
}

// A finger loses its thing like this when the town is paused.
TEST_F(ReleaseTest, WhatIsDroppedByForceLiesStill) {
    Thing("doll", {0, 0.5f}, {}, {1, 3});
    auto* cup = Thing("cup", {-6, 1});
    Frame::Advance();
    Press(cup->WorldPosition());
    Move(cup->WorldPosition(), {0, 1.5f}, 10);
    KTCameraManager::Instance()->DropAllObjects();
    Release();
    Frame::Advance(60);
    EXPECT_EQ(Ground(cup), "Floor");
    EXPECT_FALSE(cup->IsFalling());
}

// A thing is let go at the lower edge of the screen, over somebody who stands only a little lower.
TEST_F(ReleaseTest, NothingFallsPastTheFloor) {
    auto* carpet = Surface("Carpet", "L_FLOOR");
    carpet->Add<PolygonCollider2D>()->SetPoints({{25, 0}, {55, 0}, {55, 2}, {25, 2}});
    carpet->Add<KTPlacementCollider>();
    auto* edge = Surface("Edge of the carpet", "L_FLOOR");
    edge->Add<EdgeCollider2D>()->SetPoints({{25, 0.07f}, {55, 0.07f}});
    edge->Add<KTPlacementCollider>();
    Thing("doll", {36, 0.0005f}, {}, {1, 3});
    auto* cup = Thing("cup", {42, 1}, {}, {0.5f, 0.1f});
    KTCameraManager::Instance()->GoToRoom("Cellar", 0.5f);
    Frame::Advance();
    Drag(cup->WorldPosition(), {36, 0.05f + 0.003f});
    Frame::Advance(60);
    EXPECT_NEAR(cup->Physics()->SupportBottom(), 0.06f, 0.05f);
}

// Somebody in the menu strip has dropped them. The strip's people wait far outside of all rooms.
TEST_F(ReleaseTest, WhatFallsOutsideOfAllRoomsComesHome) {
    auto* cup = Thing("cup", {-5, 1});
    auto* foreignCup = Thing("foreign cup", {-8, 1});
    Frame::Advance();
    foreignCup->startXPos = 500;  // there is no room
    for (auto* thing : {cup, foreignCup}) {
        thing->SetWorldPosition({-1000, -100});
        thing->BeginDrop();
    }
    Frame::Advance(60);
    EXPECT_NEAR(cup->WorldPosition().x, -5, 0.1f);
    EXPECT_EQ(Ground(cup), "Floor");
    EXPECT_NEAR(foreignCup->WorldPosition().x, 0, 0.1f) << "in the middle of a room";
}

// A finger that lay still puts a thing back where it was, but not into a room that another finger has left meanwhile.
TEST_F(ReleaseTest, ThingsComeAlongIntoAnotherRoom) {
    auto* cup = Thing("cup", {-5, 1});
    cup->OnTapped.Add(cup, [](Object*, Vector2) {});  // so that the cup is lifted only a moment after the touch
    Frame::Advance();
    Press(cup->WorldPosition());
    KTCameraManager::Instance()->GoToRoom("Cellar", 0);
    Frame::Advance(15);
    Release();
    Frame::Advance(10);
    EXPECT_GT(cup->WorldPosition().x, 20);
}

// A surface may hand the things that land on it to a socket. When the socket has no room, the search for a surface goes
// on below. In an older build this search never ended.
TEST_F(ReleaseTest, WhoWouldSitOnATakenSeatFallsPastIt) {
    const KTSocketTag sits{KTTagsDefinitions::DefaultSocketTags::CharSitArea};
    auto* seat = Socket("Seat", {0, 4.6f}, sits.socketTag.name.c_str(), {1, 1});
    Shelf({0, 4}, 3)->onCollisionGo = seat;
    auto* sitter = Thing("sitter", {-4, 1}, {sits});
    auto* guest = Thing("guest", {-6, 1}, {sits});
    auto* book = Thing("book", {-8, 1});
    Frame::Advance();
    auto falls = [this](KTDraggableObject* thing) {
        Drag(thing->WorldPosition(), {0, 8});
        Frame::Advance(60);
        return Ground(thing);
    };
    seat->Collider()->Lock();
    EXPECT_EQ(falls(guest), "Edge of the floor") << "it is locked";
    seat->Collider()->Unlock();
    EXPECT_EQ(falls(sitter), "Seat");
    EXPECT_EQ(falls(guest), "Edge of the floor") << "nobody stands on a lap";
    EXPECT_EQ(falls(book), "Shelf") << "other things lie there";
    seat->Remove(sitter);
    sitter->SetWorldPosition({-4, 1});
    EXPECT_EQ(falls(guest), "Seat") << "it is free again";
}

TEST_F(ReleaseTest, ATrayTakesWhatFitsAndCarriesTheRest) {
    auto* places = Socket("Places", {0, 4.6f}, "Dish", {3, 1});
    places->maxAcceptedItems = 2;
    places->ignoreWhenFull = true;
    Shelf({0, 4}, 3)->onCollisionGo = places;
    for (const char* ground : {"Places", "Places", "Shelf"}) {
        auto* dish = Thing("dish", {-6, 1}, {{"Dish"}});
        Frame::Advance();
        Drag(dish->WorldPosition(), {0, 8});
        Frame::Advance(60);
        EXPECT_EQ(Ground(dish), ground);
    }
}

TEST_F(ReleaseTest, TheSearchForASurfaceEnds) {
    auto* small = Area<KTSocket>("Slot", {8, 6}, [](auto* s) { s->RemoveIfDraggableIsBigger = true; }, {0.2f, 0.2f});
    for (float y : {4.f, 5.f, 5.f, 6.f}) Shelf({0, y}, 4)->onCollisionGo = small;
    auto* cup = Thing("cup", {0, 7});
    auto* jug = Thing("jug", {1, 7});
    Frame::Advance();
    Landing landing = cup->Physics()->PlacementHit();
    EXPECT_NEAR(landing.surface->WorldPosition().y, 5.9f, 0.01f);
    EXPECT_NEAR(landing.bottom, 2, 0.01f) << "where it will come to rest";
    cup->BeginDrop();
    jug->Physics()->PlacementHit();
    jug->Physics()->SetKinematic(false);
    Frame::Advance(45);
    EXPECT_NEAR(cup->Physics()->SupportBottom(), 0.2f, 0.05f);
    EXPECT_NEAR(jug->Physics()->SupportBottom(), 0.2f, 0.05f) << "the search is enough to pass them";
}

// One thing would hide the other.
TEST_F(ReleaseTest, TwoOfAKindArentPutInsideEachOther) {
    Shelf({0, 3}, 4);
    auto* cup = Thing("cup", {-4, 1});
    auto* other = Thing("cup", {4, 1});
    Frame::Advance();
    for (auto* one : {cup, other}) {
        Drag(one->WorldPosition(), {0, 4});
        Frame::Advance(40);
        EXPECT_GT(one->WorldPosition().y, 2.5f);
    }
    EXPECT_GT(std::abs(cup->WorldPosition().x - other->WorldPosition().x), 0.1f);
}

}  // namespace
