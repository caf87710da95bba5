#pragma once
#include "behaviours/characters/layout.h"
#include "behaviours/pets/pet.h"
#include "core/game/singletons.h"

// What the pets of a kind share: where the parts of their bodies are in every pose, their outlines and their voices;
// and the colours in which all can be dyed. tools/pets.py measures it all and writes the asset.
class KTEPetDataHolder : public SharedTable<KTEPetDataHolder> {
    ASSET(KTEPetDataHolder, SharedTable<KTEPetDataHolder>)
    using PetBodyType = KTEPetController::PetBodyType;

    struct PetSettings {
        RECORD(PetSettings)
        PetBodyType bodyType{};
        Ref<AudioClip> handSound;               // over and over, while it sits in a hand
        std::vector<Ref<AudioClip>> tapSounds;  // one of them whenever it is picked up
    };
    struct SpritesSave {
        RECORD(SpritesSave)
        PetBodyType charType{};
        std::vector<Vector2> sittingPoints, standingPoints;  // outlines for fingers
    };
    struct PositionInfos {
        RECORD(PositionInfos)
        struct StateSave {
            RECORD(StateSave)
            PetBodyType charType{};
            CharState charState{};
            std::vector<ComponentData> data;
        };
        std::vector<StateSave> allStates;
    };
    PositionInfos positionInfos;
    std::vector<SpritesSave> statesSprites;  // of all lists the first that fits counts
    std::vector<Color> colorPalette;
    std::vector<PetSettings> settings;
    float soundInHandDuration = 5;  // seconds

    // Puts all parts where the pet's pose wants them.
    void GetData(KTEPetController* contr, bool updatePolygonColliders) const;
    void LoadSprites(KTEPetController* contr) const;                      // the outline alone
    const PetSettings* GetPetSettings(const KTEPetController* pc) const;  // null when its kind has none
    Ref<KTAudioController> PlayPickupSound(KTEPetController* pc) const;
};
