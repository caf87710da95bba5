#include "core/objects/draggable.h"
#include "core/objects/free_place.h"
#include "core/objects/scoped_pose.h"
#include "core/objects/socket.h"
#include "engine/scene/frame.h"

// ---- free space

bool KTSocket::IsFitting(const Ref<KTPhysics>& physics) { return IsFitting(physics->DraggableCollider()->GetBounds()); }

bool KTSocket::IsFitting(const Bounds& bounds) {
    ScopedUnitScale natural(transform);
    return IsFitting(bounds, Collider()->GetBounds());
}

bool KTSocket::IsFitting(const Bounds& bounds, const Bounds& myBounds) {
    Vector3 size = bounds.Size();
    Vector3 mySize = myBounds.Size();
    if (socketTag.IsEqual(KTTagsDefinitions::DefaultSocketTags::CharSitArea) && Count() > 0 && objectsSplits >= 2) {
        float seatWidth = mySize.x / objectsSplits;
        for (auto& sitting : socketDraggablesList)
            if (sitting && std::abs(sitting->WorldPosition().x - bounds.center.x) < seatWidth / 2) return false;
        if (seatWidth * (Count() + 1) > mySize.x) return false;
    }
    if (!RemoveIfDraggableIsBigger) return true;
    if (RecieveIfMiddleInside && (bounds.center.x < myBounds.Min().x || bounds.center.x > myBounds.Max().x))
        return false;
    return size.x < mySize.x && size.y < mySize.y;
}

// ---- where a thing stands

// How high the pivot stands above the lowest edge of the colliders, at scale one and in an upright socket.
static float HeightOfPivot(KTDraggableObject* draggable, float rotation) {
    ScopedUnitScale natural(draggable->transform);
    ScopedWorldRotation turned(draggable, rotation);
    auto physics = draggable->Physics();
    float base = std::min(physics->DraggableCollider()->GetBounds().Min().y, physics->SupportBottom());
    return draggable->WorldPosition().y - base;
}

// How far the draggable has to move to be within the socket; null when it is wider.
static std::optional<float> ShiftInside(const Bounds& socket, const Bounds& draggable) {
    if (socket.Size().x < draggable.Size().x) return {};
    float shift = 0;
    if (socket.Min().x > draggable.Min().x) shift += socket.Min().x - draggable.Min().x;
    if (socket.Max().x < draggable.Max().x) shift += socket.Max().x - draggable.Max().x;
    return shift;
}

static float AnchorY(const KTSocket& socket, KTDraggableObject* draggable, const KTSocketTag& tag) {
    return tag.offset.y + (socket.CalcFromBase ? HeightOfPivot(draggable, tag.rotate) : 0);
}

// Where the thing will stand, as seen from its parent. Also mirrors its pictures as the tag says.
Vector2 KTSocket::PositionFor(KTDraggableObject* draggable, const KTSocketTag& tag) {
    float anchorY = AnchorY(*this, draggable, tag);
    if (auto sprites = draggable->Sprites()) sprites->SetMirror(tag.flipping);
    Vector2 position = draggable->LocalPosition();
    if (GoToAnchorX) position.x = tag.offset.x;
    if (GoToAnchorY) position.y = anchorY;
    if (OvverideDraggableLocalPosition) position = OvverideDraggableLocalPosition(position);
    if (MakeShureIsInsideCollider && !GoToAnchorX) {
        ScopedRotation turned(draggable, tag.rotate);
        auto shift = ShiftInside(Collider()->GetBounds(), draggable->Physics()->DraggableCollider()->GetBounds());
        position.x = shift ? position.x + (transform->LossyScale().x < 0 ? -*shift : *shift) : tag.offset.x;
    }
    bool isSwallowed = UpAnimation || animateScale;
    if (maxAcceptedItems == 1 || DiscardLastItem || isSwallowed) return position;
    ScopedRotation turned(draggable, tag.rotate);
    Vector2 present = draggable->LocalPosition();
    bool stoodBeside = isStarting && present.y == position.y && !IsInsideAnother(*draggable);
    if (stoodBeside) return present;
    draggable->SetLocalPosition(position);
    if (IsInsideAnother(*draggable)) {
        Bounds inside = Collider()->GetBounds();
        draggable->SetWorldPosition(PlaceOutside(*draggable, inside.Min().x, inside.Max().x));
        position = draggable->LocalPosition();
    }
    draggable->SetLocalPosition(present);
    return position;
}

void KTSocket::UpdateSorting() {
    RemoveNulls();
    if (!SortingGroup()->Enabled()) return;
    for (int i = 0; i < Count(); ++i) {
        auto& draggable = socketDraggablesList[i];
        draggable->SetSortingLayerID(SortingLayerID());
        if (sensitiveTargets.empty())
            draggable->SetSortingOrder(i + 1);
        else
            draggable->SetLocalPositionZ(0);
    }
}

// ---- people side by side

void KTSocket::SortCharacters() {
    if (maxAcceptedItems >= 0 || objectsSplits == 1) return;
    sortCorutine.Stop();
    sortCorutine = StartRoutine(YSortItems());
}

// Where one person sits: the nearest seat to which nobody else is nearer. seats: the x of each seat's middle.
static float SeatFor(const Ref<KTDraggableObject>& sitting, const std::vector<Ref<KTDraggableObject>>& people,
                     std::vector<float> seats) {
    float x = sitting->WorldPosition().x;
    auto distanceTo = [](float seat, float x) { return std::abs(x - seat); };
    std::ranges::stable_sort(seats, {}, [&](float seat) { return distanceTo(seat, x); });
    for (float seat : seats) {
        bool isTaken = std::ranges::any_of(people, [&](auto& person) {
            return person && person != sitting && distanceTo(seat, person->WorldPosition().x) < distanceTo(seat, x);
        });
        if (!isTaken) return seat;
    }
    return seats.empty() ? x : seats.back();
}

Routine KTSocket::YSortItems() {
    if (Count() == 0) co_return;
    auto people = socketDraggablesList;
    Bounds bounds = Collider()->GetBounds();
    float seatWidth = bounds.Size().x / objectsSplits;
    std::vector<float> seats;
    for (int i = 0; i < objectsSplits; ++i) seats.push_back(bounds.Min().x + seatWidth * (i + 0.5f));

    for (float progress = 0; progress < 1;) {
        std::vector<std::pair<Ref<KTDraggableObject>, float>> assigned;
        for (auto& person : people)
            if (person) assigned.emplace_back(person, SeatFor(person, people, seats));
        progress += Time::Delta() * 2.2f;
        for (auto& [person, seat] : assigned) {
            if (!Contains(person)) continue;
            person->SetWorldPositionX(Lerp(person->WorldPosition().x, seat, progress));
            if (auto* tag = person->CurrentSocketTag(); tag && GoToAnchorY) {
                float y = Lerp(person->LocalPosition().y, AnchorY(*this, person.get(), *tag), progress);
                person->SetLocalPositionY(y);
            }
        }
        co_await NextFrame();
    }
}

// ---- gliding into the socket

// Whether the thing is in the menu strip now, while the socket still keeps its place.
static bool IsAway(const Ref<KTSocket>& socket, const Ref<KTDraggableObject>& draggable) {
    return draggable && socket && socket->Contains(draggable) && !draggable->transform->IsBelow(socket->transform);
}
static Routine ComeBack(Ref<KTSocket> socket, Ref<KTDraggableObject> draggable) {
    draggable->Physics()->DraggableCollider()->SetEnabled(true);
    while (IsAway(socket, draggable)) co_await NextFrame();
    if (draggable && socket && socket->Contains(draggable))
        draggable->Physics()->DraggableCollider()->SetEnabled(false);
}

// A routine without an owner, so that it continues while the socket is switched off.
Routine KTSocket::YSocketEnterAnimation(Ref<KTSocket> socket, Ref<KTDraggableObject> draggable, Vector2 position,
                                        KTSocketTag tag, bool playSound) {
    auto isMoving = [&] { return draggable && socket && !socket->sortCorutine; };
    draggable->Physics()->DraggableCollider()->SetEnabled(false);
    if (socket->UpAnimation) {
        Vector2 from = draggable->LocalPosition(), to{position.x, from.y + socket->UpDistance};
        for (float progress = 0; progress < 1 && isMoving();) {
            if (IsAway(socket, draggable)) {
                co_await ComeBack(socket, draggable);
                continue;
            }
            progress += Time::Delta() * socket->AnimSpeed;
            draggable->SetLocalPosition(Lerp(from, to, progress));
            co_await NextFrame();
        }
        if (draggable && socket) socket->UpdateSorting();
    }
    if (!draggable) co_return;
    Vector2 from = draggable->LocalPosition();
    float fromRotation = draggable->LocalRotation();
    for (float progress = 0; progress < 1 && isMoving();) {
        if (IsAway(socket, draggable)) {
            co_await ComeBack(socket, draggable);
            continue;
        }
        progress += Time::Delta() * socket->AnimSpeed;
        draggable->SetLocalPosition(Lerp(from, position, progress));
        bool isTurned = tag.rotate == draggable->draggableRotation;
        draggable->SetLocalRotation(isTurned ? tag.rotate : LerpAngle(fromRotation, tag.rotate, progress));
        if (socket->animateScale) draggable->SetScale(Lerp(Vector2(1, 1), Vector2(), progress));
        co_await NextFrame();
    }
    if (!draggable) co_return;
    draggable->Physics()->DraggableCollider()->SetEnabled(true);
    if (!socket) co_return;
    socket->UpdateSorting();
    ScopedBool quiet(isQuiet, isQuiet || !playSound);
    if (playSound) socket->PlayReceiveSound(draggable, &tag);
    draggable->ReceivedBySocket(socket, &tag, playSound);
    socket->OnReceivedObject(socket, draggable);
}
