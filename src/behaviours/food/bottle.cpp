/*
 * Lowers the level of a vessel by gulps and raises it again. A hold at a mouth leads through Drink
 * to Pour, which sends onConsumed and plans SetRefill when a gulp asks for more than is left.
 * Drink and FillAll stop a running YFill first, so that it doesn't work against them.
 */
#include "behaviours/food/bottle.h"

#include "core/game/game_manager.h"

DESCRIBE(KTEBottle, drinkDelay, waterParticle, particle, autoRefill, infinite, bottleEnd, pourSound, refillDelay,
         useRaycast, targetPoint, wateringPoint, rotatePoint, containersSocket, bowlSocket, glassSocket, mouthSocket,
         petMouthSocket);

void KTEBottle::Awake() {
    Listen(KTSharing::Instance()->onAfterLoad, &KTEBottle::OnAfterLoad);
    // With sharing on, the first fill waits for the load event.
    if (!KTGameManager::Instance()->enableSharing) OnAfterLoad();
}

void KTEBottle::Start() {
    mouthSocket = "DefaultHover\\CharMouth", petMouthSocket = "Animals\\AnimalMouth";
    if (particle.System()) waterParticle = particle.System();
    LiquidSetup();
}

void KTEBottle::OnAfterLoad() {
    if (autoRefill && IsEmpty()) FillAll();
}

// -------------------------------------------------------------------------------------------------------------
// drinking

void KTEBottle::OnOverHoverHold(Object*, KTHovering* hover) {
    bool isMouth = hover->hoverTag == mouthSocket || hover->hoverTag == petMouthSocket;
    if (canDrink && isMouth && WasHeldFor(Draggable(), drinkDelay)) Drink();
}

void KTEBottle::Drink() {
    Super::Drink();
    filling.Stop();
    Pour(drinkLevel > 0 ? drinkLevel : pourSpeed);
}

bool KTEBottle::Pour(float speed) {
    if (infinite) return true;
    if (scale <= 0) return false;
    // At a level of 0.3 and a speed of 0.2, the first call leaves 0.1 and the second empties the
    // vessel and returns false.
    bool hadEnough = scale >= speed;
    SetLevel(hadEnough ? scale - speed : 0);
    if (hadEnough) return true;
    onConsumed();
    After(refillDelay, &KTEBottle::SetRefill);
    return false;
}

// --------------------------------------------------------------------------------------------------------------
// filling

void KTEBottle::SetRefill() {
    if (!autoRefill || !IsEmpty()) return;
    // While the camera sees the vessel, it asks again later: every 1.5 s for a delay of 1.5, but
    // every second for a delay of 5.
    if (Draggable()->IsVisibleByCamera())
        After(refillDelay < 3 ? refillDelay : 1, &KTEBottle::SetRefill);
    else
        SetLevel(1);
}

bool KTEBottle::Fill(float speed, Color colour) {
    if (IsFilled()) return false;
    Mix(colour);
    // At 0.98, a step of 0.05 is cut to 1 and returns false, which ends YFill.
    bool fits = scale + speed <= 1;
    SetLevel(fits ? scale + speed : 1);
    return fits;
}

void KTEBottle::FillAll(float speed, Color colour) {
    filling.Stop();
    filling = StartRoutine(YFill(speed, colour));
}

Routine KTEBottle::YFill(float speed, Color colour) {
    while (Fill(speed, colour)) co_await Seconds(0.1f);
}
