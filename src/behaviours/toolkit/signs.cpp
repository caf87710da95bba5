#include "behaviours/toolkit/signs.h"

void Signs::Switch(bool on) {
    SetShown(seen, on);
    SetShown(hidden, !on);
    sound.SetPlaying(on);
    if (auto* system = effect.System()) system->loop = on;  // also an effect that normally plays only once
    effect.PlayOrStop(on);
}
