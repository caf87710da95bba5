#include "behaviours/animation/frame_animation.h"
#include "core/objects/spawners.h"

// How things stand in the cupboards, and when new ones come.
namespace {

// Spreads the things in its socket over some points. Each thing goes to the nearest point that has room.
class KTCPreschoolSocketPoints : public KTResponse {
    COMPONENT(KTCPreschoolSocketPoints, KTResponse)
    struct Position {
        RECORD(Position)
        Ref<Transform> transformObject;  // the point; things that stand there are its children
        float zIncrement = 0;
        int maxObjects = 0;
        bool flipX = false;
    };
    List<Position> positions;
    bool calculateFromBase = false;  // things stand on the points with their lower edges

    void WhenLoaded() override {
        for (auto& point : positions) {  // takes the things that stood there when the room was saved
            if (!point.transformObject) continue;
            for (auto* child : point.transformObject->Children()) {
                if (auto thing = child->Get<KTDraggableObject>(); thing && !Socket()->Contains(thing)) {
                    thing->transform->SetParent(transform);
                    Socket()->Receive(thing, KTSocket::Entrance::AtOnce);
                }
            }
        }
        MyInit();
    }

    void MyInit() {  // spreads the things that are below the socket, but at no point yet
        Socket()->ReceiveChildren();
        for (auto list = Socket()->DraggablesList(); auto& thing : list)
            if (thing->transform->Parent() == transform) OnReceivedObject(thing);
    }

    void OnReceivedObject(KTDraggableObject* thing) override {
        if (positions.empty()) return;
        float foot = DistanceToBottom(thing);
        if (auto* point = NearestFreePoint(thing->WorldPosition() - Vector2(0, foot)))
            StandOn(*point, thing, foot);
        else
            Socket()->Discard(thing);
    }

  private:
    const Position* NearestFreePoint(Vector2 position) const {  // null: all are full
        const Position* nearest = nullptr;
        float shortest = 0;
        for (auto& point : positions) {
            if (!point.transformObject || point.transformObject->ChildCount() >= point.maxObjects) continue;
            float distance = (Vector2(point.transformObject->Position()) - position).Length();
            if (!nearest || distance < shortest) {
                nearest = &point;
                shortest = distance;
            }
        }
        return nearest;
    }

    float DistanceToBottom(KTDraggableObject* thing) const {
        if (!calculateFromBase) return 0;
        return thing->WorldPosition().y - thing->Physics()->DraggableCollider()->GetBounds().Min().y;
    }

    void StandOn(const Position& point, KTDraggableObject* thing, float foot) {
        auto* tag = thing->ContainsSocketTag(Socket()->socketTag);
        thing->transform->SetParent(point.transformObject);
        thing->transform->SetLocalPosition((tag ? tag->offset : Vector2()) + Vector2(0, foot));
        thing->SetWorldPositionZ(thing->WorldPosition3().z + point.zIncrement);
        if (!point.flipX) return;
        thing->SetLocalRotation(-thing->LocalRotation());
        thing->SetScale({-thing->Scale().x, thing->Scale().y});
    }
};
DESCRIBE(KTCPreschoolSocketPoints::Position, transformObject, zIncrement, maxObjects, flipX);
DESCRIBE(KTCPreschoolSocketPoints, positions, calculateFromBase);
METHODS(KTCPreschoolSocketPoints, MyInit);

// Draws higher things in front of lower ones, and dishes behind all others.
class KTCPreschoolSortingInSocket : public KTResponse {
    COMPONENT(KTCPreschoolSortingInSocket, KTResponse)
    void OnReceivedObject(KTDraggableObject*) override { StartRoutine(SetOrder()); }
    void OnRemovedObject(KTDraggableObject*) override { StartRoutine(SetOrder()); }

  private:
    Routine SetOrder() {
        co_await FrameEnd();
        for (auto& thing : Socket()->DraggablesList())
            thing->SetSortingOrder(IsDish(thing) ? 0 : int(thing->WorldPosition().y * 100));
    }

    static bool IsDish(const Object* thing) { return NameContains(thing, "dish", Letters::AnyCase); }
};
DESCRIBE(KTCPreschoolSortingInSocket);

// Turns all things that the spawners below this object bring.
class KTCPreschoolSetRotationOnSpawn : public KTBehaviour {
    COMPONENT(KTCPreschoolSetRotationOnSpawn, KTBehaviour)
    float angle = 0;  // degrees

    void Awake() override {  // before the spawners begin
        for (auto* spawner : gameObject->AllWithin<KTConstantSpawner>())
            Listen(spawner->OnDraggableSpawned, &Self::HandleOnSpawn);
    }

  private:
    void HandleOnSpawn(KTDraggableObject* thing) {
        auto look = thing->Sprites();
        if (!look) return;
        Vector3 angles = look->transform->Euler();
        look->transform->SetEuler({angles.x, angles.y, angle});
    }
};
DESCRIBE(KTCPreschoolSetRotationOnSpawn, angle);

// A door. The spawners behind it bring new things only while it is closed.
class KTCPreschoolSpawnOnlyWhenDoorClosed : public KTInteractive {
    COMPONENT(KTCPreschoolSpawnOnlyWhenDoorClosed, KTInteractive)
    List<Ref<KTSpawnerBase>> spawners;

    void WhenLoaded() override {
        auto door = Get<KTEClickObjectAnimation>();
        Listen(door->onStartAnimReached, &Self::Enable);
        SetSpawning(door->IsAtStart());
    }

    void OnPointerDown(Vector2) override { Disable(); }
    void Enable() { SetSpawning(true); }
    void Disable() { SetSpawning(false); }

  private:
    void SetSpawning(bool on) {
        for (auto& spawner : spawners) {
            if (!spawner) continue;
            spawner->SetEnabled(on);
            if (!on) spawner->StopAllRoutines();  // else a spawn that has begun goes on
        }
    }
};
DESCRIBE(KTCPreschoolSpawnOnlyWhenDoorClosed, spawners).NotSaved();
METHODS(KTCPreschoolSpawnOnlyWhenDoorClosed, Enable, Disable);

}  // namespace
