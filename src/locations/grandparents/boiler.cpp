#include "behaviours/toolkit/effect.h"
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
        Listen(redLever->OnPointerDown, &Self::HandleRed);
        Listen(blueLever->OnPointerDown, &Self::HandleBlue);
        float low = min->LocalPosition().y, high = max->LocalPosition().y;  // the saved marker tells the step
        curr = std::clamp(int(std::lround(float(places) * (arrow->LocalPosition().y - low) / (high - low))), 0, places);
        coldAngle = sensorArrowRotateThis->LocalEuler().z - maximumAngle * Part();
        Effects();
    }

    void BeforeSave() override {
        Tween::Stop(sensorArrowRotateThis);
        sensorArrowRotateThis->SetLocalEuler({0, 0, NeedleAngle()});
    }

  private:
    float Part() const { return float(curr) / float(std::max(places, 1)); }  // of the way to the warmest step
    float NeedleAngle() const { return coldAngle + maximumAngle * Part(); }
    void HandleRed() { ChangeWarmth(1); }
    void HandleBlue() { ChangeWarmth(-1); }
    void ChangeWarmth(int by) {
        int newStep = std::clamp(curr + by, 0, places);
        if (newStep == curr) return;
        curr = newStep;
        bool wasCold = shownWarmth == Cold;
        Effects();
        if (shownWarmth == Cold && !wasCold) PlaySoundHere(iceSound);
    }

    void Effects() {
        Warmth warmth = WarmthOf(curr);
        Vector3 position = arrow->LocalPosition();
        position.y = Lerp(min->LocalPosition().y, max->LocalPosition().y, Part());
        arrow->SetLocalPosition(position);
        if (mirrorsMarker) arrow->SetLocalScale({warmth == Hot ? -1.f : 1.f, 1, 1});
        Tween::RotateTo(sensorArrowRotateThis, NeedleAngle(), 0.4f).Local();
        const std::pair<Warmth, Color> colors[] = {{Cold, blue}, {Mild, green}, {Hot, red}};
        for (auto& [itsWarmth, color] : colors)
            if (indicator && itsWarmth == warmth) indicator->SetColor(color);
        if (tooHot) tooHot->SetActive(warmth == Hot);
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
    float coldAngle = 0;  // of the needle at the coldest step
    Warmth shownWarmth = Mild;
    OwnSound hiss;
};
DESCRIBE(KTCGrandparentsBoiler, sensorArrowRotateThis, tooHot, frost, steam, indicator, redLever, blueLever, blue, red,
         green, min, max, arrow, places, iceSound, steamSound, maximumAngle, mirrorsMarker)
    .NotSaved();

}  // namespace
