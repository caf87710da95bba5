/*
 * Edits UTF-8 text with keys and touches. Focus starts the routine YWrite, which takes the keys
 * through ReadKeys in each frame, ends the writing at a touch outside and redraws the caret, until
 * EndEdit clears isFocused. caret and firstShownLetter count letters, not bytes, so ByteOf has to
 * translate them before the text is cut or extended. A change of the text or the caret is followed
 * by ShowText, which picks the part to show and then lets ShowCaret place its mark by the layout
 * of that part.
 */
#include "engine/ui/input_field.h"

#include "engine/device/touch.h"
#include "engine/scene/frame.h"
#include "engine/ui/image.h"

DESCRIBE(InputField, textComponent, placeholder, contentType, inputType, asteriskChar, keyboardType, lineType,
         hideMobileInput, characterValidation, characterLimit, onEndEdit, onValueChanged, caretColor, customCaretColor,
         selectionColor, text, caretBlinkRate, caretWidth, readOnly)
    .SavedPrefix("m_");

namespace {

// In UTF-8, the second and later bytes of a letter have the form 10xxxxxx. "é" is c3 a9, and only
// c3 counts.
bool StartsLetter(char byte) { return (uint8_t(byte) & 0xc0) != 0x80; }

// Where the letter with this index begins; the text's end when it has fewer letters.
size_t ByteOf(std::string_view utf8, int letter) {
    // letter counts down at each beginning. In "aéb", index 2 gives byte 3, because "é" takes two
    // bytes.
    for (size_t i = 0; i < utf8.size(); ++i)
        if (StartsLetter(utf8[i]) && letter-- == 0) return i;
    return utf8.size();
}

}  // namespace

int InputField::Length() const { return int(std::ranges::count_if(text, StartsLetter)); }

// ---- begin and end

void InputField::OnEnable() {
    Super::OnEnable();
    // Reading the fields of a disabled widget shows nothing yet, so it is made up for here.
    ShowText();
}

void InputField::OnDisable() {
    Super::OnDisable();
    // A field that is disabled during the writing still raises onEndEdit; otherwise this does
    // nothing.
    EndEdit();
}

void InputField::OnFieldsRead() {
    Super::OnFieldsRead();
    if (ActiveAndEnabled()) ShowText();
}

void InputField::SetText(std::string to) {
    text = std::move(to);
    // The new text may be shorter, and the caret must not stand behind its end.
    caret = std::min(caret, Length());
    isAllSelected = false;
    ShowText();
}

void InputField::OnPointerClick(const Pointer& pointer) {
    if (!IsInteractable()) return;
    // The first tap only focuses, which selects everything. A later one places the caret.
    if (!isFocused) {
        Focus();
        return;
    }
    if (!textComponent) return;
    isAllSelected = false;
    Vector2 place = pointer.PositionIn(*textComponent->transform) - textComponent->UpperLeftCorner();
    // The layout knows only the shown letters. With 3 left out at the beginning, a tap at gap 2
    // puts the caret at 5.
    caret = firstShownLetter + textComponent->Layout().NearestGap(place);
    ShowText();
}

void InputField::Focus() {
    if (isFocused || readOnly || !IsInteractable() || !ActiveAndEnabled()) return;
    isFocused = true;
    caret = Length();
    // An empty text has nothing to select, so it gets the blinking caret.
    isAllSelected = caret > 0;
    Input::ShowKeyboard(true);
    ShowText();
    StopAllRoutines();  // a handler of onEndEdit may call this
    // Starts only after the old routines are stopped. An old YWrite would find isFocused true
    // again and go on, and two of them would read each key twice.
    StartRoutine(YWrite());
}

void InputField::EndEdit() {
    if (!isFocused) return;
    isFocused = false;
    Input::ShowKeyboard(false);
    // An unfocused field shows its text from the beginning again.
    caret = firstShownLetter = 0;
    isAllSelected = false;
    ShowText();
    // Comes last, when the field is already unfocused, so that a handler can call Focus again.
    onEndEdit(text);
}

Routine InputField::YWrite() {
    // Waits a frame before the first reading, so keys from the frame of the Focus call aren't
    // taken as writing.
    for (co_await NextFrame(); isFocused; co_await NextFrame()) {
        ReadKeys();
        for (auto& touch : Input::Touches()) {
            auto* widget = Pointers::WidgetUnder(touch.fingerId);
            bool isInside = widget && widget->transform->IsWithin(transform);
            if (touch.phase == TouchPhase::Began && !isInside) EndEdit();
        }
        // The blinking depends on the time, so the mark needs a new colour even when no key was
        // pressed.
        ShowCaret();
    }
}

// ---- writing

void InputField::ReadKeys() {
    // Several keys may act in one frame, but onValueChanged comes once at most, and only if the
    // result differs. An "a" that is typed and erased at once raises nothing.
    std::string oldText = text;
    int caretBefore = caret;
    if (!Input::TypedText().empty()) Insert(Input::TypedText());
    bool hasReturn = Input::KeyPressed("Return");
    bool takesNewlines = lineType == LineType::MultiLineNewline;
    if (hasReturn && takesNewlines) Insert("\n");
    if (Input::KeyPressed("Backspace")) EraseSelectedOr(caret - 1);
    if (Input::KeyPressed("Delete")) EraseSelectedOr(caret);
    int newCaret = caret;
    if (Input::KeyPressed("Left")) newCaret = isAllSelected ? 0 : caret - 1;
    if (Input::KeyPressed("Right")) newCaret = isAllSelected ? Length() : caret + 1;
    if (Input::KeyPressed("Home")) newCaret = 0;
    if (Input::KeyPressed("End")) newCaret = Length();
    if (newCaret != caret) {
        // Left at the beginning gives -1, which becomes 0 here.
        caret = Clamp(newCaret, 0, Length());
        isAllSelected = false;
    }
    if (text != oldText || caret != caretBefore) ShowText();
    if (text != oldText) onValueChanged(text);
    // Ends only after onValueChanged, so that listeners hear of the last change before onEndEdit.
    if ((hasReturn && !takesNewlines) || Input::BackPressed()) EndEdit();
}

void InputField::Insert(std::string_view typed) {
    // The selection goes first, so that its letters count neither for the limit nor for the checks
    // below.
    if (isAllSelected) Erase(0, Length());
    while (!typed.empty()) {
        // Takes a letter with all its bytes, so that none is ever split. A refused letter is
        // skipped, and the following ones still get their turn.
        auto letter = typed.substr(0, ByteOf(typed, 1));
        typed.remove_prefix(letter.size());
        if ((characterLimit > 0 && Length() >= characterLimit) || !AcceptsLetter(letter)) continue;
        text.insert(ByteOf(text, caret++), letter);
    }
}

void InputField::EraseSelectedOr(int letter) {
    if (isAllSelected)
        Erase(0, Length());
    else
        Erase(letter, letter + 1);
}

void InputField::Erase(int from, int to) {
    // Backspace at the beginning asks for letter -1. ByteOf would take that for the text's end;
    // with 0, begin and end are equal and nothing is erased. Delete at the end is harmless in the
    // same way.
    from = std::max(from, 0);
    size_t begin = ByteOf(text, from);
    size_t end = ByteOf(text, to);
    text.erase(begin, end - begin);
    caret = from;
    isAllSelected = false;
}

InputField::Validation InputField::CurrentValidation() const {
    switch (contentType) {
        case ContentType::IntegerNumber:
        case ContentType::Pin: return Validation::Integer;
        case ContentType::DecimalNumber: return Validation::Decimal;
        case ContentType::Alphanumeric: return Validation::Alphanumeric;
        case ContentType::Name: return Validation::Name;
        case ContentType::EmailAddress: return Validation::EmailAddress;
        case ContentType::Custom: return characterValidation;
        // Passwords, too, may hold all but control characters.
        default: return Validation::None;
    }
}

// Judges a letter before it is inserted, by the present text and caret. The letter must have at
// least one byte.
bool InputField::AcceptsLetter(std::string_view letter) const {
    char c = letter[0];
    bool digit = c >= '0' && c <= '9';
    // isalpha is undefined for negative values, which a plain char may have.
    bool latin = std::isalpha(uint8_t(c));
    bool foreign = letter.size() > 1;
    auto once = [&](char wanted) { return c == wanted && text.find(wanted) == text.npos; };
    switch (CurrentValidation()) {
        // As an unsigned value, the first byte of a foreign letter is above the space and passes.
        // Control characters don't, apart from the newline that ReadKeys inserts.
        case Validation::None: return uint8_t(c) >= ' ' || c == '\n';
        case Validation::Integer: return digit || (caret == 0 && once('-'));
        case Validation::Decimal: return digit || (caret == 0 && once('-')) || once('.');
        case Validation::Alphanumeric: return digit || latin;
        case Validation::Name: {
            // The beginning counts as a space, so a name can't start with a space, an apostrophe
            // or a hyphen.
            char letterBefore = caret ? text[ByteOf(text, caret) - 1] : ' ';
            return latin || foreign ||
                   ((c == ' ' || c == '\'' || c == '-') && letterBefore != ' ' && letterBefore != c);
        }
        case Validation::EmailAddress:
            return digit || latin || once('@') || std::string_view(".-_+").find(c) != std::string_view::npos;
    }
    return false;
}

// ---- to see

bool InputField::HidesText() const {
    return contentType == ContentType::Password || contentType == ContentType::Pin ||
           (contentType == ContentType::Custom && inputType == InputType::Password);
}

void InputField::ShowText() {
    if (placeholder) placeholder->SetEnabled(text.empty());
    if (!textComponent) return;
    bool isOneLine = lineType == LineType::SingleLine;
    auto data = textComponent->GetFontData();
    if (data.richText || isOneLine != (data.horizontalOverflow == FontData::HorizontalWrap::Overflow)) {
        // Typed tags must appear as they are, and not work as markup.
        data.richText = false;
        data.horizontalOverflow = isOneLine ? FontData::HorizontalWrap::Overflow : FontData::HorizontalWrap::Wrap;
        textComponent->SetFontData(data);
    }
    textComponent->GetRectTransform().clips = isOneLine;
    // One mark for each letter, not for each byte, so that caret and firstShownLetter fit this
    // string as well.
    std::string shown = HidesText() ? std::string(Length(), char(asteriskChar)) : text;
    auto isCaretVisible = [&] {
        // The caret needs room for its own width: in a field 100 wide, a caret of width 2 may
        // stand at 98 at most.
        float room = textComponent->GetRectTransform().Size().x - caretWidth;
        return textComponent->Layout().GapAt(caret - firstShownLetter).x <= room;
    };
    // Leaves out letters at the beginning until the caret is visible.
    firstShownLetter = std::min(firstShownLetter, caret);
    // The text must be set before the caret is measured, because isCaretVisible asks for the
    // layout of what is shown.
    textComponent->SetText(shown.substr(ByteOf(shown, firstShownLetter)));
    while (isOneLine && isFocused && firstShownLetter < caret && !isCaretVisible()) {
        ++firstShownLetter;
        textComponent->SetText(shown.substr(ByteOf(shown, firstShownLetter)));
    }
    // Restarts the blinking, so that the caret is lit right after each change.
    blinkStart = Time::Now();
    ShowCaret();
}

void InputField::ShowCaret() {
    if (!isFocused || !textComponent) {
        if (caretMark) Destroy(caretMark->gameObject);
        caretMark = nullptr;
        return;
    }
    if (!caretMark) {
        caretMark = GameObject::Create("Caret", textComponent->transform)->Add<Image>();
        // The mark lies on the text and must not catch the touches.
        caretMark->raycastTarget = false;
    }
    auto& layout = textComponent->Layout();
    auto& area = caretMark->GetRectTransform();
    float letterHeight = float(textComponent->GetFontData().fontSize);
    // Gaps count from the first shown letter. A selection begins at gap 0, the left end of what is
    // visible.
    Vector2 from = textComponent->UpperLeftCorner() + layout.GapAt(isAllSelected ? 0 : caret - firstShownLetter);
    float markWidth =
        isAllSelected ? layout.GapAt(Length() - firstShownLetter).x - layout.GapAt(0).x : float(caretWidth);
    // With font size 20 the mark is 22 high, and this pivot puts 4.4 of it below the gap's place
    // and 17.6 above. Pivot and size come before the position, because setting them arranges the
    // mark anew.
    area.SetPivot({0, 0.2f});
    area.SetSizeDelta({markWidth, letterHeight * 1.1f});
    area.SetLocalPosition(from);
    if (isAllSelected) {
        caretMark->SetColor(selectionColor);
        return;
    }
    // At 0.85 a second, a cycle takes about 1.18 seconds, and the caret is lit in its first half.
    // A rate of 0 or less keeps it lit.
    bool isOn = caretBlinkRate <= 0 || std::fmod((Time::Now() - blinkStart) * caretBlinkRate, 1) < 0.5;
    Color color = customCaretColor ? caretColor : textComponent->GetColor();
    caretMark->SetColor(isOn ? color : color.WithAlpha(0));
}
