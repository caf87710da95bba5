#include "behaviours/characters/character.h"
#include "behaviours/characters/emotions.h"
#include "behaviours/characters/visibility.h"
#include "behaviours/fire/fire.h"
#include "behaviours/toolkit/carried.h"
#include "behaviours/toolkit/first_children.h"
#include "behaviours/toolkit/free_place.h"
#include "behaviours/toolkit/mini_game.h"
#include "behaviours/vehicles/parachute.h"
#include "core/game/rooms.h"
#include "core/objects/camera_manager.h"
#include "locations/airport/aircraft/flight.h"
#include "locations/airport/aircraft/scenery.h"
#include "locations/airport/sky/birds.h"
#include "ui/button_list_popup.h"

// The parachute jump. A person who is held for a moment over a harness or an open door of the flying aircraft jumps,
// and sways down through the sky. The camera follows the person to the ground, and the menus are hidden meanwhile.
namespace {

// The place that carries a jumper through the sky.
class KTCAirportParachuteSky : public KTResponse {
    COMPONENT(KTCAirportParachuteSky, KTResponse)
    Ref<Transform> camPos;         // where the jump begins; the camera goes to the room of this place
    Ref<Transform> topOfEntrance;  // where the sky ends; the jump ends here or at a free place nearby
    RoomInformations entrance;     // the room below the sky; if the town has it, the jump ends there
    float arrive = 0.5f;           // the landing place in that room: 0 is its left end, 1 its right end
    // Instead of such a room: the jumper stays in the sky for its time. Then this arrow is pressed, and the jumper
    // comes down from topOfEntrance.
    Ref<KTClickableObject> roomArrow;
    float seconds = 10;                            // of the way through the sky
    Ref<KTCAirportSpawnRandom> cloudSpawner;       // clouds that rush past meanwhile
    Ref<KTCAirportBirdSpawner> birdSpawner;        // birds that fly only during the jump
    Ref<KTClickableObject> cover;                  // in front of the jumper: a finger tickles it instead
    RComponent leverScript;                        // the aircraft's speed lever: people jump only while it flies
    bool needsNoLever = false;                     // without a lever, people can always jump
    RComponent fireScript, shortCircuitClickable;  // the aircraft's loose wire; a jump puts out its fire and mends it
    RComponent parachutePool;                      // spare parachutes for those who have none
    Ref<AudioClip> jumpSound, landingSound;
    Ref<AudioClip> oldBgMusic, newBgMusic;  // of the room in which the jump begins: after the jump, and during it
    Ref<KTButtonListPopup> charButton1, charButton2, charButton3;  // are closed

    bool Refuses(KTDraggableObject* person) override {
        auto lever = leverScript.GetTarget<KTCAirportSpeedLever>();
        if (lever ? !lever->inAir : !needsNoLever) return true;
        if (CountCarriedByFingers() > 1) return true;  // the camera would leave the other finger's toy behind
        return parachuteist || !person->Get<KTECharacterController>() || !(ParachuteOf(person) || SpareParachute());
    }

    void OnReceivedObject(KTDraggableObject* person) override {
        parachuteist = person;
        CancelAllAfter();  // a person who jumps again at once keeps the lent parachute
        if (lentParachute && !lentParachute->transform->IsWithin(person->transform)) TakeParachuteBack();
        if (!ParachuteOf(person)) LendParachute(person);
        if (auto parachute = ParachuteOf(person)) {
            parachute->OpenParachute();
            lock.Close(parachute.get());
        }
        PlaySound(jumpSound);
        if (cloudSpawner) cloudSpawner->StartSpawn(2, {0, -15});
        if (birdSpawner) birdSpawner->StartStartSpawn();
        for (auto& popup : {charButton1, charButton2, charButton3})
            if (popup) popup->HideInstant();
        PutOutFire();
        if (cover)
            cover->SetActive(true);
        else
            lock.Close(person);
        Socket()->SortingGroup()->SetSortingOrder(kInFront);
        jump = StartRoutine(Jump());
    }

    void OnRemovedObject(KTDraggableObject*) override { EndJump(); }
    void OnDraggableHoldOverMe(KTDraggableObject* person, Vector2) override {
        if (Socket()->GetHoverTime(person) > kHesitation) KTCameraManager::Instance()->DropDraggable(person);
    }

    // Nobody is saved with a lent parachute: another app that takes the jumper in would have the parachute, too.
    void WhenPaused() override {
        Land();
        TakeParachuteBack();
    }

    void Start() override {
        home = LocalPosition();
        emptyOrder = Socket()->SortingGroup()->SortingOrder();
        if (cover) Listen(cover->OnPointerDown, &Self::Tickle);
    }

  private:
    static constexpr float kHesitation = 0.5f, kComesDown = 3;  // seconds
    static constexpr float kGroundY = 0.6f, kFallHeight = 7;    // in a room

    Routine Jump() {
        auto& rooms = *KTGeneralGameManager::Instance();
        Vector2 sky = camPos->Position();
        MoveCameraTo(rooms.RoomAt(sky.x), sky.x);
        if (!rooms.RoomAt(sky.x)) miniGame.LookAt(camPos.get());  // the sky can be outside of all rooms
        if (auto shown = KTCameraManager::Instance()->CurrentRoom()) musicRoom = shown->room;
        PlayMusic(newBgMusic);
        co_await (roomArrow ? LandThroughArrow(sky) : LandBelow(sky, rooms.ReturnReferencedRoom(entrance)));
        Land();
    }

    Routine LandThroughArrow(Vector2 sky) {
        landing = sky;
        co_await SwayDown(sky, sky, seconds);
        PlaySound(landingSound);
        PressArrow();
        landing = FreePlaceNear({topOfEntrance->Position().x, kGroundY});
        co_await SwayDown(topOfEntrance->Position(), landing, kComesDown, Speed::SlowsDown);
    }

    Routine LandBelow(Vector2 sky, RoomInformations* below) {  // without such a room the jumper stays in the clouds
        Vector2 clouds = FreePlaceNear(topOfEntrance->Position());
        Vector2 ground(below ? Lerp(below->leftLimit, below->rightLimit, arrive) : 0, kGroundY);
        bool goesOn = below && below->room;
        landing = goesOn ? FreePlaceNear(ground) : clouds;
        co_await SwayDown(sky, clouds, seconds);
        if (goesOn) {
            landing = FreePlaceNear(ground);  // another person may stand there by now
            MoveCameraTo(below, landing.x);
            co_await SwayDown(landing + Vector2(0, kFallHeight), landing, kComesDown, Speed::SlowsDown);
        }
        PlaySound(landingSound);
    }

    // A free place near the wanted one, also free of people who wait in the menu strip. It is in view, because people
    // out of view are taken to the menu strip.
    Vector2 FreePlaceNear(Vector2 goal) const {
        constexpr float kApart = 1.6f;
        auto& cameras = *KTCameraManager::Instance();
        auto* room = KTGeneralGameManager::Instance()->RoomAt(goal.x);
        Vector2 nearest = FreePlace(parachuteist.get(), goal, kApart);
        if (!room) return nearest;
        float leftEnd = room->leftLimit;
        if (room == cameras.CurrentRoom()) leftEnd = std::max(leftEnd, cameras.GameCamera()->ScreenToWorld({}).x);
        for (Vector2 place = nearest; place.x > leftEnd + 1; place.x -= kApart / 2) {
            auto isThere = [&](KTECharacterController* person) {
                if (person->gameObject == parachuteist->gameObject) return false;
                Vector2 distance = person->Visibility()->WorldPosition() - place;
                return std::abs(distance.x) < kApart && std::abs(distance.y) < 3;
            };
            if (std::ranges::none_of(KTECharacterController::characters, isThere)) return place;
        }
        return nearest;
    }

    enum class Speed { Steady, SlowsDown };
    Routine SwayDown(Vector2 from, Vector2 to, float time, Speed speed = Speed::Steady) {
        co_await Over(time, [=, this](float part) {
            float swing = kPi / 3 * time * part;
            float width = std::min(1.f, 5 * (1 - part));
            float way = speed == Speed::SlowsDown ? std::sin(part * kPi / 2) : part;
            SetWorldPosition(Lerp(from, to, way) + Vector2(width * std::sin(swing) * 0.8f, 0));
            SetLocalRotation(width * std::cos(swing) * 13);
        });
    }

    void MoveCameraTo(RoomInformations* room, float x) {
        ScopedBool changing(isChangingRoom, true);
        if (room && room != KTCameraManager::Instance()->CurrentRoom())
            KTCameraManager::Instance()->GoToRoom(*room, InverseLerp(room->leftLimit, room->rightLimit, x));
        miniGame.Begin(this, &Self::HandleRoomLeft);
    }

    void PressArrow() {
        ScopedBool changing(isChangingRoom, true);
        roomArrow->SimulatePointerDown(roomArrow->WorldPosition());
        miniGame.Begin(this, &Self::HandleRoomLeft);
    }

    void PlayMusic(const Ref<AudioClip>& clip) {
        if (!clip || !musicRoom || musicRoom->backgroundAudioInterpolation.soundData.empty()) return;
        musicRoom->backgroundAudioInterpolation.soundData[0].clip = clip;
        if (musicRoom->IsInThisRoom()) musicRoom->UpdateBackgroundMusic(0);
    }

    void HandleRoomLeft() {
        if (!isChangingRoom) Land();
    }

    void Tickle() {
        if (!parachuteist) return;  // the jumper has landed already
        if (auto face = parachuteist->Get<KTECharacterController>()->Face()) face->Express(KTEEmotions::Laugh);
    }

    void PutOutFire() {
        auto fire = fireScript.GetTarget<KTEFire>();
        if (fire && fire->IsBurning()) fire->StopFire(1);
        After(0.1f, [this] {
            if (auto wire = shortCircuitClickable.GetTarget<KTClickableObject>()) wire->SimulatePointerDown({});
        });
    }

    void Land() {
        if (!parachuteist) return;
        SetWorldPosition(landing);
        SetLocalRotation(0);
        Socket()->Discard(parachuteist);
    }

    // Cleans up after a jump, however the jump ended.
    void EndJump() {
        jump.Stop();
        SetShown(cover, false);
        lock.Open();
        PlayMusic(oldBgMusic);
        if (birdSpawner) birdSpawner->StopSpawn();
        Socket()->SortingGroup()->SetSortingOrder(emptyOrder);
        auto jumper = std::exchange(parachuteist, nullptr);
        SetLocalPosition(home);
        SetLocalRotation(0);
        if (auto parachute = jumper ? ParachuteOf(jumper) : nullptr) parachute->LetDownParachute();
        if (cloudSpawner) cloudSpawner->StopRandomSpawning();
        if (lentParachute) After(2, &Self::TakeParachuteBack);
        miniGame.End();
    }

    void LendParachute(KTDraggableObject* person) {
        auto spare = SpareParachute();
        if (!spare) return;
        lentParachute = spare;
        auto accessories = AccessoriesOf(person);
        accessories->DiscardAll();
        ParachutePool()->Remove(lentParachute);
        accessories->Receive(lentParachute);
    }

    void TakeParachuteBack() {
        auto parachute = std::exchange(lentParachute, nullptr);
        if (!parachute || parachute->IsMoving()) return;
        parachute->LeaveSocket();
        ParachutePool()->Receive(parachute);
    }

    static Ref<KTSocket> AccessoriesOf(KTDraggableObject* person) {
        return person->Get<KTECharacterController>()->socketData.accesory;
    }

    static Ref<KTEParachuteFixer> ParachuteOf(KTDraggableObject* person) {
        auto accessories = AccessoriesOf(person);
        return GetWithin<KTEParachuteFixer>(accessories);
    }

    Ref<KTSocket> ParachutePool() const { return parachutePool.GetTarget<KTSocket>(); }
    Ref<KTDraggableObject> SpareParachute() const { return ParachutePool() ? ParachutePool()->FirstChild() : nullptr; }

    static constexpr int kInFront = 31500;  // sorting order of a jumper, before everything in a room
    int emptyOrder = 0;                     // sorting order without a jumper
    Vector2 home, landing;
    Ref<KTDraggableObject> parachuteist, lentParachute;
    RoutineHandle jump;
    MiniGame miniGame;
    Ref<KTRoom> musicRoom;
    TouchLock lock;               // keeps fingers away from a jumper without a cover
    bool isChangingRoom = false;  // while the jump itself changes the room, which mustn't end the jump
};
DESCRIBE(KTCAirportParachuteSky, camPos, topOfEntrance, entrance, arrive, roomArrow, seconds, cloudSpawner, birdSpawner,
         cover, leverScript, needsNoLever, fireScript, shortCircuitClickable, parachutePool, jumpSound, landingSound,
         oldBgMusic, newBgMusic, charButton1, charButton2, charButton3)
    .NotSaved()
    .Ignores({"birdCollider1", "birdCollider2"});  // birds notice people by themselves

// Two lamps beside the harness. Red is lit while a person is held over the harness, green blinks during a jump.
class KTCAirportParachuteLights : public KTBehaviour {
    COMPONENT(KTCAirportParachuteLights, KTBehaviour)
    Ref<KTSocket> parachuteSocket;         // that of this object, unless set
    Ref<GameObject> redLight, greenLight;  // the first two children, unless set

    void Start() override {
        auto children = FirstChildren(transform, 2);
        children.resize(2);
        if (!redLight) redLight = children[0];
        if (!greenLight) greenLight = children[1];
        HideLights();
        if (!parachuteSocket) parachuteSocket = Get<KTSocket>();
        Listen(parachuteSocket->OnDraggableEnterOverMe, &Self::HandleEntered);
        Listen(parachuteSocket->OnDraggableExitOverMe, &Self::HideLights);
        Listen(parachuteSocket->OnReceivedObject, &Self::Green);
    }

    void Green() { Blink(greenLight, 6); }
    void Red() { Blink(redLight, 1); }

  private:
    void HandleEntered() { ShowLight(redLight); }
    void HideLights() { ShowLight(nullptr); }
    void ShowLight(const Ref<GameObject>& shown) {
        for (auto& light : {redLight, greenLight}) SetShown(light, light == shown);
    }

    void Blink(const Ref<GameObject>& light, int times) {
        StopAllRoutines();
        StartRoutine(YBlink(light, times));
    }

    Routine YBlink(Ref<GameObject> light, int times) {
        for (; times > 0; --times) {
            HideLights();
            co_await Seconds(0.2f);
            ShowLight(light);
            co_await Seconds(0.2f);
        }
        HideLights();
    }
};
DESCRIBE(KTCAirportParachuteLights, parachuteSocket, redLight, greenLight).NotSaved().Ignores({"index"});
METHODS(KTCAirportParachuteLights, Green, Red);

}  // namespace
