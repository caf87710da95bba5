#pragma once
#include "engine/object/object.h"

// The assets that saved rooms refer to. A room holds no pictures and no sounds, only their numbers, which are the same
// in all sibling apps.
class AssetDatabase {
  public:
    virtual ~AssetDatabase() = default;
    // The number of an asset, of a template, or of a template's component. 0 when the database doesn't know it.
    virtual int32_t GetUniqueIdForAsset(Object* asset) = 0;
    // The asset with that number, if it is in memory. If not, this app's own asset is loaded. Null when there is none.
    virtual Ref<Object> GetCachedLocalAsset(int32_t id) = 0;
    // The same, but the picture or sound is loaded from the file that all apps share.
    virtual Ref<Object> GetCachedDiskAsset(int32_t id) = 0;
    // The local asset, or else the one from the shared file. Null for the number 0.
    Ref<Object> Find(int32_t id) {
        auto own = id ? GetCachedLocalAsset(id) : nullptr;
        return own || !id ? own : GetCachedDiskAsset(id);
    }

    // From now on the look-ups for this number answer this asset.
    virtual void CacheObject(Object* asset, int32_t id) = 0;
};
