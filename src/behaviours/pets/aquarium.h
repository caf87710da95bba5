#pragma once
#include "core/script.h"

// A fish that swims to and fro in the aquarium. When it is put down somewhere else, it goes back into the aquarium.
class KTCHomeFish : public KTInteractive {
    COMPONENT(KTCHomeFish, KTInteractive)

    Vector2 speedIntervall;  // lowest and highest speed, units each frame
    Ref<KTSocket> aquariumSocket;
    bool isMoving = false;

    void Activate();  // when its room comes into view
    void Deactivate();
    void StartMove();
    void StopMove();

    void Start() override;
    void OnPointerDown(Vector2 position) override;
    void OnPointerUp(Vector2 position) override;
    void OnGroundDroped(const Collision2D& collision) override;
    void OnGroundPlaced(Collider2D* surface) override;
    void OnOverSocketRecieve(KTSocket* socket) override;

  private:
    void GoBack();  // as soon as no finger holds the fish
    void ReturnToAquarium();
    Routine Move();
    void GiftAllocated();
    Bounds Water() const { return aquariumSocket->Collider()->GetBounds(); }
    Bounds Body() { return Draggable()->Physics()->DraggableCollider()->GetBounds(); }

    float speed = 0;
    RoutineHandle swimming;
};
