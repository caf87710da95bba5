#pragma once
#include "engine/scene/frame.h"
#include "map/map_car.h"

// Lets the red car come into the arrival room, as its button does. The way to the map opens there, too.
inline void CallRedCar() {
    GameObject::Find("GPS/Things/Convertible")->Get<GPSMapCar>()->ShowCar();
    Frame::Advance(8 * 30);
}
