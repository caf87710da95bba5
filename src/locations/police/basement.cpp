#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/away.h"
#include "behaviours/containers/covers.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/toolkit/work.h"
#include "core/basics/named_events.h"
#include "core/objects/camera_manager.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/object/kept.h"

// The basement of the police: two ways up, steam, bats, lamps and cupboards.
namespace {

// The base of ways up. A person who is put on it climbs up and comes out in another room, and the view follows. If the
// player leaves the room before, the person comes down again.
class WayUp : public KTBehaviour {
    COMPONENT(WayUp, KTBehaviour)

    void BeforeSave() override { ComeDown(); }
    void RoomShown(bool shown) override {
        if (!shown) ComeDown();
    }

  protected:
    WayUp() = default;
    void Climb(KTSocket* from, KTDraggableObject* person) {
        climber = person;
        rung = from;
        foot = person->WorldPosition();
        person->Physics()->DraggableCollider()->SetEnabled(false);
        climbing = StartRoutine(YClimb());
    }

    virtual GameObject* Top() const = 0;
    virtual GameObject* Exit() const = 0;  // in the other room
    RoomInformations room;

  private:
    Routine YClimb() {
        co_await Seconds(0.1f);
        if (!climber) co_return;
        Vector2 from = climber->WorldPosition(), to = Top()->transform->Position();
        co_await Over(1, [=, this](float part) {
            if (climber) climber->SetWorldPosition(Lerp(from, to, part));
        });
        Ref<KTDraggableObject> person = climber;
        climber = nullptr;
        if (!person) co_return;
        KTCameraManager::Instance()->GoToRoom(room, 1);  // first, because this opens a shut cell
        constexpr float kAside = 0.8f;                   // so that people don't hide each other
        LetGo(person, Vector2(Exit()->transform->Position()) + Vector2(Random::Range(-kAside, kAside), 0));
    }

    void ComeDown() {
        climbing.Stop();
        if (climber) LetGo(climber, foot);
        climber = nullptr;
    }

    void LetGo(const Ref<KTDraggableObject>& person, Vector2 place) {
        if (IsAway(person)) person->Get<KTECharacterController>()->PullOutFromMenu();  // the view has moved on already
        person->Physics()->DraggableCollider()->SetEnabled(true);
        person->SetWorldPosition(place);
        rung->Discard(person);
    }

    Vector2 foot;  // where the climb began
    Ref<KTDraggableObject> climber;
    Ref<KTSocket> rung;
    RoutineHandle climbing;
};
DESCRIBE(WayUp);

class KTCPoliceRope : public WayUp {
    COMPONENT(KTCPoliceRope, WayUp)
    Ref<KTSocket> ropeSocket;
    RGameObject charUp, charRoomPos;

    void WhenLoaded() override { Listen(ropeSocket->OnReceivedObject, &Self::OnReceive); }

  private:
    GameObject* Top() const override { return charUp.Target(); }
    GameObject* Exit() const override { return charRoomPos.Target(); }
    void OnReceive(KTDraggableObject* person) { Climb(ropeSocket, person); }
};
DESCRIBE(KTCPoliceRope, ropeSocket, charUp, charRoomPos, room).NotSaved();

// The lever of a manhole. It opens the manhole, and a ladder comes down. Bricks in front of the lever block it.
class KTCPoliceManHole : public WayUp {
    COMPONENT(KTCPoliceManHole, WayUp)
    Event<> OnLadderActivated;

    RGameObject left, right;  // the halves of the manhole's cover
    RComponent ledderSocket;
    RGameObject brickSocket, brickSocket1;
    RComponent rledder;
    RGameObject charUp, charRoomPos;
    RGameObject arrow;         // seen while the ladder is down
    RGameObject holeOutside;   // the lid in the other room, while it is closed
    RGameObject goToBasement;  // the way down from there, while it is open
    Ref<AudioClip> closeSound, openSound, ledderSound;

    void WhenLoaded() override {
        auto lever = Get<KTEClickObjectAnimation>();
        Listen(lever->onEndAnimReached, &Self::LeverAnim_onEndAnimReached);
        Listen(lever->onStartAnimReached, &Self::LeverAnim_onStartAnimReached);
        Listen(Rung()->OnReceivedObject, &Self::LedderSocket_OnReceivedObject);
        for (auto* brick : {&brickSocket, &brickSocket1}) {
            auto socket = brick->Target()->Get<KTSocket>();
            Listen(socket->OnReceivedObject, &Self::Block);
            Listen(socket->OnRemovedObject, &Self::Block);
            Listen(socket->OnGrownBack, &Self::Block);
        }
        isOpen = lever->index != 0;
        PlaceCover(isOpen ? kOpen : kShut);
        PutAtStartOrEnd(lever, isOpen);
        PutAtStartOrEnd(Ladder(), isOpen);
        ShowWays();
        Block();
    }

  private:
    struct Halves {
        float left, right;
    };
    static constexpr Halves kOpen{2.8f, 5.25f}, kShut{3.781f, 4.407f};  // where they stand along x
    static constexpr float kSlides = 1.2f, kLadder = 0.7f;              // seconds

    GameObject* Top() const override { return charUp.Target(); }
    GameObject* Exit() const override { return charRoomPos.Target(); }
    Ref<KTSocket> Rung() const { return ledderSocket.GetTarget<KTSocket>(); }
    Ref<KTEObjectAnimation> Ladder() const { return rledder.GetTarget<KTEObjectAnimation>(); }

    void LeverAnim_onEndAnimReached() { StartMoving(OpenManhole()); }
    void LeverAnim_onStartAnimReached() { StartMoving(CloseManhole()); }
    void StartMoving(Routine routine) {
        sliding.Stop();
        moving.Open();
        moving.Close(this);
        sliding = StartRoutine(std::move(routine));
    }

    Routine OpenManhole() {
        isOpen = true;
        PlaySound(openSound);
        SlideCover(kOpen);
        co_await Seconds(kSlides);
        MoveLadder();
        co_await Seconds(kLadder);
        ShowWays();
        moving.Open();
        OnLadderActivated();
    }

    Routine CloseManhole() {
        isOpen = false;
        ShowWays();
        MoveLadder();
        co_await Seconds(kSlides);
        SlideCover(kShut);
        co_await Seconds(kLadder);
        PlaySound(closeSound);
        moving.Open();
    }

    void MoveLadder() {
        PlaySound(ledderSound);
        Ladder()->PlayTheAnimation();
    }

    void ShowWays() {
        Rung()->SetCollider(isOpen);
        for (auto* sign : {&arrow, &goToBasement}) SetShown(*sign, isOpen);
        SetShown(holeOutside, !isOpen);
    }

    void SlideCover(Halves places) {
        Tween::MoveTo(left.Target(), OnlyX(places.left)).Local().Speed(2).Ease(Ease::InSine);
        Tween::MoveTo(right.Target(), OnlyX(places.right)).Local().Speed(2).Ease(Ease::InSine);
    }

    void PlaceCover(Halves places) {
        auto put = [](GameObject* half, float x) {
            Vector3 position = half->transform->LocalPosition();
            half->transform->SetLocalPosition({x, position.y, position.z});
        };
        put(left.Target(), places.left);
        put(right.Target(), places.right);
    }

    void Block() {
        blocked.Open();
        for (auto* brick : {&brickSocket, &brickSocket1})
            if (brick->Target()->Get<KTSocket>()->FirstPresent()) blocked.Close(this);
    }

    void LedderSocket_OnReceivedObject(KTDraggableObject* person) { Climb(Rung(), person); }

    bool isOpen = false;
    RoutineHandle sliding;
    TouchLock moving, blocked;
};
DESCRIBE_WITH_KEPT(KTCPoliceManHole, left, right, KEPT(RGameObject, bricksGo), ledderSocket, brickSocket, brickSocket1,
                   rledder, charUp, charRoomPos, room, arrow, holeOutside, goToBasement, closeSound, openSound,
                   ledderSound);
EVENTS(KTCPoliceManHole, OnLadderActivated);

// A pipe that puffs when somebody comes in, and blows for longer when it is tapped.
class KTCPoliceSteam : public KTInteractive {
    COMPONENT(KTCPoliceSteam, KTInteractive)
    Ref<AudioClip> steamSound;

    void Start() override {
        steam = Effect(Get<KTEInstantiateParticleSystem>());
        blowing.signs.sound = LoopSound(steamSound);
    }

    void RoomShown(bool shown) override {
        if (shown && !blowing) Puff(0.7f);
    }

    void OnPointerDown(Vector2) override {
        if (blowing) return;
        blowing.Begin(this, 10, [] {});
        Puff(5);
    }

  private:
    void Puff(float seconds) {
        steam.Play();
        Postpone(seconds, &Self::StopSteam);
    }

    void StopSteam() { steam.Stop(); }
    Effect steam;
    Work blowing;
};
DESCRIBE(KTCPoliceSteam, steamSound).NotSaved();

// A valve that turns steam on and off. After a while the steam removes the dirt from the places in front of it.
class KTCPoliceValve : public SwitchedProp {
    COMPONENT(KTCPoliceValve, SwitchedProp)
    std::vector<RGameObject> here;
    Effect particle;
    Ref<AudioClip> steamSound;

    void Start() override {
        whileOn = {.sound = LoopSound(steamSound), .effect = particle};
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        CancelAfter(&Self::Clean);
        if (on) After(4, &Self::Clean);
    }

  private:
    void HandleTap() override {
        Tween::RotateBy(this, isOn ? 0.5f : -0.5f, 0.5f);
        Super::HandleTap();
    }

    void Clean() {
        for (auto& place : here) {
            auto dirt = GetBelow<KTDraggableObject>(place.Target());
            if (dirt) dirt->DestroyMe();
        }
    }
};
DESCRIBE(KTCPoliceValve, here, particle, steamSound).NotSaved();

// The place of a bat. When somebody takes this bat away, all other bats fly off.
class KTCPoliceBasementBat : public KTResponse {
    COMPONENT(KTCPoliceBasementBat, KTResponse)
    Effect particle;

    void OnBeforeReceivedObject(KTDraggableObject*) override { particle.Stop(); }
    void OnRemovedObject(KTDraggableObject*) override {
        constexpr float kFly = 13;  // seconds
        if (!Time::IsPast(endTime)) return;
        endTime = Time::Now() + kFly;
        particle.Play();
    }

  private:
    float endTime = 0;
};
DESCRIBE(KTCPoliceBasementBat, particle);

// Lamps that a tap switches on and off. Two quick taps break them for a while.
class KTCPoliceBasementLights : public KTInteractive {
    COMPONENT(KTCPoliceBasementLights, KTInteractive)
    std::vector<Ref<SpriteRenderer>> lightOn, lightOff, lightBroken;
    std::vector<Ref<KTEInstantiateParticleSystem>> particles;
    Ref<AudioClip> lightOnSound, lightBrokenSound;

    void WhenLoaded() override {
        if (!lightBroken.empty() && lightBroken[0]->Enabled()) Repair();
    }

    void OnPointerDown(Vector2) override {
        constexpr float kDoubleTap = 0.2f, kBroken = 10;  // seconds
        if (isBroken) return;
        PlaySoundHere(lightOnSound);
        for (auto& light : lightOn) light->SetEnabled(!light->Enabled());
        bool isDoubleTap = Time::Now() - lastTap < kDoubleTap;
        lastTap = Time::Now();
        if (!isDoubleTap) return;
        PlaySoundHere(lightBrokenSound);
        for (auto& sparks : particles) Effect(sparks).Play();
        SetBroken(true);
        After(kBroken, &Self::Repair);
    }

  private:
    void Repair() { SetBroken(false); }
    void SetBroken(bool broken) {
        isBroken = broken;
        for (auto& light : lightOn) light->SetEnabled(false);
        for (auto& light : lightOff) light->SetEnabled(!broken);
        for (auto& light : lightBroken) light->SetEnabled(broken);
    }

    bool isBroken = false;
    float lastTap = -1;
};
DESCRIBE(KTCPoliceBasementLights, lightOn, lightOff, lightBroken, particles, lightOnSound, lightBrokenSound).NotSaved();

// A cabinet. While a door is shut, it hides the things behind it.
class KTCPoliceCabinet : public KTBehaviour {
    COMPONENT(KTCPoliceCabinet, KTBehaviour)
    Ref<AudioClip> openSound, closeSound;

    void WhenLoaded() override {
        for (auto* door : gameObject->AllOwn<KTEClickObjectAnimation>()) {
            Listen(door->onEndAnimReached, &Self::Anim_onEndAnimReached);
            Listen(door->onStartAnimReached, &Self::Anim_onStartAnimReached);
            SetOpen(door, door->index != 0);
        }
    }

  private:
    void Anim_onEndAnimReached(Object* door) {
        PlaySoundHere(openSound);
        SetOpen(door, true);
    }

    void Anim_onStartAnimReached(Object* door) {
        PlaySoundHere(closeSound);
        SetOpen(door, false);
    }

    void SetOpen(Object* door, bool open) {
        if (auto inside = As<Component>(door)->Below<KTSocket>()) covers.SetHidden(inside.get(), !open);
    }

    Covers covers{this};
};
DESCRIBE(KTCPoliceCabinet, openSound, closeSound);

class KTCPoliceCupBoardSounds : public KTInteractive {
    COMPONENT(KTCPoliceCupBoardSounds, KTInteractive)
    Ref<AudioClip> openSound, closeSound;

    void OnPointerDown(Vector2) override {
        auto& frames = Get<KTEClickObjectAnimation>()->objects;
        if (frames.front()->ActiveInHierarchy())
            PlaySoundHere(openSound);
        else if (frames.back()->ActiveInHierarchy())
            PlaySoundHere(closeSound);
    }
};
DESCRIBE(KTCPoliceCupBoardSounds, openSound, closeSound).NotSaved();

}  // namespace
