#pragma once
#include "core/persistence/sharing.h"
#include "ui/button_list_popup.h"

class GPSMapCar;
class KTRoom;

// The map button of every room. It opens a list of the cars, each of which drives in at a tap; in an app without a map
// it leads to the one that has it.
class GPSLayout : public KTBehaviour {
    COMPONENT(GPSLayout, KTBehaviour)
    static constexpr auto kHome = "lumvik.home";

    Ref<GameObject> carPrefab;              // a car's button
    Ref<Transform> list;                    // of these buttons
    Ref<GameObject> changeRoom;             // seen in the arrival room while a car is there
    int version = 4;                        // of this build's map
    bool isMap = false;                     // this is the app that the map belongs to
    Ref<KTButtonListPopup> characterPopup;  // which closes when this one opens

    bool HasCurrentMap() const;  // this build's map is the one that the apps share

    void Awake() override;

  private:
    static bool IsHomeGameInstalled();
    void AfterLoad();
    bool ShouldLoad(KTRoom* room);
    void BeforeSave() override;
    void AfterSave(TempFileHolder& files);
    void RoomChanged(RoomInformations* room);
    void ShowWayToMap();
    void PopupOpened();
    void MapButtonClicked(KTInterfaceButton* button);
    void CarChangedVisible(bool visible);
    void PressedOnCar(bool shown);
    std::vector<Ref<GPSMapCar>> Cars() const;  // in the list

    Ref<KTButtonListPopup> popup;
};
