/*
 * Plays a disc's music as a loop and works out which light a player shows for it.
 */
#include "behaviours/play/disc.h"

DESCRIBE(KTEDisc, clipIndex);
DESCRIBE(MusicDisc, music, light).NotSaved();

void MusicDisc::Play(bool on) {
    // The loop is made at the first call, even if that call only stops it.
    if (!tune) tune = LoopSound(music);
    tune.PlayOrStop(on);
}

MusicDisc::Light MusicDisc::LightOf(const KTDraggableObject* disc,
                                    std::initializer_list<std::pair<const char*, Light>> words) {
    auto music = disc->Get<MusicDisc>();
    if (music && music->light != Light::None) return music->light;
    auto named = std::ranges::find_if(words, [&](auto& word) { return NameContains(disc, word.first); });
    return named == words.end() ? Light::None : named->second;
}
