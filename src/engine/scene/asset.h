#pragma once
#include "engine/object/type.h"

// A piece of content that many objects share: a picture, a sound, a table of settings. It lives as long as a Ref points
// at it. Data assets are described classes. Their values stand in content/data/NAME.json.
class Asset : public Object {
    ASSET(Asset, Object)
    const std::string& GetName() const override;
    std::string name;
};

struct Assets {
    // The asset of that class and name, read on first use. Null, and one line in the log, when there is none.
    static Ref<Object> Load(const Type& type, const std::string& name);
    template <class T>
    static Ref<T> Load(const std::string& name) {
        return As<T>(Load(TypeOf<T>(), name));
    }

    // Load finds this asset again by its name and this class. That is Asset for all data assets. Null for copies, and
    // for assets that were made in code.
    static const Type* LoadedAs(const Object& asset);

    // Makes assets of a class and its subclasses from their names. Assets without a Loader come from content/data.
    using Loader = Ref<Object> (*)(const Type& type, const std::string& name);
    static void SetLoader(const Type& type, Loader loader);
};
struct AssetLoader {
    AssetLoader(const Type& type, Assets::Loader loader) { Assets::SetLoader(type, loader); }
};
