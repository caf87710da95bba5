#include <sstream>

#include "core/script.h"
#include "locations/amusement/riders.h"

// The seats of the rides.
namespace {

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

    void SitCharactersInSocket(KTSocket* socket) {
        if (socket) SeatRiders(socket->gameObject);
    }

    void SitCharactersInAllSocket() {
        for (auto& socket : sockets) SitCharactersInSocket(socket);
    }

    void SitCharactersInSocketByIndex(int index) {
        if (index >= 0 && index < int(sockets.size())) SitCharactersInSocket(sockets[index]);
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
METHODS(KTCVimble1SocketPositioning, SetSocketPosition, SitCharactersInSocket, SitCharactersInAllSocket,
        SitCharactersInSocketByIndex);

}  // namespace
