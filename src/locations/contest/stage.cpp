#include <array>

#include "behaviours/characters/character.h"
#include "behaviours/characters/emotions.h"
#include "behaviours/machines/elevator.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/mini_game.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/game/rooms.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/draw/text_mesh.h"
#include "engine/math/random.h"

// The contest, in which three people stand on stages and one wins.
namespace {

// The contest begins two seconds after the third person has stepped onto a stage. Three boards count the scores. The
// winner is lifted, and gets a crown, a cup, flowers and confetti. Then these three people can't compete for a while.
class KTCBeautyContestStageContestManager : public KTBehaviour {
    COMPONENT(KTCBeautyContestStageContestManager, KTBehaviour)
    struct Stage {
        RECORD(Stage)
        Ref<GameObject> stageGameObject, lightUnderWinner;
        RGameObject lightAboveWinner, bottomPosition, topPosition;
        RComponent confettiParticle, smokeParticle;
        Ref<KTSocket> characterHolderSocket;
    };
    struct ScoreBoard {
        RECORD(ScoreBoard)
        RComponent scoreText, boardBackground;
    };
    RComponent playButton1, playButton2;  // they start a new contest, even for people who still rest
    float scoreCalculateTime = 1.5f, stageAndScoreBoardMovingDuration = 1, characterCooldownTime = 20;
    std::vector<Ref<Transform>> floorsToClear;
    RGameObject clearedItemsTargetLeft, clearedItemsTargetRight;
    Stage stageLeft, stageMiddle, stageRight;
    RGameObject inputDisabler;  // covers everything during a contest, so that fingers reach nothing
    RGameObject scoreCanvas, goToHallwayButton;
    Vector3 scoreCanvasOriginalPos;  // relative to its parent
    ScoreBoard scoreBoardLeft, scoreBoardMiddle, scoreBoardRight;
    Ref<Sprite> defaultScreenSprite, winnerScreenSprite, goldStageSprite, silverStageSprite;
    Ref<KTClickSpawner> flowerBouquetClickSpawner, trophyClickSpawner, crownClickSpawner, ribbonClickSpawnerMale,
        ribbonClickSpawnerFemale;
    Ref<AudioClip> applauseSound;
    float applauseSoundVolume = 1;
    Ref<AudioClip> scoreCountingSound;
    float scoreCountingSoundVolume = 1;
    Ref<AudioClip> winMusicSound;
    float winMusicSoundVolume = 1;
    Ref<AudioClip> smokeSound;
    float smokeSoundVolume = 1;
    Ref<AudioClip> confettiSound;
    float confettiSoundVolume = 1;

    void Start() override {
        counting = LoopSound(scoreCountingSound, scoreCountingSoundVolume);
        smoke = LoopSound(smokeSound, smokeSoundVolume);
        confetti = LoopSound(confettiSound, confettiSoundVolume);
        music = KeepSound(winMusicSound, winMusicSoundVolume);
    }

    void WhenLoaded() override {
        for (auto* stage : Stages()) {
            Listen(stage->characterHolderSocket->OnReceivedObject, &Self::CheckContestAvailability);
            Listen(stage->characterHolderSocket->OnRemovedObject, &Self::CheckContestAvailability);
        }
        for (auto* button : {&playButton1, &playButton2}) {
            if (auto clickable = button->GetTarget<KTClickableObject>())
                Listen(clickable->OnPointerDown, &Self::HandlePlay);
        }
        Tidy();
    }

    void RoomShown(bool shown) override {
        if (shown) CheckContestAvailability();
    }

  private:
    static constexpr float kGetReady = 2, kClear = 1, kApplause = 4, kMusicFades = 2;
    struct Rest {
        Ref<KTDraggableObject> who;
        float until;
    };

    std::array<Stage*, 3> Stages() { return {&stageLeft, &stageMiddle, &stageRight}; }
    std::array<ScoreBoard*, 3> Boards() { return {&scoreBoardLeft, &scoreBoardMiddle, &scoreBoardRight}; }
    static KTECharacterController* PersonOn(const Stage& stage) {
        auto person = stage.characterHolderSocket->FirstChild();
        return GetFrom<KTECharacterController>(person).get();
    }

    bool IsResting(const Stage& stage) const {
        auto there = stage.characterHolderSocket->FirstChild();
        return there && std::any_of(resting.begin(), resting.end(), [&](auto& rest) { return rest.who == there; });
    }

    void HandlePlay() {
        shell.End();
        resting.clear();
        CheckContestAvailability();
        for (auto* stage : Stages())  // stages without a person
        {
            if (!PersonOn(*stage)) Tween::PunchScale(stage->stageGameObject, {0.15f, 0.3f}, 0.5f);
        }
    }

    void CheckContestAvailability() {
        CancelAfter(&Self::StartContest);
        ShowRested();
        for (auto* stage : Stages()) {
            if (!PersonOn(*stage)) {  // without three there is no contest
                shell.End();
                return;
            }
            if (IsResting(*stage)) return;
        }
        if (!shell && IsRoomShown()) After(kGetReady, &Self::StartContest);
    }

    void ShowRested() {
        std::erase_if(resting, [](auto& rest) { return !rest.who || rest.until <= Time::Now(); });
        for (auto* stage : Stages())
            stage->stageGameObject->Get<SpriteRenderer>()->SetSprite(IsResting(*stage) ? silverStageSprite
                                                                                       : goldStageSprite);
    }

    void StartContest() {
        if (shell || !IsRoomShown()) return;
        shell.Begin(this, &Self::HandleEnd);
        shell.LookAt(stageMiddle.characterHolderSocket);
        SetShown(goToHallwayButton, false);
        SetShown(inputDisabler, true);
        contest = StartRoutine(Contest());
        FadeMusic(false);
    }

    Routine Contest() {
        ClearFloors();
        co_await Seconds(kClear);
        MoveBoards(true);
        co_await Seconds(stageAndScoreBoardMovingDuration);
        int scores[3] = {};
        for (int i = 0; i < 3; ++i) {
            counting.Play();
            for (float time = 0; time < scoreCalculateTime || std::count(scores, scores + i, scores[i]);
                 time += Time::Delta()) {
                scores[i] = 1 + Random::Below(999);
                Write(*Boards()[size_t(i)], std::to_string(scores[i]));
                co_await NextFrame();
            }
        }
        counting.Stop();
        co_await Seconds(0.5f);
        auto winner = size_t(std::max_element(scores, scores + 3) - scores);
        Crown(winner);
        co_await Seconds(1);
        Lift(*Stages()[winner], true);
        co_await Seconds(stageAndScoreBoardMovingDuration + kApplause);
        Lift(*Stages()[winner], false);
        MoveBoards(false);
        co_await Seconds(stageAndScoreBoardMovingDuration);
        shell.End();
    }

    // Slides the people and things in front of the stages to the sides, each to the place with the most room.
    void ClearFloors() {
        constexpr float kWide = 3.6f, kStep = 0.1f;  // width of a side, as far as the room is seen
        const float middle = stageMiddle.characterHolderSocket->WorldPosition().x;
        std::vector<float> taken;
        std::vector<std::pair<KTDraggableObject*, float>> inTheWay;  // each with the x where its side begins
        for (auto& floor : floorsToClear) {
            for (int i = 0; floor && i < floor->ChildCount(); ++i) {
                auto thing = floor->Child(i)->gameObject->Get<KTDraggableObject>();
                if (!thing || thing->IsMoving()) continue;
                const float from = thing->WorldPosition().x;
                auto& target = from < middle ? clearedItemsTargetLeft : clearedItemsTargetRight;
                const float side = target.IsAssigned() ? target.Target()->transform->Position().x : middle;
                if (std::abs(from - middle) < std::abs(side - middle))
                    inTheWay.emplace_back(thing.get(), side);
                else
                    taken.push_back(from);
            }
        }
        for (auto& [thing, side] : inTheWay) {
            float place = side, most = -1;
            for (float beside = 0; beside < kWide; beside += kStep) {
                const float to = side + std::copysign(beside, side - middle);
                float room = kWide;
                for (float other : taken) room = std::min(room, std::abs(other - to));
                if (room > most) {
                    place = to;
                    most = room;
                }
            }
            taken.push_back(place);
            Tween::MoveTo(thing, OnlyX(place), kClear);
        }
    }

    void Write(const ScoreBoard& board, const std::string& score) {
        if (auto text = board.scoreText.GetTarget<TextMesh>()) text->SetText(score);
    }

    void MoveBoards(bool up) {  // the boards grow while they rise, so that they cover no face
        auto boards = scoreCanvas.Target();
        boards->SetActive(true);
        if (up) boards->transform->SetLocalScale({});
        Tween::ScaleTo(boards, up ? Vector2(1, 1) : Vector2(), stageAndScoreBoardMovingDuration)
            .Ease(up ? Ease::InCubic : Ease::OutCubic);
        float height = up ? 0 : kBoardsHeight;
        Tween::MoveTo(boards, OnlyY(scoreCanvasOriginalPos.y + kBoardsHeight - height),
                      stageAndScoreBoardMovingDuration)
            .Local()
            .Ease(Ease::InOutSine);
    }

    void Lift(const Stage& stage, bool up) {
        auto& place = up ? stage.topPosition : stage.bottomPosition;
        Tween::MoveTo(stage.stageGameObject, Along(Vector2(place.Target()->transform->Position())),
                      stageAndScoreBoardMovingDuration)
            .Ease(Ease::InOutSine);
        for (auto* effect : {&stage.confettiParticle, &stage.smokeParticle})
            Effect(effect->GetTarget<KTEInstantiateParticleSystem>()).PlayOrStop(up);
        smoke.PlayOrStop(up);
        confetti.PlayOrStop(up);
        if (!up) return;
        PlaySoundHere(applauseSound, applauseSoundVolume);
        music.Play();
    }

    void Crown(size_t winner) {
        if (auto screen = Boards()[winner]->boardBackground.GetTarget<SpriteRenderer>())
            screen->SetSprite(winnerScreenSprite);
        auto& stage = *Stages()[winner];
        stage.lightUnderWinner->SetActive(true);
        SetShown(stage.lightAboveWinner, true);
        std::vector others{KTEEmotions::Angry, KTEEmotions::Normal, KTEEmotions::Sad, KTEEmotions::Surprise};
        for (auto* shown : Stages()) {
            auto* person = PersonOn(*shown);
            auto mood = shown == &stage ? KTEEmotions::Laugh : OneOf(others);
            std::erase(others, mood);
            if (auto face = person ? person->Face() : nullptr) face->Express(mood);
        }
        auto* person = PersonOn(stage);
        if (!person) return;
        auto& places = person->socketData;
        if (!places.accesory->Active()) places.neck->DiscardAll();  // a cape would cover the prize
        Give(flowerBouquetClickSpawner, places.leftHand);
        Give(trophyClickSpawner, places.rightHand);
        Give(crownClickSpawner, places.hat);
        Give(person->gender == CharacterGender::Female ? ribbonClickSpawnerFemale : ribbonClickSpawnerMale,
             places.accesory);
    }

    void Give(const Ref<KTClickSpawner>& spawner, const Ref<KTSocket>& place) {
        if (!spawner || !place) return;
        place->DiscardAll();
        if (!spawner->GenerateNewItem()) return;
        auto prize = spawner->SpawnedDraggable();
        place->Receive(prize);
        Effect(prize->Below<KTEInstantiateParticleSystem>()).Play();
    }

    // Fades the room's music out for the contest, and in again after it. The music has its normal volume when a player
    // next enters the room.
    void FadeMusic(bool in) {
        auto room = Above<KTRoom>();
        auto source = room->Get<AudioSource>();
        fade.Stop();
        const float before = source->volume;
        const float after = in ? room->backgroundAudioInterpolation.Volume() : 0;
        fade = StartRoutine(Over(kMusicFades, [=](float part) {
            if (room->IsInThisRoom()) source->volume = Lerp(before, after, part);
        }));
    }

    void HandleEnd() {
        contest.Stop();
        if (IsRoomShown()) FadeMusic(true);
        for (auto* stage : Stages()) {
            if (auto there = stage->characterHolderSocket->FirstChild())
                resting.push_back({there, Time::Now() + characterCooldownTime});
        }
        Tidy();
        CheckContestAvailability();
        After(characterCooldownTime + 0.1f, &Self::ShowRested);
    }

    void Tidy() {
        for (auto* sound : {&counting, &music, &smoke, &confetti}) sound->Stop();
        for (auto* stage : Stages()) {
            Tween::Stop(stage->stageGameObject);
            stage->stageGameObject->transform->SetPosition(stage->bottomPosition.Target()->transform->Position());
            stage->lightUnderWinner->SetActive(false);
            SetShown(stage->lightAboveWinner, false);
            for (auto* effect : {&stage->confettiParticle, &stage->smokeParticle})
                Effect(effect->GetTarget<KTEInstantiateParticleSystem>()).Stop();
        }
        for (auto* board : Boards()) {
            Write(*board, "???");
            if (auto screen = board->boardBackground.GetTarget<SpriteRenderer>())
                screen->SetSprite(defaultScreenSprite);
        }
        if (auto boards = scoreCanvas.Target()) {
            Tween::Stop(boards);
            boards->transform->SetLocalPosition(scoreCanvasOriginalPos);
            boards->SetActive(false);
        }
        SetShown(goToHallwayButton, true);
        SetShown(inputDisabler, false);
    }

    static constexpr float kBoardsHeight = 3;
    MiniGame shell;
    RoutineHandle contest, fade;
    std::vector<Rest> resting;
    OwnSound counting, music, smoke, confetti;
};
DESCRIBE(KTCBeautyContestStageContestManager::Stage, stageGameObject, lightUnderWinner, lightAboveWinner,
         bottomPosition, topPosition, confettiParticle, smokeParticle, characterHolderSocket);
DESCRIBE(KTCBeautyContestStageContestManager::ScoreBoard, scoreText, boardBackground);
DESCRIBE(KTCBeautyContestStageContestManager, playButton1, playButton2, scoreCalculateTime,
         stageAndScoreBoardMovingDuration, characterCooldownTime, floorsToClear, clearedItemsTargetLeft,
         clearedItemsTargetRight, stageLeft, stageMiddle, stageRight, inputDisabler, scoreCanvas, goToHallwayButton,
         scoreCanvasOriginalPos, scoreBoardLeft, scoreBoardMiddle, scoreBoardRight, defaultScreenSprite,
         winnerScreenSprite, goldStageSprite, silverStageSprite, flowerBouquetClickSpawner, trophyClickSpawner,
         crownClickSpawner, ribbonClickSpawnerMale, ribbonClickSpawnerFemale, applauseSound, applauseSoundVolume,
         scoreCountingSound, scoreCountingSoundVolume, winMusicSound, winMusicSoundVolume, smokeSound, smokeSoundVolume,
         confettiSound, confettiSoundVolume);

// The elevator between the stage and the prop room. Its button opens it, and then sends the people inside to the other
// floor. The arrow also takes the camera there. The cabin comes back empty. When it opens again, the people are back.
class KTCBeautyContestElevator : public Elevator {
    COMPONENT(KTCBeautyContestElevator, Elevator)
    RComponent rButton, rRide;     // calls the elevator; rides to the other floor
    RComponent other;              // the elevator there
    RComponent rElevatorContents;  // the cabin's floor, which both elevators share
    Ref<Transform> place, gate;    // the place of that floor; the gate that slides away
    Vector2 away;                  // from here to the elevator's place during a ride
    Ref<AudioClip> sound;

    void Awake() override { home = transform->LocalPosition(); }
    void RoomShown(bool shown) override {
        if (!shown) StayHome();
    }

    void BeforeSave() override { StayHome(); }
    void WhenLoaded() override {
        Listen(rButton.GetTarget<KTClickableObject>()->OnPointerDown, &Self::HandleCalled);
        Listen(rRide.GetTarget<KTClickableObject>()->OnPointerDown, &Self::HandleRide);
        Super::WhenLoaded();
    }

  private:
    Transform* CabinFloor() const override {
        return rElevatorContents.IsAssigned() ? rElevatorContents.target->transform : nullptr;
    }

    Transform* Place() const override { return place; }
    float Departure() const override { return kGate + kRide; }
    void MoveDoors(bool open) override {
        Tween::ScaleTo(gate, OnlyY(open ? 0.05f : 1), kGate).Local().Ease(Ease::InOutSine);
        rRide.target->gameObject->SetActive(open);
    }

    void HandleCalled() {
        if (IsOpen()) {
            HandleRide();
            return;
        }
        PlaySoundHere(sound);
        Open();
    }

    void HandleRide() {
        if (!IsOpen()) return;
        PlaySoundHere(sound);
        RideTo(other.GetTarget<KTCBeautyContestElevator>().get());
        After(kGate, &Self::Leave);
    }

    void Leave() {
        if (IsOpen()) return;  // somebody has opened it again
        Tween::MoveTo(this, Along(home + away), kRide).Local().Ease(Ease::InSine);
        After(kRide + kAway, &Self::Come);
        if (auto there = other.GetTarget<KTCBeautyContestElevator>()) there->Come();
    }

    void Come() {
        SetLocalPosition(home + away);
        Tween::MoveTo(this, Along(home), kRide).Local().Ease(Ease::OutSine);
    }

    void StayHome() {
        CancelAfter(&Self::Leave);
        CancelAfter(&Self::Come);  // nobody sees it now
        Tween::Stop(this);
        SetLocalPosition(home);
    }

    static constexpr float kGate = 0.3f, kRide = 0.6f, kAway = 1.5f;  // seconds
    Vector2 home;
};
DESCRIBE(KTCBeautyContestElevator, rButton, rRide, other, rElevatorContents, place, gate, away, sound)
.NotSaved();

}  // namespace
