#pragma once
#include "core/script.h"

// The base of all that is eaten and drunk: bite after bite, or sip after sip, while it is held to a mouth, and one of
// what is only let go there, as small hands do. A free hand keeps the rest.
class Meal : public KTInteractive {
    COMPONENT(Meal, KTInteractive)

    void OnOverHoverEnter(Object*, KTHovering*) override { wasTasted = false; }
    void OnOverHoverHold(Object* sender, KTHovering* hover) override;
    void OnOverHoverUp(Object* sender, KTHovering* hover) override;

  protected:
    Meal() = default;
    virtual float BiteTime() const { return 0.5f; }  // seconds at a mouth
    virtual void Taste(KTHovering* mouth) = 0;       // a bite or a sip, when there is any

  private:
    bool wasTasted = false;  // since it came to the mouth
};
