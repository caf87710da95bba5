/*
 * Piles up things that share an ID, whether they are dropped by a finger, fall or are added by a
 * call. The lowest thing owns the pile: its stack lists the others from below, and each of those
 * points back to it through stackParent, so both sides must change together. FindBelow looks for a
 * pile, CheckStackability decides, and AddToStackParent moves a thing and all that it carries
 * through Join, then lets Arrange set the places. Leave is the way back for a single thing.
 */
#include "behaviours/containers/stackable.h"

#include "core/game/sound_manager.h"
#include "core/game/utilities.h"
#include "engine/object/unused_fields.h"

DESCRIBE_WITH_UNUSED(KTEStackable, ID, canStack, canStackOnTopOfThis, unstackWhenDestroyed, stackLimit, stackingSound,
                     precisePlacement, stackHeightOffset, stackDepthOffset, stackCheckDistance, selectedColor, stack,
                     UNUSED_FIELD(List<Ref<Rigidbody2D>>, disabledList))
    .Ignores({"color"});
EVENTS(KTEStackable, OnStack, OnUnstack, OnStackParent, OnUnstackParent);
METHODS(KTEStackable, UnStack, Select);
METHOD_AS(KTEStackable, AddToStackParent,
          [](KTEStackable& thing, KTEStackable* pile) { thing.AddToStackParent(pile); });

void KTEStackable::Awake() {
    if (auto mistake = SetupError(); !mistake.empty()) {
        LogError(mistake, this);
        SetEnabled(false);
        return;
    }
    // A smaller tolerance is raised to 0.1, or a held thing would have to be almost exactly above
    // the pile to join it.
    stackCheckDistance = std::max(stackCheckDistance, 0.1f);
    Listen(Draggable()->OnDestroyEvent, &Self::HandleReturned);
    // A member leaves its pile before a socket takes it, so the pile doesn't go on listing a thing
    // that lies elsewhere.
    Listen(Draggable()->OnBeforeSocketReceieve, &Self::LeaveParent);
}

std::string KTEStackable::SetupError() const {
    auto& thing = gameObject->name;
    if (ID.empty())
        return "<b><color=red>You need to give your stackable a unique ID string: " + thing + "</color></b>";
    if (!Get<KTDraggableObject>())
        return "<b><color=red>You need to have a KTDraggableObject on your item to mark it as stackable : " + thing +
               "</color></b>";
    return Within<KTSprites>(Inactive::Include) ? "" : "KTEStackable missing KTSprites on " + thing;
}

// Builds the pile that the content or the saved room lists.
void KTEStackable::Start() {
    for (auto* inside : gameObject->AllOwn<KTSocket>(Inactive::Include))
        inside->draggableIgnoreInterogations.Add(this, &Self::IsBuried);
    // The list is taken out first because Join appends to stack, which must not grow while it is
    // being walked. A thing listed twice joins once, as its stackParent is set the second time.
    for (auto& member : std::exchange(stack, {}))
        if (member && member != this && member->Get<KTDraggableObject>() && !member->stackParent) member->Join(this);
    Arrange();
}

// ---- what it joins

KTEStackable* KTEStackable::GetLastMember() {
    std::erase(stack, nullptr);  // things that were destroyed
    return stack.empty() ? this : stack.back().get();
}

static Rectangle PileArea(const KTEStackable& pile) {
    return KTUtilities::CalculateBoundsFromRenderers(pile.gameObject, KTUtilities::Pictures::All);
}

// Expects the lowest thing of a pile as onto, because the height and the top are read from its
// stack.
bool KTEStackable::CheckStackability(KTEStackable* onto, KTSocket* socket) {
    if (!onto || onto == this || onto->ID != ID || !onto->Enabled() || !onto->canStack) return false;
    auto* top = onto->GetLastMember();
    if (!top->canStackOnTopOfThis) return false;
    // A draggable on the top thing that isn't a member of this pile blocks it.
    for (auto* thing : top->Draggable()->Sprites()->gameObject->AllWithin<KTDraggableObject>()) {
        auto member = thing->Get<KTEStackable>();
        if (!member || member->GetFirstMember() != onto) return false;  // like food on a plate
    }
    // The 2 stands for the two lowest things, which their own lists leave out. A thing carrying 1,
    // put on a pile with 2 above its lowest, gives 1 + 2 + 2 = 5: a limit of 5 allows it, 4
    // doesn't.
    int newHeight = int(stack.size()) + int(onto->stack.size()) + 2;
    if (onto->stackLimit >= 0 && newHeight > onto->stackLimit) return false;
    auto held = onto->Draggable();
    if (held->IsMoving() || held->IsFalling()) return false;
    // A socket that is passed in goes before the one in which the pile lies now. With neither,
    // size doesn't matter.
    Ref<KTSocket> holder = socket ? Ref(socket) : held->CurrentSocketParent();
    return !holder || onto->FitsInto(holder, PileArea(*this).height - stackHeightOffset);
}

bool KTEStackable::FitsInto(KTSocket* socket, float extraHeight) {
    if (!socket->RemoveIfDraggableIsBigger) return true;
    Rectangle pile = PileArea(*this);
    // Half sizes are passed: a pile 2 wide and 3 high with 1 extra gives 1 and 2. The centre stays
    // that of the present pile.
    return socket->IsFitting(Bounds{pile.Center(), {pile.width / 2, (pile.height + extraHeight) / 2, 0}});
}

KTEStackable* KTEStackable::FindBelow() {
    if (!canStack || !Enabled()) return nullptr;
    auto* under = As<Component>(Draggable()->Physics()->IsOverIInput(WorldPosition()));
    auto member = GetAbove<KTEStackable>(under);
    // The sideways distance is measured to the member that was hit, but the lowest thing of its
    // pile is what gets checked and returned.
    if (!member || std::abs(member->WorldPosition().x - WorldPosition().x) > stackCheckDistance) return nullptr;
    auto* lowest = member->GetFirstMember();
    return CheckStackability(lowest) ? lowest : nullptr;
}

void KTEStackable::AimAt(KTEStackable* pile) {
    // A hold reports again and again; the tint is only touched when the target changes.
    if (pileBelowFinger == pile) return;
    pileBelowFinger = pile;
    // The pointer turns into a bool here: a pile tints, null ends the tint.
    Select(pile);
}

void KTEStackable::Select(bool isSelected) {
    auto sprites = Draggable()->Sprites();
    if (isSelected) {
        sprites->TintColors(selectedColor);
        return;
    }
    sprites->ResetColors();
    for (auto& member : stack)  // the pile on it was tinted, too
        if (member) member->Draggable()->Sprites()->ResetColors();
}

void KTEStackable::OnPointerDown(Vector2) {
    if (!stackParent) return;
    // Only this thing leaves. Those above it stay in the pile and move down to close the gap.
    LeaveParent();
    Draggable()->IgnoreSamePositionCheck();  // its old place is in the air
}
void KTEStackable::OnPointerHold(Vector2) { AimAt(FindBelow()); }
void KTEStackable::OnPointerUp(Vector2) {
    // Copied before AimAt clears the field.
    auto pile = pileBelowFinger;
    AimAt(nullptr);
    if (!pile) return;
    After(0, [this, pile] {  // once the finger is done with it, unless a hand has taken it meanwhile
        // The pile is checked again, since it may have been destroyed, filled or moved before this
        // runs.
        if (pile && !Draggable()->HaveASocketParent() && CheckStackability(pile)) AddToStackParent(pile, nullptr, true);
    });
}

void KTEStackable::OnAir() {
    if (auto* onto = FindBelow()) AddToStackParent(onto, nullptr, true);
}

KTEStackable* KTEStackable::AddToStackParent(KTEStackable* parent, KTSocket* socket, bool playSound) {
    auto* lowest = parent ? parent->GetFirstMember() : nullptr;
    // Already in that pile: nothing is moved, and no sound is played.
    if (lowest && stackParent == lowest) return lowest;
    if (!CheckStackability(lowest, socket)) return nullptr;
    // A member has no list of its own, so what this thing carried is handed over in the same
    // order: A with B and C, put on P with Q, gives P the list Q, A, B, C.
    auto pile = std::exchange(stack, {});
    Join(lowest);
    for (auto& member : pile) {
        if (member) {
            member->stackParent = nullptr;
            member->Join(lowest);
        }
    }
    lowest->Arrange();
    if (playSound) {
        if (stackingSound)
            PlaySoundHere(stackingSound);
        else
            KTSoundManager::Instance()->Play(Draggable()->dropSound, 1.f);
    }
    return lowest;
}

// ---- the pile

// Nothing can be put into a dish below others.
bool KTEStackable::IsBuried() { return GetFirstMember()->GetLastMember() != this; }

// Only links the thing and sets no position, so callers run Arrange afterwards. As a child of the
// lowest thing's sprites it moves with the pile, and a kinematic body keeps gravity from pulling
// it out.
void KTEStackable::Join(KTEStackable* lowest) {
    Draggable()->StopFalling();
    stackParent = lowest;
    transform->SetParent(lowest->Draggable()->Sprites()->transform);
    lowest->stack.push_back(this);
    Draggable()->Physics()->SetKinematic(true);
    lowest->OnStack(this);
    lowest->OnStackParent(lowest);
}

void KTEStackable::LeaveParent() {
    auto lowest = stackParent;
    if (!lowest) return;
    Leave();
    lowest->OnUnstackParent(lowest);
}

void KTEStackable::Leave() {
    // Cleared first, so the thing is no longer a member when the pile is arranged and OnUnstack
    // goes out.
    auto lowest = std::exchange(stackParent, nullptr);
    if (!lowest) return;
    std::erase(lowest->stack, this);
    if (!Draggable()->IsMoving() && !Draggable()->HaveASocketParent()) {  // nobody has taken it out already
        transform->SetParent(lowest->transform->Parent());
        Draggable()->Physics()->SetKinematic(false);
    }
    SetScale({1, 1});  // the pile may be lifted, and a little larger
    lowest->Arrange();
    lowest->OnUnstack(this);
}

List<Ref<KTEStackable>> KTEStackable::UnStack(KTEStackable* onlyThis) {
    if (onlyThis) {
        onlyThis->LeaveParent();
        return {onlyThis};
    }
    Ref lowest = GetFirstMember();
    std::erase(lowest->stack, nullptr);  // things that were destroyed
    // A copy, because each Leave erases from the lowest thing's stack. OnUnstackParent then goes
    // out once for the whole pile, not for each member.
    auto leaving = lowest->stack;
    for (auto& member : leaving) member->Leave();
    if (!leaving.empty()) lowest->OnUnstackParent(lowest);
    return leaving;
}

// Puts all things of the pile in their places, where a finger can take each of them alone.
void KTEStackable::Arrange() {
    std::erase(stack, nullptr);
    Vector3 position;
    auto* below = this;
    for (auto& member : stack) {
        if (precisePlacement) {
            // The collider of the thing below is read after that thing got its own place, so the
            // order from below matters. With its edge at 2 and a pivot 0.5 above the member's
            // lowest point, the pivot goes to 2.5 in the world, then into the parent's space.
            auto edge = below->Draggable()->Physics()->DraggableCollider()->GetBounds().Max().y;
            auto feet = member->WorldPosition().y - member->Draggable()->Physics()->getLowestPoint().y;
            position.y =
                member->transform->Parent()->InverseTransformPoint({0, edge + feet, 0}).y + member->stackHeightOffset;
        } else {
            position.y += stackHeightOffset;
        }
        // Sorted by the depth before this thing's own step. With offsets of 0.3 and -0.01, the
        // first gets order 1000 at height 0.3, the second 1010 at 0.6, so higher things are drawn
        // in front.
        member->Draggable()->UpdateSorting(1000 + int(-1000 * position.z), SpriteLayer::S_INTERACTIVE);
        position.z += stackDepthOffset;
        member->transform->SetLocalPosition(position);
        member->Draggable()->ResetTransScaleAndRotationToDefault();
        below = member.get();
    }
}

void KTEStackable::OnDisable() {
    if (!gameObject->ActiveInHierarchy()) return;  // it goes with its object
    if (stackParent) LeaveParent();
}

void KTEStackable::HandleReturned() {
    // A member only takes itself out; its own stack is empty, so the loop below finds nothing. The
    // lowest thing releases all the others, which are then destroyed or dropped.
    if (stackParent) LeaveParent();
    for (auto& member : UnStack()) {
        if (unstackWhenDestroyed)
            member->DestroyMe();
        else
            member->Draggable()->BeginDrop();
    }
}
