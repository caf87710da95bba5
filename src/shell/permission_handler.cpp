/*
 * Finds out whether the game may write to storage, and leads the player through the messages until
 * the game can begin. StartUp looks at the permission and either finishes at once or asks;
 * AskPlayer passes the device's answer to OnAllow, OnDeny or OnDenyAndNeverAskAgain. The ways end
 * in OnRequestCompleted or in OnDisableSave, and the DisableSave preference is written before
 * either event. All messages share one popup, so each ShowPopup replaces the buttons' actions of
 * the one before.
 */
#include "shell/permission_handler.h"

#include "core/basics/binary_date.h"
#include "core/basics/game_informations.h"
#include "core/basics/named_events.h"
#include "core/basics/surroundings.h"
#include "engine/device/device.h"
#include "engine/device/services.h"
#include "engine/ui/selectable.h"

DESCRIBE(UIPopUpPermission, Message, Ok, Exit, warningObject).NotSaved();
DESCRIBE(PermissionHandler, PermissionUi).NotSaved();
METHODS(PermissionHandler, OpenSettings);
EVENTS(PermissionHandler, OnRequestCompleted, OnDisableSave);

namespace {
const std::string kStorage = "WRITE_EXTERNAL_STORAGE", kAsked = "ASKED_PERMISSION_" + kStorage;
Ref<PermissionHandler> permissionHandler;
// Answers from the device's permission, not from the DisableSave preference.
const struct : ISurroundings {
    bool IsSavingAllowed() const override { return PermissionHandler::IsNotPermissionBlocked(); }
} permissionAround;

void SetSavingAllowed(bool allowed) {
    // Neither number is 0, so a reader must compare them and can't use the preference as a bool.
    constexpr int kDisabled = 1, kEnabled = 2;
    Preferences::Set("DisableSave", allowed ? kEnabled : kDisabled);
}

// A refusal counts for this build alone: after an update the player is asked again.
int ThisBuild() {
    // Counts whole days, so two builds of the same day are one build here. Without informations it
    // is 0, which still differs from the -1 that StartUp reads when nobody has been asked.
    auto informations = RuntimeGameInformations::Instance();
    return informations ? int(BinaryDate::LocalTicks(informations->buildDate) / BinaryDate::kDay) : 0;
}
}  // namespace

void UIPopUpPermission::ShowPopup(const char* message, Choice ok, std::optional<Choice> exit, bool showWarning) {
    Show();
    Message->SetKey(message);
    if (warningObject) warningObject->SetActive(showWarning);
    // Without a second choice the button shrinks to nothing, and the loop below leaves it without
    // an action.
    Exit->transform->SetLocalScale(exit ? Vector3(1, 1, 1) : Vector3());
    for (auto& [button, choice] : {std::pair(Ok, std::optional(ok)), {Exit, exit}}) {
        // Without this, a tap would also run the actions of earlier messages.
        button->onClick.Clear();
        if (!choice) continue;
        if (*choice->label) button->Within<UserInterfaceTranslator>()->SetKey(choice->label);
        button->onClick.Add(this, choice->act);
    }
}

Ref<PermissionHandler> PermissionHandler::Instance() { return permissionHandler; }
bool PermissionHandler::IsNotPermissionBlocked() { return !Permissions::IsBlocked(kStorage); }
void PermissionHandler::Awake() {
    permissionHandler = this;
    Listen(Device::onFocus, &Self::HandleFocus);
}
void PermissionHandler::Start() { StartRoutine(YStart()); }

Routine PermissionHandler::YStart() {
    co_await FrameEnd();  // by then, all listeners have joined
    co_await FrameEnd();  // and the app that was open has ended
    StartUp();
}

// A blocked permission alone doesn't end the matter: the stored day must also be that of this
// build. With 19000 stored and a build of day 19005, the player is asked again even if the device
// still blocks it.
void PermissionHandler::StartUp() {
    if (Permissions::IsGranted(kStorage))
        OnAllow();
    else if (Preferences::GetInt(kAsked, -1) == ThisBuild() && Permissions::IsBlocked(kStorage))
        OnDenyAndNeverAskAgain();
    else if (!PermissionUi)
        GrantAccess();
    else
        ShowRequest("permission_popup_msg_2");
}

void PermissionHandler::ShowRequest(const char* message, const char* okLabel) {
    if (!PermissionUi)
        PlayWithoutSaving();
    else
        PermissionUi->ShowPopup(
            message, {okLabel, [this] { GrantAccess(); }},
            UIPopUpPermission::Choice{"permission_popup_btn_cancel", [this] { DisableSavePopUp(); }});
}

void PermissionHandler::GrantAccess() { StartRoutine(AskPlayer()); }

Routine PermissionHandler::AskPlayer() {
    auto answer = Permissions::Ask(kStorage);
    co_await UntilDone(answer);
    // Stored only after the answer, so an app that ends during the question keeps the old number.
    Preferences::Set(kAsked, ThisBuild());
    if (answer->value == Permissions::Granted)
        OnAllow();
    else if (answer->value == Permissions::Denied)
        OnDeny();
    else
        OnDenyAndNeverAskAgain();
}

void PermissionHandler::OnAllow() {
    if (PermissionUi) PermissionUi->Hide();
    SetSavingAllowed(true);
    OnRequestCompleted(this);
}

// The device may still ask after such a refusal, so Ok leads to AskPlayer again.
void PermissionHandler::OnDeny() { ShowRequest("permission_popup_msg_1"); }

void PermissionHandler::OnDenyAndNeverAskAgain() {
    // Stored before the player taps, so it holds even if the app is closed at this message.
    SetSavingAllowed(false);
    if (!PermissionUi)
        PlayWithoutSaving();
    else
        PermissionUi->ShowPopup("permission_popup_msg_0", {"", [this] { PlayWithoutSaving(); }}, {});
}

// Here Ok means no and returns to the request, while Exit means yes and gives up saving. It needs
// the popup, which is there because only the cancel button of ShowRequest leads here.
void PermissionHandler::DisableSavePopUp() {
    auto askAgain = [this] {
        SetSavingAllowed(true);
        // Ok now reads "permission_no", so this call must name a label; the default "" would keep
        // that text.
        ShowRequest("permission_popup_msg_2", "permission_popup_btn_ok");
    };
    PermissionUi->ShowPopup("permission_save", {"permission_no", askAgain},
                            UIPopUpPermission::Choice{"permission_yes", [this] { PlayWithoutSaving(); }}, true);
}

void PermissionHandler::PlayWithoutSaving() {
    SetSavingAllowed(false);
    if (PermissionUi) PermissionUi->Hide();
    OnDisableSave();
}

void PermissionHandler::OpenSettings() { settingsOpened = Permissions::OpenSettings(); }

void PermissionHandler::HandleFocus(bool focused) {
    if (!focused || !settingsOpened) return;
    // Focus also changes for other reasons, so one visit to the settings leads to one new StartUp.
    settingsOpened = false;
    StartUp();
}

namespace {

// Opens the settings of the device for buttons of content. Afterwards the PermissionHandler asks again.
class FrameworkAndroidPluginInterface : public Component {
    COMPONENT(FrameworkAndroidPluginInterface, Component)
    void OpenSettings() {
        if (auto handler = PermissionHandler::Instance())
            handler->OpenSettings();
        else
            Permissions::OpenSettings();
    }
};
DESCRIBE(FrameworkAndroidPluginInterface).NotSaved().NotInContent("the buttons here call the PermissionHandler");
METHODS(FrameworkAndroidPluginInterface, OpenSettings);

}  // namespace
