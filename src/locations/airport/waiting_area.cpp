#include "behaviours/characters/character.h"
#include "core/basics/touch_lock.h"
#include "core/script.h"

// The seats at the gate, and the charger beside them.
namespace {

// A seat on which people drop some of the things that they wear or hold. While they sit, they can't take new ones.
class KTCAirportDiscardSockets : public KTResponse {
    COMPONENT(KTCAirportDiscardSockets, KTResponse)
    bool hat = false, mask = false, glasses = false, leftHand = false, rightHand = false, leftGlove = false,
         rightGlove = false, accessory = false;

    void WhenLoaded() override {
        auto sitting = Socket() ? Socket()->FirstChild() : nullptr;
        if (sitting && !lock) Discard(sitting);
    }

    void OnBeforeReceivedObject(KTDraggableObject* thing) override { Discard(thing); }
    void OnRemovedObject(KTDraggableObject* thing) override {
        if (thing->Get<KTECharacterController>()) lock.Open();
    }

  private:
    void Discard(KTDraggableObject* thing) {
        auto person = thing->Get<KTECharacterController>();
        if (!person) return;
        auto& body = person->socketData;
        const std::pair<bool, Ref<KTSocket>> places[] = {{leftHand, body.leftHand},   {rightHand, body.rightHand},
                                                         {leftGlove, body.gloveLeft}, {rightGlove, body.gloveRight},
                                                         {accessory, body.accesory},  {mask, body.mask},
                                                         {glasses, body.glasses},     {hat, body.hat}};
        for (auto& [isEmptied, socket] : places) {
            if (!isEmptied || !socket) continue;
            socket->DiscardAll();
            lock.Close(socket);
        }
    }

    TouchLock lock;
};
DESCRIBE(KTCAirportDiscardSockets, hat, mask, glasses, leftHand, rightHand, leftGlove, rightGlove, accessory);

// People who come into this socket lose their flippers.
class KTCRemoceScubaShoes : public KTResponse {
    COMPONENT(KTCRemoceScubaShoes, KTResponse)
    void OnReceivedObject(KTDraggableObject* thing) override {
        auto person = thing->Get<KTECharacterController>();
        auto shoes = person ? person->socketData.shoes : nullptr;
        if (shoes && NameContains(shoes->FirstChild(), "scuba", Letters::AnyCase)) shoes->DiscardAll();
    }
};
DESCRIBE(KTCRemoceScubaShoes);

// Turns the picture of the thing in the socket.
class KTCAirportRotateInSocket : public KTResponse {
    COMPONENT(KTCAirportRotateInSocket, KTResponse)
    float rotation = 0;
    bool beforeReceive = false;  // true: already on the way to the thing's place

    void OnBeforeReceivedObject(KTDraggableObject* thing) override {
        if (beforeReceive) thing->Sprites()->SetLocalRotation(rotation);
    }

    void OnReceivedObject(KTDraggableObject* thing) override {
        if (!beforeReceive) thing->Sprites()->SetLocalRotation(rotation);
    }

    void OnRemovedObject(KTDraggableObject* thing) override { thing->Sprites()->SetLocalRotation(0); }
};
DESCRIBE(KTCAirportRotateInSocket, rotation, beforeReceive).NotSaved();

// Shows or hides objects when something is put into the socket, and does the opposite when it is taken out.
class KTCAirportActivateGOInSocket : public KTResponse {
    COMPONENT(KTCAirportActivateGOInSocket, KTResponse)
    bool activate = false;    // true: shows the objects; false: hides them
    bool onReceived = false;  // true: when something is put in; false: when it is taken out
    List<RGameObject> gosToActivate;
    Ref<AudioClip> sound;

    void Start() override {
        if (!Socket())
            LogError(Describe() + " has no socket on its object");
        else if (gosToActivate.empty())
            LogError(Describe() + " has no objects to activate");
    }

    void OnReceivedObject(KTDraggableObject*) override { SwitchObjects(onReceived); }
    void OnRemovedObject(KTDraggableObject*) override { SwitchObjects(!onReceived); }

  private:
    void SwitchObjects(bool isTheMoment) {  // false: it is the opposite one
        if (isTheMoment) PlaySoundHere(sound);
        for (auto& object : gosToActivate) SetShown(object, isTheMoment == activate);
    }
};
DESCRIBE(KTCAirportActivateGOInSocket, activate, onReceived, gosToActivate, sound);

// The stand for binoculars. The binoculars on it point up and to the other side.
class KTCAiportBinocularSocket : public KTResponse {
    COMPONENT(KTCAiportBinocularSocket, KTResponse)
    bool Refuses(KTDraggableObject* thing) override { return !NameContains(thing, "binocular", Letters::AnyCase); }
    void OnReceivedObject(KTDraggableObject* binoculars) override {
        binoculars->SetWorldRotation(12);
        binoculars->SetScale({-1, binoculars->Scale().y});
    }

    void OnRemovedObject(KTDraggableObject* thing) override {
        thing->SetWorldRotation(0);
        thing->SetScale({1, thing->Scale().y});
    }
};
DESCRIBE(KTCAiportBinocularSocket);

}  // namespace
