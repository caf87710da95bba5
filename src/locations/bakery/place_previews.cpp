/*
 * Shows faint copies of a held thing at the places that can take it. Pressing a listed thing
 * copies its sprites into one ghost per fitting socket, and letting go destroys the ghosts. Show
 * only adds to the list of ghosts, so the previewer clears it before it draws a new set.
 */
#include "locations/bakery/place_previews.h"

#include "core/objects/spawners.h"
#include "core/script.h"

void PlacePreviews::Show(KTDraggableObject* thing, Transform* place, float alpha, Vector2 scale) {
    constexpr int kInFront = 20000;
    auto* ghost = GameObject::Create("Ghost", place);
    ghost->hideFlags |= GameObject::DontSave;
    ghost->transform->SetLocalPosition({});
    ghost->transform->SetLocalScale({scale, 1});
    auto* group = ghost->Add<SortingGroup>();
    group->SetSortingLayer("S_INTERACTIVE");
    group->SetSortingOrder(kInFront);
    // Dividing by this scale takes the enlargement out again. A picture 0.6 wide in a thing held
    // at 1.2 becomes 0.5 wide in the ghost.
    Vector3 heldScale = thing->Sprites()->transform->LossyScale();  // held things are a little larger
    for (auto* picture : thing->gameObject->AllWithin<SpriteRenderer>()) {
        // Pictures under a spawner nested in the thing are its stock, not its look, so they are
        // left out. A spawner on the thing itself doesn't count as nested.
        auto stock = picture->Above<KTSpawnerBase>();  // a new pizza hides its slices only after this
        bool isOwnPart = stock && stock->transform != thing->transform && stock->transform->IsWithin(thing->transform);
        if (isOwnPart) continue;
        if (!picture->Enabled() || !picture->GetSprite()) continue;
        auto* copy = GameObject::Create("Picture", ghost->transform);
        copy->hideFlags |= GameObject::DontSave;
        Vector2 offset = thing->Sprites()->transform->InverseTransformPoint(picture->transform->Position());
        Vector3 size = picture->transform->LossyScale();
        copy->transform->SetLocalPosition(offset);
        copy->transform->SetLocalScale({Ratio(size.x, heldScale.x), Ratio(size.y, heldScale.y), 1});
        auto* renderer = copy->Add<SpriteRenderer>();
        renderer->SetSprite(picture->GetSprite());
        renderer->SetColor(picture->GetColor().WithAlpha(alpha));
        renderer->SetFlip(picture->FlipX(), picture->FlipY());
        // The copies keep their order among themselves, so toppings still lie on top of the dough.
        renderer->SetSortingOrder(picture->SortingOrder());
    }
    shown.push_back(ghost);
}

void PlacePreviews::Clear() {
    // The list is emptied before the ghosts go. A ghost is a child of its place and may already be
    // gone with it, hence the check.
    for (auto& ghost : std::exchange(shown, {}))
        if (ghost) DestroyNow(ghost.get());
}

namespace {

// While a finger holds one of the listed things, faint pictures show all places where this thing may go.
class KTCSocketItemPreviewer : public KTBehaviour {
    COMPONENT(KTCSocketItemPreviewer, KTBehaviour)
    struct SocketItemPreview {
        RECORD(SocketItemPreview)
        Ref<GameObject> socketItem;
        List<Ref<KTSocket>> sockets;
    };
    List<SocketItemPreview> previewItems;

    void WhenLoaded() override {
        for (auto& preview : previewItems) {
            auto thing = GetFrom<KTDraggableObject>(preview.socketItem);
            if (!thing) continue;
            Listen(thing->OnPointerDown, &Self::GeneratePreviews);
            Listen(thing->OnPointerUp, &Self::HandleLetGo);
        }
    }

  private:
    void GeneratePreviews(Object* held) {
        constexpr float kFaint = 0.25f;
        previews.Clear();
        for (auto& preview : previewItems) {
            // Compared by name, not by identity, so several entries with the same name all add
            // their sockets.
            if (!preview.socketItem || preview.socketItem->name != held->GetName()) continue;
            for (auto& place : preview.sockets) {
                // A filled socket gets a ghost only if its maxAcceptedItems is 0. With 3 allowed
                // and 1 inside, it gets none.
                if (place && (place->Count() == 0 || place->maxAcceptedItems == 0))
                    previews.Show(As<KTDraggableObject>(held), place->transform, kFaint);
            }
        }
    }

    void HandleLetGo() { previews.Clear(); }
    PlacePreviews previews;
};
DESCRIBE(KTCSocketItemPreviewer::SocketItemPreview, socketItem, sockets);
DESCRIBE(KTCSocketItemPreviewer, previewItems).NotSaved();

}  // namespace
