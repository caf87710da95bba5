/*
 * Flattens an object hierarchy into a queue of numbered records. WriteObject queues the hierarchy
 * first and then works through the queue from the front, while the fields being written append
 * further objects at its end. A record passes through WriteRecord, WriteHeader and WriteBody, and
 * its values through WriteField, which WriteRecordValue uses again for nested ones. At the end
 * queue and objectCount are reset, but numbers and isQueued stay, so an object keeps its number
 * for the life of the tree.
 */
#include "serialization/serialization_tree.h"

#include "engine/scene/game_object.h"
#include "engine/scene/layers.h"
#include "serialization/instance_provider.h"
#include "serialization/saved_keys.h"

// ---- records

void SerializationTree::WriteObject(GameObject* root) {
    top = root;
    AddRoots(root);
    int32_t count = writer.Length();
    writer.Write(int32_t(0));
    for (size_t i = 0; i < queue.size(); ++i) WriteRecord(queue[i]);  // adds the objects they refer to
    writer.WriteIntAt(count, int32_t(queue.size()));
    queue.clear();
    objectCount = 0;
}

// Queues an object, then its children's subtrees, then its own components. For a root A with a
// child B and one component each, a new tree numbers A 1, B 2, B's component 3 and A's component
// 4. An object that isn't saved ends the descent, so nothing below it becomes a root.
void SerializationTree::AddRoots(GameObject* object) {
    if (!object->IsSaved()) return;
    ++objectCount;
    Add(object, Role::Root);
    for (auto* child : object->transform->Children()) AddRoots(child->gameObject);
    for (auto* component : object->Components()) Add(component, Role::Root);
}

// Puts the object into the queue, unless it is there. Returns its number.
int32_t SerializationTree::Add(Object* object, Role role) {
    int32_t number = NumberOf(object);
    // Numbers start at 1, so twice the number is always beyond it: 1 makes room for 2 flags, 2 for
    // 4, 4 for 8.
    if (size_t(number) >= isQueued.size()) isQueued.resize(size_t(number) * 2);
    // The first role stays. AddRoots finishes before any field is written, so an object in the
    // hierarchy is Root even when a field refers to it later.
    if (isQueued[number]) return number;
    isQueued[number] = true;
    const Type& type = object->GetType();
    if (auto* data = SerializationMappings::Find(type))
        queue.push_back({number, object, data, role});
    else if (type.saved && (role == Role::Root || !As<Component>(object)))
        LogError("No serializeData was found for " + object->Describe() + " " + type.name);
    return number;
}

// Returns the number by which a field refers to the object, and puts the object into the queue. 0: not saved.
int32_t SerializationTree::ReferTo(Object* object) {
    if (!object) return 0;
    if (auto* gameObject = As<GameObject>(object); gameObject && !gameObject->IsSaved()) return 0;
    if (!object->GetType().saved) return 0;
    return Add(object, Role::Referenced);
}

// Takes a copy of the record, because the queue grows meanwhile.
void SerializationTree::WriteRecord(Record record) {
    writer.Write(record.number);
    writer.Write(record.data->typeId);
    int32_t start = writer.BeginLengthTracker();
    if (WriteHeader(record.object, record.role)) {
        // Marks the end of the header, which stays when the body is cut off. Objects that the
        // failed body has queued stay in the queue too.
        int32_t body = writer.Length();
        // An object that can't be written comes back with the values of a new one. The others are saved all the same.
        if (!RunGuarded(record.object, "being saved", [&] { WriteBody(record.object, *record.data); }))
            writer.SetLength(body);
    }
    writer.EndLengthTracker(start);
}

// True when the object's fields must follow.
bool SerializationTree::WriteHeader(Object* object, Role role) {
    auto* component = As<Component>(object);
    auto* gameObject = component ? component->gameObject : As<GameObject>(object);
    if (!gameObject) return InstanceProvider::For(object->GetType()).writeHeader(*object, *this);
    // A nonzero id stands for an object of a template asset and completes the header. For the
    // others a 0 comes first, then the role.
    int32_t asset = gameObject->IsTemplate() ? assets.GetUniqueIdForAsset(object) : 0;
    writer.Write(asset);
    if (asset) return false;
    writer.Write(role == Role::Root);
    if (role != Role::Root) return false;
    if (component) {
        writer.Write(NumberOf(gameObject));
        return true;
    }
    // The total of the hierarchy, not of this object's subtree: a root with two saved children
    // writes 3 in all three headers.
    writer.Write(objectCount);
    writer.WriteString(gameObject->name);
    return true;
}

void SerializationTree::WriteBody(Object* object, const Data& data) {
    if (data.type == &TypeOf<GameObject>()) {
        WriteGameObject(static_cast<GameObject*>(object));
        return;
    }
    // No return here: the codec or the described fields follow the transform's own values in the
    // same body.
    if (data.type->Is(TypeOf<Transform>())) WriteTransform(static_cast<Transform*>(object));
    if (data.codec)
        data.codec->write(object, *this);
    else
        WriteFields(object, data);
}

// A plain Transform is written as bare values. Derived classes have more fields, so their values have keys.
void SerializationTree::WriteTransform(Transform* transform) {
    auto children = transform->Children();
    if (&transform->GetType() == &TypeOf<Transform>()) {
        writer.Write(transform->ChildCount());
        // NumberOf hands out a number but queues nothing, so a child that AddRoots passed over is
        // listed all the same.
        for (auto* child : children) writer.Write(NumberOf(child));
        writer.Write(transform->LocalPosition());
        writer.Write(transform->LocalScale());
        writer.Write(transform->LocalRotation());
        return;
    }
    writer.WriteFieldHeader(TransformKey::ChildObjects, transform->ChildCount() * 4);
    for (auto* child : children) writer.Write(NumberOf(child->gameObject));
    writer.WriteFieldHeader(TransformKey::Children, transform->ChildCount() * 4);
    for (auto* child : children) writer.Write(NumberOf(child));
    WriteField(TransformKey::Position, transform->LocalPosition());
    WriteField(TransformKey::Scale, transform->LocalScale());
    WriteField(TransformKey::Rotation, transform->LocalRotation());
}

void SerializationTree::WriteGameObject(GameObject* object) {
    if (object->tag != "Untagged") WriteField(ObjectKey::Tag, object->tag);
    if (!object->ActiveSelf()) writer.WriteEmptyField(ObjectKey::Inactive);
    if (object->hideFlags) WriteField(ObjectKey::HideFlags, object->hideFlags);
    if (object->Layer()) WriteField(ObjectKey::Layer, uint8_t(object->Layer()));
    if (object->isStatic) WriteField(ObjectKey::Static, true);
    WriteField(ObjectKey::Transform, NumberOf(object->transform));
    WriteOrigin(ObjectKey::SceneOrigin, object, &GameObject::sceneOrigin);
    WriteOrigin(ObjectKey::TemplateOrigin, object, &GameObject::templateOrigin);
}

// Writes the origin only if it doesn't follow from the parent's origin and the object's name.
void SerializationTree::WriteOrigin(int32_t key, GameObject* object, OriginMember originMember) {
    // The top object counts as having no parent, even if it has one in the scene, and is compared
    // with an empty origin.
    auto parent = object == top ? nullptr : object->transform->Parent();
    auto expected = parent ? (parent->gameObject->*originMember).ForChild(object->name) : Origin();
    if (object->*originMember != expected) WriteField(key, std::bit_cast<int64_t>(object->*originMember));
}

// ---- fields

namespace {

// Whether the value is the default, which isn't written. The value is a bool, a number, a reference or a list.
bool IsDefault(const SerializationMappings::SavedField& field, const void* value) {
    if (field.value->kind == Kind::Reference) return !field.value->get(value);
    if (field.value->kind == Kind::List) return !field.value->count(value);
    int32_t number = 0;
    // Compares up to four bytes as an integer, narrower values filled up with zeros. A float is
    // compared by its bits, so a default of 1.0 has to be given as 1065353216.
    std::memcpy(&number, value, std::min(field.value->size, sizeof(number)));
    return number == field.defaultValue;
}

}  // namespace

void SerializationTree::WriteFields(const void* object, const Data& data) {
    for (auto& field : data.fields) {
        if (field.value) {
            WriteField(field, static_cast<const char*>(object) + field.offset);
        } else {
            // A field without a value type stands for the component's enabled state, which comes
            // from a method and not from an offset. A local copy and a makeshift field let
            // WriteField treat it like the rest.
            bool enabled = static_cast<const Component*>(object)->Enabled();
            static const ValueType& yesNo = ValueTypeOf<bool>();
            WriteField({field.key, &yesNo, 0, nullptr, field.rule, field.defaultValue}, &enabled);
        }
    }
}

void SerializationTree::WriteField(const SavedField& field, const void* value) {
    using enum SavedField::Rule;
    if (field.rule == UnlessDefault && IsDefault(field, value)) return;
    if (field.rule == IfOn || field.rule == IfOff) {
        // The key alone is the message. With IfOff, a false value equals the false on the right
        // and gives an empty field, while a true one writes nothing.
        if (*static_cast<const bool*>(value) == (field.rule == IfOn)) writer.WriteEmptyField(field.key);
        return;
    }
    const ValueType& type = *field.value;
    switch (type.kind) {
        case Kind::Color: {
            auto& color = *static_cast<const Color*>(value);
            writer.WriteFieldHeader(field.key, sizeof(color));
            writer.Write(std::array{color.a, color.r, color.g, color.b});
            return;
        }
        case Kind::String:
            writer.Write(field.key);
            writer.WriteString(*static_cast<const std::string*>(value));
            return;
        case Kind::Reference: {
            // A reference to something unsaved isn't null, so it passes the check for defaults and
            // is written as 0.
            int32_t id = ReferTo(type.get(value));
            writer.Write(std::array{field.key, int32_t(sizeof(id)), id});
            return;
        }
        case Kind::Record:
        case Kind::LayerMask:
        case Kind::Bounds: {
            int32_t start = writer.BeginObject(field.key);
            WriteRecordValue(field, type, value);
            writer.EndObject(start);
            return;
        }
        case Kind::List: {
            WriteList(field, value);
            return;
        }
        default: {
            // One Extend covers key, length and value. The pointer holds only until the next
            // write, which may move the buffer.
            uint8_t* bytes = writer.Extend(8 + type.size);
            auto size = int32_t(type.size);
            std::memcpy(bytes, &field.key, 4);
            std::memcpy(bytes + 4, &size, 4);
            std::memcpy(bytes + 8, value, type.size);
            if (field.rule == CappedAtOne) bytes[8] = std::min<uint8_t>(bytes[8], 1);
        }
    }
}

void SerializationTree::WriteList(const SavedField& field, const void* list) {
    const ValueType& element = *field.value->element;
    size_t count = field.value->count(list);
    auto at = [&](size_t i) { return field.value->at(const_cast<void*>(list), i); };
    int32_t start = writer.BeginObject(field.key);
    switch (element.kind) {
        case Kind::String:
            // An empty list of texts has no content at all, while an empty list of records still
            // holds a count of 0.
            if (!count) break;
            writer.Write(int32_t(count));
            for (size_t i = 0; i < count; ++i) {
                int32_t units = writer.BeginLengthTracker();
                writer.WriteUtf16(*static_cast<const std::string*>(at(i)));
                writer.WriteIntAt(units - 4, (writer.Length() - units) / 2);
            }
            break;
        case Kind::Reference:
            for (size_t i = 0; i < count; ++i) writer.Write(ReferTo(element.get(at(i))));
            break;
        case Kind::Record:
        case Kind::LayerMask:
        case Kind::Bounds:
            writer.Write(int32_t(count));
            for (size_t i = 0; i < count; ++i) {
                int32_t body = writer.BeginLengthTracker();
                WriteRecordValue(field, element, at(i));
                writer.EndLengthTracker(body);
            }
            break;
        default:
            // Copied in one piece, so the elements must lie side by side. No count is written:
            // three floats just give a length of 12. An empty list has no first element to point
            // to.
            if (count) writer.WriteBytes(at(0), count * element.size);
    }
    writer.EndObject(start);
}

void SerializationTree::WriteRecordValue(const SavedField& field, const ValueType& type, const void* value) {
    if (type.kind == Kind::LayerMask) {
        WriteField(LayerMaskKey::Value, static_cast<const LayerMask*>(value)->value);
        return;
    }
    if (type.kind == Kind::Bounds) {
        auto& bounds = *static_cast<const Bounds*>(value);
        WriteField(BoundsKey::Center, bounds.center);
        WriteField(BoundsKey::Size, bounds.Size());
        return;
    }
    // For a list, type is that of the element but field is still the list's own, and its record
    // describes the element's class.
    if (field.record->codec)
        field.record->codec->write(const_cast<void*>(value), *this);
    else
        WriteFields(value, *field.record);
}
