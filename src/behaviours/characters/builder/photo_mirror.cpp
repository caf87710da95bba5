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

// The button that opens the character builder.
class KTGoToCharacterBuilder : public KTBehaviour {
    COMPONENT(KTGoToCharacterBuilder, KTBehaviour)

    void Awake() override {
        if (auto button = Get<Button>()) ListenOnce(button->onClick, &KTGoToCharacterBuilder::Clicked);
    }

  private:
    void Clicked() {
        if (!KTSharing::Instance()->SaveToLeave()) {  // for the next press
            Awake();
            return;
        }
        hasLeftForBuilder = true;
        if (!Scene::LoadInBackground("CharacterBuilder")) LogError("Scene not found");
    }
};
DESCRIBE(KTGoToCharacterBuilder)
.NotSaved();

// A mirror in the town. People who were made in the character builder step out of it. People who were changed or
// deleted there are changed or deleted in the town, too.
class PhotoMirror : public KTBehaviour {
    COMPONENT(PhotoMirror, KTBehaviour)
    int lastChange = 0;  // number of the newest MadePerson::change that the town shows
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
        if (std::none_of(people.begin(), people.end(), isKnown)) lastChange = 0;  // records were lost: count anew
        int newest = lastChange, count = 0;
        for (auto& person : people) {
            if (person.change <= lastChange) continue;
            newest = std::max(newest, person.change);
            auto before = Find(person.id);
            auto seat = before ? before->DraggableObject()->CurrentSocketParent() : nullptr;
            bool isOutside = before && (seat || before->WorldPosition().y > 0);  // not in the menu strip
            Vector2 place = isOutside ? before->WorldPosition() : InFront();
            auto* ground = isOutside && !seat ? before->transform->Parent() : Floor();
            auto* now = person.isGone ? nullptr : person.Create(ground, place);
            if (now && before) now->Get<KTShareItem>()->importedHash = before->Get<KTShareItem>()->importedHash;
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
    // A free place on the floor before the mirror. People fill a row from the middle to both sides, then the next row.
    Vector2 InFront() const {
        constexpr int kRow = 5, kPlaces = 3 * kRow;
        Vector2 place;
        for (float width : {0.9f, 0.5f})  // of a whole face; in a crowd, of half a face
        {
            for (int number = 0; number < kPlaces; ++number) {
                int column = number % kRow, row = number / kRow;
                float side = column % 2 ? 1 : -1, away = float((column + 1) / 2) + 0.5f * float(row % 2);
                place = WorldPosition() + Vector2(1.2f * side * away, -1.3f - 0.4f * float(row));
                if (!IsSomebodyAt(place, nullptr, width)) return place;
            }
        }
        return place;
    }

    // Removes a person, but leaves the things that the person got in the town.
    static void SayGoodbye(KTECharacterController& person, const MadePerson& made, Vector2 place) {
        auto item = person.Get<KTShareItem>();
        if (made.isGone && item) KTSharing::Instance()->DeleteCharacter(item.get());
        person.RemoveFromMenu();
        person.ChangeToStanding();  // in other poses some clothes are hidden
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
