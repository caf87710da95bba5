/*
 * Lets a finger take soup from a pot and feed it to a mouth. A press on the pot makes a ladle,
 * puts a copy of the soup in it and hands the finger over from the pot to the ladle. The pot has
 * no counter of portions: the scale of its soup, and whether the parts are active, tell how much
 * is left.
 */
#include "behaviours/food/soup.h"

#include "behaviours/food/food_item.h"
#include "behaviours/toolkit/lists.h"
#include "core/objects/camera_manager.h"
#include "core/objects/hovering.h"

DESCRIBE(KTESoupLaddleSpawner, soupSprite, laddlePrefab, soupSpriteScale, _scaleWhenPicked)
    .ContentOnly({"_scaleWhenPicked"});
METHODS(KTESoupLaddleSpawner, ScaleSoup);
DESCRIBE(KTESoupLaddle).NotSaved();

void KTESoupLaddleSpawner::Start() {
    auto clickable = Get<KTClickableObject>();
    if (!laddlePrefab)
        LogError("[KTESoupLaddleSpawner]Required laddle prefab missing!", this);
    else if (!soupSprite)
        LogError("[KTESoupLaddleSpawner]Required soup sprite missing!", this);
    else if (!clickable)
        LogError("[KTESoupLaddleSpawner]Required KTClickableObject is missing!", this);
    else
        Listen(clickable->OnPointerDown, &Self::Clickable_OnPointerDown);
}

Ref<KTESoupLaddleSpawner> KTESoupLaddleSpawner::Of(KTSocket* pot) {
    auto parent = pot->transform->Parent();
    return GetWithin<KTESoupLaddleSpawner>(parent);
}

bool KTESoupLaddleSpawner::isEmpty() const { return !Soup(); }

// Looks at the first part's own active flag, which ScaleSoup clears, so isEmpty needs no flag of
// its own.
Ref<SpriteRenderer> KTESoupLaddleSpawner::Soup() const {
    auto* parts = soupSprite->transform;
    auto* soup = parts->ChildCount() ? parts->Child(0) : parts;
    return soup->gameObject->ActiveSelf() ? soup->gameObject->Within<SpriteRenderer>() : nullptr;
}

// With soupSpriteScale 20, each call multiplies the scale by 0.95. Soup that starts at 1 is at
// about 0.63 after nine portions and 0.599 after ten, which is below 0.6 and hides it.
void KTESoupLaddleSpawner::ScaleSoup() {
    auto* soup = soupSprite->transform;
    soup->SetLocalScale(soup->LocalScale() * (1 - 1 / float(std::max(soupSpriteScale, 1))));
    constexpr float kEmptyScale = 0.6f;
    if (soup->LocalScale().x >= kEmptyScale) return;
    for (auto* part : soup->Children()) part->gameObject->SetActive(false);
}

Ref<GameObject> KTESoupLaddleSpawner::PutSoupOnLaddle(Transform* ladle) {
    if (isEmpty()) return nullptr;
    Ref<GameObject> soup = Instantiate(soupSprite.get(), ladle);
    soup->transform->SetLocalPosition(kSoupOffset);
    soup->transform->SetLocalScale(_scaleWhenPicked);
    // Only after the copy is made: the last portion hides the parts, and a later copy would be
    // hidden, too.
    ScaleSoup();
    return soup;
}

void KTESoupLaddleSpawner::Clickable_OnPointerDown(Object* sender, Vector2 position) {
    auto* pot = As<IInput>(sender);
    bool isHeld = IsListed(KTCameraManager::Instance()->GetCurrentObjects(), pot);
    if (isEmpty() || !isHeld) return;  // a tap beside the pot presses it, too, but no finger could hold the ladle
    auto* ladle = Instantiate(laddlePrefab.get());
    ladle->transform->SetPosition(position);
    ladle->Get<KTESoupLaddle>()->soupSprite = PutSoupOnLaddle(ladle->transform);
    ladle->transform->SetLocalEuler({0, 0, 285});
    auto thing = ladle->Get<KTDraggableObject>();
    thing->IgnoreThisTap();
    KTCameraManager::Instance()->SetDraggable(pot, thing, position);
}

void KTESoupLaddle::Start() {
    auto thing = Get<KTDraggableObject>();
    if (!thing) return;
    Listen(thing->OnPointerUp, &Self::Released);
    Listen(thing->OnOverSocketHold, &Self::HandleOverPot);
    Listen(thing->OnOverHoverHold, &Self::HandleHeldAtMouth);
    Listen(thing->OnOverHoverUp, &Self::HandleLetGo);
}

void KTESoupLaddle::Released() { Destroy(gameObject); }

// If the pot is empty, PutSoupOnLaddle gives null and the ladle stays empty.
void KTESoupLaddle::HandleOverPot(KTSocket* pot) {
    if (!isEmpty() || pot->socketTag != Food::kPot) return;
    if (!TakeHoldTime(Get<KTDraggableObject>(), 0.5f * Food::kSocketSecond)) return;
    if (auto soup = KTESoupLaddleSpawner::Of(pot)) soupSprite = soup->PutSoupOnLaddle(transform);
}

// A long hold feeds like letting go does, but the ladle stays in the finger and can be filled
// again.
void KTESoupLaddle::HandleHeldAtMouth(KTHovering* mouth) {
    if (TakeHoldTime(Get<KTDraggableObject>(), 1.5f)) HandleLetGo(mouth);
}

void KTESoupLaddle::HandleLetGo(KTHovering* mouth) {
    if (isEmpty() || !Food::IsAnyMouth(mouth)) return;
    KTEFoodParticle::ShowAt(mouth, soupSprite->Within<SpriteRenderer>()->GetColor());
    Destroy(soupSprite);
    // Makes isEmpty true at once, so the release after a long hold can't feed the same soup twice.
    soupSprite = nullptr;
    PlaySound(Food::SoundOf({}));
}
