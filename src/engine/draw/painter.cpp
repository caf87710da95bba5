/*
 * Collects triangles together with their look, then joins them into draw calls for OpenGL.
 * SetMaterial and the methods like it set the look of what follows; Reserve appends room to one
 * vertex list and one index list, and starts a new batch when the look or the texture changes.
 * Finish picks and uploads the textures, joins the batches, fills the buffers, draws, and empties
 * the lists, while look and clip stay as they are. A look holds bare pointers, so its material and
 * values must live until Finish.
 */
#include "engine/draw/painter.h"

#include "engine/draw/gl.h"
#include "engine/draw/gpu_texture.h"
#include "engine/draw/graphics_card.h"
#include "engine/scene/frame.h"

namespace {

int drawCalls = 0;

Texture2D* WhiteTexture() {
    static auto& white = *new Ref<Texture2D>(Texture2D::FromPixels(1, 1, {255, 255, 255, 255}));
    return white;
}

const Material* PlainMaterial() {
    // Looks are compared by pointer, so things without a material can share a batch only because
    // they all get this one object.
    static auto& plain = *new Ref<Material>(Material::Create());
    return plain;
}

// One buffer for all: it is filled anew for every camera.
void BindBuffers() {
    // Runs once. The vertex array remembers the layout and the index buffer, but not the binding
    // of GL_ARRAY_BUFFER: Finish fills whichever buffer is bound there.
    static const unsigned array = [] {
        unsigned array, buffers[2];
        glGenVertexArrays(1, &array);
        glBindVertexArray(array);
        glGenBuffers(2, buffers);
        glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
        auto pointer = [](size_t offset) { return reinterpret_cast<void*>(offset); };
        glVertexAttribPointer(0, 3, GL_FLOAT, false, sizeof(Vertex), pointer(offsetof(Vertex, position)));
        glVertexAttribPointer(1, 2, GL_FLOAT, false, sizeof(Vertex), pointer(offsetof(Vertex, uv)));
        glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, true, sizeof(Vertex), pointer(offsetof(Vertex, color)));
        glVertexAttribPointer(3, 1, GL_FLOAT, false, sizeof(Vertex), pointer(offsetof(Vertex, textureNumber)));
        for (int i = 0; i < 4; ++i) glEnableVertexAttribArray(i);
        return array;
    }();
    glBindVertexArray(array);
}

}  // namespace

int Painter::DrawCalls() { return drawCalls; }

void Painter::SetMaterial(const Material* material) {
    // Starts a new look, which drops the values and the stencil of the thing before. So those must
    // be set after the material, not before it.
    look = {.material = material ? material : PlainMaterial()};
    SetMasking(look.material->GetShader()->masking);
}

void Painter::SetMaterialOf(const Renderer& renderer) {
    SetMaterial(renderer.SharedMaterial());
    look.values = renderer.Values();
}

void Painter::SetMasking(SpriteMaskInteraction interaction) {
    // None keeps the stencil, so the masking that SetMaterial took from the shader stays in force.
    if (interaction == SpriteMaskInteraction::None) return;
    look.stencil = interaction == SpriteMaskInteraction::VisibleInsideMask ? Stencil::Inside : Stencil::Outside;
}

void Painter::SetMaskEdge(MaskEdge edge) {
    static auto& shape = *new Ref<Material>(Material::Create("Hidden/Mask"));
    SetMaterial(shape.get());
    look.stencil = edge == MaskEdge::Start ? Stencil::StartMask : Stencil::EndMask;
}

// ---- adding triangles

Painter::ReservedSpace Painter::Reserve(Texture2D* texture, size_t vertexCount, size_t indexCount, int halvings) {
    // The clip counts as it is at this moment: a later NarrowClip leaves earlier triangles alone
    // and leads to a new batch.
    look.clip = clip;
    if (texture) GpuTexture::Of(*texture).AllowHalvings(halvings);
    size_t firstVertex = vertices.size();
    size_t firstIndex = indices.size();
    if (batches.empty() || batches.back().texture != texture || batches.back().look != look)
        batches.push_back({look, texture, firstIndex, firstVertex});
    batches.back().vertexCount += vertexCount;
    batches.back().indexCount += indexCount;
    vertices.resize(firstVertex + vertexCount);
    indices.resize(firstIndex + indexCount);
    return {vertices.data() + firstVertex, indices.data() + firstIndex, uint32_t(firstVertex)};
}

Vertex* Painter::AddQuads(Texture2D* texture, size_t count, int halvings) {
    auto [newVertices, index, vertex] = Reserve(texture, count * 4, count * 6, halvings);
    // The two triangles share the side from 1 to 2. When the list was empty, the second quad gets
    // 4, 5, 6 and 6, 5, 7.
    for (size_t quad = 0; quad < count; ++quad, vertex += 4)
        for (uint32_t side : {0, 1, 2, 2, 1, 3}) *index++ = vertex + side;
    return newVertices;
}

Vertex* Painter::AddTriangles(Texture2D* texture, size_t vertexCount, std::span<const int32_t> triangles) {
    auto [newVertices, index, firstVertex] = Reserve(texture, vertexCount, triangles.size());
    // The caller counts from its own first vertex: with 10 vertices already in the list, 0, 1, 2
    // become 10, 11, 12.
    for (int32_t vertex : triangles) *index++ = firstVertex + uint32_t(vertex);
    return newVertices;
}

// Whether this picture hides everything drawn before, because it is opaque and fills the view, as while the town loads.
bool Painter::HidesAll(Texture2D& texture, Rect area, const Matrix& toWorld, Color32 tint) const {
    if (tint.a < 255 || look.material != PlainMaterial() || look.values || clip != view) return false;
    Vector2 a = toWorld.Point(area.Min());
    Vector2 b = toWorld.Point(area.Max());
    Vector2 corner = toWorld.Point(Vector2(area.x, area.YMax()));
    Rect part = Rect::MinMax({std::min(a.x, b.x), std::min(a.y, b.y)}, {std::max(a.x, b.x), std::max(a.y, b.y)});
    // After a quarter turn this corner lies at b.x instead of a.x, so the test fails. A mirrored
    // picture passes, since min and max have sorted its edges.
    bool isUpright = corner.x == a.x && corner.y == b.y;
    bool fills = part.x <= view.x && part.y <= view.y && part.XMax() >= view.XMax() && part.YMax() >= view.YMax();
    // A batch that starts or ends a mask changes the count in the stencil, so it can't be dropped
    // like a hidden picture.
    return isUpright && fills && GpuTexture::Of(texture).IsOpaque() &&
           std::ranges::all_of(batches, [](auto& batch) { return batch.look.stencil == Stencil::None; });
}

void Painter::Clear() {
    batches.clear();
    vertices.clear();
    indices.clear();
}

// ---- drawing

// Whether the texture must hold only this picture, because the picture is shifted or scaled, or its shader needs all.
static bool NeedsWholeTexture(const Material* material, const ShaderValues::Value* ownPicture) {
    // A renderer's own value replaces the material's entirely, offset and scale included, just as
    // in Draw.
    auto* picture = ownPicture ? ownPicture : material->Values().Find("_MainTex");
    bool isMoved = picture && (picture->offset != Vector2() || picture->scale != Vector2(1, 1));
    return isMoved || material->GetShader()->FindProperty("_localRectangle");
}

std::vector<Texture2D*> Painter::MissingTextures() {
    std::vector<Texture2D*> missing;
    for (auto& batch : batches) {
        auto* material = batch.look.material;
        auto* ownPicture = batch.look.values ? batch.look.values->Find("_MainTex") : nullptr;
        auto* givenTexture = batch.texture;
        auto*& texture = batch.texture;
        // The renderer's own picture wins over the given texture, then come the material's picture
        // and plain white. JoinBatches relies on finding the result in batch.texture.
        if (ownPicture && ownPicture->texture) texture = ownPicture->texture;
        if (!texture) texture = material->GetTexture();
        if (!texture) texture = WhiteTexture();
        auto& onCard = GpuTexture::Of(*texture);
        // Reserve allowed halvings for the given texture only, so one that was picked here is
        // wanted at full size.
        if (texture != givenTexture) onCard.AllowHalvings(0);
        batch.needsWholeTexture = NeedsWholeTexture(material, ownPicture);
        if (batch.needsWholeTexture) onCard.StopSharing();
        onCard.lastDrawnFrame = Time::FrameCount();
        if (!onCard.IsSharp()) missing.push_back(texture);
    }
    std::sort(missing.begin(), missing.end());
    missing.erase(std::unique(missing.begin(), missing.end()), missing.end());
    return missing;
}

bool Painter::DrawCall::CanTake(const Batch& batch) const {
    if (look != batch.look) return false;
    // A texture that is already in the call needs no new place, even when the call is full.
    // needsWholeTexture follows from the look alone, so all batches of a call agree on it.
    return std::ranges::count(cardTextures, GpuTexture::Of(*batch.texture).Number()) ||
           (cardTextures.size() < gl::kTextures && !batch.needsWholeTexture);
}

bool Painter::DrawCall::Overlaps(Rect area) const {
    return std::ranges::any_of(batchAreas, [&](Rect drawn) { return drawn.Overlaps(area); });
}

size_t Painter::DrawCall::AddTexture(unsigned texture) {
    auto place = std::ranges::find(cardTextures, texture);
    size_t number = place - cardTextures.begin();
    if (place == cardTextures.end()) cardTextures.push_back(texture);
    return number;
}

// The call that will draw the batch. It may be an earlier one, if nothing that is drawn after that overlaps the batch.
Painter::DrawCall& Painter::DrawCallFor(const Batch& batch, Rect area, std::vector<DrawCall>& calls) {
    // Goes back from the last call. With calls for grass and then a tree, more grass joins the
    // first call if it doesn't touch the tree; if it does, it needs a new call, or it would end up
    // under the tree. Overlapping the call that takes it does no harm, because its indices go
    // behind those already there.
    for (size_t i = calls.size(); i-- > 0;) {
        if (calls[i].CanTake(batch)) return calls[i];
        if (calls[i].Overlaps(area)) break;
    }
    return calls.emplace_back(DrawCall{batch.look});
}

static Rect AreaOf(std::span<const Vertex> vertices) {
    Vector2 lo = vertices[0].position, hi = lo;
    for (auto& [position, uv, color, texture] : vertices) {
        lo = {std::min(lo.x, position.x), std::min(lo.y, position.y)};
        hi = {std::max(hi.x, position.x), std::max(hi.y, position.y)};
    }
    return Rect::MinMax(lo, hi);
}

// Joins batches into as few draw calls as possible, and the indices of each call into one row.
std::vector<Painter::DrawCall> Painter::JoinBatches() {
    std::vector<DrawCall> calls;
    for (auto& batch : batches) {
        // Such a batch draws nothing and may have no vertices, but AreaOf reads the first one.
        if (!batch.indexCount) continue;
        std::span batchVertices(&vertices[batch.firstVertex], batch.vertexCount);
        Rect area = AreaOf(batchVertices);
        auto& call = DrawCallFor(batch, area, calls);
        call.batchAreas.push_back(area);
        // Indices count from the start of the whole vertex list, so they stay right when they move
        // to another call.
        auto firstIndex = indices.begin() + ptrdiff_t(batch.firstIndex);
        call.indices.insert(call.indices.end(), firstIndex, firstIndex + ptrdiff_t(batch.indexCount));

        // Small pictures share a texture on the graphics card, so the batch shows only a part of it.
        auto& onCard = GpuTexture::Of(*batch.texture);
        float textureNumber = float(call.AddTexture(onCard.Number()));
        Rect part = onCard.Part();
        for (auto& vertex : batchVertices) {
            // If the part starts at (0.5, 0) and has the size (0.25, 0.25), uv (1, 1) becomes
            // (0.75, 0.25). This overwrites uv, so it may happen only once before the lists are
            // emptied.
            vertex.uv = part.Min() + vertex.uv * part.Size();
            vertex.textureNumber = textureNumber;
        }
    }
    indices.clear();
    for (auto& call : calls) {
        call.firstIndex = indices.size();
        indices.insert(indices.end(), call.indices.begin(), call.indices.end());
    }
    return calls;
}

void Painter::Finish(Vector4 clipX, Vector4 clipY, bool canWait) {
    if (batches.empty()) return;
    // Must come before JoinBatches, which writes each texture's number and its part on the card
    // into the vertices.
    GraphicsCard::Upload(MissingTextures(), canWait);
    auto calls = JoinBatches();
    BindBuffers();
    glBufferData(GL_ARRAY_BUFFER, vertices.size() * sizeof(Vertex), vertices.data(), GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, indices.size() * sizeof(indices[0]), indices.data(), GL_STREAM_DRAW);
    for (auto& call : calls) Draw(call, clipX, clipY);
    // glClear obeys the scissor and the colour mask, so neither may stay as the last call left it.
    Scissor(view, clipX, clipY);
    UseStencil(Stencil::None);
    Clear();
}

void Painter::ConfineToView(Vector4 clipX, Vector4 clipY) {
    // Set first, because Scissor would otherwise open the whole viewport for the view.
    isConfined = true;
    Scissor(view, clipX, clipY);
}

// From now on drawing changes only the pixels of this part of the world.
void Painter::Scissor(Rect part, Vector4 clipX, Vector4 clipY) const {
    int viewport[4];
    glGetIntegerv(GL_VIEWPORT, viewport);
    if (part == view && !isConfined) {
        glScissor(viewport[0], viewport[1], viewport[2], viewport[3]);
        return;
    }
    auto pixel = [](Vector4 clip, Vector2 place, int first, int count) {
        // Turns -1 … 1 into pixels: in a viewport that starts at 0 and is 800 wide, a clip value
        // of 0 gives (0 + 1) / 2 * 800 = 400.
        return first + int(std::lround((clip.x * place.x + clip.y * place.y + clip.w + 1) / 2 * count));
    };
    int x = pixel(clipX, part.Min(), viewport[0], viewport[2]);
    int y = pixel(clipY, part.Min(), viewport[1], viewport[3]);
    // The size is the difference of two rounded edges, so parts that share an edge meet without a
    // gap.
    glScissor(x, y, std::max(pixel(clipX, part.Max(), viewport[0], viewport[2]) - x, 0),
              std::max(pixel(clipY, part.Max(), viewport[1], viewport[3]) - y, 0));
}

// The stencil counts for each pixel how many masks cover it.
void Painter::UseStencil(Stencil stencil) {
    bool isVisible = stencil != Stencil::StartMask && stencil != Stencil::EndMask;
    // A mask's shape changes only the stencil. This comes before the switch because None returns
    // from there.
    glColorMask(isVisible, isVisible, isVisible, isVisible);
    GLenum test = GL_ALWAYS, change = GL_KEEP;
    switch (stencil) {
        case Stencil::None: glDisable(GL_STENCIL_TEST); return;
        case Stencil::Inside: test = GL_NOTEQUAL; break;
        case Stencil::Outside: test = GL_EQUAL; break;
        case Stencil::StartMask: change = GL_INCR; break;
        case Stencil::EndMask: change = GL_DECR; break;
    }
    glEnable(GL_STENCIL_TEST);
    // Compared with 0: Inside passes where the count isn't 0, Outside where it is. Under two
    // overlapping masks the count is 2, so when one ends the pixel is still inside the other.
    glStencilFunc(test, 0, 0xff);
    glStencilOp(GL_KEEP, GL_KEEP, change);
}

void Painter::Draw(const DrawCall& call, Vector4 clipX, Vector4 clipY) {
    auto& look = call.look;
    auto shader = look.material->GetShader();
    if (!shader->Use()) return;
    Scissor(look.clip, clipX, clipY);
    glUniform4fv(shader->clipX, 1, &clipX.x);
    glUniform4fv(shader->clipY, 1, &clipY.x);
    // Backwards, so that texture unit 0 is the active one afterwards.
    for (size_t i = call.cardTextures.size(); i-- > 0;) {
        glActiveTexture(GL_TEXTURE0 + unsigned(i));
        glBindTexture(GL_TEXTURE_2D, call.cardTextures[i]);
    }
    for (auto& property : shader->properties) {
        auto* value = look.values ? look.values->Find(ShaderId(property.id)) : nullptr;
        if (!value) value = look.material->Values().Find(ShaderId(property.id));
        if (property.kind != ShaderPropertyKind::Texture) {
            glUniform4fv(property.location, 1, value ? &value->number.x : &property.defaultValue.x);
        } else if (property.name == "_MainTex") {
            Vector4 place{0, 0, 1, 1};
            if (value) place = {value->offset.x, value->offset.y, value->scale.x, value->scale.y};
            glUniform4fv(shader->texturePlace, 1, &place.x);
        }
    }
    UseStencil(look.stencil);
    if (shader->blends)
        glEnable(GL_BLEND);
    else
        glDisable(GL_BLEND);
    // The new colour is added as it is, so it must already be multiplied by its alpha. With alpha
    // 0.25, three quarters of what was there remain.
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glDrawElements(GL_TRIANGLES, int(call.indices.size()), GL_UNSIGNED_INT,
                   reinterpret_cast<void*>(call.firstIndex * sizeof(indices[0])));
    ++drawCalls;
}
