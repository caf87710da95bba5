#include "behaviours/characters/builder/made_person.h"
#include "behaviours/characters/emotions.h"
#include "engine/scene/content.h"

namespace {

// In the order of BuilderOptions, as which of its colours they stand for.
enum class Skin : int32_t { Same = -1, Pale, Fair, Tan, Olive, Brown, Dark };
ENUM(Skin, Same, Pale, Fair, Tan, Olive, Brown, Dark)
enum class HairColor : int32_t { Same = -1, Black, Dark, Brown, Fair, Ginger, Blond, Grey, Blue, Pink, Green };
ENUM(HairColor, Same, Black, Dark, Brown, Fair, Ginger, Blond, Grey, Blue, Pink, Green)
enum class Mood : int32_t { Same = -1, Angry, Laugh, Normal, Sad, Smile, Surprise };  // as KTEEmotions has them
ENUM(Mood, Same, Angry, Laugh, Normal, Sad, Smile, Surprise)

// How content says in one line what somebody looks like. What isn't given stays as it is; what is worn replaces what
// was worn in that place.
class Looks : public Component {
    COMPONENT(Looks, Component)
    Skin skin = Skin::Same;
    HairColor hairColor = HairColor::Same;
    std::string hair, head, eyes, eyebrows, nose, mouth;  // as BuilderOptions names them
    std::vector<std::string> wears;  // templates of wear/, or with their folder; babies get their size
    Mood mood = Mood::Same;

    void OnFieldsRead() override {
        auto person = Get<KTECharacterController>();
        if (!person) return LogError(Describe() + " are for people");
        auto& options = *BuilderOptions::Instance();
        Makeover makeover{*person};
        if (!hair.empty()) makeover.Hair(hair);
        if (!head.empty()) makeover.Head(head);
        if (!eyes.empty()) makeover.Eyes(eyes);
        if (!eyebrows.empty()) makeover.Eyebrows(eyebrows);
        if (!nose.empty()) makeover.Nose(nose);
        if (!mouth.empty()) makeover.Mouth(mouth);
        if (skin != Skin::Same) makeover.SkinColor(options.skinColors.at(size_t(skin)));
        if (hairColor != HairColor::Same) makeover.HairColor(options.hairColors.at(size_t(hairColor)));
        for (auto& name : wears)
            if (auto* thing = Find(name, person->bodyType == CharacterBodyType::Baby)) makeover.Wear(thing);
        if (mood != Mood::Same) person->Face(Inactive::Include)->UpdateFace(int(mood));
        DestroyNow(this);  // nobody changes back when rooms are restored
    }

  private:
    static const GameObject* Find(const std::string& name, bool forBaby) {
        auto path = name.find('/') == name.npos ? "wear/" + name : name;
        if (forBaby && !Content::Find("templates/" + path + "Baby.json").empty()) path += "Baby";
        auto* thing = Content::Template(path);
        if (!thing)
            LogError("There is nothing to wear called " + path + DidYouMean(path, Content::List("templates", ".json")));
        return thing;
    }
};
DESCRIBE(Looks, skin, hairColor, hair, head, eyes, eyebrows, nose, mouth, wears, mood)
.NotSaved();

}  // namespace
