#pragma once
#include "behaviours/characters/character.h"
#include "behaviours/characters/emotions.h"
#include "engine/scene/asset.h"

struct MadePerson;

// All that a player can choose in the character builder.
class BuilderOptions : public Asset {
    ASSET(BuilderOptions, Asset)

    struct CharCompatibility {  // one kind of people
        RECORD(CharCompatibility)
        CharacterGender gender{};
        CharacterBodyType type{};
        bool operator==(const CharCompatibility&) const = default;
    };
    struct SpriteToChar {
        RECORD(SpriteToChar)
        std::string name;
        List<CharCompatibility> compatibleChars;  // empty: everybody
        // Hair has two pictures: on the head, and behind the body. Eyebrows have three: angry, normal and sad.
        // A mouth has two for each mood: its inside and its lips. It may have any number of moods.
        List<Ref<Sprite>> sprite;
        bool fitted = false;  // there are smaller pictures for children and babies: NAME_child, NAME_baby

        List<Ref<Sprite>> For(CharacterBodyType age) const;
    };
    List<SpriteToChar> hairSprites, headSprites, eyesSprites, eyebrowsSprites, noseSprites, mouthSprites;
    List<Color> hairColors, skinColors, lipsColors, makeupColors, eyebrowsHairColors;
    List<Ref<GameObject>> clothes, shoes;  // templates
    List<Ref<GameObject>> people;          // a template for each age
    Ref<Sprite> closedEye;                 // null: closed eyes look as in the template

    // The picture with that number; null when the set has fewer.
    static Ref<Sprite> Part(const List<Ref<Sprite>>& set, size_t part) {
        return part < set.size() ? set[part] : nullptr;
    }
    // The picture that stands for the whole set: the calm one of a mouth or of eyebrows.
    static Ref<Sprite> CalmMouth(const List<Ref<Sprite>>& set) { return PartOrFirst(set, 2 * KTEEmotions::Normal); }
    static Ref<Sprite> CalmEyebrows(const List<Ref<Sprite>>& set) { return PartOrFirst(set, 1); }

    static const Ref<BuilderOptions>& Instance();
    static List<const SpriteToChar*> GetSpritesFor(CharCompatibility kind, const List<SpriteToChar>& sets);
    // The pictures of the set with that name. Without such a set: of the first one for that kind of people.
    static List<Ref<Sprite>> Chosen(CharCompatibility kind, const List<SpriteToChar>& sets, const std::string& name);
    List<Ref<GameObject>> GetClothesFor(const MadePerson& person) const;

  private:
    static Ref<Sprite> PartOrFirst(const List<Ref<Sprite>>& set, size_t part) {
        return Part(set, part < set.size() ? part : 0);
    }
};
