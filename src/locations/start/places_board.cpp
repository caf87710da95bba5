#include <map>
#include <set>

#include "core/basics/surroundings.h"
#include "core/objects/camera_manager.h"
#include "core/objects/room_navigator.h"
#include "engine/ui/canvas.h"
#include "locations/start/town_place.h"
#include "ui/object_list.h"

namespace {

// The board of the start screen. It has a card for each place. A tap on this card shows the cards of the place's rooms.
class PlacesBoard : public KTBehaviour {
    COMPONENT(PlacesBoard, KTBehaviour)
    Ref<GameObject> pages;  // a list of cards, copied for the places and for the rooms of each place
    Ref<GameObject> placeCard, roomCard, backCard;
    int columns = 9;
    float pictureSize = 0.77f;

    void Awake() override {
        auto townPlaces = TownPlace::All();
        places = AddPages("Places", townPlaces.size());
        std::ranges::reverse(townPlaces);  // because lists begin with their last child
        for (auto& place : townPlaces) {
            auto* card = AddCard(placeCard, places, place->ShortName(), place->picture);
            roomsOf[card] = AddRooms(*place);
            Listen(card->Get<KTClickableObject>()->OnPointerDown, &Self::ShowRooms);
        }
    }

    void ShowRooms(Object* card) { ShowList(roomsOf.at(static_cast<Component*>(card)->gameObject)); }
    void ShowPlaces() { ShowList(places); }
    void OnRoomShownOrHidden(bool isShown) override {
        if (!isShown && visibleList) ShowList(places);
    }

    bool GoBack() {  // from the rooms of a place to all places; returns whether it did
        if (!IsRoomShown() || !visibleList || visibleList == places) return false;
        auto eye = KTCameraManager::Instance()->GameCamera();
        if (Canvas::FrontGraphicAt(eye->WorldToScreen(eye->transform->Position())))
            return false;  // a menu covers the cards
        ShowList(places);
        return true;
    }

  private:
    KTEScrollableObjectList* AddRooms(const TownPlace& place) {
        auto* list = AddPages(place.ShortName(), place.rooms.size() + 1);
        list->showing = false;
        for (size_t i = place.rooms.size(); i-- > 0;) {
            auto& [room, picture, arrive] = place.rooms[i];
            auto card = AddCard(roomCard, list, room.RoomName, picture)->Get<KTRoomNavigator>();
            card->goToRoom = room;
            card->startLocation = arrive;
        }
        auto* back = AddCard(backCard, list, "Back", nullptr);
        Listen(back->Get<KTClickableObject>()->OnPointerDown, &Self::ShowPlaces);
        return list;
    }

    KTEScrollableObjectList* AddPages(const std::string& name, size_t cards) {
        auto* list = Instantiate(pages, transform)->Get<KTEScrollableObjectList>().get();
        list->gameObject->name = name;
        list->colsPerPage = Clamp(int(cards), 1, columns);
        list->rowsPerPage = int(cards) > columns ? 2 : 1;
        if (int(cards) > 2 * columns) {
            pagedLists.insert(list);
            ShowButtons(list);
        }
        constexpr float kLargest = 1.35f, kInTwoRows = 0.76f, kRowWidth = 8.7f;
        float size = std::min(kLargest, kRowWidth / float(list->colsPerPage));
        if (list->rowsPerPage == 2) {
            size = kInTwoRows;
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
        if (picture) FitPictureInto(card->transform->FindChild("Picture")->gameObject, picture, pictureSize);
        return card;
    }

    void ShowList(const Ref<KTEScrollableObjectList>& list) {
        (visibleList ? visibleList : places)->ShowHide(false);
        visibleList = list;
        list->ShowHide(true);
        ShowButtons(list.get());
        list->ShowPage(list->currentPage, {.isSilent = true, .isForced = true});
        // The second tap of a double tap must not open a card that has only just appeared there.
        constexpr float kSecondTap = 0.5f;
        for (auto* card : list->gameObject->AllWithin<KTClickableObject>()) card->LockFor(kSecondTap);
    }

    void ShowButtons(KTEScrollableObjectList* list) {
        for (auto& button : {list->leftButton, list->rightButton})
            button->gameObject->SetActive(pagedLists.count(list));
    }

    std::set<KTEScrollableObjectList*> pagedLists;
    Ref<KTEScrollableObjectList> places, visibleList;             // visibleList: null at first, which counts as places
    std::map<GameObject*, Ref<KTEScrollableObjectList>> roomsOf;  // by the place's card
};
DESCRIBE(PlacesBoard, pages, placeCard, roomCard, backCard, columns, pictureSize).NotSaved();

// The back key leads from the rooms of a place to all places.
const struct : ISurroundings {
    bool CloseFrontScreen() const override {
        auto board = GameObject::FindAny<PlacesBoard>();
        return board && board->GoBack();
    }
} boardAround;

}  // namespace
