#pragma once
#include "behaviours/generic/tube.h"
#include "core/script.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/draw/material.h"

// A mask on a tube, beside a bed. It can't be carried farther than its tube; let go at the face of who lies there, it
// is put on and breathes, else it goes home, as it does when the patient gets up. After a restart it is where it was.
class OxygenMask : public KTBehaviour {
    COMPONENT(OxygenMask, KTBehaviour)

    RComponent draggable;            // the mask
    RComponent animator;             // its "move2" is true while it is worn; without one there is always air
    RComponent bed, Masksocket;      // where the patient lies, and the mask when it isn't worn
    RGameObject bedPos;              // where it is put on
    RGameObject startPos;            // where it hangs; here, unless set
    float maskRotate = 0;            // degrees, on the face
    Ref<Material> mat;               // of the tube
    float width = 0.08f;             // of the tube
    float lengthX = 3, lengthY = 3;  // as far as the mask goes, all in all, around its place and
    float offsetX = 0, offsetY = 0;  // so far beside it
    Ref<AudioClip> putSound, breathSound;
    bool isEquiped = false;
    bool mute = false;

    bool hasAir = false;

    void GoBack();
    void SetTank(bool on);  // the air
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
    KTDraggableObject* Patient() const;  // who lies in the bed
    Vector3 Mouth() const;
    Vector2 Reachable(Vector2 place) const;
    void Wear();
    void Rest();  // at once where it belongs
    void SetMute(bool on);
    void ShowWorn(bool on);
    void HandlePut();
    void HandleDown();
    void HandleHold(Object*, Vector2 position);
    void HandleUp(Object*, Vector2 position);
    void HandleRecieve();
    void HandleRemove(Object*, KTDraggableObject* who);

    Ref<KTDraggableObject> mask;
    Ref<KTSocket> bedSocket, maskSocket;
    Ref<Animator> anim;
    Tween flight;
    OwnSound breath;
};

class KTCHospitalMask : public OxygenMask {
    COMPONENT(KTCHospitalMask, OxygenMask)
    bool alwaysUpdate = false;  // the tube swings also while its room isn't shown
    Color color = kWhite;       // of the tube
    bool checkRoom = true;      // the tube is only seen in its own room

    void Start() override;
    void LateUpdate() override {
        if (alwaysUpdate || IsRoomShown()) MoveLine();
    }
    void RoomShown(bool shown) override;
};

// That of the ambulance.
class KTCFireStationOxygenTank : public OxygenMask {
    COMPONENT(KTCFireStationOxygenTank, OxygenMask)
};
