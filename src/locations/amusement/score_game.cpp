#include "locations/amusement/score_game.h"

#include "core/game/rooms.h"
#include "core/objects/camera_manager.h"
#include "engine/animate/tween.h"

DESCRIBE(KTCVimble1Transaction, transactionTemplate, transactionInstanceParent, transactionSpeed, useColors,
         positiveValueColor, negativeValueColor, textField, defaultText)
    .NotSaved();
DESCRIBE(KTCVimble1Points, afterText, game).NotSaved();
DESCRIBE(KTCVimble1Timer).NotSaved();
EVENTS(KTCVimble1Timer, onTimerFinish);
DESCRIBE(KTCVimble1HighScore, textField, instantiateParticleSystem).NotSaved().Needs<KTEDataHolder>();
DESCRIBE(KTCVimble1Game::Sounds, score, gameOver);
EVENTS(KTCVimble1Game, OnStartGame, OnStopGame);
DESCRIBE(KTCVimble1Game, playScreen, resetScreen, playButtons, ticketButtons, timer, gameDuration, points, highScore,
         prize, animations, sounds)
    .NotSaved();

void DestroyChildren(const Ref<Transform>& parent) {
    if (!parent) return;
    for (auto* child : parent->Children())
        if (!child->gameObject->IsSaved()) DestroyNow(child->gameObject);
}

// ---- the displays

void KTCVimble1Transaction::BeforeSave() { DestroyChildren(transactionInstanceParent); }

void KTCVimble1Transaction::ShowText(const std::string& text) {
    if (textField) textField->SetText(text);
}

void KTCVimble1Transaction::Add(int value, Vector2 from) {
    if (!transactionTemplate) {
        Add(value);
        return;
    }
    auto* flying = Instantiate(transactionTemplate.get(), transactionInstanceParent.get());
    flying->hideFlags |= GameObject::DontSave;
    flying->transform->SetPosition(Vector3(from, 0));
    if (auto text = flying->Get<TextMesh>()) {
        text->SetText(std::string(value < 0 ? "" : "+").append(std::to_string(value)));
        if (useColors) text->SetColor(value < 0 ? negativeValueColor : positiveValueColor);
    }
    Ref<GameObject> copy = flying;
    Tween::MoveTo(flying, WorldPosition())
        .Speed(transactionSpeed)
        .Ease(Ease::InOutSine)
        .Then(this, [this, copy, value] {
            Tween::ScaleTo(copy, {0, 0}).Speed(2 * transactionSpeed).Ease(Ease::Linear).Then(this, [this, copy, value] {
                Add(value);
                Destroy(copy);
            });
        });
}

void KTCVimble1Points::Add(int value) {
    if (game && !game->IsPlaying()) return;
    ShowText(std::to_string(currentPoints += value) + afterText);
}

void KTCVimble1Points::Reset() {
    currentPoints = 0;
    ShowText(defaultText);
}

void KTCVimble1Timer::StartTimer(float time) {
    if (!counterRoutine) counterRoutine = StartRoutine(StartCount(time));
}

void KTCVimble1Timer::StopTimer() {
    counterRoutine.Stop();
    ShowText(defaultText);
}

void KTCVimble1Timer::Add(int value) {
    if (!counterRoutine) return;
    currentTime = std::max(currentTime + float(value), 0.f);
    ShowText(std::to_string(int(currentTime)));
}

Routine KTCVimble1Timer::StartCount(float time) {
    for (currentTime = time; currentTime > 0;) {
        ShowText(std::to_string(int(--currentTime)));
        co_await Seconds(1);
    }
    ShowText(defaultText);
    onTimerFinish(this);
}

void KTCVimble1HighScore::ShowScore() {
    if (textField) textField->SetText(std::to_string(Get<KTEDataHolder>()->ints));
}

void KTCVimble1HighScore::UpdateHighScore(int value) {
    auto kept = Get<KTEDataHolder>();
    if (value <= kept->ints) return;
    kept->ints = value;
    ShowScore();
    instantiateParticleSystem.Play();
}

// ---- the game

void KTCVimble1Game::WhenLoaded() {
    for (auto& button : playButtons) Listen(button->OnPointerDown, &Self::HandlePlayButton);
    for (auto& button : ticketButtons) Listen(button->OnPointerDown, &Self::HandleTicketButton);
    if (timer) Listen(timer->onTimerFinish, &Self::StopGame);
    if (!IsPlaying()) ShowOnlyScreen(playScreen);
}

void KTCVimble1Game::OnRoomShownOrHidden(bool shown) {
    if (!shown) return;
    if (!IsPlaying()) ShowOnlyScreen(playScreen);
    auto room = Above<KTRoom>();
    auto music = GetFrom<AudioSource>(room);
    if (music && music->clip) music->Play();  // the music begins again when the player comes in
}

void KTCVimble1Game::ShowOnlyScreen(const Ref<GameObject>& shown) {
    for (auto& screen : {playScreen, resetScreen})
        if (screen) screen->SetActive(screen == shown);
}

void KTCVimble1Game::StartGame() {
    if (IsPlaying()) return;
    if (points) points->Reset();
    ShowOnlyScreen(nullptr);
    miniGame.Begin(this, &KTCVimble1Game::HandleEnd);
    MoveCameraHere();
    if (timer) timer->StartTimer(gameDuration);
    for (auto& animation : animations) animation->PlayDefaultState();
    HandleStart();
    OnStartGame(this);
}

// The camera moves to the game, but not beyond the ends of the room.
void KTCVimble1Game::MoveCameraHere() const {
    auto& cameras = KTCameraManager::Instance();
    auto* room = cameras->CurrentRoom();
    if (!room) return;
    float half = cameras->HalfCameraWidth();
    float left = room->leftLimit + half;
    float right = room->rightLimit - half;
    if (left < right)
        Tween::MoveTo(cameras->CameraTransform(), OnlyX(std::clamp(WorldPosition().x, left, right)), 0.4f);
}

void KTCVimble1Game::HandleEnd() {
    Tween::Stop(KTCameraManager::Instance()->CameraTransform(), TweenKind::Move);
    ShowOnlyScreen(resetScreen);
    if (timer) timer->StopTimer();
    for (auto& animation : animations) animation->PlayInteractiveState();
    int won = points ? points->CurrentPoints() : 0;
    if (highScore) highScore->UpdateHighScore(won);
    if (prize) prize->PlayAnimation(won);
    PlaySoundHere(sounds.gameOver);
    HandleStop();
    OnStopGame(this);
}

void KTCVimble1Game::HandleTicketButton() {
    if (prize && !IsPlaying()) prize->GivePrize();
}

void KTCVimble1Game::AddPoint(int value, Vector2 from) {
    if (IsPlaying() && points) {
        points->Add(value, from);
        PlaySoundHere(sounds.score);
    }
    HandlePoint();
}

void KTCVimble1Game::AddTime(int value, Vector2 from) {
    if (IsPlaying() && timer) timer->Add(value, from);
    HandleTime(value);
}
