#pragma once
#include "behaviours/generic/effect.h"
#include "behaviours/generic/frame_animation.h"
#include "core/objects/spawners.h"

// A box with a lid that keeps one thing, until it is tapped open: then that jumps out.
class KTEMallGiftBox : public KTBehaviour {
    COMPONENT(KTEMallGiftBox, KTBehaviour)
    Ref<KTSocket> socket;
    Ref<KTEClickObjectAnimation> anim;  // from closed to open, and back the next time
    Ref<KTClickableObject> click;
    Ref<AudioClip> putSound, getSound;
    Effect part;

    void Pack(KTDraggableObject* thing);  // at once: it lies in the shut box

    void Start() override;
    void BeforeSave() override;

  private:
    bool IsLeaving() const;
    void Land();  // before the box, what jumps out of it
    bool IsOpen() const { return !anim->objects.empty() && anim->objects.back()->ActiveSelf(); }
    bool HandleIgnore(KTDraggableObject* draggable, Vector2 position);
    void HandleClick(Object* sender, Vector2 position);
    void HandleTap(Object* sender, Vector2 position);
    void HandleEnd(Object* sender);
    void HandleRecieve(Object* sender, KTDraggableObject* draggable);
    void HandleDestroy(Object* sender);
    void EnableClick(bool enabled);
    void Shut(KTDraggableObject* draggable);
    void Rest();  // after a tap
    Routine YPutInBag(Ref<KTDraggableObject> draggable);
    Routine YGetFromBag(Ref<KTDraggableObject> draggable);

    RoutineHandle moving;            // something, in or out
    Ref<KTDraggableObject> leaving;  // in the air
};

// The gift boxes of a machine that wraps.
class GiftBoxes {
  public:
    void Find(const Ref<KTClickSpawner>& from);  // as in WhenLoaded
    Ref<KTEMallGiftBox> TakeOne();               // null while there is something in each of them

  private:
    Ref<KTClickSpawner> spawner;
};

// A ball from a machine, with a toy in it that a tap brings out. The toy stays for a while.
class KTEBallWithToy : public KTBehaviour {
    COMPONENT(KTEBallWithToy, KTBehaviour)
    Ref<PhysicsMaterial2D> ballMat;  // for a toy that is a ball itself
    Ref<AudioClip> sound;
    float duration = 90;  // seconds
    bool ballLifeTime = true;
    Effect ips;
    bool isToy = false;
    Ref<Sprite> ballSprite;  // by which such a toy is known
    Ref<SpriteRenderer> mainSprite, toySprite;

    void SetToBall() { Show(false); }
    void SetToToy() { Show(true); }

    void Start() override;

  private:
    void Show(bool toy);
    void Tapped(Object* sender, Vector2 position);
    void Returned(Object* sender);
    void DestroyGO();
};
