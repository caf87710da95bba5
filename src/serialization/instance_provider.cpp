/*
 * Pairs, for each class of asset, a function that writes the beginning of its record with one that
 * leads from it back to an asset. Both must handle the same values in the same order. The writer's
 * result tells whether the fields are saved after the header, and the finder's fieldsFollow tells
 * whether they must be read, which is so only for an asset that was just made. Finders that make a
 * numbered asset also enter it in the database's cache. For chooses the pair by climbing from a
 * class to its bases.
 */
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

using Found = InstanceProvider::Found;

// Zero stands for an asset without a number. It is written too, because the finders read a number
// in any case, and callers test the result to decide what comes next.
int32_t WriteId(Object& asset, SerializationTree& tree) {
    int32_t id = tree.assets.GetUniqueIdForAsset(&asset);
    tree.writer.Write(id);
    return id;
}

void LogGenerated(Object& asset) {
    LogInfo(asset.Describe() + " was not in the asset database and was generated, skipping serialization!");
}

// ---- pictures, sounds and fonts: only those that the database knows come back

bool WriteIdAlone(Object& asset, SerializationTree& tree) {
    if (!WriteId(asset, tree)) LogGenerated(asset);
    return false;
}

Found FindById(const Type&, SerializationReader& header, DeserializationTree& tree) {
    return {tree.assets.Find(header.Read<int32_t>())};
}

// ---- animator controllers: one that content made for a single object isn't in the database, so its fields are saved

bool WriteIdOrFields(Object& asset, SerializationTree& tree) { return !WriteId(asset, tree); }

Found FindByIdOrMake(const Type& type, SerializationReader& header, DeserializationTree& tree) {
    if (auto id = header.Read<int32_t>()) return {tree.assets.Find(id)};
    // Without a number, a controller is made only while the reader is in an object, whose fields
    // then fill it. Otherwise the result is null.
    if (!header.InObject()) return {};
    return {detail::OwnedByRefs(type.make()), true};
}

// ---- templates and their components: a component is saved as its template's number, and found there by its class

Found FindInTemplate(const Type& type, SerializationReader& header, DeserializationTree& tree) {
    auto asset = tree.assets.Find(header.Read<int32_t>());
    auto* object = As<GameObject>(asset);
    if (!object || &type == &TypeOf<GameObject>()) return {asset};
    // The class must be exactly the same: a component of a derived class doesn't count, and the
    // first of several wins.
    for (auto* component : object->Components())
        if (&component->GetType() == &type) return {component};
    return {};
}

// ---- tables of settings: this app's own table comes back, or else a new one with the saved fields

Ref<Object> FindOwn(int32_t id, DeserializationTree& tree) {
    return id ? tree.assets.GetCachedLocalAsset(id) : nullptr;
}

Found MadeNew(const Ref<Object>& asset, int32_t id, DeserializationTree& tree) {
    // Assets without a number stay out of the cache, where they would all share the entry for
    // zero.
    if (id) tree.assets.CacheObject(asset, id);
    return {asset, true};
}

// The fields are saved even when the table has a number, because an app that lacks the table must
// build it from them.
bool WriteTable(Object& asset, SerializationTree& tree) {
    WriteId(asset, tree);
    return true;
}

Found FindOrMakeTable(const Type& type, SerializationReader& header, DeserializationTree& tree) {
    auto id = header.Read<int32_t>();
    // The app's own table wins as it is: fieldsFollow stays false, so the saved values don't
    // overwrite it.
    if (auto ownAsset = FindOwn(id, tree)) return {ownAsset};
    if (!type.make) return {};
    return MadeNew(detail::OwnedByRefs(type.make()), id, tree);
}

bool WriteNamedTable(Object& asset, SerializationTree& tree) {
    WriteId(asset, tree);
    tree.writer.WriteString(asset.GetName());
    return true;
}

Found FindOrMakeNamedTable(const Type& type, SerializationReader& header, DeserializationTree& tree) {
    auto table = FindOrMakeTable(type, header, tree);
    // A table that was found keeps its own name, and the saved one stays unread. The cast holds
    // because this pair is chosen only for classes based on Asset.
    if (table.fieldsFollow) As<Asset>(table.asset)->name = header.ReadString();
    return table;
}

// ---- materials and shaders

bool WriteMaterialHeader(Object& asset, SerializationTree& tree) {
    WriteId(asset, tree);
    tree.writer.WriteString(static_cast<Material&>(asset).ShaderName());
    tree.writer.WriteString(asset.GetName());
    return true;
}

Found FindOrMakeMaterial(const Type&, SerializationReader& header, DeserializationTree& tree) {
    auto id = header.Read<int32_t>();
    if (auto ownAsset = FindOwn(id, tree)) return {ownAsset};
    auto shader = header.ReadString();
    // Checked before anything is made, so a material with an unknown shader comes back as null and
    // never enters the cache.
    if (!Shader::Find(shader)) {
        LogError("Could not find shader " + shader);
        return {};
    }
    auto material = Material::Create(shader);
    material->name = header.ReadString();
    return MadeNew(material, id, tree);
}

// A shader's record has no number at all: its name alone identifies it.
bool WriteShaderHeader(Object& asset, SerializationTree& tree) {
    tree.writer.WriteString(asset.GetName());
    return false;
}

Found FindShader(const Type&, SerializationReader& header, DeserializationTree&) {
    return {Shader::Find(header.ReadString())};
}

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
    // If the builder holds an original for the sprite, the record takes picture, size and
    // rectangle from there. Otherwise the sprite's own rectangle stays, and number and size come
    // from its texture.
    AtlassBuilder::OriginalData source{0, {1, 1}, sprite.rect};
    if (auto* original = AtlassBuilder::OriginalOf(sprite)) {
        source = *original;
    } else if (auto texture = sprite.texture) {
        source.textureUniqueId = tree.assets.GetUniqueIdForAsset(texture);
        source.size = {texture->width, texture->height};
    }
    writer.Write(source.textureUniqueId);
    // Without a picture there is nothing to cut from, so the record ends after the two numbers.
    if (!source.textureUniqueId) return false;
    // From a fraction of the sprite to pixels, and below to a fraction of the picture. A pivot of
    // 0.5 in a sprite 64 wide gives 32, and in a picture 256 wide 0.125 is saved.
    Vector2 pivot = sprite.pivot * source.rect.Size();
    writer.WriteString(sprite.name);
    writer.Write(std::max(source.size.x, source.size.y) > kBig);
    writer.Write(sprite.pixelsPerUnit);
    writer.Write(sprite.border);
    writer.Write(source.rect);
    writer.Write(Vector2(pivot.x / source.size.x, pivot.y / source.size.y));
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

// The sprite must have a texture. The far edges may exceed it by 0.01 for rounding: in a picture
// 100 wide, 100.005 passes and 100.02 doesn't.
bool IsWithinPicture(const Sprite& sprite) {
    auto& rect = sprite.rect;
    constexpr float kRounded = 0.01f;
    return rect.x >= 0 && rect.y >= 0 && rect.width > 0 && rect.height > 0 &&
           rect.XMax() <= sprite.texture->width + kRounded && rect.YMax() <= sprite.texture->height + kRounded;
}

Found FindOrCutSprite(const Type&, SerializationReader& header, DeserializationTree& tree) {
    auto id = header.Read<int32_t>();
    if (!id) return {};
    if (auto ownAsset = FindOwn(id, tree)) return {ownAsset};
    auto textureId = header.Read<int32_t>();
    Ref<Texture2D> texture = As<Texture2D>(tree.assets.Find(textureId));
    if (!texture) return {};
    auto sprite = Make<Sprite>();
    sprite->texture = texture;
    sprite->name = header.ReadString();
    bool isBig = header.ReadBool();
    sprite->pixelsPerUnit = header.Read<float>();
    sprite->border = header.Read<Vector4>();
    sprite->rect = header.Read<Rect>();
    // Written as a negated comparison so that NaN is refused along with zero and negative values.
    // The check also guarantees that the divisions by width and height below are not by zero.
    if (!IsWithinPicture(*sprite) || !(sprite->pixelsPerUnit > 0)) {
        LogError(header.Describe("a sprite that reaches beyond its picture"));
        return {};
    }
    auto pivot = header.Read<Vector2>();
    // The reverse of what WriteSprite does: 0.125 * 256 / 64 is 0.5 again.
    sprite->pivot = {pivot.x * texture->width / sprite->rect.width, pivot.y * texture->height / sprite->rect.height};
    bool hasOutline = header.Read<int32_t>() > 0;
    if (hasOutline) {
        auto outline = header.ReadBlock();
        // The block's length is in bytes, so it is divided to get the number of points.
        List<Vector2> points(outline.BytesLeft() / sizeof(Vector2));
        outline.Read(points.data(), points.size() * sizeof(Vector2));
        sprite->SetOutline(std::move(points));
    }
    if (auto* atlas = AtlassBuilder::Current(); atlas && !isBig) atlas->Add(*sprite, textureId);
    // Cached only now, so that a sprite refused above is never found under this number.
    tree.assets.CacheObject(sprite, id);
    return {sprite};
}

}  // namespace

const InstanceProvider& InstanceProvider::For(const Type& type) {
    static const InstanceProvider byId{WriteIdAlone, FindById}, inTemplate{WriteIdAlone, FindInTemplate},
        table{WriteTable, FindOrMakeTable};
    static const std::map<const Type*, InstanceProvider> providers = {
        {&TypeOf<Component>(), inTemplate},
        {&TypeOf<GameObject>(), inTemplate},
        {&TypeOf<Texture2D>(), byId},
        {&TypeOf<AudioClip>(), byId},
        {&TypeOf<Font>(), byId},
        {&TypeOf<AudioMixerGroup>(), byId},
        {&TypeOf<Sprite>(), {WriteSprite, FindOrCutSprite}},
        {&TypeOf<AnimatorController>(), {WriteIdOrFields, FindByIdOrMake}},
        {&TypeOf<Material>(), {WriteMaterialHeader, FindOrMakeMaterial}},
        {&TypeOf<Shader>(), {WriteShaderHeader, FindShader}},
        {&TypeOf<PhysicsMaterial2D>(), table},
        {&TypeOf<Asset>(), {WriteNamedTable, FindOrMakeNamedTable}},
    };
    // The nearest listed class wins, so an entry for a class itself goes before one for its base.
    // Components of every class reach the entry for Component in this way, and a class with no
    // listed base gets the plain table.
    for (auto* base = &type; base; base = base->base)
        if (auto provider = providers.find(base); provider != providers.end()) return provider->second;
    return table;
}
