#pragma once
#include <map>
#include <nlohmann/json.hpp>
#include <optional>
#include <unordered_set>

#include "engine/scene/content.h"
#include "engine/scene/layers.h"

// The part of ContentReader that sets described fields from JSON and reports mistakes. It sets the references when all
// objects of the file exist.
struct ContentValues {
    using Json = nlohmann::ordered_json;

    std::string file;
    std::map<std::string, std::string, std::less<>> files;  // top object's name → its file, if it isn't this one
    List<GameObject*> topObjects;
    List<Object*> changedObjects;                          // objects whose fields were set; they get OnFieldsRead
    std::map<std::string, GameObject*, std::less<>> byId;  // "id": "lamp", referred to as "#lamp"
    // Fields of a template that refer to objects outside of the template. They are read again for each copy, at its
    // place.
    using OuterReferences = std::map<std::pair<Component*, const Field*>, Json>;
    OuterReferences outerReferences;

    void Report(const std::string& place, const std::string& what) const;
    std::string FileAndPlace(const std::string& place) const;

    // Reads a list of minCount to maxCount numbers. False when json is anything else.
    static bool ReadNumbers(const Json& json, float* numbers, size_t minCount, size_t maxCount);
    // place is for messages. Paths to other objects begin at from, which is null inside of assets.
    bool Read(void* value, const ValueType& type, const Json& json, const std::string& place, GameObject* from);
    void ReadFields(void* owner, const Type& type, const Json& json, const std::string& place, GameObject* from);
    int ReadLayer(const Json& json, const std::string& place);
    void FinishFields();

    // The field that a short form is reading now. It is static so that short forms needn't pass it on to Content::Read.
    struct Reading {
        ContentValues* values;
        std::string place;
        GameObject* from;
    };
    static inline Reading reading;

  private:
    // A reference that is set at the end, when all objects exist.
    struct Link {
        void* ref;
        const ValueType* type;
        std::string target;               // a path or a name
        std::optional<Vector3> position;  // or a place in the world
        std::string place;
        GameObject* from;
        void* field = nullptr;  // the component's field that holds ref
    };
    List<Link> links;
    std::unordered_set<void*> linkedFields;  // those that hold the refs of links
    List<Ref<Object>> assets;                // assets whose fields are written in this file

    void NoteLinks(void* field, size_t first);
    void ForgetLinks(void* field);
    void ReadField(Component* component, const Field& field, const Json& json, const std::string& place);
    bool ReadLink(void* value, const ValueType& type, const Json& json, const std::string& place, GameObject* from);
    bool ReadShortForm(void* value, const ValueType& type, const Json& json, const std::string& place,
                       GameObject* from);
    void ReadElements(void* list, size_t first, const ValueType& type, const Json& json, const std::string& place,
                      GameObject* from);
    void ExtendList(Component* component, const std::string& list, const Json& json, const std::string& place);
    bool LeadsOutOfTemplate(const Link& link) const;
    void ReportWrongType(const std::string& place, const ValueType& type, const Json& json) const;
    bool ReadOwnAsset(void* value, const ValueType& type, const Json& json, const std::string& place, GameObject* from);
    bool ReadEnum(void* value, const ValueType& type, const Json& json, const std::string& place, GameObject* from);
    bool ReadMask(LayerMask& mask, const Json& json, const std::string& place);
    void SetReference(const Link& link);
    Transform* FindTop(std::string_view name, const GameObject* from) const;
    GameObject* FindObject(std::string_view path, GameObject* from) const;
};
