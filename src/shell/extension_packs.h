#pragma once
#include <filesystem>

#include "core/game/behaviour.h"
#include "engine/draw/sprite.h"

class HttpRequest;

// Downloads, opens and deletes packs, which are more towns. A pack is a folder with four files. "scene" and "data" each
// contain several files of content, one after the other. Each of them has a manifest, with a line
// "SIZE scenes/Beach.json" for every file. The pack begins in its first scene. It contains content and never code, and
// only the pack's own folder is ever written or deleted. Packs that are shipped with the town are plain folders of
// content in content/packs; tools/make-pack makes the four files from such a folder.
class AssetContentManager : public KTBehaviour {
    COMPONENT(AssetContentManager, KTBehaviour)

    // Where packs are: scenes of the app, shipped with the town (read-only), next to the folder of the town's files, or
    // in that folder.
    enum class PathType { InternalScenes, InternalBundles, NextToApp, InAppData };
    enum class DownloadMessage { OK, NoInternet, MissingFile, AlreadyDownloading, AlreadyExists, TimedOut };
    struct GamesData {
        RECORD(GamesData)
        std::string id, name;
        Ref<Sprite> sprite;  // while it loads
        std::string scene;   // for a pack that comes with the app
    };
    static constexpr auto kLastPlayed = "LastPlayedExtension";

    // The pack that the loading scene brings, with the picture that it shows meanwhile. Without a scene: the town.
    struct NextPack {
        std::string id, scene;
        Ref<Sprite> picture;
    };
    static NextPack nextPack;

    std::string link;         // the packs' host, over https
    List<std::string> hosts;  // no other is asked, and none before grown-ups allow it
    PathType m_path = PathType::InAppData;
    std::string defaultGameId = "1";
    int loadScene = 1;  // the loading scene, by its place in content/scenes.json
    List<GamesData> gamesData;
    bool loadLastGame = true, playNewGame = false;  // at the start, until ./play --tools leads back; after a download
    float timeOut = 10;                             // seconds without a byte

    Event<DownloadMessage, std::string> OnDownloaded;  // with the pack's id
    Event<float> OnDownloading;

    List<std::string> GetInstalledGames() const;
    bool IsInstalled(const std::string& id) const;
    void DownloadGame(const std::string& id);
    bool LoadGame(const std::string& id);  // false when it isn't there
    void DeleteGame(const std::string& id);

    void Start() override;

  private:
    bool IsShipped() const { return m_path == PathType::InternalScenes || m_path == PathType::InternalBundles; }
    std::filesystem::path PacksFolder() const;
    std::filesystem::path FolderOf(const std::string& id) const;  // throws when id isn't a plain name
    static bool Unpack(const std::filesystem::path& pack);
    const GamesData* GetGameData(const std::string& id) const;
    std::string Open(const std::string& id) const;
    Routine Download(std::string id);
    Routine Receive(std::shared_ptr<HttpRequest> request, int file);  // file: its number in the pack
    static DownloadMessage Store(HttpRequest& request, const std::filesystem::path& file);

    RoutineHandle downloading;
};
