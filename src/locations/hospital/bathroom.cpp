#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/characters/washable.h"
#include "behaviours/motion/tube.h"
#include "behaviours/pets/pet.h"
#include "core/basics/touch_lock.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

// The bathroom, where patients are washed.
namespace {

// A hand shower on a hose. A finger moves it within a box. When it is let go, it returns to its place. While its tap is
// open, it washes the people and pets in front of it.
class KTCHospitalShower : public KTBehaviour {
    COMPONENT(KTCHospitalShower, KTBehaviour)
    Ref<KTClickableObject> shower;                             // the head; the hose ends at its first child
    Ref<Transform> startLine;                                  // where the hose begins
    float lengthX = 3, lengthY = 3, offsetX = 0, offsetY = 0;  // size and middle of the box, relative to this object
    Vector2 origin, boxSize;                                   // the region that is washed, relative to the head
    float angle = 0;                                           // degrees, of that region
    Ref<ParticleSystem> particle;
    Ref<FrameAnimation> anim;  // the tap; its first picture is the closed tap
    Ref<AudioClip> sound;

    void Start() override {
        hose.line = Within<LineRenderer>();
        hose.length = 3;
        water = LoopSound(sound);
        if (shower) {
            Listen(shower->OnPointerDown, &Self::HandleDown);
            Listen(shower->OnPointerDrag, &Self::HandleDrag);
            Listen(shower->OnPointerUp, &Self::HandleUp);
        }
        if (!anim) return;
        Listen(anim->onEndAnimReached, &Self::StartParticle);
        Listen(anim->onStartAnimReached, &Self::StopParticle);
    }

    void WhenLoaded() override {
        if (shower) {  // it may have been saved in a finger
            shower->SetWorldPosition(WorldPosition());
            if (shower->SortingOrder() == kHeldOrder) HandleHome();
        }
        if (anim && anim->index != 0)  // the tap is open
            StartParticle();
        else
            StopParticle();
    }

    void LateUpdate() override {
        if (!shower || !IsRoomShown()) return;
        if (isOn) secondsSinceWash += Time::Delta();
        if (secondsSinceWash > kWash) Wash();
        if (startLine) HangHose();
    }

  private:
    static constexpr float kWash = 3;  // seconds
    static constexpr int kHeldOrder = 200, kHomeOrder = 19;

    void HangHose() {
        auto* head = shower->transform;
        auto* hoseEnd = head->ChildCount() ? head->Child(0) : head;
        hose.Hang(startLine->Position(), hoseEnd->Position());
    }

    void HandleDown() {
        Tween::Stop(shower);
        shower->SetSortingOrder(kHeldOrder);
    }

    void HandleDrag(Vector2 finger) {
        Vector2 middle = WorldPosition() + Vector2(offsetX, offsetY);
        shower->SetWorldPosition({Clamp(finger.x, middle.x - lengthX / 2, middle.x + lengthX / 2),
                                  Clamp(finger.y, middle.y - lengthY / 2, middle.y + lengthY / 2)});
    }

    void HandleUp() {  // from farther away it comes back sooner
        float seconds = 1 / (3 * std::max(0.1f, Distance(shower->WorldPosition(), WorldPosition())));
        Tween::MoveTo(shower, TweenGoal(WorldPosition()), seconds).Ease(Ease::Linear).Then(this, &Self::HandleHome);
    }

    void HandleHome() { shower->SetSortingOrder(kHomeOrder); }

    void StartParticle() {
        PlayOrStop(particle, true);
        if (!water.IsPlaying()) water.Play();
        isOn = true;
    }

    void StopParticle() {
        PlayOrStop(particle, false);
        water.Stop();
        isOn = false;
    }

    void Wash() {
        secondsSinceWash = 0;
        auto people = LayerMask::Of("L_INTERACTIVE");
        for (auto* touched : Physics2D::OverlapBoxAll(shower->WorldPosition() + origin, boxSize, angle, people)) {
            auto person = touched->Get<KTECharacterController>();
            auto pet = touched->Get<KTEPetController>();
            if (!person && !pet) continue;
            if (auto outline = touched->Get<KTEPolygon>()) outline->ShowCleanParticle();
            if (person) person->removeShampooPS();
            if (pet) {
                pet->removeShampooPS();
                pet->ResetDirtPatterns();
            }
        }
    }

    Tube hose;
    OwnSound water;
    bool isOn = false;
    float secondsSinceWash = 0;  // of running water, while the room was shown
};
DESCRIBE(KTCHospitalShower, shower, startLine, lengthX, lengthY, offsetX, offsetY, origin, boxSize, angle, particle,
         anim, sound)
    .NotSaved()
    .Ignores({"width", "mat", "cleanParticlePrefab"});
METHODS(KTCHospitalShower, StartParticle, StopParticle);

// A bath tub. A person who gets in drops the things in their hands. Toy ducks fall into the water. In the tub the hands
// stay empty.
class KTCHospitalTub : public KTBehaviour {
    COMPONENT(KTCHospitalTub, KTBehaviour)
    Ref<KTSocket> socket, duckSocket;
    Ref<KTClickableObject> click;  // the water
    float waterLevel = 0;          // height above the socket
    Ref<AudioClip> sound;          // of a splash

    void WhenLoaded() override {
        if (!socket) return;
        for (auto bathers = socket->DraggablesList(); auto& bather : bathers) FreeHands(bather);
        Listen(socket->OnReceivedObject, &Self::HandleAdd);
        Listen(socket->OnRemovedObject, &Self::HandleRemove);
        if (click) Listen(click->OnPointerDown, &Self::HandleClick);
    }

  private:
    void HandleAdd(KTDraggableObject* bather) {
        if (FreeHands(bather)) AddSplash({bather->WorldPosition().x, socket->WorldPosition().y + waterLevel});
    }

    void HandleRemove(KTDraggableObject* bather) {
        LockHands();
        if (auto person = bather->Get<KTECharacterController>())
            for (auto& hand : HandsOf(*person)) hand->SetCollider(true);
    }

    void HandleClick(Vector2 finger) {
        AddSplash(finger);
        PlaySoundHere(sound);
    }

    static constexpr auto kDuck = "duck";  // in the names of toy ducks

    // Returns false if the bather isn't a person.
    bool FreeHands(KTDraggableObject* bather) {
        auto person = bather->Get<KTECharacterController>();
        if (!person) return false;
        for (auto& hand : HandsOf(*person)) {
            for (auto heldThings = hand->DraggablesList(); auto& thing : heldThings) {
                hand->Discard(thing);
                if (duckSocket && NameContains(thing, kDuck, Letters::AnyCase) && duckSocket->CanRecieve(thing))
                    duckSocket->Receive(thing);
            }
        }
        LockHands();
        return true;
    }

    static List<Ref<KTSocket>> HandsOf(const KTECharacterController& person) {
        auto& body = person.socketData;
        List<Ref<KTSocket>> hands{body.leftHand, body.rightHand, body.accesory};
        std::erase(hands, nullptr);
        return hands;
    }

    void LockHands() {  // of all who are in the tub now
        handLock.Open();
        for (auto& bather : socket->DraggablesList())
            if (auto person = bather->Get<KTECharacterController>())
                for (auto& hand : HandsOf(*person)) handLock.Close(hand);
    }

    void AddSplash(Vector2 position) {
        Effect splash = Within<KTEInstantiateParticleSystem>();
        auto layer = GetFrom<SortingGroup>(splash), tub = socket->Get<SortingGroup>();
        if (layer) layer->SetSortingLayer("S_INTERACTIVE");
        if (layer && tub) layer->SetSortingOrder(tub->SortingOrder());
        splash.PlayAt(position);
    }
    TouchLock handLock;
};
DESCRIBE_WITH_UNUSED(KTCHospitalTub, UNUSED_FIELD(Ref<GameObject>, splashPrefab), socket, duckSocket, click, waterLevel,
                     sound);

// The water that runs out of a tap. The tap is the parent, and its last picture is the open tap.
class KTCHospitalWater : public KTBehaviour {
    COMPONENT(KTCHospitalWater, KTBehaviour)
    Ref<AudioClip> waterSound;

    void Start() override {
        running = LoopSound(waterSound);
        tap = GetFrom<FrameAnimation>(transform->Parent());
        if (!tap) return;
        Listen(tap->onStartAnimReached, &Self::HandleStart);
        Listen(tap->onEndAnimReached, &Self::HandleEnd);
    }

    void WhenLoaded() override {
        if (tap && !running.IsPlaying()) SetFlowing(tap->IsAtEnd());
    }

    void PlaySound() { running.SetPlaying(true); }
    void StopSound() { running.Stop(); }

  private:
    void HandleStart() { SetFlowing(false); }
    void HandleEnd() { SetFlowing(true); }
    void SetFlowing(bool on) {
        if (auto anim = Get<Animator>()) anim->Play(on ? "waterflow" : "Default");
        running.PlayOrStop(on);
    }

    Ref<FrameAnimation> tap;
    OwnSound running;
};
DESCRIBE(KTCHospitalWater, waterSound).NotSaved();
METHODS(KTCHospitalWater, PlaySound, StopSound);

}  // namespace
