#include "core/script.h"

namespace {

// A rope of a swing. It points at the seat. Its length changes in steps with its angle.
class KTCPetStoreSwingRopes : public KTBehaviour {
    COMPONENT(KTCPetStoreSwingRopes, KTBehaviour)
    Ref<Transform> lookAt;  // on the seat

    void LateUpdate() override {
        if (!lookAt) return;
        Vector2 toSeat = Vector2(lookAt->Position()) - WorldPosition();
        SetWorldRotation(std::atan2(toSeat.y, toSeat.x) * kDegrees + 90);
        if (float length = RopeLength(WorldRotation())) SetScale({Scale().x, length});
    }

  private:
    struct Step {
        float from, to, length;  // the rope's length between two angles, in degrees
    };
    float RopeLength(float angle) const {  // 0: the length stays as it is
        static constexpr Step kRight[] = {{30, 110, 0.4f}, {15, 30, 0.6f},   {-1, 15, 1},
                                          {240, 320, 1},   {335, 355, 1.2f}, {320, 335, 1.6f}};
        static constexpr Step kLeft[] = {{15, 30, 1.6f}, {240, 335, 0.4f}, {340, 360, 1}, {0, 15, 1.2f}};
        bool isRight = Scale().x > 0;
        for (auto& step : isRight ? std::span<const Step>(kRight) : std::span<const Step>(kLeft))
            if (angle > step.from && angle < step.to) return step.length;
        return 0;
    }
};
DESCRIBE(KTCPetStoreSwingRopes, lookAt);

}  // namespace
