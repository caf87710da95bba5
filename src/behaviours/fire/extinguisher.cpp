#include "behaviours/fire/fire.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/tools/held_tool.h"
#include "engine/object/unused_fields.h"

namespace {

// A fire extinguisher. It sprays foam onto the fire at its nozzle or behind it, and makes the fire smaller in every
// frame.
class KTEExtinguisher : public HeldTool {
    COMPONENT(KTEExtinguisher, HeldTool)
    Delegate onStartExtinguish, onStopExtinguish;
    Vector2 hitPoint;  // the nozzle
    Effect psInstantiate;
    float extinguishAngle = 30;
    Ref<AudioClip> sound;

    void Start() override {
        whileOn.sound = LoopSound(sound);
        whileOn.effect = psInstantiate;
        workingAngle = extinguishAngle;
        Super::Start();
    }

    void OnPointerHold(Vector2) override {
        auto fire = Find<KTEFire>(WorldPosition() + hitPoint);
        if (!fire) fire = Find<KTEFire>(WorldPosition() + Vector2(0, hitPoint.y));  // held right before the flames
        WorkOn(fire);
        if (!fire) return;
        fire->Extinguish();
        whileOn.sound.SetPlaying(true);  // already while it tips
    }

    void Switch(bool on) override {
        auto* foam = psInstantiate.System();
        if (foam && on != isOn) (on ? onStartExtinguish : onStopExtinguish)(this);
        isOn = on;
        if (foam) foam->SetSortingOrder(Draggable()->SortingOrder());
        Super::Switch(on);
        if (!on) psInstantiate.Clear();
    }

  private:
    bool isOn = false;
};
DESCRIBE_WITH_UNUSED(KTEExtinguisher, hitPoint, psInstantiate, extinguishAngle, UNUSED_FIELD(float, extinguishTime, 5),
                     sound);
EVENTS(KTEExtinguisher, onStartExtinguish, onStopExtinguish);

}  // namespace
