#include "behaviours/containers/bag.h"
#include "behaviours/containers/stackable.h"
#include "behaviours/food/plate.h"

namespace {

// On a socket in which things of one kind pile up. Plates lose their food before they go in.
class KTEStackInSocket : public KTInteractive {
    COMPONENT(KTEStackInSocket, KTInteractive)
    int initialStackCount = 0;

    void Start() override {
        auto socket = Get<KTSocket>();
        if (!socket) return;
        socket->Start();
        if (auto pile = Pile(nullptr)) initialStackCount = int(pile->stack.size());
        Listen(socket->OnBeforeReceivedObject, &Self::OnBeforeReceive);
        socket->draggableIgnoreInterogations.Add(this, &Self::IgnoreObject);
    }

  private:
    Ref<KTEStackable> Pile(const KTDraggableObject* but) const {
        for (auto& held : Get<KTSocket>()->DraggablesList()) {
            if (held && held != but)
                if (auto pile = held->Get<KTEStackable>()) return pile;
        }
        return nullptr;
    }

    bool IgnoreObject(KTDraggableObject* thing) {
        auto arriving = thing->Get<KTEStackable>();
        auto pile = Pile(thing);
        return arriving && pile && pile->ID != arriving->ID;
    }

    static void EmptyPlates(const Component* thing) {
        for (auto* plate : thing->gameObject->AllWithin<KTEPlate>()) {
            for (auto& food : std::vector(plate->PlateSocket()->DraggablesList())) {
                if (!food) continue;
                plate->PlateSocket()->Remove(food);
                food->DestroyMe();
            }
        }
    }

    // When plates were dropped right onto the pile, those below still hold food.
    void EmptyPile(const KTDraggableObject* arriving) {
        auto lowest = Pile(arriving);
        if (!lowest) return;
        auto members = lowest->stack;
        if (int(members.size()) != initialStackCount)
            for (auto& member : members)
                if (member) EmptyPlates(member);
        initialStackCount = int(members.size());
    }

    void OnBeforeReceive(KTDraggableObject* thing) {
        EmptyPlates(thing);
        EmptyPile(thing);
        auto arriving = thing->Get<KTEStackable>();
        if (!arriving) return;
        for (auto& held : std::vector(Get<KTSocket>()->DraggablesList())) {
            auto pile = held && held != thing ? held->Get<KTEStackable>() : nullptr;
            if (!arriving->AddToStackParent(pile, nullptr, true)) continue;  // that one is full
            initialStackCount = int(pile->stack.size());
            Get<KTSocket>()->RemoveOnBeforeRecieveObject(thing);
            return;  // it lies on the pile now
        }
    }
};
DESCRIBE(KTEStackInSocket, initialStackCount);

// On a socket that takes no large piles, and in which nothing can pile up.
class KTEStackSocket : public KTBehaviour {
    COMPONENT(KTEStackSocket, KTBehaviour)
    int maxNumberOfStack = 0;  // on top of what arrives

    void Start() override {
        auto socket = Get<KTSocket>();
        socket->draggableIgnoreInterogations.Add(this, &Self::ShouldIgnore);
        Listen(socket->OnReceivedObject, &Self::HandleReceived);
        Listen(socket->OnRemovedObject, &Self::HandleRemoved);
    }

    void WhenLoaded() override {
        for (auto& thing : Get<KTSocket>()->DraggablesList()) SetStackable(thing, false);
    }

  private:
    bool ShouldIgnore(KTDraggableObject* thing) {
        auto pile = thing->Get<KTEStackable>();
        return pile && int(pile->stack.size()) > maxNumberOfStack;
    }

    void HandleReceived(KTDraggableObject* thing) { SetStackable(thing, false); }
    void HandleRemoved(KTDraggableObject* thing) { SetStackable(thing, true); }
    static void SetStackable(KTDraggableObject* thing, bool canStack) {
        if (auto pile = thing->Get<KTEStackable>()) pile->canStack = canStack;
    }
};
DESCRIBE(KTEStackSocket, maxNumberOfStack).Needs<KTSocket>();

// For a dish. While it holds something, it can't be piled up. While it is in a pile, nothing can go into it.
class KTEDisableStackable : public KTBehaviour {
    COMPONENT(KTEDisableStackable, KTBehaviour)
    RComponent stackable, socket;

    void Start() override {
        dish = stackable.GetTarget<KTEStackable>();
        inside = socket.GetTarget<KTSocket>();
        if (!dish || !inside) {
            LogWarning(inside ? "KTEDisableStack stackable is null" : "KTEDisableStack socket is null", this);
            return;
        }
        for (auto* event : {&inside->OnReceivedObject, &inside->OnRemovedObject, &inside->OnDiscardObject})
            Listen(*event, &Self::HandleChanged);
        Listen(inside->OnBeforeReceivedObject, &Self::HandleBeforeReceived);
        Listen(dish->Draggable()->OnPointerDown, &Self::HandleChanged);  // its old socket may have forbidden piles
    }

  private:
    void HandleChanged() {
        auto socket = dish->Draggable()->CurrentSocketParent();
        dish->canStack = inside->Count() == 0 && !(socket && socket->Get<KTEStackSocket>());
    }

    void HandleBeforeReceived(KTDraggableObject* thing) {
        if (!dish->IsMember() && dish->stack.empty()) return;
        inside->RemoveOnBeforeRecieveObject(thing);
        Packing::PutInFront(thing, dish->GetFirstMember(), 1);
    }

    Ref<KTEStackable> dish;
    Ref<KTSocket> inside;
};
DESCRIBE(KTEDisableStackable, stackable, socket);

// On a socket: lays its things on top of each other until the socket is full. Fingers can only take the top one.
class KTEStack : public KTBehaviour {
    COMPONENT(KTEStack, KTBehaviour)
    float yPos = 0.1f;  // from one thing to the next
    int socketSize = 5;
    bool isPole = false;  // all things are in the middle, else each lies where it was dropped

    void Start() override {
        Listen(Get<KTSocket>()->OnReceivedObject, &Self::UpdateInput);
        Listen(Get<KTSocket>()->OnRemovedObject, &Self::HandleRemoved);
        Listen(Get<KTSocket>()->OnGrownBack, &Self::UpdateInput);
        After(0, &Self::UpdateInput);  // once all bodies are there
    }

    void UpdateInput() {
        auto socket = Get<KTSocket>();
        socket->RemoveNulls();
        float height = 0;
        Ref<KTDraggableObject> top;
        for (auto& held : socket->DraggablesList()) {
            held->SetLocalPosition({isPole ? 0 : held->LocalPosition().x, height});
            for (auto* inside : held->gameObject->AllOwn<KTSocket>(Inactive::Include))
                inside->draggableIgnoreInterogations.Add(this, &Self::IsShut);
            if (!held->IsGrowingBack()) {
                height += yPos;
                top = held;
            }
        }
        for (auto& held : socket->DraggablesList()) held->Physics()->SetSimulated(held == top);
        socket->Collider()->SetEnabled(socket->Count() < socketSize);
    }

  private:
    bool IsShut() { return true; }  // a dish in the pile takes nothing
    void HandleRemoved(KTDraggableObject* thing) {
        for (auto* inside : thing->gameObject->AllOwn<KTSocket>(Inactive::Include))
            inside->draggableIgnoreInterogations.Remove(this, &Self::IsShut);
        if (!thing->IsMoving()) thing->Physics()->SetSimulated(true);
        UpdateInput();
    }
};
DESCRIBE(KTEStack, yPos, socketSize, isPole).Needs<KTSocket>().ContentOnly({"isPole"});
METHODS(KTEStack, UpdateInput);

}  // namespace
