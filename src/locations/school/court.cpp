#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/characters/visibility.h"
#include "behaviours/play/players_place.h"
#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/names.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/basics/touch_lock.h"
#include "core/game/utilities.h"
#include "locations/school/ball_flight.h"

// The sports court. People who stand at its sides and hold the right things play volleyball, badminton or tennis. There
// is no score and no end. Every change on the court begins a new game.
namespace {

class KTCSchoolGamesSocket;

// The court itself. A lever chooses the game, and a locker has the things for it.
class KTCSchoolGamesManager : public KTBehaviour {
    COMPONENT(KTCSchoolGamesManager, KTBehaviour)
    enum class SchoolGames { VolleyBall, Badminton, Tennis };

    SchoolGames currentGame{};
    Ref<KTClickableObject> gameChanger;
    RGameObject lever, web;  // the lever and the net; their heights show the game
    Ref<KTCSchoolGamesSocket> leftSocket, rightSocket;
    Ref<GameObject> tennisBall, badmintonBall;
    float ballSpeed = 1;  // a flight takes 0.5 / ballSpeed seconds
    int ballHeight = 1;   // units; each game sets it, and the ball flies half as high
    List<Ref<Transform>> pointsList;
    Ref<AudioClip> tennisSound, badmintonSound, volleySound;
    RComponent lockerDoor;
    Ref<Transform> volleyBallSockets, badmintonSockets, tennisSockets;  // the locker's content for each game
    bool lockerDoorIsOpen = false;

    void WhenLoaded() override;
    void BeforeSave() override;
    void SwitchGame(SchoolGames game);
    void SetPath(const Ref<KTCSchoolGamesSocket>& first);
    Ref<KTDraggableObject> StopPlaying();  // answers the volleyball if it flew and is back in its hand now
    bool IsForCurrentGame(const KTEDataHolder* thing) const {
        static const List<std::string> words{"volley", "badminton", "tennis"};
        return thing && InSmallLetters(thing->strings).find(words[int(currentGame)]) != std::string::npos;
    }

  private:
    Ref<KTEClickObjectAnimation> Door() const { return lockerDoor.GetTarget<KTEClickObjectAnimation>(); }
    void HandleOnOpenedLockerDoor() { lockerDoorIsOpen = true; }
    void HandleOnClosedLockerDoor() { lockerDoorIsOpen = false; }
    void HandleGameChange() { SwitchGame(SchoolGames((int(currentGame) + 1) % 3)); }
    Routine YSwitchGame();
    void ArrangeCourt();
    bool Serve(KTCSchoolGamesSocket& from, KTCSchoolGamesSocket& to);
    void PlayTheGame();
    void PlayVolleyball();
    void PlayWithRackets();
    Routine YPlay(Ref<AudioClip> hit);
    void PlayAgain() { SetPath(leftSocket); }

    Ref<Transform> ball;
    Ref<KTSocket> ballParent;  // the hand from which the volleyball was thrown
    RoutineHandle playing, switching;
    bool isReady = false;  // false until the town is loaded, and while the ball returns to a hand
    TouchLock changeLock;
};
OPEN_ENUM(KTCSchoolGamesManager::SchoolGames)
DESCRIBE(KTCSchoolGamesManager, currentGame, gameChanger, lever, web, leftSocket, rightSocket, tennisBall,
         badmintonBall, ballSpeed, ballHeight, pointsList, tennisSound, badmintonSound, volleySound, lockerDoor,
         volleyBallSockets, badmintonSockets, tennisSockets, lockerDoorIsOpen);
METHODS(KTCSchoolGamesManager, SwitchGame);

// The place of one player.
class KTCSchoolGamesSocket : public PlayersPlace {
    COMPONENT(KTCSchoolGamesSocket, PlayersPlace)
    List<Ref<KTEDataHolder>> rackets;  // the player's things for this game
    List<Ref<Transform>> middles;      // where each of them meets the ball

    // A player who goes to the menu strip keeps the ball. The other player may go on alone.
    void OnGuestHidden(KTDraggableObject*) override {
        auto court = Court();
        court->StopPlaying();
        auto otherPlayer = court->leftSocket == this ? court->rightSocket : court->leftSocket;
        if (otherPlayer && otherPlayer->HasPlayer()) court->SetPath(otherPlayer);
    }

    void GetRacketsInSocket() {
        rackets.clear();
        middles.clear();
        if (!HasPlayer()) return;
        for (auto* thing : gameObject->AllWithin<KTEDataHolder>()) {
            if (!Court()->IsForCurrentGame(thing) || thing->Get<KTDraggableObject>()->IsGrowingBack()) continue;
            auto middle = PointOf(thing, "middle");
            rackets.push_back(thing);
            middles.push_back(middle ? middle->transform : thing->transform->Parent().get());
        }
    }

  protected:
    void Play() override {
        if (auto court = Court()) court->SetPath(this);
    }

    bool IsForGame(KTDraggableObject* thing) const override {
        return Court()->IsForCurrentGame(thing->Get<KTEDataHolder>());
    }

  private:
    Ref<KTCSchoolGamesManager> Court() const { return Above<KTCSchoolGamesManager>(); }
};
DESCRIBE(KTCSchoolGamesSocket, placeholder, rackets, middles, character);

void KTCSchoolGamesManager::WhenLoaded() {
    if (isReady) return;  // the game goes on after a pause
    if (gameChanger) Listen(gameChanger->OnPointerDown, &Self::HandleGameChange);
    if (auto door = Door()) {
        Listen(door->onEndAnimReached, &Self::HandleOnOpenedLockerDoor);
        Listen(door->onStartAnimReached, &Self::HandleOnClosedLockerDoor);
    }
    ArrangeCourt();
    isReady = true;
    PlayAgain();
}

void KTCSchoolGamesManager::BeforeSave() {
    if (switching) {
        ArrangeCourt();
        PutAtEnd(Door());  // it was open, and would open again
        lockerDoorIsOpen = true;
    }
    StopPlaying();
}

void KTCSchoolGamesManager::SwitchGame(SchoolGames game) {
    currentGame = game;
    changeLock.Close(gameChanger);
    switching.Stop();
    switching = StartRoutine(YSwitchGame());
}

// Changes the things in the locker while its door is closed.
Routine KTCSchoolGamesManager::YSwitchGame() {
    bool wasOpen = lockerDoorIsOpen && Door();
    if (wasOpen) {
        Door()->PlayAnimation();
        co_await Seconds(0.4f);
    }
    ArrangeCourt();
    if (wasOpen && !lockerDoorIsOpen) {
        Door()->PlayAnimation();
        co_await Seconds(0.4f);
    }
    changeLock.Open();
    PlayAgain();
}

void KTCSchoolGamesManager::ArrangeCourt() {
    static constexpr float kLever[] = {4.65f, 4.34f, 4.05f}, kWeb[] = {3.4f, 2.9f, 2.4f};  // local heights, by game
    auto raise = [](GameObject* part, float height) {
        if (part) part->transform->SetLocalPosition({part->transform->LocalPosition().x, height, 0});
    };
    int game = int(currentGame);
    if (game < 0 || game > 2) {
        LogWarning("No game is active", this);
        return;
    }
    raise(lever.Target(), kLever[game]);
    raise(web.Target(), kWeb[game]);
    Transform* const racks[] = {volleyBallSockets, badmintonSockets, tennisSockets};
    for (int i = 0; i < 3; ++i) SetInFront(racks[i], i == game);
}

// Begins a new game. With rackets, the ball goes from one racket to the next, also between the two hands of one player.
// A volleyball falls down if nobody is there to catch it.
void KTCSchoolGamesManager::SetPath(const Ref<KTCSchoolGamesSocket>& first) {
    if (!isReady) return;
    auto thrown = StopPlaying();
    auto second = first == leftSocket ? rightSocket : leftSocket;
    if (!first || !second) return;
    pointsList.clear();
    for (auto& place : {first, second}) place->GetRacketsInSocket();
    if (currentGame == SchoolGames::VolleyBall) {
        if (!Serve(*first, *second)) Serve(*second, *first);
    } else {
        for (auto& place : {first, second})
            pointsList.insert(pointsList.end(), place->middles.begin(), place->middles.end());
    }
    if (pointsList.size() == 2) pointsList.push_back(pointsList[0]);
    if (pointsList.size() > 1) PlayTheGame();
    auto hand = thrown && ball != thrown->transform ? thrown->CurrentSocketParent() : nullptr;
    auto thrower = GetAbove<KTCSchoolGamesSocket>(hand);
    if (thrower && thrower->HasPlayer()) hand->Discard(thrown);  // a player out of sight keeps it
}

// Gets the volleyball ready to fly from one player to the other. Returns false if `from` has no ball, or nobody is
// there to catch it.
bool KTCSchoolGamesManager::Serve(KTCSchoolGamesSocket& from, KTCSchoolGamesSocket& to) {
    if (from.rackets.empty() || !to.HasPlayer()) return false;
    ball = from.rackets[0]->transform;
    pointsList = {from.middles[0], to.character->socketData.leftHand->transform};
    return true;
}

void KTCSchoolGamesManager::PlayTheGame() {
    if (currentGame == SchoolGames::VolleyBall)
        PlayVolleyball();
    else
        PlayWithRackets();
}

constexpr int kBallOrder = 29182;  // in front of everybody on the court

void KTCSchoolGamesManager::PlayVolleyball() {
    ballHeight = 4;
    auto volleyball = ball->Get<KTDraggableObject>();
    ballParent = volleyball->CurrentSocketParent();
    ballParent->ForceRemove(volleyball);
    KTUtilities::SetParent(volleyball, this);
    volleyball->UpdateSorting(kBallOrder, SpriteLayer::S_INTERACTIVE);
    Listen(volleyball->OnPointerDown, &Self::PlayAgain);
    playing = StartRoutine(YPlay(volleySound));
}

void KTCSchoolGamesManager::PlayWithRackets() {
    bool isTennis = currentGame == SchoolGames::Tennis;
    auto& original = isTennis ? tennisBall : badmintonBall;
    if (!original) return;
    ballHeight = 1;
    auto made = Instantiate(original, pointsList[0]->Position(), {}, transform);
    made->name = isTennis ? "TENNISBALL" : "BADMINTONBALL";
    if (auto picture = made->Within<SpriteRenderer>()) {
        picture->SetSortingLayer("S_INTERACTIVE");
        picture->SetSortingOrder(kBallOrder);
    }
    ball = made->transform;
    playing = StartRoutine(YPlay(isTennis ? tennisSound : badmintonSound));
}

Routine KTCSchoolGamesManager::YPlay(Ref<AudioClip> hit) {
    for (size_t i = 0;; i = i + 2 < pointsList.size() ? i + 1 : 0) {
        auto from = pointsList[i], to = pointsList[i + 1];
        ball->SetEuler({0, 0, to->Position().x > from->Position().x ? 90.f : -90});
        co_await ThrowBall(ball, from, to, float(ballHeight), 0.5f / ballSpeed);
        PlaySoundHere(hit);
    }
}

Ref<KTDraggableObject> KTCSchoolGamesManager::StopPlaying() {
    playing.Stop();
    auto flyingBall = std::exchange(ball, nullptr);
    auto hand = std::exchange(ballParent, nullptr);
    auto volleyball = GetFrom<KTDraggableObject>(flyingBall);
    if (flyingBall && !volleyball) DestroyNow(flyingBall->gameObject);
    if (!volleyball) return nullptr;
    Unlisten(volleyball->OnPointerDown, &Self::PlayAgain);
    if (volleyball->IsMoving()) return nullptr;  // a finger has caught it
    ScopedBool quietly(isReady, false);          // the ball's return to the hand begins no new game
    bool isBack = hand && hand->Receive(volleyball, KTSocket::Entrance::AtOnce);
    if (!isBack) volleyball->BeginDrop();
    return isBack ? volleyball : nullptr;
}

// A socket that takes rackets back, even if they are larger than the socket.
class KTCSchoolRacketsGoBack : public KTResponse {
    COMPONENT(KTCSchoolRacketsGoBack, KTResponse)
    std::string draggableEnters;  // a part of its name, in small letters

    void OnDraggableEnterOverMe(KTDraggableObject* thing, Vector2) override { SetRefusedIfBigger(thing, false); }
    void OnDraggableExitOverMe(KTDraggableObject* thing, Vector2) override { SetRefusedIfBigger(thing, true); }

  private:
    void SetRefusedIfBigger(KTDraggableObject* thing, bool isRefused) {
        if (NameContains(thing, draggableEnters, Letters::AnyCase)) Socket()->RemoveIfDraggableIsBigger = isRefused;
    }
};
DESCRIBE(KTCSchoolRacketsGoBack, draggableEnters);

}  // namespace
