#include "core/objects/response.h"
#include "engine/machine/state_machine.h"

namespace {

// The bed of a heart monitor, which beeps while a pet lies here. When a pet comes or goes, "OnSendClick" is sent to the
// monitor's state machine.
class KTCPetstoreHeartRateMonitorSound : public KTResponse {
    COMPONENT(KTCPetstoreHeartRateMonitorSound, KTResponse)
    Ref<StateMachineFSM> heartMonitorFsm;
    Ref<AudioClip> sound;
    bool petOn = false;
    std::string emptyState, petState;  // the machine is brought into one of them after each load; "": it stays

    void Start() override { beeping = LoopSound(sound); }
    void WhenLoaded() override {
        beeping.SetPlaying(petOn);
        auto& state = petOn ? petState : emptyState;
        if (heartMonitorFsm && !state.empty() && heartMonitorFsm->ActiveStateName() != state)
            heartMonitorFsm->SetState(state);
    }

    void OnReceivedObject(KTDraggableObject*) override { SetBeeping(true); }
    void OnRemovedObject(KTDraggableObject*) override { SetBeeping(false); }

  private:
    void SetBeeping(bool on) {
        if (petOn == on) return;
        petOn = on;
        beeping.PlayOrStop(on);
        if (heartMonitorFsm) heartMonitorFsm->SendEvent("OnSendClick");
    }

    OwnSound beeping;
};
DESCRIBE(KTCPetstoreHeartRateMonitorSound, heartMonitorFsm, sound, petOn, emptyState, petState)
    .ContentOnly({"emptyState", "petState"});

}  // namespace
