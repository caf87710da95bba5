#pragma once
#include "core/script.h"

// How a thing looked before it was cooked, broken or soiled. That stays with it in the saved room, for the next one may
// grow back after a restart.
class FirstLook : public Component {
    COMPONENT(FirstLook, Component)
    using Pictures = std::vector<Ref<Sprite>>;
    Pictures pictures;

    static void Keep(const Component* thing, Pictures now);  // unless an earlier one is kept
    static Pictures TakeBack(const Component* thing);        // empty while it looks as ever

    // The same for a thing with one picture.
    static void Change(const Ref<SpriteRenderer>& picture, const Ref<Sprite>& to);
    static void Restore(const Ref<SpriteRenderer>& picture);
};
