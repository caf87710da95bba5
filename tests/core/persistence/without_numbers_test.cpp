/*
 * Checks that characters and things are still there when the town is opened again, even if what
 * usually marks them is missing or shared. Each test opens content, changes it, calls OpenAgain
 * and looks for the same names.
 */
#include "behaviours/characters/character.h"
#include "core/objects/share_item.h"
#include "engine/scene/content.h"
#include "visit.h"

namespace {

// Content by others may give several things one number, or none, and people who never travel to other apps.
struct WithoutNumbersTest : Visit {};

TEST_F(WithoutNumbersTest, WhoNeverTravelsComesOutOfTheMenuForASave) {
    Open(R"({"use": "people/Man", "name": "Max", "at": [0, 1]})");
    DestroyNow(At("Max")->Get<KTShareItem>());
    SlideOutOfView(At<KTECharacterController>("Max"));
    OpenAgain();
    EXPECT_TRUE(IsThere("Max"));
}

TEST_F(WithoutNumbersTest, AllThingsWithOneNumberComeBack) {
    // Goes into both things, so Monkey and Twin share the number 7101 and the picture; only name
    // and place differ.
    const std::string numbered = R"("KTShareItem": {}, "KTIdentifier": {"ID": 7101}, "picture": "toys/drum")";
    Open(R"({"use": "Thing", "name": "Monkey", "at": [-2, 1], )" + numbered + R"(},
            {"use": "Thing", "name": "Twin", "at": [2, 1], )" +
         numbered + "}");
    auto* room = At("Monkey")->transform->Parent().get();
    for (auto* made : {"Ball", "Kite", "Copy 1", "Copy 2"}) {
        auto* toy = Instantiate(Content::Template("Ball"), room);
        toy->name = made;
        if (!toy->Get<KTShareItem>()) toy->Add<KTShareItem>();
    }
    // The second round starts from what the first one brought back.
    for (int day = 0; day < 2; ++day) {
        OpenAgain();
        for (auto* name : {"Monkey", "Twin", "Ball", "Kite", "Copy 1", "Copy 2"}) EXPECT_TRUE(IsThere(name)) << name;
    }
}

}  // namespace
