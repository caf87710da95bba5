#pragma once
#include <filesystem>

#include "engine/draw/camera.h"

// The picture in the window, into which cameras without a target draw. The town also runs without a screen, but unseen.
// Cameras with a target, and photographs, don't need it.
struct Screen {
    // Opens the window. From then on the screen has the window's size. False, after a line in the log, when it fails.
    static bool Open(const std::string& title, Vector2Int size, bool fullScreen = false);
    // For tests: a screen of this size without a window, until the town is reset.
    static bool OpenHidden(Vector2Int pixels);
    static void Close();
    static bool IsMinimised();  // now, also in work that takes longer than a frame

    static Ref<RenderTexture> Picture();    // of this frame, or the last one; null while the screen is closed
    static Color32 PixelAt(Vector2 pixel);  // from the lower left; transparent outside and while it is closed
    static bool Save(const std::filesystem::path& png);
    static void Show();     // brings the picture into the window when the frame ends
    static void ShowNow();  // at once; for use before something that takes long
};
