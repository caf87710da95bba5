/*
 * Loads the places of the town in display order and checks their room names on the way. A wrong
 * name is only logged, so its place stays in the list.
 */
#include "locations/start/town_place.h"

#include "engine/draw/renderer.h"
#include "engine/scene/content.h"

DESCRIBE(TownPlace::Room, room, picture, arrive);
DESCRIBE(TownPlace, picture, front, door, street, order, rooms);

List<Ref<TownPlace>> TownPlace::All() {
    List<Ref<TownPlace>> places;
    for (auto& name : Content::NamesIn("data/places", ".json")) {
        auto place = Assets::Load<TownPlace>("places/" + name);
        if (!place || place->rooms.empty()) continue;
        // Replaces any picture that the file gives the first room.
        place->rooms[0].picture = place->picture;
        for (auto& room : place->rooms) ExpectRoom(room.room.RoomName, place);
        places.push_back(place);
    }
    // Stable, so places with equal order, such as the default 100, keep the order of NamesIn.
    std::stable_sort(places.begin(), places.end(), [](auto& a, auto& b) { return a->order < b->order; });
    return places;
}

void ExpectRoom(const std::string& name, const Object* leadsThere) {
    if (name.empty() || !Content::Find("scenes/rooms/" + name + ".json").empty()) return;
    LogErrorOnce(leadsThere->Describe() + " leads nowhere: there is no room " + name +
                 DidYouMean(name, Content::NamesIn("scenes/rooms", ".json")));
}

void FitPictureInto(GameObject* object, const Ref<Sprite>& picture, float side) {
    constexpr float kWide = 1.25f;
    object->Get<SpriteRenderer>()->SetSprite(picture);
    if (!picture) return;
    auto shape = picture->LocalRect();
    // With side 1, a picture 2 wide and 1 high gets 1 / 1.6 = 0.625, so it appears 1.25 wide.
    float scale = side / std::max(shape.height, shape.width / kWide);
    object->transform->SetLocalScale({scale, scale, 1});
    // Relative to the current position, so a repeated call shifts an off-centre picture again
    // unless the position is reset first.
    object->transform->SetLocalPosition(object->transform->LocalPosition() - Vector3(shape.Center() * scale));
}
