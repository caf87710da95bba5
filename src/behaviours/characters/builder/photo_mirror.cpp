#include "behaviours/characters/builder/made_person.h"
#include "behaviours/characters/place_at_end.h"
#include "core/game/game_manager.h"
#include "core/game/rooms.h"
#include "core/objects/camera_manager.h"
#include "core/objects/share_item.h"
#include "core/persistence/sharing.h"
#include "engine/ui/selectable.h"

namespace {

bool hasLeftForBuilder = false;

// The button that opens the character builder.
class KTGoToCharacterBuilder : public KTBehaviour {
    COMPONENT(KTGoToCharacterBuilder, KTBehaviour)

    void Awake() override {
        if (auto button = Get<Button>()) Listen(button->onClick, &Self::Clicked);
    }

  private:
    void Clicked() {
        if (isLeaving || !KTSharing::Instance()->SaveBeforeLeaving()) return;
        isLeaving = hasLeftForBuilder = true;
        if (!Scene::LoadInBackground("CharacterBuilder")) LogError("Scene not found");
    }

    bool isLeaving = false;
};
DESCRIBE(KTGoToCharacterBuilder).NotSaved();
METHODS(KTGoToCharacterBuilder, Clicked);

// A mirror in the town. New people who were made in the character builder step out of it, in the clothes that were
// chosen there. People who were changed or deleted in the builder are changed or deleted in the town, too.
class PhotoMirror : public KTBehaviour {
    COMPONENT(PhotoMirror, KTBehaviour)
    int lastChange = 0;  // number of the newest MadePerson::change that the town shows
    Ref<AudioClip> welcome;

    void Awake() override {
        Listen(KTSharing::Instance()->onAfterLoad, &Self::HandleTownLoaded);
        Listen(KTSharing::Instance()->onDeleteCharacter, &Self::HandleDeleted);
        Listen(KTGameManager::Instance()->onBeforeReset, &Self::HandleReset);
    }

  private:
    // The player begins a new town. When an update or another app has deleted the saves, the people step out again.
    void HandleReset() { MadePerson::ForgetAll(); }
    void HandleDeleted(KTShareItem* person) { MadePerson::Delete(person->IdentifierID()); }

    void HandleTownLoaded() {
        auto people = MadePerson::All();
        auto isRecent = [&](auto& person) { return person.change >= lastChange; };
        if (std::ranges::none_of(people, isRecent)) lastChange = 0;  // records were lost: count anew
        int newestChange = lastChange;
        bool hasArrived = false;
        for (auto& person : people) {
            if (person.change <= lastChange) continue;
            newestChange = std::max(newestChange, person.change);
            ShowChange(person);
            if (!person.isGone) hasArrived = true;
        }
        lastChange = newestChange;
        if (!hasLeftForBuilder) return;
        hasLeftForBuilder = false;
        KTCameraManager::Instance()->GoToRoom(Above<KTRoom>()->Name(), 0.5f);
        if (hasArrived) PlaySound(welcome);
    }

    // Puts a new person into the town, or replaces the old look of a person, or removes one who was deleted.
    void ShowChange(const MadePerson& record) const {
        auto oldPerson = FindPerson(record.id);
        auto seat = oldPerson ? oldPerson->DraggableObject()->CurrentSocketParent() : nullptr;
        bool isInRoom = oldPerson && (seat || oldPerson->WorldPosition().y > 0);  // not in the menu strip
        Vector2 position = isInRoom ? oldPerson->WorldPosition() : PlaceInFront();
        auto* ground = isInRoom && !seat ? oldPerson->transform->Parent().get() : Floor();
        auto* newPerson = record.isGone ? nullptr : record.Create(ground, position);
        if (newPerson && oldPerson)
            newPerson->Get<KTShareItem>()->importedHash = oldPerson->Get<KTShareItem>()->importedHash;
        if (oldPerson) Remove(*oldPerson, record, position);
        if (!newPerson) return;
        auto body = newPerson->DraggableObject();
        if (!seat || !seat->Receive(body)) body->BeginDrop();
    }

    static Ref<KTECharacterController> FindPerson(int id) {
        for (auto* person : KTECharacterController::characters)
            if (auto identifier = person->Get<KTIdentifier>(); identifier && identifier->ID == id) return person;
        return nullptr;
    }

    Transform* Floor() const { return Above<KTRoom>()->SaveHierarchy->transform->FindChild("Floor"); }
    // A free place on the floor before the mirror. People fill a row from the middle to both sides, then the next row.
    Vector2 PlaceInFront() const {
        constexpr int kRow = 5, kPlaces = 3 * kRow;
        for (float width : {0.9f, 0.5f}) {  // of a whole face; in a crowd, of half a face
            for (int number = 0; number < kPlaces; ++number) {
                int column = number % kRow;
                int row = number / kRow;
                float side = column % 2 ? 1 : -1;
                float away = float((column + 1) / 2) + 0.5f * float(row % 2);
                Vector2 position = WorldPosition() + Vector2(1.2f * side * away, -1.3f - 0.4f * float(row));
                if (!IsSomebodyAt(position, nullptr, width)) return position;
            }
        }
        return WidestGap();
    }

    // The place on the whole floor that is farthest from everybody.
    Vector2 WidestGap() const {
        constexpr float kToWall = 1, kStep = 0.1f;
        auto& room = *KTGeneralGameManager::Instance()->RoomAt(WorldPosition().x);
        Vector2 place = WorldPosition() - Vector2(0, 1.3f);
        float widest = 0;
        for (float x = room.leftLimit + kToWall; x < room.rightLimit - kToWall; x += kStep) {
            float gap = room.rightLimit - room.leftLimit;
            for (auto* person : KTECharacterController::characters)
                gap = std::min(gap, std::abs(person->PlaceInRoom().x - x));
            if (gap <= widest) continue;
            widest = gap;
            place.x = x;
        }
        return place;
    }

    // Removes a person, but leaves the things that the person got in the town.
    static void Remove(KTECharacterController& person, const MadePerson& record, Vector2 position) {
        auto item = person.Get<KTShareItem>();
        if (record.isGone && item) KTSharing::Instance()->DeleteCharacter(item.get());
        person.RemoveFromMenu();
        person.ChangeToStanding();  // in other poses some clothes are hidden
        person.SetWorldPosition(position);
        auto body = person.DraggableObject();
        body->LeaveSocket();
        for (Ref<KTDraggableObject> thing : person.gameObject->AllWithin<KTDraggableObject>(Inactive::Include)) {
            if (!thing || !thing->transform->IsWithin(body->transform) || thing == body) continue;
            bool isCarried = thing->transform->Parent()->gameObject->Above<KTDraggableObject>() == body;
            if (!isCarried || !thing->gameObject->IsSaved() || record.HasBrought(*thing)) continue;
            thing->LeaveSocket();
            thing->ResetTransScaleAndRotationToDefault();
            thing->BeginDrop();
        }
        Destroy(person.gameObject);
    }
};
DESCRIBE(PhotoMirror, lastChange, welcome);

}  // namespace
