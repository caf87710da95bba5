/*
 * Swaps the town's interface for a bare view while the player is in one named room. A room change
 * leads to SetMenu, which moves the back button, hides or shows the menus, and starts or stops the
 * particles and fish. Start places the button and collects the fish before it listens for room
 * changes. Update places the button again when the shape of the view changes.
 */
#include "behaviours/town/room_without_menus.h"

#include "behaviours/pets/aquarium.h"
#include "core/game/game_manager.h"
#include "core/game/rooms.h"
#include "core/objects/camera_manager.h"
#include "core/persistence/sharing.h"
#include "engine/math/random.h"

DESCRIBE(KTCHomeSetMenu, roomName, heartMenu, overlayCanvas, ps, backButton, buttonParent, buttonLocalPosition43,
         buttonLocalPosition169, buttonLocalPosition1610, ignoreFishes, fishes)
    .NotSaved();
METHODS(KTCHomeSetMenu, SetMenu, SetMenuEvent);

void KTCHomeSetMenu::SetupMenuReferences() {
    if (!heartMenu) heartMenu = KTHeartsUI::Instance;
    if (!overlayCanvas) overlayCanvas = FindOverlayCanvas();
}

void KTCHomeSetMenu::Start() {
    SetupMenuReferences();
    SetButton(true);
    SetupFishes();
    if (!roomName.empty()) Listen(KTCameraManager::Instance()->onRoomChanged, &Self::HandleRoomChanged);
    Listen(KTSharing::Instance()->onAfterLoad, &Self::AfterLoad);
}

void KTCHomeSetMenu::HandleRoomChanged(RoomInformations* room) {
    if (room->RoomName == roomName)
        SetMenu(false);
    else if (isDisabled)
        SetMenu(true);
}

void KTCHomeSetMenu::SetMenu(bool value) {
    isDisabled = !value;
    SetButton(value);
    ShowMenus(heartMenu, overlayCanvas, value);
    if (ps && value) ps->Stop();
    if (ps && !value) ps->Play();
    for (auto& fish : fishes) {
        if (!fish) continue;
        if (value)
            fish->Deactivate();
        else
            After(Random::Range(0, 0.1f), [fish] {  // so that they don't start all at once
                // The fish may be gone by the time the delay is over.
                if (fish) fish->Activate();
            });
    }
}

// The window may change its shape while the player is in the room.
void KTCHomeSetMenu::Update() {
    if (isDisabled && shape != KTGameManager::Instance()->gameCamera->Aspect()) SetButton(false);
}

void KTCHomeSetMenu::SetButton(bool value) {
    if (!backButton || !buttonParent) return;
    auto camera = KTGameManager::Instance()->gameCamera;
    shape = camera->Aspect();
    backButton->transform->SetParent(value ? buttonParent.get() : camera->transform);
    // The height is read once, on the call from Start, while the button hangs on buttonParent.
    // Later calls must not replace it with the height used under the camera.
    if (!backButtonHeight) backButtonHeight = backButton->LocalPosition().y;
    // The camera may stand lower now, above the menu strip.
    float y = value ? *backButtonHeight
                    : buttonParent->TransformPoint({0, *backButtonHeight, 0}).y - camera->orthographicSize;
    float x = buttonLocalPosition169;
    // The narrower limit is tested last and wins: 4:3 is 1.33 and takes the 43 value, 16:10 is 1.6
    // and takes 1610, 16:9 is 1.78 and keeps 169.
    if (shape < 1.7f) x = buttonLocalPosition1610;
    if (shape < 1.5f) x = buttonLocalPosition43;
    float edge = camera->orthographicSize * shape;
    // With a camera size of 5 and a shape of 0.5 the edge is 2.5, so an x of -6 becomes -1.5.
    if (std::abs(x) > edge) x = std::copysign(edge - 1, x);  // an upright window is still narrower
    backButton->SetLocalPosition({x, y});
}

void KTCHomeSetMenu::SetupFishes() {
    auto room = Above<KTRoom>();
    // A list whose first fish still exists is kept. If that one is gone, for example after a load,
    // the room is searched again.
    if (ignoreFishes || !room || (!fishes.empty() && fishes.front())) return;
    fishes.clear();
    for (auto* fish : room->gameObject->AllWithin<KTCHomeFish>(Inactive::Include)) fishes.push_back(fish);
}
