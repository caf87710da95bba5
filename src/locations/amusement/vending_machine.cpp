#include "behaviours/animation/sprite_animation.h"
#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/draw/text_mesh.h"
#include "engine/object/unused_fields.h"
#include "locations/amusement/tickets.h"

// The vending machine. It takes tickets and gives prizes. The button of each prize lights up if the tickets are enough.
namespace {

class KTCVimble1VendingMachineItem;

// The machine itself, with its tray. The tray's door is open as long as a prize lies in the tray.
class KTCVimble1VendingMachine : public KTBehaviour {
    COMPONENT(KTCVimble1VendingMachine, KTBehaviour)
    Delegate OnTransaction;  // sent when the number of tickets has changed

    Ref<KTSocket> itemOutput;
    Ref<KTESpriteAnimation> door;  // of the tray
    List<Ref<KTCVimble1VendingMachineItem>> items;

    int TicketCount() const { return Get<KTEDataHolder>()->ints; }
    int Receive(int value);  // returns the rest, because it never holds more than its dearest prize costs
    bool Sell(KTDraggableObject* item, int price);

    void WhenLoaded() override {
        if (!door || !itemOutput) return;
        if (!isOpen) door->ResetAnimation();
        Listen(itemOutput->OnReceivedObject, &Self::HandleTrayChanged);
        Listen(itemOutput->OnRemovedObject, &Self::HandleTrayChanged);
        HandleTrayChanged();
    }

  private:
    void HandleTrayChanged() {
        if (!movingDoor) movingDoor = StartRoutine(MoveDoor());
    }

    Routine MoveDoor() {
        while (isOpen != (itemOutput->Count() > 0)) {
            isOpen = !isOpen;
            door->PlayAnimation();
            co_await Until([this] { return !door->IsPlaying(); });
        }
    }

    int GetMaxItemPrice() const;
    void SetTicketCount(int count) {
        Get<KTEDataHolder>()->ints = count;
        OnTransaction(this);
    }

    bool isOpen = false;  // the door
    RoutineHandle movingDoor;
};

// One kind of prize, with its button. There is always one on show.
class KTCVimble1VendingMachineItem : public KTBehaviour {
    COMPONENT(KTCVimble1VendingMachineItem, KTBehaviour)
    Ref<KTConstantSpawner> spawner;
    Ref<KTClickableObject> buttonClickable;
    Ref<SpriteRenderer> buttonSpriteRenderer;
    Ref<Sprite> notAvailable, available;
    int price = 1;

    void WhenLoaded() override {
        Listen(buttonClickable->OnPointerDown, &Self::HandleButton);
        Listen(Above<KTCVimble1VendingMachine>()->OnTransaction, &Self::UpdateAvailability);
        UpdateAvailability();
        paneLock.Open();
        if (auto item = ShownItem()) paneLock.CloseAll(item);
        Listen(spawner->OnDraggableSpawned, &Self::HandleSpawned);
    }

  private:
    Ref<KTDraggableObject> ShownItem() const {
        return spawner->spawnTargets.empty() ? nullptr
                                             : spawner->spawnTargets[0]->gameObject->Within<KTDraggableObject>();
    }

    void HandleSpawned(KTDraggableObject* item) { paneLock.CloseAll(item); }
    void UpdateAvailability() {
        bool isEnough = Above<KTCVimble1VendingMachine>()->TicketCount() >= price;
        if (buttonSpriteRenderer) buttonSpriteRenderer->SetSprite(isEnough ? available : notAvailable);
    }

    void HandleButton() {
        auto item = ShownItem();
        if (!item) return;
        paneLock.Open();
        if (!Above<KTCVimble1VendingMachine>()->Sell(item, price)) paneLock.CloseAll(item);
    }

    TouchLock paneLock;  // locks the prize behind its pane
};

int KTCVimble1VendingMachine::GetMaxItemPrice() const {
    int price = 0;
    for (auto& item : items) price = std::max(price, item->price);
    return price;
}

int KTCVimble1VendingMachine::Receive(int value) {
    int accepted = std::clamp(GetMaxItemPrice() - TicketCount(), 0, value);
    if (accepted) SetTicketCount(TicketCount() + accepted);
    return value - accepted;
}

bool KTCVimble1VendingMachine::Sell(KTDraggableObject* item, int price) {
    if (TicketCount() < price || !itemOutput || itemOutput->Count() || !itemOutput->Receive(item)) return false;
    SetTicketCount(TicketCount() - price);
    return true;
}

// The slot that draws tickets in. If a ticket is worth more than the machine can take, the rest comes back as a ticket.
class KTCVimble1VendingMachineTicketAdapter : public KTResponse {
    COMPONENT(KTCVimble1VendingMachineTicketAdapter, KTResponse)
    RComponent rVendingMachine;
    float depth = 0.9f;  // units that it draws a ticket in
    Ref<AudioClip> countSound, fullSound;

    bool Refuses(KTDraggableObject* ticket) override { return !ticket->Get<KTCVimble1GameTicket>(); }
    void OnReceivedObject(KTDraggableObject* thing) override {
        auto ticket = thing->Get<KTCVimble1GameTicket>();
        int value = ticket->Value();
        int change = rVendingMachine.GetTarget<KTCVimble1VendingMachine>()->Receive(value);
        PlaySoundHere(change < value ? countSound : fullSound);
        if (change) {
            if (change < value) ticket->TrySetTicketValue(change);
            After(0.4f, &Self::GiveTicketBack);
            return;
        }
        ticketInside = thing;
        pullingIn.lock.CloseAll(thing);
        Tween::MoveTo(thing, thing->WorldPosition() - Vector2(0, depth), 0.6f).Ease(Ease::InOutSine);
        pullingIn.Begin(this, 0.6f, &Self::HandlePulledIn);
    }

    void WhenLoaded() override { GiveTicketBack(); }

  private:
    void GiveTicketBack() {
        if (!ticketInside) Socket()->DiscardAll();
    }

    void HandlePulledIn() {
        auto ticket = std::exchange(ticketInside, nullptr);
        if (!ticket) return;
        Tween::Stop(ticket);
        ticket->DestroyMe();
    }

    TimedWork pullingIn;
    Ref<KTDraggableObject> ticketInside;
};

// Shows how many tickets are in the machine.
class KTCVimble1VendingMachineTicketCountDisplay : public KTBehaviour {
    COMPONENT(KTCVimble1VendingMachineTicketCountDisplay, KTBehaviour)
    Ref<TextMesh> textComponent;

    void WhenLoaded() override {
        Listen(Above<KTCVimble1VendingMachine>()->OnTransaction, &Self::SetDisplay);
        SetDisplay();
    }

  private:
    void SetDisplay() {
        textComponent->SetText(std::to_string(Above<KTCVimble1VendingMachine>()->TicketCount()));
        Tween::PunchScale(textComponent, {0.3f, 0.3f, 0}, 0.4f);
    }
};

DESCRIBE_WITH_UNUSED(KTCVimble1VendingMachine, UNUSED_FIELD(Ref<KTSocket>, ticketInput), itemOutput, door, items)
    .Needs<KTEDataHolder>();
EVENTS(KTCVimble1VendingMachine, OnTransaction);
DESCRIBE(KTCVimble1VendingMachineItem, spawner, buttonClickable, buttonSpriteRenderer, notAvailable, available, price);
DESCRIBE(KTCVimble1VendingMachineTicketAdapter, rVendingMachine, depth, countSound, fullSound).NotSaved();
DESCRIBE(KTCVimble1VendingMachineTicketCountDisplay, textComponent).NotSaved();

}  // namespace
