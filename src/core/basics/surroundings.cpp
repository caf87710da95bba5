#include "core/basics/surroundings.h"

std::vector<const ISurroundings*>& ISurroundings::All() {
    static std::vector<const ISurroundings*> all;
    return all;
}
