#pragma once
#include "behaviours/things/data_holder.h"
#include "core/basics/touch_lock.h"
#include "core/objects/spawners.h"
#include "core/script.h"
#include "engine/animate/tween.h"

// The table of paper tickets, which are worth one or more tickets. A ticket is any thing with a KTESpriteManager. Its
// picture tells its value, also after a restart.
class KTCVimble1GameTicket : public KTBehaviour {
    COMPONENT(KTCVimble1GameTicket, KTBehaviour)
    struct Ticket {
        RECORD(Ticket)
        Ref<Sprite> sprite_hold, sprite_folded;  // in the hand, and lying about
        int value = 0;
    };
    List<Ticket> _ticketTypes;

    static int GetTicketValue(const KTDraggableObject* thing);            // 0: the thing is no ticket
    static bool TrySetTicketValue(KTDraggableObject* ticket, int value);  // false: there is no picture for this value

  private:
    static const List<Ticket>& TypesFor(const KTDraggableObject* ticket);
};

// Hands out the ticket that waits in the machine, and first gives it the value that was won.
class KTCVimble1GamePrizeGiveAway : public KTBehaviour {
    COMPONENT(KTCVimble1GamePrizeGiveAway, KTBehaviour)
    RComponent rTicketHolder, rTicketOutput;  // sockets

    void GivePrize(int value);
    void WhenLoaded() override;

  private:
    void LockWaitingTicket();
    TouchLock ticketLock;
};

// The show at the end of a game: tickets pop up, as many as were won, and things swing.
class KTCVimble1GamePrizeAnimation : public KTBehaviour {
    COMPONENT(KTCVimble1GamePrizeAnimation, KTBehaviour)
    struct SetActiveItem {
        RECORD(SetActiveItem)
        Ref<GameObject> gameobject;
        bool value = false;
    };
    struct PrizeAnimation {
        RECORD(PrizeAnimation)
        bool isActive = true;           // false: another animation starts it
        bool setActiveOnStart = false;  // for a ticket's picture: whether it was won
        Ref<GameObject> gameobject;
        Vector3 value{1, 1, 1};  // its size, or the degrees to which it swings
        float delay = 0, time = 0.5f;
        Ease easetype = Ease::Linear;
        LoopType looptype{};
        int onStartScaleToIndex = -1, onCompleteScaleToIndex = -1;  // scaleTo entries that begin with it, after it
        Ref<AudioClip> sound;
        int loopCount = 0;  // swings
        bool hasBegun = false;
    };
    List<SetActiveItem> activeTargets;
    List<PrizeAnimation> scaleTo, rotateTo;
    List<Ref<GameObject>> tickets;

    void PlayPrizeAnimation(int ticketCount);
    void BeforeSave() override;

  private:
    void ScaleTo(int index);
    Routine Rotate(size_t index);
};

// The prize of a game. It is kept until the next game has ended, even if the town is closed before that.
class KTCVimble1GamePrize : public KTBehaviour {
    COMPONENT(KTCVimble1GamePrize, KTBehaviour)
    Ref<KTCVimble1GamePrizeAnimation> animat;   // null: games win nothing
    Ref<KTCVimble1GamePrizeGiveAway> giveaway;  // null: the first one on this object or below
    List<int> scoreLevels;                      // the points for one ticket, for two …

    int GetPrizeTicketCount(int score) const;
    void UpdatePrizeTicketCount(int score);
    void PlayAnimation(int score);
    void GivePrize();

  private:
    int& TicketCount();
    int ticketCount = 0;
};
