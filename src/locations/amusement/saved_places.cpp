#include "behaviours/toolkit/set_shown.h"
#include "core/game/game_manager.h"
#include "core/persistence/sharing.h"
#include "core/script.h"

// Objects that have another place or another look in the save than during play. No object leaves its room before the
// room was restored, because otherwise the object would exist twice.
namespace {

// Gives an object another parent and another place for the save.
class KTCVimble1StaticSavePlace : public KTBehaviour {
    COMPONENT(KTCVimble1StaticSavePlace, KTBehaviour)
    RComponent target;        // the object that moves; null: this one
    RComponent staticParent;  // its parent during play; null: it keeps the parent that it has
    Vector3 staticLocalPosition;
    bool setStaticPosition = false;  // also sets its local position, and resets its rotation and size
    RComponent saveParent;           // its parent in the save; null: as above
    Vector3 saveLocalPosition;
    bool setSavePosition = false;

    void Start() override { Listen(KTSharing::Instance()->onAfterLoad, &Self::MoveBack); }
    void BeforeSave() override { MoveTo(saveParent, setSavePosition, saveLocalPosition); }

  private:
    void MoveBack() { MoveTo(staticParent, setStaticPosition, staticLocalPosition); }
    void MoveTo(const RComponent& parent, bool isPlaced, Vector3 place) {
        auto* moved = target.IsAssigned() ? target.target->transform : transform;
        if (parent.IsAssigned()) moved->SetParent(parent.target->transform);
        if (!isPlaced) return;
        moved->SetLocalPosition(place);
        moved->SetLocalEuler({});
        moved->SetLocalScale({1, 1, 1});
        for (auto* child : moved->Children()) child->SetLocalEuler({});
    }
};
DESCRIBE(KTCVimble1StaticSavePlace, target, staticParent, staticLocalPosition, setStaticPosition, saveParent,
         saveLocalPosition, setSavePosition);

// A socket on an object that isn't saved. For the save, the socket moves with its things to an object that is saved.
class KTCVimble1StaticSocket : public KTBehaviour {
    COMPONENT(KTCVimble1StaticSocket, KTBehaviour)
    RGameObject inGameParent, onSaveParent;

    void Start() override { Listen(KTSharing::Instance()->onAfterLoad, &Self::MoveBack); }
    void BeforeSave() override { MoveTo(onSaveParent); }

  private:
    void MoveBack() { MoveTo(inGameParent); }
    void MoveTo(const RGameObject& parent) {
        if (inGameParent.IsAssigned() && onSaveParent.IsAssigned()) transform->SetParent(parent.Target()->transform);
    }
};
DESCRIBE(KTCVimble1StaticSocket, inGameParent, onSaveParent).NotSaved();

// Shows the same picture each time its object appears, no matter which picture it showed before.
class KTCVimble1SelfActiveSprite : public KTBehaviour {
    COMPONENT(KTCVimble1SelfActiveSprite, KTBehaviour)
    Ref<Sprite> onEnableSprite;

    void WhenLoaded() override { spriteRenderer = Within<SpriteRenderer>(Inactive::Include); }
    void OnEnable() override { ShowSprite(spriteRenderer, onEnableSprite); }

  private:
    Ref<SpriteRenderer> spriteRenderer;
};
DESCRIBE(KTCVimble1SelfActiveSprite, onEnableSprite).NotSaved();

// Switches its object on or off whenever the game is opened.
class KTCVimble1SetActiveAfterLoad : public KTBehaviour {
    COMPONENT(KTCVimble1SetActiveAfterLoad, KTBehaviour)
    bool value = true;

    void WhenLoaded() override {
        bool isOpened = Saving::IsLoading() || !KTGameManager::GameStarted();
        if (isOpened) SetActive(value);  // but not when the object is switched on later for the first time
    }
};
DESCRIBE(KTCVimble1SetActiveAfterLoad, value).NotSaved();

}  // namespace
