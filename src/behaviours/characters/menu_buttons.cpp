#include "behaviours/characters/character.h"
#include "core/game/sound_manager.h"
#include "core/objects/camera_manager.h"
#include "engine/ui/pointer.h"
#include "ui/bottom_menu.h"

namespace {

// A button that opens the menu strip and shows one group in it, or closes the strip again.
class GroupButton : public KTBehaviour, public IPointerHandler {
    COMPONENT(GroupButton, KTBehaviour)

    void OnPointerClick(const Pointer&) override {
        if (KTGeneralGameManager::Instance()->IsStartRoom(KTCameraManager::Instance()->CurrentRoom())) return;
        SendMessageUpwards("ChildPressed");
        KTSoundManager::Instance()->PlayGiftSound("ButtonClick");
        auto& menu = *BottomMenu::Instance();
        if (!menu.IsVisible()) {
            menu.SetActiveMenuGroup(Group());
            menu.ShowMenu();
        } else if (menu.GetActiveGroup() != Group()) {
            menu.SwapGroups(Group());
        } else if (Group() != BottomMenu::kDelete) {
            menu.HideMenu();
        }
    }

  protected:
    GroupButton() = default;
    virtual std::string Group() const = 0;
};
DESCRIBE(GroupButton).NotSaved();

// The button for all people of one age and gender. It is only shown when the town has such people.
class KTSelectCharacterButton : public GroupButton {
    COMPONENT(KTSelectCharacterButton, GroupButton)
    CharacterBodyType characterType{};
    CharacterGender characterGender{};

    void Awake() override {
        if (auto& cameras = KTCameraManager::Instance()) Listen(cameras->onRoomChanged, &Self::RoomChanged);
    }

    bool Exists() const { return BottomMenu::Instance()->HasGroup(Group()); }
    void RoomChanged() { SetActive(Exists()); }

  protected:
    std::string Group() const override {
        return KTECharacterController::GetGroupString(characterType, characterGender);
    }
};
DESCRIBE(KTSelectCharacterButton, characterType, characterGender).NotSaved();

// The button for deleting people. While its group is open, a person whom the player made is deleted when dropped into
// the strip.
class KTDeleteCharacterButton : public GroupButton {
    COMPONENT(KTDeleteCharacterButton, GroupButton)

  protected:
    std::string Group() const override { return BottomMenu::kDelete; }
};
DESCRIBE(KTDeleteCharacterButton).NotSaved();

}  // namespace
