#pragma once
#include "core/script.h"

// A disc for a player. Its clipIndex tells the player what to show or play.
class KTEDisc : public KTBehaviour {
    COMPONENT(KTEDisc, KTBehaviour)
    int clipIndex = 0;
};

// A disc with a piece of music on it.
class MusicDisc : public KTBehaviour {
    COMPONENT(MusicDisc, KTBehaviour)
    enum class Light { None, Red, Green, Blue };
    Ref<AudioClip> music;
    Light light = Light::None;  // in which some players shine
    void Play(bool on);

    // The light of a disc. If it has none, the first of these words that its name contains tells it.
    static Light LightOf(const KTDraggableObject* disc, std::initializer_list<std::pair<const char*, Light>> words);

  private:
    OwnSound tune;
};

// Plain discs have no script. Players know them by their name.
inline bool IsDisc(const KTDraggableObject* thing) { return thing->Get<KTEDisc>() || NameContains(thing, "CD"); }
