#pragma once
#include "behaviours/characters/layout.h"
#include "behaviours/pets/pet.h"
#include "core/game/singletons.h"

// The layout of pets' bodies: for each kind the places of all parts in every pose, the outlines and the voices. It also
// lists the colours for dyeing all pets. tools/pets.py measures the pets and writes the asset.
class KTEPetDataHolder : public SharedTable<KTEPetDataHolder> {
    ASSET(KTEPetDataHolder, SharedTable<KTEPetDataHolder>)
    using PetBodyType = KTEPetController::PetBodyType;

    struct PetSettings {
        RECORD(PetSettings)
        PetBodyType bodyType{};
        Ref<AudioClip> handSound;        // repeats while the pet sits in a hand
        List<Ref<AudioClip>> tapSounds;  // one of them plays when a finger takes the pet
    };
    struct SpritesSave {
        RECORD(SpritesSave)
        PetBodyType charType{};
        List<Vector2> sittingPoints, standingPoints;  // outlines for fingers
    };
    struct PositionInfos {
        RECORD(PositionInfos)
        struct StateSave {
            RECORD(StateSave)
            PetBodyType charType{};
            CharState charState{};
            List<ComponentData> data;
        };
        List<StateSave> allStates;
    };
    PositionInfos positionInfos;
    List<SpritesSave> statesSprites;  // in all lists the first entry that fits counts
    List<Color> colorPalette;
    List<PetSettings> settings;
    float soundInHandDuration = 5;  // seconds

    // Puts all parts of the pet where its pose needs them.
    void GetData(KTEPetController* pet, bool updatePolygonColliders) const;
    static void LowerHead(const KTEPetController& pet);  // only if it is a sitting sloth; the asset doesn't say that
    void LoadSprites(KTEPetController* pet) const;       // only sets the outline for fingers
    const PetSettings* GetPetSettings(const KTEPetController* pet) const;  // null when its kind has none
    Ref<KTAudioController> PlayPickupSound(KTEPetController* pet) const;
    Ref<KTAudioController> PlaySoundInHand(KTEPetController* pet) const;  // for partners; repeats until they stop it
};
