#pragma once
#include "core/persistence/static_savers.h"
#include "core/script.h"

// A thing that is animated by a row of pictures. Each picture is an object, and only one is shown at a time. Without
// circularPlay, one run opens a door and the next one closes it. Its twins play, stop and reset with it.
class FrameAnimation : public KTInteractive, public StaticLoaded {
    COMPONENT(FrameAnimation, KTInteractive)

    Delegate onEndAnimReached, onStartAnimReached;  // the sender is the animation; its index is still beyond that end
    Delegate onResetAnim;

    List<Ref<GameObject>> objects;  // the pictures, in order
    float frameSpeed = 0.1f;        // seconds for each picture
    bool loop = false;
    bool circularPlay = false;  // after the last picture comes the first one, instead of the way back
    bool playFromStart = false;
    bool stopIfLooping = false;  // a tap while it runs stops it
    Ref<AudioClip> clickSound, beginSound, endSound;
    float volume = 1;                        // of beginSound and endSound
    bool playAudioAtAnimationStart = false;  // a run plays the sound of the end where it starts, not where it stops
    List<RComponent> twins;
    int index = 0;  // of the next picture
    bool isPlaying = false;
    bool inverse = false;    // backwards
    float endLoopDelay = 0;  // seconds added at both ends, while it loops

    enum class Twins { Stay, Follow };  // what its twins do; a call by name has the argument true to let them follow
    void PlayAnimation(Twins reaction = Twins::Follow);
    void StopAnimation(Twins reaction = Twins::Follow);   // the current picture stays
    void ResetAnimation(Twins reaction = Twins::Follow);  // to the first picture; a run goes on from there
    void ActivateAt(int picture) { ShowOnly(objects, picture); }
    bool IsAtStart() const;                         // shows its first picture
    bool IsAtEnd() const;                           // shows its last picture
    Ref<FrameAnimation> GetTwin(int number) const;  // null when there is none
    // True at first, and from the start of every second run.
    bool isInOriginalState() const { return _isInOriginalState; }
    void LoadedStaticData() override;  // shows the picture of index; call it after setting index or inverse

    void Start() override;
    void BeforeSave() override;

  protected:
    FrameAnimation() = default;

  private:
    void GoOn();
    void GoNext();
    void TurnAtEnd();
    void PlayEnd(bool atStart);
    template <class F>
    void EachTwin(F&& action);

    int runs = 0;
    bool _isInOriginalState = true;
    OwnSound begin, end;
};

// A frame animation that other scripts start.
class KTEObjectAnimation : public FrameAnimation {
    COMPONENT(KTEObjectAnimation, FrameAnimation)
    void PlayTheAnimation();  // plays clickSound, too; with stopIfLooping it stops a running loop
};

// A frame animation that a tap starts: a door, a lid, a switch.
class KTEClickObjectAnimation : public FrameAnimation {
    COMPONENT(KTEClickObjectAnimation, FrameAnimation)
    void Start() override;
    void OnPointerDown(Vector2 position) override;
    bool AnswersTaps() const override { return true; }
};

// Shows the first or the last picture of a door, lid or lever at once. The next run starts there.
void PutAtStartOrEnd(const Ref<FrameAnimation>& animation, bool atEnd);
inline void PutAtStart(const Ref<FrameAnimation>& animation) { PutAtStartOrEnd(animation, false); }
inline void PutAtEnd(const Ref<FrameAnimation>& animation) { PutAtStartOrEnd(animation, true); }
