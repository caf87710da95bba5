#pragma once
#include <functional>

// The town's clock. A frame always lasts 1/30 s of game time, so that a minute can be replayed exactly.
struct Time {
    static constexpr float kFrame = 1 / 30.f, kStep = 1 / 60.f;

    // Game time since the start, constant within a frame. Variables for such a moment are double, too: in a town that
    // is open for months, a float would be a second off.
    static double Now();
    static bool IsPast(double moment);  // whether Now() has reached moment; rounding errors don't matter
    static float Delta();               // seconds of this frame, or of the physics step that calls it; 0 while stopped
    // Game time stands still, and with it physics, waits for seconds, delayed calls, tweens, animations and particles.
    // Frames, touches, updates and widgets go on.
    static void SetStopped(bool on);
    static bool IsStopped();
    static int FrameCount();       // frames so far, also while the time is stopped
    static double SinceStartup();  // real seconds
};

// One frame of the town.
class Frame {
  public:
    // All that happens in a frame, from the first to the last. Other files add their part to a step with AtFrame.
    enum Step {
        HandleAnswers,  // from other threads
        ReadFingers,    // and keys
        FollowWindow,   // the town's picture gets the size of the window
        AdvanceSounds,  // and end those that are over
        TouchWidgets,   // buttons and lists hear of the fingers

        // From here to PhysicsRoutines, all happens twice in a frame, and not at all while the time is stopped.
        PhysicsUpdate,    // the hook
        AnimateBodies,    // by animators that follow physics
        MoveBodies,       // and tell of contacts
        PhysicsRoutines,  // those that wait for a PhysicsStep()

        Start,             // the hooks Start and WhenLoaded, of new components
        Update,            // the hook
        UpdateRoutines,    // those that wait for a frame, a time or a condition
        DelayedCalls,      // those that are due: see Component::After
        AdvanceTweens,     // things move or change their colour
        AdvanceAnimators,  // those that don't follow physics
        LateUpdate,        // the hook
        LateRoutines,      // those of Segment::LateUpdate

        ChooseSounds,      // the loudspeakers play only the most important ones
        ShowSwaying,       // punches and shakes move things, but only in the picture
        PlaceCanvases,     // in front of their cameras
        ArrangeWidgets,    // in rows, columns and grids
        AdvanceParticles,  // sparks and smoke
        DrawPicture,       // all cameras
        HideSwaying,       // things are at their places again
        FrameEndRoutines,  // those that wait for the FrameEnd()

        ShowPicture,       // in the window
        SaveProgress,      // quickly, in small files
        SaveInBackground,  // everything, in a copy of the program
        LoadScenes,        // large ones take several frames
        DestroyObjects,    // for which Destroy was called
        kStepCount
    };

    static void Advance();
    static void Advance(int frames);
    static void AddCall(Step step, void (*call)());
    static void Skip(int frames);  // only counts them, as if the town had been open for so long. For tests
    static bool IsRunning();       // inside Advance

    // Ends every scene and routine at once. Afterwards the town is as before its first frame. For tests: the program
    // itself ends without it.
    static void Reset();
    static void AddResetCall(void (*call)());

  private:
    static void Run(Step first, Step end);  // all steps before end
    static void RunOwnPart(Step step);
};

// Adds a call to a step of each frame: static const AtFrame showing(Frame::ShowPicture, ShowWindow);
struct AtFrame {
    AtFrame(Frame::Step step, void (*call)()) { Frame::AddCall(step, call); }
};

// Gives Frame::Reset a function that clears a file's static variables.
struct AtReset {
    AtReset(void (*call)()) { Frame::AddResetCall(call); }
};
