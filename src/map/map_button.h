#pragma once
#include "core/persistence/sharing.h"
#include "ui/button_list_popup.h"

class GPSMapCar;
class KTRoom;

// The map button of every room. It opens a list of the cars, and a tap on a car makes it drive in. In an app without a
// map the button opens the app that has one.
class GPSLayout : public KTBehaviour {
    COMPONENT(GPSLayout, KTBehaviour)
    static constexpr auto kHomeAppName = "lumvik.home";  // part of the names of all its editions

    Ref<GameObject> carPrefab;              // a car's button
    Ref<Transform> list;                    // the parent of these buttons
    Ref<GameObject> changeRoom;             // the way to the map: in view in the arrival room while a car is there
    int version = 4;                        // of the map in this build
    bool isMap = false;                     // whether the map belongs to this app
    bool needsHomeApp = true;               // no button without the home app
    Ref<KTButtonListPopup> characterPopup;  // closes when the list of cars opens
    ButtonClickedEvent onCarArrived;

    bool HasCurrentMap() const;  // whether the apps share the map of this build
    void HideActiveCar();        // sends away every car that is here

    void Awake() override;

  private:
    static std::string HomeApp();  // "" when it isn't installed
    static bool IsHomeGameInstalled() { return !HomeApp().empty(); }
    void AfterLoad();
    bool ShouldLoad(KTRoom* room);
    void WhenPaused() override;
    void AfterSave();  // the map of this app is the one that all apps use
    void RoomChanged();
    bool IsCarThere() const;
    void ShowWayToMap();
    void HandlePopupOpened();
    void HandleMapButton();
    void CarChangedVisible(bool visible);
    void PressedOnCar(bool shown);
    List<Ref<GPSMapCar>> Cars() const;  // the cars in the list

    Ref<KTButtonListPopup> popup;
};
