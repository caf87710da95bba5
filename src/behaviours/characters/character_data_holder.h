#pragma once
#include "behaviours/characters/character.h"
#include "behaviours/characters/layout.h"
#include "core/game/singletons.h"

// The layout of people's bodies: where each part is, for every age, gender and pose, and the pictures of the body.
// tools/people.py measures them and writes the asset.
class KTECharacterDataHolder : public SharedTable<KTECharacterDataHolder> {
    ASSET(KTECharacterDataHolder, SharedTable<KTECharacterDataHolder>)

    struct SpritesSave {
        RECORD(SpritesSave)
        CharacterBodyType charType{};
        CharacterGender charGender{};
        float scale = 1;  // of the body, and of the outfits on it
        Ref<Sprite> sitting, standing;
        List<Vector2> sittingPoints, standingPoints;  // outlines for fingers
    };
    struct PositionInfos {
        RECORD(PositionInfos)
        struct StateSave {
            RECORD(StateSave)
            CharacterBodyType charType{};
            CharacterGender charGender{};
            CharState charState{};
            List<ComponentData> data;
        };
        List<StateSave> allStates;
    };
    PositionInfos positionInfos;
    List<SpritesSave> statesSprites;  // the first entry that fits counts
    bool bendsRightArm = true;        // when people sit; gloves turn with the arm
    bool sizesGloves = false;         // the sockets of gloves are as large as the hands

    void GetData(KTECharacterController* character) const;  // puts all parts of the body where the pose needs them
    void GetData(KTEShoes* shoes) const;                    // puts worn shoes onto the feet
    // Where one part is in the character's present pose. part is the last name of its path. null: it isn't listed.
    const ComponentData* GetDataOnly(const KTECharacterController* character, std::string_view part) const;
    const SpritesSave* GetSprites(CharacterBodyType type, CharacterGender gender) const;

  private:
    const PositionInfos::StateSave* Find(const KTECharacterController* character) const;
    void LoadSprites(KTECharacterController* character) const;
};
