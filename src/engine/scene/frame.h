#pragma once
#include <functional>

// The town's clock. A frame always lasts 1/30 s of game time, so that a minute can be replayed exactly.
struct Time {
    static constexpr float kFrame = 1 / 30.f, kStep = 1 / 60.f;

    static float Now();                // game time since the start, constant within a frame
    static bool IsPast(float moment);  // whether Now() has reached moment; rounding errors don't matter
    static float Delta();              // seconds of this frame, or of the physics step that calls it; 0 while stopped
    // Game time stands still, and with it physics, waits for seconds, delayed calls, tweens, animations and particles.
    // Frames, touches, updates and widgets go on.
    static void SetStopped(bool on);
    static bool IsStopped();
    static int FrameCount();       // frames so far, also while the time is stopped
    static double SinceStartup();  // real seconds
};

// One frame of the town, always in this order:
//   Begin (touches arrive), two physics steps (hooks, Physics, contacts, routines that wait for a step), start hooks,
//   update hooks, routines and delayed calls, Animate (tweens, animators), late-update hooks, Draw, routines that wait
//   for the frame's end, End (the window shows the picture), loading of scenes, destruction.
// Other files add their work with AtFrame, to the steps that have a name in Phase.
class Frame {
  public:
    enum Phase { Begin, Physics, Animate, Draw, End, kPhaseCount };

    static void Advance();
    static void Advance(int frames);
    static void AddCall(Phase phase, int order, void (*call)());  // lower orders first
    static bool IsRunning();                                      // inside Advance

    // Ends every scene and routine at once. Afterwards the town is as before its first frame. For tests and for
    // leaving.
    static void Reset();
    static void AddResetCall(void (*call)());
};

// Adds a call to a phase of each frame: static const AtFrame sounds(Frame::End, 0, UpdateSounds);
struct AtFrame {
    AtFrame(Frame::Phase phase, int order, void (*call)()) { Frame::AddCall(phase, order, call); }
};

// Gives Frame::Reset a function that clears a file's static variables.
struct AtReset {
    AtReset(void (*call)()) { Frame::AddResetCall(call); }
};
