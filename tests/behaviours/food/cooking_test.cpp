/*
 * Cooks, serves and eats food in a kitchen, mostly by moving things as a player would, and checks
 * pictures, colliders and events at chosen moments. Food passes through states from whole to
 * eaten, and a cooked flag beside them decides on the pictures and on who may eat. Stove, oven,
 * toaster and fire work on it over time, so the waits lie just before or after a change. Eaten or
 * burnt food is only away for a while and then grows back.
 */
#include "behaviours/fire/fire.h"
#include "behaviours/food/plate.h"
#include "kitchen.h"

namespace {

struct CookingTest : KitchenTest {
    static KTEFoodItem* Food(const char* name, Vector2 place) { return AddThing(name, place)->Get<KTEFoodItem>(); }
};

TEST_F(CookingTest, FoodIsEatenBiteByBite) {
    auto* slice = Food("kitchen/Slice", {0, 1});
    auto* mouth = Mouth({4, 4});
    std::vector<float> eaten;
    int consumed = 0;
    // Tells the part that has been eaten. The last bite isn't among these: it is told by
    // OnConsumed, so three bites give two entries, 1/3 and 2/3.
    slice->OnStateChanged.Add(slice, [&](float part) { eaten.push_back(part); });
    slice->OnConsumed.Add(slice, [&](Object*) { ++consumed; });
    slice->eatOnlyIfCooked = true;
    EXPECT_EQ(PictureOf(slice->gameObject), "food/slice");

    Take(slice->gameObject);
    CarryTo(Middle(mouth->gameObject));
    Wait(2);
    EXPECT_EQ(slice->currentState, 2) << "nobody eats it raw";
    slice->isCooked = true;
    // A moment is enough, as the slice has been at the mouth for 2 seconds already and lacked
    // nothing but being cooked.
    Wait(0.1f);
    EXPECT_EQ(PictureOf(slice->gameObject), "food/slice_2");
    CarryTo({0, 4});
    Wait(1);
    CarryTo(Middle(mouth->gameObject));
    // After 0.3 seconds there is no new bite, after 0.3 + 0.8 = 1.1 there is: the time spent at
    // the mouth before doesn't count.
    Wait(0.3f);
    EXPECT_EQ(slice->currentState, 1) << "the wait begins anew";
    Wait(0.8f);
    EXPECT_EQ(PictureOf(slice->gameObject), "food/slice_3");
    Wait(1);
    EXPECT_TRUE(IsAway(slice->gameObject));
    EXPECT_EQ(consumed, 1);
    ASSERT_EQ(eaten.size(), 2u);
    EXPECT_NEAR(eaten[0], 1 / 3.f, 0.001f);
    EXPECT_NEAR(eaten[1], 2 / 3.f, 0.001f);
    Release();
    Wait(33);
    EXPECT_FALSE(IsAway(slice->gameObject));
    EXPECT_EQ(PictureOf(slice->gameObject), "food/slice") << "it grows back whole, and raw";
    EXPECT_FALSE(slice->isCooked);
}

TEST_F(CookingTest, FoodBrownsInASecond) {
    auto* slice = Food("kitchen/Slice", {0, 1});
    auto colour = [&] { return Picture(slice)->GetColor(); };
    auto reach = [&] { return slice->Draggable()->Physics()->DraggableCollider()->Enabled(); };
    int cooked = 0;
    slice->OnCooked.Add(slice, [&](Object*) { ++cooked; });
    // The second call comes while the slice is browning and must not start it anew: OnCooked is
    // heard once.
    for (int i = 0; i < 2; ++i) slice->CookFood();
    Wait(0.5f);
    EXPECT_FALSE(reach());
    EXPECT_LT(colour().g, 0.9f);
    Wait(0.7f);
    EXPECT_TRUE(reach());
    EXPECT_EQ(cooked, 1);
    EXPECT_NEAR(colour().g, 0.5f, 0.01f);
    slice->Reset();
    EXPECT_EQ(colour(), kWhite);

    // Hidden in the middle of browning, the slice counts as cooked at once and gets its collider
    // back.
    slice->CookFood();
    Wait(0.2f);
    slice->SetActive(false);  // like behind the door of an oven
    slice->SetActive(true);
    EXPECT_TRUE(slice->isCooked);
    EXPECT_TRUE(reach()) << "or nobody could ever take it out";

    slice->Reset();
    slice->cookType = KTEFoodItem::CookType::CookWithSprite;
    slice->foodSprites = {Assets::Load<Sprite>("food/dough"), Assets::Load<Sprite>("food/bread")};
    // Reset comes after the new fields, so the slice starts out from them. With this type, cooking
    // swaps the picture at once and there is no browning to wait for.
    slice->Reset();
    slice->CookFood();
    EXPECT_EQ(PictureOf(slice->gameObject), "food/bread");
    EXPECT_EQ(slice->currentState, 0);
}

TEST_F(CookingTest, SomeFoodHasAPlateForItself) {
    auto* dish = AddThing("kitchen/Dish", {0, 1});
    auto plate = PartOf(dish, "Dish/Plate")->Get<KTSocket>();
    auto* cake = Food("kitchen/Cake", {-4, 1});
    auto* slice = Food("kitchen/Slice", {4, 1});
    cake->isOnlyFood = true;
    Put(cake->gameObject, plate->gameObject);
    ASSERT_TRUE(plate->Contains(cake->Draggable()));
    // The cake wants the plate for itself, so the slice is turned away. Once the cake is gone, the
    // same plate takes it.
    Put(slice->gameObject, plate->gameObject);
    EXPECT_EQ(plate->Count(), 1);
    slice->Draggable()->SetWorldPosition({4, 1});
    plate->Discard(cake->Draggable());
    Wait(1);
    EXPECT_TRUE(cake->Draggable()->Physics()->DraggableCollider()->Enabled()) << "it can be taken again";
    Put(cake->gameObject, {-4, 2});
    Put(slice->gameObject, plate->gameObject);
    EXPECT_TRUE(plate->Contains(slice->Draggable()));
}

TEST_F(CookingTest, AnEggIsFriedServedAndEaten) {
    auto* stove = AddThing("kitchen/Stove", {0, 2});
    auto* dish = AddThing("kitchen/Dish", {5, 1});
    auto* pan = AddThing("kitchen/FryingPan", {-3, 1});
    auto* egg = AddThing("kitchen/Egg", {-5, 1});
    auto* fork = AddThing("kitchen/Fork", {7, 1});
    auto* hob = PartOf(stove, "Hob");
    auto* plate = PartOf(dish, "Dish/Plate");
    auto isCooked = [&] { return Value(egg, "KTEEgg.isCooked") == 1; };
    Put(pan, hob);
    ASSERT_TRUE(hob->Get<KTSocket>()->Contains(pan->Get<KTDraggableObject>()));
    Put(egg, PartOf(pan, "Inside"));
    ASSERT_TRUE(egg->transform->IsWithin(pan->transform));
    EXPECT_EQ(PictureOf(egg), "food/egg_fried");
    // Longer than the 3.3 seconds that are enough on a lit stove, so it is the flame that counts
    // and not the time in the pan.
    Wait(4);
    EXPECT_FALSE(isCooked()) << "the stove is off";
    Tap(stove);
    EXPECT_TRUE(PartOf(stove, "Flames/Ring")->ActiveInHierarchy());
    Wait(3.3f);
    EXPECT_TRUE(isCooked());
    auto fire = PartOf(egg, "Fire")->Get<KTEFire>();
    EXPECT_TRUE(fire->IsBurning());

    // Lifting the pan off the hob puts the fire out, which keeps the egg whole for the rest of the
    // test.
    Take(pan);  // just in time: the egg doesn't burn
    EXPECT_FALSE(fire->IsBurning());
    CarryTo(Middle(plate));
    // The egg slides only when the pan is held over the plate for a while: not yet after 0.5
    // seconds, but after 1.3.
    Wait(0.5f);
    EXPECT_FALSE(egg->transform->IsWithin(plate->transform));
    Wait(0.8f);
    EXPECT_TRUE(egg->transform->IsWithin(plate->transform));
    CarryTo({-3, 2});
    Release();

    auto* mouth = Mouth({8, 5});
    // The egg is gone after three forkfuls. The empty text stands for that, as there is no picture
    // left to compare.
    for (auto* left : {"food/egg_fried_2", "food/egg_fried_3", ""}) {
        Take(fork);
        CarryTo(Middle(plate));
        Wait(1.2f);
        EXPECT_TRUE(PartOf(fork, "Pictures/Egg")->ActiveSelf());
        EXPECT_EQ(IsAway(egg) ? "" : PictureOf(egg), left);
        CarryTo(Middle(mouth->gameObject));
        CarryTo(Middle(mouth->gameObject) + Vector2(0.05f, 0));
        EXPECT_FALSE(PartOf(fork, "Pictures/Egg")->ActiveSelf());
        CarryTo({7, 2});
        Release();
        Wait(1);
    }
    // Puts a bite on the fork by hand, because the loop has left it empty.
    PartOf(fork, "Pictures/Egg")->SetActive(true);
    fork->Get<KTDraggableObject>()->DestroyMe();
    EXPECT_FALSE(PartOf(fork, "Pictures/Egg")->ActiveSelf()) << "it is thrown away with the last bite";
    EXPECT_TRUE(IsAway(egg)) << "the next one grows back";
    EXPECT_EQ(plate->Get<KTSocket>()->Count(), 0) << "and has room on the plate";
}

TEST_F(CookingTest, EggsBurnAndBreak) {
    auto* stove = AddThing("kitchen/Stove", {0, 2});
    auto* pan = AddThing("kitchen/FryingPan", {-3, 1});
    auto* egg = AddThing("kitchen/Egg", {-5, 1});
    auto* hob = PartOf(stove, "Hob");
    auto isLocked = [&] { return !pan->Get<KTPhysics>()->DraggableCollider()->Enabled(); };
    Tap(stove);
    Put(egg, PartOf(pan, "Inside"));
    // Here the egg is in the pan before the pan comes to a stove that is already lit; in the test
    // above it was the other way round.
    Put(pan, hob);
    // Well beyond the 3.3 seconds of frying: the egg burns, and the pan can't be taken until that
    // is over.
    Wait(8);
    EXPECT_TRUE(isLocked());
    Tap(stove);  // too late: the egg has burnt
    Wait(3);
    EXPECT_FALSE(isLocked());
    EXPECT_TRUE(IsAway(egg));

    auto* low = AddThing("kitchen/Egg", {5, 1});
    auto* high = AddThing("kitchen/Egg", {8, 1});
    // One egg falls from a height of 3 and stays whole, the other from 6 and breaks.
    Put(low, {5, 3});
    Put(high, {8, 6});
    Wait(1);
    EXPECT_EQ(PictureOf(low), "food/egg");
    EXPECT_EQ(PictureOf(high), "food/egg_broken");
    Wait(3);
    EXPECT_TRUE(IsAway(high));
}

TEST_F(CookingTest, AnOvenBakesBehindItsDoor) {
    auto* stove = AddThing("kitchen/Stove", {0, 2});
    auto* dough = AddThing("kitchen/Dough", {-4, 1});
    auto* door = PartOf(stove, "Door");
    auto* oven = PartOf(stove, "Oven");
    Put(dough, oven);
    EXPECT_FALSE(dough->transform->IsWithin(oven->transform)) << "its door is closed";
    Tap(door);
    Wait(0.5f);
    Put(dough, oven);
    ASSERT_TRUE(dough->transform->IsWithin(oven->transform));
    auto tapDoor = [&] {
        Tap(door);
        Wait(0.5f);
    };
    // Closes the door, and the baking begins. Only the time behind a closed door counts: 1 second
    // gives the second picture, 5 with the door open change nothing, and 3 more after closing it
    // make bread.
    tapDoor();
    Wait(1);
    EXPECT_EQ(PictureOf(dough), "food/dough_2");
    tapDoor();
    Wait(5);
    EXPECT_EQ(PictureOf(dough), "food/dough_2") << "it waits while the door is open";
    tapDoor();
    Wait(3);
    EXPECT_EQ(PictureOf(dough), "food/bread");
    EXPECT_TRUE(dough->Get<KTEFoodItem>()->isCooked);
    tapDoor();
    Put(dough, {-4, 2});
    EXPECT_FALSE(dough->transform->IsWithin(oven->transform));
}

TEST_F(CookingTest, AToasterHoldsWholeSlicesUntilTheyAreBrown) {
    auto* toaster = AddThing("kitchen/Toaster", {0, 1});
    auto* slot = PartOf(toaster, "Slots/Left");
    auto* bitten = AddThing("kitchen/Slice", {-6, 1});
    auto* whole = AddThing("kitchen/Slice", {-4, 1});
    auto isIn = [&](GameObject* slice) { return slot->Get<KTSocket>()->Contains(slice->Get<KTDraggableObject>()); };
    // One bite is enough for the toaster to refuse the slice.
    bitten->Get<KTEFoodItem>()->ConsumeFood();
    Put(bitten, slot);
    EXPECT_FALSE(isIn(bitten));
    Put(whole, slot);
    ASSERT_TRUE(isIn(whole));
    EXPECT_TRUE(whole->Get<KTPhysics>()->DraggableCollider()->IsLocked());
    Take(bitten);
    CarryTo(Middle(slot));
    CarryTo({-6, 2});  // carrying it past the toaster disturbs nobody
    Release();
    Wait(7);
    EXPECT_EQ(PictureOf(whole), "food/slice_toasted");
    Put(whole, {-4, 2});
    // A toasted slice may go in a second time, but doesn't get browner: after one bite, its
    // picture is the second of the toasted ones.
    Put(whole, slot);
    ASSERT_TRUE(isIn(whole));
    Wait(7);
    Put(whole, {-4, 2});
    EXPECT_FALSE(isIn(whole));
    whole->Get<KTEFoodItem>()->ConsumeFood();
    EXPECT_EQ(PictureOf(whole), "food/slice_toasted_2");
    // GetItem takes a bite and returns its picture. The loop ends with the slice, so this keeps
    // the picture of the last bite.
    Ref<Sprite> bite;  // a piece on a fork
    while (!IsAway(whole)) bite = whole->Get<KTEFoodItem>()->GetItem();
    EXPECT_EQ(bite->GetName(), "food/slice_toasted") << "the last one, too";
    Wait(32);
    EXPECT_EQ(PictureOf(whole), "food/slice");
    // Toasting changed the picture of the bites as well, and growing back must undo that.
    EXPECT_EQ(whole->Get<KTEFoodItem>()->foodSprite->GetName(), "food/morsel");
}

TEST_F(CookingTest, FiresGrowShrinkAndGoOutOnce) {
    auto* place = GameObject::CreateAsleep("Fire");
    place->Add<BoxCollider2D>()->SetEnabled(false);
    // Two flames, because the number matters: with a speed of 0.1, one call of Extinguish takes 2
    // * 0.1 from the health of 1 and leaves 0.8.
    for (int i = 0; i < 2; ++i) GameObject::Create("Flame", place->transform)->Add<ParticleSystem>();
    auto* fire = place->Add<KTEFire>();
    fire->extinguishSpeed = 0.1f;
    fire->resetFire = true;
    fire->fireresetDelay = 1;
    int starts = 0, ends = 0;
    fire->OnFireStart.Add(fire, [&](Object*) { ++starts; });
    fire->OnFireEnd.Add(fire, [&](Object*) { ++ends; });
    place->WakeUp();
    fire->FireUp();  // before the fire's own Start
    Wait(1.5f);
    EXPECT_EQ(starts, 1);
    EXPECT_EQ(fire->Within<ParticleSystem>()->startSize.max, 1);
    fire->Extinguish();
    EXPECT_NEAR(fire->fireHealth, 0.8f, 0.001f) << "a step for each flame";
    Wait(2);
    EXPECT_EQ(fire->fireHealth, 1) << "it has come back";
    EXPECT_EQ(starts, 2);
    // Five calls would do. The others hit a fire that is already out and must not end it a second
    // time, and a fire that is fully out doesn't come back after its delay.
    for (int i = 0; i < 10; ++i) fire->Extinguish();
    Wait(3);
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(fire->IsBurning());
    fire->FireUp();
    Wait(1.5f);
    // The slow stop is still running when the fire is lit again. It must be given up, or it would
    // go on taking health.
    fire->StopFire(0.05f);
    Wait(0.5f);
    fire->FireUp();
    Wait(5);
    EXPECT_EQ(fire->fireHealth, 1) << "who lights it anew is the last to be heard";
    fire->StopFire(1);
    Wait(0.5f);

    auto* flame = fire->Within<ParticleSystem>().get();
    // Covers both ways to put a fire out: many calls at once, and a slow stop over time. In both,
    // the end is told once, the health stops at exactly 0 and the flame shrinks to nothing from
    // its own size of 1.4.
    for (bool atOnce : {true, false}) {  // lit by a script that has its own flames, and gives the fire only health
        ends = 0;
        fire->fireHealth = 1;
        flame->startSize = 1.4f;
        // Little health is left for the slow stop, so that it is over within the 2 seconds of
        // waiting.
        if (!atOnce) fire->fireHealth = 0.15f;
        if (atOnce)
            for (int i = 0; i < 10; ++i) fire->Extinguish();
        else
            fire->StopFire(0.05f);
        Wait(2);
        EXPECT_EQ(ends, 1) << atOnce;
        EXPECT_EQ(fire->fireHealth, 0);
        EXPECT_EQ(flame->startSize.max, 0);
    }
}

}  // namespace
