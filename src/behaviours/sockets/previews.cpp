#include "core/objects/sensitive_targets.h"
#include "core/script.h"

namespace {

// While a finger holds the thing, pale copies of it show the places that are kept for it: in sockets of this type with
// a KTSimpleSensitiveTarget for the thing.
class KTEPlaceInSocket : public KTInteractive {
    COMPONENT(KTEPlaceInSocket, KTInteractive)
    KTSocketTag socket;
    bool showsAllPlaces = false;  // also those that another kind of target keeps for the thing

    void OnPointerUp(Vector2) override { RemovePreviews(); }
    void OnPointerDown(Vector2) override {
        for (auto* place : std::vector(KTSocket::sockets)) {
            if (place->socketTag != socket.socketTag || !place->gameObject->ActiveInHierarchy()) continue;
            if (place->transform->IsWithin(transform)) continue;  // a preview would contain itself
            if (auto* target = TargetIn(place)) ShowPreview(place, target);
        }
    }

  private:
    Transform* TargetIn(KTSocket* place) {
        int id = Draggable()->IdentifierID();
        for (auto* target : place->gameObject->AllWithin<KTSimpleSensitiveTarget>())
            if (id && target->ID.ID() == id) return target->transform;
        auto other = showsAllPlaces ? place->GetTarget(Draggable()) : nullptr;
        return other ? other->transform : nullptr;
    }

    // Copies only the thing's pictures, because there may be many places. Preview::Of would copy its scripts, too.
    void ShowPreview(KTSocket* socket, Transform* target) {
        auto* pale = GameObject::CreateAsleep(GetName() + "(Preview)", socket->transform);
        pale->hideFlags |= GameObject::DontSave;
        Place(pale->transform, target);
        CopyPictures(transform, pale->transform);
        pale->WakeUp();
        previews.push_back(pale);
    }

    static void Place(Transform* object, const Transform* like) {
        object->SetLocalPosition(like->LocalPosition());
        object->SetLocalRotation(like->LocalRotation());
        object->SetLocalScale(like->LocalScale());
    }

    static void CopyPictures(const Transform* from, Transform* to) {
        if (auto picture = from->Get<SpriteRenderer>(); picture && picture->Enabled()) {
            auto* copy = to->gameObject->Add<SpriteRenderer>();
            copy->SetSprite(picture->GetSprite());
            copy->SetColor(picture->GetColor().WithAlpha(0.5f));
            copy->SetFlip(picture->FlipX(), picture->FlipY());
            copy->SetSortingLayer(picture->SortingLayer());
            copy->SetSortingOrder(picture->SortingOrder());
        }
        for (auto* part : from->Children()) {
            if (!part->gameObject->ActiveSelf()) continue;
            auto* copy = GameObject::Create(part->gameObject->name, to)->transform;
            Place(copy, part);
            if (part->Get<KTSprites>()) copy->SetLocalScale({1, 1, 1});  // a held thing is a little larger
            CopyPictures(part, copy);
        }
    }

    void RemovePreviews() {
        for (auto& preview : std::exchange(previews, {}))
            if (preview) Destroy(preview);
    }

    List<Ref<GameObject>> previews;
};
DESCRIBE(KTEPlaceInSocket, socket, showsAllPlaces).ContentOnly({"showsAllPlaces"});

}  // namespace
