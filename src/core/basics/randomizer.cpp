#include "core/basics/randomizer.h"

#include <algorithm>
#include <numeric>
#include <stdexcept>

#include "engine/math/random.h"

Randomizer::Randomizer(int a, int b) : min(std::min(a, b)), max(std::max(a, b)) { reset(); }

void Randomizer::reset() {
    left.resize(max - min + 1);
    std::iota(left.begin(), left.end(), min);
}

int Randomizer::getRandom() {
    if (left.empty())
        throw std::out_of_range(
            "You have generated all numbers between min and max, call reset if you want to begin again.(" +
            std::to_string(min) + "," + std::to_string(max) + ")");
    std::swap(left[Random::Index(int(left.size()))], left.back());
    last = left.back();
    left.pop_back();
    return *last;
}

int Randomizer::getSemi() {
    bool again = last && max > min;  // a range of one number has no other
    int number = min + Random::Index(max - min + (again ? 0 : 1));
    if (again && number >= *last) ++number;
    return *(last = number);
}
