/*
 * Loads the tables of texts, chooses the one for the player's language, and lets components show
 * its entries. The tables are read at the first lookup and kept until a reset, so a change of the
 * stored language has no effect before then. A key that the chosen table lacks is looked up in the
 * English one. Some components also change size, font or place for languages whose texts need it.
 */
#include "shell/translation.h"

#include <cmath>

#include "engine/device/device.h"
#include "engine/draw/text_mesh.h"
#include "engine/files/files.h"
#include "engine/machine/state_machine.h"
#include "engine/scene/content.h"
#include "engine/scene/frame.h"
#include "engine/scene/record_json.h"
#include "engine/ui/text.h"

DESCRIBE(LanguageObject::TranslationEntry, key, data);
DESCRIBE(LanguageObject, languageName, entrys);
DESCRIBE(UserInterfaceTranslator, key).NotSaved();
METHODS(UserInterfaceTranslator, SetKey, Translate);

// ---- the tables

namespace {

// The name must match exactly, including capitals; anything else, such as an empty preference,
// gives Unknown.
SystemLanguage LanguageNamed(std::string_view name) {
    for (auto& [language, number] : EnumNames<SystemLanguage>::All())
        if (language == name) return SystemLanguage(number);
    return SystemLanguage::Unknown;
}

struct Languages {
    LanguageObject current, fallback;
    bool hasTable = true;

    Languages() {
        auto language = LanguageNamed(Preferences::GetString("language"));
        // The player's stored choice comes first, and the device's language counts only without a
        // valid one.
        if (language == SystemLanguage::Unknown) language = LanguageOf(Device::Language());
        for (auto& name : Content::NamesIn("languages", ".json")) {
            LanguageObject table;
            if (!FromJson(ReadFile(Content::Find("languages/" + name + ".json")), table)) {
                LogError("languages/" + name + ".json is no table of texts");
                // One broken file costs only its own language; the others still load.
                continue;
            }
            // This must copy, and must come before the next line: when the game runs in English,
            // that line moves the same table away.
            if (table.GetLanguage() == SystemLanguage::English) fallback = table;
            if (table.GetLanguage() == language) current = std::move(table);
        }
        // Must be decided before the fallback is copied, or a language without a table would seem
        // to have one. Afterwards CurrentLanguage gives the name of the English table.
        hasTable = !current.entrys.empty();
        if (!hasTable) current = fallback;
    }
};

Languages& Tables() {
    static std::unique_ptr<Languages> tables;
    static const AtReset forget([] { tables = nullptr; });
    // After a reset the next call reads the files and the language again. Pointers to texts from
    // before are no longer valid then, so callers should copy a text and not keep the pointer.
    if (!tables) tables = std::make_unique<Languages>();
    return *tables;
}

}  // namespace

SystemLanguage LanguageObject::GetLanguage() const { return LanguageNamed(languageName); }

const std::string* LanguageObject::GetData(std::string_view key) const {
    // When a key stands twice in a table, the first entry wins.
    for (auto& entry : entrys)
        if (entry.key == key) return &entry.data;
    return nullptr;
}

// Null when neither table knows the key; callers must check for it.
const std::string* TranslationManager::GetDataFromKey(std::string_view key) {
    auto* text = Tables().current.GetData(key);
    return text ? text : Tables().fallback.GetData(key);
}

std::string TranslationManager::CurrentLanguage() { return Tables().current.languageName; }
bool TranslationManager::HasTable() { return Tables().hasTable; }

// ---- components that show translations

void UserInterfaceTranslator::SetKey(std::string to) {
    key = std::move(to);
    Translate();
}

void UserInterfaceTranslator::Translate() {
    auto text = Get<IText>();
    auto* data = TranslationManager::GetDataFromKey(key);
    // An unknown key leaves the text as it was, so it doesn't turn empty.
    if (data && text) text->SetText(*data);
}

namespace {

// The name by which texts in the world have it.
class UserInterfaceTranslatorTextMesh : public UserInterfaceTranslator {
    COMPONENT(UserInterfaceTranslatorTextMesh, UserInterfaceTranslator)
};
DESCRIBE(UserInterfaceTranslatorTextMesh).NotSaved();

// Writes the translation into a variable of the state machine on the same object.
class UserInterfaceTranslatorStateMachine : public KTBehaviour {
    COMPONENT(UserInterfaceTranslatorStateMachine, KTBehaviour)
    std::string key, variableName;

    void Start() override {
        auto* data = TranslationManager::GetDataFromKey(key);
        // Without a translation the variable keeps its value.
        if (!data) return;
        Get<StateMachineFSM>()->Set<FsmString>(variableName, *data);
    }
};
DESCRIBE(UserInterfaceTranslatorStateMachine, key, variableName).NotSaved();

// Gives a text with signs in it, such as <b> and <color=#c03030>, another size or font in some languages. The first
// entry also serves languages that have no table of texts.
class TranslationExceptionRichText : public KTBehaviour {
    COMPONENT(TranslationExceptionRichText, KTBehaviour)
    struct LanguageObject {
        // Inside this class the name hides the LanguageObject of the tables; this one holds a look
        // and no texts.
        RECORD(LanguageObject)
        SystemLanguage language{};
        float fontSize = 1;
        Ref<Font> fontAsset;  // null: the usual font
    };
    List<LanguageObject> list;  // of the languages that need another size or font

    void Format() {
        // Needs its own case: CurrentLanguage is now that of the fallback, so the loop below would
        // look for an English entry and not take the first.
        if (!TranslationManager::HasTable()) {
            LogInfo("Unsupported language. Using default one (English)");
            if (!list.empty()) Apply(list.front());
            return;
        }
        for (auto& exception : list)
            if (NameOf(exception.language) == TranslationManager::CurrentLanguage()) Apply(exception);
    }

    void Apply(const LanguageObject& exception) {
        // The size is a fraction in the content but is set as a whole number: 36.4 becomes 36, and
        // 36.5 becomes 37.
        int size = int(std::lround(exception.fontSize));
        if (auto mesh = Get<TextMesh>()) {
            mesh->SetFontSize(size);
            if (exception.fontAsset) mesh->SetFont(exception.fontAsset);
        }
        auto text = Get<Text>();
        if (!text) return;
        auto data = text->GetFontData();
        if (exception.fontAsset) data.font = exception.fontAsset;
        // The upper limit moves along, so it doesn't stay at the value for the old size.
        data.fontSize = data.maxSize = size;
        text->SetFontData(data);
    }
};
DESCRIBE(TranslationExceptionRichText::LanguageObject, language, fontSize, fontAsset);
DESCRIBE(TranslationExceptionRichText, list).NotSaved();

class UserInterfaceTranslatorRichText : public UserInterfaceTranslator {
    COMPONENT(UserInterfaceTranslatorRichText, UserInterfaceTranslator)
    void Start() override {
        Translate();
        auto exception = Get<TranslationExceptionRichText>();
        // The other component does nothing by itself; Format runs from here. Without a translation
        // the text keeps its old words, and so its old look too.
        if (exception && TranslationManager::GetDataFromKey(Key())) exception->Format();
    }
};
DESCRIBE(UserInterfaceTranslatorRichText).NotSaved();

// Gives the text on the same object another size or place in languages whose translation doesn't fit.
class TranslationException : public KTBehaviour {
    COMPONENT(TranslationException, KTBehaviour)
    struct LanguageObject {
        RECORD(LanguageObject)
        SystemLanguage language{};
        int fontSize = 0;
        float fontLineSpacing = 1;
        Vector2 position;
    };
    List<LanguageObject> list;

    void Start() override {
        // No special case for languages without a table: they count as the fallback's language, so
        // an English entry applies to them.
        for (auto& exception : list)
            if (NameOf(exception.language) == TranslationManager::CurrentLanguage()) Apply(exception);
    }

    // Sets all values of the entry, even those left at their defaults. An entry that is only meant
    // to change the size must therefore also repeat the line spacing and the usual position, or
    // the text moves to 0, 0.
    void Apply(const LanguageObject& exception) {
        if (auto text = Get<Text>()) {
            auto data = text->GetFontData();
            data.fontSize = exception.fontSize;
            data.lineSpacing = exception.fontLineSpacing;
            text->SetFontData(data);
            // A text in a rectangle is placed relative to its anchors, while the mesh below uses
            // its local position, so the numbers of one kind don't fit the other.
            if (auto* rectangle = As<RectTransform>(transform)) rectangle->SetAnchoredPosition(exception.position);
        } else if (auto mesh = Get<TextMesh>()) {
            mesh->SetFontSize(exception.fontSize);
            mesh->SetLineSpacing(exception.fontLineSpacing);
            SetLocalPosition(exception.position);
        }
    }
};
DESCRIBE(TranslationException::LanguageObject, language, fontSize, fontLineSpacing, position);
DESCRIBE(TranslationException, list).NotSaved();

}  // namespace
