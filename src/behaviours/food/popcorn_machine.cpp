/*
 * Fills an empty box on the tray with timed steps. Pop starts the work, AddLevel raises the level
 * each second, HandleFull completes and opens the box, and Reset makes the machine ready again.
 * Taking the box away early also ends in Reset.
 */
#include "behaviours/food/popcorn_machine.h"

#include "behaviours/toolkit/make_touchable.h"
#include "core/game/utilities.h"

DESCRIBE(PopcornMachine);

void PopcornMachine::WhenLoaded() {
    auto tray = popcornSocket.GetTarget<KTSocket>();
    if (!tray) return;
    Listen(tray->OnReceivedObject, &Self::PopcornSocket_OnReceivedObject);
    Listen(tray->OnRemovedObject, &Self::PopcornSocket_OnRemovedObject);
    // A box that already stood on the tray is treated as if it had just been put there.
    if (auto box = tray->FirstChild()) PopcornSocket_OnReceivedObject(tray.get(), box.get());
}

bool PopcornMachine::Pop(KTEPopcornBox::whatPopCornIsSelected kind, const Ref<Sprite>& heap,
                         const Ref<ParticleSystem>& popping) {
    auto tray = popcornSocket.GetTarget<KTSocket>();
    auto box = GetWithin<KTEPopcornBox>(tray);
    if (!box || box->currLevel != 0 || box->IsGrowingBack() || isPlaying) return false;
    isPlaying = true;
    popcornBox = box;
    box->selectedPopcorn = kind;
    box->popcorn->SetSprite(heap);
    flying = popping;
    if (flying) flying->Play();
    ShowWork(true);
    if (!soundLasts) PlaySoundHere(loopSound);
    // AddLevel gives level 1 at once and levels 2 to 4 after 1, 2 and 3 s. The fifth is left to
    // HandleFull, and Reset follows at 5 s.
    filling.Begin(this, kFull - 1, &Self::HandleFull);
    filling.lock.CloseAll(box);
    // Has to come after Begin, because AddLevel returns at once while `filling` isn't running.
    AddLevel();
    After(kFull, &Self::Reset);
    return true;
}

void PopcornMachine::AddLevel() {
    if (!filling || !popcornBox) return;
    popcornBox->popcornState(popcornBox->currLevel + 1);
    if (popcornBox->currLevel < kFull - 1) After(1, &Self::AddLevel);
}

void PopcornMachine::HandleFull() {
    if (flying) flying->Stop();
    if (!popcornBox) return;
    popcornBox->popcornState(kFull);
    popcornBox->Open(popcornBox->selectedPopcorn);
    MakeTouchable(popcornBox);
}

void PopcornMachine::Reset() {
    // Otherwise an AddLevel or Reset still waiting from this run could disturb the next one.
    CancelAllAfter();
    filling.Finish();
    isPlaying = false;
    popcornBox = nullptr;
    ShowWork(false);
}

// While the box is on the tray, parts of the machine may be drawn between the pictures of the box.
void PopcornMachine::PopcornSocket_OnReceivedObject(Object*, KTDraggableObject* box) {
    KTUtilities::ComponentSetActive<SortingGroup>(box, false);
}

// When another script takes the box while it is being filled, the box keeps its popcorn.
void PopcornMachine::PopcornSocket_OnRemovedObject(Object*, KTDraggableObject* box) {
    KTUtilities::ComponentSetActive<SortingGroup>(box, true);
    if (!filling) return;
    filling.Stop();
    if (flying) flying->Stop();
    // Before Reset, which forgets the box. The box opens with the level it has reached.
    if (popcornBox) popcornBox->Open(popcornBox->selectedPopcorn);
    Reset();
}
