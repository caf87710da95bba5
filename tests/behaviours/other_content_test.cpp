/*
 * Opens small scenes written as JSON, in which fields of the scripts are set to unusual values or
 * scripts sit on plain things, and checks what comes of it. Open builds the scene, At finds an
 * object or component by name or path, and the test then moves and touches things or calls a
 * script directly. Where a result takes time, Wait lets the scene run before the check. Some tests
 * ask a socket or a draggable whether it would refuse the other, which needs no dragging. Others
 * call OpenAgain and look their objects up anew, to see what a save keeps.
 */
#include "behaviours/characters/character.h"
#include "behaviours/containers/stackable.h"
#include "behaviours/food/food_item.h"
#include "behaviours/food/recipe_mixer.h"
#include "behaviours/food/soup.h"
#include "behaviours/food/vessels.h"
#include "behaviours/pets/pet.h"
#include "behaviours/taps/tap_switch.h"
#include "engine/particles/particle_system.h"
#include "heard.h"
#include "visit.h"

namespace {

// Content that uses the scripts of food, pets and containers in other ways than the rooms of this town.
struct OtherContent : Visit {};

TEST_F(OtherContent, AClosedBowlMakesNothingUntilItIsOpened) {
    Open(R"({"use": "kitchen/MixingBowl", "at": [0, 2], "KTECrafting": {"canCraft": false}},
            {"use": "kitchen/Flour", "at": [-4, 1]})");
    auto bowl = At<KTECrafting>("Mixing bowl");
    // The closed bowl has to leave the flour whole as well, since the same flour is put in again
    // after ResetAll.
    Put("Flour", "Mixing bowl/Opening");
    EXPECT_TRUE(bowl->IsEmptyInventory());
    bowl->ResetAll();
    Put("Flour", "Mixing bowl/Opening");
    EXPECT_FALSE(bowl->IsEmptyInventory());
}

TEST_F(OtherContent, FoodThatIsEatenUpGrowsBackWhole) {
    Open(R"({"use": "kitchen/Slice", "at": [0, 1], "KTEFoodItem": {"respawnFull": false}})");
    auto slice = At<KTEFoodItem>("Slice");
    // States count down with each bite. A slice of three states begins at 2, goes to 1 and 0, and
    // the third bite eats it up, after which it is back at 2. Being thrown away is another path:
    // there respawnFull is false and the slice returns in state 0, its last one.
    for (int bites = slice->StateCount(); bites > 0; --bites) slice->ConsumeFood();
    EXPECT_EQ(slice->currentState, slice->StateCount() - 1);
    slice->Draggable()->DestroyMe();
    EXPECT_EQ(slice->currentState, 0) << "thrown away";
}

TEST_F(OtherContent, AWaterBowlIsForThoseWhomItNames) {
    Open(R"({"use": "pets/WaterBowl", "at": [0, 1], "KTEPetWaterBowl": {"mouthSocket": "Animals\\AnimalMouth"}},
            {"use": "pets/Dog", "at": [4, 1]}, {"use": "people/Man", "name": "Man", "at": [-5, 1]})");
    auto water = At<KTELiquidItem>("Water bowl");
    float full = water->scale;
    Take("Water bowl");
    CarryTo(At<KTECharacterController>("Man")->socketData.mouth->WorldPosition());
    Wait(1.5f);
    // Compared exactly, since even a small sip at the man's mouth would be wrong: his mouth
    // doesn't carry the tag that the bowl names in mouthSocket. The same 1.5 seconds at the dog's
    // mouth have to lower the level.
    EXPECT_EQ(water->scale, full);
    CarryTo(At<KTEPetController>("Dog")->socketData.mouth->WorldPosition());
    Wait(1.5f);
    EXPECT_LT(water->scale, full);
    Drop();
}

TEST_F(OtherContent, APetWithoutFoamIsWashedClean) {
    Open(R"({"use": "pets/Dog", "at": [0, 1], "KTEPolygonPet": {"washParticle": null, "cleanTime": 1}},
            {"use": "pets/Sponge", "at": [4, 1]})");
    auto dog = At<KTEPetController>("Dog");
    // Makes the dog dirty at once. The assertion after it matters, because without dirt the last
    // check would pass with no washing at all.
    dog->SetDirtPatterns();
    ASSERT_TRUE(dog->_dirtPatterns);
    Take("Sponge", Vector2(0, 0.2f));
    // Rubs to and fro: even steps go 0.3 to the left of the dog's place and odd ones 0.3 to the
    // right, so the sponge keeps moving over the dog.
    for (int i = 0; i < 20; ++i) CarryTo(Place("Dog") + Vector2(i % 2 ? 0.3f : -0.3f, 0.3f));
    Wait(0.1f);
    EXPECT_FALSE(dog->_dirtPatterns);
    Drop();
}

TEST_F(OtherContent, OnlyTheUppermostDishTakesFood) {
    // The upper plate starts as a neighbour at 1.9, which is the lower one's 1 plus the offset of
    // 0.9. Opening the scene moves it into the lower plate, hence its path Plate/Pictures/Top
    // below.
    Open(
        R"({"use": "family/StackedPlate", "at": [0, 1], "KTEStackable": {"stackHeightOffset": 0.9, "stack": ["../Top"]}},
            {"use": "family/StackedPlate", "name": "Top", "at": [0, 1.9]},
            {"use": "Food", "name": "Apple", "picture": "food/apple", "at": [4, 1]})");
    auto lower = At<KTEStackable>("Plate"), top = At<KTEStackable>("Plate/Pictures/Top");
    // Asks the dish's own socket about the apple; true means that it is refused.
    auto isRefused = [](auto& dish) {
        auto inside = dish->template Within<KTSocket>();
        return inside->draggableIgnoreInterogations.Invoke(At<KTDraggableObject>("Apple").get(), Vector2());
    };
    EXPECT_TRUE(isRefused(lower));
    EXPECT_FALSE(isRefused(top));
    // Without a plate on it the lower one is the uppermost, and has to take food again.
    top->UnStack();
    EXPECT_FALSE(isRefused(lower));
}

TEST_F(OtherContent, ASocketForLowThingsRefusesAPile) {
    // The pile is at least 2 high by its offset alone, more than the shelf's 1.5, so it is refused
    // while a single plate fits.
    Open(
        R"({"use": "family/StackedPlate", "at": [0, 1], "KTEStackable": {"stackHeightOffset": 2, "stack": ["../Top"]}},
            {"use": "family/StackedPlate", "name": "Top", "at": [0, 3]},
            {"use": "Place", "name": "Shelf", "at": [5, 3], "takes": "Home\\Plate", "BoxCollider2D": {"size": [4, 1.5]},
             "KTSocket": {"RemoveIfDraggableIsBigger": true}})");
    auto plate = At<KTEStackable>("Plate");
    auto isRefused = [&] { return plate->Draggable()->socketIgnoreInterogations.Invoke(At<KTSocket>("Shelf").get()); };
    EXPECT_TRUE(isRefused());
    // Destroyed without UnStack, so the plate has to notice by itself that its pile is gone and
    // name itself as the last member.
    DestroyNow(At("Plate/Pictures/Top"));
    EXPECT_FALSE(isRefused());
    EXPECT_EQ(plate->GetLastMember(), plate.get());
}

TEST_F(OtherContent, AHeldThingShowsItsPlaceHoweverFarItIs) {
    // The shared ID 99 ties the piece to the gap. The gap is turned by 90 degrees, so the eye, 0.5
    // to the right of the piece's middle, has to appear 0.5 above the middle of the gap.
    Open(R"({"use": "Place", "name": "Board", "at": [5, 4], "takes": "Attic\\Board", "children": [
                {"name": "Gap", "at": [1, 0], "turn": 90, "KTSimpleSensitiveTarget": {"ID": {"ObjectID": 99}, "targets": "Socket"}}
            ]},
            {"use": "attic/Piece", "name": "Piece", "at": [-5, 1], "KTIdentifier": {"ID": 99}, "below": {"Pictures": {"children": [
                {"name": "Eye", "at": [0.5, 0], "scale": 0.5, "picture": "toys/ball"}
            ]}}})");
    // The piece is only taken and not carried, so it is still about eleven units from the gap when
    // the preview is looked for.
    Take("Piece");
    Vector2 eye = Place("Board/Piece(Preview)/Pictures/Eye") - Place("Board/Gap");
    EXPECT_NEAR(eye.x, 0, 0.1f);
    EXPECT_NEAR(eye.y, 0.5f, 0.1f) << "it is turned with the whole piece";
    EXPECT_EQ(At("Board/Piece(Preview)/Pictures/Eye")->transform->LocalScale().x, 0.5f);
    Drop();
    EXPECT_FALSE(IsThere("Board/Piece(Preview)"));
}

TEST_F(OtherContent, AllTeapotsOnAStoveFallSilentWithIt) {
    Open(
        R"({"use": "Place", "name": "Ring", "at": [3, 3], "takes": "Home\\Plate", "KTSocket": {"maxAcceptedItems": 2}},
            {"use": "Button", "at": [0, 3], "KTCHomeStove": {"rStoveSocket": "../Ring", "teapotWhistleSound": "machines/hum"}},
            {"use": "Food", "name": "Apple", "picture": "food/apple", "at": [4, 1]},
            {"use": "Food", "name": "teapot", "picture": "food/apple", "at": [5, 1]})");
    // The apple goes on first, so a stove that looked only at the first thing in its socket would
    // miss the teapot.
    for (auto* thing : {"Apple", "teapot"}) Put(thing, "Ring");
    Touch("Button");
    Wait(0.5f);
    EXPECT_TRUE(IsHeard("machines/hum"));
    Touch("Button");
    Wait(0.2f);
    EXPECT_FALSE(IsHeard("machines/hum"));
}

TEST_F(OtherContent, ASwitchTurnsItsSoundOnceForEachThing) {
    Open(R"({"use": "Button", "at": [0, 3], "KTCHomeOnClickObject": {"gameobjects": ["1"], "soundController": "Sound"},
             "children": [{"name": "1"}, {"name": "2"},
                          {"name": "Sound", "KTCHomeSoundController": {"sound": "machines/hum", "loopSound": true}}]})");
    auto things = At<KTCHomeOnClickObject>("Button");
    Touch("Button");
    EXPECT_TRUE(IsHeard("machines/hum"));
    // The sound is turned once for each listed thing. One thing turned it from off to on; with
    // two, the next touch turns it off and on again, so it is still heard. This also needs the
    // list to be read at each touch, not just at the start.
    things->gameobjects.push_back(At("Button/2"));
    Touch("Button");
    EXPECT_TRUE(IsHeard("machines/hum")) << "off and on again";
}

TEST_F(OtherContent, FoodBeginsHalfEaten) {
    // State 0 is the last of the states, so of two pictures it shows the second. The state given
    // in the scene has to survive the start, which must not set the egg back to whole.
    Open(R"({"use": "Food", "name": "Egg", "picture": "food/egg", "at": [0, 1],
             "KTEFoodItem": {"foodSprites": ["food/egg", "food/egg_2"], "currentState": 0}})");
    EXPECT_EQ(At<KTEFoodItem>("Egg")->currentState, 0);
    EXPECT_EQ(PictureOf("Egg"), "food/egg_2");
}

TEST_F(OtherContent, IceIsEatenBeforeTheThingThatCarriesIt) {
    Open(R"({"use": "Food", "name": "Cone", "picture": "food/cone", "at": [0, 1],
             "KTEFoodItem": {"foodSprites": ["food/cone", "food/cone_bitten"]},
             "KTEIcecreamHandler": {
                "coneFoodItem": ".", "scoopsIcecreamFoodItem": "Scoops", "spritesIcecreamFoodItem": "Ice"},
             "children": [
                {"name": "Top", "layer": "L_INTERACTIVE", "KTIdentifier": {}, "SortingGroup": {},
                 "BoxCollider2D": {"isTrigger": true}, "KTHovering": {"hoverTag": "Picnic\\Scoop"}},
                {"name": "Scoops", "KTSprites": {}, "KTEFoodItem": {}},
                {"use": "Part", "name": "Ice", "at": [0, 0.6], "picture": "food/soft_ice", "KTSprites": {},
                 "KTEFoodItem": {"currentState": -1, "consumeDelay": 0.8, "foodSprites": ["food/soft_ice"]}}
             ]},
            {"use": "pets/Dog", "at": [4, 1]})");
    auto cone = At<KTEFoodItem>("Cone"), ice = At("Cone")->transform->FindChild("Ice")->Get<KTEFoodItem>();
    // The ice begins at -1, below state 0 of its single picture, so it has to be filled before
    // there is any to eat.
    cone->SendMessage("FillIcecream", kWhite);
    Take("Cone");
    CarryTo(At<KTEPetController>("Dog")->socketData.mouth->WorldPosition());
    // A bite of ice takes 0.8 seconds, so after 0.9 the ice is gone while the cone is still whole
    // in state 1. Only the next 0.9 seconds bring the cone down to 0.
    Wait(0.9f);
    EXPECT_TRUE(ice->IsEatenUp());
    EXPECT_EQ(cone->currentState, 1);
    Wait(0.9f);
    EXPECT_EQ(cone->currentState, 0);
    Drop();
}

TEST_F(OtherContent, PetsStandWhereTheirTagsSay) {
    Open(
        R"({"use": "pets/Dog", "at": [0, 1]}, {"use": "pets/Dog", "name": "Other", "at": [3, 1], "StandsWherePetsMay": {"enabled": false}},
            {"use": "Place", "name": "Step", "at": [-5, 1], "takes": "Default\\CharStandArea"})");
    // Both dogs are asked about the same step. They differ in StandsWherePetsMay, which is
    // switched off for the second, so that its tags alone decide.
    auto isRefused = [](const char* pet) {
        return At<KTDraggableObject>(pet)->socketIgnoreInterogations.Invoke(At<KTSocket>("Step").get());
    };
    EXPECT_TRUE(isRefused("Dog"));
    EXPECT_FALSE(isRefused("Other"));
}

TEST_F(OtherContent, AnEffectOfEatingEndsAfterADrop) {
    // The crumbs loop and would go on by themselves without end, so the bowl has to stop them once
    // the eating is over. They are a child of the bowl here, in place of psInst.
    Open(
        R"({"use": "pets/FoodBowl", "at": [0, 1], "KTEPetFoodBowl": {"psInst": null, "eatEffect": "Crumbs"}, "children": [
                {"name": "Crumbs", "ParticleSystem": {"loop": true, "playOnAwake": false}}
            ]},
            {"use": "pets/Dog", "at": [4, 1]})");
    Put("Food bowl", At<KTEPetController>("Dog")->socketData.mouth->WorldPosition());
    Wait(3);
    EXPECT_FALSE(At<ParticleSystem>("Food bowl/Crumbs")->IsPlaying());
}

TEST_F(OtherContent, ABucketStandsBeforeItsCastleOnAShelf) {
    Open(
        R"({"use": "Shelf", "name": "Shelf", "at": [0, 3], "below": {"Surface": {"BoxCollider2D": {"size": [8, 0.3]}, "children": [
                {"use": "tools/Bucket", "at": [0, 0.2], "KTEFillAndSpawn": {"state": 2}}
            ]}}})");
    auto bucket = At<KTDraggableObject>("Shelf/Surface/Bucket");
    bucket->SendMessage("Spawn");
    Wait(2);
    auto castle = At("Shelf/Surface/SAND SHAPE");
    // A lower sorting order is drawn first, so the castle appears behind the bucket. Both lie on
    // the same surface of the shelf, where the new castle has to be sorted in below the bucket
    // that made it.
    EXPECT_LT(castle->Within<SpriteRenderer>()->SortingOrder(), bucket->SortingOrder());
}

TEST_F(OtherContent, PeopleAreMadeOfWhatTheBuilderItselfLists) {
    isSecondDay = false;  // the builder isn't in a room that is saved
    Open(R"({"name": "Builder", "KTBuilderUI": {
                "selectedCharacterPosition": "Place", "characterTemplate": "template:people/Girl",
                "hairSprites": [{"name": "own", "sprite": ["characters/hair/curls"]}], "closedEye": "toys/ball",
                "clothes": ["template:wear/Hoodie"]
             }, "children": [{"name": "Place", "at": [0, 2]}]})");
    // Opening the scene is enough to make the person, as a child of selectedCharacterPosition. The
    // checks then follow hair, closed eye and clothes from the builder's own fields to the person.
    auto made = At("Builder/Place")->Within<KTECharacterController>();
    ASSERT_TRUE(made);
    EXPECT_EQ(made->visualData.hairSprite->GetName(), "characters/hair/curls");
    EXPECT_EQ(made->visualData.eyesCloseRenderer->GetSprite()->GetName(), "toys/ball");
    EXPECT_EQ(made->socketData.outfit->FirstChild()->GetName(), "Hoodie");
}

TEST_F(OtherContent, WhatFadesAtNightIsWholeInTheMorning) {
    Open(R"({"use": "Toy", "name": "Bubble", "picture": "toys/ball", "at": [-4, 1],
             "KTEFadeObject": {"fadeTime": 5, "inSocketFade": [{"tag": "Home\\Plate", "fadeTime": 5, "disableColliders": true}]}},
            {"use": "Place", "name": "Plate", "at": [0, 3], "takes": "Home\\Plate"},
            {"use": "Touch", "name": "Switch", "at": [4, 3], "BoxCollider2D": {"size": [1, 1]},
             "KTCClickObjectEnablerNonR": {"objectsToSet": ["Light"], "startEnabled": true, "toFadeOut": true, "fadeOutTime": 5},
             "children": [{"name": "Light", "picture": "toys/ball"}]})");
    // Finds the bubble anew at each call, because it moves onto the plate and the room is opened
    // again in between.
    auto bubble = [] { return FindThing("Bubble")->Sprites()->MainSprite()->GetColor().a; };
    Put("Bubble", "Plate");
    for (int tap = 0; tap < 2; ++tap) Touch("Switch");
    // One second of a five second fade leaves about 0.8 at an even pace, which is under the 0.9
    // asked for. So both things are half faded when the room is opened again, and have to come
    // back with a full alpha of 1.
    Wait(1);
    ASSERT_LT(bubble(), 0.9f);
    ASSERT_LT(At<SpriteRenderer>("Switch/Light")->GetColor().a, 0.9f);
    OpenAgain();
    EXPECT_EQ(bubble(), 1);
    EXPECT_EQ(At<SpriteRenderer>("Switch/Light")->GetColor().a, 1);
}

TEST_F(OtherContent, AHeartIsFoundWhereItWasBefore) {
    Open(R"({"use": "playroom/Heart", "at": [3, 4]})");
    At("Heart")->transform->SetLocalPosition({9, 8, 0});  // on its way to the hearts bar
    // The place to save is the one where the heart began, not the one where it happens to be at
    // that moment.
    OpenAgain();
    EXPECT_LT(Distance(Place("Heart"), {3, 4}), 0.01f);
}

TEST_F(OtherContent, PeopleSitAsideAlsoAfterARestart) {
    // The second seat doesn't pull to its anchor, so the place there comes about in another way
    // than on the first. Both have to give the same place after a restart: an offset of 0.5 and
    // 0.2 added twice would shift the man by about 0.54, far more than the 0.01 allowed.
    Open(R"({"use": "people/Man", "name": "Man", "at": [0, 1]},
            {"use": "Seat", "at": [4, 1.5], "KTCSetCharacterInSocket": {"adultMaleOffset": [0.5, 0.2]}},
            {"use": "Seat", "name": "Free seat", "at": [-4, 1.5], "KTSocket": {"GoToAnchorX": false, "GoToAnchorY": false},
             "KTCSetCharacterInSocket": {"adultMaleOffset": [0.5, 0.2]}})");
    for (auto* seat : {"Seat", "Free seat"}) {
        // In the second round the man already sits in the first seat, so his path has to be worked
        // out anew.
        Put(PathOf("Man"), seat);
        Wait(1);
        Vector2 place = FindThing("Man")->LocalPosition();
        OpenAgain();
        EXPECT_LT(Distance(FindThing("Man")->LocalPosition(), place), 0.01f) << seat;
    }
}

TEST_F(OtherContent, AMouthIsFreeWhenItsDummyIsThrownAway) {
    Open(R"({"use": "people/Baby", "name": "Baby", "at": [0, 1]},
            {"use": "Thing", "name": "Dummy", "picture": "toys/ball", "at": [-5, 1],
             "KTDraggableObject": {"hoverTags": ["DefaultHover\\CharMouth"]},
             "KTEOnHoverUpAttach": {"hoverTags": ["DefaultHover\\CharMouth"], "setParentBoxCollider": true}})");
    auto mouth = At<KTECharacterController>("Baby")->socketData.mouth;
    Put("Dummy", mouth->WorldPosition());
    // The attached dummy switches off the collider of the mouth. Whatever removes the dummy has to
    // switch it on again, or nothing else could be put there; here this is checked right after
    // DestroyMe, with no frame between.
    ASSERT_FALSE(mouth->Get<BoxCollider2D>()->Enabled());
    FindThing("Dummy")->DestroyMe();
    EXPECT_TRUE(mouth->Get<BoxCollider2D>()->Enabled());
}

TEST_F(OtherContent, APaperRackFillsFromAStockThatNeverEnds) {
    // An itemNum of 4 is more than the two places and the two rolls in the pool, so the stock
    // mustn't be taken for the number of rolls at hand.
    Open(R"({"name": "Rack", "at": [0, 3], "KTClickSpawner": {},
             "KTCToiletPaperDisplay": {"itemNum": 4, "positions": ["1", "2"]},
             "children": [{"name": "Pool", "children": [{"use": "garden/PaperRoll", "name": "First"}, {"use": "garden/PaperRoll", "name": "Second"}]},
                          {"name": "1", "KTIdentifier": {}}, {"name": "2", "at": [2, 0], "KTIdentifier": {}}]})");
    Wait(2);
    for (auto* place : {"Rack/1", "Rack/2"}) EXPECT_TRUE(At(place)->Within<KTDraggableObject>()) << place;
    // Counts direct children only: the pool and the two places. A roll left beside them would make
    // it four.
    EXPECT_EQ(At("Rack")->transform->ChildCount(), 3) << "no other roll stands about";
}

TEST_F(OtherContent, ABottleEmptiedToTheLastDropIsRefilled) {
    Open(R"({"use": "kitchen/Bottle", "name": "Bottle", "at": [0, 1], "KTEBottle": {"drinkLevel": 0.5}})");
    auto bottle = At<KTEBottle>("Bottle");
    int emptied = 0;
    bottle->onConsumed.Add(bottle.get(), [&] { ++emptied; });
    // The level has to stop at exactly 0, and onConsumed has to fire once, not again for a sip
    // from a bottle that is already empty.
    for (int sips = 0; sips < 3; ++sips) bottle->Drink();
    EXPECT_EQ(bottle->scale, 0);
    EXPECT_EQ(emptied, 1);
    bottle->SetWorldPosition({500, 1});  // where nobody sees it
    Wait(4);
    EXPECT_EQ(bottle->scale, 1);
}

TEST_F(OtherContent, SoupRunsOutThoughItsPotHasAPicture) {
    Open(
        R"({"use": "kitchen/SoupPot", "at": [0, 2], "below": {"Soup": {"SpriteRenderer": {"sprite": "food/melon"}}}})");
    auto pot = At<KTESoupLaddleSpawner>("Soup pot");
    // The melon set in the scene has to give way to the picture of the soup, or the pot would show
    // and scale the wrong one.
    EXPECT_EQ(pot->Soup()->GetSprite()->GetName(), "food/soup");
    for (int portions = 0; portions < 10; ++portions) pot->ScaleSoup();
    EXPECT_TRUE(pot->isEmpty());
}

TEST_F(OtherContent, ClothesThatShowNothingCanBeTakenAgain) {
    // The child for the folded state has no picture, and the mannequin is a cat for which the coat
    // lists nothing. In both states the coat still needs something to touch, or it could not be
    // picked up or taken off again.
    Open(R"({"use": "Thing", "name": "Coat", "at": [4, 1], "picture": "toys/drum", "alsoFits": ["Pets\\PetWearOutfit"],
             "KTEPetWearable": {"folded": "Folded"}, "children": [{"name": "Folded"}]},
            {"name": "Cat", "at": [0, 2], "KTEPetMannequin": {"bodyType": "Cat"}, "children": [
                {"use": "Place", "name": "Outfit", "takes": "Pets\\PetWearOutfit"}
            ]})");
    EXPECT_TRUE(CanTouch("Coat")) << "folded, without a picture for that";
    Put("Coat", "Cat/Outfit");
    EXPECT_TRUE(CanTouch("Cat/Outfit/Coat")) << "on a mannequin that it doesn't fit";
}

}  // namespace
