#pragma once
#include "core/basics/user_interface.h"
#include "engine/draw/camera.h"

// Part of the game camera. Its transition keeps the present picture and lets it fade away over the next one.
class KTCameraEffects : public Component {
    COMPONENT(KTCameraEffects, Component)
    static Ref<KTCameraEffects> Instance();

    // The old picture grows, and becomes transparent or dark. Does nothing in the start room or during a transition.
    static void BeginTransition(bool useTransparency = true);
    static bool IsTransitioning();
    Event<> fadeComplete;

    void Awake() override;
    void OnDestroy() override;

  private:
    Routine Transition(bool useTransparency);

    RoutineHandle transition;
    List<Ref<KTUserInterface>> disabledInterfaces;
};
