#include "core/game/game_manager.h"
#include "core/persistence/sharing.h"
#include "core/script.h"

// What is in another place, or looks otherwise, while the town is saved than while it is played in. Nothing leaves its
// room before that was restored: it would be there twice.
namespace {

class KTCVimble1StaticSavePlace : public KTBehaviour {
    COMPONENT(KTCVimble1StaticSavePlace, KTBehaviour)
    RComponent target;        // what moves; this, unless set
    RComponent staticParent;  // where it is played with
    Vector3 staticLocalPosition;
    bool setStaticPosition = false;  // there, upright and of its own size
    RComponent saveParent;           // where it is saved
    Vector3 saveLocalPosition;
    bool setSavePosition = false;

    void Start() override { Listen(KTSharing::Instance()->onAfterLoad, &Self::Return); }
    void BeforeSave() override {
        Put(saveParent, setSavePosition, saveLocalPosition);
        After(0, &Self::Return);
    }

  private:
    void Return() { Put(staticParent, setStaticPosition, staticLocalPosition); }
    void Put(const RComponent& parent, bool isPlaced, Vector3 place) {
        auto* moved = target.IsAssigned() ? target.target->transform : transform;
        moved->SetParent(parent.IsAssigned() ? parent.target->transform : nullptr);
        if (!isPlaced) return;
        moved->SetLocalPosition(place);
        moved->SetLocalEuler({});
        moved->SetLocalScale({1, 1, 1});
        for (auto* child : moved->Children()) child->SetLocalEuler({});
    }
};
DESCRIBE(KTCVimble1StaticSavePlace, target, staticParent, staticLocalPosition, setStaticPosition, saveParent,
         saveLocalPosition, setSavePosition);

// A place on something that isn't saved, with all that is in it.
class KTCVimble1StaticSocket : public KTBehaviour {
    COMPONENT(KTCVimble1StaticSocket, KTBehaviour)
    RGameObject inGameParent, onSaveParent;

    void Start() override { Listen(KTSharing::Instance()->onAfterLoad, &Self::Return); }
    void BeforeSave() override {
        if (!inGameParent.IsAssigned() || !onSaveParent.IsAssigned()) return;
        transform->SetParent(onSaveParent.Target()->transform);
        After(0, &Self::Return);
    }

  private:
    void Return() {
        if (inGameParent.IsAssigned() && onSaveParent.IsAssigned())
            transform->SetParent(inGameParent.Target()->transform);
    }
};
DESCRIBE(KTCVimble1StaticSocket, inGameParent, onSaveParent)
.NotSaved();

// Shows the same picture whenever it appears, whatever it showed when it went.
class KTCVimble1SelfActiveSprite : public KTBehaviour {
    COMPONENT(KTCVimble1SelfActiveSprite, KTBehaviour)
    Ref<Sprite> onEnableSprite;

    void WhenLoaded() override { spriteRenderer = Below<SpriteRenderer>(Inactive::Include); }
    void OnEnable() override {
        if (spriteRenderer && onEnableSprite) spriteRenderer->SetSprite(onEnableSprite);
    }

  private:
    Ref<SpriteRenderer> spriteRenderer;
};
DESCRIBE(KTCVimble1SelfActiveSprite, onEnableSprite)
.NotSaved();

// Is there, or isn't, whenever the game is opened.
class KTCVimble1SetActiveAfterLoad : public KTBehaviour {
    COMPONENT(KTCVimble1SetActiveAfterLoad, KTBehaviour)
    bool value = true;

    void WhenLoaded() override {
        bool isOpened = KTSharing::Instance()->IsLoading() || !KTGameManager::GameStarted();
        if (isOpened) SetActive(value);  // and not when something brings it out for the first time
    }
};
DESCRIBE(KTCVimble1SetActiveAfterLoad, value)
.NotSaved();

}  // namespace
