#include "behaviours/characters/away.h"
#include "core/objects/touch_lock.h"
#include "core/script.h"
#include "engine/machine/state_machine.h"

// The tunnel that sees what people think of. Its bed and its power button are small machines of content.
namespace {

bool IsOn(const RGameObject& machine) {
    auto fsm = machine.IsAssigned() ? machine.Target()->Get<StateMachineFSM>() : nullptr;
    return fsm && fsm->Get<FsmBool>("isOn");
}

// Two arrows move the bed, as long as there is power: it hears "isTrue" or "isFalse" while one is held.
class KTCHospitalMRI : public KTBehaviour {
    COMPONENT(KTCHospitalMRI, KTBehaviour)
    Ref<KTClickableObject> leftBut, rightBut;  // out, and in
    RGameObject rbed, rbutton;                 // the bed; the power button, whose "isOn" counts
    Ref<AudioClip> sound;

    void Start() override { humming = LoopSound(sound); }
    void WhenLoaded() override {
        for (auto& button : {leftBut, rightBut}) {
            if (!button) continue;
            Listen(button->OnPointerDown, &Self::HandleDown);
            Listen(button->OnPointerUp, &Self::HandleUp);
        }
        if (leftBut) Listen(leftBut->OnPointerHold, &Self::HandleLeft);
        if (rightBut) Listen(rightBut->OnPointerHold, &Self::HandleRight);
    }

  private:
    void HandleDown() {
        if (IsOn(rbutton)) humming.Play();
    }
    void HandleUp() { humming.Stop(); }
    void HandleLeft() { Tell("isFalse"); }
    void HandleRight() { Tell("isTrue"); }
    void Tell(const char* event) {
        auto bed = rbed.IsAssigned() ? rbed.Target()->Get<StateMachineFSM>() : nullptr;
        if (bed && IsOn(rbutton)) bed->SendEvent(event);
    }
    OwnSound humming;
};
DESCRIBE(KTCHospitalMRI, leftBut, rightBut, rbed, rbutton, sound);

// Its screen, on the place of the patient. The bed tells it to scan; it is dark as soon as the patient leaves.
class KTCHospitalMRITest : public KTResponse {
    COMPONENT(KTCHospitalMRITest, KTResponse)
    RGameObject image;              // below it what there is to see: everybody thinks of something else
    RGameObject imageOn, imageOff;  // the screen

    void WhenLoaded() override {
        if (Socket()->Count() == 0) Rest();
    }
    void OnRemovedObject(Object*, KTDraggableObject*) override { Rest(); }
    void Scan() {
        if (auto patient = Socket()->FirstChild()) SetImage(patient);
    }
    void Rest() { SetImage(nullptr); }

  private:
    void SetImage(KTDraggableObject* patient) {
        if (!image.IsAssigned() || !imageOn.IsAssigned() || !imageOff.IsAssigned()) return;
        auto* thoughts = image.Target()->transform;
        ShowOnlyChild(thoughts, patient ? std::abs(patient->IdentifierID() % std::max(thoughts->ChildCount(), 1)) : -1);
        imageOn.Target()->SetActive(patient);
        imageOff.Target()->SetActive(!patient);
    }
};
DESCRIBE(KTCHospitalMRITest, image, imageOn, imageOff);
METHODS(KTCHospitalMRITest, Scan, Rest);

// Nobody takes the patient out of the tunnel; once it isn't seen any more, they can be called away.
class KTCMRIBedUnlock : public KTResponse {
    COMPONENT(KTCMRIBedUnlock, KTResponse)
    RGameObject fsm;  // whose "isOn" says that the bed is in

    void WhenLoaded() override { Check(); }
    void RoomShown(bool) override { Check(); }
    void OnRemovedObject(Object*, KTDraggableObject*) override { lock.Open(); }
    void Update() override {
        auto patient = Socket()->FirstChild();
        if (patient && IsAway(patient) != isAway) Check();
    }
    void Check() {
        lock.Open();
        auto patient = Socket()->FirstChild();
        isAway = patient && IsAway(patient);
        if (patient && !isAway && IsRoomShown() && IsOn(fsm)) lock.CloseAll(patient);
    }

  private:
    bool isAway = false;
    TouchLock lock;
};
DESCRIBE(KTCMRIBedUnlock, fsm);
METHODS(KTCMRIBedUnlock, Check);

}  // namespace
