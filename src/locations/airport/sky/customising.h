#pragma once
#include "core/persistence/static_savers.h"
#include "locations/airport/sky/plane_look.h"

// A screen on which children choose a paint or sticker: two arrows move a frame, and a green button takes the look in
// the frame. Only looks that were won can be chosen. The screen shows five of them at a time. A look whose object is
// switched off stands for white paint or no sticker.
class LookSelector : public PlanePicture {
    COMPONENT(LookSelector, PlanePicture)
    Ref<KTClickableObject> leftArrow, rightArrow, greenButton;
    RComponent rUnlockables;
    Ref<Transform> unlockables;  // its children are all looks; the target of rUnlockables, unless set
    Ref<Transform> selector;     // the frame
    Ref<KTCAirportForwardPlanePimps> preview;

    virtual List<int>& Indices() = 0;  // the numbers of the looks that can be chosen, in this order
    void ShowLooks();
    int Selected() const;  // the number of the chosen look among all looks
    Ref<Transform> Looks();

    void Start() override;
    void OnRoomShownOrHidden(bool shown) override {
        if (shown) ShowLooks();
    }

  protected:
    LookSelector() = default;
    virtual const List<Ref<Transform>>& Places() const = 0;  // of the looks, on the screen
    virtual void TryOn(int look) = 0;
    virtual void Apply(int look) = 0;
    bool IsNone(int look) const { return !unlockables->Child(look)->gameObject->ActiveSelf(); }
    Color PaintOf(int look) const;

  private:
    const List<int>& Numbers() const { return const_cast<LookSelector*>(this)->Indices(); }
    int LookNumberAt(int place) const;
    void HandleLeftArrow() { MoveFrame(-1); }
    void HandleRightArrow() { MoveFrame(1); }
    void HandleGreenButton();
    void MoveFrame(int direction);

    int firstShown = 0;  // counted from the first look that can be chosen; it may be negative or too large
    int framePlace = 0;  // index in Places()
};

// Saves which looks of a screen were won.
class UnlockableSaver : public StaticSaverBase {
    COMPONENT(UnlockableSaver, StaticSaverBase)
    List<int> unlockedIndices;  // those of the screen, unless set

    bool IsUnlocked(int look) const;
    // If the look has children, the first one is seen while it is locked, and the second one from now on.
    void Unlock(int look);
    void UpdateIndices();  // shows them on the screen
    void Reset();          // hides the looks that are children of this object
    void HandleAfterLoad();

    bool FollowsContent() const override { return false; }
    std::string GetData() override;
    void SetData(const std::string& data) override;
    void Start() override;

  protected:
    UnlockableSaver() = default;
    virtual Ref<LookSelector> Screen() const = 0;
};
