/*
 * Runs a timed tapping game: a routine in the game picks a random free mole after a pause, and
 * that mole then plays its own routine of rising, waiting and sinking. A tap on a raised mole goes
 * back to the game, which adds points and perhaps time, then raises an event that brings the
 * hammer down. The game's settings are shared state: moles read their timings as a pop-up begins,
 * while the level routine changes them during a game and takes the changes back when it stops.
 * Loading ties a mole to its game, so it must come before any pop-up.
 */
#include "behaviours/play/mole.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/set_shown.h"
#include "engine/animate/ease.h"
#include "engine/math/random.h"
#include "locations/amusement/direct_press.h"
#include "locations/amusement/machine_of.h"
#include "locations/amusement/score_game.h"

// Moles pop up, faster and faster, and a tap sends a hammer down on them. Some bring a clock, some a bomb.
namespace {

// Declared early because the game names moles in its event and handler, while the mole's inline
// methods need the complete game class. For the same reason the game's longer methods are defined
// below the mole.
class KTCVimble1Mole;

// The settings for the moles of a game. Places are relative to the mole's hole, and speeds are in units per second.
class KTCVimble1WhackAMoleSettings : public KTCVimble1Game {
    COMPONENT(KTCVimble1WhackAMoleSettings, KTCVimble1Game)
    Vector2 popupFromm{0, -0.4f}, popupToo{0, 0.2f};
    float popupSpeedd = 1, hideSpeedd = 1;
    float afkTimee = 1;  // seconds that a mole stays up
    float spawnIntervalll = 1;
    float hideDelayy = 0.1f;  // seconds after a hit
    Ref<Sprite> moleNormalSpritee, moleHitSpritee;

  protected:
    KTCVimble1WhackAMoleSettings() = default;
};

// The game. It lets the moles pop up.
class KTCVimble1WhacAMole : public KTCVimble1WhackAMoleSettings {
    COMPONENT(KTCVimble1WhacAMole, KTCVimble1WhackAMoleSettings)
    Event<KTCVimble1Mole*> onHitMole;
    int pointPerHit = 1;
    int timeBonusSecondss = 5;

    void HandleHitMole(KTCVimble1Mole* mole);

  protected:
    void HandleStart() override { coroutineGame = StartRoutine(Game()); }
    // Ends only the spawning. A mole that is already out runs in its own routine and still
    // finishes its cycle.
    void HandleStop() override { coroutineGame.Stop(); }

  private:
    Routine Game();
    RoutineHandle coroutineGame;
};

// A mole that comes up from its hole.
class KTCVimble1Mole : public KTInteractive {
    COMPONENT(KTCVimble1Mole, KTInteractive)
    Ref<SpriteRenderer> spriteRenderer;  // its picture, which moves; null: this object moves
    Ref<SpriteRenderer> timeBonusSpriteRenderer, bombSpriteRenderer;  // without both, the mole brings nothing
    Ref<AudioClip> baseHitSound, baseClockHitSound, baseBombHitSound;
    List<Ref<AudioClip>> miscHitSounds, hideSounds;
    bool looksOut = false;  // for a moment, when its hole is tapped and nobody plays

    void WhenLoaded() override {
        // During a pop-up the setup is skipped, because hiding the mole here would make it vanish
        // half-way.
        if (cycle) return;
        game = MachineOf<KTCVimble1WhacAMole>(*this);
        if (!game) return;
        Listen(KTCameraManager::Instance()->onPointerDown, &Self::HandleFinger);
        // The two fallbacks differ: without spriteRenderer the look changes on a renderer found
        // within, but the movement applies to this whole object.
        picture = spriteRenderer ? spriteRenderer : Within<SpriteRenderer>(Inactive::Include);
        mole.figure = spriteRenderer ? spriteRenderer->transform : transform;
        mole.hidden = game->popupFromm;
        mole.shown = game->popupToo;
        mole.showLook = [this](bool struck) {
            if (picture) picture->SetSprite(struck ? game->moleHitSpritee : game->moleNormalSpritee);
        };
        mole.Hide();
        SetSeen(false);
    }

    void OnPointerDown(Vector2) override {
        if (!game) return;
        if (!mole.IsUp()) {
            if (looksOut && !cycle && !game->IsPlaying()) Spawn();
            return;
        }
        mole.Hit();
        PlaySound(HitSound());
        PlaySound(RandomOf(miscHitSounds));
        game->HandleHitMole(this);
    }

    // A mole that found no game when loaded has a null game, so it matches no player and is not
    // picked. Moles of other machines are left out in the same way.
    bool IsFreeFor(const KTCVimble1WhacAMole* player) const { return !cycle && game == player; }
    Vector3 Place() const { return mole.figure->Position(); }
    void Spawn() { cycle = StartRoutine(PopUp()); }
    // The bonus is not stored but read from the picture that is shown now. Hiding that picture
    // before the hit is handled would lose both the bonus and its sound.
    int TimeBonus() const {  // 1: a clock, -1: a bomb
        if (!timeBonusSpriteRenderer || !bombSpriteRenderer) return 0;
        return int(IsPictureShown(timeBonusSpriteRenderer->gameObject)) -
               int(IsPictureShown(bombSpriteRenderer->gameObject));
    }

  private:
    void HandleFinger(Vector2 position) {
        if (IsPressedDirectly(*this, position)) OnPointerDown(position);
    }

    const Ref<AudioClip>& HitSound() const {
        if (TimeBonus() == 0) return baseHitSound;
        return TimeBonus() > 0 ? baseClockHitSound : baseBombHitSound;
    }

    void SetSeen(bool seen) {
        for (auto* part : mole.figure->gameObject->AllWithin<SpriteRenderer>(Inactive::Include)) part->SetEnabled(seen);
        // Enabling all renderers also turns on the clock and the bomb, so they are cleared last. A
        // caller that wants a bonus must show it after this call.
        ShowBonus(Bonus::None);
    }

    enum class Bonus { None, Clock, Bomb };
    void ShowBonus(Bonus bonus) {
        bool bringsBoth = timeBonusSpriteRenderer && bombSpriteRenderer;
        if (timeBonusSpriteRenderer) SetPictureShown(timeBonusSpriteRenderer, bonus == Bonus::Clock && bringsBoth);
        if (bombSpriteRenderer) SetPictureShown(bombSpriteRenderer, bonus == Bonus::Bomb && bringsBoth);
    }

    Routine PopUp() {
        constexpr int kChance = 20;  // percent
        // About 20 of 100 pop-ups bring something, half of them bombs: roughly 10% clocks and 10%
        // bombs. The second draw counts only if the first succeeds.
        bool hasBonus = Random::Index(100) < kChance, isBomb = Random::Index(2) == 1;
        SetSeen(true);
        ShowBonus(!hasBonus ? Bonus::None : isBomb ? Bonus::Bomb : Bonus::Clock);
        // Speeds become durations here. The default places lie 0.6 units apart, so speed 1 gives
        // 0.6 seconds and speed 1.5 gives 0.4. The values are copied for this pop-up, so a level
        // change affects only later ones. Both speeds must stay above zero.
        float height = (mole.shown - mole.hidden).Length();
        mole.riseTime = height / game->popupSpeedd;
        mole.sinkTime = height / game->hideSpeedd;
        mole.waitTime = game->afkTimee;
        mole.dazedTime = game->hideDelayy;
        co_await mole.Rise();
        if (mole.IsUp()) PlaySound(RandomOf(hideSounds));
        co_await mole.Stay();
        co_await mole.Sink();
        SetSeen(false);
    }

    Mole mole;
    Ref<SpriteRenderer> picture;
    Ref<KTCVimble1WhacAMole> game;
    RoutineHandle cycle;
};

Routine KTCVimble1WhacAMole::Game() {
    for (;;) {
        // The interval is read anew in each round, so a level change shows from the next wait on.
        // If no mole is free, the round passes without a spawn.
        co_await Seconds(spawnIntervalll);
        List<KTCVimble1Mole*> inactiveMoles;
        for (auto* mole : GameObject::FindAll<KTCVimble1Mole>())
            if (mole->IsFreeFor(this)) inactiveMoles.push_back(mole);
        if (!inactiveMoles.empty()) RandomOf(inactiveMoles)->Spawn();
    }
}

void KTCVimble1WhacAMole::HandleHitMole(KTCVimble1Mole* mole) {
    Vector2 place = mole->Place();
    AddPointFrom(pointPerHit, place);
    // A bonus other than 0 means that both bonus renderers are set, so the clock's needs no null
    // check. With the default of 5, a clock adds 5 seconds and a bomb takes 5 away.
    if (mole->TimeBonus())
        AddTimeFrom(mole->TimeBonus() * timeBonusSecondss, mole->timeBonusSpriteRenderer->transform->Position());
    onHitMole(mole);
}

// Makes the game quicker, step by step. The next game begins slowly again.
class KTCVimble1WhacAMoleLevels : public KTBehaviour {
    COMPONENT(KTCVimble1WhacAMoleLevels, KTBehaviour)
    Ref<KTCVimble1WhacAMole> game;
    float changeValue = 0.1f;
    int changeCount = 5;
    float changeDelay = 10;  // seconds

    void WhenLoaded() override {
        if (!game) return;
        Listen(game->OnStartGame, &Self::HandleStart);
        Listen(game->OnStopGame, &Self::HandleStop);
    }

  private:
    void HandleStart() { startLevels = StartRoutine(StartLevels()); }
    void HandleStop() {
        // The routine stops first, or it would go on raising the level after the reset.
        startLevels.Stop();
        while (level > 0) ChangeLevel(-1);
    }

    // Changes the game's own settings, so a step of -1 must undo a step of 1 with the same
    // changeValue. With the defaults, five steps bring the speeds from 1 to 1.5, and the stay and
    // the interval from 1 to 0.5 seconds. Keep changeValue times changeCount below both of these
    // times, or they reach zero.
    void ChangeLevel(int by) {
        level += by;
        float value = changeValue * float(by);
        game->popupSpeedd += value;
        game->hideSpeedd += value;
        game->afkTimee -= value;
        game->spawnIntervalll -= value;
    }

    Routine StartLevels() {
        while (level < changeCount) {
            co_await Seconds(changeDelay);
            ChangeLevel(1);
        }
    }

    RoutineHandle startLevels;
    int level = 0;
};

// The hammer. It comes down on each mole that a finger hits.
class KTCVimble1WhacAMoleHammer : public KTBehaviour {
    COMPONENT(KTCVimble1WhacAMoleHammer, KTBehaviour)
    Ref<KTCVimble1WhacAMole> game;               // null: all games
    Vector3 defaultRotateFrom, defaultRotateTo;  // degrees
    Vector3 defaultOffset;                       // from the mole
    float defaultTime = 1, defaultDelay = 0.1f;  // seconds of a blow, and before it
    Ease easeType = Ease::Linear;

    void WhenLoaded() override {
        for (auto* any : GameObject::FindAll<KTCVimble1WhacAMole>(Inactive::Include))
            if (!game || game == any) Listen(any->onHitMole, &Self::OnHitMoleHandler);
        if (auto picture = Within<SpriteRenderer>(Inactive::Include); picture && !swing) picture->SetEnabled(false);
    }

  private:
    void OnHitMoleHandler(KTCVimble1Mole* mole) {
        // Only one blow runs at a time. A new hit cuts off the old one, which may leave the hammer
        // visible, so AttendHit begins by hiding it.
        swing.Stop();
        swing = StartRoutine(AttendHit(mole->Place() + defaultOffset));
    }

    // The place is passed by value because the routine outlives its caller. The hammer therefore
    // strikes where the mole was when hit, even if it has sunk during the delay.
    Routine AttendHit(Vector3 place) {
        auto picture = Within<SpriteRenderer>();
        if (!picture) co_return;
        picture->SetEnabled(false);
        co_await Seconds(defaultDelay);
        transform->SetPosition(place);
        picture->SetEnabled(true);
        co_await Over(defaultTime, [this](float part) {
            transform->SetLocalEuler(Lerp(defaultRotateFrom, defaultRotateTo, Eased(easeType, part)));
        });
        picture->SetEnabled(false);
    }

    RoutineHandle swing;
};

DESCRIBE(KTCVimble1WhackAMoleSettings, popupFromm, popupToo, popupSpeedd, hideSpeedd, afkTimee, spawnIntervalll,
         hideDelayy, moleNormalSpritee, moleHitSpritee)
    .NotSaved();
DESCRIBE(KTCVimble1WhacAMole, pointPerHit, timeBonusSecondss).NotSaved();
EVENTS(KTCVimble1WhacAMole, onHitMole);
DESCRIBE(KTCVimble1Mole, spriteRenderer, timeBonusSpriteRenderer, bombSpriteRenderer, baseHitSound, baseClockHitSound,
         baseBombHitSound, miscHitSounds, hideSounds, looksOut)
    .NotSaved()
    .Needs<KTClickableObject>();
DESCRIBE(KTCVimble1WhacAMoleLevels, game, changeValue, changeCount, changeDelay).NotSaved();
DESCRIBE(KTCVimble1WhacAMoleHammer, game, defaultRotateFrom, defaultRotateTo, defaultOffset, defaultTime, defaultDelay,
         easeType)
    .NotSaved();

}  // namespace
