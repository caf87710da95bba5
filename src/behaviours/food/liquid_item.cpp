/*
 * Keeps the amount and colour of the liquid in a vessel and draws its surface. Changes of the
 * amount go through SetLevel, which passes Level() on to the sprite controller, and LateUpdate
 * there lets the picture follow. FillAll and Tilt start routines that call the subclass's Fill or
 * Pour every 0.1 s, and StopFilling ends both. LiquidSetup has to come first, since it finds the
 * controller and measures the surface.
 */
#include "behaviours/food/liquid_item.h"

#include "behaviours/food/food_item.h"

DESCRIBE(KTEWaterSpriteController, fill, circleShink);
DESCRIBE(KTELiquidItem, color, scale, maxScale, minScale, startTilt, endTilt, pourSpeed, drinkLevel, canDrink, canPour,
         hasWaterTop, waterAngle, waterSprite, waterSocket, fillOnSpawn, drinkSound, waterCollider, stopWaterCollider);
EVENTS(KTELiquidItem, OnIsFull, OnisEmtpy);
METHODS(KTELiquidItem, StopFilling, Tilt, Untilt, Drink, Pour);
METHOD_AS(KTELiquidItem, Fill, [](KTELiquidItem& vessel, float amount) { vessel.Fill(amount); });
// A step of 0 or less selects the default of 0.05, because a routine that adds nothing would never
// reach the full level.
METHOD_AS(KTELiquidItem, FillAll,
          [](KTELiquidItem& vessel, float step) { step > 0 ? vessel.FillAll(step) : vessel.FillAll(); });

void KTEWaterSpriteController::LateUpdate() {
    auto& picture = Picture();
    auto sprite = picture.GetSprite();
    if (!sprite || !picture.IsVisible()) return;
    // The first drawn frame takes over the fill at once. Later the picture moves by at most one
    // full vessel per second, so a change from 0.2 to 0.7 takes half a second.
    shownFill = shownFill < 0 ? fill : MoveTowards(shownFill, fill, Time::Delta());
    float width = float(sprite->texture->width);
    float height = float(sprite->texture->height);
    auto& rect = sprite->rect;
    // The sprite's part of its texture, from 0 to 1: a sprite 64 wide at x 128 in a texture 256
    // wide spans 0.5 to 0.75.
    picture.SetValue("_localRectangle",
                     Vector4{rect.x / width, rect.y / height, rect.XMax() / width, rect.YMax() / height});
    picture.SetValue("_Angle", transform->Euler().z / kDegrees);
    picture.SetValue("_Radian", circleShink / kDegrees);
    picture.SetValue("_Color", picture.GetColor());
    picture.SetValue("_Cutoff", shownFill);
}

void KTELiquidItem::LiquidSetup() {
    lastColor = color;
    controller = Within<KTEWaterSpriteController>();
    if (auto thing = Get<KTDraggableObject>()) Listen(thing->OnDestroyEvent, &Self::HandleDestroy);
    if (waterCollider) waterCollider->SetEnabled(false);
    if (waterCollider && waterSprite) {
        // Measured once, at setup. SetWaterCollider later moves the collider between these two
        // heights.
        lowestSurfaceY = waterSprite->GetBounds().Min().y;
        surfaceRise = waterSprite->GetBounds().Max().y - lowestSurfaceY;
    }
    if (!controller) return;
    controller->fill = Level();
    controller->SetColor(color);
    controller->circleShink = hasWaterTop ? waterAngle : 0;
}

void KTELiquidItem::SetLevel(float level) {
    scale = level;
    if (controller) controller->fill = Level();
}

void KTELiquidItem::HandleDestroy() {
    StopFilling();
    SetLevel(fillOnSpawn ? 1 : 0);
    if (controller) controller->SetColor(color);
    if (waterSocket) waterSocket->Collider()->SetEnabled(true);
}

void KTELiquidItem::Drink() {
    if (!IsEmpty()) PlaySound(drinkSound);
}

// Takes what there is when the amount is too large: 0.05 from 0.03 leaves 0 and returns false.
bool KTELiquidItem::TakeLiquid(float amount) {
    if (scale <= 0) return false;
    bool isEnough = scale >= amount;
    SetLevel(isEnough ? scale - amount : 0);
    return isEnough;
}

bool KTELiquidItem::AddLiquid(float amount, float limit) {
    bool fits = scale + amount <= limit;
    SetLevel(fits ? scale + amount : limit);
    return fits;
}

// Mixes a new colour in only once, not in every step while it flows. An empty vessel just takes the new colour.
void KTELiquidItem::MixColor(Color incoming) {
    // Relies on the level before the new liquid is added, so call it before AddLiquid. Otherwise
    // an empty vessel could already count as filled and would mix in its old colour.
    if (incoming == kClear || (incoming == lastColor && !IsEmpty())) return;
    color = IsEmpty() ? incoming : CombineColors(incoming, color);
    lastColor = incoming;
    if (controller) controller->SetColor(color);
}

void KTELiquidItem::SetWaterCollider() {
    if (!waterCollider || stopWaterCollider) return;
    auto position = waterCollider->transform->Position();
    waterCollider->transform->SetPosition({position.x, lowestSurfaceY + surfaceRise * Level(), position.z});
}

void KTELiquidItem::RefillUnseen(float delay) {
    constexpr float kLongDelay = 3, kNextTry = 1;
    // A delay below 3 s is repeated as it is, while a longer one is followed by a try each second.
    // The tries end as soon as the vessel isn't empty.
    After(delay, [this, delay] {
        if (!IsEmpty()) return;
        if (Draggable()->IsVisibleByCamera()) {
            RefillUnseen(delay < kLongDelay ? delay : kNextTry);
            return;
        }
        SetLevel(1);
        SetWaterCollider();
    });
}

void KTELiquidItem::TakeSip() {
    // The base version is named so that an override of Drink can call TakeSip without calling
    // itself again. It comes before Pour, or the last sip would be silent.
    KTELiquidItem::Drink();
    StopFilling();
    Pour(drinkLevel > 0 ? drinkLevel : pourSpeed);
}

void KTELiquidItem::FillAll(float step, Color incoming) {
    StopFilling();
    filling = StartRoutine(YFill(step, incoming));
}

void KTELiquidItem::BeforeSave() {
    if (filling && !IsFilled()) Fill(1);
}

// Also fills a full vessel once: then the vessel sends OnIsFull.
Routine KTELiquidItem::YFill(float step, Color incoming) {
    // The state before the step decides. From 0.5 with steps of 0.25 the level goes to 0.75 and 1,
    // then Fill is called once more.
    for (bool wasFull = false; !wasFull;) {
        wasFull = IsFilled();
        Fill(step, incoming);
        co_await Seconds(0.1f);
    }
}

void KTELiquidItem::Tilt(float amount) {
    StopFilling();
    emptying = StartRoutine(YTilt(amount));
}

void KTELiquidItem::Untilt() {
    StopFilling();
    Draggable()->Sprites()->SetLocalRotation(0);
}

Routine KTELiquidItem::YTilt(float amount) {
    // Goes on even when the vessel is empty, until StopFilling ends it.
    while (true) {
        Pour(amount);
        ShowTilt();
        co_await Seconds(0.1f);
    }
}
