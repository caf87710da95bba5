/*
 * Takes a bucket through a row of looks and, once it is full, turns it over and leaves a copy of
 * spawnObject behind. AdvanceState raises the state step by step; Spawn then starts YSpawn, which
 * moves the bucket along its curves, empties it at the halfway point and lets it drop again. While
 * that runs, the handle `spawning` blocks both calls and physics is off, so whatever cuts the
 * routine short has to go through TurnUpright.
 */
#include "behaviours/containers/fill_and_spawn.h"

#include "behaviours/motion/floating.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/game/utilities.h"
#include "core/objects/placement.h"
#include "engine/object/unused_fields.h"

DESCRIBE_WITH_UNUSED(KTEFillAndSpawn, UNUSED_FIELD(std::string, id), state, states, stateChangeBy, spawnObject, offset,
                     spawnPause, spawnBy, animationLength, animationStrength, animationX, animationY, animationStates);
EVENTS(KTEFillAndSpawn, OnSpawned);
METHODS(KTEFillAndSpawn, AdvanceState, Spawn, SpawnObject, SetState);

// A number outside the list matches no entry, so then none of the looks is shown.
static void ShowOne(const List<Ref<SpriteRenderer>>& looks, int number) {
    for (int i = 0; i < int(looks.size()); ++i)
        if (looks[i]) SetPictureShown(looks[i]->gameObject, i == number);
}

void KTEFillAndSpawn::Start() {
    Listen(Draggable()->OnDestroyEvent, &Self::HandleReturned);
    if (spawnObject && !spawnObject->IsTemplate()) spawnObject->SetActive(false);
    SetState(state);
}

void KTEFillAndSpawn::SetState(int to) {
    if (to >= 0) state = to;
    ShowOne(states, state);
}

void KTEFillAndSpawn::AdvanceState() {
    if (!spawning && !IsFull()) SetState(state + 1);
}

// With both reactions on Tap and four looks, three taps take the state from 0 to 3, and the fourth
// calls Spawn.
void KTEFillAndSpawn::OnTapped(Vector2) {
    if (spawnBy == ReactionType::Tap && IsFull()) {  // the tap that fills it doesn't turn it over
        Spawn();
        return;
    }
    if (stateChangeBy == ReactionType::Tap) AdvanceState();
}

void KTEFillAndSpawn::Spawn() {
    if (spawning || !IsFull() || Draggable()->IsFalling() || Draggable()->HaveASocketParent() || Above<Floating>())
        return;
    spawning = StartRoutine(YSpawn());
}

void KTEFillAndSpawn::SetAnimationState(int number) {
    if (!animationStates.empty()) ShowOne(animationStates, Clamp(number, 0, int(animationStates.size()) - 1));
}

void KTEFillAndSpawn::Move(float part) {
    SetWorldPosition(home + Vector2(animationX.Evaluate(part), animationY.Evaluate(part)) * animationStrength);
    // Runs up and down again: with four looks, part 0.25 gives 2, 0.5 gives 4, which
    // SetAnimationState clamps to 3, and 0.75 gives 2 again.
    SetAnimationState(int((1 - std::abs(2 * part - 1)) * float(animationStates.size())));
}

Routine KTEFillAndSpawn::YSpawn() {
    home = WorldPosition();
    Draggable()->Physics()->SetSimulated(false);
    OnSpawned(this);
    co_await Over(animationLength / 2, [this](float part) { Move(part / 2); });
    SetState(0);
    SpawnObject();
    co_await Seconds(spawnPause);
    co_await Over(animationLength / 2, [this](float part) { Move((1 + part) / 2); });
    Draggable()->Physics()->SetSimulated(true);
    Draggable()->BeginDrop();
    spawning = {};
}

// Puts the shape behind its bucket. Returns the sorting order for it.
static int PutBehind(const Transform* bucket, GameObject* shape) {
    auto surface = GetFrom<KTPlacementCollider>(bucket->Parent());
    if (!surface || surface->IsFloor())
        return KTUtilities::GetOrderByY(KTUtilities::CalculateBoundsFromRenderers(shape).yMin());
    shape->transform->SetSiblingIndex(bucket->SiblingIndex());  // on a table, later children are in front
    // If the bucket was at index 2, the shape now has 2 and the bucket 3, so the order is 3.
    int order = shape->transform->SiblingIndex() + 1;
    surface->UpdateOrdering();
    return order;
}

void KTEFillAndSpawn::SpawnObject() {
    if (!spawnObject) return;
    auto shape = Instantiate(spawnObject.get(), transform->Parent());
    shape->name = "SAND SHAPE";
    shape->hideFlags |= GameObject::DontSave;
    shape->transform->SetPosition(WorldPosition3() + Vector3(offset.x, offset.y, 0));
    shape->SetActive(true);
    // Has to come after the move, since on the floor the order follows from the shape's lower
    // edge.
    int order = PutBehind(transform, shape);
    auto group = shape->Get<SortingGroup>();
    Sorted* sorted = group ? static_cast<Sorted*>(group.get()) : shape->Within<SpriteRenderer>().get();
    if (!sorted) return;
    sorted->SetSortingLayer("S_INTERACTIVE");
    sorted->SetSortingOrder(order);
}

// A bucket that is stopped before the halfway point is still full and can be turned over again.
void KTEFillAndSpawn::WhenPaused() {
    if (!spawning) return;
    TurnUpright();
    SetWorldPosition(home);
}

void KTEFillAndSpawn::TurnUpright() {
    spawning.Stop();
    SetAnimationState(0);
    Draggable()->Physics()->SetSimulated(true);
}

void KTEFillAndSpawn::HandleReturned() {
    if (spawning) TurnUpright();
    SetState(0);
}
