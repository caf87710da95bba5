/*
 * Fits a pet's body to its kind and pose from one shared table and picks its sounds by kind.
 * GetData looks up the entry for the pair of kind and pose, places the parts it lists and, on
 * request, has LoadSprites change the outline for fingers. The pose is read from the pet itself,
 * so it has to be changed before these calls.
 */
#include "behaviours/pets/pet_data_holder.h"

#include "behaviours/toolkit/lists.h"

DESCRIBE(KTEPetDataHolder, positionInfos, statesSprites, colorPalette, settings, soundInHandDuration)
    .Ignores({"ignoreColliderUpdate"});
DESCRIBE(KTEPetDataHolder::PetSettings, bodyType, handSound, tapSounds);
DESCRIBE(KTEPetDataHolder::SpritesSave, charType, sittingPoints, standingPoints).Ignores({"scale"});
DESCRIBE(KTEPetDataHolder::PositionInfos, allStates);
DESCRIBE(KTEPetDataHolder::PositionInfos::StateSave, charType, charState, data);

// The pet's own offsets are only added to parts that the layout has just placed. Otherwise they would add up.
void KTEPetDataHolder::GetData(KTEPetController* pet, bool updatePolygonColliders) const {
    auto& sockets = pet->socketData;
    auto isItsPose = [&](auto& entry) {
        return entry.charType == pet->bodyType && entry.charState == pet->charState();
    };
    auto& states = positionInfos.allStates;
    // A pose without an entry moves no part, but the outline can still change below.
    auto entry = std::ranges::find_if(states, isItsPose);
    if (entry != states.end())
        for (auto& data : entry->data) {
            auto* part = data.PlacePart(*pet);
            // The null check comes first because a missing part and an unset socket are both null
            // and would count as equal.
            if (part && part == sockets.mouth)
                sockets.mouth->SetLocalPosition(sockets.mouth->LocalPosition() + pet->mouthOffset);
            if (part && part == sockets.hat)
                sockets.hat->SetLocalPosition(sockets.hat->LocalPosition() + pet->hatOffset);
        }
    if (updatePolygonColliders) LoadSprites(pet);
}

// The height is set, not added, so repeated calls don't sink the head further, and any pose but
// Sitting brings it back to 0.
void KTEPetDataHolder::LowerHead(const KTEPetController& pet) {
    if (pet.bodyType != PetBodyType::Sloth) return;
    constexpr float kHeadOfSittingSloth = -0.166f;
    float height = pet.charState() == CharState::Sitting ? kHeadOfSittingSloth : 0;
    for (auto& layer : pet.visualData.headRenderers)
        if (layer) layer->transform->SetLocalPosition({0, height, 0});
}

void KTEPetDataHolder::LoadSprites(KTEPetController* pet) const {
    auto* outline = As<PolygonCollider2D>(pet->DraggableObject()->Physics()->DraggableCollider());
    if (!outline || pet->charState() == CharState::None) return;
    for (auto& entry : statesSprites) {
        if (entry.charType == pet->bodyType) {
            // Every pose that gets here and isn't Sitting uses the standing outline.
            outline->SetPoints(pet->charState() == CharState::Sitting ? entry.sittingPoints : entry.standingPoints);
            return;
        }
    }
}

const KTEPetDataHolder::PetSettings* KTEPetDataHolder::GetPetSettings(const KTEPetController* pet) const {
    for (auto& entry : settings)
        if (entry.bodyType == pet->bodyType) return &entry;
    return nullptr;
}

Ref<KTAudioController> KTEPetDataHolder::PlayPickupSound(KTEPetController* pet) const {
    auto* voice = GetPetSettings(pet);
    // RandomOf needs something to choose from, so an empty list gives null just as a kind without
    // settings does.
    if (!voice || voice->tapSounds.empty()) return nullptr;
    return pet->PlaySoundHere(RandomOf(voice->tapSounds));
}

Ref<KTAudioController> KTEPetDataHolder::PlaySoundInHand(KTEPetController* pet) const {
    auto* voice = GetPetSettings(pet);
    auto purring = voice ? pet->LoopSound(voice->handSound) : OwnSound();
    purring.Play();
    return purring.Controller();
}
