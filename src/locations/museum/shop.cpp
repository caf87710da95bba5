#include "behaviours/food/food_item.h"
#include "behaviours/machines/cash_register.h"
#include "behaviours/tools/held_tool.h"
#include "engine/object/unused_fields.h"

// Tickets, the cash register, the visitors' book, and a ham that nobody should eat.
namespace {

// A ticket machine. Every third tap prints a ticket.
class KTCMuseumTicketMachine : public KTInteractive {
    COMPONENT(KTCMuseumTicketMachine, KTInteractive)
    Ref<KTClickSpawner> spawner;
    Ref<AudioClip> ticket;

    void OnPointerDown(Vector2) override {
        constexpr int kTaps = 3;
        if (++numClicked < kTaps) return;
        numClicked = 0;
        PlaySound(ticket);
        if (spawner) spawner->GenerateNewItem();
    }

  private:
    int numClicked = 0;
};
DESCRIBE(KTCMuseumTicketMachine, spawner, ticket);

// The cash register.
class KTCMuseumCashRegister : public CashRegister {
    COMPONENT(KTCMuseumCashRegister, CashRegister)
    KTCMuseumCashRegister() {
        open = "Open";
        close = "Close";
    }

    void Start() override { ShowDrawer(); }
};
DESCRIBE(KTCMuseumCashRegister, openSound, closeSound, spawner, numberTimesClicked, clickTimeNeeded, open, close,
         isOpen);

// A pen. It scribbles while it is held over the visitors' book.
class KTEMuseumPen : public HeldTool {
    COMPONENT(KTEMuseumPen, HeldTool)
    Ref<AudioClip> scriblingSound;

    void Start() override {
        if (!scriblingSound) LogWarning("Ac is null, please contact me.", this);
        workingAngle = 90;
        whileOn.sound = LoopSound(scriblingSound);
        Super::Start();
    }

    void OnPointerHold(Vector2) override {
        constexpr auto kVisitorsBook = "BookMuseumStanding";  // its name
        auto isBook = [](KTClickableObject* object) { return object->GetName() == kVisitorsBook; };
        WorkOn(Find<KTClickableObject>(WorldPosition(), 0, isBook));
    }
};
DESCRIBE_WITH_UNUSED(KTEMuseumPen, scriblingSound, UNUSED_FIELD(bool, soundIsPlaying));

// A ham on display. Once somebody has taken a bite, it can't be put back. It is whole again after it was thrown into
// the bin, or eaten up.
class KTEHamMuseum : public KTInteractive {
    COMPONENT(KTEHamMuseum, KTInteractive)
    SensitiveType trashCan;
    RGameObject hamSocket;  // its display
    bool hasBeenEaten = false;

    void Start() override {
        Listen(Get<KTEFoodItem>()->OnStateChanged, &Self::HasBeenEatenFromIt);
        Listen(Get<KTEFoodItem>()->OnReset, &Self::HandleWhole);
    }

    bool RefusesSocket(KTSocket* socket) override {
        auto display = GetFrom<KTSocket>(hamSocket.Target());
        return hasBeenEaten && display && display->HasTag(socket->socketTag);
    }

    void OnOverSocketRecieve(KTSocket* socket) override {
        if (socket->HasTag(trashCan)) hasBeenEaten = false;
    }

  private:
    void HasBeenEatenFromIt() { hasBeenEaten = true; }
    void HandleWhole() { hasBeenEaten = false; }
};
DESCRIBE(KTEHamMuseum, trashCan, hamSocket, hasBeenEaten);

}  // namespace
