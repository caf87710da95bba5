/*
 * Fills one panel with rows, either for the people already made or for those who can be imported.
 * Both ways start with CloseList, which removes the rows of the last list, and build each row with
 * AddRow, where CharListItem fills in the face, words and colours. Pressing a row selects that
 * person, or saves a copy of the ready-made one as a new person.
 */
#include "behaviours/characters/builder/builder.h"
#include "engine/scene/content.h"

// The character builder: the list of made people, and the list of ready-made people who can be imported.

namespace {

// A row in the list of made people: face, name, age and gender, and the colours of hair, skin and lips. Each part may
// be missing. Age and gender can be texts or a picture.
struct CharListItem {
    explicit CharListItem(Transform* row) : row(row) {}
    void ShowPerson(const MadePerson& person) const {
        auto& options = *BuilderOptions::Instance();
        Write("Name", person.name);
        Write("Gender", std::string(NameOf(person.gender)));
        Write("Age", std::string(NameOf(person.age)));
        // "Age" may hold a text or a picture. Both are tried, and the one that isn't there is
        // skipped.
        if (auto kind = Part<Image>("Age")) kind->SetSprite(PictureOfKind(person));
        Paint("Skin", person.skinColor);
        Paint("Hair", person.hairColor);
        Paint("Lips", person.lipsColor.WithAlpha(1));
        // Falls back to the first set that fits, so a row shows a face even if the stored name is
        // unknown.
        auto chosen = [&](const List<BuilderOptions::SpriteToChar>& sets, const std::string& name) {
            return BuilderOptions::Chosen(person.Kind(), sets, name);
        };
        constexpr auto part = BuilderOptions::Part;
        auto hair = chosen(options.hairSprites, person.hair);
        // One set of hair gives two pictures: number 1 goes here, number 0 before the face.
        Draw("Hair behind", part(hair, 1), person.hairColor);
        Draw("Head", part(chosen(options.headSprites, person.head), 0), person.skinColor);
        Draw("Mouth", BuilderOptions::CalmMouth(chosen(options.mouthSprites, person.mouth)), kWhite);
        Draw("Eyes", part(chosen(options.eyesSprites, person.eyes), 0), kWhite);
        Draw("Hair before", part(hair, 0), person.hairColor);
    }

  private:
    template <class T>
    Ref<T> Part(const std::string& name) const {
        // The name can be a path such as "Face/Head". Null means that the child or its component
        // is missing, and callers then skip that part.
        auto part = row->FindChild(name);
        return part ? part->Get<T>() : nullptr;
    }

    void Write(const char* part, const std::string& words) const {
        if (auto text = Part<Text>(part)) text->SetText(words);
    }

    void Paint(const char* part, Color color) const {
        if (auto swatch = Part<Image>(part)) swatch->SetColor(color);
    }

    void Draw(const std::string& part, const Ref<Sprite>& picture, Color color) const {
        constexpr float kCanvasUnitsPerWorldUnit = 40;
        auto drawn = Part<Image>("Face/" + part);
        if (!drawn) return;
        // Hides a part without a picture, such as the back of hair that has only one. Showing it
        // again matters as much, if the template has it switched off.
        drawn->gameObject->SetActive(picture != nullptr);
        if (!picture) return;
        drawn->SetSprite(picture);
        drawn->SetColor(color);
        // A picture of 1.5 by 2 world units becomes 60 by 80 canvas units, so the parts keep their
        // sizes relative to each other.
        drawn->Get<RectTransform>()->SetSizeDelta(picture->Size() * kCanvasUnitsPerWorldUnit);
    }

    Transform* row;
};

// A person who comes with the game and can be imported, then changed like all others: a file in prefabDirectory.
class ReadyMadePerson : public Asset {
    ASSET(ReadyMadePerson, Asset)
    MadePerson person;
};
DESCRIBE(ReadyMadePerson, person);

}  // namespace

void KTBuilderUI::CloseList() {
    // Both lists share this parent, so rows left here would mix with those of the next list.
    if (charListParent)
        for (auto* row : charListParent->Children()) Destroy(row->gameObject);
    ShowPanel(nullptr);
}

void KTBuilderUI::CharListShow(bool show) {
    CloseList();
    if (!show) return;
    ShowPanel(charListPanel);
    // These are indices in people, not row numbers: if person 1 is deleted, the rows lead to 0, 2,
    // 3 and so on.
    for (int i : PresentPeople()) {
        auto background = AddRow(people[i], [this, i] { SelectCharacter(i); })->Get<Image>();
        bool isEdited = unsavedPersonIds.contains(people[i].id);
        // Red marks people with unsaved changes, but only in a builder that has a save button.
        if (butSave && background) background->SetColor(isEdited ? Color(1, 0, 0, 1) : kWhite);
    }
}

GameObject* KTBuilderUI::AddRow(const MadePerson& person, std::function<void()> pressed) {
    auto* row = Instantiate(templCharListItem, charListParent.get());
    CharListItem(row->transform).ShowPerson(person);
    row->Get<Button>()->onClick.Add(this, std::move(pressed));
    return row;
}

// Lists the ready-made people who aren't imported yet.
void KTBuilderUI::CharImportShow(bool show) {
    CloseList();
    if (!show) return;
    // Takes the person by value, so the new name doesn't change the loaded asset, and the button
    // keeps a copy of its own. A name that is taken isn't offered.
    auto offer = [this](MadePerson person, const std::string& name) {
        if (IsNameTaken(name)) return;
        person.name = name;
        AddRow(person, [this, person] { SaveCharacterAs(person); });
        charListPanel->SetActive(true);
    };
    for (auto& name : Content::NamesIn("data/" + prefabDirectory, ".json"))
        if (auto ready = Assets::Load<ReadyMadePerson>(prefabDirectory + "/" + name)) offer(ready->person, name);
    // Templates are whole characters, so their looks are read from the model. Those without a
    // character controller are skipped.
    for (auto& name : Content::NamesIn("templates/" + prefabDirectory, ".json")) {
        auto* model = Content::Template(prefabDirectory + "/" + name);
        if (auto person = GetFrom<KTECharacterController>(model)) offer(MadePerson::Of(*person), name);
    }
    // Only an offer opens the panel after CloseList, so a closed panel means that there was none.
    if (!charListPanel->ActiveSelf()) ShowConsoleMessage("<color=red>Nothing to import!</color>");
}
