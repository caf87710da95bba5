#pragma once
#include "engine/ui/selectable.h"

enum class SlideDirection { LeftToRight, RightToLeft, BottomToTop, TopToBottom };

// A control for a value. A finger slides the handle along its parent's rectangle, or without a handle the fill.
class Slider : public Selectable, public IDragHandler {
    COMPONENT(Slider, Selectable)
    SliderEvent onValueChanged;

    float Value() const { return value; }
    void SetValue(float value);  // raises no event
    void OnEnable() override;
    void OnFieldsRead() override;
    void OnGrab(const Pointer& pointer) override;
    void OnDrag(const Pointer& pointer) override;

  private:
    void ShowValue();

    Ref<RectTransform> fillRect, handleRect;
    SlideDirection direction = SlideDirection::LeftToRight;
    float minValue = 0, maxValue = 1;
    bool wholeNumbers = false;
    float value = 0;
    float gripOffset = 0;  // from the handle's middle to the finger
};

// Shows which part of a long content is visible: the handle's length stands for that part.
class Scrollbar : public Selectable, public IDragHandler {
    COMPONENT(Scrollbar, Selectable)
    ScrollEvent onValueChanged;

    float Value() const { return value; }
    void SetValue(float value);  // 0 to 1; raises no event
    void SetSize(float part);    // 0 to 1
    void OnEnable() override;
    void OnFieldsRead() override;
    void OnGrab(const Pointer& pointer) override;
    void OnDrag(const Pointer& pointer) override;

  private:
    void ShowValue();

    Ref<RectTransform> handleRect;
    SlideDirection direction = SlideDirection::LeftToRight;
    float value = 0, size = 0.2f;
    int numberOfSteps = 0;  // 0: it moves freely
    float gripOffset = 0;
};
