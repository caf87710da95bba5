#include "engine/scene/layers.h"

#include <nlohmann/json.hpp>

#include "engine/device/device.h"
#include "engine/scene/content.h"

namespace {
std::vector<std::string>& LayerNames() {
    static std::vector<std::string> names = [] {
        std::vector<std::string> read(32);
        auto path = Content::Find("layers.json");
        auto json = nlohmann::json::parse(path.empty() ? "" : ReadFile(path), nullptr, false, true);
        if (json.is_array())
            for (size_t i = 0; i < json.size() && i < 32; ++i)
                read[i] = json[i].is_string() ? json[i].get<std::string>() : "";
        return read;
    }();
    return names;
}
}  // namespace

int Layers::Number(std::string_view name) {
    auto& names = LayerNames();
    auto found = std::find(names.begin(), names.end(), name);
    return found == names.end() || name.empty() ? -1 : int(found - names.begin());
}
std::string Layers::Name(int layer) { return layer >= 0 && layer < 32 ? LayerNames()[layer] : ""; }
