#pragma once
#include "core/persistence/static_savers.h"
#include "core/script.h"

// A thing that is drawn as a row of pictures, each an object of its own; one of them is seen at a time. Without
// circularPlay every run ends at the other end, as a door that opens and closes. Its twins run, stop and begin anew
// with it.
class FrameAnimation : public KTInteractive, public StaticLoaded {
    COMPONENT(FrameAnimation, KTInteractive)

    Delegate onEndAnimReached, onStartAnimReached;  // the sender is the animation; its index is still beyond that end
    Delegate onResetAnim;

    std::vector<Ref<GameObject>> objects;  // the pictures, in order
    float frameSpeed = 0.1f;               // seconds for each
    bool loop = false;
    bool circularPlay = false;  // from one end on at the other, instead of turning back
    bool playFromStart = false;
    bool stopIfLooping = false;  // asked to play while it runs, it stops
    Ref<AudioClip> clickSound, beginSound, endSound;
    float volume = 1;                        // of the sounds of both ends
    bool playAudioAtAnimationStart = false;  // the sound of the end that it leaves, not of the one that it reaches
    bool persistentAudio = false;            // kept for rooms that hold it
    std::vector<RComponent> twins;
    int index = 0;  // of the next picture
    bool isPlaying = false;
    bool inverse = false;    // backwards
    float endLoopDelay = 0;  // a longer rest at the ends, while it loops

    void PlayAnimation(bool doTwins = true);
    void StopAnimation(bool doTwins = true);   // what is seen stays
    void ResetAnimation(bool doTwins = true);  // to the first picture; a run goes on from there
    void ActivateAt(int picture) { ShowOnly(objects, picture); }
    Ref<FrameAnimation> GetTwin(int number) const;                 // null when there is none
    bool isInOriginalState() const { return _isInOriginalState; }  // after every second run
    void LoadedStaticData() override;                              // after somebody has set index and inverse: shows it

    void Start() override;

  protected:
    FrameAnimation() = default;

  private:
    void GoNext();
    void TurnAtEnd();
    void PlayEnd(bool atStart);
    template <class F>
    void EachTwin(F&& tell);

    int runs = 0;
    bool _isInOriginalState = true;
    OwnSound begin, end;
};

// Played by others.
class KTEObjectAnimation : public FrameAnimation {
    COMPONENT(KTEObjectAnimation, FrameAnimation)
    void PlayTheAnimation();  // with its sound; one that runs and loops may stop instead
};

// Played by a finger, as doors, lids and switches are.
class KTEClickObjectAnimation : public FrameAnimation {
    COMPONENT(KTEClickObjectAnimation, FrameAnimation)
    void Start() override;
    void OnPointerDown(Object* sender, Vector2 position) override;
};
