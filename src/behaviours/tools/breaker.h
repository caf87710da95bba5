#pragma once
#include "core/script.h"

// Glass and china, which breaks when it falls from high onto the floor. After a while the pieces fade, or somebody
// sweeps them up; then it grows back whole.
class KTEBreaker : public KTInteractive, public IContacts {
    COMPONENT(KTEBreaker, KTInteractive)
    enum class BreakStatus : uint8_t { None, WillBreak, Broken };

    Delegate OnBreak;

    Ref<Transform> breakObj;  // the pieces; without them it never breaks
    Ref<SpriteRenderer> liquidSprite;
    Ref<AudioClip> breakSound;
    bool spawnEmpty = true;  // soup is lost
    // What it holds goes back to where it belongs, or falls out; otherwise it breaks only when it is empty.
    bool destroySocketContent = false, discardSocketContent = false;
    float breakPoint = 5;          // units above the floor
    float destroyTime = 2;         // seconds
    Color breakColor{0, 0, 0, 0};  // of the pieces; (0, 0, 0, 0) is white

    BreakStatus Status() const { return status; }
    void Break();
    void Unbreak();
    static void Sweep(Vector2 place);  // takes away what lies there broken

    void Start() override;
    void BeforeSave() override;
    void OnDestroy() override;
    void OnPointerUp(Object* sender, Vector2 position) override;
    void OnCollisionEnter2D(const Collision2D& collision) override;

  private:
    bool GiveContent();
    void BreakStackable();
    void Spill();
    Routine YDestroyItem();

    BreakStatus status = BreakStatus::None;
};
