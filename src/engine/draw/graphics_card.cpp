#include "engine/draw/graphics_card.h"

#include <unordered_map>

#include "engine/device/background_copy.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/gl.h"
#include "engine/draw/picture_readers.h"
#include "engine/draw/texture_atlas.h"
#include "engine/scene/frame.h"

namespace {

// A picture that another thread is reading for the card.
struct Reading {
    Ref<Texture2D> texture;
    int halvings;
    bool isOfFile;  // else its pixels are in memory
    std::future<CardPicture> picture;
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

// How a picture is on the card.
struct CardEntry {
    bool isOpaque = false;
    int halvings = 0;               // by which it is smaller than the picture
    TextureAtlas* atlas = nullptr;  // that it shares with others
    Rect part{0, 0, 1, 1};          // of its texture, 0 to 1
};
std::unordered_map<const Texture2D*, CardEntry>& AllCardEntries() {
    // Textures may outlive everything else.
    static auto& pictures = *new std::unordered_map<const Texture2D*, CardEntry>;
    return pictures;
}
const CardEntry* FindCardEntry(const Texture2D& texture) {
    auto entry = AllCardEntries().find(&texture);
    return entry == AllCardEntries().end() ? nullptr : &entry->second;
}

// What all things that draw a picture need of it. Kept as long as the picture exists.
struct PictureNeeds {
    int halvings = GraphicsCard::kMostHalvings;  // how many they all allow
    bool isAlone = false;                        // it needs a texture of its own
};
std::unordered_map<const Texture2D*, PictureNeeds>& AllNeeds() {
    static auto& needs = *new std::unordered_map<const Texture2D*, PictureNeeds>;
    return needs;
}
PictureNeeds NeedsOf(const Texture2D& texture) {
    static const int largestSide = [] {
        int side = 0;
        glGetIntegerv(GL_MAX_TEXTURE_SIZE, &side);
        return side;
    }();
    auto entry = AllNeeds().find(&texture);
    auto needs = entry == AllNeeds().end() ? PictureNeeds() : entry->second;
    while (std::max(texture.width, texture.height) >> needs.halvings > largestSide) ++needs.halvings;  // else it fails
    return needs;
}

Vector2Int SizeOnCard(const Texture2D& texture) {
    auto* entry = FindCardEntry(texture);
    int halvings = entry ? entry->halvings : 0;
    return {std::max(texture.width >> halvings, 1), std::max(texture.height >> halvings, 1)};
}

size_t BytesOnCard(const Texture2D& texture) {
    auto* entry = FindCardEntry(texture);
    if (entry && entry->atlas) return TextureAtlas::BytesOf(entry->part);
    auto [width, height] = SizeOnCard(texture);
    size_t bytes = size_t(width) * height * 4;
    return texture.mipmaps ? bytes * 4 / 3 : bytes;  // all smaller copies together take a third of the largest one
}

auto FindReading(const Texture2D* texture) {
    return std::ranges::find_if(readings, [&](auto& reading) { return reading.texture == texture; });
}

// Photographs are only on the card, which a copy of the town can't use. So their pixels are fetched before the copy.
const AtCopy fetchPhotos(
    [] {
        for (auto& [texture, entry] : AllCardEntries()) {
            if (texture->File().empty() && texture->readable && &texture->GetType() == &TypeOf<Texture2D>())
                texture->Pixels();
        }
    },
    nullptr);

}  // namespace

// ---- pictures on the card

bool GraphicsCard::IsOpaque(Texture2D& texture) {
    auto* entry = FindCardEntry(texture);
    return entry && entry->isOpaque;
}

Rect GraphicsCard::PartOf(Texture2D& texture) {
    auto* entry = FindCardEntry(texture);
    return entry ? entry->part : Rect{0, 0, 1, 1};
}

void GraphicsCard::AllowHalvings(Texture2D& texture, int times) {
    int& allowed = AllNeeds()[&texture].halvings;
    allowed = std::min(allowed, times);
}

bool GraphicsCard::IsSharp(Texture2D& texture) {
    return texture.cardTexture && AllCardEntries()[&texture].halvings <= NeedsOf(texture).halvings;
}

void GraphicsCard::StopSharing(Texture2D& texture) {
    bool& isAlone = AllNeeds()[&texture].isAlone;
    if (isAlone) return;
    isAlone = true;
    auto* entry = FindCardEntry(texture);
    if (entry && entry->atlas) texture.Unload();
}

void GraphicsCard::RemoveIdlePictures() {
    constexpr size_t kMost = 90'000'000;  // bytes
    constexpr int kLately = 30;           // frames
    size_t bytes = 0;
    std::vector<Texture2D*> idle;
    for (auto& [texture, entry] : AllCardEntries()) {
        bytes += BytesOnCard(*texture);
        bool isIdle = texture->drawnAt < Time::FrameCount() - kLately;
        if (isIdle && !texture->file.empty()) idle.push_back(const_cast<Texture2D*>(texture));
    }
    if (bytes <= kMost) return;
    std::ranges::sort(idle, {}, &Texture2D::drawnAt);
    for (auto* texture : idle) {
        if (bytes <= kMost * 3 / 4) return;
        bytes -= BytesOnCard(*texture);
        texture->RemoveFromCard();
    }
}

// ---- reading pictures

void GraphicsCard::Upload(std::vector<Texture2D*> textures, bool canWait) {
    if (canWait) {
        auto tooSmall = std::ranges::partition(textures, [](auto* texture) { return !texture->cardTexture; });
        blurredPictures.insert(blurredPictures.end(), tooSmall.begin(), tooSmall.end());
        textures.erase(tooSmall.begin(), tooSmall.end());
    }
    UploadNow(std::move(textures));
}

static int PixelCount(const Texture2D* texture) { return texture->width * texture->height; }

// The largest are read first, and each goes to the card as soon as it has been read.
void GraphicsCard::UploadNow(std::vector<Texture2D*> waiting) {
    std::vector<Texture2D*> begun;
    std::ranges::sort(waiting, {}, PixelCount);
    while (!waiting.empty() || !begun.empty()) {
        for (; begun.size() < kManyReadings && !waiting.empty(); waiting.pop_back()) {
            waiting.back()->StartReading();
            begun.push_back(waiting.back());
        }
        auto next = std::ranges::find_if(begun, [](auto* texture) { return FindReading(texture)->IsDone(); });
        if (next == begun.end()) next = begun.begin();
        (*next)->FinishReading();
        begun.erase(next);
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
    auto texture = reading->texture;
    if (texture->cardTexture) DrawList::RedrawAll();  // it is visible already, and gets sharper now
    texture->FinishReading();
}

void GraphicsCard::StartReadings(size_t most) {
    for (auto* textures : {&blurredPictures, &nearbyPictures}) {
        for (; readings.size() < most && !textures->empty(); textures->pop_back())
            if (!IsSharp(*textures->back())) textures->back()->StartReading();
    }
}

void Texture2D::StartReading() {
    if (FindReading(this) != readings.end()) return;
    auto needs = NeedsOf(*this);
    int halvings = file.empty() ? 0 : needs.halvings;
    bool isClamped = wrapU == TextureWrap::Clamp && wrapV == TextureWrap::Clamp;
    bool canShare = !file.empty() && isClamped && mipmaps && !needs.isAlone;
    // Another thread calls this, so it has its own copies of all that it needs.
    auto read = [=, mipmaps = mipmaps, pixels = pixels, file = file, width = width, height = height] {
        auto rows =
            pixels.empty() ? PictureRows::OfFile(file, width, height) : PictureRows::Of(pixels.data(), width, height);
        rows = PictureRows::Premultiplied(std::move(rows));
        for (int i = 0; i < halvings; ++i) rows = PictureRows::Halved(std::move(rows));
        auto forAtlas = canShare ? TextureAtlas::Prepare(*rows) : std::nullopt;
        return forAtlas ? std::move(*forAtlas) : CardPicture(*rows, mipmaps);
    };
    readings.push_back({this, halvings, pixels.empty(), PictureReaders::Read(std::move(read))});
}

void Texture2D::FinishReading() {
    auto reading = FindReading(this);
    int halvings = reading->halvings;
    bool isOfFile = reading->isOfFile;
    auto answer = std::move(reading->picture);
    Ref<Texture2D> self = this;  // keeps it alive without the reading
    readings.erase(reading);
    CardPicture picture;
    try {
        picture = answer.get();
    } catch (const std::exception&) {
        if (!isOfFile) throw;
        Pixels();  // logs that the file can't be read, and makes an invisible picture instead
        StartReading();
        FinishReading();
        return;
    }
    if (GraphicsCard::IsSharp(*this)) return;
    bool isForAtlas = picture.gap > 0;
    if (isForAtlas && NeedsOf(*this).isAlone) {  // since the reading began
        StartReading();
        FinishReading();
        return;
    }
    if (cardTexture) RemoveFromCard();
    AllCardEntries()[this].halvings = halvings;
    if (isForAtlas) {
        auto [width, height] = SizeOnCard(*this);
        auto [atlas, part] = TextureAtlas::AddPicture(picture, width, height);
        AllCardEntries()[this] = {picture.isOpaque, halvings, atlas, part};
        cardTexture = atlas->cardTexture;
        drawnAt = Time::FrameCount();
    } else {
        SendToCard(picture);
    }
    if (!file.empty() || !readable) std::vector<uint8_t>().swap(pixels);
}

// ---- a texture of its own

void Texture2D::MakeOnCard() {
    AllCardEntries().try_emplace(this);
    drawnAt = Time::FrameCount();
    if (cardTexture || BackgroundCopy::IsCopy()) return;
    glGenTextures(1, &cardTexture);
    glBindTexture(GL_TEXTURE_2D, cardTexture);
    auto [width, height] = SizeOnCard(*this);
    int levels = mipmaps ? std::bit_width(unsigned(std::max(width, height))) : 1;
    glTexStorage2D(GL_TEXTURE_2D, levels, GL_RGBA8, width, height);
    auto modeOf = [](TextureWrap wrap) {
        if (wrap == TextureWrap::Repeat) return GL_REPEAT;
        return wrap == TextureWrap::Mirror ? GL_MIRRORED_REPEAT : GL_CLAMP_TO_EDGE;
    };
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, modeOf(wrapU));
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, modeOf(wrapV));
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    // Takes only the copy of the nearest size. Flat pictures have one scale, and mixing two copies takes 50 % longer.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, mipmaps ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR);
}

void Texture2D::SendToCard(const CardPicture& picture) {
    MakeOnCard();
    glBindTexture(GL_TEXTURE_2D, cardTexture);
    for (int i = 0; auto& level : picture.levels)
        glTexSubImage2D(GL_TEXTURE_2D, i++, 0, 0, level.width, level.height, GL_RGBA, GL_UNSIGNED_BYTE, level.pixels);
    AllCardEntries()[this].isOpaque = picture.isOpaque;
}

void Texture2D::Apply() {
    bool wasSeen = cardTexture && gl::EnsureContext();
    Pixels();  // reads them while the file or the card still has them
    auto* entry = FindCardEntry(*this);
    if (entry && (entry->atlas || entry->halvings)) RemoveFromCard();
    file.clear();
    AllCardEntries().erase(this);
    auto reading = FindReading(this);
    if (reading != readings.end()) readings.erase(reading);  // it has the old pixels
    if (wasSeen) {
        auto rows = PictureRows::Premultiplied(PictureRows::Of(pixels.data(), width, height));
        SendToCard(CardPicture(*rows, mipmaps));
    }
    DrawList::RedrawAll();
}

void Texture2D::RemoveFromCard() {
    auto* entry = FindCardEntry(*this);
    if (entry && entry->atlas)
        entry->atlas->RemovePicture(entry->part);
    else if (cardTexture && gl::EnsureContext())
        glDeleteTextures(1, &cardTexture);
    cardTexture = 0;
    AllCardEntries().erase(this);
}

Texture2D::~Texture2D() {
    RemoveFromCard();
    AllNeeds().erase(this);
}
