/*
 * Each touch handler flips a clapper between shut and open, turning its top and sounding only as
 * it opens.
 */
#include "core/script.h"

namespace {

// A film clapper.
class KTEActionBoard : public KTInteractive {
    COMPONENT(KTEActionBoard, KTInteractive)
    Ref<SpriteRenderer> topSprite;
    Ref<AudioClip> sound;

    // isOpen starts false, as DESCRIBE leaves it out, so the top must start shut too.
    void Start() override { TurnTop(0); }  // also when it was saved open
    void OnTapped(Vector2) override { Clap(); }
    void OnPointerDown(Vector2) override { Clap(); }

  private:
    void Clap() {
        isOpen = !isOpen;
        TurnTop(isOpen ? -10.5f : 0);
        if (isOpen) PlaySound(sound);
    }

    void TurnTop(float degrees) {
        if (topSprite) topSprite->transform->SetLocalEuler({0, 0, degrees});
    }

    bool isOpen = false;
};
DESCRIBE(KTEActionBoard, topSprite, sound);

}  // namespace
