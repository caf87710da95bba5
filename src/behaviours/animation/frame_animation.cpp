#include "behaviours/animation/frame_animation.h"

#include "engine/object/unused_fields.h"

DESCRIBE(FrameAnimation);
METHODS(FrameAnimation, PlayAnimation, StopAnimation, ResetAnimation, ActivateAt, GoNext, LoadedStaticData);
EVENTS(FrameAnimation, onEndAnimReached, onStartAnimReached, onResetAnim);
DESCRIBE_WITH_UNUSED(KTEObjectAnimation, objects, frameSpeed, loop, circularPlay, playFromStart, stopIfLooping,
                     clickSound, beginSound, endSound, playAudioAtAnimationStart, UNUSED_FIELD(bool, persistentAudio),
                     twins, index, isPlaying, inverse);
METHODS(KTEObjectAnimation, PlayTheAnimation);
DESCRIBE_WITH_UNUSED(KTEClickObjectAnimation, objects, frameSpeed, loop, circularPlay, playFromStart, stopIfLooping,
                     clickSound, beginSound, endSound, volume, playAudioAtAnimationStart,
                     UNUSED_FIELD(bool, persistentAudio), twins, index, isPlaying, inverse, endLoopDelay)
    .ContentOnly({"endLoopDelay"});

void FrameAnimation::Start() {
    if (HasDelayedCalls()) return;  // somebody has switched it on and started it in this frame
    ActivateAt(index);
    isPlaying |= playFromStart;
    if (isPlaying) After(0, &Self::GoOn);  // once all listeners have started, because a restored run may end at once
}

void FrameAnimation::GoOn() {
    if (isPlaying) PlayAnimation();  // a static saver may have stopped it meanwhile
}

// A static saver restores the picture, but not the run. So the run ends before the save: otherwise a door would be half
// open after a restart.
void FrameAnimation::BeforeSave() {
    if (!isPlaying || loop || !Get<StaticSaverBase>()) return;
    for (size_t left = objects.size(); isPlaying && left > 0; --left) GoNext();
    CancelAfter(&Self::GoNext);
}

void FrameAnimation::PlayAnimation(Twins reaction) {
    StopAnimation(Twins::Stay);
    isPlaying = true;
    _isInOriginalState = !_isInOriginalState;
    ++runs;
    TurnAtEnd();  // a listener may call this while the last run ends
    if (playAudioAtAnimationStart) PlayEnd(index == 0);
    GoNext();
    if (reaction == Twins::Follow) EachTwin([](auto& twin) { twin.PlayAnimation(Twins::Stay); });
}

void FrameAnimation::StopAnimation(Twins reaction) {
    isPlaying = false;
    CancelAfter(&Self::GoOn);
    CancelAfter(&Self::GoNext);
    begin.Stop();
    end.Stop();
    if (reaction == Twins::Follow) EachTwin([](auto& twin) { twin.StopAnimation(Twins::Stay); });
}

void FrameAnimation::ResetAnimation(Twins reaction) {
    index = 0;
    ActivateAt(index);
    if (reaction == Twins::Follow) EachTwin([](auto& twin) { twin.ResetAnimation(Twins::Stay); });
    onResetAnim(this);
}

void FrameAnimation::LoadedStaticData() {
    ActivateAt(index);
    if (!HasDelayedCalls()) isPlaying = false;  // a run that was saved halfway is over
}

void FrameAnimation::GoNext() {
    if (!isPlaying) return;
    ActivateAt(index);
    index += inverse ? -1 : 1;
    bool atStart = index < 0;
    bool isAtEnd = !objects.empty() && (atStart || index >= int(objects.size()));
    if (isAtEnd) {
        if (!playAudioAtAnimationStart) PlayEnd(atStart);
        int thisRun = runs;
        (atStart ? onStartAnimReached : onEndAnimReached)(this);
        if (runs != thisRun) return;
        TurnAtEnd();
        if (!loop) isPlaying = false;
    }
    if (isPlaying) After(frameSpeed + (isAtEnd ? endLoopDelay : 0), &Self::GoNext);
}

// Brings index back into the range of the pictures, and turns the direction at an end.
void FrameAnimation::TurnAtEnd() {
    int lastPicture = int(objects.size()) - 1;
    bool isPastLast = index > lastPicture;
    if (objects.empty() || (index >= 0 && !isPastLast)) return;
    if (!circularPlay) inverse = isPastLast;
    index = isPastLast != circularPlay ? lastPicture : 0;
}

void FrameAnimation::PlayEnd(bool atStart) {
    auto& sound = atStart ? begin : end;
    if (!sound) sound = KeepSound(atStart ? beginSound : endSound, volume);
    sound.Play();
}

bool FrameAnimation::IsAtStart() const { return !objects.empty() && objects.front() && objects.front()->ActiveSelf(); }
bool FrameAnimation::IsAtEnd() const { return !objects.empty() && objects.back() && objects.back()->ActiveSelf(); }

Ref<FrameAnimation> FrameAnimation::GetTwin(int number) const {
    return number >= 0 && number < int(twins.size()) ? twins[number].GetTarget<FrameAnimation>() : nullptr;
}

template <class F>
void FrameAnimation::EachTwin(F&& action) {
    for (int i = 0; i < int(twins.size()); ++i)
        if (auto twin = GetTwin(i)) action(*twin);
}

void PutAtStartOrEnd(const Ref<FrameAnimation>& animation, bool atEnd) {
    if (!animation) return;
    animation->StopAnimation();
    animation->index = atEnd ? int(animation->objects.size()) - 1 : 0;
    animation->inverse = atEnd;
    animation->LoadedStaticData();
}

void KTEObjectAnimation::PlayTheAnimation() {
    PlaySound(clickSound);
    if (isPlaying && loop && stopIfLooping)
        StopAnimation();
    else
        PlayAnimation();
}

void KTEClickObjectAnimation::Start() {
    if (objects.empty()) throw std::runtime_error("Please assign the object's array");
    Super::Start();
}

void KTEClickObjectAnimation::OnPointerDown(Vector2) {
    PlaySound(clickSound);
    if (!isPlaying) {
        PlayAnimation();
        return;
    }
    if (!stopIfLooping) return;
    StopAnimation();
    if (!loop) index = 0;
}

namespace {

// Music that starts with the tap that starts an animation, and stops when the animation ends.
class KTEPlaySoundWithClickObjectAnimation : public KTInteractive {
    COMPONENT(KTEPlaySoundWithClickObjectAnimation, KTInteractive)
    Ref<AudioClip> dancingSound;

    void Start() override {
        music = LoopSound(dancingSound);
        if (!music) {
            LogInfo("contact me.", this);  // partners know this text: there is no sound
            return;
        }
        auto animation = Get<KTEClickObjectAnimation>();
        Listen(animation->onEndAnimReached, &Self::HandleEndAnim);
        Listen(animation->onResetAnim, &Self::HandleEndAnim);
    }

    void OnPointerDown(Vector2) override {
        if (!music.IsPlaying()) music.Play();
    }

    void HandleEndAnim() { music.Stop(); }
    OwnSound music;
};
DESCRIBE(KTEPlaySoundWithClickObjectAnimation, dancingSound).NotSaved();

}  // namespace
