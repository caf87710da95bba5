#pragma once
#include "behaviours/animation/frame_animation.h"
#include "behaviours/motion/floating.h"
#include "behaviours/town/heart.h"

// The sea. Fish that land in it disappear. A finger can pull a surfboard with a rider along its surface.
class KTCWater : public Floating {
    COMPONENT(KTCWater, Floating)

    Ref<AudioClip> splashSound, surfboardMovingSound;
    float volume = 1;                      // of a splash
    Ref<GameObject> wave;                  // the template of the small waves around floating things
    RGameObject waterEffectsContainer;     // the parent of these waves
    Ref<KTEObjectAnimation> water_splash;  // a template
    float leftLimit = 0, rightLimit = 0;   // how far from the ends a ridden board stays
    float width = 0, height = 0;           // of the picture
    Ref<GameObject> heartPrefab;           // comes up where a fish went down

    void Start() override;
    void WhenLoaded() override;
    void BeforeSave() override;

    // Shows a board as it lies on the ground, if it has such a look.
    void SetBoardSprite(const Ref<KTDraggableObject>& board);

    // All waters of the town, except those that were never active.
    static List<KTCWater*> FindAll();

  protected:
    float Shore() const override { return 1.5f; }
    void HandleCatch(KTDraggableObject* thing) override;
    GameObject* Wavelet(KTDraggableObject* thing) override;

  private:
    static bool IsBoard(const KTDraggableObject* thing);
    void HandleSplashed(Object* splash);
    void AddBoard(KTDraggableObject* board);
    void HandleDown(Object* board);
    void HandleHold(Object* board, Vector2 position);
    void HandleUp(Object* board);
    enum class Waves { None, AtRest, ToLeft, ToRight };
    static Waves WavesBetween(float lastX, float x);
    void SetSurfboardWaves(const KTDraggableObject* board, Waves waves);  // around a ridden board
    Routine Sink(Ref<KTDraggableObject> fish);

    static constexpr float kNoPlaceYet = -10000;  // the x of a board that has just come
    OwnSound surfboardAC;
};

inline bool IsFish(const KTDraggableObject* thing) { return thing->gameObject->tag == "fish"; }

// A reward that rises in front of something; null when no gift is left to be won.
Ref<KTCHeart> LetHeartRise(const Ref<GameObject>& heartPrefab, Component* from, Vector2 place, float distance);
