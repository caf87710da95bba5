#include <malloc.h>

#include <future>
#include <unordered_map>

#include "engine/device/beside.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/gl.h"
#include "engine/draw/halved.h"
#include "engine/draw/texture_page.h"

// Reading a picture takes longer than a frame has, so other threads do it: several at once for what must be seen now,
// a few at a time for what lies near.

namespace {

// Pictures come and go by the megabyte, each read by a thread of its own. Unless it is told their size, the C library
// keeps all that these threads had.
[[maybe_unused]] const int givesBack = mallopt(M_MMAP_THRESHOLD, 256 * 1024);

using Pixels = std::vector<uint8_t>;
struct Read {
    Pixels pixels;
    std::vector<Pixels> forPage;  // when it can share one
};
struct Reading {
    Ref<Texture2D> texture;
    int halvings;
    std::future<Read> pixels;
};
std::vector<Reading> readings;
constexpr size_t kAhead = 2, kAtOnce = 8;  // threads that read
std::vector<Ref<Texture2D>> wanted;        // for later
std::vector<Ref<Texture2D>> finer;         // soon: they are seen, but not sharp
struct Copy {
    bool isOpaque = false;
    int halved = 0;               // how often
    TexturePage* page = nullptr;  // that it shares with others
    Rect part{0, 0, 1, 1};        // of that
};
std::unordered_map<Texture2D*, Copy>& OnCard() {
    static auto& all = *new std::unordered_map<Texture2D*, Copy>;  // textures may outlive everything else
    return all;
}
// What those who draw a picture need of it, as long as it lives.
struct Needs {
    int halvings = gl::kMostHalvings;  // that they all allow
    bool isAlone = false;              // in a texture of its own
};
std::unordered_map<const Texture2D*, Needs>& AllNeeds() {
    static auto& all = *new std::unordered_map<const Texture2D*, Needs>;
    return all;
}
Needs NeedsOf(const Texture2D* texture) {
    auto known = AllNeeds().find(texture);
    return known == AllNeeds().end() ? Needs() : known->second;
}
const AtReset forgetUploads([] { wanted.clear(), finer.clear(), readings.clear(); });
// Photographs are only on the card, which a copy of the town doesn't have.
const AtCopy fetchPhotos(
    [] {
        for (auto& [texture, copy] : OnCard())
            if (texture->File().empty() && texture->readable && &texture->GetType() == &TypeOf<Texture2D>())
                texture->Pixels();
    },
    nullptr);

// As a rule the first pixel of a picture that isn't tells.
bool AreOpaque(const uint8_t* pixels, size_t count) {
    while (count > 0 && pixels[3] == 255) pixels += 4, --count;
    return count == 0;
}

Vector2Int SizeOnCard(const Texture2D& texture) {
    auto copy = OnCard().find(const_cast<Texture2D*>(&texture));
    int halved = copy == OnCard().end() ? 0 : copy->second.halved;
    return {std::max(texture.width >> halved, 1), std::max(texture.height >> halved, 1)};
}

size_t BytesOnCard(const Texture2D& texture) {
    auto copy = OnCard().find(const_cast<Texture2D*>(&texture));
    if (copy != OnCard().end() && copy->second.page) return TexturePage::BytesOf(copy->second.part);
    auto [wide, high] = SizeOnCard(texture);
    return size_t(wide) * high * (texture.mipmaps ? 16 : 12) / 3;
}

auto FindReading(const Texture2D* texture) {
    return std::find_if(readings.begin(), readings.end(), [&](auto& reading) { return reading.texture == texture; });
}

}  // namespace

bool gl::IsOpaque(Texture2D& texture) {
    auto found = OnCard().find(&texture);
    return found != OnCard().end() && found->second.isOpaque;
}

Rect gl::PartOnCard(Texture2D& texture) {
    auto found = OnCard().find(&texture);
    return found == OnCard().end() ? Rect{0, 0, 1, 1} : found->second.part;
}

void gl::AllowHalvings(Texture2D& texture, int times) {
    int& allowed = AllNeeds()[&texture].halvings;
    allowed = std::min(allowed, times);
}

bool gl::IsOnCard(Texture2D& texture) { return texture.gpu && OnCard()[&texture].halved <= NeedsOf(&texture).halvings; }

void gl::Upload(std::vector<Texture2D*> textures, bool canWait) {
    if (canWait)
        std::erase_if(textures, [](auto* texture) { return texture->gpu && (finer.push_back(texture), true); });
    Texture2D::Upload(textures);
}

void gl::ReadBeside(std::vector<Texture2D*> textures) {
    std::sort(textures.begin(), textures.end(),
              [](auto* a, auto* b) { return a->width * a->height < b->width * b->height; });  // the last one is first
    Texture2D::ReadAhead(textures);
    Texture2D::ContinueReading(true);
}

void gl::GiveOwn(Texture2D& texture) {
    if (std::exchange(AllNeeds()[&texture].isAlone, true)) return;
    auto found = OnCard().find(&texture);
    if (found != OnCard().end() && found->second.page) texture.Unload();
}

void Texture2D::StartReading() {
    if (FindReading(this) != readings.end()) return;
    const auto needs = NeedsOf(this);
    const int times = file.empty() ? 0 : needs.halvings;
    const bool isClamped = wrapU == TextureWrap::Clamp && wrapV == TextureWrap::Clamp;
    const bool canShare = !file.empty() && isClamped && mipmaps && !needs.isAlone;
    auto read = [=, pixels = pixels, file = file, width = width, height = height] {
        Read read;
        int wide = width, high = height, toHalve = times;
        if (toHalve > 0) read.pixels = ReadHalf(file, wide, high);
        if (read.pixels.empty())
            read.pixels = Premultiplied(pixels.empty() ? ReadFile(file, width, height) : pixels);
        else
            --toHalve;
        for (; toHalve > 0 && !read.pixels.empty(); --toHalve)
            read.pixels = Halved(std::move(read.pixels), wide, high);
        if (canShare) read.forPage = TexturePage::Prepare(read.pixels, wide, high);
        return read;
    };
    readings.push_back({this, times, std::async(std::launch::async, read)});
}

void Texture2D::FinishReading() {
    auto reading = FindReading(this);
    auto read = reading->pixels.get();
    const int halvings = reading->halvings;
    Ref<Texture2D> self = this;
    readings.erase(reading);
    if (gl::IsOnCard(*this)) return;
    const bool isThere = !read.pixels.empty(), getsOwn = read.forPage.empty() || NeedsOf(this).isAlone;
    if (gpu && (OnCard()[this].page || !getsOwn)) LeaveCard();
    OnCard()[this].halved = isThere ? halvings : 0;
    if (getsOwn) {
        Send((isThere ? read.pixels : Pixels()).data());
    } else {
        auto [wide, high] = SizeOnCard(*this);
        auto [page, part] = TexturePage::Put(read.forPage, wide, high);
        OnCard()[this] = {AreOpaque(read.pixels.data(), size_t(wide) * high), halvings, page, part};
        gpu = page->gpu, drawnAt = Time::Frame();
    }
    if (!file.empty() || !readable) std::vector<uint8_t>().swap(pixels);
}

void Texture2D::Upload(std::span<Texture2D* const> textures) {
    for (; !textures.empty(); textures = textures.subspan(std::min(kAtOnce, textures.size()))) {
        auto some = textures.first(std::min(kAtOnce, textures.size()));
        for (auto* texture : some) texture->StartReading();
        for (auto* texture : some) texture->FinishReading();
    }
}

void Texture2D::ReadAhead(std::span<Texture2D* const> textures) { wanted.assign(textures.begin(), textures.end()); }

void Texture2D::ContinueReading(bool isInHurry) {
    for (auto& reading : readings)
        if (reading.pixels.wait_for(std::chrono::seconds(0)) == std::future_status::ready) {
            auto texture = reading.texture;
            if (texture->gpu) DrawList::SetStale();  // it is seen already, and now finer
            texture->FinishReading();
            break;  // one a frame
        }
    for (auto* list : {&finer, &wanted})
        for (; readings.size() < (isInHurry ? kAtOnce : kAhead) && !list->empty(); list->pop_back())
            if (!gl::IsOnCard(*list->back())) list->back()->StartReading();
}

void Texture2D::MakeRoom() {
    constexpr size_t kRoom = 110'000'000;  // bytes
    constexpr int kLately = 30;            // frames
    size_t taken = 0;
    std::vector<Texture2D*> idle;
    for (auto& [texture, copy] : OnCard()) {
        taken += BytesOnCard(*texture);
        if (!texture->file.empty() && texture->drawnAt < Time::Frame() - kLately) idle.push_back(texture);
    }
    if (taken <= kRoom) return;
    std::sort(idle.begin(), idle.end(), [](auto* a, auto* b) { return a->drawnAt < b->drawnAt; });
    for (auto* texture : idle) {
        if (taken <= kRoom * 3 / 4) return;
        taken -= BytesOnCard(*texture);
        texture->LeaveCard();
    }
}

Texture2D::~Texture2D() {
    LeaveCard();
    AllNeeds().erase(this);
}

void Texture2D::LeaveCard() {
    auto copy = OnCard().find(this);
    if (copy != OnCard().end() && copy->second.page)
        copy->second.page->Release(copy->second.part);
    else if (gpu && gl::Ready())
        glDeleteTextures(1, &gpu);
    gpu = 0;
    OnCard().erase(this);
}

void Texture2D::Apply() {
    const bool wasSeen = gpu;
    if (auto copy = OnCard().find(this); copy != OnCard().end() && copy->second.page) LeaveCard();
    file.clear();
    OnCard().erase(this);
    if (auto reading = FindReading(this); reading != readings.end()) readings.erase(reading);  // it has the old pixels
    if (wasSeen) Send(Premultiplied(Pixels()).data());
    DrawList::SetStale();
}

void Texture2D::Send(const uint8_t* premultiplied) {
    if (Beside::IsCopy()) return;
    if (!gpu) glGenTextures(1, &gpu);
    auto [wide, high] = SizeOnCard(*this);
    OnCard()[this].isOpaque = premultiplied && AreOpaque(premultiplied, size_t(wide) * high);
    drawnAt = Time::Frame();
    glBindTexture(GL_TEXTURE_2D, gpu);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, wide, high, 0, GL_RGBA, GL_UNSIGNED_BYTE, premultiplied);
    auto wrap = [](TextureWrap w) {
        return w == TextureWrap::Repeat ? GL_REPEAT : w == TextureWrap::Mirror ? GL_MIRRORED_REPEAT : GL_CLAMP_TO_EDGE;
    };
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap(wrapU));
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap(wrapV));
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    // The nearest size alone: a flat picture has one scale, and mixing two sizes takes half as long again.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, mipmaps ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR);
    if (premultiplied) Shrink();
}

void Texture2D::Shrink() {
    if (mipmaps) glGenerateMipmap(GL_TEXTURE_2D);
}
