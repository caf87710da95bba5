#include "behaviours/generic/set_menu.h"

namespace {

// In the room of that name nothing of the interface is in the way, the gifts of the day included.
class KTCVimble1SetMenu : public KTCHomeSetMenu {
    COMPONENT(KTCVimble1SetMenu, KTCHomeSetMenu)
    Ref<GameObject> dayRewards;  // the one called "DayRewards"

    void SetMenu(bool value) override {
        Super::SetMenu(value);
        if (dayRewards) dayRewards->SetActive(value);
    }

  protected:
    void SetupMenuReferences() override {
        Super::SetupMenuReferences();
        if (!dayRewards) dayRewards = GameObject::Find("DayRewards");
    }
    void AfterLoad() override {
        Super::AfterLoad();
        SetMenu(true);
    }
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
