#pragma once
#include <optional>

#include "behaviours/animation/animation_switch.h"
#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/mini_game.h"
#include "engine/draw/written.h"
#include "locations/amusement/tickets.h"

class KTCVimble1Game;

// A display. New numbers fly to it from the place where they were earned, and count when they arrive.
class KTCVimble1Transaction : public KTBehaviour {
    COMPONENT(KTCVimble1Transaction, KTBehaviour)
    Ref<GameObject> transactionTemplate;       // the flying text, or another sign; null: numbers count at once
    Ref<Transform> transactionInstanceParent;  // of the flying texts
    float transactionSpeed = 2;                // units a second
    Ease easeType = Ease::Linear;
    bool useColors = false;
    Color positiveValueColor, negativeValueColor;
    Ref<IText> textField;
    std::string defaultText;  // shown while no game is played

    virtual void Add(int value) = 0;
    void Add(int value, std::optional<Vector2> from);  // without a place it counts at once

  protected:
    KTCVimble1Transaction() = default;
    void ShowText(const std::string& text);
};

// Shows the points of the game.
class KTCVimble1Points : public KTCVimble1Transaction {
    COMPONENT(KTCVimble1Points, KTCVimble1Transaction)
    std::string afterText = "p";
    Ref<KTCVimble1Game> game;  // points count only while it is played

    using Super::Add;
    void Add(int value) override;
    void Reset();
    int CurrentPoints() const { return currentPoints; }
    void Start() override { Reset(); }

  private:
    int currentPoints = 0;
};

// Shows the seconds that are left, and ends the game when there are none. It also counts without a textField.
class KTCVimble1Timer : public KTCVimble1Transaction {
    COMPONENT(KTCVimble1Timer, KTCVimble1Transaction)
    Delegate onTimerFinish;  // sent when the time is up, and when the timer is stopped

    void StartTimer(float time);
    void StopTimer();
    void FinishTimer();
    using Super::Add;
    void Add(int value) override;
    void Start() override { ShowText(defaultText); }

  private:
    void ShowTime();
    Routine StartCount(float time);
    RoutineHandle counterRoutine;
    float currentTime = 0;
};

// The most points that were ever won. A data holder keeps them: the one on the same object, unless rDataHolder is set.
class KTCVimble1HighScore : public KTBehaviour {
    COMPONENT(KTCVimble1HighScore, KTBehaviour)
    Ref<IText> textField;
    RComponent rDataHolder;
    Effect instantiateParticleSystem;

    void UpdateHighScore(int value);
    void ResetHighScore();  // until the next load
    void WhenLoaded() override { UpdateHighScore(DataHolder()->ints); }

  private:
    Ref<KTEDataHolder> DataHolder() const;
    void ShowScore(int score);
    int highScore = 0;  // the shown one
};

// The base of the park's games against the clock. A button begins a game. The game ends when the time is up, or when
// the player leaves. Then the ticket button gives a paper ticket for the points. A derived class moves its parts during
// the game. It may call AddPoint and AddTime at any time, because they count only during the game.
class KTCVimble1Game : public KTBehaviour {
    COMPONENT(KTCVimble1Game, KTBehaviour)
    struct Sound {
        RECORD(Sound)
        Ref<AudioClip> clip;
        bool is3D = false;      // comes from the target; otherwise it is equally loud everywhere
        Ref<Transform> target;  // null: the game
    };
    struct Sounds {
        RECORD(Sounds)
        Sound score, gameOver;
    };
    Delegate OnStartGame, OnStopGame;

    Ref<GameObject> playScreen, resetScreen;  // shown before the first game, and after each game
    List<Ref<KTClickableObject>> playButtons, ticketButtons;
    Ref<KTCVimble1Timer> timer;
    float gameDuration = 30;  // seconds
    Ref<KTCVimble1Points> points;
    Ref<KTCVimble1HighScore> highScore;
    Ref<KTCVimble1GamePrize> prize;
    List<Ref<KTCMallAnim>> animations;  // at rest during a game
    Sounds sounds;

    bool IsPlaying() const { return bool(miniGame); }
    void StartGame();
    void StopGame() { miniGame.End(); }
    void ResetPoints();
    void AddPoint(int value) { AddPointFrom(value, std::nullopt); }
    void AddPointFrom(int value, std::optional<Vector2> from);  // the number flies from there to the display
    void AddTime(int value) { AddTimeFrom(value, std::nullopt); }
    void AddTimeFrom(int value, std::optional<Vector2> from);

    void WhenLoaded() override;
    void OnRoomShownOrHidden(bool shown) override;

  protected:
    virtual void HandlePlayButton() { StartGame(); }
    virtual void HandleStart() {}
    virtual void HandleStop() {}
    virtual void HandlePoint(bool /*flies*/) {}  // also called after the end of the game
    virtual void HandleTime(int /*value*/) {}

  private:
    void HandleTicketButton();
    void Play(const Sound& sound);
    void MoveCameraHere() const;
    void HandleEnd();
    void ShowOnlyScreen(const Ref<GameObject>& shown);  // null: neither of the two
    MiniGame miniGame;
};

// Counts events that follow each other quickly.
struct Streak {
    int count = 0;
    int AddEvent(float within) {
        count = Time::Now() - lastTime <= within ? count + 1 : 1;
        lastTime = Time::Now();
        return count;
    }

  private:
    double lastTime = -1000;
};
