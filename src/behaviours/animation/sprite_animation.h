#pragma once
#include "core/script.h"
#include "ui/glow.h"

// One picture that changes in steps, like turning wheels or a blinking sign.
class KTESpriteAnimation : public KTBehaviour, public IGlow {
    COMPONENT(KTESpriteAnimation, KTBehaviour)

    Delegate onEndAnim;  // the last picture is reached, forwards

    Ref<SpriteRenderer> spriteRenderer;
    List<Ref<Sprite>> sprites;
    float frameSpeed = 0.1f;  // seconds for each picture
    bool loop = false;
    bool circularPlay = false;  // after the last picture comes the first one, instead of the way back
    bool playFromStart = false;

    void PlayAnimation();
    void StopAnimation();   // the current picture stays
    void ResetAnimation();  // shows the first picture; a run goes on
    void StopLooping();     // the animation still plays to its next end
    bool IsPlaying() const { return isPlaying; }
    // Without circularPlay, runs go to the last picture and back in turn.
    bool IsAtEnd() const { return inverse != isPlaying; }  // also while it goes there
    void PutAt(bool atEnd);                                // shows the first or the last picture at once
    void SetGlowing(bool on) override;                     // plays without end, or shows the first picture

    void Start() override;
    void BeforeSave() override;  // a run is saved at its end

  private:
    void Show(int picture);
    void GoNext();
    void ClearLoop() { loop = false; }

    int index = 0;  // of the next picture
    bool isPlaying = false, inverse = false;
};
