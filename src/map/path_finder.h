#pragma once
#include "core/game/behaviour.h"
#include "map/graph.h"

// A bend or crossing of the map's roads, with the points to which roads lead from here. Two points that list each other
// have a road in both directions.
class GPSPathPoint : public Component {
    COMPONENT(GPSPathPoint, Component)
    List<Ref<GPSPathPoint>> Conections;
};

// Finds ways on the map. It knows all points of the roads below its object.
class GPSPathFinder : public Component {
    COMPONENT(GPSPathFinder, Component)
    const List<GPSPathPoint*>& Points() const { return points; }
    // Returns all points of the way, with both ends. The list is empty when no road leads there.
    List<Ref<GPSPathPoint>> CalculateBestPath(GPSPathPoint* startPoint, GPSPathPoint* endPoint);
    void Awake() override;

  private:
    List<GPSPathPoint*> points;
    std::unordered_map<GPSPathPoint*, GraphNode<GPSPathPoint*>> pointToNode;
};
