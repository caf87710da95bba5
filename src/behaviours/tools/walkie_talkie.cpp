/*
 * Gives a carried prop its sounds and its light. A socket that takes it lights the sprite, and a
 * hand also plays a switching sound. Hovering can then play a voice clip, chosen by the gender of
 * the person found there. That person is remembered from one hover to the next and forgotten when
 * the prop leaves a socket.
 */
#include "behaviours/characters/character.h"
#include "behaviours/toolkit/fill_in.h"
#include "engine/math/random.h"

namespace {

// A walkie-talkie. People say something into it when a finger carries it past them.
class KTEWalkieTalkie : public KTInteractive {
    COMPONENT(KTEWalkieTalkie, KTInteractive)
    List<Ref<AudioClip>> maleSounds, femaleSounds;  // only the first two of each are heard
    Ref<SpriteRenderer> onSprite;
    Ref<AudioClip> onSound, offSound;
    KTSocketTag leftHand, rightHand;

    void Start() override { FillIn(onSprite, this); }
    void OnOverSocketRecieve(KTSocket* socket) override {
        if (IsHand(socket)) PlaySound(onSound);
        onSprite->SetEnabled(true);
    }

    void OnRemovedFromSocket(KTSocket* socket) override {
        if (IsHand(socket)) PlaySound(offSound);
        onSprite->SetEnabled(false);
        character = nullptr;
    }

    void OnOverHoverEnter(KTHovering* hover) override {
        // The pause begins before a person is looked for, so hovering over a plain object also
        // uses it up.
        if (cooldown) return;
        cooldown = true;
        After(1, &Self::Cooldown);
        // When nobody is found here, the last person answers again.
        if (auto speaker = hover->Above<KTECharacterController>()) character = speaker;
        if (!character) return;
        auto& voices = character->gender == CharacterGender::Male ? maleSounds : femaleSounds;
        if (!voices.empty()) PlaySound(voices[Random::Index(std::min(int(voices.size()), 2))]);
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

}  // namespace
