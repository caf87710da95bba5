#pragma once
#include "behaviours/food/popcorn_box.h"
#include "behaviours/generic/work.h"

// The base of machines that fill the box on their tray, by a fifth every second. Meanwhile it stays where it is.
class PopcornMachine : public KTBehaviour {
    COMPONENT(PopcornMachine, KTBehaviour)

    RComponent popcornSocket;
    Ref<AudioClip> loopSound;
    bool isPlaying = false;
    Ref<KTEPopcornBox> popcornBox;  // that is being filled

    void Start() override { filling.signs.sound = LoopSound(loopSound); }
    void WhenLoaded() override;
    void BeforeSave() override { Reset(); }

  protected:
    PopcornMachine() = default;
    // False without an empty box, and while it is at work.
    bool Pop(KTEPopcornBox::whatPopCornIsSelected kind, const Ref<Sprite>& heap, const Ref<ParticleSystem>& popping);
    virtual void ShowWork(bool /*on*/) {}  // beside what the signs of its filling tell
    Work filling;

  private:
    static constexpr int kFull = 5;
    void Fill();
    void HandleFull();
    void Reset();
    void PopcornSocket_OnRemovedObject();
    Ref<ParticleSystem> flying;
};
