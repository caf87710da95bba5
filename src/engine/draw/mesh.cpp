/*
 * Turns meshes into triangles for the painter. MeshFilter holds the mesh, and MeshRenderer asks
 * for it anew whenever it draws or measures itself. SetMesh tells the renderer without comparing,
 * so a mesh that was changed in place is noticed too.
 */
#include "engine/draw/mesh.h"

#include "engine/draw/painter.h"

DESCRIBE(Mesh, vertices, uv, colors, parts).ContentOnly({"vertices", "uv", "colors", "parts"});
DESCRIBE(MeshFilter, mesh).ContentOnly({"mesh"});
DESCRIBE(MeshRenderer, probeAnchor, lightProbeProxyVolumeOverride, moreMaterials);

void Mesh::Clear() {
    vertices.clear();
    normals.clear();
    uv.clear();
    colors.clear();
    // One empty part must stay, because Triangles() returns parts[0].
    parts.assign(1, {});
}

Bounds Mesh::GetBounds() const {
    if (vertices.empty()) return {};
    Bounds bounds{vertices[0], {}};
    for (auto& vertex : vertices) bounds.Encapsulate(vertex);
    return bounds;
}

Ref<Mesh> Mesh::Of(const Sprite& sprite) {
    auto mesh = Make<Mesh>();
    mesh->name = sprite.name;
    Vector2 origin = sprite.rect.Min() + sprite.rect.Size() * sprite.pivot;
    for (auto point : sprite.Outline()) {
        // From units around the pivot to pixels of the texture. With an origin of (80, 16) and 16
        // pixels per unit, the point (1, 1) is pixel (96, 32), which in a texture of 128 x 64
        // gives uv (0.75, 0.5).
        Vector2 pixel = origin + point * sprite.pixelsPerUnit;
        mesh->vertices.push_back(point);
        mesh->uv.push_back({pixel.x / sprite.texture->width, pixel.y / sprite.texture->height});
    }
    // A fan around the first point: four points give 0, 1, 2 and 0, 2, 3. This suits convex
    // outlines; fewer than three points give no triangle.
    for (int i = 2; i < int(mesh->vertices.size()); ++i)
        mesh->Triangles().insert(mesh->Triangles().end(), {0, i - 1, i});
    return mesh;
}

void MeshFilter::SetMesh(Ref<Mesh> to) {
    mesh = to;
    if (auto renderer = Get<MeshRenderer>()) renderer->Changed();
}

Mesh* MeshRenderer::ShownMesh() const {
    auto filter = Get<MeshFilter>();
    return filter ? filter->GetMesh() : nullptr;
}

Bounds MeshRenderer::GetBounds() const {
    auto* mesh = ShownMesh();
    if (!mesh || mesh->vertices.empty()) return Super::GetBounds();
    auto& world = transform->ToWorld();
    Bounds bounds{world.Point(mesh->vertices[0]), {}};
    for (auto& vertex : mesh->vertices) bounds.Encapsulate(world.Point(vertex));
    return bounds;
}

void MeshRenderer::Draw(Painter& painter) const {
    auto* mesh = ShownMesh();
    if (!mesh) return;
    auto& world = transform->ToWorld();
    auto count = int32_t(mesh->vertices.size());
    for (size_t part = 0; part < mesh->parts.size(); ++part) {
        auto& triangles = mesh->parts[part];
        for (auto number : triangles) {
            // AddTriangles doesn't check the numbers, and a wrong one would reach into the
            // vertices of other things.
            if (number < 0 || number >= count)
                throw std::out_of_range("a triangle of its mesh has no vertex " + std::to_string(number));
        }
        // The first part keeps the material that is already set. Part 1 takes moreMaterials[0],
        // and a part beyond that list gets the plain material.
        if (part) painter.SetMaterial(part <= moreMaterials.size() ? moreMaterials[part - 1].get() : nullptr);
        auto* vertex = painter.AddTriangles(nullptr, mesh->vertices.size(), triangles);
        for (size_t i = 0; i < mesh->vertices.size(); ++i) {
            Vector2 uv = i < mesh->uv.size() ? mesh->uv[i] : Vector2();
            Color color = i < mesh->colors.size() ? mesh->colors[i] : kWhite;
            *vertex++ = {world.Point(mesh->vertices[i]), uv, Color32(color)};
        }
    }
}
