#include "behaviours/characters/character.h"

namespace {

// A gas mask. A person who puts it on is heard breathing for a moment.
class KTEGasMaskSound : public KTInteractive {
    COMPONENT(KTEGasMaskSound, KTInteractive)
    Ref<AudioClip> breathSound;

    void Start() override { breath = LoopSound(breathSound); }
    void OnOverSocketRecieve(KTSocket* socket) override {
        bool isFace = socket->socketTag.IsEqual(KTTagsDefinitions::DefaultSocketTags::CharMask);
        if (!isFace || !socket->Above<KTECharacterController>()) return;
        breath.Play();
        After(3, &Self::DisableSound);
    }

    void OnRemovedFromSocket(KTSocket*) override {
        CancelAfter(&Self::DisableSound);
        DisableSound();
    }

  private:
    void DisableSound() { breath.Stop(); }
    OwnSound breath;
};
DESCRIBE(KTEGasMaskSound, breathSound).Key("breathSound", 1472162729);

}  // namespace
