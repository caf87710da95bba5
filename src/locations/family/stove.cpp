#include <map>

#include "behaviours/animation/frame_animation.h"
#include "behaviours/food/food_item.h"
#include "behaviours/food/frying.h"
#include "behaviours/machines/cooking_ring.h"
#include "behaviours/machines/oven.h"
#include "behaviours/motion/rocking.h"
#include "behaviours/toolkit/effect.h"
#include "core/game/utilities.h"
#include "core/script.h"

namespace {

// A stove, on which teapots whistle. When something is put into a pan on it, the cooking time begins again. When
// something is taken out of a pan, the cooking stops.
class KTCHomeStove : public CookingRing {
    COMPONENT(KTCHomeStove, CookingRing)
    RGameObject rStoveSocket;  // the object with the stove's socket
    Ref<GameObject> onState;   // the flame
    Ref<AudioClip> turnOnSound, teapotWhistleSound;
    bool isOn = false;

    void Start() override {
        whistle = LoopSound(teapotWhistleSound);
        SetShown(onState, isOn);
        UseRing(GetFrom<KTSocket>(rStoveSocket.Target()));
    }

    void OnPointerDown(Vector2) override {
        isOn = !isOn;
        SetShown(onState, isOn);
        if (isOn) PlaySoundHere(turnOnSound);
        SetBurning(isOn);
    }

  protected:
    bool IsBurning() const override { return isOn; }
    void SetSteaming(KTDraggableObject* teapot, bool on) override {
        Super::SetSteaming(teapot, on);
        if (on)
            whistle.Play(0.2f);
        else
            whistle.Stop();
    }

    void HandleFilled(KTDraggableObject* thing) override {
        StopAllRoutines();
        Super::HandleFilled(thing);
    }

    void HandleEmptied(KTDraggableObject* thing) override {
        Super::HandleEmptied(thing);
        StopAllRoutines();
    }

    void HandleRemoved(KTDraggableObject* pan) override {
        Super::HandleRemoved(pan);
        StopAllRoutines();
    }

  private:
    OwnSound whistle;
};
DESCRIBE(KTCHomeStove, cookDelay, rStoveSocket, onState, turnOnSound, teapotWhistleSound, isOn);

// The switch of an oven. It closes the oven's door, cooks the dish inside, and then switches itself off.
class KTCHomeOvenButton : public KTBehaviour {
    COMPONENT(KTCHomeOvenButton, KTBehaviour)
    RGameObject rOvenLights, rOvenDoor;
    Ref<KTSocket> ovenSocket;
    Ref<AudioClip> ovenSound;
    Effect heatParticle;  // at the open door
    bool isOn = false;
    bool isCooked = false;  // hot air comes out the next time the door opens

    void Start() override {
        door = GetFrom<KTEClickObjectAnimation>(rOvenDoor.Target());
        if (door) {
            Listen(door->onEndAnimReached, &Self::HandleDoorOpen);
            Listen(door->onStartAnimReached, &Self::HandleDoorShut);
        }
        if (auto button = Get<KTClickableObject>()) Listen(button->OnPointerDown, &Self::HandleTap);
        hum = LoopSound(ovenSound);
        if (door) SetReachable(door->index > 0);
        if (isOn)
            TurnOn();  // the game was closed while the oven cooked
        else
            ShowState();
    }

  private:
    void HandleTap() {
        if (isOn)
            TurnOff();
        else
            TurnOn();
    }

    void TurnOn() {
        isOn = true;
        if (door && door->index > 0) door->PlayAnimation();
        ShowState();
        if (!ovenSocket) return;
        baking.Stop();  // it was on before, and the dish still baked
        if (auto dish = ovenSocket->Within<KTDraggableObject>())
            baking = StartRoutine(BakeDish(dish));
        else
            TurnOff();
    }

    void TurnOff() {  // the oven is still hot: a dish inside bakes to the end
        isOn = false;
        ShowState();
    }

    void ShowState() {
        if (door) door->SetEnabled(!isOn);
        SetShown(rOvenLights, isOn);
        hum.SetPlaying(isOn);
    }

    Routine BakeDish(Ref<KTDraggableObject> dish) {
        co_await Seconds(4);
        bool isInside = dish && KTUtilities::IsChildOf(dish, ovenSocket);  // or taken out of the stopped oven
        if (isInside && dish->Within<KTEFoodItem>()) {
            Bake(dish->gameObject);
            isCooked = true;
        }
        TurnOff();
    }

    void HandleDoorOpen() {
        SetReachable(true);
        if (isOn || !isCooked) return;
        isCooked = false;
        heatParticle.Play();
    }

    void HandleDoorShut() { SetReachable(false); }
    void SetReachable(bool on) {  // whether fingers can reach the things behind the door
        if (!ovenSocket) return;
        for (auto* place : ovenSocket->gameObject->AllWithin<KTSocket>()) place->Collider()->SetEnabled(on);
        for (auto* thing : ovenSocket->gameObject->AllWithin<KTDraggableObject>())
            thing->Physics()->DraggableCollider()->SetEnabled(on);
    }

    RoutineHandle baking;
    Ref<KTEClickObjectAnimation> door;
    OwnSound hum;
};
DESCRIBE(KTCHomeOvenButton, rOvenLights, rOvenDoor, ovenSocket, ovenSound, heatParticle, isOn, isCooked);

// A hot plate, which a tap turns on and off. While it is on, all food on it smokes, also food in dishes.
class KTCHomeOven : public KTInteractive {
    COMPONENT(KTCHomeOven, KTInteractive)
    Ref<KTSocket> socket;
    Ref<Transform> place;  // the parent of the dishes: the socket, unless set
    float delay = 1;       // seconds until they smoke
    Ref<AudioClip> sizzle;
    bool isOn = false;

    void Start() override {
        smoke = Within<KTEInstantiateParticleSystem>();
        sizzling = LoopSound(sizzle);
        sizzling.PlayOrStop(isOn);
        if (!socket) return;
        if (!place) place = socket->transform;
        ListenTo(socket);
        for (auto* dish : Dishes()) HandleReceived(dish);
    }

    void OnPointerDown(Vector2) override {
        isOn = !isOn;
        sizzling.PlayOrStop(isOn);
        for (auto* dish : Dishes()) {
            if (isOn)
                StartRoutine(LetFoodSmoke(dish));
            else
                FadeSmoke(dish);
        }
    }

  private:
    List<KTDraggableObject*> Dishes() const {
        return place ? place->gameObject->AllWithin<KTDraggableObject>() : List<KTDraggableObject*>();
    }

    void ListenTo(KTSocket* place) {
        Listen(place->OnReceivedObject, &Self::HandleReceived);
        Listen(place->OnRemovedObject, &Self::HandleRemoved);
    }

    void HandleReceived(KTDraggableObject* thing) {
        for (auto* inside : thing->gameObject->AllWithin<KTSocket>()) ListenTo(inside);
        if (isOn) StartRoutine(LetFoodSmoke(thing));
    }

    void HandleRemoved(KTDraggableObject* thing) {
        for (auto* inside : thing->gameObject->AllWithin<KTSocket>()) {
            Unlisten(inside->OnReceivedObject, &Self::HandleReceived);
            Unlisten(inside->OnRemovedObject, &Self::HandleRemoved);
        }
        FadeSmoke(thing);
    }

    Routine LetFoodSmoke(Ref<KTDraggableObject> thing) {
        co_await Seconds(delay);
        if (!isOn || !thing || !smoke.System() || !KTUtilities::IsChildOf(thing, place)) co_return;
        for (auto* food : thing->gameObject->AllWithin<KTEFoodItem>()) {
            if (SmokeOf(food)) continue;
            Ref<ParticleSystem> copy = Instantiate(smoke.System(), food->transform);
            copy->gameObject->hideFlags |= GameObject::DontSave;
            copy->transform->SetLocalPosition({});
            copy->Play();
            foodSmoke.push_back(copy);
        }
    }

    Ref<ParticleSystem> SmokeOf(const KTEFoodItem* food) const {
        for (auto& system : foodSmoke)
            if (system && system->transform->Parent() == food->transform) return system;
        return nullptr;
    }

    void FadeSmoke(const KTDraggableObject* thing) {
        for (auto* food : thing->gameObject->AllWithin<KTEFoodItem>()) {
            auto system = SmokeOf(food);
            if (!system) continue;
            std::erase(foodSmoke, system);
            system->emission = false;
            Destroy(system->gameObject, system->duration);
        }
    }

    Effect smoke;
    OwnSound sizzling;
    List<Ref<ParticleSystem>> foodSmoke;  // one on each piece of food
};
DESCRIBE(KTCHomeOven, socket, place, delay, sizzle, isOn).NotSaved().Ignores({"psList", "foodSockets"});

// Burners on which kettles shake when their water boils. Every checkTime seconds each kettle looks for its flame.
class KTCHomeOvenWhistle : public KTBehaviour {
    COMPONENT(KTCHomeOvenWhistle, KTBehaviour)
    struct Oven {
        RECORD(Oven)
        Ref<KTEInstantiateParticleSystem> particleInstantiater;  // its flame
        Ref<Transform> position;                                 // the parent of its kettle
    };
    Ref<KTSocket> mySocket;
    float checkTime = 5;  // seconds
    List<Oven> myOvens;

    void Start() override {
        for (auto& oven : myOvens)
            if (auto thing = GetWithin<KTDraggableObject>(oven.position)) HandleReceived(thing);
        if (!mySocket) return;
        Listen(mySocket->OnReceivedObject, &Self::HandleReceived);
        Listen(mySocket->OnRemovedObject, &Self::HandleRemoved);
    }

  private:
    void HandleReceived(KTDraggableObject* thing) {
        StopCheck(thing);
        if (auto kettle = thing->Get<KTEOnReceiveRotation>())
            kettleChecks[thing->InstanceID()] = StartRoutine(Watch(kettle));
    }

    void HandleRemoved(KTDraggableObject* thing) {
        StopCheck(thing);
        if (auto kettle = thing->Get<KTEOnReceiveRotation>()) kettle->StopRotate(0);
    }

    void StopCheck(const KTDraggableObject* thing) {
        if (auto check = kettleChecks.extract(thing->InstanceID())) check.mapped().Stop();
    }

    Routine Watch(Ref<KTEOnReceiveRotation> kettle) {
        for (co_await Seconds(checkTime); kettle; co_await Seconds(checkTime)) {
            bool burns = IsOnFlame(*kettle);
            if (kettle->isRotating == burns) continue;
            if (burns)
                kettle->StartRotate();
            else
                kettle->StopRotate(0);
        }
    }

    bool IsOnFlame(const KTEOnReceiveRotation& kettle) const {
        return std::ranges::any_of(myOvens, [&](auto& oven) {
            auto* flame = Effect(oven.particleInstantiater).System();
            return flame && flame->IsEmitting() && oven.position && kettle.transform->IsWithin(oven.position);
        });
    }

    std::map<int, RoutineHandle> kettleChecks;  // by the kettle's InstanceID
};
DESCRIBE(KTCHomeOvenWhistle::Oven, particleInstantiater, position);
DESCRIBE(KTCHomeOvenWhistle, mySocket, checkTime, myOvens);

}  // namespace
