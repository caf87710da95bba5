#include "behaviours/toolkit/reach.h"
#include "engine/object/unused_fields.h"
#include "engine/particles/particle_system.h"

// The hose outside.
namespace {

// The nozzle of a hose. It sprays while it is held, splashes at a tap, and can't go further than the hose reaches.
class KTCAirportFullHosedaat : public KTInteractive {
    COMPONENT(KTCAirportFullHosedaat, KTInteractive)
    Ref<Transform> maxPoints, minPoints;  // the corners of the area in which the nozzle can be
    Ref<ParticleSystem> ps;

    void OnTapped(Vector2) override {
        if (ps && ps->loop) ps->Emit(12);
    }

    void OnPointerDown(Vector2) override {
        if (ps) ps->Play();
    }

    void OnPointerHold(Vector2) override {
        if (maxPoints && minPoints) SetWorldPosition(ClampToReach(minPoints, maxPoints, WorldPosition()));
    }

    void OnPointerUp(Vector2) override {
        if (ps && ps->loop) ps->Stop();  // a single splash ends by itself
        if (auto body = Get<Rigidbody2D>()) body->SetDrag(1.5f);
    }
};
DESCRIBE_WITH_UNUSED(KTCAirportFullHosedaat, maxPoints, minPoints, UNUSED_FIELD(KTSocketTag, hoseSocketTag), ps);

// One thing belongs to this socket. Wherever this thing is let go, it comes back.
class KTCAirportBindToSocket : public KTBehaviour {
    COMPONENT(KTCAirportBindToSocket, KTBehaviour)
    Ref<KTDraggableObject> bindedItem;

    void WhenLoaded() override {
        if (bindedItem) Listen(bindedItem->OnPointerUp, &Self::HandleBindedItemRecovery);
    }

    void WhenPaused() override { HandleBindedItemRecovery(); }

  private:
    void HandleBindedItemRecovery() {
        auto home = Get<KTSocket>();
        if (!bindedItem || !home || home->Contains(bindedItem)) return;
        bindedItem->LeaveSocket();
        bindedItem->StopFalling();
        if (!home->Receive(bindedItem)) bindedItem->BeginDrop();
    }
};
DESCRIBE(KTCAirportBindToSocket, bindedItem);

}  // namespace
