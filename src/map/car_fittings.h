#pragma once
#include "core/objects/clickable.h"
#include "engine/audio/audio.h"
#include "engine/physics/rigidbody.h"

// The large sliding door in the side of a car. A finger reaches the people behind it only while it is open.
class GPSMapCarSlidingDoor : public KTBehaviour {
    COMPONENT(GPSMapCarSlidingDoor, KTBehaviour)
    Ref<KTClickableObject> clickable;
    bool isOpen = false;
    Vector2 openedPosition, closedPosition;
    Ref<Rigidbody2D> socketRigidbody;
    float speed = 2;
    Ref<AudioClip> open, close;

    void Close() { SetOpen(false); }

    void Awake() override;
    void Start() override;
    void Update() override;

  private:
    void HandleClicked();
    void SetOpen(bool open);  // the door slides there
    bool isMoving = false;
};
