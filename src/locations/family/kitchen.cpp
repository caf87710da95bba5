#include "behaviours/containers/stackable.h"
#include "behaviours/food/vessels.h"
#include "core/game/utilities.h"
#include "core/objects/spawners.h"

// The small things of the kitchen.
namespace {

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
    void ReceivedObject(KTDraggableObject* thing) {
        if (IsLarger(thing)) SetDoor(false);
        KTUtilities::ComponentSetActive<KTEStackable>(thing, false);
    }

    void RemovedObject(KTDraggableObject* removed) {
        KTUtilities::ComponentSetActive<KTEStackable>(removed, true);
        auto& things = socket->DraggablesList();
        SetDoor(std::ranges::none_of(things, [&](auto& thing) { return thing && IsLarger(thing); }));
    }

    bool IsLarger(const KTDraggableObject* thing) const {
        auto size = KTUtilities::CalculateBoundsFromRenderers(thing->gameObject);
        return size.height > limit.y || size.width > limit.x;
    }

    void SetDoor(bool on) {  // whether a tap can move the door
        KTUtilities::ComponentSetActive<BoxCollider2D>(this, on);
        for (auto* part : transform->Children()) KTUtilities::ComponentSetActive<BoxCollider2D>(part, on);
    }
};
DESCRIBE(KTCHomeDoorCheck, socket, limit);
METHODS(KTCHomeDoorCheck, SetDoor);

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
    void HandleOnReceivedObject() { SetButton(true); }
    void HandleOnRemovedObject() { SetButton(false); }
    void SetButton(bool on) {
        if (auto region = GetFrom<Collider2D>(buttonClickable)) region->SetEnabled(on);
    }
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

    void OnPointerDown(Vector2) override {
        if (isBlocked) return;
        auto bottle = GetWithin<KTEBottle>(checkSocket);
        bool isWrong = !checkSocket || !checkSocket->Count() || (bottle && bottle->scale >= 1);
        if (spriteRenderer) spriteRenderer->SetSprite(isWrong ? buttons.wrong : buttons.right);
        PlaySound(isWrong ? sounds.wrong : sounds.right);
        isBlocked = true;
        After(lightLifetime, &Self::HideLight);
    }

  private:
    void HideLight() {
        isBlocked = false;
        if (spriteRenderer) spriteRenderer->SetSprite(nullptr);
    }
};
DESCRIBE(KTCHomeMachineLight::Buttons, right, wrong);
DESCRIBE(KTCHomeMachineLight::Sounds, right, wrong);
DESCRIBE(KTCHomeMachineLight, spriteRenderer, checkSocket, lightLifetime, buttons, sounds, isBlocked);

// A tap empties a bin.
class KTCHomeClickTrash : public KTInteractive {
    COMPONENT(KTCHomeClickTrash, KTInteractive)
    Ref<KTSocket> socket;

    void OnPointerDown(Vector2) override {
        if (!socket) return;
        for (auto* thing : socket->gameObject->AllWithin<KTDraggableObject>(Inactive::Include)) thing->DestroyMe();
    }
};
DESCRIBE(KTCHomeClickTrash, socket);

// A roll, as of paper. It turns a little when a piece is pulled off, and turns back when it is touched.
class KTCHomeOnSpawnRotation : public KTBehaviour {
    COMPONENT(KTCHomeOnSpawnRotation, KTBehaviour)
    float defaultRotation = 0, newRotation = 0;
    Ref<KTConstantSpawner> mySpawner;
    Ref<KTClickableObject> resetterCliclable;
    Ref<KTSocket> resetterSocket;  // a thing in this socket turns the roll, too; without it the roll turns back

    void Start() override {
        if (!mySpawner) return;
        Listen(mySpawner->OnDraggableSpawned, &Self::Turn);
        if (resetterCliclable) Listen(resetterCliclable->OnPointerDown, &Self::TurnBack);
        if (!resetterSocket) return;
        Listen(resetterSocket->OnReceivedObject, &Self::Turn);
        Listen(resetterSocket->OnRemovedObject, &Self::TurnBack);
    }

  private:
    void Turn() { SetWorldRotation(newRotation); }
    void TurnBack() { SetWorldRotation(defaultRotation); }
};
DESCRIBE(KTCHomeOnSpawnRotation, defaultRotation, newRotation, mySpawner, resetterCliclable, resetterSocket);

// Gives the new things of its spawner another size.
class KTCHomeOnSpawnScale : public KTBehaviour {
    COMPONENT(KTCHomeOnSpawnScale, KTBehaviour)
    float scale = 0;

    void Start() override { Listen(Get<KTConstantSpawner>()->OnDraggableSpawned, &Self::HandleSpawned); }

  private:
    void HandleSpawned(KTDraggableObject* thing) { thing->SetScale({scale, scale}); }
};
DESCRIBE(KTCHomeOnSpawnScale, scale).NotSaved();

}  // namespace
