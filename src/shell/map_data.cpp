/*
 * Gives the map a list of sibling apps at once and replaces it when the host has a newer one.
 * Start loads the stored list or else the built-in one. Fetch then compares version numbers and
 * requests the whole list only when the online number is higher. A new list is stored together
 * with its version, so that the next start can use it without the host.
 */
#include "shell/map_data.h"

#include "core/basics/named_events.h"
#include "engine/device/device.h"
#include "engine/device/services.h"
#include "engine/device/web_hosts.h"
#include "engine/files/files.h"
#include "engine/scene/content.h"
#include "engine/scene/record_json.h"
#include "shell/main_canvas.h"

DESCRIBE(MapDataItem, game_id, game_name, android_app_id, ios_app_id, url_scheme, amazon_url, is_published_googleplay,
         is_published_appstore, is_published_amazon);
DESCRIBE(MapData, games);
DESCRIBE(MapDataVersion, version);
DESCRIBE(MapDataManager, host, hosts).NotSaved();
METHODS(MapDataManager, GetMapDataVersions);
EVENTS(MapDataManager, OnMapDataVersionsRetrieved);

constexpr auto kStoredVersion = "MAP_DATA_VERSION", kStoredMap = "MAP_DATA";

void MapDataItem::OpenStoreLink() const { Store::OpenPageOf(android_app_id); }

static std::string ReadBuiltIn(const char* name) { return ReadFile(Content::Find("map_data/" + std::string(name))); }

// The text of the answer. Empty when there is no answer, or when it isn't a record of type T.
template <class T>
static std::string ValidBody(const HttpRequest& request, const char* what) {
    // The record serves only as a test. Callers get the text itself, which can be stored as it
    // came.
    T record;
    bool isValid = request.Error().empty() && FromJson(request.Body(), record);
    LogInfo(std::string("RETRIEVE ") + what + " ONLINE - " + (isValid ? "SUCCESS" : "FAIL: " + request.Error()));
    return isValid ? request.Body() : "";
}

// Text without a readable version counts as 0, so any positive built-in version is newer than a
// missing stored one.
static int VersionIn(const std::string& text) {
    MapDataVersion record;
    return FromJson(text, record) ? record.version : 0;
}

void MapDataManager::Start() {
    auto builtIn = ReadBuiltIn("map_data_version.json");
    bool isOld = VersionIn(Preferences::GetString(kStoredVersion)) < VersionIn(builtIn);  // after an update of the app
    // With 4 stored and 6 built in, the stored list goes and the built-in one serves. The version
    // goes back together with the list; otherwise a host that still offers the dropped version
    // would seem to have nothing new.
    if (isOld || (Preferences::Has(kStoredMap) && !WebHosts::IsAllowed())) {
        Preferences::Set(kStoredVersion, builtIn);
        Preferences::Delete(kStoredMap);
    }
    // Loads a list at once, because the host may answer late or never.
    if (!Load(Preferences::GetString(kStoredMap)) && !Load(ReadBuiltIn("map_data.json")))
        LogError("map_data/map_data.json holds no list of apps");
    GetMapDataVersions();
}

void MapDataManager::GetMapDataVersions() {
    // A new request replaces one that is still running, so two answers can't compete.
    StopAllRoutines();
    StartRoutine(Fetch());
}

Routine MapDataManager::Fetch() {
    constexpr HttpLimits kLimits{.seconds = 20, .bytes = 1 << 20, .encrypted = true};
    int local = VersionIn(Preferences::GetString(kStoredVersion));
    std::string news;
    if (!host.empty() && WebHosts::IsAllowed()) {
        auto request = WebHosts{hosts}.Get(host + "gps/map_data_version.json", kLimits);
        co_await UntilDone(request);
        news = ValidBody<MapDataVersion>(*request, "MAP DATA VERSION");
    }
    // Without news both numbers are equal, and the routine ends below before it requests a list.
    int online = news.empty() ? local : VersionIn(news);
    // This is sent even when no host was asked, and before a newer list is loaded.
    OnMapDataVersionsRetrieved();
    if (!UICanvasMainScene::Instance()) LogWarning("UICanvasMainScene.Instance is null", this);
    LogInfo("ONLINE VERSION: " + std::to_string(online) + "/ LOCAL VERSION: " + std::to_string(local));
    if (local >= online) co_return;
    auto request = WebHosts{hosts}.Get(host + "gps/map_data.json", kLimits);
    co_await UntilDone(request);
    auto map = ValidBody<MapData>(*request, "MAP DATA");
    if (map.find("\"games\"") == map.npos || !Load(map)) co_return;  // some hosts also send their errors as JSON
    Preferences::Set(kStoredMap, map);
    Preferences::Set(kStoredVersion, news);  // only now, or the map would never be requested again
}

bool MapDataManager::Load(const std::string& text) {
    // Reading into a separate record keeps the present list when the text is bad.
    MapData read;
    if (text.empty() || !FromJson(text, read)) return false;
    mapData = std::move(read);
    mapDataLoaded = true;
    return true;
}

const MapDataItem* MapDataManager::GetHomeGameDetails() const {
    static const MapDataItem home{.game_id = 1,
                                  .game_name = "Home Kestova",
                                  .android_app_id = "lumvik.home",
                                  .url_scheme = "lumvikhome://",
                                  .is_published_googleplay = true,
                                  .is_published_appstore = true,
                                  .is_published_amazon = true};
    // The built-in entry serves only for an empty list. A pointer into the list holds until Load
    // replaces it.
    if (mapData.games.empty()) return &home;
    for (auto& game : mapData.games)
        if (game.game_id == 1) return &game;
    return nullptr;
}
