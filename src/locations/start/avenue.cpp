#include <map>

#include "core/objects/camera_manager.h"
#include "core/objects/room_navigator.h"
#include "engine/draw/renderer.h"
#include "locations/start/town_place.h"

namespace {

// The houses of a street, side by side. After a visit to a house, the camera comes back to the front of its door.
class Avenue : public KTBehaviour {
    COMPONENT(Avenue, KTBehaviour)
    Ref<GameObject> house;
    float width = 48;  // of the part of the street where the houses stand
    float height = 3;  // of the ground below the houses

    void Awake() override {
        places = TownPlace::All();
        std::erase_if(places, [&](auto& place) { return place->street != Above<KTRoom>()->Name(); });
        for (size_t i = 0; i < places.size(); ++i) {
            auto& place = places[i];
            // Its height sorts the door among the people.
            Vector3 middle{(PositionInStreet(i) - 0.5f) * width, height, 0};
            auto* front = Instantiate(house, transform->TransformPoint(middle), {}, transform);
            front->name = place->ShortName();
            if (place->front) front->Get<SpriteRenderer>()->SetSprite(place->front);
            FitPictureInto(front->transform->FindChild("Sign/Picture")->gameObject, place->picture, 0.98f);
            auto* door = front->transform->FindChild("Door")->gameObject;
            if (place->door) door->Get<SpriteRenderer>()->SetSprite(place->door);
            door->Get<KTRoomNavigator>()->goToRoom = place->rooms[0].room;
        }
        Listen(KTCameraManager::Instance()->onRoomChanged, &Self::HandleRoomChanged);
    }

    void HandleRoomChanged(RoomInformations* room) {
        auto* street = KTGeneralGameManager::Instance()->ReturnReferencedRoom(Above<KTRoom>()->RoomTag);
        if (!street || !room) return;
        for (size_t i = 0; i < places.size(); ++i) {
            for (auto& inside : places[i]->rooms) {
                if (inside.room.RoomName == room->RoomName)
                    street->navigator = transform->Position().x + (PositionInStreet(i) - 0.5f) * width;
            }
        }
    }

  private:
    float PositionInStreet(size_t number) const { return (float(number) + 0.5f) / float(places.size()); }
    List<Ref<TownPlace>> places;
};
DESCRIBE(Avenue, house, width, height).NotSaved();

// A sign on a door or signpost. It shows the picture of the room to which the way leads, as the room's card does. The
// sign stays round and the picture upright, even if the door is squeezed, turned or mirrored.
class RoomSign : public KTBehaviour {
    COMPONENT(RoomSign, KTBehaviour)
    Ref<Sprite> picture;      // for a room that has no card
    Ref<GameObject> upright;  // its first child shows the picture

    void Start() override {
        auto door = Above<KTRoomNavigator>();
        if (!picture && door) picture = PictureOf(door->goToRoom.RoomName);
        if (!picture && door) ExpectRoom(door->goToRoom.RoomName, door);
        Vector3 stretched = transform->LossyScale();
        Vector3 scale = transform->LocalScale();
        scale.x *= std::abs(Ratio(stretched.y, stretched.x));
        transform->SetLocalScale(scale);
        upright->transform->SetRotation({});
        upright->transform->SetLocalScale({std::copysign(1.f, stretched.x), std::copysign(1.f, stretched.y), 1});
        auto* shown = upright->transform->Child(0);
        shown->SetLocalPosition({});  // because FitPictureInto has already moved a saved picture
        FitPictureInto(shown->gameObject, picture, 0.84f);
    }

  private:
    static Ref<Sprite> PictureOf(const std::string& room) {
        static const auto pictures = [] {
            std::map<std::string, std::string> names;
            for (auto& place : TownPlace::All()) {
                for (auto& inside : place->rooms)
                    if (inside.picture) names[inside.room.RoomName] = inside.picture->name;
            }
            return names;
        }();
        auto entry = pictures.find(room);
        return entry == pictures.end() ? nullptr : Assets::Load<Sprite>(entry->second);
    }
};
DESCRIBE(RoomSign, picture, upright).NotSaved();

}  // namespace
