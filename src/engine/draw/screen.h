#pragma once
#include <filesystem>

#include "engine/draw/camera.h"

// What cameras without a target draw into. Without it the town runs all the same, unseen; cameras with a target and
// photographs need none.
struct Screen {
    // Opens the window, whose size is followed from then on. False, after a line in the log, when there can't be one.
    static bool Open(const std::string& title, Vector2Int size, bool fullScreen = false);
    // For tests: that many pixels without a window, until the town is reset.
    static bool OpenHidden(Vector2Int pixels);
    static void Close();

    static Ref<RenderTexture> Picture();    // of this frame, or the last one; null while the screen is closed
    static Color32 PixelAt(Vector2 pixel);  // from the lower left; clear outside and while it is closed
    static bool Save(const std::filesystem::path& png);
    static void Show();     // the picture, in the window, when the frame ends
    static void ShowNow();  // before something that takes long
};
