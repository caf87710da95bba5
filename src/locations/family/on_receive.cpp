#include "behaviours/characters/place_at_end.h"
#include "behaviours/toolkit/effect.h"
#include "core/persistence/sharing.h"
#include "engine/animate/animator.h"
#include "engine/object/kept.h"

// Scripts for sockets: they do something with the things and people that are put there.
namespace {

// Things and people are smaller while they are in this socket.
class KTCHomeOnReceiveScale : public KTResponse {
    COMPONENT(KTCHomeOnReceiveScale, KTResponse)
    void OnReceivedObject(Object*, KTDraggableObject* draggable) override { Scale(draggable, 0.65f); }
    void OnRemovedObject(Object*, KTDraggableObject* draggable) override { Scale(draggable, 1); }

  private:
    static void Scale(KTDraggableObject* draggable, float size) {
        draggable->Below<KTSprites>(Inactive::Include)->SetScale({size, size});
    }
};
DESCRIBE(KTCHomeOnReceiveScale)
.NotSaved();

// A seat that moves while somebody sits in it. In a saved room it stands still.
class KTCHomeOnSitAnimation : public KTBehaviour {
    COMPONENT(KTCHomeOnSitAnimation, KTBehaviour)
    Ref<KTSocket> socket;
    Ref<Animator> animator;
    std::string stateName;

    void WhenLoaded() override {
        Listen(socket->OnReceivedObject, &Self::Move);
        Listen(socket->OnRemovedObject, &Self::Rest);
        MoveOn();
    }

  private:
    void Move() { animator->Play(stateName, 0.25f); }
    void Rest() { animator->Play("default"); }
    void BeforeSave() override {
        Rest();
        After(0, &Self::MoveOn);
    }

    void MoveOn() {
        if (socket && socket->Count()) Move();
    }
};
DESCRIBE_WITH_KEPT(KTCHomeOnSitAnimation, socket, animator, stateName, KEPT(std::string, startStateName))
.NotSaved();

// An effect that moves along with the thing in the socket: flies around a bone, sparkles on a crown.
class KTCHomePsToReceived : public KTBehaviour {
    COMPONENT(KTCHomePsToReceived, KTBehaviour)
    Ref<KTSocket> socket;
    Ref<KTEInstantiateParticleSystem> psInstantiater;

    void Start() override {
        if (!socket || !psInstantiater) return;
        Listen(socket->OnReceivedObject, &Self::HandleReceived);
        Listen(socket->OnRemovedObject, &Self::HandleRemoved);
    }

  private:
    void HandleReceived(Object*, KTDraggableObject* draggable) {
        place = psInstantiater->WorldPosition() - socket->WorldPosition();
        psInstantiater->transform->SetParent(draggable->transform);
    }

    void HandleRemoved() {
        psInstantiater->transform->SetParent(socket->transform);
        psInstantiater->SetWorldPosition(socket->WorldPosition() + place);
    }

    Vector2 place;  // of the effect, seen from the socket
};
DESCRIBE(KTCHomePsToReceived, socket, psInstantiater);

// A socket that takes only people of one age.
class KTCHomeReceiveThat : public KTBehaviour {
    COMPONENT(KTCHomeReceiveThat, KTBehaviour)
    CharacterBodyType characterType{};

    void Start() override { Get<KTSocket>()->draggableIgnoreInterogations.Add(this, &Self::Ignores); }

  private:
    bool Ignores(KTDraggableObject* draggable, Vector2) {
        auto character = draggable->Get<KTECharacterController>();
        return !character || character->bodyType != characterType;
    }
};
DESCRIBE(KTCHomeReceiveThat, characterType);

// Moves small things to one side of the socket, so that there is room for others.
class KTCHomeReceivedSmallobject : public KTResponse {
    COMPONENT(KTCHomeReceivedSmallobject, KTResponse)
    enum class Side : int32_t { Left, LeftCenter, RightCenter, Right };
    Side moveTo{};
    float sizeLimit = 0.5f;  // wider things stay in the middle; 0: all things are moved

    void OnReceivedObject(Object*, KTDraggableObject* draggable) override {
        float width = draggable->Physics()->DraggableCollider()->GetBounds().Size().x;
        if (sizeLimit > 0 && width > sizeLimit) return;
        float half = Socket()->Collider()->GetBounds().extents.x;
        bool isOuter = moveTo == Side::Left || moveTo == Side::Right;
        float aside = (isOuter ? half : half / 2) - width;
        draggable->SetLocalPositionX(moveTo == Side::Left || moveTo == Side::LeftCenter ? -aside : aside);
    }
};
DESCRIBE(KTCHomeReceivedSmallobject, moveTo, sizeLimit);
ENUM(KTCHomeReceivedSmallobject::Side, Left, LeftCenter, RightCenter, Right)

// A slide. People who are put on its upper end slide down and get off, so that the next one can slide.
class KTCHomeSlideReceived : public KTResponse {
    COMPONENT(KTCHomeSlideReceived, KTResponse)
    Ref<Transform> destination;
    float speed = 0.1f;  // the part of the way that is done in a frame

    void Start() override {
        Listen(KTSharing::Instance()->onBeforeLoad, &Self::ArriveAll);
        Listen(KTSharing::Instance()->onBeforeSave, &Self::ArriveAll);
    }

    void WhenLoaded() override {  // somebody who slid when the town was saved gets off now
        if (auto arrived = Socket()->FirstChild()) Socket()->Discard(arrived);
    }

    void OnReceivedObject(Object*, KTDraggableObject* draggable) override {
        if (Distance(draggable->WorldPosition(), Vector2(destination->Position())) > 0.01f)
            StartRoutine(Slide(draggable));
    }

  private:
    Routine Slide(Ref<KTDraggableObject> draggable) {
        Vector2 from = WorldPosition(), to = destination->Position();
        draggable->SetColliders(false);
        sliding.push_back(draggable);
        for (float part = 0; part < 1; part += speed) {
            draggable->SetWorldPosition(Lerp(from, to, part));
            co_await NextFrame();
            if (!draggable) co_return;
        }
        Arrive(draggable);
        draggable->SetWorldPosition(PlaceAtEnd(draggable.get()));
        Socket()->Discard(draggable);
    }

    void Arrive(KTDraggableObject* draggable) {
        std::erase(sliding, draggable);
        draggable->SetColliders(true);
        draggable->SetWorldPosition(destination->Position());
    }

    void ArriveAll() {
        StopAllRoutines();
        for (auto& draggable : std::vector(sliding))
            if (draggable) Arrive(draggable);
    }

    std::vector<Ref<KTDraggableObject>> sliding;
};
DESCRIBE(KTCHomeSlideReceived, destination, speed);

}  // namespace
