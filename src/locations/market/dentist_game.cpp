#include "locations/market/dentist_game.h"

#include "engine/animate/tween.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/math/random.h"

ENUM(DentistJob, Scrape, Drill, Brush, Pull)
DESCRIBE(KTCStreetDentistMiniGameTool, job, pickedUpRotation, tip, tooth, jaw, particleInst, sound, flipOnUpperRow)
    .NotSaved();
DESCRIBE(DentistSpot).NotSaved();
DESCRIBE(KTCStreetDentistMiniGameTooth, type, typeSprites).NotSaved();
DESCRIBE(KTCStreetDentistMiniGameManager, teethParent, miniGameBody, gameStarterClickable, leave, toothMeter,
         toothMeterStates, toothMeterStatePositions, toothMeterState, badTeeth, fixedTeeth, tray, victorySound,
         pullOutToothSound, dropToothSound, fixedSound)
    .NotSaved();
DESCRIBE(KTCStreetDentistMiniGameTray, hiddenPos, shownPos, tooth).NotSaved();

namespace {

// Dirt on a tooth.
class KTCStreetDentistMiniGameCavity : public DentistSpot {
    COMPONENT(KTCStreetDentistMiniGameCavity, DentistSpot)
    DentistJob Job() const override { return DentistJob::Scrape; }
    int Points() const override { return 1; }
    float Seconds() const override { return 0.7f; }
};
DESCRIBE(KTCStreetDentistMiniGameCavity).NotSaved();

// A hole in a tooth.
class KTCStreetDentistMiniGameHole : public DentistSpot {
    COMPONENT(KTCStreetDentistMiniGameHole, DentistSpot)
    DentistJob Job() const override { return DentistJob::Drill; }
    int Points() const override { return 4; }
    float Seconds() const override { return 1.4f; }
};
DESCRIBE(KTCStreetDentistMiniGameHole).NotSaved();

}  // namespace

// ---- a tool

void KTCStreetDentistMiniGameTool::Awake() {
    origin = transform->LocalPosition();
    working = {.sound = LoopSound(sound, 0.6f), .effect = particleInst};
}
void KTCStreetDentistMiniGameTool::ResetTool() {
    if (tooth) tooth->SetActive(false);
    SetWorking(false);
    Tween::Stop(this);
    transform->SetLocalPosition(origin);
    transform->SetLocalScale({1, 1, 1});
    SetLocalRotation(0);
}
void KTCStreetDentistMiniGameTool::SetWorking(bool on) {
    constexpr float kOpen = -18;  // degrees
    if (jaw) jaw->SetLocalEuler({0, 0, on || HasTooth() ? 0 : kOpen});
    if (on != isWorking) working.Switch(on);
    isWorking = on;
}
void KTCStreetDentistMiniGameTool::OnPointerDown(Vector2) {
    Tween::Stop(this);
    Tween::RotateTo(this, pickedUpRotation, 0.2f);
    Get<Sorted>()->SetSortingOrder(45);
}
void KTCStreetDentistMiniGameTool::OnPointerHold(Vector2 position) {
    auto game = Above<KTCStreetDentistMiniGameManager>();
    bool moved = Distance(position, WorldPosition()) > 0.01f;
    SetWorldPosition(position);
    bool isAbove = position.y > game->teethParent->Position().y;
    SetScale({1.2f, flipOnUpperRow && isAbove ? -1.2f : 1.2f});
    game->UseTool(this, moved);
}
void KTCStreetDentistMiniGameTool::OnPointerUp(Vector2) {
    SetWorking(false);
    SetScale({1, 1});
    Tween::RotateTo(this, 0, 0.4f);
    Tween::MoveTo(this, origin, 0.4f).Local();
    Get<Sorted>()->SetSortingOrder(42);
}

// ---- a tooth

void DentistSpot::Initialize() {
    SetActive(true);
    Get<SpriteRenderer>()->SetAlpha(1);
}
int DentistSpot::Treat(KTCStreetDentistMiniGameTool* tool, bool moved) {
    constexpr float kGone = 0.3f;
    auto picture = Get<SpriteRenderer>();
    if (!Active() || tool->job != Job()) return -1;
    if (Distance(tool->tip->Position(), transform->Position()) > 0.55f) return -1;
    if (!moved && Job() == DentistJob::Scrape) return 0;
    picture->SetAlpha(picture->GetColor().a - Time::Delta() * (1 - kGone) / Seconds());
    if (picture->GetColor().a > kGone) return 0;
    SetActive(false);
    return Points();
}

int KTCStreetDentistMiniGameTooth::Spawn() {
    constexpr int kPoints[] = {0, 3, 6}, kHolePoints = 4;
    CancelAllAfter();
    Tween::Stop(this);
    SetActive(true);
    transform->SetLocalScale({1, 1, 1});
    Picture()->SetEnabled(true);
    brushed = 0;
    constexpr float kHealthy = 0.5f, kYellow = 0.3f;  // how likely they are; the others are dead
    float luck = Random::Value();
    if (luck < kHealthy)
        ChangeType(Healthy);
    else
        ChangeType(luck < kHealthy + kYellow ? Yellow : Dead);
    int bad = kPoints[type];
    auto spots = gameObject->AllBelow<DentistSpot>(Inactive::Include);
    for (auto* spot : spots) spot->SetActive(false);
    if (type == Dead) return bad;
    bool hasHole = Random::Value() < 0.2f;
    bool hasDirt = Random::Value() < 0.35f;
    for (auto* spot : spots) {
        bool isHole = As<KTCStreetDentistMiniGameHole>(spot);
        if (!(isHole ? hasHole : hasDirt)) continue;
        spot->Initialize();
        bad += isHole ? kHolePoints : 1;
    }
    return bad;
}

void KTCStreetDentistMiniGameTooth::ChangeType(int newType) {
    type = newType;
    Picture()->SetSprite(typeSprites.at(type));
}

bool KTCStreetDentistMiniGameTooth::Treat(KTCStreetDentistMiniGameTool* tool, bool moved, int& points) {
    constexpr float kBrushing = 1, kGrip = 0.5f;
    bool works = false;
    for (auto* spot : gameObject->AllBelow<DentistSpot>()) {
        int spotPoints = spot->Treat(tool, moved);
        if (spotPoints < 0) continue;
        works = true;
        points += spotPoints;
    }
    Vector2 position = tool->tip->Position();
    if (!Picture()->Enabled() || !Picture()->GetBounds().Contains({position, transform->Position().z})) return works;
    if (tool->job == DentistJob::Brush) {
        if (type == Yellow && moved && (brushed += Time::Delta()) >= kBrushing) {
            ChangeType(Healthy);
            points += 3;
        }
        return true;
    }
    if (tool->job != DentistJob::Pull || type != Dead || tool->HasTooth()) return works;
    if (Distance(position, WorldPosition()) > kGrip) return works;
    tool->tooth->SetActive(true);
    Picture()->SetEnabled(false);
    After(30, &Self::GrowBack);
    points += 6;
    return true;
}

void KTCStreetDentistMiniGameTooth::GrowBack() {
    ChangeType(Healthy);
    Picture()->SetEnabled(true);
    Tween::ScaleFrom(this, {0, 0}, 0.5f);
}

// ---- the tray

void KTCStreetDentistMiniGameTray::InstaHide() {
    CancelAllAfter();
    Tween::Stop(this);
    transform->SetPosition(hiddenPos->Position());
    tooth->SetActive(false);
}
void KTCStreetDentistMiniGameTray::ShowTray() {
    CancelAllAfter();
    tooth->SetActive(false);
    Tween::MoveTo(this, shownPos->Position(), 0.3f).Ease(Ease::InSine);
}
bool KTCStreetDentistMiniGameTray::TakeTooth(KTCStreetDentistMiniGameTool* pliers) {
    constexpr float kNear = 1.1f;
    if (!pliers->HasTooth() || Distance(pliers->tip->Position(), WorldPosition()) > kNear) return false;
    pliers->tooth->SetActive(false);
    tooth->SetActive(true);
    Tween::PunchScale(this, {0.15f, 0.15f}, 0.4f);
    After(0.8f, &Self::HideTray);
    return true;
}

// ---- the game

void KTCStreetDentistMiniGameManager::Start() {
    Listen(gameStarterClickable->OnPointerDown, &Self::StartGame);
    Listen(leave->OnPointerDown, &Self::EndGame);
    miniGameBody->SetActive(false);
}

void KTCStreetDentistMiniGameManager::StartGame() {
    session.Begin(this, &Self::HandleEnd);
    session.LookAt(this);
    miniGameBody->SetActive(true);
    RestartGame();
}

void KTCStreetDentistMiniGameManager::RestartGame() {
    constexpr int kEnoughToDo = 12;
    fixedTeeth = 0;
    for (badTeeth = 0; badTeeth < kEnoughToDo;) {
        badTeeth = 0;
        for (auto* tooth : teethParent->gameObject->AllBelow<KTCStreetDentistMiniGameTooth>(Inactive::Include))
            badTeeth += tooth->Spawn();
    }
    for (auto* tool : miniGameBody->AllBelow<KTCStreetDentistMiniGameTool>()) tool->ResetTool();
    tray->InstaHide();
    toothMeter->transform->Child(0)->gameObject->SetActive(false);
    ShowMeter(0);
}

void KTCStreetDentistMiniGameManager::UseTool(KTCStreetDentistMiniGameTool* tool, bool moved) {
    if (tray->TakeTooth(tool)) PlaySound(dropToothSound);
    bool hadTooth = tool->HasTooth();
    bool works = false;
    int points = 0;
    for (auto* tooth : teethParent->gameObject->AllBelow<KTCStreetDentistMiniGameTooth>())
        works |= tooth->Treat(tool, moved, points);
    tool->SetWorking(works);
    if (tool->HasTooth() && !hadTooth) {
        PlaySound(pullOutToothSound);
        tray->ShowTray();
    }
    if (points) FixedATooth(points);
}

void KTCStreetDentistMiniGameManager::FixedATooth(int points) {
    fixedTeeth += points;
    int full = int(toothMeterStatePositions.size()) - 1;
    int state = std::min(fixedTeeth * (full + 1) / badTeeth - 1, full);
    bool isHigher = state > toothMeterState;
    if (isHigher) ShowMeter(state);
    if (!isHigher || state < full) {
        PlaySound(fixedSound);
        return;
    }
    PlaySound(victorySound);
    Tween::PunchScale(toothMeter, {0.4f, 0.4f}).Delay(1.01f);
    toothMeter->transform->Child(0)->gameObject->SetActive(true);
    After(4, &Self::EndGame);
}

void KTCStreetDentistMiniGameManager::ShowMeter(int state) {
    toothMeterState = state;
    toothMeter->SetSprite(toothMeterStates.at(state));
    Tween::MoveTo(toothMeter, toothMeterStatePositions.at(state)->Position());
}

void KTCStreetDentistMiniGameManager::HandleEnd() {
    CancelAllAfter();
    for (auto* tool : miniGameBody->AllBelow<KTCStreetDentistMiniGameTool>()) tool->ResetTool();
    miniGameBody->SetActive(false);
}
