/*
 * Downloads packs into folders, unpacks them and hands a chosen one to the loading scene. A
 * download goes file by file into a draft folder, is unpacked there and then renamed, so an
 * unfinished one doesn't pass for a pack. LoadGame finds the first scene, adds the pack's content
 * to the roots where needed, fills the static nextPack and loads the loading scene. The manager
 * that starts afterwards empties nextPack and remembers its id. m_path decides where packs are
 * looked for and whether they may be added or deleted.
 */
#include "shell/extension_packs.h"

#include <sstream>

#include "core/basics/named_events.h"
#include "core/game/game_manager.h"
#include "core/persistence/sharing.h"
#include "engine/device/device.h"
#include "engine/device/web_hosts.h"
#include "engine/files/files.h"
#include "engine/scene/content.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"

DESCRIBE(AssetContentManager::GamesData, id, name, sprite, scene);
EVENTS(AssetContentManager, OnDownloaded, OnDownloading);
DESCRIBE(AssetContentManager, link, hosts, m_path, defaultGameId, gamesData, loadScene, loadLastGame, playNewGame,
         timeOut)
    .NotSaved()
    .Ignores({"gameScene"});
METHODS(AssetContentManager, DownloadGame, LoadGame, DeleteGame);

namespace fs = std::filesystem;

AssetContentManager::NextPack AssetContentManager::nextPack;
// nextPack belongs to no single manager and outlives scenes, so a choice made before a reset would
// still be waiting after it.
static const AtReset forgetPack([] { AssetContentManager::nextPack = {}; });

static constexpr const char* gamefiles[] = {"scene.manifest", "scene", "data.manifest", "data"};

fs::path AssetContentManager::PacksFolder() const {
    if (m_path == PathType::InternalBundles) return Content::Find("packs");
    return (m_path == PathType::NextToApp ? Folders::Data().parent_path() : Folders::Data()) / "AssetBundles";
}

static bool IsPlainName(const std::string& id) {
    // Dots and slashes are excluded, so an id such as ".." can't lead out of the packs' folder.
    // The letter is unsigned because isalnum is undefined for negative values.
    auto isPlain = [](unsigned char letter) { return std::isalnum(letter) || letter == '_' || letter == '-'; };
    return !id.empty() && std::ranges::all_of(id, isPlain);
}

fs::path AssetContentManager::FolderOf(const std::string& id) const {
    // Downloading, unpacking and deleting take their folder from here, so the check comes before
    // they touch a file.
    if (!IsPlainName(id)) throw std::runtime_error("\"" + id + "\" can't be the name of a pack");
    return PacksFolder() / id;
}

const AssetContentManager::GamesData* AssetContentManager::GetGameData(const std::string& id) const {
    if (gamesData.empty()) LogError("No Game Data was introduced to the AssetContentManager!");
    for (auto& game : gamesData)
        if (game.id == id) return &game;
    return nullptr;
}

List<std::string> AssetContentManager::GetInstalledGames() const {
    List<std::string> games{defaultGameId};
    for (auto& game : gamesData)
        if (!game.scene.empty() && game.id != defaultGameId) games.push_back(game.id);
    if (m_path == PathType::InternalScenes) return games;
    std::error_code error;  // without the folder there are no others
    for (auto& entry : fs::directory_iterator(PacksFolder(), error)) {
        std::string id = entry.path().filename();
        // The order of these tests matters: IsInstalled may throw for a name that isn't plain. The
        // draft of a running download, such as "7.part", is left out because of its dot.
        if (IsPlainName(id) && std::ranges::find(games, id) == games.end() && IsInstalled(id)) games.push_back(id);
    }
    return games;
}

bool AssetContentManager::IsInstalled(const std::string& id) const {
    auto* data = gamesData.empty() ? nullptr : GetGameData(id);
    bool isOwnScene = data && !data->scene.empty();
    if (id == defaultGameId || isOwnScene) return true;
    if (m_path == PathType::InternalScenes) return false;
    if (m_path == PathType::InternalBundles) return fs::exists(FolderOf(id) / "scenes");
    return std::all_of(std::begin(gamefiles), std::end(gamefiles),
                       [folder = FolderOf(id)](auto* file) { return fs::exists(folder / file); });
}

void AssetContentManager::DownloadGame(const std::string& id) {
    auto refuse = [&](DownloadMessage why) {
        LogInfo(id + " :::: " + std::string(NameOf(why)));
        OnDownloaded(why, id);
    };
    if (Network::Reachable() == Reachability::None) return refuse(DownloadMessage::NoInternet);
    if (IsInstalled(id)) return refuse(DownloadMessage::AlreadyExists);
    if (downloading) return refuse(DownloadMessage::AlreadyDownloading);
    if (IsShipped()) return refuse(DownloadMessage::MissingFile);  // packs can't be added to the shipped ones
    downloading = StartRoutine(Download(id));
}

// "120 scenes/Beach.json" becomes {120, "scenes/Beach.json"}. The name is the rest of the line and
// may contain spaces. Reading stops at the first line that doesn't begin with a number.
static List<std::pair<size_t, std::string>> FilesIn(const fs::path& manifest) {
    List<std::pair<size_t, std::string>> files;
    std::istringstream lines(ReadFile(manifest));
    size_t size;
    for (std::string name; lines >> size && std::getline(lines >> std::ws, name);) files.emplace_back(size, name);
    return files;
}

// Writes the pack's files of content. False when "scene" or "data" doesn't fit its manifest, or when a file would be
// outside of the pack.
bool AssetContentManager::Unpack(const fs::path& pack) {
    for (std::string part : {"scene", "data"}) {
        auto bytes = ReadFile(pack / part);
        size_t nextFileStart = 0;  // in these bytes
        for (auto& [size, name] : FilesIn(pack / (part + ".manifest"))) {
            fs::path file = fs::path(name).lexically_normal();
            // nextFileStart never passes the end of bytes, so this subtraction can't wrap around,
            // whereas a sum with a huge size could. With 300 bytes and a start of 120, a size up
            // to 180 fits. Normalizing turns "a/../../b" into "../b", so a look at the first part
            // finds a path that leads outside.
            if (size > bytes.size() - nextFileStart || file.is_absolute() || *file.begin() == "..") return false;
            file = pack / "content" / file;
            std::error_code error;  // the write that follows reports what is wrong
            fs::create_directories(file.parent_path(), error);
            if (!ReplaceFile(file, bytes.substr(nextFileStart, size))) return false;
            nextFileStart += size;
        }
        if (nextFileStart != bytes.size()) return false;
    }
    // Open takes the first entry of this manifest as the first scene, so there must be one.
    return !FilesIn(pack / "scene.manifest").empty();
}

// Waits until the request is done, or nothing has come for too long.
Routine AssetContentManager::Receive(std::shared_ptr<HttpRequest> request, int file) {
    size_t received = 0;
    // New bytes set the silence back to 0, so a slow download may take longer than timeOut as long
    // as something keeps coming. A timeOut of 0 or less waits without this limit.
    for (float silence = 0; !request->IsDone() && (timeOut <= 0 || silence < timeOut);) {
        silence = request->Received() == received ? silence + Time::Delta() : 0;
        received = request->Received();
        // Half of the file with number 2 gives (0.5 + 2) / 4 = 0.625.
        OnDownloading((request->Progress() + float(file)) / float(std::size(gamefiles)));
        co_await NextFrame();
    }
}

AssetContentManager::DownloadMessage AssetContentManager::Store(HttpRequest& request, const fs::path& file) {
    std::error_code error;  // the write that follows reports what is wrong
    fs::create_directories(file.parent_path(), error);
    // Receive leaves a request unfinished only after too long a silence, so this case means a
    // timeout.
    if (!request.IsDone()) {
        request.Cancel();
        return DownloadMessage::TimedOut;
    }
    if (request.Error().empty() && ReplaceFile(file, request.Body())) return DownloadMessage::OK;
    LogError("pack file " + file.string() + " " + request.Error());
    return DownloadMessage::MissingFile;
}

// Downloads into a draft folder. When the draft is complete, it gets the name of the pack.
Routine AssetContentManager::Download(std::string id) {
    fs::path folder = FolderOf(id), draft = folder;
    draft += ".part";
    std::error_code error;
    fs::remove_all(draft, error);
    auto outcome = DownloadMessage::OK;
    for (int i = 0; i < int(std::size(gamefiles)) && outcome == DownloadMessage::OK; ++i) {
        auto request = WebHosts{hosts}.Get(link + "/" + id + "/" + gamefiles[i], {.seconds = 1800, .encrypted = true});
        co_await Receive(request, i);
        outcome = Store(*request, draft / gamefiles[i]);
    }
    if (outcome == DownloadMessage::OK && !Unpack(draft)) outcome = DownloadMessage::MissingFile;
    if (outcome == DownloadMessage::OK) {
        // A rename can't replace a folder that has files in it, so an older folder of this name
        // goes first.
        fs::remove_all(folder, error);
        fs::rename(draft, folder, error);
        if (error) outcome = DownloadMessage::MissingFile;
    }
    fs::remove_all(draft, error);
    // This comes before the events, so that a listener of OnDownloaded can start the next download
    // at once.
    downloading = {};
    if (outcome == DownloadMessage::OK) OnDownloading(1);
    OnDownloaded(outcome, id);
    if (outcome == DownloadMessage::OK && playNewGame) LoadGame(id);
}

// Adds the pack's content to that of the town, and returns the name of its first scene.
std::string AssetContentManager::Open(const std::string& id) const {
    bool isOurs = m_path == PathType::InternalBundles;
    auto content = isOurs ? FolderOf(id) : FolderOf(id) / "content";
    auto& roots = Content::Roots();  // the town's own files come before those of packs
    if (std::find(roots.begin(), roots.end(), content) == roots.end()) roots.push_back(content);
    if (isOurs) return Content::NamesIn("packs/" + id + "/scenes", ".json").at(0);
    fs::path firstScene = FilesIn(FolderOf(id) / "scene.manifest").at(0).second;
    // "scenes/Beach.json" becomes "scenes/Beach" and then "Beach", the form in which scenes are
    // named.
    return firstScene.replace_extension().lexically_relative("scenes");
}

bool AssetContentManager::LoadGame(const std::string& id) {
    if (!IsInstalled(id)) {
        auto* shippedGame = m_path == PathType::InternalScenes ? GetGameData(id) : nullptr;
        LogWarning(shippedGame ? "Using InternalScenes mode but no scene was given to the game #" + id + " " +
                                     shippedGame->name + "!"
                               : "GAME <b>NOT</b> LOADED (AssetBundle not found!): " + id);
        return false;
    }
    auto* data = GetGameData(id);
    // An empty scene stands for the town, for which the loading scene picks the scene itself.
    std::string scene = data ? data->scene : "";
    if (scene.empty() && id != defaultGameId) scene = Open(id);
    if (scene == Scene::Active()->name) return true;
    // Saving comes before nextPack is filled, so when it fails the player stays and no pack is
    // left waiting.
    if (KTGameManager::GameStarted() && !KTSharing::Instance()->SaveBeforeLeaving()) return false;
    nextPack = {id, scene, data ? data->sprite : nullptr};
    Scene::Load(loadScene);
    return true;
}

void AssetContentManager::DeleteGame(const std::string& id) {
    std::error_code error;
    if (!IsShipped()) fs::remove_all(FolderOf(id), error);
    if (error) LogError("pack " + id + " can't be deleted: " + error.message());
}

// Remembers the pack that has just been loaded. A pack without this manager isn't remembered, because the player
// couldn't leave that pack.
void AssetContentManager::Start() {
    auto id = std::exchange(nextPack, {}).id;
    if (!id.empty()) {
        LogInfo("GAME LOADED: " + id);
        Preferences::Set(kLastPlayed, id);
        return;
    }
    auto lastPlayed = Preferences::GetString(kLastPlayed, defaultGameId);
    if (!loadLastGame || lastPlayed == defaultGameId) return;  // the town itself is there already
    // If the pack turns out to be unreadable, the loading scene empties nextPack, and the next
    // Start then finds the default id and stays in the town.
    Preferences::Delete(kLastPlayed);                          // until the pack is loaded
    auto usualPath = m_path;
    for (auto path : {PathType::InternalBundles, PathType::NextToApp, PathType::InAppData}) {
        // IsInstalled and LoadGame both go by m_path, so the search changes it. Where the pack is
        // found, the value stays.
        m_path = path;
        if (IsInstalled(lastPlayed)) {
            LoadGame(lastPlayed);
            return;
        }
    }
    m_path = usualPath;
}
