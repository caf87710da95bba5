/*
 * Reads and sets a paper ticket's value through its picture, runs the show after a game and hands
 * out the prize. PlayAnimation turns the score into a number of tickets, stores it and starts the
 * show with it. GivePrize later reads the stored number, gives the waiting ticket the picture for
 * that value and moves it to the output, so the number has to be stored first. Until then the
 * waiting ticket is locked in its holder.
 */
#include "locations/amusement/tickets.h"

#include "behaviours/things/looks_by_place.h"
#include "locations/amusement/score_game.h"

DESCRIBE(KTCVimble1GameTicket::Ticket, sprite_hold, sprite_folded, value);
DESCRIBE(KTCVimble1GameTicket, _ticketTypes).NotSaved();
DESCRIBE(KTCVimble1GamePrizeGiveAway, rTicketHolder, rTicketOutput).NotSaved();
DESCRIBE(KTCVimble1GamePrizeAnimation::SetActiveItem, gameobject, value);
DESCRIBE(KTCVimble1GamePrizeAnimation::PrizeAnimation, isActive, setActiveOnStart, gameobject, value, delay, time,
         easetype, looptype, onStartScaleToIndex, onCompleteScaleToIndex, sound, loopCount)
    .Ignores({"currentLoopCount"});
DESCRIBE(KTCVimble1GamePrizeAnimation, activeTargets, scaleTo, rotateTo, tickets).NotSaved();
DESCRIBE(KTCVimble1GamePrize, animat, giveaway, scoreLevels).NotSaved().Needs<KTEDataHolder>();
METHODS(KTCVimble1GamePrize, UpdatePrizeTicketCount, GivePrize);

// The ticket's own table, or else any in the town.
const List<KTCVimble1GameTicket::Ticket>& KTCVimble1GameTicket::TypesFor(const KTDraggableObject* ticket) {
    // Static, because the caller gets a reference that must outlive this call.
    static const List<Ticket> kNone;
    auto table = ticket->Get<KTCVimble1GameTicket>();
    if (!table) table = GameObject::FindAny<KTCVimble1GameTicket>(Inactive::Include);
    return table ? table->_ticketTypes : kNone;
}

int KTCVimble1GameTicket::GetTicketValue(const KTDraggableObject* thing) {
    auto looks = GetFrom<KTESpriteManager>(thing);
    if (!looks || !looks->onDrag) return 0;
    // Strips of several tickets differ in height, so a picture that isn't in the table counts as the most similar one.
    int value = 0;
    // The same picture gets -1, which beats any height difference, and on a tie the earlier row
    // stays. With rows 20 and 40 high, a picture 38 high differs by 18 and 2 and takes the second
    // row's value.
    float smallest = std::numeric_limits<float>::infinity();
    for (auto& type : TypesFor(thing)) {
        if (!type.sprite_hold) continue;
        float difference = std::abs(type.sprite_hold->rect.Size().y - looks->onDrag->rect.Size().y);
        if (type.sprite_hold == looks->onDrag) difference = -1;
        if (difference >= smallest) continue;
        smallest = difference;
        value = type.value;
    }
    return value;
}

// The first row with this value wins. The stored pictures change along with the visible one,
// because GetTicketValue reads onDrag. Without a row nothing changes.
bool KTCVimble1GameTicket::TrySetTicketValue(KTDraggableObject* ticket, int value) {
    auto looks = ticket->Within<KTESpriteManager>(Inactive::Include);
    for (auto& type : TypesFor(ticket)) {
        if (type.value != value) continue;
        if (looks) {
            looks->onDrag = type.sprite_hold;
            looks->onGround = type.sprite_folded;
        }
        ShowPicture(ticket, type.sprite_hold);
        return true;
    }
    return false;
}

void KTCVimble1GamePrizeGiveAway::WhenLoaded() {
    auto holder = rTicketHolder.GetTarget<KTSocket>();
    if (holder) Listen(holder->OnReceivedObject, &Self::LockWaitingTicket);
    LockWaitingTicket();
}

void KTCVimble1GamePrizeGiveAway::LockWaitingTicket() {
    // Lets go of what was locked before, so that the lock holds just the ticket that waits now.
    ticketLock.Open();
    auto holder = rTicketHolder.GetTarget<KTSocket>();
    if (auto ticket = holder ? holder->FirstChild() : nullptr) ticketLock.CloseAll(ticket);
}

void KTCVimble1GamePrizeGiveAway::GivePrize(int value) {
    auto holder = rTicketHolder.GetTarget<KTSocket>();
    auto output = rTicketOutput.GetTarget<KTSocket>();
    auto paper = holder ? holder->Within<KTDraggableObject>(Inactive::Include) : nullptr;
    if (!paper || !output || !output->Matches(paper) || !output->CanRecieve(paper)) return;
    // The sockets are checked before this, so a ticket that can't move on keeps its old picture. A
    // value without a row leaves the ticket locked in the holder.
    if (!KTCVimble1GameTicket::TrySetTicketValue(paper, value)) return;
    ticketLock.Open();
    holder->ForceRemove(paper);
    output->Receive(paper);
}

// ---- the show

void KTCVimble1GamePrizeAnimation::PlayPrizeAnimation(int ticketCount) {
    for (size_t i = 0; i < tickets.size(); ++i) {
        if (!tickets[i]) continue;
        bool isWon = int(i) < ticketCount, popsUp = false;
        for (auto& pop : scaleTo) {
            if (pop.gameobject != tickets[i]) continue;
            // A ticket that pops up starts hidden, and ScaleTo switches it on if it was won. With
            // ticketCount 2, entries 0 and 1 are won and entry 2 stays hidden.
            pop.setActiveOnStart = isWon;
            popsUp = true;
        }
        tickets[i]->SetActive(isWon && !popsUp);
    }
    // Comes before the pop-ups, since ScaleTo skips an object that is switched off.
    for (auto& target : activeTargets) SetShown(target.gameobject, target.value);
    for (size_t i = 0; i < scaleTo.size(); ++i)
        if (scaleTo[i].isActive) ScaleTo(int(i));
    for (size_t i = 0; i < rotateTo.size(); ++i)
        if (rotateTo[i].isActive) StartRoutine(Rotate(i));
}

void KTCVimble1GamePrizeAnimation::ScaleTo(int index) {
    if (index < 0 || index >= int(scaleTo.size())) return;
    auto& pop = scaleTo[index];
    if (!pop.gameobject) return;
    if (pop.setActiveOnStart) pop.gameobject->SetActive(true);
    // A ticket that wasn't won stops here, and so do the entries that would follow it in the
    // chain.
    if (!pop.gameobject->ActiveSelf()) return;
    After(pop.delay, [this, clip = pop.sound] {
        if (IsRoomShown()) PlaySound(clip);  // the game also ends when the player leaves
    });
    // Shrinks it at once, or it would stand there at its old size during the delay.
    pop.gameobject->transform->SetLocalScale({});
    Tween::ScaleTo(pop.gameobject, pop.value, pop.time)
        .Delay(pop.delay)
        .Ease(pop.easetype)
        .Loop(pop.looptype)
        .AtStart(this, &Self::ScaleTo, pop.onStartScaleToIndex)
        .Then(this, &Self::ScaleTo, pop.onCompleteScaleToIndex);
}

Routine KTCVimble1GamePrizeAnimation::Rotate(size_t index) {
    auto swing = rotateTo[index];
    if (!swing.gameobject || swing.loopCount < 1) co_return;
    // Set in the list and not in the local copy, because BeforeSave looks there.
    rotateTo[index].hasBegun = true;
    co_await Seconds(swing.delay);
    auto turnTo = [&swing](Vector3 angles) {
        return Tween::RotateTo(swing.gameobject, angles, swing.time).Ease(swing.easetype).Loop(swing.looptype);
    };
    // With loopCount 2 and 10 degrees, it turns to 10, -10, 10, -10 and at last back to 0.
    for (int i = 0; i < swing.loopCount; ++i) {
        co_await turnTo(swing.value);
        co_await turnTo(-swing.value);
    }
    co_await turnTo({});
}

void KTCVimble1GamePrizeAnimation::BeforeSave() {  // nothing is saved in the middle of a swing
    for (auto& swing : rotateTo)
        if (swing.hasBegun && swing.gameobject) swing.gameobject->transform->SetLocalEuler({});
}

// ---- the prize

int KTCVimble1GamePrize::GetPrizeTicketCount(int score) const {
    // Searches from the last level down, so the levels must ascend. With 10, 25 and 50, a score of
    // 30 fails at 50, passes at 25 and gives 2; a score of 9 gives 0.
    for (size_t i = scoreLevels.size(); i > 0; --i)
        if (scoreLevels[i - 1] <= score) return int(i);
    return 0;
}

// The data holder keeps it, unless a high score on the same object needs that number for itself.
int& KTCVimble1GamePrize::TicketCount() {
    return Get<KTCVimble1HighScore>() ? ticketCount : Get<KTEDataHolder>()->ints;
}

void KTCVimble1GamePrize::UpdatePrizeTicketCount(int score) { TicketCount() = GetPrizeTicketCount(score); }

void KTCVimble1GamePrize::PlayAnimation(int score) {
    if (!animat) return;
    UpdatePrizeTicketCount(score);
    animat->PlayPrizeAnimation(TicketCount());
}

void KTCVimble1GamePrize::GivePrize() {
    if (!giveaway) giveaway = Within<KTCVimble1GamePrizeGiveAway>(Inactive::Include);
    if (giveaway) giveaway->GivePrize(TicketCount());
}
