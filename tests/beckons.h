#pragma once
#include "engine/scene/frame.h"
#include "engine/scene/game_object.h"

// Beckons() tells whether a thing swells or trembles just now. The thing's size changes only while a frame is drawn.
struct Drawn {
    static inline Ref<Transform> watched;
    static inline Vector3 size;
    static inline const AtFrame look{Frame::DrawPicture, [] {
                                         if (watched) size = watched->LocalScale();
                                     }};
};

inline bool Beckons(GameObject* thing) {
    bool does = false;
    Drawn::watched = thing->transform;
    for (int frame = 0; frame < 10; ++frame) {
        Frame::Advance();
        does |= Drawn::size != thing->transform->LocalScale();
    }
    return does;
}
