#include "behaviours/taps/grow_and_shrink.h"
#include "engine/animate/tween.h"

// Things that grow and shrink.
namespace {

// Grows and shrinks in turn, at each tap and each time a thing is put into a socket.
class KTCVimble1OnClickScale : public KTCHomeOnClickScale {
    COMPONENT(KTCVimble1OnClickScale, KTCHomeOnClickScale)
    RComponent additionalRSocket;
    bool socketIsActive = true;

    void WhenLoaded() override {
        if (scalable) scalable->SetLocalScale({intervall.x, intervall.x, intervall.x});
        increase = false;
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

    float unlockTime = 0;
};
DESCRIBE(KTCVimble1OnClickScale, additionalRSocket, socketIsActive).NotSaved();

// Lets its object grow or shrink, and sends onScaled at the end.
class KTCVimble1SpawnAnimation : public KTBehaviour {
    COMPONENT(KTCVimble1SpawnAnimation, KTBehaviour)
    Delegate onScaled;
    Vector3 scalefrom, scaleto{1, 1, 1};
    float time = 0.5f;
    Ease easetype = Ease::Linear;

    void PlayAnimationScale() { Play(scalefrom, scaleto); }
    void PlayAnimationScaleReverse() { Play(scaleto, scalefrom); }

  private:
    void Play(Vector3 from, Vector3 to) {
        transform->SetLocalScale(from);
        Tween::ScaleTo(this, to, time).Ease(easetype).Named("scale").Then(this, &Self::TriggerOnScaled);
    }

    void TriggerOnScaled() { onScaled(this); }
};
DESCRIBE(KTCVimble1SpawnAnimation, scalefrom, scaleto, time, easetype).NotSaved();
METHODS(KTCVimble1SpawnAnimation, PlayAnimationScale, PlayAnimationScaleReverse);
EVENTS(KTCVimble1SpawnAnimation, onScaled);

}  // namespace
