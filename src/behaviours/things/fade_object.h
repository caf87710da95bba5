#pragma once
#include "core/script.h"

// A thing that fades out after a delay, and then returns to its own place. The fading begins by itself, with a touch,
// or in certain sockets.
class KTEFadeObject : public KTInteractive {
    COMPONENT(KTEFadeObject, KTInteractive)

    struct mySockets {  // how it fades in sockets with this tag
        RECORD(mySockets)
        SensitiveType tag;
        float fadeDelayTime = 0, fadeTime = 0;  // below 0: as outside of these sockets
        bool noFade = false;                    // doesn't fade in this socket
        bool disableColliders = false;
    };

    Ref<KTDraggableObject> draggable;       // of this object, unless set
    float fadeDelayTime = 2, fadeTime = 2;  // seconds
    bool fadeOnStart = false, fadeOnClick = false;
    bool stopOnClick = false;
    bool disableOnFade = false;  // doesn't fall while it fades
    List<mySockets> inSocketFade;

    void StartFade() { BeginFade({.fadeDelayTime = fadeDelayTime, .fadeTime = fadeTime}); }
    void StopFade();
    void TotallyFade() { draggable->DestroyMe(); }  // at once

    void Start() override;
    void BeforeSave() override;  // a thing that vanishes just now is gone at once, or it would stay transparent
    void OnDisable() override { StopFade(); }

  private:
    void HandlePressed();
    void HandleLetGo();
    void HandleReceived(KTSocket* socket);
    void HandleRemoved();
    void BeginFade(mySockets fade);
    void HandleReturned();
    Routine Fade(mySockets fade);

    bool hasSocket = false;
    List<Ref<Collider2D>> colliders;  // switched off while the thing fades
    bool isVanishing = false;         // the delay is over
    bool isHanging = false;
    RoutineHandle fading;
};
