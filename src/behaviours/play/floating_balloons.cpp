#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/work.h"
#include "core/game/rooms.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "core/objects/placement.h"
#include "core/objects/pool.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/draw/line.h"
#include "engine/machine/state_machine.h"
#include "engine/object/unused_fields.h"

// Balloons. The field ints of their KTEDataHolder is 1. Full balloons rise.
namespace {

constexpr int kBalloon = 1;
constexpr float kSmall = 0.7f;  // of a full balloon

void LetBalloonRise(KTDraggableObject* balloon) {
    constexpr float kLift = -0.1f;  // part of gravity; below 0, so upwards
    auto physics = balloon->Physics();
    physics->SwitchOn();
    physics->SupportCollider()->SetEnabled(false);  // so that it passes shelves and lamps
    physics->SetKinematic(false);
    physics->Body2D()->SetGravityScale(kLift);
}

// Changes a balloon's size, 1 when it is full. Also its height in a hand, which holds the end of its string.
void ResizeBalloon(KTDraggableObject* balloon, float size) {
    constexpr float kString = 1.5f;  // of a full balloon
    Tween::Stop(balloon);            // else it goes on growing in the next hand
    balloon->SetScale({size, size});
    using Tag = KTTagsDefinitions::DefaultSocketTags;
    for (auto& tag : balloon->socketTags) {
        if (tag.socketTag.IsEqual(Tag::CharLeftHand) || tag.socketTag.IsEqual(Tag::CharRightHand))
            tag.offset = {0, kString * size};
    }
}

// A balloon. When a finger lets go a full one, it rises again. When it is out of sight, it goes back to the place where
// it came from, in any room.
class FloatingBalloon : public KTInteractive {
    COMPONENT(FloatingBalloon, KTInteractive)

    void Start() override { Listen(Draggable()->OnEndResetRotation, &Self::KeepSize); }
    void WhenLoaded() override {
        if (!Draggable()->Physics()->Kinematic() && !Draggable()->CurrentSocketParent()) OnAir();
    }

    void OnAir() override {
        if (Scale().x < 1 || Draggable()->Sprites()->Scale().x < 1) return;
        Draggable()->StopFalling();
        LetBalloonRise(Draggable());
    }

    void OnGroundPlaced(Collider2D*) override { OnAir(); }  // also when let go low over the floor
    void OnRemovedFromSocket(KTSocket*) override { isSmall = std::abs(Scale().x - kSmall) < 0.01f; }
    void Update() override {
        constexpr float kOutOfSight = 15;
        bool isFree = !Draggable()->IsMoving() && !Draggable()->CurrentSocketParent();
        if (isFree && WorldPosition().y > kOutOfSight) Draggable()->DestroyMe();
    }

  private:
    void KeepSize() {  // things that leave a socket get their full size back, but only a blower may fill a balloon
        if (!isSmall) return;
        isSmall = false;
        SetScale({kSmall, kSmall});
    }

    bool isSmall = false;  // while a small balloon leaves a socket
};
DESCRIBE(FloatingBalloon).NotSaved();

// False for null, and for roses and magic books, which have the same numbers in ints as balloons.
bool IsKind(const KTDraggableObject* thing, int kind) {
    auto data = GetFrom<FloatingBalloon>(thing) ? thing->Get<KTEDataHolder>() : nullptr;
    return data && data->ints == kind;
}

// A gas tank. It always has an empty balloon at its nozzle. A tap fills the balloon, which then flies away.
class KTCBalloonTank : public KTBehaviour {
    COMPONENT(KTCBalloonTank, KTBehaviour)
    Ref<Transform> target;  // the nozzle
    Ref<AudioClip> sound;
    float startRot = 270;      // degrees, of an empty balloon
    RGameObject knob1, knob2;  // shut and open

    void Start() override { filling.signs.sound = LoopSound(sound); }
    void WhenLoaded() override {
        filling.signs.seen = knob2.Target();
        filling.signs.hidden = knob1.Target();
        filling.signs.Switch(false);
        clickable = Below<KTClickableObject>();
        if (clickable) Listen(clickable->OnPointerDown, &Self::HandlePointerDown);
        if (auto spawner = Below<KTConstantSpawner>())
            Listen(spawner->OnDraggableSpawned, &Self::HandleDraggableSpawned);
        if (auto balloon = Balloon()) HandleDraggableSpawned(balloon);
    }

  private:
    static constexpr float kFilling = 2;  // seconds

    Ref<KTDraggableObject> Balloon() const { return GetBelow<KTDraggableObject>(target); }
    static void SetStringVisible(KTDraggableObject* balloon, bool on) {
        if (auto string = balloon->Below<LineRenderer>(Inactive::Include)) string->gameObject->SetActive(on);
    }

    void HandleDraggableSpawned(KTDraggableObject* balloon) {
        auto look = balloon->Sprites();
        look->SetLocalRotation(startRot);
        look->SetScale({0.2f, 0.3f});
        look->TintColors({0.85f, 0.85f, 0.85f, 1});
        SetStringVisible(balloon, false);
        After(0, &Self::HoldBalloon);
    }

    void HoldBalloon() {
        if (auto balloon = Balloon()) balloon->Physics()->SetSimulated(false);
    }

    void HandlePointerDown() {
        auto balloon = Balloon();
        if (!balloon || filling) return;
        filling.Begin(this, kFilling, &Self::SetFreeBalloon);
        filling.lock.Close(clickable);
        auto look = balloon->Sprites();
        Tween::ScaleTo(look, {1, 1}, kFilling).Ease(Ease::OutElastic);
        Tween::RotateTo(look, 0, kFilling).Ease(Ease::OutElastic);
        Tween::ColorTo(look, kWhite, 0.25f);
    }

    void SetFreeBalloon() {
        auto balloon = Balloon();
        if (!balloon) return;
        auto look = balloon->Sprites();
        Tween::Stop(look);
        look->SetScale({1, 1});
        look->SetLocalRotation(0);
        look->ResetColors();
        SetStringVisible(balloon, true);
        auto room = Above<KTRoom>();
        KTUtilities::SetParent(balloon, room && room->SaveHierarchy ? room->SaveHierarchy->transform : nullptr);
        LetBalloonRise(balloon);
    }

    Ref<KTClickableObject> clickable;
    TimedWork filling;
};
DESCRIBE_WITH_UNUSED(KTCBalloonTank, target, sound, startRot, knob1, knob2, UNUSED_FIELD(Ref<Material>, ballonMat));

// A socket that takes only balloons that aren't full yet.
class KTCAcceptBalloon : public KTResponse {
    COMPONENT(KTCAcceptBalloon, KTResponse)
    bool Refuses(KTDraggableObject* thing) override {
        return thing->Scale() == Vector2(1, 1) || !IsKind(thing, kBalloon);
    }
};
DESCRIBE(KTCAcceptBalloon);

// A blower. While it is on, it fills the balloon in its socket. The socket needs a KTCAcceptBalloon.
class KTCBlowBalloon : public KTBehaviour {
    COMPONENT(KTCBlowBalloon, KTBehaviour)
    Ref<KTClickableObject> button;
    Ref<KTSocket> socket;
    Ref<AudioClip> sound;
    bool isOn = false;

    void Start() override {
        isOn = false;
        blowing.signs.sound = LoopSound(sound);
    }

    void WhenLoaded() override {
        if (button) Listen(button->OnPointerDown, &Self::HandleClick);
        if (socket) Listen(socket->OnReceivedObject, &Self::HandleRecieve);
    }

  private:
    static constexpr float kBlow = 0.9f;  // seconds

    void HandleClick() {
        isOn = !isOn;
        HandleRecieve();
    }

    void HandleRecieve() {
        auto balloon = socket->FirstChild();
        if (!isOn || blowing || !balloon) return;
        blowing.Begin(this, kBlow, &Self::HandleFull);
        blowing.lock.Close(socket);
        blowing.lock.CloseAll(balloon);
        Tween::ScaleTo(balloon, {1, 1}, kBlow).Ease(Ease::Linear);
        Tween::RotateTo(balloon, 0, kBlow).Ease(Ease::Linear).Local();
    }

    void HandleFull() {
        auto balloon = socket->FirstChild();
        if (!balloon) return;
        ResizeBalloon(balloon, 1);
        balloon->SetLocalRotation(0);
        balloon->TellMachine("isTrigger");
        socket->DiscardAll();
        balloon->StopFalling();
        LetBalloonRise(balloon);
        balloon->Physics()->UpdateColliders();
    }

    TimedWork blowing;
};
DESCRIBE(KTCBlowBalloon, button, socket, sound, isOn);

// A socket where balloons grow: it sends "OnTrigger" to their state machines. No finger can take them before they are
// full.
class KTCBalloonInSocket : public KTResponse {
    COMPONENT(KTCBalloonInSocket, KTResponse)

    void WhenLoaded() override {
        for (auto& balloon : Socket()->DraggablesList()) OnReceivedObject(balloon);
    }

    void OnReceivedObject(KTDraggableObject* balloon) override {
        for (auto* machine : balloon->gameObject->AllBelow<StateMachineFSM>()) machine->SendEvent("OnTrigger");
        StartRoutine(YWaitSpawn(balloon));
    }

  private:
    Routine YWaitSpawn(Ref<KTDraggableObject> balloon) {
        TouchLock growing;
        growing.Close(balloon->Physics()->DraggableCollider());
        while (balloon && Socket()->Contains(balloon) && balloon->Sprites()->Scale().x < 1) co_await Seconds(0.2f);
    }
};
DESCRIBE(KTCBalloonInSocket);

// A region, mostly under the ceiling. Balloons that touch it go back to the place where they came from.
class KTCBalloonDestroy : public KTBehaviour, public IContacts {
    COMPONENT(KTCBalloonDestroy, KTBehaviour)
    std::vector<int> ids;  // kinds of balloons

    void OnTriggerEnter2D(Collider2D* collider) override {
        auto balloon = collider->Get<KTDraggableObject>();
        if (std::ranges::any_of(ids, [&](int kind) { return IsKind(balloon, kind); })) balloon->DestroyMe();
    }
};
DESCRIBE(KTCBalloonDestroy, ids);

// Takes a balloon out of its socket. The balloon becomes a child of the floor at once, because a full one never lands.
void FreeBalloon(KTDraggableObject* balloon, KTPlacementCollider* floor) {
    if (auto socket = balloon->CurrentSocketParent()) socket->Remove(balloon);
    balloon->SetActive(true);
    balloon->BeginDrop();
    KTUtilities::SetParent(balloon, floor->transform);
    balloon->OnAir(balloon);
}

// An elevator to which balloons can be tied. It lets all of them go at once.
class KTCElevatorBalloon : public KTBehaviour {
    COMPONENT(KTCElevatorBalloon, KTBehaviour)
    int id = 0;               // the kind of these balloons
    RComponent someCollider;  // the floor to which free balloons belong

    void RemoveBalloon() {
        auto floor = someCollider.GetTarget<KTPlacementCollider>();
        if (!floor) return;
        for (auto* balloon : gameObject->AllBelow<KTDraggableObject>(Inactive::Include)) {
            auto socket = balloon->CurrentSocketParent();
            bool isTiedHere = !socket || socket->transform->Parent() == transform;
            if (isTiedHere && IsKind(balloon, id)) FreeBalloon(balloon, floor.get());
        }
    }
};
DESCRIBE(KTCElevatorBalloon, id, someCollider);
METHODS(KTCElevatorBalloon, RemoveBalloon);

// The cabin of an elevator that takes no balloons along. When a button is pressed, the balloons stay in the room that
// is shown.
class KTCRemoveElevatorBallon : public KTBehaviour {
    COMPONENT(KTCRemoveElevatorBallon, KTBehaviour)
    int ballonID = 0;                       // the kind of these balloons
    std::vector<std::string> roomnames;     // each contains the name of a room
    std::vector<RComponent> roomcolliders;  // the floor of each of these rooms
    bool hasButtons = false;
    std::vector<RComponent> elevatorButtons;

    void WhenLoaded() override {
        for (auto* socket : gameObject->AllOwn<KTSocket>(Inactive::Include)) {
            for (auto& balloon : std::vector(socket->DraggablesList())) HandleRecieve(balloon);
            Listen(socket->OnReceivedObject, &Self::HandleRecieve);
        }
        if (!hasButtons) return;
        for (auto& elevatorButton : elevatorButtons) {
            if (auto button = elevatorButton.GetTarget<KTClickableObject>())
                Listen(button->OnPointerDown, &Self::HandleClick);
        }
    }

  private:
    void HandleClick() {
        for (auto* floor : gameObject->AllBelow<KTPlacementCollider>(Inactive::Include)) {
            for (auto* thing : floor->gameObject->AllBelow<KTDraggableObject>(Inactive::Include)) HandleRecieve(thing);
        }
    }

    void HandleRecieve(KTDraggableObject* balloon) {
        auto& camera = KTCameraManager::Instance();
        if (!camera || !IsKind(balloon, ballonID)) return;
        const std::string& room = camera->CurrentRoom()->RoomName;
        for (size_t i = 0; i < std::min(roomnames.size(), roomcolliders.size()); ++i) {
            if (roomnames[i].find(room) == std::string::npos) continue;
            if (auto floor = roomcolliders[i].GetTarget<KTPlacementCollider>()) FreeBalloon(balloon, floor.get());
            return;
        }
    }
};
DESCRIBE(KTCRemoveElevatorBallon, ballonID, roomnames, roomcolliders, hasButtons, elevatorButtons);

// Calls the balloons of a spawner back to it, one with each ResetOne. There they are small again.
class KTCClickSpawnReset : public KTBehaviour {
    COMPONENT(KTCClickSpawnReset, KTBehaviour)

    void Start() override {
        spawn = Get<KTClickSpawner>();
        if (!spawn) return;
        Listen(spawn->OnDraggableAdded, &Self::HandleBack);
        for (auto* item : spawn->poolTransform->gameObject->AllBelow<KTDraggableObject>(Inactive::Include))
            HandleBack(item);
    }

    void ResetOne() {
        auto balloons = KTPoolManager::Instance()->GetActiveObjects(spawn->prefabsToSpawn);
        if (balloons.empty()) return;
        balloons.front()->Get<KTDraggableObject>()->DestroyMe();
        spawn->ForceUpdateAvailItemsCount();
    }

  private:
    void HandleBack(KTBehaviour* item) { ResizeBalloon(item->Get<KTDraggableObject>(), kSmall); }
    Ref<KTClickSpawner> spawn;
};
DESCRIBE(KTCClickSpawnReset);
METHODS(KTCClickSpawnReset, ResetOne);

}  // namespace
