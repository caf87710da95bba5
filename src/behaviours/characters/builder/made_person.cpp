#include "behaviours/characters/builder/made_person.h"

#include "behaviours/characters/emotions.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/wearables/clothing.h"
#include "engine/device/device.h"
#include "engine/scene/record_json.h"

DESCRIBE(MadePerson, id, change, isGone, name, age, gender, hair, head, eyes, eyebrows, nose, mouth, clothes, shoes,
         hairColor, skinColor, lipsColor, makeupColor, eyebrowsColor, hairPlace, eyesPlace, eyebrowsPlace, nosePlace,
         mouthPlace, headPlace);
DESCRIBE(BuilderOptions, hairSprites, headSprites, eyesSprites, eyebrowsSprites, noseSprites, mouthSprites, hairColors,
         skinColors, lipsColors, makeupColors, eyebrowsHairColors, clothes, shoes, people);
DESCRIBE(BuilderOptions::SpriteToChar, name, compatibleChars, sprite, fitted);

static constexpr auto kKey = "MadePeople";

std::vector<MadePerson> MadePerson::All() {
    std::vector<MadePerson> all;
    auto text = Preferences::GetString(kKey);
    if (!text.empty() && !JsonHelper::FromJson(text, all)) LogError("Those who were made can't be read");
    for (auto& one : all)
        if (one.eyebrowsColor == kClear) one.eyebrowsColor = one.hairColor;
    return all;
}

void MadePerson::Keep(std::vector<MadePerson>& all, MadePerson& changed) {
    int last = 0;
    for (auto& one : all) last = std::max(last, one.change);
    changed.change = last + 1;
    Preferences::Set(kKey, JsonHelper::ToJson(all));
}

void MadePerson::Delete(int id) {
    auto all = All();
    auto isPresent = [&](auto& one) { return one.id == id && !one.isGone; };
    auto one = std::find_if(all.begin(), all.end(), isPresent);
    if (one == all.end()) return;
    one->isGone = true;
    Keep(all, *one);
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
        if (ages.empty() || IsListed(ages, age)) fitting.push_back(&set);
    }
    return fitting;
}

std::vector<Ref<Sprite>> BuilderOptions::Chosen(CharacterBodyType age, const std::vector<SpriteToChar>& sets,
                                                const std::string& name) {
    auto fitting = GetSpritesFor(age, sets);
    if (fitting.empty()) return {};
    auto found = std::find_if(fitting.begin(), fitting.end(), [&](auto* set) { return set->name == name; });
    return (found == fitting.end() ? fitting.front() : *found)->For(age);
}

std::vector<Ref<Sprite>> BuilderOptions::SpriteToChar::For(CharacterBodyType age) const {
    const char* size = age == CharacterBodyType::Child ? "_child" : age == CharacterBodyType::Baby ? "_baby" : nullptr;
    if (!fitted || !size) return sprite;
    std::vector<Ref<Sprite>> smaller;
    for (auto& one : sprite) smaller.push_back(one ? Assets::Load<Sprite>(one->name + size) : nullptr);
    return smaller;
}

std::vector<Ref<GameObject>> BuilderOptions::GetClothesFor(const MadePerson& person) const {
    std::vector<Ref<GameObject>> fitting;
    for (auto& outfit : clothes) {
        if (outfit && outfit->Get<KTEClothing>()->babySize == (person.age == CharacterBodyType::Baby))
            fitting.push_back(outfit);
    }
    return fitting;
}

// ------------------------------------------------------------------------------------------------------ coming to life

static std::vector<Ref<Sprite>> Chosen(const KTECharacterController& person,
                                       const std::vector<BuilderOptions::SpriteToChar>& sets, const std::string& name) {
    std::vector<std::string> names;
    for (auto* set : BuilderOptions::GetSpritesFor(person.bodyType, sets)) names.push_back(set->name);
    if (!name.empty() && !IsListed(names, name))
        LogError(person.GetName() + " can't have " + name + DidYouMean(name, names));
    return BuilderOptions::Chosen(person.bodyType, sets, name);
}

static Ref<Sprite> Part(const std::vector<Ref<Sprite>>& set, size_t part) {
    return part < set.size() ? set[part] : nullptr;
}

void Makeover::Hair(const std::string& name) const {
    auto& look = person.visualData;
    auto set = Chosen(person, BuilderOptions::Instance()->hairSprites, name);
    look.hairSprite = Part(set, 0);
    look.hairRenderer->SetSprite(look.hairSprite);
    look.hairRenderer2->SetSprite(Part(set, 1));
    for (auto* ribbon : look.hairRenderer->transform->Children()) DestroyNow(ribbon->gameObject);
}

void Makeover::Head(const std::string& name) const {
    person.visualData.headRenderer->SetSprite(Part(Chosen(person, BuilderOptions::Instance()->headSprites, name), 0));
}

void Makeover::Eyes(const std::string& name) const {
    person.visualData.eyesOpenRenderer->SetSprite(
        Part(Chosen(person, BuilderOptions::Instance()->eyesSprites, name), 0));
}

void Makeover::Eyebrows(const std::string& name) const {
    auto face = person.Face(Inactive::Include);
    auto set = Chosen(person, BuilderOptions::Instance()->eyebrowsSprites, name);
    face->normalEyebrow = Part(set, 0);
    face->angryEyebrow = Part(set, 1);
    face->sadEyebrow = Part(set, 2);
    face->eyebrowsRenderer->SetSprite(face->normalEyebrow);
}

void Makeover::Nose(const std::string& name) const {
    auto set = Chosen(person, BuilderOptions::Instance()->noseSprites, name);
    person.Face(Inactive::Include)->noseRenderer->SetSprite(Part(set, 0));
}

void Makeover::Mouth(const std::string& name) const {
    auto face = person.Face(Inactive::Include);
    auto set = Chosen(person, BuilderOptions::Instance()->mouthSprites, name);
    auto shown = std::find_if(face->datas.begin(), face->datas.end(),
                              [&](auto& mood) { return mood.interior == face->interior->GetSprite(); });
    for (size_t mood = 0; mood < face->datas.size(); ++mood) {
        face->datas[mood].interior = Part(set, 2 * mood);
        face->datas[mood].exterior = Part(set, 2 * mood + 1);
    }
    if (shown == face->datas.end()) return;
    face->interior->SetSprite(shown->interior);
    face->exterior->SetSprite(shown->exterior);
}

void Makeover::HairColor(Color color) const {
    auto& look = person.visualData;
    for (auto& part : {look.hairRenderer, look.hairRenderer2, person.Face(Inactive::Include)->eyebrowsRenderer})
        part->SetColor(color);
}

void Makeover::SkinColor(Color color) const {
    for (auto& part : {person.visualData.headRenderer, person.visualData.bodyRenderer}) part->SetColor(color);
}

void Makeover::Wear(const Ref<KTSocket>& place, const GameObject* thing) const {
    if (!place) return;
    for (auto* before : place->transform->Children())
        if (before->Get<KTDraggableObject>()) DestroyNow(before->gameObject);
    if (thing) Instantiate(thing, place->transform)->name = thing->name;
}

void Makeover::Wear(const GameObject* thing) const {
    auto worn = thing->Get<KTDraggableObject>();
    auto& body = person.socketData;
    for (auto& place : {body.outfit, body.shoes, body.hat, body.wig, body.glasses, body.mask, body.neck, body.accesory,
                        body.gloveLeft, body.gloveRight}) {
        if (worn && place && worn->ContainsTagType(place->socketTag.name)) {
            Wear(place, thing);
            return;
        }
    }
    LogError(person.GetName() + " can't wear " + thing->name);
}

// The template with that name, or else the first one, like in the builder. A person who was changed into a baby still
// has the name of the old clothes in the record.
static const GameObject* Named(const std::vector<Ref<GameObject>>& fitting, const std::string& name) {
    for (auto& one : fitting)
        if (one && one->GetName() == name) return one.get();
    return fitting.empty() ? nullptr : fitting[0].get();
}

KTECharacterController* MadePerson::Create(Transform* parent, Vector2 place) const {
    auto& options = *BuilderOptions::Instance();
    auto* cradle = GameObject::CreateAsleep("Cradle", parent);  // the look must be complete before Awake
    auto* body = Instantiate(options.people.at(size_t(age)), cradle->transform);
    body->name = name;
    auto person = body->Get<KTECharacterController>();
    person->gender = gender;

    Makeover makeover{*person};
    makeover.Hair(hair);
    makeover.Head(head);
    makeover.Eyes(eyes);
    makeover.Eyebrows(eyebrows);
    makeover.Nose(nose);
    makeover.Mouth(mouth);
    makeover.HairColor(hairColor);
    makeover.SkinColor(skinColor);
    auto face = person->Face(Inactive::Include);
    face->eyebrowsRenderer->SetColor(eyebrowsColor);
    face->exterior->SetColor(lipsColor);
    auto& look = person->visualData;
    look.originalLipsColor = lipsColor;
    look.makeupRenderer->SetColor(makeupColor);
    look.isMakeupChanged = makeupColor.a > 0;  // so that a tissue can take it off
    makeover.Wear(person->socketData.outfit, Named(options.GetClothesFor(*this), clothes));
    makeover.Wear(person->socketData.shoes, Named(options.shoes, shoes));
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
    auto& body = person.socketData;
    for (auto* part : {person.visualData.headRenderer->gameObject, body.hat->gameObject, body.wig->gameObject,
                       body.mouth->gameObject}) {
        auto moved = part->Get<KTOffset>();
        if (!moved && headPlace == Vector2()) continue;
        if (!moved) moved = part->Add<KTOffset>();
        moved->offset = headPlace;
    }
    face->offsetMouths = mouthPlace.y;
    person.ForceUpdatePositions();
    for (auto& part : {person.visualData.hairRenderer, person.visualData.hairRenderer2})
        put(part->transform, hairPlace);
    put(face->noseRenderer->transform, nosePlace + Vector2(0, 0.2f));
    put(face->eyebrowsRenderer->transform, eyebrowsPlace + Vector2(0, 0.45f));
    put(person.visualData.eyesOpenRenderer->transform->Parent(),
        eyesPlace + Vector2(0, face->GetEyesDefaultPosition()));
    for (auto& part : {face->interior, face->exterior})
        part->transform->SetLocalPosition({mouthPlace.x, 0, part->transform->LocalPosition().z});
}
