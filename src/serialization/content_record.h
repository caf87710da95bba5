#pragma once
#include <map>
#include <optional>
#include <span>

#include "engine/scene/game_object.h"

// What content said of the saved parts of a town, in short numbers. They are saved with the town: a later build sees by
// them what was edited since, and what a child did.
class ContentRecord {
  public:
    explicit ContentRecord(const std::vector<GameObject*>& parts);  // of the scene, with all below them
    explicit ContentRecord(std::string_view saved);                 // throws when the bytes aren't sound
    ContentRecord(const ContentRecord&) = delete;                   // its parts refer to each other
    std::string Bytes() const;
    static bool IsOfToday(std::string_view saved);  // content says what it said then
    static bool IsSound(std::string_view saved);

    struct Look {  // of a component
        int32_t type = 0;
        std::vector<uint16_t> values;  // of the fields that are saved
        auto operator<=>(const Look&) const = default;
    };
    struct Entry {  // of an object
        uint16_t place = 0, state = 0;
        std::vector<uint32_t> looks;
        bool operator==(const Entry&) const = default;
    };

    bool HasClass(const Type& type) const;
    const Entry* Find(const GameObject& object) const;
    // Null when there was no such component, or when it wasn't saved.
    const Look* Find(const Entry& object, const Type& type, int index) const;
    // Nothing when the class had no such field.
    std::optional<uint16_t> Value(const Look& look, const Field& field) const;

    static uint16_t NumberOf(const void* value, const ValueType& type);
    static uint16_t PlaceOf(const GameObject& object);
    static uint16_t StateOf(const GameObject& object);
    static const std::vector<const Field*>& FieldsOf(const Type& type);  // that are saved
    static bool RefersToUnsaved(const Field& field);                     // or lists such references

  private:
    void Add(const GameObject& object);

    std::map<int32_t, std::vector<int32_t>> classes;  // the keys of their fields
    std::map<Look, uint32_t> numbers;                 // of the looks, many of which are alike
    std::vector<const Look*> looks;
    std::map<Origin, Entry> entries;  // parts of templates only once, unless they differ
};
