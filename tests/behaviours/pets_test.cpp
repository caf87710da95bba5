/*
 * Plays with pets from the templates in a bare town and checks their poses, clothes, colours, dirt
 * and meals. Pet and PutOn prepare a pet and dress it without a finger, while other steps press,
 * move and release one like a player. What is seen during a touch is often only a preview, so
 * several tests look before and after Release. Frames have to pass between steps, 30 to a second.
 * The last test sets every kind in rows and saves a picture of them.
 */
#include <gtest/gtest.h>

#include "behaviours/food/liquid_item.h"
#include "behaviours/pets/pet_data_holder.h"
#include "behaviours/pets/wearable.h"
#include "core/town.h"
#include "engine/scene/content.h"

namespace {

using enum CharState;
using Kind = KTEPetController::PetBodyType;

// Each name is also that of a template below pets/, which Pet loads.
constexpr const char* kKinds[] = {"Dog", "Cat", "Hamster", "Bird", "Lizard", "Sloth", "Bunny"};

struct PetsTest : testing::Test, Town {
    static GameObject* Place(const std::string& name, Vector2 place) {
        return Instantiate(Content::Template("pets/" + name), Vector3(place));
    }

    // The dirt is reset only after the first frames, so tests begin with a pet that has none and
    // add it themselves where they need it.
    static KTEPetController* Pet(const std::string& kind, Vector2 place) {
        auto* pet = Place(kind, place)->Get<KTEPetController>().get();
        Frame::Advance(3);
        pet->ResetDirtPatterns();
        return pet;
    }

    // Tries the places in this order and uses the first one whose tag the thing carries and which
    // it doesn't ignore. If there is none, the thing is destroyed at once and the result is null,
    // so nothing is left lying in the scene.
    static KTEPetWearable* PutOn(KTEPetController* pet, const std::string& name) {
        auto* thing = Place("wear/" + name, pet->WorldPosition())->Get<KTEPetWearable>().get();
        auto& places = pet->socketData;
        for (auto& socket :
             {places.hat, places.shoesFront, places.shoesBack, places.outfit, places.neck, places.glasses}) {
            if (thing->Draggable()->ContainsSocketTag(socket->socketTag) && !thing->ShouldIgnoreSocket(socket))
                return socket->Receive(thing->Draggable()) ? thing : nullptr;
        }
        DestroyNow(thing->gameObject);
        return nullptr;
    }
};

TEST_F(PetsTest, StandSitAndSleepWhereTheyArePut) {
    auto* dog = Pet("Dog", {-4, 1});
    auto* seat = Socket("Seat", {0, 2}, "Pets\\PetSitArea");
    auto* basket = Socket("Basket", {6, 1.5f}, "Default\\CharSleepAreaRight");
    // The outline is the area in which the pet can be touched, and it is compared point by point
    // with the one it had when standing.
    auto outline = [&] { return dog->Get<PolygonCollider2D>()->Points(); };
    auto looks = [&] { return dog->visualData.bodyRenderers[0]->GetSprite()->GetName(); };
    auto standing = outline();

    Press({-4, 1.5f});
    Move({-4, 1.5f}, {-6, 3}, 6);
    EXPECT_EQ(dog->Scale().x, -1) << "it looks where it is carried";
    Move({-6, 3}, {0, 2.3f}, 10);
    Frame::Advance(3);
    // Over the seat the picture already shows the sitting pose, but the outline stays that of a
    // standing dog until the finger lets go.
    EXPECT_EQ(looks(), "pets/dog/sit") << "a look at how it would sit";
    EXPECT_EQ(dog->Scale().x, 1);
    EXPECT_EQ(outline(), standing);
    Release();
    Frame::Advance(10);
    EXPECT_TRUE(seat->Contains(dog->DraggableObject()));
    EXPECT_EQ(dog->charState(), Sitting);
    EXPECT_NE(outline(), standing);

    Drag(dog->WorldPosition() + Vector2(0, 1), {6, 1.9f});
    EXPECT_TRUE(basket->Contains(dog->DraggableObject()));
    // Lying in the basket, the dog has its standing outline back and not the one from the seat.
    EXPECT_EQ(outline(), standing);
    EXPECT_EQ(dog->charState(), Sleeping);
    Frame::Advance(30 * 12);
    EXPECT_FALSE(dog->visualData.AreEyesOpen()) << "it has fallen asleep";

    auto* bird = Pet("Bird", {-4, 1});
    Press({-4, 1.5f});
    Move({-4, 1.5f}, {-6, 3}, 6);
    // The way is the same as the dog's, to the left, but a bird's picture needs no mirroring for
    // that, so its scale stays at 1.
    EXPECT_EQ(bird->Scale().x, 1) << "birds look to the left by themselves";
    Release();
}

TEST_F(PetsTest, KeepTheirMouthsWhereTheyAre) {
    auto* cat = Pet("Cat", {0, 1});
    auto mouth = cat->socketData.mouth;
    Vector2 place = mouth->LocalPosition();
    cat->mouthOffset = {0.1f, 0};
    // The offset must be applied to the original place each time. If it were added to the last
    // one, three updates would move the mouth by 0.3 and not by 0.1.
    for (int i = 0; i < 3; ++i) cat->ForceUpdatePositions();
    EXPECT_LT(Distance(mouth->LocalPosition(), place + cat->mouthOffset), 0.001f);
    // A state without a layout sets no new place for the mouth, so here too the offset must not be
    // added a second time.
    cat->ChangeState(None, true, true);  // there is no layout for this state
    cat->ChangeState(None, true, true);
    EXPECT_LT(Distance(mouth->LocalPosition(), place + cat->mouthOffset), 0.001f);
}

TEST_F(PetsTest, GetDressedUnderAFinger) {
    auto* dog = Pet("Dog", {-4, 1});
    auto* hamster = Pet("Hamster", {4, 1});
    auto* sweater = Place("wear/Sweater", {0, 1})->Get<KTEPetWearable>().get();
    auto* boots = Place("wear/FrontBoots", {8, 1})->Get<KTEPetWearable>().get();
    Frame::Advance(5);
    auto outfit = dog->socketData.outfit;
    int heard = 0;
    // The event belongs to the class and not to one garment, so it would also tell of others. A
    // single count at the end means that the preview set nothing off, only the real dressing.
    KTEPetWearable::ShouldSendAnalyticsEvent.Add(dog, [&](KTEPetWearable*) { ++heard; });

    Vector2 belly = outfit->WorldPosition() + Vector2(0, 0.3f);
    Press(sweater->WorldPosition() + Vector2(0, 0.3f));
    Move({0, 1.3f}, belly, 10);
    Frame::Advance(10);
    // The dog wore nothing before, so the only child is the copy, and the sweater under the finger
    // keeps its folded picture.
    ASSERT_EQ(outfit->transform->ChildCount(), 1) << "a copy shows how it would look";
    EXPECT_EQ(PictureNameOf(sweater), "pets/wear/sweater");
    Release();
    Frame::Advance(10);
    EXPECT_TRUE(outfit->Contains(sweater->Draggable()));
    EXPECT_EQ(outfit->transform->ChildCount(), 1);
    EXPECT_EQ(PictureNameOf(sweater), "pets/wear/sweater_stand");
    EXPECT_EQ(heard, 1);
    dog->ChangeToSit();
    EXPECT_EQ(PictureNameOf(sweater), "pets/wear/sweater_sit");
    dog->ChangeState(Sleeping, true, true);
    EXPECT_EQ(PictureNameOf(sweater), "hidden");
    dog->ChangeToStanding();

    // The worn picture lies elsewhere than the folded one, so the finger goes to the middle of
    // what is seen.
    Drag(Picture(sweater)->GetBounds().center, {0, 1.5f});
    EXPECT_EQ(PictureNameOf(sweater), "pets/wear/sweater") << "a finger takes it off again";

    // Without a look for hamsters, the boots must refuse that kind, yet still accept the dog.
    std::erase_if(boots->worn, [&](auto& look) { return look.petType == hamster->bodyType; });
    EXPECT_TRUE(boots->ShouldIgnoreSocket(hamster->socketData.shoesFront)) << "they aren't made for it now";
    EXPECT_FALSE(boots->ShouldIgnoreSocket(dog->socketData.shoesFront));
}

TEST_F(PetsTest, AStandShowsWhatItWearsInItsOwnPose) {
    auto* stand = Place("Stand", {0, 2})->Get<KTEPetMannequin>().get();
    auto* sweater = Place("wear/Sweater", {4, 1})->Get<KTEPetWearable>().get();
    Frame::Advance(5);
    Drag({4, 1.3f}, stand->socketData.outfit->WorldPosition() + Vector2(0, 0.3f));
    Frame::Advance(5);
    // The stand has a sitting pose of its own, so the sweater takes that picture and not the
    // standing one.
    EXPECT_EQ(PictureNameOf(sweater), "pets/wear/sweater_sit");
    stand->socketData.outfit->RemoveAll();
    Frame::Advance(40);
    EXPECT_EQ(PictureNameOf(sweater), "pets/wear/sweater");
    EXPECT_LT(sweater->WorldPosition().y, 2.01f) << "it has fallen to the floor";
}

TEST_F(PetsTest, AreDyedAndWashed) {
    auto* cat = Pet("Cat", {0, 1});
    auto fur = cat->visualData.bodyRenderers[0], head = cat->visualData.headRenderers[0];
    Color naturalColor = fur->GetColor();
    Color blue = KTEPetDataHolder::Instance()->colorPalette[5];
    int changes = 0;
    cat->OnChangeColor.Add(cat, [&](Object*) { ++changes; });
    cat->Dye(0, 5);
    // A colour beyond the palette, a layer below zero and a colour below zero must all be ignored.
    // They change neither the fur nor the count, which stays at 1 from the one valid call.
    for (auto [layer, colour] : {std::pair(0, 99), {-1, 5}, {0, -1}}) cat->Dye(layer, colour);
    EXPECT_EQ(fur->GetColor(), blue);
    EXPECT_EQ(head->GetColor(), blue);
    EXPECT_EQ(changes, 1);
    // The colour fades out over some time. The new dye comes ten frames into that, and the old
    // fading must not run on and wash it out.
    cat->UnDye(0, true);
    Frame::Advance(10);
    cat->Dye(0, 2);
    Frame::Advance(100);
    EXPECT_EQ(fur->GetColor(), KTEPetDataHolder::Instance()->colorPalette[2]) << "the new colour stays";
    cat->ResetDye(true);
    Frame::Advance(100);
    // Goes through the three colour channels by pointers to members, and leaves out alpha. The
    // fade ends close to the natural colour, hence the tolerance.
    for (auto part : {&Color::r, &Color::g, &Color::b}) EXPECT_NEAR(fur->GetColor().*part, naturalColor.*part, 0.01f);

    auto dirt = [&] { return cat->visualData.bodyTransform->FindChild("DirtGO"); };
    // Any picture will do as dirt. Taking the fur's own makes sure that there is one for both
    // poses.
    cat->standDirtPattern = cat->sitDirtPattern = fur->GetSprite();
    // The second round shows that a pet which has been washed can get dirty and be washed again.
    for (int i = 0; i < 2; ++i) {
        cat->SetDirtPatterns();
        ASSERT_TRUE(dirt());
        cat->addShampoo(Content::Template("effects/Foam"), nullptr, 60);
        EXPECT_TRUE(cat->hasShampooPS());
        Frame::Advance(30 * 2 + 5);  // until the foam is gone
        EXPECT_FALSE(cat->hasShampooPS());
        EXPECT_FALSE(dirt()) << "rinsed off, and not merely hidden";
    }

    cat->SetDirtPatterns();
    auto* sponge = Place("Sponge", {4, 1})->Get<KTDraggableObject>().get();
    Frame::Advance(5);
    Press({4, 1.2f});
    for (int i = 0; i < 5; ++i) {
        // The strokes go back and forth across the cat, as the sponge only cleans by rubbing.
        Move({-0.3f, 1.4f}, {0.3f, 1.6f}, 5);
        Move({0.3f, 1.6f}, {-0.3f, 1.4f}, 5);
    }
    EXPECT_FALSE(dirt());
    EXPECT_LT(sponge->Within<SpriteRenderer>()->GetColor().r, 0.9f) << "now the sponge is dirty";
    Release();
}

TEST_F(PetsTest, EatAndDrinkFromTheirBowls) {
    auto* hamster = Pet("Hamster", {0, 1});
    auto* bowl = Place("FoodBowl", {-4, 1});
    auto* bag = Place("FoodBag", {-8, 1});
    auto* water = Place("WaterBowl", {4, 1});
    Frame::Advance(5);
    // Counts the kibble pictures that are seen in the bowl, one for each portion.
    auto portions = [&] {
        auto seen = bowl->AllWithin<SpriteRenderer>();
        return std::ranges::count_if(seen, [](auto* picture) {
            return picture->GetSprite() && picture->GetSprite()->GetName() == "pets/kibble";
        });
    };
    ASSERT_EQ(portions(), 1);
    Press({-8, 1.5f});
    Move({-8, 1.5f}, {-4, 1.5f}, 10);
    Frame::Advance(30 * 4);
    // The bowl had one portion and got two from the bag. The bag gives its last one further down,
    // so it holds three in all.
    EXPECT_EQ(portions(), 3);
    Move({-4, 1.5f}, {-8, 1.5f}, 10);
    Release();
    Frame::Advance(5);
    EXPECT_TRUE(bag->ActiveInHierarchy()) << "there is some left";

    Vector2 mouth = hamster->socketData.mouth->WorldPosition();
    Press({-4, 1.2f});
    Move({-4, 1.2f}, mouth, 10);
    Frame::Advance(30);
    // A portion goes about every second: of three, two are left after 30 frames and none after 90.
    EXPECT_EQ(portions(), 2);
    Frame::Advance(60);
    EXPECT_EQ(portions(), 0);
    Move(mouth, {-4, 1.2f}, 10);
    Release();

    Press({-8, 1.5f});
    Move({-8, 1.5f}, {-4, 1.5f}, 10);
    Frame::Advance(30 * 4);
    EXPECT_EQ(portions(), 1) << "the last one of the bag";
    EXPECT_FALSE(bag->ActiveInHierarchy());
    Release();
    // The same object comes back after a while at its old place, so the pointer to the bag still
    // holds.
    Frame::Advance(30 * 3);
    EXPECT_TRUE(bag->ActiveInHierarchy());
    EXPECT_LT(Distance(Vector2(bag->transform->Position()), Vector2(-8, 1)), 0.1f) << "a new one, where it was";

    auto vessel = water->Get<KTELiquidItem>();
    Press({4, 1.2f});
    Move({4, 1.2f}, mouth, 10);
    Frame::Advance(35);
    // After a little more than a second, 0.4 of the water is gone. Five more seconds empty the
    // bowl, and it is full again 8 seconds after it was put back.
    EXPECT_NEAR(vessel->scale, 0.6f, 0.01f);
    Frame::Advance(30 * 5);
    EXPECT_TRUE(vessel->IsEmpty());
    Move(mouth, {4, 1.2f}, 10);
    Release();
    Frame::Advance(30 * 8);
    EXPECT_EQ(vessel->scale, 1);
}

// Saves a picture in the build folder: every kind of pet in every pose and in all clothes.
TEST_F(PetsTest, EverythingFitsEveryKindInEveryPose) {
    // One row of the picture. A colour of -1 is no entry of the palette, so Dye ignores it and the
    // pet keeps its natural colour. The pattern "dirt" stands for the pet's own dirt, other names
    // for a picture to load.
    struct Row {
        CharState pose;
        std::vector<const char*> clothes;
        int colour = -1;
        std::string pattern = "";
    };
    const Row rows[] = {{Standing, {}},
                        {Sitting, {}},
                        {Sleeping, {}},
                        {Standing, {"Sweater", "Collar", "PartyHat", "FrontBoots", "BackBoots"}, 2},
                        {Sitting, {"Sweater", "Collar", "PartyHat", "FrontBoots", "BackBoots"}, 5},
                        {Standing, {"Raincoat", "Sunglasses"}, 6},
                        {Sitting, {"Raincoat", "Sunglasses"}, 0},
                        {Standing, {}, 5, "pets/stars"},
                        {Sitting, {}, 6, "pets/hearts"},
                        {Standing, {}, -1, "dirt"},
                        {Sitting, {}, -1, "dirt"}};
    Vector2 place{-18, 45};
    for (auto& row : rows) {
        for (auto* kind : kKinds) {
            auto* pet = Pet(kind, place);
            pet->Dye(0, row.colour);
            for (auto* name : row.clothes) PutOn(pet, name);
            if (row.pattern == "dirt")
                pet->SetDirtPatterns();
            else if (!row.pattern.empty())
                pet->ApplyPatterns(Assets::Load<Sprite>(row.pattern), Assets::Load<Sprite>(row.pattern));
            // The pose comes last, so that clothes and patterns already there have to change with
            // it.
            pet->ChangeState(row.pose, true, true);
            // A sleeping pet closes its eyes only after a while, so they are closed here at once
            // for the picture.
            if (row.pose == Sleeping) pet->CloseCharacterEyes(true);
            Frame::Advance(10);
            place.x += 2.3f;
        }
        place = {-18, place.y - 2.5f};
    }
    // Seven kinds at steps of 2.3 reach from -18 to -4.2, and eleven rows go down from 45 to 20.
    // The picture covers -19.5 to -2.5 and 19.2 to 47.2, so a further row or kind needs a larger
    // one.
    Photograph("All pets", {-11, 33.2f}, {17, 28}, 100);
}

}  // namespace
