#pragma once
#include "core/game/behaviour.h"
#include "engine/ui/pointer.h"

// A widget that steps through a number of values. A tap near its right edge goes to the next value, a tap near its left
// edge goes back, and after the last value comes the first. A tap between the edges selects the value.
class KTValuesEnumerator : public KTBehaviour, public IPointerHandler {
    COMPONENT(KTValuesEnumerator, KTBehaviour)

    Ref<Component> targetObject;  // passed along with indexChanged, for the script that shows the value
    Event<int, Component*> indexChanged;
    Event<KTValuesEnumerator*> selected;

    int Lenght() const { return lenght; }
    void SetLenght(int count);
    int GetCurrentIndex() const { return index; }
    int SetCurrentIndex(int value);  // sets and returns the nearest index that exists
    void Left() { SetCurrentIndex(index > 0 ? index - 1 : lenght - 1); }
    void Right() { SetCurrentIndex(index + 1 < lenght ? index + 1 : 0); }

    void OnPointerClick(const Pointer& pointer) override;
    void Awake() override { lenght = std::max(lenght, 1); }

  private:
    int lenght = 0, index = 0;
};
