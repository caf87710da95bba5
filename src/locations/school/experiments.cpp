#include "behaviours/animation/run_animation.h"
#include "behaviours/garden/seed_hole.h"
#include "behaviours/toolkit/switched_prop.h"

namespace {

// A model of a volcano. The right flask, held above it, pours by itself, and soon the volcano erupts.
class KTCSchoolVolcano : public KTResponse {
    COMPONENT(KTCSchoolVolcano, KTResponse)
    RComponent rObjectAnim;              // the animation in which the volcano fills
    std::string allowDraggableWithName;  // a part of the flask's name
    Effect lavaBurst, lavaBubbles;
    Ref<AudioClip> pouring, volcanoLoop;

    void Start() override { errupt = LoopSound(volcanoLoop); }
    void WhenLoaded() override {
        if (auto filling = Filling()) Listen(filling->onEndAnimReached, &Self::Erupt);
    }

    void WhenPaused() override {
        lavaBubbles.Stop();
        lavaBurst.Stop();
        StopAllRoutines();
        errupt.Stop();
        RunOrReset(Filling(), false);
    }

    bool Refuses(KTDraggableObject* thing) override { return !NameContains(thing, allowDraggableWithName); }
    void OnDraggableEnterOverMe(KTDraggableObject* vessel, Vector2) override {
        if (drag || lavaBurst.IsPlaying()) return;
        PlaySoundHere(pouring);
        RunAnimation(Filling(), true);
        vessel->lockPosition = true;
        vessel->transform->SetPosition(Vector3(WorldPosition()));
        vessel->SetLocalRotation(80);
        drag = vessel;
        Listen(vessel->OnPointerUp, &Self::ReleaseFlask);
    }

    void OnDraggableHoldOverMe(KTDraggableObject* vessel, Vector2 finger) override {
        Vector2 away = vessel->WorldPosition() - finger;
        if (vessel == drag && std::max(std::abs(away.x), std::abs(away.y)) > kLeash) ReleaseFlask();
    }

  private:
    static constexpr float kLeash = 1.2f;  // a finger so far away takes the flask along

    Ref<KTEObjectAnimation> Filling() const { return rObjectAnim.GetTarget<KTEObjectAnimation>(); }
    void ReleaseFlask() {
        auto vessel = std::exchange(drag, nullptr);
        if (!vessel) return;
        Unlisten(vessel->OnPointerUp, &Self::ReleaseFlask);
        vessel->SetLocalRotation(0);
        vessel->lockPosition = false;
    }

    void Erupt() {
        if (!lavaBurst || lavaBurst.IsPlaying()) return;
        lavaBurst.Play();
        errupt.Play();
        StartRoutine(PlayBubbles());
    }

    Routine PlayBubbles() {
        co_await Seconds(9);
        lavaBubbles.Play();
        co_await Seconds(1);
        errupt.Stop();
        auto filling = Filling();
        if (filling && !filling->isPlaying) RunOrReset(filling, false);  // it may fill for the next eruption
    }

    Ref<KTDraggableObject> drag;  // the flask that pours
    OwnSound errupt;
};
DESCRIBE(KTCSchoolVolcano, rObjectAnim, allowDraggableWithName, lavaBurst, lavaBubbles, pouring, volcanoLoop);

// A lamp for plants. The plant in the pot below it grows only while the lamp is on.
class KTCSchoolPlantGrowing : public SwitchedProp {
    COMPONENT(KTCSchoolPlantGrowing, SwitchedProp)
    RGameObject offIndicator, lightray;
    Ref<KTSocket> potSocket;

    void WhenLoaded() override {
        whileOn = {.seen = lightray.Target(), .hidden = offIndicator.Target()};
        isOn |= whileOn.seen && whileOn.seen->ActiveSelf();  // as the light was saved
        if (potSocket) {
            Listen(potSocket->OnReceivedObject, &Self::HandlePot);
            Listen(potSocket->OnRemovedObject, &Self::HandlePotRemoved);
        }
        Switch(isOn);
    }

    void Switch(bool on) override {
        Super::Switch(on);
        if (potSocket) SetGrowing(potSocket, on);
    }

  private:
    void HandlePot(KTDraggableObject* pot) { SetGrowing(pot, isOn); }
    void HandlePotRemoved(KTDraggableObject* pot) { SetGrowing(pot, false); }
    static void SetGrowing(const Component* pot, bool on) {
        auto soil = pot->Within<KTESeedHole>();
        if (!soil) return;
        soil->SetCollider(on);
        if (!soil->plantPreview) return;
        for (auto* picture : soil->plantPreview->gameObject->AllWithin<SpriteRenderer>(Inactive::Include))
            picture->SetEnabled(on);
    }
};
DESCRIBE(KTCSchoolPlantGrowing, offIndicator, lightray, potSocket, isOn).NotSaved();

}  // namespace
