/*
 * Checks how liquid moves between vessels: poured from bottles, kettles and machines, drunk by
 * mouths, mixed in colour and slopping about. The level of a KTELiquidItem is its scale, from 0
 * for empty up to 1, and Fill and Pour report whether the whole amount went in or came out. Some
 * tests call these methods directly for exact numbers. Others carry vessels by touch and allow a
 * tolerance, because there the level depends on the number of frames that passed.
 */
#include "behaviours/food/vessels.h"
#include "behaviours/food/water_filler.h"
#include "kitchen.h"

namespace {

struct DrinksTest : KitchenTest {
    // Gives the common base class, which is enough for level, colour and socket, whether the
    // template is a bottle, a glass or a bowl.
    static KTELiquidItem* Vessel(const char* name, Vector2 place) {
        return AddThing(name, place)->Get<KTELiquidItem>();
    }
    static constexpr Color kRed{1, 0, 0, 1}, kBlue{0, 0, 1, 1};
};

TEST_F(DrinksTest, ABottlePoursUntilTheGlassIsFull) {
    auto* bottle = Vessel("kitchen/Bottle", {-4, 1});
    auto* glass = Vessel("kitchen/Glass", {2, 1});
    auto pictures = bottle->Draggable()->Sprites();
    auto stream = bottle->Within<ParticleSystem>();
    bool hasFlowed = false;
    Take(bottle->gameObject);
    CarryTo(Middle(glass->waterSocket->gameObject));
    Wait(0.1f);
    EXPECT_EQ(pictures->LocalRotation(), 0) << "it waits a little";
    // Watches every frame, since the stream runs during just a part of the pouring. Frames without
    // it are skipped, and hasFlowed makes sure that the checks inside ran at least once.
    for (int frame = 0; frame < 150; ++frame) {
        Frame::Advance();
        if (!stream->IsEmitting()) continue;
        hasFlowed = true;
        EXPECT_GT(pictures->LocalRotation(), 60);
        Vector2 spout = stream->transform->Position();
        Vector2 rim = glass->waterSocket->WorldPosition();
        EXPECT_LT(std::abs(spout.x - rim.x), 0.1f) << "the stream meets the glass";
        EXPECT_GT(spout.y, rim.y);
    }
    EXPECT_TRUE(hasFlowed);
    EXPECT_TRUE(glass->IsFilled());
    EXPECT_EQ(glass->color, bottle->color) << "there was nothing to mix with";
    // Filling one glass costs the bottle about a quarter of its content.
    EXPECT_NEAR(bottle->scale, 0.75f, 0.051f);
    EXPECT_NEAR(pictures->LocalRotation(), 0, 0.01f);
    CarryTo({-4, 2});
    Release();
    Wait(1);

    auto* mouth = Mouth({6, 4});
    Take(glass->gameObject);
    CarryTo(Middle(mouth->gameObject));
    Wait(0.9f);
    // One sip takes about a quarter, too, and less than a second allows for a single one. Three
    // more seconds finish the glass.
    EXPECT_NEAR(glass->scale, 0.75f, 0.06f);
    Wait(3);
    EXPECT_TRUE(glass->IsEmpty());
    EXPECT_TRUE(glass->waterSocket->Collider()->Enabled()) << "it can be filled again";
    Release();
}

// A colour is mixed in when it differs from the one that came last. More of the same red changes
// nothing, or a steady stream would shift the colour with every frame.
TEST_F(DrinksTest, ColoursMixOnceForEachThatComes) {
    auto* bowl = Vessel("kitchen/Bowl", {0, 1});
    bowl->Fill(0.1f, kClear);
    Color white = bowl->color;
    bowl->Fill(0.1f, kRed);
    Color pink = KTELiquidItem::CombineColors(white, kRed);
    EXPECT_EQ(bowl->color, pink);
    bowl->Fill(0.1f, kRed);
    EXPECT_EQ(bowl->color, pink);
    bowl->Fill(0.1f, kBlue);
    EXPECT_EQ(bowl->color, KTELiquidItem::CombineColors(pink, kBlue));
    // Four fills of 0.1 make 0.4, so the first 0.5 fits and gives 0.9. The second would give 1.4,
    // so Fill returns false and the level stops at 1.
    EXPECT_TRUE(bowl->Fill(0.5f));
    EXPECT_FALSE(bowl->Fill(0.5f));
    EXPECT_EQ(bowl->scale, 1);
    // Asking for 2 is more than any level, so this empties the bowl and returns false. The next
    // colour is then taken as it is, with nothing to mix it with.
    EXPECT_FALSE(bowl->Pour(2));
    bowl->Fill(0.1f, kBlue);
    EXPECT_EQ(bowl->color, kBlue) << "nothing is left of the red";
}

TEST_F(DrinksTest, ACupTellsOnceThatItIsFull) {
    auto* cup = AddThing("kitchen/Glass", {0, 1})->Get<KTECup>().get();
    int full = 0;
    cup->OnIsFull.Add(cup, [&](Object*) { ++full; });
    cup->FillAll(0.05f, kRed);
    Wait(0.5f);
    // FillAll works over time: after half a second the cup is about half full.
    EXPECT_NEAR(cup->scale, 0.5f, 0.11f);
    // Filling is long finished by then, and the event must still have come just once.
    Wait(3);
    EXPECT_EQ(full, 1);
    EXPECT_FALSE(cup->waterSocket->Collider()->Enabled()) << "nobody pours into a full cup";
    cup->Drink();
    EXPECT_TRUE(cup->waterSocket->Collider()->Enabled());
}

// A bottle in view stays empty however long one waits. It has to be out of sight to be refilled,
// so that nobody sees the level jump.
TEST_F(DrinksTest, ABottleIsFullAgainWhenNobodyLooks) {
    auto* bottle = Vessel("kitchen/Bottle", {0, 1});
    int consumed = 0;
    static_cast<KTEBottle*>(bottle)->onConsumed.Add(bottle, [&] { ++consumed; });
    bottle->Pour(2);
    Wait(4);
    EXPECT_TRUE(bottle->IsEmpty());
    EXPECT_EQ(consumed, 1);
    bottle->SetWorldPosition({15, 1});
    Wait(4);
    EXPECT_EQ(bottle->scale, 1);
}

TEST_F(DrinksTest, ACupNeverHoldsMoreThanItsWhole) {
    auto* cup = AddThing("kitchen/Glass", {0, 1})->Get<KTECup>().get();
    // 0.93 and 0.05 make 0.98, which is below 1, yet the cup already counts as full and its level
    // is set to maxScale.
    cup->SetLevel(0.93f);
    EXPECT_FALSE(cup->Fill(0.05f, kRed)) << "the last drops don't fit";
    EXPECT_EQ(cup->scale, cup->maxScale);
}

// The machine runs with or without a vessel. Without one a puddle grows; with one the water goes
// into it, and the machine stops by itself when the vessel is full.
TEST_F(DrinksTest, AMachineFillsWhatStandsBelow) {
    auto* machine = AddThing("kitchen/Dispenser", {0, 2});
    auto* tray = PartOf(machine, "Tray");
    auto* glass = Vessel("kitchen/Glass", {-4, 1});
    auto filler = machine->Get<KTEWaterFiller>();
    auto* puddle = PartOf(machine, "Puddle")->transform;
    Tap(PartOf(machine, "Red"));
    EXPECT_TRUE(filler->isPlaying);
    Wait(1);
    EXPECT_NEAR(puddle->LocalScale().x, 0.5f, 0.01f);
    Put(glass->gameObject, tray);
    Wait(0.3f);
    EXPECT_GT(glass->scale, 0) << "the water runs into it";
    EXPECT_EQ(glass->color, filler->buttons[0].color);
    int presses = 0;
    // Counts the presses of the blue button. The tap is the first, and the machine makes the
    // second itself when it stops, to bring the button up again.
    filler->buttons[2].button->OnPointerDown.Add(machine, [&](auto&&...) { ++presses; });
    Tap(PartOf(machine, "Blue"));
    Wait(0.1f);
    // Blue is chosen while the red water is running, so the glass changes its colour without the
    // machine being stopped first.
    EXPECT_NE(glass->color, filler->buttons[0].color);
    Wait(2);
    EXPECT_EQ(presses, 2) << "a button that stays down comes up again";
    EXPECT_TRUE(glass->IsFilled());
    EXPECT_FALSE(filler->isPlaying);
    EXPECT_EQ(puddle->LocalScale().x, 0);

    Tap(PartOf(machine, "Blue"));
    EXPECT_FALSE(filler->isPlaying) << "there is no room in it";
    Put(glass->gameObject, {-4, 2});
    // With nothing below, the first tap starts the machine and the second one on the same button
    // stops it.
    Tap(PartOf(machine, "Red"));
    Tap(PartOf(machine, "Red"));
    EXPECT_FALSE(filler->isPlaying);
}

TEST_F(DrinksTest, AKettleFillsACupThatBreaksWhenItFalls) {
    auto* kettle = AddThing("kitchen/Kettle", {-5, 1});
    auto* cup = AddThing("kitchen/CoffeeCup", {2, 1});
    auto* rail = AddThing("kitchen/CoffeeRail", {6, 6});
    auto hook = PartOf(rail, "3")->Get<KTSocket>();
    auto coffee = [&] { return PartOf(cup, "Pictures/Coffee")->transform->LocalScale().x; };
    Put(cup, hook->gameObject);
    EXPECT_EQ(hook->Count(), 1);
    Put(cup, {2, 2});
    Take(kettle);
    // The distance from the kettle's origin to its spout. Taking it off the target brings the
    // spout, and not the middle of the kettle, 0.3 above the cup.
    Vector2 spout = Vector2(PartOf(kettle, "Spout")->transform->Position() - kettle->transform->Position());
    CarryTo(Middle(PartOf(cup, "Opening")) - spout + Vector2(0, 0.3f));
    Wait(0.5f);
    float some = coffee();
    EXPECT_GT(some, 0.05f);
    EXPECT_LT(some, 0.6f);
    CarryTo({-5, 2});
    some = coffee();
    Wait(0.5f);
    EXPECT_EQ(coffee(), some);
    Release();
    // The same hook took the cup when it was empty. With coffee in it the cup is refused.
    Put(cup, hook->gameObject);
    EXPECT_EQ(hook->Count(), 0) << "it would spill";

    // Let go at height 6, the cup falls far enough to break. It is away a few seconds later and
    // comes back with its whole picture and no coffee.
    Put(cup, {2, 6});
    Wait(1);
    EXPECT_EQ(Value(cup, "KTECoffeeCup.isBroken"), 1);
    Wait(7);
    EXPECT_TRUE(IsAway(cup));
    Wait(33);
    EXPECT_EQ(PictureOf(cup), "kitchen/coffee_cup");
    EXPECT_EQ(coffee(), 0);
}

// The sign of shake is opposite to the movement: carrying to the right makes it negative, to the
// left positive. It settles at exactly 0 within half a second of rest, whether the glass is held
// or let go.
TEST_F(DrinksTest, LemonadeSlopsAgainstTheMovement) {
    auto* glass = AddThing("picnic/Lemonade", {0, 1});
    auto shake = [&] { return Value(glass, "KTEGlass.shake"); };
    Take(glass);
    CarryTo({4, 2});
    EXPECT_LT(shake(), -0.03f);
    Wait(0.5f);
    EXPECT_EQ(shake(), 0);
    CarryTo({0, 2});
    EXPECT_GT(shake(), 0.03f);
    Release();
    Wait(0.5f);
    EXPECT_EQ(shake(), 0);
}

}  // namespace
