#include "serialization/instance_provider.h"

#include <map>

#include "engine/animate/animator.h"
#include "engine/audio/audio.h"
#include "engine/draw/font.h"
#include "engine/draw/material.h"
#include "engine/physics/colliders.h"
#include "engine/scene/game_object.h"
#include "serialization/assets/runtime_atlas.h"

namespace {

using Provider = InstanceProvider;

int32_t WriteId(Object& asset, SerializationTree& tree) {
    int32_t id = tree.assets.GetUniqueIdForAsset(&asset);
    tree.writer.Write(id);
    return id;
}

void LogGenerated(Object& asset) {
    LogInfo(asset.Describe() + " was not in the asset database and was generated, skipping serialization!");
}

// For pictures, sounds and fonts: only those that the database knows come back.
const Provider kById = {[](Object& asset, SerializationTree& tree) {
                            if (!WriteId(asset, tree)) LogGenerated(asset);
                            return false;
                        },
                        [](const Type&, SerializationReader& header, DeserializationTree& tree, bool&) {
                            return tree.assets.Find(header.Read<int32_t>());
                        }};

// The same, but an asset that content made for one object alone isn't in the database: its fields are saved.
const Provider kByIdOrFields = {
    [](Object& asset, SerializationTree& tree) { return !WriteId(asset, tree); },
    [](const Type& type, SerializationReader& header, DeserializationTree& tree, bool& fieldsFollow) -> Ref<Object> {
        if (auto id = header.Read<int32_t>()) return tree.assets.Find(id);
        fieldsFollow = header.InObject();
        return fieldsFollow ? detail::OwnedByRefs(type.make()) : nullptr;
    }};

// For templates and their components. A component is saved as its template's number, and found there by its class.
const Provider kTemplate = {kById.writeHeader,
                            [](const Type& type, SerializationReader& header, DeserializationTree& tree, bool&) {
                                auto asset = tree.assets.Find(header.Read<int32_t>());
                                auto* object = As<GameObject>(asset);
                                if (!object || &type == &TypeOf<GameObject>()) return asset;
                                for (auto* component : object->Components())
                                    if (&component->GetType() == &type) return Ref<Object>(component);
                                return Ref<Object>();
                            }};

// For tables of settings: this app's own table comes back, or else a new one with the saved fields.
template <bool isNamed>
const Provider kData = {
    [](Object& asset, SerializationTree& tree) {
        WriteId(asset, tree);
        if (isNamed) tree.writer.WriteString(asset.GetName());
        return true;
    },
    [](const Type& type, SerializationReader& header, DeserializationTree& tree, bool& fieldsFollow) -> Ref<Object> {
        auto id = header.Read<int32_t>();
        if (auto ownAsset = id ? tree.assets.GetCachedLocalAsset(id) : nullptr) return ownAsset;
        if (!type.make) return nullptr;
        auto asset = detail::OwnedByRefs(type.make());
        if (isNamed) As<Asset>(asset)->name = header.ReadString();
        if (id) tree.assets.CacheObject(asset, id);
        fieldsFollow = true;
        return asset;
    }};
constexpr auto& kNamed = kData<true>;
constexpr auto& kNameless = kData<false>;

const Provider kMaterial = {
    [](Object& asset, SerializationTree& tree) {
        WriteId(asset, tree);
        tree.writer.WriteString(static_cast<Material&>(asset).ShaderName());
        tree.writer.WriteString(asset.GetName());
        return true;
    },
    [](const Type&, SerializationReader& header, DeserializationTree& tree, bool& fieldsFollow) -> Ref<Object> {
        auto id = header.Read<int32_t>();
        if (auto ownAsset = id ? tree.assets.GetCachedLocalAsset(id) : nullptr) return ownAsset;
        auto shader = header.ReadString();
        if (!Shader::Find(shader)) {
            LogError("Could not find shader " + shader);
            return nullptr;
        }
        auto material = Material::Create(shader);
        material->name = header.ReadString();
        if (id) tree.assets.CacheObject(material, id);
        fieldsFollow = true;
        return material;
    }};

const Provider kShader = {[](Object& asset, SerializationTree& tree) {
                              tree.writer.WriteString(asset.GetName());
                              return false;
                          },
                          [](const Type&, SerializationReader& header, DeserializationTree&, bool&) -> Ref<Object> {
                              return Shader::Find(header.ReadString());
                          }};

// ---- sprites

constexpr int kBig = 512;  // pixels a side; a larger picture goes into no atlas

// The record says how the sprite is cut out of its picture, so that an app without this sprite can do it again. The
// pivot is measured from the sprite's corner, as a fraction of the whole picture.
bool WriteSprite(Object& asset, SerializationTree& tree) {
    auto& sprite = static_cast<Sprite&>(asset);
    auto& writer = tree.writer;
    if (!WriteId(sprite, tree)) {
        LogGenerated(sprite);
        return false;
    }
    AtlassBuilder::OriginalData from{0, {1, 1}, sprite.rect};
    if (auto* original = AtlassBuilder::OriginalOf(sprite)) {
        from = *original;
    } else if (auto texture = sprite.texture) {
        from.textureUniqueId = tree.assets.GetUniqueIdForAsset(texture);
        from.size = {texture->width, texture->height};
    }
    writer.Write(from.textureUniqueId);
    if (!from.textureUniqueId) return false;
    Vector2 pivot = sprite.pivot * from.rect.Size();
    writer.WriteString(sprite.name);
    writer.Write(std::max(from.size.x, from.size.y) > kBig);
    writer.Write(sprite.pixelsPerUnit);
    writer.Write(sprite.border);
    writer.Write(from.rect);
    writer.Write(Vector2(pivot.x / from.size.x, pivot.y / from.size.y));
    // The outline is saved only if it exists already, because making it from the pixels would take too long now.
    bool hasOutline = sprite.HasOutline();
    writer.Write(int32_t(hasOutline));
    if (hasOutline) {
        auto& points = sprite.Outline();
        writer.Write(int32_t(points.size() * sizeof(Vector2)));
        writer.WriteBytes(points.data(), points.size() * sizeof(Vector2));
    }
    return false;
}

Ref<Object> ReadSprite(const Type&, SerializationReader& header, DeserializationTree& tree, bool&) {
    auto id = header.Read<int32_t>();
    if (!id) return nullptr;
    if (auto ownSprite = tree.assets.GetCachedLocalAsset(id)) return ownSprite;
    auto textureId = header.Read<int32_t>();
    Ref<Texture2D> texture = As<Texture2D>(tree.assets.Find(textureId));
    if (!texture) return nullptr;
    auto sprite = Make<Sprite>();
    sprite->texture = texture;
    sprite->name = header.ReadString();
    bool isBig = header.ReadBool();
    sprite->pixelsPerUnit = header.Read<float>();
    sprite->border = header.Read<Vector4>();
    sprite->rect = header.Read<Rect>();
    auto& rect = sprite->rect;
    constexpr float kRounded = 0.01f;
    bool isValid = rect.x >= 0 && rect.y >= 0 && rect.width > 0 && rect.height > 0 && sprite->pixelsPerUnit > 0 &&
                   rect.XMax() <= texture->width + kRounded && rect.YMax() <= texture->height + kRounded;
    if (!isValid) {
        LogError(header.Describe("a sprite that reaches beyond its picture"));
        return nullptr;
    }
    auto pivot = header.Read<Vector2>();
    sprite->pivot = {pivot.x * texture->width / rect.width, pivot.y * texture->height / rect.height};
    if (header.Read<int32_t>() > 0) {
        auto shape = header.ReadBlock();
        std::vector<Vector2> points(shape.BytesLeft() / sizeof(Vector2));
        shape.Read(points.data(), points.size() * sizeof(Vector2));
        sprite->SetOutline(std::move(points));
    }
    if (auto* atlas = AtlassBuilder::Current(); atlas && !isBig) atlas->Add(*sprite, textureId);
    tree.assets.CacheObject(sprite, id);
    return sprite;
}

const Provider kSprite = {WriteSprite, ReadSprite};

}  // namespace

const Provider& InstanceProvider::For(const Type& type) {
    static const std::map<const Type*, const Provider*> providers = {{&TypeOf<Component>(), &kTemplate},
                                                                     {&TypeOf<GameObject>(), &kTemplate},
                                                                     {&TypeOf<Texture2D>(), &kById},
                                                                     {&TypeOf<AudioClip>(), &kById},
                                                                     {&TypeOf<Font>(), &kById},
                                                                     {&TypeOf<AudioMixerGroup>(), &kById},
                                                                     {&TypeOf<Sprite>(), &kSprite},
                                                                     {&TypeOf<AnimatorController>(), &kByIdOrFields},
                                                                     {&TypeOf<Material>(), &kMaterial},
                                                                     {&TypeOf<Shader>(), &kShader},
                                                                     {&TypeOf<PhysicsMaterial2D>(), &kNameless},
                                                                     {&TypeOf<Asset>(), &kNamed}};
    for (auto* base = &type; base; base = base->base)
        if (auto provider = providers.find(base); provider != providers.end()) return *provider->second;
    return kNameless;
}
