#include "behaviours/tools/held_tool.h"
#include "locations/garage/car.h"

// Hand tools, which work while they are held over a car.
namespace {

// The place where a child sees the tool, no matter which part of the tool the finger holds.
Vector2 MiddleOf(const Ref<KTDraggableObject>& tool) {
    return tool->Physics()->DraggableCollider()->GetBounds().center;
}

// The base of these tools. A tool works on the bodywork below its middle; a subclass can choose another point, as its
// tip.
class CarTool : public HeldTool {
    COMPONENT(CarTool, HeldTool)
    bool RefusesSocket(KTSocket* socket) override { return IsHandInCar(socket); }
    void OnPointerHold(Vector2) override { WorkOn(FindAtPoint<Collider2D>(WorkingPoint(), "Car body").get()); }

  protected:
    CarTool() = default;
    virtual Vector2 WorkingPoint() { return MiddleOf(Draggable()); }
    Vector2 TipOrMiddle(const Ref<GameObject>& tip) {
        return tip ? Vector2(tip->transform->Position()) : MiddleOf(Draggable());
    }

    template <class T>
    Ref<T> PartOfCar() const {  // null when the bodywork doesn't belong to such a car
        return Target<Collider2D>()->Above<T>();
    }
    Transform* Pictures() { return Draggable()->Sprites()->transform; }
};
DESCRIBE(CarTool);

// The base of tools that move while they work: a screwdriver pokes, pliers snap, a wrench turns.
class MovingTool : public CarTool {
    COMPONENT(MovingTool, CarTool)

  protected:
    explicit MovingTool(float strokeSeconds) : strokeSeconds(strokeSeconds) {}
    virtual void Move(float part) = 0;  // 0 at rest, 1 at the end of its way

  private:
    Routine YWork() override {
        while (true) {
            co_await Over(strokeSeconds, [this](float part) { Move(part); });
            co_await Over(strokeSeconds, [this](float part) { Move(1 - part); });
        }
    }

    void Rest() override { Move(0); }
    float strokeSeconds;
};
DESCRIBE(MovingTool);

// A screwdriver.
class KTCGarageScrew : public MovingTool {
    COMPONENT(KTCGarageScrew, MovingTool)
    KTCGarageScrew() : MovingTool(0.1f) {}
    void Move(float part) override { Pictures()->SetLocalPosition({0.1f * part, 0, 0}); }
};
DESCRIBE(KTCGarageScrew);

// Pliers.
class KTCGaragePliers : public MovingTool {
    COMPONENT(KTCGaragePliers, MovingTool)
    KTCGaragePliers() : MovingTool(0.5f) {}
    Ref<GameObject> left, right;  // the jaws

    void Move(float part) override {
        constexpr float kOpen = 9;  // degrees
        if (left) left->transform->SetLocalEuler({0, 0, kOpen * part});
        if (right) right->transform->SetLocalEuler({0, 0, -kOpen * part});
    }
};
DESCRIBE(KTCGaragePliers, left, right);

// A wrench.
class KTCGarageTool : public MovingTool {
    COMPONENT(KTCGarageTool, MovingTool)
    KTCGarageTool() : MovingTool(0.5f) {}
    void Move(float part) override { Pictures()->SetLocalEuler({0, 0, 36 * part}); }
};
DESCRIBE(KTCGarageTool);

// A water gun that washes the mud off a car.
class KTCGarageWaterMachine : public CarTool {
    COMPONENT(KTCGarageWaterMachine, CarTool)
    Ref<GameObject> point;  // its tip
    Effect ps;

  private:
    Vector2 WorkingPoint() override { return TipOrMiddle(point); }
    Routine YWork() override {
        ps.Play();
        auto car = PartOfCar<KTCGarageCarTire>();
        if (!car || !car->carMud) co_return;
        car->carMud->mudy = 0;
        car->carMud->SlowUpdateMud();
    }

    void Rest() override { ps.Stop(); }
};
DESCRIBE(KTCGarageWaterMachine, point, ps);

// A polishing machine, which makes the paint shine.
class KTCGarageBuffer : public CarTool {
    COMPONENT(KTCGarageBuffer, CarTool)
    Effect ps;
    Ref<GameObject> sprite1, sprite2, sprite3;  // three pictures of the turning disc
    Ref<AudioClip> Sound;

    void Start() override {
        whileOn = {.sound = LoopSound(Sound), .effect = ps};
        Super::Start();
    }

  private:
    Routine YWork() override {
        Switch(true);
        for (int look = 0;; ++look) {
            ShowDisc(look % 3);
            co_await Seconds(0.1f);
        }
    }

    void Rest() override {
        Switch(false);
        ShowDisc(0);
    }

    void ShowDisc(int look) { ShowOnly({sprite1, sprite2, sprite3}, look); }
};
DESCRIBE(KTCGarageBuffer, ps, sprite1, sprite2, sprite3, Sound);

// Wax for cars. When it is rubbed over a scratch, the scratch disappears.
class KTCGarageWax : public KTInteractive {
    COMPONENT(KTCGarageWax, KTInteractive)
    Ref<AudioClip> glassSound;

    void Start() override { squeak = KeepSound(glassSound); }
    bool RefusesSocket(KTSocket* socket) override { return IsHandInCar(socket); }
    void OnPointerHold(Vector2) override {
        constexpr float kRub = 0.01f;
        bool isRubbed = Distance(lastPlace, WorldPosition()) > kRub;
        lastPlace = WorldPosition();
        auto scratch = FindAtPoint<KTCGarageScrech>(MiddleOf(Draggable()), "Test area");
        if (!isRubbed || !scratch || !scratch->IsSeen()) return;
        if (!squeak.IsPlaying()) squeak.Play();
        scratch->Fade();
    }

  private:
    Vector2 lastPlace;
    OwnSound squeak;
};
DESCRIBE(KTCGarageWax, glassSound);

// The holder of the wax. It can't be touched while the wax is in it.
class KTCGarageWaxSocket : public KTResponse {
    COMPONENT(KTCGarageWaxSocket, KTResponse)
    Ref<BoxCollider2D> bc2d;

    void WhenLoaded() override { UpdateCollider(); }
    void OnReceivedObject(KTDraggableObject*) override { UpdateCollider(); }
    void OnRemovedObject(KTDraggableObject*) override { UpdateCollider(); }

  private:
    void UpdateCollider() {
        if (bc2d) bc2d->SetEnabled(Socket()->Count() == 0);
    }
};
DESCRIBE(KTCGarageWaxSocket, bc2d);

// A spray can. The longer a stroke, the stronger the paint.
class KTCGaragePaint : public CarTool {
    COMPONENT(KTCGaragePaint, CarTool)
    Color color = kWhite;
    Ref<GameObject> point;  // its tip
    Effect ps;

  private:
    Vector2 WorkingPoint() override { return TipOrMiddle(point); }
    Routine YWork() override {
        constexpr float kStrengthPerSecond = 0.03f;
        ps.SetColor(color);
        ps.Play();
        auto paint = PartOfCar<KTCGarageCarColor>();
        for (float part = 0; paint; part = std::min(part + kStrengthPerSecond * Time::Delta(), 1.f)) {
            paint->color = Lerp(paint->color, color, part);
            paint->UpdateColor();
            co_await NextFrame();
        }
    }

    void Rest() override { ps.Stop(); }
};
DESCRIBE(KTCGaragePaint, color, point, ps);

}  // namespace
