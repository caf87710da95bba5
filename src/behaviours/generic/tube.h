#pragma once
#include "engine/draw/line.h"

// What a hose, a tube or a lead looks like: it hangs between two places, swings when one of them moves, and lies on the
// floor where it reaches that. Only a picture: nothing collides with it. A member of its script, which says in every
// frame where both ends are:
//
//     Tube tube;
//     void Start() override { tube.line = Below<LineRenderer>(), tube.length = 4; }
//     void LateUpdate() override { tube.Hang(WorldPosition(), mask->WorldPosition()); }
struct Tube {
    Ref<LineRenderer> line;  // without one it is only reckoned
    float length = 4;        // when the ends are farther apart it is stretched
    float floor = -1e6f;     // height in the world below which it doesn't hang

    void Hang(Vector2 from, Vector2 to);  // by one frame; the first time it hangs at rest at once
    void Forget() { links.clear(); }      // it will hang at rest again, as after a jump
    const std::vector<Vector2>& Links() const { return links; }

  private:
    void Swing(Vector2 from, Vector2 to);
    std::vector<Vector2> links, before;  // now, and a frame ago
};
