#pragma once
#include <unordered_map>

#include "serialization/asset_database.h"
#include "serialization/restoration.h"
#include "serialization/serialization_mappings.h"

class Component;
class GameObject;
class Transform;

// Makes objects again from the records of a SerializationTree. All of them are there before the first field is read,
// and all fields are read before anything wakes up. One tree reads one stream. A damaged value is left out, with a line
// in the log; only when the records can't be told apart does nothing come back.
class DeserializationTree {
  public:
    // mustBeWhole: nothing comes back either when an object or its place is lost, for there is a better copy.
    DeserializationTree(SerializationReader stream, Restoration& restoration, bool mustBeWhole = false)
        : assets(restoration.assets), restoration(restoration), stream(stream), mustBeWhole(mustBeWhole) {}
    // Below parent, or in the active scene. Null when there is no such object. After a StreamError nothing of it stays.
    // It sleeps, with all below it, until the restoration wakes them up.
    GameObject* LoadObject(int32_t id, Transform* parent) { return LoadObjects({&id, 1}, parent)[0]; }
    std::vector<GameObject*> LoadObjects(std::span<const int32_t> ids, Transform* parent);  // one for each

    AssetDatabase& assets;

    // For classes with a form of their own: a field whose key was just read, and all described fields.
    template <class T>
    void ReadField(SerializationReader& body, T& value) {
        ReadField(body, SerializationMappings::FieldOf(0, ValueTypeOf<T>()), &value);
    }
    void ReadFields(SerializationReader& body, void* object, const Type& type) {
        ReadFields(body, object, *SerializationMappings::Find(type));
    }
    // Calls read for every field, with its key and the reader for ReadField. What it leaves is skipped.
    template <class F>
    void EachField(SerializationReader& body, F&& read) {
        while (body.InObject()) {
            auto key = body.Read<int32_t>();
            const auto field = body;
            const int before = depth;
            try {
                read(key, body);
            } catch (const StreamError& error) {
                Report(error);
                body = field;
                depth = before;
            }
            if (body.Left() == field.Left()) body.ReadObject();
        }
    }

  private:
    using Data = SerializationMappings::SerializationData;
    using SavedField = SerializationMappings::SavedField;
    struct Record {
        const Data* data;
        SerializationReader body;
        Object* object = nullptr;
        bool tried = false;  // to make or find the object
    };

    void ReadHeaders();
    Record* Find(int32_t id);
    void BuildHierarchy(Record& root, Transform* parent);
    std::vector<Record*> BuildObject(Record& record, Transform* parent, bool isTop);
    Record* ReadGameObject(SerializationReader& body, GameObject* object);
    void ReadOrigin(SerializationReader& body, Origin& origin);
    std::vector<int32_t> ReadTransform(Record& record, GameObject* object);
    void AddComponents();
    Component* AddComponent(GameObject* owner, const Type& type);
    Object* GetObjectDependency(int32_t id);
    void ReadBody(Record& record);
    void Report(const StreamError& error) const;

    // Whether the engine can reckon with these floats: real numbers, and no giants.
    static bool IsSound(const void* floats, size_t size);
    void ReadFields(SerializationReader& body, void* object, const Data& data);
    void ReadField(SerializationReader& body, const SavedField& field, void* value);
    void ReadList(SerializationReader& body, const SavedField& field, void* list);
    void Resize(SerializationReader& body, const ValueType& type, void* list, size_t count);
    void ReadRecordValue(SerializationReader& body, const SavedField& field, const ValueType& type, void* value);

    Restoration& restoration;
    SerializationReader stream;
    const bool mustBeWhole;
    std::vector<Record> records;  // as in the stream
    std::unordered_map<int32_t, size_t> byId;
    std::vector<GameObject*> objects;    // parents first
    std::vector<Record*> withFields;     // components, then what they refer to
    std::vector<Ref<Object>> held;       // assets, until a field holds them
    std::vector<Component*> companions;  // that came along with the last component
    const Type* reading = nullptr;       // the class of the record that is being read
    Component* component = nullptr;      // that it is, if it is one
    std::vector<bool> found;             // of the fields of all records that are being read
    bool isComplete = true;              // the value that was read last
    bool isWhole = true;                 // every object is there, in its place
    int depth = 0;                       // of records within records
    size_t memory = 256 << 20;           // what lists may still take, for a few bytes may stand for a large record
};
