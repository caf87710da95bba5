#pragma once
#include "core/game/utilities.h"
#include "core/script.h"

// What all toilet bowls do with a brush that a finger holds over them.
inline bool IsToiletBrush(const KTDraggableObject* thing) {
    return NameContains(thing, "toiletbrush", Letters::AnyCase) || NameContains(thing, "Toilet brush");
}

// It goes up and down in the bowl, between two heights of the world.
inline void Scrub(KTDraggableObject* brush, const KTBehaviour* bowl, float low, float high) {
    KTUtilities::SetParent(brush, bowl->transform->Parent());
    brush->SetWorldPosition({bowl->WorldPosition().x, std::clamp(brush->WorldPosition().y, low, high)});
}

inline void TakeOutOfBowl(KTDraggableObject* brush) {
    constexpr int kHeld = 32001;  // the order of all that a finger holds
    KTUtilities::FreeTransform(brush);
    brush->UpdateSorting(kHeld, SpriteLayer::S_DRAGGABLE);
}

// The base of bowls that are heard while they are scrubbed. A tap on the lid ends that, and allows it again.
class ScrubbedBowl : public KTResponse {
    COMPONENT(ScrubbedBowl, KTResponse)
    Ref<AudioClip> loopSound;
    float minY = 0, maxY = 0;      // of the brush, above the bowl's place
    Ref<KTClickableObject> click;  // its pictures, if they change, begin with the open lid
    bool isOn = false;             // nothing is scrubbed

    void Start() override;
    void WhenLoaded() override;
    void OnDraggableHoldOverMe(Object*, KTDraggableObject* brush, Vector2) override;
    void OnDraggableExitOverMe(Object*, KTDraggableObject* brush, Vector2) override;
    void OnDraggableDropOverMe(Object*, KTDraggableObject*, Vector2) override { scrubbing.Stop(); }

  protected:
    ScrubbedBowl() = default;
    virtual int Behind() const { return 3; }  // so many layers behind the bowl's front
    virtual float Bottom() const { return WorldPosition().y; }

  private:
    bool IsShut() const;
    void Click_OnPointerDown() { isOn = !isOn; }
    OwnSound scrubbing;
};
