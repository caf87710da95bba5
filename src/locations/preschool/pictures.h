#pragma once
#include "core/script.h"
#include "engine/math/random.h"

using Pictures = List<Ref<Sprite>>;

enum class PlayOrder { Forwards, Backwards };

// Shows one picture after the other, each for so many seconds.
inline Routine PlayPictures(Ref<SpriteRenderer> renderer, Pictures pictures, float seconds,
                            PlayOrder order = PlayOrder::Forwards) {
    if (order == PlayOrder::Backwards) std::ranges::reverse(pictures);
    for (auto& picture : pictures) {
        if (renderer) renderer->SetSprite(picture);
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
inline Ref<SpriteRenderer> ClosedEye(const Component* animal) {
    return animal->transform->ChildCount() ? animal->transform->Child(0)->Get<SpriteRenderer>() : nullptr;
}
