/*
 * Cracks the glass of a box picture by picture, then frees what is behind it. Taps and hammer
 * blows both end in ChangeWindowState, which moves curr on or, after the last picture, calls
 * BreakGlass. That clears canBreak, and later blows do nothing. The shards drop at once and fade
 * two seconds later.
 */
#include "behaviours/fire/fire_box.h"

#include "behaviours/tools/held_tool.h"
#include "engine/animate/tween.h"

DESCRIBE(KTCMuseumFirebox, tapSound, breakSound, selfCollider, socket, windowsStates, glassShards, canBreak, curr);
METHODS(KTCMuseumFirebox, ChangeWindowState, Simulate);

void KTCMuseumFirebox::Start() {
    for (auto& shard : glassShards) SetShown(shard, false);
    ShowOnlyChild(Glass(), canBreak ? curr : -1);
}

void KTCMuseumFirebox::OnPointerDown(Vector2) {
    // Counts from 1: with curr at 0 and 1 the tap sound is heard, with curr at 2 the breaking one.
    int tap = curr + 1;
    if (tap <= kBlows) PlaySoundHere(tap < kBlows ? tapSound : breakSound);
    ChangeWindowState();
}

void KTCMuseumFirebox::ChangeWindowState() {
    if (!canBreak) return;
    auto glass = Glass();
    // With three pictures, two blows bring curr to 2, and the third breaks the glass. Without
    // pictures the first blow does.
    if (!glass || curr + 1 >= glass->ChildCount())
        BreakGlass();
    else
        ShowOnlyChild(glass, ++curr);
}

void KTCMuseumFirebox::BreakGlass() {
    canBreak = false;
    ShowOnlyChild(Glass(), -1);
    // The search includes inactive things because the socket may still be hidden; it is shown
    // further down.
    if (auto inside = socket ? socket->Within<KTDraggableObject>(Inactive::Include) : nullptr)
        inside->Physics()->DraggableCollider()->SetEnabled(true);
    SetCollider(false);
    SetShown(socket, true);
    if (selfCollider) selfCollider->SetEnabled(true);
    for (auto& shard : glassShards) {
        if (!shard) continue;
        shard->SetActive(true);
        shard->Get<KTDraggableObject>()->BeginDrop();
    }
    After(2, &Self::FadeAway);
}

void KTCMuseumFirebox::Simulate() {
    for (auto& shard : glassShards)
        if (auto thing = GetFrom<KTDraggableObject>(shard)) thing->Physics()->SetSimulated(true);
}

void KTCMuseumFirebox::FadeAway() {
    // The callback keeps its own copy of the reference, as the loop is over long before the fade
    // ends.
    for (auto& shard : glassShards)
        if (shard) Tween::FadeTo(shard, 0).Then(this, [shard] { shard->SetActive(false); });
}

namespace {

// An emergency hammer. Held to the right of a glass box, it breaks the glass.
class KTEEmergencyHammer : public HeldTool {
    COMPONENT(KTEEmergencyHammer, HeldTool)
    Ref<AudioClip> hitGlass, breakGlass;
    float rotateZ = 0;                // degrees that it swings with a blow
    bool strikesWhenDropped = false;  // once, on the glass below it

    void OnPointerHold(Vector2) override {
        constexpr float kReach = 2;
        WorkOn(Find<KTCMuseumFirebox>(WorldPosition(), 1, [this](auto* box) {
            // A hammer at x 2.5 reaches a box at 1, as the distance is 1.5. At 0.5 it is on the
            // wrong side.
            float distance = WorldPosition().x - box->WorldPosition().x;
            return box->canBreak && distance > 0 && distance < kReach;
        }));
    }

    void OnPointerUp(Vector2 finger) override {
        Super::OnPointerUp(finger);
        if (!strikesWhenDropped) return;
        auto box = Find<KTCMuseumFirebox>(WorldPosition(), 1, [](auto* glass) { return glass->canBreak; });
        // Uses the box's tap handler, so the box plays the sound itself.
        if (box) box->OnPointerDown(finger);
    }

  private:
    Routine YWork() override {
        constexpr int kBlows = KTCMuseumFirebox::kBlows;
        Ref<KTCMuseumFirebox> box = Target<KTCMuseumFirebox>();
        co_await Seconds(0.5f);
        // Taken once, so that the swings return to the same angle and don't add up.
        float held = Draggable()->Sprites()->LocalRotation();
        for (int blow = 1; blow <= kBlows; ++blow) {
            co_await Tip(held + rotateZ, 0.3f);
            box->ChangeWindowState();
            bool breaks = blow == kBlows || !box->canBreak;  // a cracked glass breaks earlier
            PlaySound(breaks ? breakGlass : hitGlass);
            co_await Tip(held, 0.5f);
        }
        // With four pictures, three blows bring curr to 3, and this one breaks the glass. If it is
        // broken already, the call returns at once.
        box->ChangeWindowState();  // also breaks glass that has one picture more
    }
};
DESCRIBE(KTEEmergencyHammer, hitGlass, breakGlass, rotateZ, strikesWhenDropped).ContentOnly({"strikesWhenDropped"});

}  // namespace
