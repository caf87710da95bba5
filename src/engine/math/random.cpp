/*
 * Creates the one shared generator at the first call, whichever caller comes first.
 */
#include "engine/math/random.h"

std::mt19937& Random::Dice() {
    static std::mt19937 dice;
    return dice;
}
