/*
 * Builds a graph of the map's points once, in Awake, and answers each request for a way from it
 * with Dijkstra's algorithm.
 */
#include "map/path_finder.h"

DESCRIBE(GPSPathPoint, Conections);
DESCRIBE(GPSPathFinder);

void GPSPathFinder::Awake() {
    points = gameObject->AllWithin<GPSPathPoint>();
    // All points get their node before any are linked, because a neighbour without one is taken
    // for a point outside this map.
    for (auto* point : points) pointToNode[point].Value = point;
    for (auto* point : points) {
        for (auto& neighbour : point->Conections) {
            if (!pointToNode.count(neighbour)) {
                LogError(point->Describe() + " leads to a point that isn't on this map");
                continue;
            }
            // Whole numbers keep two decimals this way: 1.237 becomes 123.
            int distance = int(Distance(point->transform->Position(), neighbour->transform->Position()) * 100);
            pointToNode[point].Neighbours.push_back({distance, &pointToNode[neighbour]});
        }
    }
}

List<Ref<GPSPathPoint>> GPSPathFinder::CalculateBestPath(GPSPathPoint* startPoint, GPSPathPoint* endPoint) {
    List<Ref<GPSPathPoint>> path;
    for (auto* node : Dijkstra::FindShortestPathBetween(&pointToNode.at(startPoint), &pointToNode.at(endPoint)))
        path.push_back(node->Value);
    return path;
}
