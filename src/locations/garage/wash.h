#pragma once
#include "locations/garage/entrance.h"

class WashStation;

// The panel of the car wash. Each button brings its machine, which runs along the car once and goes home. If another
// machine is out, it goes home first. The middle button ends everything.
class KTCGarageCarWasher : public KTBehaviour {
    COMPONENT(KTCGarageCarWasher, KTBehaviour)
    enum class Modules { Wash, Soap, Scrub, Rinse, Dryer, none };

    Modules currentModule = Modules::none;
    RGameObject entranceButtonGameObject;  // the way out, which is shut while a machine works
    Ref<KTClickableObject> wash, soap, scrub, rinse, dryer, start;
    Effect wet, spark, bubble;  // the car's effects; empty while there is no car
    RComponent soapModu;
    Ref<WashStation> washerScript, scrubScript, dryerScript;
    Ref<GameObject> washOn, soapOn, scrubOn, rinseOn, dryerOn;
    Ref<GameObject> startButtonOff;  // covers the middle button while there is no car, and while a machine works
    bool offersEnd = false;          // the button isn't covered while a machine works
    Ref<GameObject> dummyClick;      // keeps fingers away until a machine works; may be missing

    void SetCar(KTCGarageCarTire* car);  // the car that stands here now; null: none

    void Start() override;
    void WhenLoaded() override;
    void BeforeSave() override;

  private:
    Ref<WashStation> StationFor(Modules module) const;
    void SetExitOpen(bool open) const;
    void HandleButton(Modules module);
    void Start_OnPointerDown();
    void ShowModule(Modules module);
    void LightButton(Modules module) const;  // and puts out the lights of the others
    void StopWash();
    void TreatCar(Modules module);
    void ShowOnCar(const Effect& trace);
    static Routine Fade(Effect trace);  // shows it for a while
    Routine RunMachine(Modules module);

    Ref<KTCGarageCarTire> car;
    RoutineHandle machineRun, traceFading;
};

// A machine of the car wash: it comes out of the ceiling or the floor, runs along the car and back, and goes home.
class WashStation : public KTBehaviour {
    COMPONENT(WashStation, KTBehaviour)
    Vector2 way;  // x: along the car; y: from home to the car. A subclass lists it in DESCRIBE

    Routine ComeOut();
    Routine RunAlongCar();
    Routine GoHome();  // from wherever it is
    void PutHome();    // at once

    void Start() override;

  protected:
    explicit WashStation(float wayOut) : way(-8, wayOut) {}
    virtual GameObject* Hatch() const { return nullptr; }
    virtual Ref<KTEObjectAnimation> Cover() const { return nullptr; }
    virtual void SetToolsOn(bool on) = 0;                                  // its jets, its brushes
    virtual std::pair<Ref<AudioClip>, Ref<AudioClip>> Sounds() const = 0;  // while it moves, and while it works

  private:
    void SetHatchOpen(bool open);

    Vector2 home;
    float hatchHome = 0;
    bool isOut = false;
    OwnSound moving, working;
};
