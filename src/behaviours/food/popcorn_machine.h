#pragma once
#include "behaviours/food/popcorn_box.h"
#include "behaviours/toolkit/work.h"

// The base of machines that fill the popcorn box on their tray, by a fifth every second. Fingers can't take the box
// meanwhile.
class PopcornMachine : public KTBehaviour {
    COMPONENT(PopcornMachine, KTBehaviour)

    RComponent popcornSocket;
    Ref<AudioClip> loopSound;
    bool soundLasts = false;  // loopSound is repeated as long as the popcorn pops; else it is heard once
    bool isPlaying = false;
    Ref<KTEPopcornBox> popcornBox;  // the one that is being filled; or null

    void Start() override {
        if (soundLasts) filling.signs.sound = LoopSound(loopSound);
    }

    void WhenLoaded() override;
    void WhenPaused() override { Reset(); }

  protected:
    PopcornMachine() = default;
    // Starts to fill the box. False without an empty box, and while the machine works already.
    bool Pop(KTEPopcornBox::whatPopCornIsSelected kind, const Ref<Sprite>& heap, const Ref<ParticleSystem>& popping);
    virtual void ShowWork(bool /*isWorking*/) {}  // for signs of work that `filling` doesn't show
    TimedWork filling;

  private:
    static constexpr int kFull = KTEPopcornBox::kFull;  // each level takes a second
    void AddLevel();                                    // again and again, each second
    void HandleFull();
    void Reset();
    void PopcornSocket_OnReceivedObject(Object*, KTDraggableObject* box);
    void PopcornSocket_OnRemovedObject(Object*, KTDraggableObject* box);
    Ref<ParticleSystem> flying;  // the popcorn in the air
};
