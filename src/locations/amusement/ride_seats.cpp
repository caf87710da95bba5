#include <sstream>

#include "behaviours/characters/away.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/work.h"
#include "engine/animate/ease.h"
#include "locations/amusement/riders.h"

// The seats of the rides.
namespace {

// Carries each received thing from moveFrom to moveTo, both relative to this object. There the thing stays, disappears
// or turns back.
class KTCVimble1ReceiveMove : public KTResponse {
    COMPONENT(KTCVimble1ReceiveMove, KTResponse)
    DelegateDraggable OnReceived;  // sent when the thing has arrived
    Vector3 moveFrom, moveTo;
    float moveDuration = 1, moveDelay = 0.2f;  // seconds of each way, and before it
    Ease easyType = Ease::Linear;
    bool destroyItem = false;
    bool discardItem = false;  // carries the thing back to moveFrom, and out of the socket
    Effect receiveParticleSystem;

    void OnReceivedObject(KTDraggableObject* received) override {
        thing = received;
        PutAt(moveFrom);
        receiveParticleSystem.Play();
        Carry(moveFrom, moveTo, &Self::HandleArrived);
    }

    void OnRemovedObject(KTDraggableObject* removed) override {
        if (removed != thing) return;
        moving.Stop();
        ride.Stop();
    }

  private:
    void Carry(Vector3 from, Vector3 to, void (Self::*then)()) {
        moving = StartRoutine(Move(from, to));
        ride.Begin(this, moveDelay + moveDuration, [this, to, then] {
            moving.Stop();
            if (!thing) return;
            PutAt(to);
            (this->*then)();
        });
        ride.lock.CloseAll(thing);
    }

    Routine Move(Vector3 from, Vector3 to) {
        co_await Seconds(moveDelay);
        co_await Over(moveDuration, [=, this](float part) { PutAt(Lerp(from, to, Eased(easyType, part))); });
    }

    // Doesn't move people who wait in the menu strip. They may be there because the camera shows the room's other end.
    void PutAt(Vector3 place) {
        if (thing && !IsAway(thing)) thing->transform->SetLocalPosition(place);
    }

    void HandleArrived() {
        OnReceived(this, thing);
        if (!thing) return;
        if (destroyItem)
            thing->DestroyMe();
        else if (discardItem)
            Carry(moveTo, moveFrom, &Self::Discard);
    }

    void Discard() {
        if (!thing || !Socket()->Contains(thing)) return;
        if (IsAway(thing)) {  // gets out when the ride is on the screen
            After(0.5f, &Self::Discard);
            return;
        }
        Socket()->Discard(thing);
        if (auto person = thing->Get<KTECharacterController>()) person->ChangeToStanding();
    }

    TimedWork ride;
    RoutineHandle moving;
    Ref<KTDraggableObject> thing;
};
DESCRIBE(KTCVimble1ReceiveMove, moveFrom, moveTo, moveDuration, moveDelay, easyType, destroyItem, discardItem,
         receiveParticleSystem);
EVENTS(KTCVimble1ReceiveMove, OnReceived);

// When a thing leaves this socket, it gets back the size that it had before.
class KTCVimble1ResetRemovedItemScale : public KTResponse {
    COMPONENT(KTCVimble1ResetRemovedItemScale, KTResponse)
    bool shrinksGrownUps = false;  // so that they don't stick out of the ride's roof

    void OnBeforeReceivedObject(KTDraggableObject* thing) override {
        scales[thing->InstanceID()] = thing->transform->LossyScale();
    }

    void OnReceivedObject(KTDraggableObject* thing) override {
        auto person = thing->Get<KTECharacterController>();
        if (!shrinksGrownUps || !person) return;
        bool isTall = person->bodyType == CharacterBodyType::Adult || person->bodyType == CharacterBodyType::Teenager;
        if (!isTall) return;
        thing->SetScale({1, 1});
        scales.erase(thing->InstanceID());  // after a restart this is the shrunk size
    }

    void OnRemovedObject(KTDraggableObject* thing) override {
        auto scaleBefore = scales.extract(thing->InstanceID());
        thing->transform->SetLocalScale(scaleBefore ? scaleBefore.mapped() : Vector3(1, 1, 1));
    }

  private:
    std::map<int, Vector3> scales;
};
DESCRIBE(KTCVimble1ResetRemovedItemScale, shrinksGrownUps).ContentOnly({"shrinksGrownUps"});

// Lets a ride move its seats from one of its parts to another, and make the people in the seats sit.
class KTCVimble1SocketPositioning : public KTBehaviour {
    COMPONENT(KTCVimble1SocketPositioning, KTBehaviour)
    List<Ref<KTSocket>> sockets;
    List<Ref<Transform>> possibleParents;
    bool resetOnLoad = false;  // the seats are saved in their first places

    void Start() override {
        for (auto& socket : sockets)
            if (socket) places.push_back({socket, socket->transform->Parent(), socket->LocalPosition3()});
    }

    void BeforeSave() override {
        if (!resetOnLoad) return;
        for (auto& place : places)
            if (place.socket) PutSocket(*place.socket, place.parent, place.position);
    }

    // input: the numbers of a seat and of its new parent, and then the seat's local place. Example: "0 1 0.5 -2 0".
    void SetSocketPosition(std::string input) {
        std::istringstream stream(input);
        stream.imbue(std::locale::classic());
        size_t socket, parent;
        Vector3 place;
        if (!(stream >> socket >> parent >> place.x >> place.y >> place.z)) return;
        if (socket < sockets.size() && parent < possibleParents.size() && sockets[socket])
            PutSocket(*sockets[socket], possibleParents[parent], place);
    }

    void SitCharactersInAllSocket() {
        for (auto& socket : sockets)
            if (socket) SeatRiders(socket->gameObject);
    }

    void SitCharactersInSocketByIndex(int index) {
        if (index >= 0 && index < int(sockets.size()) && sockets[index]) SeatRiders(sockets[index]->gameObject);
    }

  private:
    struct DefaultState {
        Ref<KTSocket> socket;
        Ref<Transform> parent;
        Vector3 position;
    };
    static void PutSocket(KTSocket& socket, const Ref<Transform>& parent, Vector3 position) {
        socket.transform->SetParent(parent);
        socket.transform->SetLocalPosition(position);
    }

    List<DefaultState> places;
};
DESCRIBE(KTCVimble1SocketPositioning, sockets, possibleParents, resetOnLoad);
METHODS(KTCVimble1SocketPositioning, SetSocketPosition, SitCharactersInAllSocket, SitCharactersInSocketByIndex);

}  // namespace
