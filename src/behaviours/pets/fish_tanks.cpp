#include "behaviours/animation/sprite_animation.h"
#include "behaviours/animation/tapped_animation.h"
#include "behaviours/toolkit/lists.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

namespace {

// A fish and the water in which it swims to and fro. Places are local, seen from the fish's parent.
struct Swimmer {
    Ref<Transform> fish;
    float left = 0, right = 0;  // x of both ends of the water
    bool isDrawnToRight = false;
    float height = 0;  // of its lane

    bool SwimsRight() const {
        Vector3 ahead = fish->LocalRotation() * Vector3(fish->LocalScale().x, 0, 0);
        return (ahead.x > 0) == isDrawnToRight;
    }

    void TurnTo(bool right) {
        if (SwimsRight() == right) return;
        Vector3 scale = fish->LocalScale();
        fish->SetLocalScale({-scale.x, scale.y, scale.z});
    }

    // Swims so many units ahead. At the end of the water the fish turns, and the answer is true.
    bool Swim(float distance) {
        if (left > right) std::swap(left, right);  // the tank is mirrored
        bool toRight = SwimsRight();
        Vector3 position = fish->LocalPosition();
        position.x = Clamp(position.x + (toRight ? distance : -distance), left, right);
        fish->SetLocalPosition(position);
        if (position.x != (toRight ? right : left)) return false;
        TurnTo(!toRight);
        return true;
    }
};

// A fish in a tank. It idles, swims or darts by chance, and flees when a finger knocks at the glass near it.
class KTCStreetFishInTank : public KTBehaviour {
    COMPONENT(KTCStreetFishInTank, KTBehaviour)
    Ref<BoxCollider2D> border;  // the water
    float speed = 0.1f;         // units a second

    void OnRoomShownOrHidden(bool shown) override {
        if (shown)
            StartFish();
        else
            StopFish();
    }

    void StartFish() {
        StopFish();
        if (border) StartRoutine(DoStuff());
    }

    void StopFish() {
        StopAllRoutines();
        StopFins();
    }

    void Scare() { panic = true; }  // it darts away
    void FleeFrom(Vector2 knock) {
        Swimmer self{transform};
        if (self.SwimsRight() == (knock.x > WorldPosition().x)) self.TurnTo(!self.SwimsRight());
        Scare();
    }

  private:
    struct Move {
        float minSeconds, maxSeconds;
        float speed;  // a part of the fish's own speed
        bool movesFins, goesOnAfterTurn;
    };
    static constexpr Move kIdle{
        .minSeconds = 0.25f, .maxSeconds = 1, .speed = 0.5f, .movesFins = false, .goesOnAfterTurn = false},
        kSwim{.minSeconds = 0.5f, .maxSeconds = 1, .speed = 1, .movesFins = true, .goesOnAfterTurn = false},
        kDart{.minSeconds = 0.25f, .maxSeconds = 0.5f, .speed = 4, .movesFins = true, .goesOnAfterTurn = true};
    static constexpr float kPanic = 2;  // seconds that an escape lasts longer

    static const Move& RandomMove() {
        float mood = Random::Value();
        if (mood < 0.4f) return kIdle;
        return mood < 0.95f ? kSwim : kDart;
    }

    Routine DoStuff() {
        for (;;) {
            bool flees = panic;
            panic = false;
            const Move& move = flees ? kDart : RandomMove();
            double end = Time::Now() + Random::Range(move.minSeconds, move.maxSeconds) + (flees ? kPanic : 0);
            if (move.movesFins) MoveFins();
            for (bool goesOn = true; goesOn && !panic && !Time::IsPast(end);) {
                goesOn = !InWater().Swim(speed * move.speed * Time::Delta()) || move.goesOnAfterTurn;
                co_await NextFrame();
            }
            StopFins();
            co_await NextFrame();
        }
    }

    Swimmer InWater() const {
        Bounds water = border->GetBounds();
        Bounds body = Get<BoxCollider2D>()->GetBounds();
        auto place = [&](float x) {
            auto tank = transform->Parent();
            return tank ? tank->InverseTransformPoint({x, 0, 0}).x : x;
        };
        return {transform, place(water.Min().x + body.extents.x), place(water.Max().x - body.extents.x)};
    }

    void MoveFins() {
        if (auto fins = Get<KTESpriteAnimation>()) fins->PlayAnimation();
        if (auto fins = Get<KTCStreetSpriteAnimation>()) fins->Play();
    }

    void StopFins() {
        if (auto fins = Get<KTESpriteAnimation>()) fins->StopAnimation();
        if (auto fins = Get<KTCStreetSpriteAnimation>()) fins->Stop();
    }

    bool panic = false;
};
DESCRIBE(KTCStreetFishInTank, border, speed).NotSaved();
METHODS(KTCStreetFishInTank, StartFish, StopFish, Scare);

// A tank with a glass to knock at.
class KTCStreetFishManager : public KTInteractive {
    COMPONENT(KTCStreetFishManager, KTInteractive)
    List<Ref<KTCStreetFishInTank>> fishes;
    Ref<AudioClip> tapGlass;
    List<Ref<AudioClip>> sounds;  // one of them, when a fish was near

    void OnPointerDown(Vector2 position) override {
        constexpr float kNear = 1;
        PlaySoundHere(tapGlass);
        bool isAnyNear = false;
        for (auto& fish : fishes) {
            if (!fish || Distance(fish->WorldPosition(), position) >= kNear) continue;
            fish->FleeFrom(position);
            isAnyNear = true;
        }
        if (isAnyNear) PlaySoundHere(RandomOf(sounds));
    }
};
DESCRIBE(KTCStreetFishManager, fishes, tapGlass, sounds).NotSaved().Ignores({"activeRoom"});  // it's the tank's room

// A tank where each fish has its own lane. The lanes are the children of this object, in the order of the fishes, and
// each lane has two children as its ends. A tap makes the fishes hurry for a moment.
class KTCHospitalFish : public KTInteractive {
    COMPONENT(KTCHospitalFish, KTInteractive)
    struct FishPosition {
        RECORD(FishPosition)
        Vector2 pos1, pos2;  // the left end, and the right one
        bool dir = false;    // to the left
    };
    List<FishPosition> fishPos;  // calculated from the lanes
    List<RGameObject> fish;
    float speed = 0.03f;  // units a second, shared by all fishes

    void Start() override { baseSpeed = speed; }
    void WhenLoaded() override {
        if (!swimmers.empty()) return;  // after a pause, they swim on
        fishPos.assign(fish.size(), {});
        for (size_t i = 0; i < fish.size() && i < size_t(transform->ChildCount()); ++i) {
            auto* lane = transform->Child(int(i));
            if (!fish[i].IsAssigned() || lane->ChildCount() < 2) continue;
            auto* body = fish[i].Target()->transform;
            auto endOfLane = [&](int child) -> Vector2 {
                Vector3 position = lane->Child(child)->Position();
                return body->Parent() ? body->Parent()->InverseTransformPoint(position) : position;
            };
            fishPos[i] = {endOfLane(0), endOfLane(1), Random::Index(2) == 0};
            swimmers.push_back({body, fishPos[i].pos1.x, fishPos[i].pos2.x, true, fishPos[i].pos1.y});
            body->SetLocalScale({1, 1, 1});
            swimmers.back().TurnTo(!fishPos[i].dir);
        }
        OnRoomShownOrHidden(IsRoomShown());
    }

    void OnRoomShownOrHidden(bool shown) override {
        StopAllRoutines();
        if (shown && !swimmers.empty()) StartRoutine(YMoveFish());
    }

    void OnPointerUp(Vector2) override {
        speed = baseSpeed * 2.3f;
        Postpone(1.5f, &Self::ReturnSpeed);
    }

    void BeforeSave() override { ReturnSpeed(); }
    void ReturnSpeed() { speed = baseSpeed; }

  private:
    Routine YMoveFish() {
        for (;; co_await NextFrame()) {
            float step = speed * Time::Delta() / float(swimmers.size());
            for (auto& swimmer : swimmers) {
                if (!swimmer.fish) continue;
                swimmer.Swim(step);
                Vector3 position = swimmer.fish->LocalPosition();
                swimmer.fish->SetLocalPosition({position.x, MoveTowards(position.y, swimmer.height, step), 0});
            }
        }
    }

    List<Swimmer> swimmers;
    float baseSpeed = 0;
};
DESCRIBE(KTCHospitalFish::FishPosition, pos1, pos2, dir);
DESCRIBE(KTCHospitalFish, fishPos, fish, speed);
METHODS(KTCHospitalFish, ReturnSpeed);

// A fish that swims slowly or fast. A tap on it changes this.
class KTCPoliceFish : public KTBehaviour {
    COMPONENT(KTCPoliceFish, KTBehaviour)
    Ref<KTClickableObject> clickable;
    float slowSpeed = 0, fastSpeed = 0;  // units a second
    bool fast = false;

    void Start() override {
        if (clickable) Listen(clickable->OnPointerDown, &Self::Pressed);
    }

    void OnRoomShownOrHidden(bool shown) override {
        StopAllRoutines();
        Tween::Stop(this, TweenKind::Move);
        if (shown) StartRoutine(YSwim());
    }

  private:
    void Pressed() {
        fast = !fast;
        speed = fast ? fastSpeed : slowSpeed;
        OnRoomShownOrHidden(true);  // it swims on at this speed
    }

    Routine YSwim() {
        for (Swimmer self{transform};; self.TurnTo(!self.SwimsRight())) {
            float end = self.SwimsRight() ? 1.092f : -1.086f;
            co_await Tween::MoveTo(this, OnlyX(end)).Local().Speed(speed).Ease(Ease::InSine);
        }
    }

    float speed = 0.2f;  // until the first tap
};
DESCRIBE(KTCPoliceFish, clickable, slowSpeed, fastSpeed, fast);

}  // namespace
