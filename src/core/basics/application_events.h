#pragma once
#include "engine/scene/component.h"

// Handlers that run in ascending order of a number; equal numbers in the order of joining.
class OrderedAction {
  public:
    void Add(int order, Handler<void()> action);
    void Remove(const Handler<void()>& action);
    void Invoke() const;

  private:
    List<std::pair<int, Handler<void()>>> actions;
};

// Raises events when the app goes to the background or comes back. It outlives the scenes.
class ApplicationEvents : public Component {
    COMPONENT(ApplicationEvents, Component)
    static Ref<ApplicationEvents> Instance();  // made on first use

    OrderedAction Pause, Unpause;

    void Awake() override;

  private:
    void HandlePause(bool paused) { paused ? Pause.Invoke() : Unpause.Invoke(); }
};
