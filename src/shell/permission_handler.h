#pragma once
#include "shell/panels.h"
#include "shell/translation.h"

class Button;

// A message that explains why the town wants to save files, and what happens if it may not.
class UIPopUpPermission : public UIPopup {
    COMPONENT(UIPopUpPermission, UIPopup)
    Ref<UserInterfaceTranslator> Message;
    Ref<Button> Ok, Exit;           // each with a translator below it
    Ref<GameObject> warningObject;  // seen with the question about saving; may be null

    struct Choice {
        const char* label;  // the key of the button's text; "" keeps the present text
        std::function<void()> act;
    };
    void ShowPopup(const char* message, Choice ok, std::optional<Choice> exit, bool showWarning = false);
};

// Part of the loading scene. It tells when the game may begin: when the device allows the town to save files, or when
// the player has chosen to play without saving.
class PermissionHandler : public Component {
    COMPONENT(PermissionHandler, Component)
    static Ref<PermissionHandler> Instance();
    static bool IsNotPermissionBlocked();

    Ref<UIPopUpPermission> PermissionUi;  // null: after a refusal, the game begins without saving

    Event<Object*> OnRequestCompleted;
    Event<> OnDisableSave;

    void OpenSettings();

    void Awake() override;
    void Start() override;

  private:
    Routine YStart();
    void StartUp();
    void GrantAccess();
    Routine AskPlayer();
    void OnAllow();
    void OnDeny();
    void OnDenyAndNeverAskAgain();
    void DisableSavePopUp();
    void PlayWithoutSaving();
    void ShowRequest(const char* message, const char* okLabel = "");
    void HandleFocus(bool focused);
    bool settingsOpened = false;
};
