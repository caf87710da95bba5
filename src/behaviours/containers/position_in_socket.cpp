#include "behaviours/containers/position_in_socket.h"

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

}  // namespace
