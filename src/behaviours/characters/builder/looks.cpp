#include "behaviours/characters/builder/builder_options.h"
#include "behaviours/characters/builder/makeover.h"
#include "behaviours/characters/emotions.h"
#include "engine/scene/content.h"

namespace {

// Names for the colours in BuilderOptions, in the same order.
enum class Skin : int32_t { Same = -1, Pale, Fair, Tan, Olive, Brown, Dark };
ENUM(Skin, Same, Pale, Fair, Tan, Olive, Brown, Dark)
enum class HairColor : int32_t { Same = -1, Black, Dark, Brown, Fair, Ginger, Blond, Grey, Blue, Pink, Green };
ENUM(HairColor, Same, Black, Dark, Brown, Fair, Ginger, Blond, Grey, Blue, Pink, Green)
enum class Mood : int32_t { Same = -1, Angry, Laugh, Normal, Sad, Smile, Surprise };  // ordered as KTEEmotions::Mood
ENUM(Mood, Same, Angry, Laugh, Normal, Sad, Smile, Surprise)

// Lets content decide in one line what a person looks like, and which clothes the person wears in a new town. Fields
// that aren't given change nothing. New clothes replace the old ones in the same socket.
class Looks : public Component {
    COMPONENT(Looks, Component)
    Skin skin = Skin::Same;
    HairColor hairColor = HairColor::Same;
    std::string hair, head, eyes, eyebrows, nose, mouth;  // names from BuilderOptions
    List<std::string> wears;  // names in templates/wear/, or paths; babies get the baby size
    Mood mood = Mood::Same;

    void OnFieldsRead() override {
        auto person = Get<KTECharacterController>();
        if (!person) {
            LogError(Describe() + " are for people");
            return;
        }
        auto& options = *BuilderOptions::Instance();
        Makeover makeover{*person};
        if (!hair.empty()) makeover.SetHair(hair);
        if (!head.empty()) makeover.SetHead(head);
        if (!eyes.empty()) makeover.SetEyes(eyes);
        if (!eyebrows.empty()) makeover.SetEyebrows(eyebrows);
        if (!nose.empty()) makeover.SetNose(nose);
        if (!mouth.empty()) makeover.SetMouth(mouth);
        if (skin != Skin::Same) makeover.SetSkinColor(options.skinColors.at(size_t(skin)));
        if (hairColor != HairColor::Same) makeover.SetHairColor(options.hairColors.at(size_t(hairColor)));
        for (auto& name : wears)
            if (auto* thing = FindClothes(name, person->bodyType == CharacterBodyType::Baby)) makeover.PutOn(thing);
        if (mood != Mood::Same) person->Face(Inactive::Include)->UpdateFace(int(mood));
        DestroyNow(this);  // or else people would get this look again whenever a room is restored
    }

  private:
    const GameObject* FindClothes(const std::string& name, bool forBaby) const {
        auto path = name.find('/') == name.npos ? "wear/" + name : name;
        if (forBaby && !Content::Find("templates/" + path + "Baby.json").empty()) path += "Baby";
        auto* thing = Content::Template(path);
        if (!thing)
            LogError(
                "There is nothing to wear called " + path + DidYouMean(path, Content::NamesIn("templates", ".json")),
                this);
        return thing;
    }
};
DESCRIBE(Looks, skin, hairColor, hair, head, eyes, eyebrows, nose, mouth, wears, mood).NotSaved();

}  // namespace
