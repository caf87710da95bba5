/*
 * A tap starts one of two endless blink patterns or stops the running one. Both patterns only flip
 * the lights, so they rely on TurnOff having left them all dark.
 */
#include "core/script.h"

namespace {

// A switch for a string of lights. When it is switched on, the lights blink one after another, and the next time all
// together.
class KTCPetstoreLightOnOrToggle : public KTInteractive {
    COMPONENT(KTCPetstoreLightOnOrToggle, KTInteractive)
    Ref<Transform> lights;
    Ref<AudioClip> onSound, offSound;

    void Start() override { TurnOff(); }
    void OnPointerUp(Vector2) override {
        PlaySoundHere(isOff ? onSound : offSound);
        if (!isOff) {
            TurnOff();
            return;
        }
        isOff = false;
        if (invokeBlink)
            Every(0.2f, 0.5f, &Self::Blinkings);
        else
            StartRoutine(Blinking());
        // Changes only when switching on: the first tap blinks one by one, the third all together.
        invokeBlink = !invokeBlink;
    }

  private:
    Routine Blinking() {
        while (true) {
            // Without this wait the endless loop would never pause when there are no lights.
            co_await Seconds(0.1f);
            for (auto& light : Lights()) {
                if (light) ToggleLight(light);
                co_await Seconds(0.1f);
            }
        }
    }

    void Blinkings() {
        for (auto& light : Lights()) ToggleLight(light);
    }

    void TurnOff() {
        isOff = true;
        // Either pattern may be running, so both routines and timers are stopped.
        StopAllRoutines();
        CancelAllAfter();
        // Includes inactive lights, or one hidden while lit would still be lit when it returns.
        for (auto& light : Lights(Inactive::Include)) light->SetEnabled(false);
    }

    static void ToggleLight(SpriteRenderer* light) { light->SetEnabled(!light->Enabled()); }
    List<Ref<SpriteRenderer>> Lights(Inactive inactive = Inactive::Skip) const {
        if (!lights) return {};
        auto pictures = lights->gameObject->AllWithin<SpriteRenderer>(inactive);
        return {pictures.begin(), pictures.end()};
    }

    bool isOff = true;
    bool invokeBlink = false;  // the next time
};
DESCRIBE(KTCPetstoreLightOnOrToggle, lights, onSound, offSound).NotSaved();

}  // namespace
