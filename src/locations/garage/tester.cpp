/*
 * Shows on the tester's screen what is wrong with the part of a car under the finger. While the
 * finger holds the tester, each collider on the layer "Test area" at that point goes to Test,
 * which picks the check by the collider's name. A check puts a faint hint picture on the car where
 * it has one and passes its fault to ShowFault. The screen keeps the last fault until the next
 * press clears it.
 */
#include "locations/garage/car.h"

// The tester for cars.
namespace {

// The place where the tester checks the tank.
class KTCGarageTestOpenGasHole : public KTBehaviour {
    COMPONENT(KTCGarageTestOpenGasHole, KTBehaviour)
    Ref<KTEClickObjectAnimation> anim;  // the cap
    Ref<KTCGarageGasFillUp> lvl;

    void Open() {
        // A held tester calls this again and again, so a cap that is moving or already at its end
        // is left alone.
        if (anim && !anim->isPlaying && !anim->IsAtEnd()) anim->PlayAnimation();
    }
};
DESCRIBE(KTCGarageTestOpenGasHole, anim, lvl);
METHODS(KTCGarageTestOpenGasHole, Open);

// A tester for cars. When a finger moves it over a car, it shows the faults there, and hints for the right tools.
class KTCGarageTester : public KTInteractive {
    COMPONENT(KTCGarageTester, KTInteractive)
    Ref<SpriteRenderer> screen;
    Ref<Sprite> screenGas, screenOil, screenCharge, screenScrach;
    Ref<Sprite> oilSprite, BlackChargerSprite, RedChargerSprite, gasSprite;  // the hints
    Ref<AudioClip> Sound;
    float hintAlpha = 0.4f;

    void Start() override { beep = KeepSound(Sound); }
    bool RefusesSocket(KTSocket* socket) override { return IsHandInCar(socket); }
    void OnPointerDown(Vector2) override { screen->SetSprite(nullptr); }
    void OnPointerHold(Vector2 position) override {
        for (auto* area : Physics2D::OverlapPointAll(position, LayerMask::Of("Test area"))) Test(area);
    }

  private:
    void Test(const Collider2D* area) {
        auto& name = area->GetName();
        // These names must match the names of the colliders on the cars; an area with another name
        // is ignored.
        if (name == "OilTestCol") TestOil(area);
        if (name == "ChargerTestCol") TestBattery(area);
        if (name == "GasTestCol") TestTank(area);
        if (name == "ScrechPolygon" && area->Get<KTCGarageScrech>()->scrached) ShowFault(screenScrach);
    }

    void TestOil(const Collider2D* area) {
        // The area belongs either to a funnel socket or to a car, whose own oil is then used. One
        // of the two must be above it.
        auto oil = area->Above<KTCGarageOilFunellSocket>();
        if (!oil) oil = area->Above<KTCGarageCarTire>()->oil;
        bool isEmpty = !oil->oil;
        // A null picture takes away the hint of an earlier check once there is oil again.
        ShowHint(area->Get<SpriteRenderer>(), isEmpty ? oilSprite : nullptr);
        if (isEmpty) ShowFault(screenOil);
    }

    void TestBattery(const Collider2D* area) {
        if (area->Get<KTCGarageCharged>()->charged) return;
        // The order of the children matters: if they are swapped, each pole gets the hint for the
        // other one.
        constexpr int kRedPole = 0, kBlackPole = 1;  // children of the battery
        ShowHint(area->transform->Child(kRedPole)->Get<SpriteRenderer>(), RedChargerSprite);
        ShowHint(area->transform->Child(kBlackPole)->Get<SpriteRenderer>(), BlackChargerSprite);
        ShowFault(screenCharge);
    }

    void TestTank(const Collider2D* area) {
        auto tank = area->Get<KTCGarageTestOpenGasHole>();
        bool isFull = tank->lvl->gasLvl >= KTCGarageGasFillUp::kFull;
        ShowHint(area->Get<SpriteRenderer>(), isFull ? nullptr : gasSprite);
        if (isFull) return;
        tank->Open();
        ShowFault(screenGas);
    }

    void ShowHint(const Ref<SpriteRenderer>& hint, const Ref<Sprite>& picture) const {
        hint->SetSprite(picture);
        hint->SetColor(kWhite.WithAlpha(hintAlpha));
    }

    void ShowFault(const Ref<Sprite>& fault) {
        // When several areas overlap, the last fault found stays on the screen. The sound is not
        // started again while it plays, as this can run for as long as the finger is held.
        screen->SetSprite(fault);
        if (!beep.IsPlaying()) beep.Play();
    }

    OwnSound beep;
};
DESCRIBE(KTCGarageTester, screen, screenGas, screenOil, screenCharge, screenScrach, oilSprite, BlackChargerSprite,
         RedChargerSprite, gasSprite, Sound, hintAlpha)
    .ContentOnly({"hintAlpha"});

}  // namespace
