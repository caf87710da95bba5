// How the strip comes, goes and slides.
#include "core/game/camera_manager.h"
#include "core/game/game_manager.h"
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

void BottomMenu::LateUpdate() {
    if (isVisible && ShouldHideMenu()) HideMenu();
    GlideItems();
    MoveStrip();
}

// ------------------------------------------------------------------------------------------------------ there and away

void BottomMenu::Begin(Routine animation) {
    StopAllRoutines();
    isClosing = false;
    StartRoutine(std::move(animation));
}

void BottomMenu::ShowMenu() {
    if (isVisible || isClosing) return;
    if (KTGeneralGameManager::Instance()->IsStartRoom(KTCameraManager::Instance()->CurrentRoom())) return;
    RebuildMenu();
    Begin(YShowMenu());
}

void BottomMenu::SwapGroups(const std::string& group) { Begin(YSwapMenu(group)); }

void BottomMenu::HideMenu(bool instant) {
    if (!instant) {
        if (isVisible) Begin(YHideMenu());
        return;
    }
    StopAllRoutines();
    isVisible = isClosing = false;
    PlaceCamera(KTCameraBounds::Instance()->GameCamera()->orthographicSize);
    objects->SetPosition({objects->Position().x, -2.5f * Height(), objects->Position().z});
    UpdateLayout();
    for (int i = 0; i < objects->ChildCount(); ++i) objects->Child(i)->SetLocalPosition(PlaceOf(i));
    Sort("S_INTERACTIVE", 0);
    hideMenu(true);
}

void BottomMenu::Sort(const char* layer, int order) {
    sortingGroup->SetSortingLayer(layer);
    sortingGroup->SetSortingOrder(order);
}

void BottomMenu::PlaceCamera(float height) { KTCameraBounds::Instance()->SetWorldPositionY(height); }

Routine BottomMenu::YShowMenu() {
    if (ShouldHideMenu()) co_return;
    isVisible = true;
    Sort("S_DRAGGABLE", 32000);
    for (auto& [group, list] : menuObjects)
        for (auto& object : list)
            if (object && group != currentMenuGroup) PutAway(object);
    float camera = KTCameraBounds::Instance()->WorldPosition().y, strip = objects->LocalPosition().y;
    float shown = KTCameraBounds::Instance()->GameCamera()->orthographicSize - Height();
    for (float part = 0; part < 1;) {
        part = std::min(part + Time::Delta() * menuAnimationSpeed, 1.f);
        PlaceCamera(Lerp(camera, shown, part));
        objects->SetLocalPosition(
            {objects->LocalPosition().x, Lerp(strip, -Height(), part), objects->LocalPosition().z});
        co_await FrameEnd();
    }
}

Routine BottomMenu::YHideMenu() {
    isVisible = false;
    isClosing = true;
    hideMenu(false);
    float camera = KTCameraBounds::Instance()->WorldPosition().y, strip = objects->Position().y;
    for (float part = 0; part <= 1;) {
        part += Time::Delta() * menuAnimationSpeed;
        PlaceCamera(Lerp(camera, KTCameraBounds::Instance()->GameCamera()->orthographicSize, part));
        objects->SetPosition({objects->Position().x, Lerp(strip, -2.5f * Height(), part), objects->Position().z});
        co_await FrameEnd();
    }
    Sort("S_INTERACTIVE", 0);
    isClosing = false;
}

Routine BottomMenu::YSwapMenu(std::string group) {
    co_await YHideMenu();
    co_await Seconds(0.1f);
    SetActiveMenuGroup(group);
    co_await YShowMenu();
}

// Only people can go into the strip. So it hides when the player carries anything else.
bool BottomMenu::ShouldHideMenu() const {
    for (auto* input : KTCameraManager::Instance()->GetCurrentObjects()) {
        auto* held = As<KTBehaviour>(input);
        if (!held || held->Get<ICharacter>()) continue;
        if (&held->GetType() == &TypeOf<KTDraggableObject>() || held->WorldPosition().y > 0) return true;
    }
    return false;
}

void BottomMenu::RoomChanged(RoomInformations* room) { HideMenu(KTGeneralGameManager::Instance()->IsStartRoom(room)); }

void BottomMenu::CameraMoved(float) {
    if (isVisible && !KTCameraManager::Instance()->InputsWithoutObjects().empty()) HideMenu();
}

// ------------------------------------------------------------------------------------------------------------- sliding

void BottomMenu::Slide(Vector2 delta) {
    auto& view = KTCameraBounds::Instance()->Rect();
    auto camera = KTGameManager::Instance()->gameCamera;
    float moved = camera->ScreenToWorld({0, 0}).x - camera->ScreenToWorld(delta).x;
    float x = WorldPosition().x;
    if (x - width > view.xMin()) moved /= 4;  // beyond its end the strip follows slowly
    if (x + width < view.xMax()) moved /= 4;
    float wanted = std::min(x + moved, view.xMin() + width);
    wanted = std::max(wanted, view.xMax() - width);
    offsetX = std::clamp(moved, wanted - x - maxOffset, wanted - x + maxOffset);
    justSet = true;
}

void BottomMenu::MoveStrip() {
    auto& view = KTCameraBounds::Instance()->Rect();
    float x = WorldPosition().x;
    if (x + offsetX - width > view.xMin() + maxOffset || x + offsetX + width < view.xMax() - maxOffset) offsetX = 0;
    x = std::min(x + offsetX, view.xMin() + wallsWidth);
    x = std::max(x, view.xMax() - wallsWidth);
    if (!std::exchange(justSet, false)) {
        float back = 6 * Time::Delta();
        if (x - width > view.xMin()) x = Lerp(x, view.xMin() + width, back);
        if (x + width < view.xMax()) x = Lerp(x, view.xMax() - width, back);
        offsetX = Lerp(offsetX, 0, 14 * Time::Delta());
        if (std::abs(offsetX) < 0.04f) offsetX = 0;
    }
    transform->SetPosition({x, 0, WorldPosition3().z});
}
