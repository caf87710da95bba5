#pragma once
#include "behaviours/generic/effect.h"
#include "behaviours/generic/tag_list.h"

class KTECharacterController;

// Rocks to and fro about its own place: first to one side by half the angle, then from side to side. What is mirrored
// begins with the other side.
class Rocking : public KTInteractive {
    COMPONENT(Rocking, KTInteractive)

  protected:
    Rocking() = default;
    Routine Rock(float from, float angle, float seconds, float pause, int direction = 1);  // pauses before every swing
};

// A kettle on its hob, a rattle in a hand: rocks while it is in some sockets. Whoever holds it may go away into the
// menu strip; then it waits.
class KTEOnReceiveRotation : public Rocking {
    COMPONENT(KTEOnReceiveRotation, Rocking)

    std::vector<SensitiveType> mySockets;
    float myAngle = 30, myDuration = 1, myStartDelay = 0;
    float myEndDelay = 0;       // it goes on for so long after it was taken away
    bool rotateOnHold = false;  // also in a finger's hold
    Ref<AudioClip> mySound;
    float myVolume = 1, myPitch = 1;
    bool isRotating = false;

    void StartRotate();
    void StopRotate(float delay = 0);

    void Start() override;
    void OnPointerDown(Object* sender, Vector2 position) override;
    void OnPointerUp(Object* sender, Vector2 position) override;
    void OnOverSocketUp(Object* sender, KTSocket* socket) override;
    void OnOverSocketRecieve(Object* sender, KTSocket* socket) override;
    void OnRemovedFromSocket(Object* sender, KTSocket* socket) override;

  private:
    void Rest();
    void SetCharacter(Ref<KTECharacterController> holder);
    void Watch(Ref<KTECharacterController> who);
    void HandleCharacterStart() { StartRotate(); }
    void HandleCharacterStop() { StopRotate(); }
    void HolderReceived(Object* sender, KTSocket* socket);
    void HolderRemoved(Object* sender, KTSocket* socket);

    Ref<KTECharacterController> character;  // who holds it
    Ref<KTECharacterController> watched;    // the same, or who carries them
    Effect ps;
    OwnSound hum;
    float centre = 0;  // between the sides
};
