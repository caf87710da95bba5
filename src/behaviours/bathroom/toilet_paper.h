#pragma once
#include "core/objects/spawners.h"
#include "core/script.h"

// A roll of toilet paper. A holder takes only a full roll, shows holderSprite in its place, and lets fingers tear off
// the sheets. An empty core that goes into the trash comes back as a full roll.
class KTEToiletPaper : public KTInteractive {
    COMPONENT(KTEToiletPaper, KTInteractive)

    Ref<Sprite> fullSprite, emptySprite, holderSprite;
    bool isEmpty = false;
    Ref<KTClickSpawner> spawner;  // of its sheets; a child of the roll

    void ChangeToEmpty();
    void ChangeToFull();

    void Start() override;
};

// Takes a full roll of paper, from which sheets can be torn until its empty core drops out.
class PaperHolder : public KTResponse {
    COMPONENT(PaperHolder, KTResponse)
    Ref<KTClickSpawner> paper_spawn;  // the sheets of the roll in it

    void WhenLoaded() override;
    void OnBeforeReceivedObject(KTDraggableObject* thing) override;
    void OnReceivedObject(KTDraggableObject* thing) override;

  protected:
    PaperHolder() = default;
    virtual bool HasOwnPicture() const { return false; }  // of a hanging roll, instead of the roll's holderSprite

  private:
    void AddRoll(KTEToiletPaper& roll);
    void RemoveRoll();
    void HandleSpawn(KTDraggableObject* sheet);
    // A roll that hangs here can't be touched, only its sheets. A free one can be taken, or replaced by another one.
    void HangUpRoll(KTEToiletPaper& roll) { SetRollFree(roll, false); }
    void FreeRoll(KTEToiletPaper& roll) { SetRollFree(roll, true); }
    void SetRollFree(KTEToiletPaper& roll, bool on);
    Ref<SpriteRenderer> RollPicture() const { return Within<SpriteRenderer>(Inactive::Include); }  // as it hangs here
    int sheetsLeft = 0;
};
