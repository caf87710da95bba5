#pragma once
#include "core/script.h"
#include "engine/math/random.h"

using Pictures = std::vector<Ref<Sprite>>;

// Shows one picture after the other, each for so many seconds; backwards from the last to the first.
inline Routine PlayPictures(Ref<SpriteRenderer> on, Pictures pictures, float seconds, bool backwards = false) {
    if (backwards) std::reverse(pictures.begin(), pictures.end());
    for (auto& picture : pictures) {
        if (!on) co_return;
        on->SetSprite(picture);
        co_await Seconds(seconds);
    }
}

// Lets an animal blink: now and then its closed eye is seen for a moment.
inline Routine Blink(Ref<SpriteRenderer> closedEye) {
    while (closedEye) {
        closedEye->SetEnabled(false);
        co_await Seconds(Random::Range(2, 6));
        if (closedEye) closedEye->SetEnabled(true);
        co_await Seconds(0.2f);
    }
}

// The closed eye of an animal is its first child.
inline Ref<SpriteRenderer> ClosedEye(const Component* of) {
    return of->transform->ChildCount() ? of->transform->Child(0)->Get<SpriteRenderer>() : nullptr;
}
