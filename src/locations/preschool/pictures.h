#pragma once
#include "behaviours/toolkit/set_shown.h"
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

// Shows the first picture, in which a thing is at rest.
inline void ShowFirst(const Component* thing, const Pictures& pictures) {
    if (auto renderer = thing->Get<SpriteRenderer>(); renderer && !pictures.empty()) renderer->SetSprite(pictures[0]);
}

// Lets an animal blink: now and then its closed eye is seen for a moment.
inline Routine Blink(Ref<SpriteRenderer> closedEye) {
    while (closedEye) {
        closedEye->SetEnabled(false);
        co_await Seconds(Random::Range(2, 6));
        SetPictureShown(closedEye, true);
        co_await Seconds(0.2f);
    }
}

// The closed eye of an animal is its first child.
inline Ref<SpriteRenderer> ClosedEye(const Component* animal) {
    return animal->transform->ChildCount() ? animal->transform->Child(0)->Get<SpriteRenderer>() : nullptr;
}
