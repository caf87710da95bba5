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
    Ref<AudioClip> music;
    void Play(bool on);

  private:
    OwnSound tune;
};

// Plain discs have no script. Players know them by their name.
inline bool IsDisc(const KTDraggableObject* thing) { return thing->Get<KTEDisc>() || NameContains(thing, "CD"); }
