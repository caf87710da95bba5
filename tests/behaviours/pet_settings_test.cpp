/*
 * Opens scenes in which a pet, a bowl or a garment differs from the usual in a setting or two, and
 * checks that the rest still works. Most tests carry a thing with Take and CarryTo, and look at
 * the effect while it is still held, before Drop ends the touch. Others use Put, which does it all
 * in one go, or ask a component directly.
 */
#include "behaviours/characters/character.h"
#include "behaviours/food/liquid_item.h"
#include "behaviours/pets/pet.h"
#include "engine/particles/particle_system.h"
#include "visit.h"

namespace {

// Pets, their bowls and their clothes, set up in another way than in the rooms of our town.
struct PetSettings : Visit {};

TEST_F(PetSettings, AWaterBowlIsForThoseWhomItNames) {
    // The bowl names the mouths of animals only, so a man's mouth must not count.
    Open(R"({"use": "pets/WaterBowl", "at": [0, 1], "KTEPetWaterBowl": {"mouthSocket": "Animals\\AnimalMouth"}},
            {"use": "pets/Dog", "at": [4, 1]}, {"use": "people/Man", "name": "Man", "at": [-5, 1]})");
    auto water = At<KTELiquidItem>("Water bowl");
    float full = water->scale;
    Take("Water bowl");
    CarryTo(At<KTECharacterController>("Man")->socketData.mouth->WorldPosition());
    Wait(1.5f);
    // Exact equality is right here, since not even a small sip may be missing.
    EXPECT_EQ(water->scale, full);
    CarryTo(At<KTEPetController>("Dog")->socketData.mouth->WorldPosition());
    Wait(1.5f);
    EXPECT_LT(water->scale, full);
    Drop();
}

TEST_F(PetSettings, AnEffectOfEatingEndsAfterADrop) {
    // The crumbs loop, so they would never stop by themselves. The bowl finds them by the name in
    // eatEffect and has to stop them once it is no longer held to the mouth.
    Open(
        R"({"use": "pets/FoodBowl", "at": [0, 1], "KTEPetFoodBowl": {"psInst": null, "eatEffect": "Crumbs"}, "children": [
                {"name": "Crumbs", "ParticleSystem": {"loop": true, "playOnAwake": false}}
            ]},
            {"use": "pets/Dog", "at": [4, 1]})");
    Put("Food bowl", At<KTEPetController>("Dog")->socketData.mouth->WorldPosition());
    Wait(3);
    EXPECT_FALSE(At<ParticleSystem>("Food bowl/Crumbs")->IsPlaying());
}

TEST_F(PetSettings, APetWithoutFoamIsWashedClean) {
    // Without washParticle there is no foam to wait for, so the rubbing alone has to remove the
    // dirt within the cleanTime.
    Open(R"({"use": "pets/Dog", "at": [0, 1], "KTEPolygonPet": {"washParticle": null, "cleanTime": 1}},
            {"use": "pets/Sponge", "at": [4, 1]})");
    auto dog = At<KTEPetController>("Dog");
    dog->SetDirtPatterns();
    ASSERT_TRUE(dog->_dirtPatterns);
    Take("Sponge", Vector2(0, 0.2f));
    // Odd and even rounds lie on opposite sides, at 0.3 and -0.3, so the sponge really rubs and
    // doesn't rest on one spot.
    for (int i = 0; i < 20; ++i) CarryTo(Place("Dog") + Vector2(i % 2 ? 0.3f : -0.3f, 0.3f));
    Wait(0.1f);
    EXPECT_FALSE(dog->_dirtPatterns);
    Drop();
}

TEST_F(PetSettings, PetsStandWhereTheirTagsSay) {
    Open(
        R"({"use": "pets/Dog", "at": [0, 1]}, {"use": "pets/Dog", "name": "Other", "at": [3, 1], "StandsWherePetsMay": {"enabled": false}},
            {"use": "Place", "name": "Step", "at": [-5, 1], "takes": "Default\\CharStandArea"})");
    // Asks the pet's own objections to the step directly, without dragging it there. With
    // StandsWherePetsMay switched off, the other dog has none.
    auto isRefused = [](const char* pet) {
        return At<KTDraggableObject>(pet)->socketIgnoreInterogations.Invoke(At<KTSocket>("Step").get());
    };
    EXPECT_TRUE(isRefused("Dog"));
    EXPECT_FALSE(isRefused("Other"));
}

TEST_F(PetSettings, ClothesThatShowNothingCanBeTakenAgain) {
    // The coat has a folded part without a picture and no look for a cat. Where a thing can be
    // touched must not depend on there being something to show, or it could never be picked up
    // again.
    Open(R"({"use": "Thing", "name": "Coat", "at": [4, 1], "picture": "toys/drum", "alsoFits": ["Pets\\PetWearOutfit"],
             "KTEPetWearable": {"folded": "Folded"}, "children": [{"name": "Folded"}]},
            {"name": "Cat", "at": [0, 2], "KTEPetMannequin": {"bodyType": "Cat"}, "children": [
                {"use": "Place", "name": "Outfit", "takes": "Pets\\PetWearOutfit"}
            ]})");
    EXPECT_TRUE(CanTouch("Coat")) << "folded, without a picture for that";
    Put("Coat", "Cat/Outfit");
    EXPECT_TRUE(CanTouch("Cat/Outfit/Coat")) << "on a mannequin that it doesn't fit";
}

TEST_F(PetSettings, APreviewHidesThePictureOfItsPlace) {
    Open(R"({"use": "Thing", "name": "Coat", "at": [4, 1], "picture": "toys/drum", "alsoFits": ["Pets\\PetWearOutfit"],
             "KTEPetWearable": {}},
            {"name": "Cat", "at": [0, 2], "KTEPetMannequin": {"bodyType": "Cat"}, "children": [
                {"use": "Place", "name": "Outfit", "takes": "Pets\\PetWearOutfit", "picture": "toys/drum"}
            ]})");
    Take("Coat");
    CarryTo("Cat/Outfit");
    // While the coat is held over the place, the preview stands in for the place's own picture.
    // That must come back as soon as the coat is carried off, even though it was never dropped.
    EXPECT_EQ(PictureOf("Cat/Outfit"), "");
    CarryTo(OnFloor(4));
    EXPECT_EQ(PictureOf("Cat/Outfit"), "toys/drum");
    Drop();
}

}  // namespace
