#include "behaviours/generic/effect.h"
#include "behaviours/pets/pet.h"

namespace {

// A pot of dye beside a seat. A tap on it dyes the pet that sits there.
class PaintPot : public KTInteractive {
    COMPONENT(PaintPot, KTInteractive)
    Ref<KTSocket> seat;
    int colour = 0;  // in the palette of the pets
    Effect splash;
    Ref<AudioClip> splashSound;

    void OnPointerDown(Object*, Vector2) override {
        auto pet = seat->Below<KTEPetController>();
        if (!pet) return;
        pet->Dye(0, colour);
        splash.PlayAt(pet->WorldPosition() + Vector2(0, 0.8f));
        PlaySound(splashSound);
    }
};
DESCRIBE(PaintPot, seat, colour, splash, splashSound);

}  // namespace
