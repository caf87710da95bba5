// How the strip comes, goes and slides.
#include "core/game/game_manager.h"
#include "core/objects/camera_manager.h"
#include "core/objects/character.h"
#include "core/objects/draggable.h"
#include "engine/scene/frame.h"
#include "ui/bottom_menu.h"

void BottomMenu::Start() {
    transform->SetPosition({KTCameraBounds::Instance()->WorldPosition().x, 0, 0});
    Listen(KTGameManager::Instance()->unfocused, &Self::HandleUnfocused);
    auto& cameras = *KTCameraManager::Instance();
    Listen(cameras.onCameraMoved, &Self::CameraMoved);
    Listen(cameras.onUnderMoved, &Self::Slide);
    Listen(cameras.onPointerDownUnderMenu, &Self::HideMenuClick);
    Listen(cameras.onRoomChanged, &Self::RoomChanged);
}

// GlideItems has to come before MoveStrip, because it sets width, from which MoveStrip finds the
// ends of the row.
void BottomMenu::LateUpdate() {
    if (isVisible && ShouldHideMenu()) HideMenu();
    GlideItems();
    MoveStrip();
}

// ---- there and away

void BottomMenu::StartAnimation(Routine animation) {
    // A closing that is cut off here doesn't reach its last line. Without the reset below,
    // ShowMenu would go on refusing to open the strip.
    StopAllRoutines();
    isClosing = false;
    StartRoutine(std::move(animation));
}

void BottomMenu::ShowMenu() {
    if (isVisible || isClosing) return;
    if (KTGeneralGameManager::Instance()->IsStartRoom(KTCameraManager::Instance()->CurrentRoom())) return;
    RebuildMenu();
    StartAnimation(YShowMenu());
}

void BottomMenu::SwapGroups(const std::string& group) { StartAnimation(YSwapMenu(group)); }

void BottomMenu::HideMenu(bool instant) {
    if (instant) {
        HideAtOnce();
    } else if (isVisible) {
        // While the strip closes, isVisible is already false. So another call lets the closing run
        // on, and a swap still opens its new group.
        StartAnimation(YHideMenu());
    }
}

// Also ends a swap, so the strip doesn't open again after it. hideMenu is raised even when the
// strip was hidden already.
void BottomMenu::HideAtOnce() {
    StopAllRoutines();
    isVisible = isClosing = false;
    PlaceCamera(KTCameraBounds::Instance()->GameCamera()->orthographicSize);
    objects->SetPosition({objects->Position().x, -kHiddenDepth * Height(), objects->Position().z});
    UpdateLayout();
    SnapToPlaces();
    SetSorting("S_INTERACTIVE", 0);
    hideMenu(true);
}

void BottomMenu::SetSorting(const char* layer, int order) {
    sortingGroup->SetSortingLayer(layer);
    sortingGroup->SetSortingOrder(order);
}

void BottomMenu::PlaceCamera(float height) { KTCameraBounds::Instance()->SetWorldPositionY(height); }

Routine BottomMenu::YShowMenu() {
    if (ShouldHideMenu()) co_return;
    isVisible = true;
    SetSorting("S_DRAGGABLE", kInFront);
    for (auto& [group, list] : menuObjects)
        for (auto& object : list)
            if (object && group != currentMenuGroup) PutAway(object);
    float cameraStart = KTCameraBounds::Instance()->WorldPosition().y;
    // At the height orthographicSize the view's lower edge lies at 0. With a size of 5 and a strip
    // 3 high, the camera goes from 5 to 2 and the view reaches down to -3, while the hidden row
    // rises from -7.5 to -3.
    float cameraEnd = KTCameraBounds::Instance()->GameCamera()->orthographicSize - Height();
    float stripStart = objects->LocalPosition().y;
    for (float part = 0; part < 1;) {
        part = std::min(part + Time::Delta() * menuAnimationSpeed, 1.f);
        PlaceCamera(Lerp(cameraStart, cameraEnd, part));
        objects->SetLocalPosition(
            {objects->LocalPosition().x, Lerp(stripStart, -Height(), part), objects->LocalPosition().z});
        co_await FrameEnd();
    }
}

// isVisible ends with the first step, isClosing with the last. In between the row still counts as
// in sight, and ShowMenu does nothing.
Routine BottomMenu::YHideMenu() {
    isVisible = false;
    isClosing = true;
    hideMenu(false);
    float cameraStart = KTCameraBounds::Instance()->WorldPosition().y;
    float stripStart = objects->Position().y;
    for (float part = 0; part <= 1;) {
        part += Time::Delta() * menuAnimationSpeed;
        PlaceCamera(Lerp(cameraStart, KTCameraBounds::Instance()->GameCamera()->orthographicSize, part));
        float stripHeight = Lerp(stripStart, -kHiddenDepth * Height(), part);
        objects->SetPosition({objects->Position().x, stripHeight, objects->Position().z});
        co_await FrameEnd();
    }
    SetSorting("S_INTERACTIVE", 0);
    isClosing = false;
}

// The group comes by value, since the routine outlives the call that started it. It has to be
// active before SlideTo, because RebuildMenu gives the guest its offset in the row.
Routine BottomMenu::YSwapMenu(std::string group, Ref<GameObject> guest) {
    co_await YHideMenu();
    co_await Seconds(0.1f);
    SetActiveMenuGroup(group);
    if (guest) SlideTo(guest);
    co_await YShowMenu();
}

// Only people can go into the strip. So it hides when the player carries anything else.
bool BottomMenu::ShouldHideMenu() const {
    for (auto* input : KTCameraManager::Instance()->GetCurrentObjects()) {
        auto* held = As<KTBehaviour>(input);
        if (!held || held->Get<ICharacter>()) continue;
        // A plain KTDraggableObject hides the strip wherever it is held, other types only above y
        // = 0, where the strip ends.
        if (&held->GetType() == &TypeOf<KTDraggableObject>() || held->WorldPosition().y > 0) return true;
    }
    return false;
}

void BottomMenu::RoomChanged(RoomInformations* room) { HideMenu(KTGeneralGameManager::Instance()->IsStartRoom(room)); }

void BottomMenu::CameraMoved() {
    if (isVisible && !KTCameraManager::Instance()->InputsWithoutObjects().empty()) HideMenu();
}

// ---- sliding

void BottomMenu::Slide(Vector2 delta) {
    auto& view = KTCameraBounds::Instance()->Rect();
    auto camera = KTGameManager::Instance()->gameCamera;
    float moved = camera->ScreenToWorld({0, 0}).x - camera->ScreenToWorld(delta).x;
    float x = WorldPosition().x;
    if (x - width > view.xMin()) moved /= 4;  // beyond its end the strip follows slowly
    if (x + width < view.xMax()) moved /= 4;
    float xWithinView = std::min(x + moved, view.xMin() + width);
    xWithinView = std::max(xWithinView, view.xMax() - width);
    // With a view from -8 to 8 and a width of 11, x belongs between -3 and 3. From x = 2 a move of
    // 4 gives xWithinView 3 and is cut to 3 - 2 + 1.6 = 2.6, so the row's end slides 1.6 into the
    // view.
    offsetX = Clamp(moved, xWithinView - x - maxOffset, xWithinView - x + maxOffset);
    justSet = true;
}

void BottomMenu::SlideTo(const GameObject* guest) {
    auto& view = KTCameraBounds::Instance()->Rect();
    // Worked out anew, since width is that of the old group until the next GlideItems. With a half
    // of 11 and a view from -8 to 8, a guest at offset -9 would need x = 9 for the middle; the
    // limit 3 puts it at -6.
    float half = std::max(view.width / 2, UpdateLayout());
    float x = Clamp(view.Center().x - GetLocalOffset(guest), view.xMax() - half, view.xMin() + half);
    transform->SetPosition({x, 0, WorldPosition3().z});
}

void BottomMenu::MoveStrip() {
    auto& view = KTCameraBounds::Instance()->Rect();
    float x = WorldPosition().x;
    if (x + offsetX - width > view.xMin() + maxOffset || x + offsetX + width < view.xMax() - maxOffset) offsetX = 0;
    // Keeps the ends of the wall pieces out of the view.
    x = std::min(x + offsetX, view.xMin() + wallsWidth);
    x = std::max(x, view.xMax() - wallsWidth);
    if (!justSet) {  // the strip rolls out, and comes back from beyond its end
        // At 60 frames a second this is 0.1, so a tenth of the way back is done in each frame.
        float back = 6 * Time::Delta();
        if (x - width > view.xMin()) x = Lerp(x, view.xMin() + width, back);
        if (x + width < view.xMax()) x = Lerp(x, view.xMax() - width, back);
        offsetX = Lerp(offsetX, 0, 14 * Time::Delta());
        if (std::abs(offsetX) < 0.04f) offsetX = 0;
    }
    justSet = false;
    transform->SetPosition({x, 0, WorldPosition3().z});
}
