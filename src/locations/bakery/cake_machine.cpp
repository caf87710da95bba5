#include "locations/bakery/cake_machine.h"

#include "behaviours/food/recipe_mixer.h"
#include "engine/animate/tween.h"
#include "locations/bakery/cakes.h"

DESCRIBE(CakeMachine);

void CakeMachine::Start() {
    sound = LoopSound(pouringClip);
    sock->draggableIgnoreInterogations.Add(this, &Self::Refuses);
    Listen(sock->OnDraggableHoldOverMe, &Self::HandleBowl);
    Listen(sock->OnDraggableExitOverMe, &Self::HandleBowlGone);
    Listen(sock->OnDraggableDropOverMe, &Self::HandleBowlLetGo);
    Listen(changeBread->OnPointerDown, &Self::HandleBreadButton);
    Listen(changeBreadResults->OnPointerDown, &Self::HandleResultButton);
}

void CakeMachine::WhenLoaded() {
    Super::WhenLoaded();
    if (auto place = OutputSocket()) Listen(place->OnReceivedObject, &Self::HandleCakeOut);
    if (isPreparingFood && !baking) SpawnTarget();  // it begins with a cake that is baking
}

// ---- the screen

void CakeMachine::ShowState() {
    if (readySwitch) ShowOnlyChild(readySwitch, isPreparingFood);
    if (auto hint = transform->FindChild("Batter hint")) hint->gameObject->SetActive(!hasAccepted && !isPreparingFood);
    if (BreadCount() == 0) return;
    auto chosen = Chosen();
    breadTypeSR->SetSprite(chosen.bread);
    breadResultSR->SetSprite(chosen.result);
}

// The buttons answer meanwhile, so that an impatient child comes to the next picture at once.
void CakeMachine::Grow(const Ref<SpriteRenderer>& picture) {
    for (auto& button : {changeBread, changeBreadResults}) button->SetCollider(true);
    picture->transform->SetLocalScale({0.2f, 0.2f, 1});
    Tween::ScaleTo(picture, {1, 1}, 0.4f).Ease(Ease::OutBack);
}

void CakeMachine::ChooseNeighbour(int& number, int count, KTClickableObject* button, Vector2 finger) {
    number = Wrap(number + (IsNextButton(button, finger) ? 1 : -1), count);
    ShowState();
}

void CakeMachine::HandleBreadButton(Vector2 finger) {
    if (!CanChooseBread()) return;
    ChooseNeighbour(currentBreadIndex, BreadCount(), changeBread, finger);
    Grow(breadTypeSR);
    if (CanChooseResult()) Grow(breadResultSR);
}

void CakeMachine::HandleResultButton(Vector2 finger) {
    if (!CanChooseResult()) return;
    auto chosen = Chosen();
    ChooseNeighbour(*chosen.number, chosen.count, changeBreadResults, finger);
    Grow(breadResultSR);
}

// ---- the batter

static constexpr float kTip = 1.2f;  // seconds in which the bowl tips over

bool CakeMachine::Refuses(KTDraggableObject* thing) { return !thing->Get<KTECrafting>(); }
bool CakeMachine::TakesBatterOf(KTDraggableObject* thing) const {
    auto batter = thing->Get<KTECrafting>();
    return !hasAccepted && !isPreparingFood && batter && batter->GetLastRecipe();
}

void CakeMachine::HandleBowl(KTDraggableObject* thing) {
    if (!TakesBatterOf(thing)) return;
    auto batter = thing->Get<KTECrafting>();
    thing->SetWorldPosition(sock->WorldPosition() + Vector2(0.4f, 0));
    if (bowl) return;
    bowl = thing;
    Tween::RotateTo(bowl, 30, kTip);
    if (auto picture = GetWithin<SpriteRenderer>(batter->fillObject)) psInst.SetColor(picture->GetColor());
    pouring = StartRoutine(Pour());
}

Routine CakeMachine::Pour() {
    co_await Seconds(1);
    psInst.Play();
    sound.Play();
    co_await Seconds(1);
    psInst.Stop();
    sound.Stop();
    FillFrom(bowl);
    co_await Tween::RotateTo(bowl, 0, kTip);
    bowl = nullptr;
}

void CakeMachine::FillFrom(const Ref<KTDraggableObject>& filledBowl) {
    auto batter = filledBowl->Get<KTECrafting>();
    batter->ResetAll();
    batter->ResetLastRecipe();
    hasAccepted = true;
    HandleFilled();
    ShowState();
}

// Small children let go of the bowl too early. In this case all batter is in the machine at once.
void CakeMachine::HandleBowlLetGo(KTDraggableObject* thing) {
    if (!TakesBatterOf(thing)) return;
    PlaySoundHere(pouringClip);
    puffInst.Play();
    FillFrom(thing);
}

void CakeMachine::HandleBowlGone(KTDraggableObject* thing) {
    if (thing == bowl) StopPouring();
}

void CakeMachine::StopPouring() {
    pouring.Stop();
    auto emptied = std::exchange(bowl, nullptr);
    if (emptied) {
        Tween::Stop(emptied, TweenKind::Rotate);
        emptied->SetLocalRotation(0);
    }
    psInst.Stop();
    sound.Stop();
}

// ---- the cake

void CakeMachine::StartBaking() {
    isPreparingFood = true;
    baking.Begin(this, delay, &Self::SpawnTarget);
    ShowState();
}

void CakeMachine::SpawnTarget() {
    isPreparingFood = false;
    HandleBaked();
    auto* spawner = BreadCount() ? Chosen().spawner : nullptr;
    if (auto cakes = GetFrom<KTClickSpawner>(spawner)) Serve(cakes);
    hasAccepted = false;
    puffInst.Play();
    ShowState();
}

// Gives a cake of another kind if all cakes of the chosen kind are in use, so that nobody bakes for nothing.
void CakeMachine::Serve(const Ref<KTClickSpawner>& chosen) {
    auto place = OutputSocket();
    chosen->runsOut = true;  // it may stand beside the machine
    if (!place || chosen->spawnTarget != place->transform) {
        chosen->GenerateNewItem();
        return;
    }
    auto giveCake = [&](KTClickSpawner& cakes) {  // each try takes one from the stock, and a CakeServer's stock ends
        while (cakes.GenerateNewItem() && place->Count() == 0) continue;
    };
    giveCake(*chosen);
    List<Ref<KTClickSpawner>> kinds{chosen};
    for (auto* cakes : gameObject->AllWithin<KTClickSpawner>())
        if (cakes != chosen && cakes->spawnTarget == place->transform) kinds.push_back(cakes);
    for (auto& kind : kinds)
        if (place->Count() == 0) giveCake(*kind);
    for (auto& kind : kinds) {  // then a cake that nobody uses is taken back
        if (place->Count() > 0) return;
        kind->FillPool(1);
        giveCake(*kind);
    }
}

void CakeMachine::HandleCakeOut(KTDraggableObject* cake) { MakeWhole(cake, OutputSocket().get()); }
