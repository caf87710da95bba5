#include <malloc.h>

#include <condition_variable>
#include <deque>
#include <future>
#include <thread>
#include <unordered_map>

#include "engine/device/background_copy.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/gl.h"
#include "engine/draw/texture_page.h"

// Reading a picture takes longer than a frame has, so other threads do it: many at once for pictures that must be seen
// now, a few at a time for pictures near the view.

namespace {

// The reading threads take and free many megabytes. With this setting the C library gives large pieces back to the
// system. Otherwise the library keeps all that these threads had.
[[maybe_unused]] const int givesBack = mallopt(M_MMAP_THRESHOLD, 256 * 1024);

// Threads that read pictures. They never end, because starting a thread takes as long as reading a small picture.
class Readers {
  public:
    static std::future<CardPicture> Read(std::function<CardPicture()> read) {
        static auto& all = *new Readers;
        std::packaged_task<CardPicture()> task(std::move(read));
        auto picture = task.get_future();
        {
            std::scoped_lock held(all.lock);
            all.tasks.push_back(std::move(task));
        }
        all.isMore.notify_one();
        return picture;
    }

  private:
    Readers() {
        for (unsigned i = 0; i < std::max(std::thread::hardware_concurrency(), 2u); ++i)
            std::thread([this] { Work(); }).detach();
    }

    void Work() {
        for (;;) {
            std::unique_lock held(lock);
            isMore.wait(held, [this] { return !tasks.empty(); });
            auto task = std::move(tasks.front());
            tasks.pop_front();
            held.unlock();
            task();
        }
    }

    std::mutex lock;
    std::condition_variable isMore;
    std::deque<std::packaged_task<CardPicture()>> tasks;
};

struct Reading {
    Ref<Texture2D> texture;
    int halvings;
    std::future<CardPicture> picture;
    bool IsDone() const { return picture.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }
};
std::vector<Reading> readings;
constexpr size_t kAhead = 2, kAtOnce = 12;  // the most pictures that are read at a time
std::vector<Ref<Texture2D>> wanted;         // to be read later: near the view
std::vector<Ref<Texture2D>> finer;          // to be read soon: visible, but not sharp yet
struct Copy {
    bool isOpaque = false;
    int halved = 0;               // how often
    TexturePage* page = nullptr;  // that it shares with others
    Rect part{0, 0, 1, 1};        // of its texture, 0 to 1
};
std::unordered_map<Texture2D*, Copy>& OnCard() {
    static auto& all = *new std::unordered_map<Texture2D*, Copy>;  // textures may outlive everything else
    return all;
}
// What all things that draw a picture need of it. Kept as long as the picture exists.
struct Needs {
    int halvings = gl::kMostHalvings;  // how many they all allow
    bool isAlone = false;              // it needs a texture of its own
};
std::unordered_map<const Texture2D*, Needs>& AllNeeds() {
    static auto& all = *new std::unordered_map<const Texture2D*, Needs>;
    return all;
}
Needs NeedsOf(const Texture2D* texture) {
    static const int most = [] {
        int side = 0;
        glGetIntegerv(GL_MAX_TEXTURE_SIZE, &side);
        return side;
    }();
    auto known = AllNeeds().find(texture);
    auto needs = known == AllNeeds().end() ? Needs() : known->second;
    while (std::max(texture->width, texture->height) >> needs.halvings > most) ++needs.halvings;  // the card's limit
    return needs;
}
const AtReset forgetUploads([] {
    wanted.clear();
    finer.clear();
    readings.clear();
});
// Photographs are only on the card, which a copy of the town can't use. So their pixels are fetched before the copy.
const AtCopy fetchPhotos(
    [] {
        for (auto& [texture, copy] : OnCard()) {
            if (texture->File().empty() && texture->readable && &texture->GetType() == &TypeOf<Texture2D>())
                texture->Pixels();
        }
    },
    nullptr);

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
              [](auto* a, auto* b) { return a->width * a->height < b->width * b->height; });  // the last is read first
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
    auto read = [=, mipmaps = mipmaps, pixels = pixels, file = file, width = width, height = height] {
        auto rows =
            pixels.empty() ? PictureRows::OfFile(file, width, height) : PictureRows::Of(pixels.data(), width, height);
        rows = PictureRows::Premultiplied(std::move(rows));
        for (int i = 0; i < times; ++i) rows = PictureRows::Halved(std::move(rows));
        auto forPage = canShare ? TexturePage::Prepare(*rows) : std::nullopt;
        return forPage ? std::move(*forPage) : CardPicture(*rows, mipmaps);
    };
    readings.push_back({this, times, Readers::Read(read)});
}

void Texture2D::FinishReading() {
    auto reading = FindReading(this);
    const int halvings = reading->halvings;
    auto answer = std::move(reading->picture);
    Ref<Texture2D> self = this;
    readings.erase(reading);
    CardPicture picture;
    try {
        picture = answer.get();
    } catch (const std::exception&) {
        Pixels();  // logs that it can't be read
        StartReading();
        FinishReading();
        return;
    }
    if (gl::IsOnCard(*this)) return;
    const bool isForPage = picture.gap > 0;
    if (isForPage && NeedsOf(this).isAlone) {
        StartReading();
        FinishReading();
        return;
    }
    if (gpu) LeaveCard();
    OnCard()[this].halved = halvings;
    if (isForPage) {
        auto [wide, high] = SizeOnCard(*this);
        auto [page, part] = TexturePage::Put(picture, wide, high);
        OnCard()[this] = {picture.isOpaque, halvings, page, part};
        gpu = page->gpu;
        drawnAt = Time::Frame();
    } else {
        Send(picture);
    }
    if (!file.empty() || !readable) std::vector<uint8_t>().swap(pixels);
}

// The largest are read first, and each goes to the card as soon as it has been read.
void Texture2D::Upload(std::span<Texture2D* const> textures) {
    std::vector<Texture2D*> waiting(textures.begin(), textures.end());
    std::vector<Texture2D*> begun;
    std::ranges::sort(waiting, {}, [](auto* texture) { return texture->width * texture->height; });
    while (!waiting.empty() || !begun.empty()) {
        for (; begun.size() < kAtOnce && !waiting.empty(); waiting.pop_back()) {
            waiting.back()->StartReading();
            begun.push_back(waiting.back());
        }
        auto next = std::ranges::find_if(begun, [](auto* texture) { return FindReading(texture)->IsDone(); });
        if (next == begun.end()) next = begun.begin();
        (*next)->FinishReading();
        begun.erase(next);
    }
}

void Texture2D::ReadAhead(std::span<Texture2D* const> textures) { wanted.assign(textures.begin(), textures.end()); }

void Texture2D::ContinueReading(bool isInHurry) {
    for (auto& reading : readings) {
        if (reading.IsDone()) {
            auto texture = reading.texture;
            if (texture->gpu) DrawList::SetStale();  // it is visible already, and gets sharper now
            texture->FinishReading();
            break;  // one a frame
        }
    }
    for (auto* list : {&finer, &wanted}) {
        for (; readings.size() < (isInHurry ? kAtOnce : kAhead) && !list->empty(); list->pop_back())
            if (!gl::IsOnCard(*list->back())) list->back()->StartReading();
    }
}

void Texture2D::MakeRoom() {
    constexpr size_t kRoom = 90'000'000;  // bytes
    constexpr int kLately = 30;           // frames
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
    const bool wasSeen = gpu && gl::Ready();
    Pixels();  // reads them while the file or the card still has them
    if (auto copy = OnCard().find(this); copy != OnCard().end() && (copy->second.page || copy->second.halved))
        LeaveCard();
    file.clear();
    OnCard().erase(this);
    if (auto reading = FindReading(this); reading != readings.end()) readings.erase(reading);  // it has the old pixels
    if (wasSeen)
        Send(CardPicture(*PictureRows::Premultiplied(PictureRows::Of(Pixels().data(), width, height)), mipmaps));
    DrawList::SetStale();
}

void Texture2D::MakeOnCard() {
    OnCard().try_emplace(this);
    drawnAt = Time::Frame();
    if (gpu || BackgroundCopy::IsCopy()) return;
    glGenTextures(1, &gpu);
    glBindTexture(GL_TEXTURE_2D, gpu);
    auto [wide, high] = SizeOnCard(*this);
    glTexStorage2D(GL_TEXTURE_2D, mipmaps ? std::bit_width(unsigned(std::max(wide, high))) : 1, GL_RGBA8, wide, high);
    auto wrap = [](TextureWrap w) {
        return w == TextureWrap::Repeat ? GL_REPEAT : w == TextureWrap::Mirror ? GL_MIRRORED_REPEAT : GL_CLAMP_TO_EDGE;
    };
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap(wrapU));
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap(wrapV));
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    // Takes only the copy of the nearest size. Flat pictures have one scale, and mixing two copies takes 50 % longer.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, mipmaps ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR);
}

void Texture2D::Send(const CardPicture& picture) {
    MakeOnCard();
    glBindTexture(GL_TEXTURE_2D, gpu);
    for (int i = 0; auto& level : picture.levels)
        glTexSubImage2D(GL_TEXTURE_2D, i++, 0, 0, level.width, level.height, GL_RGBA, GL_UNSIGNED_BYTE, level.pixels);
    OnCard()[this].isOpaque = picture.isOpaque;
}
