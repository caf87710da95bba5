/*
 * Runs a game against the clock together with its displays. StartGame clears the points, hides
 * both screens, begins the mini game and starts the timer. While it runs, points and seconds go to
 * their displays, either at once or as flying texts that count on landing. A timer that runs out
 * sends onTimerFinish, which calls StopGame. The end of the mini game leads to HandleEnd, which
 * stops the timer, reads the points and hands them to the high score and the prize.
 */
#include "locations/amusement/score_game.h"

#include <sstream>

#include "core/game/rooms.h"
#include "core/game/sound_manager.h"
#include "core/objects/camera_manager.h"
#include "engine/animate/tween.h"
#include "engine/draw/colored.h"

DESCRIBE(KTCVimble1Transaction, transactionTemplate, transactionInstanceParent, transactionSpeed, easeType, useColors,
         positiveValueColor, negativeValueColor, textField, defaultText)
    .NotSaved();
DESCRIBE(KTCVimble1Points, afterText, game).NotSaved().Ignores({"tranzactions"});
DESCRIBE(KTCVimble1Timer).NotSaved();
METHODS(KTCVimble1Timer, StartTimer, StopTimer, FinishTimer);
EVENTS(KTCVimble1Timer, onTimerFinish);
DESCRIBE(KTCVimble1HighScore, textField, rDataHolder, instantiateParticleSystem).NotSaved().Needs<KTEDataHolder>();
METHODS(KTCVimble1HighScore, ResetHighScore);
DESCRIBE(KTCVimble1Game::Sound, clip, is3D, target).Ignores({"lockController"});
DESCRIBE(KTCVimble1Game::Sounds, score, gameOver);
METHODS(KTCVimble1Game, StartGame, StopGame, ResetPoints, AddPoint, AddTime);
EVENTS(KTCVimble1Game, OnStartGame, OnStopGame);
DESCRIBE(KTCVimble1Game, playScreen, resetScreen, playButtons, ticketButtons, timer, gameDuration, points, highScore,
         prize, animations, sounds)
    .NotSaved()
    .NotInContent("games are made of it")
    .Ignores({"room"});  // a game knows the room in which it stands

// ---- the displays

void KTCVimble1Transaction::ShowText(const std::string& text) {
    if (textField) textField->SetText(text);
}

void KTCVimble1Transaction::Add(int value, std::optional<Vector2> from) {
    if (!transactionTemplate || !from) {
        Add(value);
        return;
    }
    auto* flying = Instantiate(transactionTemplate.get(), transactionInstanceParent.get());
    flying->hideFlags |= GameObject::DontSave;
    flying->transform->SetPosition(Vector3(*from, 0));
    // A negative number brings its own sign, so 5 flies as "+5" and -3 as "-3".
    if (auto text = flying->Get<IText>()) text->SetText((value < 0 ? "" : "+") + std::to_string(value));
    auto colored = useColors ? flying->Get<IColored>() : nullptr;
    if (colored) colored->SetColor(value < 0 ? negativeValueColor : positiveValueColor);
    Ref<GameObject> copy = flying;
    // The value counts after two steps, the flight and then the shrinking at twice the speed.
    // Until then CurrentPoints and the timer don't know of it.
    Tween::MoveTo(flying, WorldPosition()).Speed(transactionSpeed).Ease(easeType).Then(this, [this, copy, value] {
        Tween::ScaleTo(copy, {0, 0}).Speed(2 * transactionSpeed).Ease(easeType).Then(this, [this, copy, value] {
            Add(value);
            Destroy(copy);
        });
    });
}

void KTCVimble1Points::Add(int value) {
    // Drops a number that lands when the game is already over. Without a game set, points count at
    // any time.
    if (game && !game->IsPlaying()) return;
    ShowText(std::to_string(currentPoints += value) + afterText);
}

void KTCVimble1Points::Reset() {
    currentPoints = 0;
    ShowText(defaultText);
}

void KTCVimble1Timer::StartTimer(float time) {
    // A second start during a count is ignored, and the time that is left stays as it is.
    if (!counterRoutine) counterRoutine = StartRoutine(StartCount(time));
}

void KTCVimble1Timer::StopTimer() {
    if (!counterRoutine) return;
    Tween::Stop(this, "scale");  // content may let the last seconds throb
    FinishTimer();
}

void KTCVimble1Timer::FinishTimer() {
    // The count stops before the event goes out, because the event leads through StopGame to
    // HandleEnd, which calls StopTimer again.
    counterRoutine.Stop();
    ShowText(defaultText);
    onTimerFinish(this);
}

void KTCVimble1Timer::Add(int value) {
    // Seconds that land after the count has ended are dropped.
    if (!counterRoutine) return;
    // A deduction can't go below 0. With 3 seconds left, -5 gives 0, and the count ends when its
    // current one-second wait is over.
    currentTime = std::max(currentTime + float(value), 0.f);
    ShowTime();
}

// The stream writes 29 as "29", where std::to_string would give "29.000000".
void KTCVimble1Timer::ShowTime() { ShowText((std::ostringstream() << currentTime).str()); }

Routine KTCVimble1Timer::StartCount(float time) {
    for (currentTime = time; currentTime > 0;) {
        // Counts down before it shows and waits. With 30 the display begins at 29, reaches 0 after
        // 29 seconds, and the game ends one second later.
        --currentTime;
        ShowTime();
        co_await Seconds(1);
    }
    FinishTimer();
}

Ref<KTEDataHolder> KTCVimble1HighScore::DataHolder() const {
    auto other = rDataHolder.GetTarget<KTEDataHolder>();
    return other ? other : Get<KTEDataHolder>();
}

void KTCVimble1HighScore::ShowScore(int score) {
    highScore = score;
    if (textField) textField->SetText(std::to_string(score));
}

void KTCVimble1HighScore::UpdateHighScore(int value) {
    // An equal score is no record: with 40 shown, 40 changes nothing, but 41 is shown and stored.
    if (value <= highScore) return;
    ShowScore(value);
    DataHolder()->ints = value;
    instantiateParticleSystem.Play();
}

void KTCVimble1HighScore::ResetHighScore() { ShowScore(0); }

// ---- the game

void KTCVimble1Game::WhenLoaded() {
    for (auto& button : playButtons)
        if (button) Listen(button->OnPointerDown, &Self::HandlePlayButton);
    for (auto& button : ticketButtons)
        if (button) Listen(button->OnPointerDown, &Self::HandleTicketButton);
    if (timer) Listen(timer->onTimerFinish, &Self::StopGame);
}

void KTCVimble1Game::OnRoomShownOrHidden(bool shown) {
    if (!shown) return;
    // Whoever comes back between games sees the play screen again, even if the last game left the
    // reset screen.
    if (!IsPlaying()) ShowOnlyScreen(playScreen);
    auto room = Above<KTRoom>();
    if (!room) return;
    auto sources = room->gameObject->GetAll<AudioSource>();
    auto music = std::ranges::find_if(sources, [](auto* source) { return bool(source->clip); });
    if (music != sources.end()) (*music)->Play();  // the music begins again when the player comes in
}

void KTCVimble1Game::ShowOnlyScreen(const Ref<GameObject>& shown) {
    for (auto& screen : {playScreen, resetScreen}) SetShown(screen, screen == shown);
}

void KTCVimble1Game::StartGame() {
    // A press during a game must not clear the points.
    if (IsPlaying()) return;
    ResetPoints();
    ShowOnlyScreen(nullptr);
    miniGame.Begin(this, &KTCVimble1Game::HandleEnd);
    MoveCameraHere();
    if (timer) timer->StartTimer(gameDuration);
    for (auto& animation : animations)
        if (animation) animation->PlayDefaultState();
    HandleStart();
    OnStartGame(this);
}

void KTCVimble1Game::Play(const Sound& sound) {
    auto* source = sound.target ? sound.target.get() : transform;
    KTSoundManager::Instance()->Play(sound.clip, 1, {.source = sound.is3D ? source : nullptr});
}

// The camera moves to the game, but not beyond the ends of the room.
void KTCVimble1Game::MoveCameraHere() const {
    auto& cameras = KTCameraManager::Instance();
    auto room = cameras->CurrentRoom();
    if (!room) return;
    room->navigator = WorldPosition().x;  // there it goes when the window changes
    float half = cameras->HalfCameraWidth();
    float left = room->leftLimit + half;
    float right = room->rightLimit - half;
    // With room limits 0 and 30 and a half width of 5, a game at 28 gets the camera to 25. In a
    // room no wider than the view, the camera stays where it is.
    if (left < right) Tween::MoveTo(cameras->CameraTransform(), OnlyX(Clamp(WorldPosition().x, left, right)), 0.4f);
}

void KTCVimble1Game::HandleEnd() {
    // The player may leave while the camera is still on its way to the game, and that movement
    // must not go on.
    Tween::Stop(KTCameraManager::Instance()->CameraTransform(), TweenKind::Move);
    ShowOnlyScreen(resetScreen);
    if (timer) timer->StopTimer();
    for (auto& animation : animations)
        if (animation) animation->PlayInteractiveState();
    // Numbers still in flight are not included.
    int won = points ? points->CurrentPoints() : 0;
    if (highScore) highScore->UpdateHighScore(won);
    if (prize) prize->PlayAnimation(won);
    Play(sounds.gameOver);
    HandleStop();
    OnStopGame(this);
}

void KTCVimble1Game::HandleTicketButton() {
    if (prize && !IsPlaying()) prize->GivePrize();
}

void KTCVimble1Game::ResetPoints() {
    if (points) points->Reset();
}

void KTCVimble1Game::AddPointFrom(int value, std::optional<Vector2> from) {
    if (IsPlaying() && points) {
        points->Add(value, from);
        Play(sounds.score);
    }
    // Derived classes hear of the point at once, before a flying number lands.
    HandlePoint(from.has_value());
}

void KTCVimble1Game::AddTimeFrom(int value, std::optional<Vector2> from) {
    if (IsPlaying() && timer) timer->Add(value, from);
    HandleTime(value);
}
