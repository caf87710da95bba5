/*
 * Drops food and drinks on the mouth of a woman and of a dog, and expects a bite to be taken at
 * the moment of letting go. Bites are detected by comparing a text that describes the visible
 * pictures before and after. Then the test checks where the rest went: into a hand, if there is
 * one.
 */
#include "../../visit.h"
#include "behaviours/food/liquid_item.h"

namespace {

struct MouthsTest : Visit {
    // All that is seen of it: its pictures, their size, and how high a drink stands.
    static std::string Looks(const Ref<KTDraggableObject>& thing) {
        std::ostringstream seen;
        for (auto* picture : thing->gameObject->AllBelow<SpriteRenderer>()) {
            auto water = picture->Get<KTEWaterSpriteController>();
            auto sprite = picture->GetSprite();
            // What is switched off or has no sprite isn't seen, so it mustn't make a difference
            // either.
            if (!picture->Enabled() || !sprite) continue;
            seen << sprite->GetName() << ' ' << picture->transform->LocalScale().y << ' ' << (water ? water->fill : 0) << '\n';
        }
        return seen.str();
    }
};

// Small hands let go at once.
TEST_F(MouthsTest, HaveABiteOfWhatIsLetGoThere) {
    // The apple has a second picture for its bitten state, while the morsel has one picture and is
    // gone after one bite.
    const std::string things = R"({"use": "people/Woman", "name": "Guest", "at": [0, 0.8]}, {"use": "pets/Dog", "name": "Dog", "at": [3, 0.8]},
            {"use": "Food", "name": "Apple", "at": [-3, 1], "KTEFoodItem": {"foodSprites": ["food/apple", "food/apple_bitten"]}},
            {"use": "Food", "name": "Morsel", "picture": "food/apple", "at": [-4, 1]}, {"use": "Cup", "name": "Cup", "at": [-5, 1]},
            {"use": "kitchen/Glass", "name": "Glass", "at": [-6, 1], "KTECup": {"scale": 0.8}}, {"use": "kitchen/Bottle", "name": "Bottle", "at": [-7, 1]},
            {"use": "picnic/Cone", "name": "Cone", "at": [-8, 1]}, {"use": "picnic/Lolly", "name": "Lolly", "at": [-9, 1]},
            {"use": "picnic/TrayDrink", "name": "Iced tea", "at": [5, 1]}, {"use": "pets/FoodBowl", "name": "Kibble", "at": [6, 1]})";
    for (std::string mouth : {"Guest/Pictures/Mouth", "Dog/Pictures/Mouth region"}) {
        const bool hasHands = mouth.starts_with("Guest");
        Open(things);
        for (std::string name : {"Apple", "Cup", "Glass", "Bottle", "Cone", "Lolly", "Iced tea", "Kibble", "Morsel"}) {
            // Looks is called after Take, so a change from being lifted doesn't count as a bite.
            auto thing = Take(name);
            const std::string whole = Looks(thing);
            CarryTo(mouth);
            Wait(0.2f);
            Drop();
            Wait(1);
            EXPECT_NE(Looks(thing), whole) << name << " at " << mouth;
            auto hand = thing->CurrentSocketParent();
            const bool isOneBite = name == "Morsel" || name == "Iced tea";
            EXPECT_EQ(thing->Sprites()->Active(), !isOneBite) << name;
            // The dog has no hands, so its food must not end up in one.
            EXPECT_EQ(hand && hand->socketTag.name.ends_with("Hand"), hasHands && !isOneBite) << name;
            // Uses up the rest, which also empties the woman's hand for the next thing.
            thing->DestroyMe();
        }
    }
}

}  // namespace
