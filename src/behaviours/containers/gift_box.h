#pragma once
#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/effect.h"
#include "core/objects/clickable.h"
#include "core/objects/socket.h"

// A gift box with a lid, for one thing. A tap opens the lid, and the thing jumps out.
class KTEMallGiftBox : public KTBehaviour {
    COMPONENT(KTEMallGiftBox, KTBehaviour)
    Ref<KTSocket> socket;
    Ref<KTEClickObjectAnimation> anim;  // from closed to open, and back the next time
    Ref<KTClickableObject> click;
    Ref<AudioClip> putSound, getSound;
    Effect part;

    void Pack(KTDraggableObject* thing);  // without animation; the box is closed then

    void Start() override;
    void BeforeSave() override;

  private:
    bool IsLeaving() const;
    void PutLeavingThingDown();  // in front of the box
    bool IsOpen() const { return anim->IsAtEnd(); }
    bool HandleIgnore(KTDraggableObject* thing);
    void HandleClick();
    void HandleTap();
    void HandleEnd();
    void HandleRecieve(KTDraggableObject* thing);
    void HandleDestroy();
    void EnableClick(bool enabled);  // the colliders are on `click`, or on the first and the last picture of `anim`
    void PutBelowLid(KTDraggableObject* thing);  // too small to be seen
    void IgnoreTaps();                           // for a second
    Routine YPutInBag(Ref<KTDraggableObject> thing);
    Routine YGetFromBag(Ref<KTDraggableObject> thing);

    bool isClickable = true;
    RoutineHandle packingOrUnpacking;
    Ref<KTDraggableObject> leaving;  // the thing that jumps out now
};
