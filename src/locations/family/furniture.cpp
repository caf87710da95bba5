#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/hands_free_seat.h"
#include "behaviours/doors/door.h"
#include "core/game/utilities.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

namespace {

// A robot that vacuums along a path, from its dock and back to it. A tap starts the robot, or stops it on its way.
class KTCHomeRoombaRobot : public KTBehaviour {
    COMPONENT(KTCHomeRoombaRobot, KTBehaviour)
    int pathIndex = 0;                 // the point after the next one; 0 on the last stretch home, and in the dock
    std::vector<Ref<Transform>> path;  // the first is the dock
    float roombaSpeed = 0;             // units a second
    Ref<GameObject> onState;           // its lamps
    bool isOn = false;
    Ref<AudioClip> workingSound;

    void Start() override {
        hum = LoopSound(workingSound);
        if (auto button = Get<KTClickableObject>()) Listen(button->OnPointerDown, &Self::HandleTap);
        SwitchState(isOn);
        if (isOn) MoveTo(pathIndex);  // the game was closed while the robot drove
    }

  private:
    void HandleTap() {
        SwitchState(!isOn);
        MoveTo(pathIndex ? pathIndex : AdvanceIndex());
    }

    int AdvanceIndex() { return pathIndex = pathIndex + 1 < int(path.size()) ? pathIndex + 1 : 0; }
    void SwitchState(bool on) {
        isOn = on;
        if (onState) onState->SetActive(on);
        if (on != hum.IsPlaying()) hum.Run(on);
    }

    void MoveTo(int index) {
        if (!isOn) {
            Tween::Stop(this, TweenKind::Move);
            return;
        }
        auto drive = Tween::MoveTo(this, Vector2(path.at(size_t(index))->Position()));
        drive.Speed(roombaSpeed).Ease(Ease::Linear).Each(this, &Self::UpdateSorting);
        if (pathIndex)
            drive.Then(this, &Self::MoveTo, AdvanceIndex());
        else
            drive.Then(this, &Self::SwitchState, false);
    }

    void UpdateSorting() { Get<SortingGroup>()->SetSortingOrder(KTUtilities::GetOrderByY(WorldPosition().y)); }
    OwnSound hum;
};
DESCRIBE(KTCHomeRoombaRobot, pathIndex, path, roombaSpeed, onState, isOn, workingSound);

// A swing, which moves while somebody sits in it. People on it hold on with both hands, so they can't carry things.
class KTCHomeSwingSeat : public HandsFreeSeat {
    COMPONENT(KTCHomeSwingSeat, HandsFreeSeat)
    Ref<Transform> myObject;  // the part that swings
    Ref<KTSocket> mySocket;
    float myAngle = 30;    // to each side
    float myDuration = 1;  // seconds from side to side
    Ref<AudioClip> sound;
    Ref<KTECharacterController> character;  // who sits in the swing

    void Start() override {
        if (!myObject || !mySocket) return;
        character = nullptr;  // after a load this person is seated again
        if (auto first = mySocket->FirstChild()) HandleReceived(this, first);
        creak = LoopSound(sound);
        Listen(mySocket->OnReceivedObject, &Self::HandleReceived);
        Listen(mySocket->OnRemovedObject, &Self::HandleRemoved);
    }

    void WhenLoaded() override { Watch(mySocket); }

  protected:
    void SetHandsClosed(KTECharacterController* who, bool close) override {
        for (auto& hand : {who->socketData.leftHand, who->socketData.rightHand}) {
            if (hand) hand->maxAcceptedItems = 1;
        }  // towns that were saved by older versions have 0 or 2
        Super::SetHandsClosed(who, close);
    }

  private:
    void HandleReceived(Object*, KTDraggableObject* draggable) {
        if (!character && (character = draggable->Get<KTECharacterController>()))
            Listen(character->OnBecameVisible, &Self::SitStraight);
        if (!creak.IsPlaying()) creak.Play();
        StopAllRoutines();
        StartRoutine(Swing());
    }

    void HandleRemoved() {
        if (character && mySocket->Below<KTECharacterController>() != character) {
            Unlisten(character->OnBecameVisible, &Self::SitStraight);
            character = nullptr;
        }
        if (mySocket->Count()) return;
        StopAllRoutines();
        myObject->SetLocalEuler({});
        creak.Stop();
    }

    void SitStraight() { character->SetLocalRotation(0); }
    Routine Swing() {
        float to = myAngle, seconds = myDuration / 2;
        while (true) {
            float from = myObject->LocalEuler().z;
            co_await Over(seconds, [=, this](float part) { Turn(LerpAngle(from, to, part)); });
            co_await NextFrame();
            to = -to;
            seconds = myDuration;
        }
    }

    void Turn(float angle) {
        Vector3 euler = myObject->LocalEuler();
        myObject->SetLocalEuler({euler.x, euler.y, angle});
    }

    OwnSound creak;
};
DESCRIBE(KTCHomeSwingSeat, myObject, mySocket, myAngle, myDuration, sound, character);

// A bed. Its blanket covers the people who lie in it.
class KTCHomeBed : public KTResponse {
    COMPONENT(KTCHomeBed, KTResponse)
    Ref<GameObject> blanket;

    void OnReceivedObject(Object*, KTDraggableObject*) override { blanket->SetActive(true); }
    void OnRemovedObject(Object*, KTDraggableObject*) override { blanket->SetActive(Socket()->Count() > 0); }
};
DESCRIBE(KTCHomeBed, blanket);

// An alarm clock. A tap wakes everybody who sleeps in its beds, one after the other.
class KTCHomeWakeUp : public KTBehaviour {
    COMPONENT(KTCHomeWakeUp, KTBehaviour)
    std::vector<RComponent> rsockets;  // the beds
    Ref<KTClickableObject> clickable;
    Vector2 delayInterval;  // seconds, from and to

    void Start() override {
        if (clickable) Listen(clickable->OnPointerDown, &Self::Clickable_OnPointerDown);
    }

  private:
    void Clickable_OnPointerDown() {
        for (auto& bed : rsockets) {
            if (auto socket = bed.GetTarget<KTSocket>())
                for (auto* character : socket->gameObject->AllBelow<KTECharacterController>())
                    StartRoutine(WakeUp(character));
        }
    }

    Routine WakeUp(Ref<KTECharacterController> character) {
        co_await Seconds(Random::Range(delayInterval.x, delayInterval.y));
        if (!character || character->visualData.AreEyesOpen() || character->visualData.IsLaughing()) co_return;
        character->visualData.OpenEyes();
        character->OpenCharacterEyes(false);
    }
};
DESCRIBE(KTCHomeWakeUp, rsockets, clickable, delayInterval)
.NotSaved();

// The mobile above a cot: toys that go round, with music. A tap starts and stops it.
class KTCHomeCribToy : public KTBehaviour {
    COMPONENT(KTCHomeCribToy, KTBehaviour)
    Ref<AudioClip> sound;
    bool isRunning = false;

    void Start() override {
        music = LoopSound(sound);
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandleOnPointerDown);
        if (isRunning) Run(true);
    }

  private:
    void HandleOnPointerDown() { Run(!isRunning); }
    void Run(bool on) {
        auto turning = Get<KTEObjectAnimation>();
        if (!turning) return;
        isRunning = on;
        on ? turning->PlayTheAnimation() : turning->StopAnimation();
        if (on != music.IsPlaying()) music.Run(on);
    }

    OwnSound music;
};
DESCRIBE(KTCHomeCribToy, sound, isRunning);

// A curtain. The further it is closed, the darker the room becomes.
class KTCHomeCurtainDarkness : public KTECurtainSliding {
    COMPONENT(KTCHomeCurtainDarkness, KTECurtainSliding)
    Ref<KTSprites> darkness;

    void Start() override { Darken(); }
    void OnPointerDrag(Object* sender, Vector2 position) override {
        Super::OnPointerDrag(sender, position);
        Darken();
    }

  private:
    void Darken() {
        float closed = (std::abs(Scale().x) - minFloat) / (maxFloat - minFloat);
        for (auto& shadow : darkness->Renderers())
            if (shadow) shadow->SetColor(kWhite.WithAlpha(Clamp01(closed)));
    }
};
DESCRIBE(KTCHomeCurtainDarkness, darkness)
.NotSaved();

// A painting on a wall. Every tap makes it swing on its nail, and shows its next picture.
class KTCHomePainting : public KTBehaviour {
    COMPONENT(KTCHomePainting, KTBehaviour)
    std::vector<Ref<GameObject>> frames;
    bool isStatic = false;  // never swings

    void Start() override {
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandleTap);
        ShowOnly(frames, index);
    }

  private:
    void HandleTap() {
        auto body = isStatic ? nullptr : Get<Rigidbody2D>();
        if (body) body->AddForce({Random::Value() > 0.5f ? 10.f : -10.f, 0}, ForceMode2D::Impulse);
        index = (index + 1) % std::max(int(frames.size()), 1);
        ShowOnly(frames, index);
    }

    int index = 0;
};
DESCRIBE(KTCHomePainting, frames, isStatic);

}  // namespace
