#include "behaviours/generic/switched_prop.h"

namespace {

// A grill. While it is on its coals glow, one after the other; when it is switched off they all flare up and go out. It
// cooks nothing.
class KTCGrill : public SwitchedProp {
    COMPONENT(KTCGrill, SwitchedProp)
    RComponent rClickable, rPsInst;  // its switch and its heat
    std::vector<RComponent> coals;   // pictures, in the order in which they glow
    Ref<AudioClip> loopSound;

    void Start() override {
        whileOn = {.sound = LoopSound(loopSound),
                   .effect = rPsInst.GetTarget<KTEInstantiateParticleSystem>(),
                   .button = rClickable.GetTarget<KTClickableObject>()};
        Super::Start();
    }
    void Switch(bool on) override {
        Super::Switch(on);
        StopAllRoutines();
        if (on)
            StartRoutine(Glow());
        else
            for (auto& coal : coals) StartRoutine(Fade(coal.GetTarget<SpriteRenderer>(), 2, 0));
    }

  private:
    static constexpr float kSeconds = 4;  // from one coal to the next

    Routine Glow() {
        for (size_t i = 0; !coals.empty(); i = (i + 1) % coals.size()) {
            auto coal = coals[i].GetTarget<SpriteRenderer>();
            StartRoutine(Fade(coal, 0, kSeconds));
            co_await Seconds(kSeconds);
            StartRoutine(Fade(coal, kSeconds, 0));
        }
    }
    // Its alpha moves by one a second; what is above one looks the same.
    Routine Fade(Ref<SpriteRenderer> coal, float from, float to) {
        for (float alpha = from; coal; alpha = MoveTowards(alpha, to, Time::Delta())) {
            coal->SetColor({1, 1, 1, Clamp01(alpha)});
            if (alpha == to) break;
            co_await NextFrame();
        }
    }
};
DESCRIBE(KTCGrill, isOn, rClickable, rPsInst, coals, loopSound);

}  // namespace
