#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/settle.h"
#include "core/objects/camera_manager.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"
#include "locations/garage/car.h"
#include "locations/garage/wheel.h"

// Obstacles on the road, and the damage that they do to cars.
namespace {

// Shows one of several obstacles, and another one after every second change of rooms.
class KTCGarageRandomObsticle : public KTBehaviour {
    COMPONENT(KTCGarageRandomObsticle, KTBehaviour)
    List<Ref<GameObject>> obsticles;

    void WhenLoaded() override {
        auto camera = KTCameraManager::Instance();
        lastRoom = camera->CurrentRoom();
        Listen(camera->onRoomChanged, &Self::CountMove);
    }

    void increseCounter() { counter = (counter + 1) % 2; }

  private:
    void CountMove(RoomInformations* room) {
        if (room == std::exchange(lastRoom, room)) return;  // the town has only started
        increseCounter();
        if (counter != 0 || obsticles.empty()) return;
        ShowOnly(obsticles, Random::Index(int(obsticles.size())));
    }

    const RoomInformations* lastRoom = nullptr;
    int counter = 0;
};
DESCRIBE_WITH_UNUSED(KTCGarageRandomObsticle, UNUSED_FIELD(int, movesToSpawn, 2), obsticles);
METHODS(KTCGarageRandomObsticle, increseCounter);

// Does nothing, because the camera follows a dragged thing by itself. It is kept for cars in saved rooms.
class KTCGarageCarCameraController : public KTBehaviour {
    COMPONENT(KTCGarageCarCameraController, KTBehaviour)
};
DESCRIBE_WITH_UNUSED(KTCGarageCarCameraController, UNUSED_FIELD(float, scrolSpeed, 1))
    .NotInContent("only kept, for saved rooms");

// A hole in the road. It becomes smaller with every tap, until it is mended.
class KTCGaragePotHole : public KTInteractive {
    COMPONENT(KTCGaragePotHole, KTInteractive)
    float downscaleing = 0.2f;  // 0: it can't be mended

    void OnPointerDown(Vector2) override {
        constexpr float kSmall = 0.5f;
        if (Scale().x > kSmall) {
            SetScale(Scale() - Vector2(downscaleing, downscaleing));
            return;
        }
        SetActive(false);
        SetScale({1, 1});
    }
};
DESCRIBE(KTCGaragePotHole, downscaleing).NotSaved();

// Nails on the road. A tap puts them into a bag, which flies to a bin and disappears.
class KTCGarageNailCleanUp : public KTInteractive {
    COMPONENT(KTCGarageNailCleanUp, KTInteractive)
    Ref<GameObject> bag;
    RComponent srClosed, srOpen;
    Vector2 toBin{14.2f, 1.4f};
    bool shutsForFlight = false;  // the bag is open while it takes the nails; otherwise only while it flies

    void Start() override {
        ResetSize();
        if (bag) bag->transform->SetLocalScale({0, 0, 1});
    }

    void OnPointerDown(Vector2) override {
        if (sweeping) return;
        if (!bag) {
            SetActive(false);
            return;
        }
        Vector2 home = bag->transform->LocalPosition();
        SetBagOpen(shutsForFlight);
        Tween::ScaleTo(bag, {1, 1}, 0.2f);
        Tween::ScaleTo(this, {0, 0}, 0.2f);
        Tween::MoveBy(bag, toBin, 0.5f).Delay(0.2f).AtStart(this, [this] { SetBagOpen(!shutsForFlight); });
        Tween::ScaleTo(bag, {0, 0}, 0.2f).Delay(0.7f);
        sweeping.Begin(this, 0.9f, [this, home] {
            Settle(bag, home);
            bag->transform->SetLocalScale({0, 0, 1});
            SetBagOpen(false);
            ResetSize();
            SetActive(false);
        });
    }

  private:
    void SetBagOpen(bool open) {
        auto openBag = srOpen.GetTarget<SpriteRenderer>(), shutBag = srClosed.GetTarget<SpriteRenderer>();
        if (openBag) SetPictureShown(openBag, open);
        if (shutBag) SetPictureShown(shutBag, !open);
    }

    void ResetSize() {
        Tween::Stop(this);
        SetScale({1, 1});
    }

    TimedWork sweeping;
};
DESCRIBE(KTCGarageNailCleanUp, bag, srClosed, srOpen, toBin, shutsForFlight).NotSaved();

// The damage that obstacles do to a car. A hole lets the air out of a wheel, scratches the car and empties its battery.
// Nails let out air and oil. Mud makes the car dirty.
class KTCGarageObsticleDetection : public KTBehaviour {
    COMPONENT(KTCGarageObsticleDetection, KTBehaviour)
    RGameObject potHole, nails, mud;
    Ref<KTCGarageOilFunellSocket> oil;
    Ref<KTCGarageCharged> charger;
    Ref<KTCGarageScrech> screch;
    Ref<KTSocket> FrontWheelSocket, BackWheelSocket;

    void WhenLoaded() override { motion.Follow(*this); }
    void Update() override {
        motion.Follow(*this);
        auto car = Get<KTCGarageCarTire>();
        if (!motion.IsMoving() || (car && car->IsTowed())) return;
        auto repair = Get<KTCGarageCarRepairTool>();
        for (auto& socket : {FrontWheelSocket, BackWheelSocket}) {
            auto wheel = GetWithin<KTCGarageCarWheel>(socket);
            if (!wheel) continue;
            if (motion.Hits(*socket, potHole)) HoleBreake(*wheel);
            if (motion.Hits(*socket, nails)) NailsBrake(*wheel);
            bool isClean = repair && repair->mud && repair->mud->mudy < 1;
            if (isClean && motion.Hits(*socket, mud)) repair->MakeMudy();
        }
    }

  private:
    void HoleBreake(KTCGarageCarWheel& wheel) {
        auto repair = Get<KTCGarageCarRepairTool>();
        if (charger && std::exchange(charger->charged, false) && repair) repair->StartBlinkers();
        if (screch && !std::exchange(screch->scrached, true) && repair) repair->MakeScratch();
        wheel.Deflate();
    }

    void NailsBrake(KTCGarageCarWheel& wheel) {
        auto repair = Get<KTCGarageCarRepairTool>();
        if (oil && std::exchange(oil->oil, false) && repair) repair->StartSmokeParticle();
        wheel.Deflate();
    }

    CarMotion motion;
};
DESCRIBE(KTCGarageObsticleDetection, potHole, nails, mud, oil, charger, screch, FrontWheelSocket, BackWheelSocket);

}  // namespace
