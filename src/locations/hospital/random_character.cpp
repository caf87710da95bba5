/*
 * Searches the active people by body type and gender, and hands them out as characters, game
 * objects or draggable things. Every search ends up in GetAllCharacters, and the other methods
 * convert its list or pick one entry from it.
 */
#include "locations/hospital/random_character.h"

#include "behaviours/toolkit/lists.h"

DESCRIBE(KTCGetRandomCharacter).NotInContent("code asks it");

using People = KTCGetRandomCharacter;

// Whoever isn't Male counts as Female here, whatever other value their gender has.
static bool IsOfGender(const KTECharacterController* person, int gender) {
    if (gender == People::Any) return true;
    return gender == (person->gender == CharacterGender::Male ? People::Male : People::Female);
}

static void LeaveSocket(const Ref<KTECharacterController>& person) {
    if (auto thing = GetFrom<KTDraggableObject>(person)) thing->LeaveSocket();
}

List<Ref<KTECharacterController>> People::GetAllCharacters(Type type, int gender, bool removeSocket) {
    List<Ref<KTECharacterController>> people;
    for (auto* person : GameObject::FindAll<KTECharacterController>())
        if (person->bodyType == type && IsOfGender(person, gender)) people.push_back(person);
    // This waits until the search is over, so nobody is moved while people are still being
    // gathered.
    if (removeSocket) std::ranges::for_each(people, LeaveSocket);
    return people;
}

List<Ref<GameObject>> People::GetAllGameObjects(Type type, int gender, bool removeSocket) {
    List<Ref<GameObject>> objects;
    for (auto& person : GetAllCharacters(type, gender, removeSocket)) objects.push_back(person->gameObject);
    return objects;
}

// People without a KTDraggableObject are left out, so this list can be shorter than that of
// GetAllCharacters.
List<Ref<KTDraggableObject>> People::GetAllDraggables(Type type, int gender, bool removeSocket) {
    List<Ref<KTDraggableObject>> things;
    for (auto& person : GetAllCharacters(type, gender, removeSocket))
        if (auto thing = person->Get<KTDraggableObject>()) things.push_back(thing);
    return things;
}

Ref<KTECharacterController> People::GetAllCharacter(Type type, int gender, bool removeSocket) {
    // The search runs without removeSocket, or everyone who matches would leave their socket and
    // not just the first.
    auto people = GetAllCharacters(type, gender);
    if (people.empty()) return nullptr;
    if (removeSocket) LeaveSocket(people.front());
    return people.front();
}

Ref<GameObject> People::GetAllGameObject(Type type, int gender, bool removeSocket) {
    auto person = GetAllCharacter(type, gender, removeSocket);
    return person ? person->gameObject : nullptr;
}

Ref<KTDraggableObject> People::GetAllDraggable(Type type, int gender, bool removeSocket) {
    return GetFrom<KTDraggableObject>(GetAllCharacter(type, gender, removeSocket));
}

Ref<KTDraggableObject> People::GetRandomDraggable(Type type, int gender, bool removeSocket) {
    // Here too removeSocket is held back until one is chosen, so the other candidates stay seated.
    auto person = RandomOf(GetAllDraggables(type, gender));
    if (person && removeSocket) person->LeaveSocket();
    return person;
}
