#include "behaviours/animation/frame_animation.h"
#include "behaviours/containers/covers.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/toolkit/work.h"
#include "engine/animate/tween.h"

// The basement of the police: steam, bats, lamps and cupboards.
namespace {

// A pipe that puffs when somebody comes in, and blows for longer when it is tapped.
class KTCPoliceSteam : public KTInteractive {
    COMPONENT(KTCPoliceSteam, KTInteractive)
    Ref<AudioClip> steamSound;

    void Start() override {
        steam = Effect(Get<KTEInstantiateParticleSystem>());
        blowing.signs.sound = LoopSound(steamSound);
    }

    void OnRoomShownOrHidden(bool shown) override {
        if (shown && !blowing) Puff(0.7f);
    }

    void OnPointerDown(Vector2) override {
        blowing.Begin(this, 10, [] {});
        blowing.lock.Close(this);
        Puff(5);
    }

  private:
    void Puff(float seconds) {
        if (auto* system = steam.System()) system->duration = seconds;
        steam.Play();
        Postpone(seconds, &Self::StopSteam);
    }

    void StopSteam() { steam.Stop(); }
    Effect steam;
    TimedWork blowing;
};
DESCRIBE(KTCPoliceSteam, steamSound).NotSaved();

// A valve that turns steam on and off. After a while the steam removes the dirt from the places in front of it.
class KTCPoliceValve : public SwitchedProp {
    COMPONENT(KTCPoliceValve, SwitchedProp)
    List<RGameObject> here;
    bool emptiesAll = false;  // also places where a finger can put things: their first collider is on
    float turns = 0;          // with each tap this object turns so far: 0.5 is half way round
    Effect particle;
    Ref<AudioClip> steamSound;

    void Start() override {
        whileOn = {.sound = LoopSound(steamSound), .effect = particle};
        isOn = particle.IsPlaying();
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        CancelAfter(&Self::RemoveDirt);
        if (on) After(4, &Self::RemoveDirt);
    }

  private:
    void HandleTap() override {
        if (particle.System()) isOn = particle.IsPlaying();  // steam may end by itself
        if (turns != 0) Tween::RotateBy(this, isOn ? turns : -turns, 0.5f);
        Super::HandleTap();
    }

    void RemoveDirt() {
        if (particle.System() && !particle.IsPlaying()) return;
        for (auto& place : here) {
            auto dirt = GetWithin<KTDraggableObject>(place.Target());
            auto area = dirt ? place.Target()->Within<BoxCollider2D>() : nullptr;
            if (dirt && (emptiesAll || (area && !area->Enabled()))) dirt->DestroyMe();
        }
    }
};
DESCRIBE(KTCPoliceValve, here, emptiesAll, turns, particle, steamSound).NotSaved();

// The place of a bat. When somebody takes this bat away, all other bats fly off.
class KTCPoliceBasementBat : public KTResponse {
    COMPONENT(KTCPoliceBasementBat, KTResponse)
    Effect particle;

    void OnBeforeReceivedObject(KTDraggableObject*) override {
        particle.Stop();
        if (auto* bats = particle.System()) bats->emission = false;
    }

    void OnRemovedObject(KTDraggableObject*) override {
        constexpr float kFly = 13;  // seconds
        if (!Time::IsPast(endTime)) return;
        endTime = Time::Now() + kFly;
        particle.Play();
    }

  private:
    double endTime = 0;
};
DESCRIBE(KTCPoliceBasementBat, particle);

// Lamps that a tap switches on and off. Two quick taps break them for a while.
class KTCPoliceBasementLights : public KTInteractive {
    COMPONENT(KTCPoliceBasementLights, KTInteractive)
    List<Ref<SpriteRenderer>> lightOn, lightOff, lightBroken;
    List<Ref<KTEInstantiateParticleSystem>> particles;
    Ref<AudioClip> lightOnSound, lightBrokenSound;

    void Start() override {
        if (std::ranges::any_of(lightBroken, [](auto& light) { return light && light->Enabled(); })) Repair();
    }

    void OnPointerDown(Vector2) override {
        constexpr float kDoubleTap = 0.2f, kBroken = 10;  // seconds
        if (isBroken) return;
        PlaySoundHere(lightOnSound);
        for (auto& light : lightOn)
            if (light) light->SetEnabled(!light->Enabled());
        bool isDoubleTap = Time::Now() - lastTap < kDoubleTap;
        lastTap = Time::Now();
        if (!isDoubleTap) return;
        PlaySoundHere(lightBrokenSound);
        for (auto& sparks : particles) Effect(sparks).Play();
        SetBroken(true);
        After(kBroken, &Self::Repair);
    }

  private:
    void Repair() { SetBroken(false); }
    void SetBroken(bool broken) {
        isBroken = broken;
        SetLights(lightOn, false);
        SetLights(lightOff, !broken);
        SetLights(lightBroken, broken);
    }

    static void SetLights(const List<Ref<SpriteRenderer>>& lights, bool on) {
        for (auto& light : lights)
            if (light) light->SetEnabled(on);
    }

    bool isBroken = false;
    double lastTap = -1;
};
DESCRIBE(KTCPoliceBasementLights, lightOn, lightOff, lightBroken, particles, lightOnSound, lightBrokenSound).NotSaved();

// A cabinet. While a door is shut, it hides the things behind it.
class KTCPoliceCabinet : public KTBehaviour {
    COMPONENT(KTCPoliceCabinet, KTBehaviour)
    Ref<AudioClip> openSound, closeSound;

    void WhenLoaded() override {
        for (auto* door : gameObject->AllOwn<KTEClickObjectAnimation>()) {
            Listen(door->onEndAnimReached, &Self::Anim_onEndAnimReached);
            Listen(door->onStartAnimReached, &Self::Anim_onStartAnimReached);
            SetOpen(door, door->index != 0);
        }
    }

  private:
    void Anim_onEndAnimReached(Object* door) {
        PlaySoundHere(openSound);
        SetOpen(door, true);
    }

    void Anim_onStartAnimReached(Object* door) {
        PlaySoundHere(closeSound);
        SetOpen(door, false);
    }

    void SetOpen(Object* door, bool open) {
        if (auto area = As<Component>(door)->Get<BoxCollider2D>())  // where a finger touches the door
            area->SetOffset(open ? Vector2(-0.33f, 0.46f) : Vector2(-0.081f, 0.6654f));
        if (auto inside = As<Component>(door)->Within<KTSocket>()) covers.SetHidden(inside.get(), !open);
    }

    SocketCovers covers{this};
};
DESCRIBE(KTCPoliceCabinet, openSound, closeSound);

// The sounds of a cupboard that a tap opens and shuts.
class KTCPoliceCupBoardSounds : public KTInteractive {
    COMPONENT(KTCPoliceCupBoardSounds, KTInteractive)
    Ref<AudioClip> openSound, closeSound;

    void OnPointerDown(Vector2) override {
        auto door = Get<KTEClickObjectAnimation>();
        if (door->IsAtStart())
            PlaySoundHere(openSound);
        else if (door->IsAtEnd())
            PlaySoundHere(closeSound);
    }
};
DESCRIBE(KTCPoliceCupBoardSounds, openSound, closeSound).NotSaved();

}  // namespace
