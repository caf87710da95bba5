#include "behaviours/animation/sprite_animation.h"
#include "core/game/audio_controller.h"
#include "core/game/utilities.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

// The robot that vacuums, pictures on the wall and the cuckoo clock.
namespace {

// A robot that vacuums along a path, from its dock and back to it. A tap starts the robot, or stops it on its way.
class KTCHomeRoombaRobot : public KTBehaviour {
    COMPONENT(KTCHomeRoombaRobot, KTBehaviour)
    int pathIndex = 0;          // the point after the next one; 0 on the last stretch home, and in the dock
    List<Ref<Transform>> path;  // the first is the dock
    float roombaSpeed = 0;      // units a second
    Ref<GameObject> onState;    // its lamps
    bool isOn = false;
    Ref<AudioClip> workingSound;

    void Start() override {
        hum = LoopSound(workingSound);
        if (auto button = Get<KTClickableObject>()) Listen(button->OnPointerDown, &Self::HandleTap);
        SwitchState(isOn);
        if (isOn) driving = StartRoutine(Drive());  // the game was closed while the robot drove
    }

  private:
    void HandleTap() {
        SwitchState(!isOn);
        if (pathIndex == 0) AdvanceIndex();
        driving.Stop();
        Tween::Stop(this, TweenKind::Move);
        if (isOn) driving = StartRoutine(Drive());
    }

    void AdvanceIndex() { pathIndex = pathIndex + 1 < int(path.size()) ? pathIndex + 1 : 0; }
    void SwitchState(bool on) {
        isOn = on;
        SetShown(onState, on);
        hum.SetPlaying(on);
    }

    Routine Drive() {
        while (isOn) {
            int goal = pathIndex;
            if (goal != 0) AdvanceIndex();
            co_await Tween::MoveTo(this, Vector2(path.at(goal)->Position()))
                .Speed(roombaSpeed)
                .Ease(Ease::Linear)
                .EachFrame(this, &Self::UpdateSorting);
            if (goal == 0) SwitchState(false);
        }
    }

    void UpdateSorting() {
        if (auto group = Get<SortingGroup>()) group->SetSortingOrder(KTUtilities::GetOrderByY(WorldPosition().y));
    }

    RoutineHandle driving;
    OwnSound hum;
};
DESCRIBE(KTCHomeRoombaRobot, pathIndex, path, roombaSpeed, onState, isOn, workingSound);

// A painting on a wall. Every tap makes it swing on its nail, and shows its next picture.
class KTCHomePainting : public KTBehaviour {
    COMPONENT(KTCHomePainting, KTBehaviour)
    List<Ref<GameObject>> frames;
    bool isStatic = false;  // never swings

    void Start() override {
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandleTap);
        ShowOnly(frames, index);
    }

  private:
    void HandleTap() {
        auto body = isStatic ? nullptr : Get<Rigidbody2D>();
        if (body) body->AddForce({Random::Value() > 0.5f ? 10.f : -10.f, 0}, ForceMode2D::Impulse);
        index = Wrap(index + 1, frames.size());
        ShowOnly(frames, index);
    }

    int index = 0;
};
DESCRIBE(KTCHomePainting, frames, isStatic);

// A tap starts or stops the sprite animation on the same object, together with a sound.
class KTCHomeSpriteAnimation : public KTInteractive {
    COMPONENT(KTCHomeSpriteAnimation, KTInteractive)
    Ref<AudioClip> sound;
    float volume = 1;
    bool is3D = true, loop = true;
    float delay = 0;  // seconds until the sound begins

    void Start() override {
        noise = KeepSound(sound, volume);
        if (noise) {
            noise.Controller()->SetIs3D(is3D);
            noise.Controller()->SetLoop(loop);
        }
        auto pictures = Get<KTESpriteAnimation>();
        if (pictures && (pictures->IsPlaying() || pictures->playFromStart)) StartSound(*pictures);
    }

    void OnPointerDown(Vector2) override {
        auto pictures = Get<KTESpriteAnimation>();
        if (!pictures) return;
        if (!pictures->IsPlaying()) {
            pictures->PlayAnimation();
            StartSound(*pictures);
        } else if (pictures->loop) {
            pictures->StopAnimation();
            StopSound();
        }
    }

  private:
    void StartSound(const KTESpriteAnimation& pictures) {
        noise.Play(delay);
        CancelAfter(&Self::StopSound);  // the call that still waits from the last tap
        if (!pictures.loop) After(pictures.frameSpeed * float(pictures.sprites.size()), &Self::StopSound);
    }

    void StopSound() { noise.Stop(); }
    OwnSound noise;
};
DESCRIBE(KTCHomeSpriteAnimation, sound, volume, is3D, loop, delay).NotSaved();

}  // namespace
