#include "behaviours/animation/frame_animation.h"
#include "behaviours/containers/covers.h"

// Mattresses that are rolled up and put away, and their pillows.
namespace {

// Each mattress and pillow has two looks: one for the room, and one for its place here.
void Change(KTDraggableObject* thing, bool isHere) {
    PutAtStartOrEnd(thing->Get<KTEObjectAnimation>(), isHere);
    thing->Physics()->UpdateDragCollider();
    thing->Physics()->UpdateSupportCollider();
}

// A place for a pillow.
class KTCDaycarePilowSocket : public KTResponse {
    COMPONENT(KTCDaycarePilowSocket, KTResponse)
    void OnReceivedObject(Object*, KTDraggableObject* pillow) override { Change(pillow, true); }
    void OnRemovedObject(Object*, KTDraggableObject* pillow) override { Change(pillow, false); }
};
DESCRIBE(KTCDaycarePilowSocket);

// The place for rolled-up mattresses, side by side, with their pillows inside. Nobody can lie down on them here.
class KTCDaycareMatress : public KTResponse {
    COMPONENT(KTCDaycareMatress, KTResponse)
    std::vector<Vector2> listOfPos;

    void WhenLoaded() override {
        for (auto& mattress : Socket()->DraggablesList()) Cover(mattress, true);
    }

    bool Refuses(KTDraggableObject* mattress) override {  // one on which somebody lies
        auto places = mattress->gameObject->AllBelow<KTSocket>();
        return std::any_of(places.begin(), places.end(), [](auto* place) {
            return place->Count() > 0 && !place->template Get<KTCDaycarePilowSocket>();
        });
    }

    void OnReceivedObject(Object*, KTDraggableObject* mattress) override { Store(mattress, true); }
    void OnRemovedObject(Object*, KTDraggableObject* mattress) override { Store(mattress, false); }

  private:
    void Cover(const KTDraggableObject* mattress, bool isHere) {
        for (auto* place : mattress->gameObject->AllBelow<KTSocket>()) rolledIn.SetHidden(place, isHere);
    }

    void Store(KTDraggableObject* mattress, bool isHere) {
        Cover(mattress, isHere);
        Change(mattress, isHere);
        auto& stored = Socket()->DraggablesList();
        for (size_t i = 0; i < std::min(stored.size(), listOfPos.size()); ++i)
            stored[i]->SetLocalPosition(listOfPos[i]);
    }

    Covers rolledIn{this};
};
DESCRIBE(KTCDaycareMatress, listOfPos);

}  // namespace
