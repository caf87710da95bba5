#include "behaviours/characters/builder/made_person.h"

#include "behaviours/characters/emotions.h"
#include "behaviours/wearables/clothing.h"
#include "engine/device/device.h"
#include "engine/scene/record_json.h"

DESCRIBE(MadePerson, id, change, isGone, name, age, gender, hair, eyes, eyebrows, nose, clothes, shoes, hairColor,
         skinColor, lipsColor, eyesPlace, eyebrowsPlace, nosePlace, mouthPlace);
DESCRIBE(BuilderOptions, hairSprites, eyesSprites, eyebrowsSprites, noseSprites, hairColors, skinColors, lipsColors,
         clothes, shoes, people);
DESCRIBE(BuilderOptions::SpriteToChar, name, compatibleChars, sprite);

static constexpr auto kKey = "MadePeople";

std::vector<MadePerson> MadePerson::All() {
    std::vector<MadePerson> all;
    auto text = Preferences::GetString(kKey);
    if (!text.empty() && !JsonHelper::FromJson(text, all)) LogError("Those who were made can't be read");
    return all;
}

void MadePerson::Keep(std::vector<MadePerson>& all, MadePerson& changed) {
    int last = 0;
    for (auto& one : all) last = std::max(last, one.change);
    changed.change = last + 1;
    Preferences::Set(kKey, JsonHelper::ToJson(all));
}

void MadePerson::ForgetAll() { Preferences::Delete(kKey); }

// ------------------------------------------------------------------------------------------------------------ options

const Ref<BuilderOptions>& BuilderOptions::Instance() {
    static Ref<BuilderOptions> options;
    static const AtReset forget([] { options = nullptr; });
    if (!options) options = Assets::Load<BuilderOptions>("BuilderOptions");
    return options;
}

std::vector<const BuilderOptions::SpriteToChar*> BuilderOptions::GetSpritesFor(CharacterBodyType age,
                                                                               const std::vector<SpriteToChar>& sets) {
    std::vector<const SpriteToChar*> fitting;
    for (auto& set : sets) {
        auto& ages = set.compatibleChars;
        if (ages.empty() || std::find(ages.begin(), ages.end(), age) != ages.end()) fitting.push_back(&set);
    }
    return fitting;
}

std::vector<Ref<GameObject>> BuilderOptions::GetClothesFor(const MadePerson& person) const {
    std::vector<Ref<GameObject>> fitting;
    for (auto& outfit : clothes)
        if (outfit && outfit->Get<KTEClothing>()->babySize == (person.age == CharacterBodyType::Baby))
            fitting.push_back(outfit);
    return fitting;
}

// ------------------------------------------------------------------------------------------------------ coming to life

static const Ref<Sprite> kNone;

static const Ref<Sprite>& Chosen(const MadePerson& person, const std::vector<BuilderOptions::SpriteToChar>& sets,
                                 const std::string& name, size_t part = 0) {
    auto fitting = BuilderOptions::GetSpritesFor(person.age, sets);
    auto found = std::find_if(fitting.begin(), fitting.end(), [&](auto* set) { return set->name == name; });
    if (found == fitting.end()) found = fitting.begin();
    return found != fitting.end() && part < (*found)->sprite.size() ? (*found)->sprite[part] : kNone;
}

static void Wear(const Ref<KTSocket>& socket, const std::vector<Ref<GameObject>>& templates, const std::string& name) {
    if (!socket) return;
    for (auto* before : socket->transform->Children())
        if (before->Get<KTDraggableObject>()) DestroyNow(before->gameObject);
    for (auto& one : templates)
        if (one && one->GetName() == name) Instantiate(one, socket->transform)->name = name;
}

KTECharacterController* MadePerson::Create(Transform* parent, Vector2 place) const {
    auto& options = *BuilderOptions::Instance();
    auto* cradle = GameObject::CreateAsleep("Cradle", parent);  // what they look like must be there when they wake
    auto* body = Instantiate(options.people.at(size_t(age)), cradle->transform);
    body->name = name;
    auto person = body->Get<KTECharacterController>();
    person->gender = gender;

    auto& look = person->visualData;
    look.hairSprite = Chosen(*this, options.hairSprites, hair);
    for (auto* ribbon : look.hairRenderer->transform->Children()) DestroyNow(ribbon->gameObject);
    look.hairRenderer2->SetSprite(Chosen(*this, options.hairSprites, hair, 1));
    look.eyesOpenRenderer->SetSprite(Chosen(*this, options.eyesSprites, eyes));
    auto face = person->Face(Inactive::Include);
    face->normalEyebrow = Chosen(*this, options.eyebrowsSprites, eyebrows);
    face->angryEyebrow = Chosen(*this, options.eyebrowsSprites, eyebrows, 1);
    face->sadEyebrow = Chosen(*this, options.eyebrowsSprites, eyebrows, 2);
    face->eyebrowsRenderer->SetSprite(face->normalEyebrow);
    face->noseRenderer->SetSprite(Chosen(*this, options.noseSprites, nose));
    for (auto& part : {look.hairRenderer, look.hairRenderer2, face->eyebrowsRenderer}) part->SetColor(hairColor);
    for (auto& part : {look.headRenderer, look.bodyRenderer}) part->SetColor(skinColor);
    face->exterior->SetColor(lipsColor);
    look.originalLipsColor = lipsColor;

    Wear(person->socketData.outfit, options.clothes, clothes);
    Wear(person->socketData.shoes, options.shoes, shoes);
    int number = id;
    for (auto* identifier : body->AllBelow<KTIdentifier>(Inactive::Include)) identifier->ID = number++;

    cradle->WakeUp();
    body->transform->SetParent(parent);
    body->transform->SetPosition(place);
    Destroy(cradle);
    PlaceFace(*person);
    return person.get();
}

void MadePerson::PlaceFace(KTECharacterController& person) const {
    auto face = person.Face(Inactive::Include);
    auto put = [](Transform* part, Vector2 place) { part->SetLocalPosition({place, part->LocalPosition().z}); };
    face->offsetMouths = mouthPlace.y;
    person.ForceUpdatePositions();
    put(face->noseRenderer->transform, nosePlace + Vector2(0, 0.2f));
    put(face->eyebrowsRenderer->transform, eyebrowsPlace + Vector2(0, 0.45f));
    put(person.visualData.eyesOpenRenderer->transform->Parent(),
        eyesPlace + Vector2(0, face->GetEyesDefaultPosition()));
    for (auto& part : {face->interior, face->exterior})
        part->transform->SetLocalPosition({mouthPlace.x, 0, part->transform->LocalPosition().z});
}
