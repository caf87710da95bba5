#pragma once
#include "core/script.h"

// The base of food and drinks. They lose bite after bite, or sip after sip, while a finger holds them at a mouth. Small
// children just let them go there: that is one bite. Then a free hand of the eater keeps the rest.
class Meal : public KTInteractive {
    COMPONENT(Meal, KTInteractive)

    void OnOverHoverEnter(KTHovering*) override { wasTasted = false; }
    void OnOverHoverHold(KTHovering* hover) override;
    void OnOverHoverUp(KTHovering* hover) override;

  protected:
    Meal() = default;
    virtual float BiteTime() const { return 0.5f; }       // seconds at a mouth for each bite
    virtual bool IsMouth(const KTHovering* hover) const;  // usually the mouths of people and animals
    virtual void Taste(KTHovering* mouth) = 0;            // a bite or a sip, when there is any

  private:
    bool wasTasted = false;  // since it came to the mouth
};
