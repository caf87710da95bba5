#pragma once
#include <map>
#include <set>

#include "core/game/behaviour.h"
#include "engine/device/file_cache.h"
#include "engine/device/services.h"
#include "engine/device/web_hosts.h"
#include "engine/draw/sprite.h"
#include "engine/scene/record_json.h"

// The list of files on the makers' host, with the version of each.
struct DataHostingConfig {
    RECORD(DataHostingConfig)
    struct FileInfo {
        RECORD(FileInfo)
        std::string Key, Hash;
        int64_t SizeInBytes = 0;
    };
    std::string BaseUrl;  // a file's address is this, "/" and its key
    List<FileInfo> FileInfos;
};

// A request for a file of the host.
struct GetFileParameters {
    std::string Key;
    bool (*IsValid)(const std::string& content);  // files for which it is false are refused
    // Turns a new file into what is kept, once, in another thread. "" when the file is of no use.
    std::string (*Preprocess)(const std::string& content) = nullptr;
    std::function<void(size_t progress, size_t total)> ProgressCallback = {};  // bytes that came; total 0: unknown
};

// The texts and pictures of the family's other apps. They come with the town. Newer ones are downloaded only when a
// grown-up allows it, and kept. Whatever the host answers, an old file stays until a sound one replaces it.
class WebTamrix : public KTBehaviour {
    COMPONENT(WebTamrix, KTBehaviour)
    std::string _configFileUrl;                 // the address of the host's list; "": there is no host
    std::string _cacheSubfolder = "WebTamrix";  // for what was fetched
    List<std::string> hosts;                    // only these are asked
    std::string localPath;                      // stands before the key of each file

    bool HasHost() const { return !_configFileUrl.empty(); }
    bool IsAllowed() const;
    void SetAllowed(bool on);  // off: what was fetched is deleted, too
    Event<> OnNews;            // newer versions of requested files were downloaded, or are on the host

    // Answers at once with the file on this device, then downloads a newer version. The answer is an error when neither
    // this device nor the host has a valid file.
    template <class T>
    Pending<std::string> GetFileAsync(const std::string& key) {
        auto isValid = [](const std::string& text) {
            T record;
            return FromJson(text, record) && record.IsValid();
        };
        return GetFileAsync({key, isValid});
    }

    Pending<std::string> GetFileAsync(const GetFileParameters& parameters);
    // A picture by its name in the town's art. On the host it is NAME.png.
    using Progress = decltype(GetFileParameters::ProgressCallback);
    Pending<Ref<Sprite>> GetPictureAsync(const std::string& name, const Progress& progress = {});

    void Awake() override;
    void Start() override;

  private:
    std::string ReadFromDevice(const GetFileParameters& file) const;  // "" when no sound file is here
    Routine GetFile(GetFileParameters file, std::shared_ptr<Answer<std::string>> answer);
    Routine GetPicture(std::string name, Progress progress, std::shared_ptr<Answer<Ref<Sprite>>> answer);
    Routine Initialize();
    Routine Download(GetFileParameters file);
    void Keep(const DataHostingConfig::FileInfo& info, const std::string& content, const std::string& error);
    void ReadList(const std::string& text);
    bool IsNewer(const std::string& key) const;

    std::unique_ptr<FileCacheService> cache;
    std::string _basePath;
    // The files on the host, without those that are of no use.
    std::map<std::string, DataHostingConfig::FileInfo> _existingObjects;
    std::set<std::string> requested, _downloading;
    bool hasNews = false;
    RoutineHandle initializing;
};
