/*
 * Helpers for the serialization tests: bytes as readable text, and two small asset databases that
 * stand in for the assets of an app. Both keep nothing of what is cached, so loading can't change
 * what they know.
 */
#pragma once
#include <algorithm>
#include <span>
#include <vector>

#include "serialization/asset_database.h"

// Bytes as text, like "0A FF".
inline std::string Hex(std::span<const uint8_t> bytes) {
    std::string text;
    for (uint8_t byte : bytes) {
        if (!text.empty()) text += ' ';
        text += "0123456789ABCDEF"[byte >> 4];
        text += "0123456789ABCDEF"[byte & 15];
    }
    return text;
}

struct NoAssets : AssetDatabase {
    int32_t GetUniqueIdForAsset(Object*) override { return 0; }
    Ref<Object> GetCachedLocalAsset(int32_t) override { return nullptr; }
    Ref<Object> GetCachedDiskAsset(int32_t) override { return nullptr; }
    void CacheObject(Object*, int32_t) override {}
};

// Knows the assets in its list by their index.
struct SomeAssets : NoAssets {
    std::vector<Ref<Object>> known;
    int32_t GetUniqueIdForAsset(Object* asset) override {
        auto found = std::find(known.begin(), known.end(), asset);
        // The number is the index plus one, because 0 means unknown: the first asset gets 1, and
        // GetCachedLocalAsset takes the one off again.
        return found == known.end() ? 0 : int32_t(found - known.begin()) + 1;
    }

    Ref<Object> GetCachedLocalAsset(int32_t id) override {
        return id > 0 && id <= int32_t(known.size()) ? known[id - 1] : nullptr;
    }
};
