/*
 * Runs a car wash in which one machine at a time treats the car. A button starts the routine
 * RunMachine, which sends the last machine home, lets the new one come out, treats the car, drives
 * along it and returns. WashStation holds the movements that all machines share; subclasses supply
 * the hatch, cover, sounds and tools. currentModule says which machine is in use, and the water
 * tank watches it to count washes. When a run ends or the game is saved, StopWash puts lights and
 * exit back to their idle state.
 */
#include "locations/garage/wash.h"

#include "behaviours/animation/run_animation.h"
#include "behaviours/toolkit/settle.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

DESCRIBE(KTCGarageCarWasher, currentModule, entranceButtonGameObject, wash, soap, scrub, rinse, dryer, start, soapModu,
         washerScript, scrubScript, dryerScript, washOn, soapOn, scrubOn, rinseOn, dryerOn, startButtonOff, offersEnd,
         dummyClick)
    .Ignores({"waterCtrl", "isGone", "isRedy", "wet", "spark", "bubble"})
    .NotSaved();

void KTCGarageCarWasher::Start() {
    const std::pair<Ref<KTClickableObject>, Modules> buttons[] = {{wash, Modules::Wash},
                                                                  {soap, Modules::Soap},
                                                                  {scrub, Modules::Scrub},
                                                                  {rinse, Modules::Rinse},
                                                                  {dryer, Modules::Dryer}};
    for (auto& [button, module] : buttons) {
        if (!button) continue;
        // The function keeps its own copy of the module, because the table of buttons is gone when
        // Start returns.
        button->OnPointerDown.Add(this, [this, module = module](Object*, Vector2) { HandleButton(module); });
    }
    if (start) Listen(start->OnPointerDown, &Self::Start_OnPointerDown);
}

void KTCGarageCarWasher::WhenLoaded() {
    if (!machineRun) StopWash();
}

void KTCGarageCarWasher::BeforeSave() {
    if (currentModule == Modules::none) return;
    // The routine has to stop first, or it would go on moving the machine after PutHome. The
    // treatment is then given at once, so that a save in the middle of a run doesn't lose it.
    machineRun.Stop();
    TreatCar(currentModule);  // as if the machine had finished
    StationFor(currentModule)->PutHome();
    StopWash();
}

void KTCGarageCarWasher::SetCar(KTCGarageCarTire* newCar) {
    // Without this, setting the same car again would stop the drips or foam on it.
    if (newCar == car) return;
    auto effect = [&](const char* name, int number) {  // a child of the car: by name, or else by number
        auto holder = newCar ? newCar->transform->FindChild(name) : nullptr;
        // A child is taken by number only if there are enough: "Wet" falls back to child 4, so the
        // car needs at least five children. Without a holder the effect stays empty.
        if (newCar && !holder && newCar->transform->ChildCount() > number) holder = newCar->transform->Child(number);
        return Effect(GetFrom<KTEInstantiateParticleSystem>(holder));
    };
    // These stop while the fields still belong to the old car; further down they are replaced by
    // those of the new one.
    wet.Stop();  // but a dried car still shines outside
    bubble.Stop();
    traceFading = {};  // the old car's effect ends by itself
    car = newCar;
    wet = effect("Wet", 4);
    spark = effect("Spark", 5);
    bubble = effect("Bubble", 6);
    SetShown(startButtonOff, !car);
}

Ref<WashStation> KTCGarageCarWasher::StationFor(Modules module) const {
    switch (module) {
        case Modules::Soap: return soapModu.GetTarget<WashStation>();
        case Modules::Scrub: return scrubScript;
        case Modules::Dryer: return dryerScript;
        case Modules::none: return nullptr;
        // Washing and rinsing share one machine.
        default: return washerScript;
    }
}

void KTCGarageCarWasher::HandleButton(Modules module) {
    // While the last machine drives home, currentModule still names it. Its own button does
    // nothing until then, but a third button replaces the choice.
    if (!car || module == currentModule) return;
    machineRun.Stop();
    machineRun = StartRoutine(RunMachine(module));
}

void KTCGarageCarWasher::Start_OnPointerDown() {
    machineRun.Stop();
    // With no module there is no new machine: the last one goes home, and StopWash ends the run.
    machineRun = StartRoutine(RunMachine(Modules::none));
}

Routine KTCGarageCarWasher::RunMachine(Modules module) {
    auto lastMachine = StationFor(currentModule), machine = StationFor(module);
    SetExitOpen(false);
    SetShown(startButtonOff, !offersEnd);
    LightButton(Modules::none);
    // A run that was cut short leaves its machine outside, so it has to be home before the next
    // one comes out. This also holds from wash to rinse, where the same machine goes in and comes
    // out again.
    if (lastMachine) co_await lastMachine->GoHome();
    ShowModule(module);
    if (machine) {
        co_await machine->ComeOut();
        SetShown(dummyClick, false);
        // Treated before the drive, so that the change on the car begins while the machine passes
        // and not after it.
        TreatCar(module);
        co_await machine->RunAlongCar();
        co_await machine->GoHome();
    }
    StopWash();
}

void KTCGarageCarWasher::ShowModule(Modules module) {
    currentModule = module;
    LightButton(module);
}

void KTCGarageCarWasher::LightButton(Modules module) const {
    const std::pair<Ref<GameObject>, Modules> lights[] = {{washOn, Modules::Wash},
                                                          {soapOn, Modules::Soap},
                                                          {scrubOn, Modules::Scrub},
                                                          {rinseOn, Modules::Rinse},
                                                          {dryerOn, Modules::Dryer}};
    // For Modules::none no entry matches, and all lights go out.
    for (auto& [light, itsModule] : lights) SetShown(light, itsModule == module);
}

void KTCGarageCarWasher::StopWash() {
    ShowModule(Modules::none);
    SetExitOpen(true);
    SetShown(startButtonOff, !car);
}

void KTCGarageCarWasher::SetExitOpen(bool open) const {
    auto exit = GetFrom<KTCGarageEntranceButton>(entranceButtonGameObject.Target());
    if (exit && open) exit->TurnButtonOn();
    if (exit && !open) exit->TurnButtonOff();
}

// What a machine does to the car. Afterwards the car drips, has foam on it, or shines because it is dry.
void KTCGarageCarWasher::TreatCar(Modules module) {
    if (!car) return;
    // Soap and dryer return early and leave the mud alone. Wash, rinse and scrub go on to remove
    // it; scrub arrives through the default case and leaves drips, foam or shine as they are.
    switch (module) {
        case Modules::Wash:
        case Modules::Rinse: ShowOnCar(wet); break;
        case Modules::Soap: ShowOnCar(bubble); return;
        case Modules::Dryer: ShowOnCar(spark); return;
        default: break;
    }
    if (!car->carMud) return;
    car->carMud->mudy = 0;
    car->carMud->SlowUpdateMud();
}

void KTCGarageCarWasher::ShowOnCar(const Effect& trace) {
    for (auto* effect : {&wet, &bubble, &spark})
        if (effect != &trace) effect->Stop();
    traceFading.Stop();
    // The earlier fade is stopped before this, or it would still play or stop its own effect at
    // its old time.
    traceFading = StartRoutine(Fade(trace));
}

Routine KTCGarageCarWasher::Fade(Effect trace) {
    // The routine has its own Effect, so it can finish on the old car after SetCar has changed the
    // fields. The effect plays from second 1 to second 31.
    co_await Seconds(1);
    trace.Play();
    co_await Seconds(30);
    trace.Stop();
}

// ---- stations

DESCRIBE(WashStation);

void WashStation::Start() {
    // The places at rest are read before PutHome uses them, so the machine must stand at home when
    // it starts. A subclass with its own Start has to call this one.
    home = LocalPosition();
    if (auto* hatch = Hatch()) hatchHome = hatch->transform->LocalPosition().y;
    auto [move, work] = Sounds();
    moving = KeepSound(move);
    working = LoopSound(work);
    PutHome();
}

static constexpr float kHatchMoves = 0.5f;  // seconds

void WashStation::PutHome() {
    // Routines and movements end first, because either could move the machine away from home
    // again.
    StopAllRoutines();
    Tween::Stop(this);
    SetLocalPosition(home);
    PutAtStart(Cover());
    isOut = false;
    moving.Stop();
    working.Stop();
    SetToolsOn(false);
    Settle(Hatch(), OnlyY(hatchHome));
}

void WashStation::SetHatchOpen(bool open) {
    constexpr float kOpen = 0.2f;
    // The goal is counted from the place at rest and not from the present one, so repeated calls
    // don't add up: a hatch at 3 opens to 3.2 and closes to 3.
    if (auto* hatch = Hatch()) Tween::MoveTo(hatch, OnlyY(hatchHome + (open ? kOpen : 0)), kHatchMoves).Local();
    auto cover = Cover();
    if (!cover) return;
    if (!cover->circularPlay) PutAtStartOrEnd(cover, !open);  // another machine may have stopped it halfway
    cover->PlayTheAnimation();
}

Routine WashStation::ComeOut() {
    // Set before the first wait, so that GoHome also brings back a machine that was interrupted
    // halfway out.
    isOut = true;
    SetHatchOpen(true);
    moving.Play();
    if (Hatch()) co_await Seconds(kHatchMoves);
    co_await Tween::MoveTo(this, {home.x, home.y + way.y}, 2).Local().Ease(Ease::Linear);
    moving.Stop();
}

Routine WashStation::RunAlongCar() {
    constexpr float kSpeed = 2;  // units a second
    SetToolsOn(true);
    working.Play();
    // Goes to the far end and back. The distance may be negative, hence std::abs for the time:
    // with way.x = -6 each leg takes 6 / 2 = 3 seconds.
    for (float x : {home.x + way.x, home.x})
        co_await Tween::MoveTo(this, OnlyX(x), std::abs(way.x) / kSpeed).Local().Ease(Ease::Linear);
}

Routine WashStation::GoHome() {
    // A machine that is already home returns at once, without sound or a moving hatch.
    if (!isOut) co_return;
    SetToolsOn(false);
    working.Stop();
    moving.Play();
    // First back along the car and then to the height of home, the reverse of the way out.
    co_await Tween::MoveTo(this, OnlyX(home.x), 1).Speed(4).Local().Ease(Ease::Linear);
    co_await Tween::MoveTo(this, OnlyY(home.y), 2).Local().Ease(Ease::Linear);
    moving.Stop();
    SetHatchOpen(false);
    // Cleared only when the machine is home, so a return that was cut short can be started again.
    // The wait after it gives the hatch time to close before another machine comes out.
    isOut = false;
    co_await Seconds(kHatchMoves);
}

namespace {

// The base of machines with jets of water, soap or air.
class JetStation : public WashStation {
    COMPONENT(JetStation, WashStation)
    List<Effect> particle;
    Ref<AudioClip> Sound, Sound2;

  protected:
    using WashStation::WashStation;
    void SetToolsOn(bool on) override {
        for (auto& jet : particle) jet.PlayOrStop(on);
    }

    std::pair<Ref<AudioClip>, Ref<AudioClip>> Sounds() const override { return {Sound, Sound2}; }
};
// The list is empty because each subclass describes the inherited particle, Sound, Sound2 and way
// itself.
DESCRIBE(JetStation);

// The machine for washing and rinsing.
class KTCGarageCarWasherWater : public JetStation {
    COMPONENT(KTCGarageCarWasherWater, JetStation)
    KTCGarageCarWasherWater() : JetStation(4.27f) {}

    Ref<KTEObjectAnimation> anim;  // the machine's lid

  private:
    Ref<KTEObjectAnimation> Cover() const override { return anim; }
};
DESCRIBE(KTCGarageCarWasherWater, particle, anim, Sound, Sound2, way).Ignores({"washManager"}).NotSaved();

// The machine that dries cars.
class KTCGarageCarWasherDryer : public JetStation {
    COMPONENT(KTCGarageCarWasherDryer, JetStation)
    KTCGarageCarWasherDryer() : JetStation(-6.9f) {}

    Ref<GameObject> ceilingDor;

    void Drye() { StartRoutine(RunAlongCar()); }

  private:
    GameObject* Hatch() const override { return ceilingDor; }
};
DESCRIBE(KTCGarageCarWasherDryer, ceilingDor, particle, Sound, Sound2, way).Ignores({"washManager"}).NotSaved();
METHODS(KTCGarageCarWasherDryer, Drye);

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
    KTCGarageCarWasherSoap() : JetStation(-6.1f) {}

    Ref<KTSocket> socket;
    RGameObject ceilingDor;
    List<Ref<GameObject>> pipes;  // one for each colour
    RComponent washManager;

    void WhenLoaded() override {
        if (socket) Listen(socket->OnReceivedObject, &Self::ChangeColor);
        // Covers a bottle that is in the socket from the beginning, for which no event comes.
        ChangeColor();
    }

  private:
    GameObject* Hatch() const override { return ceilingDor.Target(); }
    void SetToolsOn(bool on) override {
        // SetCar replaces the washer's bubble effect, so the colour must be set again for each
        // run. It comes in time, as the foam on the car waits a second in Fade.
        if (on) ChangeColor();  // also for a car that came later
        Super::SetToolsOn(on);
    }

    void ChangeColor() {
        auto soap = GetFrom<KTCGarageSoapColor>(socket ? socket->FirstChild() : nullptr);
        // With no bottle in the socket, jets and pipes keep their last colour.
        if (!soap) return;
        auto foam = soap->color.WithAlpha(0.6f);
        for (auto& jet : particle) jet.SetColor(foam);
        ShowOnly(pipes, soap->num);
        if (auto manager = washManager.GetTarget<KTCGarageCarWasher>()) manager->bubble.SetColor(foam);
    }
};
DESCRIBE_WITH_UNUSED(KTCGarageCarWasherSoap, UNUSED_FIELD(Ref<GameObject>, carSpot), socket, ceilingDor, particle,
                     pipes, Sound, Sound2, washManager, way)
    .ContentOnly({"way"});

// The machine with brushes. The upper brush follows the roof of the car.
class KTCGarageCarWasherScrub : public WashStation {
    COMPONENT(KTCGarageCarWasherScrub, WashStation)
    KTCGarageCarWasherScrub() : WashStation(4.27f) {}

    Ref<GameObject> scruber;  // spins while the machine works
    Ref<KTEObjectAnimation> front, back;
    Ref<GameObject> mid, refr;  // the upper brush, and its lowest point
    float top = 0;              // the local y of the upper brush at rest; 0: where it is at the start
    float restAngle = -15;      // of the upper brush, in degrees; it is straight while the machine works
    Ref<KTEObjectAnimation> anim;
    Ref<AudioClip> Sound, Sound2;

    void Start() override {
        Super::Start();
        // Only a top of 0 is replaced, so a height that was set by hand stays.
        if (mid && top == 0) top = mid->transform->LocalPosition().y;
    }

    void Update() override {
        constexpr float kSpin = 600, kSpeed = 3, kWay = 1.7f;  // degrees and units a second; units
        if (works && scruber)
            scruber->transform->SetLocalEuler({0, 0, scruber->transform->LocalEuler().z + kSpin * Time::Delta()});
        if (!mid) return;
        // The brush sinks until its lowest point touches the bodywork, then rises until it is
        // clear, and so follows the roof in small steps. When idle, or without refr, it only
        // rises.
        bool rises = !works || !refr || Physics2D::OverlapPoint(refr->transform->Position(), LayerMask::Of("Car body"));
        auto position = mid->transform->LocalPosition();
        float step = (rises ? kSpeed : -kSpeed) * Time::Delta();
        // Keeps the brush within 1.7 below its rest height: with top 2 it moves between 0.3 and 2.
        // A frame of 0.02 seconds moves it by 0.06.
        mid->transform->SetLocalPosition({position.x, Clamp(position.y + step, top - kWay, top), 0});
    }

  private:
    Ref<KTEObjectAnimation> Cover() const override { return anim; }
    void SetToolsOn(bool on) override {
        works = on;
        if (mid) Tween::RotateTo(mid, on ? 0 : restAngle, 0.5f).Local().Ease(Ease::Linear);
        for (auto& brush : {front, back}) RunAnimation(brush, on);
    }

    std::pair<Ref<AudioClip>, Ref<AudioClip>> Sounds() const override { return {Sound, Sound2}; }
    bool works = false;
};
DESCRIBE(KTCGarageCarWasherScrub, scruber, front, back, mid, refr, top, restAngle, anim, Sound, Sound2, way)
    .Ignores({"washManager"})
    .NotSaved();

// The water tank of the car wash. The valve fills it again.
class KTCGarageWaterTankCtrl : public KTBehaviour {
    COMPONENT(KTCGarageWaterTankCtrl, KTBehaviour)
    List<Ref<GameObject>> wLvls;  // the tank's pictures, from empty to full
    Ref<GameObject> valve;
    Ref<KTClickableObject> clickable;
    Ref<KTCGarageCarWasher> washerController;
    bool losesWater = false;  // with every wash, and not only when LowerWaterLvl is called

    void WhenLoaded() override {
        if (clickable) Listen(clickable->OnPointerDown, &Self::Clickable_OnPointerDown);
        for (size_t i = 0; i < wLvls.size(); ++i) {
            // The last active picture decides the level. If none is active, the tank counts as
            // full.
            if (wLvls[i] && wLvls[i]->ActiveSelf()) level = int(i);  // as it was left
        }
        SetLevel(level);
    }

    void Update() override {
        using enum KTCGarageCarWasher::Modules;
        if (!losesWater || !washerController) return;
        bool isUsed = washerController->currentModule == Wash || washerController->currentModule == Rinse;
        // Water is lost only when use begins, not in every frame. A rinse chosen during a wash
        // follows it without a pause in currentModule and costs nothing more; after a finished
        // wash it costs one level.
        if (isUsed && !wasUsed) LowerWaterLvl();
        wasUsed = isUsed;
    }

    // An empty tank stays at 0.
    void LowerWaterLvl() { SetLevel(std::max(level - 1, 0)); }

  private:
    // The index of the last picture, so wLvls needs three of them: 0, 1 and 2.
    static constexpr int kFull = 2;
    void Clickable_OnPointerDown() {
        // A tap on a full tank does nothing, and the valve doesn't turn either.
        if (level == kFull) return;
        if (valve) Tween::RotateBy(valve, 1, 2).Ease(Ease::Linear);
        SetLevel(kFull);
    }

    void SetLevel(int newLevel) {
        level = newLevel;
        ShowOnly(wLvls, level);
    }

    int level = kFull;
    bool wasUsed = false;
};
DESCRIBE(KTCGarageWaterTankCtrl, wLvls, valve, clickable, washerController, losesWater).NotSaved();
METHODS(KTCGarageWaterTankCtrl, LowerWaterLvl);

}  // namespace
