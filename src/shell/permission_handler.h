#pragma once
#include "shell/panels.h"
#include "shell/translation.h"

class Button;

// Explains why the town wants to keep its files, and what happens without.
class UIPopUpPermission : public UIPopup {
    COMPONENT(UIPopUpPermission, UIPopup)
    Ref<UserInterfaceTranslator> Message;
    Ref<Button> Ok, Exit;  // each with a translator below it
    Ref<GameObject> warningObject;

    struct Choice {
        const char* label;  // the key of its text; an empty one keeps the text that it has
        std::function<void()> act;
    };
    void ShowPopup(const char* message, Choice ok, std::optional<Choice> exit, bool showWarning = false);
};

// Stands in the loading scene, and says when the game may begin: once the device lets the town keep its files, or the
// player chose to play without.
class PermissionHandler : public Component {
    COMPONENT(PermissionHandler, Component)
    static Ref<PermissionHandler> Instance();
    static bool IsNotPermissionBlocked();

    Ref<UIPopUpPermission> PermissionUi;  // without one, whoever is refused plays without saving

    Event<Object*> OnRequestCompleted;
    Event<> OnDisableSave;

    void OpenSettings();

    void Awake() override;
    void Start() override;

  private:
    Routine YStart();
    void StartUp();
    void GrantAccess();
    Routine YAsk();
    void OnAllow();
    void OnDeny();
    void OnDenyAndNeverAskAgain();
    void DisableSavePopUp();
    void PlayWithoutSaving();
    void Request(const char* message, const char* okLabel = "");
    void HandleFocus(bool focused);
    bool settingsOpened = false;
};
