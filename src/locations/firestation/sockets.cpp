#include "behaviours/characters/character.h"

// These components are on the same object as a socket, and decide how things are placed in it.

namespace {

// Turns each received thing by an angle that depends on its name. With onlyAcceptList it refuses all other things.
class KTCFireStationRotateInSocket : public KTResponse {
    COMPONENT(KTCFireStationRotateInSocket, KTResponse)
    struct DraggRotate {
        RECORD(DraggRotate)
        std::string containName;
        float rotate = 0;
    };
    std::vector<DraggRotate> rotateList;
    bool onlyAcceptList = false;

    bool Refuses(KTDraggableObject* draggable) override {
        return onlyAcceptList && std::none_of(rotateList.begin(), rotateList.end(),
                                              [&](auto& entry) { return NameContains(draggable, entry.containName); });
    }

    void OnReceivedObject(Object*, KTDraggableObject* draggable) override {
        for (auto& entry : rotateList)
            if (NameContains(draggable, entry.containName, Letters::AnyCase))
                return draggable->Sprites()->SetLocalRotation(entry.rotate);
    }
};
DESCRIBE(KTCFireStationRotateInSocket::DraggRotate, containName, rotate);
DESCRIBE(KTCFireStationRotateInSocket, rotateList, onlyAcceptList)
.NotSaved();

// A socket that holds some things from the beginning, until somebody takes them.
class KTCStartInSocket : public KTResponse {
    COMPONENT(KTCStartInSocket, KTResponse)
    std::vector<Ref<KTDraggableObject>> obj;

    void Start() override {
        for (auto& thing : obj) {
            if (!thing || !thing->ContainsSocketTag(Socket()->socketTag)) continue;
            thing->startSocket = Socket()->IdentifierID();
            if (IsUntouched(*thing)) Socket()->Receive(thing);
        }
    }

  private:
    static bool IsUntouched(const KTDraggableObject& thing) {
        return !thing.CurrentSocketParent() &&
               Distance(thing.WorldPosition(), {thing.startXPos, thing.startYPos}) < 0.1f;
    }
};
DESCRIBE(KTCStartInSocket, obj)
.NotSaved();

// Four places side by side, the first one in front.
class KTCCustomSocketPosition : public KTResponse {
    COMPONENT(KTCCustomSocketPosition, KTResponse)
    std::vector<Vector2> pos;

    void OnReceivedObject(Object*, KTDraggableObject* draggable) override {
        auto mine = std::find(places.begin(), places.end(), draggable);
        for (size_t i = 0; i < std::min(pos.size(), places.size()) && mine == places.end(); ++i)  // its saved place
            if (!places[i] && Distance(draggable->LocalPosition(), pos[i]) < 0.1f) mine = places.begin() + int(i);
        if (mine == places.end()) mine = std::find(places.begin(), places.end(), nullptr);
        if (mine == places.end()) mine = places.begin();
        *mine = draggable;
        auto place = size_t(mine - places.begin());
        if (place < pos.size()) draggable->SetLocalPosition(pos[place]);
        draggable->SetSortingOrder(int(places.size() - place));
        After(0.2f, &Self::UpdateSocketOrder);
    }

    void OnRemovedObject(Object*, KTDraggableObject* draggable) override {
        std::replace(places.begin(), places.end(), Ref(draggable), Ref<KTDraggableObject>());
    }

  private:
    void UpdateSocketOrder() {
        for (size_t i = 0; i < places.size(); ++i)
            if (places[i]) places[i]->SetSortingOrder(int(places.size() - i));
    }

    std::array<Ref<KTDraggableObject>, 4> places;
};
DESCRIBE(KTCCustomSocketPosition, pos);

// A seat in which people can be given a mask.
class KTCFireStationCharMask : public KTResponse {
    COMPONENT(KTCFireStationCharMask, KTResponse)
    void OnReceivedObject(Object*, KTDraggableObject* draggable) override {
        auto person = draggable->Get<KTECharacterController>();
        if (person && person->socketData.mask) person->socketData.mask->SetCollider(true);
    }
};
DESCRIBE(KTCFireStationCharMask)
.NotSaved();

}  // namespace
