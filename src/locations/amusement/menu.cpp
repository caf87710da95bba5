#include "behaviours/town/room_without_menus.h"
#include "core/script.h"
#include "ui/daily_reward.h"

namespace {

// Hides the interface in the room with a certain name, and also the board with the daily presents.
class KTCVimble1SetMenu : public KTCHomeSetMenu {
    COMPONENT(KTCVimble1SetMenu, KTCHomeSetMenu)
    Ref<GameObject> dayRewards;  // null: the town's own, or else the object with the name "DayRewards"

    void SetMenu(bool value) override {
        Super::SetMenu(value);
        hidesPresents = !value;
        if (dayRewards && !dayRewards->Get<KTDayReward>()) dayRewards->SetActive(value);
    }

  protected:
    void SetupMenuReferences() override {
        Super::SetupMenuReferences();
        if (auto own = GameObject::FindAny<KTDayReward>(Inactive::Include); own && !dayRewards)
            dayRewards = own->gameObject;
        if (!dayRewards) dayRewards = GameObject::Find("DayRewards");
        if (auto presents = GetFrom<KTDayReward>(dayRewards)) presents->shouldNotShow.Add(this, &Self::HidesPresents);
    }

    void AfterLoad() override {
        Super::AfterLoad();
        SetMenu(true);
    }

  private:
    bool HidesPresents() { return hidesPresents; }
    bool hidesPresents = false;
};

// A tap hides the interface, or shows it again.
class KTCVimble1InteractiveMenuSetter : public KTInteractive {
    COMPONENT(KTCVimble1InteractiveMenuSetter, KTInteractive)
    Ref<KTHeartsUI> heartMenu;           // null: the town's own
    Ref<KTUserInterface> overlayCanvas;  // null: the one named "OverlayCanvas"
    bool value = false;                  // true: shows the interface

    void Start() override {
        if (!heartMenu) heartMenu = KTHeartsUI::Instance;
        if (!overlayCanvas) overlayCanvas = FindOverlayCanvas();
    }

    void OnPointerDown(Vector2) override { ShowMenus(heartMenu, overlayCanvas, value); }
};

DESCRIBE(KTCVimble1SetMenu, dayRewards).NotSaved();
DESCRIBE(KTCVimble1InteractiveMenuSetter, heartMenu, overlayCanvas, value).NotSaved();
WITHOUT_EFFECT(KTCVimble1GiftMachine);

}  // namespace
