#pragma once
#include "behaviours/characters/character.h"
#include "engine/scene/asset.h"

// Somebody who is made in the builder: what was chosen there, by names and colours.
struct MadePerson {
    RECORD(MadePerson)
    static constexpr int kNumbers = 1000;
    int id = 0;           // by which the town knows them; the next numbers are those of what they bring along
    int change = 0;       // later changes of anybody have higher numbers
    bool isGone = false;  // deleted, which the town may not know yet
    std::string name;
    CharacterBodyType age = CharacterBodyType::Child;
    CharacterGender gender = CharacterGender::Female;
    std::string hair, head, eyes, eyebrows, nose, mouth, clothes, shoes;
    Color hairColor, skinColor, lipsColor;
    Color makeupColor;                                                   // clear: none
    Color eyebrowsColor;                                                 // like the hair's, until it is chosen
    Vector2 hairPlace, eyesPlace, eyebrowsPlace, nosePlace, mouthPlace;  // away from where heads have them
    Vector2 headPlace;                                                   // away from where bodies have it

    // Those who were ever made. Kept at once, whatever becomes of the game.
    static std::vector<MadePerson> All();
    static void Keep(std::vector<MadePerson>& all, MadePerson& changed);
    static void Delete(int id);  // who was deleted in the town; nothing happens when they weren't made
    static void ForgetAll();

    // Comes to life there.
    KTECharacterController* Create(Transform* parent, Vector2 place) const;
    void PlaceFace(KTECharacterController& person) const;
    bool HasBrought(const KTBehaviour& thing) const {
        return thing.IdentifierID() >= id && thing.IdentifierID() < id + kNumbers;
    }
};

// Changes how somebody looks, also before they wake up. Hair, eyes and the like have their names from BuilderOptions.
struct Makeover {
    KTECharacterController& person;

    void Hair(const std::string& name) const;
    void Head(const std::string& name) const;
    void Eyes(const std::string& name) const;
    void Eyebrows(const std::string& name) const;
    void Nose(const std::string& name) const;
    void Mouth(const std::string& name) const;
    void HairColor(Color color) const;  // of the eyebrows, too
    void SkinColor(Color color) const;
    // Puts on a copy of it, in place of what is worn there. null: only takes that off.
    void Wear(const Ref<KTSocket>& place, const GameObject* thing) const;
    void Wear(const GameObject* thing) const;  // where it belongs
};

// What can be chosen in the builder.
class BuilderOptions : public Asset {
    ASSET(BuilderOptions, Asset)

    struct SpriteToChar {
        RECORD(SpriteToChar)
        std::string name;
        std::vector<CharacterBodyType> compatibleChars;  // none: everybody
        // Of hair that on the head, and that behind the body; of eyebrows the normal, the angry and the sad ones; of a
        // mouth its inside and its lips for each mood.
        std::vector<Ref<Sprite>> sprite;
        bool fitted = false;  // the build has made each for children and babies, too: NAME_child, NAME_baby

        std::vector<Ref<Sprite>> For(CharacterBodyType age) const;
    };
    std::vector<SpriteToChar> hairSprites, headSprites, eyesSprites, eyebrowsSprites, noseSprites, mouthSprites;
    std::vector<Color> hairColors, skinColors, lipsColors, makeupColors, eyebrowsHairColors;
    std::vector<Ref<GameObject>> clothes, shoes;  // templates
    std::vector<Ref<GameObject>> people;          // a template for each age

    static const Ref<BuilderOptions>& Instance();
    static std::vector<const SpriteToChar*> GetSpritesFor(CharacterBodyType age, const std::vector<SpriteToChar>& sets);
    // Of the set with that name, or else of the first one that fits.
    static std::vector<Ref<Sprite>> Chosen(CharacterBodyType age, const std::vector<SpriteToChar>& sets,
                                           const std::string& name);
    std::vector<Ref<GameObject>> GetClothesFor(const MadePerson& person) const;
};
