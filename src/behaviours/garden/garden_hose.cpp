#include "behaviours/toolkit/reach.h"
#include "core/script.h"
#include "engine/particles/particle_system.h"

namespace {

// The nozzle of a garden hose, which reaches only so far. It sprays while a finger holds it, and then goes back into
// its holder.
class KTEFullHose : public KTInteractive {
    COMPONENT(KTEFullHose, KTInteractive)
    Ref<Transform> maxPoints, minPoints;  // corners of the area that it reaches
    KTSocketTag hoseSocketTag;
    Ref<ParticleSystem> ps;
    RComponent hoseSocket;

    void OnPointerDown(Vector2) override {
        if (ps) ps->Play();
    }

    void OnPointerHold(Vector2) override { SetWorldPosition(ClampToReach(minPoints, maxPoints, WorldPosition())); }
    void OnPointerUp(Vector2) override {
        if (ps) ps->Stop();
        if (auto holder = hoseSocket.GetTarget<KTSocket>()) holder->Receive(Draggable(), &hoseSocketTag);
    }
};
DESCRIBE(KTEFullHose, maxPoints, minPoints, hoseSocketTag, ps, hoseSocket);

// A coiled hose. On the tap it disappears, and the connected hose appears there instead.
class KTECircleHose : public KTInteractive {
    COMPONENT(KTECircleHose, KTInteractive)
    KTSocketTag hoseTapSocket;
    RComponent hose, click;  // the connected hose; the switch of the tap
    RGameObject hoseEnd;

    void OnOverSocketHold(KTSocket* socket) override {
        if (socket->socketTag == hoseTapSocket.socketTag) SetWorldPosition(socket->WorldPosition());
    }

    void OnOverSocketRecieve(KTSocket* socket) override {
        if (socket->socketTag != hoseTapSocket.socketTag) return;
        SetActive(false);
        for (auto* part : {&hose, &click})
            if (part->IsAssigned()) part->target->gameObject->SetActive(true);
        SetShown(hoseEnd, true);
    }
};
DESCRIBE(KTECircleHose, hoseTapSocket, hose, click, hoseEnd);

}  // namespace
