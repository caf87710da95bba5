/*
 * Runs the screen on which people are put together, listed, renamed, cloned and deleted. The list
 * of people is the shared state: currentCharacter is an index into it, and deleted people stay in
 * it with a mark, so indexes remain valid. Start first merges this scene's choices into the shared
 * options, then builds the controls from them, and selects a person last. SelectCharacter stores
 * the old person before it loads another, and edits are stored at once, while the set of unsaved
 * ids only feeds the texts and the button's colour.
 */
#include "behaviours/characters/builder/builder.h"

#include "behaviours/characters/emotions.h"
#include "behaviours/toolkit/lists.h"
#include "core/game/game_manager.h"
#include "engine/math/random.h"

DESCRIBE(KTBuilderUI, characterTypeEnumerator, characterGenderEnumerator, characterHairSpriteEnumerator,
         characterHairColorEnumerator, characterSkinColorEnumerator, characterEyesSpriteEnumerator,
         characterNoseSpriteEnumerator, characterLipsColorEnumerator, characterClothesEnumerator,
         characterShoesEnumerator, characterEyebrowsSpriteEnumerator, characterMouthSpriteEnumerator,
         characterHeadSpriteEnumerator, characterMakeupColorEnumerator, characterEyebrowsHairColorEnumerator, joystick,
         selected, moveSpeed, selectedCharacterPosition, nameInput, saveAsNameInput, txtConsole, secondsPerLetter,
         loadedText, unsavedText, butSave, goLoading, goDeletePanel, goCloneChar, charListPanel, templCharListItem,
         charListParent, controlSelected, controlUnselected, buttonColor, editedCharColor, chosenClip, town,
         prefabDirectory, hairSprites, headSprites, eyesSprites, eyebrowsSprites, noseSprites, mouthSprites, hairColors,
         skinColors, makeupColors, eyebrowsHairColors, lipsColors, clothes, shoes, closedEye, characterTemplate)
    .NotSaved()
    .Ignores({"allCharactersPosition", "loadCharacters", "currentCharacter", "originDropdown", "btnDeletePrefab"});
METHODS(KTBuilderUI, SaveAndExit, CreateCharacter, ToggleClonePanel, CloneCharacter, RenameCharacter, ToggleDeletePanel,
        DeleteCharacter, ToggleList, ToggleImport, CharListShow, CharImportShow, SelectNextAvailableCharacter,
        NextEmotion, OpenEmotions, Sit, ToggleSit, SaveCharacter, SaveCharacters, ChangeOriginGame, SaveToDocuments);

// The town still needs the models when the builder's scene has gone. So those that stand there are copied.
static Ref<GameObject> Keep(const Ref<GameObject>& model) {
    // Null and models that are templates already need no copy.
    if (!model || model->IsTemplate()) return model;
    auto* copy = detail::CopyAsleep(model, nullptr);
    // The name must survive the copying, because a person's record refers to clothes and shoes by
    // name.
    copy->name = model->name;
    copy->MoveToScene(Scene::Templates());
    return copy;
}

static List<Ref<GameObject>> Keep(const List<Ref<GameObject>>& models) {
    List<Ref<GameObject>> kept;
    for (auto& model : models) kept.push_back(Keep(model));
    return kept;
}

void KTBuilderUI::TakeOwnChoices() {
    auto& options = *BuilderOptions::Instance();
    auto take = [](const auto& own, auto& shared) {
        // An empty list means that this scene has no choice of its own, and the shared one stays.
        if (!own.empty()) shared = own;
    };
    take(hairSprites, options.hairSprites);
    take(headSprites, options.headSprites);
    take(eyesSprites, options.eyesSprites);
    take(eyebrowsSprites, options.eyebrowsSprites);
    take(noseSprites, options.noseSprites);
    take(mouthSprites, options.mouthSprites);
    take(hairColors, options.hairColors);
    take(skinColors, options.skinColors);
    take(makeupColors, options.makeupColors);
    take(eyebrowsHairColors, options.eyebrowsHairColors);
    take(lipsColors, options.lipsColors);
    take(Keep(clothes), options.clothes);
    take(Keep(shoes), options.shoes);
    if (closedEye) options.closedEye = closedEye;
    constexpr int kAges = 4;
    // One kept model serves all ages: each index from 0 to 3 refers to the same copy.
    if (characterTemplate) options.people.assign(kAges, Keep(characterTemplate));
}

void KTBuilderUI::Start() {
    // Has to come first, since the rows below are built from the shared options.
    TakeOwnChoices();
    auto& options = *BuilderOptions::Instance();
    AddAgeAndGender();
    AddSets("Hair:", characterHairSpriteEnumerator, options.hairSprites, &MadePerson::hair);
    AddSets("Head:", characterHeadSpriteEnumerator, options.headSprites, &MadePerson::head);
    AddColors(characterHairColorEnumerator, options.hairColors, &MadePerson::hairColor);
    AddColors(characterSkinColorEnumerator, options.skinColors, &MadePerson::skinColor);
    AddSets("Eyes:", characterEyesSpriteEnumerator, options.eyesSprites, &MadePerson::eyes);
    AddSets("Eyebrows:", characterEyebrowsSpriteEnumerator, options.eyebrowsSprites, &MadePerson::eyebrows);
    AddColors(characterEyebrowsHairColorEnumerator, options.eyebrowsHairColors, &MadePerson::eyebrowsColor);
    AddColors(characterMakeupColorEnumerator, options.makeupColors, &MadePerson::makeupColor);
    AddSets("Nose:", characterNoseSpriteEnumerator, options.noseSprites, &MadePerson::nose);
    AddSets("Mouth:", characterMouthSpriteEnumerator, options.mouthSprites, &MadePerson::mouth);
    AddColors(characterLipsColorEnumerator, options.lipsColors, &MadePerson::lipsColor);
    AddTemplates(
        characterClothesEnumerator, [this, &options] { return options.GetClothesFor(SelectedPerson()); },
        &MadePerson::clothes);
    AddTemplates(
        characterShoesEnumerator, [&options] { return options.shoes; }, &MadePerson::shoes);
    for (auto& part :
         {characterHairSpriteEnumerator, characterEyesSpriteEnumerator, characterNoseSpriteEnumerator,
          characterEyebrowsSpriteEnumerator, characterMouthSpriteEnumerator, characterHeadSpriteEnumerator})
        if (part) Listen(part->selected, &Self::Selected);
    Selected(selected);
    if (joystick) Listen(joystick->dragged, &Self::DragJoystick);
    SetShown(goLoading, false);
    CloseList();
    HideConsole();

    people = MadePerson::All();
    AddPeopleOfScene();
    // The rest of this class works on a selected person, so an empty list gets a new one at once.
    // Otherwise the last one in the list is shown.
    if (PresentPeople().empty())
        CreateCharacter();
    else
        SelectCharacter(PresentPeople().back());
}

// Each of them is added once, even if the player renames or deletes them later.
void KTBuilderUI::AddPeopleOfScene() {
    // Goes through a copy, so the loop holds even if switching a person off changes the shared
    // list.
    for (auto* person : List<KTECharacterController*>(KTECharacterController::characters)) {
        if (person->gameObject->GetScene() != gameObject->GetScene()) continue;
        auto record = MadePerson::Of(*person);
        // The id comes from the name, so the same person gets the same id at each start and is
        // recognised below even after a rename. The remainder starts at 0, so 1 is added: ids are
        // never 0 and stay at least kIdsPerPerson below the largest int.
        record.id =
            1 + int(uint32_t(Hash(record.name)) % (std::numeric_limits<int>::max() - MadePerson::kIdsPerPerson));
        person->SetActive(false);  // ShowCharacter shows a copy
        // Deleted records count as known too. Two people of the scene with the same name share an
        // id, and only the first is added.
        if (std::ranges::any_of(people, [&](auto& known) { return known.id == record.id; })) continue;
        people.push_back(record);
        MadePerson::Store(people, people.back());
    }
}

void KTBuilderUI::SaveAndExit() {
    // The person must be stored while this scene still exists.
    StorePerson();
    Scene::Load(town);
}

void KTBuilderUI::NextEmotion() {
    auto face = character->Face();
    // After the last mood comes the first: with 5 moods, 4 is followed by 0. A face without moods
    // is left alone, as there is nothing to wrap around.
    if (!face->datas.empty()) face->UpdateFace(Wrap(face->CurrentMood() + 1, face->datas.size()));
}

void KTBuilderUI::OpenEmotions() { character->Face()->HandleBeginForced(); }

void KTBuilderUI::Sit(bool sits) {
    if (sits)
        character->ChangeToSit();
    else
        character->ChangeToStanding();
}

void KTBuilderUI::ToggleSit() { Sit(character->charState() != CharState::Sitting); }

// ---- saving

void KTBuilderUI::StoreEdited() {
    MadePerson::Store(people, SelectedPerson());
    unsavedPersonIds.insert(SelectedPerson().id);
    ShowAmounts();
}

void KTBuilderUI::ShowAmounts() {
    // Puts the number in bold, so 3 people give "Characters Loaded: <b>3</b>".
    auto amount = [](const char* what, size_t count) { return what + ("<b>" + std::to_string(count) + "</b>"); };
    if (loadedText) loadedText->SetText(amount("Characters Loaded: ", PresentPeople().size()));
    if (unsavedText)
        unsavedText->SetText(unsavedPersonIds.empty() ? "" : amount("Unsaved Characters: ", unsavedPersonIds.size()));
    // The button tells about the selected person alone, while the text above counts all unsaved
    // ones.
    if (auto image = GetFrom<Image>(butSave))
        image->SetColor(unsavedPersonIds.contains(SelectedPerson().id) ? editedCharColor : buttonColor);
}

// Takes the mark off the selected person only. Others who were edited stay in the unsaved count.
void KTBuilderUI::SaveCharacter() {
    StorePerson();
    Sit(false);
    unsavedPersonIds.erase(SelectedPerson().id);
    ShowAmounts();
    ShowConsoleMessage("<color=#00ff00>is saved.</color>", SelectedPerson().name);
}

void KTBuilderUI::SaveCharacters() {
    StorePerson();
    if (unsavedPersonIds.empty()) {
        ShowConsoleMessage("<color=#ff0000>No edited characters found to save.</color>");
        return;
    }
    Sit(false);
    // Empties the set and keeps its old size in one step, so ShowAmounts already sees no unsaved
    // people while the message still has the number.
    size_t count = std::exchange(unsavedPersonIds, {}).size();
    ShowAmounts();
    ShowConsoleMessage("<color=#00ff00>character(s) saved.</color>", std::to_string(count));
}

// ---- people

List<int> KTBuilderUI::PresentPeople() const {
    List<int> present;
    for (size_t i = 0; i < people.size(); ++i)
        if (!people[i].isGone) present.push_back(int(i));
    return present;
}

// The exception is an index into people, which lets a person keep their own name. Names of deleted
// people are free again.
bool KTBuilderUI::IsNameTaken(const std::string& name, int except) const {
    auto present = PresentPeople();
    return std::ranges::any_of(present, [&](int i) { return i != except && people[i].name == name; });
}

std::string KTBuilderUI::NameOfKind(const MadePerson& person) {
    return "New " + std::string(NameOf(person.gender)) + " " + std::string(NameOf(person.age));
}

std::string KTBuilderUI::FreeName(const std::string& wanted) const {
    std::string name = wanted;
    // Numbering starts at 2: when "Cook" and "Cook 2" are taken, the result is "Cook 3". A free
    // name is returned unchanged.
    for (int number = 2; IsNameTaken(name); ++number) name = wanted + " " + std::to_string(number);
    return name;
}

// Adds a person under a new id and selects them. The name is not checked here, so callers must
// bring one that is free. The person comes by value, so growing the list can't touch the source.
void KTBuilderUI::SaveCharacterAs(MadePerson person) {
    person.id = 1 + Random::Index(std::numeric_limits<int>::max() - MadePerson::kIdsPerPerson);
    people.push_back(person);
    MadePerson::Store(people, people.back());
    unsavedPersonIds.insert(person.id);
    SelectCharacter(int(people.size()) - 1);
    ShowConsoleMessage("<color=orange>New character created:</color>", "", person.name);
}

// The name of the first set that fits; "" when none does.
static std::string FirstName(const MadePerson& person, const List<BuilderOptions::SpriteToChar>& sets) {
    auto fitting = BuilderOptions::GetSpritesFor(person.Kind(), sets);
    return fitting.empty() ? "" : fitting[0]->name;
}

static MadePerson RandomPerson() {
    auto& options = *BuilderOptions::Instance();
    MadePerson person;
    // The gender is set before anything is picked, because the sets are filtered by the person's
    // kind. The age keeps its default.
    person.gender = CharacterGender(Random::Index(2));
    if (auto* hair = RandomOf(BuilderOptions::GetSpritesFor(person.Kind(), options.hairSprites)))
        person.hair = hair->name;
    // Only hair, clothes and some colours are drawn by chance. The face takes the first set that
    // fits, and a part without a fitting set gets an empty name.
    person.eyes = FirstName(person, options.eyesSprites);
    person.nose = FirstName(person, options.noseSprites);
    person.head = FirstName(person, options.headSprites);
    person.mouth = FirstName(person, options.mouthSprites);
    person.eyebrows = FirstName(person, options.eyebrowsSprites);
    person.hairColor = person.eyebrowsColor = RandomOf(options.hairColors);
    person.skinColor = RandomOf(options.skinColors);
    if (!options.makeupColors.empty()) person.makeupColor = options.makeupColors[0];
    if (!options.lipsColors.empty()) person.lipsColor = options.lipsColors[0];
    if (auto outfit = RandomOf(options.GetClothesFor(person))) person.clothes = outfit->name;
    if (!options.shoes.empty()) person.shoes = options.shoes[0]->name;
    return person;
}

void KTBuilderUI::CreateCharacter() {
    auto model = GetFrom<KTECharacterController>(characterTemplate);
    // A template that is a character serves as the starting point. Only without one is the person
    // made up by chance.
    MadePerson person = model ? MadePerson::Of(*model) : RandomPerson();
    auto& templates = BuilderOptions::Instance()->people;
    // The age is the index into the templates. This is checked before anything is added, so a
    // failure leaves the list as it was.
    if (size_t(person.age) >= templates.size() || !templates[size_t(person.age)]) {
        ShowConsoleMessage("<color=red>Character template not found!</color>");
        return;
    }
    person.name = FreeName(NameOfKind(person));
    SaveCharacterAs(person);
}

void KTBuilderUI::ToggleClonePanel() {
    Toggle(goCloneChar);
    // The toggle may just have closed the panel, and then no name has to be proposed.
    if (!goCloneChar->ActiveSelf()) return;
    saveAsNameInput->SetText(FreeName(SelectedPerson().name + " Clone"));
    saveAsNameInput->Focus();
}

void KTBuilderUI::CloneCharacter() {
    // With a panel, cloning counts only while it is open. A scene without one can clone directly.
    if (goCloneChar && !goCloneChar->ActiveSelf()) return;
    MadePerson clone = SelectedPerson();
    clone.name = saveAsNameInput->GetText();
    // An empty or taken name adds nothing, and the field gets the focus for another try.
    if (clone.name.empty() || IsNameTaken(clone.name)) {
        ShowConsoleMessage("<color=red><b>already exists!</b></color>", clone.name);
        saveAsNameInput->Focus();
        return;
    }
    SaveCharacterAs(clone);
}

void KTBuilderUI::RenameCharacter() {
    std::string newName = nameInput->GetText();
    // An empty field is no rename, so the present name is written back.
    if (newName.empty() || newName == SelectedPerson().name) {
        nameInput->SetText(SelectedPerson().name);
        return;
    }
    if (IsNameTaken(newName, currentCharacter)) {
        // Partners know this text as it is spelled here.
        ShowConsoleMessage("<color=red>This caharcter name already exists:</color>", "", newName);
        nameInput->SetText(SelectedPerson().name);
        nameInput->Focus();
        return;
    }
    // Only the name changes. The id stays, so this is still the same record for Store and for the
    // unsaved marks.
    SelectedPerson().name = newName;
    StoreEdited();
}

void KTBuilderUI::DeleteCharacter() {
    // The record is marked instead of erased. Other indexes don't shift, and AddPeopleOfScene
    // still finds the id and doesn't bring the person back.
    SelectedPerson().isGone = true;
    MadePerson::Store(people, SelectedPerson());
    unsavedPersonIds.erase(SelectedPerson().id);
    // Copied now, because the lines below select somebody else.
    std::string name = SelectedPerson().name;
    if (PresentPeople().empty())
        CreateCharacter();
    else
        SelectNextCharacter(1);
    ShowConsoleMessage("<color=red>was deleted.</color>", name);
}

void KTBuilderUI::SelectCharacter(int index) {
    // Must come before the index changes, as it is the person selected until now who has to be
    // stored.
    StorePerson();
    currentCharacter = index;
    if (character) DestroyNow(character->gameObject);  // each person has a mood and a pose of their own
    LoadCharacter();
    CloseList();
}

// Goes round in a circle through those who are not deleted. With 0, 2 and 5 present, 2 is followed
// by 5 and 5 by 0, and backwards 0 leads to 5. It also works when the current index was just
// deleted: from 3 it goes on to 5 or back to 2. At least one person must be present.
void KTBuilderUI::SelectNextCharacter(int dir) {
    auto present = PresentPeople();
    if (dir > 0) {
        auto next = std::upper_bound(present.begin(), present.end(), currentCharacter);
        SelectCharacter(next == present.end() ? present.front() : *next);
    } else {
        auto current = std::lower_bound(present.begin(), present.end(), currentCharacter);
        SelectCharacter(current == present.begin() ? present.back() : *std::prev(current));
    }
}

// Only one panel is open at a time, because all are in the same place.
void KTBuilderUI::ShowPanel(const Ref<GameObject>& panel) {
    // Null matches no panel that is set, so it closes them all.
    for (auto& part : {goDeletePanel, goCloneChar, charListPanel}) SetShown(part, part == panel);
}

// Builds one line with the name in front and the key behind, both in yellow. An empty name or key
// is left out.
void KTBuilderUI::ShowConsoleMessage(std::string message, const std::string& name, const std::string& key) {
    if (!txtConsole) return;
    if (!name.empty()) message = "<color=yellow>" + name + "</color> " + message;
    if (!key.empty()) message += " <color=yellow>" + key + "</color>";
    auto panel = ConsolePanel();
    if (panel && panel->ActiveSelf()) {  // it has room for several messages
        std::string shown = txtConsole->GetText() + "\n";
        // The line breaks on both sides make this compare whole lines, so a message that is just a
        // part of a longer one still appears. A repeated line changes neither the text nor its
        // time.
        if (("\n" + shown).find("\n" + message + "\n") != std::string::npos) return;
        message = shown + message;
    }
    SetShown(panel, true);
    txtConsole->SetText(message);
    // The time grows with the whole text, colour tags and earlier lines included. At 0.05 seconds
    // per letter, 100 characters stay for 5 seconds.
    Postpone(secondsPerLetter * float(message.size()), &Self::HideConsole);
}

void KTBuilderUI::HideConsole() {
    if (txtConsole) txtConsole->SetText("");
    if (auto panel = ConsolePanel()) panel->SetActive(false);
}

Ref<GameObject> KTBuilderUI::ConsolePanel() const {
    auto panel = txtConsole ? txtConsole->transform->Parent() : nullptr;
    // The text's parent is no use as a panel when the builder itself is inside it, because hiding
    // the messages would then hide the builder as well.
    return panel && !transform->IsWithin(panel) ? panel->gameObject : nullptr;
}
