#pragma once
#include "behaviours/characters/character.h"
#include "behaviours/characters/layout.h"
#include "core/game/singletons.h"

// Where the parts of a body are, for every age, gender and pose, and the pictures that go with it. tools/people.py
// measures it all and writes the asset.
class KTECharacterDataHolder : public SharedTable<KTECharacterDataHolder> {
    ASSET(KTECharacterDataHolder, SharedTable<KTECharacterDataHolder>)

    struct SpritesSave {
        RECORD(SpritesSave)
        CharacterBodyType charType{};
        CharacterGender charGender{};
        float scale = 1;  // of the body, and of the outfits on it
        Ref<Sprite> sitting, standing;
        std::vector<Vector2> sittingPoints, standingPoints;  // outlines for fingers
    };
    struct PositionInfos {
        RECORD(PositionInfos)
        struct StateSave {
            RECORD(StateSave)
            CharacterBodyType charType{};
            CharacterGender charGender{};
            CharState charState{};
            std::vector<ComponentData> data;
        };
        std::vector<StateSave> allStates;
    };
    PositionInfos positionInfos;
    std::vector<SpritesSave> statesSprites;  // the first that fits counts

    void GetData(KTECharacterController* character) const;  // puts all parts where its pose wants them
    void GetData(KTEShoes* shoes) const;                    // worn ones, onto the feet
    // Of one part in the character's present pose, by the last name of its path. Null when it isn't listed.
    const ComponentData* GetDataOnly(const KTECharacterController* character, std::string_view part) const;
    const SpritesSave* GetSprites(CharacterBodyType type, CharacterGender gender) const;

  private:
    const PositionInfos::StateSave* Find(const KTECharacterController* character) const;
    void LoadSprites(KTECharacterController* character) const;
};
