#pragma once
#include "engine/object/type.h"

// A piece of content that many objects share: a picture, a sound, a table of settings. It lives as long as a Ref
// holds it. Data assets are described classes whose values stand in content/data/NAME.json.
class Asset : public Object {
    ASSET(Asset, Object)
    const std::string& GetName() const override;
    std::string name;
};

struct Assets {
    // The asset of that class and name, read on first use. Null, and one line in the log, when there is none.
    static Ref<Object> Load(const Type& type, const std::string& name);
    template <class T>
    static Ref<T> Load(const std::string& name) { return As<T>(Load(TypeOf<T>(), name)); }

    // The class under which Load answers that very object for its name: all data assets share Asset. Null for copies
    // and for what code made.
    static const Type* LoadedAs(const Object& asset);

    // Who makes assets of a class (and its subclasses) from their names. Without one they come from content/data.
    using Loader = Ref<Object> (*)(const Type& type, const std::string& name);
    static void SetLoader(const Type& type, Loader loader);
};
struct AssetLoader {
    AssetLoader(const Type& type, Assets::Loader loader) { Assets::SetLoader(type, loader); }
};
