/*
 * Collects the waypoints of a scene in gpsMapData and moves that data to and from files in the
 * data folder. ReadWaypoints fills the list from the scene, Save and Load use JSON for the whole
 * map, and ExportWaypoints writes a short text with the waypoints alone.
 */
#include "map/prototype/map_data_exporter.h"

#include "engine/device/device.h"
#include "engine/files/files.h"
#include "engine/scene/record_json.h"

DESCRIBE(GPSWaypointData::WaypointNeighbor, index);
DESCRIBE(GPSWaypointData, position, index, neighbors);
DESCRIBE(GPSBuildingData, name, gameID, texture, position, waypoint);
DESCRIBE(GPSMapData, buildings, waypoints, backgroundTexture);
DESCRIBE(MapDataExporter, waypointParent, gpsMapData)
    .NotSaved()
    .Ignores({"houseParent", "sharedJsonPath", "sharedTexturesPath", "jsonString"});
METHODS(MapDataExporter, ReadWaypoints, Save, Load, ExportWaypoints);

static std::filesystem::path JsonFile() { return Folders::Data() / "GPSJson/mapData.json"; }

void MapDataExporter::ReadWaypoints() {
    // The list starts anew, so indices and neighbours from before are gone. Each new waypoint has
    // only its position, relative to waypointParent; buildings stay as they are.
    gpsMapData.waypoints.clear();
    for (auto* child : waypointParent->Children()) gpsMapData.waypoints.push_back({.position = child->LocalPosition()});
}

void MapDataExporter::Save() {
    std::error_code error;  // ignored, because the write that follows reports the fault
    std::filesystem::create_directories(JsonFile().parent_path(), error);
    if (ReplaceFile(JsonFile(), ToJson(gpsMapData, true))) LogInfo("the map lies in " + JsonFile().string());
}

void MapDataExporter::Load() {
    auto text = ReadFile(JsonFile());
    if (!text.empty() && !FromJson(text, gpsMapData)) LogError(JsonFile().string() + " holds no map");
}

void MapDataExporter::ExportWaypoints() {
    std::string line;
    for (auto& waypoint : gpsMapData.waypoints) {
        char place[64];
        // A waypoint at 1.5,2 with neighbours 1 and 3, followed by one at 4,0 with neighbour 0,
        // gives "1.5,2/1,3|4,0/0". A waypoint's own index isn't written.
        std::snprintf(place, sizeof place, "%s%.7g,%.7g/", line.empty() ? "" : "|", waypoint.position.x,
                      waypoint.position.y);
        line += place;
        for (auto& neighbor : waypoint.neighbors)
            line += (&neighbor == &waypoint.neighbors[0] ? "" : ",") + std::to_string(neighbor.index);
    }
    ReplaceFile(Folders::Data() / "waypoints.txt", line.empty() ? "" : line + "\n");
}
