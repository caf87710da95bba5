/*
 * Keeps the people from the character builder as one list of records in the preferences, and
 * translates between such records and living people. A change goes through All, an edit of one
 * element and Store, which numbers the change and writes the whole list back. Create goes from
 * record to person: it copies a template under a sleeping parent, dresses it with a Makeover,
 * hands out identifiers, wakes it and arranges the face. Of goes the other way and finds the names
 * by comparing the person's pictures with those in BuilderOptions.
 */
#include "behaviours/characters/builder/made_person.h"

#include "behaviours/characters/builder/builder_options.h"
#include "behaviours/characters/builder/makeover.h"
#include "behaviours/characters/emotions.h"
#include "core/game/identifier.h"
#include "engine/device/device.h"
#include "engine/scene/record_json.h"

DESCRIBE(MadePerson, id, change, isGone, name, age, gender, hair, head, eyes, eyebrows, nose, mouth, clothes, shoes,
         hairColor, skinColor, lipsColor, makeupColor, eyebrowsColor, hairPlace, eyesPlace, eyebrowsPlace, nosePlace,
         mouthPlace, headPlace);

static constexpr auto kKey = "MadePeople";

// Before anybody is made there is no text, which gives an empty list without an error. Only text
// that can't be read is logged.
List<MadePerson> MadePerson::All() {
    List<MadePerson> people;
    auto text = Preferences::GetString(kKey);
    if (!text.empty() && !JsonHelper::FromJson(text, people)) LogError("Those who were made can't be read");
    // Callers can rely on the eyebrows having the hair's colour when none was chosen. The
    // filled-in colour reaches the preferences with the next Store.
    for (auto& person : people)
        if (person.eyebrowsColor == kClear) person.eyebrowsColor = person.hairColor;
    return people;
}

// The changed person must be an element of the list, not a copy, or else the new number isn't
// written. With changes 3, 7 and 5 in the list, the changed one gets 8, so a town that has seen
// everything up to 7 picks up just this record.
void MadePerson::Store(List<MadePerson>& people, MadePerson& changed) {
    int lastChange = 0;
    for (auto& person : people) lastChange = std::max(lastChange, person.change);
    changed.change = lastChange + 1;
    Preferences::Set(kKey, JsonHelper::ToJson(people));
}

// The record stays in the list and is only marked, because the mirror learns of the deletion from
// its new change number. Somebody already gone isn't found again, so a second call stores nothing.
void MadePerson::Delete(int id) {
    auto people = All();
    auto isDeleted = [&](auto& person) { return person.id == id && !person.isGone; };
    auto person = std::ranges::find_if(people, isDeleted);
    if (person == people.end()) return;
    person->isGone = true;
    Store(people, *person);
}

void MadePerson::ForgetAll() { Preferences::Delete(kKey); }

// ---- from a person

static std::string NameOfWorn(const Ref<KTSocket>& socket) {
    // Inactive things count too, since the sockets for clothes and shoes are switched off while
    // somebody sleeps in an ordinary bed.
    auto worn = socket ? socket->Within<KTDraggableObject>(Inactive::Include) : nullptr;
    return worn ? worn->GetName() : "";
}

MadePerson MadePerson::Of(const KTECharacterController& person) {
    auto& options = *BuilderOptions::Instance();
    auto& look = person.visualData;
    MadePerson record;
    record.name = person.GetName();
    record.age = person.bodyType;
    record.gender = person.gender;
    record.clothes = NameOfWorn(person.socketData.outfit);
    record.shoes = NameOfWorn(person.socketData.shoes);
    // Gives the name of the first set whose picture for this age is the one shown, or an empty
    // name if there is no picture or no match. It reads age and gender from the record, so both
    // must be filled in before.
    auto setWith = [&](const Ref<Sprite>& picture, const List<BuilderOptions::SpriteToChar>& sets, size_t part = 0) {
        for (auto* set : BuilderOptions::GetSpritesFor(record.Kind(), sets))
            if (picture && BuilderOptions::Part(set->For(record.age), part) == picture) return set->name;
        return std::string();
    };
    auto pictureOf = [](const Ref<SpriteRenderer>& part) { return part ? part->GetSprite() : Ref<Sprite>(); };
    // A missing part gives a clear colour, which Dress takes as a sign to leave the template's
    // colour alone.
    auto colorOf = [](const Ref<SpriteRenderer>& part) { return part ? part->GetColor() : kClear; };
    record.hair = setWith(look.hairSprite, options.hairSprites);
    record.head = setWith(pictureOf(look.headRenderer), options.headSprites);
    record.eyes = setWith(pictureOf(look.eyesOpenRenderer), options.eyesSprites);
    record.hairColor = colorOf(look.hairRenderer);
    record.skinColor = colorOf(look.bodyRenderer);
    record.makeupColor = colorOf(look.makeupRenderer);
    auto face = person.Face(Inactive::Include);
    if (!face) return record;
    // Part 1 is the normal eyebrow; SetEyebrows takes parts 0, 1 and 2 as angry, normal and sad.
    record.eyebrows = setWith(face->normalEyebrow, options.eyebrowsSprites, 1);
    record.nose = setWith(pictureOf(face->noseRenderer), options.noseSprites);
    // The first mood holds the first picture of the set, so the mouth is recognised whatever mood
    // the face shows now.
    if (!face->datas.empty()) record.mouth = setWith(face->datas[0].interior, options.mouthSprites);
    record.eyebrowsColor = colorOf(face->eyebrowsRenderer);
    record.lipsColor = colorOf(face->exterior);
    return record;
}

// ---- coming to life

// The template with that name, or else the first one, like in the builder. A person who was changed into a baby still
// has the name of the old clothes in the record.
static const GameObject* Named(const List<Ref<GameObject>>& fitting, const std::string& name) {
    for (auto& thing : fitting)
        if (thing && thing->GetName() == name) return thing.get();
    return fitting.empty() ? nullptr : fitting[0].get();
}

// Gives the new person the face, the colours and the clothes of the record.
static void Dress(KTECharacterController& person, const MadePerson& record) {
    auto& options = *BuilderOptions::Instance();
    Makeover makeover{person};
    makeover.SetHair(record.hair);
    makeover.SetHead(record.head);
    makeover.SetEyes(record.eyes);
    makeover.SetEyebrows(record.eyebrows);
    makeover.SetNose(record.nose);
    makeover.SetMouth(record.mouth);
    // A clear colour means that there was none to choose from.
    if (record.hairColor != kClear) makeover.SetHairColor(record.hairColor);
    if (record.skinColor != kClear) makeover.SetSkinColor(record.skinColor);
    auto face = person.Face(Inactive::Include);
    // Has to follow SetHairColor, which paints the eyebrows as well and would cover a colour of
    // their own.
    if (record.eyebrowsColor != kClear) makeover.Paint({face->eyebrowsRenderer}, record.eyebrowsColor);
    if (record.lipsColor != kClear) makeover.Paint({face->exterior}, record.lipsColor);
    auto& look = person.visualData;
    // Read back from the face, because without a lip colour in the record the template's own
    // colour is the original one.
    if (face->exterior) look.originalLipsColor = face->exterior->GetColor();
    // Painted even when clear, unlike the other colours: here transparent is a real choice and
    // must wipe off the template's make-up.
    makeover.Paint({look.makeupRenderer}, record.makeupColor);
    look.isMakeupChanged = record.makeupColor.a > 0;  // so that a tissue can take it off
    makeover.PutOn(person.socketData.outfit, Named(options.GetClothesFor(record), record.clothes));
    makeover.PutOn(person.socketData.shoes, Named(options.shoes, record.shoes));
}

KTECharacterController* MadePerson::Create(Transform* parent, Vector2 position) const {
    auto* cradle = GameObject::CreateAsleep("Cradle", parent);  // the look must be complete before Awake
    // The age is the index of the template, so the list of people must follow the order of the
    // ages.
    auto* body = Instantiate(BuilderOptions::Instance()->people.at(size_t(age)), cradle->transform);
    body->name = name;
    body->SetActive(true);  // the template may be hidden in the scene
    auto person = body->Get<KTECharacterController>();
    // Set before Dress, because the makeover looks up the picture sets that fit this age and
    // gender.
    person->bodyType = age;
    person->gender = gender;
    Dress(*person, *this);
    // Runs after Dress so that the clothes are numbered too. With id 5000 the first identifier
    // found gets 5000 and the next ones 5001, 5002 and so on; HasBrought counts everything up to
    // 5999 as this person's.
    int nextId = id;
    for (auto* identifier : body->AllWithin<KTIdentifier>(Inactive::Include)) {
        identifier->ID = nextId;
        ++nextId;
    }

    cradle->WakeUp();
    // The body must leave the cradle before the cradle is destroyed, or it would go with it.
    body->transform->SetParent(parent);
    body->transform->SetPosition(position);
    Destroy(cradle);
    PlaceFace(*person);
    return person.get();
}

void MadePerson::PlaceFace(KTECharacterController& person) const {
    auto face = person.Face(Inactive::Include);
    // Keeps the depth of the part, so only its place on the face changes.
    auto put = [](const Ref<Transform>& part, Vector2 position) {
        if (part) part->SetLocalPosition({position, part->LocalPosition().z});
    };
    auto& look = person.visualData;
    auto& body = person.socketData;
    // The head and the sockets on it get the same offset, so that a hat or wig moves along with
    // the head.
    for (auto& part : {GetFrom<Transform>(look.headRenderer), GetFrom<Transform>(body.hat),
                       GetFrom<Transform>(body.wig), GetFrom<Transform>(body.mouth)}) {
        auto moved = GetFrom<KTOffset>(part);
        // An offset that exists is written even when it is zero, which takes back an earlier move.
        // A new one is added only if there is something to move.
        if (!part || (!moved && headPlace == Vector2())) continue;
        if (!moved) moved = part->gameObject->Add<KTOffset>();
        moved->offset = headPlace;
    }
    // Must be set before the positions are updated; the parts placed by hand come after, so that
    // the update can't override them.
    face->offsetMouths = mouthPlace.y;
    person.ForceUpdatePositions();
    for (auto& part : {look.hairRenderer, look.hairRenderer2}) put(GetFrom<Transform>(part), hairPlace);
    // The added heights are the usual places: a nosePlace of (0.1, 0.1) puts the nose at (0.1,
    // 0.3).
    put(GetFrom<Transform>(face->noseRenderer), nosePlace + Vector2(0, 0.2f));
    put(GetFrom<Transform>(face->eyebrowsRenderer), eyebrowsPlace + Vector2(0, 0.45f));
    if (look.eyesOpenRenderer)
        put(look.eyesOpenRenderer->transform->Parent(), eyesPlace + Vector2(0, face->GetEyesDefaultPosition()));
    // Only the sideways part is set here, as the height has gone into offsetMouths.
    for (auto& part : {face->interior, face->exterior}) put(GetFrom<Transform>(part), {mouthPlace.x, 0});
}
