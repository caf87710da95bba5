#include "promotion/files.h"

#include <chrono>
#include <future>

#include "core/basics/named_events.h"
#include "core/game/game_manager.h"
#include "engine/device/device.h"
#include "engine/draw/decoded_picture.h"
#include "engine/files/files.h"
#include "engine/scene/content.h"

DESCRIBE(DataHostingConfig::FileInfo, Key, Hash, SizeInBytes);
DESCRIBE(DataHostingConfig, BaseUrl, FileInfos);
DESCRIBE(WebTamrix, _configFileUrl, _cacheSubfolder, hosts).NotSaved();
EVENTS(WebTamrix, OnNews);

void WebTamrix::Awake() { cache = std::make_unique<FileCacheService>(Folders::Cache() / _cacheSubfolder); }
void WebTamrix::Start() { initializing = StartRoutine(Initialize()); }

bool WebTamrix::IsAllowed() const { return HasHost() && WebHosts::IsAllowed(); }

void WebTamrix::SetAllowed(bool on) {
    WebHosts::Allow(on);
    initializing.Stop();
    _existingObjects.clear();
    if (on)
        initializing = StartRoutine(Initialize());
    else
        cache->DeleteAllCachedFiles();
}

// ---- the host

// Asks for the host's list until it has come, after longer and longer pauses. It begins anew when the network is back.
Routine WebTamrix::Initialize() {
    co_await Until(&KTGameManager::GameStarted);
    constexpr float kPauses[] = {1, 30, 300, 1800};  // seconds; the last one repeats
    for (size_t next = 0; IsAllowed();) {
        co_await Seconds(kPauses[next]);
        next = std::min(next + 1, std::size(kPauses) - 1);
        auto request = WebHosts{hosts}.Get(_configFileUrl, {.seconds = 20, .bytes = 1 << 20, .encrypted = true});
        co_await UntilDone(request);
        if (!request->Error().empty()) LogInfo("no list of the other apps' files: " + request->Error());
        ReadList(request->Body());
        if (!_existingObjects.empty()) co_return;
        if (Network::Reachable() != Reachability::None) continue;
        LogWarning("Internet not reachable!");
        while (Network::Reachable() == Reachability::None) co_await Seconds(2);
        next = 0;
    }
}

void WebTamrix::ReadList(const std::string& text) {
    DataHostingConfig list;
    if (!FromJson(text, list)) return;
    _basePath = list.BaseUrl;
    for (auto& file : list.FileInfos) _existingObjects.emplace(file.Key, file);
    if (std::ranges::any_of(requested, [this](auto& key) { return IsNewer(key); })) OnNews();
}

// The host's list may leave out the versions. Then a file that was downloaded once counts as new.
bool WebTamrix::IsNewer(const std::string& key) const {
    auto onHost = _existingObjects.find(key);
    return onHost != _existingObjects.end() && (!cache->Has(key) || onHost->second.Hash != cache->HashOf(key));
}

// Lets a routine wait for work in another thread.
template <class T>
static Wait UntilDone(const std::future<T>& work) {
    return Until([&work] { return work.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
}

Routine WebTamrix::Download(GetFileParameters file) {
    constexpr size_t kMostBytes = 2 << 20, kMostAtOnce = 5;
    const auto& key = file.Key;
    co_await Until([&] { return _downloading.size() < kMostAtOnce && !_downloading.count(key); });
    if (!IsNewer(key)) co_return;  // somebody else has fetched it meanwhile
    auto info = _existingObjects[key];
    size_t size = size_t(std::max<int64_t>(info.SizeInBytes, 0));  // 0: unknown
    size_t mostBytes = size ? std::min(size, kMostBytes) : kMostBytes;
    _downloading.insert(key);
    auto request = WebHosts{hosts}.Get(_basePath + "/" + key, {.seconds = 20, .bytes = mostBytes, .encrypted = true});
    while (!request->IsDone()) {
        if (file.ProgressCallback)
            RunGuarded(this, "telling how much has come",
                       [&] { file.ProgressCallback(request->Received(), request->Total()); });
        co_await NextFrame();
    }
    auto content = request->Body();
    bool isWhole = request->Error().empty() && (!size || content.size() == size) && file.IsValid(content);
    if (!isWhole) content.clear();
    if (isWhole && file.Preprocess) {
        auto processed = std::async(std::launch::async, file.Preprocess, content);
        co_await UntilDone(processed);
        content = processed.get();
    }
    _downloading.erase(key);
    if (IsAllowed()) Keep(info, content, request->Error());
}

// Keeps a file that has come. It is empty when the host's file is of no use. The last one tells the news of all.
void WebTamrix::Keep(const DataHostingConfig::FileInfo& info, const std::string& content, const std::string& error) {
    if (!content.empty() && cache->AddFile(info.Key, info.Hash, content)) {
        hasNews = true;
    } else {
        LogInfo("the host's " + info.Key + " can't be used " + error);
        // It isn't asked for again in this run, unless only the network was gone.
        if (Network::Reachable() != Reachability::None) _existingObjects.erase(info.Key);
    }
    if (!hasNews || !_downloading.empty()) return;
    hasNews = false;
    OnNews();
}

// ---- the files

// A key with ".." is refused: the path stays inside of the folder.
static std::string ReadBuiltIn(const std::string& key) {
    if (key.empty() || key.find("..") != key.npos) return "";
    return ReadFile(Content::Find("promotion/" + key));
}

std::string WebTamrix::ReadFromDevice(const GetFileParameters& file) const {
    for (auto& content : {cache->Read(file.Key), ReadBuiltIn(file.Key)}) {
        if (content.empty()) continue;
        if (file.IsValid(content)) return content;
        if (file.Key.ends_with(".json"))
            LogError("Failed to parse json at location:" + file.Key + " value: " + content.substr(0, 200));
    }
    return "";
}

Pending<std::string> WebTamrix::GetFileAsync(const GetFileParameters& parameters) {
    auto answer = std::make_shared<Answer<std::string>>();
    auto file = parameters;
    file.Key = localPath + file.Key;
    StartRoutine(GetFile(file, answer));
    return answer;
}

// Answers with the file on this device, then downloads a newer version.
Routine WebTamrix::GetFile(GetFileParameters file, std::shared_ptr<Answer<std::string>> answer) {
    requested.insert(file.Key);
    answer->value = ReadFromDevice(file);
    answer->done = !answer->value.empty();
    if (IsNewer(file.Key) && Network::Reachable() != Reachability::None) co_await Download(file);
    if (answer->done) co_return;
    answer->value = ReadFromDevice(file);
    if (answer->value.empty()) answer->error = "there is no " + file.Key;
    answer->done = true;
}

// ---- the pictures

// Reads a PNG's size before the picture is decoded, because a small file may hold more pixels than fit into the memory.
static bool IsValidPicture(const std::string& png) {
    constexpr size_t kMostPixelsASide = 1600;
    constexpr std::string_view kSignature = "\x89PNG\r\n\x1a\n";
    constexpr size_t kEmptyPngBytes = 45;  // of a PNG without pixels
    constexpr size_t kChunkFrame = 12;     // bytes of a chunk without its data; they begin with the length of the data
    constexpr size_t kWidthAt = 16, kHeightAt = 20;
    auto number = [&](size_t begin) {
        size_t value = 0;
        for (size_t i = begin; i < begin + 4; ++i) value = value << 8 | uint8_t(png[i]);
        return value;
    };
    if (png.size() < kEmptyPngBytes || !png.starts_with(kSignature)) return false;
    bool isWhole = false;  // a whole PNG ends with an empty chunk
    for (size_t chunk = kSignature.size(); chunk + kChunkFrame <= png.size(); chunk += kChunkFrame + number(chunk))
        isWhole = chunk + kChunkFrame == png.size();
    size_t width = number(kWidthAt), height = number(kHeightAt);
    return isWhole && std::min(width, height) > 0 && std::max(width, height) <= kMostPixelsASide;
}

static DecodedPicture Decode(const std::string& png) {
    return DecodedPicture::Decode({reinterpret_cast<const uint8_t*>(png.data()), png.size()});
}

// Makes a picture smaller until it fits a screen. Larger ones would stop the town for a moment when they are shown.
static std::string ShrinkPicture(const std::string& png) {
    constexpr int kMostPixels = 1'000'000;
    auto picture = Decode(png);
    if (picture.pixels.empty()) return "";
    if (picture.width * picture.height <= kMostPixels) return png;
    while (picture.width * picture.height > kMostPixels) picture.Halve();
    auto small = picture.EncodePng();
    return {small.begin(), small.end()};
}

Pending<Ref<Sprite>> WebTamrix::GetPictureAsync(const std::string& name, const Progress& progress) {
    auto answer = std::make_shared<Answer<Ref<Sprite>>>();
    StartRoutine(GetPicture(name, progress, answer));
    return answer;
}

Routine WebTamrix::GetPicture(std::string name, Progress progress, std::shared_ptr<Answer<Ref<Sprite>>> answer) {
    auto file = GetFileAsync({name + ".png", IsValidPicture, ShrinkPicture, progress});
    bool isArt = name.find("..") == name.npos && !Content::Find("art/" + name + "@2x.pixels").empty();
    if (!isArt && !file->done) co_await UntilDone(file);
    if (!file->value.empty()) {
        auto decoded = std::async(std::launch::async, Decode, file->value);
        co_await UntilDone(decoded);
        auto picture = decoded.get();
        if (!picture.pixels.empty()) {
            auto texture = Texture2D::FromPixels(picture.width, picture.height, std::move(picture.pixels));
            texture->readable = false;
            answer->value = Sprite::Create(texture, {0, 0, float(texture->width), float(texture->height)});
        }
    }
    if (!answer->value && isArt) answer->value = Assets::Load<Sprite>(name);
    if (!answer->value) answer->error = "there is no picture " + name;
    answer->done = true;
}
