#include "behaviours/toolkit/effect.h"
#include "core/objects/hovering.h"
#include "engine/machine/state_machine.h"
#include "engine/object/unused_fields.h"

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

    void StartRubbing(const Object* tool) {
        if (!SoundOf(tool).IsPlaying()) SoundOf(tool).Play();
    }

    void StopRubbing(const Object* tool) { SoundOf(tool).Stop(); }
    void PlaySpongeSound() { sponge.SetPlaying(true); }
    void PlaySqueegeeSound() { squeegee.SetPlaying(true); }

  private:
    OwnSound& SoundOf(const Object* tool) { return IsSqueegee(tool) ? squeegee : sponge; }
    OwnSound sponge, squeegee;
};
DESCRIBE_WITH_UNUSED(KTCPoliceBubblesSound, squeegeSound, spongeSound, UNUSED_FIELD(bool, isPlayingSponge),
                     UNUSED_FIELD(bool, isPlayingSqueegee));
METHODS(KTCPoliceBubblesSound, PlaySpongeSound, PlaySqueegeeSound);

// A part of the car that can be washed.
class KTCPoliceBubbles2 : public KTBehaviour {
    COMPONENT(KTCPoliceBubbles2, KTBehaviour)
    bool isAtOrigin = false;  // its place is that of its parent; older versions moved it with the sponge
    void Start() override {
        bubbles = Effect(Get<KTEInstantiateParticleSystem>());
        sounds = Above<KTCPoliceBubblesSound>();
        auto region = Get<KTHovering>();
        if (!region) return;
        region->draggableIgnoreInterogations.Add(this, &Self::IsOtherThing);
        Listen(region->OnDragOverRegion, &Self::DragOverHover);
        Listen(region->OnDraggableLeaveRegion, &Self::HandleGone);
        Listen(region->OnDraggableDropOverRegion, &Self::HandleGone);
    }

    void WhenLoaded() override {
        if (isAtOrigin) SetLocalPosition({});
    }

    void StopParticles() { bubbles.Stop(); }

  private:
    // Ignores things that don't wash, so that people reach the seats behind this region.
    bool IsOtherThing(KTDraggableObject* thing) { return !IsHeard(thing) && !Get<KTHovering>()->Matches(thing); }
    static bool IsHeard(const Object* tool) { return IsSponge(tool) || IsSqueegee(tool); }
    void DragOverHover(KTDraggableObject* tool, Vector2 position) {
        if (IsSqueegee(tool))
            bubbles.Clear();
        else if (IsSponge(tool))
            bubbles.PlayAt(position);
        else
            bubbles.SetPlaying(true);
        Listen(tool->OnPointerUp, &Self::HandleLetGo);
        if (position.x != lastX && sounds && IsHeard(tool)) sounds->StartRubbing(tool);
        lastX = position.x;
    }

    void HandleGone() { bubbles.Stop(); }
    void HandleLetGo(Object* tool) {  // not before, or the sound would begin again at each part of the car
        if (sounds) sounds->StopRubbing(tool);
    }

    Effect bubbles;
    Ref<KTCPoliceBubblesSound> sounds;
    float lastX = 0;
};
DESCRIBE_WITH_UNUSED(KTCPoliceBubbles2, UNUSED_FIELD(Ref<StateMachineFSM>, fsm), isAtOrigin)
    .ContentOnly({"isAtOrigin"});
METHODS(KTCPoliceBubbles2, StopParticles);

}  // namespace
