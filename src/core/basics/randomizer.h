#pragma once
#include <optional>

#include "engine/object/list.h"

// For scripts of partners. Draws whole numbers of a range, both ends included, each only once.
class Randomizer {
  public:
    Randomizer(int min, int max);
    int getRandom();  // throws std::out_of_range when all of them are drawn
    int getSemi();    // any number except the last one; numbers can come again
    void reset();     // all of them can be drawn again

  private:
    int min, max;
    List<int> left;
    std::optional<int> last;
};
