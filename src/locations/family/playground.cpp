#include "behaviours/characters/character.h"
#include "behaviours/characters/closed_hands_seat.h"
#include "behaviours/characters/place_at_end.h"
#include "behaviours/pets/pet.h"
#include "behaviours/toolkit/turn_part.h"
#include "core/game/utilities.h"
#include "core/objects/response.h"
#include "core/persistence/sharing.h"
#include "engine/animate/animator.h"
#include "engine/object/unused_fields.h"

// The rocking horse, the swing, the slide and the other things that children play on.
namespace {

// A seat that moves while somebody sits in it. In a saved room it stands still.
class KTCHomeOnSitAnimation : public KTBehaviour {
    COMPONENT(KTCHomeOnSitAnimation, KTBehaviour)
    Ref<KTSocket> socket;
    Ref<Animator> animator;
    std::string stateName;

    void WhenLoaded() override {
        Listen(socket->OnReceivedObject, &Self::PlayMoving);
        Listen(socket->OnRemovedObject, &Self::PlayDefault);
        if (socket->Count() && animator && !animator->IsInState(stateName)) PlayMoving();
    }

    void BeforeSave() override { PlayDefault(); }

  private:
    void PlayMoving() {
        if (animator) animator->Play(stateName, 0.25f);
    }

    void PlayDefault() {
        if (animator) animator->Play("default");
    }
};
DESCRIBE_WITH_UNUSED(KTCHomeOnSitAnimation, socket, animator, stateName, UNUSED_FIELD(std::string, startStateName))
    .NotSaved();

// A swing, which moves while somebody sits in it. People on it hold on with both hands, so they can't carry things.
class KTCHomeSwingSeat : public ClosedHandsSeat {
    COMPONENT(KTCHomeSwingSeat, ClosedHandsSeat)
    Ref<Transform> myObject;  // the part that swings
    Ref<KTSocket> mySocket;
    float myAngle = 30;    // to each side
    float myDuration = 1;  // seconds from side to side
    Ref<AudioClip> sound;
    Ref<KTECharacterController> character;  // who sits in the swing
    int handsHold = 2;                      // things in each hand after the ride

    void Start() override {
        if (!myObject || !mySocket) return;
        character = nullptr;  // after a load this person is seated again
        if (auto rider = mySocket->FirstChild()) HandleReceived(rider);
        creak = LoopSound(sound);
        Listen(mySocket->OnReceivedObject, &Self::HandleReceived);
        Listen(mySocket->OnRemovedObject, &Self::HandleRemoved);
        Listen(mySocket->OnGuestSeen, &Self::SitStraight);
    }

    void WhenLoaded() override {
        if (myObject) Watch(mySocket);
    }

  protected:
    void SetHandsClosed(KTECharacterController* rider, bool close) override {
        for (auto& hand : {rider->socketData.leftHand, rider->socketData.rightHand})
            if (hand) hand->maxAcceptedItems = handsHold;
        Super::SetHandsClosed(rider, close);
    }

  private:
    void HandleReceived(KTDraggableObject* thing) {
        if (!character) character = thing->Get<KTECharacterController>();
        if (!creak.IsPlaying()) creak.Play();
        StopAllRoutines();
        StartRoutine(Swing());
    }

    void HandleRemoved() {
        if (mySocket->Within<KTECharacterController>() != character) character = nullptr;
        if (mySocket->Count()) return;
        StopAllRoutines();
        myObject->SetLocalEuler({});
        creak.Stop();
    }

    void SitStraight(KTDraggableObject* rider) { rider->SetLocalRotation(0); }
    Routine Swing() {
        float to = myAngle, seconds = myDuration / 2;
        while (true) {
            float from = myObject->LocalEuler().z;
            co_await Over(seconds, [=, this](float part) { TurnPart(myObject, LerpAngle(from, to, part)); });
            co_await NextFrame();
            to = -to;
            seconds = myDuration;
        }
    }

    OwnSound creak;
};
DESCRIBE(KTCHomeSwingSeat, myObject, mySocket, myAngle, myDuration, sound, character, handsHold)
    .ContentOnly({"handsHold"})
    .Ignores({"soundController"});

// Sockets of this kind are used on one piece of furniture at a time: when one receives something, those with another
// identifier are emptied.
class KTCHomeCommonSocket : public KTResponse {
    COMPONENT(KTCHomeCommonSocket, KTResponse)
    bool discardAll = false;

    void Start() override { sockets.push_back(Socket()); }
    void OnDestroy() override { std::erase(sockets, Socket()); }
    void OnReceivedObject(KTDraggableObject*) override {
        auto ownIdentifier = discardAll ? KTUtilities::GetIdentifier(this) : nullptr;
        if (!ownIdentifier) return;
        for (auto& socket : std::vector(sockets)) {
            auto identifier = GetFrom<KTIdentifier>(socket);
            if (!identifier || identifier->ID == ownIdentifier->ID) continue;
            for (auto& sitting : std::vector(socket->DraggablesList())) {
                if (auto character = sitting->Get<KTECharacterController>()) character->ChangeToStanding();
                if (auto pet = sitting->Get<KTEPetController>()) pet->ChangeToStanding();
            }
            socket->DiscardAll();
        }
    }

  private:
    static inline List<Ref<KTSocket>> sockets;
};
DESCRIBE(KTCHomeCommonSocket, discardAll).NotSaved();

// A slide, a lift or a drawer: what is put into its socket slides to another place, and stays in the socket.
class KTCHomeSlideReceived : public KTResponse {
    COMPONENT(KTCHomeSlideReceived, KTResponse)
    Ref<Transform> destination;
    float speed = 0.1f;    // the part of the way that is done in a frame
    bool getsOff = false;  // people leave the slide at its end, so that the next one can slide

    void Start() override { Listen(KTSharing::Instance()->onBeforeLoad, &Self::ArriveAll); }
    void BeforeSave() override { ArriveAll(); }
    void WhenLoaded() override {  // somebody who slid when the town was saved gets off now
        auto arrived = getsOff ? Socket()->FirstChild() : nullptr;
        if (arrived) Socket()->Discard(arrived);
    }

    void OnReceivedObject(KTDraggableObject* thing) override {
        if (!destination) return;
        if (Distance(thing->WorldPosition(), Vector2(destination->Position())) > 0.01f) StartRoutine(Slide(thing));
    }

  private:
    Routine Slide(Ref<KTDraggableObject> thing) {
        Vector2 from = WorldPosition(), to = destination->Position();
        thing->SetColliders(false);
        sliding.push_back(thing);
        for (float part = 0; part < 1; part += speed) {
            thing->SetWorldPosition(Lerp(from, to, part));
            co_await NextFrame();
            if (!thing) co_return;
        }
        Arrive(thing);
        if (!getsOff) co_return;
        thing->SetWorldPosition(FreePlaceAtEnd(thing.get()));
        Socket()->Discard(thing);
    }

    void Arrive(KTDraggableObject* thing) {
        std::erase(sliding, thing);
        thing->SetColliders(true);
        thing->SetWorldPosition(destination->Position());
    }

    void ArriveAll() {
        StopAllRoutines();
        for (auto& thing : std::vector(sliding))
            if (thing) Arrive(thing);
    }

    List<Ref<KTDraggableObject>> sliding;
};
DESCRIBE(KTCHomeSlideReceived, destination, speed, getsOff).ContentOnly({"getsOff"});

// A basket without a bottom, like those for basketballs: things that are thrown into it fall through.
class KTCHomeBasket : public KTInteractive {
    COMPONENT(KTCHomeBasket, KTInteractive)
    float colliderEnableDelay = 0.1f;  // seconds
    Ref<KTSocket> socket;
    Ref<Collider2D> colliderr;  // catches things that fall from above

    void BeforeSave() override { EnableCollider(); }
    void Start() override {
        socket = Get<KTSocket>();
        if (!socket) return;
        Listen(socket->OnBeforeReceivedObject, &Self::Socket_OnBeforeReceivedObject);
        Listen(socket->OnReceivedObject, &Self::Socket_OnReceivedObject);
    }

  private:
    void Socket_OnBeforeReceivedObject(KTDraggableObject* thing) {
        gravityScale = thing->Physics()->Body2D()->GravityScale();
    }

    void Socket_OnReceivedObject(KTDraggableObject* thing) {
        if (colliderr) colliderr->SetEnabled(false);
        socket->DiscardAll();
        thing->Physics()->Body2D()->SetGravityScale(gravityScale);
        After(colliderEnableDelay, &Self::EnableCollider);
    }

    void EnableCollider() {
        if (colliderr) colliderr->SetEnabled(true);
    }

    float gravityScale = 1;  // of the thing that comes in
};
DESCRIBE(KTCHomeBasket, colliderEnableDelay, socket, colliderr);

}  // namespace
