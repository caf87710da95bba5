#include "behaviours/animation/run_animation.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/signs.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"

// Machines for training.
namespace {

// The base of training machines. They work while somebody is in them.
class TrainingMachine : public KTResponse {
    COMPONENT(TrainingMachine, KTResponse)
    Ref<AudioClip> loop;
    RComponent part;
    bool sweats = false;  // the effect comes from the head of whoever trains; else it stays in its place

    void Start() override { training.sound = LoopSound(loop); }
    void WhenLoaded() override {
        Listen(Socket()->OnGrownBack, &Self::UpdateTraining);
        if (!training.sound.IsPlaying()) UpdateTraining();  // after a pause it goes on
    }

    void OnReceivedObject(KTDraggableObject*) override { UpdateTraining(); }
    void OnRemovedObject(KTDraggableObject*) override { UpdateTraining(); }

  protected:
    TrainingMachine() = default;
    virtual void SetMoving(bool on) = 0;

  private:
    void UpdateTraining() {
        auto athlete = Socket()->FirstPresent();
        auto sweat = part.GetTarget<KTEInstantiateParticleSystem>();
        if (sweat && athlete && sweats) {
            float top = athlete->Physics()->DraggableCollider()->GetBounds().Max().y;
            sweat->transform->SetPosition(Vector3(sweat->transform->Position().x, top, 0));
        }
        training.effect = sweat;
        training.Switch(bool(athlete));
        SetMoving(bool(athlete));
    }

    Signs training;
};
DESCRIBE(TrainingMachine);

// A machine for chest and arms. Its weights go up and down.
class KTCSpaChestMachine : public TrainingMachine {
    COMPONENT(KTCSpaChestMachine, TrainingMachine)
    RComponent anim;
    RGameObject weights;

  private:
    static constexpr float kTop = 3.54f, kBottom = 1.85f;  // heights of the weights
    void SetMoving(bool on) override {
        RunOrReset(anim.GetTarget<KTEObjectAnimation>(), on);  // the bar
        auto stack = weights.Target();
        if (!stack) return;
        Tween::Stop(stack);
        if (!on) {
            Tween::MoveTo(stack, OnlyY(kBottom), 0.2f).Local().Ease(Ease::Linear);
            return;
        }
        PlaceAt(stack, OnlyY(kBottom));  // they may have been saved on their way
        Tween::MoveTo(stack, OnlyY(kTop), 0.75f).Local().Ease(Ease::Linear).PingPong();
    }
};
DESCRIBE(KTCSpaChestMachine, anim, weights, loop, part, sweats).ContentOnly({"sweats"});

// A bike that stands still.
class KTCSpaExerciseBike : public TrainingMachine {
    COMPONENT(KTCSpaExerciseBike, TrainingMachine)
    Ref<Animator> animThreads, animPedals;

  private:
    void SetMoving(bool on) override {
        for (auto& wheel : {animThreads, animPedals})
            if (wheel) wheel->Play(on ? "Start" : "Default");
    }
};
DESCRIBE(KTCSpaExerciseBike, animThreads, animPedals, loop, part, sweats).ContentOnly({"sweats"});

}  // namespace
