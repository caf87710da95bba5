#include "core/script.h"

bool NameContains(const Object* thing, std::string_view part, Letters letters) {
    auto areEqual = [&](char a, char b) {
        return a == b || (letters == Letters::AnyCase && std::tolower(uint8_t(a)) == std::tolower(uint8_t(b)));
    };
    if (!thing) return false;
    auto& name = thing->GetName();
    return std::search(name.begin(), name.end(), part.begin(), part.end(), areEqual) != name.end();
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
    if (thing->TimeHoverSocket() <= time) return false;
    thing->ResetHoverTime();
    return true;
}
