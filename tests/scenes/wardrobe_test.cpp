/*
 * Puts hats, masks, wigs, shoes, gloves, casts and outfits on people and checks the pictures,
 * sockets, sizes and heights that follow, often once more after a restart. A test opens either the
 * furnished Wardrobe or a small scene written as JSON with just the things it needs. The person is
 * called "Model" where the helpers are used; they look her up on every call, so they also work
 * after OpenAgain. Things that DestroyMe takes away come back by themselves after about half a
 * minute, and several tests wait for that.
 */
#include "behaviours/characters/character.h"
#include "behaviours/characters/character_data_holder.h"
#include "behaviours/characters/emotions.h"
#include "behaviours/containers/stackable.h"
#include "behaviours/food/food_item.h"
#include "behaviours/wearables/gloves.h"
#include "behaviours/wearables/leg_cast.h"
#include "behaviours/wearables/shoes.h"
#include "engine/particles/particle_system.h"
#include "engine/scene/content.h"
#include "visit.h"

namespace {

// People try on everything that can be worn.
struct Wardrobe : Visit {
    // The reference belongs to the scene that is open, so the tests ask again after OpenAgain and
    // don't keep it.
    static KTECharacterController& Girl() { return *At<KTECharacterController>("Model"); }
    static std::string On(const std::string& place) { return Girl().gameObject->Path() + "/Pictures/" + place; }
    static Color Hair() { return Girl().visualData.hairRenderer->GetColor(); }
    // The height of the lowest point she stands on. Shoes may lift her own position, but this
    // value has to stay on the floor.
    static float Feet() { return Girl().DraggableObject()->Physics()->SupportBottom(); }
    // Gives the name of the first sprite below the path, skipping renderers without one, or an
    // empty string if there is none. It doesn't ask whether the renderer is enabled.
    static std::string Looks(const std::string& path) {
        for (auto* picture : At(path)->AllWithin<SpriteRenderer>())
            if (picture->GetSprite()) return picture->GetSprite()->GetName();
        return "";
    }
};

// In older towns, clothes that were pulled off a patient in a sickbed stayed hidden for good.
TEST_F(Wardrobe, WhatWasSavedHiddenOnTheFloorIsSeenAgain) {
    Open(R"({"use": "wear/Sweater", "name": "Sweater", "at": [0, 1]})");
    // Hides the pictures by hand to get the state that such a town has saved.
    At<KTDraggableObject>("Sweater")->Sprites()->SetActive(false);
    OpenAgain();
    EXPECT_TRUE(At<KTDraggableObject>("Sweater")->Sprites()->Active());
}

TEST_F(Wardrobe, ACapGivesABaldManNoHair) {
    Open(R"({"use": "people/Man", "name": "Grandad", "at": [0, 1], "Looks": {"hair": "bald"}},
            {"use": "wear/Cap", "name": "Cap", "at": [4, 1]})");
    Put("Cap", "Grandad/Pictures/Hat");
    // A hat exchanges the hair for a picture that fits below it, and bald must stay bald in that
    // exchange.
    EXPECT_EQ(PictureOf("Grandad/Pictures/Head/Hair"), "characters/hair/bald");
}

// A mask takes the glasses, their socket and the mouth away but leaves the hair, while a hat
// changes the hair. Each must give back exactly what it took when it comes off, also with a
// restart in between.
TEST_F(Wardrobe, MasksAndHatsMakeRoomOnAHead) {
    Open("Wardrobe");
    auto hair = [] { return Girl().visualData.hairRenderer->GetSprite()->GetName(); };
    std::string usualHair = hair();
    Put("Things/Small things/Surface/Glasses", On("Glasses"));
    EXPECT_TRUE(IsThere(On("Glasses/Glasses")));
    Put("Things/Floor/TigerMask", On("Mask"));
    EXPECT_FALSE(IsThere(On("Glasses/Glasses")));
    EXPECT_FALSE(Girl().socketData.glasses->Collider()->Enabled());
    EXPECT_FALSE(IsThere(On("Mouth"))) << "nobody eats through a mask";
    EXPECT_EQ(hair(), usualHair);

    Take("Things/Hat stand/Peg/cap_red");
    CarryTo(On("Hat"));
    EXPECT_NE(hair(), usualHair) << "already while it is held there";
    Drop();
    EXPECT_TRUE(IsThere(On("Hat/cap_red")));
    OpenAgain();
    EXPECT_NE(hair(), usualHair);
    auto& girl = Girl();
    // Showing her again could switch on all of her colliders, also the one that the mask keeps
    // off.
    girl.HideCharacter();
    girl.ShowCharacter();
    EXPECT_FALSE(girl.socketData.glasses->Collider()->Enabled()) << "also when she was away for a moment";
    Put(On("Hat/cap_red"), "Things/Hat stand/Peg");
    EXPECT_EQ(hair(), usualHair);
    Put(On("Mask/TigerMask"), "Things/Floor");
    EXPECT_TRUE(Girl().socketData.glasses->Collider()->Enabled());
    EXPECT_TRUE(IsThere(On("Mouth")));
}

TEST_F(Wardrobe, AHatThatWasThrownAwayHidesNoHairBeforeItIsBack) {
    Open(R"({"use": "people/Woman", "name": "Model", "at": [0, 1], "Looks": {"hair": "curls", "wears": ["CookHat"]}})");
    auto hair = [] { return Girl().visualData.hairRenderer->GetSprite()->GetName(); };
    // Taken while she wears the hat, so this is the picture to which the hair must return when the
    // hat is back.
    std::string belowHat = hair();
    At<KTDraggableObject>(On("Hat/CookHat"))->DestroyMe();
    EXPECT_NE(hair(), belowHat);
    // Nobody puts the hat on again: it returns to her head by itself, and the hair has to follow.
    Wait(32);
    EXPECT_EQ(hair(), belowHat);
}

TEST_F(Wardrobe, AWigThatIsHeldBeforeAHatLeavesTheHeadAlone) {
    Open(R"({"use": "people/Girl", "name": "Model", "at": [-3, 1], "Looks": {"wears": ["CookHat", "Ponytail"]}},
            {"use": "wear/Wig", "at": [4, 1]})");
    Take("Wig");
    CarryTo(On("Wig"));
    // Looks at every one of four frames, so a ponytail that vanishes for just one of them is
    // noticed as well.
    for (int frame = 0; frame < 4; ++frame) {
        Frame::Advance();
        EXPECT_TRUE(IsThere(On("Wig/Ponytail")));
    }
    CarryTo(Vector2(4, 1));
    Drop();
    EXPECT_TRUE(IsThere(On("Wig/Ponytail")));
}

TEST_F(Wardrobe, AHatIsAsLargeAsBeforeWhenItIsPutOnAgain) {
    Open(R"({"use": "people/Baby", "name": "Model", "at": [-3, 1], "Looks": {"wears": ["CookHat"]}})");
    // The size in the world is compared, since the local scale alone leaves out what the parents
    // on a baby add to it.
    auto size = [] { return At(On("Hat/CookHat"))->transform->LossyScale().x; };
    float usual = size();
    Put(On("Hat/CookHat"), Vector2(3, 1));
    Put("CookHat", On("Hat"));
    EXPECT_NEAR(size(), usual, 0.01f);
}

// Two things hide the wig at once, the hat and the seat. When she leaves the seat the hat is still
// on, so simply showing the wig again would put it on top of the hair below the hat.
TEST_F(Wardrobe, AHatHidesTheWigAlsoAfterASeatThatHidesIt) {
    Open(R"({"use": "people/Girl", "name": "Model", "at": [-4, 1], "Looks": {"wears": ["CookHat", "Wig"]}},
            {"use": "Chair", "at": [3, 2], "below": {"Seat": {"KTESocketContentManager": {"hideTags": 6}}}})");
    auto hair = [] { return Girl().visualData.hairRenderer->GetSprite()->GetName(); };
    std::string belowHat = hair();
    EXPECT_FALSE(IsThere(On("Wig")));
    Put("Model", "Chair");
    ASSERT_TRUE(IsThere("Chair/Seat/Model"));
    Ref<KTECharacterController> girl = At<KTECharacterController>("Chair/Seat/Model");
    // Being sent to the menu and back happens on the seat, and neither the hair nor the wig may
    // change by it.
    girl->VisibilityStatusChanged(false);
    ASSERT_TRUE(girl->IsInMenu());
    EXPECT_EQ(girl->visualData.hairRenderer->GetSprite()->GetName(), belowHat);
    EXPECT_FALSE(girl->socketData.wig->gameObject->ActiveSelf());
    girl->VisibilityStatusChanged(true);
    Put("Chair/Seat/Model", Vector2(-4, 1));
    // She has left the chair, so her path is asked for again.
    EXPECT_FALSE(IsThere(PathOf("Model") + "/Pictures/Wig"));
    EXPECT_EQ(At<KTECharacterController>(PathOf("Model"))->visualData.hairRenderer->GetSprite()->GetName(), belowHat);
}

TEST_F(Wardrobe, ATowelHidesTheWigAlsoWhenAMaskComesAndGoes) {
    Open(R"({"use": "people/Girl", "name": "Model", "at": [-3, 1], "Looks": {"wears": ["Wig"]}},
            {"use": "salon/Towel", "at": [1, 1]}, {"use": "wear/Moustache", "at": [4, 1]})");
    Put("Towel", On("Hat"));
    EXPECT_FALSE(IsThere(On("Wig")));
    // Putting on a mask makes the head decide anew what is seen on it. The towel is still there,
    // so the wig must stay hidden until the towel is gone.
    Put("Moustache", On("Mask"));
    EXPECT_FALSE(IsThere(On("Wig")));
    Put(On("Hat/Towel"), Vector2(1, 1));
    EXPECT_TRUE(IsThere(On("Wig")));
}

TEST_F(Wardrobe, ShoesComeBackBelowTheGownThatWasThrownAwayWithThem) {
    Open(R"({"use": "people/Woman", "name": "Model", "at": [0, 1], "Looks": {"wears": ["Bride", "WhiteSneakers"]}})");
    auto order = [] { return Girl().socketData.shoes->FirstChild()->SortingOrder(); };
    int belowGown = order();
    // Gown and shoes are thrown away together and return by themselves. The order of the shoes
    // depends on the gown above them, so it has to be found again after both are back.
    for (auto& place : {Girl().socketData.outfit, Girl().socketData.shoes}) place->FirstChild()->DestroyMe();
    Wait(32);
    EXPECT_EQ(order(), belowGown);
}

// A thing that falls behind people would be lost.
TEST_F(Wardrobe, ABrushFallsBeforeAFaceWithGlasses) {
    Open("Wardrobe");
    Put("Things/Small things/Surface/Glasses", On("Glasses"));
    // The socket already holds the glasses, so the brush finds no place there and has to fall.
    Put("Things/Floor/Brush", On("Glasses"));
    Wait(1);
    auto brush = At<KTDraggableObject>("Things/Floor/Brush");
    EXPECT_LT(brush->Physics()->SupportBottom(), Feet() + 0.05f);
    // A higher order is drawn in front, so the brush can be seen and taken before her.
    EXPECT_GT(brush->SortingOrder(), Girl().DraggableObject()->SortingOrder());
}

TEST_F(Wardrobe, AKerchiefIsWhatTheBodyNeedsThere) {
    Open("Wardrobe", {"Pets"});
    std::string where = "Things/Small things/Surface/Kerchief";
    EXPECT_EQ(Looks(where), "wear/kerchief");
    // Each pass takes the kerchief from where the one before has left it. The path ends up at the
    // hat, which is the place checked after the restart.
    for (auto [place, look] : {std::pair("Neck", "neck"), {"Hat", "head"}}) {
        Put(where, On(place));
        where = On(place) + "/Kerchief";
        ASSERT_TRUE(IsThere(where));
        EXPECT_EQ(Looks(where), "wear/kerchief_" + std::string(look));
    }
    OpenAgain();
    EXPECT_EQ(Looks(where), "wear/kerchief_head");
    Put(where, "Pets/Things/Floor/Dog/Pictures/Neck");
    EXPECT_EQ(Looks("Pets/Things/Floor/Dog/Pictures/Neck/Kerchief"), "wear/kerchief_neck");
    Put("Kerchief", "Wardrobe/Things/Floor");
    EXPECT_EQ(Looks("Kerchief"), "wear/kerchief");
}

TEST_F(Wardrobe, NobodyWearsADressThatWouldntBeSeenOnThem) {
    Open(R"({"use": "people/Girl", "name": "Girl"}, {"use": "hospital/PregnantDress", "name": "Dress", "at": [3, 0]})");
    Put("Dress", "Girl/Pictures/Outfit");
    // The socket has to refuse the dress, for otherwise it would disappear on her.
    EXPECT_FALSE(IsThere("Girl/Pictures/Outfit/Dress"));
}

TEST_F(Wardrobe, WhatIsTakenOffInHasteIsAsLargeAsBefore) {
    Open(R"({"use": "people/Teenager"}, {"use": "wear/Dress", "at": [-3, 1]}, {"use": "wear/TShirt", "at": [3, 1]})");
    auto dress = At<KTDraggableObject>("Dress");
    Vector2 chest = Middle("Teenager/Pictures/Outfit");
    // Two fingers hold a piece of clothing each. The dress is put on first, and the shirt pushes
    // it out again so soon that a change of its size may still be under way.
    Press(Middle("Dress"), 0);
    Press(Middle("TShirt"), 1);
    Wait(0.3f);
    Move(chest, 10, 0);
    Release(0);
    Move(chest, 5, 1);
    Release(1);
    Wait(2);
    EXPECT_TRUE(IsThere("Teenager/Pictures/Outfit/TShirt"));
    // Whatever was interrupted, the dress must end at its full size.
    EXPECT_EQ(dress->Sprites()->Scale(), Vector2(1, 1));
}

TEST_F(Wardrobe, MittensComeInPairs) {
    Open("Wardrobe");
    auto onHands = [] { return int(Girl().gameObject->AllWithin<KTEGloves>().size()); };
    // One thing from the floor gives two gloves, one for each hand, although only the right one
    // was aimed at.
    Put("Things/Floor/Mittens", On("Right glove"));
    EXPECT_EQ(onHands(), 2);
    OpenAgain();
    EXPECT_EQ(onHands(), 2);
    Show(&Girl());
    Press(Middle(On("Left glove")));
    // Pulling at the left mitten must take off the right one too, and both become a single thing
    // again.
    Move(Middle(On("Left glove")) + Vector2(1.5f, -0.3f), 10);
    Release();
    Wait(1);
    EXPECT_EQ(onHands(), 0) << "whichever is pulled";
    EXPECT_TRUE(IsThere("Mittens"));

    Put("Mittens", On("Left glove"));
    Put("Things/Floor/Puppet", On("Right glove"));
    // The one that is left is the puppet: when it pushes out the right mitten, the left one goes
    // with it.
    EXPECT_EQ(onHands(), 1) << "whichever is pushed out";
    EXPECT_EQ(At("Things")->AllWithin<KTEGloves>().size(), 2u);
}

TEST_F(Wardrobe, ACastGoesOnTheFootBelowTheFinger) {
    Open("Wardrobe");
    Put("Things/Shoe shelf/Middle/Sneakers", On("Shoes"));
    // Reads the state on every call, since the shoes are another object after the restart.
    auto shoes = [] { return At<KTEShoes>(On("Shoes/Sneakers"))->shoesStates; };
    float feet = Feet();
    Take("Things/Floor/LegCast");
    // She faces the player, so her left shoe is on the right side of the picture. At 0.15 to the
    // right the cast hides LeftRenderer, at 0.15 to the left RightRenderer.
    CarryTo(Place(On("Shoes")) + Vector2(0.15f, 0));
    EXPECT_FALSE(shoes().LeftRenderer->Enabled()) << "already while it is held there";
    CarryTo(Place(On("Shoes")) - Vector2(0.15f, 0));
    // When the finger changes sides, the shoe that was hidden for the preview must be shown again.
    EXPECT_TRUE(shoes().LeftRenderer->Enabled());
    Drop();
    // The same checks run before and after a restart. The cast is looked up in each pass because
    // it doesn't stay the same object.
    for (bool isAgain : {false, true}) {
        if (isAgain) OpenAgain();
        auto* cast = Girl().gameObject->Within<KTELegCast>().get();
        ASSERT_TRUE(cast);
        EXPECT_LT(cast->WorldPosition().x, Place(On("Shoes")).x);
        EXPECT_FALSE(shoes().RightRenderer->Enabled());
        EXPECT_TRUE(shoes().LeftRenderer->Enabled());
        // The cast must neither lift her off the floor nor let her sink into it.
        EXPECT_NEAR(Feet(), feet, 0.03f);
    }
    Vector2 cast = Girl().gameObject->Within<KTELegCast>()->WorldPosition() + Vector2(0, 0.2f);
    Press(cast);
    Move(cast + Vector2(-1.5f, 0), 10);
    Release();
    Wait(1);
    EXPECT_FALSE(Girl().gameObject->Within<KTELegCast>());
    // With the cast gone, the shoe that it had hidden is seen again.
    EXPECT_TRUE(shoes().RightRenderer->Enabled());
}

TEST_F(Wardrobe, ShoesLeaveTheFaceAlone) {
    Open(R"({"use": "people/Girl", "name": "Model", "at": [-4, 1]}, {"use": "wear/Boots", "at": [2, 1]})");
    auto eyes = Girl().visualData.eyesOpenRenderer->transform->Parent();
    // Moves the eyes 0.2 up by hand, so a height for the face that comes from a fixed number would
    // be noticed. The glasses must be level with these eyes in both poses, with boots on.
    eyes->SetLocalPosition(eyes->LocalPosition() + Vector3(0, 0.2f));
    Girl().ChangeToSit();
    Put("Boots", On("Shoes"));
    for (auto pose : {CharState::Standing, CharState::Sitting}) {
        Girl().ChangeState(pose);
        EXPECT_NEAR(Place(On("Glasses")).y, eyes->Position().y, 0.01f);
    }
}

TEST_F(Wardrobe, ACastSavedOverFeetLetsShoesBeChanged) {
    Open("Wardrobe");
    Put("Things/Shoe shelf/Middle/Sneakers", On("Shoes"));
    Take("Things/Floor/LegCast");
    CarryTo(On("Shoes"));
    // The cast was not dropped: it is still held over her feet when the town is reopened. The
    // preview that hid a shoe must not leave the socket of the shoes blocked.
    OpenAgain();
    Put("Things/Shoe shelf/Lower/Skates", On("Shoes"));
    EXPECT_TRUE(IsThere(On("Shoes/Skates")));
    EXPECT_FALSE(IsThere(On("Shoes/Sneakers")));
}

TEST_F(Wardrobe, FoldedClothesPileUpAndNobodyWearsAPile) {
    Open("Wardrobe");
    Vector2 floor = Place("Wardrobe") + Vector2(-5.5f, 0.5f);
    Put("Things/Rail/Hanger/Outfit/Dress", floor);
    Put("Things/Rail/Hanger 2/Outfit/Hoodie", floor + Vector2(0, 0.15f));
    auto pile = [] { return At<KTEStackable>("Things/Floor/Dress")->stack.size(); };
    // The stack of the dress holds what lies on it and not the dress itself, so two pieces of
    // clothing give 1.
    EXPECT_EQ(pile(), 1u);
    Put("Things/Floor/Dress", On("Outfit"));
    // Whoever carries the lowest piece carries the whole pile, and the outfit socket must refuse
    // that.
    EXPECT_FALSE(IsThere(On("Outfit/Dress")));
    OpenAgain();
    EXPECT_EQ(pile(), 1u);
}

TEST_F(Wardrobe, WhatIsPushedOffLiesWhereItCanBeTaken) {
    Open(R"({"use": "people/Girl", "name": "Model", "at": [-7, 1]}, {"use": "Chair", "at": [2, 2]},
            {"use": "wear/Hoodie", "at": [8, 1]}, {"use": "wear/Dress", "at": [9.5, 1]},
            {"use": "wear/TShirt", "at": [11, 1]})");
    Put("Model", Place("Model") + Vector2(1, 0));
    // The pose is checked and not set: she stands in the first pass, and the chair at its end
    // makes her sit for the second.
    for (auto pose : {CharState::Standing, CharState::Sitting}) {
        EXPECT_EQ(Girl().charState(), pose);
        std::vector<Ref<KTDraggableObject>> pushedOff;
        for (auto* outfit : {"Hoodie", "Dress", "TShirt"}) {
            // Remembers what she wears just before it is replaced. In the first pass these are her
            // own outfit, the Hoodie and the Dress, in the second the TShirt, the Hoodie and the
            // Dress.
            pushedOff.push_back(Girl().socketData.outfit->FirstChild());
            Put(outfit, On("Outfit"));
        }
        for (auto& outfit : pushedOff) {
            for (auto& neighbour : pushedOff) {
                if (outfit == neighbour) continue;
                // Compares every pair, because clothes that fall on one spot would cover each
                // other and only the topmost could be taken.
                EXPECT_GT(Distance(outfit->WorldPosition(), neighbour->WorldPosition()), 0.6f);
            }
        }
        Put("Model", "Chair");
    }
}

TEST_F(Wardrobe, SkatesRollOnTheWayOfTheFinger) {
    Open("Wardrobe");
    float feet = Feet();
    float height = Girl().WorldPosition().y;
    Put("Things/Shoe shelf/Lower/Skates", On("Shoes"));
    EXPECT_NEAR(Feet(), feet, 0.03f);
    float onWheels = Girl().WorldPosition().y;
    EXPECT_GT(onWheels, height);
    // A lift that is added to the saved height at every start would show after two restarts at the
    // latest.
    for (int times = 0; times < 2; ++times) OpenAgain();
    EXPECT_NEAR(Girl().WorldPosition().y, onWheels, 0.03f) << "grows with every start";

    Take(Girl().gameObject->Path());
    CarryTo(Vector2(4.8f, 1.2f));
    Drop();
    // The finger let go at 4.8, so being beyond 6 means that she rolled on in the direction of the
    // finger. The limit of 12 after three more seconds shows that she doesn't roll without end.
    EXPECT_GT(Girl().WorldPosition().x, 6);
    Wait(3);
    EXPECT_LT(Girl().WorldPosition().x, 12);
    EXPECT_NEAR(Feet(), 1.2f, 0.1f);
}

TEST_F(Wardrobe, AThingOfSeveralRolesShowsOneLookAtATime) {
    // The cloth has four pictures. Loose belongs to no socket, Folded to the clothing, Dress to
    // the outfit, and Scarf is shared by the hat and both gloves.
    Open(R"({"use": "people/Girl", "name": "Model", "at": [-3, 1]},
            {"use": "Thing", "name": "Cloth", "at": [3, 1], "picture": "wear/cap_red",
             "fits": ["Default\\CharHat", "Default\\CharOutfit", "Default\\CharGloveLeft", "Default\\CharGloveRight"],
             "KTEPolyInteractive": {"renderer": "Pictures/Loose", "modules": [
                {"socketTag": "Default\\CharOutfit", "interactive": ".:KTEClothing", "gameObject": "Pictures/Dress"},
                {"socketTag": "Default\\CharHat", "gameObject": "Pictures/Scarf", "preview": "Faded"},
                {"socketTag": "Default\\CharGloveLeft", "gameObject": "Pictures/Scarf"},
                {"socketTag": "Default\\CharGloveRight", "gameObject": "Pictures/Scarf"}]},
             "KTEClothing": {"folded": "Pictures/Folded", "childSet": {"standing": "Pictures/Dress"}},
             "below": {"Pictures": {"children": [
                {"use": "Part", "name": "Loose", "picture": "wear/kerchief"},
                {"use": "Part", "name": "Folded", "picture": "wear/dress"},
                {"use": "Part", "name": "Dress", "picture": "outfits/dress/standing_child"},
                {"use": "Part", "name": "Scarf", "picture": "wear/kerchief_head"}]}}})");
    // Gives all enabled pictures except the shadow, where the helper Looks stops at the first one.
    // Two looks at the same time, or none, are noticed this way.
    auto looks = [](const std::string& path) {
        std::vector<std::string> names;
        for (auto* picture : At(path)->AllWithin<SpriteRenderer>())
            if (picture->GetSprite() && picture->Enabled()) names.push_back(picture->GetSprite()->GetName());
        std::erase(names, "effects/shadow");
        return names;
    };
    using Names = std::vector<std::string>;
    EXPECT_EQ(looks("Cloth"), Names{"wear/kerchief"});
    Take("Cloth");
    CarryTo(On("Hat"));
    EXPECT_EQ(looks(On("Hat")), Names{"wear/kerchief_head"}) << "a preview";
    Drop();
    EXPECT_EQ(looks(On("Hat")), Names{"wear/kerchief_head"});
    // The role of the hat ends and that of the glove begins, but both use the same object. If the
    // old role hid it after the new one had shown it, nothing would be left to see.
    Put(On("Hat/Cloth"), On("Left glove"));
    EXPECT_EQ(looks(On("Left glove")), Names{"wear/kerchief_head"}) << "both hands share this look";
    Put(On("Left glove/Cloth"), On("Outfit"));
    EXPECT_EQ(looks(On("Outfit")), Names{"outfits/dress/standing_child"});
    // Taken off by the socket and not by a finger, the cloth must find its loose look again all
    // the same.
    Girl().socketData.outfit->DiscardAll();
    Wait(1);
    EXPECT_EQ(looks(PathOf("Cloth")), Names{"wear/kerchief"});
}

// Other content may show the bow of a hair extension, put a cast directly on a person, and make an outfit that only has
// the look of its role.
TEST_F(Wardrobe, ClothesOfOtherTownsAreWornInTheirOwnWay) {
    Open(R"({"use": "people/Girl", "name": "Model", "at": [-3, 1]},
            {"use": "wear/Ponytail", "at": [0, 1], "below": {"Pictures/sprite_decor": {"active": true}}},
            {"use": "Thing", "name": "Apron", "at": [3, 1], "picture": "wear/cap_red",
             "fits": ["Default\\CharOutfit", "Default\\CharHat"],
             "KTEPolyInteractive": {"renderer": "Pictures/Loose", "modules": [
                {"socketTag": "Default\\CharOutfit", "interactive": ".:KTEClothing", "gameObject": "Pictures/Worn",
                 "preview": "Faded"},
                {"socketTag": "Default\\CharHat", "interactive": ".:KTEHat", "gameObject": "Pictures/Scarf",
                 "preview": "Faded"}]},
             "KTEClothing": {}, "KTEHat": {},
             "below": {"Pictures": {"children": [
                {"use": "Part", "name": "Loose", "picture": "wear/dress"},
                {"use": "Part", "name": "Scarf", "picture": "wear/kerchief_head"},
                {"use": "Part", "name": "Worn", "picture": "outfits/dress/standing_child"}]}}})");
    // The content asks for the bow to be active, but it must not be seen while nobody wears the
    // ponytail.
    EXPECT_FALSE(IsThere("Ponytail/Pictures/sprite_decor"));
    // The cast gets the person's pictures as its parent and never goes through a socket or a
    // finger, so it has to find its foot by itself.
    Instantiate(Content::Template("wear/LegCast"), At(On("Body"))->transform->Parent().get());
    Wait(0.2f);
    EXPECT_TRUE(Girl().gameObject->Within<KTELegCast>()->IsOnFoot());

    // The clothing and the hat of the apron bring no pictures of their own, so what is seen has to
    // come from the role that fits the socket.
    Put("Apron", On("Hat"));
    EXPECT_EQ(PictureOf(On("Hat/Apron/Pictures/Scarf")), "wear/kerchief_head");
    Put(On("Hat/Apron"), On("Outfit"));
    EXPECT_TRUE(IsThere(On("Outfit/Apron/Pictures/Worn")));
}

// Other content may lay out a hat as it is worn, hang up a mask, put a belt in front of a coat, and have clothes that
// look the same everywhere.
TEST_F(Wardrobe, ClothesOfOtherTownsLookAsTheirContentShowsThem) {
    Open(R"({"use": "people/Girl", "name": "Model", "at": [-3, 1]},
            {"use": "fair/Helmet", "name": "Helmet", "at": [0, 1], "picture": "fair/helmet_on",
             "KTEHat": {"hatStates": {"folded": "toys/ball"}}},
            {"use": "Place", "name": "Hook", "at": [2, 4], "takes": "Home\\Hook", "children": [
                {"use": "wear/Mask", "name": "Mask",
                 "KTEMask": {"maskStates": {"folded": "toys/ball", "hanged": "toys/drum"}}}]},
            {"use": "Thing", "name": "Cloak", "at": [4, 1], "picture": "wear/dress",
             "fits": ["Default\\CharOutfit"], "KTEClothing": {}},
            {"use": "wear/Outfit", "name": "Coat", "at": [6, 1], "OutfitPictures": {"drawn": "dress"},
             "below": {"Pictures/Child standing": {"children": [
                {"use": "Part", "name": "Belt", "picture": "toys/ball", "order": 55}]}}})");
    // The folded picture must not replace the one given by the content before anybody has touched
    // the helmet.
    EXPECT_EQ(PictureOf("Helmet"), "fair/helmet_on");
    EXPECT_EQ(PictureOf("Hook/Mask"), "toys/drum");
    Put("Cloak", On("Outfit"));
    EXPECT_TRUE(IsThere(On("Outfit/Cloak")));
    Put("Coat", On("Outfit"));
    // The belt has to keep the order from its content and not get one that is worked out for the
    // outfit.
    EXPECT_EQ(At<SpriteRenderer>(On("Outfit/Coat/Pictures/Child standing/Belt"))->SortingOrder(), 55);

    auto area = [](KTDraggableObject* thing) { return thing->Physics()->DraggableCollider()->GetBounds().Size(); };
    auto* helmet = FindThing("Helmet");
    Put("Helmet", Vector2(1, 1));
    // Folded only now, after it was put down by a finger.
    EXPECT_EQ(PictureOf("Helmet"), "toys/ball");
    Vector2 ball = area(helmet);
    Take("Helmet");
    EXPECT_EQ(PictureOf("Helmet"), "fair/helmet_on");
    // The picture changes to the helmet in the hand, but the area for touching must stay that of
    // the ball.
    EXPECT_LT(Distance(area(helmet), ball), 0.1f);
}

TEST_F(Wardrobe, AKerchiefIsHeldWhereTheFingerTookItAlsoFromAPet) {
    Open(R"({"use": "pets/Dog", "at": [-3, 1]}, {"use": "wear/Kerchief", "at": [3, 1]})");
    // Tells how far the kerchief moves relative to the finger after it was taken. A kerchief at
    // (3, 1) and a finger at (3.1, 1) make the first difference (-0.1, 0). If the kerchief is at
    // (3, 1.2) after the wait, the result is (0, 0.2). The shift need not be zero, but it must be
    // the same from the floor and from the dog.
    auto shiftInFinger = [](const std::string& path) {
        // Read before Take, because taking the kerchief may already move it.
        Vector2 before = Place(path);
        auto kerchief = Take(path);
        before -= Finger();
        Wait(0.3f);
        return kerchief->WorldPosition() - Finger() - before;
    };
    Vector2 fromFloor = shiftInFinger("Kerchief");
    CarryTo("Dog/Pictures/Neck");
    Drop();
    EXPECT_LT(Distance(shiftInFinger("Dog/Pictures/Neck/Kerchief"), fromFloor), 0.02f);
    Drop();
}

TEST_F(Wardrobe, AThingThatAHandTurnsLooksAsBeforeOnTheFloor) {
    Open(R"({"use": "people/Girl", "name": "Model", "at": [-3, 1]},
            {"use": "Thing", "name": "Flag", "at": [3, 1], "picture": "wear/cap_red",
             "KTEDraggableTransformer": {"transformators": [
                {"socketTag": "Default\\CharLeftHand", "position": [0, 0.3], "rotation": 30}]},
             "below": {"Pictures": {"at": [0, 0.3]}}})");
    Put("Flag", On("Left hand"));
    EXPECT_NEAR(At(On("Left hand/Flag/Pictures"))->transform->LocalEuler().z, 30, 0.1f);
    // The restart comes while the flag is turned, so the turned pictures are what is saved. They
    // must not be taken for its usual position afterwards.
    OpenAgain();
    Put(On("Left hand/Flag"), Vector2(3, 1));
    auto* pictures = At("Flag/Pictures")->transform;
    // The pictures have a shift of their own, 0.3 up, so going back to zero would be wrong as
    // well.
    EXPECT_LT(Distance(Vector2(pictures->LocalPosition()), {0, 0.3f}), 0.01f);
    EXPECT_NEAR(pictures->LocalEuler().z, 0, 0.1f);
}

TEST_F(Wardrobe, AMaskOutOfABoxLooksLikeAnyHeldMask) {
    Open(R"({"use": "Machine", "name": "Box", "at": [0, 2], "picture": "toys/drum",
             "KTClickableObject": {"actAsBackground": false}, "KTClickSpawner": {"generateInPointer": true},
             "children": [{"name": "Pool", "children": [{"use": "wear/Mask", "name": "Mask", "KTEMask": {"maskStates": {
                "normal": "wear/mask_hero", "hanged": "wear/cap_red", "folded": "wear/kerchief"}}}]}]})");
    // The press brings a mask out of the box straight into the finger, so it never lay or hung
    // anywhere before it was held.
    Press(Middle("Box"));
    Move({0, 4}, 5);
    EXPECT_EQ(Looks(PathOf("Mask")), "wear/cap_red");
    Release();
    EXPECT_EQ(Looks(PathOf("Mask")), "wear/kerchief");
}

// Other towns draw people with a bent arm while they sit, and have the same sockets for all gloves.
TEST_F(Wardrobe, AGloveFitsTheHandsOfOtherTowns) {
    Open(
        R"({"use": "people/Girl", "name": "Model", "at": [-3, 1]}, {"use": "wear/Puppet", "name": "Glove", "at": [3, 1]})");
    // The holder is one instance that outlives this scene's people, so both switches are set back
    // at the end of the test. EXPECT goes on after a failure, so those lines are reached even
    // then.
    KTECharacterDataHolder::Instance()->bendsRightArm = true;
    KTECharacterDataHolder::Instance()->sizesGloves = false;
    Put("Glove", On("Right glove"));
    EXPECT_EQ(At<KTEGloves>(On("Right glove/Glove"))->Scale(), Vector2(0.55f, 0.55f)) << "of a child";
    auto angle = [] { return At<KTEGloves>(On("Right glove/Glove"))->LocalRotation(); };
    // The remainder brings an angle into the range from -180 to 180, so 302.8 and -57.2 are both
    // compared as -57.2.
    EXPECT_NEAR(std::remainder(angle(), 360), 0, 0.1f);
    Girl().ChangeToSit();
    EXPECT_NEAR(std::remainder(angle(), 360), -57.2f, 0.1f);
    Girl().ChangeToStanding();
    // Standing up must undo the turn completely, or it would grow with each time she sits.
    EXPECT_NEAR(std::remainder(angle(), 360), 0, 0.1f);
    KTECharacterDataHolder::Instance()->bendsRightArm = false;
    KTECharacterDataHolder::Instance()->sizesGloves = true;
}

TEST_F(Wardrobe, SkatesLiftTheirWearerAsFarAsTheySay) {
    Open(R"({"use": "people/Girl", "name": "Model", "at": [-3, 1]},
            {"use": "wear/Skates", "name": "Low", "at": [1, 1]},
            {"use": "wear/Skates", "name": "High", "at": [4, 1], "KTERollerblades": {"supportColliderOffset": 0.15}})");
    float feet = Feet();
    std::vector<float> heights;
    for (auto* skates : {"Low", "High", "Low"}) {
        // The low skates are used a second time after the high ones have pushed them off, so their
        // path is asked for again.
        Put(PathOf(skates), On("Shoes"));
        OpenAgain();
        heights.push_back(Girl().WorldPosition().y);
        EXPECT_NEAR(Feet(), feet, 0.03f) << skates;
    }
    // Compares the two pairs with each other, so the height that she has without skates doesn't
    // matter.
    EXPECT_NEAR(heights[1] - heights[0], 0.15f, 0.01f);
    // Nothing of the high pair's lift may remain once it is replaced.
    EXPECT_NEAR(heights[2], heights[0], 0.01f);
}

TEST_F(Wardrobe, AHatComesOffAHeadThatTakesNoWig) {
    Open(R"({"use": "people/Girl", "name": "Model", "at": [-3, 1]}, {"use": "wear/Cap", "name": "Cap", "at": [3, 1]})");
    // Removes the place for wigs altogether. A hat that comes off and wants to show the wig again
    // finds nothing there, and must still come off.
    DestroyNow(At(On("Wig")));
    Put("Cap", On("Hat"));
    ASSERT_TRUE(IsThere(On("Hat/Cap")));
    Put(On("Hat/Cap"), Vector2(3, 1));
    EXPECT_FALSE(IsThere(On("Hat/Cap")));
}

TEST_F(Wardrobe, ClearWaterCleansABrush) {
    Open(R"({"use": "wardrobe/Brush", "at": [3, 1]}, {"use": "wardrobe/Paint", "name": "Water", "at": [-3, 3]},
            {"use": "wardrobe/Paint", "name": "Red", "at": [0, 3], "KTEBrushColor": {"brushColor": "#ff0000"}})");
    auto head = [] { return At("Brush/Pictures/Head")->Get<SpriteRenderer>()->GetColor(); };
    Take("Brush");
    // The order matters: the brush is red when it comes to the water, so white afterwards means
    // that it was cleaned.
    for (auto [pot, color] : {std::pair("Red", Color(1, 0, 0, 1)), {"Water", kWhite}}) {
        CarryTo(pot);
        Wait(0.5f);
        EXPECT_EQ(head(), color) << pot;
    }
    Drop();
}

TEST_F(Wardrobe, FacesArePaintedAndWipedClean) {
    Open("Wardrobe");
    auto paint = [] { return Girl().visualData.makeupRenderer->GetColor(); };
    auto lips = [] { return Girl().Face()->exterior->GetColor(); };
    Color ownLips = lips();
    Take("Things/Floor/Brush");
    CarryTo(On("Glasses"));
    // An alpha of 0 stands for a face without paint. A brush that hasn't been in a pot must not
    // change that.
    EXPECT_EQ(paint().a, 0) << "the brush is clean";
    CarryTo("Things/Make-up table/Blue paint");
    Wait(0.5f);
    CarryTo(On("Glasses"));
    Drop();
    EXPECT_EQ(paint(), Color(0x5a / 255.f, 0xa2 / 255.f, 0xe8 / 255.f, 1));
    Take("Things/Make-up table/Surface/Lipstick");
    CarryTo(On("Mouth"));
    EXPECT_NE(lips(), ownLips);
    CarryTo(Vector2(4.8f, 0.6f));
    Drop();

    Show(At("Things/Make-up table")->transform);
    // The box gives out a tissue under the finger, so the finger stays down and wipes with it at
    // once.
    Press(Middle("Things/Make-up table/Tissue box"));
    Move(Middle(On("Mask")), 15);
    Wait(0.2f);
    // One wipe takes off both the paint and the lipstick, and the lips return to their own colour
    // instead of just losing the red.
    EXPECT_EQ(paint().a, 0);
    EXPECT_EQ(lips(), ownLips);
    Move(Finger() + Vector2(1.5f, -1.5f), 10);
    Release();
    Wait(1);

    OpenAgain();
    Put("Things/Floor/Lipstick", On("Mouth"));
    Color red = lips();
    // This is the tissue from before the restart. It has wiped once and must still be used up, so
    // the new lipstick stays.
    Put("Things/Floor/Tissue", On("Mask"));
    EXPECT_EQ(lips(), red) << "it was used up";
    WaitUntilGone("Things/Floor/Tissue", 8);  // by itself
}

TEST_F(Wardrobe, HairIsColouredAndWashed) {
    Open("Wardrobe");
    Color naturalColor = Hair();
    Put("Things/Hair shelf/Surface/Hair lolly", On("Mouth"));
    Color dyed = Hair();
    EXPECT_NE(dyed, naturalColor);
    // Kept to show that holding a hairpiece in the hand doesn't change the order in which the hand
    // is drawn.
    int hand = Girl().socketData.leftHand->SortingOrder();
    Put("Things/Wig shelf/Surface/Ponytail", On("Left hand"));
    EXPECT_EQ(Girl().socketData.leftHand->SortingOrder(), hand);
    Put(On("Left hand/Ponytail"), On("Wig"));
    auto tail = [] { return At(On("Wig/Ponytail"))->Within<SpriteRenderer>()->GetColor(); };
    // The ponytail takes on the colour of the hair once it is worn, also a colour that was there
    // before it.
    EXPECT_EQ(tail(), dyed);
    OpenAgain();
    EXPECT_EQ(Hair(), dyed);
    EXPECT_EQ(tail(), dyed);

    Take("Things/Hair shelf/Surface/Shampoo");
    CarryTo(On("Hat"));
    Wait(0.3f);
    EXPECT_TRUE(Girl().hasShampooPS());
    Release();
    // The socket gets the cap directly, within moments of the shampoo, while there is still foam
    // on the hair.
    Girl().socketData.hat->Receive(At<KTDraggableObject>("Things/Hat stand/Peg/cap_red"));
    Frame::Advance(2);
    // Hidden particles count as well, since they would be seen again when the hat comes off.
    EXPECT_FALSE(Girl().visualData.hairRenderer->Within<ParticleSystem>(Inactive::Include)) << "foam under a hat";
}

TEST_F(Wardrobe, ACookieLeavesAMoustache) {
    Open("Wardrobe");
    auto moustaches = [] {
        auto things = GameObject::FindAll<KTDraggableObject>();
        return std::ranges::count_if(things, [](auto* thing) {
            // The name of the cookie begins with the same word, so things that are food are left
            // out.
            return thing->GetName().starts_with("Moustache") && !thing->template Get<KTEFoodItem>();
        });
    };
    for (int eaten : {1, 2, 3}) {
        Take("Things/Hair shelf/Surface/Moustache cookie");
        CarryTo(On("Mouth"));
        Wait(3);
        Drop();
        // The numbers for the three cookies are 1, 2 and 2: the third one must not add yet another
        // moustache.
        EXPECT_EQ(moustaches(), std::min(eaten, 2)) << "one is worn, the other lies about";
        if (eaten == 1) Put("Moustache", On("Mask"));
        EXPECT_TRUE(IsThere(On("Mask/Moustache"))) << eaten;
        // Gives the eaten cookie time to be back on its shelf, where the next pass takes it.
        Wait(31);
        OpenAgain();
    }
}

TEST_F(Wardrobe, AHatWhosePegIsTakenStaysOutOfReachUntilItIsSeen) {
    Open(R"({"use": "wardrobe/HatStand", "name": "Stand", "at": [0, 2.2]})");
    auto cap = At<KTDraggableObject>("Stand/Peg/cap_red");
    cap->DestroyMe();
    // Another hat takes the peg while the cap is away, so the cap can't simply return to its old
    // place.
    Put("Stand/Left peg/crown", "Stand/Peg");
    ASSERT_TRUE(IsThere("Stand/Peg/crown"));
    EXPECT_FALSE(CanTouch(cap->gameObject->Path()));
    Wait(32);
    // The path is asked for again, as the cap may hang somewhere else now. Being able to take it
    // shows that it is within reach again.
    Take(cap->gameObject->Path());
}

}  // namespace
