#pragma once
#include <string>

#include "core/objects/behaviour.h"
#include "engine/device/language.h"

// One language's texts: content/languages/NAME.json.
struct LanguageObject {
    RECORD(LanguageObject)
    struct TranslationEntry {
        RECORD(TranslationEntry)
        std::string key, data;
    };
    std::string languageName = "English";  // as SystemLanguage names it
    std::vector<TranslationEntry> entrys;

    SystemLanguage GetLanguage() const;
    const std::string* GetData(std::string_view key) const;  // null when it has no such text
};

// The texts of the language that the player chose (the preference "language"), or else that of the device. What isn't
// translated is English.
struct TranslationManager {
    static const std::string* GetDataFromKey(std::string_view key);  // null when no language has it
    static std::string CurrentLanguage();                            // "English" when there is no table of another
};

// Fills the text beside it.
class UserInterfaceTranslator : public KTBehaviour {
    COMPONENT(UserInterfaceTranslator, KTBehaviour)

    const std::string& Key() const { return key; }
    void SetKey(std::string key);
    void Translate();

    void Start() override { Translate(); }

  private:
    std::string key;
};
