#include "behaviours/characters/character.h"
#include "behaviours/motion/tube.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/objects/hovering.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/draw/material.h"
#include "engine/machine/state_machine.h"
#include "engine/particles/particle_system.h"

namespace {

// The height from which a runner's sweat flies. It depends on the runner's size.
float TopOf(KTDraggableObject* runner) { return runner->Physics()->DraggableCollider()->GetBounds().Max().y; }

// The base of treadmills: while somebody stands on the belt they run on the spot.
class Treadmill : public KTBehaviour {
    COMPONENT(Treadmill, KTBehaviour)
    Ref<AudioClip> sound;

    void WhenLoaded() override {
        if (!humming.IsPlaying()) HandleChanged();
    }

    void PlaySound() { humming.SetPlaying(true); }
    void StopSound() { humming.Stop(); }

  protected:
    Treadmill() = default;
    void UseBelt(Ref<KTSocket> socket) {  // call it in Start
        belt = std::move(socket);
        humming = LoopSound(sound);
        Listen(belt->OnReceivedObject, &Self::HandleChanged);
        Listen(belt->OnRemovedObject, &Self::HandleChanged);
        Listen(belt->OnGrownBack, &Self::HandleChanged);
    }

    virtual void HandleRunner(KTDraggableObject* runner) = 0;  // null: it stands still

  private:
    void HandleChanged() {
        auto runner = belt->FirstPresent();
        Tween::Stop(belt);
        belt->SetLocalPosition({});
        if (runner) Tween::MoveBy(belt, {0, 0.05f}, 0.18f).Ease(Ease::Linear).PingPong();
        humming.SetPlaying(runner);
        HandleRunner(runner);
    }

    Ref<KTSocket> belt;
    OwnSound humming;
};
DESCRIBE(Treadmill);

// A treadmill whose own object is the belt.
class KTCFireStationThreadMill : public Treadmill {
    COMPONENT(KTCFireStationThreadMill, Treadmill)
    RComponent IconOn, Particle;  // a picture and drops, while it runs
    bool fromHead = false;        // true: the drops fly from the runner's head, not from their own place

    void Start() override { UseBelt(Get<KTSocket>()); }

  protected:
    void HandleRunner(KTDraggableObject* runner) override {
        if (auto icon = IconOn.GetTarget<SpriteRenderer>()) SetPictureShown(icon, runner);
        auto drops = Particle.GetTarget<ParticleSystem>();
        if (drops && runner && fromHead)
            drops->transform->SetPosition(Vector3(drops->transform->Position().x, TopOf(runner), 0));
        if (drops && runner) drops->Play();
        if (drops && !runner) drops->Stop();
    }
};
DESCRIBE(KTCFireStationThreadMill, IconOn, sound, Particle, fromHead).ContentOnly({"fromHead"});

// A treadmill that measures breath: the runner wears a mask on a tube. The state machine of the mask's parent gets the
// events "True" and "False".
class KTCHospitalThreadmill : public Treadmill {
    COMPONENT(KTCHospitalThreadmill, Treadmill)
    RGameObject mask;    // the tube ends at its first child
    Ref<Transform> end;  // where the tube begins
    Ref<Material> material;
    float width = 0.1f;  // of the tube

    void Start() override {
        tube.line = Within<LineRenderer>(Inactive::Include);
        tube.length = 2.4f;
        if (tube.line) {
            if (material) tube.line->SetSharedMaterial(material);
            tube.line->SetWidth(width, width);
            if (auto group = tube.line->Get<SortingGroup>()) group->SetEnabled(true);  // content may have it off
        }
        UseBelt(Within<KTSocket>());
    }

    void LateUpdate() override {
        if (!mouth || !mask.IsAssigned() || !IsRoomShown()) return;
        if (mouth->Above<KTECharacterController>()->IsInMenu()) return;  // the runner is in the menu strip
        auto* wornMask = mask.Target()->transform;
        wornMask->SetPosition(mouth->transform->Position());
        auto* tubeEnd = wornMask->ChildCount() ? wornMask->Child(0) : wornMask;
        if (end) tube.Hang(end->Position(), tubeEnd->Position());
    }

  protected:
    void HandleRunner(KTDraggableObject* runner) override {
        auto character = GetFrom<KTECharacterController>(runner);
        mouth = character ? character->socketData.mouth : nullptr;
        tube.Forget();
        if (tube.line) tube.line->SetEnabled(bool(mouth));
        if (!mask.IsAssigned()) return;
        mask.Target()->SetActive(bool(mouth));
        auto machine = GetFrom<StateMachineFSM>(mask.Target()->transform->Parent());
        if (machine) machine->SendEvent(runner ? "True" : "False");
    }

  private:
    Ref<KTHovering> mouth;  // of the runner, who wears the mask; null without a runner
    Tube tube;
};
DESCRIBE(KTCHospitalThreadmill, mask, end, sound, material, width);
METHODS(KTCHospitalThreadmill, PlaySound, StopSound);

}  // namespace
