/*
 * Turns a hidden gift into an ordinary thing of its room and finds the gifts that are left to win.
 * The KTGiftItem component is the mark of a gift: AllocateGift removes it right away for a gift
 * that stays or is dragged, while a flying one goes through FlyHome and Arrive and loses it in
 * BecomeOrdinaryThing. The manager counts inactive gifts as available. The Gifts functions do the
 * noting, camera, effect and layer work.
 */
#include "ui/gifts.h"

#include "core/basics/named_events.h"
#include "core/game/identifier.h"
#include "core/game/utilities.h"
#include "core/objects/animate.h"
#include "core/objects/camera_manager.h"
#include "core/objects/draggable.h"
#include "core/objects/placement.h"
#include "core/objects/socket.h"
#include "core/objects/spawners.h"
#include "core/persistence/sharing.h"
#include "engine/device/device.h"
#include "engine/particles/particle_system.h"

DESCRIBE(KTGiftItem, hideGiftOnStart, startPositon, type, particleSystemPrefab, RoomTag);
EVENTS(KTGiftItem, onGiftAllocated);

// ---- the gift

void KTGiftItem::Awake() {
    if (auto identifier = Get<KTIdentifier>()) identifier->AddFlag(KTIdentifier::GiftItem);
    if (startPositon.x == 0) startPositon = WorldPosition3();
    if (!hideGiftOnStart) return;
    hideGiftOnStart = false;
    SetActive(false);
}

std::string KTGiftItem::GetPrefsId() const { return Gifts::IdOf(this); }

void KTGiftItem::AllocateGift(int pointerId, Transform* parent) {
    originalParent = parent;
    Gifts::SaveWon(PREFS_KEY, GetPrefsId());
    if (type == GiftType::FlyToPositon) {
        FlyHome();
    } else {
        Gifts::SetSortingLayer(gameObject, SpriteLayer::S_INTERACTIVE);
        transform->SetParent(originalParent);
        // A Draggable without a KTDraggableObject just stays, like Nothing.
        auto thing = type == GiftType::Draggable ? Get<KTDraggableObject>() : nullptr;
        if (thing) KTCameraManager::Instance()->SetDraggable(pointerId, thing);
        // The destruction is delayed, so gameObject is still there for the event below.
        Destroy(this);
    }
    onGiftAllocated(gameObject);
}

void KTGiftItem::FlyHome() {
    // A save in mid-flight puts the thing at its place at once, so that it isn't written somewhere
    // on the way.
    Listen(KTSharing::Instance()->onBeforeSave, &Self::BecomeOrdinaryThing);
    auto camera = KTCameraManager::Instance()->CameraTransform();
    Vector2 offset = camera->Position() - WorldPosition3();
    if (Gifts::MoveCameraTo(RoomTag, startPositon.x)) SetWorldPosition(camera->Position() + offset);
    SetWorldPositionZ(startPositon.z);
    if (auto physics = Get<KTPhysics>()) physics->DraggableCollider()->SetEnabled(false);
    // Such a save destroys this component, and the Ref is then null when the animation ends.
    gameObject->Add<KTAnimate>()->PositionAnimate(startPositon, 0.2f, [gift = Ref(this)] {
        if (gift) gift->Arrive();
    });
}

void KTGiftItem::Arrive() {
    // Both are copied first: BecomeOrdinaryThing destroys this component, and its members with it.
    auto effect = particleSystemPrefab;
    auto* thing = transform;
    BecomeOrdinaryThing();
    Gifts::PlayEffect(effect, thing->Position(), 4);
}

void KTGiftItem::BecomeOrdinaryThing() {
    transform->SetPosition(startPositon);
    transform->SetParent(originalParent);
    Gifts::SetSortingLayer(gameObject, SpriteLayer::S_INTERACTIVE);
    for (auto* renderer : gameObject->AllWithin<SpriteRenderer>(Inactive::Include)) renderer->SetAlpha(1);
    if (auto physics = Get<KTPhysics>()) physics->DraggableCollider()->SetEnabled(true);
    auto thing = Get<KTDraggableObject>();
    auto socket = GetFrom<KTSocket>(originalParent);
    if (socket && socket->ForceRemove(thing)) socket->Receive(thing);  // it may have moved since the town was made
    if (auto ground = GetFrom<KTPlacementCollider>(originalParent)) ground->UpdateOrdering();
    // At once, not delayed, so that a save under way no longer finds a gift. Nothing may use this
    // component afterwards.
    DestroyNow(this);
}

// ---- all gifts

DESCRIBE(KTGiftsManager).NotSaved();

List<Ref<KTGiftItem>> KTGiftsManager::Available() {
    List<Ref<KTGiftItem>> gifts;
    // Before the start some gifts may not have hidden themselves yet and would be missing.
    if (!started) {
        LogError("Please call this after all objects are initialized!");
        return gifts;
    }
    for (auto* gift : GameObject::FindAll<KTGiftItem>(Inactive::Include))
        if (!gift->gameObject->ActiveSelf()) gifts.push_back(gift);
    return gifts;
}

List<Ref<KTGiftItem>> KTGiftsManager::GetRandomGifts(int count, int seed) {
    auto gifts = Available();
    KTUtilities::Shuffle(gifts, seed);
    // With 2 gifts left and a count of 3, both are returned.
    gifts.resize(std::min(gifts.size(), size_t(count)));
    return gifts;
}

Ref<GameObject> KTGiftsManager::GetRandomGift() {
    auto gifts = Available();
    return gifts.empty() ? nullptr : gifts[size_t(Random::Index(int(gifts.size())))]->gameObject;
}

// ---- helpers

void Gifts::SaveWon(const char* key, const std::string& id) { Preferences::Set(key, Preferences::GetString(key) + id); }

// A thing named Lamp gives "_Lamp (KTIdentifier)_", and one without an identifier gives "__".
// SaveWon strings these together without a separator of its own.
std::string Gifts::IdOf(const Component* gift) {
    auto identifier = KTUtilities::GetIdentifier(gift);
    return identifier ? "_" + gift->GetName() + " (KTIdentifier)_" : "__";
}

bool Gifts::MoveCameraTo(RoomInformations& room, float x) {
    auto* currentRoom = KTGeneralGameManager::Instance()->ReturnReferencedRoom(room);
    if (!currentRoom || currentRoom->RoomName.empty()) return false;
    // Writes the known room back into the caller's room. With limits -10 and 30, an x of 0 is a
    // quarter of the way, 0.25.
    room = *currentRoom;
    KTCameraManager::Instance()->GoToRoom(room, InverseLerp(room.leftLimit, room.rightLimit, x));
    return true;
}

GameObject* Gifts::PlayEffect(const Ref<GameObject>& effect, Vector3 position, float seconds) {
    constexpr int kInFrontOfAll = 32767;
    if (!effect) return nullptr;
    auto* sparkles = Instantiate(effect.get(), position);
    for (auto* renderer : sparkles->AllWithin<Renderer>()) {
        renderer->SetSortingLayer("S_DRAGGABLE");
        renderer->SetSortingOrder(kInFrontOfAll);
    }
    if (auto particles = sparkles->Within<ParticleSystem>()) particles->Play();
    // The returned object is gone after these seconds, so a caller must not keep it.
    Destroy(sparkles, seconds);
    return sparkles;
}

void Gifts::SetSortingLayer(GameObject* gift, SpriteLayer layer) {
    // Hidden parts are included, or they would appear later in the old layer.
    for (auto* renderer : gift->AllWithin<SpriteRenderer>(Inactive::Include)) renderer->SetSortingLayer(NameOf(layer));
    for (auto* group : gift->AllWithin<SortingGroup>(Inactive::Include)) group->SetSortingLayer(NameOf(layer));
    if (auto spawner = gift->Get<KTConstantSpawner>()) spawner->layer = layer;
}
