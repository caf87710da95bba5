#include "core/objects/draggable.h"
#include "core/objects/free_place.h"
#include "core/objects/socket.h"
#include "core/objects/unit_scale.h"
#include "engine/scene/frame.h"

// --------------------------------------------------------------------------------------------------------- free space

bool KTSocket::IsFitting(const Ref<KTPhysics>& physics) { return IsFitting(physics->DraggableCollider()->GetBounds()); }

bool KTSocket::IsFitting(const Bounds& bounds) {
    ScopedUnitScale natural(transform);
    return IsFitting(bounds, Collider()->GetBounds());
}

bool KTSocket::IsFitting(const Bounds& bounds, const Bounds& myBounds) {
    Vector3 size = bounds.Size();
    Vector3 mySize = myBounds.Size();
    if (socketTag.IsEqual(KTTagsDefinitions::DefaultSocketTags::CharSitArea) && Count() > 0 && objectsSplits >= 2) {
        float placeWidth = mySize.x / objectsSplits;
        for (auto& sitting : socketDraggablesList)
            if (sitting && std::abs(sitting->WorldPosition().x - bounds.center.x) < placeWidth / 2) return false;
        if (placeWidth * (Count() + 1) > mySize.x) return false;
    }
    if (!RemoveIfDraggableIsBigger) return true;
    if (RecieveIfMiddleInside && (bounds.center.x < myBounds.Min().x || bounds.center.x > myBounds.Max().x))
        return false;
    return size.x < mySize.x && size.y < mySize.y;
}

// ----------------------------------------------------------------------------------------------- the place of a thing

// How high the pivot stands above the lowest edge of the colliders, at scale one and in an upright socket.
static float HeightOfPivot(KTDraggableObject* draggable, float rotation) {
    ScopedUnitScale natural(draggable->transform);
    Vector3 euler = draggable->transform->LocalEuler();
    draggable->SetWorldRotation(rotation);
    auto physics = draggable->Physics();
    float base = std::min(physics->DraggableCollider()->GetBounds().Min().y, physics->SupportBottom());
    float height = draggable->WorldPosition().y - base;
    draggable->transform->SetLocalEuler(euler);
    return height;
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

Vector2 KTSocket::PlaceFor(KTDraggableObject* draggable, const KTSocketTag& tag) {
    float anchorY = AnchorY(*this, draggable, tag);
    if (auto sprites = draggable->Sprites()) sprites->SetMirror(tag.flipping);
    Vector2 place = draggable->LocalPosition();
    if (GoToAnchorX) place.x = tag.offset.x;
    if (GoToAnchorY) place.y = anchorY;
    if (OvverideDraggableLocalPosition) place = OvverideDraggableLocalPosition(place);
    if (MakeShureIsInsideCollider && !GoToAnchorX) {
        ScopedRotation turned(draggable, tag.rotate);
        auto shift = ShiftInside(Collider()->GetBounds(), draggable->Physics()->DraggableCollider()->GetBounds());
        place.x = shift ? place.x + (transform->LossyScale().x < 0 ? -*shift : *shift) : tag.offset.x;
    }
    bool isSwallowed = UpAnimation || animateScale;
    if (maxAcceptedItems == 1 || DiscardLastItem || isSwallowed) return place;
    ScopedRotation turned(draggable, tag.rotate);
    Vector2 from = draggable->LocalPosition();
    bool stoodBeside = isStarting && from.y == place.y && !IsInsideAnother(*draggable);
    if (stoodBeside) return from;
    draggable->SetLocalPosition(place);
    if (IsInsideAnother(*draggable)) {
        Bounds inside = Collider()->GetBounds();
        draggable->SetWorldPosition(PlaceOutside(*draggable, inside.Min().x, inside.Max().x));
        place = draggable->LocalPosition();
    }
    draggable->SetLocalPosition(from);
    return place;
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

// ------------------------------------------------------------------------------------------------ people side by side

void KTSocket::SortCharacters() {
    if (maxAcceptedItems >= 0 || objectsSplits == 1) return;
    sortCorutine.Stop();
    sortCorutine = StartRoutine(YSortItems());
}

// The index of the nearest position; -1 when there is none.
static int GetClosest(const std::vector<float>& positions, float x) {
    int closest = -1;
    for (int i = 0; i < int(positions.size()); ++i)
        if (closest < 0 || std::abs(positions[i] - x) < std::abs(positions[closest] - x)) closest = i;
    return closest;
}

// The place of one person who sits here: the nearest one to which nobody else is nearer.
static float PlaceOf(const Ref<KTDraggableObject>& sitting, const std::vector<Ref<KTDraggableObject>>& people,
                     std::vector<float> places) {
    float x = sitting->WorldPosition().x;
    float place = x;
    while (!places.empty()) {
        int closest = GetClosest(places, x);
        place = places[closest];
        bool isTaken = std::ranges::any_of(people, [&](auto& person) {
            return person && person != sitting && std::abs(person->WorldPosition().x - place) < std::abs(x - place);
        });
        if (!isTaken) break;
        places.erase(places.begin() + closest);
    }
    return place;
}

Routine KTSocket::YSortItems() {
    if (Count() == 0) co_return;
    auto sitting = socketDraggablesList;
    Bounds bounds = Collider()->GetBounds();
    float placeWidth = bounds.Size().x / objectsSplits;
    std::vector<float> places;
    for (int i = 0; i < objectsSplits; ++i) places.push_back(bounds.Min().x + placeWidth * (i + 0.5f));

    for (float progress = 0; progress < 1;) {
        std::vector<std::pair<Ref<KTDraggableObject>, float>> assigned;
        for (auto& draggable : sitting)
            if (draggable) assigned.emplace_back(draggable, PlaceOf(draggable, sitting, places));
        progress += Time::Delta() * 2.2f;
        for (auto& [draggable, x] : assigned) {
            if (!Contains(draggable)) continue;
            draggable->SetWorldPositionX(Lerp(draggable->WorldPosition().x, x, progress));
            if (auto* tag = draggable->CurrentSocketTag(); tag && GoToAnchorY) {
                Vector2 place = draggable->LocalPosition();
                draggable->SetLocalPosition({place.x, Lerp(place.y, AnchorY(*this, draggable.get(), *tag), progress)});
            }
        }
        co_await NextFrame();
    }
}

// ----------------------------------------------------------------------------------------- gliding into the socket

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
Routine KTSocket::YSocketEnterAnimation(Ref<KTSocket> socket, Ref<KTDraggableObject> draggable, Vector2 offset,
                                        KTSocketTag tag, bool playSound) {
    auto isMoving = [&] { return draggable && socket && !socket->sortCorutine; };
    draggable->Physics()->DraggableCollider()->SetEnabled(false);
    if (socket->UpAnimation) {
        Vector2 from = draggable->LocalPosition(), to{offset.x, from.y + socket->UpDistance};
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
        draggable->SetLocalPosition(Lerp(from, offset, progress));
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
