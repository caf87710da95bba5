#include "behaviours/characters/figure.h"
#include "behaviours/containers/stackable.h"
#include "behaviours/toolkit/lists.h"
#include "core/game/utilities.h"
#include "core/objects/spawners.h"

// Scripts for spawners and for the new things that they hand out.
namespace {

// A roll, as of paper. It turns a little when a piece is pulled off, and turns back when it is touched.
class KTCHomeOnSpawnRotation : public KTBehaviour {
    COMPONENT(KTCHomeOnSpawnRotation, KTBehaviour)
    float defaultRotation = 0, newRotation = 0;
    Ref<KTConstantSpawner> mySpawner;
    Ref<KTClickableObject> resetterCliclable;
    Ref<KTSocket> resetterSocket;  // a thing in this socket turns the roll, too; without it the roll turns back

    void Start() override {
        if (!mySpawner) return;
        Listen(mySpawner->OnDraggableSpawned, &Self::Turn);
        if (resetterCliclable) Listen(resetterCliclable->OnPointerDown, &Self::TurnBack);
        if (!resetterSocket) return;
        Listen(resetterSocket->OnReceivedObject, &Self::Turn);
        Listen(resetterSocket->OnRemovedObject, &Self::TurnBack);
    }

  private:
    void Turn() { SetWorldRotation(newRotation); }
    void TurnBack() { SetWorldRotation(defaultRotation); }
};
DESCRIBE(KTCHomeOnSpawnRotation, defaultRotation, newRotation, mySpawner, resetterCliclable, resetterSocket);

// Gives the new things of its spawner another size.
class KTCHomeOnSpawnScale : public KTBehaviour {
    COMPONENT(KTCHomeOnSpawnScale, KTBehaviour)
    float scale = 0;

    void Start() override { Listen(Get<KTConstantSpawner>()->OnDraggableSpawned, &Self::HandleSpawned); }

  private:
    void HandleSpawned(Object*, KTDraggableObject* draggable) { draggable->SetScale({scale, scale}); }
};
DESCRIBE(KTCHomeOnSpawnScale, scale)
.NotSaved();

// Among the new things of its spawner, a lower one is drawn in front of a higher one.
class KTCHomeOnSpawnSorting : public KTBehaviour {
    COMPONENT(KTCHomeOnSpawnSorting, KTBehaviour)
    void Start() override { Listen(Get<KTConstantSpawner>()->OnDraggableSpawned, &Self::HandleSpawned); }

  private:
    void HandleSpawned(Object*, KTDraggableObject* draggable) {
        float lowest = draggable->Get<BoxCollider2D>()->GetBounds().Min().y;
        draggable->UpdateSorting(KTUtilities::GetOrderByY(lowest), SpriteLayer::S_INTERACTIVE);
    }
};
DESCRIBE(KTCHomeOnSpawnSorting);

// Nothing can be stacked on the new things of these spawners before somebody has taken them from their shelf.
class KTCHomeSpawnedStackable : public KTBehaviour {
    COMPONENT(KTCHomeSpawnedStackable, KTBehaviour)
    std::vector<Ref<KTConstantSpawner>> spawners;
    std::vector<Ref<KTDraggableObject>> draggables;  // those that nobody has taken yet

    void Start() override {
        for (auto& spawner : spawners)
            if (spawner) Listen(spawner->OnDraggableSpawned, &Self::HandleSpawned);
        std::erase(draggables, nullptr);
        for (auto& draggable : draggables) ListenOnce(draggable->OnPointerDown, &Self::HandleFirstTouch);
    }

  private:
    void HandleSpawned(Object*, KTDraggableObject* draggable) {
        auto stackable = draggable->Get<KTEStackable>();
        if (!stackable) return;
        stackable->canStackOnTopOfThis = false;
        if (IsListed(draggables, draggable)) return;
        ListenOnce(draggable->OnPointerDown, &Self::HandleFirstTouch);
        draggables.push_back(draggable);
    }

    void HandleFirstTouch(Object* sender, Vector2) {
        auto* draggable = As<KTDraggableObject>(sender);
        draggable->Get<KTEStackable>()->canStackOnTopOfThis = true;
        std::erase(draggables, draggable);
    }
};
DESCRIBE(KTCHomeSpawnedStackable, spawners, draggables);

// A thing that carries the people and pets who land on it, and is drawn together with them. Those who only touch its
// side are not carried.
class KTEUpdateSortingGroupHome : public KTBehaviour, public IContacts {
    COMPONENT(KTEUpdateSortingGroupHome, KTBehaviour)
    void OnCollisionEnter2D(const Collision2D& collision) override {
        auto figure = collision.gameObject->Get<Figure>();
        if (!figure) return;
        float feet = figure->Draggable()->Physics()->SupportBottom();
        if (feet > collision.otherCollider->GetBounds().Min().y) KTUtilities::SetParent(figure, this);
    }
};
DESCRIBE(KTEUpdateSortingGroupHome);

}  // namespace
