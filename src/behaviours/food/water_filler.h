#pragma once
#include "behaviours/food/liquid_item.h"
#include "behaviours/toolkit/effect.h"
#include "engine/animate/animator.h"

// A dispenser with a button for each drink. It fills the vessel below it. Without a vessel it may make a puddle.
class KTEWaterFiller : public KTBehaviour {
    COMPONENT(KTEWaterFiller, KTBehaviour)

    struct WaterButton {
        RECORD(WaterButton)
        Ref<KTClickableObject> button;
        Color color;  // of the drink; clear: the vessel and the water keep their colours
    };
    Delegate OnStartFill, OnStopFill, OnStartParticle, OnStopParticle;

    List<WaterButton> buttons;
    Ref<Animator> anim;  // with the states "on" and "off"
    Ref<ParticleSystem> particle;
    Ref<KTSocket> socket;
    Ref<AudioClip> onSound, offSound, loopSound, emptyLoopSound;
    Effect particleInstantiate;
    bool disablePuddle = true;
    RGameObject puddleR;
    float puddleSpeed = 0.1f;          // growth of the puddle in each frame
    float puddleIncreaseDelay = 0.1f;  // seconds until it grows; ten times as long until it dries
    float puddleMaxScale = 0.5f;
    float puddleExtraHeight = 0.45f;  // of its scale: how much y is larger than x, for a picture that is wide and low
    bool isPlaying = false;           // water runs

    void Start() override;
    void BeforeSave() override;  // after a restart the vessel is full, and no water runs
    void StopFill() {
        if (isPlaying) RunButton(-1);
    }
    void PlayParticle();  // these two only show the water
    void StopParticle();

  private:
    void HandleClick(Object* sender);
    void HandleRecieve();
    void RunButton(int button);  // -1: off
    void StopByItself();         // not because of a button
    void StopPouring();
    void SetPuddleGrowing(bool isGrowing);
    Routine YFill(Ref<KTELiquidItem> vessel, Color color);
    Routine YPuddle(bool isGrowing);

    Ref<GameObject> puddle;
    ColorRange ownWaterColor;
    RoutineHandle running, puddleChanges;
    int pouring = -1;  // index of the running button; -1: off
    OwnSound loop, emptyLoop;
};
