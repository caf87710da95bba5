#include "map/map_button.h"

#include "core/basics/named_events.h"
#include "core/game/game_manager.h"
#include "core/game/rooms.h"
#include "core/game/save_manager.h"
#include "core/objects/camera_manager.h"
#include "engine/device/background_copy.h"
#include "engine/device/http.h"
#include "engine/device/services.h"
#include "engine/ui/image.h"
#include "engine/ui/selectable.h"
#include "map/map_car.h"
#include "map/map_room.h"
#include "shell/main_canvas.h"
#include "ui/bottom_menu.h"

DESCRIBE(GPSLayout, carPrefab, list, changeRoom, version, isMap, needsHomeApp, characterPopup, onCarArrived)
    .NotSaved()
    .Ignores({"popup", "mapButton"});  // it finds them itself
METHODS(GPSLayout, HideActiveCar);

static bool IsInArrivalRoom() { return GPSMap::IsArrivalRoom(KTCameraManager::Instance()->CurrentRoom()); }

namespace {

// A car's button in the list. It calls the car, or sends it away.
class GPSCarButton : public KTBehaviour {
    COMPONENT(GPSCarButton, KTBehaviour)
    Event<bool> onPressed;  // true: the player will see the car; false: it leaves

    Ref<GPSMapCar> MapCar() const { return mapCar; }
    void SetCar(GPSMapCar* car) {
        mapCar = car;
        Get<Image>()->SetSprite(car->uiSprite);
    }

    void Start() override { Listen(Get<Button>()->onClick, &Self::ButtonPressed); }
    void ButtonPressed() {
        if (!mapCar) return;
        if (mapCar->IsVisible()) {  // also when the player is in another room: each press undoes the last one
            HideCar();
            return;
        }
        onPressed(true);  // this leads the player to the car
        auto leavingCars = mapCar->OtherVisibleCars();
        mapCar->HideOtherVisibleCars();
        mapCar->ShowCar(std::move(leavingCars));
    }

    void HideCar() {
        if (!mapCar || !mapCar->IsVisible()) return;
        onPressed(false);
        mapCar->HideCar();
    }

  private:
    Ref<GPSMapCar> mapCar;
};
DESCRIBE(GPSCarButton).NotSaved();
METHODS(GPSCarButton, HideCar);
EVENTS(GPSCarButton, onPressed);

// The sign that leads to the map, in the room where cars arrive. It is in view while a car is there.
class GPSMapSign : public KTBehaviour {
    COMPONENT(GPSMapSign, KTBehaviour)
    void Awake() override {
        auto layout = GameObject::FindAny<GPSLayout>(Inactive::Include);
        if (layout) layout->changeRoom = gameObject;
        SetActive(false);
    }
};
DESCRIBE(GPSMapSign).NotSaved();

int& SharedVersion() { return KTSaveManager::Instance()->commonData.mapVersion; }

}  // namespace

bool GPSLayout::HasCurrentMap() const { return version == SharedVersion(); }

std::string GPSLayout::HomeApp() {
    auto apps = Apps::Installed();
    apps.push_back(Apps::thisApp);
    auto home = std::ranges::find_if(apps, [](auto& app) { return app.find(kHomeAppName) != app.npos; });
    return home == apps.end() ? "" : *home;
}

void GPSLayout::Awake() {
    bool hasMap = (isMap || HasCurrentMap()) && (!needsHomeApp || IsHomeGameInstalled());
    if (!hasMap || KTGameManager::IsLowEndDevice()) {
        SetActive(false);
        return;
    }
    if (changeRoom) changeRoom->SetActive(false);
    auto* sharing = KTSharing::Instance();
    Listen(sharing->onAfterLoad, &Self::AfterLoad);
    sharing->shouldLoad.emplace_back(this, &Self::ShouldLoad);
    Listen(KTCameraManager::Instance()->onRoomChanged, &Self::RoomChanged);
    popup = Within<KTButtonListPopup>();
    Listen(popup->onBecameVisible, &Self::HandlePopupOpened);
    auto button = Get<KTInterfaceButton>();
    KTInterfaceButton::SubscribeToClick(button ? button->buttonType : popup->buttonType, this, &Self::HandleMapButton);
}

void GPSLayout::HideActiveCar() {
    for (auto& car : Cars()) car->HideCar();
}

List<Ref<GPSMapCar>> GPSLayout::Cars() const {
    List<Ref<GPSMapCar>> cars;
    for (auto* button : popup->gameObject->AllWithin<GPSCarButton>(Inactive::Include))
        if (button->MapCar()) cars.push_back(button->MapCar());
    return cars;
}

void GPSLayout::AfterLoad() {
    while (list->ChildCount()) DestroyNow(list->Child(0)->gameObject);
    popup->elements.clear();
    if (!GPSMap::instance) return;
    for (auto* car : GPSMap::instance->Above<KTRoom>()->gameObject->AllWithin<GPSMapCar>()) {
        auto button = Instantiate(carPrefab.get(), list)->Get<GPSCarButton>();
        button->SetCar(car);
        Listen(button->onPressed, &Self::PressedOnCar);
        Listen(car->onVisibleChanged, &Self::CarChangedVisible);
    }
    for (auto* element : popup->gameObject->AllWithin<LayoutElement>(Inactive::Include))
        popup->elements.push_back(element);
    popup->HideInstant();
    // Otherwise the button itself knows in which rooms it is seen.
    auto button = Get<KTInterfaceButton>();
    bool isForAllRooms = !button || button->hideMoment == KTInterfaceButton::HideMoment::None;
    if (isForAllRooms && !GPSMap::IsShown()) SetActive(true);
}

void GPSLayout::HandlePopupOpened() {
    if (characterPopup) characterPopup->Hide();
}

// Without a map the list is empty, and the button leads to the app that has one.
void GPSLayout::HandleMapButton() {
    if (!Cars().empty()) return;
    auto& canvas = UICanvasMainScene::Instance();
    if (auto home = HomeApp(); !home.empty()) {
        if (KTGameManager::Instance()->enableSharing)
            GPSAppHandler::OpenApplication(home);
        else if (UIPopupGPS::instance)
            UIPopupGPS::instance->Show();
        else if (canvas)
            canvas->GameUnavailable();
    } else if (canvas) {
        auto* home = MapDataManager::Instance ? MapDataManager::Instance->GetHomeGameDetails() : nullptr;
        if (!home || Network::Reachable() == Reachability::None) {
            canvas->ConnectionError();
            return;
        }
        canvas->SelectedItemOnMap = *home;
        canvas->ShowScreen(UIScreen::Type::ParentalControl);
    }
}

void GPSLayout::PressedOnCar(bool shown) {
    auto popups = gameObject->AllWithin<KTButtonListPopup>();
    if (transform->Parent())
        for (auto* outer : transform->Parent()->gameObject->AllAbove<KTButtonListPopup>()) popups.push_back(outer);
    for (auto* open : popups) open->ChildPressed();
    if (auto& menu = BottomMenu::Instance()) menu->HideMenu();
    if (shown) GPSMap::GoToArrivalRoom();
}

void GPSLayout::CarChangedVisible(bool visible) {
    if (visible) GPSMap::GoToArrivalRoom();
    if (changeRoom) changeRoom->SetActive(visible);
    if (visible && IsCarThere()) onCarArrived();  // otherwise it was sent away before it arrived
}

void GPSLayout::RoomChanged() {
    if (Cars().empty()) AfterLoad();               // a town without saves never loads
    After(2 * Time::kFrame, &Self::ShowWayToMap);  // after a load the cars aren't in their places yet
}

bool GPSLayout::IsCarThere() const {
    auto cars = Cars();
    return std::ranges::any_of(cars, [](auto& car) { return car->IsVisible(); });
}

void GPSLayout::ShowWayToMap() {
    if (changeRoom) changeRoom->SetActive(IsCarThere() && IsInArrivalRoom());
}

// ---- the shared map

bool GPSLayout::ShouldLoad(KTRoom* room) { return room->RoomTag.IsMap(); }

void GPSLayout::WhenPaused() {
    if (!HasCurrentMap() && !BackgroundCopy::IsCopy()) {  // a copy of the process may be stopped halfway
        // The map of another version is deleted, because nobody needs it.
        std::error_code error;
        std::filesystem::remove(
            KTGameManager::SharedFolder() / KTGameManager::Instance()->GameName / GPSMap::kSavedRoomFile, error);
        if (error) LogError("The old map can't be deleted: " + error.message());
    }
    if (isMap) AfterSave();
}

void GPSLayout::AfterSave() { SharedVersion() = version; }
