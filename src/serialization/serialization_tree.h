#pragma once
#include <unordered_map>

#include "engine/scene/origin.h"
#include "serialization/asset_database.h"
#include "serialization/serialization_mappings.h"

class GameObject;
class Transform;

// Writes a scene object with all below it, and whatever their fields refer to, as one record each. Objects are numbered
// anew in each stream, from 1 on, so what hasn't changed gives the same bytes every time.
class SerializationTree {
  public:
    SerializationTree(SerializationWriter& writer, AssetDatabase& assets) : writer(writer), assets(assets) {}
    SerializationTree(const SerializationTree&) = delete;
    void WriteObject(GameObject* root);
    static constexpr int32_t kRoot = 1;  // the root's number

    SerializationWriter& writer;
    AssetDatabase& assets;

    // For classes with a codec of their own: WriteField writes one field with its key, WriteFields all described ones.
    template <class T>
    void WriteField(int32_t key, const T& value) {
        WriteField(SerializationMappings::FieldOf(key, ValueTypeOf<T>()), &value);
    }

    void WriteFields(const void* object, const Type& type) { WriteFields(object, *SerializationMappings::Find(type)); }

  private:
    using Data = SerializationMappings::SerializationData;
    using SavedField = SerializationMappings::SavedField;
    enum class Role { Root, Referenced };  // a root stands in the saved hierarchy
    struct Record {
        int32_t number;
        Object* object;
        const Data* data;
        Role role;
    };

    // The object's number in this stream. It gets one when it is asked for the first time. Instance ids would be no
    // use: most objects have none, and each copy of the town that saves would make them anew.
    int32_t NumberOf(const Object* object) {
        return numbers.try_emplace(object, int32_t(numbers.size() + 1)).first->second;
    }
    void AddRoots(GameObject* object);
    int32_t Add(Object* object, Role role);
    int32_t ReferTo(Object* object);
    void WriteRecord(Record record);
    bool WriteHeader(Object* object, Role role);
    void WriteBody(Object* object, const Data& data);
    void WriteGameObject(GameObject* object);
    void WriteOrigin(int32_t key, GameObject* object, OriginMember originMember);
    void WriteTransform(Transform* transform);
    void WriteFields(const void* object, const Data& data);
    void WriteField(const SavedField& field, const void* value);
    void WriteList(const SavedField& field, const void* list);
    void WriteRecordValue(const SavedField& field, const ValueType& type, const void* value);

    List<Record> queue;
    std::unordered_map<const Object*, int32_t> numbers;
    List<bool> isQueued;  // by number: the object is in the queue already, or gets no record
    int32_t objectCount = 0;
    const GameObject* top = nullptr;
};
