/*
 * Moves people between their place in a room and the menu strip. The probe compares its width with
 * the camera's view; it reports coming into view at once and going out of view after a wait. Park
 * saves place and pose, leaves the probe under the old parent and hands the person to the strip;
 * RestoreState takes the probe back and undoes the rest. ForceAddToMenu puts people into the strip
 * with the probe still on them, so no place in a room is kept.
 */
#include "behaviours/characters/character.h"
#include "behaviours/characters/visibility.h"
#include "core/game/camera_bounds.h"
#include "core/game/game_manager.h"
#include "core/game/rooms.h"
#include "core/game/utilities.h"
#include "core/objects/share_item.h"

// People whom the camera doesn't show wait in the menu strip. Their probe, a KTEVisibility, keeps their place in the
// room.

DESCRIBE(KTEVisibility, isVisibleStatus, width).NotSaved().NotPlaced("code makes it");

// Only x counts. A probe at x = 10 with width 2 reaches from 9 to 11: it is visible while the view
// ends at 9.5, and no longer when it ends at 9.
bool KTEVisibility::IsObjectVisible() const {
    auto& view = KTCameraBounds::Instance()->Rect();
    float x = WorldPosition().x;
    return x + width / 2 > view.xMin() && x - width / 2 < view.xMax();
}

void KTEVisibility::Update() {
    if (!KTGameManager::GameStarted()) return;
    auto status = IsObjectVisible() ? VisibleStatus::Visible : VisibleStatus::Invisible;
    // Only a change is reported. Unknown equals neither result, so setting it makes the next
    // Update report again.
    if (status == isVisibleStatus) return;
    isVisibleStatus = status;
    if (status == VisibleStatus::Visible)
        ObjBecameVisible();
    else
        ObjBecameInvisible();
}

void KTEVisibility::ObjBecameVisible() {
    // Coming back during the wait drops the pending call, so a short absence goes unreported.
    CancelAfter(&Self::ObjectBecameInvisible);
    onVisibility(true);
}

void KTEVisibility::ObjBecameInvisible() {
    CancelAfter(&Self::ObjectBecameInvisible);
    if (gameObject->ActiveInHierarchy()) After(1, &Self::ObjectBecameInvisible);
}

// ---------------------------------------------------------------------------------------------------------- the probe

Ref<KTEVisibility> KTECharacterController::Visibility() {
    // The early return keeps the listeners from being added twice. It also ends the recursion:
    // SetVisibilityParent below calls this method again, so the field must be set before it.
    if (visibility) return visibility;
    visibility = Below<KTEVisibility>(Inactive::Include);
    if (!visibility) visibility = GameObject::Create("Visibility")->Add<KTEVisibility>();
    visibility->gameObject->hideFlags |= GameObject::DontSave;
    SetVisibilityParent();
    Listen(visibility->onVisibility, &Self::WatchedPlaceChanged);
    Listen(visibility->onDestroy, &Self::DestroyVisibility);
    return visibility;
}

// The probe's parent is the state: below the person it travels along, anywhere else it marks the
// place left behind.
bool KTECharacterController::IsParked() { return !Visibility()->transform->IsBelow(transform); }

void KTECharacterController::SetVisibilityParent() {
    Visibility()->transform->SetParent(Draggable()->Sprites()->transform);
    PlaceProbe();
}

void KTECharacterController::PlaceProbe() {
    Rectangle pictures = KTUtilities::CalculateBoundsFromRenderers(gameObject);
    constexpr float kHidden = 0.1f;  // somebody who grows back has a place, but no pictures yet
    if (pictures.width < kHidden) {
        visibility->transform->SetLocalPosition({});
        return;
    }
    visibility->transform->SetPosition({pictures.Center(), WorldPosition3().z});
    visibility->width = pictures.width;
}

void KTECharacterController::SocketUpdated() {
    if (!IsInMenu() && !IsParked()) PlaceProbe();
}

void KTECharacterController::BeginWatch() {
    if (Visibility()->IsObjectVisible()) return;
    visibility->ObjBecameInvisible();
    // The next Update sees a change in any case and, if the place is still out of view, starts the
    // wait afresh.
    visibility->isVisibleStatus = KTEVisibility::VisibleStatus::Unknown;
}

// The probe is destroyed with its room. A person who waits to come back to that place is destroyed, too.
void KTECharacterController::DestroyVisibility() {
    // The pointer is checked first, because IsParked would otherwise create a new probe.
    bool wasParked = visibility && IsParked();
    RemoveFromMenu();
    if (wasParked) Destroy(gameObject);
}

// -------------------------------------------------------------------------------------------------- there and back

void KTECharacterController::VisibilityStatusChanged(bool status, bool pull) {
    if (forcedHidden || !addToMenu || !IMenu::Instance) return;
    if (!status) {
        Park();
        return;
    }
    if (IsParked()) {
        if (IMenu::Instance->RemoveIfInMenu(GetGroupString(), gameObject)) RestoreState();
    } else if (pull) {
        PullIntoRoom();
    }
    if (hasShampooPS()) shampooSound.Play();
}

void KTECharacterController::Park() {
    if (IsInMenu()) return;
    // Must come before the steps below, which overwrite pose, parent, scale and sorting. SaveState
    // stores false for kinematic, so the real value follows here.
    SaveState();
    saved.kinematic = Draggable()->Physics()->Kinematic();
    ChangeState(CharState::Standing);
    int index = transform->SiblingIndex();
    Visibility()->transform->SetParent(transform->Parent());
    // The probe takes the person's index among the siblings: a third child leaves it at index 2,
    // and RestoreState reads that 2 to keep the order.
    visibility->transform->SetSiblingIndex(index);
    PrepareForMenu();
    transform->SetRotation({});
    transform->SetLocalScale({1, 1, 1});
    IMenu::Instance->AddObjectToMenu(GetGroupString(), gameObject, false, true);
    OnBecameInvisible(this);
    if (hasShampooPS()) shampooSound.Stop();
}

bool KTECharacterController::IsAwayUnseen() {
    bool isShown = transform->Parent() && IMenu::Instance && IMenu::Instance->IsVisible();
    return IsInMenu() && IsParked() && !isShown;
}

// Without this the thing would fall for ever: there is no floor where unseen people wait.
void KTECharacterController::Lose(KTDraggableObject* thing) {
    if (!IsAwayUnseen()) return;
    Vector2 wayIntoRoom;
    Ref<KTECharacterController> person = this;
    while (person && person->IsAwayUnseen()) {
        auto& place = person->saved;
        // The saved position is relative to the old parent. If it gives (10, 2) and the person
        // waits at (-500, 0), the way is (510, 2), and a thing at (-499, 1) lands at (11, 3). If
        // the holder waits too, this point is still out of the room, and the next round adds the
        // holder's way.
        Vector3 inRoom = place.parent ? place.parent->TransformPoint(place.position) : place.position;
        wayIntoRoom += Vector2(inRoom) - person->WorldPosition();
        person = person->visibility->Above<KTECharacterController>();  // who holds this person may wait, too
    }
    thing->SetWorldPosition(thing->WorldPosition() + wayIntoRoom);
    thing->Physics()->SetSimulated(true);  // it was switched off together with the person
}

void KTECharacterController::PrepareForMenu() {
    KTUtilities::FreeTransform(this);
    Draggable()->Physics()->SetKinematic(true);
    Draggable()->UpdateSorting(kOrderInMenu, SpriteLayer::S_DRAGGABLE);
}

void KTECharacterController::SaveState() {
    saved = {transform->Parent(),
             transform->LocalPosition(),
             transform->LocalScale(),
             transform->LocalRotation(),
             _charState,
             false,
             Draggable()->SortingOrder()};
}

void KTECharacterController::RestoreState(bool fullRestore) {
    // Read before SetVisibilityParent takes the probe away from its place. Without fullRestore
    // just the probe comes back, for a finger that now carries the person.
    int index = Visibility()->transform->SiblingIndex();
    SetVisibilityParent();
    if (fullRestore) {
        transform->SetParent(saved.parent);
        transform->SetSiblingIndex(index);
        transform->SetLocalPosition(saved.position);
        transform->SetLocalScale(saved.scale);
        transform->SetLocalRotation(saved.rotation);
        Draggable()->UpdateSorting(saved.order, SpriteLayer::S_INTERACTIVE);
        ChangeState(saved.state);
        Draggable()->Physics()->SetKinematic(saved.kinematic);
    }
    OnBecameVisible(this);
}

// Only rooms are saved. So a person of this app whom the strip owns goes into the first room that is saved, far out of
// sight.
void KTECharacterController::PullIntoRoom() {
    Visibility()->isVisibleStatus = KTEVisibility::VisibleStatus::Visible;
    auto travels = Get<KTShareItem>();
    if (travels && !travels->shareInformations.BelongToThisGame()) return;
    if (!IsInMenu() && !transform->Parent()) {  // in the air: the person belongs to the ground below
        auto body = Draggable()->Physics();
        // Kept across BeginDrop, so that somebody thrown flies on the same way.
        Vector2 flight = body->Velocity();
        Draggable()->BeginDrop();
        if (!body->Kinematic()) body->SetVelocity(flight);
    }
    if (!IsInMenu() && transform->Parent()) return;
    for (auto* room : KTRoom::rooms()) {
        if (!room->SaveHierarchy || room->RoomTag.IsMap()) continue;
        IMenu::Instance->RemoveObjectFromMenu(GetGroupString(), gameObject);
        transform->SetParent(room->SaveHierarchy->transform);
        constexpr float kApart = 3;  // so that people there don't touch each other
        // Sibling 4 goes to x = -999 - 3 * 4 = -1011.
        transform->SetLocalPosition({-999 - kApart * float(transform->SiblingIndex()), -999, 0});
        return;
    }
}

void KTECharacterController::ForceAddToMenu(bool toClosest, bool snap, bool putInAnyCategory) {
    if (!IMenu::Instance) return;
    SetVisibilityParent();
    PrepareForMenu();
    _charState = CharState::Sitting;  // so that ChangeState isn't skipped
    ChangeState(CharState::Standing);
    IMenu::Instance->AddObjectToMenu(putInAnyCategory ? "" : GetGroupString(), gameObject, toClosest, snap);
}

bool KTECharacterController::OwnedByMenu() { return !IsParked() && IsInMenu(); }

std::string KTECharacterController::GetGroupString(CharacterBodyType type, CharacterGender gender) {
    return std::string(NameOf(type)) + std::string(NameOf(gender));
}

Vector2 KTECharacterController::GetOffsetInMenu() {
    auto& body = visualData.bodyRenderer;
    // Worked out once there is a body picture, then kept. A picture 4 high at scale 0.5 gives 4 /
    // 2 * 0.5 + 0.5 = 1.5. Without a picture it stays 0 and is tried again on the next call.
    if (supportColliderOffset == 0 && body && body->GetSprite())
        supportColliderOffset = body->GetSprite()->Size().y / 2 * body->transform->LocalScale().y + 0.5f;
    return {0, supportColliderOffset};
}

// ---------------------------------------------------------------------------------------------------------- for saves

void KTECharacterController::RemoveFromMenu() {
    if (IMenu::Instance) IMenu::Instance->RemoveIfInMenu(GetGroupString(), gameObject);
}

void KTECharacterController::Arrive(bool visiting) {
    if (visiting && !IMenu::Instance) {  // or else hundreds would stand on one spot
        gameObject->SetActive(false);
        return;
    }
    if (visiting && Enabled()) ForceUpdatePositions();
    // Visitors enter the strip only if addToMenu is set; others enter regardless.
    if (addToMenu || !visiting) ForceAddToMenu(!visiting, visiting);
}

void KTECharacterController::OnTownLoaded() { Visibility()->isVisibleStatus = KTEVisibility::VisibleStatus::Unknown; }
