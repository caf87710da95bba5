/*
 * Helpers with which scripts recognise, show and hide things, and time how long one is held. The
 * forms for lists and children go through their objects and lead back to the simple ones, and
 * missing objects in them are passed over.
 */
#include "core/script.h"

DESCRIBE(Alias, name).NotSaved().NotInContent("the word alias makes it");

bool NameContains(const Object* thing, std::string_view part, Letters letters) {
    auto areEqual = [&](char a, char b) {
        // std::tolower is undefined for most negative values, which a char beyond ASCII can have,
        // hence uint8_t.
        return a == b || (letters == Letters::AnyCase && std::tolower(uint8_t(a)) == std::tolower(uint8_t(b)));
    };
    auto isIn = [&](const std::string& name) {
        return std::search(name.begin(), name.end(), part.begin(), part.end(), areEqual) != name.end();
    };
    // Without a thing, the null pointer itself becomes the answer false.
    if (!thing || isIn(thing->GetName())) return thing;
    auto* component = As<const Component>(thing);
    auto alias = GetFrom<Alias>(component ? component->gameObject : As<const GameObject>(thing));
    return alias && isIn(alias->name);
}

void SetShown(Tween::Target thing, bool shown) {
    if (thing.object) thing.object->SetActive(shown);
}

void SetShown(const List<RGameObject>& references, bool shown) {
    for (auto& reference : references) SetShown(reference, shown);
}

void ShowOnly(const List<Ref<GameObject>>& looks, int number) {
    for (int i = 0; i < int(looks.size()); ++i)
        if (looks[i] && i != number) looks[i]->SetActive(false);
    if (number >= 0 && number < int(looks.size()) && looks[number]) looks[number]->SetActive(true);
}

void ShowOnlyChild(const Transform* parent, int number) {
    List<Ref<GameObject>> children;
    for (int i = 0; parent && i < parent->ChildCount(); ++i) children.push_back(parent->Child(i)->gameObject);
    ShowOnly(children, number);
}

void ShowPicture(KTDraggableObject* thing, const Ref<Sprite>& picture) {
    if (!thing) return;
    thing->Sprites()->MainSprite()->SetSprite(picture);
    thing->Physics()->UpdateColliders();
}

bool TakeHoldTime(KTDraggableObject* thing, float time) {
    // Reaching time exactly is not enough: for a time of 2, a hover time of 2 gives false, while
    // 2.1 gives true and starts again.
    if (thing->TimeHoverSocket() <= time) return false;
    thing->ResetHoverTime();
    return true;
}
