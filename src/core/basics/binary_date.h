#pragma once
#include <cstdint>

// A date and time as one number, as in the progress files and the build's date: 100-nanosecond ticks since the year 1.
// If the highest bit ("local") is set, the ticks are in universal time, otherwise in local time. 0 means never.
struct BinaryDate {
    static constexpr int64_t kSecond = 10'000'000, kDay = 86'400 * kSecond;

    static int64_t Now();
    // The date in local time, as ticks, to compare dates.
    static int64_t LocalTicks(int64_t date);
};
