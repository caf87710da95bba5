#include "behaviours/animation/sprite_animation.h"
#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/draw/written.h"
#include "locations/amusement/machine_of.h"
#include "locations/amusement/receive_move.h"
#include "locations/amusement/tickets.h"

// The vending machine. It takes tickets and gives prizes. The button of each prize lights up if the tickets are enough.
namespace {

class KTCVimble1VendingMachineItem;

// The machine itself, with its tray. The tray's door is open as long as a prize lies in the tray.
class KTCVimble1VendingMachine : public KTBehaviour {
    COMPONENT(KTCVimble1VendingMachine, KTBehaviour)
    Event<int> OnReceiveTicket, OnTransaction;  // more tickets, any change; with the new number of tickets

    Ref<KTSocket> ticketInput;     // a slot in which every ticket counts as one, without a ticket adapter
    Ref<KTSocket> itemOutput;      // the tray
    Ref<KTESpriteAnimation> door;  // of the tray
    List<Ref<KTCVimble1VendingMachineItem>> items;

    int TicketCount() const { return Get<KTEDataHolder>()->ints; }
    int Receive(int value);  // returns the rest, because it never holds more than its dearest prize costs
    bool Sell(KTDraggableObject* item, int price);

    void WhenLoaded() override {
        if (ticketInput) Listen(ticketInput->OnReceivedObject, &Self::HandleTicketInput);
        if (!door || !itemOutput) return;
        if (!isOpen && !movingDoor) door->ResetAnimation();
        Listen(itemOutput->OnReceivedObject, &Self::HandleTrayChanged);
        Listen(itemOutput->OnRemovedObject, &Self::HandleTrayChanged);
        HandleTrayChanged();
    }

  private:
    void HandleTicketInput(Object*, KTDraggableObject* ticket) {
        if (!KTSocket::isQuiet && Receive(1)) ticketInput->Discard(ticket);
    }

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
        bool isMore = count > std::exchange(Get<KTEDataHolder>()->ints, count);
        if (isMore) OnReceiveTicket(count);
        OnTransaction(count);
    }

    bool isOpen = false;  // the door
    RoutineHandle movingDoor;
};

// One kind of prize, with its button. There is always one on show.
class KTCVimble1VendingMachineItem : public KTBehaviour {
    COMPONENT(KTCVimble1VendingMachineItem, KTBehaviour)
    Event<> OnTakeItem;  // somebody bought one

    Ref<KTConstantSpawner> spawner;
    Ref<KTClickableObject> buttonClickable;
    Ref<SpriteRenderer> buttonSpriteRenderer;
    Ref<Sprite> notAvailable, available;
    int price = 1;

    void WhenLoaded() override {
        if (buttonClickable) Listen(buttonClickable->OnPointerDown, &Self::HandleButton);
        if (auto machine = MachineOf<KTCVimble1VendingMachine>(*this))
            Listen(machine->OnTransaction, &Self::UpdateAvailability);
        UpdateAvailability();
        paneLock.Open();
        if (auto item = ShownItem()) paneLock.CloseAll(item);
        if (spawner) Listen(spawner->OnDraggableSpawned, &Self::HandleSpawned);
    }

  private:
    Ref<KTDraggableObject> ShownItem() const {
        if (!spawner || spawner->spawnTargets.empty()) return nullptr;
        return GetWithin<KTDraggableObject>(spawner->spawnTargets[0]);
    }

    void HandleSpawned(KTDraggableObject* item) { paneLock.CloseAll(item); }
    void UpdateAvailability() {
        auto machine = MachineOf<KTCVimble1VendingMachine>(*this);
        bool isEnough = machine && machine->TicketCount() >= price;
        if (buttonSpriteRenderer) buttonSpriteRenderer->SetSprite(isEnough ? available : notAvailable);
    }

    void HandleButton() {
        auto machine = MachineOf<KTCVimble1VendingMachine>(*this);
        auto item = ShownItem();
        if (!machine || !item) return;
        paneLock.Open();
        if (machine->Sell(item, price))
            OnTakeItem();
        else
            paneLock.CloseAll(item);
    }

    TouchLock paneLock;  // locks the prize behind its pane
};

int KTCVimble1VendingMachine::GetMaxItemPrice() const {
    int price = 0;
    for (auto& item : items)
        if (item) price = std::max(price, item->price);
    return price;
}

int KTCVimble1VendingMachine::Receive(int value) {
    int accepted = Clamp(GetMaxItemPrice() - TicketCount(), 0, value);
    if (accepted) SetTicketCount(TicketCount() + accepted);
    return value - accepted;
}

bool KTCVimble1VendingMachine::Sell(KTDraggableObject* item, int price) {
    if (TicketCount() < price || !itemOutput || itemOutput->Count() || !itemOutput->Receive(item)) return false;
    SetTicketCount(TicketCount() - price);
    return true;
}

// Lets a slot take tickets. If a ticket is worth more than the machine can take, the rest comes back as a ticket. The
// slot draws the tickets in, unless it has a KTCVimble1ReceiveMove, which moves them in its own way.
class KTCVimble1VendingMachineTicketAdapter : public KTResponse {
    COMPONENT(KTCVimble1VendingMachineTicketAdapter, KTResponse)
    RComponent rVendingMachine;
    RComponent rSocket;       // the slot; null: on this object
    RComponent rReceiveMove;  // the motion of the slot
    float depth = 0.9f;       // units that it draws a ticket in
    Ref<AudioClip> countSound, fullSound;

    Ref<KTSocket> Socket() override {
        auto slot = rSocket.GetTarget<KTSocket>();
        return slot ? slot : Super::Socket();
    }

    bool Refuses(KTDraggableObject* thing) override { return !KTCVimble1GameTicket::GetTicketValue(thing); }
    void OnReceivedObject(KTDraggableObject* ticket) override {
        auto machine = rVendingMachine.GetTarget<KTCVimble1VendingMachine>();
        if (!machine) return;
        int value = KTCVimble1GameTicket::GetTicketValue(ticket);
        int change = machine->Receive(value);
        bool comesBack = change || !value;
        PlaySoundHere(change < value ? countSound : fullSound);
        if (change && change < value) KTCVimble1GameTicket::TrySetTicketValue(ticket, change);
        if (auto motion = rReceiveMove.GetTarget<KTCVimble1ReceiveMove>()) {
            motion->destroyItem = !comesBack;
            motion->discardItem = comesBack;
        } else if (comesBack) {
            After(0.4f, &Self::GiveTicketBack);
        } else {
            PullIn(ticket);
        }
    }

    void Start() override { After(0, &Self::GiveTicketBack); }  // one that was saved in the slot

  private:
    void PullIn(KTDraggableObject* ticket) {
        ticketInside = ticket;
        pullingIn.lock.CloseAll(ticket);
        Tween::MoveTo(ticket, ticket->WorldPosition() - Vector2(0, depth), 0.6f).Ease(Ease::InOutSine);
        pullingIn.Begin(this, 0.6f, &Self::HandlePulledIn);
    }

    void GiveTicketBack() {
        if (auto slot = Socket(); slot && !ticketInside) slot->DiscardAll();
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
    Ref<IText> textComponent;

    void WhenLoaded() override {
        if (auto machine = MachineOf<KTCVimble1VendingMachine>(*this))
            Listen(machine->OnTransaction, &Self::SetDisplay);
        SetDisplay();
    }

  private:
    void SetDisplay() {
        auto machine = MachineOf<KTCVimble1VendingMachine>(*this);
        if (!textComponent || !machine) return;
        textComponent->SetText(std::to_string(machine->TicketCount()));
        Tween::PunchScale(this, {0.3f, 0.3f, 0}, 0.4f);
    }
};

DESCRIBE(KTCVimble1VendingMachine, ticketInput, itemOutput, door, items).Needs<KTEDataHolder>();
EVENTS(KTCVimble1VendingMachine, OnReceiveTicket, OnTransaction);
DESCRIBE(KTCVimble1VendingMachineItem, spawner, buttonClickable, buttonSpriteRenderer, notAvailable, available, price);
EVENTS(KTCVimble1VendingMachineItem, OnTakeItem);
DESCRIBE(KTCVimble1VendingMachineTicketAdapter, rVendingMachine, rSocket, rReceiveMove, depth, countSound, fullSound)
    .NotSaved();
DESCRIBE(KTCVimble1VendingMachineTicketCountDisplay, textComponent).NotSaved();

}  // namespace
