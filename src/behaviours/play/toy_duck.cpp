/*
 * Moves a prop back and forth between the edges of a water collider. Start works out whether it
 * was saved on, and WhenLoaded checks that it sits in its water before resuming. The socket
 * callbacks keep isInWater current, and Switch needs it to start YMove.
 */
#include "behaviours/toolkit/fill_in.h"
#include "behaviours/toolkit/saved_switch.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/basics/saving.h"
#include "engine/animate/animator.h"
#include "engine/object/unused_fields.h"

namespace {

// A toy duck with a key. Once the key is turned, the duck swims from side to side in its water.
class KTEDuck : public SwitchedProp {
    COMPONENT(KTEDuck, SwitchedProp)
    Ref<AudioClip> duckSound;
    Ref<KTClickableObject> switcher;  // its animator has the states "On" and "Default"
    KTSocketTag sock;                 // of the water

    void Start() override {
        whileOn.sound = LoopSound(duckSound);
        FillIn(switcher, this);
        pressed = switcher;
        keyScaleAtRest = switcher->Scale();
        // The sign counts only while loading, so a key mirrored by design keeps its scale. A
        // loaded x of -1 gives a rest scale of 1 and isOn true.
        bool isMirrored = Saving::IsLoading() && keyScaleAtRest.x < 0;  // in older saves, while the duck swims
        if (isMirrored) keyScaleAtRest.x *= -1;
        isOn = isMirrored || WasSavedOn(switcher);
        Super::Start();
    }

    void WhenLoaded() override {
        auto water = Draggable()->CurrentSocketParent();
        isInWater = water && water->socketTag == sock.socketTag;
        // A running routine is left alone, because Switch would stop and restart it.
        if (!swimming) Switch(isOn && isInWater);
    }

    void BeforeSave() override {
        switcher->SetScale(keyScaleAtRest);
        SaveSwitch(switcher, isOn);
    }

    void Switch(bool on) override {
        // Only switching on is refused: OnRemovedFromSocket clears isInWater before it switches
        // off.
        if (on && !isInWater) return;
        Super::Switch(on);
        if (auto key = switcher->Get<Animator>()) key->Play(on ? "On" : "Default");
        // Stopping first keeps two routines from moving the duck at once.
        swimming.Stop();
        if (on) swimming = StartRoutine(YMove());
    }

    void OnOverSocketRecieve(KTSocket* socket) override {
        if (socket->socketTag == sock.socketTag) isInWater = true;
    }

    void OnRemovedFromSocket(KTSocket* socket) override {
        if (socket->socketTag != sock.socketTag) return;
        isInWater = false;
        Switch(false);
    }

  private:
    Routine YMove() {
        constexpr float kStep = 0.02f;  // units a frame
        auto water = Physics2D::OverlapCircleAll(WorldPosition(), 0.4f, LayerMask::Of("Water"));
        if (water.empty()) {
            whileOn.sound.Stop();
            co_return;
        }
        Vector2 left = water.front()->GetBounds().Min(), right = water.front()->GetBounds().Max();
        while (true) {
            // The sign of the scale holds the direction. With the left edge at -1, a duck at -1
            // flips without moving, then swims right to -0.98.
            bool toTheLeft = Scale().x > 0;
            float x = WorldPosition().x;
            if (toTheLeft ? x > left.x : x < right.x)
                SetWorldPositionX(x + (toTheLeft ? -kStep : kStep));
            else
                SetScale({toTheLeft ? -1.f : 1, 1});
            co_await NextFrame();
        }
    }

    Vector2 keyScaleAtRest;
    bool isInWater = false;
    RoutineHandle swimming;
};
DESCRIBE_WITH_UNUSED(KTEDuck, duckSound, UNUSED_FIELD(Ref<Transform>, targetPoint), switcher, sock);

}  // namespace
