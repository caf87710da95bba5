#include "behaviours/garden/seed_hole.h"
#include "behaviours/toolkit/reach.h"
#include "behaviours/tools/held_tool.h"
#include "behaviours/tools/swinging_hose.h"
#include "engine/draw/text_mesh.h"
#include "engine/object/unused_fields.h"
#include "locations/garage/car.h"

// Fuel, oil and power.
namespace {

// The nozzle of the petrol pump, which can also water flowers. When it is let go, it goes back to its hook, unless it
// is in a tank.
class KTCGarageGasGun : public KTInteractive {
    COMPONENT(KTCGarageGasGun, KTInteractive)
    bool hasWater = false;
    Ref<Transform> maxPoints, minPoints;  // corners of the area for the nozzle
    Ref<KTSocket> hoseSocket;             // its hook
    Ref<KTClickableObject> hoseSwitch;
    Ref<Transform> targetPoint;  // the middle and the radius of the watered area
    float targetRadius = 1;
    Ref<AudioClip> waterSound;
    List<Ref<KTESeedHole>> seedHoles;
    bool inCarSocket = false;
    RComponent gasMask, gasMaskPillar;  // pictures that are drawn in front again when the nozzle is back

    void WhenLoaded() override {
        if (auto group = Get<SortingGroup>()) group->SetEnabled(true);
        if (!water.sound) water = {.sound = LoopSound(waterSound), .effect = Within<KTEInstantiateParticleSystem>()};
        if (hoseSwitch) Listen(hoseSwitch->OnPointerUp, &Self::HandleHoseSwitch);
        seedHoles.clear();
        for (auto* hole : GameObject::FindAll<KTESeedHole>(Inactive::Include)) seedHoles.emplace_back(hole);
        water.Switch(hasWater);
    }

    void OnPointerHold(Vector2) override {
        SetWorldPosition(ClampToReach(minPoints, maxPoints, WorldPosition()));
        for (auto& hole : seedHoles) {
            if (hasWater && hole && targetPoint &&
                Distance(hole->WorldPosition(), targetPoint->Position()) < targetRadius)
                hole->Grow();
        }
    }

    bool RefusesSocket(KTSocket* socket) override {
        Vector2 position = socket->WorldPosition();
        return ClampToReach(minPoints, maxPoints, position) != position;
    }

    void OnPointerUp(Vector2) override { After(0.1f, &Self::PutBack); }
    void OnRemovedFromSocket(KTSocket*) override {
        inCarSocket = false;
        After(0.1f, &Self::PutBack);
    }

    void BeforeSave() override { PutBack(); }
    void PutBack() {
        if (!hoseSocket || Draggable()->IsMoving() || Draggable()->HaveASocketParent()) return;
        hoseSocket->Receive(Draggable());
        SetScale({1, 1});
        for (auto* part : {&gasMask, &gasMaskPillar})
            if (auto picture = part->GetTarget<SpriteRenderer>()) picture->SetSortingLayer("S_INTERACTIVE");
    }

  private:
    void HandleHoseSwitch() { water.Switch(hasWater = !hasWater); }
    Signs water;
};
DESCRIBE(KTCGarageGasGun, hasWater, maxPoints, minPoints, hoseSocket, hoseSwitch, targetPoint, targetRadius, waterSound,
         gasMask, gasMaskPillar, seedHoles, inCarSocket);
METHODS(KTCGarageGasGun, PutBack);

// Fills the tank into which the nozzle is put, while the pump counts the price.
class KTCGarageGiveGas : public KTInteractive {
    COMPONENT(KTCGarageGiveGas, KTInteractive)
    List<Ref<TextMesh>> costText;  // one digit each
    Ref<AudioClip> sound;

    void OnOverSocketRecieve(KTSocket* socket) override {
        auto tank = socket->Get<KTCGarageGasFillUp>();
        if (!tank) return;
        Get<KTCGarageGasGun>()->inCarSocket = true;
        tank->gasLvl = KTCGarageGasFillUp::kFull;
        StopAllRoutines();
        if (!KTSocket::isQuiet) StartRoutine(Give());  // otherwise it was paid before a restart
    }

    void OnRemovedFromSocket(KTSocket*) override { StopAllRoutines(); }

  private:
    Routine Give() {
        constexpr int kPrice = 500, kStep = 5;
        for (int cost = 0; cost <= kPrice; cost += kStep) {
            int left = cost;
            for (auto digit = costText.rbegin(); digit != costText.rend(); ++digit, left /= 10)
                if (*digit) (*digit)->SetText(std::to_string(left % 10));
            co_await NextFrame();
        }
        PlaySoundHere(sound);
    }
};
DESCRIBE_WITH_UNUSED(KTCGarageGiveGas, costText, UNUSED_FIELD(float, time), sound,
                     UNUSED_FIELD(Ref<KTCGrandparentsHose>, hose));

// A funnel. Its mouth, on the layer "Pour target", takes petrol or oil only while the funnel is in its own socket.
class KTCGarageGasFunell : public KTInteractive {
    COMPONENT(KTCGarageGasFunell, KTInteractive)
    std::string socketname;

    void WhenLoaded() override { Open(Draggable()->CurrentSocketParent()); }
    void OnOverSocketRecieve(KTSocket* socket) override { Open(socket); }
    void OnRemovedFromSocket(KTSocket*) override { Open(nullptr); }

  private:
    void Open(const Ref<KTSocket>& socket) {
        for (auto* mouth : gameObject->AllWithin<Collider2D>(Inactive::Include)) {
            if (LayerMask::Of("Pour target").Has(mouth->gameObject->Layer()))
                mouth->SetEnabled(socket && socket->GetName() == socketname);
        }
    }
};
DESCRIBE(KTCGarageGasFunell, socketname);

// The socket for the petrol funnel of a car.
class KTCGarageGassFunellSocket : public KTResponse {
    COMPONENT(KTCGarageGassFunellSocket, KTResponse)
    Ref<GameObject> col;  // shows the hint
    Ref<KTCGarageGasFillUp> fill;

    void OnReceivedObject(KTDraggableObject*) override {
        if (auto hint = GetFrom<SpriteRenderer>(col)) hint->SetSprite(nullptr);
    }
};
DESCRIBE(KTCGarageGassFunellSocket, col, fill);

// The base of cans. A can pours as long as it is held over its own funnel.
class PouringCan : public HeldTool {
    COMPONENT(PouringCan, HeldTool)
    std::string funellName;
    Ref<AudioClip> Sound;
    bool staysInHand = false;  // while it pours; otherwise it goes to the mouth of the funnel

    void Start() override {
        workingAngle = 90;
        whileOn.sound = LoopSound(Sound);
        Super::Start();
    }

    bool RefusesSocket(KTSocket* socket) override { return IsHandInCar(socket); }
    void OnPointerHold(Vector2 position) override {
        auto mouth = FindAtPoint<Collider2D>(position, "Pour target");
        auto funnel = mouth ? mouth->Above<KTCGarageGasFunell>() : nullptr;
        bool pours = funnel && funnel->GetName() == funellName && IsRightFunnel(funnel);
        WorkOn(pours ? funnel.get() : nullptr);
        if (pours && !staysInHand) SetWorldPosition(mouth->transform->Position());
    }

  protected:
    PouringCan() = default;
    virtual bool IsRightFunnel(const Ref<KTCGarageGasFunell>&) const { return true; }
};
DESCRIBE(PouringCan);

// A can of petrol.
class KTCGarageGasContainer : public PouringCan {
    COMPONENT(KTCGarageGasContainer, PouringCan)

  private:
    Routine YWork() override {
        constexpr float kPouredInHalfSecond = 10;
        auto funnelSocket = Target<KTCGarageGasFunell>()->Above<KTCGarageGassFunellSocket>();
        co_await Super::YWork();
        if (!funnelSocket) co_return;
        tank = funnelSocket->fill;
        if (tank) tank->PourIn(kPouredInHalfSecond);
    }

    void Rest() override {
        if (tank) tank->StopFill();
        Super::Rest();
    }

    Ref<KTCGarageGasFillUp> tank;
};
DESCRIBE(KTCGarageGasContainer, funellName, Sound, staysInHand).ContentOnly({"staysInHand"});

// A can of oil. It stops the smoke of a car that had no oil.
class KTCGarageOilContainer : public PouringCan {
    COMPONENT(KTCGarageOilContainer, PouringCan)

  private:
    static Ref<KTCGarageOilFunellSocket> SocketOf(const Ref<KTCGarageGasFunell>& funnel) {
        return funnel->Above<KTCGarageOilFunellSocket>();
    }

    bool IsRightFunnel(const Ref<KTCGarageGasFunell>& funnel) const override {
        return SocketOf(funnel) && !SocketOf(funnel)->oil;
    }

    Routine YWork() override {
        constexpr float kPourSeconds = 5;
        auto funnelSocket = SocketOf(Target<KTCGarageGasFunell>());
        co_await Super::YWork();
        co_await Seconds(kPourSeconds);
        if (!funnelSocket) co_return;
        funnelSocket->oil = true;
        if (funnelSocket->car) funnelSocket->car->StopSmokeParticle();
    }
};
DESCRIBE(KTCGarageOilContainer, funellName, Sound, staysInHand).ContentOnly({"staysInHand"});

// A clip of the battery charger. Its jaw turns while a finger holds it.
class KTCGarageChargeCliper : public KTInteractive {
    COMPONENT(KTCGarageChargeCliper, KTInteractive)
    Ref<GameObject> sprite;               // its upper jaw
    float heldAngle = 0, restAngle = 17;  // of the jaw, in degrees

    void OnPointerDown(Vector2) override { Turn(heldAngle); }
    void OnPointerUp(Vector2) override { Turn(restAngle); }

  private:
    void Turn(float degrees) {
        if (sprite) sprite->transform->SetLocalEuler({0, 0, degrees});
    }
};
DESCRIBE(KTCGarageChargeCliper, sprite, heldAngle, restAngle).ContentOnly({"heldAngle", "restAngle"});

// The red pole of a battery. A clip that is put there charges the battery. A full battery refuses clips.
class KTCGarageChargerRed : public KTResponse {
    COMPONENT(KTCGarageChargerRed, KTResponse)
    Ref<KTCGarageCarRepairTool> car;
    Ref<SpriteRenderer> sprite1, sprite2;  // hints
    Ref<KTCGarageCharged> charged;
    Effect ps;
    Ref<AudioClip> Sound;

    void Start() override { charging.signs = {.sound = LoopSound(Sound), .effect = ps}; }
    bool Refuses(KTDraggableObject*) override { return IsFull(); }
    void OnReceivedObject(KTDraggableObject*) override {
        constexpr float kCharge = 5;
        for (auto& hint : {sprite1, sprite2})
            if (hint) hint->SetSprite(nullptr);
        if (IsFull()) return;  // the clip was left there when the game was closed
        charging.Begin(this, kCharge, &Self::Activate);
    }

    void OnRemovedObject(KTDraggableObject*) override { charging.Stop(); }

  private:
    bool IsFull() const { return charged && charged->charged; }
    void Activate() {
        if (charged) charged->charged = true;
        if (car) car->StopBlinkers();
    }

    TimedWork charging;
};
DESCRIBE_WITH_UNUSED(KTCGarageChargerRed, car, sprite1, sprite2, charged, ps, UNUSED_FIELD(Ref<KTSocket>, blackSocket),
                     Sound);

// Uses petrol while a finger drives the car.
class KTCGarageGasConsume : public KTInteractive {
    COMPONENT(KTCGarageGasConsume, KTInteractive)
    Ref<KTCGarageGasFillUp> gasLvl;

    void OnPointerHold(Vector2) override {
        constexpr float kConsumedPerSecond = 1.5f;
        if (gasLvl) gasLvl->gasLvl = std::max(gasLvl->gasLvl - kConsumedPerSecond * Time::Delta(), 0.f);
    }
};
DESCRIBE(KTCGarageGasConsume, gasLvl);

}  // namespace
