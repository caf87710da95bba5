#include "behaviours/animation/blink.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/mini_game.h"
#include "core/game/rooms.h"
#include "engine/animate/tween.h"
#include "engine/device/device.h"
#include "engine/draw/line.h"
#include "engine/draw/text_mesh.h"
#include "engine/math/random.h"
#include "locations/airport/sky/routes.h"

// A game of air traffic. A finger draws a route for each aircraft to its landing place. The game ends when two touch.
namespace {

class KTCAirportControlRoomMinigamePlane;

// A place where aircraft of one kind can land.
class KTCAirportLandZone : public Component {
    COMPONENT(KTCAirportLandZone, Component)
    enum class ZoneType { Helipad, LandingPad };
    ZoneType zoneType{};

    // Aircraft can only land along a runway, from either end: along the y axis of the pad. A helipad can be reached
    // from all sides. wings: the aircraft's x axis.
    bool CandLand(Vector2 wings) const {
        if (zoneType == ZoneType::Helipad) return true;
        Vector2 across = transform->Right();
        return std::abs(wings.x * across.x + wings.y * across.y) > 0.7f;
    }

    bool Touches(Collider2D* aircraft) const { return Get<Collider2D>()->DistanceTo(aircraft).distance <= 0; }
};
DESCRIBE(KTCAirportLandZone, zoneType).NotSaved();

// The game. It sends new aircraft, and counts those that have landed. Its object is hidden until the game begins.
class KCTAirportControlRoomMiniGame : public KTBehaviour {
    COMPONENT(KCTAirportControlRoomMiniGame, KTBehaviour)
    Ref<Transform> airplanes;  // the parent of new aircraft
    float secondsTillNextSpawnMin = 2, secondsTillNextSpawnMax = 5;
    bool beginsAtOnce = false;  // the first aircraft doesn't wait so long
    Ref<KTCAirportControlRoomMinigamePlane> redPlane, bluePlane, helicopter;
    Ref<PolygonCollider2D> coll;  // the outline of the play area
    float smallScale = 0.12f;     // the game's scale before it has opened, and after it has closed
    int maxPlaneCount = 15, minPlaneCount = 5;
    Ref<TextMesh> scoreText, finalScoreText, topScoreText;
    Ref<GameObject> finalGameObject;
    Ref<GameObject> newRecord;  // below finalGameObject; shown after a new high score
    Ref<KTClickableObject> exitGameBtn, resetGameBtn;
    bool loopsMusic = false;  // else it is heard once
    Ref<AudioClip> miniGameBGSound, gameOverSound, crashSound, crashWarningSound, spawnSound, planeLandingSound,
        heliLandingSound, enterZoomInSound, exitZoomOutSound;
    Ref<GameObject> navigationArrow;  // hidden while the game opens
    RoomInformations room;            // its music is silent during the game; that around the game, unless set

    void StartGame();
    void StopGame();                    // after a crash
    void StopStopGame(bool playSound);  // ends it without a crash
    void LandedPlane(const KTCAirportControlRoomMinigamePlane* plane);
    void PlaySpawnSound() { PlayAlone(spawning, spawnSound); }
    void PlayWarningSound() { PlayAlone(warning, crashWarningSound); }

    void Start() override {
        if (exitGameBtn) Listen(exitGameBtn->OnPointerDown, &Self::ExitGame);
        if (resetGameBtn) Listen(resetGameBtn->OnPointerDown, &Self::ResetGame);
        for (auto& text : {scoreText, finalScoreText, topScoreText}) {  // before the pictures, unless content orders it
            if (!text || text->SortingOrder() != 0) continue;
            text->SetSortingLayer("S_INTERACTIVE");
            text->SetSortingOrder(120);
        }
        if (!session) SetActive(false);
    }

  private:
    void PlayAlone(OwnSound& sound, const Ref<AudioClip>& clip);  // not while it still plays
    static void Write(const Ref<TextMesh>& text, int number);
    void SetRoomMuted(bool on);
    void Begin();
    void ExitGame();
    void ResetGame() {
        StopStopGame(bool(game));  // after a crash the sound has been played already
        Begin();
    }

    void HandleClosed();
    void SetHighScore();
    void RemovePlanes();
    Routine Game();

    MiniGame session{"LandThePlaneMinigame"};
    RoutineHandle game;
    OwnSound music, spawning, warning;
    int score = 0, planeCount = 0;
};
DESCRIBE(KCTAirportControlRoomMiniGame, airplanes, secondsTillNextSpawnMin, secondsTillNextSpawnMax, beginsAtOnce,
         redPlane, bluePlane, helicopter, coll, smallScale, maxPlaneCount, minPlaneCount, scoreText, finalScoreText,
         topScoreText, finalGameObject, newRecord, exitGameBtn, resetGameBtn, loopsMusic, miniGameBGSound,
         gameOverSound, crashSound, crashWarningSound, spawnSound, planeLandingSound, heliLandingSound,
         enterZoomInSound, exitZoomOutSound, navigationArrow, room)
    .NotSaved();
METHODS(KCTAirportControlRoomMiniGame, StartGame, ExitGame, ResetGame, StopGame, StopStopGame, PlaySpawnSound,
        PlayWarningSound);

// An aircraft of the game. It flies straight on, or along the route that a finger has drawn.
class KTCAirportControlRoomMinigamePlane : public KTInteractive {
    COMPONENT(KTCAirportControlRoomMinigamePlane, KTInteractive)
    static List<KTCAirportControlRoomMinigamePlane*> planes;  // all that are in the game

    Ref<KCTAirportControlRoomMiniGame> game;
    Ref<GameObject> spawnWarning, crashWarning;
    float speed = 0.1f, radius = 0.45f;  // units a second; half the distance at which aircraft warn
    float comesFrom = 2;                 // how far outside of the play area it begins, in radii
    KTCAirportLandZone::ZoneType compatibleLandingZone{};

    void Awake() override { planes.push_back(this); }
    void OnDestroy() override { std::erase(planes, this); }
    void Spawn();

    void OnPointerDown(Vector2) override {
        drawn.clear();
        if (!led) led = this;
    }

    void OnPointerDrag(Vector2 position) override {
        if (led != this || drawn.size() >= 50 || !game->coll->Contains(position)) return;
        // A slow finger would use up all points close to the aircraft.
        if (!drawn.empty() && Distance(drawn.back(), position) < radius / 2) return;
        drawn.push_back(position);
        if (drawn.size() >= 3) points = SmoothRoute(drawn, 3);
        ShowRoute();
    }

    void OnPointerUp(Vector2) override {
        drawn.clear();
        if (led == this) led = nullptr;
    }

  private:
    // The aircraft whose route is drawn now. A second finger draws no other route meanwhile.
    static inline Ref<KTCAirportControlRoomMinigamePlane> led;
    static constexpr float kBlink = 0.55f;  // seconds that the warning grows or fades
    void ShowSpawnWarning();
    Routine Fly();
    bool MeetsAnother();
    bool TryToLand();
    void FollowRoute();
    void ShowRoute();
    Vector2 Nose() const { return WorldPosition() + Vector2(transform->Up()) * (radius / 3); }

    List<Vector2> drawn, points;
    bool isWaiting = false;  // outside, while its warning is shown
};
DESCRIBE(KTCAirportControlRoomMinigamePlane, game, spawnWarning, crashWarning, speed, radius, comesFrom,
         compatibleLandingZone)
    .NotSaved();

List<KTCAirportControlRoomMinigamePlane*> KTCAirportControlRoomMinigamePlane::planes;

// ---- the game

static constexpr float kOpens = 0.5f;  // seconds

void KCTAirportControlRoomMiniGame::Write(const Ref<TextMesh>& text, int number) {
    if (text) text->SetText(std::to_string(number));
}

void KCTAirportControlRoomMiniGame::SetRoomMuted(bool on) {
    auto* named = room.RoomName.empty() ? nullptr : KTGeneralGameManager::Instance()->ReturnReferencedRoom(room);
    auto played = named ? named->room : Above<KTRoom>();
    if (played) played->SetMute(on);
}

void KCTAirportControlRoomMiniGame::StartGame() {
    SetActive(true);
    session.Begin(this, &Self::HandleClosed);
    session.LookAt(this);
    SetRoomMuted(true);
    SetScale({smallScale, smallScale});
    Tween::ScaleTo(this, {1, 1}, kOpens);
    Begin();
}

void KCTAirportControlRoomMiniGame::Begin() {
    game.Stop();
    RemovePlanes();
    score = 0;
    planeCount = minPlaneCount;
    Write(scoreText, 0);
    SetShown(finalGameObject, false);
    if (navigationArrow) {
        navigationArrow->SetActive(false);
        After(kOpens, [arrow = navigationArrow] { SetShown(arrow, true); });
    }
    if (!music) music = loopsMusic ? LoopSound(miniGameBGSound, 0.5f) : KeepSound(miniGameBGSound);
    music.Play();
    PlaySound(enterZoomInSound);
    game = StartRoutine(Game());
}

Routine KCTAirportControlRoomMiniGame::Game() {
    co_await Seconds(kOpens);
    for (bool waits = !beginsAtOnce;; waits = true) {
        if (waits) co_await Seconds(Random::Range(secondsTillNextSpawnMin, secondsTillNextSpawnMax));
        if (int(KTCAirportControlRoomMinigamePlane::planes.size()) < planeCount) {
            float chance = Random::Value();
            auto kind = helicopter;
            if (chance < 0.66f) kind = chance < 0.33f ? redPlane : bluePlane;
            if (!kind) continue;
            auto* plane = Instantiate(kind.get(), airplanes.get());
            plane->game = this;
            plane->SetActive(true);
            plane->Spawn();
        }
    }
}

void KCTAirportControlRoomMiniGame::LandedPlane(const KTCAirportControlRoomMinigamePlane* plane) {
    bool isHelicopter = plane->compatibleLandingZone == KTCAirportLandZone::ZoneType::Helipad;
    PlaySound(isHelicopter ? heliLandingSound : planeLandingSound);
    Write(scoreText, ++score);
    if (scoreText) Tween::PunchScale(scoreText, {0.4f, 0.4f}, 0.5f);
    planeCount = Clamp(score / 5, minPlaneCount, maxPlaneCount);
}

void KCTAirportControlRoomMiniGame::PlayAlone(OwnSound& sound, const Ref<AudioClip>& clip) {
    if (!sound) sound = KeepSound(clip);
    if (!sound.IsPlaying()) sound.Play();
}

void KCTAirportControlRoomMiniGame::StopGame() {
    game.Stop();
    PlaySound(crashSound);
    PlaySound(gameOverSound);
    SetHighScore();
    RemovePlanes();
}

void KCTAirportControlRoomMiniGame::StopStopGame(bool playSound) {
    game.Stop();
    if (playSound) PlaySound(gameOverSound);
    SetHighScore();
}

void KCTAirportControlRoomMiniGame::SetHighScore() {
    int best = Preferences::GetInt("topScore");
    SetShown(newRecord, score > best);
    if (score > best) Preferences::Set("topScore", score);
    Write(finalScoreText, score);
    Write(topScoreText, std::max(best, score));
    SetShown(finalGameObject, true);
}

void KCTAirportControlRoomMiniGame::ExitGame() {
    PlaySound(exitZoomOutSound);
    Tween::ScaleTo(this, {smallScale, smallScale}, 0.3f).Ease(Ease::Linear).Then(this, [this] { session.End(); });
}

void KCTAirportControlRoomMiniGame::HandleClosed() {
    game.Stop();
    SetHighScore();
    RemovePlanes();
    SetShown(finalGameObject, false);  // it may stand beside the game
    music.Stop();
    SetRoomMuted(false);
    SetActive(false);
}

void KCTAirportControlRoomMiniGame::RemovePlanes() {
    for (auto* plane : std::vector(KTCAirportControlRoomMinigamePlane::planes)) DestroyNow(plane->gameObject);
}

// ---- aircraft

void KTCAirportControlRoomMinigamePlane::Spawn() {
    auto area = game->coll->GetBounds();
    Vector2 low = area.Min();
    Vector2 high = area.Max();
    float x = Random::Range(low.x + 1, high.x - 1);
    float y = Random::Range(low.y + 1, high.y - 1);
    float out = radius * comesFrom;
    float turn = Random::Range(-45, 45);
    const std::pair<Vector2, float> sides[] = {// where it comes in, and the direction straight across
                                               {{low.x - out, y}, -90},
                                               {{high.x + out, y}, 90},
                                               {{x, high.y + out}, 180},
                                               {{x, low.y - out}, 0}};
    auto [place, across] = sides[Random::Index(4)];
    SetWorldPosition(place);
    SetWorldRotation(across + turn);
    StartRoutine(Fly());
}

// At the edge of the play area, where the aircraft will come in.
void KTCAirportControlRoomMinigamePlane::ShowSpawnWarning() {
    auto area = game->coll->GetBounds();
    Vector2 position = WorldPosition();
    spawnWarning->transform->SetPosition(Vector2(Clamp(position.x, area.Min().x + 0.4f, area.Max().x - 0.4f),
                                                 Clamp(position.y, area.Min().y + 0.4f, area.Max().y - 0.4f)));
    spawnWarning->transform->SetEuler({});
    spawnWarning->SetActive(true);
    SetBlinking(spawnWarning, true, kBlink);
}

Routine KTCAirportControlRoomMinigamePlane::Fly() {
    isWaiting = true;
    if (spawnWarning) ShowSpawnWarning();
    for (int blink = 0; blink < 3; ++blink) {
        game->PlaySpawnSound();
        co_await Seconds(2 * kBlink);
    }
    SetShown(spawnWarning, false);
    isWaiting = false;

    for (float flown = 0;; flown += Time::Delta()) {
        SetWorldPosition(WorldPosition() + Vector2(transform->Up()) * (speed * Time::Delta()));
        if (flown > 3 && game->coll->DistanceTo(Get<Collider2D>().get()).distance > radius * comesFrom / 2) break;
        if (MeetsAnother()) co_return game->StopGame();
        FollowRoute();
        if (TryToLand()) {
            game->LandedPlane(this);
            break;
        }
        co_await NextFrame();
    }
    Destroy(gameObject);
}

bool KTCAirportControlRoomMinigamePlane::MeetsAnother() {
    bool isNear = false;
    for (auto* plane : planes) {
        float distance = Distance(WorldPosition(), plane->WorldPosition());
        if (plane == this || plane->isWaiting || distance > 2 * radius) continue;
        if (distance < radius && game->coll->Contains(WorldPosition())) return true;
        isNear = true;
    }
    SetShown(crashWarning, isNear);
    if (isNear) game->PlayWarningSound();
    return false;
}

void KTCAirportControlRoomMinigamePlane::FollowRoute() {
    if (points.size() < 2) points.clear();
    if (points.empty()) {
        ShowRoute();
        return;
    }
    auto nearest = NearestOnRoute(points, Nose());
    points.erase(points.begin(), points.begin() + nearest.segment);
    // The goal is the next point, because the aircraft has already reached the nearest one.
    Vector2 goal = points[1];
    Vector2 toGoal = goal - Nose();
    if (toGoal.Length() < radius / 3) points.erase(points.begin());
    float angle = std::atan2(toGoal.y, toGoal.x) * kDegrees - 90;
    SetWorldRotation(LerpAngle(WorldRotation(), angle, 6 * Time::Delta()));
    ShowRoute();
}

bool KTCAirportControlRoomMinigamePlane::TryToLand() {
    if (points.empty() || points.size() > 2) return false;  // only at the end of a drawn route
    for (auto* zone : GameObject::FindAll<KTCAirportLandZone>()) {
        if (zone->zoneType == compatibleLandingZone && zone->Touches(Get<Collider2D>().get()) &&
            zone->CandLand(transform->Right()))
            return true;
    }
    return false;
}

void KTCAirportControlRoomMinigamePlane::ShowRoute() {
    List<Vector3> shown;
    if (points.size() >= 2) shown.push_back(Vector3(WorldPosition()));
    for (auto& point : points) shown.push_back(Vector3(point));
    if (shown.size() < 3) shown.clear();
    Within<LineRenderer>(Inactive::Include)->SetPositions(shown);
}

// ---- other parts

// A tap on this opens the game.
class KTCAirportMiniGameStarter : public KTInteractive {
    COMPONENT(KTCAirportMiniGameStarter, KTInteractive)
    Ref<KCTAirportControlRoomMiniGame> miniGame;
    void OnPointerDown(Vector2) override {
        if (miniGame && !miniGame->Active()) miniGame->StartGame();
    }
};
DESCRIBE(KTCAirportMiniGameStarter, miniGame).NotSaved();

// A rotor that always turns.
class KTCAiportMinigameHeliPropel : public KTBehaviour {
    COMPONENT(KTCAiportMinigameHeliPropel, KTBehaviour)
    float speed = 120;  // degrees a second
    void Update() override { SetLocalRotation(LocalRotation() + speed * Time::Delta()); }
};
DESCRIBE(KTCAiportMinigameHeliPropel, speed).NotSaved();

}  // namespace
