#include "behaviours/vehicles/mud.h"

#include "behaviours/characters/washable.h"

DESCRIBE(KTCGarageCarMud, mudSprites, mudy)
.NotPlaced("still to be placed");

void KTCGarageCarMud::UpdateMud() {
    StopAllRoutines();
    for (auto& mud : mudSprites) mud->SetColor(kWhite.WithAlpha(mudy));
}
void KTCGarageCarMud::SlowUpdateMud() {
    StopAllRoutines();
    StartRoutine(Slow());
}
Routine KTCGarageCarMud::Slow() {
    while (!mudSprites.empty() && mudSprites[0]->GetColor().a > mudy) {
        for (auto& mud : mudSprites) mud->SetColor(kWhite.WithAlpha(std::max(mud->GetColor().a - 0.05f, mudy)));
        co_await Seconds(0.1f);
    }
}

namespace {

// A window pane; and the body of a car, whose mud comes off with the foam.
class KTCPolygonWindow : public WashableSurface {
    COMPONENT(KTCPolygonWindow, WashableSurface)
};
DESCRIBE(KTCPolygonWindow)
.NotSaved()
.NotPlaced("still to be placed");

class KTEPolygonCar : public WashableSurface {
    COMPONENT(KTEPolygonCar, WashableSurface)
    void ShowCleanParticle() override {
        Super::ShowCleanParticle();
        auto mud = Below<KTCGarageCarMud>();
        if (!mud) return;
        mud->mudy = 0;
        mud->SlowUpdateMud();
    }
};
DESCRIBE(KTEPolygonCar)
.NotSaved()
.NotPlaced("still to be placed");

}  // namespace
