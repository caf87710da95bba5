#pragma once
#include "core/objects/spawners.h"
#include "core/script.h"

// Filled by a machine, up to level 5, and emptied by taps: one piece each.
class KTEPopcornBox : public KTBehaviour {
    COMPONENT(KTEPopcornBox, KTBehaviour)
    enum class whatPopCornIsSelected : int32_t { blue, red, yellow };

    Ref<SpriteRenderer> popcorn;  // rises with the level; machines choose its picture
    int currLevel = 0;
    Ref<KTClickSpawner> popcornSpawnerBlue, popcornSpawnerYellow, popcornSpawnerRed;
    whatPopCornIsSelected selectedPopcorn{};

    void popcornState(int level);
    void Open(whatPopCornIsSelected kind);  // so that its pieces can be taken

    void Start() override;
    bool IsGrowingBack() const;  // unseen, after it was thrown away

  private:
    void PieceTaken(Object* sender, KTDraggableObject* piece);
    void HandleBoxDestroy(Object* sender);
};
ENUM(KTEPopcornBox::whatPopCornIsSelected, blue, red, yellow)
