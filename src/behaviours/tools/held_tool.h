#pragma once
#include "behaviours/toolkit/signs.h"
#include "engine/animate/tween.h"

// The base of tools that work where a finger holds them: over soil, a fire, a mouth. A subclass calls WorkOn in every
// frame with the thing there. A new thing begins the work. It ends when the tool leaves that thing or is let go.
class HeldTool : public KTInteractive {
    COMPONENT(HeldTool, KTInteractive)

    virtual void Switch(bool on) { whileOn.Switch(on); }

    void Start() override { Switch(false); }
    void OnPointerUp(Vector2) override { WorkOn(nullptr); }
    void OnOverSocketExit(KTSocket* socket) override;
    void OnOverHoverExit(KTHovering* region) override;

  protected:
    HeldTool() = default;

    void WorkOn(Component* thing);
    virtual Routine YWork();  // the work; normally the tool tips, and is then switched on
    virtual void Rest();      // called when the work ends
    template <class T>
    Ref<T> Target() const {
        return As<T>(target);
    }

    // The first wanted T at the place, or at most so many units below it.
    template <class T>
    static Ref<T> Find(Vector2 position, float below = 0, const std::function<bool(T*)>& isWanted = {}) {
        for (auto& hit : Physics2D::RaycastAll(position, {0, -1}, below)) {
            auto thing = hit.collider->Get<T>();
            if (thing && (!isWanted || isWanted(thing))) return thing;
        }
        return nullptr;
    }

    Tween Tip(float degrees, float seconds = 1 / 6.f);  // turns its pictures

    Signs whileOn;  // a subclass fills it in Start, and then calls Super::Start
    float workingAngle = 0;

  private:
    void Leave(const Component* region);
    Ref<Component> target;
    RoutineHandle work;
};
