#include "behaviours/characters/builder/joystick.h"
#include "behaviours/characters/builder/made_person.h"
#include "behaviours/characters/emotions.h"
#include "core/game/game_manager.h"
#include "core/game/values_enumerator.h"
#include "engine/math/random.h"
#include "engine/scene/content.h"
#include "engine/ui/image.h"
#include "engine/ui/input_field.h"

namespace {

using Sets = std::vector<BuilderOptions::SpriteToChar>;

// A picture of a man, a girl and so on, because small children can't read.
Ref<Sprite> AgeAndGender(const MadePerson& person) {
    static const char* pictures[][2] = {
        {"man", "woman"}, {"teen_boy", "teen_girl"}, {"boy", "girl"}, {"baby_boy", "baby_girl"}};
    return Assets::Load<Sprite>(std::string("interface/") + pictures[int(person.age)][int(person.gender)]);
}

// A row in the list of made people: face, name, age and gender, and the colours of hair, skin and lips.
struct CharListItem {
    explicit CharListItem(Transform* t) : t(t) {}
    void Show(const MadePerson& person) const {
        auto& options = *BuilderOptions::Instance();
        constexpr size_t kNormalMood = 2 * KTEEmotions::Normal;
        At("Name")->Get<Text>()->SetText(person.name);
        At("Age")->Get<Image>()->SetSprite(AgeAndGender(person));
        Paint("Skin", person.skinColor);
        Paint("Hair", person.hairColor);
        Paint("Lips", person.lipsColor.WithAlpha(1));
        auto chosen = [&](const Sets& sets, const std::string& name) {
            return BuilderOptions::Chosen(person.age, sets, name);
        };
        auto hair = chosen(options.hairSprites, person.hair);
        Draw("Hair behind", hair.size() > 1 ? hair[1] : nullptr, person.hairColor);
        Draw("Head", chosen(options.headSprites, person.head).at(0), person.skinColor);
        Draw("Mouth", chosen(options.mouthSprites, person.mouth).at(kNormalMood), kWhite);
        Draw("Eyes", chosen(options.eyesSprites, person.eyes).at(0), kWhite);
        Draw("Hair before", hair.at(0), person.hairColor);
    }

  private:
    GameObject* At(const std::string& part) const { return t->FindChild(part)->gameObject; }
    void Paint(const char* part, Color color) const { At(part)->Get<Image>()->SetColor(color); }
    void Draw(const std::string& part, const Ref<Sprite>& picture, Color color) const {
        constexpr float kSize = 40;  // canvas units for one world unit
        auto* place = At("Face/" + part);
        place->SetActive(picture != nullptr);
        if (!picture) return;
        place->Get<Image>()->SetSprite(picture);
        place->Get<Image>()->SetColor(color);
        place->Get<RectTransform>()->SetSizeDelta(picture->Size() * kSize);
    }

    Transform* t;
};

// A person who comes with the game and can be imported, then changed like all others: a file in prefabDirectory.
class ReadyMadePerson : public Asset {
    ASSET(ReadyMadePerson, Asset)
    MadePerson person;
};
DESCRIBE(ReadyMadePerson, person);

// The character builder, a scene of its own. Every choice is stored at once; the town reads them when it is loaded.
class KTBuilderUI : public KTBehaviour {
    COMPONENT(KTBuilderUI, KTBehaviour)

    // Each steps through the choices for one feature. A touch in the middle of some selects what the joystick moves.
    Ref<KTValuesEnumerator> characterTypeEnumerator, characterGenderEnumerator, characterHairSpriteEnumerator,
        characterHairColorEnumerator, characterSkinColorEnumerator, characterEyesSpriteEnumerator,
        characterNoseSpriteEnumerator, characterLipsColorEnumerator, characterClothesEnumerator,
        characterShoesEnumerator, characterEyebrowsSpriteEnumerator, characterMouthSpriteEnumerator,
        characterHeadSpriteEnumerator, characterMakeupColorEnumerator, characterEyebrowsHairColorEnumerator;
    Ref<KTJoystick> joystick;
    float moveSpeed = 1;
    Ref<Transform> selectedCharacterPosition;
    Ref<InputField> nameInput, saveAsNameInput;  // saveAsNameInput is for a clone
    Ref<Text> txtConsole;
    Ref<GameObject> goDeletePanel, goCloneChar, charListPanel, templCharListItem;
    Ref<Transform> charListParent;
    Color controlSelected, controlUnselected;
    Ref<AudioClip> chosenClip;
    std::string town = "Town", prefabDirectory = "_TempCharacters";

    void Start() override;

    // For the buttons.
    void SaveAndExit() {
        KeepPerson();
        Scene::Load(town);
    }

    void CreateCharacter();
    void ToggleClonePanel();
    void CloneCharacter();
    void RenameCharacter(std::string to);
    void ToggleDeletePanel() { Toggle(goDeletePanel); }
    void DeleteCharacter();
    void ToggleList() { CharListShow(!charListPanel->ActiveSelf()); }
    void ToggleImport() { CharImportShow(!charListPanel->ActiveSelf()); }
    void SelectNext() { SelectNextCharacter(1); }
    void SelectPrevious() { SelectNextCharacter(-1); }
    void NextEmotion() {
        auto face = character->Face();
        face->UpdateFace((face->LastEmotion() + 1) % int(face->datas.size()));
    }

    void Sit() {
        character->charState() == CharState::Sitting ? character->ChangeToStanding() : character->ChangeToSit();
    }

  private:
    struct Feature {
        Ref<KTValuesEnumerator> stepper;
        std::function<int()> count, current;
        std::function<void(int)> choose;
        std::function<void(Image&, int)> show;
    };

    void Add(Feature feature);
    void AddSets(const Ref<KTValuesEnumerator>& stepper, const Sets& sets, std::string MadePerson::*chosen);
    void AddColors(const Ref<KTValuesEnumerator>& stepper, const std::vector<Color>& colors, Color MadePerson::*chosen);
    void AddTemplates(const Ref<KTValuesEnumerator>& stepper, std::function<std::vector<Ref<GameObject>>()> templates,
                      std::string MadePerson::*chosen);
    void AddAgeAndGender();
    template <class T>
    void BecomeAnother(T MadePerson::*kind, int chosen);

    MadePerson& Person() { return people[currentCharacter]; }
    std::vector<int> Present() const;  // indices of the people who aren't deleted
    bool IsNameTaken(const std::string& name, int except) const;
    std::string FreeName(const std::string& wanted) const;
    void SaveCharacterAs(MadePerson person);
    void SelectCharacter(int index);
    void SelectNextCharacter(int dir);
    void LoadCharacter();
    void Show();
    void ShowPanel(const Ref<GameObject>& panel);  // null: closes all panels
    void Toggle(const Ref<GameObject>& panel) { ShowPanel(panel->ActiveSelf() ? nullptr : panel); }
    void CharListShow(bool show);
    void CharImportShow(bool show);
    void AddRow(const MadePerson& person, std::function<void()> pressed);
    // Shows `name` before the message and `key` behind it.
    void ShowConsoleMessage(std::string message, const std::string& name = "", const std::string& key = "");
    void HideConsole() { txtConsole->SetText(""); }
    void Selected(KTValuesEnumerator* stepper);
    void DragJoystick(Vector3 delta);
    void KeepPerson() {
        if (std::exchange(isMoved, false)) MadePerson::Keep(people, Person());
    }

    std::vector<MadePerson> people;
    int currentCharacter = 0;
    Ref<KTECharacterController> character;  // the shown person
    std::vector<Feature> features;
    bool isCharacterLoading = false;  // the steppers show the person's choices; their events change nothing
    Ref<KTValuesEnumerator> last;     // the stepper whose feature the joystick moves
    bool isMoved = false;             // the joystick has moved something that isn't stored yet
};
DESCRIBE(KTBuilderUI, characterTypeEnumerator, characterGenderEnumerator, characterHairSpriteEnumerator,
         characterHairColorEnumerator, characterSkinColorEnumerator, characterEyesSpriteEnumerator,
         characterNoseSpriteEnumerator, characterLipsColorEnumerator, characterClothesEnumerator,
         characterShoesEnumerator, characterEyebrowsSpriteEnumerator, characterMouthSpriteEnumerator,
         characterHeadSpriteEnumerator, characterMakeupColorEnumerator, characterEyebrowsHairColorEnumerator, joystick,
         moveSpeed, selectedCharacterPosition, nameInput, saveAsNameInput, txtConsole, goDeletePanel, goCloneChar,
         charListPanel, templCharListItem, charListParent, controlSelected, controlUnselected, chosenClip, town,
         prefabDirectory)
.NotSaved();
METHODS(KTBuilderUI, SaveAndExit, CreateCharacter, ToggleClonePanel, CloneCharacter, RenameCharacter, ToggleDeletePanel,
        DeleteCharacter, ToggleList, ToggleImport, SelectNext, SelectPrevious, NextEmotion, Sit);

void KTBuilderUI::Start() {
    auto& options = *BuilderOptions::Instance();
    AddAgeAndGender();
    AddSets(characterHairSpriteEnumerator, options.hairSprites, &MadePerson::hair);
    AddSets(characterHeadSpriteEnumerator, options.headSprites, &MadePerson::head);
    AddColors(characterHairColorEnumerator, options.hairColors, &MadePerson::hairColor);
    AddColors(characterSkinColorEnumerator, options.skinColors, &MadePerson::skinColor);
    AddSets(characterEyesSpriteEnumerator, options.eyesSprites, &MadePerson::eyes);
    AddSets(characterEyebrowsSpriteEnumerator, options.eyebrowsSprites, &MadePerson::eyebrows);
    AddColors(characterEyebrowsHairColorEnumerator, options.eyebrowsHairColors, &MadePerson::eyebrowsColor);
    AddColors(characterMakeupColorEnumerator, options.makeupColors, &MadePerson::makeupColor);
    AddSets(characterNoseSpriteEnumerator, options.noseSprites, &MadePerson::nose);
    AddSets(characterMouthSpriteEnumerator, options.mouthSprites, &MadePerson::mouth);
    AddColors(characterLipsColorEnumerator, options.lipsColors, &MadePerson::lipsColor);
    AddTemplates(
        characterClothesEnumerator, [this, &options] { return options.GetClothesFor(Person()); }, &MadePerson::clothes);
    AddTemplates(
        characterShoesEnumerator, [&options] { return options.shoes; }, &MadePerson::shoes);
    for (auto& part :
         {characterHairSpriteEnumerator, characterEyesSpriteEnumerator, characterNoseSpriteEnumerator,
          characterEyebrowsSpriteEnumerator, characterMouthSpriteEnumerator, characterHeadSpriteEnumerator})
        Listen(part->selected, &KTBuilderUI::Selected);
    Selected(characterEyesSpriteEnumerator);
    Listen(joystick->dragged, &KTBuilderUI::DragJoystick);
    CharListShow(false);
    HideConsole();

    people = MadePerson::All();
    if (Present().empty())
        CreateCharacter();
    else
        SelectCharacter(Present().back());
}

// ---------------------------------------------------------------------------------------------------- what is chosen

void KTBuilderUI::Add(Feature feature) {
    size_t number = features.size();
    features.push_back(feature);
    feature.stepper->indexChanged.Add(this, [this, number](int index, Component* shown) {
        auto& feature = features[number];
        if (people.empty() || index >= feature.count()) return;
        if (auto image = GetFrom<Image>(shown)) feature.show(*image, index);
        if (isCharacterLoading) return;
        PlaySound(chosenClip);
        feature.choose(index);
        MadePerson::Keep(people, Person());
        LoadCharacter();
    });
}

void KTBuilderUI::AddSets(const Ref<KTValuesEnumerator>& stepper, const Sets& sets, std::string MadePerson::*chosen) {
    auto fitting = [this, &sets] { return BuilderOptions::GetSpritesFor(Person().age, sets); };
    Add({stepper, [=] { return int(fitting().size()); },
         [=, this] {
             auto all = fitting();
             auto found =
                 std::find_if(all.begin(), all.end(), [&](auto* set) { return set->name == Person().*chosen; });
             return found == all.end() ? 0 : int(found - all.begin());
         },
         [=, this](int index) { Person().*chosen = fitting()[index]->name; },
         [=, this](Image& image, int index) {
             size_t part = chosen == &MadePerson::mouth ? 2 * KTEEmotions::Normal : 0;
             image.SetSprite(fitting()[index]->For(Person().age)[part]);
             if (chosen == &MadePerson::hair) image.SetColor(Person().hairColor);
             if (chosen == &MadePerson::head) image.SetColor(Person().skinColor);
         }});
}

void KTBuilderUI::AddColors(const Ref<KTValuesEnumerator>& stepper, const std::vector<Color>& colors,
                            Color MadePerson::*chosen) {
    Add({stepper, [&] { return int(colors.size()); },
         [&colors, chosen, this] {
             auto found = std::find(colors.begin(), colors.end(), Person().*chosen);
             return found == colors.end() ? 0 : int(found - colors.begin());
         },
         [&colors, chosen, this](int index) {
             bool isAlike = chosen == &MadePerson::hairColor && Person().eyebrowsColor == Person().hairColor;
             Person().*chosen = colors[index];
             if (isAlike) Person().eyebrowsColor = colors[index];
         },
         [&colors](Image& image, int index) { image.SetColor(colors[index].WithAlpha(1)); }});
}

void KTBuilderUI::AddTemplates(const Ref<KTValuesEnumerator>& stepper,
                               std::function<std::vector<Ref<GameObject>>()> templates,
                               std::string MadePerson::*chosen) {
    Add({stepper, [=] { return int(templates().size()); },
         [=, this] {
             auto all = templates();
             auto found =
                 std::find_if(all.begin(), all.end(), [&](auto& one) { return one->name == Person().*chosen; });
             return found == all.end() ? 0 : int(found - all.begin());
         },
         [=, this](int index) { Person().*chosen = templates()[index]->name; },
         [=](Image& image, int index) {
             for (auto* picture : templates()[index]->template AllBelow<SpriteRenderer>(Inactive::Include)) {
                 if (picture->GetSprite()) {
                     image.SetSprite(picture->GetSprite());
                     return;
                 }
             }
         }});
}

static std::string Nameless(const MadePerson& person) {
    return "New " + std::string(NameOf(person.gender)) + " " + std::string(NameOf(person.age));
}

// People without a name of their own are called by their kind, like "New Female Child".
template <class T>
void KTBuilderUI::BecomeAnother(T MadePerson::*kind, int chosen) {
    auto& person = Person();
    if (person.*kind == T(chosen)) return;
    const bool isNameless = person.name.starts_with(Nameless(person));
    person.*kind = T(chosen);
    if (isNameless) person.name = FreeName(Nameless(person));
}

void KTBuilderUI::AddAgeAndGender() {
    Add({characterTypeEnumerator, [] { return 4; }, [this] { return int(Person().age); },
         [this](int index) { BecomeAnother(&MadePerson::age, index); },
         [this](Image& image, int) { image.SetSprite(AgeAndGender(Person())); }});
    Add({characterGenderEnumerator, [] { return 2; }, [this] { return int(Person().gender); },
         [this](int index) { BecomeAnother(&MadePerson::gender, index); },
         [](Image& image, int index) {
             image.SetSprite(Assets::Load<Sprite>(index ? "builder/female" : "builder/male"));
         }});
}

// A choice that doesn't fit the person's new age becomes the first choice that fits.
void KTBuilderUI::LoadCharacter() {
    isCharacterLoading = true;
    for (auto& feature : features) {
        int index = feature.current();
        if (feature.count()) feature.choose(index);
        feature.stepper->SetLenght(feature.count());
        feature.stepper->SetCurrentIndex(index);
    }
    isCharacterLoading = false;
    nameInput->SetText(Person().name);
    Show();
}

void KTBuilderUI::Show() {
    const bool sits = character && character->charState() == CharState::Sitting;
    const int mood = character ? character->Face()->LastEmotion() : -1;
    if (character) DestroyNow(character->gameObject);
    character = Person().Create(selectedCharacterPosition.get(), selectedCharacterPosition->Position());
    character->addToMenu = false;
    for (auto* fixed : character->gameObject->AllBelow<KTDraggableObject>())  // fingers can't drag the person here
        fixed->Physics()->DraggableCollider()->SetEnabled(false);
    if (sits) character->ChangeToSit();
    if (mood >= 0) character->Face()->UpdateFace(mood);
}

// -------------------------------------------------------------------------------------------------------------- people

std::vector<int> KTBuilderUI::Present() const {
    std::vector<int> present;
    for (size_t i = 0; i < people.size(); ++i)
        if (!people[i].isGone) present.push_back(int(i));
    return present;
}

bool KTBuilderUI::IsNameTaken(const std::string& name, int except) const {
    auto present = Present();
    return std::any_of(present.begin(), present.end(), [&](int i) { return i != except && people[i].name == name; });
}

std::string KTBuilderUI::FreeName(const std::string& wanted) const {
    std::string name = wanted;
    for (int number = 2; IsNameTaken(name, -1); ++number) name = wanted + " " + std::to_string(number);
    return name;
}

void KTBuilderUI::SaveCharacterAs(MadePerson person) {
    person.id = 1 + Random::Below(std::numeric_limits<int>::max() - MadePerson::kNumbers);
    people.push_back(person);
    MadePerson::Keep(people, people.back());
    SelectCharacter(int(people.size()) - 1);
    ShowConsoleMessage("<color=orange>New character created:</color>", "", person.name);
}

void KTBuilderUI::CreateCharacter() {
    auto& options = *BuilderOptions::Instance();
    auto any = [](const auto& list) { return list[Random::Below(int(list.size()))]; };
    MadePerson person;
    person.gender = CharacterGender(Random::Below(2));
    person.hair = any(BuilderOptions::GetSpritesFor(person.age, options.hairSprites))->name;
    person.eyes = options.eyesSprites[0].name;
    person.nose = options.noseSprites[0].name;
    person.head = options.headSprites[0].name;
    person.mouth = options.mouthSprites[0].name;
    person.eyebrows = options.eyebrowsSprites[0].name;
    person.hairColor = person.eyebrowsColor = any(options.hairColors);
    person.skinColor = any(options.skinColors);
    person.makeupColor = options.makeupColors[0];
    person.lipsColor = options.lipsColors[0];
    person.clothes = any(options.GetClothesFor(person))->name;
    person.shoes = options.shoes[0]->name;
    person.name = FreeName(Nameless(person));
    SaveCharacterAs(person);
}

void KTBuilderUI::ToggleClonePanel() {
    Toggle(goCloneChar);
    if (!goCloneChar->ActiveSelf()) return;
    saveAsNameInput->SetText(FreeName(Person().name + " Clone"));
    saveAsNameInput->Focus();
}

void KTBuilderUI::CloneCharacter() {
    MadePerson clone = Person();
    clone.name = saveAsNameInput->GetText();
    if (clone.name.empty() || IsNameTaken(clone.name, -1)) {
        ShowConsoleMessage("<color=red><b>already exists!</b></color>", clone.name);
        saveAsNameInput->Focus();
        return;
    }
    SaveCharacterAs(clone);
}

void KTBuilderUI::RenameCharacter(std::string to) {
    if (to.empty() || to == Person().name) {
        nameInput->SetText(Person().name);
        return;
    }
    if (IsNameTaken(to, currentCharacter)) {
        ShowConsoleMessage("<color=red>This caharcter name already exists:</color>", "", to);
        nameInput->SetText(Person().name);
        return;
    }
    Person().name = to;
    MadePerson::Keep(people, Person());
}

void KTBuilderUI::DeleteCharacter() {
    Person().isGone = true;
    MadePerson::Keep(people, Person());
    const std::string name = Person().name;
    Present().empty() ? CreateCharacter() : SelectNextCharacter(1);
    ShowConsoleMessage("<color=red>was deleted.</color>", name);
}

void KTBuilderUI::SelectCharacter(int index) {
    KeepPerson();
    currentCharacter = index;
    LoadCharacter();
    CharListShow(false);
}

void KTBuilderUI::SelectNextCharacter(int dir) {
    auto present = Present();
    auto next = std::lower_bound(present.begin(), present.end(), currentCharacter + (dir > 0 ? 1 : 0));
    if (dir < 0) next = next == present.begin() ? std::prev(present.end()) : std::prev(next);
    SelectCharacter(next == present.end() ? present.front() : *next);
}

// Only one panel is open at a time, because all are in the same place.
void KTBuilderUI::ShowPanel(const Ref<GameObject>& panel) {
    for (auto& part : {goDeletePanel, goCloneChar, charListPanel}) part->SetActive(part == panel);
}

void KTBuilderUI::CharListShow(bool show) {
    for (auto* row : charListParent->Children()) Destroy(row->gameObject);
    ShowPanel(show ? charListPanel : nullptr);
    if (!show) return;
    for (int i : Present()) AddRow(people[i], [this, i] { SelectCharacter(i); });
}

void KTBuilderUI::AddRow(const MadePerson& person, std::function<void()> pressed) {
    auto* row = Instantiate(templCharListItem, charListParent.get());
    CharListItem(row->transform).Show(person);
    row->Get<Button>()->onClick.Add(this, std::move(pressed));
}

// Lists the ready-made people who aren't imported yet.
void KTBuilderUI::CharImportShow(bool show) {
    CharListShow(false);
    if (!show) return;
    for (auto& name : Content::List("data/" + prefabDirectory, ".json")) {
        auto ready = Assets::Load<ReadyMadePerson>(prefabDirectory + "/" + name);
        if (!ready || IsNameTaken(name, -1)) continue;
        MadePerson person = ready->person;
        person.name = name;
        AddRow(person, [this, person] { SaveCharacterAs(person); });
        charListPanel->SetActive(true);
    }
    if (!charListPanel->ActiveSelf()) ShowConsoleMessage("<color=red>Nothing to import!</color>");
}

void KTBuilderUI::ShowConsoleMessage(std::string message, const std::string& name, const std::string& key) {
    constexpr float kReading = 0.06f;  // seconds for each letter
    if (!name.empty()) message = "<color=yellow>" + name + "</color> " + message;
    if (!key.empty()) message += " <color=yellow>" + key + "</color>";
    txtConsole->SetText(message);
    CancelAfter(&KTBuilderUI::HideConsole);
    After(kReading * float(message.size()), &KTBuilderUI::HideConsole);
}

// ------------------------------------------------------------------------------------------------- where a face has it

void KTBuilderUI::Selected(KTValuesEnumerator* stepper) {
    if (last) last->Get<Image>()->SetColor(controlUnselected);
    last = stepper;
    last->Get<Image>()->SetColor(controlSelected);
}

void KTBuilderUI::DragJoystick(Vector3 delta) {
    constexpr float kFarthest = 0.4f;
    auto& place = last == characterHairSpriteEnumerator       ? Person().hairPlace
                  : last == characterEyesSpriteEnumerator     ? Person().eyesPlace
                  : last == characterNoseSpriteEnumerator     ? Person().nosePlace
                  : last == characterEyebrowsSpriteEnumerator ? Person().eyebrowsPlace
                  : last == characterHeadSpriteEnumerator     ? Person().headPlace
                                                              : Person().mouthPlace;
    place += Vector2(delta) * (moveSpeed * Time::Delta());
    if (place.Length() > kFarthest) place = place.Normalized() * kFarthest;
    Person().PlaceFace(*character);
    isMoved = true;
    CancelAfter(&KTBuilderUI::KeepPerson);
    After(0.2f, &KTBuilderUI::KeepPerson);
}

}  // namespace
