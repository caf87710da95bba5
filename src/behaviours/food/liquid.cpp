/*
 * Keeps the level and colour of a vessel and shows them in its picture. Setup finds the controller
 * of the picture; after that, changes of level or colour are handed to it, and it passes them to
 * the renderer late in each frame while the picture is visible. A vessel without a controller
 * still keeps its own values.
 */
#include "behaviours/food/liquid.h"

DESCRIBE(KTEWaterSpriteController, fill, circleShink);
DESCRIBE(KTELiquidItem, color, scale, maxScale, minScale, startTilt, endTilt, pourSpeed, drinkLevel, canDrink, canPour,
         hasWaterTop, waterAngle, waterSprite, waterSocket, fillOnSpawn, drinkSound, waterCollider, stopWaterCollider);

SpriteRenderer* KTEWaterSpriteController::Picture() {
    if (!picture) picture = Get<SpriteRenderer>();
    return picture.get();
}

void KTEWaterSpriteController::LateUpdate() {
    auto* liquid = Picture();
    auto sprite = liquid ? liquid->GetSprite() : nullptr;
    if (!sprite || !liquid->IsVisible()) return;
    auto& [x, y, width, height] = sprite->rect;
    float across = float(sprite->texture->width), up = float(sprite->texture->height);
    // The part of the texture that the sprite covers, as fractions: x 64 and width 128 in a
    // texture 512 wide give 0.125 to 0.375.
    liquid->SetValue("_localRectangle", Vector4{x / across, y / up, (x + width) / across, (y + height) / up});
    liquid->SetValue("_Angle", transform->Euler().z / kDegrees);
    liquid->SetValue("_Radian", circleShink);
    liquid->SetValue("_Color", liquid->GetColor());
    liquid->SetValue("_Cutoff", fill);
}

void KTELiquidItem::LiquidSetup() {
    // A stream of the vessel's own colour then changes nothing.
    lastColor = color;
    controller = Below<KTEWaterSpriteController>();
    if (Draggable()) Listen(Draggable()->OnDestroyEvent, &KTELiquidItem::HandleDestroy);
    if (waterCollider) {
        waterCollider->SetEnabled(false);
        Bounds water = waterSprite->GetBounds();
        // Measured once, so the surface is later placed from these values and not from the current
        // picture.
        waterStart = water.Min().y, waterHeight = water.Size().y;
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

void KTELiquidItem::Mix(Color colour) {
    // Pouring comes in many small steps. Without this check each one would pull the mixture closer
    // to the poured colour; so red into blue gives (0.5, 0, 0.5) once and stays there.
    if (colour == kNoColour || colour == lastColor) return;
    lastColor = colour;
    color = CombineColors(colour, color);
    if (controller) controller->SetColor(color);
}

void KTELiquidItem::Drink() {
    if (!IsEmpty()) PlaySound(drinkSound);
}

void KTELiquidItem::SetWaterCollider() {
    if (!waterCollider || stopWaterCollider) return;
    auto* surface = waterCollider->transform;
    // With a start of 2, a height of 4 and a level of 0.5, the surface lies at y 4.
    surface->SetPosition({surface->Position().x, waterStart + waterHeight * Level(), surface->Position().z});
}

void KTELiquidItem::HandleDestroy(Object*) {
    SetLevel(fillOnSpawn ? 1 : 0);
    if (controller) controller->SetColor(color);
    if (waterSocket) waterSocket->Collider()->SetEnabled(true);
}
