#include "behaviours/characters/away.h"
#include "behaviours/toolkit/make_touchable.h"
#include "core/basics/touch_lock.h"
#include "core/script.h"
#include "engine/machine/state_machine.h"

// The scanner: a tunnel that shows what people think of. Its bed and its power button are state machines in content.
namespace {

bool IsMachineOn(const RGameObject& machine) {
    auto fsm = GetFrom<StateMachineFSM>(machine.Target());
    return fsm && fsm->Get<FsmBool>("isOn");
}

// Two arrows move the bed while the power is on. While an arrow is held, the bed's state machine gets "isTrue" or
// "isFalse".
class KTCHospitalMRI : public KTBehaviour {
    COMPONENT(KTCHospitalMRI, KTBehaviour)
    Ref<KTClickableObject> leftBut, rightBut;  // they move the bed out, and in
    RGameObject rbed, rbutton;                 // the bed; the power button, whose state machine has "isOn"
    Ref<AudioClip> sound;

    void Start() override { humming = LoopSound(sound); }
    void WhenLoaded() override {
        for (auto& button : {leftBut, rightBut}) {
            if (!button) continue;
            if (IsMachineOn(rbutton)) button->SetColliders(true);
            Listen(button->OnPointerDown, &Self::HandleDown);
            Listen(button->OnPointerUp, &Self::HandleUp);
        }
        if (leftBut) Listen(leftBut->OnPointerHold, &Self::HandleLeft);
        if (rightBut) Listen(rightBut->OnPointerHold, &Self::HandleRight);
    }

  private:
    void HandleDown() {  // without power the scanner is silent
        if (IsMachineOn(rbutton)) humming.Play();
    }

    void HandleUp() { humming.Stop(); }
    void HandleLeft() { TellBed("isFalse"); }
    void HandleRight() { TellBed("isTrue"); }
    void TellBed(const char* event) {
        auto bed = GetFrom<StateMachineFSM>(rbed.Target());
        if (bed && IsMachineOn(rbutton)) bed->SendEvent(event);
    }

    OwnSound humming;
};
DESCRIBE(KTCHospitalMRI, leftBut, rightBut, rbed, rbutton, sound);

// The scanner's screen, a component of the patient's socket. The bed calls Scan. When the patient leaves, the screen is
// dark.
class KTCHospitalMRITest : public KTResponse {
    COMPONENT(KTCHospitalMRITest, KTResponse)
    RGameObject image;              // its children are the pictures of thoughts; the patient decides which is seen
    RGameObject imageOn, imageOff;  // the lit and the dark screen

    void WhenLoaded() override {
        if (Socket() && Socket()->Count() == 0) Rest();
    }

    void OnRemovedObject(KTDraggableObject*) override { Rest(); }
    void Scan() {
        if (auto patient = Socket()->FirstChild()) SetImage(patient);
    }

    void Rest() { SetImage(nullptr); }

  private:
    void SetImage(KTDraggableObject* patient) {
        if (!image.IsAssigned() || !imageOn.IsAssigned() || !imageOff.IsAssigned()) return;
        auto* thoughts = image.Target()->transform;
        image.Target()->SetActive(true);
        if (!patient)  // in all levels, because state machines of content may show single parts
            for (auto* part : image.Target()->AllWithin<Transform>()) part->gameObject->SetActive(part == thoughts);
        ShowOnlyChild(thoughts, patient ? std::abs(patient->IdentifierID() % std::max(thoughts->ChildCount(), 1)) : -1);
        imageOn.Target()->SetActive(patient);
        imageOff.Target()->SetActive(!patient);
    }
};
DESCRIBE(KTCHospitalMRITest, image, imageOn, imageOff);
METHODS(KTCHospitalMRITest, Scan, Rest);

// No finger can take the patient out of the tunnel. But when the room is left, the patient can be called away.
class KTCMRIBedUnlock : public KTResponse {
    COMPONENT(KTCMRIBedUnlock, KTResponse)
    RGameObject fsm;  // the bed; "isOn" of its state machine is true while the bed is in

    void WhenLoaded() override { Check(); }
    void OnRoomShownOrHidden(bool) override { Check(); }
    void OnRemovedObject(KTDraggableObject*) override { lock.Open(); }
    void Update() override {
        auto patient = Patient();
        bool isOver = lock && !IsMachineOn(fsm);
        if (patient && (isOver || IsAway(patient) != isAway)) Check();
    }

    void Check() {
        lock.Open();
        auto patient = Patient();
        isAway = patient && IsAway(patient);
        if (!patient || isAway || !IsMachineOn(fsm)) return;
        if (IsRoomShown())
            lock.CloseAll(patient);
        else
            MakeTouchable(patient);
    }

  private:
    Ref<KTDraggableObject> Patient() { return Socket() ? Socket()->FirstChild() : nullptr; }
    bool isAway = false;
    TouchLock lock;
};
DESCRIBE(KTCMRIBedUnlock, fsm);
METHODS(KTCMRIBedUnlock, Check);

}  // namespace
