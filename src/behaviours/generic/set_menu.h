#pragma once
#include "behaviours/pets/aquarium.h"
#include "core/game/room_navigator.h"
#include "core/game/user_interface.h"
#include "engine/particles/particle_system.h"
#include "ui/hearts_bar.h"

// What lies over all rooms: the hearts, and the canvas with its buttons. Those that aren't given are the town's own.
void FindMenus(Ref<KTHeartsUI>& hearts, Ref<KTUserInterface>& canvas);
void ShowMenus(const Ref<KTHeartsUI>& hearts, const Ref<KTUserInterface>& canvas, bool on);

// A room without hearts and buttons around it, such as the one with the aquarium. Its way back stays on the screen, and
// its fish swim while somebody looks.
class KTCHomeSetMenu : public KTBehaviour {
    COMPONENT(KTCHomeSetMenu, KTBehaviour)

    std::string roomName;
    Ref<KTHeartsUI> heartMenu;           // the town's, unless set
    Ref<KTUserInterface> overlayCanvas;  // the one of that name, unless set
    Ref<ParticleSystem> ps;
    Ref<KTRoomNavigator> backButton;
    Ref<Transform> buttonParent;  // where it stands otherwise
    float buttonLocalPosition43 = 0, buttonLocalPosition169 = 0,
          buttonLocalPosition1610 = 0;  // x, by the screen's shape
    bool ignoreFishes = false;          // others than those that are given
    std::vector<Ref<KTCHomeFish>> fishes;

    virtual void SetMenu(bool value);  // true: the interface is there, and the player elsewhere
    void SetMenuEvent(bool value) { SetMenu(value); }

    void Start() override;

  protected:
    virtual void SetupMenuReferences() { FindMenus(heartMenu, overlayCanvas); }
    virtual void AfterLoad() { SetupFishes(); }

  private:
    void SetButton(bool value);
    void OnRoomChanged(RoomInformations* room);
    void SetupFishes();
    bool isDisabled = false;
    std::optional<float> buttonHeight;  // where it stands otherwise
};
