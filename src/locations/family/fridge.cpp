#include "behaviours/animation/frame_animation.h"
#include "behaviours/containers/stackable.h"
#include "behaviours/food/vessels.h"
#include "core/game/utilities.h"

namespace {

// When the fridge's door closes, the door of the compartment inside of it closes, too.
class KTCHomeFridgeDoorsHelper : public KTBehaviour {
    COMPONENT(KTCHomeFridgeDoorsHelper, KTBehaviour)
    Ref<KTEClickObjectAnimation> innerDoor;
    bool isOuterDoorOpen = false, isInnerDoorOpen = false;

    void Start() override {
        if (auto outerDoor = Get<KTEClickObjectAnimation>()) {
            Listen(outerDoor->onEndAnimReached, &Self::HandleOuterDoorOpened);
            Listen(outerDoor->onStartAnimReached, &Self::HandleOuterDoorClosed);
        }
        if (innerDoor) {
            Listen(innerDoor->onEndAnimReached, &Self::HandleInnerDoorOpened);
            Listen(innerDoor->onStartAnimReached, &Self::HandleInnerDoorClosed);
        }
        if (auto clickable = Get<KTClickableObject>()) Listen(clickable->OnPointerDown, &Self::HandleDoorClicked);
    }

  private:
    void HandleOuterDoorOpened() { isOuterDoorOpen = true; }
    void HandleOuterDoorClosed() { isOuterDoorOpen = false; }
    void HandleInnerDoorOpened() { isInnerDoorOpen = true; }
    void HandleInnerDoorClosed() { isInnerDoorOpen = false; }
    void HandleDoorClicked() {
        if (isOuterDoorOpen && isInnerDoorOpen) innerDoor->PlayAnimation();
    }
};
DESCRIBE(KTCHomeFridgeDoorsHelper, innerDoor, isOuterDoorOpen, isInnerDoorOpen);

// While the fridge is closed magnets stick to its door; while it is open its shelves take food.
class KTCHomeFridgeMagnets : public KTBehaviour {
    COMPONENT(KTCHomeFridgeMagnets, KTBehaviour)
    std::vector<Ref<GameObject>> fridgeSockets;  // inside
    std::vector<Ref<GameObject>> magnetSocket;   // on the door
    float scale = 0;                             // the magnets' width while the door is open

    void Awake() override {  // after a restart the fridge can be open or shut
        EnableInside(std::any_of(magnetSocket.begin(), magnetSocket.end(),
                                 [](auto& socket) { return socket && !socket->ActiveSelf(); }));
    }

    void Activate(bool magnets) {
        for (auto& socket : magnetSocket)
            if (socket) socket->SetActive(magnets);
        EnableInside(!magnets);
    }

    void ScaleDown() { SetWidth(scale); }
    void ScaleUp() { SetWidth(1); }

  private:
    void EnableInside(bool on) {
        for (auto& socket : fridgeSockets) {
            if (auto region = GetFrom<Collider2D>(socket)) region->SetEnabled(on);
        }
    }

    void SetWidth(float width) {
        for (auto& socket : magnetSocket)
            if (socket) socket->transform->SetLocalScale({width, 1, 1});
    }
};
DESCRIBE(KTCHomeFridgeMagnets, fridgeSockets, magnetSocket, scale);

// Belongs to the picture of the open door. It tells the magnets when this picture is shown or hidden.
class KTCHomeFridgeDoor : public KTBehaviour {
    COMPONENT(KTCHomeFridgeDoor, KTBehaviour)
    Ref<KTCHomeFridgeMagnets> magnetScript;
    bool open = false;  // as the door's animation says; without an animation it changes each time the picture appears

    void Start() override {
        if (open) {
            magnetScript->Activate(false);
            magnetScript->ScaleDown();
            return;
        }
        magnetScript->ScaleUp();
        magnetScript->Activate(true);
    }

    void OnEnable() override {
        if (!magnetScript) return;
        auto door = Above<FrameAnimation>();  // asked first: a restart may show the picture once more
        open = door ? !door->inverse : !open;
        open ? magnetScript->ScaleDown() : magnetScript->Activate(true);
    }

    void OnDisable() override {
        if (!magnetScript) return;
        open ? magnetScript->Activate(false) : magnetScript->ScaleUp();
    }
};
DESCRIBE(KTCHomeFridgeDoor, magnetScript, open);

// A cupboard. While a thing that is too large stands in it, its door stays open. Things can't be stacked inside.
class KTCHomeDoorCheck : public KTBehaviour {
    COMPONENT(KTCHomeDoorCheck, KTBehaviour)
    Ref<KTSocket> socket;
    Vector2 limit;

    void Start() override {
        if (!socket) return;
        Listen(socket->OnReceivedObject, &Self::ReceivedObject);
        Listen(socket->OnRemovedObject, &Self::RemovedObject);
    }

  private:
    void ReceivedObject(Object*, KTDraggableObject* draggable) {
        if (IsLarger(draggable)) SetDoor(false);
        KTUtilities::ComponentSetActive<KTEStackable>(draggable, false);
    }

    void RemovedObject(Object*, KTDraggableObject* draggable) {
        KTUtilities::ComponentSetActive<KTEStackable>(draggable, true);
        auto& left = socket->DraggablesList();
        SetDoor(std::none_of(left.begin(), left.end(), [&](auto& other) { return other && IsLarger(other); }));
    }

    bool IsLarger(const KTDraggableObject* draggable) const {
        auto size = KTUtilities::CalculateBoundsFromRenderers(draggable->gameObject);
        return size.height > limit.y || size.width > limit.x;
    }

    void SetDoor(bool on) {
        KTUtilities::ComponentSetActive<BoxCollider2D>(this, on);
        for (auto* part : transform->Children()) KTUtilities::ComponentSetActive<BoxCollider2D>(part, on);
    }
};
DESCRIBE(KTCHomeDoorCheck, socket, limit);

// A coffee maker, whose button answers only while a pot stands in it.
class KTCHomeCoffeeMaker : public KTBehaviour {
    COMPONENT(KTCHomeCoffeeMaker, KTBehaviour)
    Ref<KTClickableObject> buttonClickable;
    Ref<KTSocket> coffeePotsocket;

    void Start() override {
        if (!coffeePotsocket) return;
        Listen(coffeePotsocket->OnReceivedObject, &Self::HandleOnReceivedObject);
        Listen(coffeePotsocket->OnRemovedObject, &Self::HandleOnRemovedObject);
    }

  private:
    void HandleOnReceivedObject() { buttonClickable->EventCollider()->SetEnabled(true); }
    void HandleOnRemovedObject() { buttonClickable->EventCollider()->SetEnabled(false); }
};
DESCRIBE(KTCHomeCoffeeMaker, buttonClickable, coffeePotsocket);

// The button of a machine. Its light shows "wrong" if the machine is empty or has a full bottle, otherwise "right".
class KTCHomeMachineLight : public KTInteractive {
    COMPONENT(KTCHomeMachineLight, KTInteractive)
    struct Buttons {
        RECORD(Buttons)
        Ref<Sprite> right, wrong;
    };
    struct Sounds {
        RECORD(Sounds)
        Ref<AudioClip> right, wrong;
    };
    Ref<SpriteRenderer> spriteRenderer;
    Ref<KTSocket> checkSocket;
    float lightLifetime = 1;  // seconds
    Buttons buttons;
    Sounds sounds;
    bool isBlocked = false;  // while its light is on

    void Start() override {
        if (isBlocked) HideLight();
    }

    void OnPointerDown(Object*, Vector2) override {
        if (std::exchange(isBlocked, true)) return;
        auto bottle = checkSocket->Below<KTEBottle>();
        bool isWrong = !checkSocket->Count() || (bottle && bottle->scale >= 1);
        spriteRenderer->SetSprite(isWrong ? buttons.wrong : buttons.right);
        PlaySound(isWrong ? sounds.wrong : sounds.right);
        After(lightLifetime, &Self::HideLight);
    }

  private:
    void HideLight() {
        isBlocked = false;
        spriteRenderer->SetSprite(nullptr);
    }
};
DESCRIBE(KTCHomeMachineLight::Buttons, right, wrong);
DESCRIBE(KTCHomeMachineLight::Sounds, right, wrong);
DESCRIBE(KTCHomeMachineLight, spriteRenderer, checkSocket, lightLifetime, buttons, sounds, isBlocked);

}  // namespace
