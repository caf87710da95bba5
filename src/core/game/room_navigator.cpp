/*
 * Leads the player to another room when its arrow is tapped or when ChangeRoom is called for a
 * held object. ChangeRoom picks the target, either the saved room or goToRoom, and leaves the
 * change itself to KTCameraManager. Meanwhile two timed methods call each other in turn to make
 * the arrow blink.
 */
#include "core/game/room_navigator.h"

#include "core/game/camera_manager.h"
#include "core/game/game_manager.h"
#include "core/game/rooms.h"
#include "core/game/surroundings.h"
#include "core/persistence/save_manager.h"

DESCRIBE(KTRoomNavigator, arrowSprites, delay, goToRoom, spriteRenderer, startLocation, keepRelativeCameraPosition,
         ignoreAutomaticRoomChange, ignoreRoomChangeByDraggable, navigateToLastRoom);

void KTRoomNavigator::Start() {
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
    // With a single sprite the alternation ends here, and the arrow stays as it is.
    if (!spriteRenderer || arrowSprites.size() < 2) return;
    spriteRenderer->SetSprite(arrowSprites[1]);
    After(0.5f, &Self::EnableArrow1);
}

void KTRoomNavigator::HandlePointerClick(Object*, Vector2) {
    if (KTGameManager::GameStarted()) ChangeRoom(true, false);
}

void KTRoomNavigator::ChangeRoom(bool useDelay, bool isCalledByDraggable) {
    if (isCalledByDraggable && ignoreRoomChangeByDraggable) return;
    // Stops further taps while the change is under way; the timer switches it on again.
    if (EventCollider()) EventCollider()->SetEnabled(false);
    After(2, &Self::EnableCollider);

    auto home = Above<KTRoom>();
    if (home && KTGeneralGameManager::Instance()->IsStartRoom(&home->RoomTag))
        ISurroundings::Tell(&ISurroundings::LogPlay);

    auto& camera = *KTCameraManager::Instance();
    if (navigateToLastRoom && KTSaveManager::Instance()) {
        auto last = KTSaveManager::Instance()->roomInformations;
        // Goes without delay, even for a tap. If the saved room is not found, goToRoom is used
        // below.
        if (!last.lastRoom.empty() && camera.GoToRoom(last.lastRoom, last.lastRoomPosition)) return;
    }
    if (auto* shown = camera.CurrentRoom(); shown && keepRelativeCameraPosition)
        startLocation = InverseLerp(shown->leftLimit, shown->rightLimit, shown->navigator);
    camera.GoToRoom(goToRoom, startLocation, useDelay ? delay : 0);
}
