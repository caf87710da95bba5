#pragma once
#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/effect.h"
#include "core/objects/spawners.h"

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
    void Land();  // puts the leaving thing down in front of the box
    bool IsOpen() const { return !anim->objects.empty() && anim->objects.back()->ActiveSelf(); }
    bool HandleIgnore(KTDraggableObject* draggable, Vector2 position);
    void HandleClick(Object* sender, Vector2 position);
    void HandleTap(Object* sender, Vector2 position);
    void HandleEnd(Object* sender);
    void HandleRecieve(Object* sender, KTDraggableObject* draggable);
    void HandleDestroy(Object* sender);
    void EnableClick(bool enabled);
    void Shut(KTDraggableObject* draggable);
    void Rest();  // ignores taps for a second
    Routine YPutInBag(Ref<KTDraggableObject> draggable);
    Routine YGetFromBag(Ref<KTDraggableObject> draggable);

    RoutineHandle moving;            // while a thing goes in or out
    Ref<KTDraggableObject> leaving;  // the thing that jumps out now
};

// The stock of gift boxes of a machine that wraps presents.
class GiftBoxes {
  public:
    void Find(const Ref<KTClickSpawner>& from);  // call it in WhenLoaded
    Ref<KTEMallGiftBox> TakeOne();               // null while all boxes are in use

  private:
    Ref<KTClickSpawner> spawner;
};

// A ball from a machine, with a toy inside. A tap opens the ball, and the toy stays for `duration`.
class KTEBallWithToy : public KTBehaviour {
    COMPONENT(KTEBallWithToy, KTBehaviour)
    Ref<PhysicsMaterial2D> ballMat;  // for toys that are balls, too
    Ref<AudioClip> sound;
    float duration = 90;  // seconds
    bool ballLifeTime = true;
    Effect ips;
    bool isToy = false;
    Ref<Sprite> ballSprite;  // the picture of toys that are balls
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
