#include "core/basics/surroundings.h"
#include "core/game/game_manager.h"
#include "engine/audio/audio.h"
#include "engine/device/device.h"
#include "engine/device/services.h"
#include "engine/ui/selectable.h"
#include "engine/ui/slider.h"
#include "shell/parental_gate.h"
#include "shell/volume.h"
#include "ui/interface_button.h"

namespace {

// The settings for grown-ups: how loud the town is, whether it reports what is played, and whether it begins anew. The
// button asks the question for grown-ups first.
class GrownUpSettings : public KTBehaviour {
    COMPONENT(GrownUpSettings, KTBehaviour)
    Ref<GameObject> panel, confirmation;  // at most one of them is in view
    Ref<Slider> volume;
    Ref<Toggle> reports;

    void Awake() override {
        Volume::Restore();
        KTInterfaceButton::SubscribeToClick(KTInterfaceButton::ButtonType::Settings, this, &Self::OpenForGrownUps);
        KTInterfaceButton::SubscribeToClick(KTInterfaceButton::ButtonType::Reset, this, &Self::AskWhetherToReset);
        Listen(Device::onPause, &Self::Close);
        Close();
    }

    void OpenForGrownUps() { AskGrownUps()->OnAnswered.Add(this, &Self::Open); }
    void Open() {
        volume->SetValue(AudioListener::volume);
        reports->SetIsOn(AnalyticsService::IsAllowed());
        ShowOnlyPart(panel);
    }

    void Close() { ShowOnlyPart(nullptr); }
    bool GoBack() {  // false when nothing was open
        bool isOpen = panel->ActiveSelf() || confirmation->ActiveSelf();
        Close();
        return isOpen;
    }

    void AskWhetherToReset() { ShowOnlyPart(confirmation); }
    void StartAnew() {
        Close();
        KTGameManager::Reset();
    }

    void SetVolume(float to) { Volume::Set(to); }
    void SetReports(bool on) { AnalyticsService::Allow(on); }

  private:
    void ShowOnlyPart(const Ref<GameObject>& shown) {  // or null
        for (auto& part : {panel, confirmation}) part->SetActive(part == shown);
    }
};
DESCRIBE(GrownUpSettings, panel, confirmation, volume, reports).NotSaved();
METHODS(GrownUpSettings, Open, Close, StartAnew, SetVolume, SetReports);

const struct : ISurroundings {
    bool CloseFrontScreen() const override {
        auto settings = GameObject::FindAny<GrownUpSettings>();
        return settings && settings->GoBack();
    }
} settingsAround;

}  // namespace
