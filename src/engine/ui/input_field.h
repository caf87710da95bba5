#pragma once
#include "engine/ui/selectable.h"
#include "engine/ui/text.h"

// A field to write text into. A tap begins the writing and selects all text. Return, or a tap beside it, ends it.
class InputField : public Selectable {
    COMPONENT(InputField, Selectable)
    enum class ContentType {
        Standard,
        Autocorrected,
        IntegerNumber,
        DecimalNumber,
        Alphanumeric,
        Name,
        EmailAddress,
        Password,
        Pin,
        Custom  // uses inputType and characterValidation; the other types imply these
    };
    enum class InputType { Standard, AutoCorrect, Password };
    enum class LineType { SingleLine, MultiLineSubmit, MultiLineNewline };
    enum class Validation { None, Integer, Decimal, Alphanumeric, Name, EmailAddress };

    OnChangeEvent onValueChanged;
    SubmitEvent onEndEdit;

    const std::string& GetText() const { return text; }
    void SetText(std::string text);  // raises no event
    bool IsFocused() const { return isFocused; }
    void Focus();
    void EndEdit();

    void OnEnable() override;
    void OnDisable() override;
    void OnFieldsRead() override;
    void OnPointerClick(const Pointer& pointer) override;

  private:
    Routine YWrite();
    void ReadKeys();
    void Insert(std::string_view typed);
    void EraseSelectedOr(int letter);  // all that is selected, or this letter
    void Erase(int from, int to);
    bool AcceptsLetter(std::string_view letter) const;
    Validation CurrentValidation() const;
    bool HidesText() const;
    int Length() const;
    void ShowText();
    void ShowCaret();

    Ref<Text> textComponent;
    Ref<Graphic> placeholder;  // seen while nothing is written
    ContentType contentType = ContentType::Standard;
    InputType inputType = InputType::Standard;
    char16_t asteriskChar = u'*';
    int keyboardType = 0;  // of a device's own keyboard; only kept for saved rooms
    LineType lineType = LineType::SingleLine;
    bool hideMobileInput = false;  // only kept, too
    Validation characterValidation = Validation::None;
    int characterLimit = 0;  // 0: none
    Color caretColor{0.2f, 0.2f, 0.2f, 1};
    bool customCaretColor = false;  // false: the caret has the text's colour
    Color selectionColor{0.66f, 0.81f, 1, 0.75f};
    std::string text;
    float caretBlinkRate = 0.85f;  // times a second
    int caretWidth = 2;
    bool readOnly = false;

    bool isFocused = false, isAllSelected = false;
    int caret = 0;             // how many letters stand before it
    int firstShownLetter = 0;  // the letters before it are left out, so that the caret is visible
    double blinkStart = 0;
    Ref<Graphic> caretMark;  // shows the caret, or the selection
};
