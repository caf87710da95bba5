#include "behaviours/pets/pet_data_holder.h"

#include "behaviours/toolkit/lists.h"
#include "engine/math/random.h"

DESCRIBE(KTEPetDataHolder, positionInfos, statesSprites, colorPalette, settings, soundInHandDuration);
DESCRIBE(KTEPetDataHolder::PetSettings, bodyType, handSound, tapSounds);
DESCRIBE(KTEPetDataHolder::SpritesSave, charType, sittingPoints, standingPoints);
DESCRIBE(KTEPetDataHolder::PositionInfos, allStates);
DESCRIBE(KTEPetDataHolder::PositionInfos::StateSave, charType, charState, data);

// The pet's own offsets are only added to parts that the layout has just placed. Otherwise they would add up.
void KTEPetDataHolder::GetData(KTEPetController* contr, bool updatePolygonColliders) const {
    auto& sockets = contr->socketData;
    auto isItsPose = [&](auto& entry) {
        return entry.charType == contr->bodyType && entry.charState == contr->charState();
    };
    auto& states = positionInfos.allStates;
    auto entry = std::find_if(states.begin(), states.end(), isItsPose);
    if (entry != states.end())
        for (auto& data : entry->data) {
            auto* part = data.Place(*contr);
            if (part && part == sockets.mouth)
                sockets.mouth->SetLocalPosition(sockets.mouth->LocalPosition() + contr->mouthOffset);
            if (part && part == sockets.hat)
                sockets.hat->SetLocalPosition(sockets.hat->LocalPosition() + contr->hatOffset);
        }
    if (updatePolygonColliders) LoadSprites(contr);
}

void KTEPetDataHolder::LoadSprites(KTEPetController* contr) const {
    auto* outline = As<PolygonCollider2D>(contr->DraggableObject()->Physics()->DraggableCollider());
    if (!outline || contr->charState() == CharState::None) return;
    for (auto& entry : statesSprites) {
        if (entry.charType == contr->bodyType) {
            outline->SetPoints(contr->charState() == CharState::Sitting ? entry.sittingPoints : entry.standingPoints);
            return;
        }
    }
}

const KTEPetDataHolder::PetSettings* KTEPetDataHolder::GetPetSettings(const KTEPetController* pc) const {
    for (auto& entry : settings)
        if (entry.bodyType == pc->bodyType) return &entry;
    return nullptr;
}

Ref<KTAudioController> KTEPetDataHolder::PlayPickupSound(KTEPetController* pc) const {
    auto* voice = GetPetSettings(pc);
    if (!voice || voice->tapSounds.empty()) return nullptr;
    return pc->PlaySoundHere(OneOf(voice->tapSounds));
}
