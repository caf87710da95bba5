#include "behaviours/animation/frame_animation.h"
#include "behaviours/containers/covers.h"

// Mattresses that are rolled up and put away, and their pillows.
namespace {

// Each mattress and pillow has two looks: one for the room, and one for its place here.
void ShowAsStored(KTDraggableObject* thing, bool isStored) {
    PutAtStartOrEnd(thing->Get<KTEObjectAnimation>(), isStored);
    thing->Physics()->UpdateColliders();
}

// A place for a pillow.
class KTCDaycarePilowSocket : public KTResponse {
    COMPONENT(KTCDaycarePilowSocket, KTResponse)
    void OnReceivedObject(KTDraggableObject* pillow) override { ShowAsStored(pillow, true); }
    void OnRemovedObject(KTDraggableObject* pillow) override { ShowAsStored(pillow, false); }
};
DESCRIBE(KTCDaycarePilowSocket);

// The place for rolled-up mattresses, side by side, with their pillows inside. Nobody can lie down on them here.
class KTCDaycareMatress : public KTResponse {
    COMPONENT(KTCDaycareMatress, KTResponse)
    List<Vector2> listOfPos;      // the places, in the world
    bool placesInSocket = false;  // listOfPos counts from this object

    void WhenLoaded() override {
        for (auto& mattress : Socket()->DraggablesList()) SetPillowsHidden(mattress, true);
    }

    bool Refuses(KTDraggableObject* mattress) override {  // one on which somebody lies
        auto places = mattress->gameObject->AllWithin<KTSocket>();
        return std::ranges::any_of(
            places, [](auto* place) { return place->Count() > 0 && !place->template Get<KTCDaycarePilowSocket>(); });
    }

    void OnReceivedObject(KTDraggableObject* mattress) override { SetRolledUp(mattress, true); }
    void OnRemovedObject(KTDraggableObject* mattress) override { SetRolledUp(mattress, false); }

  private:
    void SetPillowsHidden(const KTDraggableObject* mattress, bool hidden) {
        for (auto* place : mattress->gameObject->AllWithin<KTSocket>()) rolledIn.SetHidden(place, hidden);
    }

    void SetRolledUp(KTDraggableObject* mattress, bool isStored) {
        SetPillowsHidden(mattress, isStored);
        ShowAsStored(mattress, isStored);
        auto& stored = Socket()->DraggablesList();
        for (size_t i = 0; i < std::min(stored.size(), listOfPos.size()); ++i)
            stored[i]->SetLocalPosition(placesInSocket ? listOfPos[i] : WorldToLocal(listOfPos[i]));
    }

    SocketCovers rolledIn{this};
};
DESCRIBE(KTCDaycareMatress, listOfPos, placesInSocket).ContentOnly({"placesInSocket"});

}  // namespace
