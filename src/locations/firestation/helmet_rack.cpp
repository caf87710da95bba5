#include "core/script.h"

// How things stand in the rack for helmets.
namespace {

// Turns each received thing by an angle that depends on its name. With onlyAcceptList it refuses all other things.
class KTCFireStationRotateInSocket : public KTResponse {
    COMPONENT(KTCFireStationRotateInSocket, KTResponse)
    struct DraggRotate {
        RECORD(DraggRotate)
        std::string containName;
        float rotate = 0;
    };
    List<DraggRotate> rotateList;
    bool onlyAcceptList = false;

    bool Refuses(KTDraggableObject* thing) override {
        return onlyAcceptList &&
               std::ranges::none_of(rotateList, [&](auto& entry) { return NameContains(thing, entry.containName); });
    }

    void OnReceivedObject(KTDraggableObject* thing) override {
        for (auto& entry : rotateList) {
            if (!NameContains(thing, entry.containName, Letters::AnyCase)) continue;
            thing->Sprites()->SetLocalRotation(entry.rotate);
            return;
        }
    }
};
DESCRIBE(KTCFireStationRotateInSocket::DraggRotate, containName, rotate);
DESCRIBE(KTCFireStationRotateInSocket, rotateList, onlyAcceptList).NotSaved();

// Four places side by side, the first one in front.
class KTCCustomSocketPosition : public KTResponse {
    COMPONENT(KTCCustomSocketPosition, KTResponse)
    List<Vector2> pos;

    void OnReceivedObject(KTDraggableObject* thing) override {
        size_t place = ChoosePlace(thing);
        places[place] = thing;
        if (place < pos.size()) thing->SetLocalPosition(pos[place]);
        thing->SetSortingOrder(int(places.size() - place));
        After(0.2f, &Self::UpdateSocketOrder);
    }

    void OnRemovedObject(KTDraggableObject* thing) override {
        std::replace(places.begin(), places.end(), Ref(thing), Ref<KTDraggableObject>());
    }

  private:
    // The place that the thing has already, or had when it was saved; or else the first free one.
    size_t ChoosePlace(const KTDraggableObject* thing) const {
        for (size_t i = 0; i < places.size(); ++i)
            if (places[i] == thing) return i;
        for (size_t i = 0; KTSocket::isQuiet && i < std::min(pos.size(), places.size()); ++i)
            if (!places[i] && Distance(thing->LocalPosition(), pos[i]) < 0.1f) return i;
        for (size_t i = 0; i < places.size(); ++i)
            if (!places[i]) return i;
        return 0;
    }

    void UpdateSocketOrder() {
        for (size_t i = 0; i < places.size(); ++i)
            if (places[i]) places[i]->SetSortingOrder(int(places.size() - i));
    }

    std::array<Ref<KTDraggableObject>, 4> places;
};
DESCRIBE(KTCCustomSocketPosition, pos);

}  // namespace
