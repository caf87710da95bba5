#pragma once
#include "core/objects/spawners.h"
#include "core/script.h"

// A popcorn box. A machine fills it level by level, and each tap takes out one piece.
class KTEPopcornBox : public KTBehaviour {
    COMPONENT(KTEPopcornBox, KTBehaviour)
    static constexpr int kFull = 5;  // its highest level
    enum class whatPopCornIsSelected : int32_t { blue, red, yellow };

    Ref<SpriteRenderer> popcorn;  // rises with the level; the machine sets its picture
    int currLevel = 0;
    Ref<KTClickSpawner> popcornSpawnerBlue, popcornSpawnerYellow, popcornSpawnerRed;
    whatPopCornIsSelected selectedPopcorn{};
    float step = 0.05f;  // how far the popcorn rises with each level

    void popcornState(int level);
    void Open(whatPopCornIsSelected kind);  // lets fingers take pieces of this kind

    void Start() override;
    bool IsGrowingBack() const;  // true while it is unseen after it was thrown away

  private:
    List<Ref<KTClickSpawner>> Spawners() const;
    bool IsOpen() const;  // for fingers
    void HandlePieceTaken();
    void HandleBoxDestroy();
};
OPEN_ENUM(KTEPopcornBox::whatPopCornIsSelected)
