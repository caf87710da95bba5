#include "behaviours/animation/run_animation.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/basics/touch_lock.h"

// The buttons at the passengers' seats.
namespace {

class KTCAirportStuwardessAnswerBtn;

// A button that calls the flight attendant. It is lit until the attendant answers.
class KTCAirportStuwardessCallBtn : public KTInteractive {
    COMPONENT(KTCAirportStuwardessCallBtn, KTInteractive)
    Ref<KTCAirportStuwardessAnswerBtn> btn;
    RGameObject turnedOnSprite, turnedOffSprite;
    bool isOn = false;

    void Start() override { SetLit(isOn); }
    void OnPointerDown(Vector2) override;
    void TurnOff() {
        SetLit(false);
        MakeTouchable(this);
    }

  private:
    void SetLit(bool on) {
        isOn = on;
        ShowOnOrOff(on, turnedOnSprite, turnedOffSprite);
    }
};

// The flight attendant's light. It blinks while a passenger calls. A tap turns off this light and all call buttons.
class KTCAirportStuwardessAnswerBtn : public KTInteractive {
    COMPONENT(KTCAirportStuwardessAnswerBtn, KTInteractive)
    bool isOn = false;
    List<Ref<KTCAirportStuwardessCallBtn>> btns;  // all buttons that call here are added

    void TurnOn() {
        if (isOn) return;
        isOn = true;
        MakeTouchable(this);
        RunOrReset(Get<FrameAnimation>(), isOn);
    }

    void OnPointerDown(Vector2) override {
        TurnOffCalls();
        After(0, &Self::StayOff);  // a KTEClickObjectAnimation has just begun to blink by itself
    }

    void BeforeSave() override { TurnOffCalls(); }
    void WhenLoaded() override {  // the call buttons of a restored room are new objects
        std::erase(btns, nullptr);
        for (auto* call : GameObject::FindAll<KTCAirportStuwardessCallBtn>(Inactive::Include))
            if (call->btn == this && !IsListed(btns, call)) btns.emplace_back(call);
    }

  private:
    void StayOff() {
        if (!isOn) RunOrReset(Get<FrameAnimation>(), false);
    }

    void TurnOffCalls() {
        if (!isOn) return;
        isOn = false;
        for (auto& call : btns) call->TurnOff();
        RunOrReset(Get<FrameAnimation>(), isOn);
    }
};
DESCRIBE(KTCAirportStuwardessCallBtn, btn, turnedOnSprite, turnedOffSprite, isOn).NotSaved();
DESCRIBE(KTCAirportStuwardessAnswerBtn, isOn, btns).NotSaved();
METHODS(KTCAirportStuwardessCallBtn, TurnOff);
METHODS(KTCAirportStuwardessAnswerBtn, TurnOn);

void KTCAirportStuwardessCallBtn::OnPointerDown(Vector2) {
    if (isOn) return;
    if (btn) btn->TurnOn();
    SetLit(true);
}

// A button that moves a window's blind up or down while a finger holds the button.
class KTCAirportJalousieBtn : public KTInteractive {
    COMPONENT(KTCAirportJalousieBtn, KTInteractive)
    enum class JalousieBtnType : int32_t { up = 1, down = -1 };
    RGameObject jalousie;
    float topPos = 0, botPos = 0;  // highest and lowest y of the blind, relative to its parent
    JalousieBtnType direction = JalousieBtnType::up;
    float time = 0;  // the blind's speed is 1 / (time * (topPos - botPos)) units a second
    Ref<AudioClip> jalousieLoopSound;

    void Start() override { rattle = LoopSound(jalousieLoopSound); }
    void OnPointerDown(Vector2) override {
        if (CanMove()) rattle.Play();
    }

    void OnPointerHold(Vector2) override {
        if (!CanMove()) return rattle.Stop();
        auto* blind = jalousie.Target()->transform;
        float speed = float(direction) / std::max((topPos - botPos) * time, 0.001f);
        PlaceAt(blind, OnlyY(Clamp(blind->LocalPosition().y + speed * Time::Delta(), botPos, topPos)));
    }

    void OnPointerUp(Vector2) override { rattle.Stop(); }

  private:
    bool CanMove() const {
        if (!jalousie.IsAssigned()) return false;
        float y = jalousie.Target()->transform->LocalPosition().y;
        return direction == JalousieBtnType::up ? y < topPos : y > botPos;
    }

    OwnSound rattle;
};
ENUM(KTCAirportJalousieBtn::JalousieBtnType, up, down)
DESCRIBE(KTCAirportJalousieBtn, jalousie, topPos, botPos, direction, time, jalousieLoopSound);

}  // namespace
