#include "engine/ui/input_field.h"

#include "engine/device/touch.h"
#include "engine/scene/frame.h"
#include "engine/ui/image.h"

DESCRIBE(InputField, textComponent, placeholder, contentType, inputType, asteriskChar, keyboardType, lineType,
         hideMobileInput, characterValidation, characterLimit, onEndEdit, onValueChanged, caretColor, customCaretColor,
         selectionColor, text, caretBlinkRate, caretWidth, readOnly)
    .SavedPrefix("m_");

namespace {

bool StartsLetter(char byte) { return (uint8_t(byte) & 0xc0) != 0x80; }

// Where the letter with this index begins; the text's end when it has fewer letters.
size_t ByteOf(std::string_view utf8, int letter) {
    for (size_t i = 0; i < utf8.size(); ++i)
        if (StartsLetter(utf8[i]) && letter-- == 0) return i;
    return utf8.size();
}

}  // namespace

int InputField::Length() const { return int(std::ranges::count_if(text, StartsLetter)); }

// ---- begin and end

void InputField::OnEnable() {
    Super::OnEnable();
    ShowText();
}

void InputField::OnDisable() {
    Super::OnDisable();
    EndEdit();
}

void InputField::OnFieldsRead() {
    Super::OnFieldsRead();
    if (ActiveAndEnabled()) ShowText();
}

void InputField::SetText(std::string to) {
    text = std::move(to);
    caret = std::min(caret, Length());
    allSelected = false;
    ShowText();
}

void InputField::OnPointerClick(const Pointer& pointer) {
    if (!IsInteractable()) return;
    if (!focused) {
        Focus();
        return;
    }
    if (!textComponent) return;
    allSelected = false;
    Vector2 place = pointer.PositionIn(*textComponent->transform) - textComponent->UpperLeftCorner();
    caret = firstShown + textComponent->Layout().NearestGap(place);
    ShowText();
}

void InputField::Focus() {
    if (focused || readOnly || !IsInteractable() || !ActiveAndEnabled()) return;
    focused = true;
    caret = Length();
    allSelected = caret > 0;
    Input::ShowKeyboard(true);
    ShowText();
    StopAllRoutines();  // a handler of onEndEdit may call this
    StartRoutine(YWrite());
}

void InputField::EndEdit() {
    if (!focused) return;
    focused = false;
    Input::ShowKeyboard(false);
    caret = firstShown = 0;
    allSelected = false;
    ShowText();
    onEndEdit(text);
}

Routine InputField::YWrite() {
    for (co_await NextFrame(); focused; co_await NextFrame()) {
        ReadKeys();
        for (auto& touch : Input::Touches()) {
            auto* widget = Pointers::WidgetUnder(touch.fingerId);
            bool isInside = widget && widget->transform->IsWithin(transform);
            if (touch.phase == TouchPhase::Began && !isInside) EndEdit();
        }
        ShowCaret();
    }
}

// ---- writing

void InputField::ReadKeys() {
    std::string before = text;
    int caretBefore = caret;
    if (!Input::TypedText().empty()) Insert(Input::TypedText());
    bool hasReturn = Input::KeyPressed("Return");
    bool takesNewlines = lineType == LineType::MultiLineNewline;
    if (hasReturn && takesNewlines) Insert("\n");
    if (Input::KeyPressed("Backspace")) EraseSelectedOr(caret - 1);
    if (Input::KeyPressed("Delete")) EraseSelectedOr(caret);
    int newCaret = caret;
    if (Input::KeyPressed("Left")) newCaret = allSelected ? 0 : caret - 1;
    if (Input::KeyPressed("Right")) newCaret = allSelected ? Length() : caret + 1;
    if (Input::KeyPressed("Home")) newCaret = 0;
    if (Input::KeyPressed("End")) newCaret = Length();
    if (newCaret != caret) {
        caret = Clamp(newCaret, 0, Length());
        allSelected = false;
    }
    if (text != before || caret != caretBefore) ShowText();
    if (text != before) onValueChanged(text);
    if ((hasReturn && !takesNewlines) || Input::BackPressed()) EndEdit();
}

void InputField::Insert(std::string_view typed) {
    if (allSelected) Erase(0, Length());
    while (!typed.empty()) {
        auto letter = typed.substr(0, ByteOf(typed, 1));
        typed.remove_prefix(letter.size());
        if ((characterLimit > 0 && Length() >= characterLimit) || !AcceptsLetter(letter)) continue;
        text.insert(ByteOf(text, caret++), letter);
    }
}

void InputField::EraseSelectedOr(int letter) {
    if (allSelected)
        Erase(0, Length());
    else
        Erase(letter, letter + 1);
}

void InputField::Erase(int from, int to) {
    from = std::max(from, 0);
    size_t begin = ByteOf(text, from);
    size_t end = ByteOf(text, to);
    text.erase(begin, end - begin);
    caret = from;
    allSelected = false;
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
        default: return Validation::None;
    }
}

bool InputField::AcceptsLetter(std::string_view letter) const {
    char c = letter[0];
    bool digit = c >= '0' && c <= '9';
    bool latin = std::isalpha(uint8_t(c));
    bool foreign = letter.size() > 1;
    auto once = [&](char wanted) { return c == wanted && text.find(wanted) == text.npos; };
    switch (CurrentValidation()) {
        case Validation::None: return uint8_t(c) >= ' ' || c == '\n';
        case Validation::Integer: return digit || (caret == 0 && once('-'));
        case Validation::Decimal: return digit || (caret == 0 && once('-')) || once('.');
        case Validation::Alphanumeric: return digit || latin;
        case Validation::Name: {
            char before = caret ? text[ByteOf(text, caret) - 1] : ' ';
            return latin || foreign || ((c == ' ' || c == '\'' || c == '-') && before != ' ' && before != c);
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
        data.richText = false;
        data.horizontalOverflow = isOneLine ? FontData::HorizontalWrap::Overflow : FontData::HorizontalWrap::Wrap;
        textComponent->SetFontData(data);
    }
    textComponent->GetRectTransform().clips = isOneLine;
    std::string shown = HidesText() ? std::string(Length(), char(asteriskChar)) : text;
    auto isCaretVisible = [&] {
        float room = textComponent->GetRectTransform().Size().x - caretWidth;
        return textComponent->Layout().GapAt(caret - firstShown).x <= room;
    };
    // Leaves out letters at the beginning until the caret is visible.
    firstShown = std::min(firstShown, caret);
    textComponent->SetText(shown.substr(ByteOf(shown, firstShown)));
    while (isOneLine && focused && firstShown < caret && !isCaretVisible()) {
        ++firstShown;
        textComponent->SetText(shown.substr(ByteOf(shown, firstShown)));
    }
    shownSince = Time::Now();
    ShowCaret();
}

void InputField::ShowCaret() {
    if (!focused || !textComponent) {
        if (mark) Destroy(mark->gameObject);
        mark = nullptr;
        return;
    }
    if (!mark) {
        mark = GameObject::Create("Caret", textComponent->transform)->Add<Image>();
        mark->raycastTarget = false;
    }
    auto& layout = textComponent->Layout();
    auto& area = mark->GetRectTransform();
    float high = float(textComponent->GetFontData().fontSize);
    Vector2 from = textComponent->UpperLeftCorner() + layout.GapAt(allSelected ? 0 : caret - firstShown);
    float wide = allSelected ? layout.GapAt(Length() - firstShown).x - layout.GapAt(0).x : float(caretWidth);
    area.SetPivot({0, 0.2f});
    area.SetSizeDelta({wide, high * 1.1f});
    area.SetLocalPosition(from);
    if (allSelected) {
        mark->SetColor(selectionColor);
        return;
    }
    bool isOn = caretBlinkRate <= 0 || Repeat((Time::Now() - shownSince) * caretBlinkRate, 1) < 0.5f;
    Color color = customCaretColor ? caretColor : textComponent->GetColor();
    mark->SetColor(isOn ? color : color.WithAlpha(0));
}
