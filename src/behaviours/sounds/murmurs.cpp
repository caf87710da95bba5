#include "behaviours/toolkit/lists.h"
#include "core/game/audio_controller.h"
#include "core/script.h"
#include "engine/math/random.h"

namespace {

// A snore, a bark, a tick: plays such a sound now and then, as long as somebody is in the socket. Two people are heard
// more often than one. When one of them leaves, all are silent.
class Murmurs : public KTBehaviour {
    COMPONENT(Murmurs, KTBehaviour)
    Ref<KTSocket> socket;
    Vector2 delays;    // seconds before each sound: at least x, at most y
    Vector2 distance;  // units: x for full volume, y for any sound; (0, 0): full near by, and heard from anywhere
    List<Ref<AudioClip>> sounds;
    Ref<GameObject> check;  // while this object is active, newcomers are silent

    void WhenLoaded() override {
        if (!socket || sounds.empty()) return;
        Listen(socket->OnReceivedObject, &Self::HandleReceived);
        Listen(socket->OnRemovedObject, &Self::EndSound);
        if (murmuring) return;
        for (int inside = socket->Count(); inside > 0; --inside) HandleReceived();
    }

    void StartSound() { murmuring = StartRoutine(PlaySounds()); }
    void EndSound() { StopAllRoutines(); }

  protected:
    Murmurs() = default;

  private:
    void HandleReceived() {
        if (!check || !check->ActiveSelf()) StartSound();
    }

    Routine PlaySounds() {
        for (;;) {
            co_await Seconds(Random::Range(delays.x, delays.y));
            auto heard = PlaySoundHere(RandomOf(sounds));
            if (!heard) continue;
            heard->SetDistance(distance.x);
            heard->SetMaxDistance(distance.y);
        }
    }

    RoutineHandle murmuring;  // of the last one who came
};
DESCRIBE(Murmurs, socket, delays, distance, sounds, check);
METHODS(Murmurs, StartSound, EndSound);

// Three places have their own names for it.
class KTCAirportReceiveSound : public Murmurs {
    COMPONENT(KTCAirportReceiveSound, Murmurs)
};
DESCRIBE(KTCAirportReceiveSound);

class KTCMallReceiveSound : public Murmurs {
    COMPONENT(KTCMallReceiveSound, Murmurs)
};
DESCRIBE(KTCMallReceiveSound);

class KTCHomeReceiveSound : public Murmurs {
    COMPONENT(KTCHomeReceiveSound, Murmurs)
    KTCHomeReceiveSound() { distance = {1, 30}; }
};
DESCRIBE(KTCHomeReceiveSound).NotSaved();

}  // namespace
