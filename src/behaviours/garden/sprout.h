#pragma once
#include "behaviours/garden/growth.h"

// A plant in a bed: a stem with flowers that can be picked when they are ripe, or a bush that can be trimmed. It
// withers when it doesn't grow any more for a while. A tap takes away a dead plant, and one without flowers.
class KTESprout : public KTBehaviour {
    COMPONENT(KTESprout, KTBehaviour)

    Ref<Transform> growThis;              // the stem
    Ref<Transform> flowers;               // every picture below it is a flower
    Ref<Transform> state;                 // pictures of the living plant, and those of the dead one
    Vector3 growSpeed{0.005f, 0.01f, 0};  // added to the scale with each step
    int spriteSwitchLimit = 60;           // steps to the next sprite
    float dyingTime = 0;                  // seconds after the last step
    bool allGrown = false, isDead = false;
    Ref<AudioClip> grownSound;
    bool isBush = false;
    Ref<Transform> cutState;  // its children are the looks of the trimmed bush
    bool hasBeenCut = false;

    // These two are set by the packet that plants it.
    Ref<GameObject> draggable;      // a flower to pick
    List<Ref<Sprite>> growSprites;  // shown one after the other, instead of getting larger

    void Grow();  // one step
    void Cut();
    void SetFlowerSprites(Ref<Sprite> sprite);
    void SetFlowerMaterial(Ref<Material> material);
    void SetFlowerScaleToOne();
    bool CanBeCut() const { return allGrown && !hasBeenCut; }

    void Start() override;

  private:
    List<SpriteRenderer*> Flowers() const;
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
