/*
 * A routine shows the frames with a wait after each; a tap starts it, or stops it if it is
 * endless. BeforeSave cuts a run short and shows the picture on which it would have ended.
 */
#include "behaviours/animation/tapped_animation.h"

DESCRIBE(KTCStreetSpriteAnimation, sprRenderer, frames, frameTime, loop, loopCount, pingPong).NotSaved();
METHODS(KTCStreetSpriteAnimation, Play, Stop);

void KTCStreetSpriteAnimation::Play() {
    // Without frames, an endless run would never reach a wait and would hang.
    if (!playing && sprRenderer && !frames.empty()) playing = StartRoutine(PlayAnim());
}

void KTCStreetSpriteAnimation::OnPointerDown(Vector2) {
    if (!playing)
        Play();
    else if (loop && loopCount < 0)
        Stop();
}

void KTCStreetSpriteAnimation::BeforeSave() {
    if (!playing) return;
    Stop();
    sprRenderer->SetSprite(pingPong ? frames.front() : frames.back());
}

Routine KTCStreetSpriteAnimation::PlayAnim() {
    int rounds = loop ? loopCount : 1;
    // A loopCount of 0 still gives one round.
    for (int i = 0; rounds < 0 || i < std::max(rounds, 1); ++i) {
        for (auto& frame : frames) {
            sprRenderer->SetSprite(frame);
            co_await Seconds(frameTime);
        }
        // Frames A, B, C go on with C, B, A, so C stays for two frame times.
        for (size_t n = pingPong ? frames.size() : 0; n > 0; --n) {
            sprRenderer->SetSprite(frames[n - 1]);
            co_await Seconds(frameTime);
        }
    }
}
