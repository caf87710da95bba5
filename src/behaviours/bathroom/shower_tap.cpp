/*
 * Switches the water and brings the wheel to the angle for isOn: by a tween after a change, at
 * once after loading.
 */
#include "behaviours/bathroom/shower_tap.h"

#include "behaviours/toolkit/make_touchable.h"
#include "engine/animate/tween.h"

DESCRIBE(ShowerTap);

void ShowerTap::WhenLoaded() {  // it may have been saved while it turned
    if (auto wheel = rotateThis.Target()) wheel->transform->SetLocalEuler({0, 0, Angle()});
    particle.SetPlaying(isOn);
}

void ShowerTap::CallChangeState(bool active) {
    // Comes first because Angle() reads it: 180 for on, 0 for off.
    isOn = active;
    particle.PlayOrStop(isOn);
    MakeTouchable(this);
    LockFor(1);
    if (auto wheel = rotateThis.Target()) Tween::RotateTo(wheel, Angle()).Local().FullWay().Ease(Ease::Linear);
}
