#pragma once
#include "behaviours/sounds/switched_sound.h"

class KTCHomeOnClickObject;

// A socket that switches other things: while something is in it, they are shown, or can be touched. The effects of
// their switches run, in the colour of the thing in the socket.
class KTCHomeOnReceiveObject : public KTBehaviour {
    COMPONENT(KTCHomeOnReceiveObject, KTBehaviour)
    List<RGameObject> items;
    bool disableObject = false;  // an empty socket hides them, instead of making them untouchable
    bool colorPs = false;
    Ref<KTCHomeSoundController> soundController;
    bool negateCurrentValue = false;  // each change toggles their colliders
    bool disableFirstReceive = true;  // no sound and no effects for the first thing

    void Start() override;

  private:
    void HandleOnReceivedObject(KTDraggableObject* thing) { SetItems(true, thing); }
    void HandeRemovedObject(KTDraggableObject* thing) { SetItems(false, thing); }
    void SetItems(bool on, const KTDraggableObject* thing);  // the thing that has come or gone
    static void ColorPs(const KTCHomeOnClickObject* tapSwitch, const KTDraggableObject* thing);
    void SwitchEffects(const GameObject* item, bool on, const KTDraggableObject* thing) const;
};
