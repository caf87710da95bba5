/*
 * Tells which settings of a material are saved for a shader. The first GetData fills the table
 * from the content file, and later calls are answered from memory until the reset.
 */
#include "serialization/assets/runtime_shader_utilities.h"

#include <map>
#include <optional>

#include "engine/scene/content.h"
#include "engine/scene/frame.h"

DESCRIBE(RuntimeShaderUtilities::ShaderData, ShaderName, Propertys).Ignores({"PropertysTypes"});  // the shader knows
DESCRIBE(RuntimeShaderUtilities, ShaderDatas).NotInContent("the defaults do, until somebody wants others");

namespace {

using Table = std::map<std::string, List<Shader::Property>>;
std::optional<Table> table;
const AtReset forgetTable([] { table.reset(); });

Table Setup() {
    Table table;
    constexpr auto kName = "RuntimeShaderUtilities";
    if (Content::Find(std::string("data/") + kName + ".json").empty()) return table;
    auto listed = Assets::Load<RuntimeShaderUtilities>(kName);
    if (!listed) return table;
    for (auto& [name, properties] : listed->ShaderDatas) {
        auto shader = Shader::Find(name);
        auto report = [&](const std::string& what) { LogError(std::string(kName) + ": " + what); };
        if (!shader) {
            report("there is no shader " + name);
            continue;
        }
        // The entry exists from here on, even if no valid setting follows. Its list then stays
        // empty, and GetData doesn't fall back to all settings.
        auto [entry, isNew] = table.try_emplace(name);
        if (!isNew) {
            report("the shader " + name + " is listed twice; the first entry counts");
            continue;
        }
        for (auto& property : properties) {
            if (auto* found = shader->FindProperty(property))
                entry->second.push_back(*found);
            else
                report("the shader " + name + " has no setting " + property);
        }
    }
    return table;
}

}  // namespace

const List<Shader::Property>& RuntimeShaderUtilities::GetData(const Shader& shader) {
    if (!table) table = Setup();
    // A shader that isn't listed gets a copy of all its settings under its name. A std::map
    // doesn't move its elements, so the reference holds until the table is reset.
    return table->try_emplace(shader.name, shader.properties).first->second;
}
