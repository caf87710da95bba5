#pragma once
#include <algorithm>
#include <queue>
#include <unordered_map>

#include "engine/object/list.h"
#include "engine/object/log.h"

// A place on a map, and how far it is to its neighbours.
template <class T>
struct GraphNode {
    struct Neighbour {
        int Distance;
        GraphNode* Node;
    };
    T Value{};
    List<Neighbour> Neighbours;

    void AddNeighbour(GraphNode* other, int distance) {  // both ways
        Neighbours.push_back({distance, other});
        other->Neighbours.push_back({distance, this});
    }
};

struct Dijkstra {
    // The nodes of the shortest path, both ends included. Empty when there is no path. Among equally short paths, it is
    // the one that takes the first possible neighbour on the way back from the finish.
    template <class T>
    static List<GraphNode<T>*> FindShortestPathBetween(GraphNode<T>* start, GraphNode<T>* finish) {
        auto settled = MeasureFrom(start);
        List<GraphNode<T>*> path;
        if (settled.count(finish)) path = WayBetween(start, finish, settled);
        if (path.empty()) LogInfo("no path");
        return path;
    }

  private:
    struct Reached {
        int distance;  // from the start
        size_t order;  // in which the nodes were settled; a way back only goes to earlier ones, and so it ends
    };
    template <class T>
    using Settled = std::unordered_map<GraphNode<T>*, Reached>;

    template <class T>
    static Settled<T> MeasureFrom(GraphNode<T>* start) {
        using Entry = std::pair<int, GraphNode<T>*>;
        Settled<T> settled;
        std::priority_queue<Entry, List<Entry>, std::greater<>> open;
        open.push({0, start});
        while (!open.empty()) {
            auto [distance, node] = open.top();
            open.pop();
            if (!settled.emplace(node, Reached{distance, settled.size()}).second) continue;
            for (auto& next : node->Neighbours)
                if (!settled.count(next.Node)) open.push({distance + next.Distance, next.Node});
        }
        return settled;
    }

    // Empty when a node on the way doesn't know the node before it: neighbours must know each other.
    template <class T>
    static List<GraphNode<T>*> WayBetween(GraphNode<T>* start, GraphNode<T>* finish, const Settled<T>& settled) {
        List<GraphNode<T>*> path{finish};
        while (path.back() != start) {
            auto here = settled.at(path.back());
            auto leadsBack = [&](auto& next) {
                auto there = settled.find(next.Node);
                return there != settled.end() && there->second.order < here.order &&
                       there->second.distance + next.Distance == here.distance;
            };
            auto& neighbours = path.back()->Neighbours;
            auto next = std::ranges::find_if(neighbours, leadsBack);
            if (next == neighbours.end()) return {};
            path.push_back(next->Node);
        }
        std::ranges::reverse(path);
        return path;
    }
};
