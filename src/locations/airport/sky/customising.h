#pragma once
#include "core/persistence/static_savers.h"
#include "locations/airport/sky/plane_look.h"

// A screen on which children choose a paint or sticker: two arrows move a frame, and a green button takes the look in
// the frame. Only looks that were won can be chosen. The screen shows five of them at a time.
class LookSelector : public KTBehaviour {
    COMPONENT(LookSelector, KTBehaviour)
    Ref<KTClickableObject> leftArrow, rightArrow, greenButton;
    Ref<Transform> unlockables;          // its children are all looks; the first one stands for none
    List<int> indices;            // the numbers of the looks that can be chosen, in this order
    List<Ref<Transform>> places;  // on the screen
    Ref<Transform> selector;             // the frame
    Ref<KTCAirportForwardPlanePimps> preview;

    void ShowLooks();
    int Selected() const;  // the number of the chosen look among all looks

    void Start() override;
    void OnRoomShownOrHidden(bool shown) override {
        if (shown) ShowLooks();
    }

  protected:
    LookSelector() = default;
    virtual void TryOn(int look) = 0;
    virtual void Apply(int look) = 0;
    Color PaintOf(int look) const { return unlockables->Child(look)->Get<SpriteRenderer>()->GetColor(); }

  private:
    int LookNumberAt(int place) const;
    void HandleLeftArrow() { MoveFrame(-1); }
    void HandleRightArrow() { MoveFrame(1); }
    void HandleGreenButton();
    void MoveFrame(int direction);

    int firstShown = 0;  // counted from the first look that can be chosen; it may be negative or too large
    int selectPos = 0;   // the frame's place on the screen
};

// Saves which looks of a screen were won.
class UnlockableSaver : public StaticSaverBase {
    COMPONENT(UnlockableSaver, StaticSaverBase)
    List<int> unlockedIndices;
    Ref<LookSelector> screen;

    bool IsUnlocked(int look) const;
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
