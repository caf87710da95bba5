/*
 * Decides what a dish accepts, holds its soup and empties it into a bin. A ladle that lands on the
 * socket leaves a copy of its soup and is destroyed; scaleSoup then shrinks that copy until
 * RemoveSoup takes it away. Holding the dish over a bin starts a routine that throws the food out
 * piece by piece.
 */
#include "behaviours/food/plate.h"

#include "behaviours/food/silverware.h"
#include "behaviours/food/soup.h"
#include "behaviours/toolkit/lists.h"
#include "engine/object/unused_fields.h"

DESCRIBE_WITH_UNUSED(KTEPlate, canTakeWith, canPutWith, UNUSED_FIELD(bool, canDropToTrash, true), soupPortions,
                     _soupScale, _consumedPortions)
    .ContentOnly({"_soupScale"});
METHODS(KTEPlate, scaleSoup, RemoveSoup);

void KTEPlate::Start() {
    auto socket = PlateSocket();
    Listen(socket->OnReceivedObject, &Self::HandleRecieve);
    socket->draggableIgnoreInterogations.Add(this, &Self::IgnoreDraggable);
    for (auto* child : transform->Children()) {
        bool isSoup = NameContains(child->gameObject, "soup", Letters::AnyCase);
        // Things that can be dragged stay, even with "soup" in their names.
        if (isSoup && !child->Get<KTDraggableObject>()) Destroy(child->gameObject);  // from an old save
    }
    dish = Above<KTDraggableObject>();
    if (!dish) return;
    Listen(dish->OnOverSocketHold, &Self::HandleHold);
    Listen(dish->OnDestroyEvent, &Self::RemoveSoup);
}

bool KTEPlate::CheckType(CulteryType type, bool take) const {
    auto& types = take ? canTakeWith : canPutWith;
    return IsListed(types, type);
}

// True keeps the thing off the plate. Silverware is always let through, soup lets only ladles in
// besides, and a food marked isOnlyFood shares its plate with no other food.
bool KTEPlate::IgnoreDraggable(KTDraggableObject* draggable) {
    if (draggable->Get<KTESilverware>()) return false;
    if (HasSoup()) return !draggable->Get<KTESoupLaddle>();
    auto thing = PlateSocket()->FirstChild();
    auto food = GetFrom<KTEFoodItem>(thing);
    return food && food->isOnlyFood;
}

void KTEPlate::HandleRecieve(KTDraggableObject* thing) {
    auto ladle = thing->Get<KTESoupLaddle>();
    if (!ladle) return;
    if (!ladle->isEmpty()) PourSoup(ladle->soupSprite);
    PlateSocket()->ForceRemove(thing);
    Destroy(ladle->gameObject);
}

void KTEPlate::PourSoup(const Ref<GameObject>& soup) {
    RemoveSoup();  // the new soup has all its portions
    soupInstance = Instantiate(soup.get(), transform);
    // Keeps the copy out of saves.
    soupInstance->hideFlags |= GameObject::DontSave;
    soupInstance->transform->SetLocalScale(_soupScale);
    soupInstance->transform->SetPosition(WorldPosition3() + kSoupOffset);
}

void KTEPlate::scaleSoup() {
    if (!soupInstance) return;
    // Checked before the division below, so a soupPortions of 1 or 0 just removes the soup at the
    // first spoonful.
    if (++_consumedPortions >= soupPortions) {
        RemoveSoup();
        return;
    }
    auto* soup = soupInstance->transform;
    // Each spoonful takes a share of the present size: with 5 portions the scale goes to 0.8,
    // 0.64, 0.512 and 0.41 of the first, and the fifth removes the soup.
    soup->SetLocalScale(soup->LocalScale() * (1 - 1 / float(soupPortions)));
}

void KTEPlate::RemoveSoup() {
    _consumedPortions = 0;
    if (soupInstance) Destroy(soupInstance);
    soupInstance = nullptr;
}

void KTEPlate::HandleHold(KTSocket* socket) {
    if (socket->socketTag != Food::kTrash || !PlateSocket()->Count() || !TakeHoldTime(dish, 1.5f)) return;
    throwing.Stop();
    throwing = StartRoutine(YThrowFood(socket));
}

Routine KTEPlate::YThrowFood(Ref<KTSocket> bin) {
    // The bin is tested again on each pass, since it can vanish during the wait.
    while (bin && PlateSocket()->Count()) {
        auto food = PlateSocket()->FirstChild();
        // Each pass takes one thing off the plate, even if the bin refuses it and it falls, so the
        // loop comes to an end.
        PlateSocket()->Remove(food);
        KTSocketTag tag{bin->socketTag};
        if (!bin->Receive(food, &tag)) food->BeginDrop();
        co_await Seconds(0.5f);
    }
}
