#pragma once
#include "core/script.h"
#include "engine/animate/animator.h"

// One picture that changes in steps, as turning wheels or a blinking sign.
class KTESpriteAnimation : public KTBehaviour {
    COMPONENT(KTESpriteAnimation, KTBehaviour)

    Delegate onEndAnim;  // the last picture is reached, forwards

    Ref<SpriteRenderer> spriteRenderer;
    std::vector<Ref<Sprite>> sprites;
    float frameSpeed = 0.1f;  // seconds for each
    bool loop = false;
    bool circularPlay = false;  // from the last picture on with the first, instead of turning back
    bool playFromStart = false;

    void PlayAnimation();
    void StopAnimation();   // what is seen stays
    void ResetAnimation();  // shows the first picture; a run goes on
    void StopLooping();     // at the next end
    bool IsPlaying() const { return isPlaying; }

    void Start() override;
    void BeforeSave() override;  // shows where a run ends that is under way

  private:
    void GoNext();
    void ClearLoop() { loop = false; }

    int index = 0;  // of the next picture
    bool isPlaying = false, inverse = false;
};

// Goes from one state of its animator to the other with every tap.
class KTEToggleAnimation : public KTBehaviour {
    COMPONENT(KTEToggleAnimation, KTBehaviour)

    bool closed = true;
    Ref<Animator> Anim;                          // its own, unless set
    std::string AnimationName1, AnimationName2;  // to open, to close
    Ref<AudioClip> sound1, sound2;

    void Toggle();

    void Start() override;
};
