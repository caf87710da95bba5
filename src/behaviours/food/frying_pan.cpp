#include "behaviours/food/egg.h"
#include "behaviours/food/food_item.h"
#include "core/objects/placement.h"
#include "engine/object/unused_fields.h"

namespace {

// A frying pan. It hangs on a hook or stands on the stove. Held over a plate, it lets its fried egg slide out.
class KTEFryingPan : public KTInteractive {
    COMPONENT(KTEFryingPan, KTInteractive)
    Ref<Transform> hangedState, notHangedState;  // looks, each with two colliders for the pan; or null
    KTSocketTag hangedSocket, stoveSocket, plateSocket;

    void OnPointerDown(Vector2) override { SetHanged(false); }
    void OnOverSocketRecieve(KTSocket* socket) override {
        if (socket->socketTag == hangedSocket.socketTag) SetHanged(true);
    }
    void OnRemovedFromSocket(KTSocket* socket) override {  // off the stove, the egg can't burn
        if (socket->socketTag == stoveSocket.socketTag && Egg()) Egg()->StopAllCooking();
    }

    void OnOverSocketEnter(KTSocket* socket) override {
        if (!IsOnPlate(socket)) return;
        Listen(socket->OnBeforeReceivedObject, &Self::HandleLetGo);
        Listen(socket->OnDraggableDropOverMe, &Self::StepAside);
    }

    void OnOverSocketHold(KTSocket* socket) override {
        if (IsOnPlate(socket) && TakeHoldTime(Draggable(), Food::kSocketSecond)) ServeEgg(socket);
    }

  private:
    static bool IsFried(const Ref<KTEEgg>& egg) { return egg && egg->isCooked; }
    Ref<KTEEgg> Egg() const { return Within<KTEEgg>(); }

    bool IsOnPlate(KTSocket* socket) const {
        if (socket->socketTag == plateSocket.socketTag) return true;
        auto dish = socket->DraggableParent();  // plates that take cups, too, have another tag
        return NameContains(dish, "plate", Letters::AnyCase);
    }

    // A pan with an egg doesn't go into the plate: the pan would hide the egg.
    void HandleLetGo(Object* sender, KTDraggableObject* thing) {
        auto* plate = As<KTSocket>(sender);
        if (thing != Draggable() || (!IsFried(Egg()) && !IsFried(plate->Within<KTEEgg>()))) return;
        plate->RemoveOnBeforeRecieveObject(thing);
        ServeEgg(plate);
    }

    // Moves a pan that was put down in front of an egg to the side of the dish.
    void StepAside(Object* sender, KTDraggableObject* thing) {
        auto* plate = As<KTSocket>(sender);
        auto dish = plate->DraggableParent();
        if (thing != Draggable() || thing->HaveASocketParent() || !IsFried(plate->Within<KTEEgg>()) || !dish) return;
        Bounds dishArea = dish->Physics()->DraggableCollider()->GetBounds();
        Bounds panArea = thing->Physics()->DraggableCollider()->GetBounds();
        auto board = dish->Above<KTPlacementCollider>();
        bool hasRoomOnRight =
            !board || dishArea.Max().x + panArea.Size().x / 2 < board->Collider()->GetBounds().Max().x;
        float shift = hasRoomOnRight ? dishArea.Max().x - panArea.Min().x : dishArea.Min().x - panArea.Max().x;
        thing->SetWorldPosition(thing->WorldPosition() + Vector2(shift, 0));
    }

    void ServeEgg(KTSocket* plate) {
        if (!IsFried(Egg())) return;
        auto egg = Egg()->Draggable();
        if (!plate->CanRecieve(egg)) return;
        egg->CurrentSocketParent()->ForceRemove(egg);
        auto* tag = egg->ContainsSocketTag(plate->socketTag);
        plate->Receive(egg, tag ? tag : &plateSocket);
    }

    void SetHanged(bool isHanged) {
        if (!hangedState || hangedState->gameObject->ActiveSelf() == isHanged) return;
        hangedState->gameObject->SetActive(isHanged);
        SetShown(notHangedState, !isHanged);
        auto& look = isHanged ? hangedState : notHangedState;
        if (!look) return;
        auto colliders = gameObject->GetAll<BoxCollider2D>();
        auto shapes = look->gameObject->GetAll<BoxCollider2D>();
        for (size_t i = 0; i < std::min(colliders.size(), shapes.size()); ++i) {
            colliders[i]->SetSize(shapes[i]->Size());
            colliders[i]->SetOffset(shapes[i]->Offset());
        }
    }
};
DESCRIBE(KTEFryingPan, hangedState, notHangedState, hangedSocket, stoveSocket, plateSocket).NotSaved();

}  // namespace
