#pragma once
#include "behaviours/containers/data_holder.h"
#include "behaviours/generic/animation_switch.h"
#include "behaviours/generic/effect.h"
#include "behaviours/generic/mini_game.h"
#include "engine/draw/text_mesh.h"
#include "locations/amusement/tickets.h"

class KTCVimble1Game;

// A display to which numbers fly from where they were earned. They count when they arrive.
class KTCVimble1Transaction : public KTBehaviour {
    COMPONENT(KTCVimble1Transaction, KTBehaviour)
    Ref<GameObject> transactionTemplate;       // a text; without one everything counts at once
    Ref<Transform> transactionInstanceParent;  // of the flying ones
    float transactionSpeed = 2;                // units a second
    bool useColors = false;
    Color positiveValueColor, negativeValueColor;
    Ref<TextMesh> textField;
    std::string defaultText;  // of the display while nothing counts

    virtual void Add(int value) = 0;
    void Add(int value, Vector2 from);
    void BeforeSave() override;

  protected:
    KTCVimble1Transaction() = default;
    void Write(const std::string& text);
};

class KTCVimble1Points : public KTCVimble1Transaction {
    COMPONENT(KTCVimble1Points, KTCVimble1Transaction)
    std::string afterText = "p";
    Ref<KTCVimble1Game> game;  // only while it is played

    using Super::Add;
    void Add(int value) override;
    void Reset();
    int CurrentPoints() const { return currentPoints; }
    void Start() override { Reset(); }

  private:
    int currentPoints = 0;
};

class KTCVimble1Timer : public KTCVimble1Transaction {
    COMPONENT(KTCVimble1Timer, KTCVimble1Transaction)
    Delegate onTimerFinish;

    void StartTimer(float time);
    void StopTimer();
    using Super::Add;
    void Add(int value) override;
    void Start() override { Write(defaultText); }

  private:
    Routine StartCount(float time);
    RoutineHandle counterRoutine;
    float currentTime = 0;
};

// The most points that were ever won, kept by the data holder on its own object.
class KTCVimble1HighScore : public KTBehaviour {
    COMPONENT(KTCVimble1HighScore, KTBehaviour)
    Ref<TextMesh> textField;
    Effect instantiateParticleSystem;

    void UpdateHighScore(int value);
    void WhenLoaded() override { Show(); }

  private:
    void Show();
};

// The base of the park's games against the clock. A button begins one; it ends when the time is up, or when the player
// goes away. What was won then comes as a paper ticket when the ticket button is pressed. To derive, say what moves
// while it is played, and call AddPoint and AddTime at any time: they count only then.
class KTCVimble1Game : public KTBehaviour {
    COMPONENT(KTCVimble1Game, KTBehaviour)
    struct Sounds {
        RECORD(Sounds)
        Ref<AudioClip> score, gameOver;
    };
    Delegate OnStartGame, OnStopGame;

    Ref<GameObject> playScreen, resetScreen;  // before the first game, and after each
    std::vector<Ref<KTClickableObject>> playButtons, ticketButtons;
    Ref<KTCVimble1Timer> timer;
    float gameDuration = 30;  // seconds
    Ref<KTCVimble1Points> points;
    Ref<KTCVimble1HighScore> highScore;
    Ref<KTCVimble1GamePrize> prize;
    std::vector<Ref<KTCMallAnim>> animations;  // rest while it is played
    Sounds sounds;

    bool IsPlaying() const { return bool(shell); }
    void StartGame();
    void StopGame() { shell.End(); }
    void AddPoint(int value, Vector2 from);
    void AddTime(int value, Vector2 from);

    void WhenLoaded() override;
    void RoomShown(bool shown) override;

  protected:
    KTCVimble1Game() = default;
    virtual void HandlePlayButton() { StartGame(); }
    virtual void HandleStart() {}
    virtual void HandleStop() {}
    virtual void HandlePoint() {}  // also after the end
    virtual void HandleTime(int /*value*/) {}

  private:
    void HandleTicketButton();
    void LookHere() const;
    void HandleEnd();
    void ShowScreens(bool play, bool reset);
    MiniGame shell;
};

// Counts what follows each other quickly.
struct Streak {
    int count = 0;
    int Next(float within) {
        count = Time::Now() - last <= within ? count + 1 : 1;
        last = Time::Now();
        return count;
    }

  private:
    float last = -1000;
};

// What is made for the moment below it, isn't saved.
void ClearBelow(const Ref<Transform>& parent);
