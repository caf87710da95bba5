#include "core/objects/sensitive_targets.h"
#include "core/script.h"

namespace {

// While a finger holds the thing, pale copies of it show all places into which it can go.
class KTEPlaceInSocket : public KTInteractive {
    COMPONENT(KTEPlaceInSocket, KTInteractive)
    KTSocketTag socket;

    void BeforeSave() override { RemovePreviews(); }
    void OnPointerUp(Vector2) override { RemovePreviews(); }
    void OnPointerDown(Vector2) override {
        for (auto* place : std::vector(KTSocket::sockets)) {
            if (place->socketTag != socket.socketTag || !place->gameObject->ActiveInHierarchy()) continue;
            if (auto target = place->GetTarget(Draggable())) ShowPreview(place, target->transform);
        }
    }

  private:
    // Copies only the thing's pictures, because there may be many places. Preview::Of would copy its scripts, too.
    void ShowPreview(KTSocket* socket, Transform* target) {
        auto* pale = GameObject::CreateAsleep(GetName() + "(Preview)", socket->transform);
        pale->hideFlags |= GameObject::DontSave;
        pale->transform->SetLocalPosition(target->LocalPosition());
        pale->transform->SetLocalScale(target->LocalScale());
        for (auto* picture : gameObject->AllWithin<SpriteRenderer>()) {
            auto* copy = GameObject::Create("Picture", pale->transform)->Add<SpriteRenderer>();
            copy->transform->SetLocalPosition(transform->InverseTransformPoint(picture->transform->Position()));
            copy->transform->SetLocalRotation(target->LocalRotation());
            copy->SetSprite(picture->GetSprite());
            copy->SetColor(picture->GetColor().WithAlpha(0.5f));
            copy->SetSortingLayer(picture->SortingLayer());
            copy->SetSortingOrder(picture->SortingOrder());
        }
        pale->WakeUp();
        previews.push_back(pale);
    }

    void RemovePreviews() {
        for (auto& preview : std::exchange(previews, {}))
            if (preview) Destroy(preview);
    }

    List<Ref<GameObject>> previews;
};
DESCRIBE(KTEPlaceInSocket, socket);

}  // namespace
