#pragma once
#include "core/script.h"

// A roll of paper. A holder takes it while it is full, shows holderSprite in its place and lets the sheets be torn off;
// the empty core is full again when it comes back from the trash.
class KTEToiletPaper : public KTInteractive {
    COMPONENT(KTEToiletPaper, KTInteractive)

    Ref<Sprite> fullSprite, emptySprite, holderSprite;
    bool isEmpty = false;
    Ref<KTClickSpawner> spawner;  // of its sheets; the one below it

    void ChangeToEmpty();
    void ChangeToFull();

    void Start() override;
};
