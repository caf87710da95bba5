/*
 * Shows the mud on cars as the alpha of sprites, and takes it off when a car is washed.
 * KTEPolygonCar sets mudy to 0, and KTCGarageCarMud then fades its sprites down to that value.
 */
#include "behaviours/vehicles/mud.h"

#include "behaviours/characters/washable.h"

DESCRIBE(KTCGarageCarMud, mudSprites, mudy);
METHODS(KTCGarageCarMud, UpdateMud, SlowUpdateMud);

// Stops a fade that still runs, which would go on changing the sprites after this.
void KTCGarageCarMud::UpdateMud() {
    StopAllRoutines();
    for (auto& mud : mudSprites) mud->SetColor(kWhite.WithAlpha(mudy));
}

void KTCGarageCarMud::SlowUpdateMud() {
    StopAllRoutines();
    StartRoutine(Slow());
}

Routine KTCGarageCarMud::Slow() {
    // The first sprite decides for all of them when the fade ends. It takes off 0.05 every 0.1
    // seconds, so from 1 to 0 takes about 2 seconds. It can only make mud fainter; more mud needs
    // UpdateMud.
    while (!mudSprites.empty() && mudSprites[0]->GetColor().a > mudy) {
        for (auto& mud : mudSprites) mud->SetColor(kWhite.WithAlpha(std::max(mud->GetColor().a - 0.05f, mudy)));
        co_await Seconds(0.1f);
    }
}

namespace {

// A window pane that can be washed.
class KTCPolygonWindow : public WashableSurface {
    COMPONENT(KTCPolygonWindow, WashableSurface)
};
DESCRIBE(KTCPolygonWindow).NotSaved();

// The body of a car. Its mud comes off with the foam.
class KTEPolygonCar : public WashableSurface {
    COMPONENT(KTEPolygonCar, WashableSurface)
    bool MoveWashParticle(Vector2 point) override {
        if (!IsInArea(point)) return false;
        // Only the first touch of a wash starts the timer, so drying comes 4 * cleanTime after the
        // beginning, however long the washing goes on.
        if (!isWet) After(4 * cleanTime, &Self::Dry);
        isWet = true;
        return Super::MoveWashParticle(point);
    }

    void ShowCleanParticle() override {
        Super::ShowCleanParticle();
        // The mud that the vehicle names comes first; otherwise the one within the car is taken. A
        // car without mud just shows that it is clean.
        auto vehicle = Get<IMuddy>();
        auto mud = vehicle ? vehicle->Mud() : nullptr;
        if (!mud) mud = Within<KTCGarageCarMud>();
        if (!mud) return;
        mud->mudy = 0;
        mud->SlowUpdateMud();
    }

  protected:
    bool NeedsFoam() const override { return false; }
    int Bubbles() const override { return 3; }

  private:
    void Dry() {  // a wash that stopped halfway begins anew
        isWet = false;
        _cleanTime = cleanTime;
    }

    bool isWet = false;
};
DESCRIBE(KTEPolygonCar).NotSaved();

}  // namespace
