#include "behaviours/containers/stackable.h"
#include "behaviours/toolkit/lists.h"
#include "core/game/utilities.h"
#include "core/objects/spawners.h"

// Cups and plates: where they hang, stand and lie, and how they are filled and stacked.
namespace {

// A socket with several places, each for a limited number of things. A new thing goes to the nearest free place.
class KTCHomeDetectSocketPositions : public KTBehaviour {
    COMPONENT(KTCHomeDetectSocketPositions, KTBehaviour)
    struct Position {
        RECORD(Position)
        Ref<Transform> transformObject;
        float zIncrement = 0;
        int maxObjects = 0;
        bool flipX = false;  // things are mirrored there
    };
    List<Position> positions;
    bool calculateFromBase = false;  // the place is for a thing's lower edge, not for its middle

    void WhenLoaded() override {
        auto socket = Get<KTSocket>();
        std::erase_if(positions, [](auto& place) { return !place.transformObject; });
        Listen(socket->OnReceivedObject, &Self::HandleReceivedObject);
        for (auto& place : positions) {
            for (auto* thing : place.transformObject->gameObject->AllWithin<KTDraggableObject>(Inactive::Include))
                if (thing->transform->Parent() == place.transformObject && !socket->Contains(thing))
                    socket->Receive(thing, KTSocket::Entrance::AtOnce);
        }
        for (auto& thing : std::vector(socket->DraggablesList()))
            if (thing->transform->Parent() == transform) HandleReceivedObject(thing);  // it has no place yet
    }

  private:
    void HandleReceivedObject(KTDraggableObject* thing) {
        if (positions.empty()) return;
        if (auto* place = NearestFree(thing))
            PutInto(*place, thing);
        else
            Get<KTSocket>()->Discard(thing);
    }

    const Position* NearestFree(KTDraggableObject* thing) const {
        Vector2 from{thing->WorldPosition().x, HeightOf(thing)};
        const Position* nearest = nullptr;
        float nearestDistance = 0;
        for (auto& place : positions) {
            if (place.transformObject->ChildCount() >= place.maxObjects) continue;
            float distance = Distance(from, Vector2(place.transformObject->Position()));
            if (nearest && distance >= nearestDistance) continue;
            nearest = &place;
            nearestDistance = distance;
        }
        return nearest;
    }

    void PutInto(const Position& place, KTDraggableObject* thing) {
        auto* tag = thing->ContainsSocketTag(Get<KTSocket>()->socketTag);
        thing->transform->SetParent(place.transformObject);
        thing->SetLocalPosition(tag ? tag->offset : Vector2());
        thing->SetLocalPositionZ(0);
        thing->SetWorldPositionZ(thing->WorldPosition3().z + place.zIncrement);
        if (place.flipX) {
            thing->SetLocalRotation(-thing->LocalRotation());
            thing->SetScale({-std::abs(thing->Scale().x), thing->Scale().y});
        }
        if (calculateFromBase)
            thing->SetLocalPositionY(thing->LocalPosition().y + thing->WorldPosition().y - HeightOf(thing));
    }

    float HeightOf(KTDraggableObject* thing) const {
        return calculateFromBase ? thing->Physics()->DraggableCollider()->GetBounds().Min().y
                                 : thing->WorldPosition().y;
    }
};
DESCRIBE(KTCHomeDetectSocketPositions::Position, transformObject, zIncrement, maxObjects, flipX);
DESCRIBE(KTCHomeDetectSocketPositions, positions, calculateFromBase);

// Among the new things of its spawner, a lower one is drawn in front of a higher one.
class KTCHomeOnSpawnSorting : public KTBehaviour {
    COMPONENT(KTCHomeOnSpawnSorting, KTBehaviour)
    void Start() override { Listen(Get<KTConstantSpawner>()->OnDraggableSpawned, &Self::HandleSpawned); }

  private:
    void HandleSpawned(KTDraggableObject* thing) {
        float lowest = thing->Get<BoxCollider2D>()->GetBounds().Min().y;
        thing->UpdateSorting(KTUtilities::GetOrderByY(lowest), SpriteLayer::S_INTERACTIVE);
    }
};
DESCRIBE(KTCHomeOnSpawnSorting);

// Nothing can be stacked on the new things of these spawners before somebody has taken them from their shelf.
class KTCHomeSpawnedStackable : public KTBehaviour {
    COMPONENT(KTCHomeSpawnedStackable, KTBehaviour)
    List<Ref<KTConstantSpawner>> spawners;
    List<Ref<KTDraggableObject>> draggables;  // those that nobody has taken yet

    void Start() override {
        for (auto& spawner : spawners)
            if (spawner) Listen(spawner->OnDraggableSpawned, &Self::HandleSpawned);
        std::erase(draggables, nullptr);
        for (auto& thing : draggables) ListenOnce(thing->OnPointerDown, &Self::HandleFirstTouch);
    }

  private:
    void HandleSpawned(KTDraggableObject* thing) {
        auto stackable = thing->Get<KTEStackable>();
        if (!stackable) return;
        stackable->canStackOnTopOfThis = false;
        if (IsListed(draggables, thing)) return;
        ListenOnce(thing->OnPointerDown, &Self::HandleFirstTouch);
        draggables.push_back(thing);
    }

    void HandleFirstTouch(Object* sender) {
        auto* thing = As<KTDraggableObject>(sender);
        thing->Get<KTEStackable>()->canStackOnTopOfThis = true;
        std::erase(draggables, thing);
    }
};
DESCRIBE(KTCHomeSpawnedStackable, spawners, draggables);

// A socket that passes each thing on to the nearest plate with room for it.
class KTCHomeAddToPlate : public KTInteractive {
    COMPONENT(KTCHomeAddToPlate, KTInteractive)
    List<Ref<Transform>> positions;  // where plates may be
    List<SensitiveType> plateTags;
    bool onlyLoosePlates = false;  // sockets of furniture, as a sink or a shelf, don't count

    void Start() override {
        if (auto funnel = Get<KTSocket>()) Listen(funnel->OnReceivedObject, &Self::Me_OnReceivedObject);
    }

  private:
    Ref<KTSocket> NearestPlate(KTDraggableObject* thing) const {
        Ref<KTSocket> nearest;
        float nearestDistance = 10000;
        for (auto& place : positions) {
            if (!place) continue;
            for (auto* plate : place->gameObject->AllWithin<KTSocket>()) {
                float distance = Distance(thing->WorldPosition(), plate->WorldPosition());
                bool isPlate = IsListed(plateTags, plate) && (!onlyLoosePlates || plate->Above<KTDraggableObject>());
                bool isOpen = isPlate && plate->Collider()->Enabled();  // not in the sink, nor behind a door
                if (isOpen && distance < nearestDistance && plate->CanRecieve(thing)) {
                    nearest = plate;
                    nearestDistance = distance;
                }
            }
        }
        return nearest;
    }

    void Me_OnReceivedObject(KTDraggableObject* thing) {
        auto funnel = Get<KTSocket>();
        auto plate = NearestPlate(thing);
        if (!plate) {
            funnel->Discard(thing);
            return;
        }
        funnel->Remove(thing);
        if (!plate->Receive(thing)) thing->BeginDrop();
    }
};
DESCRIBE(KTCHomeAddToPlate, positions, plateTags, onlyLoosePlates).ContentOnly({"onlyLoosePlates"});

// A socket that empties the things which are put into it. While they are in there, nothing can be put into them.
class KTCHomeDiscard : public KTResponse {
    COMPONENT(KTCHomeDiscard, KTResponse)
    List<SensitiveType> sockets;           // tags of the inner sockets that are closed
    List<Ref<KTSocket>> draggableSockets;  // those that are closed now

    void OnReceivedObject(KTDraggableObject* thing) override {
        CloseSocketsOf(thing);
        auto pile = thing->Get<KTEStackable>();
        if (pile) {
            Listen(pile->OnStack, &Self::CloseSocketsOf);
            Listen(pile->OnUnstack, &Self::OpenSocketsOfRemoved);
        }
    }

    void OnRemovedObject(KTDraggableObject* thing) override {
        auto pile = thing->Get<KTEStackable>();
        if (pile) {
            Unlisten(pile->OnStack, &Self::CloseSocketsOf);
            Unlisten(pile->OnUnstack, &Self::OpenSocketsOfRemoved);
        }
        OpenSocketsOfRemoved();
    }

  private:
    void CloseSocketsOf(Object* thing) {
        for (auto* inner : As<Component>(thing)->gameObject->AllWithin<KTSocket>()) {
            if (!IsListed(sockets, inner)) continue;
            inner->DiscardAll();
            inner->Collider()->SetEnabled(false);
            draggableSockets.push_back(inner);
        }
    }

    void OpenSocketsOfRemoved() {  // only the sockets of things that have left
        std::erase_if(draggableSockets, [&](auto& inner) {
            if (inner && inner->transform->IsWithin(transform)) return false;
            if (inner) inner->Collider()->SetEnabled(true);
            return true;
        });
    }
};
DESCRIBE(KTCHomeDiscard, sockets, draggableSockets);

}  // namespace
