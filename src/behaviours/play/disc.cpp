#include "behaviours/play/disc.h"

DESCRIBE(KTEDisc, clipIndex);
DESCRIBE(MusicDisc, music).NotSaved();

void MusicDisc::Play(bool on) {
    if (!tune) tune = LoopSound(music);
    tune.PlayOrStop(on);
}
