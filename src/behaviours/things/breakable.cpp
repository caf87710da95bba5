/*
 * Takes a thing from whole to broken and back. OnPointerUp measures the height of the fall and
 * sets WillBreak, the next contact with the floor calls Break, and Break swaps the sprites for the
 * pieces and schedules YDestroyItem. Destroying the draggable leads to Unbreak through
 * OnDestroyEvent, which resets everything for the next use. The static list of broken things lets
 * Sweep find the one whose pieces lie at a position.
 */
#include "behaviours/things/breakable.h"

#include "behaviours/containers/stackable.h"
#include "behaviours/food/liquid_item.h"
#include "behaviours/food/plate.h"
#include "core/game/utilities.h"
#include "core/objects/placement.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

DESCRIBE(KTEBreaker, breakObj, liquidSprite, breakSound, spawnEmpty, destroySocketContent, discardSocketContent,
         breakPoint, destroyTime, breakColor);
METHODS(KTEBreaker, Break, Unbreak, DestroyItem);
EVENTS(KTEBreaker, OnBreak);

static List<KTEBreaker*> broken;  // all broken things that lie about

void KTEBreaker::Start() {
    Listen(Draggable()->OnDestroyEvent, &Self::Unbreak);
    SetShown(breakObj, false);
}

// The list holds plain pointers, so a destroyed breaker must leave it, or Sweep would follow a
// dangling one.
void KTEBreaker::OnDestroy() { std::erase(broken, this); }

void KTEBreaker::OnPointerUp(Vector2) {
    if (status == BreakStatus::Broken) return;  // in the finger, which had caught it
    auto surface = Draggable()->Physics()->PlacementHit().surface;
    if (!surface || surface->gameObject->Layer() != PhysicsLayer::L_FLOOR()) return;
    // With breakPoint 5 and the floor at y = -3, a thing let go at y = 1.9 is 4.9 above it and
    // stays whole. At y = 2 the height is exactly 5, and it will break.
    if (WorldPosition().y - surface->WorldPosition().y < breakPoint) return;
    status = BreakStatus::WillBreak;
    // Only breakSound is to be heard at the impact. Unbreak sets the volume back to 1.
    Draggable()->dropSoundVolume = 0;
}

void KTEBreaker::OnCollisionEnter2D(const Collision2D& collision) {
    bool isFloor = collision.other->gameObject->Layer() == PhysicsLayer::L_FLOOR();
    if (status != BreakStatus::WillBreak || !isFloor) return;
    KTUtilities::SetParent(Draggable(), collision.other);  // it may have slid off a shelf
    Break();
}

void KTEBreaker::Break() {
    if (!breakObj || status == BreakStatus::Broken) return;
    BreakStackable();
    if (!ReleaseContent()) return;
    status = BreakStatus::Broken;
    if (auto pile = Get<KTEStackable>()) pile->canStack = false;
    broken.push_back(this);
    // Without simulation the broken thing neither falls further nor touches anything while its
    // pieces lie there.
    Draggable()->Physics()->SetSimulated(false);
    PlaySound(breakSound);
    Draggable()->Sprites()->DisableAll();
    breakObj->gameObject->SetActive(true);
    for (auto* piece : breakObj->gameObject->AllWithin<SpriteRenderer>()) {
        piece->SetEnabled(true);
        // The alpha of breakColor is ignored, so (0.5, 0.2, 0.1, 0.3) is drawn opaque. The liquid
        // keeps its colour here because Spill sets up that sprite afterwards.
        if (piece != liquidSprite) piece->SetColor(breakColor == Color(0, 0, 0, 0) ? kWhite : breakColor.WithAlpha(1));
    }
    Spill();
    OnBreak(this);
    After(destroyTime, &Self::YDestroyItem);
}

// False when its content keeps the thing whole.
bool KTEBreaker::ReleaseContent() {
    auto sockets = gameObject->AllOwn<KTSocket>();
    // This flag wins if both are set. The thing itself is skipped, as it has to stay until its
    // pieces have faded.
    if (destroySocketContent) {
        for (Ref<KTDraggableObject> inside : gameObject->AllWithin<KTDraggableObject>())
            if (inside && inside != Draggable()) inside->DestroyMe();
    } else if (discardSocketContent) {
        for (auto* socket : sockets) {
            for (auto& inside : socket->DraggablesList()) inside->Physics()->DraggableCollider()->SetEnabled(true);
            socket->DiscardAll();
        }
    } else {
        return sockets.empty() || sockets.front()->Count() == 0;
    }
    return true;
}

void KTEBreaker::BreakStackable() {
    auto pile = Get<KTEStackable>();
    if (!pile) return;
    if (pile->IsMember()) pile->UnStack(pile);
    // What stood above is scattered a little lower and then breaks too, if it can. From (4, 1) it
    // lands between x 3.7 and 4.3 and between y 0.8 and 0.9.
    for (auto& above : pile->UnStack()) {
        above->SetWorldPosition(WorldPosition() + Vector2(Random::Range(-0.3f, 0.3f), Random::Range(-0.2f, -0.1f)));
        KTUtilities::SetParent(above, transform->Parent());
        if (auto breaker = above->Get<KTEBreaker>()) breaker->Break();
    }
}

void KTEBreaker::Spill() {
    auto plate = Within<KTEPlate>();
    if (plate && spawnEmpty) plate->RemoveSoup();
    auto food = Get<KTEFoodItem>();
    bool hasFood = food && food->currentState > 0;
    auto liquid = Get<KTELiquidItem>();
    if (!liquidSprite) return;
    if (!liquid) {
        liquidSprite->SetAlpha(1);  // it faded when the thing broke before
        liquidSprite->SetEnabled(hasFood);
        return;
    }
    for (auto* puddle : liquidSprite->gameObject->AllWithin<SpriteRenderer>()) {
        puddle->SetColor(liquid->color);
        // Food hides the puddle. Without food, a liquid scale of 0.4 gives a puddle 0.4 wide, and
        // a scale of 0 gives none.
        puddle->SetEnabled(!hasFood && liquid->scale > 0);
    }
    liquidSprite->transform->SetLocalScale({liquid->scale, 1, 1});
    liquid->SetLevel(1);
}

Routine KTEBreaker::YDestroyItem() {
    co_await Tween::FadeTo(breakObj, 0, 1 / 6.f);
    Draggable()->DestroyMe();
}

void KTEBreaker::Unbreak() {
    std::erase(broken, this);
    // A thing swept up early still has its timer running. Left alone, it would destroy the thing
    // again after it had come back whole.
    CancelAfter(&Self::YDestroyItem);
    if (!breakObj) return;
    Tween::Stop(breakObj);
    // Unbreak also runs when an unbroken thing is destroyed. The status checks leave its stacking
    // and its sprites as they were, so status may only be reset at the end.
    if (auto pile = Get<KTEStackable>(); pile && status == BreakStatus::Broken) pile->canStack = true;
    if (status == BreakStatus::Broken) Draggable()->Sprites()->EnableAll();
    breakObj->gameObject->SetActive(false);
    Draggable()->Physics()->SetSimulated(true);
    Draggable()->dropSoundVolume = 1;
    status = BreakStatus::None;
}

// A saved room doesn't know about pieces: a broken thing would stay invisible.
void KTEBreaker::BeforeSave() {
    if (status == BreakStatus::Broken) Draggable()->DestroyMe();
}

void KTEBreaker::Sweep(Vector2 position) {
    // At most one thing is taken per call. Where pieces overlap, it is the one that broke first,
    // since Break appends to the list.
    for (auto* lying : std::vector(broken)) {
        for (auto* piece : lying->breakObj->gameObject->AllWithin<SpriteRenderer>()) {
            auto bounds = piece->GetBounds();
            Vector2 low = bounds.Min();
            Vector2 high = bounds.Max();
            if (position.x < low.x || position.x > high.x || position.y < low.y || position.y > high.y) continue;
            lying->Draggable()->DestroyMe();
            return;
        }
    }
}
