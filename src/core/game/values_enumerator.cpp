#include "core/game/values_enumerator.h"

DESCRIBE(KTValuesEnumerator, targetObject, lenght);

void KTValuesEnumerator::SetLenght(int count) {
    lenght = count;
    SetCurrentIndex(index);
}

int KTValuesEnumerator::SetCurrentIndex(int value) {
    index = std::max(0, std::min(value, lenght - 1));
    indexChanged(index, targetObject);
    return index;
}

void KTValuesEnumerator::Click(float across) {
    constexpr float kEdge = 0.15f;
    if (across > 1 - kEdge)
        Right();
    else if (across < kEdge)
        Left();
    else
        selected(this);
}
