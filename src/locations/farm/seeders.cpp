/*
 * Takes seeds into a tractor's tool and plants them in the beds it meets, in one class for bags
 * and in another for packets. In both, a socket reports what was dropped in, TakeIn shrinks it
 * there, and HideIn then moves it, inactive, below the seeder. GiveBack destroys it when it is
 * used up or replaced. Sowing doesn't wait for the shrinking. The bag seeder counts the seeds
 * itself and queues beds for a short delay, while the packet seeder plants at once and keeps the
 * count in the packet.
 */
#include "locations/farm/seeders.h"

#include "behaviours/food/food_item.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

DESCRIBE(KTCNewSeeder, attached, numberOfSeeds, currentSeedBag, seedBagImage, seedParticle, flowersSpawner,
         exampleDraggable);
DESCRIBE_WITH_UNUSED(KTCSeeder, container, seedParticle, UNUSED_FIELD(Effect, seedBoxParticle), numberOfSeeds, attached,
                     sowsByItself)
    .ContentOnly({"sowsByItself"});
METHODS(KTCNewSeeder, PreviewPlants, AddPlant);
METHODS(KTCSeeder, PreviewPlants, AddPlant);
// Under this name content sets the state, while the C++ method IsPlanting() only reads it.
METHOD_AS(KTCSeeder, IsPlanting, [](KTCSeeder& seeder, bool planting) { seeder.SetPlanting(planting); });

static constexpr int kSeeds = 10;                  // in a bag
static constexpr float kShrink = 2, kFall = 0.4f;  // seconds

// Bags and packets shrink in the seeder's socket, and are then hidden in the seeder until they are empty.
template <class Seeder>
static void TakeIn(Seeder* seeder, KTDraggableObject* seeds, void (Seeder::*whenSmall)()) {
    // Without its collider the thing can't be grabbed while it shrinks. HideIn switches the
    // collider on again.
    seeds->Physics()->DraggableCollider()->SetEnabled(false);
    Tween::ScaleTo(seeds, {0, 0}, kShrink).Local().Then(seeder, whenSmall);
}

static void HideIn(const KTBehaviour* seeder, const Ref<KTSocket>& socket) {
    auto seeds = socket->FirstChild();
    if (!seeds) return;
    // The tween has to end before the scale goes back to 1, or it could write its own scale over
    // it.
    Tween::Stop(seeds);
    socket->ForceRemove(seeds);
    seeds->StopFalling();
    seeds->Physics()->SetKinematic(true);
    seeds->Physics()->DraggableCollider()->SetEnabled(true);
    seeds->SetScale({1, 1});
    seeds->transform->SetParent(seeder->transform);
    seeds->SetActive(false);
}

// HideIn leaves the seeds inactive, so they are made active again before DestroyMe runs on them.
static void GiveBack(const Ref<KTDraggableObject>& seeds) {
    seeds->SetActive(true);
    seeds->DestroyMe();
}

// ---- from bags

void KTCNewSeeder::Start() {
    flowersSpawner = Within<KTClickSpawner>();
    if (flowersSpawner) {
        Listen(flowersSpawner->OnDraggableAdded, &Self::HandleSpawnerRefill);
        Listen(flowersSpawner->OnDraggableSpawned, &Self::CopyExampleTo);
    }
    socket = Within<KTSocket>();
    Listen(socket->OnReceivedObject, &Self::HandleReceived);
}

void KTCNewSeeder::PreviewPlants(bool show) {
    if (!currentSeedBag) return;
    // Hiding first means that a repeated call with true starts from a clean state, and that an
    // empty seeder shows nothing.
    currentSeedBag->HidePreview();
    if (show && numberOfSeeds > 0) currentSeedBag->ShowPreview();
}

void KTCNewSeeder::HandleReceived(KTDraggableObject* thing) {
    auto bag = thing->Get<KTESeedBag>();
    if (!bag) {
        socket->Discard(thing);
        return;
    }
    // The same bag may arrive again and must then survive. Another bag replaces the old one, whose
    // remaining seeds are lost.
    if (currentSeedBag != bag) GiveBagBack(currentSeedBag);
    numberOfSeeds = kSeeds;
    currentSeedBag = bag;
    auto fruits = bag->flowersSpawner ? bag->flowersSpawner->poolTransform : nullptr;
    // The first fruit in the pool of the bag's spawner, active or not, is the model for
    // CopyExampleTo. It is null if the bag has no spawner or the pool is empty, and then spawned
    // fruits keep their own look.
    exampleDraggable = fruits ? fruits->gameObject->Within<KTDraggableObject>(Inactive::Include) : nullptr;
    PlaySoundHere(bag->seedingSound);
    if (seedBagImage) seedBagImage->SetSprite(thing->Sprites()->MainSprite()->GetSprite());
    TakeIn(this, thing, &Self::HandleAfterReceive);
}

void KTCNewSeeder::HandleAfterReceive() { HideIn(this, socket); }

void KTCNewSeeder::GiveBagBack(const Ref<KTESeedBag>& bag) {
    if (!bag) return;
    bag->HidePreview();
    GiveBack(bag->Draggable());
}

void KTCNewSeeder::AddPlant(KTSocket* bed) {
    if (!bed) return;  // content has called it without one
    auto hole = bed->Get<KTESeedHole>();
    // Beds in the queue already have a claim on a seed, although numberOfSeeds drops only in
    // SowBeds. With 3 seeds left and 3 beds waiting, 3 <= 3 turns a fourth bed away.
    if (!hole || !hole->CanBePlanted() || !currentSeedBag || numberOfSeeds <= int(bedsToSow.size())) return;
    hole->isReceivingSeeds = true;
    bedsToSow.push_back(hole);
    seedParticle.Play();
    PlaySoundHere(currentSeedBag->seedingSound);
    After(kFall, &Self::SowBeds);
}

void KTCNewSeeder::SowBeds() {
    // The queue is emptied before the loop, so a bed is sown once even if SowBeds is called again,
    // by a later timer or before a save. Such a call finds an empty list and does nothing.
    for (auto& hole : std::exchange(bedsToSow, {})) {
        // The bag can become null within this loop, when an earlier bed took the last seed.
        if (!hole || !currentSeedBag) continue;
        // The fruits look like those of the bag, but come from the seeder's spawner, which has enough for ten beds.
        auto bagSpawner = currentSeedBag->flowersSpawner;
        if (flowersSpawner) currentSeedBag->flowersSpawner = flowersSpawner;
        hole->PlantSeed(currentSeedBag);
        // The bag gets its own spawner back after each bed, because HandleReceived looks there for
        // the example fruit.
        currentSeedBag->flowersSpawner = bagSpawner;
        if (--numberOfSeeds > 0) continue;
        // The field is cleared before the bag is destroyed, so AddPlant and PreviewPlants find no
        // bag from here on.
        GiveBagBack(std::exchange(currentSeedBag, nullptr));
        if (seedBagImage) seedBagImage->SetSprite(nullptr);
    }
}

// The queue isn't among the described fields, so beds still waiting for their seeds are sown
// before the state is saved.
void KTCNewSeeder::BeforeSave() { SowBeds(); }

static void CopyLook(KTDraggableObject& fruit, KTDraggableObject& example) {
    fruit.gameObject->name = example.GetName();
    fruit.recalcCollider = example.recalcCollider;
    ShowPicture(&fruit, example.Sprites()->MainSprite()->GetSprite());
    fruit.draggableOffset = example.draggableOffset;
    fruit.draggableScale = example.draggableScale;
    fruit.draggableRotation = example.draggableRotation;
    fruit.defaultRotation = example.defaultRotation;
    fruit.dropSound = example.dropSound;
    fruit.pointerDown = example.pointerDown;
    fruit.pointerHold = example.pointerHold;
    fruit.pointerUp = example.pointerUp;
    fruit.socketTags = example.socketTags;
    fruit.hoverTags = example.hoverTags;
    fruit.canBeDestroyed = example.canBeDestroyed;
}

// The current state and the cooked flag go along too, so a fruit starts at the same stage as its
// example.
static void CopyLook(KTEFoodItem& food, const KTEFoodItem& example) {
    food.foodSprite = example.foodSprite;
    food.shrink = example.shrink;
    food.eatParticleColor = example.eatParticleColor;
    food.consumeDelay = example.consumeDelay;
    food.foodSprites = example.foodSprites;
    food.currentState = example.currentState;
    food.eatOnlyIfCooked = example.eatOnlyIfCooked;
    food.canTakeWith = example.canTakeWith;
    food.cookType = example.cookType;
    food.isCooked = example.isCooked;
    food.respawnFull = example.respawnFull;
    food.isOnlyFood = example.isOnlyFood;
    food.destroyAfterLastState = example.destroyAfterLastState;
    food.generalConsumeSound = example.generalConsumeSound;
    food.customConsumeSound = example.customConsumeSound;
    food.stopPlayingSound = example.stopPlayingSound;
}

void KTCNewSeeder::CopyExampleTo(KTDraggableObject* fruit) {
    auto food = fruit->Get<KTEFoodItem>();
    auto model = GetFrom<KTEFoodItem>(exampleDraggable);
    // A fruit that can be eaten by itself must not stay so when the example is no food, so its
    // component is switched off. It is switched on again, or added below, when the example is
    // food.
    if (food) food->SetEnabled(bool(model));
    if (!exampleDraggable) return;
    CopyLook(*fruit, *exampleDraggable);
    if (!model) return;
    if (!food) food = fruit->gameObject->Add<KTEFoodItem>();
    CopyLook(*food, *model);
}

void KTCNewSeeder::HandleSpawnerRefill() {
    // Makes up for the fruit that was added: 9 becomes 10. A negative count stays as it is, since
    // -1 would otherwise turn into 0.
    if (flowersSpawner->itemsLeft >= 0) ++flowersSpawner->itemsLeft;
}

// ---- from packets

void KTCSeeder::Start() {
    Super::Start();
    socket = Within<KTSocket>();
    socket->draggableIgnoreInterogations.Add(this, &Self::IgnoreNonSeeds);
    Listen(socket->OnReceivedObject, &Self::HandleReceived);
}

// True keeps a thing out of the socket. HandleReceived relies on this, because it reads the
// KTESeeds of what arrives without checking for null.
bool KTCSeeder::IgnoreNonSeeds(KTDraggableObject* thing) { return !thing->Get<KTESeeds>(); }

void KTCSeeder::HandleReceived(KTDraggableObject* thing) {
    PreviewPlants(false);
    // The new packet already lies in the socket below the seeder, so the search finds it as well,
    // and the comparison spares it.
    for (auto* box : gameObject->AllWithin<KTESeeds>(Inactive::Include))
        if (box->gameObject != thing->gameObject) GiveBack(box->Draggable());
    // The count comes from the packet, so one that is partly used goes on where it stopped.
    numberOfSeeds = thing->Get<KTESeeds>()->numberOfSeeds;
    isPlanting = false;
    TakeIn(this, thing, &Self::HandleAfterReceive);
}

void KTCSeeder::HandleAfterReceive() { HideIn(this, socket); }

// Searches the children instead of keeping a reference. This finds the packet both while it
// shrinks in the socket and later, when it is inactive below the seeder.
Ref<KTESeeds> KTCSeeder::SeedBox() const { return Within<KTESeeds>(Inactive::Include); }

void KTCSeeder::PreviewPlants(bool show) {
    auto box = SeedBox();
    if (!box) return;
    if (show)
        box->OnPointerDown({});  // as if a finger held the packet
    else
        box->OnPointerUp({});
}

void KTCSeeder::AddPlant(KTSocket* bed) {
    if (!bed) return;  // content has called it without one
    auto box = SeedBox();
    // A limit of 0 items marks a bed that isn't dug, as KTCFarmHouseSeedArea::SetPlowed sets it.
    bool isFree = bed->socketTag == container.socketTag && bed->maxAcceptedItems != 0 && !bed->Within<KTESprout>();
    if (!box || !isFree || isPlanting || box->numberOfSeeds < 1) return;
    // Stays true until SetPlanting(false), which the tractor calls when it leaves a bed. Until
    // then further calls plant nothing.
    isPlanting = true;
    auto* plant = Instantiate(box->plant, bed->transform);
    plant->transform->SetLocalPosition({});
    box->SetUp(plant->Get<KTESprout>().get());
    box->PreviewIn(bed)->SetActive(false);
    SetCollider(true);
    seedParticle.Play();
    PlaySoundHere(box->seedingSound);
    numberOfSeeds = --box->numberOfSeeds;
    if (numberOfSeeds > 0) return;
    // The preview is hidden through the packet, so this has to come before the packet is
    // destroyed.
    PreviewPlants(false);
    GiveBack(box->Draggable());
}
