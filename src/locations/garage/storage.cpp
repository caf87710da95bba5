#include "core/script.h"

// Places in which things are kept, and which show them in their own way.
namespace {

// A stack of things. When one of them is taken out, the others move up.
class KTCGarageFileCabinet : public KTResponse {
    COMPONENT(KTCGarageFileCabinet, KTResponse)
    List<Vector2> listOfPos;  // places in the stack, seen from the socket

    void WhenLoaded() override { Postpone(0, &Self::ArrangeStack); }
    void OnReceivedObject(KTDraggableObject* thing) override {
        thing->Physics()->UpdateColliders();
        After(0, &Self::ArrangeStack);
    }

    void OnRemovedObject(KTDraggableObject* thing) override {
        thing->Physics()->UpdateColliders();
        ArrangeStack();
    }

  private:
    void ArrangeStack() {
        auto& stack = Socket()->DraggablesList();
        for (size_t i = 0; i < std::min(stack.size(), listOfPos.size()); ++i) stack[i]->SetLocalPosition(listOfPos[i]);
    }
};
DESCRIBE(KTCGarageFileCabinet, listOfPos);

// A socket in which drinks lean, with their straws to the front.
class KTCGarageJuiceSocket : public KTResponse {
    COMPONENT(KTCGarageJuiceSocket, KTResponse)
    void OnReceivedObject(KTDraggableObject* drink) override {
        constexpr float kLeans = 40;  // degrees
        drink->SetLocalRotation(drink->LocalRotation() + kLeans);
    }

    void OnRemovedObject(KTDraggableObject* drink) override { drink->SetLocalRotation(0); }
};
DESCRIBE(KTCGarageJuiceSocket);

// A socket that shows its things in another size.
class KTCGarageScaleInSocket : public KTResponse {
    COMPONENT(KTCGarageScaleInSocket, KTResponse)
    Vector3 scale{1, 1, 1};

    void WhenLoaded() override {
        if (auto thing = Socket()->FirstChild()) OnReceivedObject(thing);
    }

    void OnReceivedObject(KTDraggableObject* thing) override { thing->SetScale(scale); }
    void OnRemovedObject(KTDraggableObject* thing) override { thing->SetScale({1, 1}); }
};
DESCRIBE(KTCGarageScaleInSocket, scale);

// Hides the picture of a supply when the supply is used up.
class KTCGarageWndingItems : public KTInteractive {
    COMPONENT(KTCGarageWndingItems, KTInteractive)
    Ref<GameObject> pool, placeholder;

    void WhenLoaded() override { UpdatePlaceholder(); }
    void OnPointerUp(Vector2) override { After(0, &Self::UpdatePlaceholder); }

  private:
    void UpdatePlaceholder() {
        if (pool && placeholder) placeholder->SetActive(pool->transform->ChildCount() > 0);
    }
};
DESCRIBE(KTCGarageWndingItems, pool, placeholder);

}  // namespace
