#include "core/game/rooms.h"
#include "core/objects/camera_manager.h"
#include "core/script.h"

namespace {

// Scenery far away, which moves along with the camera. With part = 1 it moves as far as the camera, like the sky.
class FarAway : public Component {
    COMPONENT(FarAway, Component)
    float part = 0.5f;

    void Awake() override {
        home = transform->LocalPosition();
        if (auto parent = transform->Parent()) middle = parent->Position().x;
        Listen(KTCameraManager::Instance()->onCameraMoved, &Self::HandleCameraMoved);
    }

    void HandleCameraMoved(float x) {
        float moved = Above<KTRoom>()->IsInThisRoom() ? part * (x - middle) : 0;  // not into the rooms beside it
        transform->SetLocalPosition({home.x + moved, home.y, home.z});
    }

  private:
    Vector3 home;
    float middle = 0;
};
DESCRIBE(FarAway, part);

}  // namespace
