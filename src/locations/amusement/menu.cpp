#include "behaviours/generic/set_menu.h"
#include "ui/daily_reward.h"

namespace {

// In the room of that name nothing of the interface is in the way, the board with the days' presents included.
class KTCVimble1SetMenu : public KTCHomeSetMenu {
    COMPONENT(KTCVimble1SetMenu, KTCHomeSetMenu)
    Ref<KTDayReward> dayRewards;  // the town's, unless set

    void SetMenu(bool value) override {
        Super::SetMenu(value);
        isQuiet = !value;
    }

  protected:
    void SetupMenuReferences() override {
        Super::SetupMenuReferences();
        if (!dayRewards) dayRewards = GameObject::FindAny<KTDayReward>(Inactive::Include);
        if (dayRewards) dayRewards->shouldNotShow.Add(this, &Self::IsQuiet);
    }
    void AfterLoad() override {
        Super::AfterLoad();
        SetMenu(true);
    }

  private:
    bool IsQuiet() { return isQuiet; }
    bool isQuiet = false;
};

// Hides the interface, or brings it back.
class KTCVimble1InteractiveMenuSetter : public KTInteractive {
    COMPONENT(KTCVimble1InteractiveMenuSetter, KTInteractive)
    Ref<KTHeartsUI> heartMenu;           // the town's, unless set
    Ref<KTUserInterface> overlayCanvas;  // the one of that name, unless set
    bool value = false;                  // true: it is there

    void Start() override { FindMenus(heartMenu, overlayCanvas); }
    void OnPointerDown(Object*, Vector2) override { ShowMenus(heartMenu, overlayCanvas, value); }
};

DESCRIBE(KTCVimble1SetMenu, dayRewards)
.NotSaved();
DESCRIBE(KTCVimble1InteractiveMenuSetter, heartMenu, overlayCanvas, value)
.NotSaved();

}  // namespace
