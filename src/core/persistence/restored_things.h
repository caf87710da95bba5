#pragma once
#include <filesystem>

#include "core/persistence/carried.h"

// The things that are read from the town's files at the start. When an older copy replaces a damaged file, or when a
// file comes back that couldn't be read last time, a thing may be in two files or in none. This class repairs that.
class RestoredThings {
  public:
    explicit RestoredThings(Restoration& restoration);  // call it before the first file is read

    // Call it after a file was read; "" for none. Its objects are those from this index on.
    void AddSource(const std::filesystem::path& file, size_t firstObjectIndex);
    // Of two equal things, destroys the one from the older file. Things that only this one held fall from its place.
    void DestroyTwins(CarriedThings& looseThings);
    // Destroys the things that were there before the first file was read, if they were also restored at another place.
    void DestroyShippedTwins() const;
    // Call it before DestroyShippedTwins when the town was read before. Then the shared lists decide which one of two
    // equal things that travel between apps is right.
    void LeaveOutTravellers();

    // Brings back things that were in the town at the last good start, but are missing now that everything is loaded.
    // They had been carried into a damaged file, and go back to their homes.
    static void BringBackMissing(Restoration& restoration);
    // The same for things that had been carried into a room that content no longer has.
    static void BringBackFromRemovedRooms(Restoration& restoration);

  private:
    struct Source {
        size_t firstObjectIndex;
        std::filesystem::file_time_type time;
    };
    List<Ref<KTDraggableObject>> shippedThings;
    const List<Ref<GameObject>>& objects;  // they sleep until all are read, because they may refer to each other
    List<Source> sources;
};
