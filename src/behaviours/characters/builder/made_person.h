#pragma once
#include "behaviours/characters/character.h"
#include "engine/scene/asset.h"

// The record of a person who was made in the character builder: all that was chosen there, as names and colours.
struct MadePerson {
    RECORD(MadePerson)
    static constexpr int kNumbers = 1000;
    int id = 0;           // the person's identifier in the town; the next numbers belong to their clothes
    int change = 0;       // number of the last change; they count up over all people
    bool isGone = false;  // deleted in the builder; the town may still show the person
    std::string name;
    CharacterBodyType age = CharacterBodyType::Child;
    CharacterGender gender = CharacterGender::Female;
    std::string hair, head, eyes, eyebrows, nose, mouth, clothes, shoes;
    Color hairColor, skinColor, lipsColor;
    Color makeupColor;                                                   // transparent: no make-up
    Color eyebrowsColor;                                                 // the hair's colour until another is chosen
    Vector2 hairPlace, eyesPlace, eyebrowsPlace, nosePlace, mouthPlace;  // offsets from their usual places on a head
    Vector2 headPlace;                                                   // offset from its usual place on a body

    // All people who were ever made, also the deleted ones. Keep stores a change at once, not with the saved rooms.
    static std::vector<MadePerson> All();
    static void Keep(std::vector<MadePerson>& all, MadePerson& changed);
    static void Delete(int id);  // called when the town deletes a person; ignores those who weren't made here
    static void ForgetAll();

    // Puts the person into the town.
    KTECharacterController* Create(Transform* parent, Vector2 place) const;
    void PlaceFace(KTECharacterController& person) const;
    bool HasBrought(const KTBehaviour& thing) const {
        return thing.IdentifierID() >= id && thing.IdentifierID() < id + kNumbers;
    }
};

// Changes how a person looks, even before the person's Awake. BuilderOptions lists the names of hair, eyes and so on.
struct Makeover {
    KTECharacterController& person;

    void Hair(const std::string& name) const;
    void Head(const std::string& name) const;
    void Eyes(const std::string& name) const;
    void Eyebrows(const std::string& name) const;
    void Nose(const std::string& name) const;
    void Mouth(const std::string& name) const;
    void HairColor(Color color) const;  // also colours the eyebrows
    void SkinColor(Color color) const;
    // Replaces what is worn in that place by a copy of the thing. null: the place is empty afterwards.
    void Wear(const Ref<KTSocket>& place, const GameObject* thing) const;
    void Wear(const GameObject* thing) const;  // in the first place that takes the thing
};

// All that a player can choose in the character builder.
class BuilderOptions : public Asset {
    ASSET(BuilderOptions, Asset)

    struct SpriteToChar {
        RECORD(SpriteToChar)
        std::string name;
        std::vector<CharacterBodyType> compatibleChars;  // empty: everybody
        // Hair has two pictures: on the head, and behind the body. Eyebrows have three: normal, angry and sad.
        // A mouth has two for each mood: its inside and its lips.
        std::vector<Ref<Sprite>> sprite;
        bool fitted = false;  // there are smaller pictures for children and babies: NAME_child, NAME_baby

        std::vector<Ref<Sprite>> For(CharacterBodyType age) const;
    };
    std::vector<SpriteToChar> hairSprites, headSprites, eyesSprites, eyebrowsSprites, noseSprites, mouthSprites;
    std::vector<Color> hairColors, skinColors, lipsColors, makeupColors, eyebrowsHairColors;
    std::vector<Ref<GameObject>> clothes, shoes;  // templates
    std::vector<Ref<GameObject>> people;          // a template for each age

    static const Ref<BuilderOptions>& Instance();
    static std::vector<const SpriteToChar*> GetSpritesFor(CharacterBodyType age, const std::vector<SpriteToChar>& sets);
    // The pictures of the set with that name. Without such a set: of the first one for that age.
    static std::vector<Ref<Sprite>> Chosen(CharacterBodyType age, const std::vector<SpriteToChar>& sets,
                                           const std::string& name);
    std::vector<Ref<GameObject>> GetClothesFor(const MadePerson& person) const;
};
