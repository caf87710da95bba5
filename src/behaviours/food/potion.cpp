/*
 * Swaps the person who drinks a potion for another object, and swaps them back after two minutes.
 * HandleHover remembers who is at the mouth, and HandleConsumed puts the object in the bottle's
 * place and hides both person and bottle. ReEnableCharacter reverses this and then destroys the
 * bottle.
 */
#include "behaviours/food/potion.h"

#include "behaviours/characters/visibility.h"
#include "core/objects/camera_manager.h"
#include "engine/machine/state_machine.h"

DESCRIBE(KTEPotion, potion, objectToSpawn, parentPotion, characterToHide, particle, hiddenCharacter)
    .Ignores({"isOnAir"});
METHODS(KTEPotion, ReEnableCharacter, FixReEnableCharacter);

void KTEPotion::Start() {
    potion = Get<KTEFoodItem>();
    parentPotion = transform;
    // Without an object of its own the potion uses its second child, if there is one.
    if (!objectToSpawn && transform->ChildCount() > 1)
        objectToSpawn = transform->Child(1)->gameObject->Get<KTDraggableObject>();
    Listen(potion->OnConsumed, &Self::HandleConsumed);
    Listen(Get<KTDraggableObject>()->OnOverHoverEnter, &Self::HandleHover);
}

// Each new hover replaces the last, and one over something that isn't a person clears it.
void KTEPotion::HandleHover(KTHovering* hover) { characterToHide = hover->Above<KTECharacterController>(); }

void KTEPotion::SetBottleShown(bool isShown) {
    auto thing = Get<KTDraggableObject>();
    KTCameraManager::Instance()->DropDraggable(thing);  // or else somebody's hand would take the empty bottle
    thing->StopFalling();
    if (isShown)
        thing->Sprites()->EnableAll();
    else
        thing->Sprites()->DisableAll();
    // The bottle loses its pictures, physics and colliders but stays active, as this component
    // still has to bring the person back.
    thing->Physics()->SetSimulated(isShown);
    SetColliders(isShown);
}

static bool WearsParachute(const KTECharacterController& person) {
    auto& place = person.socketData.accesory;
    return place && NameContains(place->FirstChild(), "parachute", Letters::AnyCase);
}

void KTEPotion::HandleConsumed() {
    auto person = characterToHide;
    // While somebody is hidden, the potion works on nobody else.
    if (!person || !objectToSpawn || hiddenCharacter) return;
    if (WearsParachute(*person)) return;
    person->DropHeldThings();
    auto body = person->DraggableObject();
    if (!transform->Parent()) Get<KTDraggableObject>()->BeginDrop();  // let go at the mouth, it has no parent yet
    if (auto holder = body->Holder()) holder->Discard(body);
    KTCameraManager::Instance()->DropDraggable(body);

    objectToSpawn->transform->SetParent(transform->Parent());
    objectToSpawn->SetWorldPosition(WorldPosition());
    // Shown only after it has its parent and place, so it doesn't appear elsewhere first.
    objectToSpawn->SetActive(true);
    objectToSpawn->BeginDrop();
    particle.PlayAt(body->WorldPosition());
    SetBottleShown(false);
    hiddenCharacter = person;
    person->HideCharacter();
    After(120, &Self::ReEnableCharacter);
}

// Hidden things wait high above the town, as on the next page of a cabinet or in the hands of a car's passenger. Their
// place is that of the cabinet or the hand.
static Vector2 SeenPlaceOf(const KTDraggableObject& thing) {
    // An object at height 80 in a cabinet at height 3 gives the cabinet's place. Without a parent
    // it gives its own.
    constexpr float kAboveAllRooms = 50;
    const Transform* place = thing.transform;
    while (place->Position().y > kAboveAllRooms && place->Parent()) place = place->Parent();
    return place->Position();
}

void KTEPotion::ReEnableCharacter() {
    // Clearing the field first makes a second call do nothing, whether it comes from the timer or
    // from a script.
    auto person = std::exchange(hiddenCharacter, nullptr);
    if (!person) return;
    CancelAllAfter();
    characterToHide = nullptr;
    // Read before the object goes back into the bottle, since the person returns where the object
    // was.
    Vector2 position = SeenPlaceOf(*objectToSpawn);
    auto holder = objectToSpawn->Above<KTECharacterController>();  // who may wait in the menu strip
    if (holder && holder->IsInMenu()) position = holder->Visibility()->WorldPosition();
    person->ShowCharacter();
    person->DraggableObject()->SetWorldPosition(position);
    person->DraggableObject()->BeginDrop();
    particle.PlayAt(position);
    // Fingers and sockets have to let go of the object before it gets its old parent back.
    KTCameraManager::Instance()->DropDraggable(objectToSpawn);
    objectToSpawn->LeaveSocket();
    objectToSpawn->TellMachine("event1");
    objectToSpawn->SetActive(false);
    objectToSpawn->transform->SetParent(parentPotion);
    objectToSpawn->SetLocalPosition({});
    // Undoes the hiding before the bottle is destroyed, so it isn't left without pictures and
    // colliders.
    SetBottleShown(true);
    Get<KTDraggableObject>()->DestroyMe();
}
