#pragma once
#include "core/script.h"
#include "engine/animate/curve.h"

// A bucket that is filled step by step; full, it is turned over and leaves something behind, like a sand castle.
class KTEFillAndSpawn : public KTInteractive {
    COMPONENT(KTEFillAndSpawn, KTInteractive)
    enum class ReactionType : int32_t { Tap, Extarnal };  // a tap does it, or somebody else

    Delegate OnSpawned;

    std::string id;
    int state = 0;                            // how full it is
    std::vector<Ref<SpriteRenderer>> states;  // its looks; the last one is full
    ReactionType stateChangeBy{};
    Ref<GameObject> spawnObject;
    Vector2 offset;        // of what it leaves
    float spawnPause = 0;  // seconds that it stays upside down
    ReactionType spawnBy{};
    float animationLength = 1, animationStrength = 1;
    AnimationCurve animationX, animationY;             // its way, over 0 to 1
    std::vector<Ref<SpriteRenderer>> animationStates;  // its looks on that way

    void AdvanceState();
    void Spawn();  // nothing unless it is full and stands somewhere
    void SetState(int to);

    void Start() override;
    void OnTapped(Object* sender, Vector2 position) override;

  private:
    bool IsFull() const { return state >= int(states.size()) - 1; }
    void SpawnObject();
    void Returned(Object*);
    void TurnUpright();  // at once
    void BeforeSave() override;
    void Move(float part);
    Routine YSpawn();

    RoutineHandle spawning;
    Vector2 home;
};
ENUM(KTEFillAndSpawn::ReactionType, Tap, Extarnal)
