/*
 * Runs a mini game in which dragged tools mend a mouth of teeth. StartGame opens a session, and
 * RestartGame deals random problems to the teeth, whose points add up to badTeeth. A held tool
 * calls UseTool, which asks the teeth, and they their spots, for a DentistWork; the sum drives the
 * tool's signs, the pliers' jaw and the score. FixedATooth turns the score into a state of the
 * meter, and the last state leads through DelayedEndGame to the end of the session. HandleEnd,
 * which the session gets at the start, puts tools and interface back.
 */
#include "locations/market/dentist_game.h"

#include "behaviours/toolkit/turn_part.h"
#include "engine/animate/tween.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/math/random.h"
#include "locations/market/pipe_game.h"

DESCRIBE(KTCStreetDentistMiniGameTool, job, origin, pickedUpRotation, oRotation, tip, tooth, jaw, openJaw, reach,
         particleInst, particle, sound, flipOnUpperRow)
    .NotSaved()
    .Ignores({"hasTooth"});
DESCRIBE(DentistSpot).NotSaved();
DESCRIBE(KTCStreetDentistMiniGameTooth, type, typeSprites).NotSaved().Ignores({"spr"});
DESCRIBE(KTCStreetDentistMiniGameManager, camPos, teethParent, miniGameBody, gameStarterClickable, leave, gameUI,
         toothMeter, toothMeterStates, toothMeterStatePositions, toothMeterState, badTeeth, fixedTeeth, cavityRemover,
         cavityRemoverTrigger, holeRemover, holeRemoverTrigger, toothBrush, toothbrushTrigger, pliers, pliersTrigger,
         tray, victorySound, drillSound, pullOutToothSound, dropToothSound, fixedSound)
    .NotSaved()
    .Ignores({"miniGameMusic", "giftBox", "charactersButton", "dayRewards", "charButton1", "charButton2",
              "charButton3"});
METHODS(KTCStreetDentistMiniGameManager, StartGame, RestartGame, EndGame, PlayDrillSound, StopDrillSound,
        PlayScrubSound, StopScrubSound, PlayBrushSound, StopBrushSound);
DESCRIBE(KTCStreetDentistMiniGameTray, hiddenPos, shownPos, hiddenXPos, hiddenYPos, shownXPos, shownYPos, tooth, reach,
         leavesAfter)
    .NotSaved();
METHODS(KTCStreetDentistMiniGameTray, Show);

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
    if (origin != Vector3()) transform->SetPosition(origin);
    // Read after the move to origin, because ResetTool and OnPointerUp bring the tool back to this
    // local position.
    restingPlace = transform->LocalPosition();
    if (auto picture = Picture()) restingLayer = picture->SortingLayer();
    working.effect = particleInst;
    if (sound) working.sound = LoopSound(sound, 0.6f);  // else the game may have given it one
}

// What gives the whole tool its place in the drawing order.
Ref<Sorted> KTCStreetDentistMiniGameTool::Picture() const {
    if (auto group = Get<SortingGroup>()) return group;
    return Get<Sorted>();
}

// Puts the tool back at once, without a glide, both before a round and at its end.
void KTCStreetDentistMiniGameTool::ResetTool() {
    // Goes before SetWorking, which keeps the jaw closed as long as HasTooth() is true.
    SetShown(tooth, false);
    SetWorking(false);
    particleInst.Stop();  // content may let it play at once
    PlayOrStop(particle, false);
    // A glide that OnPointerUp began would otherwise go on and overwrite the position, scale and
    // rotation set below.
    Tween::Stop(this);
    transform->SetLocalPosition(restingPlace);
    transform->SetLocalScale({1, 1, 1});
    SetLocalRotation(oRotation);
}

// UseTool calls this at every hold, so signs and particles switch only when the state changes;
// restarting them each time would keep them at their beginning. Both comparisons need the old
// isWorking, which is why it is assigned after them.
void KTCStreetDentistMiniGameTool::SetWorking(bool on) {
    // Closed means 0 degrees, while working or holding a tooth. With openJaw 0 the jaw rests
    // closed too, and UseTool then turns it by the grip.
    if (jaw) TurnPart(jaw, on || HasTooth() ? 0 : openJaw);
    if (on != isWorking) working.Switch(on);
    if (on != isWorking && !particleInst) PlayOrStop(particle, on);
    isWorking = on;
    if (job == DentistJob::Scrape || job == DentistJob::Brush) SetHoldSound(on);
}

void KTCStreetDentistMiniGameTool::SetHoldSound(bool on) {
    if (auto button = Get<KTClickableObject>()) button->pointerHoldSoundvolume = on;
}

static constexpr float kHeldScale = 1.2f;

void KTCStreetDentistMiniGameTool::OnPointerDown(Vector2) {
    // Ends the way back to the resting place, which would pull the tool away from the finger.
    Tween::Stop(this);
    Tween::RotateTo(this, pickedUpRotation, 0.5f);
    Tween::ScaleTo(this, {kHeldScale, kHeldScale}, 0.3f);
    if (auto picture = Picture()) picture->SetSortingLayer("S_DRAGGABLE");
}

void KTCStreetDentistMiniGameTool::OnPointerHold(Vector2 position) {
    // Measured before the tool follows the finger; afterwards the distance would be 0. Scraping
    // and brushing make progress only when this is true.
    bool moved = Distance(position, WorldPosition()) > 0.01f;
    SetWorldPosition(position);
    if (!game) return;
    // A negative height mirrors the tool for teeth above the middle. It uses the same size as the
    // tween in OnPointerDown, so a flip doesn't change how large the tool looks.
    if (flipOnUpperRow) SetScale({Scale().x, position.y > game->MiddleOfTeeth() ? -kHeldScale : kHeldScale});
    game->UseTool(this, moved);
}

// UseTool runs only while a finger holds the tool, so the signs must be switched off here. Pliers
// keep a pulled tooth when they are let go, and can bring it to the tray later.
void KTCStreetDentistMiniGameTool::OnPointerUp(Vector2) {
    SetWorking(false);
    Tween::ScaleTo(this, {1, 1}, 0.3f);
    Tween::RotateTo(this, oRotation, 0.5f);
    Tween::MoveTo(this, restingPlace, 0.5f).Local();
    if (auto picture = Picture()) picture->SetSortingLayer(restingLayer);
}

// Whether the tool works at a place: their colliders touch. If one of the two has no collider, isNear is the answer.
static bool WorksAt(const Component* place, const KTCStreetDentistMiniGameTool& tool, bool isNear) {
    auto tip = GetFrom<Collider2D>(tool.tip);
    auto area = place->Get<Collider2D>();
    // Compares the bounding boxes, not the exact outlines, so a slanted collider reaches a little
    // further than it looks.
    return tip && area ? tip->GetBounds().Intersects(area->GetBounds()) : isNear;
}

// ---- a tooth

void DentistSpot::Initialize() {
    transform->Parent()->gameObject->SetActive(true);  // the group of a cavity's parts may be off
    SetActive(true);
    Get<SpriteRenderer>()->SetAlpha(1);
}

// Fades the spot while the right tool is on it, and gives its points in the one frame in which it
// disappears. After that the spot is inactive, so it can't give them again.
DentistWork DentistSpot::Treat(const KTCStreetDentistMiniGameTool& tool, bool moved) {
    constexpr float kGone = 0.3f, kReach = 0.55f;
    auto picture = Get<SpriteRenderer>();
    if (!Active() || tool.job != Job() || !WorksAt(this, tool, Distance(tool.Tip(), WorldPosition()) <= kReach))
        return {};
    // A scraper held still counts as working, so its signs stay on, but removes nothing. A drill
    // needs no movement.
    if (!moved && Job() == DentistJob::Scrape) return {.isWorking = true};
    // Alpha goes from 1 to kGone in Seconds(). Dirt loses 0.7 / 0.7 = 1 per second and is gone
    // after 0.7 seconds; a hole loses 0.7 / 1.4 = 0.5 per second and takes 1.4.
    picture->SetAlpha(picture->GetColor().a - Time::Delta() * (1 - kGone) / Seconds());
    if (picture->GetColor().a > kGone) return {.isWorking = true};
    SetActive(false);
    return {.isWorking = true, .points = Points()};
}

int KTCStreetDentistMiniGameTooth::Spawn() {
    // A tooth pulled in the last round may still wait for GrowBack, which would turn the newly
    // dealt tooth healthy.
    CancelAllAfter();
    Tween::Stop(this);
    SetActive(true);
    transform->SetLocalScale({1, 1, 1});
    Picture()->SetEnabled(true);
    SetCollider(true);
    brushedSeconds = 0;
    constexpr float kHealthy = 0.5f, kYellow = 0.3f;  // how likely they are; the others are dead
    float luck = Random::Value();
    // Below 0.5 the tooth is healthy, from there to 0.8 yellow, and above that dead. A luck of 0.6
    // gives a yellow one.
    if (luck < kHealthy)
        ChangeType(Healthy);
    else
        ChangeType(luck < kHealthy + kYellow ? Yellow : Dead);
    int points = kPoints[type];
    // Includes inactive spots, since those removed in an earlier round are switched off and must
    // be able to return.
    auto spots = gameObject->AllWithin<DentistSpot>(Inactive::Include);
    for (auto* spot : spots) spot->SetActive(false);
    if (type == Dead) return points;
    // Drawn once per tooth, so it shows all its holes or none, and likewise its dirt. A yellow
    // tooth with one hole and two spots of dirt is worth 3 + 4 + 2 = 9 points.
    bool hasHole = Random::Value() < 0.2f;
    bool hasDirt = Random::Value() < 0.35f;
    for (auto* spot : spots) {
        bool isHole = spot->Job() == DentistJob::Drill;
        if (!(isHole ? hasHole : hasDirt)) continue;
        spot->Initialize();
        points += spot->Points();
    }
    return points;
}

// The type is also the index into typeSprites, so that list needs a picture for each of the three
// types.
void KTCStreetDentistMiniGameTooth::ChangeType(int newType) {
    type = newType;
    Picture()->SetSprite(typeSprites.at(type));
}

DentistWork KTCStreetDentistMiniGameTooth::Treat(const KTCStreetDentistMiniGameTool& tool, bool moved) {
    DentistWork work;
    for (auto* spot : gameObject->AllWithin<DentistSpot>()) work += spot->Treat(tool, moved);
    // Takes the tooth's own depth, so that a difference in z can't put the tip outside the
    // picture's bounds.
    Vector3 tip(tool.Tip(), transform->Position().z);
    // A pulled tooth stays active, for its timer, but its picture is off. This keeps it from being
    // brushed or pulled again before it grows back.
    if (!Picture()->Enabled() || !WorksAt(this, tool, Picture()->GetBounds().Contains(tip))) return work;
    if (tool.job == DentistJob::Brush) work += Brush(moved);
    if (tool.job == DentistJob::Pull) work += PullOut(tool);
    return work;
}

// Gives the points of a yellow tooth after one second of movement on it. Other types let the brush
// work without progress or points. Once the second is full, the brush no longer counts as working
// on this tooth.
DentistWork KTCStreetDentistMiniGameTooth::Brush(bool moved) {
    constexpr float kBrushing = 1;  // second
    if (brushedSeconds >= kBrushing) return {};
    if (type != Yellow || !moved) return {.isWorking = true};
    brushedSeconds += Time::Delta();
    if (brushedSeconds < kBrushing) return {.isWorking = true};
    ChangeType(Healthy);
    return {.isWorking = true, .points = kPoints[Yellow]};
}

// Pulls a dead tooth when empty pliers are within reach of its middle. When they are further away,
// it returns just a grip, without isWorking.
DentistWork KTCStreetDentistMiniGameTooth::PullOut(const KTCStreetDentistMiniGameTool& pliers) {
    constexpr float kGrowsBack = 30;  // seconds
    if (type != Dead || pliers.HasTooth()) return {};
    float distance = Distance(pliers.Tip(), WorldPosition());
    // The jaw turns further as the pliers come nearer: -3 degrees at distance 2, -12 at 0.5. The
    // distance is greater than reach here, so it isn't 0 as long as reach isn't negative.
    if (distance > pliers.reach) return {.grip = -6 / distance};
    if (pliers.tooth) {
        pliers.tooth->transform->SetLocalScale(transform->LocalScale());
        pliers.tooth->SetActive(true);
    }
    Picture()->SetEnabled(false);
    // The type stays Dead until then; the hidden picture marks the tooth as pulled.
    After(kGrowsBack, &Self::GrowBack);
    return {.isWorking = true, .points = kPoints[Dead]};
}

// The new tooth is healthy and gives no points, as PullOut has already given them. The type
// changes before the picture returns, so the dead one isn't seen again.
void KTCStreetDentistMiniGameTooth::GrowBack() {
    ChangeType(Healthy);
    Picture()->SetEnabled(true);
    Tween::ScaleFrom(this, {0, 0}, 0.5f);
}

// ---- the tray

void KTCStreetDentistMiniGameTray::Awake() {
    if (!tooth && NumOfChilds()) tooth = transform->Child(0)->gameObject;
}

void KTCStreetDentistMiniGameTray::InstaHide() {
    CancelAllAfter();
    Tween::Stop(this);
    SetWorldPosition(Hidden());
    tooth->SetActive(false);
}

void KTCStreetDentistMiniGameTray::ShowTray() {
    // Drops a HideTray still pending from the tooth before, which would send the tray away as it
    // arrives.
    CancelAllAfter();
    tooth->SetActive(false);
    Tween::MoveTo(this, Shown(), 0.3f).Ease(Ease::InSine);
}

// Hiding the tooth in the pliers makes HasTooth() false, so each pulled tooth is handed over once,
// though UseTool asks at every hold.
bool KTCStreetDentistMiniGameTray::TakeTooth(KTCStreetDentistMiniGameTool* pliers) {
    if (!pliers->HasTooth() || Distance(pliers->Tip(), WorldPosition()) > reach) return false;
    pliers->tooth->SetActive(false);
    tooth->SetActive(true);
    // The tween is local, so the place of the tooth in the pliers is converted into the tray's
    // space.
    Tween::MoveFrom(tooth, transform->InverseTransformPoint(pliers->tooth->transform->Position()), 0.3f).Local();
    Tween::PunchScale(this, {0.15f, 0.15f}, 0.4f);
    After(leavesAfter, &Self::HideTray);
    return true;
}

// ---- the game

void KTCStreetDentistMiniGameManager::Start() {
    if (!teethParent) teethParent = transform;
    if (gameStarterClickable) Listen(gameStarterClickable->OnPointerDown, &Self::StartGame);
    if (leave) Listen(leave->OnPointerDown, &Self::EndGame);
    GiveJobs();
    SetOverlayShown(gameUI, false);
    SetShown(miniGameBody, false);
}

// Tools that aren't set are skipped, and a tool keeps its own tip if the game has none for it.
void KTCStreetDentistMiniGameManager::GiveJobs() {
    auto give = [](auto& tool, DentistJob job, const Ref<Transform>& tip) {
        if (!tool) return;
        tool->job = job;
        if (tip) tool->tip = tip;
    };
    give(cavityRemover, DentistJob::Scrape, cavityRemoverTrigger);
    give(holeRemover, DentistJob::Drill, holeRemoverTrigger);
    give(toothBrush, DentistJob::Brush, toothbrushTrigger);
    give(pliers, DentistJob::Pull, pliersTrigger);
    if (holeRemover && drillSound) holeRemover->working.sound = holeRemover->LoopSound(drillSound);
    // Pliers that already have a tooth, or have fewer than three children, stay as they are. The
    // code below relies on the order of the children.
    if (!pliers || pliers->tooth || pliers->NumOfChilds() < 3) return;
    pliers->jaw = pliers->transform->Child(0);  // then comes the other half, and the tooth between them
    pliers->tooth = pliers->transform->Child(2)->gameObject;
}

// The pipe game on the street knows which parts of the interface are in the way of a game.
static void SetStreetInterfaceShown(bool on) {
    auto street = GameObject::FindAny<KTCStreetPipeGameManager>(Inactive::Include);
    if (street) street->SetInterfaceShown(on);
}

void KTCStreetDentistMiniGameManager::StartGame() {
    session.Begin(this, &Self::HandleEnd);
    if (camPos == Vector3())
        session.LookAt(this);
    else
        session.LookFrom(camPos);
    SetStreetInterfaceShown(false);
    SetShown(miniGameBody, true);
    SetOverlayShown(gameUI, true);
    // Comes after the body is shown, because Tools() doesn't ask for inactive objects and could
    // miss tools in a hidden body.
    RestartGame();
}

// Deals the whole mouth anew until its problems are worth at least 12 points. Both badTeeth and
// fixedTeeth count points, not teeth: a draw of 6 + 3 = 9 is thrown away, one of 6 + 4 + 3 = 13 is
// kept.
void KTCStreetDentistMiniGameManager::RestartGame() {
    constexpr int kEnoughToDo = 12, kMostDraws = 100;  // a mouth with few teeth may never have enough
    fixedTeeth = badTeeth = 0;
    for (int draw = 0; draw < kMostDraws && badTeeth < kEnoughToDo; ++draw) {
        badTeeth = 0;
        for (auto* tooth : teethParent->gameObject->AllWithin<KTCStreetDentistMiniGameTooth>(Inactive::Include))
            badTeeth += tooth->Spawn();
    }
    for (auto* tool : Tools()) {
        tool->game = this;
        tool->ResetTool();
    }
    if (tray) tray->InstaHide();
    SetMeterShining(false);
    ShowMeter(0);
}

float KTCStreetDentistMiniGameManager::MiddleOfTeeth() const {
    auto teeth = teethParent->gameObject->AllWithin<KTCStreetDentistMiniGameTooth>(Inactive::Include);
    float sum = 0;
    for (auto* tooth : teeth) sum += tooth->WorldPosition().y;
    // The mean height of all teeth, so rows of unequal length shift it towards the longer one.
    // Without teeth the parent's height avoids a division by zero.
    return teeth.empty() ? teethParent->Position().y : sum / float(teeth.size());
}

void KTCStreetDentistMiniGameManager::UseTool(KTCStreetDentistMiniGameTool* tool, bool moved) {
    // The tray comes first, so that hadTooth is already false when the pliers have just been
    // emptied.
    if (tray && tray->TakeTooth(tool)) PlaySound(dropToothSound);
    bool hadTooth = tool->HasTooth();
    DentistWork work;
    for (auto* tooth : teethParent->gameObject->AllWithin<KTCStreetDentistMiniGameTooth>())
        work += tooth->Treat(*tool, moved);
    tool->SetWorking(work.isWorking);
    // Must follow SetWorking, which has just set the jaw to 0 and would overwrite the grip.
    if (work.grip != 0 && tool->jaw && tool->openJaw == 0) TurnPart(tool->jaw, work.grip);
    if (tool->HasTooth() && !hadTooth) {
        PlaySound(pullOutToothSound);
        if (tray) tray->ShowTray();
    }
    if (work.points) FixedATooth(work.points);
}

void KTCStreetDentistMiniGameManager::FixedATooth(int points) {
    fixedTeeth += points;
    int full = int(toothMeterStatePositions.size()) - 1;
    // Shares the points evenly among the states, rounding down. With 4 positions and badTeeth 12,
    // 3 points give state 0, 6 give 1 and 12 give 3, the full meter. Fewer than 3 give -1, which
    // isn't higher than the current state and so never reaches ShowMeter.
    int state = std::min(fixedTeeth * (full + 1) / std::max(badTeeth, 1) - 1, full);
    bool isHigher = state > toothMeterState;
    if (isHigher) ShowMeter(state);
    // The victory below comes once: at the full state, further points are no longer higher and
    // just play the fixed sound.
    if (!isHigher || state < full) {
        PlaySound(fixedSound);
        return;
    }
    PlaySound(victorySound);
    Tween::PunchScale(toothMeter, {0.4f, 0.4f}).Delay(1.01f);
    Tween::PunchRotation(toothMeter, {0, 0, 15}, 0.5f).Delay(1.01f);
    SetMeterShining(true);
    StartRoutine(DelayedEndGame());
}

// Lets the meter's effect finish, then waits one more second. Without an effect only the second
// remains; one that loops would hold the game open until the player leaves.
Routine KTCStreetDentistMiniGameManager::DelayedEndGame() {
    auto effect = GetWithin<ParticleSystem>(toothMeter);
    while (effect && effect->IsPlaying()) co_await NextFrame();
    co_await Seconds(1);
    EndGame();
}

void KTCStreetDentistMiniGameManager::ShowMeter(int state) {
    // Stored even without a meter, because FixedATooth compares with it to find the victory.
    toothMeterState = state;
    if (!toothMeter) return;
    if (state < int(toothMeterStates.size())) toothMeter->SetSprite(toothMeterStates[state]);
    if (state < int(toothMeterStatePositions.size()))
        Tween::MoveTo(toothMeter, toothMeterStatePositions[state]).Local();
}

void KTCStreetDentistMiniGameManager::SetMeterShining(bool on) {
    if (toothMeter && toothMeter->transform->ChildCount()) toothMeter->transform->Child(0)->gameObject->SetActive(on);
}

void KTCStreetDentistMiniGameManager::HandleEnd() {
    SetStreetInterfaceShown(true);
    // Stops a DelayedEndGame that still waits when the player leaves early; it could otherwise end
    // the next game.
    StopAllRoutines();
    // Done while the body is still shown, for the same reason as in StartGame.
    for (auto* tool : Tools()) tool->ResetTool();
    SetShown(miniGameBody, false);
    SetOverlayShown(gameUI, false);
}
