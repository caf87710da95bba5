#include "behaviours/toolkit/switched_prop.h"
#include "engine/device/device.h"
#include "engine/math/random.h"

// Mirrors and pictures on the walls of the hall, and its candles.
namespace {

// Two mirrors, which are removed on devices with little memory.
class KTCWeddingMirrorLowEndDevice : public KTBehaviour {
    COMPONENT(KTCWeddingMirrorLowEndDevice, KTBehaviour)
    RGameObject leftMirror, rightMirror;

    void WhenLoaded() override {
        constexpr int kTooLittle = 599;
        if (Device::MemorySizeMB() > kTooLittle) return;
        for (auto& mirror : {leftMirror, rightMirror})
            if (mirror.IsAssigned()) Destroy(mirror.target.get());
    }
};
DESCRIBE(KTCWeddingMirrorLowEndDevice, leftMirror, rightMirror).NotSaved();

// A picture that hangs on a nail, and swings when it is tapped.
class KTCWeddingMovingPicture : public KTInteractive {
    COMPONENT(KTCWeddingMovingPicture, KTInteractive)
    void OnPointerDown(Vector2) override { Get<Rigidbody2D>()->AddForce({Random::Index(2) ? -100.f : 100.f, 0}); }
};
DESCRIBE(KTCWeddingMovingPicture).NotSaved();

// Candles, or a fountain. A tap turns them on, and the next tap turns them off.
class KTCWeddingPlayPSOnClick : public SwitchedProp {
    COMPONENT(KTCWeddingPlayPSOnClick, SwitchedProp)
    Effect particle;
    Ref<AudioClip> loop;  // plays while they are on

    void Start() override {
        whileOn.sound = LoopSound(loop);
        isOn |= particle.IsPlaying();  // content may have lit them
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        particle.PlayOrStop(on);  // not by whileOn, which would repeat an effect that plays only once
    }
};
DESCRIBE(KTCWeddingPlayPSOnClick, particle, onSound, offSound, isOn, loop).ContentOnly({"loop"});

}  // namespace
