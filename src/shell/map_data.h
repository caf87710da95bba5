#pragma once
#include "core/game/behaviour.h"

// One app of the family, as the map shows it.
struct MapDataItem {
    RECORD(MapDataItem)
    int game_id = 0;  // 1: the home app
    std::string game_name, android_app_id;
    int ios_app_id = 0;
    std::string url_scheme, amazon_url;
    bool is_published_googleplay = false, is_published_appstore = false, is_published_amazon = false;

    void OpenStoreLink() const;
};

struct MapData {
    RECORD(MapData)
    List<MapDataItem> games;
};

struct MapDataVersion {
    RECORD(MapDataVersion)
    int version = 0;
};

// Has the list of all sibling apps: from the makers' host if that has a newer list, otherwise from the app's content.
class MapDataManager : public KTBehaviour {
    COMPONENT(MapDataManager, KTBehaviour)
    static inline Ref<MapDataManager> Instance;

    std::string host;         // of the list, over https; without one the built-in list serves
    List<std::string> hosts;  // no other is asked, and none before grown-ups allow it

    Event<> OnMapDataVersionsRetrieved;  // the host has answered, or can't be reached

    const List<MapDataItem>& GetMapDataItems() const { return mapData.games; }
    bool MapDataLoaded() const { return mapDataLoaded; }
    const MapDataItem* GetHomeGameDetails() const;  // null when the list has no home app
    void GetMapDataVersions();                      // asks the host for a newer list

    void Awake() override { Instance = this; }
    void Start() override;

  private:
    Routine Fetch();
    bool Load(const std::string& text);

    MapData mapData;
    bool mapDataLoaded = false;
};
