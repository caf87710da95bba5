/*
 * Turns a tap on a door into a camera move to another room, and lets the door's arrow blink
 * meanwhile. Start fits the collider to the room, listens for taps and starts the blinking, in
 * which two methods call each other through timers. Taps reach ChangeRoom through
 * HandlePointerClick. ChangeRoom switches the collider off, so that the door can't be tapped again
 * until a timer switches it on.
 */
#include "core/objects/room_navigator.h"

#include "core/basics/surroundings.h"
#include "core/game/game_manager.h"
#include "core/game/rooms.h"
#include "core/game/save_manager.h"
#include "core/objects/camera_manager.h"

DESCRIBE(KTRoomNavigator, arrowSprites, delay, goToRoom, spriteRenderer, startLocation, keepRelativeCameraPosition,
         ignoreAutomaticRoomChange, ignoreRoomChangeByDraggable, navigateToLastRoom);
METHODS(KTRoomNavigator, EnableCollider, EnableArrow1, EnableArrow2);
METHOD_AS(KTRoomNavigator, ChangeRoom, [](KTRoomNavigator& door) { door.ChangeRoom(true, false); });

// Makes a door that is near the end of the room reach that end. A finger that carries a thing to the end would
// otherwise be beside the door.
static void ReachEndOfRoom(const KTRoomNavigator& door) {
    constexpr float kNear = 1.2f;
    auto area = door.Get<BoxCollider2D>();
    auto room = door.Above<KTRoom>();
    auto* limits = room ? KTGeneralGameManager::Instance()->ReturnReferencedRoom(room->RoomTag) : nullptr;
    if (!area || !limits) return;
    Bounds bounds = area->GetBounds();
    // The gap is signed: positive for a right door that ends before the limit, negative for a left
    // one. A door that already reaches beyond its limit has the opposite sign and is left alone.
    bool isRight = bounds.center.x > (limits->leftLimit + limits->rightLimit) / 2;
    float gap = isRight ? limits->rightLimit - bounds.Max().x : limits->leftLimit - bounds.Min().x;
    if (std::abs(gap) > kNear || (gap > 0) != isRight) return;
    // Size and offset are local, the gap is in world units. A gap of 0.8 at scale 2 widens the
    // collider by 0.4 and moves its centre by 0.2, so the edge facing the room stays in place.
    float wider = gap / door.transform->LossyScale().x;
    area->SetSize(area->Size() + Vector2(std::abs(wider), 0));
    area->SetOffset(area->Offset() + Vector2(wider / 2, 0));
}

void KTRoomNavigator::Start() {
    ReachEndOfRoom(*this);
    if (!spriteRenderer) spriteRenderer = Get<SpriteRenderer>();
    EnableCollider();
    Listen(OnPointerDown, &Self::HandlePointerClick);
    EnableArrow1();
}

void KTRoomNavigator::EnableCollider() {
    if (EventCollider()) EventCollider()->SetEnabled(true);
}

void KTRoomNavigator::EnableArrow1() {
    if (!spriteRenderer || arrowSprites.empty()) return;
    spriteRenderer->SetSprite(arrowSprites[0]);
    After(0.5f, &Self::EnableArrow2);
}

void KTRoomNavigator::EnableArrow2() {
    // With a single sprite no further timer starts, and the arrow stays on the first one.
    if (!spriteRenderer || arrowSprites.size() < 2) return;
    spriteRenderer->SetSprite(arrowSprites[1]);
    After(0.5f, &Self::EnableArrow1);
}

void KTRoomNavigator::HandlePointerClick() {
    if (KTGameManager::GameStarted()) ChangeRoom(true, false);
}

void KTRoomNavigator::ChangeRoom(bool useDelay, bool isCalledByDraggable) {
    // This precedes the change to the collider, so a refused call leaves the door ready for taps.
    if (isCalledByDraggable && ignoreRoomChangeByDraggable) return;
    if (EventCollider()) EventCollider()->SetEnabled(false);
    // The timer doesn't depend on the outcome below, so the door works again even if the camera
    // stays.
    After(2, &Self::EnableCollider);

    auto home = Above<KTRoom>();
    if (home && KTGeneralGameManager::Instance()->IsStartRoom(&home->RoomTag))
        ISurroundings::Tell(&ISurroundings::LogStartRoomLeft);

    auto& camera = *KTCameraManager::Instance();
    if (navigateToLastRoom && KTSaveManager::Instance()) {
        auto lastVisit = KTSaveManager::Instance()->roomInformations;
        // When the camera can't go to the last room, the door falls back to goToRoom.
        if (!lastVisit.lastRoom.empty() && camera.GoToRoom(lastVisit.lastRoom, lastVisit.lastRoomPosition)) return;
    }
    if (auto shown = camera.CurrentRoom(); shown && keepRelativeCameraPosition)
        startLocation = InverseLerp(shown->leftLimit, shown->rightLimit, shown->navigator);
    camera.GoToRoom(goToRoom, startLocation, useDelay ? delay : 0);
}
