#pragma once
#include <map>
#include <nlohmann/json.hpp>

#include "engine/scene/content.h"
#include "engine/scene/layers.h"

// What ContentReader keeps while it reads a file: sets described fields from JSON, reports what is wrong, and joins
// references once all objects are there.
struct ContentValues {
    using Json = nlohmann::ordered_json;

    std::string file;
    std::map<std::string, std::string, std::less<>> files;  // where objects at the top stand that other files hold
    std::vector<GameObject*> tops;
    std::vector<Object*> touched;                          // whose fields were set
    std::map<std::string, GameObject*, std::less<>> byId;  // "id": "lamp", referred to as "#lamp"
    // What leads from a template to something above it: it is read where the template is used.
    using Upward = std::map<std::pair<Component*, const Field*>, Json>;
    Upward upward;

    void Report(const std::string& place, const std::string& what) const;

    static bool Numbers(const Json& json, float* to, size_t least, size_t most);
    // place is for messages; references are looked for from an object, if there is one.
    bool Read(void* value, const ValueType& type, const Json& json, const std::string& place, GameObject* from);
    void ReadFields(void* owner, const Type& type, const Json& json, const std::string& place, GameObject* from);
    int ReadLayer(const Json& json, const std::string& place);
    void FinishFields();

    // Where a short form is being read.
    struct Reading {
        ContentValues* values;
        std::string place;
        GameObject* from;
    };
    static inline Reading reading;

  private:
    struct Link {
        void* ref;
        const ValueType* type;
        std::string target, place;
        GameObject* from;
    };
    std::vector<Link> links;
    std::vector<Ref<Object>> assets;  // that stand inside this file

    void ReadField(Component* component, const Field& field, const Json& json, const std::string& place);
    void ReadElements(void* list, size_t first, const ValueType& type, const Json& json, const std::string& place,
                      GameObject* from);
    void Extend(Component* component, const std::string& list, const Json& json, const std::string& place);
    bool LeadsOut(const Link& link) const;
    void Wrong(const std::string& place, const ValueType& type, const Json& json) const;
    bool ReadOwnAsset(void* value, const ValueType& type, const Json& json, const std::string& place, GameObject* from);
    bool ReadEnum(void* value, const ValueType& type, const Json& json, const std::string& place, GameObject* from);
    bool ReadMask(LayerMask& mask, const Json& json, const std::string& place);
    void Join(const Link& link);
    GameObject* FindObject(const Link& link) const;
};
