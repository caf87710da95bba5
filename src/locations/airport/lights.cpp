#include "behaviours/animation/blink.h"
#include "behaviours/toolkit/while_shown.h"
#include "core/game/utilities.h"
#include "core/objects/touch_lock.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/object/kept.h"

// Lights that play patterns.
namespace {

void Light(const std::vector<Ref<SpriteRenderer>>& bulbs, bool on) {
    for (auto& bulb : bulbs) bulb->SetEnabled(on);
}

// A sign with a row of bulbs. First a light of three bulbs runs along the row twice, then all bulbs blink twice.
class KTCAirportPhotoSign : public KTBehaviour {
    COMPONENT(KTCAirportPhotoSign, KTBehaviour)
    std::vector<Ref<SpriteRenderer>> lights;
    float delay = 0;  // seconds that are added to each step
    bool startOnAwake = true;

    void Start() override {
        Light(lights, false);
        if (startOnAwake) StartLights();
    }

    void StartLights() {
        StopAllRoutines();
        StartRoutine(Play());
    }

    void StopLights() {
        StopAllRoutines();
        Light(lights, false);
    }

  private:
    static constexpr size_t kWindow = 3;

    Routine Play() {
        for (;;) {
            index = (index + 1) % 4;
            if (index == 1 || index == 2)
                co_await ShineBrightLikeADiamond();
            else
                co_await BlinkTheLights();
        }
    }

    Routine ShineBrightLikeADiamond() {
        for (size_t i = 0; i < lights.size(); ++i) {
            lights[(i + lights.size() - std::min(kWindow, lights.size())) % lights.size()]->SetEnabled(false);
            lights[i]->SetEnabled(true);
            co_await Seconds(0.1f + delay);
        }
    }

    Routine BlinkTheLights() {
        Light(lights, true);
        co_await Seconds(0.5f);
        Light(lights, false);
        co_await Seconds(0.5f);
    }

    int index = 0;  // the part of the pattern, 0 to 3
};
DESCRIBE(KTCAirportPhotoSign, lights, delay, startOnAwake)
.NotSaved();

// A switch for many lamps and a sign. The lamps flicker and go on one after the other.
class KTCAirportLightStart : public KTInteractive {
    COMPONENT(KTCAirportLightStart, KTInteractive)
    std::vector<Ref<GameObject>> lights;
    Ref<AudioClip> onoffSound;
    Ref<KTCAirportPhotoSign> mannequinLights;

    void WhenLoaded() override {
        lightsState = !lights.empty() && lights.front()->ActiveSelf();
        RunSign();
    }

    void BeforeSave() override {
        if (!lock) return;
        StopAllRoutines();
        for (auto& lamp : lights) lamp->SetActive(true);
        lock.Open();
    }

    void OnPointerDown(Object*, Vector2) override {
        if (lock) return;
        lightsState = !lightsState;
        RunSign();
        if (!lightsState) {
            for (auto& lamp : lights) lamp->SetActive(false);
            return;
        }
        PlaySoundHere(onoffSound);
        StartRoutine(FlickerLight());
    }

  private:
    void RunSign() {
        if (mannequinLights) lightsState ? mannequinLights->StartLights() : mannequinLights->StopLights();
    }

    Routine FlickerLight() {
        lock.Close(this);
        KTUtilities::Shuffle(lights);
        for (auto& lamp : lights)
            for (int flashes = 1 + Random::Below(2); flashes >= 0; --flashes) {
                lamp->SetActive(true);
                co_await Seconds(0.05f);
                lamp->SetActive(flashes == 0);
                co_await Seconds(0.05f);
            }
        lock.Open();
    }

    bool lightsState = false;
    TouchLock lock;
};
DESCRIBE(KTCAirportLightStart, lights, onoffSound, mannequinLights)
.NotSaved();

// The lamps over the entrance. They go on one by one from one side and off from the other side. Then the sides change.
class KTCAirportEntranceLights : public WhileShown {
    COMPONENT(KTCAirportEntranceLights, WhileShown)
    std::vector<Ref<GameObject>> lights;  // from left to right

  private:
    Routine Play() override {
        for (bool rightwards = true;; rightwards = !rightwards) {
            co_await Wave(true, rightwards);
            co_await Wave(false, !rightwards);
        }
    }

    Routine Wave(bool on, bool rightwards) {
        co_await Seconds(1);
        for (size_t i = 0; i < lights.size(); ++i) {
            lights[rightwards ? i : lights.size() - 1 - i]->SetActive(on);
            co_await Seconds(0.1f);
        }
    }
};
DESCRIBE(KTCAirportEntranceLights, lights)
.NotSaved();

// A light that moves in steps. At the end of its way it begins again at the start.
class KTCAirportSpriteBlink : public WhileShown {
    COMPONENT(KTCAirportSpriteBlink, WhileShown)
    enum class Direction : int32_t { up, down, left, right };
    Vector3 startPosition;                   // all places are in its parent's space
    float maxPosition = 0, minPosition = 0;  // where it ends; minPosition when it goes left
    Vector3 goByAmount;                      // a step
    float waitAmount = 1;                    // seconds between steps
    Direction direction{};

  private:
    Routine Play() override {
        for (;;) {
            transform->SetLocalPosition(transform->LocalPosition() + goByAmount);
            if (HasArrived(LocalPosition())) transform->SetLocalPosition(startPosition);
            co_await Seconds(waitAmount);
        }
    }

    bool HasArrived(Vector2 place) const {
        switch (direction) {
            case Direction::up: return place.y >= maxPosition;
            case Direction::down: return place.y <= maxPosition;
            case Direction::left: return place.x <= minPosition;
            case Direction::right: return place.x >= maxPosition;
        }
        return false;
    }
};
DESCRIBE(KTCAirportSpriteBlink, startPosition, maxPosition, minPosition, goByAmount, waitAmount, direction)
.NotSaved();
ENUM(KTCAirportSpriteBlink::Direction, up, down, left, right)

// A light that pulses. A tap turns it on and off.
class KTCAirportSirenLight : public KTInteractive {
    COMPONENT(KTCAirportSirenLight, KTInteractive)
    bool playFromStart = false;
    Ref<GameObject> sirenLight;

    void Start() override { playFromStart ? StartLight() : StopLight(); }
    void RoomShown(bool shown) override { shown ? Tween::Resume(sirenLight) : Tween::Pause(sirenLight); }
    void OnPointerDown(Object*, Vector2) override { isOn ? StopLight() : StartLight(); }
    void StartLight() {
        isOn = true;
        SetBlinking(sirenLight, true, 0.5f);
    }

    void StopLight() {
        isOn = false;
        SetBlinking(sirenLight, false);
        sirenLight->Get<SpriteRenderer>()->SetAlpha(0);
    }

  private:
    bool isOn = false;
};
DESCRIBE_WITH_KEPT(KTCAirportSirenLight, playFromStart, sirenLight, KEPT(float, waitTime));
METHODS(KTCAirportSirenLight, StartLight, StopLight);

}  // namespace
