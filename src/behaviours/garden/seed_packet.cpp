/*
 * Lets a packet of seeds plant a sprout in a free bed, and shows beforehand how it will look
 * there. A press puts previews on the free beds, and a release hides them again. When a bed
 * receives the packet, one seed is taken off and YMove tilts it, creates the sprout and then
 * discards or destroys the packet. The planting handle marks that time, so that WhenPaused can
 * break it off. The previews outlive a single press and are shared by the packets.
 */
#include "behaviours/garden/seed_packet.h"

#include "behaviours/garden/sprout.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/machine/state_machine.h"

DESCRIBE(KTESeeds, seedingSound, flower, container, shaderMat, plant, draggableFlower, growSprites, seedParticle,
         boomParticle, boomSound, isBush, numberOfSeeds)
    .ContentOnly({"numberOfSeeds"});

namespace {
// A plant that shows how the soil will look. Packets with the same kind of plant share it.
struct PlantPreview {
    Ref<KTSocket> bed;
    bool isBush;
    Ref<GameObject> plant;
};
List<PlantPreview> previews;
const AtReset forgetPreviews([] { previews.clear(); });
}  // namespace

void KTESeeds::Start() {
    seeding = LoopSound(seedingSound);
    full = numberOfSeeds;
    Listen(Draggable()->OnDestroyEvent, &Self::Fill);
    if (!plant)
        LogError("Please check the place of the template. His place should be inside the Constant Assets folder.",
                 this);
}

GameObject* KTESeeds::PreviewIn(KTSocket* bed) {
    // Beds and previews can be destroyed while the list lives on, so dead entries are dropped
    // before any is compared.
    std::erase_if(previews, [](auto& preview) { return !preview.bed || !preview.plant; });
    // Two flower packets get the same preview on a bed, whatever their flowers are, so
    // OnPointerDown sets the flowers each time. A bush packet gets a second preview there.
    for (auto& preview : previews)
        if (preview.bed == bed && preview.isBush == isBush) return preview.plant;
    auto copy = Instantiate(plant.get(), bed->transform);  // as large as the plant will be
    copy->hideFlags |= GameObject::DontSave;
    copy->transform->SetLocalPosition({});
    // The copy has a KTESprout of its own. If it stayed below the bed, IsFree would take the bed
    // for planted. It is placed first, while its position still counts from the bed.
    copy->transform->SetParent(bed->transform->Parent());
    auto sprout = copy->Get<KTESprout>();
    if (sprout->growThis) sprout->growThis->SetLocalScale({1, 1, 1});
    if (!isBush) sprout->SetFlowerScaleToOne();
    // A preview must keep its full size, so the machine that would let it grow is turned off.
    if (auto growing = copy->Get<StateMachineFSM>()) growing->SetEnabled(false);
    for (auto* picture : copy->AllWithin<Renderer>(Inactive::Include)) picture->SetSharedMaterial(shaderMat);
    copy->SetActive(false);
    previews.push_back({bed, isBush, copy});
    return copy;
}

// Whatever the packet leaves empty stays as it is in the plant template. A bush takes only the
// pictures.
void KTESeeds::SetUp(KTESprout* sprout) const {
    if (!growSprites.empty()) sprout->growSprites = growSprites;
    if (isBush) return;
    if (flower) sprout->SetFlowerSprites(flower);
    if (draggableFlower) sprout->draggable = draggableFlower;
}

// A bed is free if it has the packet's tag, accepts items at all and holds no sprout. KTESeedHole
// sets the limit to zero when it is filled in, so undug soil is never free.
bool KTESeeds::IsFree(const KTSocket* bed) const {
    return bed->socketTag == container.socketTag && bed->maxAcceptedItems != 0 && !bed->Within<KTESprout>();
}

void KTESeeds::OnPointerDown(Vector2) {
    if (!plant) return;
    // Loops over a copy of the list, because PreviewIn creates objects on the way and these could
    // bring sockets of their own.
    for (auto* bed : std::vector(KTSocket::sockets)) {
        if (!bed->ActiveAndEnabled() || !IsFree(bed)) continue;
        auto* preview = PreviewIn(bed);
        if (!isBush && flower) preview->Get<KTESprout>()->SetFlowerSprites(flower);
        if (auto group = preview->Get<SortingGroup>()) group->SetSortingOrder(bed->SortingOrder() + 1);
        preview->SetActive(true);
        shown.push_back(preview);
    }
}

void KTESeeds::OnPointerUp(Vector2) {
    for (auto& preview : std::exchange(shown, {})) SetShown(preview, false);
}

void KTESeeds::OnOverSocketHold(KTSocket* socket) {
    if (!IsFree(socket)) return;
    Draggable()->Sprites()->SetLocalRotation(container.rotate);
    SetWorldPosition(socket->WorldPosition() + container.offset);
}

// Once the sprout stands, the bed isn't free and this does nothing. Straighten turns the packet
// back instead.
void KTESeeds::OnOverSocketExit(KTSocket* socket) {
    if (IsFree(socket)) Draggable()->Sprites()->SetLocalRotation(0);
}

void KTESeeds::OnOverSocketRecieve(KTSocket* socket) {
    if (socket->socketTag != container.socketTag) return;
    // The bed can't be used, so the packet is sent away before a seed is counted.
    if (!IsFree(socket) || !plant) {
        socket->Discard(Draggable());
        return;
    }
    Draggable()->Physics()->DraggableCollider()->SetEnabled(false);
    --numberOfSeeds;
    planting = StartRoutine(YMove(socket));
}

// After 0.6 seconds of tilting the sprout is created, which makes the bed occupied from then on.
// The boom follows 1.5 seconds later. The bed and the sprout are held as Ref because the routine
// waits in between.
Routine KTESeeds::YMove(Ref<KTSocket> bed) {
    auto thing = Draggable();
    auto sprites = thing->Sprites();
    Tween::MoveBy(sprites, OnlyY(0.7f), 0.6f).Local();
    co_await Tween::RotateTo(sprites, 130, 0.6f).Local();
    Ref<KTESprout> sprout = Instantiate(plant.get(), bed->transform)->Get<KTESprout>();
    sprout->transform->SetLocalPosition({});
    sprout->SetLocalRotation(0);
    SetUp(sprout);
    seedParticle.Play();
    seeding.Play();
    co_await Seconds(1.5f);

    if (auto group = GetFrom<SortingGroup>(sprout)) group->SetSortingOrder(bed->SortingOrder() + 1);
    seeding.Stop();
    PlaySound(boomSound);
    boomParticle.Play();
    // OnOverSocketRecieve has already lowered the count, so a packet with three seeds is used up
    // in its third planting. A packet without a boom effect counts as used up after its first.
    bool isUsedUp = numberOfSeeds <= 0 || !boomParticle;
    if (isUsedUp && boomParticle.System()) {
        sprites->DisableAll();
        // The packet must outlast its own effect, so it only hides its sprites until the particles
        // are done.
        co_await Seconds(boomParticle.System()->duration);
        sprites->EnableAll();
    }
    // Cleared before the packet is put away, so that a pause from now on doesn't break off a
    // planting that is over.
    planting = {};
    Straighten();
    if (isUsedUp) {
        Draggable()->DestroyMe();
    } else if (auto socket = thing->CurrentSocketParent()) {
        socket->Discard(thing);
    }
}

void KTESeeds::Straighten() {
    auto sprites = Draggable()->Sprites();
    // A tween that is still running would move the sprites away again after they are put straight.
    Tween::Stop(sprites);
    sprites->SetLocalPosition({});
    sprites->SetLocalRotation(0);
    Draggable()->Physics()->DraggableCollider()->SetEnabled(true);
    Draggable()->Physics()->UpdateColliders();
}

// Breaks off a planting instead of finishing it. The packet is destroyed whatever its count is,
// and a sprout stays behind only if the tilting was over.
void KTESeeds::WhenPaused() {
    if (!planting) return;
    planting.Stop();
    seeding.Stop();
    seedParticle.Stop();
    boomParticle.Stop();
    Draggable()->Sprites()->EnableAll();
    Straighten();
    Draggable()->DestroyMe();
}

namespace {

// Stands beside the spawner of seed packets, and refills the packets that come back.
class KTCSeedRespawnFixer : public KTBehaviour {
    COMPONENT(KTCSeedRespawnFixer, KTBehaviour)
    int originalNumberOfSeeds = 0;

    void Start() override {
        // A constant spawner goes before a click spawner if both are there. With neither, nothing
        // is refilled.
        Ref<KTSpawnerBase> spawner = Get<KTConstantSpawner>();
        if (!spawner) spawner = Get<KTClickSpawner>();
        if (spawner) Listen(spawner->OnDraggableSpawned, &Self::HandleSpawned);
    }

    void HandleSpawned(KTDraggableObject* packet) {
        // Replaces whatever count the packet brings along. With 5 here, a packet that comes back
        // with one seed can be planted five times again.
        if (auto seeds = packet->Get<KTESeeds>()) seeds->numberOfSeeds = originalNumberOfSeeds;
    }
};
DESCRIBE(KTCSeedRespawnFixer, originalNumberOfSeeds);

}  // namespace
