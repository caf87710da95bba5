#include "behaviours/containers/stackable.h"
#include "behaviours/food/vessels.h"
#include "behaviours/generic/frame_animation.h"
#include "core/game/utilities.h"

namespace {

// A compartment in a fridge closes with the fridge.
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
    float scale = 0;                             // their width on the open door

    void Awake() override {  // a restart finds it open or shut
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
        for (auto& socket : fridgeSockets)
            if (auto region = socket ? socket->Get<Collider2D>() : nullptr) region->SetEnabled(on);
    }
    void SetWidth(float width) {
        for (auto& socket : magnetSocket)
            if (socket) socket->transform->SetLocalScale({width, 1, 1});
    }
};
DESCRIBE(KTCHomeFridgeMagnets, fridgeSockets, magnetSocket, scale);

// Stands on the picture of the open door, and tells the magnets whenever that is shown or hidden.
class KTCHomeFridgeDoor : public KTBehaviour {
    COMPONENT(KTCHomeFridgeDoor, KTBehaviour)
    Ref<KTCHomeFridgeMagnets> magnetScript;
    bool open = false;  // turns with every time that it is shown; or it is as the door's animation has it

    void Start() override {
        if (open) {
            magnetScript->Activate(false);
            return magnetScript->ScaleDown();
        }
        magnetScript->ScaleUp();
        magnetScript->Activate(true);
    }
    void OnEnable() override {
        if (!magnetScript) return;
        auto door = Above<FrameAnimation>();  // a restart may show it once more
        open = door ? !door->inverse : !open;
        open ? magnetScript->ScaleDown() : magnetScript->Activate(true);
    }
    void OnDisable() override {
        if (!magnetScript) return;
        open ? magnetScript->Activate(false) : magnetScript->ScaleUp();
    }
};
DESCRIBE(KTCHomeFridgeDoor, magnetScript, open);

// What is too large for a cupboard keeps its door open. Nothing piles up inside.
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

// Its button answers only while a pot stands below it.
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

// The button of a machine. It lights up right or wrong: wrong when nothing stands in the machine, or a full bottle.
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
    bool isBlocked = false;  // while it is lit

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
