#pragma once
#include <optional>

#include "engine/object/type.h"

// For scripts of partners. A range of whole numbers that content can set.
struct NumberRange {
    RECORD(NumberRange)
    enum class ComparisonMethod { EQ_MIN_ONLY, EQ_MAX_ONLY, EQ_NONE, EQ };  // which of its ends belong to it

    NumberRange() = default;
    NumberRange(int min, int max, std::string name = "unnamed");  // throws std::invalid_argument when they are equal

    bool verify(int nr, ComparisonMethod m = ComparisonMethod::EQ) const;  // whether the number belongs to it
    List<int> getArray() const;                                            // all its numbers, both ends included
    std::string ToString() const;                                          // "[2-5]"

    int nrMin = 0, nrMax = 1;
    std::string _name = "unnamed";
};

// For scripts of partners. Draws whole numbers of a range, both ends included, each only once.
class Randomizer {
  public:
    Randomizer(int min, int max);
    explicit Randomizer(const NumberRange& range) : Randomizer(range.nrMin, range.nrMax) {}
    // Throws std::out_of_range when all of them are drawn. dontCheck: any number, also a drawn one.
    int getRandom(bool dontCheck = false);
    int getSemi();  // any number except the last one; numbers can come again
    void reset();   // all of them can be drawn again

    int minimum() const { return min; }
    int maximum() const { return max; }
    int nrLeft() const { return int(undrawnNumbers.size()); }
    int lastNumber() const { return lastDrawn.value_or(-999999); }

    // The number's digits with so many decimals, without the point: 1.5 with 2 decimals is 150.
    static int normalizeFloat(float initialValue, int decimals);

  private:
    int min, max;
    List<int> undrawnNumbers;
    std::optional<int> lastDrawn;
};
