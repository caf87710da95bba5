#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/effect.h"

// A robot to be built from loose parts: some move, some glow, and each sounds different.
namespace {

constexpr auto kGlowingHead = "171_others";  // part of the name of this head

// Runs the animation of a robot part, or stops it.
void Run(KTDraggableObject* part, bool on) {
    auto moves = part->Below<KTEObjectAnimation>();
    if (!moves) return;
    if (on) {
        moves->PlayTheAnimation();
        return;
    }
    moves->StopAnimation();
    moves->ResetAnimation();
}

// The body, with a place for a head and two for hands.
class KTCSchoolRobotMechanism : public KTBehaviour {
    COMPONENT(KTCSchoolRobotMechanism, KTBehaviour)
    struct HandAndRotation {
        RECORD(HandAndRotation)
        RComponent hand;
        bool flip = false, anim = false, partsys = false;  // mirrored; moves; has an effect
        float rotation = 0;
        Vector2 positionInSocket;
    };
    Ref<KTSocket> headSocket, leftHandSocket;
    std::vector<HandAndRotation> leftHands;
    Ref<KTSocket> rightHandSocket;
    std::vector<HandAndRotation> rightHands;
    Effect headParticle;

    void WhenLoaded() override {
        Join(headSocket, &Self::HandleHead, &Self::HandleHeadRemoved);
        Join(leftHandSocket, &Self::HandleHand, &Self::HandleHandRemoved);
        Join(rightHandSocket, &Self::HandleHand, &Self::HandleHandRemoved);
    }

  private:
    using Handler = void (Self::*)(Object*, KTDraggableObject*);
    void Join(const Ref<KTSocket>& socket, Handler received, Handler removed) {
        if (!socket) return;
        Listen(socket->OnReceivedObject, received);
        Listen(socket->OnRemovedObject, removed);
        if (auto part = socket->FirstChild()) (this->*received)(socket, part);
    }

    void HandleHand(Object* socket, KTDraggableObject* hand) {
        for (auto& known : socket == leftHandSocket ? leftHands : rightHands) {
            if (!known.hand.IsAssigned() || known.hand.target->gameObject != hand->gameObject) continue;
            if (known.flip) hand->SetScale({-1, 1});
            hand->SetLocalRotation(known.rotation);
            hand->SetLocalPosition(known.positionInSocket);
            if (known.anim) Run(hand, true);
            if (known.partsys) Effect(hand->Below<KTEInstantiateParticleSystem>()).Play();
            return;
        }
    }

    void HandleHandRemoved(Object*, KTDraggableObject* hand) {
        hand->SetScale({1, 1});
        hand->SetLocalRotation(0);
        Run(hand, false);
        Effect(hand->Below<KTEInstantiateParticleSystem>()).Stop();
    }

    void HandleHead(Object*, KTDraggableObject* head) { Wake(head, true); }
    void HandleHeadRemoved(Object*, KTDraggableObject* head) { Wake(head, false); }
    void Wake(KTDraggableObject* head, bool on) {
        NameContains(head, kGlowingHead) ? headParticle.PlayOrStop(on) : Run(head, on);
    }
};
DESCRIBE(KTCSchoolRobotMechanism::HandAndRotation, hand, flip, anim, partsys, rotation, positionInSocket);
DESCRIBE(KTCSchoolRobotMechanism, headSocket, leftHandSocket, leftHands, rightHandSocket, rightHands, headParticle);

// A place on the robot. It takes parts by their names, and plays their sounds. If another part replaces a part, the old
// one goes back to its place in the room.
class KTCSchoolRobotParts : public KTResponse {
    COMPONENT(KTCSchoolRobotParts, KTResponse)
    struct PartAndSound {
        RECORD(PartAndSound)
        RComponent part;
        Ref<AudioClip> reactionSound;
    };
    std::vector<PartAndSound> parts;
    std::vector<std::string> accepts;  // parts of names
    Ref<AudioClip> mount;

    void WhenLoaded() override {
        if (auto part = Socket()->FirstChild()) Sound(part);
    }

    bool Refuses(KTDraggableObject* thing) override {
        return std::ranges::none_of(accepts, [&](auto& name) { return NameContains(thing, name, Letters::AnyCase); });
    }

    void OnReceivedObject(Object*, KTDraggableObject* part) override {
        PlaySoundHere(mount);
        Sound(part);
    }

    void OnRemovedObject(Object*, KTDraggableObject*) override { reaction.Stop(); }
    void OnDiscardObject(Object*, KTDraggableObject* part) override {
        part->ResetToInitialPosition();
        if (part->CurrentSocketParent()) return;
        for (auto* place : transform->Parent()->gameObject->AllBelow<KTSocket>())  // its own place may be taken
        {
            if (place->socketTag == Socket()->socketTag && !place->Get<KTCSchoolRobotParts>() && place->Count() == 0) {
                part->StopFalling();
                place->Receive(part);
                return;
            }
        }
    }

  private:
    void Sound(KTDraggableObject* part) {
        for (auto& known : parts) {
            if (!known.part.IsAssigned() || known.part.target->gameObject != part->gameObject) continue;
            if (!known.reactionSound) continue;
            reaction ? reaction.SetClip(known.reactionSound) : void(reaction = LoopSound(known.reactionSound));
            reaction.Play();
        }
    }

    OwnSound reaction;
};
DESCRIBE(KTCSchoolRobotParts::PartAndSound, part, reactionSound);
DESCRIBE(KTCSchoolRobotParts, parts, accepts, mount);

}  // namespace
