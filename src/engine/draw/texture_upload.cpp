#include <future>
#include <unordered_map>

#include "engine/draw/draw_list.h"
#include "engine/draw/gl.h"

// Reading a picture takes longer than a frame has, so other threads do it: several at once for what must be seen now,
// a few at a time for what lies near.

namespace {

using Pixels = std::vector<uint8_t>;
struct Reading {
    Ref<Texture2D> texture;
    std::future<Pixels> pixels;
};
std::vector<Reading> readings;
std::vector<Ref<Texture2D>> wanted;  // for later
// And whether they are opaque.
std::unordered_map<Texture2D*, bool>& OnCard() {
    static auto& all = *new std::unordered_map<Texture2D*, bool>;  // textures may outlive everything else
    return all;
}
const AtReset forget([] { wanted.clear(), readings.clear(); });

// On the card colours are multiplied by their alpha: so edges blend and shrink without a dark or light rim.
Pixels Premultiplied(Pixels pixels) {
    for (size_t i = 0; i < pixels.size(); i += 4)
        if (unsigned a = pixels[i + 3]; a < 255)
            for (int c = 0; c < 3; ++c) pixels[i + c] = uint8_t((pixels[i + c] * a + 127) / 255);
    return pixels;
}

// As a rule the first pixel of a picture that isn't tells.
bool AreOpaque(const uint8_t* pixels, size_t count) {
    while (count > 0 && pixels[3] == 255) pixels += 4, --count;
    return count == 0;
}

auto FindReading(const Texture2D* texture) {
    return std::find_if(readings.begin(), readings.end(), [&](auto& reading) { return reading.texture == texture; });
}

}  // namespace

bool gl::IsOpaque(Texture2D& texture) {
    auto found = OnCard().find(&texture);
    return found != OnCard().end() && found->second;
}

void Texture2D::StartReading() {
    if (FindReading(this) != readings.end()) return;
    readings.push_back(
        {this, std::async(std::launch::async, [pixels = pixels, file = file, width = width, height = height] {
             return Premultiplied(pixels.empty() ? ReadFile(file, width, height) : pixels);
         })});
}

void Texture2D::FinishReading() {
    auto reading = FindReading(this);
    auto read = reading->pixels.get();
    Ref<Texture2D> self = this;
    readings.erase(reading);
    if (gpu) return;
    Send((read.empty() ? Pixels() : read).data());
    if (!file.empty() || !readable) std::vector<uint8_t>().swap(pixels);
}

void Texture2D::Upload(std::span<Texture2D* const> textures) {
    constexpr size_t kAtOnce = 8;
    for (; !textures.empty(); textures = textures.subspan(std::min(kAtOnce, textures.size()))) {
        auto some = textures.first(std::min(kAtOnce, textures.size()));
        for (auto* texture : some) texture->StartReading();
        for (auto* texture : some) texture->FinishReading();
    }
}

void Texture2D::ReadAhead(std::span<Texture2D* const> textures) { wanted.assign(textures.begin(), textures.end()); }

void Texture2D::ContinueReading() {
    constexpr size_t kAtOnce = 2;
    for (auto& reading : readings)
        if (reading.pixels.wait_for(std::chrono::seconds(0)) == std::future_status::ready) {
            reading.texture->FinishReading();
            break;  // one a frame
        }
    for (; readings.size() < kAtOnce && !wanted.empty(); wanted.pop_back())
        if (!wanted.back()->gpu) wanted.back()->StartReading();
}

void Texture2D::MakeRoom() {
    constexpr size_t kRoom = 300'000'000;  // bytes
    constexpr int kLately = 30;            // frames
    auto size = [](const Texture2D* texture) { return size_t(texture->width) * texture->height * 4; };
    size_t taken = 0;
    std::vector<Texture2D*> idle;
    for (auto& [texture, isOpaque] : OnCard()) {
        taken += size(texture);
        if (!texture->file.empty() && texture->drawnAt < Time::Frame() - kLately) idle.push_back(texture);
    }
    if (taken <= kRoom) return;
    std::sort(idle.begin(), idle.end(), [](auto* a, auto* b) { return a->drawnAt < b->drawnAt; });
    for (auto* texture : idle) {
        if (taken <= kRoom * 3 / 4) return;
        taken -= size(texture);
        texture->LeaveCard();
    }
}

void Texture2D::LeaveCard() {
    if (gpu) glDeleteTextures(1, &gpu);
    gpu = 0;
    OnCard().erase(this);
}

void Texture2D::Apply() {
    file.clear();
    if (gpu) Send(Premultiplied(Pixels()).data());
    DrawList::SetStale();
}

void Texture2D::Send(const uint8_t* premultiplied) {
    if (!gpu) glGenTextures(1, &gpu);
    OnCard()[this] = premultiplied && AreOpaque(premultiplied, size_t(width) * height);
    drawnAt = Time::Frame();
    glBindTexture(GL_TEXTURE_2D, gpu);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, premultiplied);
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
