/*
 * Fires a short beam with a sound, again and again, as long as a finger is on the toy. Start hides
 * the beam and connects the pointer events; pressing starts a repeating timer for showLaser, which
 * has resetLaser hide the beam again, and letting go ends both.
 */
#include "core/script.h"
#include "engine/draw/line.h"

namespace {

// A toy that flashes every now and then while it is held.
class KTELaserGun : public KTDraggableObject {
    COMPONENT(KTELaserGun, KTDraggableObject)
    float visibleDuration = 0.1f, startShootingAfter = 2, fireInterval = 2;  // seconds
    Ref<AudioClip> shootSound;
    bool fades = false;  // the beam is invisible at its end; saved rooms know only the colour of its start

    void Start() override {
        beam = Get<LineRenderer>();
        if (!beam) {
            LogWarning("[KTELaserGun] Requires line renderer component to work.");
            // Nothing is connected without a beam, so touches don't reach the methods that use it
            // unchecked.
            return;
        }
        beam->SetEnabled(false);
        if (fades) beam->SetColors(beam->StartColor(), beam->StartColor().WithAlpha(0));
        shot = KeepSound(shootSound);
        Listen(OnPointerDown, &Self::StartShooting);
        Listen(OnPointerUp, &Self::StopShooting);
        Listen(OnOverSocketRecieve, &Self::FaceOutwards);
    }

  private:
    // By default the first flash comes 2 seconds after the press, then one every 2 seconds, each
    // 0.1 seconds long.
    void StartShooting() { Every(startShootingAfter, fireInterval, &Self::showLaser); }
    void StopShooting() {
        // This also cancels a waiting resetLaser, so the beam has to be hidden directly or it
        // would stay on.
        CancelAllAfter();
        resetLaser();
    }

    void showLaser() {
        if (beam->Enabled()) return;
        shot.Play();
        beam->SetEnabled(true);
        After(visibleDuration, &Self::resetLaser);
    }

    void resetLaser() { beam->SetEnabled(false); }
    void FaceOutwards(KTSocket* hand) {
        using enum KTTagsDefinitions::DefaultSocketTags;
        if (hand->socketTag.IsEqual(CharRightHand)) SetScale({-1, 1});
        if (hand->socketTag.IsEqual(CharLeftHand)) SetScale({1, 1});
    }

    Ref<LineRenderer> beam;
    OwnSound shot;
};
DESCRIBE(KTELaserGun, visibleDuration, startShootingAfter, fireInterval, shootSound, fades).ContentOnly({"fades"});
METHODS(KTELaserGun, showLaser, resetLaser);

}  // namespace
