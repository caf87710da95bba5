#include "map/car_fittings.h"

#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/character.h"
#include "core/basics/touch_lock.h"
#include "core/objects/socket.h"
#include "core/script.h"
#include "engine/scene/frame.h"
#include "map/map_car.h"

DESCRIBE(GPSMapCarSlidingDoor, clickable, isOpen, openedPosition, closedPosition, socketRigidbody, speed, open, close)
    .NotSaved()
    .Ignores({"target"});
METHODS(GPSMapCarSlidingDoor, Close);

void GPSMapCarSlidingDoor::Awake() {
    Listen(clickable->OnPointerDown, &Self::HandleClicked);
    isOpen = LocalPosition() == openedPosition;  // the door stands as it was saved
}

// Moves the door to the end that it was nearer to when the town was closed.
void GPSMapCarSlidingDoor::Start() {
    SetOpen(Distance(LocalPosition(), openedPosition) < Distance(LocalPosition(), closedPosition));
}

void GPSMapCarSlidingDoor::HandleClicked() {
    SetOpen(!isOpen);
    PlaySound(isOpen ? open : close);
}

void GPSMapCarSlidingDoor::SetOpen(bool open) {
    isOpen = open;
    isMoving = true;
    if (socketRigidbody) socketRigidbody->SetSimulated(open);
}

void GPSMapCarSlidingDoor::Update() {
    if (!isMoving) return;
    Vector2 target = isOpen ? openedPosition : closedPosition;
    SetLocalPosition(MoveTowards(LocalPosition(), target, speed * Time::Delta()));
    isMoving = LocalPosition() != target;
}

namespace {

// A car's door that opens with an animation. A finger reaches the things behind it only while it is open.
class GPSMapCarDoor : public KTBehaviour {
    COMPONENT(GPSMapCarDoor, KTBehaviour)
    Ref<KTEClickObjectAnimation> clickObjectAnimation;
    List<Ref<Rigidbody2D>> colliders;

    void Awake() override {
        Listen(clickObjectAnimation->onStartAnimReached, &Self::HandleClosed);
        Listen(clickObjectAnimation->onEndAnimReached, &Self::HandleOpened);
    }

    void Start() override { SetReachable(clickObjectAnimation->index > 0); }
    void HandleClosed() { SetReachable(false); }
    void HandleOpened() { SetReachable(true); }
    void SetReachable(bool reachable) {
        lock.Open();
        for (auto& body : colliders) {
            if (!body) continue;
            body->SetSimulated(reachable);
            if (!reachable) lock.CloseAll(body->transform);  // the things there have bodies of their own
        }
    }

  private:
    TouchLock lock;
};
DESCRIBE(GPSMapCarDoor, clickObjectAnimation, colliders).Ignores({"openSound", "closeSound", "click"});

// A car's siren. A tap starts its lights and its sound, and another tap ends them.
class GPSMapCarSiren : public KTBehaviour {
    COMPONENT(GPSMapCarSiren, KTBehaviour)
    Ref<KTClickableObject> clickable;
    bool isOpen = false;
    List<Ref<GameObject>> objects;  // lights, switched on one after the other
    Ref<AudioClip> sirenLoop;
    float speed = 0.1f;  // seconds for each
    uint8_t index = 0;

    void Awake() override {
        Listen(clickable->OnPointerDown, &Self::HandleClicked);
        loop = LoopSound(sirenLoop);
        if (isOpen) After(speed, &Self::LightNext);
    }

    void HandleClicked() {
        isOpen = !isOpen;
        if (isOpen) {
            loop.Play();
            After(speed, &Self::LightNext);
            return;
        }
        loop.Stop();
        CancelAfter(&Self::LightNext);
        ShowOnly(objects, kNoLight);
    }

    void LightNext() {
        auto car = Above<GPSMapCar>();
        if (car && !car->IsVisible() && !car->IsLeaving()) {  // else nobody could stop it
            HandleClicked();
            return;
        }
        After(speed, &Self::LightNext);
        ShowOnly(objects, index);
        index = objects.empty() ? 0 : uint8_t(Wrap(index + 1, objects.size()));
    }

  private:
    static constexpr int kNoLight = -1;
    OwnSound loop;
};
DESCRIBE(GPSMapCarSiren, clickable, isOpen, objects, sirenLoop, speed, index).Ignores({"loop"});

// Places the passengers of a bench side by side. While they sit there, they don't go into the menu strip by themselves.
class GPSMapCarSocketOffseter : public KTBehaviour {
    COMPONENT(GPSMapCarSocketOffseter, KTBehaviour)
    Ref<KTSocket> socket;
    float offsetPerItem = 0;

    void Awake() override {
        Listen(socket->OnReceivedObject, &Self::HandleReceived);
        Listen(socket->OnRemovedObject, &Self::HandleRemoved);
    }

    void HandleReceived(KTDraggableObject* thing) {
        if (auto person = thing->Get<KTECharacterController>()) person->addToMenu = false;
        ArrangePassengers();
    }

    void HandleRemoved(KTDraggableObject* thing) {
        if (auto person = thing->Get<KTECharacterController>()) person->addToMenu = true;
        ArrangePassengers();
    }

    void ArrangePassengers() {
        auto& list = socket->DraggablesList();
        float x = 0;
        for (auto passenger = list.rbegin(); passenger != list.rend(); ++passenger, x += offsetPerItem)
            (*passenger)->SetLocalPositionX(x);
    }
};
DESCRIBE(GPSMapCarSocketOffseter, socket, offsetPerItem).NotSaved();

}  // namespace
