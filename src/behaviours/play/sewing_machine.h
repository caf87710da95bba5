#pragma once
#include "core/script.h"

// Cloth with the pattern of a doll.
class KTESewingDoll : public KTBehaviour {
    COMPONENT(KTESewingDoll, KTBehaviour)
    Ref<KTDraggableObject> doll;  // inactive while it is only a pattern
    KTSocketTag temp;             // how the doll stands in the place of the cloth

    void SpawnDoll(KTSocket* socket);

    void OnEnable() override { doll->SetActive(false); }
};
