#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/settle.h"
#include "core/script.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"

namespace {

// A boiler. Two levers make it warmer and colder. Below the middle it freezes, above the middle it steams.
class KTCGrandparentsBoiler : public KTBehaviour {
    COMPONENT(KTCGrandparentsBoiler, KTBehaviour)
    Ref<Transform> sensorArrowRotateThis;
    Ref<GameObject> tooHot;  // a sign
    Ref<Animator> frost;
    Ref<ParticleSystem> steam;
    Ref<SpriteRenderer> indicator;
    Ref<KTClickableObject> redLever, blueLever;
    Color blue, red, green;
    Ref<Transform> min, max, arrow;  // the lowest and the highest place of the marker; the marker
    int places = 4;                  // steps from coldest to warmest
    Ref<AudioClip> iceSound, steamSound;
    float maximumAngle = 180;   // by which the needle turns from the coldest to the warmest step
    bool mirrorsMarker = true;  // the marker is mirrored while the boiler steams

    void Start() override {
        hiss = LoopSound(steamSound);
        if (redLever) Listen(redLever->OnPointerDown, &Self::HandleRed);
        if (blueLever) Listen(blueLever->OnPointerDown, &Self::HandleBlue);
        if (HasGauge()) {  // the saved marker tells the step
            float low = min->LocalPosition().y, high = max->LocalPosition().y;
            float part = (arrow->LocalPosition().y - low) / (high - low);
            curr = Clamp(int(std::lround(float(places) * part)), 0, places);
        }
        if (sensorArrowRotateThis) coldestNeedleAngle = sensorArrowRotateThis->LocalEuler().z - maximumAngle * Part();
        Effects();
    }

  private:
    bool HasGauge() const { return min && max && arrow && min->LocalPosition().y != max->LocalPosition().y; }
    float Part() const { return float(curr) / float(std::max(places, 1)); }  // of the way to the warmest step
    float NeedleAngle() const { return coldestNeedleAngle + maximumAngle * Part(); }
    void HandleRed() { ChangeWarmth(1); }
    void HandleBlue() { ChangeWarmth(-1); }
    void ChangeWarmth(int by) {
        int newStep = Clamp(curr + by, 0, places);
        if (newStep == curr) return;
        curr = newStep;
        bool wasCold = shownWarmth == Cold;
        Effects();
        if (shownWarmth == Cold && !wasCold) PlaySoundHere(iceSound);
    }

    void Effects() {
        Warmth warmth = WarmthOf(curr);
        if (HasGauge()) PlaceAt(arrow, OnlyY(Lerp(min->LocalPosition().y, max->LocalPosition().y, Part())));
        if (arrow && mirrorsMarker) arrow->SetLocalScale({warmth == Hot ? -1.f : 1.f, 1, 1});
        if (sensorArrowRotateThis) Tween::RotateTo(sensorArrowRotateThis, NeedleAngle(), 0.4f).Local();
        const Color colors[] = {blue, green, red};  // from Cold to Hot
        if (indicator) indicator->SetColor(colors[warmth]);
        SetShown(tooHot, warmth == Hot);
        if (warmth == shownWarmth) return;
        if (frost && warmth == Cold) frost->Play("Freeze");
        if (frost && shownWarmth == Cold) frost->Play("Defreeze");
        PlayOrStop(steam, warmth == Hot);
        hiss.PlayOrStop(warmth == Hot);
        shownWarmth = warmth;
    }

    enum Warmth { Cold, Mild, Hot };
    Warmth WarmthOf(int ofStep) const {
        int middle = places / 2;
        if (ofStep == middle) return Mild;
        return ofStep < middle ? Cold : Hot;
    }

    int curr = 0;
    float coldestNeedleAngle = 0;
    Warmth shownWarmth = Mild;
    OwnSound hiss;
};
DESCRIBE(KTCGrandparentsBoiler, sensorArrowRotateThis, tooHot, frost, steam, indicator, redLever, blueLever, blue, red,
         green, min, max, arrow, places, iceSound, steamSound, maximumAngle, mirrorsMarker)
    .NotSaved();

}  // namespace
