#include "locations/market/pipe_game.h"

#include "behaviours/toolkit/settle.h"
#include "engine/device/device.h"

// The score of the pipe game. A tile gives one point when the water reaches it first, and five at each further time.
// The bathtub doubles the score, and adds a point. The best score is kept for ever.
class KTCStreetPipeGameScoreManager : public KTBehaviour {
    COMPONENT(KTCStreetPipeGameScoreManager, KTBehaviour)
    // Each of them may be missing.
    Ref<IText> scoreText, highScoreText;
    Ref<GameObject> flyingText, plusFiveFlyingText, timesTwoText;  // each is copied when it rises from a tile
    float flySpeed = 0.83f;                                        // of these copies, in units a second

    void Start() override { ShowScore(); }
    void ResetScore() {
        SetShown(timesTwoText, false);
        score = 0;
        ShowScore();
    }

    void IncrementScore(Vector2 startPos, bool endTile, int bonus) {
        if (endTile)
            FlyText(timesTwoText, startPos, 0, 2);
        else
            FlyText(bonus == 5 ? plusFiveFlyingText : flyingText, startPos, 0.4f, 0.2f);
        score = (endTile ? 2 * score : score) + bonus;
        if (score > HighScore()) Preferences::Set("HighScore", score);
        ShowScore();
    }

  private:
    static int HighScore() { return Preferences::GetInt("HighScore"); }
    void ShowScore() {
        if (scoreText) scoreText->SetText(std::to_string(score));
        if (highScoreText) highScoreText->SetText(std::to_string(HighScore()));
    }

    // size: the scale that the text would have if it were seen for longer.
    void FlyText(const Ref<GameObject>& text, Vector2 from, float height, float size) {
        constexpr float kSeen = 1.5f;  // seconds
        if (!text) return;
        auto parent = text->transform->Parent();
        auto copy = Instantiate(text, parent && parent->gameObject->ActiveInHierarchy() ? parent.get() : transform);
        copy->transform->SetPosition(from);
        copy->SetActive(true);
        Tween::MoveBy(copy, {0, height}).Speed(flySpeed).Ease(Ease::OutSine);
        Tween::ScaleTo(copy, {size, size}).Speed(flySpeed / 2).Ease(Ease::OutSine);
        Destroy(copy, kSeen);
    }

    int score = 0;
};
DESCRIBE(KTCStreetPipeGameScoreManager, scoreText, highScoreText, flyingText, plusFiveFlyingText, timesTwoText,
         flySpeed)
    .NotSaved()
    .Ignores({"canvas"});

// A pipe in the room that drips. When somebody wins the pipe game, it stops for a while.
class KTCStreetPipeLeak : public KTBehaviour {
    COMPONENT(KTCStreetPipeLeak, KTBehaviour)
    float waitTime = 150;  // seconds

    void Start() override { StartParticles(); }
    void StartParticles() { Drip().Play(); }
    void StopParticles() {
        Drip().Stop();
        CancelAllAfter();
        After(waitTime, &Self::StartParticles);
    }

  private:
    Effect Drip() const { return Get<KTEInstantiateParticleSystem>(); }
};
DESCRIBE(KTCStreetPipeLeak, waitTime).NotSaved();
METHODS(KTCStreetPipeLeak, StartParticles, StopParticles);

namespace {

// A button that slowly shrinks and grows, so that children notice it.
class KTCStreetEndButtonAnimate : public KTBehaviour {
    COMPONENT(KTCStreetEndButtonAnimate, KTBehaviour)
    float speed = 0.25f;  // change of its scale in a second

    void OnEnable() override { Animate(); }
    void Animate() { Tween::ScaleTo(this, {0.7f, 0.7f}).Speed(speed).Ease(Ease::OutElastic).PingPong(); }
    void StopAnimating() { Tween::ScaleTo(this, {1, 1}).Speed(speed).Ease(Ease::InOutBounce); }
};
DESCRIBE(KTCStreetEndButtonAnimate, speed).NotSaved();
METHODS(KTCStreetEndButtonAnimate, Animate, StopAnimating);

// Rolling waves: a strip of equal waves that moves by one wave, jumps back and starts again. Two strips move side by
// side, and the one that has gone too far jumps behind the other.
class KTCStreetWaterWave : public KTBehaviour {
    COMPONENT(KTCStreetWaterWave, KTBehaviour)
    Ref<Transform> waterOne, waterTwo;  // the second may be missing
    float maxPos = 2;                   // the length of a wave; with two strips, where a strip has gone too far

    void OnEnable() override {
        if (!waterOne) return;
        if (waterTwo)
            StartRoutine(MoveBoth());
        else
            Tween::MoveTo(waterOne, OnlyX(maxPos)).Local().Ease(Ease::Linear).Loop();
    }

  private:
    Routine MoveBoth() {
        constexpr float kSpeed = 3;                 // units of the world a second
        constexpr float kOverlap = 1, kTop = 1.3f;  // units within the flood
        for (;; co_await NextFrame()) {
            for (auto& [strip, other] : {std::pair(waterOne, waterTwo), std::pair(waterTwo, waterOne)}) {
                strip->SetPosition(strip->Position() + strip->Right() * (kSpeed * Time::Delta()));
                if (strip->LocalPosition().x >= maxPos)
                    strip->SetLocalPosition({other->LocalPosition().x - maxPos + kOverlap, kTop, 0});
            }
        }
    }
};
DESCRIBE(KTCStreetWaterWave, waterOne, waterTwo, maxPos).NotSaved();

// Ends its own object some time after a call by name.
class KTCStreetFlyingTextDestroyer : public KTBehaviour {
    COMPONENT(KTCStreetFlyingTextDestroyer, KTBehaviour)
    void DestroyAfter(float seconds) { Destroy(gameObject, seconds); }
};
DESCRIBE(KTCStreetFlyingTextDestroyer).NotSaved().NotInContent("the score of the pipe game ends its texts itself");
METHODS(KTCStreetFlyingTextDestroyer, DestroyAfter);

WITHOUT_EFFECT(KTCForceGarbageCollector);  // no memory waits to be collected

}  // namespace

DESCRIBE(KTCStreetPipeGameManager, camPos, camPosBack, waitTime, timeText, waterGo, exitButton, prize, startTileHandle,
         endTileHandler, leakScript, gameUI, giftBox, charactersButton, dayRewards, charButton1, charButton2,
         charButton3, music, countdownTimerSound, countdownFinishedTimerSound, valveOpeningSound, waterFlowInPipeSound,
         waterOverflowSound, inst, machine, again, leave, pause, floodHeight, valveHeight)
    .NotSaved()
    .Ignores({"buttonAnimation", "waterRiseSound", "hasToPlayPS"});
METHODS(KTCStreetPipeGameManager, StartGame, ExitGame, PauseGame);

void KTCStreetPipeGameManager::Start() {
    // A game takes long, so what sounds all the time is softer than elsewhere.
    musicAC = LoopSound(music, 0.5f);
    waterFlowInPipeAC = LoopSound(waterFlowInPipeSound, 0.6f);
    waterOverflowAC = LoopSound(waterOverflowSound, 0.6f);
    if (waterGo) dryPosition = waterGo->transform->LocalPosition();
    constexpr float kBelowScreen = -496;  // local units, for a flood that belongs to the interface
    if (floodHeight <= 0) dryPosition.y = std::min(dryPosition.y, kBelowScreen);
    Settle(waterGo, dryPosition);
    if (!inst) inst = Get<KTEInstantiateParticleSystem>();
    if (!machine) machine = Get<KTClickableObject>();
    for (auto& button : {machine, again})
        if (button) Listen(button->OnPointerDown, &Self::StartGame);
    if (leave) Listen(leave->OnPointerDown, &Self::ExitGame);
    if (pause) Listen(pause->OnPointerDown, &Self::PauseGame);
    HideGame();
}

void KTCStreetPipeGameManager::SetInterfaceShown(bool on) {
    for (auto& popup : {charButton1, charButton2, charButton3})
        if (popup && !on) popup->HideInstant();
    for (auto& part : {giftBox, charactersButton, dayRewards}) SetShown(part, on);
}

void KTCStreetPipeGameManager::StartGame() {
    session.Begin(this, &Self::HandleEnd);
    if (camPos == Vector3())
        session.LookAt(this);
    else
        session.LookFrom(camPos);
    SetInterfaceShown(false);
    SetOverlayShown(gameUI, true);
    Get<KTCStreetPipeGameScoreManager>()->ResetScore();
    auto board = Get<KTCStreetPipeGameSpawner>();
    board->StartSpawn();
    for (auto* tile : gameObject->AllWithin<KTCStreetPipeGameTile>()) {
        using Type = KTCStreetPipeGameTile::TileType;
        bool isStart = tile->tileType == Type::Start;
        if (!isStart && tile->tileType != Type::End) continue;
        auto marker = isStart ? GetFrom<Transform>(startTileHandle) : GetFrom<Transform>(endTileHandler);
        if (!marker) continue;
        marker->SetParent(tile->transform, KeepPlace::InParent);
        marker->SetPosition(tile->WorldPosition3() + Vector3(0, isStart ? valveHeight : 0, 0));
    }
    if (endTileHandler) endTileHandler->ScaleDown();
    musicAC.Play();
    countdown = StartRoutine(Countdown());
}

Routine KTCStreetPipeGameManager::Countdown() {
    int seconds = int(std::lround(waitTime));
    auto show = [this](int left) {
        if (timeText) timeText->SetText(std::to_string(left));
    };
    show(seconds);
    for (int left = seconds; left >= 0; --left) {
        co_await Seconds(1);
        PlaySound(countdownTimerSound, 0.6f);
        show(left);
        if (left != 1) continue;
        PlaySound(valveOpeningSound);
        if (startTileHandle) startTileHandle->Rotate();
    }
    PlaySound(countdownFinishedTimerSound);
    waterFlowInPipeAC.Play();
    waterOverflowAC.Play();
    Get<KTCStreetPipeGameSpawner>()->StartWater();
}

void KTCStreetPipeGameManager::HandleWaterIn(KTCStreetPipeGameTile* tile, bool again) {
    auto score = Get<KTCStreetPipeGameScoreManager>();
    score->IncrementScore(tile->WorldPosition(), false, again ? 5 : 1);
    if (tile->tileType != KTCStreetPipeGameTile::TileType::End) return;
    if (endTileHandler) endTileHandler->ScaleUp();
    score->IncrementScore(tile->WorldPosition(), true, 1);
}

void KTCStreetPipeGameManager::WonGame() {
    waterFlowInPipeAC.Stop();
    if (leakScript) leakScript->StopParticles();
    inst.Play();
    After(1, [this] { LetFloodRise(Result::Won); });
}

void KTCStreetPipeGameManager::GameOver() { LetFloodRise(Result::Lost); }

void KTCStreetPipeGameManager::LetFloodRise(Result result) {
    waterFlowInPipeAC.Stop();
    if (!waterGo) return ShowEnd(result);
    waterGo->SetActive(true);
    Effect(waterGo->Within<KTEInstantiateParticleSystem>()).Play();
    constexpr float kFlooded = 215;  // local units, for a flood that belongs to the interface
    float height = floodHeight > 0 ? dryPosition.y + floodHeight : kFlooded;
    auto rise = Tween::MoveTo(waterGo, OnlyY(height), 1.6f).Local().Ease(Ease::InOutSine);
    rise.Then(this, [this, result] { ShowEnd(result); });
}

void KTCStreetPipeGameManager::ShowEnd(Result result) {
    Get<KTCStreetPipeGameSpawner>()->StopWater();
    if (exitButton) {
        exitButton->transform->SetLocalScale({1, 1, 1});
        exitButton->SetActive(true);
        Tween::ScaleFrom(exitButton, {0, 0}).Then(this, [this] {
            if (auto pulse = exitButton->Get<KTCStreetEndButtonAnimate>()) pulse->Animate();
        });
    }
    if (!prize) return;
    prize->SetActive(result == Result::Won);
    if (result == Result::Won) Tween::ScaleFrom(prize, {0, 0}, 0.5f).Ease(Ease::OutBack);
}

void KTCStreetPipeGameManager::PauseGame() { Time::SetStopped(!Time::IsStopped()); }

void KTCStreetPipeGameManager::ExitGame() {
    session.End();
    if (camPosBack != Vector3()) session.LookFrom(camPosBack);
}

void KTCStreetPipeGameManager::HandleEnd() {
    SetInterfaceShown(true);
    Time::SetStopped(false);
    countdown.Stop();
    CancelAllAfter();
    musicAC.Stop();
    waterFlowInPipeAC.Stop();
    waterOverflowAC.Stop();
    inst.Stop();
    Get<KTCStreetPipeGameSpawner>()->StopWater();
    Settle(waterGo, dryPosition);
    HideGame();
}

void KTCStreetPipeGameManager::HideGame() {
    for (auto& part : {waterGo, exitButton, prize, gameUI}) SetShown(part, false);
}
