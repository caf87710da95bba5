#pragma once
#include "core/game/user_interface.h"
#include "engine/draw/camera.h"

// On the game camera: lets the picture of this moment fade away over what comes next.
class KTCameraEffects : public Component {
    COMPONENT(KTCameraEffects, Component)
    static Ref<KTCameraEffects> Instance();

    // The old picture grows, and turns transparent or dark. Nothing happens in the start room or while one fades.
    static void BeginTransition(bool useTransparency = true);
    static bool IsTransitioning();
    Event<> fadeComplete;

    void Awake() override;
    void OnDestroy() override;

  private:
    Routine YTransition(bool useTransparency);

    RoutineHandle transition;
    std::vector<Ref<KTUserInterface>> disabledInterfaces;
};
