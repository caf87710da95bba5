#pragma once
#include "behaviours/characters/character.h"
#include "behaviours/characters/emotions.h"
#include "engine/scene/asset.h"

struct MadePerson;

// All that a player can choose in the character builder.
class BuilderOptions : public Asset {
    ASSET(BuilderOptions, Asset)

    struct SpriteToChar {
        RECORD(SpriteToChar)
        std::string name;
        List<CharacterBodyType> compatibleChars;  // empty: everybody
        // Hair has two pictures: on the head, and behind the body. Eyebrows have three: normal, angry and sad.
        // A mouth has two for each mood: its inside and its lips.
        List<Ref<Sprite>> sprite;
        bool fitted = false;  // there are smaller pictures for children and babies: NAME_child, NAME_baby

        List<Ref<Sprite>> For(CharacterBodyType age) const;
    };
    List<SpriteToChar> hairSprites, headSprites, eyesSprites, eyebrowsSprites, noseSprites, mouthSprites;
    List<Color> hairColors, skinColors, lipsColors, makeupColors, eyebrowsHairColors;
    List<Ref<GameObject>> clothes, shoes;  // templates
    List<Ref<GameObject>> people;          // a template for each age

    static constexpr size_t kCalmMouth = 2 * KTEEmotions::Normal;  // its inside, among the pictures of a mouth

    static const Ref<BuilderOptions>& Instance();
    static List<const SpriteToChar*> GetSpritesFor(CharacterBodyType age, const List<SpriteToChar>& sets);
    // The pictures of the set with that name. Without such a set: of the first one for that age.
    static List<Ref<Sprite>> Chosen(CharacterBodyType age, const List<SpriteToChar>& sets,
                                           const std::string& name);
    List<Ref<GameObject>> GetClothesFor(const MadePerson& person) const;
};
