/*
 * Lets a flat wheel be pumped up, and turns wheels and rims while a car drives. A tool that enters
 * the wheel's socket starts a routine of pump strokes, which ends by inflating the wheel; if the
 * tool leaves earlier, the routine stops and the wheel stays flat. The flat state picks the
 * picture and its size, and it also keeps the wheel's place on the car from turning it. Places
 * without that turning behaviour are served by a free function, which spins just the rim and has
 * to be called every frame.
 */
#include "locations/garage/wheel.h"

#include "behaviours/toolkit/settle.h"
#include "engine/object/unused_fields.h"

DESCRIBE_WITH_UNUSED(KTCGarageCarWheel, isDeflated, normal, deflated, UNUSED_FIELD(Ref<Sprite>, deflatedDrag), renderer,
                     socket, pumpSound, deflateSound, deflatedSize)
    .ContentOnly({"deflatedSize"});
METHODS(KTCGarageCarWheel, Deflate, Inflate);

void KTCGarageCarWheel::WhenLoaded() {
    if (socket) {
        Listen(socket->OnDraggableEnterOverMe, &Self::HandlePump);
        Listen(socket->OnDraggableExitOverMe, &Self::StopPumping);
    }
    if (isDeflated) ShowTire();  // a whole one may have a picture of its own
}

void KTCGarageCarWheel::ShowTire() {
    if (!renderer) return;
    renderer->SetSprite(isDeflated ? deflated : normal);
    float size = isDeflated ? deflatedSize : 1;
    renderer->transform->SetLocalScale({size, size, 1});
}

void KTCGarageCarWheel::Deflate() {
    // A wheel that is already flat doesn't play the sound again.
    if (isDeflated) return;
    isDeflated = true;
    PlaySoundHere(deflateSound);
    ShowTire();
}

void KTCGarageCarWheel::Inflate() {
    isDeflated = false;
    ShowTire();
}

// The handle or the needle of the pump: by name, or else by its number below the first child.
static Ref<Transform> PartOf(const Ref<KTDraggableObject>& pump, const char* name, int number) {
    // StopPumping also runs when no pump is at the valve, so null has to be accepted here.
    if (!pump) return nullptr;
    if (auto part = pump->Sprites() ? pump->Sprites()->transform->FindChild(name) : nullptr) return part;
    auto* parts = pump->transform->ChildCount() > 0 ? pump->transform->Child(0) : nullptr;
    return parts && parts->ChildCount() > number ? parts->Child(number) : nullptr;
}

static Ref<Transform> HandleOf(const Ref<KTDraggableObject>& pump) { return PartOf(pump, "Handle", 1); }
static Ref<Transform> NeedleOf(const Ref<KTDraggableObject>& pump) { return PartOf(pump, "Needle", 2); }

void KTCGarageCarWheel::HandlePump(KTDraggableObject* tool) {
    // While strokes run, a second pump is ignored, so the pump and its rest height stay those of
    // the first.
    if (!isDeflated || strokes) return;
    pump = tool;
    // Read before the first stroke moves the handle; the strokes and StopPumping bring it back to
    // this height.
    if (auto handle = HandleOf(pump)) pumpHandleRestY = handle->LocalPosition().y;
    pumping.Play();
    strokes = StartRoutine(Pump());
}

Routine KTCGarageCarWheel::Pump() {
    constexpr int kStrokes = 5;
    constexpr float kUp = 0.25f, kStroke = 0.5f, kEmpty = 60, kFull = -35;
    auto handle = HandleOf(pump), needle = NeedleOf(pump);
    for (int stroke = 0; stroke < kStrokes; ++stroke) {
        // Each stroke takes one second, up and down, and turns the needle by a fifth of the way:
        // to 41, 22, 3, -16 and at last -35.
        if (needle) Tween::RotateTo(needle, Lerp(kEmpty, kFull, float(stroke + 1) / kStrokes), 2 * kStroke).Local();
        if (handle) Tween::MoveTo(handle, OnlyY(pumpHandleRestY + kUp), kStroke).Local().Ease(Ease::Linear);
        co_await Seconds(kStroke);
        if (handle) Tween::MoveTo(handle, OnlyY(pumpHandleRestY), kStroke).Local().Ease(Ease::Linear);
        co_await Seconds(kStroke);
    }
    // Comes before StopPumping, which stops the handle of this very routine.
    Inflate();
    StopPumping();
}

void KTCGarageCarWheel::StopPumping() {
    constexpr float kEmpty = 60;
    strokes.Stop();
    pumping.Stop();
    if (auto handle = HandleOf(pump)) Settle(handle, OnlyY(pumpHandleRestY));
    if (auto needle = NeedleOf(pump)) {
        // Otherwise a turn still under way would carry the needle off again after the reset.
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

    void Start() override {
        // Without this, the first frame would take the car's whole x for a distance driven.
        if (car) lastX = car->transform->Position().x;
    }

    void Update() override {
        constexpr float kDegreesPerUnit = 110;
        float distance = car ? car->transform->Position().x - lastX : 0;
        // A standing car leaves its wheels at the angle they reached.
        if (distance == 0) return;
        lastX += distance;
        auto wheel = Within<KTCGarageCarWheel>();
        bool turns = wheel && !wheel->isDeflated && std::abs(distance) < 5;  // or the car was put there
        // A move of 0.1 turns the wheel by 11 degrees, in the same direction whichever way the car
        // goes. A flat wheel, or a jump of 5 or more, sets the angle to 0.
        SetLocalRotation(turns ? LocalRotation() + kDegreesPerUnit * std::abs(distance) : 0);
    }

  private:
    float lastX = 0;
};
DESCRIBE(KTCGarageTireRotate, car);

// The socket for a hubcap. A finger can't take the hubcap off; only another hubcap can take its place.
class KTCGarageRimSocket : public KTResponse {
    COMPONENT(KTCGarageRimSocket, KTResponse)
    void WhenLoaded() override {
        // A hubcap that is already in place after loading must be locked like a new one.
        if (auto rim = Socket()->FirstChild()) OnReceivedObject(rim);
    }

    void OnReceivedObject(KTDraggableObject* rim) override { rim->SetCollider(false); }
    void OnRemovedObject(KTDraggableObject* rim) override { rim->SetCollider(true); }
};
DESCRIBE(KTCGarageRimSocket);

}  // namespace

void TurnRim(const Ref<KTSocket>& place) {
    constexpr float kDegreesPerSecond = -450;
    auto wheel = place && !place->Get<KTCGarageTireRotate>() ? place->FirstChild() : nullptr;
    auto* parts = wheel && wheel->NumOfChilds() > 0 ? wheel->transform->Child(0) : nullptr;
    // The rim is the second child, so fewer than two means there is none to turn.
    if (!parts || parts->ChildCount() < 2) return;
    constexpr int kRim = 1;
    auto* rim = parts->Child(kRim);
    // Scaled by the frame time, so the speed doesn't depend on the frame rate: a frame of 0.02
    // seconds turns it by -9 degrees.
    rim->SetLocalEuler({0, 0, rim->LocalEuler().z + kDegreesPerSecond * Time::Delta()});
}
