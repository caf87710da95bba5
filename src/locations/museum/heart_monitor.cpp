#include "core/objects/response.h"
#include "engine/machine/state_machine.h"

namespace {

// The bed of a heart monitor, which beeps while a pet lies here. When a pet comes or goes, "OnSendClick" is sent to the
// monitor's state machine. Its first state is for an empty bed, its second state for a pet.
class KTCPetstoreHeartRateMonitorSound : public KTResponse {
    COMPONENT(KTCPetstoreHeartRateMonitorSound, KTResponse)
    Ref<StateMachineFSM> heartMonitorFsm;
    Ref<AudioClip> sound;
    bool petOn = false;

    void Start() override { beeping = LoopSound(sound); }
    void WhenLoaded() override {
        beeping.PlayOrStop(petOn);
        heartMonitorFsm->SetState(heartMonitorFsm->fsm.states.at(petOn).name);
    }

    void OnReceivedObject(KTDraggableObject*) override { SetBeeping(true); }
    void OnRemovedObject(KTDraggableObject*) override { SetBeeping(false); }

  private:
    void SetBeeping(bool on) {
        if (petOn == on) return;
        petOn = on;
        beeping.PlayOrStop(on);
        heartMonitorFsm->SendEvent("OnSendClick");
    }

    OwnSound beeping;
};
DESCRIBE(KTCPetstoreHeartRateMonitorSound, heartMonitorFsm, sound, petOn);

}  // namespace
