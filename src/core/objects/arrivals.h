#pragma once
#include "core/game/saved_references.h"

// Exists while a thing glides to its place. Before a save, FinishAll puts all such things there. After a restart, they
// would stay where they were, and scripts wouldn't hear that a thing has come.
struct Arrival : InstanceList<Arrival> {
    std::function<void()> finish;

    explicit Arrival(std::function<void()> finish) : finish(std::move(finish)) {}
    static bool FinishAll();  // false: there were none
};
