#include "behaviours/toolkit/effect.h"
#include "core/objects/hovering.h"
#include "engine/machine/state_machine.h"
#include "engine/object/kept.h"

// Washing the car: a sponge makes bubbles, a squeegee wipes them away.
namespace {

constexpr auto kSponge = "sponge", kSqueegee = "squeegee";  // in the names of the tools

bool IsSponge(const Object* tool) { return NameContains(tool, kSponge, Letters::AnyCase); }
bool IsSqueegee(const Object* tool) { return NameContains(tool, kSqueegee, Letters::AnyCase); }

// The sounds of both tools, shared by all places below it that can be washed.
class KTCPoliceBubblesSound : public KTBehaviour {
    COMPONENT(KTCPoliceBubblesSound, KTBehaviour)
    Ref<AudioClip> squeegeSound, spongeSound;

    void Start() override {
        sponge = KeepSound(spongeSound);
        squeegee = KeepSound(squeegeSound);
    }

    void Rub(const Object* tool) {
        if (!Of(tool).IsPlaying()) Of(tool).Play();
    }

    void Rest(const Object* tool) { Of(tool).Stop(); }

  private:
    OwnSound& Of(const Object* tool) { return IsSqueegee(tool) ? squeegee : sponge; }
    OwnSound sponge, squeegee;
};
DESCRIBE_WITH_KEPT(KTCPoliceBubblesSound, squeegeSound, spongeSound, KEPT(bool, isPlayingSponge),
                   KEPT(bool, isPlayingSqueegee));

// A part of the car that can be washed.
class KTCPoliceBubbles2 : public KTBehaviour {
    COMPONENT(KTCPoliceBubbles2, KTBehaviour)
    void Start() override {
        bubbles = Effect(Get<KTEInstantiateParticleSystem>());
        sounds = Above<KTCPoliceBubblesSound>();
        auto region = Get<KTHovering>();
        region->draggableIgnoreInterogations.Add(this, &Self::IgnoreOthers);
        Listen(region->OnDragOverRegion, &Self::DragOverHover);
        Listen(region->OnDraggableLeaveRegion, &Self::HandleGone);
        Listen(region->OnDraggableDropOverRegion, &Self::HandleGone);
    }

    void WhenLoaded() override { SetLocalPosition({}); }  // in older versions it moved with the sponge

  private:
    // Ignores all other things, so that people reach the seats behind this region.
    bool IgnoreOthers(KTDraggableObject* tool) { return !IsSponge(tool) && !IsSqueegee(tool); }
    void DragOverHover(KTDraggableObject* tool, Vector2 position) {
        if (IsSqueegee(tool))
            bubbles.Clear();
        else
            bubbles.PlayAt(position);
        if (position.x != lastX && sounds) sounds->Rub(tool);
        lastX = position.x;
    }

    void HandleGone(KTDraggableObject* tool) {
        bubbles.Stop();
        if (sounds) sounds->Rest(tool);
    }

    Effect bubbles;
    Ref<KTCPoliceBubblesSound> sounds;
    float lastX = 0;
};
DESCRIBE_WITH_KEPT(KTCPoliceBubbles2, KEPT(Ref<StateMachineFSM>, fsm));

}  // namespace
