#include "behaviours/animation/frame_animation.h"
#include "core/script.h"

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
    List<Ref<GameObject>> fridgeSockets;  // inside
    List<Ref<GameObject>> magnetSocket;   // on the door
    float scale = 0;                      // the magnets' width while the door is open

    void Awake() override {  // after a restart the fridge can be open or shut
        EnableInside(std::ranges::any_of(magnetSocket, [](auto& socket) { return socket && !socket->ActiveSelf(); }));
    }

    void Activate(bool magnets) {
        for (auto& socket : magnetSocket) SetShown(socket, magnets);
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
METHODS(KTCHomeFridgeMagnets, Activate, ScaleDown, ScaleUp);

// Belongs to the picture of the open door. It tells the magnets when this picture is shown or hidden.
class KTCHomeFridgeDoor : public KTBehaviour {
    COMPONENT(KTCHomeFridgeDoor, KTBehaviour)
    Ref<KTCHomeFridgeMagnets> magnetScript;
    bool open = false;  // as the door's animation says; without an animation it changes each time the picture appears

    void Start() override {
        if (!magnetScript) return;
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
        if (open)
            magnetScript->ScaleDown();
        else
            magnetScript->Activate(true);
    }

    void OnDisable() override {
        if (!magnetScript) return;
        if (open)
            magnetScript->Activate(false);
        else
            magnetScript->ScaleUp();
    }
};
DESCRIBE(KTCHomeFridgeDoor, magnetScript, open);

}  // namespace
