#pragma once
#include "behaviours/motion/tube.h"
#include "core/script.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/draw/material.h"

// An oxygen mask on a tube, beside a bed. When a finger lets it go near the patient's face, it is put on and breathes.
// Otherwise, and when the patient gets up, it goes home. It only reaches as far as its tube. Saves keep its place.
class OxygenMask : public KTBehaviour {
    COMPONENT(OxygenMask, KTBehaviour)

    RComponent draggable;            // the mask
    RComponent animator;             // its "move2" is true while the mask is worn; without it there is always air
    RComponent bed, Masksocket;      // sockets for the patient, and for the mask when it isn't worn
    RGameObject bedPos;              // where it is put on
    RGameObject startPos;            // where it hangs; here, unless set
    float maskRotate = 0;            // degrees, on the face
    Vector2 middle;                  // the point of the mask that lies on the mouth, in the mask's own space
    Ref<Material> mat;               // of the tube
    float width = 0.08f;             // of the tube
    float lengthX = 3, lengthY = 3;  // size of the area in which the mask can be moved
    float offsetX = 0, offsetY = 0;  // from the mask's place to the middle of this area
    Ref<AudioClip> putSound, breathSound;
    bool isEquiped = false;
    bool mute = false;

    bool hasAir = false;

    void GoBack();
    void SetTank(bool on);  // turns the air on or off
    void PlaySound(float delay);
    void StopSound() { breath.Stop(); }
    void Mute() { SetMute(true); }
    void Unmute() { SetMute(false); }
    Vector2 StartPos() const;

    void Start() override;
    void WhenLoaded() override;
    void BeforeSave() override;
    void LateUpdate() override {
        if (IsRoomShown()) MoveLine();
    }

  protected:
    OxygenMask() = default;
    void MoveLine();
    Tube tube;

  private:
    KTDraggableObject* Patient() const;  // the person in the bed, or null
    Vector3 Mouth() const;
    Vector2 NearestInReach(Vector2 position) const;
    void Wear();
    void PutInPlace();  // puts the mask at once where it belongs
    void SetMute(bool on);
    void SetLooksWorn(bool worn);
    void HandlePut();
    void HandleDown();
    void HandleHold(Vector2 position);
    void HandleUp(Vector2 position);
    void HandleRecieve();
    void HandleRemove(KTDraggableObject* thing);

    Ref<KTDraggableObject> mask;
    Ref<KTSocket> bedSocket, maskSocket;
    Ref<Animator> anim;
    Tween flight;
    OwnSound breath;
    bool isTankKnown = false;  // until SetTank is called, a mask that was saved on a face has air
};

// The oxygen mask of the hospital.
class KTCHospitalMask : public OxygenMask {
    COMPONENT(KTCHospitalMask, OxygenMask)
    bool alwaysUpdate = false;  // the tube swings also while its room isn't shown
    Color color = kWhite;       // of the tube
    bool checkRoom = true;      // the tube is only seen in its own room

    void Start() override;
    void LateUpdate() override {
        if (alwaysUpdate || IsRoomShown()) MoveLine();
    }

    void OnRoomShownOrHidden(bool shown) override;
};

// The oxygen mask of the ambulance.
class KTCFireStationOxygenTank : public OxygenMask {
    COMPONENT(KTCFireStationOxygenTank, OxygenMask)
    void Start() override;
};
