#pragma once
#include "behaviours/generic/effect.h"

class KTECharacterController;

// Let go over a face, it sticks there: one on each cheek, or one alone that needs the whole face.
class KTESticker : public KTInteractive {
    COMPONENT(KTESticker, KTInteractive)
    enum class State { none = 0, left = -1, right = 1 };

    static inline Event<> OnStickerApplied;  // anywhere in the town

    SensitiveType myTag;  // of a face
    // On the right cheek; on the left one it is mirrored.
    Vector3 offset{0, 0, 0.1f};
    Vector2 scale{1, 1};
    float rotation = 0;
    State state{};
    bool reserveBothSide = false;
    Effect effect;  // its own, unless set
    Ref<AudioClip> sound;

    void Start() override;
    void WhenLoaded() override;
    void OnPointerUp(Object* sender, Vector2 position) override;

  private:
    void Execute(Transform* face);
    void RemoveLast(Transform* face);
};
ENUM(KTESticker::State, none, left, right)
