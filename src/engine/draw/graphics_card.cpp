/*
 * Decides which pictures are read, when, and how many at once. StartReading hands the work to
 * another thread and adds an entry to readings; FinishReading takes the entry out, waits for the
 * result if need be, and sends it to the card. Upload runs both until its pictures are there,
 * while ContinueReading finishes at most one reading a frame and fills up from the two waiting
 * lists. All calls to the card stay on the calling thread.
 */
#include "engine/draw/graphics_card.h"

#include <chrono>

#include "engine/draw/draw_list.h"
#include "engine/draw/gpu_texture.h"
#include "engine/draw/picture_readers.h"
#include "engine/draw/texture_atlas.h"
#include "engine/scene/frame.h"

namespace {

// A picture that another thread is reading for the graphics card.
struct Reading {
    Ref<Texture2D> texture;
    int halvings;
    bool isOfFile;  // else its pixels are in memory
    std::future<GpuPicture> picture;
    bool IsDone() const { return picture.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }
};
std::vector<Reading> readings;
constexpr size_t kFewReadings = 2, kManyReadings = 12;  // the most at a time
std::vector<Ref<Texture2D>> blurredPictures;            // visible, but too small on the card: to be read soon
std::vector<Ref<Texture2D>> nearbyPictures;             // not visible yet: to be read later
const AtReset forgetReadings([] {
    nearbyPictures.clear();
    blurredPictures.clear();
    readings.clear();
});

auto FindReading(const Texture2D* texture) {
    return std::ranges::find_if(readings, [&](auto& reading) { return reading.texture == texture; });
}

bool IsOnCard(const Texture2D* texture) { return GpuTexture::Of(*texture).Number(); }
int PixelCount(const Texture2D* texture) { return texture->width * texture->height; }

}  // namespace

void GraphicsCard::RemoveIdlePictures() {
    constexpr size_t kMostBytes = 90'000'000;
    constexpr int kFramesUntilIdle = 30;
    size_t bytes = 0;
    std::vector<Texture2D*> idle;
    for (auto* texture : GpuTexture::All()) {
        auto& onCard = GpuTexture::Of(*texture);
        bytes += onCard.Bytes();
        // In frame 100, a picture last drawn in frame 69 is idle, and one drawn in frame 70 isn't.
        bool isIdle = onCard.lastDrawnFrame < Time::FrameCount() - kFramesUntilIdle;
        if (isIdle && !texture->file.empty()) idle.push_back(texture);
    }
    if (bytes <= kMostBytes) return;
    // Removing changes the set that the loop above goes through, so the idle pictures are
    // collected first. The sort puts those drawn longest ago in front.
    std::ranges::sort(idle, {}, [](auto* texture) { return GpuTexture::Of(*texture).lastDrawnFrame; });
    for (auto* texture : idle) {
        // Goes on down to 67.5 million bytes, well below the limit, so that the next few pictures
        // don't start another removal at once.
        if (bytes <= kMostBytes * 3 / 4) return;
        // Bytes must be asked before Remove, which forgets the atlas and the halvings it is
        // computed from.
        bytes -= GpuTexture::Of(*texture).Bytes();
        GpuTexture::Of(*texture).Remove();
    }
}

// ---- reading pictures

void GraphicsCard::Upload(std::vector<Texture2D*> textures, bool canWait) {
    if (canWait) {
        // Pictures that aren't on the card yet move to the front and stay in textures; the rest go
        // to the waiting list.
        auto tooSmall = std::ranges::partition(textures, std::not_fn(IsOnCard));
        blurredPictures.insert(blurredPictures.end(), tooSmall.begin(), tooSmall.end());
        textures.erase(tooSmall.begin(), tooSmall.end());
    }
    UploadNow(std::move(textures));
}

// The largest are read first, and each goes to the card as soon as it has been read.
void GraphicsCard::UploadNow(std::vector<Texture2D*> waiting) {
    std::vector<Texture2D*> begun;
    // Smallest first, because pop_back takes from the end. Each texture should be in the list only
    // once: finishing it removes its entry from readings, which the search below relies on.
    std::ranges::sort(waiting, {}, PixelCount);
    while (!waiting.empty() || !begun.empty()) {
        for (; begun.size() < kManyReadings && !waiting.empty(); waiting.pop_back()) {
            StartReading(*waiting.back());
            begun.push_back(waiting.back());
        }
        auto finished = std::ranges::find_if(begun, [](auto* texture) { return FindReading(texture)->IsDone(); });
        // None is done yet, so FinishReading waits for the one begun first.
        if (finished == begun.end()) finished = begun.begin();
        FinishReading(**finished);
        begun.erase(finished);
    }
}

void GraphicsCard::ReadAhead(std::vector<Texture2D*> textures) {
    nearbyPictures.assign(textures.begin(), textures.end());
}

void GraphicsCard::ReadSoon(std::vector<Texture2D*> textures) {
    std::ranges::sort(textures, {}, PixelCount);  // the last is read first
    ReadAhead(std::move(textures));
    FinishOneReading();
    StartReadings(kManyReadings);
}

void GraphicsCard::ContinueReading() {
    FinishOneReading();
    StartReadings(kFewReadings);
}

void GraphicsCard::FinishOneReading() {
    auto reading = std::ranges::find_if(readings, &Reading::IsDone);
    if (reading == readings.end()) return;
    // A reference of its own, because FinishReading removes the entry.
    auto texture = reading->texture;
    if (IsOnCard(texture)) DrawList::RedrawAll();  // it is visible already, and gets sharper now
    FinishReading(*texture);
}

void GraphicsCard::StartReadings(size_t most) {
    // Blurred pictures come first, because they are in view. Those that have become sharp
    // meanwhile are dropped without taking up a reading.
    for (auto* textures : {&blurredPictures, &nearbyPictures}) {
        for (; readings.size() < most && !textures->empty(); textures->pop_back())
            if (!GpuTexture::Of(*textures->back()).IsSharp()) StartReading(*textures->back());
    }
}

void GraphicsCard::StopReading(const Texture2D& texture) {
    auto reading = FindReading(&texture);
    if (reading != readings.end()) readings.erase(reading);
}

void GraphicsCard::StartReading(Texture2D& texture) {
    if (FindReading(&texture) != readings.end()) return;
    auto& onCard = GpuTexture::Of(texture);
    int halvings = texture.file.empty() ? 0 : onCard.AllowedHalvings();
    // Another thread calls this, so it has its own copies of all that it needs.
    auto read = [halvings, canShare = onCard.CanShare(), mipmaps = texture.mipmaps, pixels = texture.pixels,
                 file = texture.file, width = texture.width, height = texture.height] {
        auto rows =
            pixels.empty() ? PictureRows::OfFile(file, width, height) : PictureRows::Of(pixels.data(), width, height);
        // Colours are multiplied by alpha before the halving, so that the colour of invisible
        // pixels doesn't mix into the edges.
        rows = PictureRows::Premultiplied(std::move(rows));
        for (int i = 0; i < halvings; ++i) rows = PictureRows::Halved(std::move(rows));
        auto forAtlas = canShare ? TextureAtlas::Prepare(*rows) : std::nullopt;
        return forAtlas ? std::move(*forAtlas) : GpuPicture(*rows, mipmaps);
    };
    readings.push_back({&texture, halvings, texture.pixels.empty(), PictureReaders::Read(std::move(read))});
}

void GraphicsCard::FinishReading(Texture2D& texture) {
    auto entry = FindReading(&texture);
    auto reading = std::move(*entry);  // it keeps the texture alive
    // The entry must go before readAgain, because StartReading does nothing for a texture that
    // still has one.
    readings.erase(entry);
    auto readAgain = [&] {
        StartReading(texture);
        FinishReading(texture);
    };
    GpuPicture picture;
    try {
        picture = reading.picture.get();
    } catch (const std::exception&) {
        // After a failed file the second try reads from memory. If that fails too, the error is
        // passed on, so this can't go round forever.
        if (!reading.isOfFile) throw;
        texture.Pixels();  // logs that the file can't be read, and makes an invisible picture instead
        readAgain();
        return;
    }
    auto& onCard = GpuTexture::Of(texture);
    // The picture on the card is large enough already, so this result is dropped.
    if (onCard.IsSharp()) return;
    bool isForAtlas = picture.gap > 0;
    if (isForAtlas && !onCard.CanShare()) {  // since the reading began
        readAgain();
        return;
    }
    onCard.Send(picture, reading.halvings);
    // The swap gives the memory back, which clear() wouldn't. Readable pictures without a file
    // keep their pixels.
    if (!texture.file.empty() || !texture.readable) std::vector<uint8_t>().swap(texture.pixels);
}
