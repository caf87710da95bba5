#include "behaviours/animation/run_animation.h"
#include "behaviours/sounds/object_sound.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/mini_game.h"
#include "core/basics/surroundings.h"
#include "core/game/rooms.h"
#include "core/objects/camera_manager.h"
#include "engine/animate/tween.h"
#include "engine/draw/written.h"
#include "engine/math/random.h"
#include "engine/physics/rigidbody.h"

// A game that is hidden in the sky. Taps lift a little plane, which flies through rings. Fireworks celebrate ten rings.
namespace {

// One of the fireworks at the end of the game.
class KTCAirportFirework : public KTBehaviour {
    COMPONENT(KTCAirportFirework, KTBehaviour)
    Ref<Transform> posToGo;
    Effect burst;

    Delegate OnExplosion;

    Routine Launch() {
        if (!start) start = LocalPosition();
        SetLocalPosition(*start);
        Vector2 top = posToGo->Position();  // read before the start, because posToGo rises, too
        SetActive(true);
        Get<SpriteRenderer>()->SetEnabled(true);
        co_await Seconds(Random::Range(0.1f, 0.8f));
        co_await Tween::MoveTo(this, top, 2);
        burst.PlayAt(top);
        RunAnimation(Get<KTEObjectAnimation>(), true);
        Get<SpriteRenderer>()->SetEnabled(false);
        co_await Seconds(0.8f);
        Return();
        OnExplosion(this);
    }

    void Return() {  // to its place below the board, also in the middle of its flight
        if (!start) return;
        Tween::Stop(this);
        Get<SpriteRenderer>()->SetEnabled(true);
        SetLocalPosition(*start);
    }

  private:
    std::optional<Vector2> start;  // below the board
};
DESCRIBE(KTCAirportFirework, posToGo, burst).NotSaved();
EVENTS(KTCAirportFirework, OnExplosion);

// The game.
class KTCAirportPlaneEasterEgg : public KTBehaviour {
    COMPONENT(KTCAirportPlaneEasterEgg, KTBehaviour)
    static constexpr int kToWin = 10, kRings = 25, kBursts = 5;  // the game is over after so many fireworks
    static constexpr float kPush = 25;                           // force

    Ref<KTCMallSoundManager> bgMusic, fireworksSound, tapSound;
    List<Ref<GameObject>> gosToDisable;  // hidden during the game
    // Hidden until the game begins. It fills the view, and the game ends when the player leaves. Without a board, the
    // room goes on around the game.
    Ref<GameObject> board;
    Ref<GameObject> plane;
    Ref<KTClickableObject> bg, clickable, exitGameBtn;  // a tap lifts the plane, begins the game, ends the game
    Ref<IText> scoreText;
    List<Ref<Transform>> spawnerPos;  // where rings appear
    List<Ref<GameObject>> ringPool;
    List<Ref<KTCAirportFirework>> fireworks;
    float tapSpeed = 0;                           // that a tap gives the plane; 0: it pushes with kPush
    float clampYMin = -0.83f, clampYMax = 0.83f;  // heights of the plane, seen from where it begins
    float ringSpeed = 1;

    void Start() override {
        std::erase(gosToDisable, nullptr);
        start = plane->transform->LocalPosition();
        SetUp();
        if (clickable) Listen(clickable->OnPointerDown, &Self::StartGame);
        if (bg) Listen(bg->OnPointerDown, &Self::ClickedOnBG);
        if (exitGameBtn) Listen(exitGameBtn->OnPointerDown, &Self::ExitGame);
        for (auto& firework : fireworks) Listen(firework->OnExplosion, &Self::HandleExplosion);
    }

    void BeforeSave() override { Finish(); }  // or a restart wouldn't bring back what the game hides

    void IncrementPoints() {
        ShowScore(std::to_string(++score));
        if (score == kToWin) EndGame();
    }

  private:
    void ShowScore(const std::string& text) {
        if (scoreText) scoreText->SetText(text);
    }

    void StartGame() {
        if (isPlayed) return;
        isPlayed = true;
        score = counter = ringIndex = endGameCounter = 0;
        SetShown(board, true);
        for (auto& thing : gosToDisable) thing->SetActive(false);
        for (auto& ring : ringPool) ring->SetActive(false);
        for (auto& firework : fireworks) firework->SetActive(false);
        SetUp();
        Body()->SetSimulated(!board);  // on the board it waits for the first tap
        RunAnimation(plane->Get<KTEObjectAnimation>(), true);
        if (board)
            FillView();
        else
            ISurroundings::Tell(&ISurroundings::LogRoom, kReported);
        PlayOrStop(bgMusic, true);
        StartRoutine(Fly());
        Every(2, 2, &Self::SpawnCircles);
    }

    void FillView() {
        session.Begin(this, &Self::ResetAll);
        session.LookAt(board->transform);
        if (auto room = Above<KTRoom>()) room->SetMute(true);
    }

    void Finish() {
        if (session)
            session.End();
        else if (isPlayed)
            ResetAll();
    }

    void ClickedOnBG() {
        PlayOrStop(tapSound, true);
        if (!isPlayed) return;
        Body()->SetSimulated(true);
        if (tapSpeed > 0)
            Body()->SetVelocity({0, tapSpeed});
        else
            Body()->AddForce({0, kPush});
    }

    Routine Fly() {
        for (;;) {
            Vector3 step(ringSpeed * Time::Delta(), 0);
            for (auto& ring : ringPool) ring->transform->SetLocalPosition(ring->transform->LocalPosition() - step);
            Vector3 position = plane->transform->LocalPosition();
            float y = Clamp(position.y, start.y + clampYMin, start.y + clampYMax);
            if (y != position.y) {
                plane->transform->SetLocalPosition({position.x, y, position.z});
                Body()->SetVelocity({});
            }
            plane->transform->SetLocalEuler({0, 0, Clamp(Body()->Velocity().y * 5, -20, 20)});
            co_await NextFrame();
        }
    }

    void SpawnCircles() {
        if (++endGameCounter == kRings) {
            Finish();
            return;
        }
        if (ringPool.empty() || spawnerPos.empty()) return;
        auto& ring = ringPool[Wrap(ringIndex++, ringPool.size())];
        ring->SetActive(true);
        ring->transform->SetPosition(spawnerPos[Random::Index(int(spawnerPos.size()))]->Position());
    }

    void EndGame() {
        auto shown = KTCameraManager::Instance()->CurrentRoom();
        if (!session && shown) ISurroundings::Tell(&ISurroundings::LogRoom, shown->RoomName);
        CancelAllAfter();
        PlayOrStop(bgMusic, false);
        PlayOrStop(fireworksSound, true);
        plane->SetActive(false);
        ShowScore(" ");
        for (auto& ring : ringPool) ring->SetActive(false);
        for (auto& firework : fireworks) StartRoutine(firework->Launch());
        if (fireworks.empty()) Finish();
    }

    void HandleExplosion() {
        if (++counter == std::min(kBursts, int(fireworks.size()))) Finish();
    }

    void ExitGame() { Finish(); }
    void ResetAll() {
        isPlayed = false;
        CancelAllAfter();
        StopAllRoutines();
        PlayOrStop(bgMusic, false);
        PlayOrStop(fireworksSound, false);
        if (auto room = board ? Above<KTRoom>() : nullptr) room->SetMute(false);
        for (auto& firework : fireworks) firework->Return();
        for (auto& thing : gosToDisable) thing->SetActive(true);
        for (auto& ring : ringPool) ring->SetActive(false);
        SetUp();
        RunAnimation(plane->Get<KTEObjectAnimation>(), false);
        SetShown(board, false);
    }

    void SetUp() {  // the plane and the score, as at the beginning of a game
        ShowScore("0");
        plane->SetActive(true);
        plane->transform->SetLocalPosition(start);
        Body()->SetSimulated(false);
    }

    Ref<Rigidbody2D> Body() const { return plane->Get<Rigidbody2D>(); }

    Vector3 start;  // of the plane
    static constexpr auto kReported = "FlappyPlaneMinigame";
    MiniGame session{kReported};  // only with a board
    bool isPlayed = false;
    int score = 0, counter = 0, ringIndex = 0, endGameCounter = 0;
};
DESCRIBE(KTCAirportPlaneEasterEgg, bgMusic, fireworksSound, tapSound, gosToDisable, board, plane, bg, clickable,
         exitGameBtn, scoreText, spawnerPos, ringPool, fireworks, tapSpeed, clampYMin, clampYMax, ringSpeed)
    .NotSaved()
    .Ignores({"ringPoolGO", "counter"});
METHODS(KTCAirportPlaneEasterEgg, StartGame, IncrementPoints);

// The little plane. It counts the rings through which it flies.
class KTCAirportAirplaneTriggerEnter : public KTBehaviour, public IContacts {
    COMPONENT(KTCAirportAirplaneTriggerEnter, KTBehaviour)
    Ref<KTCAirportPlaneEasterEgg> script;
    Ref<AudioClip> hitSound;

    void OnTriggerEnter2D(Collider2D* collider) override {
        constexpr auto kRing = "Ring";  // in the names of the rings
        if (!NameContains(collider, kRing)) return;
        PlaySound(hitSound);
        Tween::PunchScale(collider, {0.4f, 0.4f}, 0.5f);
        RunAnimation(collider->Get<KTEObjectAnimation>(), true);
        if (script) script->IncrementPoints();
    }
};
DESCRIBE(KTCAirportAirplaneTriggerEnter, script, hitSound).NotSaved();

}  // namespace
