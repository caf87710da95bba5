/*
 * Cracks a pane one step further with each tap, then breaks it and frees what is behind. canBreak
 * and curr hold the progress: ChangeWindowState shows the next child of the pane until none is
 * left, and BreakGlass then activates the socket and drops the shards, which FadeAway hides.
 */
#include "behaviours/tools/fire_box.h"

#include "engine/animate/tween.h"

DESCRIBE(KTCMuseumFirebox, tapSound, breakSound, selfCollider, socket, windowsStates, glassShards, canBreak, curr);

void KTCMuseumFirebox::Start() {
    for (auto& shard : glassShards) shard->SetActive(false);
    ShowOnlyChild(windowsStates.Target()->transform, canBreak ? curr : -1);
}

void KTCMuseumFirebox::OnPointerDown(Object*, Vector2) {
    // Chosen before curr rises: with three states, starting at 0, two taps play tapSound and the
    // third, which breaks the glass, plays breakSound.
    if (curr < 3) PlaySoundHere(curr < 2 ? tapSound : breakSound);
    ChangeWindowState();
}

void KTCMuseumFirebox::ChangeWindowState() {
    if (!canBreak) return;
    auto* glass = windowsStates.Target()->transform;
    if (curr + 1 >= glass->ChildCount())
        BreakGlass();
    else
        ShowOnlyChild(glass, ++curr);
}

void KTCMuseumFirebox::BreakGlass() {
    canBreak = false;
    ShowOnlyChild(windowsStates.Target()->transform, -1);
    // The socket may still be inactive at this point, so the search includes inactive objects.
    if (auto inside = socket ? socket->Below<KTDraggableObject>(Inactive::Include) : nullptr)
        inside->Get<BoxCollider2D>()->SetEnabled(true);
    SetCollider(false);
    if (socket) socket->SetActive(true);
    if (selfCollider) selfCollider->SetEnabled(true);
    for (auto& shard : glassShards) {
        shard->SetActive(true);
        shard->Get<KTDraggableObject>()->BeginDrop();
    }
    After(2, &Self::FadeAway);
}

// A shard can disappear during the two seconds before this runs, hence the check.
void KTCMuseumFirebox::FadeAway() {
    for (auto& shard : glassShards)
        if (shard) Tween::FadeTo(shard, 0).Then(this, [shard] { shard->SetActive(false); });
}
