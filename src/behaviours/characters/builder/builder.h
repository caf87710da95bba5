#pragma once
#include <set>

#include "behaviours/characters/builder/builder_options.h"
#include "behaviours/characters/builder/joystick.h"
#include "behaviours/characters/builder/made_person.h"
#include "core/game/values_enumerator.h"
#include "engine/draw/written.h"
#include "engine/ui/image.h"
#include "engine/ui/input_field.h"

// A picture of a man, a girl and so on, because small children can't read.
Ref<Sprite> PictureOfKind(const MadePerson& person);

// The character builder, a scene of its own. A new person looks like characterTemplate. Without one, the person wears
// random clothes, and has random hair and colours. People who stand in the scene are made people, too. The player can
// change everything. Every choice is stored at once; the town reads them when it is loaded. So the buttons that save
// only say what has changed since the last time.
class KTBuilderUI : public KTBehaviour {
    COMPONENT(KTBuilderUI, KTBehaviour)

    // Each steps through the choices for one feature. A touch in the middle of some selects what the joystick moves.
    Ref<KTValuesEnumerator> characterTypeEnumerator, characterGenderEnumerator, characterHairSpriteEnumerator,
        characterHairColorEnumerator, characterSkinColorEnumerator, characterEyesSpriteEnumerator,
        characterNoseSpriteEnumerator, characterLipsColorEnumerator, characterClothesEnumerator,
        characterShoesEnumerator, characterEyebrowsSpriteEnumerator, characterMouthSpriteEnumerator,
        characterHeadSpriteEnumerator, characterMakeupColorEnumerator, characterEyebrowsHairColorEnumerator;
    Ref<KTJoystick> joystick;
    Ref<KTValuesEnumerator> selected;  // the one that is selected; null: the joystick moves nothing
    float moveSpeed = 1;               // how far the joystick moves it in each frame, in world units
    Ref<Transform> selectedCharacterPosition;
    Ref<InputField> nameInput, saveAsNameInput;  // saveAsNameInput is for a clone
    Ref<Text> txtConsole;
    float secondsPerLetter = 0.02f;      // how long txtConsole shows a message
    Ref<IText> loadedText, unsavedText;  // how many people there are, and how many were changed
    Ref<Button> butSave;                 // has editedCharColor after the person was changed, else buttonColor
    Ref<GameObject> goLoading;           // covers the builder until it is ready
    Ref<GameObject> goDeletePanel, goCloneChar, charListPanel, templCharListItem;
    Ref<Transform> charListParent;
    Color controlSelected, controlUnselected, buttonColor, editedCharColor;
    Ref<AudioClip> chosenClip;
    std::string town = "framework";                   // the scene to which SaveAndExit leads
    std::string prefabDirectory = "_TempCharacters";  // in data/ or templates/; holds people who can be imported

    // Content may list the choices here. Each list that isn't empty replaces the one in BuilderOptions.
    List<BuilderOptions::SpriteToChar> hairSprites, headSprites, eyesSprites, eyebrowsSprites, noseSprites,
        mouthSprites;
    List<Color> hairColors, skinColors, makeupColors, eyebrowsHairColors, lipsColors;
    List<Ref<GameObject>> clothes, shoes;
    Ref<Sprite> closedEye;
    Ref<GameObject> characterTemplate;  // for every age; new people look like it

    void Start() override;

    // For the buttons.
    void SaveAndExit();
    void CreateCharacter();  // decides what a new person wears and looks like
    void ToggleClonePanel();
    void CloneCharacter();
    void RenameCharacter();  // to the name in nameInput
    void ToggleDeletePanel() { Toggle(goDeletePanel); }
    void DeleteCharacter();
    void ToggleList() { CharListShow(!charListPanel->ActiveSelf()); }
    void ToggleImport() { CharImportShow(!charListPanel->ActiveSelf()); }
    void CharListShow(bool show);
    void CharImportShow(bool show);
    void SelectNextAvailableCharacter(int dir) { SelectNextCharacter(dir); }  // 1: the next one; -1: the previous one
    void NextEmotion();
    void OpenEmotions();
    void Sit(bool sits);  // false: stands up
    void ToggleSit();
    // Other builders need these buttons. Here nearly everything is saved already.
    void SaveCharacter();
    void SaveCharacters();
    void SaveToDocuments() { StorePerson(); }
    void ChangeOriginGame() { StoreEdited(); }

  private:
    // One choice of the player, like the colour of the hair. The functions know the choices by their index.
    struct Feature {
        Ref<KTValuesEnumerator> stepper;
        std::function<int()> count, current;
        std::function<void(int)> choose;
        std::function<void(Image&, int)> show;
        std::function<std::string(int)> name;  // for steppers that show a text; colours have none
    };

    void TakeOwnChoices();
    void AddPeopleOfScene();
    void AddFeature(Feature feature);
    void AddSets(const std::string& label, const Ref<KTValuesEnumerator>& stepper,
                 const List<BuilderOptions::SpriteToChar>& sets, std::string MadePerson::*chosen);
    void AddColors(const Ref<KTValuesEnumerator>& stepper, const List<Color>& colors, Color MadePerson::*chosen);
    void AddTemplates(const Ref<KTValuesEnumerator>& stepper, std::function<List<Ref<GameObject>>()> templates,
                      std::string MadePerson::*chosen);
    void ReportMissingPictures(const GameObject* thing);
    void AddAgeAndGender();
    template <class T>
    void ChangeKind(T MadePerson::*kind, int chosen);

    MadePerson& SelectedPerson() { return people[currentCharacter]; }
    List<int> PresentPeople() const;  // indices of the people who aren't deleted
    static constexpr int kNobody = -1;
    bool IsNameTaken(const std::string& name, int except = kNobody) const;
    static std::string NameOfKind(const MadePerson& person);  // "New Female Child"
    std::string FreeName(const std::string& wanted) const;
    void SaveCharacterAs(MadePerson person);
    void SelectCharacter(int index);
    void SelectNextCharacter(int dir);
    void LoadCharacter();
    void ShowCharacter();
    void ShowPanel(const Ref<GameObject>& panel);  // null: closes all panels
    void Toggle(const Ref<GameObject>& panel) { ShowPanel(panel->ActiveSelf() ? nullptr : panel); }
    void CloseList();
    GameObject* AddRow(const MadePerson& person, std::function<void()> pressed);
    // Shows `name` before the message and `key` behind it.
    void ShowConsoleMessage(std::string message, const std::string& name = "", const std::string& key = "");
    void HideConsole();
    Ref<GameObject> ConsolePanel() const;  // around txtConsole; null when that stands in the builder itself
    void Selected(KTValuesEnumerator* stepper);
    Vector2& SelectedPlace();
    void DragJoystick(Vector3 delta);
    void StorePerson();  // stores what the joystick has moved
    void StoreEdited();  // stores the selected person, who has changed
    void ShowAmounts();

    List<MadePerson> people;
    int currentCharacter = 0;
    std::set<int> unsavedPersonIds;
    Ref<KTECharacterController> character;  // the shown person
    List<Feature> features;
    bool isCharacterLoading = false;  // the steppers show the person's choices; their events change nothing
    bool hasUnsavedMove = false;      // of the joystick
};
