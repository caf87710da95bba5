#include "behaviours/food/plate.h"
#include "behaviours/food/silverware.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/names.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/town_opening.h"
#include "core/objects/placement.h"
#include "core/objects/spawners.h"
#include "engine/machine/state_machine.h"

// Dishes, the places for them, and the spawners that bring them.
namespace {

// The base of scripts that put the things in a new glass or on a new plate side by side. They do so when the glass or
// the plate has grown to its full size.
class ArrangesContents : public KTBehaviour {
    COMPONENT(ArrangesContents, KTBehaviour)

    void WhenLoaded() override {
        auto spawner = Within<KTConstantSpawner>();
        if (!opening.IsNow() || !spawner) return;
        Listen(spawner->OnDraggableSpawned, &Self::HandleSpawn);
        for (auto& target : spawner->spawnTargets) ArrangeAll(target);
        ArrangeAll(spawner->poolTransform);
    }

  protected:
    ArrangesContents() = default;
    virtual Ref<KTSocket> SocketIn(const KTDraggableObject* thing) const = 0;  // null for things of other kinds
    virtual void HandleFound(KTSocket* /*glassOrPlate*/) {}                    // at the start

  private:
    void ArrangeAll(const Transform* parent) {
        if (!parent) return;
        for (auto* thing : parent->gameObject->AllWithin<KTDraggableObject>(Inactive::Include)) {
            auto socket = SocketIn(thing);
            if (socket) HandleFound(socket.get());
            ResetInSocket(socket);
        }
    }

    void HandleSpawn(KTDraggableObject* thing) {
        if (SocketIn(thing)) StartRoutine(YCheckSize(thing));
    }

    Routine YCheckSize(Ref<KTDraggableObject> thing) {
        constexpr float kGrows = 1;  // second
        co_await Seconds(kGrows);
        if (thing) ResetInSocket(SocketIn(thing));
    }

    // The first thing goes to the middle, the others in turn to the left and to the right.
    static void ResetInSocket(const Ref<KTSocket>& socket) {
        if (!socket || !socket->Collider()) return;
        float quarter = socket->Collider()->GetBounds().Size().x / 4;
        for (int i = 0; i < socket->Count(); ++i) {
            auto thing = socket->GetDraggableAtIndex(i);
            thing->Physics()->SetKinematic(true);
            auto box = As<BoxCollider2D>(thing->Physics()->DraggableCollider());
            float height = box ? box->Size().x / 2 : 0;
            float side = i % 2 ? -quarter : quarter;
            thing->SetLocalPosition({i == 0 ? 0 : side, height});
        }
    }

    TownOpening opening;
};
DESCRIBE(ArrangesContents);

// Glasses with pens.
class KTCSetPenGlass : public ArrangesContents {
    COMPONENT(KTCSetPenGlass, ArrangesContents)

  protected:
    Ref<KTSocket> SocketIn(const KTDraggableObject* thing) const override {
        auto machine = thing->Within<StateMachineFSM>(Inactive::Include);
        constexpr auto kPenGlass = "penholder";  // in the names of the state machines of these glasses
        bool isPenGlass = machine && InSmallLetters(machine->fsm.name).find(kPenGlass) != std::string::npos;
        return isPenGlass ? machine->gameObject->Get<KTSocket>() : nullptr;
    }

    void HandleFound(KTSocket* glass) override {  // its state machine begins anew
        for (bool on : {false, true}) glass->Get<StateMachineFSM>()->SetEnabled(on);
    }
};
DESCRIBE(KTCSetPenGlass);

// Plates with food.
class KTCSetPlateSocket : public ArrangesContents {
    COMPONENT(KTCSetPlateSocket, ArrangesContents)

  protected:
    Ref<KTSocket> SocketIn(const KTDraggableObject* thing) const override {
        auto plate = thing->Within<KTEPlate>(Inactive::Include);
        return plate ? plate->PlateSocket() : nullptr;
    }
};
DESCRIBE(KTCSetPlateSocket);

// Puts a thing higher or lower, so that its lowest edge is at the height of its parent.
void StandOnLowestEdge(KTDraggableObject* thing) {
    float bottom = thing->Physics()->SupportBottom();
    if (thing->LocalRotation() != 0)
        bottom = std::min(bottom, thing->Physics()->DraggableCollider()->GetBounds().Min().y);
    thing->SetLocalPositionY(thing->WorldPosition().y - bottom);
}

// A thing that falls onto one of the colliders stands there on its lowest edge. Without useList this is so for all
// surfaces of the town.
class KTCSetColliderYPosition : public KTBehaviour {
    COMPONENT(KTCSetColliderYPosition, KTBehaviour)
    bool useList = false;
    List<Ref<KTPlacementCollider>> colliders;

    void WhenLoaded() override {
        if (!useList || colliders.empty())
            colliders.assign(KTPlacementCollider::placements.begin(), KTPlacementCollider::placements.end());
        for (auto& surface : colliders)
            if (surface) Listen(surface->OnCollisionAddToSocket, &Self::HandleAddSocket);
    }

  private:
    void HandleAddSocket(KTDraggableObject* thing) { StandOnLowestEdge(thing); }
};
DESCRIBE(KTCSetColliderYPosition, useList, colliders);

// Things stand on their lowest edge also when they lie aslant, in all sockets of the town that place them by it.
class KTCSetSocketYPositions : public KTBehaviour {
    COMPONENT(KTCSetSocketYPositions, KTBehaviour)
    List<Ref<KTSocket>> sockets;  // found by itself

    void WhenLoaded() override {
        sockets.clear();
        for (auto* socket : GameObject::FindAll<KTSocket>(Inactive::Include)) {
            sockets.push_back(socket);
            if (!socket->MoveAnimation && socket->GoToAnchorY && socket->CalcFromBase)
                Listen(socket->OnReceivedObject, &Self::HandleRecieve);
        }
    }

  private:
    void HandleRecieve(KTDraggableObject* thing) { StandOnLowestEdge(thing); }
};
DESCRIBE(KTCSetSocketYPositions, sockets).NotInContent("in this town, sockets do this by themselves");

bool CanHoldFood(const KTDraggableObject* thing) { return thing->Within<KTEPlate>(); }

// A socket only for plates.
class KTCPlateSocket : public KTResponse {
    COMPONENT(KTCPlateSocket, KTResponse)
    bool Refuses(KTDraggableObject* thing) override { return !CanHoldFood(thing); }
};
DESCRIBE(KTCPlateSocket);

// A socket for plates, for some kinds of cutlery, or for both.
class KTCOnlySilverware : public KTResponse {
    COMPONENT(KTCOnlySilverware, KTResponse)
    bool plate = false, silverware = false;
    List<CulteryType> type;

    bool Refuses(KTDraggableObject* thing) override {
        if (plate && CanHoldFood(thing)) return false;
        auto cutlery = thing->Get<KTESilverware>();
        return !silverware || !cutlery || !IsListed(type, cutlery->type);
    }
};
DESCRIBE(KTCOnlySilverware, plate, silverware, type);

// A socket for things that can stand on raised surfaces, like tables.
class KTCTableSocket : public KTResponse {
    COMPONENT(KTCTableSocket, KTResponse)
    bool Refuses(KTDraggableObject* thing) override {
        return !thing->Physics()->placementLayers.Has(PhysicsLayer::L_NON_FLOOR());
    }
};
DESCRIBE(KTCTableSocket);

// Shows the stock of a spawner. A constant spawner has one picture for each thing in the socket that is its first
// target. The picture of a click spawner tells whether anything is left.
class KTCSpawnerContent : public KTBehaviour {
    COMPONENT(KTCSpawnerContent, KTBehaviour)
    RGameObject states, empty;
    Vector2 touchSize{0.37f, 0.25f};  // of the things in the socket; (0, 0): as everywhere

    void WhenLoaded() override {
        spawner = Get<KTSpawnerBase>();
        if (!spawner) return;
        Listen(spawner->OnDraggableSpawned, &Self::Refresh);
        Listen(spawner->OnDraggableAdded, &Self::Refresh);
        if (auto constant = Get<KTConstantSpawner>(); constant && !constant->spawnTargets.empty())
            socket = GetFrom<KTSocket>(constant->spawnTargets.front());
        if (socket) {
            Listen(socket->OnReceivedObject, &Self::HandleReceived);
            Listen(socket->OnRemovedObject, &Self::HandleRemoved);
            for (auto& thing : socket->DraggablesList()) HandleReceived(thing);
        }
        Refresh();
    }

  private:
    void HandleReceived(KTDraggableObject* thing) {
        auto* box = As<BoxCollider2D>(thing->Physics()->DraggableCollider());
        if (box && touchSize != Vector2()) box->SetSize(touchSize);
        Refresh();
    }

    void HandleRemoved(KTDraggableObject* thing) {
        if (touchSize != Vector2()) thing->Physics()->UpdateDragCollider();
        Refresh();
    }

    void Refresh() {
        if (Get<KTClickSpawner>()) ShowOnOrOff(spawner->AvailItemsCount() > 0, states, empty);
        if (!socket) return;
        auto pictures = states.Target();
        for (int i = 0; pictures && i < pictures->transform->ChildCount(); ++i)
            pictures->transform->Child(i)->gameObject->SetActive(i < socket->Count());
    }

    Ref<KTSpawnerBase> spawner;
    Ref<KTSocket> socket;
};
DESCRIBE(KTCSpawnerContent, states, empty, touchSize).ContentOnly({"touchSize"});

// Resets the gift boxes that its spawner hands out.
class KTCRevertGiftBox : public KTBehaviour {
    COMPONENT(KTCRevertGiftBox, KTBehaviour)

    void WhenLoaded() override {
        if (auto spawner = Get<KTConstantSpawner>())
            Listen(spawner->OnDraggableSpawned, &Self::HandleSpawn);
        else
            LogError(GetName() + " no spawner");
    }

  private:
    void HandleSpawn(KTDraggableObject* box) { box->TellMachine("OnReset"); }
};
DESCRIBE(KTCRevertGiftBox);

}  // namespace
