#pragma once
#include "core/objects/behaviour.h"
#include "engine/ui/pointer.h"

// A widget that steps through a number of values, round and round: on by a tap near its right edge, back by one near
// the left edge. A tap between them selects.
class KTValuesEnumerator : public KTBehaviour, public IPointerHandler {
    COMPONENT(KTValuesEnumerator, KTBehaviour)

    Ref<Component> targetObject;  // passed along, for whoever shows the value
    Event<int, Component*> indexChanged;
    Event<KTValuesEnumerator*> selected;

    int Lenght() const { return lenght; }
    void SetLenght(int count);
    int GetCurrentIndex() const { return index; }
    int SetCurrentIndex(int value);  // the nearest there is, which is the answer
    void Left() { SetCurrentIndex(index > 0 ? index - 1 : lenght - 1); }
    void Right() { SetCurrentIndex(index + 1 < lenght ? index + 1 : 0); }

    void OnPointerClick(const Pointer& pointer) override;
    void Awake() override { lenght = std::max(lenght, 1); }

  private:
    int lenght = 0, index = 0;
};
