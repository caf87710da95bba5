#include "behaviours/food/food_item.h"
#include "core/objects/hovering.h"
#include "engine/draw/mesh.h"
#include "engine/object/kept.h"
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
        Listen(Draggable()->OnDestroyEvent, &Self::Reset);
    }

    bool IsFull() const { return Coffee() >= 1; }
    void StartGrowingCoffee() {
        if (!growing) growing = StartRoutine(Grow());
    }

    void StopGrowingCoffee() { growing.Stop(); }

    void BeforeSave() override {
        if (isBroken) Draggable()->DestroyMe();  // or else the next cup would look broken
    }

    void OnPointerDown(Object*, Vector2) override { Picture()->transform->SetLocalEuler({}); }
    void OnPointerUp(Object*, Vector2) override { letGoAt = WorldPosition().y; }
    void OnOverSocketRecieve(Object*, KTSocket* socket) override {
        if (socket->socketTag != hangedSocket.socketTag) return;
        if (Coffee() > 0.01f)
            socket->Discard(Draggable());
        else
            Picture()->transform->SetLocalEuler(rotate);
    }

    void OnGroundDroped(Object*, const Collision2D&) override {
        if (isBroken || letGoAt - WorldPosition().y <= 3) return;
        isBroken = true;
        Picture()->SetSprite(Coffee() > 0.5f ? brokenWithCoffee : broken);
        growThis->SetActive(false);
        SetCollider(false);
        StartRoutine(FadeAway());
    }

  private:
    float Coffee() const { return growThis->transform->LocalScale().x; }
    Ref<SpriteRenderer> Picture() const { return Below<SpriteRenderer>(Inactive::Include); }
    Routine Grow() {  // faster and faster, as it is poured
        for (float step = 0.001f; !IsFull(); step += 0.001f) {
            float size = std::min(Coffee() + step, 1.f);
            growThis->transform->SetLocalScale({size, size, 1});
            co_await NextFrame();
        }
    }

    Routine FadeAway() {
        co_await Seconds(4);
        co_await Over(3, [this](float part) { Picture()->SetAlpha(1 - part); });
        Draggable()->DestroyMe();
    }

    void Reset(Object*) {  // the next cup grows back whole
        StopAllRoutines();
        isBroken = false;
        Picture()->SetSprite(whole);
        Picture()->SetAlpha(1);
        growThis->SetActive(true);
        growThis->transform->SetLocalScale({0, 0, 1});
    }

    Ref<Sprite> whole;
    RoutineHandle growing;
    float letGoAt = 0;
};
DESCRIBE(KTECoffeeCup, broken, brokenWithCoffee, growThis, isBroken, rotate, hangedSocket)
.NotSaved();

// A coffee pot. While its spout is over a cup, it pours coffee.
class KTEKettle : public KTInteractive {
    COMPONENT(KTEKettle, KTInteractive)
    KTHoverTag hov;               // of the cups' openings
    Ref<GameObject> targetPoint;  // the spout
    Vector3 rotatePoint;          // degrees, while it pours
    Ref<ParticleSystem> ps;
    Vector3 snapPosition;  // of its picture, from the opening

    void OnPointerHold(Object*, Vector2) override {
        Ref<KTECoffeeCup> below;
        Vector3 opening;
        for (auto& hit : Physics2D::RaycastAll(targetPoint->transform->Position(), {}, 0, LayerMask::Of("L_SOCKET"))) {
            auto hover = hit.collider->gameObject->Get<KTHovering>();
            auto found = hover && hover->hoverTag == hov.hoverTag ? hover->Above<KTECoffeeCup>() : nullptr;
            if (found && !found->IsFull() && !below) {
                below = found;
                opening = hover->WorldPosition3();
            }
        }
        if (cup && cup != below) cup->StopGrowingCoffee();
        cup = below;
        auto* picture = transform->Child(0);
        picture->SetLocalEuler(cup ? rotatePoint : Vector3());
        if (ps) cup ? ps->Play() : ps->Stop();
        if (!cup) {
            picture->SetLocalPosition({});
            return;
        }
        cup->StartGrowingCoffee();
        picture->SetPosition(opening + snapPosition);
    }

    void OnPointerUp(Object*, Vector2) override {
        if (auto filled = std::exchange(cup, nullptr)) filled->StopGrowingCoffee();
        if (ps) ps->Stop();
        transform->Child(0)->SetLocalEuler({});
        transform->Child(0)->SetLocalPosition({});
    }

  private:
    Ref<KTECoffeeCup> cup;
};
DESCRIBE(KTEKettle, hov, targetPoint, rotatePoint, ps, snapPosition)
.NotSaved();

// Refills the coffee on this object 90 seconds after the last sip, and whenever the town is saved.
class KTECoffeeRespawner : public KTBehaviour {
    COMPONENT(KTECoffeeRespawner, KTBehaviour)
    int timesChanged = 0;  // sips

    void BeforeSave() override { Refill(); }
    void Start() override { Listen(Get<KTEFoodItem>()->OnStateChanged, &Self::HandleStateChanged); }
    void HandleStateChanged(float) {
        if (int(Get<KTEFoodItem>()->foodSprites.size()) != ++timesChanged + 1) return;
        After(90, &Self::Refill);
    }

    void Refill() {
        CancelAllAfter();
        timesChanged = 0;
        Get<KTEFoodItem>()->Reset();
    }
};
DESCRIBE(KTECoffeeRespawner, timesChanged)
.Needs<KTEFoodItem>();

// A glass with a drink whose surface tilts when the glass is moved.
class KTEGlass : public KTInteractive {
    COMPONENT(KTEGlass, KTInteractive)
    Color color;
    float scale = 0.3f;  // how full it is
    Ref<MeshFilter> filter;
    Ref<MeshRenderer> meshrender;
    Ref<SpriteRenderer> sprite;                                                     // the glass
    float widthTop = 0.5f, widthBottom = 0.5f, heightTop = 0.5f, heightBot = 0.5f;  // inside: half widths; heights
    float shake = 0;

    void Start() override {
        shake = 0;  // it may have been saved while the surface was tilted
        DrawWater();
    }

    void OnPointerHold(Object*, Vector2) override {
        float x = WorldPosition().x;
        float moved = x - std::exchange(lastX, x);
        Tip(moved == 0 ? 0 : moved > 0 ? -0.08f : 0.08f);
    }

    void OnPointerDown(Object*, Vector2) override { lastX = WorldPosition().x; }
    void OnPointerUp(Object*, Vector2) override { Tip(0); }

  private:
    void Tip(float to) {
        if (to == target) return;
        target = to;
        easing.Stop();
        easing = StartRoutine(Over(0.2f, [this, from = shake, to](float part) {
            shake = Lerp(from, to, part);
            DrawWater();
        }));
    }

    void DrawWater() {
        Vector3 lowRight(widthBottom, heightBot), lowLeft(-widthBottom, heightBot);
        Vector3 right = Lerp(lowRight, {widthTop, heightTop + shake, 0}, scale);
        Vector3 left = Lerp(lowLeft, {-widthTop, heightTop - shake, 0}, scale);
        auto water = Make<Mesh>();
        water->vertices = {lowLeft, lowRight, left, right};
        water->uv = {{0, 0}, {1, 0}, {0, 1}, {1, 1}};
        water->colors.assign(4, color);
        water->Triangles() = {0, 2, 1, 2, 3, 1};
        filter->SetMesh(water);
        meshrender->SetSortingLayer(sprite->SortingLayer());
        meshrender->SetSortingOrder(sprite->SortingOrder());
    }

    float lastX = 0, target = 0;
    RoutineHandle easing;
};
DESCRIBE_WITH_KEPT(KTEGlass, KEPT(Ref<Material>, mat), color, scale, filter, meshrender, sprite, widthTop, widthBottom,
                   heightTop, heightBot, shake);

}  // namespace
