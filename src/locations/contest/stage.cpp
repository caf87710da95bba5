/*
 * Runs a contest from the moment three people stand on the stages until everything is back in
 * place. CheckContestAvailability is the gate: changes on the stages, the play buttons and
 * entering the room lead to it, and it plans StartContest. This begins the mini game and the
 * routine RunContest, which plays all steps in order. When the routine is over, Update ends the
 * mini game, and HandleEnd cleans up, just as it does when a contest is broken off. The handles
 * miniGame and contest together tell whether a contest runs, has finished or was broken off.
 */
#include <array>

#include "behaviours/characters/character.h"
#include "behaviours/characters/emotions.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/mini_game.h"
#include "behaviours/toolkit/missing_sound.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/game/rooms.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/draw/written.h"
#include "engine/math/random.h"
#include "engine/ui/rect_transform.h"

// The contest, in which three people stand on stages and one wins.
namespace {

// The contest begins two seconds after the third person has stepped onto a stage. Three boards count the scores. The
// winner is lifted, and gets a crown, a cup, flowers and confetti. Then these three people can't compete for a while.
class KTCBeautyContestStageContestManager : public KTBehaviour {
    COMPONENT(KTCBeautyContestStageContestManager, KTBehaviour)
    struct Stage {
        // The socket, the stage object and the lower place are used without a check, so each stage
        // needs them. The two places are read in the world, and only the winner's stage goes up to
        // the top one.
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
    RComponent playButton1, playButton2;  // they start a new contest when nobody on the stages has to rest
    bool playEndsRest = false;            // they also start it for people who still rest
    // All in seconds. The score time is for one board, and the boards count one after another, so
    // three boards take 4.5 seconds by default.
    float scoreCalculateTime = 1.5f, stageAndScoreBoardMovingDuration = 1, characterCooldownTime = 20;
    List<Ref<Transform>> floorsToClear;
    bool clearsSideways = false;  // things keep their height on the way to the side; false: they go to the target's
    RGameObject clearedItemsTargetLeft, clearedItemsTargetRight;
    Stage stageLeft, stageMiddle, stageRight;
    RGameObject inputDisabler;  // covers everything during a contest, so that fingers reach nothing
    RGameObject scoreCanvas, goToHallwayButton;
    Vector3 scoreCanvasOriginalPos;  // in the world for a canvas, otherwise relative to its parent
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

    // The sounds are made once and kept. Counting, smoke and confetti are loops, so something must
    // stop them; TidyStages does so in any case. Music and applause aren't stopped after a full
    // contest.
    void Start() override {
        for (auto& sound : {applauseSound, scoreCountingSound, winMusicSound, smokeSound, confettiSound})
            WarnIfMissing(sound, *this);
        counting = LoopSound(scoreCountingSound, scoreCountingSoundVolume);
        smoke = LoopSound(smokeSound, smokeSoundVolume);
        confetti = LoopSound(confettiSound, confettiSoundVolume);
        music = KeepSound(winMusicSound, winMusicSoundVolume);
        applause = KeepSound(applauseSound, applauseSoundVolume);
    }

    // A missing play button is only logged, as the contest also starts without it. TidyStages
    // comes last and puts stages, lights and boards at rest, whatever state they were loaded in.
    void WhenLoaded() override {
        for (auto* stage : Stages()) {
            Listen(stage->characterHolderSocket->OnReceivedObject, &Self::CheckContestAvailability);
            Listen(stage->characterHolderSocket->OnRemovedObject, &Self::CheckContestAvailability);
        }
        if (!ListenTo(playButton1)) LogInfo("PLAYBUTTON 1 MISSING");
        if (!ListenTo(playButton2)) LogInfo("PLAYBUTTON 2 MISSING");
        TidyStages();
    }

    // Needed for people who are already on the stages when the player enters, since no contest is
    // planned while the room isn't shown.
    void OnRoomShownOrHidden(bool shown) override {
        if (shown) CheckContestAvailability();
    }

    void WhenPaused() override {  // after it, nobody has to rest
        // Must come before the list is cleared: ending a contest calls HandleEnd, which puts the
        // people on the stages into that list.
        miniGame.End();
        resting.clear();
        ShowRested();
    }

    // This is also the normal way a contest ends. StartContest sets both handles in one call, so a
    // mini game without a running routine means that the routine is over.
    void Update() override {
        if (miniGame && !contest) miniGame.End();  // also after an error: nobody may be locked out
    }

  private:
    static constexpr float kGetReady = 2, kClear = 1.5f, kApplause = 4, kMusicFades = 2;
    // Holds everybody who was on a stage at the end of a contest, not just the winner. The time is
    // on the clock of Time::Now.
    struct RestingWinner {
        Ref<KTDraggableObject> person;
        double until;
    };

    // Stages and boards come in the same order, left, middle, right. RunContest relies on it: one
    // index stands for a score, its board and its stage.
    std::array<Stage*, 3> Stages() { return {&stageLeft, &stageMiddle, &stageRight}; }
    std::array<ScoreBoard*, 3> Boards() { return {&scoreBoardLeft, &scoreBoardMiddle, &scoreBoardRight}; }
    static KTECharacterController* PersonOn(const Stage& stage) {
        auto person = stage.characterHolderSocket->FirstChild();
        return GetFrom<KTECharacterController>(person).get();
    }

    // Compares the person, not the stage, so someone who has to rest can't get round it by
    // changing stages.
    bool IsResting(const Stage& stage) const {
        auto person = stage.characterHolderSocket->FirstChild();
        return person && std::ranges::any_of(resting, [&](auto& rest) { return rest.person == person; });
    }

    bool ListenTo(const RComponent& playButton) {
        auto clickable = playButton.GetTarget<KTClickableObject>();
        if (clickable) Listen(clickable->OnPointerDown, &Self::HandlePlay);
        return clickable;
    }

    // Ending comes first, because HandleEnd makes the people rest, and only then can playEndsRest
    // free them. If it's off, a contest broken off here doesn't start again at once. Empty stages
    // jump a little to show where somebody is missing.
    void HandlePlay() {
        miniGame.End();
        if (playEndsRest) resting.clear();
        CheckContestAvailability();
        for (auto* stage : Stages()) {
            bool isEmpty = !PersonOn(*stage);
            if (isEmpty) Tween::PunchScale(stage->stageGameObject, {0.15f, 0.3f}, 0.5f);
        }
    }

    void CheckContestAvailability() {
        // Each change starts the wait anew. If the third person arrives, leaves after 1 second and
        // is back at 1.5, the contest begins at 3.5 seconds.
        CancelAfter(&Self::StartContest);
        ShowRested();
        for (auto* stage : Stages()) {
            if (!PersonOn(*stage)) {  // without three there is no contest
                miniGame.End();
                return;
            }
            // Somebody who rests only prevents a new start, while an empty stage above also ends a
            // contest that is running.
            if (IsResting(*stage)) return;
        }
        if (!miniGame && IsRoomShown()) After(kGetReady, &Self::StartContest);
    }

    // Forgets those whose time is over or who no longer exist, then paints the stages: silver
    // below a person who rests, gold for the others, including empty ones.
    void ShowRested() {
        std::erase_if(resting, [](auto& rest) { return !rest.person || rest.until <= Time::Now(); });
        for (auto* stage : Stages())
            ShowSprite(stage->stageGameObject->Get<SpriteRenderer>(),
                       IsResting(*stage) ? silverStageSprite : goldStageSprite);
    }

    void StartContest() {
        // Checked again, since the player may have left the room during the two seconds. Whether
        // three people are there needs no check: a change on a stage would have cancelled this
        // call.
        if (miniGame || !IsRoomShown()) return;
        miniGame.Begin(this, &Self::HandleEnd);
        miniGame.LookAt(stageMiddle.characterHolderSocket);
        SetShown(goToHallwayButton, false);
        SetShown(inputDisabler, true);
        contest = StartRoutine(RunContest());
        // The volume is noted only when no fade is running. Halfway through a fade from 0 to 0.8
        // it would read 0.4, and the room's music would stay that quiet from then on.
        if (auto* source = Music(); source && !fade) usualMusicVolume = source->volume;
        FadeMusicTo(0);
    }

    // The whole show in order, about 15.5 seconds with the default times. It can be stopped at
    // each wait, so it leaves the cleaning up to HandleEnd and TidyStages.
    Routine RunContest() {
        auto cleared = ClearFloors();
        co_await Seconds(kClear);
        for (auto& thing : cleared)
            if (thing && !thing->IsMoving()) thing->BeginDrop();  // its floor may be as small as a stage
        RaiseBoards();
        co_await Seconds(stageAndScoreBoardMovingDuration);
        // The result is fixed before the counting begins; the numbers that run on the boards have
        // no influence on it.
        auto scores = DrawScores();
        counting.Play();
        for (size_t i = 0; i < scores.size(); ++i) co_await Count(*Boards()[i], scores[i]);
        counting.Stop();
        co_await Seconds(0.5f);
        // The distance from the start of the list is the index of the winner. For 412, 87 and 903
        // it's 2, the right stage.
        auto winner = size_t(std::ranges::max_element(scores) - scores.begin());
        CrownWinner(winner);
        co_await Seconds(1);
        LiftWinner(*Stages()[winner]);
        co_await Seconds(stageAndScoreBoardMovingDuration + kApplause);
        LowerWinner(*Stages()[winner]);
        LowerBoards();
        co_await Seconds(stageAndScoreBoardMovingDuration);
        // The fade takes 2 seconds but the routine waits only 1 more. HandleEnd then starts a new
        // fade from the volume reached so far, so there is no jump.
        FadeMusicTo(usualMusicVolume);
        co_await Seconds(1);
    }

    static int RandomScore() { return 1 + Random::Index(999); }
    static List<int> DrawScores() {  // three different ones, so that only one person wins
        List<int> scores;
        // A number that was already drawn is thrown away and drawn again: 500, 500, 20, 731 gives
        // 500, 20, 731.
        while (scores.size() < 3) {
            int score = RandomScore();
            if (!IsListed(scores, score)) scores.push_back(score);
        }
        return scores;
    }

    // Shows a new random number in each frame until the time is over, then the real score. The
    // board is taken by value, so the routine has its own copy across its waits.
    Routine Count(ScoreBoard board, int score) {
        for (float time = 0; time < scoreCalculateTime; time += Time::Delta()) {
            WriteScore(board, std::to_string(RandomScore()));
            co_await NextFrame();
        }
        WriteScore(board, std::to_string(score));
    }

    // Slides the people and things in front of the stages to the sides, each to the place with the most room.
    List<Ref<KTDraggableObject>> ClearFloors() {
        // Works in two passes. The first finds out which things are in the way and which places
        // are taken by things that stay; only then can the second choose places. The raw pointers
        // live just within this call. The caller waits before it uses the result, so it gets
        // references that it can test.
        float middle = stageMiddle.characterHolderSocket->WorldPosition().x;
        List<float> takenPlaces;
        List<std::pair<KTDraggableObject*, Vector2>> inTheWay;  // each with the place where its side begins
        for (auto& floor : floorsToClear) {
            for (int i = 0; floor && i < floor->ChildCount(); ++i) {
                auto thing = floor->Child(i)->gameObject->Get<KTDraggableObject>();
                if (!thing || thing->IsMoving()) continue;
                float from = thing->WorldPosition().x;
                bool goesLeft = from < middle && clearedItemsTargetLeft.IsAssigned();
                auto& target = goesLeft ? clearedItemsTargetLeft : clearedItemsTargetRight;
                // Without a target the side is the middle itself. Then no distance is smaller than
                // 0, and the thing stays and counts as a taken place.
                Vector2 side =
                    target.IsAssigned() ? Vector2(target.Target()->transform->Position()) : Vector2(middle, 0);
                // With the middle at 0 and the side at 5, a thing at 3 has to go, while one at 6
                // stays where it is.
                if (std::abs(from - middle) < std::abs(side.x - middle))
                    inTheWay.emplace_back(thing.get(), side);
                else
                    takenPlaces.push_back(from);
            }
        }
        List<Ref<KTDraggableObject>> cleared;
        for (auto& [thing, side] : inTheWay) {
            float place = RoomiestPlace(side.x, side.x - middle, takenPlaces);
            // Counts at once as taken, so that the next thing doesn't go to the same place.
            takenPlaces.push_back(place);
            Tween::MoveTo(thing, clearsSideways ? OnlyX(place) : TweenGoal(place, side.y), kClear);
            cleared.push_back(thing);
        }
        return cleared;
    }

    // The x beside `side` that is farthest from all taken places. The sign of outwards is the direction of the search.
    static float RoomiestPlace(float side, float outwards, const List<float>& takenPlaces) {
        // Tries places in small steps outwards and keeps the one whose nearest neighbour is
        // farthest. With the side at 5 and things at 5 and 8, it finds 6.5, with 1.5 of room on
        // both sides. Equal room keeps the earlier place, so with nothing taken the result is the
        // side itself.
        constexpr float kSideWidth = 3.6f, kStep = 0.1f;  // as far as the room is seen
        float roomiest = side, mostRoom = -1;
        for (float beside = 0; beside < kSideWidth; beside += kStep) {
            float place = side + std::copysign(beside, outwards);
            float room = kSideWidth;
            for (float taken : takenPlaces) room = std::min(room, std::abs(taken - place));
            if (room > mostRoom) {
                roomiest = place;
                mostRoom = room;
            }
        }
        return roomiest;
    }

    void WriteScore(const ScoreBoard& board, const std::string& score) {
        if (auto text = board.scoreText.GetTarget<IText>()) text->SetText(score);
    }

    // The boards may be a canvas. Null: they are pictures, and grow while they rise, so that they cover no face.
    RectTransform* Canvas() const { return As<RectTransform>(scoreCanvas.Target()->transform); }

    // The object must be active before it moves. Pictures start from scale 0 each time, which is
    // why PutBoardsBack needn't restore their scale. A canvas rises by its own height, pictures by
    // a fixed distance.
    void RaiseBoards() {
        auto boards = scoreCanvas.Target();
        boards->SetActive(true);
        if (!Canvas()) {
            boards->transform->SetLocalScale({});
            Tween::ScaleTo(boards, {1, 1}, stageAndScoreBoardMovingDuration).Ease(Ease::InCubic);
        }
        constexpr float kPicturesRise = 3;
        MoveBoards(Canvas() ? Canvas()->Size().y : kPicturesRise);
    }

    void LowerBoards() {
        if (!Canvas())
            Tween::ScaleTo(scoreCanvas.Target(), Vector2(), stageAndScoreBoardMovingDuration).Ease(Ease::OutCubic);
        MoveBoards(0);
    }

    // The goal is measured from the original position, not from the present one, so 0 always means
    // home. The motion must be local or in the world to match how that position is stored.
    void MoveBoards(float up) {
        auto motion =
            Tween::MoveTo(scoreCanvas.Target(), OnlyY(scoreCanvasOriginalPos.y + up), stageAndScoreBoardMovingDuration);
        motion.Ease(Ease::InOutSine);
        if (!Canvas()) motion.Local();
    }

    void PutBoardsBack() {
        auto boards = scoreCanvas.Target();
        if (!boards) return;
        // Without this, a contest broken off while the boards move would let the motion carry them
        // away again after they're put back.
        Tween::Stop(boards);
        if (Canvas())
            boards->transform->SetPosition(scoreCanvasOriginalPos);
        else
            boards->transform->SetLocalPosition(scoreCanvasOriginalPos);
        boards->SetActive(false);
    }

    void LiftWinner(const Stage& stage) {
        MoveStage(stage, stage.topPosition);
        smoke.Play();
        confetti.Play();
        applause.Play();
        music.Play();
    }

    // Stops the loops and effects but leaves applause and music, which may sound on after the
    // stage is down.
    void LowerWinner(const Stage& stage) {
        MoveStage(stage, stage.bottomPosition);
        smoke.Stop();
        confetti.Stop();
        SetCelebrating(stage, false);
    }

    void MoveStage(const Stage& stage, const RGameObject& place) {  // gently, so that nobody seems to fall off
        Tween::MoveTo(stage.stageGameObject, TweenGoal(Vector2(place.Target()->transform->Position())),
                      stageAndScoreBoardMovingDuration)
            .Ease(Ease::InOutSine);
    }

    static void SetCelebrating(const Stage& stage, bool on) {
        for (auto* effect : {&stage.confettiParticle, &stage.smokeParticle})
            Effect(effect->GetTarget<KTEInstantiateParticleSystem>()).PlayOrStop(on);
    }

    static void SetLit(const Stage& stage, bool on) {
        SetShown(stage.lightUnderWinner, on);
        SetShown(stage.lightAboveWinner, on);
    }

    void CrownWinner(size_t winner) {
        ShowSprite(Boards()[winner]->boardBackground.GetTarget<SpriteRenderer>(), winnerScreenSprite);
        auto& winnerStage = *Stages()[winner];
        SetLit(winnerStage, true);
        SetCelebrating(winnerStage, true);
        // Four moods for two losers. Each mood used is taken out of the list, so the losers never
        // look alike. The winner's mood isn't in the list, so erasing it changes nothing.
        List losersMoods{KTEEmotions::Angry, KTEEmotions::Normal, KTEEmotions::Sad, KTEEmotions::Surprise};
        for (auto* stage : Stages()) {
            auto* person = PersonOn(*stage);
            auto mood = stage == &winnerStage ? KTEEmotions::Laugh : RandomOf(losersMoods);
            std::erase(losersMoods, mood);
            if (auto face = person ? person->Face() : nullptr) face->Express(mood);
        }
        auto* person = PersonOn(winnerStage);
        // Light, board and faces are done by now; only the prizes need a person.
        if (!person) return;
        auto& places = person->socketData;
        bool isCovered = places.accesory && places.neck && !places.accesory->Active();
        if (isCovered) places.neck->DiscardAll();  // a cape would cover the prize
        GivePrize(flowerBouquetClickSpawner, places.leftHand);
        GivePrize(trophyClickSpawner, places.rightHand);
        GivePrize(crownClickSpawner, places.hat);
        GivePrize(person->gender == CharacterGender::Female ? ribbonClickSpawnerFemale : ribbonClickSpawnerMale,
                  places.accesory);
    }

    // The prize replaces whatever the socket holds. If the spawner gives nothing, the oldest prize
    // of its kind is taken back and the spawner gets a second try. If that fails too, this prize
    // is left out.
    void GivePrize(const Ref<KTClickSpawner>& spawner, const Ref<KTSocket>& socket) {
        if (!spawner || !socket) return;
        socket->DiscardAll();
        if (!spawner->GenerateNewItem() && !(TakeBackPrize(*spawner) && spawner->GenerateNewItem())) return;
        auto prize = spawner->SpawnedDraggable();
        wonPrizes.push_back(prize);
        socket->Receive(prize);
        if (NameContains(socket, "accesory", Letters::AnyCase)) prize->SetLocalRotation(0);
        if (spawner == trophyClickSpawner) Effect(prize->Within<KTEInstantiateParticleSystem>()).Play();
    }

    // When no prize of this kind is left, the one that was won first goes to the new winner.
    bool TakeBackPrize(const KTClickSpawner& spawner) {
        // The list is in the order of winning, so the first match is the oldest. Prizes that no
        // longer exist are passed over.
        auto first = std::ranges::find_if(
            wonPrizes, [&](auto& prize) { return prize && IsListed(spawner.prefabsToSpawn, prize->IdentifierID()); });
        if (first == wonPrizes.end()) return false;
        // Copied before the erase, which makes the iterator invalid. The prize leaves its socket
        // before it's destroyed.
        auto prize = *first;
        wonPrizes.erase(first);
        prize->LeaveSocket();
        prize->DestroyMe();
        return true;
    }

    // Takes the first sound source of the room that has a clip. Null without a room or such a
    // source; then there is nothing to fade.
    AudioSource* Music() const {
        auto room = Above<KTRoom>();
        if (!room) return nullptr;
        auto sources = room->gameObject->GetAll<AudioSource>();
        auto music = std::ranges::find_if(sources, [](auto* source) { return bool(source->clip); });
        return music == sources.end() ? nullptr : *music;
    }

    // Fades the room's music out for the contest, and in again after it. The music has its normal volume when a player
    // next enters the room.
    void FadeMusicTo(float volume) {
        auto room = Above<KTRoom>();
        Ref<AudioSource> source = Music();
        // The earlier fade must stop first, or two would write the volume in turn. The new one
        // starts at the present volume: from 0.8 to 0, a quarter of the way gives 0.6.
        fade.Stop();
        if (!source) return;
        float before = source->volume;
        fade = StartRoutine(Over(kMusicFades, [=](float part) {
            // Once the player is in another room, the fade no longer touches the volume.
            if (room->IsInThisRoom()) source->volume = Lerp(before, volume, part);
        }));
    }

    void HandleEnd() {
        // After a full contest the routine is over and this is false. It has to be asked before
        // the routine is stopped below.
        if (contest) {  // it was broken off; otherwise both are heard to their end
            applause.Stop();
            music.Stop();
        }
        contest.Stop();
        if (IsRoomShown()) FadeMusicTo(usualMusicVolume);
        for (auto* stage : Stages()) {
            if (auto person = stage->characterHolderSocket->FirstChild())
                resting.push_back({person, Time::Now() + characterCooldownTime});
        }
        TidyStages();
        // Comes after the people were added to the resting list, so it paints their stages silver
        // and plans no new contest for them.
        CheckContestAvailability();
        // The extra 0.1 makes sure that the time is really over when the list is checked. This
        // only paints the stages; a new contest still needs a button, a change on a stage or a
        // return to the room.
        After(characterCooldownTime + 0.1f, &Self::ShowRested);
    }

    // Sets everything directly, without motion, so it works from each point of a contest and also
    // when none has run. Applause and music are left out, since they may still be heard after a
    // full contest.
    void TidyStages() {
        SetShown(goToHallwayButton, true);
        SetShown(inputDisabler, false);
        for (auto* sound : {&counting, &smoke, &confetti}) sound->Stop();
        for (auto* stage : Stages()) {
            // The stage may still be on its way up or down, and its motion would undo the position
            // set next.
            Tween::Stop(stage->stageGameObject);
            stage->stageGameObject->transform->SetPosition(stage->bottomPosition.Target()->transform->Position());
            SetLit(*stage, false);
            SetCelebrating(*stage, false);
        }
        for (auto* board : Boards()) {
            WriteScore(*board, "???");
            ShowSprite(board->boardBackground.GetTarget<SpriteRenderer>(), defaultScreenSprite);
        }
        PutBoardsBack();
    }

    MiniGame miniGame;
    // Noted at the start of a contest, and the goal when the music fades in again.
    float usualMusicVolume = 1;
    RoutineHandle contest, fade;
    List<RestingWinner> resting;
    List<Ref<KTDraggableObject>> wonPrizes;  // the oldest first
    OwnSound counting, applause, music, smoke, confetti;
};
DESCRIBE(KTCBeautyContestStageContestManager::Stage, stageGameObject, lightUnderWinner, lightAboveWinner,
         bottomPosition, topPosition, confettiParticle, smokeParticle, characterHolderSocket);
DESCRIBE(KTCBeautyContestStageContestManager::ScoreBoard, scoreText, boardBackground);
DESCRIBE(KTCBeautyContestStageContestManager, playButton1, playButton2, playEndsRest, scoreCalculateTime,
         stageAndScoreBoardMovingDuration, characterCooldownTime, floorsToClear, clearsSideways, clearedItemsTargetLeft,
         clearedItemsTargetRight, stageLeft, stageMiddle, stageRight, inputDisabler, scoreCanvas, goToHallwayButton,
         scoreCanvasOriginalPos, scoreBoardLeft, scoreBoardMiddle, scoreBoardRight, defaultScreenSprite,
         winnerScreenSprite, goldStageSprite, silverStageSprite, flowerBouquetClickSpawner, trophyClickSpawner,
         crownClickSpawner, ribbonClickSpawnerMale, ribbonClickSpawnerFemale, applauseSound, applauseSoundVolume,
         scoreCountingSound, scoreCountingSoundVolume, winMusicSound, winMusicSoundVolume, smokeSound, smokeSoundVolume,
         confettiSound, confettiSoundVolume)
    .ContentOnly({"playEndsRest", "clearsSideways"});

}  // namespace
