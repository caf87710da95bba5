#pragma once
#include "core/script.h"
#include "engine/scene/curve.h"

// A bucket that is filled step by step. A full one can be turned over and leaves a shape behind, like a sand castle.
class KTEFillAndSpawn : public KTInteractive {
    COMPONENT(KTEFillAndSpawn, KTInteractive)
    enum class ReactionType : int32_t { Tap, Extarnal };  // by a tap, or by another script

    Delegate OnSpawned;

    int state = 0;                     // how full it is: an index into states
    List<Ref<SpriteRenderer>> states;  // its looks; the last one is full
    ReactionType stateChangeBy{};
    Ref<GameObject> spawnObject;
    Vector2 offset;        // of the shape that it leaves
    float spawnPause = 0;  // seconds that it stays upside down
    ReactionType spawnBy{};
    float animationLength = 1, animationStrength = 1;
    AnimationCurve animationX, animationY;      // how far it moves while it turns over, for 0 to 1
    List<Ref<SpriteRenderer>> animationStates;  // its looks while it turns over

    void AdvanceState();
    void Spawn();           // turns it over, if it is full and stands on something
    void SetState(int to);  // below 0: stays as full as it is

    void Start() override;
    void OnTapped(Vector2 position) override;

  private:
    bool IsFull() const { return state >= int(states.size()) - 1; }
    void SpawnObject();
    void HandleReturned();
    void TurnUpright();  // at once
    void WhenPaused() override;
    void Move(float part);
    void SetAnimationState(int number);
    Routine YSpawn();

    RoutineHandle spawning;
    Vector2 home;
};
