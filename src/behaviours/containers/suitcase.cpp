/*
 * Packs things into a suitcase, where each is shown as a picture, and hands them out again one per
 * tap. A Module ties a packed draggable to its picture, and a picture that is shown counts as
 * taken. The socket's events fill and empty the list of modules, while taps, drags and arrival in
 * another socket move the lid. The socket accepts things only while the lid is open and a picture
 * of the right size is free.
 */
#include "behaviours/containers/suitcase.h"

#include "behaviours/containers/bag.h"
#include "core/game/utilities.h"

DESCRIBE(KTEScannedSuitcase::Module, visual, draggable, size);
DESCRIBE(KTEScannedSuitcase, topClosed, topOpen, soundClose, soundOpen, triggerCollider, lidClickable, smallContent,
         largeContent, maxSmallSurface, isOpen, isStuck, isOk, modules);
METHODS(KTEScannedSuitcase, Open, Close);

void KTEScannedSuitcase::Start() {
    socket = Within<KTSocket>(Inactive::Include);
    ShowLid(true);  // the socket may be below the open lid, and finds its things now
    socket->Start();
    socket->draggableIgnoreInterogations.Add(this, &Self::ShouldSocketIgnore);
    if (auto order = socket->Get<SortingGroup>()) order->SetSortingLayer("Default");  // or its things are in front
    Listen(socket->OnReceivedObject, &Self::OnSocketReceived);
    Listen(socket->OnRemovedObject, &Self::OnSocketRemoved);
    auto thing = Get<KTDraggableObject>();
    Listen(thing->OnTapped, &Self::OnTapped);
    Listen(thing->OnPointerDown, &Self::OnPointerDown);
    Listen(thing->OnPointerDrag, &Self::OnDragged);
    Listen(thing->OnOverSocketRecieve, &Self::OnDraggableReceived);
    Listen(thing->OnGroundDroped, &Self::HandleLanded);
    Listen(thing->OnGroundPlaced, &Self::OnPlaced);
    if (lidClickable) Listen(lidClickable->OnPointerDown, &Self::TappedLid);
    // All pictures are hidden first, as a visible one counts as taken. The saved modules then
    // claim theirs before other things in the socket get what is free.
    for (auto* pictures : {&smallContent, &largeContent})
        for (auto& picture : *pictures) SetShown(picture, false);
    std::erase_if(modules, [](auto& module) { return !module.draggable; });
    for (auto& module : modules) Pack(module);
    // Things that already have a module are skipped in OnSocketReceived. The list is copied
    // because a thing without a free picture is discarded from the socket during the loop.
    for (auto& packed : std::vector(socket->DraggablesList())) OnSocketReceived(packed);
    ShowLid(false);  // after a restart it is closed
}

int KTEScannedSuitcase::GetSize(const KTDraggableObject* thing) const {
    Rectangle pictures = KTUtilities::CalculateBoundsFromRenderers(thing->gameObject, KTUtilities::Pictures::All);
    // The area decides: 2 by 0.5 is 1, which is small if maxSmallSurface is 1.5. An area equal to
    // the limit is large.
    return pictures.width * pictures.height < maxSmallSurface ? kSmall : kLarge;
}

Ref<GameObject> KTEScannedSuitcase::GetVisual(int size) const {
    auto isFree = [](const Ref<GameObject>& picture) { return picture && !picture->ActiveSelf(); };
    // A large picture covers the room of two small ones: number 1 shares it with small 2 and 3. A
    // large thing needs all three hidden, and a visible large picture blocks both small ones.
    // Large pictures without a full pair are not used.
    for (size_t half = 0; half < largeContent.size() && 2 * half + 1 < smallContent.size(); ++half) {
        auto& left = smallContent[2 * half];
        auto& right = smallContent[2 * half + 1];
        if (!isFree(largeContent[half])) continue;
        if (size == kLarge && isFree(left) && isFree(right)) return largeContent[half];
        if (size == kSmall && isFree(left)) return left;
        if (size == kSmall && isFree(right)) return right;
    }
    return nullptr;
}

bool KTEScannedSuitcase::ShouldSocketIgnore(KTDraggableObject* thing) {
    return !isOpen || !GetVisual(GetSize(thing)) || Packing::IsRefused(thing);
}

void KTEScannedSuitcase::OnSocketReceived(KTDraggableObject* thing) {
    for (auto& module : modules)
        if (module.draggable == thing) return;
    // Measured before Pack shrinks the thing, because its size is taken from its pictures.
    int size = GetSize(thing);
    auto picture = GetVisual(size);
    if (!picture) {
        LogInfo("visual is null");
        socket->Discard(thing);
        return;
    }
    modules.push_back({picture, thing, size});
    Pack(modules.back());
}

void KTEScannedSuitcase::Pack(Module& module) {
    // Routines still running on the thing are stopped before its place and scale are set, so they
    // can't go on changing it inside.
    for (auto* behaviour : module.draggable->gameObject->AllWithin<KTBehaviour>()) behaviour->StopAllRoutines();
    SetShown(module.visual, true);
    module.draggable->SetLocalPosition({});
    module.draggable->SetScale({0.08f, 0.08f});
    module.draggable->Physics()->DraggableCollider()->SetEnabled(false);
    module.draggable->Physics()->SupportCollider()->SetEnabled(false);
}

// Needs at least one module. The thing is copied out first because OnSocketRemoved erases its
// module. The else branch drops an entry whose thing is gone or no longer in the socket, so that
// tap only clears the picture.
void KTEScannedSuitcase::UnpackLast() {
    auto thing = modules.back().draggable;
    if (thing && socket->Contains(thing)) {
        socket->Discard(thing);
        thing->TellMachine("OnPointerUp");
    } else {
        if (modules.back().visual) modules.back().visual->SetActive(false);
        modules.pop_back();
    }
}

// Gives a thing its size and its colliders back, whoever takes it out.
void KTEScannedSuitcase::OnSocketRemoved(KTDraggableObject* thing) {
    std::erase_if(modules, [&](auto& module) {
        if (module.draggable != thing) return false;
        // Hiding the picture is also what makes its room free for GetVisual.
        SetShown(module.visual, false);
        return true;
    });
    thing->SetScale({1, 1});
    thing->Physics()->SupportCollider()->SetEnabled(true);
    thing->Physics()->DraggableCollider()->SetEnabled(true);
    Packing::PutInFront(thing, this, socket->Count());
}

// Changes the lid without a sound, as Start needs; SetOpen adds the sound.
void KTEScannedSuitcase::ShowLid(bool open) {
    isOpen = open;
    SetShown(topClosed, !open);
    SetShown(topOpen, open);
}

void KTEScannedSuitcase::SetOpen(bool open) {
    ShowLid(open);
    PlaySoundHere(open ? soundOpen : soundClose);
}

void KTEScannedSuitcase::OnTapped() {
    // Inside a socket a tap can only close the suitcase, not open or unpack it.
    if (Get<KTDraggableObject>()->HaveASocketParent()) {
        if (isOpen) Close();
        return;
    }
    // Ignored taps don't renew lastTap: after one at 10.0, a tap at 10.2 is dropped, but one at
    // 10.4 counts.
    if (Time::Now() - lastTap < 0.3f) return;
    lastTap = Time::Now();
    if (!isOpen) {
        if (LocalRotation() == 0) Open();
    } else if (modules.empty()) {
        Close();
    } else {
        UnpackLast();
    }
}

void KTEScannedSuitcase::TappedLid() {
    if (isOpen) Close();
}

void KTEScannedSuitcase::OnPointerDown(Vector2 position) {
    SetLocalRotation(0);
    pointerDownPosition = position;
    // Off while the suitcase is held; OnPlaced turns it on again when it has landed or been put
    // down.
    if (triggerCollider) triggerCollider->SetEnabled(false);
}

void KTEScannedSuitcase::OnDragged(Vector2 position) {
    // Small movements of a finger that only taps leave it open: 0.2 does nothing, 0.3 closes it.
    if (isOpen && Distance(position, pointerDownPosition) >= 0.3f) Close();
}

void KTEScannedSuitcase::OnDraggableReceived() {
    if (isOpen) Close();
}
void KTEScannedSuitcase::HandleLanded() { OnPlaced(); }
void KTEScannedSuitcase::OnPlaced() {
    if (triggerCollider) triggerCollider->SetEnabled(true);
}

// Triggers that stop suitcases, like the one of the luggage check, are known by their names.
static bool StopsSuitcases(const Collider2D* trigger) {
    return NameContains(trigger, "trigger", Letters::AnyCase) && NameContains(trigger, "suitcase", Letters::AnyCase);
}

void KTEScannedSuitcase::SetTouched(Collider2D* trigger, bool isTouched) {
    // Touching or leaving a trigger without both words in its name leaves isStuck as it was.
    if (StopsSuitcases(trigger)) isStuck = isTouched;
}
