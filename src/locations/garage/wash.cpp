#include "locations/garage/wash.h"

#include "engine/animate/tween.h"

DESCRIBE(KTCGarageCarWasher, currentModule, entranceButtonGameObject, wash, soap, scrub, rinse, dryer, start, soapModu,
         washerScript, scrubScript, dryerScript, washOn, soapOn, scrubOn, rinseOn, dryerOn, startButtonOff)
.NotSaved();

void KTCGarageCarWasher::Start() {
    const std::pair<Ref<KTClickableObject>, Modules> buttons[] = {{wash, Modules::Wash},
                                                                  {soap, Modules::Soap},
                                                                  {scrub, Modules::Scrub},
                                                                  {rinse, Modules::Rinse},
                                                                  {dryer, Modules::Dryer}};
    for (auto& [button, module] : buttons)
        button->OnPointerDown.Add(this, [this, module = module](Object*, Vector2) { Press(module); });
    Listen(start->OnPointerDown, &Self::Start_OnPointerDown);
}
void KTCGarageCarWasher::WhenLoaded() { End(); }
void KTCGarageCarWasher::BeforeSave() {
    if (currentModule == Modules::none) return;
    running.Stop();
    Treat(currentModule);  // as if the machine had finished
    Station(currentModule)->BeHome();
    End();
}
void KTCGarageCarWasher::Serve(KTCGarageCarTire* here) {
    auto effect = [&](const char* name) {
        auto holder = here ? here->transform->FindChild(name) : nullptr;
        return Effect(GetFrom<KTEInstantiateParticleSystem>(holder));
    };
    for (auto& each : {wet, bubble}) each.Stop();  // a dried car still shines outside
    if (car != here) treated = {};                 // the old car's effect ends by itself
    car = here;
    wet = effect("Wet");
    spark = effect("Spark");
    bubble = effect("Bubble");
    startButtonOff->SetActive(!car);
}

Ref<WashStation> KTCGarageCarWasher::Station(Modules module) const {
    switch (module) {
        case Modules::Soap: return soapModu.GetTarget<WashStation>();
        case Modules::Scrub: return scrubScript;
        case Modules::Dryer: return dryerScript;
        case Modules::none: return nullptr;
        default: return washerScript;
    }
}

void KTCGarageCarWasher::Press(Modules module) {
    if (!car || module == currentModule) return;
    running.Stop();
    running = StartRoutine(Run(module));
}
void KTCGarageCarWasher::Start_OnPointerDown() {
    running.Stop();
    running = StartRoutine(Run(Modules::none));
}

Routine KTCGarageCarWasher::Run(Modules module) {
    auto before = Station(currentModule), next = Station(module);
    entranceButtonGameObject.Target()->Get<KTCGarageEntranceButton>()->TurnButtonOff();
    startButtonOff->SetActive(false);
    if (before && before != next) co_await before->GoHome();
    Show(module);
    if (next) {
        co_await next->Come();
        Treat(module);
        co_await next->Pass();
        co_await next->GoHome();
    }
    End();
}
void KTCGarageCarWasher::Show(Modules module) {
    currentModule = module;
    const std::pair<Ref<GameObject>, Modules> lights[] = {{washOn, Modules::Wash},
                                                          {soapOn, Modules::Soap},
                                                          {scrubOn, Modules::Scrub},
                                                          {rinseOn, Modules::Rinse},
                                                          {dryerOn, Modules::Dryer}};
    for (auto& [light, its] : lights) light->SetActive(its == module);
}
void KTCGarageCarWasher::End() {
    Show(Modules::none);
    entranceButtonGameObject.Target()->Get<KTCGarageEntranceButton>()->TurnButtonOn();
    startButtonOff->SetActive(!car);
}

// The effect of a machine on the car, for a while: the car drips, has foam on it, or shines because it is dry.
void KTCGarageCarWasher::Treat(Modules module) {
    if (!car) return;
    bool isWater = module == Modules::Wash || module == Modules::Rinse;
    if (module != Modules::Scrub) {
        constexpr float kLasts = 30;  // seconds
        const Effect& seen = isWater ? wet : module == Modules::Soap ? bubble : spark;
        for (auto* each : {&wet, &bubble, &spark}) each->PlayOrStop(each == &seen);
        treated.Stop();
        treated = StartRoutine(Over(kLasts, [seen](float part) {
            if (part == 1) seen.Stop();
        }));
    }
    if (!isWater && module != Modules::Scrub) return;
    car->carMud->mudy = 0;
    car->carMud->SlowUpdateMud();
}

// --------------------------------------------------------------------------------------------------------- stations

DESCRIBE(WashStation);

void WashStation::Start() {
    home = LocalPosition();
    if (auto* hatch = Hatch()) hatchHome = hatch->transform->LocalPosition().y;
    auto [move, work] = Sounds();
    moving = LoopSound(move);
    working = LoopSound(work);
}
void WashStation::BeHome() {
    StopAllRoutines();
    Tween::Stop(this);
    SetLocalPosition(home);
    isOut = false;
    moving.Stop();
    working.Stop();
    Operate(false);
    if (auto* hatch = Hatch()) hatch->transform->SetLocalPosition({hatch->transform->LocalPosition().x, hatchHome, 0});
}
void WashStation::Open(bool on) {
    constexpr float kOpen = 0.2f;
    if (auto* hatch = Hatch()) Tween::MoveTo(hatch, OnlyY(hatchHome + (on ? kOpen : 0)), 0.5f).Local();
    if (auto cover = Cover()) cover->PlayTheAnimation();
}
Routine WashStation::Come() {
    isOut = true;
    Open(true);
    moving.Play();
    constexpr float kDown = 8;
    co_await Tween::MoveTo(this, {home.x, home.y - kDown}, 2).Local().Ease(Ease::Linear);
    moving.Stop();
}
Routine WashStation::Pass() {
    constexpr float kAlong = 6, kSeconds = 3;
    Operate(true);
    working.Play();
    co_await Tween::MoveTo(this, OnlyX(home.x - kAlong), kSeconds).Local().Ease(Ease::Linear);
    co_await Tween::MoveTo(this, OnlyX(home.x), kSeconds).Local().Ease(Ease::Linear);
}
Routine WashStation::GoHome() {
    if (!isOut) co_return;
    Operate(false);
    working.Stop();
    moving.Play();
    co_await Tween::MoveTo(this, OnlyX(home.x), 1).Speed(4).Local().Ease(Ease::Linear);
    co_await Tween::MoveTo(this, OnlyY(home.y), 2).Local().Ease(Ease::Linear);
    moving.Stop();
    Open(false);
    isOut = false;
}

namespace {

// The base of machines with jets of water, soap or air.
class JetStation : public WashStation {
    COMPONENT(JetStation, WashStation)
    std::vector<Effect> particle;
    Ref<AudioClip> Sound, Sound2;

  protected:
    JetStation() = default;
    void Operate(bool on) override {
        for (auto& jet : particle) jet.PlayOrStop(on);
    }

    std::pair<Ref<AudioClip>, Ref<AudioClip>> Sounds() const override { return {Sound, Sound2}; }
};
DESCRIBE(JetStation);

// The machine for washing and rinsing.
class KTCGarageCarWasherWater : public JetStation {
    COMPONENT(KTCGarageCarWasherWater, JetStation)
    Ref<KTEObjectAnimation> anim;  // the machine's lid

  private:
    Ref<KTEObjectAnimation> Cover() const override { return anim; }
};
DESCRIBE(KTCGarageCarWasherWater, particle, anim, Sound, Sound2)
.NotSaved();

class KTCGarageCarWasherDryer : public JetStation {
    COMPONENT(KTCGarageCarWasherDryer, JetStation)
    Ref<GameObject> ceilingDor;

  private:
    GameObject* Hatch() const override { return ceilingDor; }
};
DESCRIBE(KTCGarageCarWasherDryer, ceilingDor, particle, Sound, Sound2)
.NotSaved();

// On a bottle: the colour of the soap in it.
class KTCGarageSoapColor : public KTBehaviour {
    COMPONENT(KTCGarageSoapColor, KTBehaviour)
    Color color = kWhite;
    int num = 0;  // index of the pipe that shows this colour
};
DESCRIBE(KTCGarageSoapColor, color, num);

// The machine for soap. Its foam has the colour of the bottle that was put in last.
class KTCGarageCarWasherSoap : public JetStation {
    COMPONENT(KTCGarageCarWasherSoap, JetStation)
    Ref<GameObject> carSpot;
    Ref<KTSocket> socket;
    RGameObject ceilingDor;
    std::vector<Ref<GameObject>> pipes;  // one for each colour
    RComponent washManager;

    void WhenLoaded() override {
        Super::WhenLoaded();
        Listen(socket->OnReceivedObject, &Self::ChangeColor);
        ChangeColor();
    }

  private:
    GameObject* Hatch() const override { return ceilingDor.Target(); }
    void Operate(bool on) override {
        if (on) ChangeColor();  // also for a car that came later
        Super::Operate(on);
    }

    void ChangeColor() {
        auto bottle = socket->FirstChild();
        auto soap = GetFrom<KTCGarageSoapColor>(bottle);
        if (!soap) return;
        auto foam = soap->color.WithAlpha(0.6f);
        for (auto& jet : particle) jet.SetColor(foam);
        ShowOnly(pipes, soap->num);
        if (auto manager = washManager.GetTarget<KTCGarageCarWasher>()) manager->bubble.SetColor(foam);
    }
};
DESCRIBE(KTCGarageCarWasherSoap, carSpot, socket, ceilingDor, particle, pipes, Sound, Sound2, washManager);

// The machine with brushes. The upper brush follows the roof of the car.
class KTCGarageCarWasherScrub : public WashStation {
    COMPONENT(KTCGarageCarWasherScrub, WashStation)
    Ref<GameObject> scruber;  // spins while the machine works
    Ref<KTEObjectAnimation> front, back;
    Ref<GameObject> mid, refr;  // the upper brush, and its lowest point
    Ref<KTEObjectAnimation> anim;
    Ref<AudioClip> Sound, Sound2;

    void Update() override {
        constexpr float kStep = 0.1f, kLowest = -0.2f, kHighest = 1.5f;
        if (works) scruber->transform->SetLocalEuler({0, 0, scruber->transform->LocalEuler().z + 20});
        bool rises = !works || Physics2D::OverlapPoint(refr->transform->Position(), LayerMask::Of("Car body"));
        auto place = mid->transform->LocalPosition();
        mid->transform->SetLocalPosition({place.x, Clamp(place.y + (rises ? kStep : -kStep), kLowest, kHighest), 0});
    }

  private:
    Ref<KTEObjectAnimation> Cover() const override { return anim; }
    void Operate(bool on) override {
        works = on;
        for (auto& brush : {front, back}) on ? brush->PlayAnimation() : brush->StopAnimation();
    }

    std::pair<Ref<AudioClip>, Ref<AudioClip>> Sounds() const override { return {Sound, Sound2}; }
    bool works = false;
};
DESCRIBE(KTCGarageCarWasherScrub, scruber, front, back, mid, refr, anim, Sound, Sound2)
.NotSaved();

// The water tank of the car wash. Every wash takes some water, and the valve fills the tank again.
class KTCGarageWaterTankCtrl : public KTBehaviour {
    COMPONENT(KTCGarageWaterTankCtrl, KTBehaviour)
    std::vector<Ref<GameObject>> wLvls;  // the tank's pictures, from empty to full
    Ref<GameObject> valve;
    Ref<KTClickableObject> clickable;
    Ref<KTCGarageCarWasher> washerController;

    void WhenLoaded() override {
        Listen(clickable->OnPointerDown, &Self::Clickable_OnPointerDown);
        for (size_t i = 0; i < wLvls.size(); ++i) {
            if (wLvls[i]->ActiveSelf()) level = int(i);
        }  // as it was left
        ShowOnly(wLvls, level);
    }

    void Update() override {
        using enum KTCGarageCarWasher::Modules;
        bool isUsed = washerController->currentModule == Wash || washerController->currentModule == Rinse;
        if (isUsed && !wasUsed) LowerWaterLvl();
        wasUsed = isUsed;
    }

    void LowerWaterLvl() { ShowOnly(wLvls, level = std::max(level - 1, 0)); }

  private:
    static constexpr int kFull = 2;
    void Clickable_OnPointerDown() {
        if (level == kFull) return;
        Tween::RotateBy(valve, 1, 2).Ease(Ease::Linear);
        ShowOnly(wLvls, level = kFull);
    }

    int level = kFull;
    bool wasUsed = false;
};
DESCRIBE(KTCGarageWaterTankCtrl, wLvls, valve, clickable, washerController)
.NotSaved();

}  // namespace
