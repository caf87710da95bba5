#pragma once
#include "core/script.h"

// Remembers how a thing looked before it was cooked, broken or soiled. The saved room keeps this, too, because the
// thing may come back whole after a restart.
class FirstLook : public Component {
    COMPONENT(FirstLook, Component)
    using Pictures = List<Ref<Sprite>>;
    Pictures pictures;

    static void Keep(const Component* thing, Pictures pictures);  // does nothing when a look is kept already
    static Pictures TakeBack(const Component* thing);  // returns and forgets the look; empty without a change

    // The same for a thing with one picture.
    static void Change(const Ref<SpriteRenderer>& picture, const Ref<Sprite>& to);
    static void Restore(const Ref<SpriteRenderer>& picture);
};
