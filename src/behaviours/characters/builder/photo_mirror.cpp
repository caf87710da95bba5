#include "behaviours/characters/builder/made_person.h"
#include "behaviours/characters/place_at_end.h"
#include "core/game/camera_manager.h"
#include "core/game/game_manager.h"
#include "core/game/rooms.h"
#include "core/persistence/share_item.h"
#include "core/persistence/sharing.h"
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
        if (!KTSharing::Instance()->SaveToLeave()) return Awake();  // for the next press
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
        Listen(KTSharing::Instance()->onDeleteCharacter, &PhotoMirror::Delete);
        Listen(KTGameManager::Instance()->onBeforeReset, &PhotoMirror::Forget);
    }

  private:
    void Forget() { MadePerson::ForgetAll(); }
    void Delete(KTShareItem* person) { MadePerson::Delete(person->IdentifierID()); }

    void LetThemOut() {
        const auto people = MadePerson::All();
        auto isKnown = [&](auto& person) { return person.change >= lastChange; };
        if (std::none_of(people.begin(), people.end(), isKnown)) lastChange = 0;  // they were lost, and begin anew
        int newest = lastChange, count = 0;
        for (auto& person : people) {
            if (person.change <= lastChange) continue;
            newest = std::max(newest, person.change);
            auto before = Find(person.id);
            auto seat = before ? before->DraggableObject()->CurrentSocketParent() : nullptr;
            bool isOutside = before && (seat || before->WorldPosition().y > 0);  // and doesn't wait in the strip
            Vector2 place = isOutside ? before->WorldPosition() : InFront();
            auto* ground = isOutside && !seat ? before->transform->Parent() : Floor();
            auto* now = person.isGone ? nullptr : person.Create(ground, place);
            if (now && before) now->Get<KTShareItem>()->cameAs = before->Get<KTShareItem>()->cameAs;
            if (before) SayGoodbye(*before, person, place);
            if (!now) continue;
            ++count;
            if (!seat || !seat->Receive(now->DraggableObject())) now->DraggableObject()->BeginDrop();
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

    Transform* Floor() const { return Above<KTRoom>()->SaveHierarchy->transform->FindChild("Floor"); }
    // Beside each other, and who stands there already, from the middle to both sides; then in a second row.
    Vector2 InFront() const {
        constexpr int kRow = 5, kPlaces = 3 * kRow;
        Vector2 place;
        for (float width : {0.9f, 0.5f})  // of a face, or of as much of it as is seen in a crowd
            for (int number = 0; number < kPlaces; ++number) {
                int column = number % kRow, row = number / kRow;
                float side = column % 2 ? 1 : -1, away = float((column + 1) / 2) + 0.5f * float(row % 2);
                place = WorldPosition() + Vector2(1.2f * side * away, -1.3f - 0.4f * float(row));
                if (!IsSomebodyAt(place, nullptr, width)) return place;
            }
        return place;
    }

    // What they got in the town stays there.
    static void SayGoodbye(KTECharacterController& person, const MadePerson& made, Vector2 place) {
        auto item = person.Get<KTShareItem>();
        if (made.isGone && item) KTSharing::Instance()->DeleteCharacter(item.get());
        person.RemoveFromMenu();
        person.ChangeToStanding();  // or else some of it is hidden
        person.SetWorldPosition(place);
        auto body = person.DraggableObject();
        if (auto seat = body->CurrentSocketParent()) seat->Remove(body);
        for (Ref<KTDraggableObject> thing : person.gameObject->AllBelow<KTDraggableObject>(Inactive::Include)) {
            if (!thing || !thing->transform->IsBelow(body->transform) || thing == body) continue;
            bool isCarried = thing->transform->Parent()->gameObject->Above<KTDraggableObject>() == body;
            if (!isCarried || !thing->gameObject->IsSaved() || made.HasBrought(*thing)) continue;
            if (thing->HaveASocketParent()) thing->CurrentSocketParent()->Remove(thing);
            thing->ResetTransScaleAndRotationToDefault();
            thing->BeginDrop();
        }
        Destroy(person.gameObject);
    }
};
DESCRIBE(PhotoMirror, lastChange, welcome);

}  // namespace
