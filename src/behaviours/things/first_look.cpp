#include "behaviours/things/first_look.h"

DESCRIBE(FirstLook, pictures)
.NotPlaced("code adds it");

void FirstLook::Keep(const Component* thing, Pictures now) {
    auto first = thing->Get<FirstLook>();
    if (!first) first = thing->gameObject->Add<FirstLook>();
    if (first->pictures.empty()) first->pictures = std::move(now);
}

FirstLook::Pictures FirstLook::TakeBack(const Component* thing) {
    auto first = thing->Get<FirstLook>();
    return first ? std::exchange(first->pictures, {}) : Pictures();
}

void FirstLook::Change(const Ref<SpriteRenderer>& picture, const Ref<Sprite>& to) {
    Keep(picture.get(), {picture->GetSprite()});
    picture->SetSprite(to);
}

void FirstLook::Restore(const Ref<SpriteRenderer>& picture) {
    if (auto first = TakeBack(picture.get()); !first.empty()) picture->SetSprite(first.front());
}
