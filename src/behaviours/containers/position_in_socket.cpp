#include "core/script.h"

namespace {

// On a socket that only takes the things of a list. Each thing has its own place, and gets the angle and the size of
// that place.
class KTEPositionInSocket : public KTResponse {
    COMPONENT(KTEPositionInSocket, KTResponse)
    struct RGameObjectTransformPair {
        RECORD(RGameObjectTransformPair)
        RGameObject receivedID;
        Ref<Transform> receivedTransform;
    };
    List<RGameObjectTransformPair> rmgList;

    void Start() override {
        for (auto* inside : gameObject->AllWithin<KTDraggableObject>()) OnReceivedObject(inside);
    }

    bool Refuses(KTDraggableObject* thing) override { return !PairOf(thing); }
    void OnReceivedObject(KTDraggableObject* thing) override {
        auto* target = GetTransformFromRGameObject(thing);
        if (!target) return;
        thing->transform->SetPosition(target->Position());
        thing->transform->SetLocalEuler(target->LocalEuler());
        thing->transform->SetLocalScale(target->LocalScale());
    }

    Transform* GetTransformFromRGameObject(const KTDraggableObject* thing) const {  // null: it has no place of its own
        auto* pair = PairOf(thing);
        return pair ? pair->receivedTransform.get() : nullptr;
    }

  private:
    const RGameObjectTransformPair* PairOf(const KTDraggableObject* thing) const {  // null: not in the list
        int id = thing->IdentifierID();
        for (auto& pair : rmgList)
            if (id && pair.receivedID.ID() == id) return &pair;
        return nullptr;
    }
};
DESCRIBE(KTEPositionInSocket::RGameObjectTransformPair, receivedID, receivedTransform);
DESCRIBE(KTEPositionInSocket, rmgList);

// A piece of a puzzle: snaps in near its own place, and otherwise goes back into the box.
class KTEPuzzle : public KTInteractive {
    COMPONENT(KTEPuzzle, KTInteractive)
    Ref<KTSocket> puzzleBoxSocket;
    KTSocketTag puzzleBoxSocketTag;  // how the piece lies in the box

    bool RefusesSocket(KTSocket* socket) override {
        auto places = socket->Get<KTEPositionInSocket>();
        auto* target = places ? places->GetTransformFromRGameObject(Draggable()) : nullptr;
        return target && Distance(WorldPosition(), Vector2(target->Position())) > 1;
    }

    void OnPointerUp(Vector2) override {
        if (puzzleBoxSocket && !Draggable()->HaveASocketParent())
            puzzleBoxSocket->Receive(Draggable(), &puzzleBoxSocketTag);
    }
};
DESCRIBE(KTEPuzzle, puzzleBoxSocket, puzzleBoxSocketTag);

}  // namespace
