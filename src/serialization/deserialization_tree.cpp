/*
 * Turns a stream of numbered records into sleeping game objects, in passes that depend on each
 * other. First all records are indexed by number, then the objects are made from the wanted ones
 * downwards, then their components are added, and only then are fields read, so that a reference
 * to any of them finds its target. Assets are looked up at the first reference, which can lengthen
 * the list of assets still to be read. The passes share the records and keep pointers to them, so
 * the list of records must not change after ReadHeaders.
 */
#include "serialization/deserialization_tree.h"

#include <optional>

#include "engine/scene/game_object.h"
#include "engine/scene/layers.h"
#include "serialization/instance_provider.h"
#include "serialization/saved_keys.h"

namespace {

// The most levels of objects, and the most components on one object. Real rooms have about ten of each.
constexpr size_t kDeepest = 2000, kMostComponents = 1000;

// Reads how the record of a scene object or component begins. Empty when the stream only refers to it. Otherwise
// returns the number of a component's object, or for an object a count that nobody needs any more.
std::optional<int32_t> ReadSceneHeader(SerializationReader& body) {
    if (body.Read<int32_t>() != 0 || !body.ReadBool()) return {};
    return body.Read<int32_t>();
}

// Some of the objects may be below others.
void DestroyAll(const List<GameObject*>& objects) {
    // Destroying an object takes those below it along. A Ref shows that by becoming null, where a
    // plain pointer would lead to a destroyed object.
    List<Ref<GameObject>> remaining(objects.begin(), objects.end());
    for (auto& object : remaining)
        if (object) DestroyNow(object);
}

}  // namespace

List<GameObject*> DeserializationTree::LoadObjects(std::span<const int32_t> ids, Transform* parent) {
    ReadHeaders();
    List<GameObject*> tops;
    try {
        for (int32_t id : ids) {
            // A number that an earlier one already brought in, as its child or as a repetition,
            // gives the same object again, but clears isWhole.
            Record* root = Find(id);
            bool isObject = root && root->data->type == &TypeOf<GameObject>();
            if (isObject) BuildHierarchy(*root, parent);
            tops.push_back(isObject ? As<GameObject>(root->object) : nullptr);
        }
        if (objects.empty()) return tops;
        AddComponents();
        // Has to follow AddComponents, which clears isWhole when components have no object. It
        // comes before the fields, so no time is spent on reading them in vain.
        if (mustBeWhole && !isWhole) stream.Fail("some of its objects are lost");
        for (auto* record : componentsToRead) ReadBody(*record);  // adds the assets that they refer to
        // Goes by index, because ReadBody can append to this list, which would make iterators
        // invalid.
        for (size_t i = 0; i < assetsToRead.size(); ++i) ReadBody(*assetsToRead[i]);  // may add more
    } catch (...) {
        DestroyAll(objects);
        throw;
    }
    auto notifyFieldsRead = [](Record* record) {
        RunGuarded(record->object, "OnFieldsRead", [&] { record->object->OnFieldsRead(); });
    };
    // Assets hear it first, because components may use them. An asset hears it before the assets that refer to it.
    std::for_each(assetsToRead.rbegin(), assetsToRead.rend(), notifyFieldsRead);
    std::for_each(componentsToRead.begin(), componentsToRead.end(), notifyFieldsRead);
    restoration.AddSleepingObjects(objects);
    return tops;
}

void DeserializationTree::ReadHeaders() {
    constexpr size_t kHead = 12;       // bytes before the body of a record
    constexpr int kMostReported = 10;  // unknown classes: a damaged stream may have thousands
    // The count in the stream serves only to reserve memory, and the bytes limit it: when 1,200
    // bytes claim four billion records, room for 100 is reserved. The loop below goes by the
    // stream itself.
    size_t count = std::min<size_t>(stream.Read<uint32_t>(), stream.BytesLeft() / kHead);
    records.reserve(count);
    recordIndexesById.reserve(count);
    int unknownCount = 0;
    while (stream.InObject()) {
        auto id = stream.Read<int32_t>();
        auto typeId = stream.Read<int32_t>();
        auto body = stream.ReadBlock();
        // The number 0 is refused as well, so Find(0) gives null and a reference of 0 means no
        // object. Of two records with the same number the first one counts. The index stored here
        // is that of the next push_back, so a record must be added whenever this succeeds.
        if (!id || !recordIndexesById.emplace(id, records.size()).second) {
            if (isWhole) LogError(body.Describe("a second object with the number " + std::to_string(id)));
            isWhole = false;
            continue;
        }
        auto* data = SerializationMappings::Find(typeId);
        if (!data) ++unknownCount;
        if (!data && unknownCount <= kMostReported)
            LogErrorOnce("Deserializer for " + std::to_string(typeId) + " not found, skipping object!");
        // A record of an unknown class is added, too, since its index is already taken. Find
        // treats it as absent.
        records.push_back({data, body});
    }
}

DeserializationTree::Record* DeserializationTree::Find(int32_t id) {
    auto index = recordIndexesById.find(id);
    if (index == recordIndexesById.end()) return nullptr;
    auto& record = records[index->second];
    return record.data ? &record : nullptr;
}

// ---- objects and their places

// Goes level by level instead of calling itself, because a malicious stream may hold a million levels of objects.
void DeserializationTree::BuildHierarchy(Record& root, Transform* parent) {
    struct Place {
        Record* object;
        Transform* parent;
        size_t depth;
    };
    List<Place> places = {{&root, parent, 0}};
    for (size_t i = 0; i < places.size(); ++i) {
        // A copy, because push_back below may move the places in memory. The check of the depth
        // stands outside the try, so its error ends the whole load, while an error in one object
        // costs at most that object and what is below it.
        auto [record, above, depth] = places[i];
        if (depth > kDeepest) record->body.Fail("more than " + std::to_string(kDeepest) + " objects below each other");
        current = {record->data->type};
        try {
            // When there are children, BuildObject has just appended their parent to objects, so
            // back() is that parent.
            for (auto* below : BuildObject(*record, above, depth == 0))
                places.push_back({below, objects.back()->transform, depth + 1});
        } catch (const StreamError& error) {
            Report(error);
            isWhole = false;
        }
    }
}

// Returns the records of the object's children.
List<DeserializationTree::Record*> DeserializationTree::BuildObject(Record& record, Transform* parent, bool isTop) {
    // This also ends loops: an object that is its own descendant would otherwise be built again
    // and again.
    if (record.isTried) record.body.Fail("an object that stands in two places");
    record.isTried = true;
    if (!ReadSceneHeader(record.body)) return {};
    auto* object = GameObject::CreateAsleep(record.body.ReadString(), parent);
    // The origins follow from the parent's, which are final because parents are built first. This
    // comes before ReadGameObject, so that origins saved with the object replace them.
    if (!isTop) {
        object->sceneOrigin = parent->gameObject->sceneOrigin.ForChild(object->name);
        object->templateOrigin = parent->gameObject->templateOrigin.ForChild(object->name);
    }
    record.object = object;
    // Listed before its fields are read, so that DestroyAll finds it if the load fails later.
    objects.push_back(object);
    Record* transform = ReadGameObject(record.body, object);
    List<Record*> childRecords;
    if (!transform) return childRecords;
    for (int32_t child : ReadTransform(*transform, object)) {
        Record* childTransform = Find(child);  // null for a child that isn't saved
        if (!childTransform || !childTransform->data->type->Is(TypeOf<Transform>())) continue;
        if (childTransform->isTried) childTransform->body.Fail("an object that stands in two places");
        // Children are listed by their transforms, and a transform names its object in its header.
        // The header is read from a copy, because ReadTransform will read it again from the body.
        auto header = childTransform->body;
        auto owner = ReadSceneHeader(header);
        Record* childObject = owner ? Find(*owner) : nullptr;
        if (childObject && childObject->data->type == record.data->type) childRecords.push_back(childObject);
    }
    return childRecords;
}

void DeserializationTree::ReadOrigin(SerializationReader& body, Origin& origin) {
    int64_t number = 0;
    ReadField(body, number);
    origin = std::bit_cast<Origin>(number);
}

int DeserializationTree::ReadLayer(SerializationReader& body) {
    uint8_t layer = 0;
    ReadField(body, layer);
    // Fails before SetLayer is called, so the object keeps the layer that it had.
    if (layer >= Layers::kCount) body.Fail("there is no layer " + std::to_string(layer));
    return layer;
}

// Returns the record of the object's transform.
DeserializationTree::Record* DeserializationTree::ReadGameObject(SerializationReader& body, GameObject* object) {
    Record* transform = nullptr;
    EachField(body, [&](int32_t key, SerializationReader& value) {
        if (key == ObjectKey::Tag) ReadField(value, object->tag);
        // The presence of the key is enough, and EachField steps over its value.
        if (key == ObjectKey::Inactive) object->SetActive(false);
        if (key == ObjectKey::HideFlags) ReadField(value, object->hideFlags);
        if (key == ObjectKey::Layer) object->SetLayer(ReadLayer(value));
        if (key == ObjectKey::Static) ReadField(value, object->isStatic);
        if (key == ObjectKey::Transform) {
            // Read as a plain number. As a reference it would go to GetObjectDependency, which
            // takes a record that wasn't tried yet for an asset.
            int32_t id = 0;
            ReadField(value, id);
            transform = Find(id);
        }
        if (key == ObjectKey::SceneOrigin) ReadOrigin(value, object->sceneOrigin);
        if (key == ObjectKey::TemplateOrigin) ReadOrigin(value, object->templateOrigin);
    });
    return transform && transform->data->type->Is(TypeOf<Transform>()) ? transform : nullptr;
}

// Returns the numbers of its children's transforms.
List<int32_t> DeserializationTree::ReadTransform(Record& record, GameObject* object) {
    if (record.isTried) record.body.Fail("a transform of two objects");
    record.isTried = true;
    auto& body = record.body;
    if (!ReadSceneHeader(body)) return {};
    List<int32_t> children;
    Vector3 position, scale{1, 1, 1};
    Quaternion rotation;
    // A plain transform has no keys, but a fixed order: children, position, scale, rotation. Other
    // transforms have keyed fields.
    if (record.data->type == &TypeOf<Transform>()) {
        children.resize(body.ReadCount(sizeof(int32_t)));
        body.Read(children.data(), children.size() * sizeof(int32_t));
        position = body.Read<Vector3>();
        scale = body.Read<Vector3>();
        rotation = body.Read<Quaternion>();
    } else {
        object->Add(*record.data->type);
        componentsToRead.push_back(&record);
        // A copy, so that the body still stands at its first field when ReadBody reads the
        // component as a whole. Here only the place and the children are needed.
        auto fields = body;
        EachField(fields, [&](int32_t key, SerializationReader& value) {
            if (key == TransformKey::Children) ReadField(value, children);
            if (key == TransformKey::Position) ReadField(value, position);
            if (key == TransformKey::Scale) ReadField(value, scale);
            if (key == TransformKey::Rotation) ReadField(value, rotation);
        });
    }
    // Must stay below Add, because it takes the transform that the object has after it.
    record.object = object->transform;
    auto* transform = object->transform;
    transform->SetLocalPosition(position);
    transform->SetLocalScale(scale);
    transform->SetLocalRotation(rotation);
    // Tests the place in the world, because harmless values can multiply: a scale of 100,000
    // within another of 100,000 gives 10,000,000,000, beyond the limit of AreUsable. After the
    // reset the object stands exactly where its parent does.
    if (!AreUsable(&transform->ToWorld(), sizeof(Matrix))) {
        LogError(body.Describe(object->Path() + " stood nowhere in the world"));
        transform->SetLocalPosition({});
        transform->SetLocalScale({1, 1, 1});
        transform->SetLocalRotation({});
    }
    return children;
}

void DeserializationTree::AddComponents() {
    GameObject* lastOwner = nullptr;
    int orphanCount = 0;
    for (auto& record : records) {
        if (!record.data || record.isTried || !record.data->type->Is(TypeOf<Component>())) continue;
        // A copy. If the record turns out to be a mere reference, it stays untried with its body
        // at the start, and FindAsset can read it from there when a field refers to it.
        auto body = record.body;
        auto header = ReadSceneHeader(body);
        if (!header) continue;
        record.isTried = true;
        Record* owner = Find(*header);
        auto* object = owner ? As<GameObject>(owner->object) : nullptr;
        // Counts also components whose object is in the stream but wasn't built.
        orphanCount += !object;
        if (!object || !record.data->type->make || record.data->type->Is(TypeOf<Transform>())) continue;
        // The companions belong to one object at a time, so the records of an object's components
        // have to follow each other in the stream.
        if (object != lastOwner) {
            companions.clear();
            lastOwner = object;
        }
        if (object->Components().size() > kMostComponents) body.Fail("too many components on one object");
        record.body = body;
        record.object = AddComponent(object, *record.data->type);
        componentsToRead.push_back(&record);
    }
    isWhole = isWhole && orphanCount == 0;
    if (orphanCount) LogError(stream.Describe("without an object: " + std::to_string(orphanCount) + " components"));
}

// A component may automatically add others that it needs, its companions. Their own records come later in the stream.
Component* DeserializationTree::AddComponent(GameObject* owner, const Type& type) {
    // Only the exact class matches, and each companion is taken once. Example: adding A brings a B
    // along. The first record of a B then gets that one, and a second record makes another B.
    // Without this, the object would have one B too many.
    auto companion = std::ranges::find_if(companions, [&](auto* c) { return &c->GetType() == &type; });
    if (companion != companions.end()) {
        Component* alreadyAdded = *companion;
        companions.erase(companion);
        return alreadyAdded;
    }
    size_t countBefore = owner->Components().size();
    Component* added = owner->Add(type);
    for (size_t i = countBefore; i < owner->Components().size(); ++i)
        if (owner->Components()[i] != added) companions.push_back(owner->Components()[i]);
    return added;
}

// The object that a field refers to. An asset is made or found when the first field asks for it.
Object* DeserializationTree::GetObjectDependency(int32_t id) {
    Record* record = Find(id);
    if (!record) return nullptr;
    // Objects and components were all tried before the first field is read, so what is still
    // untried is treated as an asset. A lost one marks the field as unknown at any depth of
    // records.
    if (!record->isTried) FindAsset(*record);
    current.hasUnknownValue |= record->isLost;
    return record->object;
}

void DeserializationTree::FindAsset(Record& record) {
    // Set before the search, so that a record is looked up once, even if nothing is found.
    record.isTried = true;
    auto& type = *record.data->type;
    auto header = record.body;
    auto [asset, fieldsFollow] = InstanceProvider::For(type).findOrMake(type, record.body, *this);
    record.object = asset;
    // A record that begins with 7 but gives no asset is lost, and the component's field can get
    // its value from content. One that begins with 0 meant no asset, so null is the right value.
    record.isLost = !asset && header.BytesLeft() >= sizeof(int32_t) && header.Read<int32_t>();  // it had a number
    // The fields wait for the loop in LoadObjects. Reading them here would overwrite current while
    // another record is being read, and long chains of assets would nest the calls.
    if (fieldsFollow) assetsToRead.push_back(&record);
    heldAssets.push_back(asset);
}

void DeserializationTree::ReadBody(Record& record) {
    const Data& data = *record.data;
    // Replaces the whole context, so no depth or flag is left over from the record before. For an
    // asset the component is null, and so no missing values are passed to the restoration.
    current = {data.type, As<Component>(record.object)};
    try {
        if (data.codec)
            data.codec->read(record.object, record.body, *this);
        else
            ReadFields(record.body, record.object, data);
    } catch (const StreamError& error) {
        // Errors within a field were already caught by EachField. What arrives here comes from
        // between the fields or from a codec.
        Report(error);  // the values before the damage stay
    } catch (const std::bad_alloc&) {
        throw;  // ends the whole load
    } catch (...) {
        LogCurrentException(record.object, "being loaded");  // a fault of the class's codec
    }
}

void DeserializationTree::Report(const StreamError& error) const {
    // Needs current.type, so current has to be set before anything is read whose errors end up
    // here.
    LogError(error.what() + (", in a " + current.type->name));
}
