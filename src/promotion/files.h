#pragma once
#include <map>
#include <set>

#include "core/objects/behaviour.h"
#include "engine/device/file_cache.h"
#include "engine/device/services.h"
#include "engine/device/web_hosts.h"
#include "engine/draw/sprite.h"
#include "engine/scene/record_json.h"

// What the makers' host lists: its files, and which version of each it has.
struct DataHostingConfig {
    RECORD(DataHostingConfig)
    struct FileInfo {
        RECORD(FileInfo)
        std::string Key, Hash;
        int64_t SizeInBytes = 0;
    };
    std::string BaseUrl;  // a file's address is this, "/" and its key
    std::vector<FileInfo> FileInfos;
};

// A file that is wanted of the host.
struct GetFileParameters {
    std::string Key;
    bool (*IsSound)(const std::string& content);  // any other is refused
    // Makes of it what is kept, once and beside the game; "" of what is no good after all.
    std::string (*Preprocess)(const std::string& content) = nullptr;
    std::function<void(size_t progress, size_t total)> ProgressCallback = {};  // bytes that came; total 0: unknown
};

// The texts and pictures of the family's other apps. They come with the town. Newer ones are fetched only when a
// grown-up allows it, and kept; whatever the host answers, what was there stays until something sound takes its place.
class WebTamrix : public KTBehaviour {
    COMPONENT(WebTamrix, KTBehaviour)
    std::string _configFileUrl;      // of the host's list; "": there is nobody to ask
    std::vector<std::string> hosts;  // no other is asked

    bool HasHost() const { return !_configFileUrl.empty(); }
    bool IsAllowed() const;
    void Allow(bool on);  // off: what was fetched is deleted, too
    Event<> OnNews;       // newer versions of what was asked for have come, or can be asked for

    // Answers at once with what is here, and fetches a newer version behind it. With an error when nobody has one that
    // is sound.
    template <class T>
    Pending<std::string> GetFileAsync(const std::string& key) {
        auto isSound = [](const std::string& text) {
            T record;
            return FromJson(text, record) && record.IsSound();
        };
        return GetFileAsync({key, isSound});
    }
    Pending<std::string> GetFileAsync(const GetFileParameters& parameters);
    // By its name in the town's art, which is a PNG on the host.
    using Progress = decltype(GetFileParameters::ProgressCallback);
    Pending<Ref<Sprite>> GetPictureAsync(const std::string& name, const Progress& progress = {});

    void Awake() override;
    void Start() override;

  private:
    std::string Here(const GetFileParameters& file) const;
    Routine YGetFile(GetFileParameters file, std::shared_ptr<Answer<std::string>> answer);
    Routine YGetPicture(std::string name, Progress progress, std::shared_ptr<Answer<Ref<Sprite>>> answer);
    Routine YInitialize();
    Routine YDownload(GetFileParameters file);
    void Learn(const std::string& list);
    bool IsNewer(const std::string& key) const;

    std::unique_ptr<FileCacheService> cache;
    std::string _basePath;
    std::map<std::string, DataHostingConfig::FileInfo>
        _existingObjects;  // on the host; without those that it can't give
    std::set<std::string> asked, _downloading;
    bool hasNews = false;
    RoutineHandle initializing;
};
