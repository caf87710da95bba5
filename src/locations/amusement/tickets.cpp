#include "locations/amusement/tickets.h"

#include "behaviours/things/looks_by_place.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"

DESCRIBE(KTCVimble1GameTicket::Ticket, sprite_hold, sprite_folded, value);
DESCRIBE(KTCVimble1GameTicket, _ticketTypes).NotSaved().Needs<KTESpriteManager>();
DESCRIBE(KTCVimble1GamePrizeGiveAway, rTicketHolder, rTicketOutput).NotSaved();
DESCRIBE(KTCVimble1GamePrizeAnimation::SetActiveItem, gameobject, value);
DESCRIBE(KTCVimble1GamePrizeAnimation::PrizeAnimation, isActive, setActiveOnStart, gameobject, value, delay, time,
         onStartScaleToIndex, onCompleteScaleToIndex, sound, loopCount);
DESCRIBE(KTCVimble1GamePrizeAnimation, activeTargets, scaleTo, rotateTo, tickets).NotSaved();
DESCRIBE(KTCVimble1GamePrize, animat, giveaway, scoreLevels).NotSaved().Needs<KTEDataHolder>();

int KTCVimble1GameTicket::Value() const {
    auto look = Get<KTESpriteManager>()->onDrag;
    for (auto& type : _ticketTypes)
        if (type.sprite_hold == look) return type.value;
    return 0;
}

bool KTCVimble1GameTicket::TrySetTicketValue(int value) {
    for (auto& type : _ticketTypes) {
        if (type.value != value) continue;
        auto looks = Get<KTESpriteManager>();
        looks->onDrag = type.sprite_hold;
        looks->onGround = type.sprite_folded;
        ShowPicture(Draggable(), type.sprite_folded);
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
    ticketLock.Open();
    auto holder = rTicketHolder.GetTarget<KTSocket>();
    if (auto ticket = holder ? holder->FirstChild() : nullptr) ticketLock.CloseAll(ticket);
}

void KTCVimble1GamePrizeGiveAway::GivePrize(int value) {
    auto holder = rTicketHolder.GetTarget<KTSocket>();
    auto output = rTicketOutput.GetTarget<KTSocket>();
    auto paper = holder ? holder->FirstChild() : nullptr;
    auto ticket = GetFrom<KTCVimble1GameTicket>(paper);
    if (!ticket || !output || output->Count() || !ticket->TrySetTicketValue(value)) return;
    ticketLock.Open();
    holder->ForceRemove(paper);
    output->Receive(paper);
}

// ---- the show

void KTCVimble1GamePrizeAnimation::PlayPrizeAnimation(int ticketCount) {
    for (size_t i = 0; i < tickets.size(); ++i) {
        tickets[i]->SetActive(false);
        for (auto& pop : scaleTo)
            if (pop.gameobject == tickets[i]) pop.setActiveOnStart = int(i) < ticketCount;
    }
    for (auto& target : activeTargets) target.gameobject->SetActive(target.value);
    for (size_t i = 0; i < scaleTo.size(); ++i)
        if (scaleTo[i].isActive) ScaleTo(int(i));
    for (size_t i = 0; i < rotateTo.size(); ++i)
        if (rotateTo[i].isActive) StartRoutine(Rotate(i));
}

void KTCVimble1GamePrizeAnimation::ScaleTo(int index) {
    if (index < 0 || index >= int(scaleTo.size())) return;
    auto& pop = scaleTo[index];
    if (pop.setActiveOnStart) pop.gameobject->SetActive(true);
    if (!pop.gameobject->ActiveSelf()) return;
    After(pop.delay, [this, clip = pop.sound] { PlaySoundHere(clip); });
    pop.gameobject->transform->SetLocalScale({});
    Tween::ScaleTo(pop.gameobject, pop.value, pop.time)
        .Delay(pop.delay)
        .Ease(Ease::OutBack)
        .AtStart(this, &Self::ScaleTo, pop.onStartScaleToIndex)
        .Then(this, &Self::ScaleTo, pop.onCompleteScaleToIndex);
}

Routine KTCVimble1GamePrizeAnimation::Rotate(size_t index) {
    auto swing = rotateTo[index];
    co_await Seconds(swing.delay);
    for (int i = 0; i < 2 * swing.loopCount; ++i)
        co_await Tween::RotateTo(swing.gameobject, i % 2 ? -swing.value.z : swing.value.z, swing.time);
    co_await Tween::RotateTo(swing.gameobject, 0, swing.time);
}

void KTCVimble1GamePrizeAnimation::WhenLoaded() {  // the save may be from the middle of the show
    for (auto& pop : scaleTo) pop.gameobject->transform->SetLocalScale(pop.value);
    for (auto& swing : rotateTo) swing.gameobject->transform->SetLocalEuler({});
}

// ---- the prize

int KTCVimble1GamePrize::GetPrizeTicketCount(int score) const {
    for (size_t i = scoreLevels.size(); i > 0; --i)
        if (scoreLevels[i - 1] <= score) return int(i);
    return 0;
}

void KTCVimble1GamePrize::PlayAnimation(int score) {
    int count = Get<KTEDataHolder>()->ints = GetPrizeTicketCount(score);
    if (animat) animat->PlayPrizeAnimation(count);
}

void KTCVimble1GamePrize::GivePrize() {
    if (giveaway) giveaway->GivePrize(Get<KTEDataHolder>()->ints);
}
