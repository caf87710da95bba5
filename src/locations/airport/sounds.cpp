#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/while_shown.h"
#include "core/game/audio_controller.h"
#include "engine/math/random.h"

namespace {

// A loudspeaker. While its room is shown, it announces something now and then.
class KTCAirportAnnouncerSounds : public WhileShown {
    COMPONENT(KTCAirportAnnouncerSounds, WhileShown)
    static constexpr float kHeardFrom = 30;

    List<Ref<AudioClip>> sounds;
    float minWaitTime = 0, maxWaitTime = 0;  // seconds of silence between two announcements
    RoomInformations allowedRoom;            // see RoomFollower

  private:
    Rooms NamedRooms() const override { return {allowedRoom}; }
    Routine Play() override {
        while (!sounds.empty()) {
            co_await Seconds(Random::Range(minWaitTime, maxWaitTime));
            auto announcement = RandomOf(sounds);
            if (auto controller = PlaySoundHere(announcement)) controller->SetMaxDistance(kHeardFrom);
            co_await Seconds(announcement ? announcement->Length() : 0);
        }
    }
};
DESCRIBE(KTCAirportAnnouncerSounds, sounds, minWaitTime, maxWaitTime, allowedRoom).NotSaved();

WITHOUT_EFFECT(KTCAirportEscalatorSound);

// A microphone, which is quiet in the hand and crackles when it is tapped or let go.
class KTCAirportMicrophoneParticlePlayer : public KTInteractive {
    COMPONENT(KTCAirportMicrophoneParticlePlayer, KTInteractive)
    Ref<AudioClip> staticSound;

    void Start() override {
        crackle = KeepSound(staticSound);
        notes = Within<KTEInstantiateParticleSystem>();
    }

    void OnPointerDown(Vector2) override {
        notes.Stop();
        crackle.Stop();
    }

    void OnPointerUp(Vector2) override {
        notes.Play();
        crackle.Play();
    }

    void OnTapped(Vector2 position) override { OnPointerUp(position); }

  private:
    OwnSound crackle;
    Effect notes;
};
DESCRIBE(KTCAirportMicrophoneParticlePlayer, staticSound).NotSaved();

}  // namespace
