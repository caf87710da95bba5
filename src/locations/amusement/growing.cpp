#include "locations/amusement/growing.h"

#include "behaviours/taps/grow_and_shrink.h"

DESCRIBE(KTCVimble1SpawnAnimation, scalefrom, scaleto, time, easetype).NotSaved();
METHODS(KTCVimble1SpawnAnimation, PlayAnimationScale, PlayAnimationScaleReverse);
EVENTS(KTCVimble1SpawnAnimation, onScaled);

// Things that grow and shrink.
namespace {

// Grows and shrinks in turn, at each tap and each time a thing is put into a socket.
class KTCVimble1OnClickScale : public KTCHomeOnClickScale {
    COMPONENT(KTCVimble1OnClickScale, KTCHomeOnClickScale)
    RComponent additionalRSocket;
    bool socketIsActive = true;

    void Start() override {
        if (scalable) scalable->SetLocalScale({intervall.x, intervall.x, intervall.x});
    }

    void WhenLoaded() override {
        if (auto socket = additionalRSocket.GetTarget<KTSocket>())
            Listen(socket->OnReceivedObject, &Self::HandleReceived);
    }

    void OnPointerDown(Vector2) override {
        StopAllRoutines();
        Scale();
    }

    void Scale() override {
        if (Time::Now() <= unlockTime) return;  // a tap and a thing at once count as one
        unlockTime = Time::Now();
        increase = !increase;
        Super::Scale();
    }

  private:
    void HandleReceived() {
        if (socketIsActive) OnPointerDown(WorldPosition());
    }

    double unlockTime = 0;
};
DESCRIBE(KTCVimble1OnClickScale, additionalRSocket, socketIsActive).NotSaved();

}  // namespace
