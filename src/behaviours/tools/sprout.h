#pragma once
#include "behaviours/tools/growth.h"

// A plant in a bed: a stem that grows, flowers that can be picked when they are ripe, or a bush that can be trimmed.
// Without further growth it withers. A tap takes away what is dead or has been picked.
class KTESprout : public KTBehaviour {
    COMPONENT(KTESprout, KTBehaviour)

    Ref<Transform> growThis;              // the stem
    Ref<Transform> flowers;               // every picture below it is a flower
    Ref<Transform> state;                 // pictures that are on while it lives, and others once it is dead
    Vector3 growSpeed{0.005f, 0.01f, 0};  // a step
    int spriteSwitchLimit = 60;           // steps to the next sprite
    float dyingTime = 0;                  // seconds after the last step
    bool allGrown = false, isDead = false;
    Ref<AudioClip> grownSound;
    bool isBush = false;
    Ref<Transform> cutState;  // its trimmed looks
    bool hasBeenCut = false;

    // What is planted, given by whoever plants it.
    Ref<GameObject> draggable;             // a flower to pick
    std::vector<Ref<Sprite>> growSprites;  // it grows by these, in place of its size

    void Grow();  // one step
    void Cut();
    void SetFlowerSprites(const Ref<Sprite>& sprite);
    void SetFlowerScaleToOne();
    bool CanBeCut() const { return allGrown && !hasBeenCut; }

    void Start() override;

  private:
    std::vector<SpriteRenderer*> Flowers() const;
    bool GrowBySprites();  // true once it is fully grown
    bool GrowByScale();
    void InstantiateDraggable(SpriteRenderer* flower);
    void Dying();
    void UpdateRemoveArea();
    void HandleRemove();
    void Destroy() { ::Destroy(gameObject); }
    void PlayGrownSound() { PlaySoundHere(grownSound); }

    Ref<KTClickableObject> destroyClickable;
    int currentGrowthSprite = -1;
    Growth growth;
};
