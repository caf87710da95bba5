#pragma once
#include "engine/ui/image.h"
#include "engine/ui/selectable.h"
#include "engine/ui/text.h"

// An option of a dropdown. In content the options are a list of texts, or of {"text": …, "image": …}.
struct OptionData {
    RECORD(OptionData)
    std::string text;
    Ref<Sprite> image;
};
struct OptionDataList {
    RECORD(OptionDataList)
    List<OptionData> options;
};

// A choice from a list that opens on a tap and closes when something is chosen, or when a finger goes down beside it.
// The list is a copy of the template, which is inactive and holds one toggle. This toggle is copied for every option,
// and the layout group around it arranges the copies.
class Dropdown : public Selectable {
    COMPONENT(Dropdown, Selectable)
    DropdownEvent onValueChanged;

    int Value() const { return value; }
    void SetValue(int value);  // raises no event
    const List<OptionData>& Options() const { return options.options; }
    void SetOptions(List<OptionData> options);
    bool IsOpen() const { return list; }
    void Show();
    void Hide();

    void OnEnable() override;
    void OnDisable() override;
    void OnFieldsRead() override;
    void OnPointerClick(const Pointer& pointer) override;

  private:
    void ShowCaption();
    void Choose(int option);
    Routine WatchFingers();

    Ref<RectTransform> template_;
    Ref<Text> captionText, itemText;
    Ref<Image> captionImage, itemImage;
    int value = 0;
    OptionDataList options;
    Ref<GameObject> list;  // null while it is closed
};
