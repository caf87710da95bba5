/*
 * Keeps the numbers of a car's passengers and the names of their seats in two lists that belong
 * together index by index. Awake listens to the sockets, so Received and Removed update both lists
 * whenever somebody sits down or leaves. MoveCharactersOut empties the seats but keeps the lists,
 * and MoveCharactersIn reads them to find each person and seat again.
 */
#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/toolkit/lists.h"
#include "core/game/behaviour.h"
#include "core/objects/share_item.h"
#include "core/objects/socket.h"

namespace {

// Remembers who sits where in a car. Content, or an animation of the car, calls its methods by name, to take all
// passengers out and to put them back.
class CarContainer : public KTBehaviour {
    COMPONENT(CarContainer, KTBehaviour)
    List<int> charactersIDs;        // the passengers' numbers in all apps
    List<std::string> socketNames;  // the passengers' seats, in the same order

    void MoveCharactersOut();
    void MoveCharactersIn();
    void HandleDoors();  // closes all doors

    void Awake() override;
    void BeforeSave() override {
        if (areCharactersOut) MoveCharactersIn();  // only this object knows the hidden passengers
    }

  private:
    bool areCharactersOut = false;
    void Received(Object* seat, KTDraggableObject* passenger);
    void Removed(KTDraggableObject* passenger);
};

DESCRIBE(CarContainer, charactersIDs, socketNames)
    .NotSaved()
    .NotInContent("the cars of the town and of its map keep their passengers themselves")
    .Ignores({"isMoving", "car", "ps", "carSockets", "doors"});

// Passengers without a KTShareItem all get 0, so the lists can't tell them apart.
static int NumberOf(const Component* passenger) {
    auto item = passenger->Get<KTShareItem>();
    return item ? item->shareInformations.Number() : 0;
}

void CarContainer::Awake() {
    for (auto* seat : gameObject->AllWithin<KTSocket>()) {
        Listen(seat->OnReceivedObject, &Self::Received);
        Listen(seat->OnRemovedObject, &Self::Removed);
    }
}

void CarContainer::Received(Object* seat, KTDraggableObject* passenger) {
    // Somebody who changes seats may still be listed under the old one. Dropping that entry first
    // leaves one entry, with the newest seat.
    Removed(passenger);
    charactersIDs.push_back(NumberOf(passenger));
    socketNames.push_back(As<Component>(seat)->gameObject->name);
}

void CarContainer::Removed(KTDraggableObject* passenger) {
    auto id = std::find(charactersIDs.begin(), charactersIDs.end(), NumberOf(passenger));
    if (id == charactersIDs.end()) return;
    // The index comes from id, so the name has to go first: erasing from charactersIDs makes id
    // invalid.
    EraseAt(socketNames, id - charactersIDs.begin());
    charactersIDs.erase(id);
}

void CarContainer::MoveCharactersOut() {
    // Emptying a seat can call Removed, which shortens both lists, so they are copied before the
    // loop.
    auto ids = charactersIDs;
    auto seats = socketNames;
    for (Ref<KTECharacterController> person : gameObject->AllWithin<KTECharacterController>(Inactive::Include)) {
        auto* draggable = person->Draggable().get();
        if (auto seat = draggable->CurrentSocketParent()) seat->Discard(draggable);
        person->ChangeToStanding();
        person->HideCharacter();
    }
    areCharactersOut = true;
    charactersIDs = ids;
    socketNames = seats;  // else nobody would find their seat again
}

void CarContainer::MoveCharactersIn() {
    areCharactersOut = false;
    // Receive can call Received, which removes and appends entries. The loop therefore runs over
    // copies.
    auto ids = charactersIDs;
    auto names = socketNames;
    // The lists can also come from content, so the shorter one sets the end.
    for (size_t i = 0; i < std::min(ids.size(), names.size()); ++i) {
        // This is a copy, so the loop stays valid even if showing a person changes the shared
        // list.
        for (auto* person : std::vector(KTECharacterController::characters)) {
            auto taken = person->Draggable()->CurrentSocketParent();
            bool isSeated = taken && taken->transform->IsWithin(transform);
            // People who already sit in this car are passed over. If two share a number, the first
            // is seated in the first round, and the second round finds the other.
            if (NumberOf(person) != ids[i] || isSeated) continue;
            person->ShowCharacter();
            person->Draggable()->LeaveSocket();
            for (auto* seat : gameObject->AllWithin<KTSocket>())
                if (seat->gameObject->name == names[i]) seat->Receive(person->Draggable());
            break;
        }
    }
}

void CarContainer::HandleDoors() {
    // Every KTEClickObjectAnimation in the car counts as a door, also on inactive objects.
    for (auto* door : gameObject->AllWithin<KTEClickObjectAnimation>(Inactive::Include))
        door->ResetAnimation(FrameAnimation::Twins::Stay);
}

METHODS(CarContainer, MoveCharactersOut, MoveCharactersIn, HandleDoors);

}  // namespace
