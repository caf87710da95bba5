#pragma once
#include "engine/scene/component.h"

// Stands in the loading scene, and says when the game may begin: once the device lets the town keep its files, or the
// player chose to play without.
class PermissionHandler : public Component {
    COMPONENT(PermissionHandler, Component)
    static Ref<PermissionHandler> Instance();
    static bool IsNotPermissionBlocked();

    Event<Object*> OnRequestCompleted;
    Event<> OnDisableSave;

    void Awake() override;
    void Start() override;

  private:
    Routine StartUp();
};
