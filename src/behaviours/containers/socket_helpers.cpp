#include "behaviours/containers/data_holder.h"
#include "behaviours/containers/position_in_socket.h"
#include "behaviours/tools/toilet_paper.h"

DESCRIBE(KTEDataHolder, bools, boolsArray, ints, floats, strings, colors, gameObjectsArray);

// -------------------------------------------------------------------------------------------- a place for each thing

DESCRIBE(KTEPositionInSocket::RGameObjectTransformPair, receivedID, receivedTransform);
DESCRIBE(KTEPositionInSocket, rmgList);

void KTEPositionInSocket::Start() {
    Socket()->draggableIgnoreInterogations.Add(this, &Self::ShouldBeIgnored);
    for (auto* inside : gameObject->AllBelow<KTDraggableObject>()) OnReceivedObject(nullptr, inside);
}

Transform* KTEPositionInSocket::GetTransformFromRGameObject(const KTDraggableObject* draggable) const {
    int id = draggable->IdentifierID();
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

    void OnReceivedObject(Object*, KTDraggableObject*) override { Point(Random::Range(-30, 50)); }
    void OnRemovedObject(Object*, KTDraggableObject*) override { Point(0); }
    void Point(float degrees) { rotateThis.GetTarget<Transform>()->SetLocalEuler({0, 0, degrees}); }
};
DESCRIBE(KTEWeight, rotateThis)
.NotSaved();

// Takes a full roll of paper, from which sheets can be torn until its empty core drops out.
class KTEToiletPaperHolder : public KTResponse {
    COMPONENT(KTEToiletPaperHolder, KTResponse)
    Ref<KTClickSpawner> paper_spawn;  // the sheets of the roll in it
    int remainingPiece = -1;          // kept for rooms that hold it

    void Start() override {
        _full = Below<SpriteRenderer>(Inactive::Include);
        RemoveRoll();
    }
    void OnBeforeReceivedObject(Object*, KTDraggableObject* draggable) override {
        auto roll = draggable->Get<KTEToiletPaper>();
        if (!roll || roll->isEmpty) Socket()->DiscardAll();
    }
    void OnReceivedObject(Object*, KTDraggableObject* draggable) override {
        AddRoll(*draggable->Get<KTEToiletPaper>());
    }

  private:
    void AddRoll(KTEToiletPaper& roll) {
        _full->SetSprite(roll.holderSprite);
        _full->SetEnabled(true);
        Free(roll, false);
        paper_spawn = roll.spawner;
        paper_spawn->SetCollider(true);
        maxPiece = paper_spawn->AvailItemsCount();
        Listen(paper_spawn->OnDraggableSpawned, &Self::HandleSpawn);
    }
    void HandleSpawn(Object*, KTDraggableObject* sheet) {
        sheet->Physics()->SetKinematic(false);
        if (--maxPiece == 0) RemoveRoll();
    }
    void RemoveRoll() {
        _full->SetEnabled(false);
        if (paper_spawn) {
            Unlisten(paper_spawn->OnDraggableSpawned, &Self::HandleSpawn);
            paper_spawn->SetCollider(false);
            paper_spawn = nullptr;
        }
        auto roll = Below<KTEToiletPaper>();
        if (!roll) return;
        Free(*roll, true);
        roll->ChangeToEmpty();
        Socket()->Discard(roll->Draggable());
    }
    // Either the holder can be touched, or its roll.
    void Free(KTEToiletPaper& roll, bool on) {
        roll.Draggable()->Sprites()->MainSprite()->SetEnabled(on);
        roll.Draggable()->SetEnabled(on);
        roll.SetCollider(on);
        Socket()->SetEnabled(on);
        SetCollider(on);
    }

    Ref<SpriteRenderer> _full;  // the roll as it hangs here
    int maxPiece = 0;           // sheets left
};
DESCRIBE(KTEToiletPaperHolder, paper_spawn, remainingPiece);

}  // namespace
