// What stays in view in windows of any shape.
#include "core/objects/camera_manager.h"

namespace {

// Keeps parts of a room in view. In a narrow window they are smaller, and stay there when the room slides.
class NarrowView : public KTBehaviour {
    COMPONENT(NarrowView, KTBehaviour)
    List<Ref<Transform>> parts;
    float leastWidth = 0;  // of the view, in world units: in a wider one, the parts are as the content has them

    void LateUpdate() override {
        if (!IsRoomShown()) return;
        auto& cameras = *KTCameraManager::Instance();
        float newSize = std::min(1.f, 2 * cameras.HalfCameraWidth() / leastWidth);
        float newMiddle = newSize < 1 ? cameras.CameraTransform()->Position().x - WorldPosition().x : 0;
        if (newSize == size && newMiddle == middle) return;
        float change = newSize / size;
        for (auto& part : parts) {
            if (!part) continue;
            Vector2 place = part->LocalPosition();
            part->SetLocalPosition({(place.x - middle) * change + newMiddle, place.y * change});
            part->SetLocalScale(part->LocalScale() * change);
        }
        size = newSize;
        middle = newMiddle;
    }

  private:
    float size = 1;    // of the parts; 1 is their full size
    float middle = 0;  // of the parts, measured from the middle of the room
};
DESCRIBE(NarrowView, parts, leastWidth).NotSaved();

// Keeps a button of the map or of a small game at the same distance from the left edge of the view on every screen. A
// distance below 0 counts from the right edge.
class GPSAtEdge : public KTBehaviour {
    COMPONENT(GPSAtEdge, KTBehaviour)
    float distance = 1;

    void LateUpdate() override {
        if (!IsRoomShown()) return;
        auto& view = KTCameraBounds::Instance()->Rect();
        SetWorldPositionX((distance < 0 ? view.xMax() : view.xMin()) + distance);
    }
};
DESCRIBE(GPSAtEdge, distance);  // saved with the map, also by sibling apps, so it keeps its first name

}  // namespace
