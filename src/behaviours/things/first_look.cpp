/*
 * Stores a thing's pictures in a component added on demand and hands them back once. Change keeps
 * the old sprite before it sets the new one, and Restore puts the kept one back.
 */
#include "behaviours/things/first_look.h"

DESCRIBE(FirstLook, pictures).NotInContent("code adds it");

void FirstLook::Keep(const Component* thing, Pictures pictures) {
    auto look = thing->Get<FirstLook>();
    if (!look) look = thing->gameObject->Add<FirstLook>();
    // The first look wins: after changes from A to B to C, Restore brings back A.
    if (look->pictures.empty()) look->pictures = std::move(pictures);
}

FirstLook::Pictures FirstLook::TakeBack(const Component* thing) {
    auto look = thing->Get<FirstLook>();
    return look ? std::exchange(look->pictures, {}) : Pictures();
}

void FirstLook::Change(const Ref<SpriteRenderer>& picture, const Ref<Sprite>& to) {
    Keep(picture.get(), {picture->GetSprite()});
    picture->SetSprite(to);
}

void FirstLook::Restore(const Ref<SpriteRenderer>& picture) {
    Pictures before = TakeBack(picture.get());
    if (!before.empty()) picture->SetSprite(before.front());
}
