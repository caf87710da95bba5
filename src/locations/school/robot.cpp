/*
 * Fits loose parts into a robot's sockets and lets them react, in two classes that neither call
 * each other nor share state. The first listens to the head and hand sockets and changes the robot
 * or the part itself: pose, animation, effect. The second responds for a single socket: it decides
 * what may enter, plays the sounds, and finds a home for a discarded part. Both compare parts with
 * their lists through IsSameOrCopy, so copies count too.
 */
#include "behaviours/animation/run_animation.h"
#include "behaviours/toolkit/copies.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/names.h"

// A robot to be built from loose parts: some move, some glow, and each sounds different.
namespace {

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
    List<HandAndRotation> leftHands;
    Ref<KTSocket> rightHandSocket;
    List<HandAndRotation> rightHands;
    Effect headParticle;

    void Awake() override {  // at a restart, the sockets tell in Start what they hold
        ListenTo(headSocket, &Self::HandleHead, &Self::HandleHeadRemoved);
        ListenTo(leftHandSocket, &Self::HandleHand, &Self::HandleHandRemoved);
        ListenTo(rightHandSocket, &Self::HandleHand, &Self::HandleHandRemoved);
    }

  private:
    using Handler = void (Self::*)(KTDraggableObject*);
    void ListenTo(const Ref<KTSocket>& socket, Handler received, Handler removed) {
        if (!socket) return;
        Listen(socket->OnReceivedObject, received);
        Listen(socket->OnRemovedObject, removed);
    }

    // One handler serves both hands. The side is read from the socket that holds the hand now, and
    // a socket other than the left one counts as right. The first fitting that matches wins; a
    // hand that its side doesn't list keeps the pose it came with.
    void HandleHand(KTDraggableObject* hand) {
        for (auto& fitting : hand->CurrentSocketParent() == leftHandSocket ? leftHands : rightHands) {
            if (!IsSameOrCopy(hand, fitting.hand.target)) continue;
            // Nothing in this method sets the scale back to 1, so a hand that goes from a mirrored
            // fitting to a plain one relies on HandleHandRemoved having run in between.
            if (fitting.flip) hand->SetScale({-1, 1});
            hand->SetLocalRotation(fitting.rotation);
            hand->SetLocalPosition(fitting.positionInSocket);
            if (fitting.anim) RunOrReset(hand->Within<KTEObjectAnimation>(), true);
            if (fitting.partsys) Effect(hand->Within<KTEInstantiateParticleSystem>()).Play();
            return;
        }
    }

    // Undoes scale, rotation, animation and effect without looking up the fitting, so no list has
    // to match. The local position is left alone.
    void HandleHandRemoved(KTDraggableObject* hand) {
        hand->SetScale({1, 1});
        hand->SetLocalRotation(0);
        RunOrReset(hand->Within<KTEObjectAnimation>(), false);
        Effect(hand->Within<KTEInstantiateParticleSystem>()).Stop();
    }

    void HandleHead(KTDraggableObject* head) { SetAwake(head, true); }
    void HandleHeadRemoved(KTDraggableObject* head) { SetAwake(head, false); }
    static bool IsGlowingHead(const Object* head) { return NameContains(head, "171_others"); }
    // A glowing head switches the robot's own headParticle; other heads run an animation found
    // within themselves.
    void SetAwake(KTDraggableObject* head, bool on) {
        if (IsGlowingHead(head))
            headParticle.PlayOrStop(on);
        else
            RunOrReset(head->Within<KTEObjectAnimation>(), on);
    }
};
DESCRIBE(KTCSchoolRobotMechanism::HandAndRotation, hand, flip, anim, partsys, rotation, positionInSocket);
DESCRIBE(KTCSchoolRobotMechanism, headSocket, leftHandSocket, leftHands, rightHandSocket, rightHands, headParticle);

// A place on the robot. It takes parts by their names, and plays their sounds.
class KTCSchoolRobotParts : public KTResponse {
    COMPONENT(KTCSchoolRobotParts, KTResponse)
    struct PartAndSound {
        RECORD(PartAndSound)
        RComponent part;
        Ref<AudioClip> reactionSound;
    };
    List<PartAndSound> parts;
    List<std::string> accepts;  // parts of names
    Ref<AudioClip> mount;
    bool returnsOldPart = false;  // to its place in the room, when another part replaces it; false: it falls down

    bool Refuses(KTDraggableObject* thing) override { return !NameContainsAny(thing, accepts); }

    void OnReceivedObject(KTDraggableObject* part) override {
        PlaySoundHere(mount);
        PlayReaction(part);
    }

    void OnRemovedObject(KTDraggableObject*) override { reaction.Stop(); }
    void OnDiscardObject(KTDraggableObject* part) override {
        if (!returnsOldPart) return;
        part->ResetToInitialPosition();
        if (part->CurrentSocketParent() || !transform->Parent()) return;
        for (auto* socket : transform->Parent()->gameObject->AllWithin<KTSocket>()) {  // its own place is taken
            // Takes the first socket with the same tag that is empty and isn't itself a place on a
            // robot; without that last check the part could land on a robot again. If none fits,
            // the part remains as ResetToInitialPosition left it.
            if (socket->socketTag != Socket()->socketTag || socket->Get<KTCSchoolRobotParts>() || socket->Count())
                continue;
            part->StopFalling();
            socket->Receive(part);
            return;
        }
    }

  private:
    // The search goes on after a match, so if two entries fit the part, the later clip is left
    // playing. One loop is created at the first match and then reused with other clips.
    void PlayReaction(KTDraggableObject* part) {
        for (auto& entry : parts) {
            if (!entry.reactionSound || !IsSameOrCopy(part, entry.part.target)) continue;
            if (!reaction) reaction = LoopSound(entry.reactionSound);
            reaction.SetClip(entry.reactionSound);
            reaction.Play();
        }
    }

    OwnSound reaction;
};
DESCRIBE(KTCSchoolRobotParts::PartAndSound, part, reactionSound);
DESCRIBE(KTCSchoolRobotParts, parts, accepts, mount, returnsOldPart).ContentOnly({"returnsOldPart"});

}  // namespace
