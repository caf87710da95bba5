/*
 * Takes an egg from its shell through frying to burnt, and back to whole and raw in Reset. Landing
 * in the pan's socket breaks the shell and, if the stove is on, starts YFry, which browns, marks
 * as cooked and at last burns the egg. A burnt egg is known only by its disabled picture, so the
 * order in which that picture is switched matters throughout.
 */
#include "behaviours/food/egg.h"

#include "behaviours/food/food_item.h"
#include "behaviours/machines/stove.h"
#include "behaviours/things/first_look.h"

DESCRIBE(KTEEgg, burningEggSound, broken, done, fire, eatingState, currState, isCooked, sock);
METHODS(KTEEgg, StartCooking, StopAllCooking, ChangeState);

void KTEEgg::Start() {
    sizzle = LoopSound(burningEggSound);
    Listen(Draggable()->OnDestroyEvent, &Self::Reset);
    auto food = Get<KTEFoodItem>();
    if (!food) return;
    Listen(food->OnReset, &Self::Reset);
    if (isCooked) BreakShell();  // for old saves, in which eggs had no bites
}

// A broken or burnt egg would stay for ever after a restart.
void KTEEgg::BeforeSave() {
    if (!fading && !IsBurnt()) return;
    SetPanLocked(false);
    Draggable()->DestroyMe();
}

void KTEEgg::OnOverSocketRecieve(KTSocket* socket) {
    if (socket->socketTag != sock.socketTag) {
        // The pan switched the collider off; a cooked egg needs it again elsewhere.
        if (isCooked) SetCollider(true);
        return;
    }
    BreakShell();
    Picture()->SetAlpha(isCooked ? 1 : 0.6f);
    SetCollider(false);
    auto stove = socket->Above<KTEStove>();
    if (stove && stove->isOn) StartCooking();
}

void KTEEgg::OnGroundDroped(const Collision2D&) {
    constexpr float kBreaksFrom = 3;
    // Let go at height 5, it breaks on ground at 1.5 but stays whole on ground at 2, since a fall
    // of exactly 3 is allowed.
    if (letGoHeight - WorldPosition().y <= kBreaksFrom) return;
    FirstLook::Change(Picture(), broken);
    SetCollider(false);
    fading = StartRoutine(FadeOut());
}

// ---- cooking

void KTEEgg::StartCooking() {
    if (IsBurnt() || Draggable()->IsGrowingBack()) return;
    // Frying starts over from zero, so two runs of YFry never burn the same egg.
    StopAllRoutines();
    BreakShell();
    sizzle.Play();
    StartRoutine(YFry());
}

void KTEEgg::StopAllCooking() {
    // A burnt egg must finish YFry, or the pan would stay locked.
    if (IsBurnt()) return;
    StopAllRoutines();
    sizzle.Stop();
    if (fire) fire->StopFire(1);
}

void KTEEgg::Bake() {
    if (IsBurnt() || Draggable()->IsGrowingBack()) return;
    BreakShell();
    Picture()->SetAlpha(1);
    MarkAsCooked();
}

void KTEEgg::BreakShell() {
    auto food = Get<KTEFoodItem>();
    if (!food || food->foodSprites.empty()) {
        FirstLook::Change(Picture(), done);
        return;
    }
    if (food->foodSprites.front() == done) return;  // the shell is off already, and the egg may be half eaten
    List looks{done};
    // With eatingState {a, b, c} the looks become {done, c, b, a} and the state 3, which shows
    // done. The state is set first because ChangeLooks can only lower it.
    looks.insert(looks.end(), eatingState.rbegin(), eatingState.rend());
    food->currentState = int(looks.size()) - 1;
    food->ChangeLooks(looks);
}

void KTEEgg::MarkAsCooked() {
    isCooked = true;
    if (auto food = Get<KTEFoodItem>()) food->isCooked = true;  // or ovens would take it for raw
}

// From the start: cooked at 3 seconds, burnt at 7, gone and the pan free at 10.
Routine KTEEgg::YFry() {
    co_await Over(3, [this](float part) {
        if (!isCooked) Picture()->SetAlpha(Lerp(0.7f, 1, part));
    });
    MarkAsCooked();
    if (fire) fire->FireUp();
    co_await Seconds(4);
    SetPanLocked(true);
    Picture()->SetEnabled(false);
    if (fire) fire->StopFire(0.01f);
    co_await Seconds(3);
    SetPanLocked(false);
    Draggable()->DestroyMe();
}

void KTEEgg::SetPanLocked(bool isLocked) {
    auto holder = transform->Parent();
    auto pan = GetAbove<KTDraggableObject>(holder);
    if (pan) pan->Physics()->DraggableCollider()->SetEnabled(!isLocked);
    auto inside = Draggable()->CurrentSocketParent();
    if (inside && inside->HasTag(sock.socketTag)) inside->maxAcceptedItems = isLocked ? 2 : 1;  // room for the next egg
}

// ---- eaten or broken

void KTEEgg::ChangeState() {
    if (auto food = Get<KTEFoodItem>()) {
        food->ConsumeFood(true);
        if (food->IsEatenUp()) Draggable()->DestroyMe();  // nothing stays on the plate
    } else if (currState < 0) {
        Draggable()->DestroyMe();
    } else {
        FirstLook::Change(Picture(), eatingState.at(currState));
        --currState;
    }
}

Routine KTEEgg::FadeOut() {
    // Fully visible for 2 seconds, then it fades; at 2.5 seconds the alpha is 0.5.
    co_await Over(3, [this](float part) { Picture()->SetAlpha(std::min(3 * (1 - part), 1.f)); });
    Draggable()->DestroyMe();
}

// The next egg grows back, whole and raw.
void KTEEgg::Reset() {
    letGoHeight = 0;  // the egg may fall a little into its place
    // This comes before StopAllCooking, which would return at once for an egg that still counts as
    // burnt.
    Picture()->SetEnabled(true);
    StopAllCooking();
    isCooked = false;
    currState = int(eatingState.size()) - 1;
    FirstLook::Restore(Picture());
    Picture()->SetAlpha(1);
}
