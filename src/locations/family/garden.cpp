#include "behaviours/characters/figure.h"
#include "behaviours/containers/stackable.h"
#include "behaviours/garden/watering_can.h"
#include "behaviours/pets/pet.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "core/script.h"
#include "engine/math/random.h"

// The garden and the driveway.
namespace {

// Makes the pets of the town clean or muddy: at its start, and with playOnEnable each time that it appears.
class KTCHomeCleanAllPets : public Component {
    COMPONENT(KTCHomeCleanAllPets, Component)
    enum class PetCleanState { None, CleanAll, DirtyAll, CleanRandom, DirtyRandom };
    PetCleanState state{};
    bool playOnEnable = false;

    void OnEnable() override {
        if (playOnEnable) GetPets();
    }

    void Start() override { GetPets(); }

    void GetPets() { Apply(state); }
    void CleanAll() { Apply(PetCleanState::CleanAll); }
    void DirtyAll() { Apply(PetCleanState::DirtyAll); }
    void SetCleanRandom() { Apply(PetCleanState::CleanRandom); }
    void SetDirtyRandom() { Apply(PetCleanState::DirtyRandom); }
    void CleanPet(KTEPetController* pet) {
        if (pet) pet->ResetDirtPatterns();
    }

    void DirtyPet(KTEPetController* pet) {
        if (pet) pet->SetDirtPatterns();
    }

  private:
    void Apply(PetCleanState wanted) {
        bool isByChance = wanted == PetCleanState::CleanRandom || wanted == PetCleanState::DirtyRandom;
        bool isCleaning = wanted == PetCleanState::CleanAll || wanted == PetCleanState::CleanRandom;
        for (auto* pet : GameObject::FindAll<KTEPetController>()) {
            if (wanted == PetCleanState::None || (isByChance && Random::Index(2))) continue;
            if (isCleaning)
                CleanPet(pet);
            else
                DirtyPet(pet);
        }
    }
};
DESCRIBE(KTCHomeCleanAllPets, state, playOnEnable).NotSaved();
METHODS(KTCHomeCleanAllPets, GetPets, CleanAll, DirtyAll, SetCleanRandom, SetDirtyRandom, CleanPet, DirtyPet);

// Things that are put into this socket disappear.
class KTCHomeDestroySocket : public KTResponse {
    COMPONENT(KTCHomeDestroySocket, KTResponse)
    void OnReceivedObject(KTDraggableObject* thing) override { StartRoutine(MyReceive(thing)); }

  private:
    Routine MyReceive(Ref<KTDraggableObject> thing) {
        co_await FrameEnd();
        if (!thing) co_return;
        Socket()->Remove(thing);
        thing->DestroyMe();
    }
};
DESCRIBE(KTCHomeDestroySocket).NotSaved();

// A thing that carries the people and pets who land on it, and is drawn together with them. Those who only touch its
// side are not carried.
class KTEUpdateSortingGroupHome : public KTBehaviour, public IContacts {
    COMPONENT(KTEUpdateSortingGroupHome, KTBehaviour)
    void OnCollisionEnter2D(const Collision2D& collision) override {
        auto figure = collision.otherObject->Get<Figure>();
        if (!figure) return;
        float feet = figure->Draggable()->Physics()->SupportBottom();
        if (feet > collision.ownCollider->GetBounds().Min().y) KTUtilities::SetParent(figure, this);
    }
};
DESCRIBE(KTEUpdateSortingGroupHome);

// Nothing can be stacked on these things before somebody has touched them once.
class KTCHomeClickActiveStack : public KTBehaviour {
    COMPONENT(KTCHomeClickActiveStack, KTBehaviour)
    List<Ref<KTDraggableObject>> stackables;

    void WhenLoaded() override {
        for (auto& item : stackables)
            if (item) ListenOnce(item->OnPointerDown, &Self::Item_OnPointerDown);
    }

  private:
    void Item_OnPointerDown(Object* sender) {
        if (auto item = As<Component>(sender)->Get<KTEStackable>()) item->canStackOnTopOfThis = true;
    }
};
DESCRIBE(KTCHomeClickActiveStack, stackables).NotSaved();

// A tap shows hidden things and hides shown ones after a delay. Each tap uses the next delay of a list.
class KTCHomeOnClickSockets : public KTBehaviour {
    COMPONENT(KTCHomeOnClickSockets, KTBehaviour)
    List<Ref<GameObject>> sockets;
    List<float> onClickSetDelays;  // seconds, in turn
    bool disableOnStart = false;

    void Start() override {
        if (disableOnStart) After(0, &Self::SetSockets);
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandlePointerDown);
    }

  private:
    void HandlePointerDown() {
        if (onClickSetDelays.empty()) return;
        Within<BoxCollider2D>()->SetEnabled(false);
        After(onClickSetDelays[Wrap(clicksCount++, onClickSetDelays.size())], &Self::SetSockets);
    }

    void SetSockets() {
        for (auto& object : sockets)
            if (object) object->SetActive(!object->ActiveSelf());
        Within<BoxCollider2D>()->SetEnabled(true);
    }

    void BeforeSave() override {  // a restart would forget the tap that waits for its delay
        if (!HasDelayedCalls()) return;
        CancelAllAfter();
        SetSockets();
    }

    size_t clicksCount = 0;
};
DESCRIBE(KTCHomeOnClickSockets, sockets, onClickSetDelays, disableOnStart).NotSaved();

// A place over which a watering can turns its spout to one side.
class KTCHomeFlipWateringCan : public KTBehaviour {
    COMPONENT(KTCHomeFlipWateringCan, KTBehaviour)
    enum class Side : int32_t { Left, Right };
    Side side{};

    void Start() override {
        auto place = Within<KTSocket>();
        if (!place) {
            LogInfo(GetName() + "doesn't have KTSocket! Script turns off.", this);
            SetEnabled(false);
            return;
        }
        place->draggableIgnoreInterogations.Add(this, &Self::Ignores);
        Listen(place->OnDraggableEnterOverMe, &Self::Me_OnDraggableEnterOverMe);
        Listen(place->OnDraggableExitOverMe, &Self::Me_OnDraggableExitOverMe);
    }

  private:
    bool Ignores(KTDraggableObject* thing) { return !thing->Get<KTEWateringCan>(); }
    void Me_OnDraggableEnterOverMe(KTDraggableObject* thing) { TurnCan(thing, side); }
    void Me_OnDraggableExitOverMe(KTDraggableObject* thing) {
        TurnCan(thing, side == Side::Left ? Side::Right : Side::Left);
    }

    static void TurnCan(KTDraggableObject* thing, Side to) {
        auto can = thing->Get<KTEWateringCan>();
        if (!can) return;
        float spout = can->wateringPoint.x;
        bool isTurned = to == Side::Left ? spout <= 0 : spout >= 0;
        if (isTurned) return;
        for (auto* picture : thing->Sprites()->transform->Children()) {
            Mirror(picture);
            MoveToOtherSide(picture);
        }
        if (can->waterSprite) Mirror(can->waterSprite->transform);  // once more: the water keeps its direction
        if (can->targetPoint) MoveToOtherSide(can->targetPoint->transform);
        can->wateringPoint.x *= -1;
        can->startTilt *= -1;
        can->endTilt *= -1;
    }

    static void Mirror(Transform* part) {
        Vector3 scale = part->LocalScale();
        part->SetLocalScale({-scale.x, scale.y, scale.z});
    }

    static void MoveToOtherSide(Transform* part) {
        Vector3 place = part->LocalPosition();
        part->SetLocalPosition({-place.x, place.y, place.z});
    }
};
DESCRIBE(KTCHomeFlipWateringCan, side);

// Other objects are shown while this one is shown, and hidden while it is hidden.
class KTCHomeOnEnableObject : public KTBehaviour {
    COMPONENT(KTCHomeOnEnableObject, KTBehaviour)
    List<Ref<GameObject>> objects;

    void OnEnable() override { SetObjects(true); }
    void OnDisable() override { SetObjects(false); }

  private:
    void SetObjects(bool on) {
        for (auto& object : objects) SetShown(object, on);
    }
};
DESCRIBE(KTCHomeOnEnableObject, objects).NotSaved();

// A tap makes all fingers drop the things that they hold.
class KTCHomeDiscardHoldObjects : public KTInteractive {
    COMPONENT(KTCHomeDiscardHoldObjects, KTInteractive)
    void OnPointerDown(Vector2) override { KTCameraManager::Instance()->DropAllObjects(); }
};
DESCRIBE(KTCHomeDiscardHoldObjects).NotSaved();

}  // namespace
