#pragma once
#include "behaviours/town/menus.h"
#include "core/objects/room_navigator.h"
#include "engine/particles/particle_system.h"

class KTCHomeFish;

// Hides the hearts bar and the buttons in one room, such as the one with the aquarium. The back button stays on the
// screen, and the fish swim only while the player is there.
class KTCHomeSetMenu : public KTBehaviour {
    COMPONENT(KTCHomeSetMenu, KTBehaviour)

    std::string roomName;
    Ref<KTHeartsUI> heartMenu;           // the town's, unless set
    Ref<KTUserInterface> overlayCanvas;  // the canvas "OverlayCanvas", unless set
    Ref<ParticleSystem> ps;
    Ref<KTRoomNavigator> backButton;
    Ref<Transform> buttonParent;  // of the back button, while the player is elsewhere
    float buttonLocalPosition43 = 0, buttonLocalPosition169 = 0,
          buttonLocalPosition1610 = 0;  // x of the back button, for each shape of the screen
    bool ignoreFishes = false;          // uses only the given fishes, not all of the room
    List<Ref<KTCHomeFish>> fishes;

    virtual void SetMenu(bool value);  // true: shows the interface, because the player is in another room
    void SetMenuEvent(bool value) { SetMenu(value); }

    void Start() override;
    void Update() override;

  protected:
    virtual void SetupMenuReferences();
    virtual void AfterLoad() { SetupFishes(); }

  private:
    void SetButton(bool value);
    void HandleRoomChanged(RoomInformations* room);
    void SetupFishes();
    bool isDisabled = false;
    float shape = 0;                        // of the view for which the back button was placed
    std::optional<float> backButtonHeight;  // while the player is elsewhere
};
