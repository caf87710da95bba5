#pragma once
#include "core/script.h"

// On a socket that takes only the things of a list, each to a place of its own: as the place is turned and sized, the
// thing is, too.
class KTEPositionInSocket : public KTResponse {
    COMPONENT(KTEPositionInSocket, KTResponse)

    struct RGameObjectTransformPair {
        RECORD(RGameObjectTransformPair)
        RGameObject receivedID;
        Ref<Transform> receivedTransform;
    };
    std::vector<RGameObjectTransformPair> rmgList;

    Transform* GetTransformFromRGameObject(const KTDraggableObject* draggable) const;  // null for a stranger

    void Start() override;
    void OnReceivedObject(Object* sender, KTDraggableObject* draggable) override;

  private:
    bool ShouldBeIgnored(KTDraggableObject* draggable, Vector2 position);
};
