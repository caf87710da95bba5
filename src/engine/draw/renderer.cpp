/*
 * Gives renderers their bounds, a test whether a camera sees them, and a material that is shared
 * until OwnMaterial replaces it with a copy.
 */
#include "engine/draw/renderer.h"

#include "engine/draw/camera.h"
#include "engine/draw/draw_list.h"

DESCRIBE(Renderer, sharedMaterial);

bool Renderer::IsVisible() const {
    auto bounds = GetBounds();
    return ActiveAndEnabled() && Camera::IsAreaSeen(Rect::MinMax(bounds.Min(), bounds.Max()), gameObject->Layer());
}

Bounds Renderer::GetBounds() const { return {transform->Position(), {}}; }

Bounds Renderer::BoundsOf(Rect local) const {
    auto& world = transform->ToWorld();
    // Half the sides, turned and scaled; their absolute parts add up, so a 2 x 2 square turned by
    // 45 degrees reaches 1.41 each way.
    Vector3 x = world.x * local.width / 2, y = world.y * local.height / 2;
    return {world.Point(local.Center()),
            {std::abs(x.x) + std::abs(y.x), std::abs(x.y) + std::abs(y.y), std::abs(x.z) + std::abs(y.z)}};
}

void Renderer::SetSharedMaterial(Ref<Material> material) {
    if (material == sharedMaterial) return;
    sharedMaterial = material;
    ownsMaterial = false;
    DrawList::RedrawAll();
}

Ref<Material> Renderer::OwnMaterial() {
    // Only the first call copies; SetSharedMaterial with another material resets this.
    if (!ownsMaterial) sharedMaterial = sharedMaterial ? sharedMaterial->Copy() : Material::Create();
    ownsMaterial = true;
    return sharedMaterial;
}
