/*
 * Describes ranges of whole numbers and draws from them at random. A Randomizer holds the numbers
 * not drawn yet, and the last one drawn by either method. getRandom uses up the first until reset
 * fills it again, while getSemi only avoids the last.
 */
#include "core/basics/randomizer.h"

#include <algorithm>
#include <charconv>
#include <numeric>
#include <stdexcept>

#include "engine/math/random.h"

DESCRIBE(NumberRange, nrMin, nrMax, _name);

static List<int> NumbersBetween(int min, int max) {
    List<int> numbers(max - min + 1);
    std::iota(numbers.begin(), numbers.end(), min);
    return numbers;
}

NumberRange::NumberRange(int min, int max, std::string name) : nrMin(min), nrMax(max), _name(std::move(name)) {
    if (min == max) throw std::invalid_argument("Minimum and maximum cannot be equal!");
}

bool NumberRange::verify(int nr, ComparisonMethod m) const {
    using enum ComparisonMethod;
    // The method decides about the two borders alone: in 1 to 10, EQ_MAX_ONLY refuses 1 but
    // accepts 10.
    if (nr == nrMin && (m == EQ_MAX_ONLY || m == EQ_NONE)) return false;
    if (nr == nrMax && (m == EQ_MIN_ONLY || m == EQ_NONE)) return false;
    return nr >= nrMin && nr <= nrMax;
}

List<int> NumberRange::getArray() const { return NumbersBetween(std::min(nrMin, nrMax), std::max(nrMin, nrMax)); }

std::string NumberRange::ToString() const { return "[" + std::to_string(nrMin) + "-" + std::to_string(nrMax) + "]"; }

Randomizer::Randomizer(int a, int b) : min(std::min(a, b)), max(std::max(a, b)) { reset(); }

void Randomizer::reset() { undrawnNumbers = NumbersBetween(min, max); }

int Randomizer::getRandom(bool dontCheck) {
    // This draw leaves undrawnNumbers as it is, so the same number can still come in a checked
    // draw.
    if (dontCheck) return *(lastDrawn = min + Random::Index(max - min + 1));
    if (undrawnNumbers.empty())
        throw std::out_of_range(
            "You have generated all numbers between min and max, call reset if you want to begin again.(" +
            std::to_string(min) + "," + std::to_string(max) + ")");
    // Swapped to the end, the number can be removed without moving the others.
    std::swap(undrawnNumbers[Random::Index(int(undrawnNumbers.size()))], undrawnNumbers.back());
    lastDrawn = undrawnNumbers.back();
    undrawnNumbers.pop_back();
    return *lastDrawn;
}

int Randomizer::getSemi() {
    bool excludesLast = lastDrawn && max > min;  // a range of one number has no other
    int number = min + Random::Index(max - min + (excludesLast ? 0 : 1));
    // Skips over the last number: in 1 to 5 after a 3, the draw gives 1 to 4, and 3 and 4 become 4
    // and 5.
    if (excludesLast && number >= *lastDrawn) ++number;
    return *(lastDrawn = number);
}

int Randomizer::normalizeFloat(float initialValue, int decimals) {
    char text[64];
    std::string digits(text, std::to_chars(text, std::end(text), initialValue, std::chars_format::fixed).ptr);
    size_t point = std::min(digits.find('.'), digits.size());
    digits.erase(point, 1);
    // Cuts or fills the decimals without rounding: with two decimals, 1.259 gives 125 and 1.5
    // gives 150.
    digits.resize(point + decimals, '0');
    return std::stoi(digits);
}
