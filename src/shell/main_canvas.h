#pragma once
#include <optional>

#include "core/game/singletons.h"
#include "shell/map_data.h"
#include "shell/panels.h"

class UIScreenParentalControl;

// The canvas above the game that holds the app's own messages. The back key works only while there is one.
class UICanvasMainScene : public MonoSingleton<UICanvasMainScene> {
    COMPONENT(UICanvasMainScene, MonoSingleton<UICanvasMainScene>)

    Ref<UIPopUpMessage> popUpMessage;  // nothing can be fetched
    Ref<UIPopUpMessageQuit> popUpNoSpace;
    Ref<UIPopUpMessage> popUpUnavailableGame;
    Ref<UIScreenParentalControl> screenParentalControl;
    bool isKept = true;  // when another scene is loaded, until that scene brings a canvas of its own

    std::optional<MapDataItem> SelectedItemOnMap;  // whose store page a grown-up may open

    void ShowPopup(UIPopup::Type type);
    void HidePopup(UIPopup::Type type);
    void ShowScreen(UIScreen::Type type);
    void HideScreen(UIScreen::Type type);
    void ConnectionError() { ShowPopup(UIPopup::Type::Message); }
    void GameUnavailable() { ShowPopup(UIPopup::Type::Unavailable_Game); }
    bool HideAll();  // false when nothing was open

    void Awake() override;
    void Start() override;

  private:
    UIPopup* FindPopup(UIPopup::Type type) const;  // null for none
    void HandlePause(bool paused);
    void HandleFocus(bool focused);
    Routine CheckSpace();
    RoutineHandle checkingSpace;
};
