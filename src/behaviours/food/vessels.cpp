/*
 * Moves liquid between vessels in small portions, with Pour lowering one level and Fill raising
 * another. A held bottle finds a vessel through its socket or at its watering point, waits above
 * it, and then runs a routine that alternates its own Pour with the vessel's Fill. Leaving the
 * vessel or letting go stops that routine and turns the bottle back. The bowl keeps a list of
 * loose pieces beside its liquid, and a spoonful lowers both. The cup switches the collider of its
 * water socket off when it is full and on again when it has room.
 */
#include "behaviours/food/vessels.h"

#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/set_shown.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"
#include "engine/particles/particle_system.h"

DESCRIBE(KTEBottle, drinkDelay, waterParticle, particle, autoRefill, infinite, bottleEnd, pourSound, refillDelay,
         useRaycast, targetPoint, wateringPoint, rotatePoint, containersSocket, bowlSocket, glassSocket, mouthSocket,
         petMouthSocket);
EVENTS(KTEBottle, onConsumed);
METHODS(KTEBottle, StartParticles, StopParticles, PlayPourSound, StopPourSound);
DESCRIBE_WITH_UNUSED(KTEBowl, bowlSocket, UNUSED_FIELD(bool, showRadius, true), xradius, yradius, offsetx, offsety,
                     capacity, canTakeWith, sprites, spriteContainer,
                     UNUSED_FIELD(Ref<AudioClip>, spriteContainerSound));
METHODS(KTEBowl, GetItem, RemoveAll, RemoveRandom);
// AddItem has two overloads, so a lambda picks the one for sprites. The name below leads to the
// same overload.
METHOD_AS(KTEBowl, AddItem, [](KTEBowl& bowl, const Ref<Sprite>& piece) { bowl.AddItem(piece); });
METHOD_AS(KTEBowl, AddItemAndMat, [](KTEBowl& bowl, const Ref<Sprite>& piece) { bowl.AddItem(piece); });
DESCRIBE_WITH_UNUSED(KTECup, strawSocket, autoRefill, UNUSED_FIELD(SensitiveType, mouthSocket),
                     UNUSED_FIELD(SensitiveType, petMouthSocket), refillDelay, drinkDelay);

// ---- bottle

void KTEBottle::Awake() {
    // A bottle that refills itself and loads empty is full at once, without refillDelay. The small
    // tolerance counts a tiny rest as empty.
    if (autoRefill && scale <= 0.001f) FillAll();
}

void KTEBottle::Start() {
    if (particle.System()) waterParticle = particle.System();
    sound = LoopSound(pourSound);
    LiquidSetup();
    // Read before HandlePointerDown first moves the marker. From here on the marker's place in the
    // scene overrides the wateringPoint that was set.
    if (targetPoint) wateringPoint = targetPoint->transform->LocalPosition();
    auto thing = Get<KTDraggableObject>();
    if (!thing) return;
    Listen(thing->OnPointerDown, &Self::HandlePointerDown);
    Listen(thing->OnPointerHold, &Self::HandlePointerHold);
    Listen(thing->OnPointerUp, &Self::HandlePointerUp);
    Listen(thing->OnOverSocketHold, &Self::HandleOver);
    Listen(thing->OnOverSocketExit, &Self::HandleLeave);
}

static constexpr float kWait = 0.5f;  // seconds above a vessel until a bottle tips

void KTEBottle::HandlePointerDown() {
    if (!targetPoint) return;
    targetPoint->transform->SetPosition(WateringPoint());
    SetPictureShown(targetPoint->gameObject, true);
}

void KTEBottle::HandlePointerUp() {
    constexpr float kGulp = 0.3f;
    // Small children don't wait until the bottle tips.
    if (target && !pouring && secondsOverTarget < kWait && !IsEmpty() && !target->IsFilled()) {
        Pour(kGulp / 2);
        target->Fill(kGulp, color);
    }
    StopDrink();
    if (targetPoint) SetPictureShown(targetPoint->gameObject, false);
}

void KTEBottle::HandlePointerHold() {
    if (!useRaycast) return;
    // Runs for as long as the finger holds the bottle. Without a fitting socket at the point
    // StopDrink clears the target, so the wait above a vessel starts again from zero.
    auto collider = Physics2D::OverlapPoint(WateringPoint(), LayerMask::Of("L_SOCKET"));
    auto socket = GetFrom<KTSocket>(collider);
    if (socket && socket->socketTag == containersSocket.socketTag)
        HandlePour(socket);
    else
        StopDrink();
}

void KTEBottle::HandleOver(KTSocket* socket) {
    // With useRaycast HandlePointerHold does this work. If both ran, they could set different
    // targets and keep resetting the wait.
    if (!useRaycast && PoursInto(socket)) HandlePour(socket);
}
void KTEBottle::HandleLeave() { StopDrink(); }

bool KTEBottle::PoursInto(const KTSocket* socket) const {
    return socket->socketTag == glassSocket || socket->socketTag == bowlSocket;
}

// Called again and again while the bottle is over a vessel. It adds up the waiting time and starts
// the pouring once. Time doesn't count while the bottle is empty or the vessel is full.
void KTEBottle::HandlePour(KTSocket* socket) {
    auto owner = socket->DraggableParent();
    auto vessel = GetFrom<KTELiquidItem>(owner);
    if (!vessel || !canPour) return;
    if (target != vessel) {
        target = vessel;
        secondsOverTarget = 0;
    }
    if (IsEmpty() || vessel->IsFilled()) return;
    if (vessel->waterSocket) {
        auto* tag = Draggable()->CurrentSocketTag();
        SetWorldPosition(vessel->waterSocket->WorldPosition() + (tag ? tag->offset : Vector2()));
    }
    secondsOverTarget += Time::Delta();
    if (pouring || secondsOverTarget < kWait) return;
    // A bottle that is still turning back must stop first, or two routines would move the same
    // sprites.
    turning.Stop();
    pouring = StartRoutine(YPour(vessel));
}

void KTEBottle::TurnAroundSpout(float angle) {
    Draggable()->Sprites()->RotateAround(WorldPosition() + bottleEnd, angle);
}

void KTEBottle::StartParticles() {
    if (!waterParticle) return;
    waterParticle->startColor = color.WithAlpha(1);
    waterParticle->emission = true;
    waterParticle->Play();
}

void KTEBottle::StopParticles() {
    if (waterParticle) waterParticle->emission = false;
}

void KTEBottle::SortBehind(KTDraggableObject* vessel) {
    int order = vessel->SortingOrder();
    // Takes the frontmost picture of the vessel and goes one step behind it. With the vessel at 5
    // and its pictures at 6 and 8, the bottle gets 7.
    for (auto& picture : vessel->Sprites()->Renderers()) order = std::max(order, picture->SortingOrder());
    Draggable()->SetSortingOrder(order - 1);
}

Routine KTEBottle::YPour(Ref<KTELiquidItem> vessel) {
    // Checked again after each wait, because the vessel can vanish or fill up in between, or the
    // bottle can run dry.
    auto canFlow = [&] { return vessel && !IsEmpty() && !vessel->IsFilled(); };
    // A full bottle (scale 1) tips to startTilt, an empty one to endTilt, and others in between.
    float firstAngle = Lerp(endTilt, startTilt, scale);
    for (float part = 0; part < 1 && canFlow();) {
        // Grows by five per second, so the tipping takes about 0.2 seconds.
        part = std::min(part + Time::Delta() * 5, 1.f);
        TurnAroundSpout(firstAngle * part);
        co_await NextFrame();
    }
    if (canFlow()) {
        if (!useRaycast) SortBehind(vessel->Draggable());
        StartParticles();
        PlayPourSound();
    }
    while (canFlow()) {
        float step = vessel->pourSpeed;
        Pour(step);
        // The vessel gets twice what the bottle loses. With a pourSpeed of 0.05 the bottle loses
        // 0.05 and Fill gets 0.1, which a cup doubles again to 0.2.
        vessel->Fill(2 * step, color);
        TurnAroundSpout(Lerp(endTilt, firstAngle, scale));
        co_await Seconds(0.2f);
    }
    // Reached only when the flow ends by itself. StopDrink stops this routine before it gets here,
    // and so starts the turning back on its own.
    turning = StartRoutine(YRotateBack());
}

void KTEBottle::StopDrink() {
    target = nullptr;
    if (!pouring) return;
    pouring.Stop();
    turning = StartRoutine(YRotateBack());
}

Routine KTEBottle::YRotateBack() {
    StopParticles();
    StopPourSound();
    auto sprites = Draggable()->Sprites();
    // The signed angle makes the bottle turn back the short way: 350 degrees count as -10. The
    // position must go back too, since turning around the spout has moved the sprites.
    float angle = DeltaAngle(0, sprites->LocalRotation());
    Vector2 position = sprites->LocalPosition();
    co_await Over(0.2f, [=](float part) {
        sprites->SetLocalRotation(Lerp(angle, 0, part));
        sprites->SetLocalPosition(Lerp(position, {}, part));
    });
}

// Ends the turning at once, before the town is saved.
void KTEBottle::StandUpright() {
    if (!turning) return;
    turning.Stop();
    Draggable()->Sprites()->SetLocalRotation(0);
    Draggable()->Sprites()->SetLocalPosition({});
}

bool KTEBottle::Pour(float amount) {
    if (infinite) return true;
    // An empty bottle leaves here, so onConsumed is raised only by the portion that empties it,
    // and a refill isn't ordered twice.
    if (scale <= 0) return false;
    bool isEnough = TakeLiquid(amount);
    if (scale > 0) return isEnough;
    onConsumed();
    if (autoRefill) RefillUnseen(refillDelay);
    return isEnough;
}

bool KTEBottle::Fill(float amount, Color incoming) {
    if (IsFilled()) return false;
    MixColor(incoming);
    return AddLiquid(amount);
}

// ---- bowl

void KTEBowl::Start() {
    LiquidSetup();
    if (auto thing = Get<KTDraggableObject>()) Listen(thing->OnDestroyEvent, &Self::HandleReturned);
    // The list is rebuilt from the pieces that really lie in the container, so none is missing or
    // listed twice.
    sprites.clear();
    if (!spriteContainer) return;
    for (auto* piece : spriteContainer->AllWithin<SpriteRenderer>()) sprites.push_back(piece);
}

bool KTEBowl::CheckType(CulteryType type) const { return IsListed(canTakeWith, type); }

void KTEBowl::AddItem(const Ref<Sprite>& piece) {
    if (Count() >= capacity || !spriteContainer || !piece) return;
    auto* picture = GameObject::Create("sprite", spriteContainer->transform)->Add<SpriteRenderer>();
    picture->SetSprite(piece);
    picture->SetSortingLayer("S_INTERACTIVE");
    picture->SetSortingOrder(Draggable()->SortingOrder());
    // Two separate random lengths and a shared angle keep the piece within the ellipse of the two
    // radii around the offset, more often near its middle.
    float x = xradius * Random::Value();
    float y = yradius * Random::Value();
    float angle = 2 * kPi * Random::Value();
    picture->transform->SetLocalPosition({x * std::cos(angle) + offsetx, y * std::sin(angle) + offsety, -0.01f});
    sprites.push_back(picture);
}

void KTEBowl::AddItem(const Ref<Material>& look) {
    auto texture = look ? look->GetTexture() : nullptr;
    if (texture) AddItem(Sprite::Create(texture, {0, 0, float(texture->width), float(texture->height)}));
}

Ref<SpriteRenderer> KTEBowl::RemoveRandom() {
    if (sprites.empty()) return nullptr;
    auto chosen = sprites.begin() + Random::Index(Count());
    // Copied before the erase, which makes the iterator invalid. The entry can be null if its
    // piece is already gone; then it just leaves the list.
    auto piece = *chosen;
    sprites.erase(chosen);
    if (piece) Destroy(piece->gameObject);
    return piece;
}

Ref<SpriteRenderer> KTEBowl::GetItem(float amount) {
    if (amount <= 0 || sprites.empty()) return nullptr;
    auto piece = RemoveRandom();
    // Rounds up: with a capacity of 35 an amount of 0.1 gives 3.5 and takes 4 pieces. The 0.001
    // keeps an inexact product just above 7 from becoming 8. The loop starts at 1 because one
    // piece is already out, and running out of pieces is harmless.
    int pieces = int(std::ceil(float(capacity) * amount - 0.001f));
    for (int i = 1; i < pieces; ++i) RemoveRandom();
    SetLevel(std::max(scale - amount, 0.f));
    return piece;
}

void KTEBowl::RemoveAll() {
    // The list is already empty while the pieces are destroyed, so Count() is 0 from the start.
    for (auto& piece : std::exchange(sprites, {}))
        if (piece) Destroy(piece->gameObject);
}

void KTEBowl::HandleReturned() {
    if (!fillOnSpawn) RemoveAll();
}

bool KTEBowl::Fill(float amount, Color incoming) {
    if (!controller || IsFilled()) return false;
    MixColor(incoming);
    return AddLiquid(amount);
}

void KTEBowl::Drink() {
    Super::Drink();
    StopFilling();
    Pour(pourSpeed);
}

// ---- cup

void KTECup::Start() {
    // Pour goes back to this colour when the cup runs dry.
    defaultColor = color;
    LiquidSetup();
    auto firstSocket = Within<KTSocket>();
    if (!firstSocket) LogWarning("[KTECup] No socket detected!");
    for (auto& socket : {strawSocket, firstSocket}) {
        if (!socket) continue;
        Listen(socket->OnReceivedObject, &Self::HandleSocketChanged);
        Listen(socket->OnRemovedObject, &Self::HandleSocketChanged);
    }
}

void KTECup::HandleSocketChanged() {
    if (auto physics = Get<KTPhysics>()) physics->UpdateDragCollider();
}

void KTECup::CloseForBottles() {
    // A switched-off collider isn't found by physics queries such as the bottle's OverlapPoint.
    // Pour switches it on again.
    if (waterSocket) waterSocket->Collider()->SetEnabled(false);
}

// Cups are small: they fill twice as fast as other vessels.
bool KTECup::Fill(float amount, Color incoming) {
    if (IsFilled()) {
        CloseForBottles();
        OnIsFull(this);
        return false;
    }
    MixColor(incoming);
    // Ten portions of 0.05 thus do the work of twenty. If AddLiquid says false, the cup closes at
    // once and doesn't wait for the next Fill.
    bool fits = AddLiquid(2 * amount, maxScale);
    SetWaterCollider();
    if (!fits) CloseForBottles();
    return fits;
}

bool KTECup::Pour(float amount) {
    bool isEnough = TakeLiquid(amount);
    SetWaterCollider();
    // The closed collider serves as the memory that the cup was full. So this event comes once,
    // when a closed cup has room again, and not when it is dry.
    if (!IsFilled() && waterSocket && !waterSocket->Collider()->Enabled()) {
        OnisEmtpy(this);
        waterSocket->Collider()->SetEnabled(true);
    }
    if (scale > 0) return isEnough;
    // More sips from an empty cup must not queue more refills. A waiting delayed call counts as
    // one.
    if (autoRefill && !HasDelayedCalls()) RefillUnseen(refillDelay);
    color = defaultColor;
    return isEnough;
}
