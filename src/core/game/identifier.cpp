/*
 * Gives numbers to objects, finds objects by number, and announces identifiers when they wake up
 * and when they are destroyed. Both lookups walk the index of identifiers and keep to the active
 * scene; where copies share a number, the one that comes first wins. New numbers are hashes of a
 * path or of an old number, raised by one until they are neither 0 nor taken. They depend on the
 * order in which objects are visited.
 */
#include "core/game/identifier.h"

#include <unordered_set>

#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "serialization/deserialization_tree.h"
#include "serialization/serialization_tree.h"

DESCRIBE(KTIdentifier, ID);
// An identifier is written as a bare number, without field names. Both functions must agree on
// this form.
static const CodecFor<KTIdentifier> asNumber([](KTIdentifier& identifier,
                                                SerializationTree& tree) { tree.writer.Write(identifier.ID); },
                                             [](KTIdentifier& identifier, SerializationReader& body,
                                                DeserializationTree&) { identifier.ID = body.Read<int>(); });
DESCRIBE(KTIdentifierHolder, ObjectID);

// The events are static, so their listeners would otherwise outlast a reset.
static const AtReset forgetListeners([] {
    KTIdentifier::onAdded.Clear();
    KTIdentifier::onRemoved.Clear();
});

int KTIdentifier::IDOf(const GameObject* object) {
    auto identifier = GetFrom<KTIdentifier>(object);
    return identifier ? identifier->ID : 0;
}

void KTIdentifier::Awake() {
    // While nobody listens, added stays false. So a later call can still announce the identifier,
    // and OnDestroy reports no removal of something that was never announced.
    if (added || !onAdded) return;
    onAdded(this);
    AddFlag(FlagsAreSet);
    added = true;
}

void KTIdentifier::OnDestroy() {
    if (added) onRemoved(this);
    added = false;
}

KTIdentifier::Dictionary KTIdentifier::GetIdentifierDictionary() {
    Dictionary dictionary;
    for (auto* component : ComponentIndex::All(TypeOf<KTIdentifier>())) {
        auto* identifier = static_cast<KTIdentifier*>(component);
        if (!identifier->ID || identifier->gameObject->GetScene() != Scene::Active()) continue;
        auto [entry, isNew] = dictionary.emplace(identifier->ID, identifier);
        // The comparison makes the result independent of the order in which the index is walked.
        if (!isNew && ComponentIndex::IsBefore(identifier, entry->second)) entry->second = identifier;
    }
    return dictionary;
}

KTIdentifier* KTIdentifier::WithID(int id) {
    KTIdentifier* first = nullptr;
    for (auto* component : ComponentIndex::All(TypeOf<KTIdentifier>())) {
        auto* identifier = static_cast<KTIdentifier*>(component);
        if (identifier->ID != id || identifier->gameObject->GetScene() != Scene::Active()) continue;
        if (!first || ComponentIndex::IsBefore(identifier, first)) first = identifier;
    }
    return first;
}

void KTIdentifier::AssignMissingIDs() {
    std::unordered_map<std::string, int> sameName;
    std::unordered_set<int> usedNumbers;
    for (auto& [id, identifier] : GetIdentifierDictionary()) usedNumbers.insert(id);
    for (auto* root : Scene::Active()->roots) {
        for (auto* identifier : root->gameObject->AllWithin<KTIdentifier>(Inactive::Include)) {
            if (identifier->ID) continue;
            auto path = identifier->gameObject->Path();
            // The count tells objects with equal paths apart: two objects at Room/Cup hash
            // "Room/Cup 1" and "Room/Cup 2". Objects that already have a number aren't counted.
            int number = Hash(path + " " + std::to_string(++sameName[path]));
            while (!number || !usedNumbers.insert(number).second) ++number;
            identifier->ID = number;
        }
    }
}

namespace {

using Numbers = std::unordered_map<int, int>;

// Follows the type description through records and lists down to the integers; other kinds of
// values stay as they are. Each integer is looked up once, so a new number isn't replaced again.
void Renumber(void* value, const ValueType& type, const Numbers& numbers) {
    if (type.kind == Kind::Int32) {
        auto& number = *static_cast<int*>(value);
        auto newNumber = numbers.find(number);
        if (newNumber != numbers.end()) number = newNumber->second;
    } else if (type.kind == Kind::Record) {
        type.type->EachField([&](const Field& field) { Renumber(field.In(value), *field.value, numbers); });
    } else if (type.kind == Kind::List) {
        for (size_t i = 0, n = type.count(value); i < n; ++i) Renumber(type.at(value, i), *type.element, numbers);
    }
}

}  // namespace

void KTIdentifier::AssignNewIDs(GameObject* copy) {
    auto usedNumbers = GetIdentifierDictionary();
    Numbers numbers;
    for (auto* identifier : copy->AllWithin<KTIdentifier>(Inactive::Include)) {
        if (!identifier->ID) continue;
        // The same old number gives the same hash, so a second copy gets the next free number
        // while the first copy is in the scene.
        int number = Hash(std::to_string(identifier->ID));
        while (!number || !usedNumbers.emplace(number, identifier).second) ++number;
        numbers[identifier->ID] = number;
    }
    // This starts after all new numbers are known, because a field may name an object that comes
    // later in the copy. The identifiers get their own new numbers here, too, since ID is a
    // described field.
    for (auto* component : copy->AllWithin<Component>(Inactive::Include))
        component->GetType().EachField(
            [&](const Field& field) { Renumber(field.In(component), *field.value, numbers); });
}

namespace {

// Keeps its object, and all below it, out of saved rooms.
class KTEIgnoreSave : public Component {
    COMPONENT(KTEIgnoreSave, Component)
    void Awake() override { gameObject->hideFlags |= GameObject::DontSave; }
};
DESCRIBE(KTEIgnoreSave);

// The same under the name that scenes of other apps use.
class ResourcesContainerTarget : public KTEIgnoreSave {
    COMPONENT(ResourcesContainerTarget, KTEIgnoreSave)
};
DESCRIBE(ResourcesContainerTarget).NotSaved().NotInContent("KTEIgnoreSave does the same");

}  // namespace
