/*
 * Keeps a material's settings in a ShaderValues list, found by the hash of their names. A getter
 * looks there first; when nothing is set, numbers fall back to the shader's default and textures
 * to null. ReadValues fills such a list from content through the same Set methods as code does,
 * and Set compares with the old value before it tells DrawList of a change.
 */
#include "engine/draw/material.h"

#include <nlohmann/json.hpp>

#include "engine/draw/draw_list.h"
#include "engine/scene/content.h"

DESCRIBE(ShaderValues);
DESCRIBE(Material, shader, values, keywords, keywordStates, renderQueue, enableInstancing);

namespace {

// {"_Color": "#ff8000", "_Cutoff": 0.5, "_MainTex": "road", "_Offset": [1, 2]}
bool ReadValues(ShaderValues& values, const nlohmann::ordered_json& json) {
    if (!json.is_object()) return false;
    for (auto& [name, value] : json.items()) {
        if (value.is_number()) {
            values.Set(name, value.get<float>());
        } else if (value.is_array() && value.size() <= 4) {
            // Missing entries, and those that aren't numbers, stay 0: [1, 2] becomes (1, 2, 0, 0).
            // An array of more than four ends in the branch that returns false.
            float numbers[4] = {};
            for (size_t i = 0; i < value.size(); ++i)
                if (value[i].is_number()) numbers[i] = value[i].get<float>();
            values.Set(name, Vector4{numbers[0], numbers[1], numbers[2], numbers[3]});
        } else if (!value.is_string()) {
            return false;
        } else if (auto text = value.get<std::string>(); !text.starts_with('#')) {
            values.Set(name, Assets::Load<Texture2D>(text));
        } else if (auto color = Color::FromHex(text)) {
            values.Set(name, *color);
        } else {
            return false;
        }
    }
    return true;
}
const Content::ShortForm valuesForm(ReadValues);

}  // namespace

const ShaderValues::Value* ShaderValues::Find(ShaderId id) const {
    for (auto& value : list)
        if (value.id == id.id) return &value;
    return nullptr;
}

// The reference points into list, so a later At that adds a value can make it invalid. Use it at
// once.
ShaderValues::Value& ShaderValues::At(ShaderId id) {
    for (auto& value : list)
        if (value.id == id.id) return value;
    return list.emplace_back(Value{id.id, {}});
}

void ShaderValues::Set(ShaderId id, Vector4 vector) {
    auto& number = At(id).number;
    if (number == vector) return;
    number = vector;
    DrawList::NoteChange(*this);
}

void ShaderValues::Set(ShaderId id, Ref<Texture2D> texture) {
    auto& present = At(id).texture;
    if (present == texture) return;
    present = texture;
    DrawList::NoteChange(*this);
}

Ref<Material> Material::Create(const std::string& shader) {
    auto material = Make<Material>();
    material->shader = shader;
    return material;
}

Ref<Material> Material::Copy() const {
    // foundShader isn't copied: the copy finds it by name on first use. A new field must be added
    // here by hand.
    auto copy = Create(shader);
    copy->name = name;
    copy->values = values;
    copy->keywords = keywords;
    copy->keywordStates = keywordStates;
    copy->renderQueue = renderQueue;
    copy->enableInstancing = enableInstancing;
    return copy;
}

Ref<Shader> Material::GetShader() const {
    // Only a shader that was found is kept, so a missing one is looked up again on each call.
    // Nothing resets foundShader, so the name must be set before the first call, as Create does.
    if (!foundShader) foundShader = Shader::Find(shader);
    if (foundShader) return foundShader;
    LogErrorOnce("there is no shader " + shader + " for the material " + name);
    return Shader::Find("Sprites/Default");
}

Vector4 Material::GetVector(ShaderId id) const {
    if (auto* value = values.Find(id)) return value->number;
    auto* property = GetShader()->FindProperty(id);
    return property ? property->defaultValue : Vector4();
}

Color Material::GetColor(ShaderId id) const {
    auto [r, g, b, a] = GetVector(id);
    return {r, g, b, a};
}

Ref<Texture2D> Material::GetTexture(ShaderId id) const {
    auto* value = values.Find(id);
    return value ? value->texture : nullptr;
}

Vector2 Material::TextureOffset(ShaderId id) const {
    auto* value = values.Find(id);
    return value ? value->offset : Vector2();
}

Vector2 Material::TextureScale(ShaderId id) const {
    auto* value = values.Find(id);
    return value ? value->scale : Vector2(1, 1);
}

void Material::SetTexturePlace(Vector2 offset, Vector2 scale, ShaderId id) {
    auto& value = values.At(id);
    value.offset = offset;
    value.scale = scale;
    // Nothing is compared here: the same place again also redraws everything.
    DrawList::RedrawAll();
}
