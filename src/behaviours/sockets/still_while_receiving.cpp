#include "core/script.h"
#include "engine/physics/rigidbody.h"

namespace {

// A thing that hangs and can swing, like a net. It keeps still while another thing moves to its place in it.
class KTCHomeDisableOnReceiving : public KTBehaviour {
    COMPONENT(KTCHomeDisableOnReceiving, KTBehaviour)
    Ref<KTSocket> mySocket;

    void WhenLoaded() override {
        if (!mySocket) return;
        Listen(mySocket->OnBeforeReceivedObject, &Self::MySocket_OnBeforeReceivedObject);
        Listen(mySocket->OnReceivedObject, &Self::MySocket_OnReceivedObject);
        Listen(mySocket->OnRemovedObject, &Self::MySocket_OnReceivedObject);  // the thing never reached its place
        MySocket_OnReceivedObject();
    }

  private:
    void MySocket_OnBeforeReceivedObject() { SetSimulated(false); }
    void MySocket_OnReceivedObject() { SetSimulated(true); }
    void SetSimulated(bool on) {
        if (auto body = Get<Rigidbody2D>()) body->SetSimulated(on);
    }
};
DESCRIBE(KTCHomeDisableOnReceiving, mySocket);

// The same, under the name that the airport uses.
class KTCAirportDisableOnReceiving : public KTCHomeDisableOnReceiving {
    COMPONENT(KTCAirportDisableOnReceiving, KTCHomeDisableOnReceiving)
};
DESCRIBE(KTCAirportDisableOnReceiving);

}  // namespace
