// How rooms save those values of the engine that aren't saved as their described fields.
#include "engine/animate/animator.h"
#include "engine/draw/mesh.h"
#include "engine/scene/curve.h"
#include "serialization/assets/runtime_shader_utilities.h"
#include "serialization/deserialization_tree.h"
#include "serialization/saved_keys.h"
#include "serialization/serialization_tree.h"

namespace {

// ---- keys of curves

void WriteKey(Keyframe& key, SerializationTree& tree) {
    // The six floats go out without keys, and the mode follows them. ReadKey knows them by this
    // order alone, so a change here needs the same change there.
    tree.writer.Write(std::array{key.time, key.value, key.inTangent, key.outTangent, key.inWeight, key.outWeight});
    tree.writer.Write(key.weightedMode);
}

void ReadKey(Keyframe& key, SerializationReader& body, DeserializationTree&) {
    // The floats must be taken in a statement of their own, before the mode that follows them in
    // the data.
    auto [time, value, inTangent, outTangent, inWeight, outWeight] = body.Read<std::array<float, 6>>();
    key = {time, value, inTangent, outTangent, inWeight, outWeight, body.Read<WeightedMode>()};
}

const CodecFor<Keyframe> keyframeCodec(WriteKey, ReadKey);

// ---- arguments of methods

// Content's arguments are nothing, a bool, a number or a text. The first byte tells which: its place in Argument.
void WriteArgument(const Argument& argument, SerializationWriter& writer) {
    // An int 7 gives the byte 2 and then the int, while an empty argument gives the byte alone.
    // These numbers are in saved data, so the order of types in Argument must keep matching the
    // cases of ReadArgument.
    writer.Write(uint8_t(argument.index()));
    // At most one of these four lines writes, since get_if gives null for a type that the variant
    // doesn't hold at the moment.
    if (auto* yes = std::get_if<bool>(&argument)) writer.Write(*yes);
    if (auto* number = std::get_if<int>(&argument)) writer.Write(*number);
    if (auto* number = std::get_if<float>(&argument)) writer.Write(*number);
    if (auto* text = std::get_if<std::string>(&argument)) writer.WriteString(*text);
}
Argument ReadArgument(SerializationReader& body) {
    // The type that is read also picks the alternative of the result, so a number saved as an int
    // comes back as an int and not as a float.
    switch (body.Read<uint8_t>()) {
        case 1: return body.ReadBool();
        case 2: return body.Read<int>();
        case 3: return body.Read<float>();
        case 4: return body.ReadString();
        // Takes the empty argument, which has no bytes after its number. An unknown number ends
        // here as well, and nothing more is read for it.
        default: return {};
    }
}

// ---- animations

void WriteAnimationKey(AnimationKey& key, SerializationTree& tree) {
    // Numbers and text are both written, whichever of them the key uses, so the reader needs no
    // mark to tell which follows.
    tree.writer.Write(key.time);
    tree.writer.Write(key.numbers);
    tree.writer.WriteString(key.text);
}
void ReadAnimationKey(AnimationKey& key, SerializationReader& body, DeserializationTree&) {
    key.time = body.Read<float>();
    key.numbers = body.Read<Property::Numbers>();
    key.text = body.ReadString();
}

void WriteAnimationEvent(AnimationEvent& event, SerializationTree& tree) {
    tree.writer.Write(event.time);
    tree.writer.WriteString(event.method);
    // The argument brings its own type byte, so its length may differ from event to event.
    WriteArgument(event.argument, tree.writer);
}
void ReadAnimationEvent(AnimationEvent& event, SerializationReader& body, DeserializationTree&) {
    event.time = body.Read<float>();
    event.method = body.ReadString();
    event.argument = ReadArgument(body);
}

const CodecFor<AnimationKey> animationKeyCodec(WriteAnimationKey, ReadAnimationKey);
const CodecFor<AnimationEvent> animationEventCodec(WriteAnimationEvent, ReadAnimationEvent);

// ---- materials

// Writes three lists: the ids of the shader's settings, their kinds, and their values.
void WriteValues(Material& material, SerializationTree& tree) {
    // The shader's list decides what is saved, and its order is the order of ids, kinds and values
    // alike.
    auto& properties = RuntimeShaderUtilities::GetData(*material.GetShader());
    auto& writer = tree.writer;
    // Without settings the key is left out altogether, and ReadMaterial then leaves the material's
    // values alone.
    if (properties.empty()) return;
    int32_t start = writer.BeginObject(MaterialKey::Values);
    // A length in bytes, by which ReadBlock cuts off the ids: three settings of 4 bytes each give
    // 12.
    writer.Write(int32_t(properties.size() * 4));
    for (auto& property : properties) writer.Write(property.id);
    // Here the count is the length in bytes too, which holds as long as a kind takes one byte:
    // three settings give 3.
    writer.Write(int32_t(properties.size()));
    for (auto& property : properties) writer.Write(property.kind);
    // The values have no length in front. The reader works out from the kind how much to take, so
    // each case must write just what its counterpart in ReadValues reads.
    for (auto& property : properties) {
        ShaderId id(property.id);
        switch (property.kind) {
            case ShaderPropertyKind::Color:
            case ShaderPropertyKind::Vector: writer.Write(material.GetVector(id)); break;
            case ShaderPropertyKind::Float:
            case ShaderPropertyKind::Range: writer.Write(material.GetFloat(id)); break;
            case ShaderPropertyKind::Texture: {
                auto texture = material.GetTexture(id);
                // 0 stands for no texture. Offset and scale follow even then, because the reader
                // expects them after the id.
                writer.Write(texture ? tree.assets.GetUniqueIdForAsset(texture) : 0);
                writer.Write(material.TextureOffset(id));
                writer.Write(material.TextureScale(id));
            }
        }
    }
    writer.EndObject(start);
}

void ReadValues(Material& material, SerializationReader block, DeserializationTree& tree) {
    // After these two calls, block itself stands at the first value. The three readers then move
    // on together, one setting at a time, until the ids run out.
    auto ids = block.ReadBlock();
    auto kinds = block.ReadBlock();
    while (ids.InObject()) {
        ShaderId id(ids.Read<int32_t>());
        // The material may not have this setting now. Its value is read all the same and then
        // dropped, or the next setting would start at the wrong byte.
        bool has = material.Has(id);
        switch (auto kind = kinds.Read<ShaderPropertyKind>()) {
            case ShaderPropertyKind::Color:
            case ShaderPropertyKind::Vector: {
                auto vector = block.Read<Vector4>();
                if (has) material.Set(id, vector);
                break;
            }
            case ShaderPropertyKind::Float:
            case ShaderPropertyKind::Range: {
                auto number = block.Read<float>();
                if (has) material.Set(id, number);
                break;
            }
            case ShaderPropertyKind::Texture: {
                auto asset = block.Read<int32_t>();
                auto offset = block.Read<Vector2>();
                auto scale = block.Read<Vector2>();
                if (!has) break;
                // With 0 the material keeps the texture that it has, but offset and scale are set
                // nevertheless.
                if (asset) material.Set(id, Ref<Texture2D>(As<Texture2D>(tree.assets.Find(asset))));
                material.SetTexturePlace(offset, scale, id);
                break;
            }
            default: LogErrorOnce("Unsupported type: " + std::to_string(int(kind)));
        }
    }
}

void WriteMaterial(Material& material, SerializationTree& tree) {
    WriteValues(material, tree);
    tree.WriteField(MaterialKey::Keywords, material.keywords);
    tree.WriteField(MaterialKey::KeywordStates, material.keywordStates);
    tree.WriteField(MaterialKey::RenderQueue, material.renderQueue);
    tree.WriteField(MaterialKey::Instancing, material.enableInstancing);
}

void ReadMaterial(Material& material, SerializationReader& body, DeserializationTree& tree) {
    // Fields are found by key, so their order doesn't matter, and a key that wasn't saved leaves
    // the material's own value.
    tree.EachField(body, [&](int32_t key, SerializationReader& value) {
        if (key == MaterialKey::Values) ReadValues(material, value.ReadBlock(), tree);
        if (key == MaterialKey::Keywords) tree.ReadField(value, material.keywords);
        if (key == MaterialKey::KeywordStates) tree.ReadField(value, material.keywordStates);
        if (key == MaterialKey::RenderQueue) tree.ReadField(value, material.renderQueue);
        if (key == MaterialKey::Instancing) tree.ReadField(value, material.enableInstancing);
    });
}

const CodecFor<Material> materialCodec(WriteMaterial, ReadMaterial);

// ---- lines and meshes

// The fields that the tables in engine_components.cpp leave out: all materials in one list, a layer by its name, and
// only the first of a line's colours, in bytes.

void WriteLine(LineRenderer& line, SerializationTree& tree) {
    tree.WriteFields(&line, line.GetType());
    // A list with one entry, since ReadLine reads a list and takes its first material.
    tree.WriteField(LineKey::Materials, List{line.SharedMaterial()});
    tree.WriteField(LineKey::Color, Color32(line.StartColor()));
    tree.WriteField(LineKey::SortingLayer, SortingLayers::Name(line.SortingLayer()));
}

void ReadLine(LineRenderer& line, SerializationReader& body, DeserializationTree& tree) {
    // Has to be copied before ReadFields moves body on. The same bytes are then read twice: first
    // for the described fields, then for the three special keys.
    auto rest = body;
    tree.ReadFields(body, &line, line.GetType());
    tree.EachField(rest, [&](int32_t key, SerializationReader& value) {
        if (key == LineKey::Materials) {
            List<Ref<Material>> materials;
            tree.ReadField(value, materials);
            // An empty list leaves the line the material that it has.
            if (!materials.empty()) line.SetSharedMaterial(materials[0]);
        }
        if (key == LineKey::Color) {
            Color32 color;
            tree.ReadField(value, color);
            // One colour was saved, so both ends get it: a line from red to blue comes back red.
            line.SetColors(color, color);
        }
        if (key == LineKey::SortingLayer) {
            std::string layer;
            tree.ReadField(value, layer);
            line.SetSortingLayer(layer);
        }
    });
}

const CodecFor<LineRenderer> lineCodec(WriteLine, ReadLine);

void WriteMesh(MeshRenderer& mesh, SerializationTree& tree) {
    tree.WriteFields(&mesh, mesh.GetType());
    // The shared material must stand first, because ReadMesh takes the first entry out again as
    // the shared one.
    List materials{mesh.SharedMaterial()};
    materials.insert(materials.end(), mesh.moreMaterials.begin(), mesh.moreMaterials.end());
    tree.WriteField(MeshKey::Materials, materials);
}

void ReadMesh(MeshRenderer& mesh, SerializationReader& body, DeserializationTree& tree) {
    // A second reader for the materials, copied while body is still at the start.
    auto rest = body;
    tree.ReadFields(body, &mesh, mesh.GetType());
    tree.EachField(rest, [&](int32_t key, SerializationReader& value) {
        if (key != MeshKey::Materials) return;
        // Holds the whole list for a moment. From A, B, C, the first becomes the shared material
        // and is erased, and B and C remain.
        tree.ReadField(value, mesh.moreMaterials);
        // The steps below need a first entry. Without one the shared material stays as it is.
        if (mesh.moreMaterials.empty()) return;
        mesh.SetSharedMaterial(mesh.moreMaterials[0]);
        mesh.moreMaterials.erase(mesh.moreMaterials.begin());
    });
}

const CodecFor<MeshRenderer> meshCodec(WriteMesh, ReadMesh);

}  // namespace
