#include "core/game/audio_controller.h"
#include "core/objects/interactive.h"
#include "engine/animate/tween.h"
#include "engine/scene/frame.h"

namespace {

// Lets a person answer a tap with a little hop and a sound.
class Greeting : public KTInteractive {
    COMPONENT(Greeting, KTInteractive)
    Ref<AudioClip> voice;
    float volume = 0.7f, pitch = 1;

    void OnTapped(Vector2) override { Greet(); }
    // People get no OnTapped, because every touch lifts them at once. Their taps are recognised here.
    void OnPointerDown(Vector2 position) override {
        pressed = Time::Now();
        place = position;
    }

    void OnPointerUp(Vector2 position) override {
        constexpr float kStill = 0.1f;  // world units
        if (Time::Now() - pressed < kLongestTap && Distance(position, place) < kStill) Greet();
    }

  private:
    void Greet() {
        if (auto sound = PlaySoundHere(voice, volume)) sound->SetPitch(pitch);
        Tween::PunchPosition(Draggable()->Sprites(), {0, 0.2f}, 0.5f);
    }

    double pressed = 0;
    Vector2 place;
};
DESCRIBE(Greeting, voice, volume, pitch);

}  // namespace
