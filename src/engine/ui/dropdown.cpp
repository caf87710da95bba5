/*
 * Keeps the chosen index and its caption in step, and builds the open list from copies of the
 * template. A click leads to Show, which ties each toggle to Choose and starts WatchFingers;
 * Choose, a touch elsewhere, new options or disabling lead to Hide. The reference to the list is
 * the whole open state: clearing it also ends the watching routine.
 */
#include "engine/ui/dropdown.h"

#include <nlohmann/json.hpp>

#include "engine/device/touch.h"
#include "engine/scene/content.h"
#include "engine/ui/canvas.h"

DESCRIBE(OptionData, text, image).SavedPrefix("m_");
DESCRIBE(OptionDataList, options).SavedPrefix("m_");
DESCRIBE(Dropdown, template_, captionText, captionImage, itemText, itemImage, value, options, onValueChanged)
    .SavedPrefix("m_");

static bool ReadOption(OptionData& option, const nlohmann::ordered_json& json) {
    return Content::Read(option.text, json);
}
static bool ReadOptions(OptionDataList& list, const nlohmann::ordered_json& json) {
    return Content::Read(list.options, json);
}
static const Content::ShortForm optionForm(ReadOption);
static const Content::ShortForm optionsForm(ReadOptions);

void Dropdown::SetValue(int to) {
    // With three options, 7 becomes 2. Without options the inner max turns -1 into 0, so the range
    // stays valid.
    value = Clamp(to, 0, std::max(int(Options().size()) - 1, 0));
    ShowCaption();
}

void Dropdown::SetOptions(List<OptionData> to) {
    options.options = std::move(to);
    // The toggles of an open list carry indices of the old options, so it must close. SetValue
    // then brings the index into the new range.
    Hide();
    SetValue(value);
}

void Dropdown::OnEnable() {
    Super::OnEnable();
    ShowCaption();
}

void Dropdown::OnDisable() {
    Super::OnDisable();
    Hide();
}

void Dropdown::OnFieldsRead() {
    Super::OnFieldsRead();
    if (ActiveAndEnabled()) ShowCaption();
}

void Dropdown::ShowCaption() {
    // The index may come unclamped from content. One out of range shows an empty caption and no
    // image.
    auto chosen = value >= 0 && value < int(Options().size()) ? Options()[value] : OptionData();
    if (captionText) captionText->SetText(chosen.text);
    if (!captionImage) return;
    captionImage->SetSprite(chosen.image);
    captionImage->SetEnabled(chosen.image);
}

void Dropdown::OnPointerClick(const Pointer&) {
    if (!IsInteractable()) return;
    if (IsOpen())
        Hide();
    else
        Show();
}

// Makes an option no wider than the list, so that all of it is visible.
static void FitWidth(const Toggle& option) {
    auto* place = As<RectTransform>(option.transform);
    auto* list = As<RectTransform>(option.transform->Parent().get());
    if (place && list) place->SetSize({std::min(place->Size().x, list->Size().x), place->Size().y});
}

void Dropdown::Show() {
    constexpr int kOverEverything = 30000;  // then no scroll view cuts off the list, either
    auto item = template_ ? template_->gameObject->Within<Toggle>(Inactive::Include) : nullptr;
    if (IsOpen() || !item) return;
    auto opened = Instantiate(template_->gameObject, template_->Parent());
    auto* copy = opened->Within<Toggle>(Inactive::Include)->gameObject;
    auto parent = copy->transform->Parent().get();
    // The copied toggle served to find the parent for the options; left there, it would be an
    // extra row.
    DestroyNow(copy);
    for (int i = 0; i < int(Options().size()); ++i) {
        if (itemText) itemText->SetText(Options()[i].text);
        if (itemImage) itemImage->SetSprite(Options()[i].image);
        auto* toggle = Instantiate(item.get(), parent);
        FitWidth(*toggle);
        // Marked before the listener is added, so that marking the present value cannot reach
        // Choose and close the list.
        toggle->SetIsOn(i == value);
        toggle->onValueChanged.Add(this, [this, i](bool) { Choose(i); });
    }
    opened->Add<Canvas>()->SetSortingOrder(kOverEverything);
    opened->SetActive(true);
    // Must be set before the routine starts, because WatchFingers ends when it finds no list.
    list = opened;
    StartRoutine(WatchFingers());
}

void Dropdown::Hide() {
    if (list) Destroy(list);
    list = nullptr;
}

void Dropdown::Choose(int option) {
    Hide();
    if (option == value) return;
    // The value changes before the event, so listeners that read Value get the new one.
    SetValue(option);
    onValueChanged(value);
}

Routine Dropdown::WatchFingers() {
    for (; list; co_await NextFrame()) {
        for (auto& touch : Input::Touches()) {
            if (touch.phase != TouchPhase::Began) continue;
            auto* widget = Pointers::WidgetUnder(touch.fingerId);
            auto* node = widget ? widget->transform : nullptr;
            // A touch on the dropdown itself is left to OnPointerClick. If it closed the list
            // here, the click that follows would open it again.
            if (node && (node->IsWithin(transform) || node->IsWithin(list->transform))) continue;
            Hide();
            // Hide has cleared the list, which the check of a further touch would use.
            break;
        }
    }
}
