/*
 * Shows the grown plant in the holes that can take the bag while a finger holds it, and plays the
 * planting once a hole's socket receives it. Control then runs from OnOverSocketRecieve through
 * AnimateSeedBag and Sow to the hole's PlantSeed, and ends in Finish, which destroys the bag or
 * parks it far below the rooms. The planting handle tells whether this is under way, so that
 * BeforeSave can jump to the end. Bag and hole share isReceivingSeeds, which reserves the soil and
 * keeps Sow from planting twice.
 */
#include "behaviours/garden/seed_bag.h"

#include "behaviours/garden/seed_hole.h"
#include "behaviours/toolkit/beckon.h"
#include "core/objects/share_item.h"
#include "core/persistence/sharing.h"
#include "engine/animate/tween.h"

DESCRIBE(KTESeedBag, flowerSprite, growSprites, plantSetup, flowersSetup, flowersSpawner, seedBagSocketTag,
         seedingSound, boomSound, seedParticle, boomParticle);
METHODS(KTESeedBag, ShowPreview, HidePreview);

static constexpr int kFlowers = 3;         // on a plant
static constexpr float kOutOfSight = -50;  // below all rooms

static Ref<Sprite> GrownPlant(const List<Ref<Sprite>>& growSprites) {
    return growSprites.empty() ? nullptr : growSprites.back();
}

void KTESeedBag::Awake() {
    // The loops here and in LayFlower use these entries without a null check. LayFlower's numbers
    // count only the entries that remain.
    std::erase(flowersSetup, nullptr);
    if (plantSetup) plantSetup->SetSprite(GrownPlant(growSprites));
    for (auto& flower : flowersSetup) flower->SetSprite(flowerSprite);
    if (flowersSpawner) Listen(flowersSpawner->OnDraggableAdded, &Self::HandleSpawnerRefill);
    Listen(KTSharing::Instance()->onAfterLoad, &Self::HandleOnAfterLoad);
}

void KTESeedBag::WhenLoaded() {
    if (flowersSpawner) flowersSpawner->runsOut = HasOnePlant();
    HandleSpawnerRefill();
}

// Leaves out whether the soil is dug, because BeckonWithSoil needs the undug holes that would fit.
// PlantAreas adds that test through CanBePlanted.
bool KTESeedBag::FitsInto(const KTESeedHole& hole) const {
    auto socket = hole.Get<KTSocket>();
    return socket && socket->socketTag == seedBagSocketTag.socketTag &&
           !socket->draggableIgnoreInterogations.Invoke(Get<KTDraggableObject>().get(), socket->WorldPosition());
}

List<KTESeedHole*> KTESeedBag::PlantAreas() const {
    auto holes = GameObject::FindAll<KTESeedHole>();
    std::erase_if(holes, [&](auto* hole) { return !hole->CanBePlanted() || !FitsInto(*hole); });
    return holes;
}

// The flower picture is set in any case, but a spot without a counterpart keeps its own place.
// With two entries in flowersSetup, spots 0 and 1 are moved and turned, and spot 2 stays where it
// is.
void KTESeedBag::LayFlower(size_t number, SpriteRenderer& spot) const {
    spot.SetSprite(flowerSprite);
    if (number >= flowersSetup.size()) return;
    auto& setup = flowersSetup[number];
    spot.SetFlip(setup->FlipX(), setup->FlipY());
    spot.transform->SetLocalPosition(setup->transform->LocalPosition());
    spot.transform->SetLocalRotation(setup->transform->LocalRotation());
}

void KTESeedBag::ShowPreview() {
    Every(0.2f, 2, &Self::BeckonWithSoil);
    for (auto* hole : PlantAreas()) {
        allSeedHoles.push_back(hole);
        hole->plantPreview->SetSprite(GrownPlant(growSprites));
        for (size_t i = 0; i < hole->flowersPreview.size(); ++i)
            if (auto& flower = hole->flowersPreview[i]) LayFlower(i, *flower);
        hole->plantPreview->gameObject->SetActive(true);
    }
}

// Soil must be dug before it can take seeds, so it beckons first.
void KTESeedBag::BeckonWithSoil() {
    for (auto* hole : GameObject::FindAll<KTESeedHole>())
        if (!hole->isPlowed && hole->IsRoomShown() && FitsInto(*hole)) Beckon(hole->dirt);
}

// Works from the remembered holes instead of asking PlantAreas again: a hole that has just
// received the bag can't be planted any more, so it would be missing there and its preview would
// stay visible.
void KTESeedBag::HidePreview() {
    CancelAfter(&Self::BeckonWithSoil);
    for (auto& hole : std::exchange(allSeedHoles, {}))
        if (hole) hole->plantPreview->gameObject->SetActive(false);
}

void KTESeedBag::OnOverSocketHold(KTSocket* socket) {
    auto hole = socket->Within<KTESeedHole>();
    if (!hole || !hole->CanBePlanted() || socket->socketTag != seedBagSocketTag.socketTag) return;
    SetLocalRotation(seedBagSocketTag.rotate);
    SetWorldPosition(socket->WorldPosition() + seedBagSocketTag.offset);
}

void KTESeedBag::OnOverSocketExit(KTSocket* socket) {
    if (socket->socketTag == seedBagSocketTag.socketTag) SetLocalRotation(0);
}

bool KTESeedBag::RefusesSocket(KTSocket* socket) {
    auto soil = socket->Get<KTESeedHole>();
    return soil && !soil->CanBePlanted();
}

void KTESeedBag::OnOverSocketRecieve(KTSocket* socket) {
    holeBeingPlanted = socket->Get<KTESeedHole>();
    if (!holeBeingPlanted || socket->socketTag != seedBagSocketTag.socketTag) return;
    // From here CanBePlanted is false, so the hole refuses other bags, and a tap can't fill it in
    // during the animation.
    holeBeingPlanted->isReceivingSeeds = true;
    SetLocalRotation(seedBagSocketTag.rotate);
    planting = StartRoutine(AnimateSeedBag());
}

// Seeds start to fall after 0.5 seconds, the plant is sown at 0.9 and the boom comes at 2.0, when
// the lift has ended too. The collider is off throughout, and Finish turns it on again.
Routine KTESeedBag::AnimateSeedBag() {
    auto thing = Draggable();
    thing->Physics()->DraggableCollider()->SetEnabled(false);
    thing->StopFalling();
    thing->SetSortingOrder(thing->SortingOrder() + 1);
    Tween::MoveBy(this, OnlyY(0.5f), 2).Local().Ease(Ease::OutElastic);
    Tween::RotateTo(this, 130, 1).Local();
    co_await Seconds(0.5f);
    seedParticle.Play();
    PlaySoundHere(seedingSound);
    co_await Seconds(0.4f);
    Sow();
    co_await Seconds(1.1f);
    boomParticle.Play();
    PlaySoundHere(boomSound);
    thing->Sprites()->MainSprite()->SetEnabled(false);
    co_await Seconds(boomParticle.System() ? boomParticle.System()->duration : 0);
    planting = {};
    Finish();
}

// PlantSeed clears isReceivingSeeds, so a save at 1.5 seconds, after the animation has sown,
// plants nothing more when BeforeSave calls this again.
void KTESeedBag::Sow() {
    if (holeBeingPlanted && holeBeingPlanted->isReceivingSeeds) holeBeingPlanted->PlantSeed(this);
}

// An empty bag is put out of sight until all its flowers are back.
void KTESeedBag::Finish() {
    auto thing = Draggable();
    // BeforeSave can get here in the middle of the lift and turn. Tweens that went on would
    // overwrite the rotation set next.
    Tween::Stop(this);
    SetLocalRotation(0);
    thing->Sprites()->MainSprite()->SetEnabled(true);
    thing->Physics()->DraggableCollider()->SetEnabled(true);
    if (holeBeingPlanted) holeBeingPlanted->Get<KTSocket>()->Discard(thing);
    MoveOutOfSight();
    auto item = Get<KTShareItem>();
    // Only a spent bag that belongs to this game waits out of sight. One with flowers to spare, or
    // one from another game, is destroyed.
    if (!IsSpent() || (item && !item->IsFromThisGame())) Draggable()->DestroyMe();
}

// A planting that is under way is finished at once.
void KTESeedBag::BeforeSave() {
    if (!planting) return;
    planting.Stop();
    planting = {};
    Sow();
    Finish();
}

bool KTESeedBag::HasOnePlant() const {
    return flowersSpawner && int(flowersSpawner->prefabsToSpawn.size()) <= kFlowers;
}

// With three flowers of which two are available, the bag is spent until the third is back. With
// six flowers it is never spent, since HasOnePlant is false.
bool KTESeedBag::IsSpent() const {
    return HasOnePlant() && flowersSpawner->AvailItemsCount() < int(flowersSpawner->prefabsToSpawn.size());
}

void KTESeedBag::MoveOutOfSight() {
    Draggable()->StopFalling();
    Draggable()->Physics()->SetKinematic(true);
    // The test keeps a repeated call from sinking the bag further: from a height of 3 it goes to
    // -97, and there it stays.
    if (WorldPosition().y > kOutOfSight) SetWorldPositionY(WorldPosition().y - 100);
}

// A bag out of sight comes back once its flowers are back. A bag in a hand or on its shelf stays there.
void KTESeedBag::HandleSpawnerRefill() {
    bool isAside = WorldPosition().y < kOutOfSight && !Draggable()->HaveASocketParent();  // the menu is there too
    if (isAside && !IsSpent()) Draggable()->DestroyMe();
}

void KTESeedBag::HandleOnAfterLoad() {
    auto item = Get<KTShareItem>();
    if (!planting && IsSpent() && (!item || item->IsFromThisGame())) MoveOutOfSight();
}
