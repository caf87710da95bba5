#include "behaviours/toolkit/mini_game.h"
#include "behaviours/toolkit/settle.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/device/device.h"
#include "engine/draw/text_mesh.h"
#include "engine/math/random.h"
#include "locations/wedding/quiet_room.h"

// The grand piano. It plays by itself, or in a game: black tiles come down, and each tapped tile plays the next note.
namespace {

// The place for sheet music. While it holds anything, the piano plays by itself.
class KTCWeddingPianoPlayOnSocketRec : public KTResponse {
    COMPONENT(KTCWeddingPianoPlayOnSocketRec, KTResponse)
    Ref<AudioClip> sound;
    bool repeats = false;  // its tune, also after a restart

    void WhenLoaded() override {
        if (!tune) tune = repeats ? LoopSound(sound) : KeepSound(sound);
        if (repeats && !tune.IsPlaying()) Play(Socket()->Count() > 0);
    }

    void Pause() { tune.Pause(); }
    void Resume() { tune.Resume(); }
    void OnReceivedObject(KTDraggableObject*) override { Play(true); }
    void OnRemovedObject(KTDraggableObject*) override { Play(false); }

  private:
    void Play(bool on) {
        if (on)
            quietRoom.Mute(this);
        else
            quietRoom.Unmute();
        tune.PlayOrStop(on);
    }

    OwnSound tune;
    QuietRoom quietRoom;
};
DESCRIBE(KTCWeddingPianoPlayOnSocketRec, sound, repeats).ContentOnly({"repeats"});

// The piano game, on a board of its own.
class KTCWeddingPianoMain : public KTInteractive {
    COMPONENT(KTCWeddingPianoMain, KTInteractive)
    Ref<Transform> wrongTiles;   // the wrong places between the black tiles; a tapped one turns red
    Ref<Transform> tilesParent;  // of the black tiles, which move down with it
    Ref<KTClickableObject> resetButton, exitGameBtn;
    Ref<GameObject> endScreen;
    Ref<TextMesh> scoreText, highscoreText, currentScoreText;
    int highscore = 0;  // of the tune that is played; at first of all tunes without a best score
    Ref<GameObject> startText, startClickable;  // shown until the first note
    bool marksFirstTile = false;                // startClickable moves onto that tile
    Ref<GameObject> dummyClickable;             // keeps fingers from the tiles when the game is over
    List<Ref<Transform>> blackTiles;            // the tiles that begin at other heights than those of content
    List<float> positions;                      // their heights when a game begins
    List<Ref<AudioClip>> jingleBells, lullabyTtls, weddingMarch;  // note by note
    Ref<AudioClip> enterZoomInSound, exitZoomOutSound;
    RoomInformations room;  // whose music is silent during the game; without a name: the board's own room

    void Awake() override {
        scoreToBeat = highscore;
        for (auto* tile : AllBelow<KTClickableObject>(tilesParent)) {
            size_t listed = IndexOf(blackTiles, tile->transform, int(positions.size()));
            blackTileHeights.emplace_back(tile->transform,
                                          listed < positions.size() ? positions[listed] : tile->LocalPosition().y);
        }
    }

    void Start() override {
        for (auto& [tile, height] : blackTileHeights)
            Listen(tile->Get<KTClickableObject>()->OnPointerDown, &Self::Tile_OnPointerDown);
        for (auto* tile : AllBelow<KTClickableObject>(wrongTiles))
            Listen(tile->OnPointerDown, &Self::Wrong_OnPointerDown);
        if (resetButton) Listen(resetButton->OnPointerDown, &Self::Reset);
        if (exitGameBtn) Listen(exitGameBtn->OnPointerDown, &Self::ExitGame);
        if (!scoreText) return;
        scoreText->SetSortingLayer("S_INTERACTIVE");
        scoreText->SetSortingOrder(120);
    }

    void Open(Ref<KTCWeddingPianoPlayOnSocketRec> piano) {
        pausedPiano = std::move(piano);
        if (pausedPiano) pausedPiano->Pause();
        Reset();
    }

    void ExitGame() { session.End(); }

    // Begins the game anew, with any of the tunes. A closed board opens.
    void Reset() {
        if (!session) OpenBoard();
        PlaySound(enterZoomInSound);
        CancelAllAfter();
        Tween::Stop(tilesParent);
        const std::pair<const char*, List<Ref<AudioClip>>*> tunes[] = {
            {"jingleBells", &jingleBells}, {"lullabyTtls", &lullabyTtls}, {"weddingMarch", &weddingMarch}};
        auto& [name, notes] = tunes[Random::Index(3)];
        currentMusicName = name;
        currentMusic = *notes;
        whiteTile = nullptr;
        ShowScore(0);
        parentY = kStart.y;
        SetShown(tilesParent, true);
        PlaceAt(tilesParent, kStart);
        for (auto* tile : AllBelow<SpriteRenderer>(wrongTiles)) tile->SetColor(kUnseen);
        for (auto& [tile, height] : blackTileHeights) PlaceTile(tile, height);
        if (marksFirstTile) MarkFirstTile();
        ShowState(State::Waits);
    }

  private:
    static constexpr float kRow = 2.93f, kSmall = 0.12f, kBlink = 0.2f;
    static constexpr Vector3 kStart{-2.46f, -3.66f, 0};
    static constexpr Color kRed{1, 0, 0, 1}, kUnseen{1, 0, 0, 0};

    template <class T>
    static List<T*> AllBelow(const Ref<Transform>& parent) {
        return parent ? parent->gameObject->AllWithin<T>(Inactive::Include) : List<T*>();
    }

    void OpenBoard() {
        SetActive(true);
        session.Begin(this, &Self::HandleEnd);
        session.LookAt(this);
        quietRoom.Mute(MusicRoom());
        SetScale({kSmall, kSmall});
        Tween::ScaleTo(this, {1, 1}, 0.5f);
    }

    const Component* MusicRoom() const {
        for (auto* other : KTRoom::rooms())
            if (other->Name() == room.RoomName) return other;
        return this;
    }

    void MarkFirstTile() {
        auto first =
            std::ranges::min_element(blackTileHeights, {}, [](auto& tile) { return tile.first->Position().y; });
        if (first != blackTileHeights.end()) startClickable->transform->SetPosition(first->first->Position());
    }

    void ShowScore(int score) {
        currentScore = score;
        ShowNumber(scoreText, score);
    }

    static void ShowNumber(const Ref<TextMesh>& text, int number) {
        if (text) text->SetText(std::to_string(number));
    }

    enum class State { Waits, Plays, Lost, Over };  // Lost: the wrong tile blinks until the end screen comes
    void ShowState(State state) {
        for (auto& hint : {startText, startClickable}) SetOverlayShown(hint, state == State::Waits);
        SetOverlayShown(dummyClickable, state == State::Lost || state == State::Over);
        SetOverlayShown(endScreen, state == State::Over);
    }

    static void PlaceTile(const Ref<Transform>& tile, float height) {
        constexpr float kColumns[] = {0.194f, 1.673f, 3.142f, 4.62f};
        tile->SetLocalPosition({kColumns[Random::Index(4)], height, tile->LocalPosition().z});
        tile->Get<Collider2D>()->SetEnabled(true);
        FadeTile(tile, 1);
    }

    static void FadeTile(const Ref<Transform>& tile, float alpha) {
        if (auto picture = tile->Within<SpriteRenderer>()) picture->SetAlpha(alpha);
    }

    void Tile_OnPointerDown(Object* sender) {
        constexpr float kPlayed = 0.35f;
        auto tile = As<KTClickableObject>(sender);
        tile->SetCollider(false);
        FadeTile(tile->transform, kPlayed);
        auto& note = currentMusic.at(currentScore);
        PlaySoundHere(note);
        ShowScore(currentScore + 1);
        ShowState(State::Plays);
        parentY -= kRow;
        Tween::MoveTo(tilesParent, OnlyY(parentY), note ? note->Length() : 0)
            .Local()
            .Ease(Ease::Linear)
            .EachFrame(this, &Self::MoveBackBlack);
        if (currentScore == int(currentMusic.size())) GameOver();
    }

    // Black tiles that have left the board below come again at the top, unless only the last notes are left.
    void MoveBackBlack() {
        if (currentScore + 2 >= int(currentMusic.size())) return;
        float bottom = transform->Parent() ? transform->Parent()->Position().y : 0;
        for (auto& [tile, height] : blackTileHeights) {
            if (tile->Position().y >= bottom) continue;
            float highest = 0;
            for (auto& other : blackTileHeights) highest = std::max(highest, other.first->LocalPosition().y);
            PlaceTile(tile, highest + kRow);
        }
    }

    void Wrong_OnPointerDown(Object* sender) {
        Tween::Stop(tilesParent);
        ShowState(State::Lost);
        whiteTile = As<KTClickableObject>(sender)->Get<SpriteRenderer>();
        Every(0, kBlink, &Self::Blink);
        After(1, &Self::GameOver);
    }

    void Blink() { whiteTile->SetColor(whiteTile->GetColor() == kRed ? kUnseen : kRed); }

    void GameOver() {
        CancelAllAfter();
        if (whiteTile) whiteTile->SetColor(kRed);
        highscore = std::max(Preferences::GetInt(currentMusicName, scoreToBeat), currentScore);
        Preferences::Set(currentMusicName, highscore);
        ShowNumber(highscoreText, highscore);
        ShowNumber(currentScoreText, currentScore);
        ShowState(State::Over);
    }

    void HandleEnd() {
        CancelAllAfter();
        Tween::Stop(tilesParent);
        quietRoom.Unmute();
        if (pausedPiano) pausedPiano->Resume();
        PlaySound(exitZoomOutSound);
        Tween::ScaleTo(this, {kSmall, kSmall}, 0.3f).Ease(Ease::Linear).Then(this, &Self::Hide);
    }

    void Hide() { SetActive(false); }

    MiniGame session{"PianoTilesMinigame"};
    QuietRoom quietRoom;
    Ref<KTCWeddingPianoPlayOnSocketRec> pausedPiano;          // silent during the game
    Ref<SpriteRenderer> whiteTile;                            // the wrong one that was tapped, or null
    List<std::pair<Ref<Transform>, float>> blackTileHeights;  // when a game begins
    int currentScore = 0;
    int scoreToBeat = 0;  // of a tune that was never played
    List<Ref<AudioClip>> currentMusic;
    std::string currentMusicName;  // the best score is saved under this name
    float parentY = 0;             // the local y to which tilesParent moves
};
DESCRIBE(KTCWeddingPianoMain, wrongTiles, tilesParent, resetButton, exitGameBtn, endScreen, scoreText, highscoreText,
         currentScoreText, highscore, startText, startClickable, dummyClickable, blackTiles, positions, jingleBells,
         lullabyTtls, weddingMarch, enterZoomInSound, exitZoomOutSound, room, marksFirstTile)
    .NotSaved();
METHODS(KTCWeddingPianoMain, Reset, ExitGame);

// A tap on this opens the piano game.
class KTCWeddingPianoMiniGameStarter : public KTInteractive {
    COMPONENT(KTCWeddingPianoMiniGameStarter, KTInteractive)
    Ref<KTCWeddingPianoMain> miniGame;
    void OnPointerDown(Vector2) override {
        if (miniGame && !miniGame->Active()) miniGame->Open(Within<KTCWeddingPianoPlayOnSocketRec>());
    }
};
DESCRIBE(KTCWeddingPianoMiniGameStarter, miniGame).NotSaved();

}  // namespace
