#include "locations/airport/sounds.h"

#include "behaviours/generic/effect.h"
#include "behaviours/generic/lists.h"
#include "behaviours/generic/while_shown.h"
#include "core/game/audio_controller.h"
#include "core/game/general_game_manager.h"
#include "engine/math/random.h"

DESCRIBE(KTCAirportSoundsManager)
.NotSaved();

namespace {

// A loudspeaker: now and then, as long as somebody is there to hear it, it announces something.
class KTCAirportAnnouncerSounds : public WhileShown {
    COMPONENT(KTCAirportAnnouncerSounds, WhileShown)
    static constexpr float kHeardFrom = 30;

    std::vector<Ref<AudioClip>> sounds;
    float minWaitTime = 0, maxWaitTime = 0;  // seconds of silence between two
    RoomInformations allowedRoom;            // only kept: it is heard in its own

  private:
    Routine Play() override {
        while (!sounds.empty()) {
            co_await Seconds(Random::Range(minWaitTime, maxWaitTime));
            auto announcement = OneOf(sounds);
            if (auto controller = PlaySoundHere(announcement)) controller->SetMaxDistance(kHeardFrom);
            co_await Seconds(announcement ? announcement->Length() : 0);
        }
    }
};
DESCRIBE(KTCAirportAnnouncerSounds, sounds, minWaitTime, maxWaitTime, allowedRoom)
.NotSaved();

// A microphone, which is quiet in the hand and crackles when it is let go.
class KTCAirportMicrophoneParticlePlayer : public KTInteractive {
    COMPONENT(KTCAirportMicrophoneParticlePlayer, KTInteractive)
    Ref<AudioClip> staticSound;

    void Start() override {
        crackle = KeepSound(staticSound);
        notes = Below<KTEInstantiateParticleSystem>();
    }
    void OnPointerDown(Object*, Vector2) override {
        notes.Stop();
        crackle.Stop();
    }
    void OnPointerUp(Object*, Vector2) override {
        notes.Play();
        crackle.Play();
    }

  private:
    OwnSound crackle;
    Effect notes;
};
DESCRIBE(KTCAirportMicrophoneParticlePlayer, staticSound)
.NotSaved();

}  // namespace
