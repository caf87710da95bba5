/*
 * Converts between the system clock, date numbers and local ticks.
 */
#include "core/basics/binary_date.h"

#include <chrono>
#include <ctime>

namespace {
constexpr int64_t kLocal = INT64_MIN, kTicks = (int64_t(1) << 62) - 1;
constexpr int64_t kEpoch = 719'162 * BinaryDate::kDay;  // 1970
}  // namespace

int64_t BinaryDate::Now() {
    auto sinceEpoch = std::chrono::system_clock::now().time_since_epoch();
    return kLocal | (kEpoch + std::chrono::duration_cast<std::chrono::nanoseconds>(sinceEpoch).count() / 100);
}

int64_t BinaryDate::LocalTicks(int64_t date) {
    int64_t ticks = date & kTicks;
    if (!(date & kLocal)) return ticks;
    std::time_t moment = (ticks - kEpoch) / kSecond;
    std::tm local = {};
    localtime_r(&moment, &local);
    // The offset is the one valid at that moment, so summer time counts: two hours east adds
    // 72'000'000'000 ticks.
    return ticks + local.tm_gmtoff * kSecond;
}
