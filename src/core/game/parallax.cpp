/*
 * Shifts layers sideways by a smoothed tilt while the start room is shown. On low-end devices, the
 * component removes itself in Awake.
 */
#include "core/game/game_manager.h"
#include "core/game/room_camera.h"
#include "engine/device/touch.h"

namespace {

// Moves layers of the start room with the tilt of the device, or with the mouse. Later layers in the list move farther.
class KTParalax : public Component {
    COMPONENT(KTParalax, Component)

    List<Ref<GameObject>> layers;

    void Awake() override {
        if (KTGameManager::IsLowEndDevice())
            DestroyNow(this);
        else
            Listen(RoomCamera::Instance()->onRoomChanged, &Self::RoomChanged);
    }

    void RoomChanged(RoomInformations* room) { update = KTGeneralGameManager::Instance()->IsStartRoom(room); }

    void Update() override {
        constexpr float kDistance = 0.2f, kSpeed = 14, kFullTilt = 0.4f;
        if (!update) return;
        // The result is between -1 and 1: a tilt of 0.2 gives 0.5, and 0.4 or more gives 1.
        float tilt = Clamp(Input::Acceleration().x, -kFullTilt, kFullTilt) / kFullTilt;
        acceleration = Lerp(acceleration, tilt, Time::Delta() * 6);
        for (size_t i = 0; i < layers.size(); ++i) {
            if (!layers[i]) continue;
            auto position = layers[i]->transform->LocalPosition();
            // The index sets the distance: at full tilt, layer 3 moves towards 0.6, while layer 0
            // stays at 0.
            position.x = Lerp(position.x, float(i) * kDistance * acceleration, Time::Delta() * kSpeed);
            layers[i]->transform->SetLocalPosition(position);
        }
    }

  private:
    float acceleration = 0;
    // Layers move until a room change reports another room.
    bool update = true;
};
DESCRIBE(KTParalax, layers);

}  // namespace
