/*
 * Grows a plant step by step, ripens its flowers, and lets it wither and be taken away. Each call
 * of Grow puts off Dying, then enlarges the stem or changes its picture; once that is finished,
 * InstantiateDraggable turns flowers into things to pick. When isDead is set, Grow and Cut do
 * nothing more. A tap removes the plant only if the picture of destroyClickable is on or no flower
 * to pick is left.
 */
#include "behaviours/garden/sprout.h"

#include "behaviours/toolkit/copies.h"
#include "engine/math/random.h"

DESCRIBE(KTESprout, growThis, flowers, state, growSpeed, spriteSwitchLimit, dyingTime, allGrown, isDead, grownSound,
         isBush, cutState, hasBeenCut, draggable, growSprites, currentGrowthSprite);
METHODS(KTESprout, Grow, Cut, Dying, Destroy, SetFlowerSprites, SetFlowerMaterial, SetFlowerScaleToOne, PlayGrownSound);

static void SwitchPictures(const Transform* parent, const std::function<bool(SpriteRenderer*)>& isOn) {
    if (!parent) return;
    for (auto* picture : parent->gameObject->AllWithin<SpriteRenderer>()) picture->SetEnabled(isOn(picture));
}
static bool Never(SpriteRenderer*) { return false; }

void KTESprout::Start() {
    destroyClickable = Within<KTClickableObject>(Inactive::Include);
    if (destroyClickable) Listen(destroyClickable->OnPointerDown, &Self::HandleRemove);
    for (auto* ripe : gameObject->AllWithin<KTDraggableObject>()) Listen(ripe->OnPointerDown, &Self::UpdateRemoveArea);
    UpdateRemoveArea();
}

List<SpriteRenderer*> KTESprout::Flowers() const {
    return flowers ? flowers->gameObject->AllWithin<SpriteRenderer>() : List<SpriteRenderer*>();
}

void KTESprout::SetFlowerSprites(Ref<Sprite> sprite) {
    for (auto* flower : Flowers()) flower->SetSprite(sprite);
}

void KTESprout::SetFlowerMaterial(Ref<Material> material) {
    for (auto* flower : Flowers()) flower->SetSharedMaterial(material);
}

void KTESprout::SetFlowerScaleToOne() {
    for (auto* flower : Flowers()) flower->transform->SetLocalScale({1, 1, 1});
}

void KTESprout::Grow() {
    if (isDead) return;
    // Comes before the growing, so that a fully grown plant also stays alive as long as steps keep
    // coming.
    Postpone(dyingTime, &Self::Dying);
    if (growSprites.empty() ? GrowByScale() : GrowBySprites()) allGrown = true;
}

bool KTESprout::GrowBySprites() {
    auto picture = Get<SpriteRenderer>();
    if (picture && growth.ShowNext(picture.get(), growSprites, currentGrowthSprite, spriteSwitchLimit, this,
                                   &Self::PlayGrownSound))
        return false;
    if (isBush) return true;
    // Here the pictures did the growing, so the scales are simply set to full size before the
    // flowers ripen.
    for (auto& part : {flowers, growThis})
        if (part) part->SetLocalScale({1, 1, 1});
    SetFlowerScaleToOne();
    for (auto* flower : Flowers()) InstantiateDraggable(flower);
    return true;
}

bool KTESprout::GrowByScale() {
    if (growThis && Growth::Enlarge(growThis.get(), growSpeed)) return false;
    if (isBush) return true;
    for (auto* flower : Flowers())
        if (!Growth::EnlargeFlower(flower->transform, growSpeed.y)) InstantiateDraggable(flower);
    return true;
}

// Replaces the picture of a flower with a flower to pick. This happens once for each flower.
void KTESprout::InstantiateDraggable(SpriteRenderer* flower) {
    // A copy to pick hangs below its flower, so later steps meet its pictures here, too. Their
    // nearest draggable is the copy and not the one above the plant, which tells them apart even
    // in a pot that can be dragged.
    bool isRipe = flower->Above<KTDraggableObject>() != Above<KTDraggableObject>();  // the pot may be a thing, too
    if (!flower->Enabled() || isRipe) return;
    // Without a draggable the picture stays on, so allGrown must keep the jump and the sound from
    // coming again with later steps.
    if (!draggable && allGrown) return;
    if (draggable) {
        flower->SetEnabled(false);
        auto ripe = GiveCopy(draggable->Get<KTDraggableObject>(), flower->transform);
        ripe->transform->SetLocalPosition({});
        ripe->SetActive(true);
        // Start listened only to the flowers that were there then, so each new one needs its own
        // listener.
        Listen(ripe->OnPointerDown, &Self::UpdateRemoveArea);
        Tween::PunchScale(ripe, Growth::kJump);
    } else {
        Tween::PunchScale(flower, Growth::kJump);
    }
    PlayGrownSound();
}

void KTESprout::Dying() {
    if (isDead) return;
    if (!IsRoomShown()) {  // no plant dies while the player is away
        After(dyingTime, &Self::Dying);
        return;
    }
    // Flips each picture: a living one that is on goes out, a dead one that is off appears. A
    // second run would flip them back, which the isDead check prevents.
    SwitchPictures(state, [](auto* picture) { return !picture->Enabled(); });
    SwitchPictures(flowers, Never);
    // Flowers put to sleep no longer count in HandleRemove, so a tap can take the dead plant away.
    for (auto* unpicked : gameObject->AllWithin<KTDraggableObject>()) unpicked->SetActive(false);
    if (isBush) SwitchPictures(cutState, Never);
    if (auto stem = Get<SpriteRenderer>(); stem && draggable && !growSprites.empty()) stem->SetSprite(nullptr);
    isDead = true;
    if (destroyClickable) destroyClickable->SetCollider(true);
}

void KTESprout::Cut() {
    if (isDead) return;
    SwitchPictures(state, Never);
    hasBeenCut = true;
    if (!cutState || !cutState->ChildCount()) return;
    cutState->Child(Random::Index(cutState->ChildCount()))->Get<SpriteRenderer>()->SetEnabled(true);
}

// ---- taken away

void KTESprout::UpdateRemoveArea() {
    if (!destroyClickable) return;
    auto picture = destroyClickable->Get<SpriteRenderer>();
    if ((picture && picture->Enabled()) || !Within<KTDraggableObject>()) destroyClickable->SetCollider(true);
}

void KTESprout::HandleRemove() {
    auto picture = destroyClickable->Get<SpriteRenderer>();
    if (!(picture && picture->Enabled()) && Within<KTDraggableObject>()) return;
    if (picture) picture->SetEnabled(false);
    ::Destroy(gameObject, 0.5f);
}
