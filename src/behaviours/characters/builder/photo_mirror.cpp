#include "behaviours/characters/builder/made_person.h"
#include "core/game/camera_manager.h"
#include "core/game/game_manager.h"
#include "core/game/rooms.h"
#include "core/persistence/share_item.h"
#include "engine/ui/selectable.h"

namespace {

bool hasLeftForBuilder = false;

// Leads into the scene in which people are made.
class KTGoToCharacterBuilder : public KTBehaviour {
    COMPONENT(KTGoToCharacterBuilder, KTBehaviour)

    void Awake() override {
        if (auto button = Get<Button>()) ListenOnce(button->onClick, &KTGoToCharacterBuilder::Clicked);
    }

  private:
    void Clicked() {
        KTSharing::Instance()->Save(this);
        hasLeftForBuilder = true;
        if (!Scene::LoadInBackground("CharacterBuilder")) LogError("Scene not found");
    }
};
DESCRIBE(KTGoToCharacterBuilder)
.NotSaved();

// The mirror out of which people step who were made there. Who was changed since they came here changes, too.
class PhotoMirror : public KTBehaviour {
    COMPONENT(PhotoMirror, KTBehaviour)
    int lastChange = 0;  // that the rooms know of
    Ref<AudioClip> welcome;

    void Awake() override {
        Listen(KTSharing::Instance()->onAfterLoad, &PhotoMirror::LetThemOut);
        Listen(KTGameManager::Instance()->onBeforeReset, &PhotoMirror::Forget);
    }

  private:
    void Forget() { MadePerson::ForgetAll(); }

    void LetThemOut() {
        int newest = lastChange, count = 0;
        for (auto& person : MadePerson::All()) {
            if (person.change <= lastChange) continue;
            newest = std::max(newest, person.change);
            auto before = Find(person.id);
            if (!person.isGone) Welcome(person, before, count++);
            if (before) SayGoodbye(*before, person.isGone);
        }
        lastChange = newest;
        if (!std::exchange(hasLeftForBuilder, false)) return;
        KTCameraManager::Instance()->GoToRoom(Above<KTRoom>()->Name(), 0.5f);
        if (count) PlaySound(welcome);
    }

    static Ref<KTECharacterController> Find(int id) {
        for (auto* person : KTECharacterController::characters)
            if (auto identifier = person->Get<KTIdentifier>(); identifier && identifier->ID == id) return person;
        return nullptr;
    }

    void Welcome(const MadePerson& made, const Ref<KTECharacterController>& before, int number) {
        constexpr float kFront = 1.3f, kApart = 1.2f;  // below the mirror
        auto* floor = Above<KTRoom>()->SaveHierarchy->transform->FindChild("Floor");
        Vector2 place = WorldPosition() + Vector2(kApart * float(number % 3 - 1), -kFront);
        bool isOutside = before && before->Above<KTRoom>() && !before->IsInMenu();
        if (isOutside) place = before->WorldPosition();
        made.Create(isOutside ? before->transform->Parent() : floor, place)->DraggableObject()->BeginDrop();
    }

    static void SayGoodbye(KTECharacterController& person, bool forEver) {
        auto item = person.Get<KTShareItem>();
        if (forEver && item) KTSharing::Instance()->DeleteCharacter(item.get());
        auto& s = person.socketData;
        for (auto& socket : {s.leftHand, s.rightHand, s.hat, s.wig, s.neck, s.mask, s.glasses, s.accesory})
            if (socket) socket->DiscardAll();
        person.RemoveFromMenu();
        Destroy(person.gameObject);
    }
};
DESCRIBE(PhotoMirror, lastChange, welcome);

}  // namespace
