#include "behaviours/generic/lists.h"
#include "core/game/audio_controller.h"
#include "core/script.h"
#include "engine/math/random.h"

namespace {

// A snore, a bark, a tick: now and then something is heard from a socket, as long as somebody is in there.
class Murmurs : public KTBehaviour {
    COMPONENT(Murmurs, KTBehaviour)
    Ref<KTSocket> socket;
    Vector2 delays;    // seconds before each, from and to
    Vector2 distance;  // up to which they are loud, and heard; the usual ones without it
    std::vector<Ref<AudioClip>> sounds;
    Ref<GameObject> check;  // while that is there, who comes is silent

    void WhenLoaded() override {
        if (!socket || sounds.empty()) return;
        Listen(socket->OnReceivedObject, &Murmurs::StartSound);
        Listen(socket->OnRemovedObject, &Murmurs::StopAllRoutines);
        if (socket->Count()) StartSound();
    }

  protected:
    Murmurs() = default;

  private:
    void StartSound() {
        StopAllRoutines();
        if (!check || !check->ActiveSelf()) StartRoutine(YPlaySounds());
    }
    Routine YPlaySounds() {
        for (;;) {
            co_await Seconds(Random::Range(delays.x, delays.y));
            auto heard = PlaySoundHere(OneOf(sounds));
            if (!heard || distance == Vector2()) continue;
            heard->SetDistance(distance.x);
            heard->SetMaxDistance(distance.y);
        }
    }
};
DESCRIBE(Murmurs, socket, delays, distance, sounds, check);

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
};
DESCRIBE(KTCHomeReceiveSound)
.NotSaved();

}  // namespace
