#include "core/script.h"

namespace {

// A thing that shows another object while a finger holds it.
class KTEOnHoldObject : public KTInteractive {
    COMPONENT(KTEOnHoldObject, KTInteractive)
    Ref<GameObject> myObject;

    void Start() override {
        if (myObject) {
            myObject->SetActive(false);
            return;
        }
        LogWarning(GetName() + "KTEOnHoldObject has no myObject!", this);
        SetEnabled(false);
    }

    void OnPointerDown(Vector2) override { myObject->SetActive(true); }
    void OnPointerUp(Vector2) override { myObject->SetActive(false); }
};
DESCRIBE(KTEOnHoldObject, myObject).NotSaved();

// A picture for the wall. While a finger drags it, it bumps into nothing.
class KTEWallPicture : public KTInteractive {
    COMPONENT(KTEWallPicture, KTInteractive)
    void OnPointerDrag(Vector2) override { Draggable()->Physics()->SetSimulated(false); }
};
DESCRIBE(KTEWallPicture).NotSaved();

}  // namespace
