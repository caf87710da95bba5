#pragma once
#include <unordered_map>

#include "serialization/asset_database.h"
#include "serialization/restoration.h"
#include "serialization/serialization_mappings.h"

class Component;
class GameObject;
class Transform;

// Makes scene objects from the records that a SerializationTree wrote. All objects exist before the first field is
// read, and all fields are read before any object wakes up. One tree reads one stream. A damaged value is left out,
// with a line in the log. Nothing comes back only when the records can't be told apart.
class DeserializationTree {
  public:
    // mustBeWhole: nothing comes back when any object or its place is lost, because the caller has a better copy.
    DeserializationTree(SerializationReader stream, Restoration& restoration, bool mustBeWhole = false)
        : assets(restoration.assets), restoration(restoration), stream(stream), mustBeWhole(mustBeWhole) {}
    // Loads the object with this number below parent, or into the active scene. Null when there is none. A StreamError
    // leaves nothing behind. The object and all below it sleep until the restoration wakes them up.
    GameObject* LoadObject(int32_t id, Transform* parent) { return LoadObjects({&id, 1}, parent)[0]; }
    List<GameObject*> LoadObjects(std::span<const int32_t> ids, Transform* parent);  // one for each id

    AssetDatabase& assets;

    // For classes with a codec of their own: ReadField reads the field whose key was just read, ReadFields all others.
    template <class T>
    void ReadField(SerializationReader& body, T& value) {
        ReadField(body, SerializationMappings::FieldOf(0, ValueTypeOf<T>()), &value);
    }

    void ReadFields(SerializationReader& body, void* object, const Type& type) {
        ReadFields(body, object, *SerializationMappings::Find(type));
    }

    // Calls read for every field, with its key and the reader for ReadField. A field that read doesn't use is skipped.
    template <class F>
    void EachField(SerializationReader& body, F&& read) {
        while (body.InObject()) {
            auto key = body.Read<int32_t>();
            auto field = body;
            try {
                read(key, body);
            } catch (const StreamError& error) {
                Report(error);
                body = field;
            }
            if (body.BytesLeft() == field.BytesLeft()) body.ReadBlock();
        }
    }

  private:
    using Data = SerializationMappings::SerializationData;
    using SavedField = SerializationMappings::SavedField;
    struct Record {
        const Data* data;
        SerializationReader body;
        Object* object = nullptr;
        bool isTried = false;  // making or finding the object was tried, perhaps without success
        bool isLost = false;   // it is an asset that the app no longer has
    };

    void ReadHeaders();
    Record* Find(int32_t id);
    void BuildHierarchy(Record& root, Transform* parent);
    List<Record*> BuildObject(Record& record, Transform* parent, bool isTop);
    Record* ReadGameObject(SerializationReader& body, GameObject* object);
    void ReadOrigin(SerializationReader& body, Origin& origin);
    int ReadLayer(SerializationReader& body);
    List<int32_t> ReadTransform(Record& record, GameObject* object);
    void AddComponents();
    Component* AddComponent(GameObject* owner, const Type& type);
    Object* GetObjectDependency(int32_t id);
    void FindAsset(Record& record);
    void ReadBody(Record& record);
    void Report(const StreamError& error) const;
    void ReportUnknownNumber(const SerializationReader& body) const;

    // Whether the engine can calculate with these floats: they are finite and not huge.
    static bool AreUsable(const void* floats, size_t size);
    void ReadFields(SerializationReader& body, void* object, const Data& data);
    void ReadField(SerializationReader& body, const SavedField& field, void* value);
    void ReadList(SerializationReader& body, const SavedField& field, void* list);
    void ReadNumbers(SerializationReader& body, const SavedField& field, void* list);
    void Resize(SerializationReader& body, const ValueType& type, void* list, size_t count);
    void ReadRecordValue(SerializationReader& body, const SavedField& field, const ValueType& type, void* value);

    Restoration& restoration;
    SerializationReader stream;
    const bool mustBeWhole;
    List<Record> records;  // in the order of the stream
    std::unordered_map<int32_t, size_t> recordIndexesById;
    List<GameObject*> objects;  // parents first
    List<Record*> componentsToRead;
    List<Record*> assetsToRead;         // each after the first that refers to it
    List<Ref<Object>> heldAssets;       // keeps assets alive until a field refers to them
    List<Component*> companions;        // came automatically with another component; their records follow
    bool isWhole = true;                // every object is there, in its place
    size_t listMemoryLeft = 256 << 20;  // in bytes, because a small stream can ask for huge lists

    // The record that is being read. No parameter, because codecs of classes read values in between, and don't know it.
    struct ReadContext {
        const Type* type = nullptr;
        Component* component = nullptr;  // null for an asset
        int depth = 0;                   // how many records within this one are being read
        bool isValueComplete = true;     // false: the value that was read last lacked a field
        bool hasUnknownValue = false;    // the component's field has an asset or a number that the app doesn't know
    } current;
};
