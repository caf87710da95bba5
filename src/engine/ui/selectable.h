#pragma once
#include "engine/ui/pointer.h"

class Image;
class Selectable;

// Where the keys of a keyboard would lead from a control. Only kept for saved rooms: the town is played with fingers.
struct Navigation {
    RECORD(Navigation)
    enum class Mode { None, Horizontal, Vertical, Automatic, Explicit } mode = Mode::Automatic;
    Ref<Selectable> selectOnUp, selectOnDown, selectOnLeft, selectOnRight;
};

// How a control looks while a finger presses it, and while it can't be used. The highlighted look is for a mouse that
// points at the control without pressing it. Fingers can't do that, so this look is only kept for saved rooms.
struct ColorBlock {
    RECORD(ColorBlock)
    Color normalColor = kWhite, highlightedColor = kWhite, pressedColor{0.78f, 0.78f, 0.78f, 1},
          disabledColor{0.78f, 0.78f, 0.78f, 0.5f};
    float colorMultiplier = 1, fadeDuration = 0.1f;
};
struct SpriteState {
    RECORD(SpriteState)
    Ref<Sprite> highlightedSprite, pressedSprite, disabledSprite;
};
struct AnimationTriggers {
    RECORD(AnimationTriggers)
    std::string normalTrigger = "Normal", highlightedTrigger = "Highlighted", pressedTrigger = "Pressed",
                disabledTrigger = "Disabled";
};

// The base class of buttons, toggles and all other controls: a widget that can be pressed.
class Selectable : public Component, public IPointerHandler {
    COMPONENT(Selectable, Component)
    enum class Transition { None, ColorTint, SpriteSwap, Animation };

    Navigation navigation;
    ColorBlock colors;
    SpriteState spriteState;
    AnimationTriggers animationTriggers;

    bool IsInteractable() const { return interactable; }
    void SetInteractable(bool on);
    bool IsPressed() const { return pressed; }  // by a finger that is still over it

    void OnEnable() override;
    void OnDisable() override;
    void OnFieldsRead() override;
    void OnPointerDown(const Pointer& pointer) override;
    void OnPointerMove(const Pointer& pointer) override;
    void OnPointerUp(const Pointer& pointer) override;

  protected:
    Graphic* TargetGraphic() const;  // its own object's, unless content names another

  private:
    void SetPressed(bool on);
    void ShowState(float seconds);

    Transition transition = Transition::ColorTint;
    bool interactable = true;
    Ref<Graphic> targetGraphic;
    bool pressed = false;
};

class Button : public Selectable {
    COMPONENT(Button, Selectable)
    ButtonClickedEvent onClick;
    void OnPointerDown(const Pointer& pointer) override;
    void OnPointerClick(const Pointer& pointer) override;
};

class Toggle;
// At most one of its toggles is on. Once one was pressed, exactly one is on, unless allowSwitchOff is true.
class ToggleGroup : public Component {
    COMPONENT(ToggleGroup, Component)
    bool allowSwitchOff = false;
};

class Toggle : public Selectable {
    COMPONENT(Toggle, Selectable)
    enum class ToggleTransition { None, Fade } toggleTransition = ToggleTransition::Fade;
    Ref<Graphic> graphic;  // the mark that is seen while it is on
    ToggleEvent onValueChanged;

    bool IsOn() const { return isOn; }
    void SetIsOn(bool on);  // raises no event
    void OnEnable() override;
    void OnFieldsRead() override;
    void OnPointerClick(const Pointer& pointer) override;

  private:
    void Switch(bool on);
    void ShowMark(float seconds);
    List<Toggle*> OthersOfGroup() const;

    Ref<ToggleGroup> group;
    bool isOn = true;
};
