#pragma once
#include <filesystem>

#include "core/persistence/carried.h"

// What is read of a town at its start, one file after the other. Where a file was damaged and an older copy has to do,
// or one comes back that couldn't be read last time, a thing may stand in two of them, or in none.
class RestoredThings {
  public:
    explicit RestoredThings(Restoration& restoration) : all(restoration.asleep) {}

    void CameFrom(const std::filesystem::path& file, size_t first);  // all from that one on
    // Of two that are the same the one in the older file goes. What only that one held falls where it stood.
    void DropTwins(CarriedThings& loose);
    // What was restored elsewhere is still where it was shipped, too, unless that place was replaced. In a town that
    // was played before, the shared lists know who is the right one.
    void DropShipped(const std::vector<Ref<KTDraggableObject>>& present, bool isFirstLoad) const;

    // Things that were in the town at the last good start, and are nowhere now that all of it is there: they had been
    // carried into what is damaged, and go back to where they belong.
    static void BringMissing(Restoration& restoration);

  private:
    struct Source {
        size_t first;  // of all
        std::filesystem::file_time_type time;
    };
    std::vector<GameObject*>& all;  // until all of them are there, for they may refer to each other
    std::vector<Source> sources;
};
