#pragma once
#include <map>
#include <optional>
#include <span>

#include "engine/scene/game_object.h"

// Checksums of each thing of a town as content had it when the town was saved. They are saved with the town: a later
// version of the app sees by them what content has changed since, and what the player has changed. A checksum has only
// 16 bits, because a town has some 300,000 of them. So one change in 65,000 isn't noticed.
class ContentRecord {
  public:
    explicit ContentRecord(const List<GameObject*>& parts);  // parts of the scene, with all objects below them
    explicit ContentRecord(std::string_view saved);          // throws when the bytes are damaged
    ContentRecord(const ContentRecord&) = delete;            // its members point to each other
    void Add(const GameObject& object);                      // without the objects below it
    std::string Bytes() const;
    // version: the Content::Version() of now. Finding it out takes a while, so the caller asks for it only once.
    static bool IsCurrent(std::string_view saved, std::string_view version) { return saved.starts_with(version); }
    static bool IsValid(std::string_view saved, std::string_view version);

    struct Snapshot {  // the values of a component
        int32_t classHash = 0;
        List<uint16_t> fieldChecksums;  // only of the saved fields
        auto operator<=>(const Snapshot&) const = default;
    };
    struct ObjectRecord {  // an object
        uint16_t placeChecksum = 0, stateChecksum = 0;
        List<uint32_t> snapshots;
        bool operator==(const ObjectRecord&) const = default;
    };

    bool HasClass(const Type& type) const;
    bool HasFile(int32_t file) const;  // whether anything was there: see Origin::file
    const ObjectRecord* Find(const GameObject& object) const { return Find(object.sceneOrigin, object.templateOrigin); }
    const ObjectRecord* Find(Origin origin, Origin templateOrigin) const;
    // Null when there was no such component, or when it wasn't saved.
    const Snapshot* Find(const ObjectRecord& object, const Type& type, int index) const;
    // Empty when the class had no such field.
    std::optional<uint16_t> FindChecksum(const Snapshot& snapshot, const Field& field) const;
    // Whether an object of this record and one of the other record had the same place, state and values.
    bool AreEqual(const ObjectRecord& object, const ContentRecord& other, const ObjectRecord& otherObject) const;

    static uint16_t ChecksumOf(const void* value, const ValueType& type);
    static uint16_t ChecksumOfPlace(const GameObject& object, float addedHeight = 0);
    static uint16_t ChecksumOfState(const GameObject& object);
    static const List<const Field*>& FieldsOf(const Type& type);  // only the saved ones
    // True for a reference to an unsaved class, for a list of them, and for a record of which only content sets the
    // fields.
    static bool HasNothingToSave(const Field& field);

  private:
    bool AreEqual(const Snapshot& snapshot, const ContentRecord& other, const Snapshot& otherSnapshot) const;

    std::map<int32_t, List<int32_t>> fieldKeysByClass;  // by the hash of the class's name
    std::map<Snapshot, uint32_t> snapshotIndexes;  // where each snapshot is in snapshots: many components share one
    List<const Snapshot*> snapshots;
    std::map<Origin, ObjectRecord> recordsByOrigin;  // copies of a template share its records, unless they differ
};
