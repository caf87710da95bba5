#pragma once
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"

class KTECharacterController;

// The base of things that rock: first to one side by half the angle, then from side to side. A mirrored thing begins
// with the other side.
class Rocking : public KTInteractive {
    COMPONENT(Rocking, KTInteractive)

  protected:
    Rocking() = default;
    Routine Rock(float from, float angle, float seconds, float pause, int direction = 1);  // pause: before each swing
};

// A kettle on its hob, a rattle in a hand: it rocks while it is in certain sockets. It stops while the person who holds
// it is in the menu strip.
class KTEOnReceiveRotation : public Rocking {
    COMPONENT(KTEOnReceiveRotation, Rocking)

    List<SensitiveType> mySockets;
    float myAngle = 30, myDuration = 1, myStartDelay = 0;
    float myEndDelay = 0;       // seconds that it goes on after it was taken away
    bool rotateOnHold = false;  // also rocks while a finger holds it
    Ref<AudioClip> mySound;
    float myVolume = 1, myPitch = 1;
    Ref<KTAudioController> mySoundController;  // plays instead of mySound, if it is set
    bool isRotating = false;

    void StartRotate();
    void StopRotate(float delay = 0);

    void Start() override;
    void OnPointerDown(Vector2 position) override;
    void OnPointerUp(Vector2 position) override;
    void OnOverSocketUp(KTSocket* socket) override;
    void OnOverSocketRecieve(KTSocket* socket) override;
    void OnRemovedFromSocket(KTSocket* socket) override;

  private:
    Routine Hum();
    void HandleGrownBack();
    void Rest();
    void SetCharacter(Ref<KTECharacterController> holder);
    void Watch(Ref<KTECharacterController> person);
    void HandleCharacterStart() { StartRotate(); }
    void HandleCharacterStop() { StopRotate(); }
    void HandleHolderReceived(KTSocket* socket);
    void HandleHolderRemoved(KTSocket* socket);

    Ref<KTECharacterController> character;      // the person who holds it, or null
    Ref<KTECharacterController> watchedPerson;  // the holder, or the person who carries the holder
    Effect ps;
    OwnSound hum;
    float centreAngle = 0;  // degrees
};
