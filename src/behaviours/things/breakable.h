#pragma once
#include "core/script.h"

// Plates, glasses and vases that break when they fall from high above onto the floor, which is any surface on the layer
// L_FLOOR. A shelf isn't, nor is a carpet with a surface of its own. The pieces fade after a while, or somebody sweeps
// them up. Then the thing comes back whole.
class KTEBreaker : public KTInteractive, public IContacts {
    COMPONENT(KTEBreaker, KTInteractive)
    // WillBreak: it breaks when it touches the floor the next time, also if a finger catches it before.
    enum class BreakStatus : uint8_t { None, WillBreak, Broken };

    Delegate OnBreak;

    Ref<Transform> breakObj;  // the pieces; without them it never breaks
    Ref<SpriteRenderer> liquidSprite;
    Ref<AudioClip> breakSound;
    bool spawnEmpty = true;  // a broken plate loses its soup
    // When it breaks, its content goes back to its own place, or falls out. If both are false, only an empty thing
    // breaks.
    bool destroySocketContent = false, discardSocketContent = false;
    float breakPoint = 5;          // units: a fall from here or higher breaks it
    float destroyTime = 2;         // seconds until the pieces fade
    Color breakColor{0, 0, 0, 0};  // of the pieces; (0, 0, 0, 0) is white

    BreakStatus Status() const { return status; }
    void Break();
    void Unbreak();
    void DestroyItem() { StartRoutine(YDestroyItem()); }  // the pieces fade, and it goes back to its place
    static void Sweep(Vector2 position);                  // takes away the broken thing whose pieces lie there

    void Start() override;
    void BeforeSave() override;
    void OnDestroy() override;
    void OnPointerUp(Vector2 position) override;
    void OnCollisionEnter2D(const Collision2D& collision) override;

  private:
    bool ReleaseContent();
    void BreakStackable();
    void Spill();
    Routine YDestroyItem();

    BreakStatus status = BreakStatus::None;
};
