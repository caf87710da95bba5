#include <set>

#include "../tour/tour.h"
#include "behaviours/characters/character.h"
#include "behaviours/characters/emotions.h"
#include "core/game/rooms.h"

namespace {

struct Cast : Tour {};

static std::string Clothes(const Ref<KTSocket>& place) {
    if (!place) return "";
    auto worn = place->gameObject->AllBelow<KTDraggableObject>(Inactive::Include);  // also below a blanket
    return worn.empty() ? "" : worn[0]->GetName();
}

static std::string Number(Color color) {
    return std::to_string(color.r) + std::to_string(color.g) + std::to_string(color.b);
}

TEST_F(Cast, NobodyIsInTheTownTwice) {
    std::map<std::string, std::string> names, looks;  // and where they are
    int barefoot = 0;
    for (auto* person : KTECharacterController::characters) {
        auto room = person->Above<KTRoom>();
        if (!room) continue;
        auto name = person->GetName(), where = person->gameObject->Path();
        EXPECT_TRUE(names.emplace(name, where).second) << where << " is called like " << names[name];
        auto& look = person->visualData;
        auto seen =
            look.hairSprite->GetName() + Number(look.hairRenderer->GetColor()) + Number(look.headRenderer->GetColor());
        auto face = person->Face();
        for (auto& part : {look.headRenderer, look.eyesOpenRenderer, face->noseRenderer})
            seen += part->GetSprite()->GetName();
        seen += face->datas[KTEEmotions::Normal].interior->GetName();
        EXPECT_TRUE(looks.emplace(seen, where).second)
            << where << " looks like " << looks[seen] << ": give them another head, hair, nose or mouth, or other eyes";
        EXPECT_NE(Clothes(person->socketData.outfit), "") << where;
        barefoot += person->bodyType != CharacterBodyType::Baby && Clothes(person->socketData.shoes).empty();
    }
    EXPECT_LE(barefoot, 1) << "who tries on the shoes of the wardrobe";
    EXPECT_GT(names.size(), 30u);
}

}  // namespace
