#pragma once
#include <cstdint>

// A moment as one number, as the progress files and the build's date hold it: 100-nanosecond ticks since the year 1, in
// universal time when the highest bit says "local". 0 is never.
struct BinaryDate {
    static constexpr int64_t kSecond = 10'000'000, kDay = 86'400 * kSecond;

    static int64_t Now();
    // What a clock on the wall showed, for comparing dates.
    static int64_t LocalTicks(int64_t date);
};
