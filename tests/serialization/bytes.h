#pragma once
#include <span>

#include "serialization/asset_database.h"

// "0A FF"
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
