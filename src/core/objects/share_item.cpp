/*
 * Tracks items that can move from one game to another, and takes them out of the scene once
 * another app has them. Awake completes an item's record, and socket events later claim the item
 * for this game. What an item carried at its last save is remembered in thingsSavedWithIt, set
 * directly by MarkAsSaved, or through the background copy by NoteSavedThings and FinishSave.
 * LeaveToOtherApp compares that list with the present load to decide what stays and what goes.
 * RShareItem finds its item again by number.
 */
#include "core/objects/share_item.h"

#include <sstream>

#include "core/basics/saving.h"
#include "core/game/game_manager.h"
#include "core/game/utilities.h"
#include "core/objects/character.h"
#include "core/objects/draggable.h"
#include "core/objects/draggable_home.h"
#include "core/objects/socket.h"
#include "engine/device/background_copy.h"
#include "engine/scene/component_index.h"

DESCRIBE(KTShareItem::ShareInformation, originGame, currentGame, objectID, staticObjectID, memorySize);
DESCRIBE(KTShareItem, shareInformations, enabledSharing);
METHODS(KTShareItem, UpdateCurrentGame, ProperDestroy);
DESCRIBE(ListOfSharedItems, data);
DESCRIBE(RShareItem, _shareItem, ShareItemId);

static const std::string& ThisGame() { return KTGameManager::Instance()->GameName; }

// ---- records

bool KTShareItem::ShareInformation::BelongToThisGame() const { return currentGame == ThisGame(); }
bool KTShareItem::ShareInformation::IsFromThisGame() const { return originGame == ThisGame(); }

bool KTShareItem::ShareInformation::operator==(const ShareInformation& other) const {
    // One static ID is enough to make static IDs decide: 7 and 0 differ even if the objectIDs
    // agree. Without them the origin must match too, as two games may use the same objectID.
    if (staticObjectID || other.staticObjectID) return staticObjectID == other.staticObjectID;
    return objectID == other.objectID && originGame == other.originGame;
}

ListOfSharedItems ListOfSharedItems::OfScene() {
    ListOfSharedItems list;
    for (auto& item : KTShareItem::shareItems()) list.data.push_back(item->shareInformations);
    // Sorting makes the list independent of the order in which the scene returns its items, except
    // among equal numbers.
    std::stable_sort(list.data.begin(), list.data.end(), [](auto& a, auto& b) { return a.Number() < b.Number(); });
    return list;
}

bool ListOfSharedItems::Contains(const KTShareItem::ShareInformation& information) const {
    return std::find(data.begin(), data.end(), information) != data.end();
}

// ---- in the scene

List<Ref<KTShareItem>> KTShareItem::shareItems() {
    List<Ref<KTShareItem>> items;
    // Inactive items count, but not those that are already leaving.
    for (auto* item : GameObject::FindAll<KTShareItem>(Inactive::Include))
        if (!item->imDone && item->HasRecord()) items.push_back(item);
    return items;
}

Ref<ICharacter> KTShareItem::Character() const { return Get<ICharacter>(); }

void KTShareItem::Awake() {
    auto identifier = KTUtilities::GetIdentifier(this);
    if (!identifier) {
        LogError(Describe() + "  have shareitem but not a identifier");
        return;
    }
    // Only the placeholder is replaced. An item that came from another game keeps its origin.
    for (auto* game : {&shareInformations.originGame, &shareInformations.currentGame})
        if (*game == "none") *game = ThisGame();
    shareInformations.objectID = identifier->ID;
    identifier->AddFlag(KTIdentifier::ShareItem);
}

// Waits for two frames, because after a load, sockets first take back their things.
void KTShareItem::Start() { After(2 * Time::kFrame, &Self::ListenToDraggable); }

void KTShareItem::ListenToDraggable() {
    auto thing = Get<KTDraggableObject>();
    if (!thing) return;
    Listen(thing->OnPointerDown, &Self::HandleOnPointerDown);
    Listen(thing->OnRemovedFromSocket, &Self::HandleSocketEvent);
    Listen(thing->OnOverSocketRecieve, &Self::HandleSocketEvent);
}

void KTShareItem::HandleSocketEvent(KTSocket* socket) {
    // During a load, things return to their sockets without a player moving them, so the loaded
    // currentGame must stay.
    if (Saving::IsLoading()) return;
    // The item that owns the socket has changed too, and is claimed with all share items inside
    // it. This item follows separately, because after a removal it may no longer lie within the
    // owner.
    if (auto owner = GetAbove<KTShareItem>(socket)) owner->UpdateCurrentGame();
    UpdateCurrentGame();
}

void KTShareItem::UpdateCurrentGame() {
    for (auto* item : gameObject->AllWithin<KTShareItem>(Inactive::Include))
        item->shareInformations.currentGame = ThisGame();
}

void KTShareItem::SetDone() {
    // Nested items are marked as well, so that shareItems leaves them out from now on.
    for (auto* item : gameObject->AllWithin<KTShareItem>(Inactive::Include)) item->imDone = true;
}

// ---- leaving the scene

void KTShareItem::MarkAsSaved() {
    auto carried = gameObject->AllWithin<KTDraggableObject>(Inactive::Include);
    // A list that is set, even an empty one, means that a save is known. Unset, it makes
    // LeaveToOtherApp skip the comparison.
    thingsSavedWithIt.emplace(carried.begin(), carried.end());
}

// In the copy that saves the town, new things have this number or a higher one. The game may give these to others.
static int32_t firstNewNumber = 0;

// Gives numbers to all things, because the copy must know them by the same numbers.
static void NumberThings() {
    // The result isn't needed; asking is what gives the thing its number.
    for (auto* thing : ComponentIndex::All(TypeOf<KTDraggableObject>())) thing->gameObject->InstanceID();
    // A fresh object takes the next number, so things numbered before are below it.
    firstNewNumber = Object().InstanceID();
}
static const AtCopy numberingThings(NumberThings, nullptr);

// Notes the number of each item, then the numbers of all things that it carries, then 0.
void KTShareItem::NoteSavedThings() {
    std::ostringstream numbers;
    for (auto& item : shareItems()) {
        numbers << item->gameObject->InstanceID() << ' ';
        for (auto* thing : item->gameObject->AllWithin<KTDraggableObject>(Inactive::Include))
            numbers << thing->gameObject->InstanceID() << ' ';
        // An item 12 that carries 15 and 18 is written as "12 15 18 0 ". The zero tells FinishSave
        // that the next number is an item again.
        numbers << "0 ";
    }
    BackgroundCopy::result = numbers.str();
}

void KTShareItem::FinishSave() {
    // Numbers from firstNewNumber on were given out inside the copy. Here they could belong to
    // unrelated objects, so they count as not found.
    auto find = [](int32_t number) { return As<GameObject>(number < firstNewNumber ? Object::Find(number) : nullptr); };
    std::istringstream numbers(BackgroundCopy::result);
    for (int32_t number; numbers >> number;) {
        auto item = GetFrom<KTShareItem>(find(number));
        Things things;
        while (numbers >> number && number) things.push_back(GetFrom<KTDraggableObject>(find(number)));
        if (item) item->thingsSavedWithIt = std::move(things);
    }
}

List<Ref<KTDraggableObject>> KTShareItem::ThingsTakenSinceSave() const {
    Things takenThings = thingsSavedWithIt.value_or(Things());
    // What remains are things that still exist but lie outside of the item now. The item itself is
    // no taken thing.
    std::erase_if(takenThings, [&](auto& thing) {
        return !thing || thing->gameObject == gameObject || thing->transform->IsWithin(transform);
    });
    Things outermost;  // a thing inside of another one goes together with that
    for (auto& thing : takenThings) {
        bool isInside = std::ranges::any_of(takenThings, [&](auto& holder) {
            return holder != thing && thing->transform->IsWithin(holder->transform);
        });
        // If a plate and the apple on it were both taken, only the plate is returned.
        if (!isInside) outermost.push_back(thing);
    }
    return outermost;
}

// Another app has taken this item. Things that the item got after its last save are unknown there, and stay here.
void KTShareItem::LeaveNewThings() {
    auto carried = gameObject->AllWithin<KTDraggableObject>(Inactive::Include);
    // Each thing is checked again at its turn. One that left together with the thing it lies on is
    // no longer within the item, and must not be torn from its new place.
    for (Ref<KTDraggableObject> thing : Things(carried.begin(), carried.end())) {
        bool isCarried = thing && thing->gameObject != gameObject && thing->transform->IsWithin(transform);
        if (!isCarried ||
            std::find(thingsSavedWithIt->begin(), thingsSavedWithIt->end(), thing) != thingsSavedWithIt->end())
            continue;
        // This has to be asked before LeaveSocket, which ends the connection.
        bool wasInSocket = thing->HaveASocketParent();  // perhaps its home, which goes with this item
        thing->LeaveSocket();
        KTUtilities::FreeTransform(thing);
        thing->SetActive(true);
        GoHome(*thing, !wasInSocket);
    }
}

// The other app also has the things that were saved with this item, and that somebody has taken away here since.
void KTShareItem::DestroyTakenThings() {
    // Destroying one thing also destroys those inside it. Their references are then null, so each
    // is tested at its turn.
    for (auto& thing : Things(*thingsSavedWithIt)) {
        if (thing && !thing->transform->IsWithin(transform)) {
            thing->LeaveSocket();
            DestroyNow(thing->gameObject);
        }
    }
}

void KTShareItem::ProperDestroy() {
    // With an empty list, everything the item carries counts as new. The load stays in this game,
    // and no taken thing is destroyed.
    thingsSavedWithIt.emplace();
    LeaveToOtherApp();
}

void KTShareItem::LeaveToOtherApp() {
    if (imDone) return;
    // Set first, so that a second call, also one caused by the steps below, returns at once.
    imDone = true;
    if (!gameObject->ActiveInHierarchy()) {
        // Activating the item alone isn't enough below an inactive parent, so it is detached
        // first.
        KTUtilities::FreeTransform(this);
        gameObject->SetActive(true);
    }
    if (thingsSavedWithIt) {
        LeaveNewThings();
        DestroyTakenThings();
    }
    // This comes after LeaveNewThings. Otherwise share items that stay here would be marked as
    // done and disappear from shareItems.
    SetDone();
    if (auto thing = Get<KTDraggableObject>()) thing->LeaveSocket();
    KTUtilities::FreeTransform(this);
    // The identifiers go immediately, while the object itself is only scheduled for destruction.
    // Until then nobody finds the departed item by its ID.
    for (auto* identifier : gameObject->AllWithin<KTIdentifier>(Inactive::Include)) DestroyNow(identifier);
    Destroy(gameObject);
}

// ---- references

void RShareItem::SetTarget(KTShareItem* item) {
    _shareItem = item;
    // The item must not be null. The number is kept beside the reference, so that AssignAll can
    // restore the link.
    ShareItemId = item->shareInformations.Number();
}

void RShareItem::AssignAll() {
    std::unordered_map<int, KTShareItem*> items;
    // If two items have the same number, the later one wins.
    for (auto& item : KTShareItem::shareItems()) items[item->shareInformations.Number()] = item;
    for (auto* reference : All()) {
        // A reference that was set without a number gets one first, so that the lookup below can
        // find its item.
        if (auto* item = reference->_shareItem.get(); item && !reference->ShareItemId) {
            int fixed = item->shareInformations.staticObjectID;
            // The item may not have woken up yet, so its objectID isn't set.
            reference->ShareItemId = fixed ? fixed : KTIdentifier::IDOf(item->gameObject);
        }
        auto item = items.find(reference->ShareItemId);
        // Without a match the reference keeps the item it had.
        if (item != items.end()) reference->_shareItem = item->second;
    }
}
