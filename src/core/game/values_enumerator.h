#pragma once
#include "core/objects/behaviour.h"

// A widget that steps through a number of values, round and round.
class KTValuesEnumerator : public KTBehaviour {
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
    void Click(float across);  // 0 at the left edge, 1 at the right one: steps there, selects between them

    void Awake() override { lenght = std::max(lenght, 1); }

  private:
    int lenght = 0, index = 0;
};
