/*
 * Ties each stepper to one choice about the selected person. AddFeature keeps the callbacks of a
 * feature and listens to its stepper: a step by the player writes the choice into the person,
 * stores it and calls LoadCharacter. LoadCharacter then sets all steppers from the person again,
 * under isCharacterLoading so that their events don't count as choices, and ShowCharacter builds
 * the person anew. The joystick takes a shorter way: it shifts a part of the shown face directly,
 * and the new place is stored a little later.
 */
#include "behaviours/characters/builder/builder.h"
#include "behaviours/characters/emotions.h"
#include "behaviours/toolkit/lists.h"

// The character builder: the choices for each feature, and the joystick that moves the parts of a face.

Ref<Sprite> PictureOfKind(const MadePerson& person) {
    // Rows follow the values of the age, columns those of the gender, so both enums must keep this
    // order. Age 2 with gender 1 loads "interface/girl".
    static const char* pictures[][2] = {
        {"man", "woman"}, {"teen_boy", "teen_girl"}, {"boy", "girl"}, {"baby_boy", "baby_girl"}};
    return Assets::Load<Sprite>(std::string("interface/") + pictures[int(person.age)][int(person.gender)]);
}

using Sets = List<BuilderOptions::SpriteToChar>;

// The index of the entry with that name; 0 when there is none.
template <class T>
static int IndexOfName(const List<T>& list, const std::string& name) {
    for (size_t i = 0; i < list.size(); ++i)
        if (list[i]->name == name) return int(i);
    // An empty list gives 0 as well, so compare with the count before using the index.
    return 0;
}

void KTBuilderUI::AddFeature(Feature feature) {
    // A builder may lack a stepper. Its feature is then left out, and the loop in LoadCharacter
    // needs no check for null.
    if (!feature.stepper) return;
    // The handler keeps the number and not a reference, because features can move in memory when
    // another one is added.
    size_t number = features.size();
    features.push_back(feature);
    feature.stepper->indexChanged.Add(this, [this, number](int index, Component* shown) {
        auto& feature = features[number];
        if (people.empty()) return;
        bool hasChoice = index < feature.count();  // there may be none for this person
        if (auto image = GetFrom<Image>(shown)) {
            // Without a choice, a colour swatch turns white and a text becomes empty; other
            // pictures stay as they are.
            if (hasChoice)
                feature.show(*image, index);
            else if (!feature.name)
                image->SetColor(kWhite);
        }
        if (auto text = GetFrom<Text>(shown); text && feature.name) text->SetText(hasChoice ? feature.name(index) : "");
        // While LoadCharacter sets the steppers, an event only refreshes what they show. Without
        // this return, it would store the person and call LoadCharacter again from within itself.
        if (!hasChoice || isCharacterLoading) return;
        PlaySound(chosenClip);
        // The choice must be in the person before the other two calls: StoreEdited stores it, and
        // LoadCharacter works out what the other features offer after a change of age or gender.
        feature.choose(index);
        StoreEdited();
        LoadCharacter();
    });
}

void KTBuilderUI::AddSets(const std::string& label, const Ref<KTValuesEnumerator>& stepper, const Sets& sets,
                          std::string MadePerson::*chosen) {
    // Worked out at each call, because the answer changes with the person and the person's kind.
    // An index counts only the fitting sets, not all sets. The list is held by reference and must
    // live as long as the feature.
    auto fitting = [this, &sets] { return BuilderOptions::GetSpritesFor(SelectedPerson().Kind(), sets); };
    AddFeature({stepper, [=] { return int(fitting().size()); },
                [=, this, &sets] {
                    auto& name = SelectedPerson().*chosen;
                    // Searches all sets, not just the fitting ones. A known name that doesn't suit
                    // the person's kind is normal after a change of age, and becomes index 0
                    // without an error.
                    bool isKnown = std::ranges::any_of(sets, [&](auto& set) { return set.name == name; });
                    if (!isKnown && !name.empty())
                        LogError("Sprite not found: " + name + ". Sprite with index 0 was assigned.");
                    return IndexOfName(fitting(), name);
                },
                [=, this](int index) { SelectedPerson().*chosen = fitting()[index]->name; },
                [=, this](Image& image, int index) {
                    // The first picture stands for the set, except for mouths and eyebrows, where
                    // the calm one lies further back. Hair and head also take the person's own
                    // colours.
                    auto pictures = fitting()[index]->For(SelectedPerson().age);
                    auto picture = BuilderOptions::Part(pictures, 0);
                    if (chosen == &MadePerson::mouth) picture = BuilderOptions::CalmMouth(pictures);
                    if (chosen == &MadePerson::eyebrows) picture = BuilderOptions::CalmEyebrows(pictures);
                    image.SetSprite(picture);
                    if (chosen == &MadePerson::hair) image.SetColor(SelectedPerson().hairColor);
                    if (chosen == &MadePerson::head) image.SetColor(SelectedPerson().skinColor);
                },
                [=](int index) { return label + fitting()[index]->name; }});
}

void KTBuilderUI::AddColors(const Ref<KTValuesEnumerator>& stepper, const List<Color>& colors,
                            Color MadePerson::*chosen) {
    // The swatch shows a colour with full alpha, while the person gets it with the alpha from the
    // list.
    AddFeature({stepper, [&] { return int(colors.size()); },
                [&colors, chosen, this] { return IndexOf(colors, SelectedPerson().*chosen, 0); },
                [&colors, chosen, this](int index) {
                    // Eyebrows that match the hair go along with it; others keep their colour.
                    // This must be compared before the hair changes, or else the two would no
                    // longer be equal.
                    bool changesBrows = chosen == &MadePerson::hairColor &&
                                        SelectedPerson().eyebrowsColor == SelectedPerson().hairColor;
                    SelectedPerson().*chosen = colors[index];
                    if (changesBrows) SelectedPerson().eyebrowsColor = colors[index];
                },
                [&colors](Image& image, int index) { image.SetColor(colors[index].WithAlpha(1)); }});
}

void KTBuilderUI::AddTemplates(const Ref<KTValuesEnumerator>& stepper, std::function<List<Ref<GameObject>>()> templates,
                               std::string MadePerson::*chosen) {
    // The templates are asked for anew each time, so the list may depend on the selected person.
    AddFeature({stepper, [=] { return int(templates().size()); },
                [=, this] { return IndexOfName(templates(), SelectedPerson().*chosen); },
                [=, this](int index) {
                    SelectedPerson().*chosen = templates()[index]->name;
                    // LoadCharacter chooses the same clothes again at each load, which would
                    // repeat the message.
                    if (!isCharacterLoading) ReportMissingPictures(templates()[index]);
                },
                [=](Image& image, int index) {
                    // The first renderer that has a sprite gives the picture, even if it is
                    // inactive.
                    for (auto* picture : templates()[index]->template AllWithin<SpriteRenderer>(Inactive::Include)) {
                        if (!picture->GetSprite()) continue;
                        image.SetSprite(picture->GetSprite());
                        return;
                    }
                },
                [=](int index) {  // "Summer" for the template "outfit_Summer"
                    // Without an underscore, find gives npos, and npos + 1 wraps to 0, so the
                    // whole name is shown.
                    auto& name = templates()[index]->name;
                    return name.substr(name.find('_') + 1);
                }});
}

// People without a name of their own are called by their kind, and so get another name.
template <class T>
void KTBuilderUI::ChangeKind(T MadePerson::*kind, int chosen) {
    auto& person = SelectedPerson();
    // LoadCharacter also comes here with the kind that the person already has; the name must stay
    // untouched then.
    if (person.*kind == T(chosen)) return;
    // Must be asked while the person still has the old kind. Somebody whose name starts with "New
    // Female Child" gets a new name; "Anna" keeps hers.
    bool isNameless = person.name.starts_with(NameOfKind(person));
    person.*kind = T(chosen);
    if (isNameless) person.name = FreeName(NameOfKind(person));
}

void KTBuilderUI::AddAgeAndGender() {
    // The index is the value of the enum itself. The picture depends on the gender too, so it is
    // taken from the person and not from the index.
    AddFeature({characterTypeEnumerator, [] { return 4; }, [this] { return int(SelectedPerson().age); },
                [this](int index) { ChangeKind(&MadePerson::age, index); },
                [this](Image& image, int) { image.SetSprite(PictureOfKind(SelectedPerson())); },
                [](int index) { return std::string(NameOf(CharacterBodyType(index))); }});
    AddFeature({characterGenderEnumerator, [] { return 2; }, [this] { return int(SelectedPerson().gender); },
                [this](int index) { ChangeKind(&MadePerson::gender, index); },
                [](Image& image, int index) {
                    image.SetSprite(Assets::Load<Sprite>(index ? "builder/female" : "builder/male"));
                },
                [](int index) { return std::string(NameOf(CharacterGender(index))); }});
}

void KTBuilderUI::ReportMissingPictures(const GameObject* thing) {
    if (clothes.empty() && shoes.empty()) return;  // in the clothes of BuilderOptions, some renderers are always empty
    for (auto* picture : thing->AllWithin<SpriteRenderer>(Inactive::Include))
        if (!picture->GetSprite()) ShowConsoleMessage("sprite not found for", picture->GetName(), thing->name);
}

// A choice that doesn't fit the person's new age becomes the first choice that fits.
void KTBuilderUI::LoadCharacter() {
    isCharacterLoading = true;
    // Hides the member of the same name: here it is the name of what the person wears.
    auto& clothes = SelectedPerson().clothes;
    auto hasName = [&](auto& outfit) { return outfit && outfit->name == clothes; };
    // Must come before the loop, which replaces an unknown name with the first choice that fits.
    if (!clothes.empty() && std::ranges::none_of(BuilderOptions::Instance()->clothes, hasName))
        ShowConsoleMessage("Cloth not found: ", "", clothes);
    for (auto& feature : features) {
        int index = feature.current();
        // Writes the index back into the person. Hair that a child can't have gives index 0, and
        // so the name of the first hair for children is stored in the person. With no choices at
        // all, the old value stays, since there is nothing to take from the list.
        if (feature.count()) feature.choose(index);
        // The length goes first, so that the index set next lies within the new range.
        feature.stepper->SetLenght(feature.count());
        feature.stepper->SetCurrentIndex(index);
    }
    isCharacterLoading = false;
    if (nameInput) nameInput->SetText(SelectedPerson().name);
    ShowAmounts();
    ShowCharacter();
}

void KTBuilderUI::ShowCharacter() {
    // Pose and mood belong to the shown object, which is destroyed below. They are read first and
    // given to its successor; -1 means that nobody was shown before.
    bool sits = character && character->charState() == CharState::Sitting;
    int mood = character ? character->Face()->CurrentMood() : -1;
    if (character) DestroyNow(character->gameObject);
    character = SelectedPerson().Create(selectedCharacterPosition.get(), selectedCharacterPosition->Position());
    character->addToMenu = false;
    for (auto* fixed : character->gameObject->AllWithin<KTDraggableObject>())  // fingers can't drag the person here
        fixed->Physics()->DraggableCollider()->SetEnabled(false);
    if (sits) character->ChangeToSit();
    if (mood >= 0) character->Face()->UpdateFace(mood);
}

// ---- where a face has it

void KTBuilderUI::Selected(KTValuesEnumerator* stepper) {
    // The old one loses its highlight first, so selecting the same stepper again leaves it
    // highlighted.
    if (auto image = GetFrom<Image>(selected)) image->SetColor(controlUnselected);
    selected = stepper;
    if (auto image = GetFrom<Image>(selected)) image->SetColor(controlSelected);
}

Vector2& KTBuilderUI::SelectedPlace() {
    auto& person = SelectedPerson();
    if (selected == characterHairSpriteEnumerator) return person.hairPlace;
    if (selected == characterEyesSpriteEnumerator) return person.eyesPlace;
    if (selected == characterNoseSpriteEnumerator) return person.nosePlace;
    if (selected == characterEyebrowsSpriteEnumerator) return person.eyebrowsPlace;
    if (selected == characterHeadSpriteEnumerator) return person.headPlace;
    // Any other stepper ends up here too, so one without a place of its own would move the mouth.
    return person.mouthPlace;
}

void KTBuilderUI::DragJoystick(Vector3 delta) {
    if (!selected) return;
    constexpr float kFarthest = 0.4f;
    // A reference into the person, so the lines below change the person directly.
    auto& position = SelectedPlace();
    position += Vector2(delta) * moveSpeed;
    // Keeps the direction and shortens the way: (0.3, 0.4) has length 0.5 and becomes (0.24,
    // 0.32).
    if (position.Length() > kFarthest) position = position.Normalized() * kFarthest;
    // Moves the parts of the shown person, without building a new one as ShowCharacter does.
    SelectedPerson().PlaceFace(*character);
    hasUnsavedMove = true;
    // The joystick calls this in every frame while it is held, so storing waits a little.
    Postpone(0.2f, &Self::StorePerson);
}

void KTBuilderUI::StorePerson() {
    // Both the delayed call and SaveToDocuments lead here; only the first one after a move stores
    // anything.
    if (!hasUnsavedMove) return;
    hasUnsavedMove = false;
    StoreEdited();
}
