/*
 * Moves a person between their place in a room and the menu strip, following what a probe reports
 * about that place. In the room the probe hangs under the person. Once it is out of sight, Park
 * saves the person's state, leaves the probe at their parent and sibling index, and hands the
 * person to the strip. When the probe is seen again, RestoreState undoes this in the opposite
 * direction. Where the probe hangs is therefore the state that tells a waiting person from one
 * whom the strip owns, so each change of parent here has to keep that true.
 */
#include "behaviours/characters/menu_guest.h"

#include "behaviours/characters/visibility.h"
#include "core/basics/in_front.h"
#include "core/game/rooms.h"
#include "core/game/utilities.h"
#include "core/objects/share_item.h"
#include "core/script.h"

DESCRIBE(MenuGuest);
EVENTS(MenuGuest, OnBecameVisible, OnBecameInvisible, onManualAddToMenu);
METHOD_AS(MenuGuest, VisibilityStatusChanged,
          [](MenuGuest& person, bool status) { person.VisibilityStatusChanged(status); });
METHOD_AS(MenuGuest, ForceAddToMenu, [](MenuGuest& person) { person.ForceAddToMenu(); });

// ---- the probe

Ref<KTEVisibility> MenuGuest::Visibility() {
    if (visibility) return visibility;
    // Looks for an existing probe first, also an inactive one, so that a person doesn't get two.
    visibility = Within<KTEVisibility>(Inactive::Include);
    if (!visibility) visibility = GameObject::Create("Visibility")->Add<KTEVisibility>();
    visibility->gameObject->hideFlags |= GameObject::DontSave;
    // This calls Visibility() again. The recursion ends at once because the field is already set,
    // so this line must stay below the assignment.
    SetVisibilityParent();
    Listen(visibility->onVisibility, &Self::HandleVisibility);
    Listen(visibility->onDestroy, &Self::DestroyVisibility);
    return visibility;
}

bool MenuGuest::IsParked() { return !Visibility()->transform->IsWithin(transform); }

void MenuGuest::SetVisibilityParent() {
    Visibility()->transform->SetParent(Draggable()->Sprites()->transform);
    PlaceProbe();
}

// Uses the field directly, so the probe must exist. Both callers have gone through Visibility()
// before they come here.
void MenuGuest::PlaceProbe() {
    Rectangle pictures = KTUtilities::CalculateBoundsFromRenderers(gameObject);
    constexpr float kNarrowestPicture = 0.1f;  // somebody who grows back has a place, but no pictures yet
    if (pictures.width < kNarrowestPicture) {
        visibility->transform->SetLocalPosition({});
        return;
    }
    visibility->transform->SetPosition({pictures.Center(), WorldPosition3().z});
    visibility->width = pictures.width;
}

// In the strip the person's pictures are somewhere else, and a parked probe has to stay at the
// place in the room. So it follows the pictures in neither case.
void MenuGuest::SocketUpdated() {
    if (!IsInMenu() && !IsParked()) PlaceProbe();
}

void MenuGuest::BeginWatch() {
    if (Visibility()->IsObjectVisible()) return;
    visibility->ObjBecameInvisible();
    visibility->isVisibleStatus = KTEVisibility::VisibleStatus::Unknown;
}

// The probe is destroyed with its room. A person who waits to come back to that place is destroyed, too.
void MenuGuest::DestroyVisibility() {
    // Tests the field first, because IsParked would create a new probe in place of a missing one.
    bool wasParked = visibility && IsParked();
    RemoveFromMenu();
    if (wasParked) Destroy(gameObject);
}

// ---- there and back

void MenuGuest::VisibilityStatusChanged(bool status, bool pull) {
    if (forcedHidden || !addToMenu || !IMenu::Instance) return;
    if (!status) {
        Park();
        return;
    }
    if (IsParked()) {
        // Restores the person only if the strip really gave them up. Otherwise they would be moved
        // to a saved place that may not belong to this stay.
        if (IMenu::Instance->RemoveIfInMenu(GetGroupString(), gameObject)) RestoreState();
    } else if (pull) {
        PullIntoRoom();
    }
    // Also reached when nothing was restored, for example when the probe of a person who stands in
    // the room is seen.
    HandleSeen();
}

void MenuGuest::ComeBack() {
    if (!IsParked() || !IsInMenu()) return;
    VisibilityStatusChanged(true);
    visibility->isVisibleStatus = KTEVisibility::VisibleStatus::Unknown;  // the new place may be out of sight, too
}

void MenuGuest::Park() {
    // A second call would overwrite the saved place with the one in the strip. This also leaves
    // people alone whom the strip owns.
    if (IsInMenu()) return;
    SaveState();
    // SaveState replaces the whole struct and leaves this field false, so it is set afterwards,
    // but before PrepareForMenu makes the body kinematic.
    saved.kinematic = Draggable()->Physics()->Kinematic();
    TakePose(CharState::Standing);
    // The probe takes over the person's rank among the siblings. If the person was child 3, the
    // probe becomes child 3, and RestoreState reads the 3 from it later.
    int index = transform->SiblingIndex();
    Visibility()->transform->SetParent(transform->Parent());
    visibility->transform->SetSiblingIndex(index);
    PrepareForMenu();
    transform->SetRotation({});
    transform->SetLocalScale({1, 1, 1});
    IMenu::Instance->AddObjectToMenu(GetGroupString(), gameObject, false, true);
    OnBecameInvisible(this);
    if (auto seat = Draggable()->Holder()) seat->OnGuestHidden(seat, Draggable());
    HandleUnseen();
}

bool MenuGuest::IsAwayUnseen() {
    bool isShown = transform->Parent() && IMenu::Instance && IMenu::Instance->IsVisible();
    return IsInMenu() && IsParked() && !isShown;
}

Vector2 MenuGuest::PlaceInRoom() {
    if (!IsInMenu() || !IsParked()) return WorldPosition();
    // The saved position is local to the parent. With an unscaled, unrotated parent at (10, 0), a
    // saved (2, 1) gives (12, 1). Without a parent it is a world position already.
    return saved.parent ? saved.parent->TransformPoint(saved.position) : saved.position;
}

// Without this the thing would fall for ever: there is no floor where unseen people wait.
void MenuGuest::HandleLostThing(KTDraggableObject* thing) {
    if (!IsAwayUnseen()) return;
    Vector2 wayIntoRoom;
    Ref<MenuGuest> person = this;
    // Adds up one step for each person in the chain. If a child at (0, 0) belongs at (5, 1) beside
    // a holder at (5, 0), and the holder belongs at (20, 0), the steps (5, 1) and (15, 0) give
    // (20, 1).
    while (person && person->IsAwayUnseen()) {
        wayIntoRoom += person->PlaceInRoom() - person->WorldPosition();
        person = person->visibility->Above<MenuGuest>();  // who holds this person may wait, too
    }
    thing->SetWorldPosition(thing->WorldPosition() + wayIntoRoom);
    thing->Physics()->SetSimulated(true);  // it was switched off together with the person
}

void MenuGuest::PrepareForMenu() {
    KTUtilities::FreeTransform(this);
    Draggable()->Physics()->SetKinematic(true);
    Draggable()->UpdateSorting(kInFront, SpriteLayer::S_DRAGGABLE);
}

void MenuGuest::SaveState() {
    saved = {.parent = transform->Parent(),
             .position = transform->LocalPosition(),
             .scale = transform->LocalScale(),
             .rotation = transform->LocalRotation(),
             .state = _charState,
             .order = Draggable()->SortingOrder()};
}

void MenuGuest::RestoreState(bool fullRestore) {
    // Read before the next line, which takes the probe away from the place whose rank it keeps.
    int index = Visibility()->transform->SiblingIndex();
    SetVisibilityParent();
    if (fullRestore) {
        // The parent comes first, because the rank and the local values below are relative to it.
        transform->SetParent(saved.parent);
        transform->SetSiblingIndex(index);
        transform->SetLocalPosition(saved.position);
        transform->SetLocalScale(saved.scale);
        transform->SetLocalRotation(saved.rotation);
        Draggable()->UpdateSorting(saved.order, SpriteLayer::S_INTERACTIVE);
        TakePose(saved.state);
        Draggable()->Physics()->SetKinematic(saved.kinematic);
    }
    OnBecameVisible(this);
    if (auto seat = Draggable()->Holder()) seat->OnGuestSeen(seat, Draggable());
}

// Only rooms are saved. So a person of this app whom the strip owns goes into the first room that is saved, far out of
// sight.
void MenuGuest::PullIntoRoom() {
    Visibility()->isVisibleStatus = KTEVisibility::VisibleStatus::Visible;
    auto travels = Get<KTShareItem>();
    if (travels && !travels->shareInformations.BelongToThisGame()) return;
    // BeginDrop may change the velocity, so it is kept and given back, unless the body has become
    // kinematic.
    if (!IsInMenu() && !transform->Parent()) {  // in the air: the person belongs to the ground below
        auto body = Draggable()->Physics();
        Vector2 flight = body->Velocity();
        Draggable()->BeginDrop();
        if (!body->Kinematic()) body->SetVelocity(flight);
    }
    if (!IsInMenu() && transform->Parent()) return;
    for (auto* room : KTRoom::rooms()) {
        if (!room->SaveHierarchy || room->RoomTag.IsMap()) continue;
        IMenu::Instance->RemoveObjectFromMenu(GetGroupString(), gameObject);
        transform->SetParent(room->SaveHierarchy->transform);
        constexpr float kGapBetweenGuests = 3;  // so that people there don't touch each other
        // The person is already a child of the room here, so the index is the one among its
        // children: index 2 gives x = -999 - 6 = -1005.
        transform->SetLocalPosition({-999 - kGapBetweenGuests * float(transform->SiblingIndex()), -999, 0});
        return;
    }
}

void MenuGuest::ForceAddToMenu(bool toClosest, bool snap, bool putInAnyCategory) {
    if (!IMenu::Instance) return;
    Draggable()->LeaveSocket();
    // With the probe back under the person, IsParked is false, and OwnedByMenu becomes true once
    // the strip has them.
    SetVisibilityParent();
    PrepareForMenu();
    _charState = CharState::Sitting;  // so that the next line isn't skipped
    TakePose(CharState::Standing);
    IMenu::Instance->AddObjectToMenu(putInAnyCategory ? "" : GetGroupString(), gameObject, toClosest, snap);
}

bool MenuGuest::OwnedByMenu() { return !IsParked() && IsInMenu(); }

// ---- for saves

void MenuGuest::RemoveFromMenu() {
    if (IMenu::Instance) IMenu::Instance->RemoveIfInMenu(GetGroupString(), gameObject);
}

void MenuGuest::OnTownLoaded() { Visibility()->isVisibleStatus = KTEVisibility::VisibleStatus::Unknown; }
