#include <set>

#include "core/game/camera_manager.h"
#include "core/game/room_navigator.h"
#include "core/game/rooms.h"
#include "core/game/surroundings.h"
#include "core/script.h"
#include "engine/draw/renderer.h"
#include "engine/scene/content.h"
#include "engine/ui/canvas.h"
#include "ui/object_list.h"

namespace {

// A place of the town: a house with its rooms. Each place has a file in content/data/places.
class TownPlace : public Asset {
    ASSET(TownPlace, Asset)
    struct Room {
        RECORD(Room)
        RoomInformations room;
        Ref<Sprite> picture;  // on the room's card, and on the sign of each door that leads there
    };
    Ref<Sprite> picture;            // on the place's card and over its front door; also its first room's
    Ref<Sprite> front, door;        // of its house
    std::string street = "Avenue";  // the room in which the house stands
    float order = 100;              // lower ones come first
    std::vector<Room> rooms;        // the door leads into the first one

    std::string ShortName() const { return name.substr(name.rfind('/') + 1); }
    static std::vector<Ref<TownPlace>> All() {
        std::vector<Ref<TownPlace>> places;
        for (auto& name : Content::List("data/places", ".json")) {
            auto place = Assets::Load<TownPlace>("places/" + name);
            if (!place || place->rooms.empty()) continue;
            place->rooms[0].picture = place->picture;
            places.push_back(place);
        }
        std::stable_sort(places.begin(), places.end(), [](auto& a, auto& b) { return a->order < b->order; });
        return places;
    }
};
DESCRIBE(TownPlace::Room, room, picture);
DESCRIBE(TownPlace, picture, front, door, street, order, rooms);

// Shows a picture in the middle of the object's place, as large as fits into a square. Wide pictures may be wider than
// the square by a quarter, because they would look too small otherwise.
void FitInto(GameObject* object, const Ref<Sprite>& picture, float side) {
    object->Get<SpriteRenderer>()->SetSprite(picture);
    if (!picture) return;
    auto shape = picture->Local();
    float scale = side / std::max(shape.height, shape.width / 1.25f);
    object->transform->SetLocalScale({scale, scale, 1});
    object->transform->SetLocalPosition(object->transform->LocalPosition() - Vector3(shape.Center() * scale));
}

// The board of the start screen. It has a card for each place. A tap on this card shows the cards of the place's rooms.
class PlacesBoard : public KTBehaviour {
    COMPONENT(PlacesBoard, KTBehaviour)
    Ref<GameObject> pages;  // a list of cards, copied for the places and for the rooms of each place
    Ref<GameObject> placeCard, roomCard, backCard;
    int columns = 9;
    float pictureSize = 0.77f;

    void Awake() override {
        auto all = TownPlace::All();
        places = AddPages("Places", all.size());
        for (size_t i = all.size(); i-- > 0;) {  // backwards, because lists begin with their last child
            auto& place = all[i];
            auto* card = AddCard(placeCard, places, place->ShortName(), place->picture);
            auto* rooms = AddPages(place->ShortName(), place->rooms.size() + 1);
            rooms->showing = false;
            roomsOf[card] = rooms;
            Listen(card->Get<KTClickableObject>()->OnPointerDown, &Self::ShowRooms);
            for (size_t r = place->rooms.size(); r-- > 0;) {
                auto& [room, picture] = place->rooms[r];
                AddCard(roomCard, rooms, room.RoomName, picture)->Get<KTRoomNavigator>()->goToRoom = room;
            }
            auto* back = AddCard(backCard, rooms, "Back", nullptr);
            Listen(back->Get<KTClickableObject>()->OnPointerDown, &Self::ShowPlaces);
        }
    }

    void ShowRooms(Object* card, Vector2) { Show(roomsOf.at(static_cast<Component*>(card)->gameObject)); }
    void ShowPlaces(Object*, Vector2) { Show(places); }
    void RoomShown(bool isShown) override {
        if (!isShown && shown) Show(places);
    }

    bool GoBack() {  // from the rooms of a place to all places; returns whether it did
        if (!IsRoomShown() || !shown || shown == places) return false;
        auto eye = KTCameraManager::Instance()->GameCamera();
        if (Canvas::AnyAt(eye->WorldToScreen(eye->transform->Position()))) return false;  // a menu covers the cards
        Show(places);
        return true;
    }

  private:
    KTEScrollableObjectList* AddPages(const std::string& name, size_t cards) {
        auto* list = Instantiate(pages, transform)->Get<KTEScrollableObjectList>().get();
        list->gameObject->name = name;
        list->colsPerPage = std::clamp(int(cards), 1, columns);
        list->rowsPerPage = int(cards) > columns ? 2 : 1;
        if (int(cards) > 2 * columns) {
            turned.insert(list);
            ShowButtons(list);
        }
        float size = std::min(1.35f, 8.7f / float(list->colsPerPage));
        if (list->rowsPerPage == 2) {
            size = 0.76f;
            list->rowsDistance *= 1.26f;
            list->colsDistance *= 1.2f;
        }
        list->transform->SetLocalScale({size, size, 1});
        return list;
    }

    GameObject* AddCard(const Ref<GameObject>& original, KTEScrollableObjectList* list, const std::string& name,
                        const Ref<Sprite>& picture) {
        auto* card = Instantiate(original, list->objectsParent);
        card->name = name;
        if (picture) FitInto(card->transform->FindChild("Picture")->gameObject, picture, pictureSize);
        return card;
    }

    void Show(const Ref<KTEScrollableObjectList>& list) {
        (shown ? shown : places)->ShowHide(false);
        shown = list;
        list->ShowHide(true);
        ShowButtons(list.get());
        list->ShowPage(list->currentPage, 1, true, true);
        // The second tap of a double tap must not open a card that has only just appeared there.
        constexpr float kSecondTap = 0.5f;
        for (auto* card : list->gameObject->AllBelow<KTClickableObject>()) card->LockFor(kSecondTap);
    }

    void ShowButtons(KTEScrollableObjectList* list) {
        for (auto& button : {list->leftButton, list->rightButton}) button->gameObject->SetActive(turned.count(list));
    }

    std::set<KTEScrollableObjectList*> turned;                    // lists with more than one page
    Ref<KTEScrollableObjectList> places, shown;                   // shown: the visible list; null at first: places
    std::map<GameObject*, Ref<KTEScrollableObjectList>> roomsOf;  // by the place's card
};
DESCRIBE(PlacesBoard, pages, placeCard, roomCard, backCard, columns, pictureSize)
.NotSaved();

const struct : ISurroundings {
    bool GoBack() const override {
        auto board = GameObject::FindAny<PlacesBoard>();
        return board && board->GoBack();
    }
} boardAround;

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
            Vector3 middle{(Part(i) - 0.5f) * width, height, 0};  // its height sorts the door among the people
            auto* front = Instantiate(house, transform->TransformPoint(middle), {}, transform);
            front->name = place->ShortName();
            if (place->front) front->Get<SpriteRenderer>()->SetSprite(place->front);
            FitInto(front->transform->FindChild("Sign/Picture")->gameObject, place->picture, 0.98f);
            auto* door = front->transform->FindChild("Door")->gameObject;
            if (place->door) door->Get<SpriteRenderer>()->SetSprite(place->door);
            door->Get<KTRoomNavigator>()->goToRoom = place->rooms[0].room;
        }
        Listen(KTCameraManager::Instance()->onRoomChanged, &Self::RoomChanged);
    }

    void RoomChanged(RoomInformations* room) {
        auto* here = KTGeneralGameManager::Instance()->ReturnReferencedRoom(Above<KTRoom>()->RoomTag);
        for (size_t i = 0; i < places.size(); ++i) {
            for (auto& [inside, picture] : places[i]->rooms) {
                if (here && room && inside.RoomName == room->RoomName)
                    here->navigator = transform->Position().x + (Part(i) - 0.5f) * width;
            }
        }
    }

  private:
    float Part(size_t number) const { return (float(number) + 0.5f) / float(places.size()); }
    std::vector<Ref<TownPlace>> places;
};
DESCRIBE(Avenue, house, width, height)
.NotSaved();

// A sign on a door or signpost. It shows the picture of the room to which the way leads, as the room's card does. The
// sign stays round and the picture upright, even if the door is squeezed, turned or mirrored.
class RoomSign : public KTBehaviour {
    COMPONENT(RoomSign, KTBehaviour)
    Ref<Sprite> picture;      // for a room that has no card
    Ref<GameObject> upright;  // its first child shows the picture

    void Start() override {
        auto way = Above<KTRoomNavigator>();
        if (!picture && way) picture = PictureOf(way->goToRoom.RoomName);
        Vector3 stretched = transform->LossyScale();
        Vector3 scale = transform->LocalScale();
        scale.x *= std::abs(Ratio(stretched.y, stretched.x));
        transform->SetLocalScale(scale);
        upright->transform->SetRotation({});
        upright->transform->SetLocalScale({std::copysign(1.f, stretched.x), std::copysign(1.f, stretched.y), 1});
        auto* shown = upright->transform->Child(0);
        shown->SetLocalPosition({});  // because FitInto has already moved a saved picture
        FitInto(shown->gameObject, picture, 0.84f);
    }

  private:
    static Ref<Sprite> PictureOf(const std::string& room) {
        static const auto pictures = [] {
            std::map<std::string, std::string> names;
            for (auto& place : TownPlace::All()) {
                for (auto& [inside, picture] : place->rooms)
                    if (picture) names[inside.RoomName] = picture->name;
            }
            return names;
        }();
        auto found = pictures.find(room);
        return found == pictures.end() ? nullptr : Assets::Load<Sprite>(found->second);
    }
};
DESCRIBE(RoomSign, picture, upright)
.NotSaved();

}  // namespace
