#pragma once
#include "engine/scene/component.h"

// Handlers that run in the order of a number; equal numbers in the order of joining.
class OrderedAction {
  public:
    template <class C, class B>
    void Add(int order, C* owner, void (B::*method)()) {
        auto later = std::find_if(actions.begin(), actions.end(), [&](auto& a) { return a.first > order; });
        actions.emplace(later, order, Handler<void()>(owner, method));
    }
    template <class C, class B>
    void Remove(C* owner, void (B::*method)()) {
        Handler<void()> wanted(owner, method);
        auto first = std::find_if(actions.begin(), actions.end(), [&](auto& a) { return a.second == wanted; });
        if (first != actions.end()) actions.erase(first);
    }
    void Invoke() const {
        for (auto& [order, action] : std::vector(actions)) action();
    }

  private:
    std::vector<std::pair<int, Handler<void()>>> actions;
};

// The app went to the background or came back. Outlives the scenes.
class ApplicationEvents : public Component {
    COMPONENT(ApplicationEvents, Component)
    static Ref<ApplicationEvents> Instance();  // made on first use

    OrderedAction Pause, Unpause;

    void Awake() override;

  private:
    void HandlePause(bool paused);
};
