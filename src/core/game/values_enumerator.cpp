/*
 * Keeps an index inside a number of values, reports it through indexChanged, and turns a tap into
 * a step or a selection by where it lands.
 */
#include "core/game/values_enumerator.h"

#include "core/basics/named_events.h"

DESCRIBE(KTValuesEnumerator, targetObject, lenght).Needs<RectTransform>();
EVENTS(KTValuesEnumerator, indexChanged, selected);
METHODS(KTValuesEnumerator, Left, Right, SetCurrentIndex, SetLenght);

void KTValuesEnumerator::SetLenght(int count) {
    lenght = count;
    // Pulls the index into the new range, and reports it even if it stays the same.
    SetCurrentIndex(index);
}

int KTValuesEnumerator::SetCurrentIndex(int value) {
    // The lower limit is applied last, so a count of 0 gives index 0 and not -1.
    index = std::max(0, std::min(value, lenght - 1));
    indexChanged(index, targetObject);
    return index;
}

void KTValuesEnumerator::OnPointerClick(const Pointer& pointer) {
    constexpr float kEdge = 0.15f;  // of its width
    auto rect = static_cast<RectTransform*>(transform)->GetRect();
    // From 0 at the left edge to 1 at the right: with x = -100 and a width of 200, a tap at 80
    // gives 0.9, which steps right.
    float across = (pointer.PositionIn(*transform).x - rect.x) / rect.width;
    if (across > 1 - kEdge)
        Right();
    else if (across < kEdge)
        Left();
    else
        selected(this);
}
