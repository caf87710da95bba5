#include "core/objects/camera_manager.h"
#include "engine/machine/state_machine.h"
#include "map/map_slider.h"

namespace {

// The list beside the map. It closes when the player leaves the map, and shrinks when entries are hidden.
class GPSList : public KTBehaviour {
    COMPONENT(GPSList, KTBehaviour)
    List<Ref<SpriteRenderer>> childs;
    List<Vector3> defaultPositions;
    Vector2 defaultSliderSize;

    void Awake() override {
        Listen(KTCameraManager::Instance()->onRoomChanged, &Self::RoomChanged);
        if (!childs.empty()) return;
        for (auto* entry : gameObject->AllWithin<SpriteRenderer>(Inactive::Include)) {
            childs.push_back(entry);
            defaultPositions.push_back(entry->transform->LocalPosition());
        }
        defaultSliderSize = Above<GPSMapSlider>()->contentSize;
    }

    void RoomChanged(RoomInformations* room) {
        if (room->IsMap()) return;
        if (auto machine = Above<StateMachineFSM>()) machine->SendEvent("Close");
    }

    void UpdateSize(int hiddenCount) {
        constexpr float kStep = 0.32f;  // by which each hidden entry lowers the others
        Above<GPSMapSlider>()->contentSize = defaultSliderSize - Vector2(0, float(hiddenCount));
        for (size_t i = 0; i < std::min(childs.size(), defaultPositions.size()); ++i)
            childs[i]->transform->SetLocalPosition(defaultPositions[i] - Vector3(0, kStep * float(hiddenCount), 0));
    }
};
DESCRIBE(GPSList, childs, defaultPositions, defaultSliderSize);
METHODS(GPSList, UpdateSize);

}  // namespace
