#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/work.h"
#include "core/script.h"

namespace {

// A cupboard with a bed in it. A tap folds the bed down, and up again if nobody lies there. The first child has the
// area where a tap folds the bed up, and the second child has the area where a tap folds it down.
class KTCBakeryFoldableBedWithCabinet : public KTBehaviour {
    COMPONENT(KTCBakeryFoldableBedWithCabinet, KTBehaviour)
    RGameObject cabinetBgWithBed;           // an animation, from folded up to down
    RGameObject cabinetLeft, cabinetRight;  // the doors, which taps open
    List<Ref<Transform>> cabinetSockets;    // its shelves, which are out of the way while the bed is down
    Ref<KTSocket> bedSocket;
    bool isOpen = false;

    void WhenLoaded() override {
        if (auto button = Get<KTClickableObject>()) Listen(button->OnPointerDown, &Self::Clickable_OnPointerDown);
        if (folding) return;
        PutAtStartOrEnd(Animation(cabinetBgWithBed), isOpen);
        ShowState();
    }

  private:
    void Clickable_OnPointerDown() {
        if (folding || (isOpen && bedSocket && bedSocket->Count() > 0)) return;
        constexpr float kDoorsShut = 0.2f, kBedCovers = 0.1f;  // seconds
        folding.Begin(this, isOpen ? kDoorsShut : kDoorsShut + kBedCovers, &Self::HandleFolded);
        folding.lock.Close(this);
        SetShown(bedSocket, false);
        if (isOpen) {
            FoldBed();
            return;
        }
        for (auto* door : {&cabinetLeft, &cabinetRight})
            if (auto panel = Animation(*door); panel && !panel->IsAtStart()) panel->PlayAnimation();
        After(kDoorsShut, &Self::FoldBed);
    }

    void HandleFolded() {
        isOpen = !isOpen;
        ShowState();
    }

    void FoldBed() {
        auto bed = Animation(cabinetBgWithBed);
        if (bed && folding) bed->PlayAnimation();  // a save may have ended the folding
    }

    static Ref<KTEClickObjectAnimation> Animation(const RGameObject& part) {
        return GetFrom<KTEClickObjectAnimation>(part.Target());
    }

    void SetDoorsShown(bool on) {
        for (auto* door : {&cabinetLeft, &cabinetRight}) {
            SetShown(*door, on);
            if (!on) PutAtStart(Animation(*door));
        }
    }

    void ShowState() {
        constexpr float kAway = 100;  // units above the cupboard
        SetDoorsShown(!isOpen);
        for (auto& shelf : cabinetSockets) {
            bool isAway = shelf && shelf->LocalPosition().y == kAway;
            if (isAway != isOpen) PlaceAt(shelf, OnlyY(isOpen ? kAway : 0));
        }
        SetShown(bedSocket, isOpen);
        constexpr int kFoldsUp = 0, kFoldsDown = 1;  // children
        auto area = Get<BoxCollider2D>();
        auto model = transform->Child(isOpen ? kFoldsUp : kFoldsDown)->Get<BoxCollider2D>();
        area->SetSize(model->Size());
        area->SetOffset(model->Offset());
        area->SetEnabled(true);
    }

    TimedWork folding;
};
DESCRIBE(KTCBakeryFoldableBedWithCabinet, cabinetBgWithBed, cabinetLeft, cabinetRight, cabinetSockets, bedSocket,
         isOpen);

}  // namespace
