#pragma once
#include <cstdint>
#include <random>

// The town's random numbers. All code uses the same generator, so that a seed replays a whole game. Without a call of
// Seed, every game is the same.
struct Random {
    static std::mt19937& Dice();
    static void Seed(uint32_t seed) { Dice().seed(seed); }
    static float Value() { return Range(0, 1); }
    // Both ends included.
    static float Range(float lo, float hi) { return lo + (hi - lo) * (float(Dice()()) / float(Dice().max())); }
    // 0 to bound - 1.
    static int Index(int bound) { return bound > 1 ? int(Dice()() % uint32_t(bound)) : 0; }
};
