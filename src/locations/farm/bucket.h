#pragma once
#include "core/script.h"

// The milk in a bucket is a picture. Its y scale tells how much there is.
constexpr float kNoMilk = 0.01f, kFullOfMilk = 1;

inline Transform* MilkOf(const KTDraggableObject* thing) {
    if (!NameContains(thing, "Bucket") || thing->NumOfChilds() == 0) return nullptr;
    constexpr int kMilk = 2;
    auto* pictures = thing->transform->Child(0);
    return pictures->ChildCount() > kMilk ? pictures->Child(kMilk) : nullptr;
}

inline float MilkIn(const KTDraggableObject* thing) {
    auto* milk = MilkOf(thing);
    return milk ? milk->LocalScale().y : 0;
}

inline void SetMilk(const KTDraggableObject* thing, float level) {
    if (auto* milk = MilkOf(thing)) milk->SetLocalScale({1, level, 1});
}
