#include "core/objects/placement.h"
#include "core/script.h"
#include "engine/animate/tween.h"

// A basket into which children throw things.
namespace {

// The area in front of the basket. When a finger lets a thing go here, the thing flies on with the finger's speed.
class KTCVimble1BasketArea : public KTResponse {
    COMPONENT(KTCVimble1BasketArea, KTResponse)
    float forceMultiplier = 100;  // times the speed of the finger
    Vector2 minForce{-10, -10};   // is added to this force
    Vector2 maxForce{10, 10};

    void WhenLoaded() override {
        if (auto socket = Socket()) socket->maxAcceptedItems = 0;
    }

    void OnDraggableEnterOverMe(KTDraggableObject* thing, Vector2) override {
        measuring.Stop();
        measuring = StartRoutine(CalculateSpeed(thing));
    }

    void OnDraggableDropOverMe(KTDraggableObject* thing, Vector2) override {
        measuring.Stop();
        Vector2 force = minForce + velocity * forceMultiplier;
        StartRoutine(Push(thing, {std::min(force.x, maxForce.x), std::min(force.y, maxForce.y)}));
    }

  private:
    Routine CalculateSpeed(Ref<KTDraggableObject> thing) {
        velocity = {};
        for (Vector2 previous = thing->WorldPosition(); thing;) {
            co_await NextFrame();
            if (!thing || !thing->IsMoving()) co_return;
            velocity = (thing->WorldPosition() - previous) / Time::Delta();
            previous = thing->WorldPosition();
        }
    }

    Routine Push(Ref<KTDraggableObject> thing, Vector2 force) const {
        co_await PhysicsStep();
        if (thing && thing->IsFalling()) thing->Physics()->AddForce(force);
    }

    RoutineHandle measuring;
    Vector2 velocity;
};

// The basket. A thing that falls on its surface goes into the first free socket. A mark shows how full the basket is.
class KTCVimble1BasketHolder : public KTBehaviour {
    COMPONENT(KTCVimble1BasketHolder, KTBehaviour)
    Ref<Transform> moveTarget;  // the mark
    Ref<KTPlacementCollider> placement;
    List<Ref<KTSocket>> sockets;
    List<Vector2> targetLevels;  // local places of the mark: with no thing, with one thing …

    void WhenLoaded() override {
        if (placement) {
            Listen(placement->OnCollision, &Self::OnPlacementCollision);
            Listen(placement->OnLayerUpdate, &Self::HandlePlaced);
        }
        for (auto& socket : sockets) {
            if (!socket) continue;
            Listen(socket->OnReceivedObject, &Self::ShowLevel);
            Listen(socket->OnRemovedObject, &Self::HandleRemoved);
        }
        if (CountThings() > 0) ShowLevel();
    }

  private:
    void OnPlacementCollision(const Collision2D& collision) {
        if (auto thing = collision.otherObject->Get<KTDraggableObject>()) ReceiveSoon(thing);
    }

    // Also catches a thing that a finger puts directly on the surface, because such a thing doesn't collide.
    void HandlePlaced() {
        for (auto* child : placement->transform->Children())
            if (auto thing = child->Get<KTDraggableObject>()) ReceiveSoon(thing);
    }

    void ReceiveSoon(Ref<KTDraggableObject> thing) {
        After(0, [this, thing] {
            if (thing && !thing->IsMoving() && thing->DoNotHaveASocketParent()) ReceiveDraggable(thing);
        });
    }

    Ref<KTSocket> FirstFreeFor(const Ref<KTDraggableObject>& thing) const {
        for (auto& socket : sockets)
            if (socket && socket->CanRecieve(thing) && thing->ContainsSocketTag(socket->socketTag)) return socket;
        return nullptr;
    }

    void ReceiveDraggable(const Ref<KTDraggableObject>& thing) {
        auto socket = FirstFreeFor(thing);
        if (!socket) return;
        thing->StopFalling();
        socket->Receive(thing);
    }

    // When a thing was taken out of three or more sockets, the others move up.
    void HandleRemoved() {
        ShowLevel();
        if (sockets.size() < 3) return;
        After(0, [this] {
            for (auto& socket : sockets) {
                auto thing = socket ? socket->FirstChild() : nullptr;
                auto next = thing ? FirstFreeFor(thing) : nullptr;
                if (!next || std::ranges::find(sockets, next) >= std::ranges::find(sockets, socket)) continue;
                socket->ForceRemove(thing);
                next->Receive(thing);
            }
        });
    }

    size_t CountThings() const {
        size_t count = 0;
        for (auto& socket : sockets) count += socket ? size_t(socket->Count()) : 0;
        return count;
    }

    void ShowLevel() {
        if (!moveTarget || targetLevels.empty()) return;
        Vector2 level = targetLevels[std::min(CountThings(), targetLevels.size() - 1)];
        Tween::MoveTo(moveTarget, level, 0.4f).Local().Ease(Ease::OutBack);
    }
};

DESCRIBE(KTCVimble1BasketArea, forceMultiplier, minForce, maxForce).NotSaved();
DESCRIBE(KTCVimble1BasketHolder, moveTarget, placement, sockets, targetLevels).NotSaved();

}  // namespace
