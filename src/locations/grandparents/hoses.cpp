#include "behaviours/garden/seed_bag.h"
#include "behaviours/garden/seed_hole.h"
#include "behaviours/garden/watering_can.h"
#include "behaviours/motion/tube.h"
#include "behaviours/pets/pet.h"
#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/reach.h"
#include "core/objects/camera_manager.h"
#include "core/script.h"

// The hoses that water the garden.
namespace {

// The tap: a coiled hose that is put there hangs from it, ready for use.
class KTCGrandparentsHoseReceiver : public KTResponse {
    COMPONENT(KTCGrandparentsHoseReceiver, KTResponse)
    Ref<GameObject> hose, hoseEnd, clickable;  // the unrolled hose; its nozzle; the button that rolls it up

    void WhenLoaded() override {
        for (auto* thing : Socket()->gameObject->AllWithin<KTDraggableObject>(Inactive::Include))
            OnReceivedObject(thing);
    }

    void OnReceivedObject(KTDraggableObject* thing) override {
        auto coil = thing->Get<KTEDataHolder>();
        if (!coil || coil->strings != "circleHose") return;
        thing->SetActive(false);
        for (auto& part : {hose, hoseEnd, clickable}) SetShown(part, true);
    }
};
DESCRIBE(KTCGrandparentsHoseReceiver, hose, hoseEnd, clickable).NotSaved();

// The button on the hanging hose. A press coils the hose up, and the finger carries the coil.
class KTCGrandparentsAddHoseToPointer : public KTInteractive {
    COMPONENT(KTCGrandparentsAddHoseToPointer, KTInteractive)
    RGameObject hoseCircle, hoseFull, hoseEnd;

    void OnPointerDown(Vector2 position) override {
        auto nozzle = GetFrom<KTDraggableObject>(hoseEnd.Target());
        if (nozzle) KTCameraManager::Instance()->DropDraggable(nozzle);  // out of another finger that holds it
        if (auto coil = hoseCircle.Target()) {
            coil->SetActive(true);
            auto thing = coil->Get<KTDraggableObject>();
            thing->IgnoreThisTap();  // else the coil stays in the air when the finger lifts at once
            KTCameraManager::Instance()->SetDraggable(Get<KTClickableObject>().get(), thing.get(), position);
            // A tap beside the button also presses it, but then no finger carries the coil.
            if (auto tap = thing->Holder(); tap && !thing->IsMoving()) tap->Discard(thing.get());
        }
        for (auto* part : {&hoseFull, &hoseEnd}) SetShown(*part, false);
        gameObject->SetActive(false);
    }
};
DESCRIBE(KTCGrandparentsAddHoseToPointer, hoseCircle, hoseFull, hoseEnd);

// A hose. A finger moves its nozzle within a box, and the nozzle returns when it is let go. While the tap is open, the
// hose waters plants and washes pets.
class KTCGrandparentNewHose : public KTBehaviour {
    COMPONENT(KTCGrandparentNewHose, KTBehaviour)
    Ref<KTClickableObject> hoseSwitch, hoseDrag;  // the tap and the nozzle
    Ref<Transform> minPosition, maxPosition, hoseDefaultPos;
    Ref<Transform> lineParent;       // holds the line that is drawn; this object, unless set
    Ref<Rigidbody2D> lineStartBody;  // where the hose begins; at the tap, unless set
    int segments = 0;                // with their distance they tell the hose's length; 0: a usual one
    float distanceBetweenJoints = 0;
    float minYOffset = -1e6f;  // height of the ground in the world
    Ref<AudioClip> waterLoop, grabHoseSound;
    float loopVolume = 1;
    int hoseDefaultSorting = 0, hoseDragSorting = 100;
    Ref<Transform> castTarget;  // the middle of the ground that gets wet
    float castRadius = 0.6f;
    LayerMask castMask = LayerMask::All();  // what gets wet
    float firstSplash = 2, nextSplash = 3;  // seconds from the grip until it gets wet, and until it does so again
    Effect waterParticle;
    bool isOn = false;
    float ropeWidth = 0.5f;
    Color ropeColor = kWhite;

    void Start() override {
        tube.line = Within<LineRenderer>();
        if (!tube.line) tube.line = MakeLine();
        if (segments > 0) tube.length = float(segments) * distanceBetweenJoints;
        tube.floor = minYOffset;
        tube.line->SetWidth(ropeWidth, ropeWidth);
        tube.line->SetColors(ropeColor, ropeColor);
        water = LoopSound(waterLoop, loopVolume);
        if (hoseSwitch) Listen(hoseSwitch->OnPointerDown, &Self::HandleSwitch);
        if (!hoseDrag) return;
        Listen(hoseDrag->OnPointerDown, &Self::HandleDown);
        Listen(hoseDrag->OnPointerDrag, &Self::HandleDrag);
        Listen(hoseDrag->OnPointerUp, &Self::HandleUp);
        HandleUp();
    }

    void LateUpdate() override {
        if (IsRoomShown() && hoseDrag) tube.Hang(Begin(), hoseDrag->WorldPosition());
    }

    // Opens the tap, or closes it. Content may tell whether the water runs: then only the plants notice it.
    void SwitchWater(const Argument& runs) {
        if (auto* wanted = std::get_if<bool>(&runs))
            isOn = *wanted;
        else
            HandleSwitch();
    }

  private:
    LineRenderer* MakeLine() const {
        auto* object = GameObject::Create("Line", lineParent ? lineParent.get() : transform);
        object->hideFlags |= GameObject::DontSave;
        auto* line = object->Add<LineRenderer>();
        line->SetRoundness(0, 5);
        return line;
    }

    Vector2 Begin() const {
        if (lineStartBody) return lineStartBody->transform->Position();
        return hoseSwitch ? hoseSwitch->WorldPosition() : WorldPosition();
    }

    void SetOrder(int order) const {
        hoseDrag->SetSortingOrder(order);
        if (auto line = GetFrom<SortingGroup>(lineParent)) line->SetSortingOrder(order - 1);
    }

    void HandleSwitch() {
        isOn = !isOn;
        waterParticle.PlayOrStop(isOn);
        water.PlayOrStop(isOn);
    }

    void HandleDown() {
        PlaySound(grabHoseSound);
        SetOrder(hoseDragSorting);
        CancelAfter(&Self::StopWatering);
        Every(firstSplash, nextSplash, &Self::CheckPlants);
    }

    void HandleDrag(Vector2 finger) { hoseDrag->SetWorldPosition(ClampToReach(minPosition, maxPosition, finger)); }
    void HandleUp() {  // the ground gets wet for a moment longer, so also after a short grip
        Postpone(4, &Self::StopWatering);
        if (hoseDefaultPos) hoseDrag->SetWorldPosition(hoseDefaultPos->Position());
        SetOrder(hoseDefaultSorting);
    }

    void StopWatering() { CancelAfter(&Self::CheckPlants); }

    void CheckPlants() {
        if (!isOn || !castTarget) return;
        constexpr int kSteps = 10;  // at once; under a watering can a plant grows one step in each frame
        for (auto* touched : Physics2D::OverlapCircleAll(castTarget->Position(), castRadius, castMask)) {
            auto bed = touched->Get<KTESeedHole>();
            for (int i = 0; bed && i < kSteps; ++i) bed->Grow();
            if (auto pet = touched->Above<KTEPetController>()) {
                pet->ResetDirtPatterns();
                pet->removeShampooPS();
            }
        }
    }

    Tube tube;
    OwnSound water;
};
DESCRIBE(KTCGrandparentNewHose, hoseSwitch, hoseDrag, minPosition, maxPosition, hoseDefaultPos, lineParent,
         lineStartBody, segments, distanceBetweenJoints, minYOffset, waterLoop, grabHoseSound, loopVolume,
         hoseDefaultSorting, hoseDragSorting, castTarget, castRadius, castMask, firstSplash, nextSplash, waterParticle,
         isOn, ropeWidth, ropeColor)
    .NotSaved()
    .Ignores({"lineEndBody", "Mass", "LinearDrag", "AngDrag", "GravityScale"});
METHODS(KTCGrandparentNewHose, SwitchWater);

// A short hose. A finger carries all of it, within a box. When it is let go, it returns to its hook.
class KTCGrandparentsFullHose : public KTBehaviour {
    COMPONENT(KTCGrandparentsFullHose, KTBehaviour)
    bool hasWater = false;
    Ref<Transform> maxPoints, minPoints;
    Ref<KTSocket> hoseSocket;
    Ref<KTClickableObject> hoseSwitch;
    Ref<Transform> targetPoint;
    float targetRadius = 1;
    Ref<AudioClip> waterSound;

    void Start() override {
        spray = Within<KTEInstantiateParticleSystem>();
        water = LoopSound(waterSound);
        if (hoseSwitch) Listen(hoseSwitch->OnPointerUp, &Self::HandleSwitch);
        auto hose = Get<KTDraggableObject>();
        Listen(hose->OnPointerHold, &Self::HandleHold);
        Listen(hose->OnPointerUp, &Self::HandleUp);
    }

  private:
    void HandleSwitch() {
        hasWater = !hasWater;
        spray.PlayOrStop(hasWater);
        water.PlayOrStop(hasWater);
    }

    void HandleHold() {
        SetWorldPosition(ClampToReach(minPoints, maxPoints, WorldPosition()));
        SetScale({hoseSocket && WorldPosition().x > hoseSocket->WorldPosition().x ? -1.f : 1.f, 1});
        if (!hasWater || !targetPoint) return;
        for (auto* bed : GameObject::FindAll<KTESeedHole>())
            if (Distance(bed->WorldPosition(), Vector2(targetPoint->Position())) < targetRadius) bed->Grow();
    }

    void HandleUp() {
        SetScale({1, 1});
        auto hose = Get<KTDraggableObject>();
        if (hoseSocket && !hoseSocket->Contains(hose)) hoseSocket->Receive(hose);
    }

    Effect spray;
    OwnSound water;
};
DESCRIBE(KTCGrandparentsFullHose, hasWater, maxPoints, minPoints, hoseSocket, hoseSwitch, targetPoint, targetRadius,
         waterSound)
    .NotSaved();

// A socket that refuses watering cans and bags of seeds.
class KTCGrandparentsIgnoreWateringCan : public KTResponse {
    COMPONENT(KTCGrandparentsIgnoreWateringCan, KTResponse)
    bool Refuses(KTDraggableObject* thing) override { return thing->Get<KTEWateringCan>() || thing->Get<KTESeedBag>(); }
};
DESCRIBE(KTCGrandparentsIgnoreWateringCan);

}  // namespace
