#include "behaviours/food/vessels.h"

#include "behaviours/toolkit/lists.h"
#include "engine/math/random.h"
#include "engine/particles/particle_system.h"

DESCRIBE(KTEBottle, drinkDelay, waterParticle, particle, autoRefill, infinite, bottleEnd, pourSound, refillDelay,
         useRaycast, targetPoint, wateringPoint, rotatePoint, containersSocket, bowlSocket, glassSocket, mouthSocket,
         petMouthSocket);
DESCRIBE(KTEBowl, bowlSocket, showRadius, xradius, yradius, offsetx, offsety, capacity, canTakeWith, sprites,
         spriteContainer, spriteContainerSound);
DESCRIBE(KTECup, strawSocket, autoRefill, mouthSocket, petMouthSocket, refillDelay, drinkDelay);

// ------------------------------------------------------------------------------------------------------------- bottle

void KTEBottle::Awake() {
    if (autoRefill && scale <= 0.001f) FillAll();
}

void KTEBottle::Start() {
    if (particle) waterParticle = particle.System();
    sound = LoopSound(pourSound);
    LiquidSetup();
    auto draggable = Draggable();
    Listen(draggable->OnPointerDown, &KTEBottle::HandlePointerDown);
    Listen(draggable->OnPointerHold, &KTEBottle::HandlePointerHold);
    Listen(draggable->OnPointerUp, &KTEBottle::HandlePointerUp);
    Listen(draggable->OnOverSocketHold, &KTEBottle::HandleOver);
    Listen(draggable->OnOverSocketExit, &KTEBottle::HandleLeave);
    if (targetPoint) wateringPoint = targetPoint->transform->LocalPosition();
}

void KTEBottle::HandlePointerDown(Object*, Vector2) {
    if (!targetPoint) return;
    targetPoint->transform->SetPosition(WateringPoint());
    targetPoint->SetEnabled(true);
}

void KTEBottle::HandlePointerUp(Object*, Vector2) {
    constexpr float kGulp = 0.3f;  // small children don't wait until the bottle tips
    if (target && !pouring && overTarget < 0.5f && !IsEmpty() && !target->IsFilled()) {
        Pour(kGulp / 2);
        target->Fill(kGulp, color);
    }
    StopDrink();
    if (targetPoint) targetPoint->SetEnabled(false);
}

void KTEBottle::HandlePointerHold(Object*, Vector2) {
    if (!useRaycast) return;
    auto hit = Physics2D::Raycast(WateringPoint(), {}, 0, LayerMask::Of("L_SOCKET"));
    auto socket = hit ? hit.collider->gameObject->Get<KTSocket>() : nullptr;
    if (socket && socket->socketTag == containersSocket.socketTag)
        HandlePour(socket);
    else
        StopDrink();
}

void KTEBottle::HandleOver(Object*, KTSocket* socket) {
    if (!useRaycast && PoursInto(socket)) HandlePour(socket);
}
void KTEBottle::HandleLeave(Object*, KTSocket*) { StopDrink(); }

bool KTEBottle::PoursInto(const KTSocket* socket) const {
    return socket->socketTag == glassSocket || socket->socketTag == bowlSocket;
}

// The bottle waits above the vessel for half a second before it tips.
void KTEBottle::HandlePour(KTSocket* socket) {
    auto owner = socket->DraggableParent();
    auto vessel = GetFrom<KTELiquidItem>(owner);
    if (!vessel || !canPour) return;
    if (std::exchange(target, vessel) != vessel) overTarget = 0;
    if (IsEmpty() || vessel->IsFilled()) return;
    if (vessel->waterSocket) {
        auto* tag = Draggable()->CurrentSocketTag();
        SetWorldPosition(vessel->waterSocket->WorldPosition() + (tag ? tag->offset : Vector2()));
    }
    overTarget += Time::Delta();
    if (pouring || overTarget < 0.5f) return;
    turning.Stop();
    pouring = StartRoutine(YPour(vessel));
}

void KTEBottle::Tip(float angle) { Draggable()->Sprites()->RotateAround(WorldPosition() + bottleEnd, angle); }

void KTEBottle::Stream(bool on) {
    sound.PlayOrStop(on);
    if (!waterParticle) return;
    waterParticle->startColor = color.WithAlpha(1);
    waterParticle->emission = on;
    if (on) waterParticle->Play();
}

Routine KTEBottle::YPour(Ref<KTELiquidItem> into) {
    auto flows = [&] { return into && !IsEmpty() && !into->IsFilled(); };
    float full = Lerp(endTilt, startTilt, scale);
    for (float part = 0; part < 1 && flows();) {
        part = std::min(part + Time::Delta() * 5, 1.f);
        Tip(full * part);
        co_await NextFrame();
    }
    if (flows()) {
        // Draws the bottle just behind the glass.
        int order = 0;
        for (auto& picture : into->Draggable()->Sprites()->Renderers())
            order = std::max(order, picture->SortingOrder());
        Draggable()->SetSortingOrder(std::max(order, into->Draggable()->SortingOrder()) - 1);
        Stream(true);
    }
    while (flows()) {
        float step = into->pourSpeed;
        Pour(step);
        into->Fill(2 * step, color);
        Tip(Lerp(endTilt, full, scale));
        co_await Seconds(0.2f);
    }
    turning = StartRoutine(YRotateBack());
}

void KTEBottle::StopDrink() {
    target = nullptr;
    if (!pouring) return;
    pouring.Stop();
    turning = StartRoutine(YRotateBack());
}

Routine KTEBottle::YRotateBack() {
    Stream(false);
    auto sprites = Draggable()->Sprites();
    float angle = DeltaAngle(0, sprites->LocalRotation());
    Vector2 place = sprites->LocalPosition();
    co_await Over(0.2f, [=](float part) {
        sprites->SetLocalRotation(Lerp(angle, 0, part));
        sprites->SetLocalPosition(Lerp(place, {}, part));
    });
}

// Ends the turning at once, before the town is saved.
void KTEBottle::StandUpright() {
    if (!turning) return;
    turning.Stop();
    Draggable()->Sprites()->SetLocalRotation(0);
    Draggable()->Sprites()->SetLocalPosition({});
}

bool KTEBottle::Pour(float speed) {
    if (infinite) return true;
    if (scale <= 0) return false;
    if (Take(speed)) return true;
    onConsumed();
    if (autoRefill) RefillUnseen(refillDelay);
    return false;
}

bool KTEBottle::Fill(float speed, Color incoming) {
    if (IsFilled()) return false;
    Mix(incoming);
    return Add(speed);
}

// --------------------------------------------------------------------------------------------------------------- bowl

void KTEBowl::Start() {
    LiquidSetup();
    Listen(Draggable()->OnDestroyEvent, &KTEBowl::HandleReturned);
    sprites.clear();
    if (!spriteContainer) return;
    for (auto* piece : spriteContainer->AllBelow<SpriteRenderer>()) sprites.push_back(piece);
}

bool KTEBowl::CheckType(CulteryType type) const { return IsListed(canTakeWith, type); }

void KTEBowl::AddItem(const Ref<Sprite>& piece) {
    if (Count() >= capacity || !spriteContainer) return;
    auto* picture = GameObject::Create("sprite", spriteContainer->transform)->Add<SpriteRenderer>();
    picture->SetSprite(piece);
    picture->SetSortingLayer("S_INTERACTIVE");
    picture->SetSortingOrder(Draggable()->SortingOrder());
    float x = xradius * Random::Value();
    float y = yradius * Random::Value();
    float angle = 2 * kPi * Random::Value();
    picture->transform->SetLocalPosition({x * std::cos(angle) + offsetx, y * std::sin(angle) + offsety, -0.01f});
    sprites.push_back(picture);
}

Ref<SpriteRenderer> KTEBowl::RemoveRandom() {
    if (sprites.empty()) return nullptr;
    auto chosen = sprites.begin() + Random::Below(Count());
    auto piece = *chosen;
    sprites.erase(chosen);
    if (piece) Destroy(piece->gameObject);
    return piece;
}

Ref<SpriteRenderer> KTEBowl::GetItem(float amount) {
    if (amount <= 0 || sprites.empty()) return nullptr;
    auto taken = RemoveRandom();
    for (int more = int(std::ceil(float(capacity) * amount - 0.001f)) - 1; more > 0; --more) RemoveRandom();
    SetLevel(std::max(scale - amount, 0.f));
    return taken;
}

void KTEBowl::RemoveAll() {
    for (auto& piece : std::exchange(sprites, {}))
        if (piece) Destroy(piece->gameObject);
}

void KTEBowl::HandleReturned(Object*) {
    if (!fillOnSpawn) RemoveAll();
}

bool KTEBowl::Fill(float speed, Color incoming) {
    if (!controller || IsFilled()) return false;
    Mix(incoming);
    return Add(speed);
}

void KTEBowl::Drink() {
    Super::Drink();
    Pour(pourSpeed);
}

// ---------------------------------------------------------------------------------------------------------------- cup

void KTECup::Start() {
    defaultColor = color;
    LiquidSetup();
    auto socket = strawSocket ? strawSocket : Below<KTSocket>();
    if (!socket) {
        LogWarning("[KTECup] No socket detected!");
        return;
    }
    Listen(socket->OnReceivedObject, &KTECup::SocketChanged);
    Listen(socket->OnRemovedObject, &KTECup::SocketChanged);
}

void KTECup::SocketChanged(Object*, KTDraggableObject*) { Draggable()->Physics()->UpdateDragCollider(); }

bool KTECup::Fill(float speed, Color incoming) {
    auto shut = [this] {
        if (waterSocket) waterSocket->Collider()->SetEnabled(false);
        return false;
    };
    if (IsFilled()) {
        shut();
        OnIsFull(this);
        return false;
    }
    Mix(incoming);
    bool fits = scale + speed <= maxScale;
    SetLevel(fits ? scale + 2 * speed : maxScale);
    SetWaterCollider();
    return fits || shut();
}

bool KTECup::Pour(float speed) {
    bool isEnough = Take(speed);
    SetWaterCollider();
    if (!IsFilled() && waterSocket && !waterSocket->Collider()->Enabled()) {
        OnisEmtpy(this);
        waterSocket->Collider()->SetEnabled(true);
    }
    if (isEnough) return true;
    if (autoRefill && !IsWaiting()) RefillUnseen(refillDelay);
    color = defaultColor;
    return false;
}
