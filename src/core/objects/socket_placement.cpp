/*
 * Tests whether a thing has room in a socket, works out where it will stand, and moves it there
 * over several frames. PositionFor works in local positions, so the thing must already be below
 * its socket or target when it is called; its result is where the glide ends. A glide closes with
 * the same notifications as an entry without gliding, and FinishAll brings waiting arrivals to
 * that end at once. Seat sorting runs as a separate routine, and a glide stops moving its thing
 * while the socket's sortCorutine is active. Several measurements turn or rescale an object
 * briefly through scoped helpers, so the bounds must be read while those helpers are alive.
 */
#include "core/objects/arrivals.h"
#include "core/objects/draggable.h"
#include "core/objects/scoped_pose.h"
#include "core/objects/socket.h"
#include "core/objects/visible_place.h"
#include "engine/scene/frame.h"

// ---- free space

bool KTSocket::IsFitting(KTDraggableObject* thing, const KTSocketTag& tag) {
    RemoveNulls();
    // A long thing that lies flat in here needs other room than when it is held upright, so its
    // bounds are read in the tag's rotation.
    ScopedRotation turned(thing, tag.rotate);
    return IsFitting(thing->Physics());
}

bool KTSocket::IsFitting(const Ref<KTPhysics>& physics) { return IsFitting(physics->DraggableCollider()->GetBounds()); }

bool KTSocket::IsFitting(const Bounds& bounds) {
    if (!Collider()) return true;  // only scripts put things in, and it has no size
    // The thing's bounds were taken by the caller, before this line; only the socket's own
    // collider is measured at unit scale.
    ScopedUnitScale natural(transform);
    return IsFitting(bounds, Collider()->GetBounds());
}

bool KTSocket::IsFitting(const Bounds& bounds, const Bounds& myBounds) {
    Vector3 size = bounds.Size();
    Vector3 mySize = myBounds.Size();
    // With a width of 6 and 3 splits a seat is 2 wide: a newcomer 0.9 from a sitting person is
    // refused, one at a distance of 1 is not. The count test below then refuses a fourth person,
    // because 2 * 4 > 6.
    if (socketTag.IsEqual(KTTagsDefinitions::DefaultSocketTags::CharSitArea) && Count() > 0 && objectsSplits >= 2) {
        float seatWidth = mySize.x / objectsSplits;
        for (auto& sitting : socketDraggablesList)
            // Half a seat, because a free seat between two people is only one seat away from both.
            if (sitting && std::abs(sitting->WorldPosition().x - bounds.center.x) < seatWidth / 2) return false;
        if (seatWidth * (Count() + 1) > mySize.x) return false;
    }
    // Without this option size never matters, and RecieveIfMiddleInside has no effect either.
    if (!RemoveIfDraggableIsBigger) return true;
    if (RecieveIfMiddleInside && (bounds.center.x < myBounds.Min().x || bounds.center.x > myBounds.Max().x))
        return false;
    // Strictly smaller on both axes: a thing exactly as wide or as high as the socket is refused.
    return size.x < mySize.x && size.y < mySize.y;
}

// ---- where a thing stands

// How high the pivot stands above the lowest edge of the colliders, at scale one and in an upright socket.
static float HeightOfPivot(KTDraggableObject* thing, float rotation) {
    ScopedUnitScale natural(thing->transform);
    ScopedEuler turned(thing->transform, {0, 0, rotation});
    auto physics = thing->Physics();
    float base = std::min(physics->DraggableCollider()->GetBounds().Min().y, physics->SupportBottom());
    return thing->WorldPosition().y - base;
}

// How far the thing has to move to be within the socket; null when it is wider.
static std::optional<float> ShiftInside(const Bounds& socket, const Bounds& thing) {
    // When the thing is no wider than the socket, at most one of the two corrections below
    // applies. A socket from 0 to 10 and a thing from 8 to 11 give -1.
    if (socket.Size().x < thing.Size().x) return {};
    float shift = 0;
    if (socket.Min().x > thing.Min().x) shift += socket.Min().x - thing.Min().x;
    if (socket.Max().x < thing.Max().x) shift += socket.Max().x - thing.Max().x;
    return shift;
}

static float AnchorY(const KTSocket& socket, KTDraggableObject* thing, const KTSocketTag& tag) {
    return tag.offset.y + (socket.CalcFromBase ? HeightOfPivot(thing, tag.rotate) : 0);
}

// Where the thing will stand, as seen from its parent. Also mirrors its pictures as the tag says.
Vector2 KTSocket::PositionFor(KTDraggableObject* thing, const KTSocketTag& tag) {
    // The steps build on each other: the tag's offset replaces the dropped position, then the
    // script's override may change it, then the result is kept inside the collider and away from
    // neighbours.
    float anchorY = AnchorY(*this, thing, tag);
    if (auto sprites = thing->Sprites()) sprites->SetMirror(tag.flipping);
    Vector2 position = thing->LocalPosition();
    if (GoToAnchorX) position.x = tag.offset.x;
    if (GoToAnchorY) position.y = anchorY;
    if (OvverideDraggableLocalPosition) position = OvverideDraggableLocalPosition(position);
    if (MakeShureIsInsideCollider && !GoToAnchorX && Collider()) {
        ScopedRotation turned(thing, tag.rotate);
        auto shift = ShiftInside(Collider()->GetBounds(), thing->Physics()->DraggableCollider()->GetBounds());
        // The shift is measured in the world, so its sign turns round below a mirrored socket. A
        // thing too wide to fit goes to the tag's offset instead.
        position.x = shift ? position.x + (transform->LossyScale().x < 0 ? -*shift : *shift) : tag.offset.x;
    }
    bool isSwallowed = UpAnimation || animateScale;
    // Neighbours matter only where several things stay side by side; a swallowed thing or a lone
    // one needs no search.
    if (maxAcceptedItems == 1 || DiscardLastItem || isSwallowed || !Collider()) return position;
    ScopedRotation turned(thing, tag.rotate);
    Vector2 currentPosition = thing->LocalPosition();
    // Things that already stood properly when the scene started keep their exact place, so loading
    // doesn't push them about.
    bool stoodBeside = isStarting && currentPosition.y == position.y && !IsInsideAnother(*thing);
    if (stoodBeside) return currentPosition;
    // The thing is moved to the planned place only to test it against its neighbours. It is put
    // back below, because a glide starts from where it is now.
    thing->SetLocalPosition(position);
    if (IsInsideAnother(*thing)) {
        Bounds inside = Collider()->GetBounds();
        thing->SetWorldPosition(FindPlaceOutsideOthers(*thing, inside.Min().x, inside.Max().x));
        position = thing->LocalPosition();
    }
    thing->SetLocalPosition(currentPosition);
    return position;
}

void KTSocket::UpdateSorting() {
    RemoveNulls();
    if (!SortingGroup()->Enabled()) return;
    for (int i = 0; i < Count(); ++i) {
        auto& thing = socketDraggablesList[i];
        thing->SetSortingLayerID(SortingLayerID());
        // The oldest thing gets order 1, the third one 3. In a socket with targets the order is
        // left alone and only the depth is reset.
        if (sensitiveTargets.empty())
            thing->SetSortingOrder(i + 1);
        else
            thing->SetLocalPositionZ(0);
    }
}

// ---- people side by side

void KTSocket::SortCharacters() {
    if (maxAcceptedItems >= 0 || objectsSplits == 1) return;
    // Two routines at once would pull the same people in different directions.
    sortCorutine.Stop();
    sortCorutine = StartRoutine(YSortItems());
}

// Where one person sits: the nearest seat to which nobody else is nearer. seats: the x of each seat's middle.
static float SeatFor(const Ref<KTDraggableObject>& sitting, const List<Ref<KTDraggableObject>>& people,
                     List<float> seats) {
    // With seats at 1, 3 and 5 and people at 2.8 and 3.4, the first gets 3. For the second, 3 is
    // taken, but 5 is nearer to them (1.6) than to the first (2.2), so they get 5. Equal distances
    // don't count as taken.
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
    if (Count() == 0 || !Collider()) co_return;
    // A copy, because people may enter or leave the socket while this routine waits between
    // frames.
    auto people = socketDraggablesList;
    Bounds bounds = Collider()->GetBounds();
    float seatWidth = bounds.Size().x / objectsSplits;
    List<float> seats;
    // A collider from -3 to 3 with 3 splits gives the seat middles -2, 0 and 2.
    for (int i = 0; i < objectsSplits; ++i) seats.push_back(bounds.Min().x + seatWidth * (i + 0.5f));

    for (float progress = 0; progress < 1;) {
        List<std::pair<Ref<KTDraggableObject>, float>> assigned;
        for (auto& person : people)
            if (person) assigned.emplace_back(person, SeatFor(person, people, seats));
        // Reaches one after about 0.45 seconds. Seats are assigned anew in each frame, before
        // anybody moves, so that all choices in a frame rest on the same positions.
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
static bool IsAway(const Ref<KTSocket>& socket, const Ref<KTDraggableObject>& thing) {
    return thing && socket && socket->Contains(thing) && !thing->transform->IsWithin(socket->transform);
}
static Routine ComeBack(Ref<KTSocket> socket, Ref<KTDraggableObject> thing) {
    // In the strip a finger must be able to take the thing. Once it is back and still in the
    // socket, it becomes untouchable again for the rest of the glide.
    thing->Physics()->DraggableCollider()->SetEnabled(true);
    while (IsAway(socket, thing)) co_await NextFrame();
    if (thing && socket && socket->Contains(thing)) thing->Physics()->DraggableCollider()->SetEnabled(false);
}

bool Arrival::FinishAll() {
    // Each copied function carries its own captures, so it can run even if its arrival is gone by
    // then.
    List<std::function<void()>> calls;  // they may destroy the objects in the list
    for (auto* arrival : All()) calls.push_back(arrival->finish);
    for (auto& finish : calls) RunGuarded(nullptr, "an arrival", finish);
    return !calls.empty();
}

// A routine without an owner, so that it continues while the socket is switched off.
Routine KTSocket::YSocketEnterAnimation(Ref<KTSocket> socket, Ref<KTDraggableObject> thing, Vector2 position,
                                        KTSocketTag tag, bool playSound) {
    // Checked again after each wait, since the thing or the socket may have been destroyed
    // meanwhile. Seat sorting also ends the movement, because it sets positions itself.
    auto isMoving = [&] { return thing && socket && !socket->sortCorutine; };
    // The shortcut to the end of the glide. It does nothing for a thing that has left the socket
    // or is in the menu strip, and it applies the final zero scale that shrinking would have
    // reached.
    Arrival arrival([=] {
        if (!thing || !socket || !socket->Contains(thing) || IsAway(socket, thing)) return;
        thing->StopEnterAnimation();
        if (socket->animateScale) thing->SetScale({});
        ScopedBool quiet(isQuiet, isQuiet || !playSound);
        socket->PutInPlace(thing, tag, position, playSound);
    });
    thing->Physics()->DraggableCollider()->SetEnabled(false);
    if (socket->UpAnimation) {
        // From (0, 0) to a place at (3, -1) with UpDistance 2, the thing first rises to (3, 2) and
        // then sinks straight down.
        Vector2 startPosition = thing->LocalPosition(),
                liftedPosition{position.x, startPosition.y + socket->UpDistance};
        for (float progress = 0; progress < 1 && isMoving();) {
            if (IsAway(socket, thing)) {
                co_await ComeBack(socket, thing);
                continue;
            }
            // AnimSpeed is progress per second: at 1 each leg takes a second, so a lifted thing
            // needs two. Time spent in the menu strip doesn't count.
            progress += Time::Delta() * socket->AnimSpeed;
            thing->SetLocalPosition(Lerp(startPosition, liftedPosition, progress));
            co_await NextFrame();
        }
        if (thing && socket) socket->UpdateSorting();
    }
    if (!thing) co_return;
    Vector2 startPosition = thing->LocalPosition();
    float startRotation = thing->LocalRotation();
    for (float progress = 0; progress < 1 && isMoving();) {
        if (IsAway(socket, thing)) {
            co_await ComeBack(socket, thing);
            continue;
        }
        progress += Time::Delta() * socket->AnimSpeed;
        thing->SetLocalPosition(Lerp(startPosition, position, progress));
        // A thing whose draggableRotation equals the tag's takes that angle at once; others turn
        // gradually.
        bool isTurned = tag.rotate == thing->draggableRotation;
        thing->SetLocalRotation(isTurned ? tag.rotate : LerpAngle(startRotation, tag.rotate, progress));
        if (socket->animateScale) thing->SetScale(Lerp(Vector2(1, 1), Vector2(), progress));
        co_await NextFrame();
    }
    if (IsAway(socket, thing)) co_await ComeBack(socket, thing);  // they take their pose when they are back
    if (!thing) co_return;
    // Comes before the check of the socket, so that a thing whose socket was destroyed on the way
    // can be touched again.
    thing->Physics()->DraggableCollider()->SetEnabled(true);
    if (!socket) co_return;
    socket->UpdateSorting();
    // TakeIn's own quiet scope ended when it returned, long before the glide did, so silence has
    // to be set again for the listeners called here.
    ScopedBool quiet(isQuiet, isQuiet || !playSound);
    if (playSound) socket->PlayReceiveSound(thing, &tag);
    thing->ReceivedBySocket(socket, &tag, playSound);
    socket->OnReceivedObject(socket, thing);
}

void KTUtilities::SocketTagTransform(KTSocket* socket, KTDraggableObject* thing, bool disableDragCollider) {
    if (!socket || !thing) return;
    if (disableDragCollider) thing->Physics()->DraggableCollider()->SetEnabled(false);
    auto* tag = thing->ContainsSocketTag(socket->socketTag);
    if (!tag) {
        LogError("Something gone horribly wrong with KTUtilities.SocketTagTransform(socket, draggable) on " +
                 thing->GetName());
        return;
    }
    Vector2 position = thing->LocalPosition();
    Vector2 offset = tag->offset;
    // Measured from the support's bottom in the thing's present pose, before the tag's rotation is
    // applied. With offset 0.5, pivot at 3 and bottom at 2.2, the result is 1.3.
    if (socket->CalcFromBase) offset.y += thing->WorldPosition().y - thing->Physics()->SupportBottom();
    if (socket->GoToAnchorX) position.x = offset.x;
    if (socket->GoToAnchorY) position.y = offset.y;
    thing->SetLocalPosition(position);
    thing->SetLocalRotation(tag->rotate);
    thing->Sprites()->SetMirror(tag->flipping);
}
