#pragma once
#include "engine/object/object.h"

// The assets that saved rooms refer to. A room holds no picture and no sound, only the numbers that all sibling apps
// know them by.
class AssetDatabase {
  public:
    virtual ~AssetDatabase() = default;
    // Of an asset, or of a template or a component of one. 0 when the database doesn't know it.
    virtual int32_t GetUniqueIdForAsset(Object* asset) = 0;
    // What is loaded under that number already, or else this app's own. Null when there is neither.
    virtual Ref<Object> GetCachedLocalAsset(int32_t id) = 0;
    // The picture or sound that the file of all apps keeps under that number.
    virtual Ref<Object> GetCachedDiskAsset(int32_t id) = 0;
    // The one, or else the other; null for 0.
    Ref<Object> Find(int32_t id) {
        auto own = id ? GetCachedLocalAsset(id) : nullptr;
        return own || !id ? own : GetCachedDiskAsset(id);
    }
    // From now on this is what is loaded under that number.
    virtual void CacheObject(Object* asset, int32_t id) = 0;
};
