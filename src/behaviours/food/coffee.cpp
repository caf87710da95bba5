#include "behaviours/food/food_item.h"
#include "behaviours/toolkit/fill_in.h"
#include "core/objects/hovering.h"
#include "engine/particles/particle_system.h"

namespace {

// A coffee cup. Its coffee is a picture that grows. The cup breaks when it falls from high up. Empty, it can hang on a
// hook.
class KTECoffeeCup : public KTInteractive {
    COMPONENT(KTECoffeeCup, KTInteractive)
    Ref<Sprite> broken, brokenWithCoffee;
    Ref<GameObject> growThis;  // the coffee; full at scale 1
    bool isBroken = false;
    Vector3 rotate;  // degrees, on the hook
    KTSocketTag hangedSocket;

    void Start() override {
        whole = Picture()->GetSprite();
        if (!growThis) {
            FillIn(growThis, this);
            growThis->transform->SetLocalScale({0, 0, 1});
        }
        Listen(Draggable()->OnDestroyEvent, &Self::Reset);
    }

    bool IsFull() const { return CoffeeLevel() >= 1; }
    void StartGrowingCoffee() {
        if (!growing) growing = StartRoutine(Grow());
    }

    void StopGrowingCoffee() { growing.Stop(); }

    void BeforeSave() override {
        if (isBroken) Draggable()->DestroyMe();  // or else the next cup would look broken
    }

    void OnPointerDown(Vector2) override { Picture()->transform->SetLocalEuler({}); }
    void OnPointerUp(Vector2) override { letGoHeight = WorldPosition().y; }
    void OnOverSocketRecieve(KTSocket* socket) override {
        if (socket->socketTag != hangedSocket.socketTag) return;
        if (CoffeeLevel() > 0.01f)
            socket->Discard(Draggable());
        else
            Picture()->transform->SetLocalEuler(rotate);
    }

    void OnGroundDroped(const Collision2D&) override {
        constexpr float kBreaksFrom = 3;
        if (isBroken || letGoHeight - WorldPosition().y <= kBreaksFrom) return;
        isBroken = true;
        Picture()->SetSprite(CoffeeLevel() > 0.5f ? brokenWithCoffee : broken);
        growThis->SetActive(false);
        SetCollider(false);
        StartRoutine(FadeAway());
    }

  private:
    float CoffeeLevel() const { return growThis->transform->LocalScale().x; }
    Ref<SpriteRenderer> Picture() const { return Within<SpriteRenderer>(Inactive::Include); }
    Routine Grow() {  // faster and faster, as it is poured
        for (float step = 0.001f; !IsFull(); step += 0.001f) {
            float size = std::min(CoffeeLevel() + step, 1.f);
            growThis->transform->SetLocalScale({size, size, 1});
            co_await NextFrame();
        }
    }

    Routine FadeAway() {
        co_await Seconds(4);
        co_await Over(3, [this](float part) { Picture()->SetAlpha(1 - part); });
        Draggable()->DestroyMe();
    }

    void Reset() {  // the next cup grows back whole
        StopAllRoutines();
        isBroken = false;
        letGoHeight = 0;  // or it would break again as it comes down at home
        Picture()->SetSprite(whole);
        Picture()->SetAlpha(1);
        growThis->SetActive(true);
        growThis->transform->SetLocalScale({0, 0, 1});
    }

    Ref<Sprite> whole;
    RoutineHandle growing;
    float letGoHeight = 0;  // where the finger let go of it
};
DESCRIBE(KTECoffeeCup, broken, brokenWithCoffee, growThis, isBroken, rotate, hangedSocket).NotSaved();
METHODS(KTECoffeeCup, StartGrowingCoffee, StopGrowingCoffee);

// A coffee pot. While its spout is over a cup, it pours coffee.
class KTEKettle : public KTInteractive {
    COMPONENT(KTEKettle, KTInteractive)
    KTHoverTag hov;               // of the cups' openings
    Ref<GameObject> targetPoint;  // the spout
    Vector3 rotatePoint;          // degrees, while it pours
    Ref<ParticleSystem> ps;
    Vector3 snapPosition;  // of its picture, from the opening

    void Start() override { FillIn(targetPoint, this); }
    void OnPointerHold(Vector2) override {
        auto opening = OpeningBelowSpout();
        auto cupBelow = GetAbove<KTECoffeeCup>(opening);
        if (!cupBelow || cupBelow != cupBeingFilled) StopPouring();
        if (!cupBelow) return;
        cupBeingFilled = cupBelow;
        cupBeingFilled->StartGrowingCoffee();
        if (ps) ps->Play();
        Picture()->SetLocalEuler(rotatePoint);
        Picture()->SetPosition(opening->WorldPosition3() + snapPosition);
    }

    void OnPointerUp(Vector2) override { StopPouring(); }

  private:
    Transform* Picture() const { return transform->Child(0); }

    // The opening of a cup that isn't full; or null.
    Ref<KTHovering> OpeningBelowSpout() const {
        Vector2 spout = targetPoint->transform->Position();
        for (auto& hit : Physics2D::RaycastAll(spout, {}, 0, LayerMask::Of("L_SOCKET"))) {
            auto opening = hit.collider->gameObject->Get<KTHovering>();
            if (!opening || opening->hoverTag != hov.hoverTag) continue;
            auto cupBelow = opening->Above<KTECoffeeCup>();
            if (cupBelow && !cupBelow->IsFull()) return opening;
        }
        return nullptr;
    }

    void StopPouring() {
        if (cupBeingFilled) cupBeingFilled->StopGrowingCoffee();
        cupBeingFilled = nullptr;
        if (ps) ps->Stop();
        Picture()->SetLocalEuler({});
        Picture()->SetLocalPosition({});
    }

    Ref<KTECoffeeCup> cupBeingFilled;
};
DESCRIBE(KTEKettle, hov, targetPoint, rotatePoint, ps, snapPosition).NotSaved();

// Refills the coffee on this object 90 seconds after the last sip, and whenever the player looks at another app.
class KTECoffeeRespawner : public KTBehaviour {
    COMPONENT(KTECoffeeRespawner, KTBehaviour)
    int timesChanged = 0;  // sips

    void WhenPaused() override { Refill(); }
    void Start() override { Listen(Get<KTEFoodItem>()->OnStateChanged, &Self::HandleStateChanged); }
    void HandleStateChanged() {
        ++timesChanged;
        int sips = int(Get<KTEFoodItem>()->foodSprites.size()) - 1;
        if (timesChanged == sips) After(90, &Self::Refill);
    }

    void Refill() {
        CancelAllAfter();
        timesChanged = 0;
        Get<KTEFoodItem>()->Reset();
    }
};
DESCRIBE(KTECoffeeRespawner, timesChanged).Needs<KTEFoodItem>();
METHODS(KTECoffeeRespawner, Refill);
}  // namespace
