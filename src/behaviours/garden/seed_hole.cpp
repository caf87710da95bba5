/*
 * Keeps one plot of soil and its plant in a set of flags, and makes the pictures follow them.
 * PlantSeed or PlantBush starts a plant through BeginGrowing, repeated calls of Grow bring it to
 * EndGrowing, and KillPlant ends it unless water keeps postponing that. ResetPlant is the common
 * way back to empty soil, used after clearing, filling in and pausing. It leaves isPlowed alone,
 * so a cleared hole can be planted again at once.
 */
#include "behaviours/garden/seed_hole.h"

#include "behaviours/garden/seed_bag.h"
#include "behaviours/toolkit/fill_in.h"

DESCRIBE(KTESeedHole, plantPreview, flowersPreview, plant, flowers, localGrowSprites, flowerDefaultRotation, isPlowed,
         hasPlant, dirt, clickable, digHoleSound, growBySprites, isGrown, isDead, plantDefaultScale,
         flowersDefaultScale, growSpeed, deadPlant, grownSound, removeDeadPlantSound, currentGrowthSprite,
         isReceivingSeeds, spriteSwitchLimit);
METHODS(KTESeedHole, Plow, UnPlow, PlantSeed, Grow, KillPlant, ResetPlant);

static constexpr float kDyingTime = 120;  // seconds after the last water
static const AtReset forgetListeners([] { KTESeedHole::OnSeedPlanted.Clear(); });

void KTESeedHole::Start() {
    for (auto* picture : {&plantPreview, &plant, &dirt}) FillIn(*picture, this);
    FillIn(deadPlant, this);
    // The flower loops use each entry unchecked, so nulls must be gone before the first of them.
    std::erase(flowers, nullptr);
    if (clickable) Listen(clickable->OnPointerDown, &Self::HandleTap);
    for (auto& flower : flowers) {
        Listen(flower->Get<KTSocket>()->OnReceivedObject, &Self::AdjustDraggable);
        Listen(flower->Get<KTSocket>()->OnRemovedObject, &Self::RemoveFlower);
    }
    // The pictures are set from the flags, which may already describe a dug, planted or withered
    // plot. A living plant gets the full dying time again.
    dirt->SetEnabled(!isPlowed);
    deadPlant->SetActive(isDead);
    isReceivingSeeds = false;  // a planting doesn't go on after a restart
    if (isDead)
        Listen(deadPlant->OnPointerUp, &Self::RemoveDeadPlant);
    else if (hasPlant)
        After(kDyingTime, &Self::KillPlant);
}

void KTESeedHole::HandleTap() {
    // A ripe plant or a planting under way protects the hole from taps. A young plant doesn't: the
    // tap fills in the hole, and UnPlow removes the plant.
    if (isPlowed && (isGrown || isReceivingSeeds)) return;
    TogglePlowed();
    PlaySoundHere(digHoleSound);
}

void KTESeedHole::TogglePlowed() {
    if (isPlowed)
        UnPlow();
    else
        Plow();
}

void KTESeedHole::Plow() {
    if (isPlowed) return;
    isPlowed = true;
    Get<KTSocket>()->maxAcceptedItems = 3;
    dirt->SetEnabled(false);
}

void KTESeedHole::UnPlow() {
    if (!isPlowed) return;
    isPlowed = false;
    // Zero also tells KTESeeds::IsFree that this bed isn't dug, so seed packets pass it by.
    Get<KTSocket>()->maxAcceptedItems = 0;
    dirt->SetEnabled(true);
    if (hasPlant) ResetPlant();
}

void KTESeedHole::PlantSeed(KTESeedBag* bag) {
    // Cleared before the checks, so that a bag without pictures doesn't leave the hole reserved
    // for good.
    isReceivingSeeds = false;
    if (!bag || bag->growSprites.empty()) return;
    BeginGrowing(bag->growSprites);
    // A single picture can't show any progress, so such a plant grows by size. Two or more are
    // shown in turn.
    growBySprites = localGrowSprites.size() > 1;
    for (size_t i = 0; i < flowers.size(); ++i) {
        bag->LayFlower(i, *flowers[i]);
        if (!bag->flowersSpawner) continue;
        // The bag has one spawner for all its flowers, so the target must be set anew before each
        // item is made.
        bag->flowersSpawner->spawnTarget = flowers[i]->transform;
        bag->flowersSpawner->GenerateNewItem();
    }
    OnSeedPlanted();
}

// The list needs at least one picture, because BeginGrowing reads the first. With exactly one, the
// first call of Grow already ends the growth.
void KTESeedHole::PlantBush(const List<Ref<Sprite>>& pictures) {
    BeginGrowing(pictures);
    growBySprites = true;
    plantDefaultScale = {1, 1, 1};
    plant->transform->SetLocalScale(plantDefaultScale);
}

// Hides a flower that arrives while the plant is young, until EndGrowing shows it. Its rotation is
// set to zero meanwhile, and RemoveFlower gives it back. One value serves all flowers, and a
// flower with zero doesn't overwrite it.
void KTESeedHole::AdjustDraggable(KTDraggableObject* flower) {
    if (isGrown) return;
    if (flower->defaultRotation != 0) {
        flowerDefaultRotation = flower->defaultRotation;
        flower->defaultRotation = 0;
    }
    flower->SetActive(false);
}

void KTESeedHole::RemoveFlower(Object* sender, KTDraggableObject* flower) {
    if (flowerDefaultRotation != 0) flower->defaultRotation = flowerDefaultRotation;
    As<KTSocket>(sender)->Get<SpriteRenderer>()->SetSprite(nullptr);
}

// ---- growing

void KTESeedHole::BeginGrowing(const List<Ref<Sprite>>& pictures) {
    hasPlant = true;
    // A copy of the list, so the plant can go on growing after its bag is destroyed.
    localGrowSprites = pictures;
    currentGrowthSprite = 0;
    growth.StartOver();
    plant->gameObject->SetActive(true);
    plant->SetSprite(pictures[0]);
}

void KTESeedHole::Grow() {
    // A grown plant returns before the countdown is postponed, so water can't prolong its life.
    if (!hasPlant || isDead || isGrown) return;
    Postpone(kDyingTime, &Self::KillPlant);
    if (growBySprites)
        GrowBySprites();
    else
        GrowByScale();
}

// With four pictures and a limit of 60, the last one appears after at least 180 steps, and the
// next step ends the growth. A picture that is still jumping delays the following one.
void KTESeedHole::GrowBySprites() {
    plant->transform->SetLocalScale({1, 1, 1});
    bool grows = growth.ShowNext(plant.get(), localGrowSprites, currentGrowthSprite, spriteSwitchLimit, this,
                                 &Self::PlayGrownSound);
    if (!grows) EndGrowing();
}

// The flowers start only when the plant has its full height. From 0.5, at 0.01 a step, that takes
// about 50 steps. The first flower found at full width ends the growth for all, and EndGrowing
// evens out the others.
void KTESeedHole::GrowByScale() {
    if (Growth::Enlarge(plant->transform, growSpeed)) return;
    for (auto& flower : flowers) {
        if (!Growth::EnlargeFlower(flower->transform, growSpeed.y)) {
            EndGrowing();
            return;
        }
    }
}

void KTESeedHole::EndGrowing() {
    isGrown = true;
    for (auto& spot : flowers) {
        spot->transform->SetLocalScale({1, 1, 1});
        auto flower = spot->Get<KTSocket>()->FirstChild();
        if (!flower) continue;
        flower->SetScale({spot->FlipX() ? -1.f : 1, spot->FlipY() ? -1.f : 1});
        flower->SetActive(true);
        // ShowNext has already made the jump and the sound for each new picture, so only plants
        // that grow by size get them here.
        if (growBySprites) continue;
        Tween::PunchScale(spot, Growth::kJump);
        PlayGrownSound();
    }
}

// Ripe flowers can still be picked from a dead plant.
void KTESeedHole::KillPlant() {
    if (!hasPlant || isDead) return;
    if (!IsRoomShown()) {  // no plant dies while the player is away
        After(kDyingTime, &Self::KillPlant);
        return;
    }
    if (isGrown)
        plant->SetEnabled(false);
    else
        plant->gameObject->SetActive(false);
    deadPlant->SetActive(true);
    Listen(deadPlant->OnPointerUp, &Self::RemoveDeadPlant);
    isDead = true;
}

void KTESeedHole::RemoveDeadPlant() {
    // Unlisten comes first, so that more taps during the half second before ResetPlant do nothing.
    Unlisten(deadPlant->OnPointerUp, &Self::RemoveDeadPlant);
    if (auto dust = deadPlant->Within<KTEInstantiateParticleSystem>()) Effect(dust).Play();
    PlaySoundHere(removeDeadPlantSound);
    clearing.Begin(this, 0.5f, &Self::ResetPlant);
}

void KTESeedHole::ResetPlant() {
    // A countdown left over from this plant would otherwise kill the next one too early.
    CancelAfter(&Self::KillPlant);
    hasPlant = isDead = isGrown = growBySprites = false;
    currentGrowthSprite = 0;
    growth.StartOver();
    plant->transform->SetLocalScale(plantDefaultScale);
    for (auto& spot : flowers) {
        spot->transform->SetLocalScale(flowersDefaultScale);
        Ref<KTDraggableObject> left = spot->Get<KTSocket>()->FirstChild();
        if (!left) continue;
        left->SetActive(true);
        left->DestroyMe();
    }
    flowerDefaultRotation = 0;
    // KillPlant turns off only the picture of a ripe plant. Without this line the next plant in
    // the hole would be invisible.
    plant->SetEnabled(true);
    plant->gameObject->SetActive(false);
    deadPlant->SetActive(false);
}

// A young plant that has lost its flowers would never have any. Bushes have none and stay.
void KTESeedHole::WhenPaused() {
    constexpr size_t kEnough = 3;
    // Flowers on a young plant are inactive, so they must be included. A plant with five spots
    // needs three flowers to stay, one with two spots needs both. Without spots the limit is zero
    // and never undercut.
    size_t flowersLeft = gameObject->AllWithin<KTDraggableObject>(Inactive::Include).size();
    if (hasPlant && !isGrown && flowersLeft < std::min(flowers.size(), kEnough)) ResetPlant();
}
