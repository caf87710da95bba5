/*
 * Goes through the registered characters in two passes over the same two maps and demands that no
 * name and no look comes up twice. The second pass runs after another app's town has been opened
 * under the id toy.farm, so a clash between the two towns is found as well as one inside a town.
 * The map size after the first pass is the base for the bounds on the second town's people.
 */
#include <set>

#include "behaviours/characters/character.h"
#include "behaviours/characters/emotions.h"
#include "core/game/rooms.h"
#include "engine/device/services.h"
#include "shell/desktop_app.h"
#include "tour/tour.h"

namespace {

struct Cast : Tour {};

static std::string Clothes(const Ref<KTSocket>& place) {
    // A missing socket and an empty one give the same empty string, so callers need one comparison
    // for both.
    if (!place) return "";
    auto worn = place->gameObject->AllWithin<KTDraggableObject>(Inactive::Include);  // also below a blanket
    return worn.empty() ? "" : worn[0]->GetName();
}

static std::string Number(Color color) {
    return std::to_string(color.r) + std::to_string(color.g) + std::to_string(color.b);
}

// Nobody is in another town of the family either, because a person who drives there would meet themselves.
TEST_F(Cast, NobodyIsInTheTownTwice) {
    std::map<std::string, std::string> names, looks;  // by name or look: where the person is
    int barefoot = 0;
    auto look = [&] {
        for (auto* person : KTECharacterController::characters) {
            auto room = person->Above<KTRoom>();
            if (!room) continue;
            auto name = person->GetName();
            auto path = person->gameObject->Path();
            // emplace keeps the first entry on a clash, so the message names the earlier holder.
            EXPECT_TRUE(names.emplace(name, path).second) << path << " is called like " << names[name];
            auto& drawn = person->visualData;
            auto seen = drawn.hairSprite->GetName() + Number(drawn.hairRenderer->GetColor()) +
                        Number(drawn.headRenderer->GetColor());
            auto face = person->Face();
            for (auto& part : {drawn.headRenderer, drawn.eyesOpenRenderer, face->noseRenderer})
                seen += part->GetSprite()->GetName();
            seen += face->datas[KTEEmotions::Normal].interior->GetName();
            EXPECT_TRUE(looks.emplace(seen, path).second)
                << path << " looks like " << looks[seen]
                << ": give them another head, hair, nose or mouth, or other eyes";
            EXPECT_NE(Clothes(person->socketData.outfit), "") << path;
            barefoot += person->bodyType != CharacterBodyType::Baby && Clothes(person->socketData.shoes).empty();
        }
    };
    look();
    size_t atHome = names.size();
    Frame::Reset();
    Apps::thisApp = "toy.farm";
    DesktopApp::AddContent();
    Open("Town");
    look();
    Apps::thisApp = "toy.town";
    // The second pass adds to the same map, so these two lines allow 10 to 29 people in the other
    // town.
    EXPECT_GT(names.size(), atHome + 9);
    EXPECT_LT(names.size(), atHome + 30);
    EXPECT_LE(barefoot, 1) << "who tries on the shoes of the wardrobe";
    EXPECT_GT(names.size(), 30u);
}

}  // namespace
