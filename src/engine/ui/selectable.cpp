/*
 * Gives controls their pressed and disabled looks, and adds what buttons and toggles do when
 * clicked. Pointer calls and SetInteractable change two flags, pressed and interactable, and
 * ShowState turns these into a tint, a sprite or an animator trigger. Toggles also keep isOn,
 * which ShowMark displays. Toggles of one group find each other through a search, since the group
 * itself holds no list. Clicks go through Switch and raise events, while SetIsOn changes the same
 * state silently.
 */
#include "engine/ui/selectable.h"

#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/ui/image.h"

DESCRIBE(Navigation, mode, selectOnUp, selectOnDown, selectOnLeft, selectOnRight).SavedPrefix("m_");
DESCRIBE(ColorBlock, normalColor, highlightedColor, pressedColor, disabledColor, colorMultiplier, fadeDuration)
    .SavedPrefix("m_");
DESCRIBE(SpriteState, highlightedSprite, pressedSprite, disabledSprite).SavedPrefix("m_");
DESCRIBE(AnimationTriggers, normalTrigger, highlightedTrigger, pressedTrigger, disabledTrigger).SavedPrefix("m_");
DESCRIBE(Selectable, navigation, transition, colors, spriteState, animationTriggers, interactable, targetGraphic)
    .SavedPrefix("m_");
DESCRIBE(Button, onClick).SavedPrefix("m_");
DESCRIBE(ToggleGroup, allowSwitchOff).SavedPrefix("m_");
DESCRIBE(Toggle, toggleTransition, graphic, group, onValueChanged, isOn)
    .SavedPrefix("m_")
    .Key("toggleTransition", Hash("toggleTransitionInt32"))
    .Key("graphic", Hash("graphicGraphic"))
    .Key("onValueChanged", Hash("onValueChangedToggleEvent"));

Graphic* Selectable::TargetGraphic() const { return targetGraphic ? targetGraphic : Get<Graphic>(); }

void Selectable::SetInteractable(bool on) {
    if (on == interactable) return;
    interactable = on;
    // A finger may still be down. Without this the control would look pressed as soon as it can be
    // used again.
    if (!on) pressed = false;
    ShowState(colors.fadeDuration);
}

void Selectable::OnEnable() { ShowState(0); }
// Changes no look here: OnEnable shows the current state without a fade.
void Selectable::OnDisable() { pressed = false; }
void Selectable::OnFieldsRead() {
    if (ActiveAndEnabled()) ShowState(0);
}

void Selectable::OnPointerDown(const Pointer&) { SetPressed(interactable); }
// A finger that slides off releases the control, and one that slides back presses it again.
void Selectable::OnPointerMove(const Pointer& pointer) { SetPressed(interactable && pointer.isInside); }
void Selectable::OnPointerUp(const Pointer&) { SetPressed(false); }

void Selectable::SetPressed(bool on) {
    if (on == pressed) return;
    pressed = on;
    ShowState(colors.fadeDuration);
}

void Selectable::ShowState(float seconds) {
    // Disabled wins over pressed. The values are returned by copy and must share one type, hence
    // the empty Ref<Sprite> for the normal look below.
    auto choose = [&](const auto& normal, const auto& whenPressed, const auto& whenDisabled) {
        if (!interactable) return whenDisabled;
        return pressed ? whenPressed : normal;
    };
    auto* graphic = TargetGraphic();
    if (transition == Transition::ColorTint && graphic) {
        Color color = choose(colors.normalColor, colors.pressedColor, colors.disabledColor);
        // The multiplier changes brightness only, as alpha is put back: 0.78 with a multiplier of
        // 0.5 gives 0.39 at the same alpha. Only this transition uses seconds.
        graphic->FadeTint((color * colors.colorMultiplier).WithAlpha(color.a), seconds);
    } else if (auto* image = As<Image>(graphic); transition == Transition::SpriteSwap && image) {
        image->SetOverrideSprite(choose(Ref<Sprite>(), spriteState.pressedSprite, spriteState.disabledSprite));
    } else if (auto animator = Get<Animator>(); transition == Transition::Animation && animator) {
        auto& triggers = animationTriggers;
        animator->SetTrigger(choose(triggers.normalTrigger, triggers.pressedTrigger, triggers.disabledTrigger));
    }
}

// ---- buttons

void Button::OnPointerDown(const Pointer& pointer) {
    Super::OnPointerDown(pointer);
    if (IsInteractable()) Tween::PunchScale(this, {-0.08f, -0.08f, 0}, 0.3f).Unscaled();  // it gives way a little
}

void Button::OnPointerClick(const Pointer&) {
    if (IsInteractable()) onClick();
}

// ---- toggles

void Toggle::OnEnable() {
    Super::OnEnable();
    ShowMark(0);
}

void Toggle::OnFieldsRead() {
    Super::OnFieldsRead();
    if (ActiveAndEnabled()) ShowMark(0);
}

void Toggle::ShowMark(float seconds) {
    // isOn becomes an alpha of 1 or 0, so the mark's object stays active even while it can't be
    // seen.
    if (graphic) graphic->FadeTint(kWhite.WithAlpha(isOn), toggleTransition == ToggleTransition::Fade ? seconds : 0);
}

List<Toggle*> Toggle::OthersOfGroup() const {
    if (!group) return {};
    // Inactive toggles count too, since a hidden one may still be on. This searches anew at each
    // call.
    auto toggles = GameObject::FindAll<Toggle>(Inactive::Include);
    std::erase_if(toggles, [&](auto* toggle) { return toggle == this || toggle->group != group; });
    return toggles;
}

void Toggle::Switch(bool on) {
    // Raises the event only for a real change, so toggles of the group that are already off stay
    // silent.
    if (on == isOn) return;
    isOn = on;
    ShowMark(0.1f);
    onValueChanged(on);
}

void Toggle::SetIsOn(bool on) {
    isOn = on;
    ShowMark(0);
    // Switching off leaves the others alone, so code can leave a group with no toggle on, whatever
    // allowSwitchOff says.
    if (!on) return;
    for (auto* toggle : OthersOfGroup()) {
        toggle->isOn = false;
        toggle->ShowMark(0);
    }
}

void Toggle::OnPointerClick(const Pointer&) {
    // In a group without allowSwitchOff, a click on the toggle that is on does nothing, or none
    // would be left on.
    if (!IsInteractable() || (isOn && group && !group->allowSwitchOff)) return;
    if (!isOn)
        for (auto* toggle : OthersOfGroup()) toggle->Switch(false);
    // Comes after the others were switched off, so their listeners run before this toggle reports
    // that it is on.
    Switch(!isOn);
}
