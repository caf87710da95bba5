#pragma once
#include "core/script.h"

// Fades a used thing away and disposes of it: after a while, by a tap, or in some sockets.
class KTEFadeObject : public KTInteractive {
    COMPONENT(KTEFadeObject, KTInteractive)

    struct mySockets {
        RECORD(mySockets)
        SensitiveType tag;
        float fadeDelayTime = 0, fadeTime = 0;
        bool noFade = false;
        bool disableColliders = false;  // meanwhile
    };

    Ref<KTDraggableObject> draggable;  // its own, unless set
    float fadeDelayTime = 2, fadeTime = 2;
    bool fadeOnStart = false, fadeOnClick = false;
    bool stopOnClick = false;
    bool disableOnFade = false;  // it hangs still while it fades
    std::vector<mySockets> inSocketFade;

    void StartFade();
    void StopFade();

    void Start() override;
    void OnPointerDown(Object* sender, Vector2 position) override;
    void OnPointerUp(Object* sender, Vector2 position) override;
    void OnOverSocketRecieve(Object* sender, KTSocket* socket) override;
    void OnRemovedFromSocket(Object* sender, KTSocket* socket) override;

  private:
    Routine Fade(float delay, float duration, bool disableColliders);
    void HandleDestroyed();
    void SetColliders(bool on);
    bool hasSocket = false;
    bool disabledColliders = false;
    RoutineHandle fade;
};
