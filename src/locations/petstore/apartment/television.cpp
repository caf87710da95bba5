#include "behaviours/play/disc.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/settle.h"
#include "core/basics/touch_lock.h"
#include "engine/machine/state_machine.h"
#include "engine/math/random.h"

// The television, with the game console and the DVD player that share it.
namespace {

// The base of the two players that share the television. When one of them begins, it stops the other one.
class TelevisionPlayer : public KTInteractive {
    COMPONENT(TelevisionPlayer, KTInteractive)
    virtual void StopAnimation() = 0;

  protected:
    TelevisionPlayer() = default;
    static void StopPlayer(const RGameObject& player) {
        if (auto running = GetFrom<TelevisionPlayer>(player.Target())) running->StopAnimation();
    }
};
DESCRIBE(TelevisionPlayer);

// A game console. On the screen a spaceship flies by itself, and shoots all the time.
class KTCApartmentPlayStation : public TelevisionPlayer {
    COMPONENT(KTCApartmentPlayStation, TelevisionPlayer)
    Ref<AudioClip> backgroundMusic;
    List<Ref<AudioClip>> shootingSounds;
    Ref<SpriteRenderer> bgSprite, ship, fireMissile;
    RGameObject dvdSocket;  // the player for discs
    bool isOn = false;
    bool staysAsLeft = false;  // a game that is seen at the start goes on, also after a restart

    void Start() override {
        music = LoopSound(backgroundMusic);
        if (ship) middle = ship->transform->LocalPosition().y;
        if (isOn || (staysAsLeft && bgSprite && bgSprite->Enabled()))
            StartGame();
        else
            StopAnimation();
    }

    void BeforeSave() override { PlaceAt(ship, OnlyY(middle)); }

    void OnPointerDown(Vector2) override { StartStopPlay(); }
    void StartStopPlay() {
        if (isOn) {
            StopAnimation();
            return;
        }
        StopPlayer(dvdSocket);
        StartGame();
    }

    void StopAnimation() override {
        isOn = false;
        music.Stop();
        StopAllRoutines();
        Tween::Stop(ship);
        Tween::Stop(fireMissile);
        for (auto& picture : {bgSprite, ship, fireMissile})
            if (picture) picture->SetEnabled(false);
    }

  private:
    void StartGame() {
        isOn = true;
        music.Play();
        for (auto& picture : {bgSprite, ship})
            if (picture) picture->SetEnabled(true);
        if (ship) StartRoutine(MovingShip());
        if (ship && fireMissile) StartRoutine(ShootingAnimation());
    }

    Routine ShootingAnimation() {
        while (true) {
            co_await Seconds(0.5f);
            fireMissile->transform->SetPosition(ship->transform->Position());
            fireMissile->SetEnabled(true);
            PlaySoundHere(RandomOf(shootingSounds));
            Vector2 from = fireMissile->transform->LocalPosition();
            constexpr float kRange = 0.3f;  // up and down on the screen
            Vector2 to(from.x + 1, middle + Random::Range(-kRange, kRange));
            co_await Tween::MoveTo(fireMissile, to, 0.2f).Local().Ease(Ease::Linear);
            fireMissile->SetEnabled(false);
        }
    }

    Routine MovingShip() {
        constexpr float kRange = 0.225f;
        for (float offset = -kRange;; offset = -offset)
            co_await Tween::MoveTo(ship, OnlyY(middle + offset)).Local().Ease(Ease::Linear);
    }

    float middle = 0;
    OwnSound music;
};
DESCRIBE(KTCApartmentPlayStation, backgroundMusic, shootingSounds, bgSprite, ship, fireMissile, dvdSocket, isOn,
         staysAsLeft)
    .NotSaved();
METHODS(KTCApartmentPlayStation, StartStopPlay, StopAnimation);

// A DVD player. It pulls a disc in, and shows its film. A tap pushes the disc out again.
class KTCApartmentDVDPlayer : public TelevisionPlayer {
    COMPONENT(KTCApartmentDVDPlayer, TelevisionPlayer)
    Vector3 outsidePoint, insidePoint;  // places of a disc, relative to the slot
    RGameObject screens;                // its state machine shows the film on "OnTrigger", and ends it on "OnSendClick"
    bool isOn = false;
    RGameObject ps;  // the console

    void WhenLoaded() override {
        auto slot = Get<KTSocket>();
        Listen(slot->OnBeforeReceivedObject, &Self::HandleBeforeReceived);
        Listen(slot->OnReceivedObject, &Self::DvdSocketOnOnReceivedObject);
        Listen(slot->OnRemovedObject, &Self::HandleRemoved);
        auto disc = slot->FirstChild();
        if (disc && isOn && !discLock) PullIn(disc, 0);  // after a restart
        if (disc && !isOn) disc->SetLocalPosition(outsidePoint);
    }

    void OnPointerDown(Vector2) override { StopAnimation(); }
    void StopAnimation() override {
        auto disc = Get<KTSocket>()->FirstChild();
        isOn |= bool(disc);  // the screens hear of every push
        EndFilm();
        if (!disc) return;
        MakeTouchable(disc);  // content may have switched it off inside
        Tween::MoveTo(disc, outsidePoint, 0.7f).Local().Ease(Ease::Linear);
    }

  private:
    void HandleBeforeReceived(KTDraggableObject* thing) {
        if (!IsDisc(thing)) Get<KTSocket>()->Discard(thing);
    }

    void DvdSocketOnOnReceivedObject(KTDraggableObject* disc) {
        StopPlayer(ps);
        disc->SetLocalPosition(outsidePoint);
        PullIn(disc, 1.5f);
    }

    void PullIn(KTDraggableObject* disc, float seconds) {
        isOn = true;
        Tween::MoveTo(disc, insidePoint, seconds).Local();
        discLock.Close(disc);
        TellScreens("OnTrigger");
    }

    void HandleRemoved(KTDraggableObject* disc) {
        Tween::Stop(disc, TweenKind::Move);
        EndFilm();
    }

    void EndFilm() {
        discLock.Open();
        if (isOn) TellScreens("OnSendClick");
        isOn = false;
    }

    void TellScreens(const char* event) {
        auto machine = GetFrom<StateMachineFSM>(screens.Target());
        if (machine) machine->SendEvent(event);
    }

    TouchLock discLock;  // closed while the disc is in the player
};
DESCRIBE(KTCApartmentDVDPlayer, outsidePoint, insidePoint, screens, isOn, ps);
METHODS(KTCApartmentDVDPlayer, StopAnimation);

}  // namespace
