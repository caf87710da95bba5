#pragma once
#include "core/objects/physics.h"

class KTDraggableObject;
class KTSocket;

// Decides where a thing goes that a finger has let go just now: into a socket, onto a surface, or down through the air.
class Release {
  public:
    enum class Manner : uint8_t {
        Drop,
        Throw,   // the finger has moved upwards quickly
        PutDown  // the town is saved next, so nothing may glide or go into a socket any more
    };

    Release(KTDraggableObject& thing, Vector2 finger, Manner manner) : thing(thing), finger(finger), manner(manner) {}
    void Finish();

  private:
    void FindLanding();
    bool EnterSocket();
    void Throw();
    void Drop();
    bool FallTowardsSomebody();
    void StandOnSurface();
    void Settle();
    void EndRelease();

    KTDraggableObject& thing;
    Vector2 finger;
    Manner manner;
    Landing landing;
};
