#pragma once
#include "behaviours/generic/switched_prop.h"
#include "engine/animate/tween.h"

// A tool that does its deed where it is held: over soil, a fire, a mouth. A subclass says in every frame what it has
// found there. With something new the work begins; it ends when the tool leaves or is let go.
class HeldTool : public SwitchedProp {
    COMPONENT(HeldTool, SwitchedProp)

    void OnPointerUp(Object*, Vector2) override { WorkOn(nullptr); }
    void OnOverSocketExit(Object*, KTSocket*) override { WorkOn(nullptr); }
    void OnOverHoverExit(Object*, KTHovering*) override { WorkOn(nullptr); }

  protected:
    HeldTool() = default;

    void WorkOn(Component* found);
    virtual Routine YWork();  // without a word it tips, and is then switched on
    virtual void Rest();      // as it was before
    template <class T>
    Ref<T> Target() const {
        return As<T>(target);
    }

    // The first T at the place, or so far below it.
    template <class T>
    static Ref<T> Find(Vector2 place, float below = 0, const std::function<bool(T*)>& isWanted = {}) {
        for (auto& hit : Physics2D::RaycastAll(place, {0, -1}, below))
            if (auto found = hit.collider->Get<T>(); found && (!isWanted || isWanted(found))) return found;
        return nullptr;
    }
    Tween Tip(float degrees, float seconds = 1 / 6.f);  // its pictures

    float workingAngle = 0;

  private:
    Ref<Component> target;
    RoutineHandle work;
};
