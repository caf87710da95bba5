#include "core/objects/pool.h"

#include "core/basics/saving.h"
#include "core/game/game_manager.h"
#include "core/game/identifier.h"
#include "core/objects/camera_manager.h"
#include "core/objects/draggable_home.h"
#include "core/objects/placement.h"
#include "core/objects/share_item.h"
#include "core/objects/socket.h"
#include "engine/draw/line.h"

DESCRIBE(KTPoolManager, foodParticle, cookParticle, sleepAudioGeneral, sleepAudioGirl, sleepAudioBaby,
         spawnersNeverRunOut)
    .NotSaved();

namespace {
constexpr Vector2 kHidden{0.0001f, 0.0001f};
}  // namespace

void KTPoolManager::HandleAwake() {
    Super::HandleAwake();
    objects.clear();  // objects of the previous scene
    objectAnimations.clear();
    onDestroyDraggable.clear();
    KTIdentifier::onAdded.Renew(this, &Self::AddItem);
    KTIdentifier::onRemoved.Renew(this, &Self::RemoveItem);
    Saving::Instance()->onBeforeSave.Renew(this, &Self::CompleteAll);
    Saving::Instance()->onBeforeLoad.Renew(this, &Self::CompleteAll);
}

// ---- registry

void KTPoolManager::AddItem(KTIdentifier* identifier) {
    auto [begin, end] = objects.equal_range(identifier->ID);
    bool isKnown = std::any_of(begin, end, [&](auto& entry) { return entry.second == identifier; });
    if (!isKnown) objects.emplace(identifier->ID, identifier);
}

void KTPoolManager::RemoveItem(KTIdentifier* identifier) {
    auto [begin, end] = objects.equal_range(identifier->ID);
    auto entry = std::find_if(begin, end, [&](auto& entry) { return entry.second == identifier; });
    if (entry != end) objects.erase(entry);
}

Ref<GameObject> KTPoolManager::GetObject(int objID) {
    auto [begin, end] = objects.equal_range(objID);
    for (auto& [id, identifier] : std::ranges::subrange(begin, end)) {
        if (!identifier || identifier->ID != objID || identifier->gameObject->ActiveSelf()) continue;
        auto shared = identifier->Get<KTShareItem>();
        if (!shared || !shared->HasRecord() || shared->IsFromThisGame()) return identifier->gameObject;
    }
    return nullptr;
}

List<GameObject*> KTPoolManager::GetActiveObjects(const List<int>& objectsID) {
    List<GameObject*> activeObjects;
    for (int id : objectsID) {
        auto [begin, end] = objects.equal_range(id);
        for (auto& [key, identifier] : std::ranges::subrange(begin, end)) {
            if (identifier && identifier->ID == id && identifier->gameObject->ActiveInHierarchy())
                activeObjects.push_back(identifier->gameObject);
        }
    }
    return activeObjects;
}

List<GameObject*> KTPoolManager::GetObjectsFromList(const List<int>& objectsID, int maxCount,
                                                    const std::function<bool(GameObject*)>& shouldAccept) {
    List<GameObject*> matches;
    for (int id : objectsID) {
        if (maxCount > 0 && int(matches.size()) == maxCount) break;
        auto object = GetObject(id);
        if (object && (!shouldAccept || shouldAccept(object))) matches.push_back(object);
    }
    return matches;
}

List<GameObject*> KTPoolManager::GetObjectsFromChild(const List<int>& objectsID, const Ref<Transform>& transform,
                                                     int maxCount,
                                                     const std::function<bool(KTIdentifier*)>& shouldAccept) {
    List<KTIdentifier*> candidates;
    for (auto* child : transform->Children())
        if (auto identifier = child->Get<KTIdentifier>()) candidates.push_back(identifier);
    List<GameObject*> matches;
    for (int id : objectsID) {
        if (maxCount > 0 && int(matches.size()) == maxCount) break;
        auto candidate = std::ranges::find_if(candidates, [&](auto* c) { return c->ID == id; });
        if (candidate == candidates.end() || (shouldAccept && !shouldAccept(*candidate))) continue;
        matches.push_back((*candidate)->gameObject);
        candidates.erase(candidate);
    }
    return matches;
}

Ref<GameObject> KTPoolManager::GetObjectFromChild(int objectID, const Ref<Transform>& transform) {
    auto matches = GetObjectsFromChild({objectID}, transform);
    return matches.empty() ? nullptr : matches.front();
}

// ---- disposal

// Takes a thing or person from another app than the carrier out of the carrier's sockets. Null when there is none.
static Ref<KTDraggableObject> TakeOutForeigner(KTShareItem* carrier) {
    for (auto* socket : carrier->gameObject->AllWithin<KTSocket>()) {
        for (Ref<KTDraggableObject> held : socket->DraggablesList()) {
            auto item = GetFrom<KTShareItem>(held);
            if (!item || item->shareInformations.originGame == carrier->shareInformations.originGame) continue;
            socket->Remove(held);
            return held;
        }
    }
    return nullptr;
}

static bool SendHome(KTShareItem* item) {
    while (auto passenger = TakeOutForeigner(item)) passenger->DestroyMe();
    if (!Saving::Instance()->SaveToRestoreFolder(item)) return false;
    Destroy(item->gameObject);
    return true;
}

// The thing that comes home at the moment. Its home may eat whatever it receives: then it would come home without an
// end.
struct ComingHome {
    explicit ComingHome(KTDraggableObject* thing) : before(std::exchange(now, thing)) {}
    ~ComingHome() { now = before; }
    static inline const KTDraggableObject* now = nullptr;
    const KTDraggableObject* before;
};

void KTBehaviour::DestroyMe() {
    if (auto thing = Get<KTDraggableObject>()) {
        if (thing == ComingHome::now) return;
        thing->Physics()->SwitchOn();
        thing->Physics()->ResetDefaultValues();  // or else a balloon would rise unseen from its home
        thing->LeaveSocket();
        if (auto& camera = KTCameraManager::Instance()) camera->DropDraggable(thing);
        thing->LeaveSocket();  // the camera may have dropped it into another socket
        thing->StopFalling();
    }
    transform->SetParent(nullptr);
    transform->SetLocalScale({1, 1, 1});
    OnDestroyEvent(this);
    KTPoolManager::Instance()->DestroyGameObject(this);
}

void KTPoolManager::DestroyGameObject(KTBehaviour* object) {
    bool isOurs = true;
    std::erase_if(onDestroyDraggable, [](auto& listener) { return !listener.Owner(); });
    for (auto& listener : std::vector(onDestroyDraggable))
        if (listener.Owner()) RunGuarded(listener.Owner(), "a destroy listener", [&] { isOurs &= listener(object); });

    auto item = object->Get<KTShareItem>();
    if (isOurs && item && !item->IsFromThisGame() && KTGameManager::Instance()->enableSharing && SendHome(item)) return;
    auto thing = object->Get<KTDraggableObject>();
    if (!thing) {
        object->SetActive(false);
        return;
    }
    if (!thing->gameObject->ActiveInHierarchy()) return;  // a listener has put it away
    DisposeOfCarriedThings(thing);
    thing->Sprites()->SetScale({1, 1});  // a machine may have let it shrink
    thing->SetGrowingBack(true);
    {
        const ComingHome coming(thing);
        GoHome(*thing);
    }
    Hide(thing);
}

// Disposes of the things on a tray together with the tray. A thing below the carrier's pictures, like a hat on a head,
// comes back together with the carrier.
void KTPoolManager::DisposeOfCarriedThings(KTDraggableObject* carrier) {
    auto below = carrier->gameObject->AllWithin<KTDraggableObject>();
    List<Ref<KTDraggableObject>> things(below.begin(), below.end());
    for (auto& thing : things) {
        bool isCarried =
            thing && thing->gameObject != carrier->gameObject && thing->transform->IsWithin(carrier->transform);
        if (isCarried && !thing->transform->IsWithin(carrier->Sprites()->transform)) thing->DestroyMe();
    }
}

// ---- growing back

void KTPoolManager::Hide(KTDraggableObject* thing) {
    std::erase_if(objectAnimations, [&](auto& oldAnimation) {
        if (oldAnimation.draggable != thing) return false;
        oldAnimation.SwitchOn();
        return true;
    });
    if (Saving::IsPreparingSave()) {  // or it would be saved hidden
        Show(*thing);
        return;
    }
    ObjectIntroAnimation animation{
        .draggable = thing, .instanceCreationTime = Time::Now(), .finalScale = thing->Sprites()->Scale()};
    thing->Sprites()->SetScale(kHidden);
    thing->Sprites()->SetActive(false);
    // Fingers and other things must not find an invisible thing, also not behind a shut door.
    auto* pictures = thing->Sprites()->transform;
    auto isOff = [&](auto* part) { return part->transform->IsWithin(pictures); };
    for (auto* collider : thing->gameObject->AllWithin<Collider2D>(Inactive::Include)) {
        if (!collider->Enabled() || isOff(collider) || collider == thing->Physics()->SupportCollider()) continue;
        animation.disabledColliders.push_back(collider);
        collider->SetEnabled(false);
    }
    for (auto* renderer : thing->gameObject->AllWithin<Renderer>(Inactive::Include)) {
        bool isPicture = As<SpriteRenderer>(renderer) || As<LineRenderer>(renderer);  // particles, like crumbs, stay on
        if (!isPicture || !renderer->Enabled() || isOff(renderer)) continue;
        animation.disabledRenderers.push_back(renderer);
        renderer->SetEnabled(false);
    }
    objectAnimations.push_back(animation);
}

void KTPoolManager::HandleUpdate() {
    List<Ref<KTDraggableObject>> grownThings;
    for (auto& animation : objectAnimations)
        if (Time::Now() >= animation.instanceCreationTime + kGrowBackTime) grownThings.push_back(animation.draggable);
    for (auto& thing : grownThings)
        if (thing && thing->IsGrowingBack()) Show(*thing);
    auto animations = std::exchange(objectAnimations, {});  // a thing that appears may dispose of others
    for (auto& animation : animations)
        if (animation.draggable && !UpdateAnimation(animation)) objectAnimations.push_back(animation);
}

// A listener of OnGrownBack may hide the thing again at once, below a cover.
void KTPoolManager::Show(KTDraggableObject& thing) {
    thing.SetGrowingBack(false);
    thing.Sprites()->SetActive(true);
    ScopedBool quiet(KTSocket::isQuiet, true);
    if (auto socket = thing.Holder()) socket->OnGrownBack(socket, &thing);
}

// While the thing was hidden, it may have fallen behind furniture, as out of the hand where it belongs.
static void ComeIntoReach(KTDraggableObject& thing) {
    constexpr float kNear = 0.1f;
    bool isAtHome = Distance(thing.WorldPosition(), {thing.startXPos, thing.startYPos}) < kNear;
    auto surface = GetFrom<KTPlacementCollider>(thing.transform->Parent());
    if (surface && !isAtHome && !thing.Holder()) thing.ComeIntoReach(surface);
}

bool KTPoolManager::UpdateAnimation(ObjectIntroAnimation& animation) {
    auto pictures = animation.draggable->Sprites();
    if (animation.draggable->IsGrowingBack()) {
        // A socket that threw it out meanwhile has shown it, and a hat or a hubcap lets fingers take it then.
        pictures->SetScale(kHidden);
        pictures->SetActive(false);
        if (auto collider = animation.draggable->Physics()->DraggableCollider(); collider && collider->Enabled()) {
            collider->SetEnabled(false);
            animation.disabledColliders.push_back(collider);
        }
        return false;
    }
    animation.speed += Time::Delta() * 0.5f;
    pictures->SetScale(MoveTowards(pictures->Scale(), animation.finalScale, animation.speed));
    if (pictures->Scale() != animation.finalScale) return false;
    Complete(animation);
    ComeIntoReach(*animation.draggable);
    return true;
}

void KTPoolManager::Complete(ObjectIntroAnimation& animation) {
    animation.SwitchOn();
    animation.draggable->RefitPointerCollider();
    // Switching the colliders off and on reports their contacts again to the scripts that watch them.
    for (auto* collider : animation.draggable->gameObject->AllWithin<Collider2D>(Inactive::Include)) {
        bool wasOn = collider->Enabled();
        collider->SetEnabled(!wasOn);
        collider->SetEnabled(wasOn);
    }
}

// So that nothing is saved hidden or half grown.
void KTPoolManager::CompleteAll() {
    for (auto& animation : std::exchange(objectAnimations, {})) {
        if (animation.draggable && animation.draggable->IsGrowingBack()) Show(*animation.draggable);
        if (!animation.draggable) continue;
        animation.draggable->Sprites()->SetScale(animation.finalScale);
        animation.draggable->SetActive(true);
        Complete(animation);
    }
}
