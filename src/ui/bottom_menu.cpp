/*
 * Keeps objects in named groups and lines up the active group as a row in the strip. menuObjects
 * tells who belongs to which group, and the child order of objects tells who stands where. The
 * layout turns that order into offsets, so it has to be updated after a change of the children and
 * before PlaceOf reads it. Hide takes an object out of the row and parks it far away with its
 * physics off. GlideItems brings the row into place frame by frame, SnapToPlaces at once.
 */
#include "ui/bottom_menu.h"

#include "core/basics/named_events.h"
#include "core/game/camera_bounds.h"
#include "core/objects/character.h"
#include "core/objects/draggable.h"
#include "core/objects/share_item.h"
#include "core/persistence/sharing.h"
#include "engine/scene/frame.h"

DESCRIBE(BottomMenu, wall, maxOffset, yOffset, hidePosition, spaceBetwenObjects, isVisible, isClosing)
    .ContentOnly({"hidePosition"});
METHODS(BottomMenu, ShowMenu, HideMenu, SwapGroups, SetActiveMenuGroup);
EVENTS(BottomMenu, hideMenu);

static void SetSimulated(const GameObject* object, bool on) {
    if (auto physics = object->Get<KTPhysics>()) physics->SetSimulated(on);
}

// ---- the strip

void BottomMenu::Awake() {
    IMenu::Instance = static_cast<IMenu*>(this);
    SetupWalls();
    sortingGroup = gameObject->Add<SortingGroup>();
    SetSorting("Default", kInFront);
}

void BottomMenu::SetupWalls() {
    walls = GameObject::Create("walls", transform)->transform;
    objects = GameObject::Create("objects", transform)->transform;
    objects->SetPosition({objects->Position().x, -2 * Height(), objects->Position().z});
    LengthenWalls(numberOfWalls);
    // wallsWidth is half of the strip, here 28 steps. With a step of 4 and a spacing of 2 the
    // limit is 112 * 56 / 2 = 3136 objects.
    maxNumberOfChars = int(wallsWidth * numberOfWalls / spaceBetwenObjects);
}

// Adds pieces at both ends, until the strip has so many.
void BottomMenu::LengthenWalls(int pieces) {
    constexpr float kOverlap = 0.06f;  // pictures end a little before their edge
    float step = wall ? wall->Size().x - kOverlap : 0;
    auto addPiece = [&](float x) {
        auto* piece = GameObject::Create(std::to_string(walls->ChildCount()), walls)->Add<SpriteRenderer>();
        piece->transform->SetLocalPosition({x, -kOverlap / 2, 0});
        piece->SetSprite(wall);
        piece->SetSortingLayer("S_INTERACTIVE");
    };
    while (wall && walls->ChildCount() < pieces) {
        // With a step of 4 the first pass puts the centres at -2 and 2, the second at -6 and 6,
        // while wallsWidth grows to 4 and then 8. Pieces come in pairs, so an odd number is
        // exceeded by one.
        addPiece(-wallsWidth - step / 2);
        addPiece(wallsWidth + step / 2);
        wallsWidth += step;
    }
}

// Entrys follows the child order, so Entrys[i] belongs to child i. Three objects with a spacing of
// 2 get the offsets -2, 0 and 2, and the result is 4. Children beyond maxNumberOfObjects keep the
// offset their entry had, 0 for a new one.
float BottomMenu::MenuLayout::Update(const Transform& parent, float spacing, int maxNumberOfObjects) {
    auto children = parent.Children();
    Entrys.resize(children.size());
    for (size_t i = 0; i < children.size(); ++i) Entrys[i].gameObject = children[i]->gameObject;
    int count = std::min(maxNumberOfObjects, int(Entrys.size()));
    float leftmost = -(float(count) - 1) * spacing / 2;
    for (int i = 0; i < count; ++i) Entrys[i].localOffset = leftmost + float(i) * spacing;
    return leftmost + float(count) * spacing;
}

const BottomMenu::MenuLayout::MenuEntry* BottomMenu::MenuLayout::GetMenuEntry(const GameObject* object) const {
    for (auto& entry : Entrys)
        if (entry.gameObject == object) return &entry;
    return nullptr;
}

float BottomMenu::GetLocalOffset(const GameObject* object) const {
    auto* entry = layout.GetMenuEntry(object);
    return entry ? entry->localOffset : 0;
}

// The index must have an entry in the layout. The result is relative to objects, not to the world.
Vector2 BottomMenu::PlaceOf(int index) const {
    auto element = objects->Child(index)->gameObject->Get<IMenuLayoutElement>();
    Vector2 offset = element ? element->GetOffsetInMenu() : Vector2();
    return {layout.Entrys[index].localOffset + offset.x, yOffset + offset.y};
}

void BottomMenu::SnapToPlaces() {
    for (int i = 0; i < objects->ChildCount(); ++i) objects->Child(i)->SetLocalPosition(PlaceOf(i));
}

// ---- the groups

List<Ref<GameObject>>* BottomMenu::GroupOf(const std::string& group, const GameObject* object) {
    // The named group comes first, then all others, since RebuildMenu may have moved the object to
    // another group than the caller names. The pointer leads into the map, so callers can erase
    // from the list itself.
    auto holds = [&](auto& list) { return std::find(list.begin(), list.end(), object) != list.end(); };
    auto named = menuObjects.find(group);
    if (named != menuObjects.end() && holds(named->second)) return &named->second;
    for (auto& [name, list] : menuObjects)
        if (holds(list)) return &list;
    return nullptr;
}

bool BottomMenu::ContainsObject(const std::string& group, const GameObject* object) const {
    return const_cast<BottomMenu*>(this)->GroupOf(group, object);
}

void BottomMenu::SetActiveMenuGroup(const std::string& group) {
    if (group == currentMenuGroup) return;
    currentMenuGroup = group;
    RebuildMenu();
}

void BottomMenu::AddObjectToMenu(const std::string& group, GameObject* object, bool toClosest, bool snap) {
    auto name = group.empty() ? currentMenuGroup : group;
    // In the open delete group, an object made in play ends here. A shipped one takes the group
    // from its own element; if that isn't the current group, Hide parks it below until the swap
    // rebuilds the strip.
    if (isVisible && currentMenuGroup == kDelete && !snap && object->IsSaved()) {
        if (!object->sceneOrigin.IsShipped()) {
            Delete(object);
            return;
        }
        auto element = object->Get<IMenuLayoutElement>();
        if (element) name = element->GetGroupString();
        StartAnimation(YSwapMenu(name, object));  // opens the group to which the object returns
    }
    AddToGroupInternal(object, name);
    if (name != currentMenuGroup) {
        Hide(object);
        return;
    }
    AddObjectToCurrentMenu(object, toClosest ? IndexBesideClosest(object) : 0);
    // AddObjectToCurrentMenu has just updated the layout, so PlaceOf finds the new entry.
    if (snap) object->transform->SetLocalPosition(PlaceOf(object->transform->SiblingIndex()));
    if (isVisible) EnableDisableMenuItemPhysics(object, false);
}

// The town's own clothes and toys, which this person wears and holds, grow back where they began.
void BottomMenu::Delete(GameObject* madeInPlay) {
    if (auto person = madeInPlay->Get<KTShareItem>()) KTSharing::Instance()->DeleteCharacter(person.get());
    // Held as a Ref, so that a thing which is gone by its turn reads as null. This must happen
    // before the person is destroyed, while the things can still be found inside.
    for (Ref<KTDraggableObject> thing : madeInPlay->AllWithin<KTDraggableObject>(Inactive::Include)) {
        if (thing && thing->gameObject != madeInPlay && thing->gameObject->sceneOrigin.IsInScene()) thing->DestroyMe();
    }
    Destroy(madeInPlay);
}

void BottomMenu::AddToGroupInternal(GameObject* object, const std::string& group) {
    auto& list = menuObjects[group];
    if (std::find(list.begin(), list.end(), object) == list.end()) list.push_back(object);
}

void BottomMenu::RemoveObjectFromMenu(const std::string& group, GameObject* object) {
    SetSimulated(object, true);
    if (auto* list = GroupOf(group, object))
        std::erase(*list, object);
    else
        EnableDisableMenuItemPhysics(object, true);
}

// The things inside the object get their bodies back even when the result is false. An object that
// stands in the row remains a child there, and keeps its place, until somebody gives it another
// parent.
bool BottomMenu::RemoveIfInMenu(const std::string& group, GameObject* object) {
    EnableDisableMenuItemPhysics(object, true);
    auto* list = GroupOf(group, object);
    if (!list || !std::erase(*list, object)) return false;
    SetSimulated(object, true);
    return true;
}

// Without a parent the object no longer moves along with the strip. Leaving the children of
// objects is also what ends the loop in RebuildMenu.
void BottomMenu::Hide(GameObject* object) {
    object->transform->SetParent(nullptr);
    PutAway(object);
    SwitchPhysicsOff(object);
    // An object that was just made or loaded switches its bodies on when it starts. So they are switched off once more.
    After(Time::kFrame, [this, hidden = Ref<GameObject>(object)] {
        if (hidden && IsPutAway(hidden)) SwitchPhysicsOff(hidden);
    });
}

// Each object gets a place of its own. A hundred people on one spot would touch each other ten thousand times before
// they have started.
void BottomMenu::PutAway(GameObject* object) {
    constexpr float kApart = 4;
    constexpr int kPlaces = 200;
    static int place = 0;
    // With the default hidePosition the first waits at x = -999, the second at -1003, the 200th at
    // -1795; then the places repeat. Only x varies, because IsPutAway looks at the height.
    object->transform->SetPosition(hidePosition - Vector3(kApart * float(place), 0, 0));
    place = (place + 1) % kPlaces;
}

void BottomMenu::SwitchPhysicsOff(GameObject* object) {
    SetSimulated(object, false);
    EnableDisableMenuItemPhysics(object, false);
}

// Returns the number that the object gets on its own side of the closest neighbour.
int BottomMenu::IndexBesideClosest(const GameObject* object) const {
    // In a row at -2, 0 and 2, an object at 0.5 is closest to number 1 and right of it, so it gets
    // 2. At 1 two neighbours are equally close; <= takes the later one, and the object gets 2
    // again, now on its left. An empty row gives 0.
    float x = object->transform->Position().x;
    auto distance = [&](Transform* child) { return std::abs(child->Position().x - x); };
    Transform* closest = nullptr;
    for (auto* child : objects->Children())
        if (!closest || distance(child) <= distance(closest)) closest = child;
    if (!closest) return 0;
    bool isRightOfClosest = closest->Position().x < x;
    return closest->SiblingIndex() + (isRightOfClosest ? 1 : 0);
}

void BottomMenu::AddObjectToCurrentMenu(GameObject* object, int index) {
    if (object->transform->Parent() != objects) object->transform->SetParent(objects);
    object->transform->SetSiblingIndex(index);
    UpdateLayout();
}

// People go back to their own groups; all others join the one that is shown.
void BottomMenu::RebuildMenu() {
    // Collected first, because adding to groups inside the loop would change the lists it walks
    // through. Emptied groups keep their key, so HasGroup still finds them.
    List<Ref<GameObject>> regrouped;
    for (auto& [group, list] : menuObjects) {
        for (auto& object : list)
            if (object) regrouped.push_back(object);
        list.clear();
    }
    for (auto& object : regrouped) {
        auto element = object->Get<IMenuLayoutElement>();
        AddToGroupInternal(object, element ? element->GetGroupString() : currentMenuGroup);
    }
    while (objects->ChildCount()) Hide(objects->Child(0)->gameObject);
    for (auto& object : std::vector(menuObjects[currentMenuGroup])) {
        AddObjectToCurrentMenu(object, 0);
        if (auto draggable = object->Get<KTDraggableObject>()) {
            draggable->UpdateSorting(kInFront, SpriteLayer::S_DRAGGABLE);
            draggable->Physics()->SetKinematic(true);
        }
        EnableDisableMenuItemPhysics(object, false);
    }
    // Those just hidden come from hidePosition. In an open strip, gliding from x = -999 at 8 units
    // a second would take about two minutes.
    SnapToPlaces();
}

// The things that somebody wears and holds rest together with this person.
void BottomMenu::EnableDisableMenuItemPhysics(GameObject* object, bool enable) {
    // Destroyed people have lost their place in the map's order, so the map might not find others because of them.
    std::erase_if(disabledPhysicsList, [](auto& entry) { return !entry.first; });
    if (!object->IsSaved()) return;
    if (enable) {
        auto resting = disabledPhysicsList.extract(object);
        if (resting)
            for (auto& physics : resting.mapped())
                if (physics) physics->SetSimulated(true);
        return;
    }
    auto& resting = disabledPhysicsList[object];
    for (auto* physics : object->AllWithin<KTPhysics>()) {
        // Only bodies that are on now are noted, so one that was off for another reason stays off
        // later, and a second call right after this adds nothing. The object's own body is left to
        // SetSimulated.
        if (physics->gameObject != object && physics->Simulated()) {
            physics->SetSimulated(false);
            resting.push_back(physics);
        }
    }
}

void BottomMenu::GlideItems() {
    auto& list = menuObjects[currentMenuGroup];
    std::erase(list, nullptr);
    for (auto& object : std::vector(list))
        if (object->transform->Parent() != objects) AddObjectToCurrentMenu(object, IndexBesideClosest(object));
    // At least half the view. Ten objects with a spacing of 2 give 11, which counts when half the
    // view is 8.
    width = std::max(KTCameraBounds::Instance()->Rect().width / 2, UpdateLayout());
    while (wall && wallsWidth < width) LengthenWalls(walls->ChildCount() + 2);  // else nobody could reach the last one
    // The closed strip follows the camera. If a hundred people touched each other on the way, or glided past each other
    // to their places, the town would stutter.
    bool isInSight = isVisible || isClosing;
    for (int i = 0; i < objects->ChildCount(); ++i) {
        auto* child = objects->Child(i);
        Vector2 place = PlaceOf(i);
        Vector2 position = child->LocalPosition();
        // Closer than this an object stays where it is, so small differences cause no movement.
        if (Distance(position, place) > 0.3f)
            child->SetLocalPosition(isInSight ? MoveTowards(position, place, characterAnimationSpeed * Time::Delta())
                                              : place);
        SetSimulated(child->gameObject, isInSight);
        if (!child->gameObject->Get<ICharacter>()) continue;
        auto draggable = child->gameObject->Get<KTDraggableObject>();
        if (draggable && (!draggable->Physics()->Kinematic() || draggable->Physics()->Velocity() != Vector2()))
            draggable->Physics()->SetKinematic(true);
    }
}
