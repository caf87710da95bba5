#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/toolkit/settle.h"
#include "core/basics/touch_lock.h"
#include "engine/animate/tween.h"
#include "engine/physics/colliders.h"

// The van that brings the clothes.
namespace {

// The window in the van's door. A tap winds it down or up. It has another picture while the door is open. While the
// door is shut, nobody gets to the driver's seat.
class KTCFashionShowCarWindow : public KTInteractive {
    COMPONENT(KTCFashionShowCarWindow, KTInteractive)
    Ref<Sprite> closedDoor, openedDoor;
    Ref<AudioClip> windowSound;
    Ref<BoxCollider2D> driverSocket;
    float openX = 0;  // local x of the pane while the door is open; 0: its place in the door is always the same

    void Start() override {
        winding = KeepSound(windowSound);
        isDown = Pane()->LocalPosition().y < kDown / 2;  // as it was saved
        auto door = Door();
        ShowDoor(door && door->IsAtEnd());
        if (!door) return;
        Listen(door->onEndAnimReached, &Self::HandleOpened);
        Listen(door->onStartAnimReached, &Self::HandleShut);
    }

    void OnPointerDown(Vector2) override {
        if (moving) return;
        isDown = !isDown;
        winding.Play();
        moving = Tween::MoveTo(Pane(), OnlyY(isDown ? kDown : 0), 0.65f)
                     .Ease(Ease::Linear)
                     .Local()
                     .Then(this, &Self::HandleWound);
    }

  private:
    static constexpr float kDown = -0.8f;
    static constexpr float kOutOfReach = 10, kOnSeat = 0.4f;  // content may have the seat's area far above the van

    Ref<FrameAnimation> Door() const { return GetFrom<FrameAnimation>(transform->Parent()); }
    Transform* Pane() const { return Within<SpriteRenderer>()->transform; }
    void HandleOpened() { ShowDoor(true); }
    void HandleShut() { ShowDoor(false); }
    void HandleWound() { winding.Stop(); }

    void ShowDoor(bool open) {
        if (auto& look = open ? openedDoor : closedDoor) Within<SpriteRenderer>()->SetSprite(look);
        if (openX != 0) PlaceAt(Pane(), OnlyX(open ? openX : 0));
        auto touched = Get<BoxCollider2D>();
        float middle = openX != 0 ? openX : -0.4f;
        touched->SetOffset({open ? middle : 0, touched->Offset().y});
        touched->SetSize({open ? 1.1f : 1.93f, touched->Size().y});
        seatLock.Open();
        if (!open)
            seatLock.Close(Ref<Collider2D>(driverSocket));
        else if (driverSocket && (openX == 0 || driverSocket->Offset().y > kOutOfReach))
            driverSocket->SetOffset({driverSocket->Offset().x, kOnSeat});
    }

    bool isDown = false;
    Tween moving;
    OwnSound winding;
    TouchLock seatLock;
};
DESCRIBE(KTCFashionShowCarWindow, closedDoor, openedDoor, windowSound, driverSocket, openX).ContentOnly({"openX"});

// A region behind the driver's seat. It notices people who are let go there while the van's door is shut, and knocks on
// the door to show why they can't get in.
class KnocksOnShutDoor : public KTResponse {
    COMPONENT(KnocksOnShutDoor, KTResponse)
    Ref<GameObject> door;
    Ref<AudioClip> knock;

    void OnDraggableDropOverMe(KTDraggableObject*, Vector2) override {
        Tween::PunchScale(door, {0.08f, 0.08f}, 0.6f);
        PlaySoundHere(knock);
    }
};
DESCRIBE(KnocksOnShutDoor, door, knock).NotSaved();

// A seat of the van. A person who gets in drops the things in their hands.
class KTCFashionShowDiscardWhenInVan : public KTResponse {
    COMPONENT(KTCFashionShowDiscardWhenInVan, KTResponse)
    void OnBroughtObject(KTDraggableObject* passenger) override {
        if (auto person = passenger->Get<KTECharacterController>()) person->DropHeldThings();
    }
};
DESCRIBE(KTCFashionShowDiscardWhenInVan);

}  // namespace
