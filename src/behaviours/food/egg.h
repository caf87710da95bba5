#pragma once
#include "behaviours/fire/fire.h"
#include "core/script.h"

// Eggs are known by their names: those of hens, and painted ones.
inline bool IsEgg(const Object* thing) { return NameContains(thing, "egg", Letters::AnyCase); }

// An egg. It fries in a pan over a flame, burns if it stays there too long, and breaks when it falls from high up.
class KTEEgg : public KTInteractive {
    COMPONENT(KTEEgg, KTInteractive)
    Ref<AudioClip> burningEggSound;
    Ref<Sprite> broken, done;
    Ref<KTEFire> fire;
    List<Ref<Sprite>> eatingState;  // on a plate; the last one is whole
    int currState = 0;              // index of the next one
    bool isCooked = false;
    KTSocketTag sock;  // the socket in the pan

    void StartCooking();
    void StopAllCooking();
    void Bake();         // done at once
    void ChangeState();  // takes a bite

    void Start() override;
    void BeforeSave() override;
    void OnPointerUp(Vector2) override { letGoHeight = WorldPosition().y; }
    void OnOverSocketRecieve(KTSocket* socket) override;
    void OnGroundDroped(const Collision2D&) override;

  private:
    Ref<SpriteRenderer> Picture() const { return Within<SpriteRenderer>(Inactive::Include); }
    bool IsBurnt() const { return !Picture()->Enabled(); }  // the pan is locked until the smoke is gone
    void BreakShell();
    void MarkAsCooked();
    void SetPanLocked(bool isLocked);
    void Reset();
    Routine YFry();
    Routine FadeOut();

    OwnSound sizzle;
    RoutineHandle fading;
    float letGoHeight = 0;  // where the finger let go of it
};
