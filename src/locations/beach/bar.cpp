#include "behaviours/animation/run_animation.h"
#include "behaviours/doors/door_follower.h"
#include "behaviours/food/silverware.h"
#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "core/objects/hovering.h"
#include "core/objects/spawners.h"
#include "core/script.h"

// The bar on the beach, with its radio, fan and torches, and its ice cream.
namespace {

// A tub of ice cream. An empty ice cream spoon that is held over it takes some. Food on any cutlery gets the colour of
// this ice cream.
class KTCIceCreamScoop : public KTBehaviour {
    COMPONENT(KTCIceCreamScoop, KTBehaviour)
    float spoonDelay = 0.5f;
    Ref<Sprite> iceCreamSprite;
    Color iceCreamColor = kWhite;
    Ref<AudioClip> takeSound;

    void Start() override {
        Listen(Get<KTHovering>()->OnDraggableHoldHover, &Self::HandleOnDraggableHoldHover);
        Listen(Get<KTHovering>()->OnDraggableDropOverRegion, &Self::FillSpoon);
    }

  private:
    void HandleOnDraggableHoldHover(KTDraggableObject* thing) {
        if (Get<KTHovering>()->GetHoverTime(thing) > spoonDelay) FillSpoon(thing);
    }

    void FillSpoon(KTDraggableObject* thing) {
        auto spoon = thing->Get<KTESilverware>();
        if (!spoon || !spoon->foodSprite) return;
        bool isEmpty = spoon->isEmpty();
        bool hasThisKind = !isEmpty && spoon->foodSprite->GetColor() == iceCreamColor;
        if (hasThisKind || (isEmpty && !spoon->IsIceCreamSpoon())) return;
        thing->ResetHoverTime();
        if (isEmpty) spoon->foodSprite->SetSprite(iceCreamSprite);
        spoon->foodSprite->SetColor(iceCreamColor);
        PlaySoundHere(takeSound);
    }
};
DESCRIBE(KTCIceCreamScoop, spoonDelay, iceCreamSprite, iceCreamColor, takeSound);

// Beside a spawner of ice cream cones: new cones are empty, and nothing but cones stays in their holder.
class KTCIcecreamSpawnerHelper : public KTBehaviour {
    COMPONENT(KTCIcecreamSpawnerHelper, KTBehaviour)
    void Start() override { Listen(Get<KTConstantSpawner>()->OnDraggableSpawned, &Self::HandleOnDraggableSpawned); }
    void WhenLoaded() override {
        auto& targets = Get<KTConstantSpawner>()->spawnTargets;
        auto holder = targets.empty() ? nullptr : GetFrom<KTSocket>(targets.front());
        if (holder) Listen(holder->OnReceivedObject, &Self::HandleTargetSocketOnReceivedObject);
    }

  private:
    void HandleOnDraggableSpawned(KTDraggableObject* cone) {
        auto food = cone->Within<KTEFoodItem>();
        if (!food) return;
        food->currentState = std::min(2, food->StateCount() - 1);
        food->UpdateSprite();
    }

    void HandleTargetSocketOnReceivedObject(Object* holder, KTDraggableObject* thing) {
        auto data = thing->Get<KTEDataHolder>();
        if (!data || data->strings != "cone") As<KTSocket>(holder)->Discard(thing);
    }
};
DESCRIBE(KTCIcecreamSpawnerHelper);

// Beside a spawner: new things have their lower edge at the spawner's target, not their middle.
class KTCBeachConstantSpawnerHelper : public KTBehaviour {
    COMPONENT(KTCBeachConstantSpawnerHelper, KTBehaviour)
    bool calculateFromBase = false;

    void Start() override {
        if (calculateFromBase) Listen(Get<KTConstantSpawner>()->OnDraggableSpawned, &Self::AlterPosition);
    }

  private:
    void AlterPosition(KTDraggableObject* thing) {
        float height = KTUtilities::CalculateBoundsFromRenderers(thing->gameObject).height;
        Vector2 position = thing->WorldPosition();
        thing->transform->SetPosition({position.x, position.y + height / 2, 0});
        thing->SetSortingOrder(KTUtilities::GetOrderByY(thing->Physics()->SupportBottom()));
    }
};
DESCRIBE(KTCBeachConstantSpawnerHelper, calculateFromBase);

WITHOUT_EFFECT(KTCBeachConstantSpawnerRecycler);  // spawners never run out of things

// A door that shuts whenever the player enters a room.
class KTCAutoCloseDoor : public KTBehaviour {
    COMPONENT(KTCAutoCloseDoor, KTBehaviour)
    std::string room = "BeachStore";  // empty: the room of the door

    void Start() override { Listen(KTCameraManager::Instance()->onRoomChanged, &Self::HandleOnRoomChanged); }
    void OnRoomShownOrHidden(bool shown) override {
        if (shown && room.empty()) Shut();
    }

  private:
    void HandleOnRoomChanged(RoomInformations* entered) {
        if (entered->RoomName == room) Shut();
    }

    void Shut() {
        auto door = Get<KTEClickObjectAnimation>();
        auto shut = door->objects.empty() ? nullptr : door->objects.front();
        if (shut && !shut->ActiveInHierarchy()) door->PlayAnimation();
    }
};
DESCRIBE(KTCAutoCloseDoor, room).NotSaved();

// The shelves of a freezer are shown only while its door is open.
class KTCBeachStoreFreezerShelves : public DoorFollower {
    COMPONENT(KTCBeachStoreFreezerShelves, DoorFollower)
    RComponent rAnim;  // the door
    List<RGameObject> shelves;

  protected:
    Ref<KTEClickObjectAnimation> Door() const override { return rAnim.GetTarget<KTEClickObjectAnimation>(); }
    void Follow(bool isOpen) override { SetShown(shelves, isOpen); }
};
DESCRIBE(KTCBeachStoreFreezerShelves, rAnim, shelves);

// A torch, which burns from the start.
class KTCTorch : public SwitchedProp {
    COMPONENT(KTCTorch, SwitchedProp)
    bool startsSilently = false;  // else onSound is also heard when the player sees the torch for the first time

    void Start() override {
        isOn = true;
        whileOn = {.seen = {}, .hidden = {}, .sound = {}, .effect = Within<KTEInstantiateParticleSystem>()};
        Super::Start();
    }

    void OnRoomShownOrHidden(bool shown) override {
        if (!shown || std::exchange(wasSeen, true)) return;
        if (isOn && !startsSilently) PlaySound(onSound);
    }

    void HandleTap() override { PlayParticleSystem(!isOn); }
    void PlayParticleSystem(bool burns) {
        Switch(burns);
        PlaySound(burns ? onSound : offSound);  // equally loud, wherever the torch stands
    }

  private:
    bool wasSeen = false;
};
DESCRIBE(KTCTorch, onSound, offSound, startsSilently).NotSaved();
METHODS(KTCTorch, PlayParticleSystem);

// A radio with music, flying notes and dancers.
class KTCIslandRadio : public SwitchedProp {
    COMPONENT(KTCIslandRadio, SwitchedProp)
    Ref<AudioClip> music;

    void Start() override {
        whileOn.sound = LoopSound(music, 0.5f);
        isOn = false;  // it is silent until the first tap, whatever content says
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        for (Effect notes : gameObject->AllWithin<KTEInstantiateParticleSystem>()) notes.PlayOrStop(on);
        for (auto* dancer : gameObject->AllWithin<KTEObjectAnimation>()) RunOrReset(dancer, on);
    }
};
DESCRIBE(KTCIslandRadio, isOn, music).NotSaved();
METHOD_AS(KTCIslandRadio, PlayRadio, [](KTCIslandRadio& radio, bool on) { radio.Switch(on); });

// The fan under the roof of the bar.
class KTCBeachFan : public SwitchedProp {
    COMPONENT(KTCBeachFan, SwitchedProp)
    Ref<AudioClip> turnOnOffSound, spinningSound;

    void Start() override {
        whileOn.sound = LoopSound(spinningSound);
        for (auto& click : clicks) click = KeepSound(turnOnOffSound);
    }

    void WhenLoaded() override { Switch(Blades()->isPlaying); }  // the blades are saved, isOn isn't
    void OnPointerUp(Vector2) override {
        Switch(!Blades()->isPlaying);
        clicks[isOn].SetPlaying(true);
        RunOrReset(Blades(), isOn);
    }

  private:
    Ref<KTEObjectAnimation> Blades() const { return Get<KTEObjectAnimation>(); }
    OwnSound clicks[2];  // when it is switched off, and on
};
DESCRIBE(KTCBeachFan, turnOnOffSound, spinningSound).NotSaved();

}  // namespace
