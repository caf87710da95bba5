#pragma once
#include "engine/draw/line.h"

// A hose, a tube or a lead that hangs between two places. It swings when one of them moves, and its lowest part may lie
// on the floor. It is only a picture: nothing collides with it. A script has it as a member, and tells it the places of
// both ends in every frame:
//
//     Tube tube;
//     void Start() override { tube.line = Within<LineRenderer>(), tube.length = 4; }
//     void LateUpdate() override { tube.Hang(WorldPosition(), mask->WorldPosition()); }
struct Tube {
    Ref<LineRenderer> line;  // null: the tube is calculated, but not drawn
    float length = 4;        // units; the tube stretches when its ends are farther apart
    float floor = -1e6f;     // height of the floor in the world; no part hangs lower

    void Hang(Vector2 from, Vector2 to);  // call it once a frame; the first call brings the tube to rest at once
    void Forget() { links.clear(); }      // the next Hang brings it to rest at once, as after a jump
    const List<Vector2>& Links() const { return links; }

  private:
    void Swing(Vector2 from, Vector2 to);
    List<Vector2> links, linksLastFrame;  // their places
};
