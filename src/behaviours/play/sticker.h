#pragma once
#include "behaviours/toolkit/effect.h"

class KTECharacterController;

// A sticker. When a finger lets it go over a face, it sticks there. A face has room for one on each cheek, or for a
// single one that needs the whole face.
class KTESticker : public KTInteractive {
    COMPONENT(KTESticker, KTInteractive)
    enum class State { none = 0, left = -1, right = 1 };

    static inline Event<> OnStickerApplied;  // anywhere in the town

    SensitiveType myTag;  // of a face
    // Place, size and angle on the right cheek. On the left cheek they are mirrored.
    Vector3 offset{0, 0, 0.1f};
    Vector2 scale{1, 1};
    float rotation = 0;
    State state{};
    bool reserveBothSide = false;
    Effect effect;  // its own, unless set
    Ref<AudioClip> sound;

    void KillMe() { SetEnabled(false); }  // for partners: from then on it sticks to no face

    void Start() override;
    void WhenLoaded() override;
    void OnPointerUp(Vector2 position) override;

  private:
    void Execute(Transform* face);     // sticks to it
    void RemoveLast(Transform* face);  // the stickers whose place it takes
};
ENUM(KTESticker::State, none, left, right)
