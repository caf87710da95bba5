/*
 * Translates between layer numbers and names through a table of Layers::kCount strings, filled
 * from layers.json at the first look-up and kept from then on.
 */
#include "engine/scene/layers.h"

#include <nlohmann/json.hpp>

#include "engine/files/files.h"
#include "engine/scene/content.h"

namespace {
List<std::string>& LayerNames() {
    static List<std::string> names = [] {
        List<std::string> names(Layers::kCount);
        auto json = nlohmann::json::parse(ReadFile(Content::Find("layers.json")), nullptr, false, true);
        // A failed parse yields a discarded value instead of an exception, so it ends here too,
        // with all names empty.
        if (!json.is_array()) return names;
        for (size_t i = 0; i < json.size() && i < names.size(); ++i)
            if (json[i].is_string()) names[i] = json[i].get<std::string>();
        return names;
    }();
    return names;
}
}  // namespace

int Layers::Number(std::string_view name) {
    auto& names = LayerNames();
    auto layer = std::find(names.begin(), names.end(), name);
    // Layers without a name hold empty strings, so an empty name would match the first of them.
    return layer == names.end() || name.empty() ? -1 : int(layer - names.begin());
}
std::string Layers::Name(int layer) { return layer >= 0 && layer < kCount ? LayerNames()[layer] : ""; }
