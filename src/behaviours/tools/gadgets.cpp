#include "behaviours/characters/character.h"
#include "engine/draw/line.h"
#include "engine/math/random.h"

// Things that do something in a hand or on a face.
namespace {

// A flashlight. It shines in a hand, and a tap there switches it.
class KTEFlashLight : public KTInteractive {
    COMPONENT(KTEFlashLight, KTInteractive)
    KTSocketTag leftHand, rightHand;  // with the sound of the switch
    Ref<SpriteRenderer> lightSprite;

    void Start() override { click = KeepSound(leftHand.enterClip ? leftHand.enterClip : rightHand.enterClip); }
    void OnOverSocketRecieve(Object*, KTSocket* socket) override {
        if (IsHand(socket) && !KTSocket::isQuiet) Shine(true);  // after a restart it stays as it was
    }

    void OnRemovedFromSocket(Object*, KTSocket* socket) override {
        if (IsHand(socket)) Shine(false);
    }

    void OnTapped(Object*, Vector2) override {
        auto hand = Above<KTSocket>();
        if (hand && IsHand(hand)) Shine(!lightSprite->Enabled());
    }

  private:
    bool IsHand(const KTSocket* socket) const {
        return socket->socketTag == leftHand.socketTag || socket->socketTag == rightHand.socketTag;
    }

    void Shine(bool on) {
        lightSprite->SetEnabled(on);
        click.Play();
    }

    OwnSound click;
};
DESCRIBE(KTEFlashLight, leftHand, rightHand, lightSprite);

// A toy that flashes every now and then while it is held.
class KTELaserGun : public KTDraggableObject {
    COMPONENT(KTELaserGun, KTDraggableObject)
    float visibleDuration = 0.1f, startShootingAfter = 2, fireInterval = 2;  // seconds
    Ref<AudioClip> shootSound;

    void Start() override {
        beam = Get<LineRenderer>();
        if (!beam) {
            LogWarning("[KTELaserGun] Requires line renderer component to work.");
            return;
        }
        beam->SetEnabled(false);
        beam->SetColors(beam->StartColor(), beam->StartColor().WithAlpha(0));  // saved rooms keep only the start colour
        shot = KeepSound(shootSound);
        Listen(OnPointerDown, &Self::BeginShooting);
        Listen(OnPointerUp, &Self::StopShooting);
        Listen(OnOverSocketRecieve, &Self::FaceOutwards);
    }

  private:
    void BeginShooting() { Every(startShootingAfter, fireInterval, &Self::showLaser); }
    void StopShooting() {
        CancelAllAfter();
        resetLaser();
    }

    void showLaser() {
        shot.Play();
        beam->SetEnabled(true);
        After(visibleDuration, &Self::resetLaser);
    }

    void resetLaser() { beam->SetEnabled(false); }
    void FaceOutwards(Object*, KTSocket* hand) {
        using enum KTTagsDefinitions::DefaultSocketTags;
        if (hand->socketTag.IsEqual(CharRightHand)) SetScale({-1, 1});
        if (hand->socketTag.IsEqual(CharLeftHand)) SetScale({1, 1});
    }

    Ref<LineRenderer> beam;
    OwnSound shot;
};
DESCRIBE(KTELaserGun, visibleDuration, startShootingAfter, fireInterval, shootSound);

// A walkie-talkie. People say something into it when a finger carries it past them.
class KTEWalkieTalkie : public KTInteractive {
    COMPONENT(KTEWalkieTalkie, KTInteractive)
    std::vector<Ref<AudioClip>> maleSounds, femaleSounds;  // only the first two of each are heard
    Ref<SpriteRenderer> onSprite;
    Ref<AudioClip> onSound, offSound;
    KTSocketTag leftHand, rightHand;

    void OnOverSocketRecieve(Object*, KTSocket* socket) override {
        if (IsHand(socket)) PlaySound(onSound);
        onSprite->SetEnabled(true);
    }

    void OnRemovedFromSocket(Object*, KTSocket* socket) override {
        if (IsHand(socket)) PlaySound(offSound);
        onSprite->SetEnabled(false);
        character = nullptr;
    }

    void OnOverHoverEnter(Object*, KTHovering* hover) override {
        if (cooldown) return;
        cooldown = true;
        After(1, &Self::Cooldown);
        if (auto speaker = hover->Above<KTECharacterController>()) character = speaker;
        if (!character) return;
        auto& voices = character->gender == CharacterGender::Male ? maleSounds : femaleSounds;
        if (!voices.empty()) PlaySound(voices[Random::Below(std::min(int(voices.size()), 2))]);
    }

  private:
    bool IsHand(const KTSocket* socket) const {
        return socket->socketTag == leftHand.socketTag || socket->socketTag == rightHand.socketTag;
    }

    void Cooldown() { cooldown = false; }
    Ref<KTECharacterController> character;  // the person who spoke last
    bool cooldown = false;
};
DESCRIBE(KTEWalkieTalkie, maleSounds, femaleSounds, onSprite, onSound, offSound, leftHand, rightHand);

// A gas mask. A person who puts it on is heard breathing for a moment.
class KTEGasMaskSound : public KTInteractive {
    COMPONENT(KTEGasMaskSound, KTInteractive)
    Ref<AudioClip> breathSound;

    void Start() override { breath = LoopSound(breathSound); }
    void OnOverSocketRecieve(Object*, KTSocket* socket) override {
        bool isFace = socket->socketTag.IsEqual(KTTagsDefinitions::DefaultSocketTags::CharMask);
        if (!isFace || !socket->Above<KTECharacterController>()) return;
        breath.Play();
        After(3, &Self::DisableSound);
    }

    void OnRemovedFromSocket(Object*, KTSocket*) override {
        CancelAfter(&Self::DisableSound);
        DisableSound();
    }

  private:
    void DisableSound() { breath.Stop(); }
    OwnSound breath;
};
DESCRIBE(KTEGasMaskSound, breathSound)
.Key("breathSound", 1472162729);

}  // namespace
