#include "engine/draw/painter.h"

#include "engine/draw/gl.h"

namespace {

int drawCalls = 0;

Texture2D* White() {
    static auto& white = *new Ref<Texture2D>(Texture2D::FromPixels(1, 1, {255, 255, 255, 255}));
    return white;
}

const Material* Plain() {
    static auto& plain = *new Ref<Material>(Material::Create());
    return plain;
}

// One buffer for all: it is filled anew for every camera.
void BindBuffers() {
    static const unsigned array = [] {
        unsigned array, buffers[2];
        glGenVertexArrays(1, &array);
        glBindVertexArray(array);
        glGenBuffers(2, buffers);
        glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
        auto at = [](size_t offset) { return reinterpret_cast<void*>(offset); };
        glVertexAttribPointer(0, 3, GL_FLOAT, false, sizeof(Vertex), at(offsetof(Vertex, position)));
        glVertexAttribPointer(1, 2, GL_FLOAT, false, sizeof(Vertex), at(offsetof(Vertex, uv)));
        glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, true, sizeof(Vertex), at(offsetof(Vertex, color)));
        glVertexAttribPointer(3, 1, GL_FLOAT, false, sizeof(Vertex), at(offsetof(Vertex, texture)));
        for (int i = 0; i < 4; ++i) glEnableVertexAttribArray(i);
        return array;
    }();
    glBindVertexArray(array);
}

}  // namespace

int Painter::DrawCalls() { return drawCalls; }

void Painter::NarrowClip(Rect to) {
    Vector2 lo(std::max(clip.x, to.x), std::max(clip.y, to.y));
    clip = Rect::MinMax(
        lo, {std::max(lo.x, std::min(clip.XMax(), to.XMax())), std::max(lo.y, std::min(clip.YMax(), to.YMax()))});
}

void Painter::Begin(const Renderer& renderer) {
    Begin(renderer.SharedMaterial());
    look.values = renderer.Values();
}

void Painter::Begin(const Material* material) {
    look = {nullptr, material ? material : Plain(), nullptr, Stencil::None};
    SetMasking(look.material->GetShader()->masking);
}

void Painter::SetMasking(SpriteMaskInteraction interaction) {
    if (interaction != SpriteMaskInteraction::None) look.stencil = Stencil(interaction);
}

void Painter::BeginMask(bool starts) {
    static auto& shape = *new Ref<Material>(Material::Create("Hidden/Mask"));
    Begin(shape.get());
    look.stencil = starts ? Stencil::Start : Stencil::End;
}

Painter::Room Painter::Add(Texture2D* texture, size_t vertexCount, size_t cornerCount, int halvings) {
    look.texture = texture;
    look.clip = clip;
    if (texture) gl::AllowHalvings(*texture, halvings);
    if (batches.empty() || batches.back().look != look) batches.push_back({look, corners.size(), 0, vertices.size()});
    batches.back().count += cornerCount;
    size_t first = vertices.size();
    size_t firstCorner = corners.size();
    vertices.resize(first + vertexCount);
    corners.resize(firstCorner + cornerCount);
    return {vertices.data() + first, corners.data() + firstCorner, uint32_t(first)};
}

// Whether this picture hides everything drawn before, because it is opaque and fills the view, as while the town loads.
bool Painter::Hides(Texture2D& texture, Rect area, const Matrix& toWorld, Color32 tint) const {
    if (tint.a < 255 || look.material != Plain() || look.values || clip != seen) return false;
    Vector2 a = toWorld.Point(area.Min());
    Vector2 b = toWorld.Point(area.Max());
    Vector2 corner = toWorld.Point(Vector2(area.x, area.YMax()));
    Rect part = Rect::MinMax({std::min(a.x, b.x), std::min(a.y, b.y)}, {std::max(a.x, b.x), std::max(a.y, b.y)});
    bool isUpright = corner.x == a.x && corner.y == b.y;
    bool fills = part.x <= seen.x && part.y <= seen.y && part.XMax() >= seen.XMax() && part.YMax() >= seen.YMax();
    return isUpright && fills && gl::IsOpaque(texture) &&
           std::all_of(batches.begin(), batches.end(), [](auto& b) { return b.look.stencil == Stencil::None; });
}

Vertex* Painter::Quads(Texture2D* texture, size_t count, int halvings) {
    auto [room, corner, first] = Add(texture, count * 4, count * 6, halvings);
    for (; count-- > 0; first += 4)
        for (uint32_t next : {0, 1, 2, 2, 1, 3}) *corner++ = first + next;
    return room;
}

Vertex* Painter::Triangles(Texture2D* texture, size_t vertexCount, std::span<const int32_t> triangles) {
    auto [room, corner, first] = Add(texture, vertexCount, triangles.size());
    for (auto next : triangles) *corner++ = first + uint32_t(next);
    return room;
}

// Whether the texture must hold only this picture, because the picture is shifted or scaled, or its shader needs all.
static bool NeedsAll(const Material* material, const ShaderValues::Value* own) {
    if (!own) own = material->Values().Find("_MainTex");
    bool isMoved = own && (own->offset != Vector2() || own->scale != Vector2(1, 1));
    return isMoved || material->GetShader()->FindProperty("_localRectangle");
}

// Turns all texture places into those of the shared textures, and joins the batches that one call can draw. For that a
// batch may be drawn earlier than its turn, unless it overlaps something that would have come before it.
void Painter::JoinBatches() {
    struct Joined {
        Look look;
        std::vector<Rect> areas;
        std::vector<uint32_t> corners;
        std::vector<unsigned> textures;
    };
    std::vector<Joined> joined;
    for (size_t i = 0; i < batches.size(); ++i) {
        auto& [look, first, count, vertex, isAlone, textures] = batches[i];
        if (!count) continue;
        Rect part = gl::PartOnCard(*look.texture);
        size_t end = i + 1 < batches.size() ? batches[i + 1].vertex : vertices.size();
        Vector2 lo = vertices[vertex].position, hi = lo;
        for (size_t v = vertex; v < end; ++v) {
            auto& [at, uv, color, number] = vertices[v];
            uv = part.Min() + uv * part.Size();
            lo = {std::min(lo.x, at.x), std::min(lo.y, at.y)};
            hi = {std::max(hi.x, at.x), std::max(hi.y, at.y)};
        }
        Rect area = Rect::MinMax(lo, hi);
        auto looksLike = [&look = look, isAlone = isAlone](const Joined& other) {
            auto same = other.look;
            same.texture = look.texture;
            if (same != look) return false;
            return std::ranges::count(other.textures, look.texture->gpu) ||
                   (other.textures.size() < gl::kTextures && !isAlone);
        };
        auto isBelow = [&](Rect other) { return other.Overlaps(area); };
        auto to = joined.rbegin();
        while (to != joined.rend() && !looksLike(*to))
            to = std::any_of(to->areas.begin(), to->areas.end(), isBelow) ? joined.rend() : to + 1;
        if (to == joined.rend()) {
            joined.push_back({look, {}, {}, {}});
            to = joined.rbegin();
        }
        to->areas.push_back(area);
        auto texture = std::find(to->textures.begin(), to->textures.end(), look.texture->gpu);
        float number = float(texture - to->textures.begin());
        if (texture == to->textures.end()) to->textures.push_back(look.texture->gpu);
        for (size_t v = vertex; v < end; ++v) vertices[v].texture = number;
        to->corners.insert(to->corners.end(), &corners[first], &corners[first] + count);
    }
    batches.clear();
    corners.clear();
    for (auto& each : joined) {
        batches.push_back({each.look, corners.size(), each.corners.size(), 0, false, std::move(each.textures)});
        corners.insert(corners.end(), each.corners.begin(), each.corners.end());
    }
}

std::vector<Texture2D*> Painter::MissingTextures() {
    std::vector<Texture2D*> missing;
    for (auto& batch : batches) {
        auto& look = batch.look;
        auto* own = look.values ? look.values->Find("_MainTex") : nullptr;
        auto* given = look.texture;
        if (own && own->texture) look.texture = own->texture;
        if (!look.texture) look.texture = look.material->GetTexture();
        if (!look.texture) look.texture = White();
        if (look.texture != given) gl::AllowHalvings(*look.texture, 0);
        batch.isAlone = NeedsAll(look.material, own);
        if (batch.isAlone) gl::GiveOwn(*look.texture);
        look.texture->drawnAt = Time::Frame();
        if (!gl::IsOnCard(*look.texture)) missing.push_back(look.texture);
    }
    std::sort(missing.begin(), missing.end());
    missing.erase(std::unique(missing.begin(), missing.end()), missing.end());
    return missing;
}

void Painter::Finish(Vector4 clipX, Vector4 clipY, bool canWait) {
    if (batches.empty()) return;
    gl::Upload(MissingTextures(), canWait);
    JoinBatches();
    BindBuffers();
    glBufferData(GL_ARRAY_BUFFER, vertices.size() * sizeof(Vertex), vertices.data(), GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, corners.size() * sizeof(corners[0]), corners.data(), GL_STREAM_DRAW);
    for (auto& batch : batches) Draw(batch, clipX, clipY);
    Scissor(seen, clipX, clipY);
    glDisable(GL_STENCIL_TEST);
    glColorMask(true, true, true, true);
    batches.clear();
    vertices.clear();
    corners.clear();
}

// From now on drawing changes only the pixels of this part of the world.
void Painter::Scissor(Rect part, Vector4 clipX, Vector4 clipY) const {
    int view[4];
    glGetIntegerv(GL_VIEWPORT, view);
    if (part == seen && !isPart) {
        glScissor(view[0], view[1], view[2], view[3]);
        return;
    }
    auto pixel = [](Vector4 row, Vector2 at, int first, int count) {
        return first + int(std::lround((row.x * at.x + row.y * at.y + row.w + 1) / 2 * count));
    };
    int x = pixel(clipX, part.Min(), view[0], view[2]);
    int y = pixel(clipY, part.Min(), view[1], view[3]);
    glScissor(x, y, std::max(pixel(clipX, part.Max(), view[0], view[2]) - x, 0),
              std::max(pixel(clipY, part.Max(), view[1], view[3]) - y, 0));
}

void Painter::Draw(const Batch& batch, Vector4 clipX, Vector4 clipY) {
    auto& look = batch.look;
    auto shader = look.material->GetShader();
    if (!shader->Use()) return;
    Scissor(look.clip, clipX, clipY);
    glUniform4fv(shader->clipX, 1, &clipX.x);
    glUniform4fv(shader->clipY, 1, &clipY.x);
    for (size_t i = batch.textures.size(); i-- > 0;) {
        glActiveTexture(GL_TEXTURE0 + unsigned(i));
        glBindTexture(GL_TEXTURE_2D, batch.textures[i]);
    }
    for (auto& property : shader->properties) {
        auto* value = look.values ? look.values->Find(ShaderId(property.id)) : nullptr;
        if (!value) value = look.material->Values().Find(ShaderId(property.id));
        if (property.kind != ShaderPropertyKind::Texture) {
            glUniform4fv(property.location, 1, value ? &value->number.x : &property.otherwise.x);
        } else if (property.name == "_MainTex") {
            Vector4 place =
                value ? Vector4{value->offset.x, value->offset.y, value->scale.x, value->scale.y} : Vector4{0, 0, 1, 1};
            glUniform4fv(shader->texturePlace, 1, &place.x);
        }
    }

    bool masks = look.stencil == Stencil::Start || look.stencil == Stencil::End;
    glColorMask(!masks, !masks, !masks, !masks);
    if (look.stencil == Stencil::None)
        glDisable(GL_STENCIL_TEST);
    else
        glEnable(GL_STENCIL_TEST);
    glStencilFunc(masks ? GL_ALWAYS : look.stencil == Stencil::Inside ? GL_NOTEQUAL : GL_EQUAL, 0, 0xff);
    glStencilOp(GL_KEEP, GL_KEEP,
                look.stencil == Stencil::Start ? GL_INCR
                : look.stencil == Stencil::End ? GL_DECR
                                               : GL_KEEP);
    if (shader->blends)
        glEnable(GL_BLEND);
    else
        glDisable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glDrawElements(GL_TRIANGLES, int(batch.count), GL_UNSIGNED_INT,
                   reinterpret_cast<void*>(batch.first * sizeof(corners[0])));
    ++drawCalls;
}
