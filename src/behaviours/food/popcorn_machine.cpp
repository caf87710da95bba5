#include "behaviours/food/popcorn_machine.h"

#include "behaviours/toolkit/make_touchable.h"

DESCRIBE(PopcornMachine);

void PopcornMachine::WhenLoaded() {
    if (auto tray = popcornSocket.GetTarget<KTSocket>())
        Listen(tray->OnRemovedObject, &Self::PopcornSocket_OnRemovedObject);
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
    filling.Begin(this, kFull - 1, &Self::HandleFull);
    filling.lock.CloseAll(box);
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
    MakeTouchable(popcornBox);  // content may keep fingers away from it until it is full
}

void PopcornMachine::Reset() {
    CancelAllAfter();
    filling.Finish();
    isPlaying = false;
    popcornBox = nullptr;
    ShowWork(false);
}

// Another script has taken the box while it was being filled. The box keeps its popcorn.
void PopcornMachine::PopcornSocket_OnRemovedObject() {
    if (!filling) return;
    filling.Stop();
    if (flying) flying->Stop();
    if (popcornBox) popcornBox->Open(popcornBox->selectedPopcorn);
    Reset();
}
