#pragma once
#include "core/basics/in_front.h"
#include "core/game/utilities.h"
#include "core/script.h"

// For all toilet bowls: how they treat a brush that a finger holds over them.
inline bool IsToiletBrush(const KTDraggableObject* thing) {
    return NameContains(thing, "toiletbrush", Letters::AnyCase) || NameContains(thing, "Toilet brush");
}

// The brush only moves up and down in the bowl, between two heights in the world.
inline void Scrub(KTDraggableObject* brush, const KTBehaviour* bowl, float low, float high) {
    KTUtilities::SetParent(brush, bowl->transform->Parent());
    brush->SetWorldPosition({bowl->WorldPosition().x, Clamp(brush->WorldPosition().y, low, high)});
}

inline void TakeOutOfBowl(KTDraggableObject* brush) {
    KTUtilities::FreeTransform(brush);
    brush->UpdateSorting(kHeld, SpriteLayer::S_DRAGGABLE);
}

// The base of toilet bowls that are scrubbed with a sound. A tap shuts the lid and ends the scrubbing. The next tap
// allows it again.
class ScrubbedBowl : public KTResponse {
    COMPONENT(ScrubbedBowl, KTResponse)
    Ref<AudioClip> loopSound;
    float minY = 0, maxY = 0;      // lowest and highest place of the brush, above Bottom()
    Ref<KTClickableObject> click;  // the lid; with watchesLid it is animated, and its first picture is the open lid
    bool isOn = false;             // the lid is shut

    void Start() override;
    void WhenLoaded() override;
    void OnDraggableHoldOverMe(KTDraggableObject* brush, Vector2) override;
    void OnDraggableExitOverMe(KTDraggableObject* brush, Vector2) override;
    void OnDraggableDropOverMe(KTDraggableObject*, Vector2) override { scrubbing.Stop(); }

  protected:
    ScrubbedBowl() = default;
    bool watchesLid = true;  // taps on a moving lid don't count; otherwise every tap changes isOn
    virtual int OrdersBehindFront() const { return 3; }  // sorting orders from the bowl's front back to the brush
    virtual float Bottom() const { return WorldPosition().y; }

  private:
    bool IsShut() const;
    void Click_OnPointerDown() { isOn = !isOn; }
    OwnSound scrubbing;
};
