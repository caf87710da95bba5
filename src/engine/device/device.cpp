/*
 * Answers questions about the machine through SDL, the file system and uname, and holds the pause
 * and quit states. Values pretended by tests go before the real ones, until a reset clears them. A
 * pause is passed on through onPause, to which the loudspeakers listen.
 */
#include "engine/device/device.h"

#include <sys/utsname.h>

#include <SDL.h>

#include "engine/scene/frame.h"

namespace fs = std::filesystem;

namespace {

constexpr Vector2Int kUsualSize{1280, 720};
Vector2Int screenSize = kUsualSize;
int pretendedMemory = -1;
int64_t pretendedSpace = -1;
bool paused = false, quitting = false;

const AtReset forgetDevice([] {
    screenSize = kUsualSize;
    pretendedMemory = -1;
    pretendedSpace = -1;
    paused = quitting = false;
});

}  // namespace

Event<bool> Device::onPause, Device::onFocus;

int Device::MemorySizeMB() { return pretendedMemory >= 0 ? pretendedMemory : SDL_GetSystemRAM(); }
void Device::PretendMemorySizeMB(int size) { pretendedMemory = size; }
void Device::PretendFreeSpaceMB(int64_t size) { pretendedSpace = size; }

int64_t Device::FreeSpaceMB(const fs::path& folder) {
    if (pretendedSpace >= 0) return pretendedSpace;
    std::error_code error;
    // Climbs to the nearest folder that exists: for /data/new/sub with only /data present, it asks
    // about /data. The root is its own parent, which ends the loop.
    auto present = fs::absolute(folder, error);
    while (!fs::exists(present, error) && present != present.parent_path()) present = present.parent_path();
    auto space = fs::space(present, error);
    // Bytes to units of 1024 * 1024: 5,000,000,000 gives 4768. An error counts as no space.
    return error ? 0 : int64_t(space.available >> 20);
}

bool Device::HasScreen() {
    auto* driver = SDL_GetCurrentVideoDriver();
    return driver && driver != std::string_view("offscreen") && driver != std::string_view("dummy");
}

Vector2Int Device::ScreenSize() { return screenSize; }
void Device::SetScreenSize(Vector2Int pixels) { screenSize = {std::max(pixels.x, 1), std::max(pixels.y, 1)}; }

float Device::DotsPerInch() {
    constexpr float kUsual = 96;
    float dots = 0;
    if (!SDL_WasInit(SDL_INIT_VIDEO) || SDL_GetDisplayDPI(0, &dots, nullptr, nullptr) != 0) return kUsual;
    return dots >= 50 && dots <= 1000 ? dots : kUsual;  // some displays tell nonsense
}

void Device::KeepAwake(bool on) {
    if (on)
        SDL_DisableScreenSaver();
    else
        SDL_EnableScreenSaver();
}

void Device::Quit() { quitting = true; }
bool Device::IsQuitting() { return quitting; }
bool Device::IsPaused() { return paused; }

void Device::ReportPause(bool isPaused) {
    if (isPaused == paused) return;
    // Set before the event, so that a handler that asks IsPaused() gets the new state.
    paused = isPaused;
    onPause(isPaused);
}

std::string Device::OperatingSystem() {
    utsname system{};
    uname(&system);
    std::string release = system.release;
    // Cuts at the first dot or hyphen after the first dot: "6.1.0-18" becomes "6.1".
    return system.sysname + (" " + release.substr(0, release.find_first_of(".-", release.find('.') + 1)));
}

std::string Device::Model() {
    utsname system{};
    uname(&system);
    return std::string("desktop ") + system.machine;
}
