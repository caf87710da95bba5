#pragma once
#include "core/persistence/static_savers.h"
#include "locations/sky/plane_look.h"

// A screen on which one of several looks is chosen: two arrows, a frame, and a green button to have it. It shows five
// at a time of those that were won.
class LookSelector : public KTBehaviour {
    COMPONENT(LookSelector, KTBehaviour)
    Ref<KTClickableObject> leftArrow, rightArrow, greenButton;
    Ref<Transform> unlockables;          // all looks there are; the first is none
    std::vector<int> indices;            // which of them may be chosen, in this order
    std::vector<Ref<Transform>> places;  // on the screen
    Ref<Transform> selector;             // the frame
    Ref<KTCAirportForwardPlanePimps> preview;

    void Render();
    int Selected() const;  // its number among all looks

    void Start() override;
    void RoomShown(bool shown) override {
        if (shown) Render();
    }

  protected:
    LookSelector() = default;
    virtual void TryOn(int look) = 0;
    virtual void Apply(int look) = 0;
    Color PaintOf(int look) const { return unlockables->Child(look)->Get<SpriteRenderer>()->GetColor(); }

  private:
    int EntryAt(int place) const;
    void HandleLeft() { Browse(-1); }
    void HandleRight() { Browse(1); }
    void HandleGreen();
    void Browse(int direction);

    int first = 0, selectPos = 0;
};

// Keeps which looks were won for a screen.
class UnlockableSaver : public StaticSaverBase {
    COMPONENT(UnlockableSaver, StaticSaverBase)
    std::vector<int> unlockedIndices;
    Ref<LookSelector> screen;

    bool Has(int look) const;
    void Unlock(int look);

    std::string GetData() override;
    void SetData(const std::string& data) override;
    void Start() override {
        UpdateIndices();
        Super::Start();
    }

  protected:
    UnlockableSaver() = default;

  private:
    void UpdateIndices();
};
