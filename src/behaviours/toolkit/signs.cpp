#include "behaviours/toolkit/signs.h"

void Signs::Switch(bool on) {
    if (seen) seen->SetActive(on);
    if (hidden) hidden->SetActive(!on);
    sound.SetPlaying(on);
    if (auto* system = effect.System()) system->loop = on;  // also an effect that normally plays only once
    effect.PlayOrStop(on);
}
