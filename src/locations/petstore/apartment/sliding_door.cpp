#include "core/script.h"

namespace {

// A door that a finger slides to the side.
class KTCApartmentHomelessDoor : public KTInteractive {
    COMPONENT(KTCApartmentHomelessDoor, KTInteractive)
    float maxX = 0, minX = 0;  // limits of its local x
    void OnPointerDrag(Vector2 position) override {
        SetLocalPositionX(std::clamp(transform->Parent()->InverseTransformPoint(position).x, minX, maxX));
    }
};
DESCRIBE(KTCApartmentHomelessDoor, maxX, minX).NotSaved();

}  // namespace
