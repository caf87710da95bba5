#include "behaviours/pets/pet.h"
#include "behaviours/toolkit/effect.h"

namespace {

// A tool beside a seat. A tap uses it, and makes the pet on the seat more beautiful.
class BeautyTool : public KTInteractive {
    COMPONENT(BeautyTool, KTInteractive)
    Ref<KTSocket> seat;
    Effect splash;
    Ref<AudioClip> sound;

    void OnPointerDown(Vector2) final {
        auto pet = seat->Within<KTEPetController>();
        if (!pet) return;
        Use(*pet);
        splash.PlayAt(pet->WorldPosition() + Vector2(0, 0.8f));
        PlaySound(sound);
    }

  protected:
    BeautyTool() = default;
    virtual void Use(KTEPetController& pet) = 0;
};
DESCRIBE(BeautyTool, seat, splash, sound);

// A pot that dyes the pet.
class PaintPot : public BeautyTool {
    COMPONENT(PaintPot, BeautyTool)
    int colour = 0;  // its number in the palette of the pets
    void Use(KTEPetController& pet) override { pet.Dye(0, colour); }
};
DESCRIBE(PaintPot, colour);

// A stamp that prints a pattern onto the pet.
class PatternStamp : public BeautyTool {
    COMPONENT(PatternStamp, BeautyTool)
    Ref<Sprite> pattern;
    void Use(KTEPetController& pet) override {
        pet.ApplyPatterns(pattern, pattern);
        pet.ChangeToSit();
    }
};
DESCRIBE(PatternStamp, pattern);

}  // namespace
