/*
 * Loads the shared list of choices once, and finds those that suit a person. Sets of pictures are
 * filtered by age and gender, clothes by the size that fits the age. Chosen combines the steps for
 * one feature: filter, find by name, and take the pictures in the right size.
 */
#include "behaviours/characters/builder/builder_options.h"

#include "behaviours/characters/builder/made_person.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/wearables/clothing.h"

DESCRIBE(BuilderOptions, hairSprites, headSprites, eyesSprites, eyebrowsSprites, noseSprites, mouthSprites, hairColors,
         skinColors, lipsColors, makeupColors, eyebrowsHairColors, clothes, shoes, people, closedEye);
DESCRIBE(BuilderOptions::CharCompatibility, gender, type);
DESCRIBE(BuilderOptions::SpriteToChar, name, compatibleChars, sprite, fitted);

const Ref<BuilderOptions>& BuilderOptions::Instance() {
    static Ref<BuilderOptions> options;
    // Lets go of the asset at a reset; the next call of Instance loads it again.
    static const AtReset forget([] { options = nullptr; });
    if (!options) options = Assets::Load<BuilderOptions>("BuilderOptions");
    return options;
}

List<const BuilderOptions::SpriteToChar*> BuilderOptions::GetSpritesFor(CharCompatibility kind,
                                                                        const List<SpriteToChar>& sets) {
    List<const SpriteToChar*> fitting;
    for (auto& set : sets) {
        // The result points into the given list, which must outlive it and stay unchanged
        // meanwhile. The order is kept.
        if (set.compatibleChars.empty() || IsListed(set.compatibleChars, kind)) fitting.push_back(&set);
    }
    return fitting;
}

List<Ref<Sprite>> BuilderOptions::Chosen(CharCompatibility kind, const List<SpriteToChar>& sets,
                                         const std::string& name) {
    auto fitting = GetSpritesFor(kind, sets);
    // There is no first set to fall back on. Part gives null for each picture of an empty list.
    if (fitting.empty()) return {};
    for (auto* set : fitting)
        if (set->name == name) return set->For(kind.type);
    return fitting.front()->For(kind.type);
}

List<Ref<Sprite>> BuilderOptions::SpriteToChar::For(CharacterBodyType age) const {
    bool isSmall = age == CharacterBodyType::Child || age == CharacterBodyType::Baby;
    if (!fitted || !isSmall) return sprite;
    std::string size = age == CharacterBodyType::Child ? "_child" : "_baby";
    List<Ref<Sprite>> smaller;
    // A child gets "curly_child" for "curly". Missing pictures stay as null entries, because the
    // position in the list tells what a picture is for.
    for (auto& picture : sprite) smaller.push_back(picture ? Assets::Load<Sprite>(picture->name + size) : nullptr);
    return smaller;
}

List<Ref<GameObject>> BuilderOptions::GetClothesFor(const MadePerson& person) const {
    List<Ref<GameObject>> fitting;
    for (auto& outfit : clothes) {
        auto clothing = GetFrom<KTEClothing>(outfit);
        // Templates without a clothing component are left out, too.
        if (clothing && clothing->GetSizeFit(person.age)) fitting.push_back(outfit);
    }
    return fitting;
}
