#include "engine/draw/screen.h"

#include <EGL/egl.h>
#include <SDL.h>

#include <atomic>
#include <fstream>
#include <utility>

#include "engine/device/background_copy.h"
#include "engine/device/device.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/gl.h"

namespace {

SDL_Window* window = nullptr;  // hidden at first: drawing needs a context, and a context needs a window
enum { Closed, Hidden, Shown } state = Closed;
bool isOpening = false;   // until the first picture, because a window without one shows what is behind it
bool isTooLarge = false;  // for the display
// How often the picture must still be shown. Once isn't enough: after a change of size the window shows the first one
// in the old size, and it may use several buffers in turn.
std::atomic<int> showings = 0;

Ref<RenderTexture>& ScreenPicture() {
    static auto& picture = *new Ref<RenderTexture>;
    return picture;
}

// Shows the picture again when the window was covered, because other windows may have wiped it out.
int WatchEvents(void*, SDL_Event* event) {
    if (event->type == SDL_WINDOWEVENT && event->window.event == SDL_WINDOWEVENT_EXPOSED) Screen::Show();
    return 1;
}

bool IsOnWayland() { return SDL_GetCurrentVideoDriver() == std::string_view("wayland"); }

// Gives away the buffer that came with the context and is as small as the first window. SDL would keep it until the
// window is shown, and some desktops take the window's size from it.
void DropFirstBuffer() {
    eglSwapInterval(eglGetCurrentDisplay(), 0);  // otherwise the next picture waits until this one is seen
    eglSwapBuffers(eglGetCurrentDisplay(), eglGetCurrentSurface(EGL_DRAW));
}

bool MakeContext() {
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // the touch that brings the window to the front counts, too
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) == 0) {
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
        constexpr auto kKind = SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
        window = SDL_CreateWindow("", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, 64, 64, kKind);
        if (window && SDL_GL_CreateContext(window)) {
            if (IsOnWayland()) DropFirstBuffer();
            SDL_AddEventWatch(WatchEvents, nullptr);
            return true;
        }
    }
    LogError(std::string("nothing can be drawn on this machine: ") + SDL_GetError());
    return false;
}

void ShowWindow() {
    SDL_ShowWindow(window);
    // A window that is maximised before it's shown has the wrong size on Wayland. Some desktops end the town for that.
    if (isTooLarge && IsOnWayland()) SDL_MaximizeWindow(window);
}

void FollowWindow() {
    if (state != Shown) return;
    Vector2Int size;
    SDL_GL_GetDrawableSize(window, &size.x, &size.y);
    Device::SetScreenSize(size);
}
const AtFrame following(Frame::FollowWindow, FollowWindow);

// Runs after all others that wait for the frame's end, because they may still read the picture.
void ShowPicture() {
    auto& picture = ScreenPicture();
    if (state != Shown || !picture || showings <= 0) return;
    --showings;
    if (std::exchange(isOpening, false)) ShowWindow();  // not again, as it may have been minimised since
    int width, height;
    SDL_GL_GetDrawableSize(window, &width, &height);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, picture->Framebuffer());
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glBlitFramebuffer(0, 0, picture->width, picture->height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_LINEAR);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    SDL_GL_SwapWindow(window);
}
const AtFrame showing(Frame::ShowPicture, ShowPicture);

const AtCopy unseen(nullptr, [] { state = Closed; });

const AtReset closing([] {
    if (state == Hidden) Screen::Close();
});

}  // namespace

bool gl::EnsureContext() {
    static const bool ready = MakeContext();
    return ready && !BackgroundCopy::IsCopy();
}

bool Screen::Open(const std::string& title, Vector2Int size, bool fullScreen) {
    if (!gl::EnsureContext()) return false;
    SDL_SetWindowTitle(window, title.c_str());
    SDL_SetWindowSize(window, size.x, size.y);
    SDL_SetWindowPosition(window, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED);
    constexpr int kTitle = 40;  // pixels for the title bar
    SDL_Rect free;              // of the screen, without its panels
    isTooLarge = SDL_GetDisplayUsableBounds(0, &free) == 0 && (free.w < size.x || free.h < size.y + kTitle);
    if (isTooLarge && !IsOnWayland())
        SDL_MaximizeWindow(window);  // otherwise nobody could reach its title bar, and the lowest things
    if (fullScreen) SDL_SetWindowFullscreen(window, SDL_WINDOW_FULLSCREEN_DESKTOP);
    SDL_GL_SwapWindow(window);  // otherwise the first picture would have the window's old size
    SDL_GL_SetSwapInterval(1);  // no torn pictures
    state = Shown;
    isOpening = true;
    FollowWindow();
    return true;
}

bool Screen::OpenHidden(Vector2Int pixels) {
    if (!gl::EnsureContext()) return false;
    Device::SetScreenSize(pixels);
    state = Hidden;
    return true;
}

void Screen::Close() {
    if (state == Shown) SDL_HideWindow(window);
    ScreenPicture() = nullptr;
    state = Closed;
}

bool Screen::IsMinimised() {
    if (state != Shown) return false;
    SDL_PumpEvents();
    return SDL_GetWindowFlags(window) & SDL_WINDOW_MINIMIZED;
}

Ref<RenderTexture> Screen::Picture() {
    if (state == Closed) return nullptr;
    auto& picture = ScreenPicture();
    auto size = Device::ScreenSize();
    if (!picture || picture->width != size.x || picture->height != size.y) {
        picture = RenderTexture::Create(size.x, size.y);
        DrawList::RedrawAll();
    }
    return picture;
}

Color32 Screen::PixelAt(Vector2 pixel) {
    auto picture = Picture();
    return picture ? picture->PixelAt(int(std::floor(pixel.x)), int(std::floor(pixel.y))) : Color32();
}

bool Screen::Save(const std::filesystem::path& png) {
    auto picture = Picture();
    if (!picture) return false;
    auto bytes = picture->EncodePng();
    std::ofstream file(png, std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
    file.close();
    if (!file) LogError("the screen can't be saved as " + png.string());
    return bool(file);
}

void Screen::Show() { showings = 3; }
void Screen::ShowNow() {
    Show();
    ShowPicture();
}
