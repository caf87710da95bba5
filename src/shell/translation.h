#pragma once
#include <string>

#include "core/game/behaviour.h"
#include "engine/device/language.h"

// One language's texts: content/languages/NAME.json.
struct LanguageObject {
    RECORD(LanguageObject)
    struct TranslationEntry {
        RECORD(TranslationEntry)
        std::string key, data;
    };
    std::string languageName = "English";  // as SystemLanguage names it
    List<TranslationEntry> entrys;

    SystemLanguage GetLanguage() const;
    const std::string* GetData(std::string_view key) const;  // null when it has no such text
};

// The texts in the language that the player has chosen (the preference "language"), or else in the device's language.
// Texts without a translation are English.
struct TranslationManager {
    static const std::string* GetDataFromKey(std::string_view key);  // null when English has no such text, either
    static std::string CurrentLanguage();                            // "English" when the language has no table
    static bool HasTable();                                          // for the player's language
};

// Fills the Text or TextMesh on the same object with the translation of a key.
class UserInterfaceTranslator : public KTBehaviour {
    COMPONENT(UserInterfaceTranslator, KTBehaviour)

    const std::string& Key() const { return key; }
    void SetKey(std::string key);
    void Translate();

    void Awake() override { Translate(); }  // already for the first picture, if Start comes only in the next frame
    void Start() override { Translate(); }

  private:
    std::string key;
};
