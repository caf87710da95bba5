#pragma once
#include "core/game/behaviour.h"
#include "engine/draw/sprite.h"

// The data of a map while somebody designs it.
struct GPSWaypointData {
    RECORD(GPSWaypointData)
    struct WaypointNeighbor {
        RECORD(WaypointNeighbor)
        int index = 0;
    };
    Vector2 position;
    int index = 0;
    List<WaypointNeighbor> neighbors;
};
struct GPSBuildingData {
    RECORD(GPSBuildingData)
    std::string name;
    int gameID = 0;
    std::string texture;  // name of its picture
    Vector2 position;
    int waypoint = 0;
};
struct GPSMapData {
    RECORD(GPSMapData)
    List<GPSBuildingData> buildings;
    List<GPSWaypointData> waypoints;
    std::string backgroundTexture;  // name of the picture of the land
};

// Writes the waypoints of a scene into the files of a map, in the app's own folder.
class MapDataExporter : public Component {
    COMPONENT(MapDataExporter, Component)
    Ref<Transform> waypointParent;
    GPSMapData gpsMapData;

    void ReadWaypoints();
    void Save();             // GPSJson/mapData.json
    void Load();             // reads the same file; without it nothing changes
    void ExportWaypoints();  // waypoints.txt: "x,y/neighbour,neighbour|x,y/..."
};
