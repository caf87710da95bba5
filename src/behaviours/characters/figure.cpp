/*
 * Times the blinks, taps and still holds of a figure, and keeps its gap in the menu strip.
 * OpenEyes and CloseEyes postpone each other, so one call to either starts an endless blink.
 * BeginHold has to come before CountHold, which adds up time from call to call. CheckMenu does
 * nothing until MakeMenuGap has made the gap.
 */
#include "behaviours/characters/figure.h"

#include "behaviours/characters/menu_guest.h"
#include "core/basics/in_front.h"
#include "core/objects/socket.h"
#include "core/script.h"
#include "engine/math/random.h"

DESCRIBE(Figure);
EVENTS(Figure, OnStateChanged, OnSit, OnSleep, OnStand, OnPointerDownEvent, OnPointerUpEvent, OnDoubleClickEvent,
       OnHoldNotMovedEvent);
METHODS(Figure, OpenEyes, CloseEyes, OpenCharacterEyes, CloseCharacterEyes, CheckMenu);

Ref<KTDraggableObject> Figure::DraggableObject() { return Draggable(); }

// ---- eyes

void Figure::OpenEyes() {
    if (_charState != CharState::Sleeping && !lockEyesState) ShowEyes(true);
    // The timer runs on during sleep and under a lock, so blinking resumes by itself afterwards.
    Postpone(float(5 + Random::Index(5)), &Self::CloseEyes);
}

void Figure::CloseEyes() {
    if (!lockEyesState) ShowEyes(false);
    Postpone(0.2f, &Self::OpenEyes);
}

void Figure::OpenCharacterEyes(bool lock) {
    CancelAfter(&Self::CloseEyes);
    OpenEyes();
    // Set last, because OpenEyes wouldn't show the eyes under a new lock.
    lockEyesState = lock;
}

void Figure::CloseCharacterEyes(bool lock) {
    CancelAfter(&Self::OpenEyes);
    CloseEyes();
    lockEyesState = lock;
}

// ---- finger

void Figure::BeginHold() {
    holdNotMoved = 0;
    startPosition = WorldPosition();
}

void Figure::CountHold() {
    constexpr float kStill = 0.01f;
    if (!startPosition) return;
    // Moving away pauses the count but doesn't clear it: 0.5 s at the start, a short move away and
    // a bit over 0.25 s back there fire the event.
    if (Distance(WorldPosition(), *startPosition) < kStill) holdNotMoved += Time::Delta();
    if (holdNotMoved <= holdNotMoveTime) return;
    // Without a start position the count stops, which limits the event to one for each BeginHold.
    startPosition.reset();
    OnHoldNotMovedEvent(this);
}

// Taps at 10.0 and 10.2 s make a pair. If nobody listens for double clicks, the second one changes
// nothing, and a tap at 10.3 s or later starts afresh.
void Figure::CountTap() {
    if (Time::Now() - lastClick >= clickInterval) {
        lastClick = Time::Now();
    } else if (OnDoubleClickEvent) {
        lastClick = 0;  // a third tap begins a new pair
        OnDoubleClickEvent(this);
    }
}

void Figure::CountReleaseAsTap() { lastClick = Time::Now(); }

void Figure::TakeOutlineCollider() {
    auto physics = Draggable()->Physics();
    auto oldCollider = physics->DraggableCollider();
    // A figure that already has an outline keeps it, so a repeated call is harmless to the
    // collider.
    if (As<PolygonCollider2D>(oldCollider)) return;
    if (oldCollider) DestroyNow(oldCollider);
    auto* outline = gameObject->Add<PolygonCollider2D>();
    outline->SetTrigger(true);
    physics->SetDraggableCollider(outline);
}

void Figure::SpreadOver(KTSocket* seat) {
    for (auto neighbours = seat->DraggablesList(); auto& neighbour : neighbours)
        if (auto person = GetFrom<MenuGuest>(neighbour)) person->ComeBack();  // people out of sight move up, too
    auto outline = Draggable()->Physics()->DraggableCollider();
    bool wasEnabled = outline->Enabled();
    // Sorting runs with the outline switched on, even if it was off before; its old state returns
    // afterwards.
    outline->SetEnabled(true);
    seat->SortCharacters();
    outline->SetEnabled(wasEnabled);
}

// ---- menu strip

bool Figure::IsInMenu() const {
    return IMenu::Instance && IMenu::Instance->ContainsObject(GetGroupString(), gameObject);
}

bool Figure::IsReadyToGoInMenu() const {
    return IMenu::Instance && menuGap && IMenu::Instance->ContainsObject(GetGroupString(), menuGap);
}

bool Figure::FeetsBelowGround() { return Draggable()->Physics()->SupportBottom() < 0; }

void Figure::MakeMenuGap() {
    auto oldGap = transform->FindChild("menuEmpty");
    menuGap = oldGap ? oldGap->gameObject : GameObject::Create("menuEmpty", transform);
    menuGap->hideFlags |= GameObject::DontSave;
}

void Figure::CloseGap() {
    // The last test also does the removal, so the gap returns to the figure only if the strip
    // really held it.
    if (!IMenu::Instance || !menuGap || !IMenu::Instance->RemoveIfInMenu(GetGroupString(), menuGap)) return;
    menuGap->transform->SetParent(transform);
    menuGap->transform->SetLocalPosition({});
}

// Moves the gap to the place in the row where the figure would stand: beside the nearest figure that waits there.
static void MoveGap(Transform* gap, float x) {
    auto row = gap->Parent();
    if (!row || row->ChildCount() <= 1) return;
    auto positionOf = [&](Transform* waiting) {
        return row->Position().x + IMenu::Instance->GetLocalOffset(waiting->gameObject);
    };
    Transform* nearest = nullptr;
    // The gap is one of these children. If it is the nearest itself, the row stays as it is. On a
    // tie the later child wins.
    for (auto* waiting : row->Children())
        if (!nearest || std::abs(positionOf(waiting) - x) <= std::abs(positionOf(nearest) - x)) nearest = waiting;
    if (nearest != gap) gap->SetSiblingIndex(nearest->SiblingIndex() + (nearest->Position().x < x ? 1 : 0));
}

void Figure::CheckMenu() {
    auto menu = IMenu::Instance;
    if (!menu || !menu->IsVisible() || !menuGap) return;
    if (!FeetsBelowGround()) {
        CloseGap();
        return;
    }
    // A gap that is already in the active group only moves along the row. If another group has
    // become active, the code below adds the gap to that one.
    if (menu->ContainsObject(menu->GetActiveGroup(), menuGap)) {
        MoveGap(menuGap->transform, WorldPosition().x);
        return;
    }
    menuGap->transform->SetLocalPosition({});
    Draggable()->UpdateSorting(kOnTop, SpriteLayer::S_DRAGGABLE);
    menu->AddObjectToMenu(menu->GetActiveGroup(), menuGap, true, false);
}
