#include "locations/garage/wheel.h"

#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

DESCRIBE_WITH_UNUSED(KTCGarageCarWheel, isDeflated, normal, deflated, UNUSED_FIELD(Ref<Sprite>, deflatedDrag), renderer,
                     socket, pumpSound, deflateSound);

void KTCGarageCarWheel::WhenLoaded() {
    Listen(socket->OnDraggableEnterOverMe, &Self::HandlePump);
    Listen(socket->OnDraggableExitOverMe, &Self::StopPumping);
    ShowTire();
}

void KTCGarageCarWheel::ShowTire() { renderer->SetSprite(isDeflated ? deflated : normal); }

void KTCGarageCarWheel::Deflate() {
    if (isDeflated) return;
    isDeflated = true;
    PlaySoundHere(deflateSound);
    ShowTire();
}

void KTCGarageCarWheel::Inflate() {
    isDeflated = false;
    ShowTire();
}

void KTCGarageCarWheel::HandlePump(KTDraggableObject* tool) {
    if (!isDeflated || strokes) return;
    pump = tool;
    pumping.Play();
    strokes = StartRoutine(Pump());
}

// The pump has a handle and a needle.
static Transform* PartOf(const Ref<KTDraggableObject>& pump, const char* name) {
    return pump ? pump->Sprites()->transform->FindChild(name) : nullptr;
}

Routine KTCGarageCarWheel::Pump() {
    constexpr int kStrokes = 5;
    constexpr float kUp = 0.25f, kStroke = 0.5f, kEmpty = 60, kFull = -35;
    Ref<Transform> handle = PartOf(pump, "Handle"), needle = PartOf(pump, "Needle");
    float low = handle ? handle->LocalPosition().y : 0;
    for (int stroke = 0; stroke < kStrokes; ++stroke) {
        if (needle) Tween::RotateTo(needle, Lerp(kEmpty, kFull, float(stroke + 1) / kStrokes), 2 * kStroke).Local();
        if (handle) Tween::MoveTo(handle, OnlyY(low + kUp), kStroke).Local().Ease(Ease::Linear);
        co_await Seconds(kStroke);
        if (handle) Tween::MoveTo(handle, OnlyY(low), kStroke).Local().Ease(Ease::Linear);
        co_await Seconds(kStroke);
    }
    Inflate();
    StopPumping();
}

void KTCGarageCarWheel::StopPumping() {
    constexpr float kLow = 0.55f, kEmpty = 60;
    strokes.Stop();
    pumping.Stop();
    if (auto* handle = PartOf(pump, "Handle")) {
        Tween::Stop(handle);
        handle->SetLocalPosition({handle->LocalPosition().x, kLow, 0});
    }
    if (auto* needle = PartOf(pump, "Needle")) {
        Tween::Stop(needle);
        needle->SetLocalEuler({0, 0, kEmpty});
    }
    pump = nullptr;
}

namespace {

// The place of a wheel on a car. The wheel turns while the car drives, unless the wheel is flat.
class KTCGarageTireRotate : public KTBehaviour {
    COMPONENT(KTCGarageTireRotate, KTBehaviour)
    Ref<GameObject> car;

    void Start() override { lastX = car->transform->Position().x; }
    void Update() override {
        constexpr float kTurn = 110;  // degrees a unit
        float distance = car->transform->Position().x - lastX;
        if (distance == 0) return;
        lastX += distance;
        auto wheel = Within<KTCGarageCarWheel>();
        bool turns = wheel && !wheel->isDeflated && std::abs(distance) < 5;  // or the car was put there
        SetLocalRotation(turns ? LocalRotation() + kTurn * std::abs(distance) : 0);
    }

  private:
    float lastX = 0;
};
DESCRIBE(KTCGarageTireRotate, car);

// The socket for a hubcap. A finger can't take the hubcap off; only another hubcap can take its place.
class KTCGarageRimSocket : public KTResponse {
    COMPONENT(KTCGarageRimSocket, KTResponse)
    void WhenLoaded() override {
        if (auto rim = Socket()->FirstChild()) OnReceivedObject(rim);
    }

    void OnReceivedObject(KTDraggableObject* rim) override { rim->SetCollider(false); }
    void OnRemovedObject(KTDraggableObject* rim) override { rim->SetCollider(true); }
};
DESCRIBE(KTCGarageRimSocket);

}  // namespace
