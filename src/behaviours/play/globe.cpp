/*
 * Steps through a ring of sprites, about ten a second, from the first at each enabling.
 */
#include "core/script.h"

namespace {

// A globe that always turns.
class KTEEarthGlobe : public KTInteractive {
    COMPONENT(KTEEarthGlobe, KTInteractive)
    List<Ref<Sprite>> sprites;

    void OnEnable() override { StartRoutine(Spin()); }

  private:
    Routine Spin() {
        // An empty list ends the routine before sprites[i] is read.
        for (size_t i = 0; !sprites.empty(); i = Wrap(i + 1, sprites.size())) {
            Within<SpriteRenderer>()->SetSprite(sprites[i]);
            co_await Seconds(0.1f);
        }
    }
};
DESCRIBE(KTEEarthGlobe, sprites).NotSaved();

}  // namespace
