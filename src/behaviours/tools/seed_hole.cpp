/*
 * Takes a plot through digging, planting, growing, withering and clearing, with isPlowed,
 * hasPlant, isGrown and isDead as its state. PlantSeed copies the sprites from a bag and has its
 * spawner make the flowers, which AdjustDraggable hides in their sockets. Grow then advances by
 * sprites or by scale until EndGrowing shows them. The KillPlant timer starts over with each step
 * that Grow accepts, and ResetPlant cancels it and returns the plot to having no plant.
 */
#include "behaviours/tools/seed_hole.h"

#include "engine/animate/tween.h"

DESCRIBE(KTESeedHole, plantPreview, flowersPreview, plant, flowers, localGrowSprites, flowerDefaultRotation, isPlowed,
         hasPlant, dirt, clickable, digHoleSound, growBySprites, isGrown, isDead, plantDefaultScale,
         flowersDefaultScale, growSpeed, deadPlant, grownSound, removeDeadPlantSound, currentGrowthSprite,
         isReceivingSeeds, spriteSwitchLimit);

static constexpr float kDyingTime = 120;  // seconds after the last water
static const Vector3 kJump{1.5f, 1.5f, 0};
// The event is static and outlives the single holes, so its listeners are dropped at a reset.
static const AtReset forgetListeners([] { KTESeedHole::OnSeedPlanted.Clear(); });

void KTESeedHole::Start() {
    Listen(clickable->OnPointerDown, &Self::HandleTap);
    Listen(deadPlant->OnPointerUp, &Self::RemoveDeadPlant);
    for (auto& flower : flowers) {
        Listen(flower->Get<KTSocket>()->OnReceivedObject, &Self::AdjustDraggable);
        Listen(flower->Get<KTSocket>()->OnRemovedObject, &Self::RemoveFlower);
    }
    dirt->SetEnabled(!isPlowed);
    isReceivingSeeds = false;  // whoever was planting when the room was saved doesn't go on
    // The time already passed isn't kept: a loaded plant gets the full 120 seconds again.
    if (hasPlant && !isDead) After(kDyingTime, &Self::KillPlant);
}

void KTESeedHole::HandleTap() {
    // A plant that is still growing can be dug up by a tap, but a grown one, or a hole being sown,
    // ignores it.
    if (isPlowed && (isGrown || isReceivingSeeds)) return;
    isPlowed ? UnPlow() : Plow();
    PlaySoundHere(digHoleSound);
}

void KTESeedHole::Plow() {
    isPlowed = true;
    Get<KTSocket>()->maxAcceptedItems = 3;
    dirt->SetEnabled(false);
}

void KTESeedHole::UnPlow() {
    isPlowed = false;
    Get<KTSocket>()->maxAcceptedItems = 0;
    dirt->SetEnabled(true);
    if (hasPlant) ResetPlant();
}

void KTESeedHole::PlantSeed(KTESeedBag* bag) {
    localGrowSprites = bag->growSprites;
    currentGrowthSprite = currentGrowValue = 0;
    // With a single sprite there is nothing to switch to, so the plant grows by scale.
    growBySprites = localGrowSprites.size() > 1;
    plant->gameObject->SetActive(true);
    // The bag needs at least one sprite, since at(0) throws on an empty list.
    plant->SetSprite(localGrowSprites.at(0));
    if (growBySprites) plant->transform->SetLocalScale({1, 1, 1});
    for (size_t i = 0; i < flowers.size(); ++i) {
        bag->LayFlower(i, *flowers[i]);
        bag->flowersSpawner->spawnTarget = flowers[i]->transform;
        bag->flowersSpawner->GenerateNewItem();
    }
    isReceivingSeeds = false;
    hasPlant = true;
    // Comes last, so that listeners find hasPlant already set.
    OnSeedPlanted();
}

void KTESeedHole::AdjustDraggable(Object*, KTDraggableObject* flower) {
    if (isGrown) return;
    // A flower with a defaultRotation of 30 waits with 0, and RemoveFlower gives it the 30 back. A
    // flower put onto a grown plant never gets here and stays visible.
    if (flower->defaultRotation != 0) flowerDefaultRotation = std::exchange(flower->defaultRotation, 0);
    flower->SetActive(false);
}

void KTESeedHole::RemoveFlower(Object* sender, KTDraggableObject* flower) {
    if (flowerDefaultRotation != 0) flower->defaultRotation = flowerDefaultRotation;
    As<KTSocket>(sender)->Get<SpriteRenderer>()->SetSprite(nullptr);
}

// ------------------------------------------------------------------------------------------------------------- growing

void KTESeedHole::Grow() {
    // A grown plant takes no more steps, so the timer of its last one runs on and it withers.
    if (!hasPlant || isDead || isGrown) return;
    CancelAfter(&Self::KillPlant);
    After(kDyingTime, &Self::KillPlant);
    growBySprites ? GrowBySprites() : GrowByScale();
}

void KTESeedHole::GrowBySprites() {
    if (currentGrowthSprite + 1 >= int(localGrowSprites.size())) return EndGrowing();
    // Steps are still counted while a jump plays, but the switch waits for its end. With three
    // sprites and a limit of 60, steps 60 and 120 switch the sprite, and step 121 ends the growth.
    if (++currentGrowValue < spriteSwitchLimit || jump) return;
    currentGrowValue = 0;
    plant->SetSprite(localGrowSprites[++currentGrowthSprite]);
    jump = Tween::PunchScale(plant, kJump, 0.5f).Then(this, &Self::PlayGrownSound);
}

void KTESeedHole::GrowByScale() {
    Vector3 size = plant->transform->LocalScale();
    // The stem grows first: from a y of 0.5 at the default 0.01 that takes about 50 steps. Only
    // then do the flowers grow.
    if (size.y < 1) return plant->transform->SetLocalScale(size + growSpeed);
    for (auto& flower : flowers) {
        size = flower->transform->LocalScale();
        // The first flower found at full size ends the growth, and EndGrowing sets them all to 1.
        if (size.x >= 1) return EndGrowing();
        flower->transform->SetLocalScale(size + Vector3(growSpeed.y, growSpeed.y, 0));
    }
}

void KTESeedHole::EndGrowing() {
    isGrown = true;
    for (auto& spot : flowers) {
        spot->transform->SetLocalScale({1, 1, 1});
        auto flower = spot->Get<KTSocket>()->FirstChild();
        if (!flower) continue;
        // The spot mirrors its sprite by flipping, the flower by a negative scale: a spot with
        // FlipX gives {-1, 1}.
        flower->SetScale({spot->FlipX() ? -1.f : 1, spot->FlipY() ? -1.f : 1});
        flower->SetActive(true);
        // A plant that grows by sprites has already jumped and sounded at each switch.
        if (growBySprites) continue;
        Tween::PunchScale(spot, kJump);
        PlayGrownSound();
    }
}

void KTESeedHole::KillPlant() {
    plant->gameObject->SetActive(false);
    deadPlant->SetActive(true);
    // hasPlant stays true, so CanBePlanted refuses new seeds until ResetPlant has run.
    isDead = true;
}

void KTESeedHole::RemoveDeadPlant() {
    if (auto dust = deadPlant->Below<KTEInstantiateParticleSystem>()) Effect(dust).Play();
    PlaySoundHere(removeDeadPlantSound);
    // Several quick taps lead to one reset, half a second after the last.
    CancelAfter(&Self::ResetPlant);
    After(0.5f, &Self::ResetPlant);
}

void KTESeedHole::ResetPlant() {
    // Otherwise the old timer could kill the next plant in this hole.
    CancelAfter(&Self::KillPlant);
    hasPlant = isDead = isGrown = growBySprites = false;
    currentGrowthSprite = currentGrowValue = 0;
    plant->transform->SetLocalScale(plantDefaultScale);
    for (auto& spot : flowers) {
        spot->transform->SetLocalScale(flowersDefaultScale);
        Ref<KTDraggableObject> left = spot->Get<KTSocket>()->FirstChild();
        if (!left) continue;
        left->SetActive(true);
        left->DestroyMe();
    }
    flowerDefaultRotation = 0;
    plant->gameObject->SetActive(false);
    deadPlant->SetActive(false);
}

// A plant without its flowers would never have any; a bush has none.
void KTESeedHole::BeforeSave() {
    if (hasPlant && !isGrown && !flowers.empty() &&
        gameObject->AllBelow<KTDraggableObject>(Inactive::Include).size() <= 2)
        ResetPlant();
}
