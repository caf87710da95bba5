#include "behaviours/characters/washable.h"
#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/lists.h"
#include "core/basics/touch_lock.h"
#include "core/objects/hovering.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"
#include "locations/firestation/truck.h"

// The hydrant in the street, and the wash for vehicles.
namespace {

// A hydrant with several valves. An open one sprays, and its puddle grows.
class KTCFireStationHydrant : public KTBehaviour {
    COMPONENT(KTCFireStationHydrant, KTBehaviour)
    struct FireHydrantPart {
        RECORD(FireHydrantPart)
        int id = 0;  // not used, but kept for saved rooms
        Ref<KTClickableObject> click;
        float rotate = 0;  // degrees of the handle while the valve is open
        bool isOn = false;
        Effect particle;
        Ref<SpriteRenderer> puddle;
        OwnSound aud;
    };
    List<FireHydrantPart> parts;
    Ref<AudioClip> loopSound;  // without it, the valves don't turn

    void Start() override {
        if (!loopSound) return;
        for (auto& part : parts) {
            if (!part.click) continue;
            part.aud = part.click->LoopSound(loopSound);
            Listen(part.click->OnPointerUp, &Self::HandleClick);
            part.aud.PlayOrStop(part.isOn);
            part.particle.PlayOrStop(part.isOn);
            part.click->SetLocalRotation(part.isOn ? part.rotate : 0);
            if (part.puddle) part.puddle->SetAlpha(part.isOn);
        }
    }

  private:
    void HandleClick(Object* sender) {
        for (auto& part : parts) {
            if (part.click != sender) continue;
            part.isOn = !part.isOn;
            ShowPart(part);
        }
    }

    void ShowPart(FireHydrantPart& part) {
        constexpr float kTurn = 0.2f;  // seconds
        part.aud.PlayOrStop(part.isOn);
        if (!part.isOn) part.particle.Stop();
        Tween::RotateTo(part.click, part.isOn ? part.rotate : 0, kTurn).Local().Ease(Ease::Linear);
        After(kTurn, &Self::Spray);
        if (part.puddle) Tween::FadeTo(part.puddle, part.isOn, 1.43f).Delay(kTurn).Ease(Ease::Linear);
    }

    void Spray() {
        for (auto& part : parts) part.particle.SetPlaying(part.isOn);
    }
};
DESCRIBE(KTCFireStationHydrant::FireHydrantPart, id, click, rotate, isOn, particle, puddle);
DESCRIBE_WITH_UNUSED(KTCFireStationHydrant, parts, UNUSED_FIELD(Ref<AudioClip>, openSound), loopSound);

// The side of a vehicle: a sponge rubs its mud off. Its cleanTime is the number of rubs: one for each frame in which
// the sponge moves.
class KTCFireStationPolygon : public WashableSurface {
    COMPONENT(KTCFireStationPolygon, WashableSurface)
    void ShowCleanParticle() override {
        if (auto truck = Above<KTCFireStationFireAmbulanceTruck>()) truck->HideMud();
        Super::ShowCleanParticle();
    }

  protected:
    bool NeedsFoam() const override { return false; }
    int Bubbles() const override { return 2; }
    float Rub() const override { return 1; }
};
DESCRIBE(KTCFireStationPolygon).NotSaved();

WITHOUT_EFFECT(KTCFireStationCarCleaner);

// The side of the vehicle can be touched only while a finger holds a sponge or a brush. At other times it would cover
// the doors and levers.
class KTCCarWash : public KTBehaviour {
    COMPONENT(KTCCarWash, KTBehaviour)
    Ref<BoxCollider2D> carCol;
    List<int> washID;  // the numbers of the tools

    void WhenLoaded() override {
        for (auto* tool : GameObject::FindAll<KTEDataHolder>()) {
            auto thing = tool->Get<KTDraggableObject>();
            if (!thing || !IsListed(washID, tool->ints)) continue;
            Listen(thing->OnPointerDown, &Self::HandlePick);
            Listen(thing->OnPointerUp, &Self::HandleDrop);
        }
        heldTools = 0;
        UpdateCollider();
    }

  private:
    void HandlePick() {
        ++heldTools;
        UpdateCollider();
    }

    void HandleDrop() {
        heldTools = std::max(heldTools - 1, 0);
        UpdateCollider();
    }

    void UpdateCollider() {
        if (carCol) carCol->SetEnabled(heldTools > 0);
    }

    int heldTools = 0;  // number of washing tools that fingers hold
};
DESCRIBE(KTCCarWash, carCol, washID);

// A place at the wash: a tool that is held here cleans the vehicle three seconds after it came. It may leave meanwhile.
class KTCFireStationHover : public KTBehaviour {
    COMPONENT(KTCFireStationHover, KTBehaviour)
    Ref<AudioClip> sound;
    int id = 0;  // the number of the tool

    void Start() override {
        washing = LoopSound(sound);
        auto region = Get<KTHovering>();
        Listen(region->OnDraggableEnterRegion, &Self::HandleEnter);
        Listen(region->OnDraggableLeaveRegion, &Self::HandleLeave);
        Listen(region->OnDraggableDropOverRegion, &Self::HandleLeave);
    }

  private:
    bool IsTool(const KTDraggableObject* thing) const {
        auto number = thing->Get<KTEDataHolder>();
        return number && number->ints == id;
    }

    void HandleEnter(KTDraggableObject* tool) {
        if (!IsTool(tool)) return;
        if (auto spray = tool->Within<ParticleSystem>()) spray->Play();
        if (!washing.IsPlaying()) washing.Play();
        isToolHere = true;
        if (!HasDelayedCalls()) After(3, &Self::CleanVehicle);
    }

    void HandleLeave(KTDraggableObject* tool) {
        if (!IsTool(tool)) return;
        if (auto spray = tool->Within<ParticleSystem>()) spray->Stop();
        washing.Stop();
        isToolHere = false;
    }

    void CleanVehicle() {
        if (!isToolHere) return;
        for (auto* side : transform->Parent()->gameObject->AllWithin<KTCFireStationPolygon>())
            side->ShowCleanParticle();
    }

    OwnSound washing;
    bool isToolHere = false;
};
DESCRIBE_WITH_UNUSED(KTCFireStationHover, UNUSED_FIELD(Effect, particleInstantiate), sound, id);

}  // namespace
