#pragma once
#include "engine/draw/line.h"
#include "engine/draw/sprite.h"

// Triangles made by code or content. After a change, call MeshFilter::SetMesh again: only then the change is drawn.
class Mesh : public Asset {
    ASSET(Mesh, Asset)
    std::vector<Vector3> vertices, normals;      // normals are only kept
    std::vector<Vector2> uv;                     // missing ones are 0
    std::vector<Color> colors;                   // missing ones are white
    std::vector<std::vector<int32_t>> parts{1};  // three vertices a triangle; each part has a material of its own

    std::vector<int32_t>& Triangles() { return parts[0]; }
    void Clear();
    Bounds GetBounds() const;
    static Ref<Mesh> Of(const Sprite& sprite);  // the sprite's outline, filled with its picture
};

class MeshFilter : public Component {
    COMPONENT(MeshFilter, Component)
    Ref<Mesh> GetMesh() const { return mesh; }
    void SetMesh(Ref<Mesh> to);

  private:
    Ref<Mesh> mesh;
};

// Draws the mesh of the MeshFilter on the same object, sorted among the sprites.
class MeshRenderer : public LitRenderer {
    COMPONENT(MeshRenderer, LitRenderer)
    std::vector<Ref<Material>> moreMaterials;  // for the mesh's second part and those after it
    Ref<Transform> probeAnchor;                // only kept for sibling apps
    Ref<GameObject> lightProbeProxyVolumeOverride;

    Bounds GetBounds() const override;
    void Draw(Painter& painter) const override;

  private:
    friend class MeshFilter;
    Mesh* ShownMesh() const;
};
