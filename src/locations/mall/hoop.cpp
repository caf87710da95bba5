#include <map>

#include "behaviours/animation/sprite_animation.h"
#include "behaviours/play/hoop.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/work.h"
#include "core/game/utilities.h"
#include "engine/animate/tween.h"
#include "engine/draw/written.h"
#include "locations/mall/machine_sounds.h"

// The basketball hoop and its balls.
namespace {

// A basketball hoop. Balls that are put in front of it fly into its net, and then wait in a basket. The button begins a
// game: each ball in the net counts, and falls over the pegs to the bottom, where fingers can take it.
class KTCMallBasketHoop : public Hoop {
    COMPONENT(KTCMallBasketHoop, Hoop)
    struct Edge {
        RECORD(Edge)
        Ref<Collider2D> collider;
        Vector2 push;  // how far a ball jumps off the rim
        float duration = 0;
    };
    struct Net {
        RECORD(Net)
        Ref<Transform> transform;
        Ref<Collider2D> collider;
        Ref<Transform> leftLimit, rightLimit;  // only kept for saved rooms
    };
    struct Cover {
        RECORD(Cover)
        Ref<KTESpriteAnimation> stateAnimation, keepBallAnimation;  // shut or open; basket empty or full
        Ref<SortingGroup> sortingGroup;                             // holds the balls
        int closedOrder = 0, openOrder = 0;
        int index = 0;             // the peg at which the basket is
        float dropBallsDelay = 0;  // seconds from the button to the game
    };
    struct Target {
        RECORD(Target)
        Ref<Transform> transform;
        float horizontalForce = 0;  // how far a ball jumps aside
        float duration = 0;         // seconds for each unit of the way
    };
    struct Sounds {
        RECORD(Sounds)
        Ref<Transform> parent;  // they come from there; null: from the hoop
        float volume = 1, maxDistance = 5;
        bool is3D = true;
        Ref<AudioClip> button, background, backboard, ballInNet;
        List<Ref<AudioClip>> score;
        Ref<AudioClip> start, end;
    };
    bool isActive = false;  // true during a game
    Ref<KTSocket> throwArea, ballArea;
    Ref<KTClickableObject> button;
    float upForce = 0, horizontalForce = 0, throwDuration = 0;
    Vector3 throwRotation;  // degrees a frame
    Vector2 scaleTo;
    int gameDuration = 60;  // seconds
    RComponent rscore, rtime;
    Edge edge;
    Net net;
    Cover cover;
    List<Target> targets;  // the pegs, from the top
    Sounds sounds;
    bool reachesNet = false;  // each throw, from any height; otherwise a ball comes down as high as it was let go

    void Start() override {
        flight = {.height = upForce, .seconds = throwDuration, .size = scaleTo};
        background = LoopSound(sounds.background, sounds.volume);
        if (auto loop = background.Controller()) loop->SetMaxDistance(sounds.maxDistance);
    }

    void WhenLoaded() override {
        score = rscore.GetTarget<IText>();
        time = rtime.GetTarget<IText>();
        if (throwArea) Listen(throwArea->OnReceivedObject, &Self::HandleReceived);
        if (button) Listen(button->OnPointerDown, &Self::ButtonPointerDown);
        if (cover.stateAnimation) cover.stateAnimation->PutAt(false);
        if (cover.keepBallAnimation) cover.keepBallAnimation->PutAt(!KeptBalls().empty());
        Reset();
        for (auto& ball : KeptBalls()) LayDown(ball.get());
        if (auto ball = throwArea ? throwArea->FirstChild() : nullptr) HandleReceived(ball);
    }

    void BeforeSave() override {
        Super::BeforeSave();
        for (auto& ball : std::vector(moving)) LayDown(ball.get());
        Reset();
    }

    void ThrowFlicked(KTBehaviour* ball, Vector2 flick) { StartThrow(ball, Aim(ball, flick)); }
    // Throws a ball from where it is. The ball is helped a part of the way to the middle of the net.
    void ReceiveBall(KTBehaviour* ball) {
        constexpr float kAim = 5 / 9.f;
        Vector2 position = ball->WorldPosition(), middle = net.collider->GetBounds().center;
        if (net.transform) middle.x = net.transform->Position().x;
        float height = reachesNet ? middle.y + position.y - Bottom(ball).y : position.y;
        StartThrow(ball, {Lerp(position.x, middle.x, kAim), height});
    }

  protected:
    Collider2D* Region() const override { return net.collider.get(); }
    void HandleLanded(KTBehaviour* ball, bool isIn) override {
        if (isIn) PlayAs(sounds, *this, sounds.ballInNet);
        PlayAs(sounds, *this, sounds.backboard);
        if (isIn && isActive) {
            PlayAs(sounds, *this, RandomOf(sounds.score));
            WriteNumber(score, ++currentScore);
        }
        bool isOnRim = !isIn && edge.collider && edge.collider->Contains(Bottom(ball));
        StartRoutine(Drop(ball, 0, isOnRim));
    }

  private:
    // Balls that fly or fall can't be touched.
    void StartThrow(KTBehaviour* ball, Vector2 landing) {
        if (IsMoving(ball)) return;
        moving.push_back(ball);
        LockMoving();
        KTUtilities::SetParent(ball, cover.sortingGroup.get());
        ShowKeeper();
        flight.spin = SpinAt(ball->WorldPosition());
        Throw(ball, landing);
    }

    // Degrees a second: a ball spins faster beside the middle of the hoop, and the other way on the other side.
    float SpinAt(Vector2 place) const {
        return 30 * throwRotation.z * transform->InverseTransformPoint(Vector3(place)).x;
    }

    bool IsMoving(const KTBehaviour* ball) const { return IsListed(moving, ball); }
    void LockMoving() {
        flyingLock.Open();
        for (auto& ball : moving)
            if (ball) flyingLock.CloseAll(ball);
    }

    void HandleReceived(KTDraggableObject* ball) { StartRoutine(YThrow(ball)); }
    Routine YThrow(Ref<KTDraggableObject> ball) {
        co_await NextFrame();
        if (!ball || !throwArea->Contains(ball)) co_return;
        throwArea->ForceRemove(ball);
        ReceiveBall(ball);
    }

    // The ball falls from peg to peg: to the basket, or during a game past the basket to the bottom.
    Routine Drop(Ref<KTBehaviour> ball, int firstPeg, bool isOnRim = false) {
        ball->SetCollider(true);  // content may have switched it off in the basket
        if (isOnRim) co_await Jump(ball, ball->WorldPosition() + edge.push, ball->Scale(), edge.duration);
        bool isLow = ball && IsBelowBasket(ball.get());
        for (int peg = firstPeg; peg < int(targets.size()) && (isActive || isLow || peg <= cover.index); ++peg) {
            if (!ball) co_return;
            auto& target = targets[peg];
            if (!target.transform) continue;
            Vector2 position = ball->WorldPosition(), pegPosition = target.transform->Position();
            float rise = position.y - Bottom(ball).y;
            if (pegPosition.y >= position.y - rise) continue;
            float aside = pegPosition.x > position.x ? -target.horizontalForce : target.horizontalForce;
            Vector2 landing{position.x + aside, pegPosition.y + rise};
            co_await Jump(ball, landing, target.transform->LocalScale(),
                          target.duration * (landing - position).Length());
        }
        if (ball) LayDown(ball.get());
    }

    Routine Jump(Ref<KTBehaviour> ball, Vector2 to, Vector2 size, float seconds) const {
        Vector2 start = ball->WorldPosition(), oldSize = ball->Scale();
        float oldAngle = ball->LocalRotation(), spin = -2 * SpinAt(to) * seconds;
        co_await Over(seconds, [=](float part) {
            if (!ball) return;
            ball->SetWorldPosition({Lerp(start.x, to.x, part), Lerp(start.y, to.y, part * part)});
            ball->SetScale(Lerp(oldSize, size, part));
            ball->SetLocalRotation(oldAngle + spin * part);
        });
    }

    // The ball stays in the basket, or lies at the bottom, where it can be taken.
    void LayDown(KTBehaviour* ball) {
        std::erase(moving, ball);
        LockMoving();
        if (!ball) return;
        ball->SetLocalRotation(0);
        if (isActive || IsBelowBasket(ball))
            PutAtBottom(ball);
        else
            PutIntoBasket(ball, *Basket());  // also if the ball was still on its way
        ShowKeeper();
    }

    Ref<Transform> Basket() const {
        return size_t(cover.index) < targets.size() ? targets[cover.index].transform : nullptr;
    }
    bool IsBelowBasket(const KTBehaviour* ball) const {
        auto basket = Basket();
        return !basket || Bottom(ball).y < basket->Position().y - 0.1f;
    }

    void PutAtBottom(KTBehaviour* ball) {
        auto lastPeg = targets.empty() ? nullptr : targets.back().transform;
        ball->SetScale(lastPeg ? Vector2(lastPeg->LocalScale()) : Vector2(1, 1));
        auto thing = ball->Get<KTDraggableObject>();
        if (ballArea) {
            ball->SetWorldPositionX(RestingX(*ball));
            if (thing && ballArea->Receive(thing)) return;
            KTUtilities::SetParent(ball, ballArea.get());
            ball->SetLocalPosition({ball->LocalPosition().x, 0});
        }
        if (thing) thing->BeginDrop();
    }

    void PutIntoBasket(KTBehaviour* ball, const Transform& basket) {
        constexpr float kSide = 0.6f;
        ball->SetScale(basket.LocalScale());
        Vector2 position = ball->WorldPosition();
        Vector2 middle = basket.Position();
        ball->SetWorldPosition(
            {Clamp(position.x, middle.x - kSide, middle.x + kSide), middle.y + position.y - Bottom(ball).y});
        if (auto thing = ball->Get<KTDraggableObject>()) ListenOnce(thing->OnPointerDown, &Self::HandleTaken);
    }

    // The x at the bottom: where the ball has fallen, or if another ball lies there, the one farthest from all balls.
    float RestingX(const KTBehaviour& fallen) const {
        constexpr float kHalfBall = 0.45f, kStep = 0.1f;
        float x = fallen.WorldPosition().x;
        auto area = ballArea->Collider();
        if (!area) return x;
        float left = area->GetBounds().Min().x + kHalfBall;
        float right = std::max(left, area->GetBounds().Max().x - kHalfBall);
        auto gapAt = [&](float place) {
            float gap = right - left;
            for (auto* ball : ballArea->transform->Children())
                if (ball != fallen.transform) gap = std::min(gap, std::abs(ball->Position().x - place));
            return gap;
        };
        x = Clamp(x, left, right);
        if (gapAt(x) >= 2 * kHalfBall) return x;
        for (float place = left; place < right + kStep / 2; place += kStep)
            if (gapAt(place) > gapAt(x)) x = place;
        return x;
    }

    void HandleTaken(Object* ball) {
        As<KTDraggableObject>(ball)->ResetTransScaleAndRotationToDefault();
        After(0.1f, &Self::ShowKeeper);  // when the ball has left the basket
    }

    List<Ref<KTBehaviour>> KeptBalls() const {
        List<Ref<KTBehaviour>> kept;
        if (!cover.sortingGroup) return kept;
        for (auto* child : cover.sortingGroup->transform->Children())
            if (auto ball = child->Get<IRequireOrderAndLayerUpdate>(); ball && !IsMoving(ball)) kept.push_back(ball);
        return kept;
    }

    void ShowKeeper() { Turn(cover.keepBallAnimation, !KeptBalls().empty()); }
    static void Turn(const Ref<KTESpriteAnimation>& look, bool toEnd) {
        if (!look || look->IsAtEnd() == toEnd) return;
        bool hasSteps = look->sprites.size() > 2;
        if (hasSteps && !look->IsPlaying())
            look->PlayAnimation();
        else
            look->PutAt(toEnd);
    }

    void ButtonPointerDown() {
        PlayAs(sounds, *this, sounds.button);
        CancelAfter(&Self::Tick);
        Postpone(cover.dropBallsDelay, &Self::Activate);
        SetCoverOpen(!isActive);
    }

    void SetCoverOpen(bool open) {
        Turn(cover.stateAnimation, open);
        if (cover.sortingGroup) cover.sortingGroup->SetSortingOrder(open ? cover.openOrder : cover.closedOrder);
    }

    void Activate() {
        if (isActive) {
            PlayAs(sounds, *this, sounds.end);
            Reset();
            return;
        }
        isActive = true;
        PlayAs(sounds, *this, sounds.start);
        background.Play();
        currentScore = 0;
        currentTime = gameDuration;
        WriteNumber(score, currentScore);
        WriteNumber(time, currentTime);
        Every(1, 1, &Self::Tick);
        for (auto& ball : KeptBalls()) {
            moving.push_back(ball);
            StartRoutine(Drop(ball, cover.index));
        }
        LockMoving();
        ShowKeeper();
    }

    void Tick() {
        if (currentTime < 1)
            ButtonPointerDown();
        else
            WriteNumber(time, --currentTime);
    }

    void Reset() {
        isActive = false;
        CancelAllAfter();
        background.Stop();
        SetCoverOpen(false);
        if (time) time->SetText("");
    }

    static void WriteNumber(const Ref<IText>& display, int number) {
        if (display) display->SetText(std::to_string(number));
    }

    Ref<IText> score, time;
    int currentScore = 0, currentTime = 0;
    OwnSound background;
    List<Ref<KTBehaviour>> moving;
    TouchLock flyingLock;
};
DESCRIBE(KTCMallBasketHoop::Edge, collider, push, duration);
DESCRIBE(KTCMallBasketHoop::Net, transform, collider, leftLimit, rightLimit);
DESCRIBE(KTCMallBasketHoop::Cover, stateAnimation, keepBallAnimation, sortingGroup, closedOrder, openOrder, index,
         dropBallsDelay);
DESCRIBE(KTCMallBasketHoop::Target, transform, horizontalForce, duration);
DESCRIBE(KTCMallBasketHoop::Sounds, parent, volume, maxDistance, is3D, button, background, backboard, ballInNet, score,
         start, end);
DESCRIBE(KTCMallBasketHoop, isActive, throwArea, ballArea, button, upForce, horizontalForce, throwDuration,
         throwRotation, scaleTo, gameDuration, rscore, rtime, edge, net, cover, targets, sounds, reachesNet)
    .ContentOnly({"reachesNet"});

// Balls that a finger can throw at a hoop, from any place. With limits, a ball first flies the way of the finger, but
// not beyond the limits, and is thrown from there.
class KTCMallBallThrow : public KTBehaviour {
    COMPONENT(KTCMallBallThrow, KTBehaviour)
    float throwDuration = 1;  // seconds for each unit of the way within the limits
    Ease throwType = Ease::Linear;
    float forceX = 1, forceY = 1;  // factors for the finger's way
    Vector2 limitX, limitY;  // lowest and highest place of a ball's edges, seen from this object; (0, 0): no limits
    RComponent basketHoop;
    List<RComponent> items;  // the balls

    void WhenLoaded() override {
        for (auto& item : items) {
            if (auto ball = item.GetTarget<KTClickableObject>()) {
                Listen(ball->OnPointerDown, &Self::Clickable_OnPointerDown);
                Listen(ball->OnPointerUp, &Self::Clickable_OnPointerUp);
            }
        }
    }

  private:
    void Clickable_OnPointerDown(Object* ball, Vector2 position) { startPoints[ball] = position; }
    void Clickable_OnPointerUp(Object* ball, Vector2 position) {
        auto pressed = startPoints.find(ball);
        if (pressed == startPoints.end()) return;
        Vector2 flick = position - pressed->second;
        startPoints.erase(pressed);
        if (limitX != Vector2() || limitY != Vector2())
            FlyToLimits(As<KTBehaviour>(ball), {flick.x * forceX, flick.Length() * forceY});
        else if (auto hoop = basketHoop.GetTarget<KTCMallBasketHoop>())
            hoop->ThrowFlicked(As<KTBehaviour>(ball), {flick.x * forceX, flick.y * forceY});
    }

    void FlyToLimits(Ref<KTBehaviour> ball, Vector2 way) {
        auto shape = ball->Get<Collider2D>();
        Vector2 half, from = WorldPosition();
        if (shape) half = shape->GetBounds().Size() / 2;
        auto within = [](float place, Vector2 limits, float edge) {
            return std::max(std::min(place, limits.y - edge), limits.x + edge);
        };
        Vector2 goal = ball->WorldPosition() + way - from;
        goal = from + Vector2(within(goal.x, limitX, half.x), within(goal.y, limitY, half.y));
        float seconds = throwDuration * way.y;
        auto& flying = flights.Of(ball);
        Tween::MoveTo(ball, goal, seconds).Ease(throwType);
        flying.Begin(this, seconds, [this, ball, goal] {
            if (!ball) return;
            Tween::Stop(ball);
            ball->SetWorldPosition(goal);
            if (auto hoop = basketHoop.GetTarget<KTCMallBasketHoop>()) hoop->ReceiveBall(ball);
        });
        flying.lock.CloseAll(ball);
    }

    std::map<Object*, Vector2> startPoints;
    TimedWorks flights;  // of each ball
};
DESCRIBE(KTCMallBallThrow, throwDuration, throwType, forceX, forceY, limitX, limitY, basketHoop, items).NotSaved();

// Takes only things that were below objectsParent at the first start, like the balls of a game. It remembers their
// identifiers, so that it knows them after a restart, wherever they lie.
class KTCMallDraggableFilter : public KTBehaviour {
    COMPONENT(KTCMallDraggableFilter, KTBehaviour)
    Ref<KTSocket> socket;
    Ref<Transform> objectsParent;
    List<int> id;

    void Start() override {
        if (objectsParent)
            for (auto* thing : objectsParent->gameObject->AllWithin<KTDraggableObject>())
                if (!IsKnown(thing)) id.push_back(thing->IdentifierID());
        if (socket) socket->draggableIgnoreInterogations.Add(this, &Self::IgnoreThis);
    }

  private:
    bool IsKnown(const KTDraggableObject* thing) const {
        int itsID = thing->IdentifierID();
        return itsID != 0 && IsListed(id, itsID);
    }

    bool IgnoreThis(KTDraggableObject* thing) { return !IsKnown(thing); }
};
DESCRIBE(KTCMallDraggableFilter, socket, objectsParent, id);

}  // namespace
