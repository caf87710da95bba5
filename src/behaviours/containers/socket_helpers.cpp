/*
 * Puts things into set poses in sockets, and gives a few objects small reactions to what they
 * receive. KTEPositionInSocket looks up a draggable's ID in rmgList; the Transform it finds both
 * lets the socket take the draggable and tells where it ends up. KTEPuzzle uses the same lookup
 * from the side of the piece, to refuse a socket whose place is too far away. The scale and the
 * holder at the end work on their own.
 */
#include "behaviours/containers/data_holder.h"
#include "behaviours/containers/position_in_socket.h"
#include "behaviours/tools/toilet_paper.h"

DESCRIBE(KTEDataHolder, bools, boolsArray, ints, floats, strings, colors, gameObjectsArray);

// -------------------------------------------------------------------------------------------- a place for each thing

DESCRIBE(KTEPositionInSocket::RGameObjectTransformPair, receivedID, receivedTransform);
DESCRIBE(KTEPositionInSocket, rmgList);

void KTEPositionInSocket::Start() {
    Socket()->draggableIgnoreInterogations.Add(this, &Self::ShouldBeIgnored);
    // Draggables that are below this object from the start are put in place as if they had just
    // arrived; those without an entry stay as they are.
    for (auto* inside : gameObject->AllBelow<KTDraggableObject>()) OnReceivedObject(nullptr, inside);
}

Transform* KTEPositionInSocket::GetTransformFromRGameObject(const KTDraggableObject* draggable) const {
    int id = draggable->IdentifierID();
    // The first pair with the ID wins, so a later duplicate has no effect. An ID of 0 matches
    // nothing, not even a pair that also holds 0.
    for (auto& pair : rmgList)
        if (id && pair.receivedID.ID() == id) return pair.receivedTransform;
    return nullptr;
}

bool KTEPositionInSocket::ShouldBeIgnored(KTDraggableObject* draggable, Vector2) {
    return !GetTransformFromRGameObject(draggable);
}

void KTEPositionInSocket::OnReceivedObject(Object*, KTDraggableObject* draggable) {
    auto* place = GetTransformFromRGameObject(draggable);
    if (!place) return;
    // The position is copied in world space, but rotation and scale as local values, so these two
    // also depend on the draggable's parent.
    draggable->transform->SetPosition(place->Position());
    draggable->transform->SetLocalEuler(place->LocalEuler());
    draggable->transform->SetLocalScale(place->LocalScale());
}

namespace {

// A piece of a puzzle: snaps in near its own place, and otherwise goes back into the box.
class KTEPuzzle : public KTInteractive {
    COMPONENT(KTEPuzzle, KTInteractive)
    Ref<KTSocket> puzzleBoxSocket;
    KTSocketTag puzzleBoxSocketTag;  // how it lies in there

    void Awake() override { Draggable()->socketIgnoreInterogations.Add(this, &Self::DistanceIsBiggerThanOne); }
    // True makes the piece ignore the socket: at a distance of 1.2 it is refused, at 0.8 it is
    // not. A socket without places, or without one for this piece, gives false and is not ruled
    // out here.
    bool DistanceIsBiggerThanOne(KTSocket* socket) {
        auto places = socket->Get<KTEPositionInSocket>();
        auto* place = places ? places->GetTransformFromRGameObject(Draggable()) : nullptr;
        return place && Distance(WorldPosition(), Vector2(place->Position())) > 1;
    }
    void OnPointerUp(Object*, Vector2) override {
        if (!Draggable()->HaveASocketParent()) puzzleBoxSocket->Receive(Draggable(), &puzzleBoxSocketTag);
    }
};
DESCRIBE(KTEPuzzle, puzzleBoxSocket, puzzleBoxSocketTag);

// A scale, whose pointer swings out when something is put on it.
class KTEWeight : public KTResponse {
    COMPONENT(KTEWeight, KTResponse)
    RComponent rotateThis;  // the pointer's Transform

    void OnReceivedObject(Object*, KTDraggableObject*) override {
        // The angle itself is the memory: anything but 0 means that the pointer has swung out
        // already, so a further arrival doesn't move it again.
        bool wasThere = Pointer()->LocalEuler().z != 0;  // before a restart
        if (!wasThere) Point(Random::Range(-30, 50));
    }
    void OnRemovedObject(Object*, KTDraggableObject*) override { Point(0); }
    void Point(float degrees) { Pointer()->SetLocalEuler({0, 0, degrees}); }

  private:
    Transform* Pointer() const { return rotateThis.GetTarget<Transform>(); }
};
DESCRIBE(KTEWeight, rotateThis)
.NotSaved();

// At every start it is empty.
class KTEToiletPaperHolder : public PaperHolder {
    COMPONENT(KTEToiletPaperHolder, PaperHolder)
    int remainingPiece = -1;  // kept for rooms that hold it

    void WhenLoaded() override { RemoveRoll(); }
};
DESCRIBE(KTEToiletPaperHolder, paper_spawn, remainingPiece);

}  // namespace
