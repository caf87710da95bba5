#include "core/script.h"

namespace {

// A door that a finger slides to the side.
class KTCApartmentHomelessDoor : public KTInteractive {
    COMPONENT(KTCApartmentHomelessDoor, KTInteractive)
    float maxX = 0, minX = 0;  // limits of its local x
    void OnPointerDrag(Vector2 position) override {
        auto parent = transform->Parent();
        float x = parent ? parent->InverseTransformPoint(position).x : position.x;
        SetLocalPositionX(Clamp(x, minX, maxX));
    }
};
DESCRIBE(KTCApartmentHomelessDoor, maxX, minX).NotSaved();

}  // namespace
