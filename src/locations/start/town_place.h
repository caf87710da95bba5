#pragma once
#include "core/game/rooms.h"
#include "core/script.h"

// A place of the town: a house with its rooms. Each place has a file in content/data/places.
class TownPlace : public Asset {
    ASSET(TownPlace, Asset)
    struct Room {
        RECORD(Room)
        RoomInformations room;
        Ref<Sprite> picture;  // on the room's card, and on the sign of each door that leads there
        float arrive = 0.5f;  // where in the room its card leads: 0 is its left end, 1 its right end
    };
    Ref<Sprite> picture;            // on the place's card and over its front door; also its first room's
    Ref<Sprite> front, door;        // of its house
    std::string street = "Avenue";  // the room in which the house stands
    float order = 100;              // lower ones come first
    List<Room> rooms;               // the door leads into the first one

    static List<Ref<TownPlace>> All();
    std::string ShortName() const { return name.substr(name.rfind('/') + 1); }
};

// Reports a misspelt room of a card or a door, which would only lead nowhere.
void ExpectRoom(const std::string& name, const Object* leadsThere);

// Shows a picture in the middle of the object's place, as large as fits into a square. Wide pictures may be wider than
// the square by a quarter, because they would look too small otherwise.
void FitPictureInto(GameObject* object, const Ref<Sprite>& picture, float side);
