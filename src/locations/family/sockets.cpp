/*
 * Each class here listens to a socket's events and moves, empties, destroys or changes what comes
 * in. Things already in a socket matter as much as new ones, so some classes treat them at load or
 * start. The handlers often move a thing while its own receive event is still running. The order
 * of parenting, removing and receiving inside them therefore matters. Most classes work alone, but
 * the common sockets share one static list.
 */
#include "behaviours/characters/character.h"
#include "behaviours/containers/stackable.h"
#include "behaviours/garden/watering_can.h"
#include "behaviours/pets/pet.h"
#include "behaviours/toolkit/lists.h"
#include "core/game/debug_log.h"
#include "core/game/utilities.h"

// Sockets that treat the things in them in a special way.
namespace {

// A socket with several places, each for a limited number of things. A new thing goes to the nearest free place.
class KTCHomeDetectSocketPositions : public KTBehaviour {
    COMPONENT(KTCHomeDetectSocketPositions, KTBehaviour)
    struct Position {
        RECORD(Position)
        Ref<Transform> transformObject;
        // Added to the depth of the place itself, not to the depth the thing came with.
        float zIncrement = 0;
        // Compared with the number of children of transformObject, so a child that is no draggable
        // takes up room too. At 0 the place never accepts anything.
        int maxObjects = 0;
        bool flipX = false;  // things are mirrored there
    };
    std::vector<Position> positions;
    bool calculateFromBase = false;  // the place is for a thing's lower edge, not for its middle

    // The listener is added before the loop, so that it is already there when the things that lie
    // at the places are received.
    void WhenLoaded() override {
        Listen(Get<KTSocket>()->OnReceivedObject, &Self::HandleReceivedObject);
        for (auto& place : positions) {
            // Only direct children of a place are received. A thing deeper down, such as one
            // inside another thing, stays with its holder.
            for (auto* thing : place.transformObject->gameObject->AllBelow<KTDraggableObject>(Inactive::Include))
                if (thing->transform->Parent() == place.transformObject) Get<KTSocket>()->Receive(thing);
        }
    }

  private:
    // Without positions a thing stays where the socket put it. When every place is full, it is
    // discarded.
    void HandleReceivedObject(Object*, KTDraggableObject* draggable) {
        if (positions.empty()) return;
        // Measured anew at each call: first where the thing was let go, to find the nearest place,
        // and later at the new place, to correct the height.
        auto base = [&] {
            return calculateFromBase ? draggable->Physics()->DraggableCollider()->GetBounds().Min().y
                                     : draggable->WorldPosition().y;
        };
        const Vector2 from{draggable->WorldPosition().x, base()};
        const Position* nearest = nullptr;
        auto distance = [&](const Position& place) {
            return Distance(from, Vector2(place.transformObject->Position()));
        };
        for (auto& place : positions) {
            // A full place is passed over however near it is, and a tie goes to the earlier one.
            // With places at distances 1 (full), 3 and 3, the second is taken.
            if (place.transformObject->ChildCount() < place.maxObjects &&
                (!nearest || distance(place) < distance(*nearest)))
                nearest = &place;
        }
        if (!nearest) {
            Get<KTSocket>()->Discard(draggable);
            return;
        }

        // A thing can bring its own offset for sockets with this tag. Otherwise it sits at the
        // origin of the place.
        auto* tag = draggable->ContainsSocketTag(Get<KTSocket>()->socketTag);
        draggable->transform->SetParent(nearest->transformObject);
        draggable->SetLocalPosition(tag ? tag->offset : Vector2());
        // The local z must be 0 before the next line reads the world z. For a place at z 2 with
        // zIncrement -0.5, the thing ends at 1.5.
        draggable->SetLocalPositionZ(0);
        draggable->SetWorldPositionZ(draggable->WorldPosition3().z + nearest->zIncrement);
        if (nearest->flipX) {
            draggable->SetLocalRotation(-draggable->LocalRotation());
            // The absolute value keeps a thing mirrored that already was: both 1 and -1 become -1.
            draggable->SetScale({-std::abs(draggable->Scale().x), draggable->Scale().y});
        }
        // Lifts the thing by the distance from its lower edge to its position. With the position
        // at 2 and the edge at 1.5, it rises by 0.5. This comes last, because turning the thing
        // can move its lower edge.
        if (calculateFromBase)
            draggable->SetLocalPositionY(draggable->LocalPosition().y + draggable->WorldPosition().y - base());
    }
};
DESCRIBE(KTCHomeDetectSocketPositions::Position, transformObject, zIncrement, maxObjects, flipX);
DESCRIBE(KTCHomeDetectSocketPositions, positions, calculateFromBase);

// A socket that passes each thing on to the nearest plate with room for it.
class KTCHomeAddToPlate : public KTInteractive {
    COMPONENT(KTCHomeAddToPlate, KTInteractive)
    std::vector<Ref<Transform>> positions;  // where plates may be
    std::vector<SensitiveType> plateTags;

    void Start() override {
        if (auto me = Get<KTSocket>()) Listen(me->OnReceivedObject, &Self::Me_OnReceivedObject);
    }

  private:
    void Me_OnReceivedObject(Object*, KTDraggableObject* draggable) {
        Ref<KTSocket> best;
        // Also the limit of the search: a plate at this distance or farther is never chosen.
        float bestDistance = 10000;
        for (auto& place : positions) {
            for (auto* plate : place->gameObject->AllBelow<KTSocket>()) {
                float distance = Distance(draggable->WorldPosition(), plate->WorldPosition());
                bool isPlate = IsListed(plateTags, plate) && plate->Above<KTDraggableObject>();  // no sink or shelf
                const bool isOpen = isPlate && plate->Collider()->Enabled();  // not in the sink, nor behind a door
                if (isOpen && distance < bestDistance && plate->CanRecieve(draggable)) {
                    best = plate;
                    bestDistance = distance;
                }
            }
        }
        auto me = Get<KTSocket>();
        if (!best) {
            me->Discard(draggable);
            return;
        }
        // The thing leaves this socket first, so that two sockets never hold it. If the plate then
        // refuses it, nothing holds it any more and it has to drop.
        me->Remove(draggable);
        if (!best->Receive(draggable)) draggable->BeginDrop();
    }
};
DESCRIBE(KTCHomeAddToPlate, positions, plateTags);

// Sockets of this kind are used on one piece of furniture at a time: when one receives something, those with another
// identifier are emptied.
class KTCHomeCommonSocket : public KTResponse {
    COMPONENT(KTCHomeCommonSocket, KTResponse)
    bool discardAll = false;

    void Start() override { sockets.push_back(Socket()); }
    void OnDestroy() override { std::erase(sockets, Socket()); }
    // discardAll counts only on the socket that receives. The others are emptied whatever their
    // own setting is. Without an identifier on this side nothing happens.
    void OnReceivedObject(Object*, KTDraggableObject*) override {
        auto mine = discardAll ? KTUtilities::GetIdentifier(this) : nullptr;
        if (!mine) return;
        // Goes through a copy, because what is called in the loop may change the list.
        for (auto& other : std::vector(sockets)) {
            auto identifier = GetFrom<KTIdentifier>(other);
            // Sockets without an identifier are left alone, and so is this one, which has its own
            // ID. With two sockets of ID A and one of ID B, a thing put into an A empties only B.
            if (!identifier || identifier->ID == mine->ID) continue;
            for (auto& held : std::vector(other->DraggablesList())) {
                // Characters and pets change their pose while they are still in the socket, before
                // DiscardAll lets them go.
                if (auto character = held->Get<KTECharacterController>()) character->ChangeToStanding();
                if (auto pet = held->Get<KTEPetController>()) pet->ChangeToStanding();
            }
            other->DiscardAll();
        }
    }

  private:
    // Shared by all instances. Each adds its socket in Start and takes it out in OnDestroy.
    static inline std::vector<Ref<KTSocket>> sockets;
};
DESCRIBE(KTCHomeCommonSocket, discardAll)
.NotSaved();

// Things that are put into this socket disappear.
class KTCHomeDestroySocket : public KTResponse {
    COMPONENT(KTCHomeDestroySocket, KTResponse)
    void OnReceivedObject(Object*, KTDraggableObject* draggable) override { StartRoutine(MyReceive(draggable)); }

  private:
    Routine MyReceive(Ref<KTDraggableObject> draggable) {
        // The other listeners to this event can still use the thing until the frame ends. It may
        // be gone by then, hence the check below.
        co_await FrameEnd();
        if (!draggable) co_return;
        Socket()->Remove(draggable);
        draggable->DestroyMe();
    }
};
DESCRIBE(KTCHomeDestroySocket)
.NotSaved();

// A socket that empties the things which are put into it. While they are in there, nothing can be put into them.
class KTCHomeDiscard : public KTResponse {
    COMPONENT(KTCHomeDiscard, KTResponse)
    std::vector<SensitiveType> sockets;           // tags of the inner sockets that are closed
    std::vector<Ref<KTSocket>> draggableSockets;  // those that are closed now

    // A pile can grow or shrink while it lies here, so its stack events close and open sockets as
    // well.
    void OnReceivedObject(Object*, KTDraggableObject* draggable) override {
        Close(draggable);
        auto pile = draggable->Get<KTEStackable>();
        if (pile) {
            Listen(pile->OnStack, &Self::Close);
            Listen(pile->OnUnstack, &Self::Open);
        }
    }

    void OnRemovedObject(Object*, KTDraggableObject* draggable) override {
        auto pile = draggable->Get<KTEStackable>();
        if (pile) {
            Unlisten(pile->OnStack, &Self::Close);
            Unlisten(pile->OnUnstack, &Self::Open);
        }
        // Open looks at the hierarchy, so it frees only the sockets of a thing that is no longer
        // below this object.
        Open();
    }

  private:
    // A socket that is closed twice is listed twice. That does no harm to Open, which tests each
    // entry by itself.
    void Close(Object* thing) {
        for (auto* inner : As<Component>(thing)->gameObject->AllBelow<KTSocket>()) {
            if (!IsListed(sockets, inner)) continue;
            inner->DiscardAll();
            inner->Collider()->SetEnabled(false);
            draggableSockets.push_back(inner);
        }
    }

    void Open() {  // only the sockets of things that have left
        // The test also does the work: a socket still below this object stays listed, one that has
        // left gets its collider back and is dropped, and a destroyed one is just dropped.
        std::erase_if(draggableSockets, [&](auto& inner) {
            if (inner && inner->transform->IsBelow(transform)) return false;
            if (inner) inner->Collider()->SetEnabled(true);
            return true;
        });
    }
};
DESCRIBE(KTCHomeDiscard, sockets, draggableSockets);

// A thing that hangs and can swing. It keeps still while another thing moves to its place on it.
class KTCHomeDisableOnReceiving : public KTBehaviour {
    COMPONENT(KTCHomeDisableOnReceiving, KTBehaviour)
    Ref<KTSocket> mySocket;

    void Start() override {
        if (!mySocket) return;
        Listen(mySocket->OnBeforeReceivedObject, &Self::MySocket_OnBeforeReceivedObject);
        Listen(mySocket->OnReceivedObject, &Self::MySocket_OnReceivedObject);
        // Begins in the resting state, with the body simulated.
        MySocket_OnReceivedObject();
    }

  private:
    void MySocket_OnBeforeReceivedObject() { Simulate(false); }
    void MySocket_OnReceivedObject() { Simulate(true); }
    // Without a clickable object or a body, nothing happens.
    void Simulate(bool on) {
        auto clickable = Get<KTClickableObject>();
        if (auto body = clickable ? clickable->RigidbodyClickable() : nullptr) body->SetSimulated(on);
    }
};
DESCRIBE(KTCHomeDisableOnReceiving, mySocket);

// A place over which a watering can turns its spout to one side.
class KTCHomeFlipWateringCan : public KTBehaviour {
    COMPONENT(KTCHomeFlipWateringCan, KTBehaviour)
    enum class Side : int32_t { Left, Right };
    Side side{};

    void Start() override {
        auto me = Below<KTSocket>();
        if (!me) {
            KTCDebugLogDisplayer::OwnPrinter(gameObject->name + "doesn't have KTSocket! Script turns off.", this);
            SetEnabled(false);
            return;
        }
        me->draggableIgnoreInterogations.Add(this, &Self::Ignores);
        Listen(me->OnDraggableEnterOverMe, &Self::Me_OnDraggableEnterOverMe);
        Listen(me->OnDraggableExitOverMe, &Self::Me_OnDraggableExitOverMe);
    }

  private:
    // True for everything but watering cans.
    bool Ignores(KTDraggableObject* draggable, Vector2) { return !draggable->Get<KTEWateringCan>(); }
    void Me_OnDraggableEnterOverMe(Object*, KTDraggableObject* draggable, Vector2) { Turn(draggable, side); }
    // On leaving, the can is turned to the opposite of side, whichever way it faced when it came.
    void Me_OnDraggableExitOverMe(Object*, KTDraggableObject* draggable, Vector2) {
        Turn(draggable, side == Side::Left ? Side::Right : Side::Left);
    }

    static void Turn(KTDraggableObject* draggable, Side to) {
        auto can = draggable->Get<KTEWateringCan>();
        // The sign of wateringPoint.x tells where the spout is: negative is left. A can that
        // already faces the right way is not mirrored again. Turned to the left, 0.4 becomes -0.4,
        // and a second call stops here.
        if (!can || (to == Side::Left ? can->wateringPoint.x <= 0 : can->wateringPoint.x >= 0)) return;
        auto mirror = [](Transform* part, bool itself) {
            Vector3 place = part->LocalPosition();
            Vector3 scale = part->LocalScale();
            part->SetLocalPosition({-place.x, place.y, place.z});
            if (itself) part->SetLocalScale({-scale.x, scale.y, scale.z});
        };
        // The pictures are mirrored one by one, so the scale of the thing itself stays as it was.
        // The target point only moves across and keeps its scale.
        for (auto* picture : draggable->Sprites()->transform->Children()) mirror(picture, true);
        if (can->targetPoint) mirror(can->targetPoint->transform, false);
        can->wateringPoint.x *= -1;
        // The tilts change sign with the spout, so that the can leans to its new side: 20 becomes
        // -20.
        can->startTilt *= -1;
        can->endTilt *= -1;
    }
};
DESCRIBE(KTCHomeFlipWateringCan, side);
ENUM(KTCHomeFlipWateringCan::Side, Left, Right)

}  // namespace
