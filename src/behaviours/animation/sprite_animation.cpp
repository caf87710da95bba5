/*
 * A chain of timed steps drives the picture: PlayAnimation schedules GoNext, which shows the
 * picture at index, moves index on and schedules itself again until the run ends. StopAnimation
 * leaves index and inverse alone, so the next run resumes there. At an end, GoNext prepares both
 * for the following run before it tells the listeners.
 */
#include "behaviours/animation/sprite_animation.h"

DESCRIBE(KTESpriteAnimation, spriteRenderer, sprites, frameSpeed, loop, circularPlay, playFromStart);
METHODS(KTESpriteAnimation, PlayAnimation, StopAnimation, ResetAnimation, StopLooping, GoNext);
EVENTS(KTESpriteAnimation, onEndAnim);

void KTESpriteAnimation::Start() {
    if (playFromStart) PlayAnimation();
}

void KTESpriteAnimation::BeforeSave() {
    if (isPlaying && !loop) Show(inverse || circularPlay ? 0 : int(sprites.size()) - 1);
}

void KTESpriteAnimation::Show(int picture) {
    if (spriteRenderer && !sprites.empty()) spriteRenderer->SetSprite(sprites[picture]);
}

void KTESpriteAnimation::PlayAnimation() {
    if (isPlaying) return;
    isPlaying = true;
    After(frameSpeed, &Self::GoNext);
}

void KTESpriteAnimation::StopAnimation() {
    isPlaying = false;
    CancelAfter(&Self::GoNext);
}

void KTESpriteAnimation::ResetAnimation() { Show(0); }

void KTESpriteAnimation::PutAt(bool atEnd) {
    StopAnimation();
    inverse = atEnd;
    index = atEnd ? std::max(int(sprites.size()) - 1, 0) : 0;
    Show(index);
}

void KTESpriteAnimation::StopLooping() {
    // When the last picture comes next on the way forwards, clearing loop now would end the run
    // there; the delay carries it past this end.
    if (index == int(sprites.size()) - 1)
        After(2 * frameSpeed, &Self::ClearLoop);
    else
        ClearLoop();
}

void KTESpriteAnimation::SetGlowing(bool on) {
    loop = true;
    if (on) {
        PlayAnimation();
    } else {
        StopAnimation();
        ResetAnimation();
    }
}

void KTESpriteAnimation::GoNext() {
    int count = int(sprites.size());
    if (!isPlaying || !count) {
        StopAnimation();
        return;
    }
    index = Clamp(index, 0, count - 1);
    Show(index);
    index += inverse ? -1 : 1;
    if (index < 0 || index == count) {
        bool isEnd = index == count;
        if (!circularPlay) inverse = !inverse;
        // With 3 pictures, a forward run leaves index at 3: it becomes 2 for the way back, or 0
        // with circularPlay.
        index = isEnd == circularPlay ? 0 : count - 1;
        bool goesOn = loop;
        // Set before the event, so that a listener can begin a new run after a single one, or stop
        // a loop.
        isPlaying = goesOn;
        if (isEnd) onEndAnim(this);
        if (goesOn && !isPlaying) return;  // a listener has stopped it
        if (!isPlaying) {
            Show(index);
            return;
        }
        CancelAfter(&Self::GoNext);  // a listener may have begun a new run
    }
    After(frameSpeed, &Self::GoNext);
}
