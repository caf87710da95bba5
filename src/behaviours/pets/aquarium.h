#pragma once
#include "core/script.h"

// A fish of the aquarium: swims there to and fro, and goes back into it when it is put down elsewhere.
class KTCHomeFish : public KTInteractive {
    COMPONENT(KTCHomeFish, KTInteractive)

    Vector2 speedIntervall;  // units a frame, from and to
    Ref<KTSocket> aquariumSocket;
    bool isMoving = false;

    void Activate();  // while its room is seen
    void Deactivate();

    void Start() override;
    void OnPointerDown(Object* sender, Vector2 position) override;
    void OnPointerUp(Object* sender, Vector2 position) override;
    void OnGroundDroped(Object* sender, const Collision2D& collision) override;
    void OnGroundPlaced(Object* sender, Collider2D* surface) override;
    void OnOverSocketRecieve(Object* sender, KTSocket* socket) override;

  private:
    void StartMove();
    void StopMove();
    void GoBack();
    void Return();
    Routine Move();
    void GiftAllocated(Object* sender);
    Bounds Water() const { return aquariumSocket->Collider()->GetBounds(); }
    Bounds Body() { return Draggable()->Physics()->DraggableCollider()->GetBounds(); }

    float speed = 0;
    RoutineHandle swimming;
};
