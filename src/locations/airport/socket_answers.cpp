#include "behaviours/sockets/switching_socket.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/game/debug_log.h"
#include "engine/particles/particle_system.h"

// Scripts that do something when a socket receives or loses a thing.
namespace {

// Plays an effect where a thing arrives in the socket. The thing can disappear at the same time.
class KTCAirportOnReceiveEffect : public KTBehaviour {
    COMPONENT(KTCAirportOnReceiveEffect, KTBehaviour)
    Ref<GameObject> effect;  // a template
    bool destroyMe = false;  // the thing that arrives disappears

    void Start() override {
        auto socket = Below<KTSocket>();
        if (socket) {
            Listen(socket->OnReceivedObject, &Self::Socket_OnReceivedObject);
            return;
        }
        KTCDebugLogDisplayer::OwnPrinter(gameObject->name + " KTCHomeOnReceiveEffect no socket found!", this);
        SetEnabled(false);
    }

  private:
    void Socket_OnReceivedObject(Object*, KTDraggableObject* thing) {
        if (effect) {
            auto* copy = Instantiate(effect, thing->WorldPosition3(), {}, transform);
            copy->hideFlags |= GameObject::DontSave;
            float seconds = 0;
            for (auto* system : copy->AllBelow<ParticleSystem>()) {
                system->loop = false;  // played once for each thing
                if (!system->playOnAwake) system->Play();
                seconds = std::max(seconds, system->duration + system->startLifetime.max);
            }
            Destroy(copy, seconds);
        }
        if (destroyMe) thing->DestroyMe();
    }
};
DESCRIBE(KTCAirportOnReceiveEffect, effect, destroyMe);

// Shows or hides objects when something is put into the socket, and does the opposite when it is taken out.
class KTCAirportActivateGOInSocket : public KTResponse {
    COMPONENT(KTCAirportActivateGOInSocket, KTResponse)
    bool activate = false;    // true: shows the objects; false: hides them
    bool onReceived = false;  // true: when something is put in; false: when it is taken out
    std::vector<RGameObject> gosToActivate;
    Ref<AudioClip> sound;

    void OnReceivedObject(Object*, KTDraggableObject*) override { Set(onReceived); }
    void OnRemovedObject(Object*, KTDraggableObject*) override { Set(!onReceived); }

  private:
    void Set(bool isTheMoment) {
        if (isTheMoment) PlaySoundHere(sound);
        for (auto& object : gosToActivate) SetShown(object, isTheMoment == activate);
    }
};
DESCRIBE(KTCAirportActivateGOInSocket, activate, onReceived, gosToActivate, sound);

class KTCAirportOnReceiveObject : public KTCHomeOnReceiveObject {
    COMPONENT(KTCAirportOnReceiveObject, KTCHomeOnReceiveObject)
};
DESCRIBE(KTCAirportOnReceiveObject);

// A thing that hangs and can swing. It keeps still while another thing moves to its place on it.
class KTCAirportDisableOnReceiving : public KTBehaviour {
    COMPONENT(KTCAirportDisableOnReceiving, KTBehaviour)
    Ref<KTSocket> mySocket;

    void WhenLoaded() override {
        if (!mySocket) return;
        Listen(mySocket->OnBeforeReceivedObject, &Self::MySocket_OnBeforeReceivedObject);
        Listen(mySocket->OnReceivedObject, &Self::MySocket_OnReceivedObject);
        Listen(mySocket->OnRemovedObject, &Self::MySocket_OnReceivedObject);  // refused at the last moment
        MySocket_OnReceivedObject();
    }

  private:
    void MySocket_OnBeforeReceivedObject() { Simulate(false); }
    void MySocket_OnReceivedObject() { Simulate(true); }
    void Simulate(bool on) {
        if (auto body = Get<KTClickableObject>()->RigidbodyClickable()) body->SetSimulated(on);
    }
};
DESCRIBE(KTCAirportDisableOnReceiving, mySocket);

}  // namespace
