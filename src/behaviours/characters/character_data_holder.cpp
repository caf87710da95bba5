/*
 * Matches a person's age, gender and pose with the layout table and applies the result. GetData
 * for a person places the listed parts, then loads the body pictures and the outline for fingers;
 * GetData for shoes uses the same entry for the two feet only. The entry depends on the pose at
 * the moment of the call, so the pose must be set first.
 */
#include "behaviours/characters/character_data_holder.h"

#include "behaviours/wearables/shoes.h"

DESCRIBE(KTECharacterDataHolder, positionInfos, statesSprites, bendsRightArm, sizesGloves);
DESCRIBE(KTECharacterDataHolder::SpritesSave, charType, charGender, scale, sitting, standing, sittingPoints,
         standingPoints);
DESCRIBE(KTECharacterDataHolder::PositionInfos, allStates);
DESCRIBE(KTECharacterDataHolder::PositionInfos::StateSave, charType, charGender, charState, data);

// The first entry in which age, gender and pose all agree wins. null means that this pose has no
// layout, and the callers then place nothing.
const KTECharacterDataHolder::PositionInfos::StateSave* KTECharacterDataHolder::Find(
    const KTECharacterController* character) const {
    for (auto& entry : positionInfos.allStates) {
        if (entry.charType == character->bodyType && entry.charGender == character->gender &&
            entry.charState == character->charState())
            return &entry;
    }
    return nullptr;
}

const KTECharacterDataHolder::SpritesSave* KTECharacterDataHolder::GetSprites(CharacterBodyType type,
                                                                              CharacterGender gender) const {
    for (auto& entry : statesSprites)
        if (entry.charType == type && entry.charGender == gender) return &entry;
    return nullptr;
}

const ComponentData* KTECharacterDataHolder::GetDataOnly(const KTECharacterController* character,
                                                         std::string_view part) const {
    if (auto* entry = Find(character))
        for (auto& data : entry->data)
            if (!data.path.empty() && data.path.back() == part) return &data;
    return nullptr;
}

void KTECharacterDataHolder::GetData(KTECharacterController* character) const {
    if (auto* entry = Find(character))
        for (auto& data : entry->data) data.PlacePart(*character);
    // Runs without a layout entry too, because the pictures are chosen by age and gender alone.
    LoadSprites(character);
}

void KTECharacterDataHolder::LoadSprites(KTECharacterController* character) const {
    auto* entry = GetSprites(character->bodyType, character->gender);
    if (!entry) return;
    auto& look = character->visualData;
    look.standSprite = entry->standing;
    look.sitSprite = entry->sitting;
    if (look.bodyRenderer) look.bodyRenderer->transform->SetLocalScale({entry->scale, entry->scale, entry->scale});
    auto outline = character->Get<PolygonCollider2D>();
    if (!outline || character->charState() == CharState::None) return;
    // Sleeping people get the standing outline, since only Sitting is told apart here.
    outline->SetPoints(character->charState() == CharState::Sitting ? entry->sittingPoints : entry->standingPoints);
}

// Placing works through the wearer's look, so the look borrows the shoes' renderers just while the
// two feet are placed and is cleared again at the end.
void KTECharacterDataHolder::GetData(KTEShoes* shoes) const {
    Ref<KTECharacterController> wearer = shoes ? shoes->Character() : nullptr;
    if (!wearer) return;
    if (wearer->charState() == CharState::Sleeping)
        shoes->shoesStates.SleepSetup();
    else
        shoes->shoesStates.NormalSetup();
    auto& look = wearer->visualData;
    look.rightShoe = shoes->shoesStates.RightRenderer;
    look.leftShoe = shoes->shoesStates.LeftRenderer;
    for (auto* foot : {GetDataOnly(wearer, "rightShoe"), GetDataOnly(wearer, "leftShoe")})
        if (foot) foot->PlacePart(*wearer);
    look.rightShoe = look.leftShoe = nullptr;
}
