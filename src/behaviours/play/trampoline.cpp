#include "behaviours/play/trampoline.h"

#include "behaviours/characters/character.h"
#include "behaviours/toolkit/lists.h"
#include "core/basics/in_front.h"
#include "core/basics/menu.h"
#include "core/game/audio_controller.h"
#include "core/game/utilities.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"

DESCRIBE_WITH_UNUSED(KTCHomeJump, placement, limit, power, gravity, linearDrag, duration,
                     UNUSED_FIELD(Vector2, distance), sound, spriteRenderer, defaultSprite, newSprite,
                     spriteChangeDuration, items);
EVENTS(KTCHomeJump, OnAddObject);
METHODS(KTCHomeJump, RemoveItem, ChangeMySprite, PlayMySound);

void KTCHomeJump::Start() {
    std::erase_if(items, [&](auto& item) { return !item || transform->IsWithin(item->transform); });
    for (auto& item : items) Attach(item);
    ChangeMySpriteToDefault();
    if (!placement) return;
    placementLength = placement->Collider()->GetBounds().Size().x;
    Listen(placement->OnCollision, &Self::HandleCollision);
    Listen(placement->OnLayerUpdate, &Self::HandlePlaced);
}

// Whether the thing is in no finger, seat or menu.
static bool IsFree(const Ref<KTDraggableObject>& item) {
    return item && !item->IsMoving() && item->DoNotHaveASocketParent() &&
           !(IMenu::Instance && IMenu::Instance->ContainsObject("", item->gameObject));
}

// People and things that jump are saved on the cloth, however high they are in the air. After a restart they jump on.
void KTCHomeJump::BeforeSave() {
    ChangeMySpriteToDefault();
    if (!placement) return;
    float top = placement->Collider()->GetBounds().Max().y;
    for (auto& item : items) {
        bool isHere = IsFree(item) && DistancePlacementItem(item->WorldPosition().x) <= placementLength / 2;
        if (!isHere || item->Physics()->SupportBottom() < top - 0.3f) continue;
        item->Physics()->SetKinematic(true);
        item->SetWorldPositionY(item->WorldPosition().y + top - item->Physics()->SupportBottom());
        KTUtilities::SetParent(item, placement);
    }
}

// People and things that a finger puts right on the cloth don't fall on it, but they jump as well.
void KTCHomeJump::HandlePlaced() {
    if (!placement) return;
    After(0, [this] {
        for (auto* child : placement->transform->Children()) {
            auto item = child->Get<KTDraggableObject>();
            bool rests = item && item->Physics() && item->Physics()->Kinematic() && !item->IsMoving();
            if (rests) Kick(item);
        }
    });
}

void KTCHomeJump::HandleCollision(const Collision2D& collision) {
    auto item = collision.otherObject->Get<KTDraggableObject>();
    if (!item || placement->transform->IsWithin(item->transform)) return;  // a small trampoline may fall itself
    if (GetAbove<KTECharacterController>(item->transform->Parent())) return;  // a clip in somebody's hair
    if (std::abs(collision.relativeVelocity.y) > 0.05f) PlayMySound();
    Kick(item);
}

// People and things that have jumped past cloth and floor would fall for ever.
static void BringBack(const Ref<KTDraggableObject>& item) {
    constexpr float kLost = -1;
    if (IsFree(item) && item->Physics()->SupportBottom() < kLost) item->BeginDrop();
}

void KTCHomeJump::Kick(const Ref<KTDraggableObject>& item) {
    ChangeMySprite();
    LetJump(item);
    std::erase(items, nullptr);  // things that disappeared without a finger

    float x = item->WorldPosition().x;
    float middle = placement->WorldPosition().x;
    bool isToLeft = IsOnEdge(x) ? x > middle : Random::Index(2) == 0;  // from an edge back to the middle
    float side = isToLeft ? -1 : 1;
    Vector2 aside = item->transform->Right() * (side * power);
    Vector2 up = item->transform->Up() * power;
    Vector2 kick = up + aside * 0.05f;
    if (!IsListed(items, item)) {
        if (int(items.size()) < limit) {
            AddItem(item);
        } else {
            kick = kick + aside * (x < middle ? -0.5f : 0.5f);
            item->UpdateSorting(kInFront, SpriteLayer::S_DRAGGABLE);
        }
    }
    item->Physics()->AddForce(kick);
    After(2.5f, [item] { BringBack(item); });
}

void KTCHomeJump::LetJump(KTDraggableObject* item) {
    item->Physics()->SetKinematic(false);
    item->Physics()->Body2D()->SetGravityScale(gravity);
    item->Physics()->Body2D()->SetDrag(linearDrag);
}

// ---- jumpers

void KTCHomeJump::AddItem(KTDraggableObject* item) {
    Attach(item);
    items.push_back(item);
    OnAddObject();
}

void KTCHomeJump::Attach(KTDraggableObject* item) {
    Listen(item->OnPointerDown, &Self::Draggable_OnPointerDown);
    if (auto character = item->Get<KTECharacterController>())
        Listen(character->OnBecameVisible, &Self::HandleBecameVisible);
}

void KTCHomeJump::RemoveItem(KTDraggableObject* item) {
    if (!item) return;
    Unlisten(item->OnPointerDown, &Self::Draggable_OnPointerDown);
    if (auto character = item->Get<KTECharacterController>())
        Unlisten(character->OnBecameVisible, &Self::HandleBecameVisible);
    std::erase(items, item);
}

void KTCHomeJump::Draggable_OnPointerDown(Object* sender) { RemoveItem(As<KTDraggableObject>(sender)); }

// A person who comes back from the menu strip jumps on at the same place.
void KTCHomeJump::HandleBecameVisible(Object* sender) {
    auto item = As<Component>(sender)->Get<KTDraggableObject>();
    RemoveItem(item);
    if (DistancePlacementItem(item->WorldPosition().x) <= placementLength / 2) LetJump(item);
}

// ---- look and sound

void KTCHomeJump::ChangeMySprite() {
    auto picture = spriteRenderer.GetTarget<SpriteRenderer>();
    if (!picture || !newSprite || !defaultSprite) return;
    picture->SetSprite(newSprite);
    Postpone(spriteChangeDuration, &Self::ChangeMySpriteToDefault);
}

void KTCHomeJump::ChangeMySpriteToDefault() {
    auto picture = spriteRenderer.GetTarget<SpriteRenderer>();
    if (picture && newSprite && defaultSprite) picture->SetSprite(defaultSprite);
}

void KTCHomeJump::PlayMySound() {
    auto bounce = PlaySoundHere(sound);
    if (!bounce) return;
    After(duration * 0.9f, [bounce, id = bounce->PlayID()] {
        if (bounce && bounce->PlayID() == id) bounce->Stop();
    });
}
