#include "behaviours/characters/character.h"
#include "behaviours/characters/washable.h"
#include "behaviours/pets/pet.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/wearables/clothing.h"
#include "behaviours/wearables/make_up.h"
#include "core/game/utilities.h"
#include "engine/object/unused_fields.h"
#include "engine/particles/particle_system.h"

// Showers, bathtubs and the other things of the bathroom.
namespace {

// A shower. It washes off the shampoo first, then make-up and stickers, and from pets also the mud.
class KTCHomeShower : public KTBehaviour {
    COMPONENT(KTCHomeShower, KTBehaviour)
    Ref<KTSocket> place;
    Ref<KTClickableObject> switcher;
    float removeDuration = 1;  // seconds until the shampoo is off
    bool isTurnedOn = false;

    void Start() override {
        if (!place || !switcher) {
            std::string missing = place ? "switcher" : "place";
            LogWarning(GetName() + " KTCHomeShower has no " + missing + ". Script turns off.", this);
            SetEnabled(false);
            return;
        }
        Listen(switcher->OnPointerDown, &Self::HandleSwitch);
        Listen(place->OnReceivedObject, &Self::HandleReceived);
        Every(5, 5, &Self::CheckShampoo);
        if (isTurnedOn) WashAll();
    }

  private:
    void HandleSwitch() {
        isTurnedOn = !isTurnedOn;
        if (isTurnedOn)
            WashAll();
        else
            StopAllRoutines();
    }

    void WashAll() {
        StopAllRoutines();
        for (auto* character : place->gameObject->AllWithin<KTECharacterController>())
            washing = StartRoutine(Wash(character));
    }

    void HandleReceived() {
        if (isTurnedOn) WashAll();
    }

    void CheckShampoo() {
        auto washed = isTurnedOn ? place->FirstChild() : nullptr;
        if (!washed) return;
        auto shape = washed->Get<KTEPolygon>();
        if (shape && !shape->cleanParticle.IsPlaying()) shape->ShowCleanParticle();
        if (!washing) WashAll();  // somebody was hidden before, and is back
        auto pet = washed->Get<KTEPetController>();
        if (!pet) return;
        pet->removeShampooPS();
        pet->ResetDirtPatterns();
    }

    // Runs as long as this person stands in the shower.
    Routine Wash(Ref<KTECharacterController> character) {
        auto isUnderWater = [&] { return character && character->transform->Parent() == place->transform; };
        while (isUnderWater()) {
            for (double end = Time::Now() + removeDuration; character->hasShampooPS() && !Time::IsPast(end);) {
                co_await NextFrame();
                if (!isUnderWater()) co_return;
            }
            if (character->WorldPosition().x >= place->WorldPosition().x) {
                auto& hat = character->socketData.hat;
                if (!hat || !hat->Count()) character->removeShampooPS();
                WashFace(*character);
            }
            co_await Seconds(1);
        }
    }

    RoutineHandle washing;  // the routine that was started last
};
DESCRIBE_WITH_UNUSED(KTCHomeShower, place, switcher, removeDuration, isTurnedOn,
                     UNUSED_FIELD(Ref<GameObject>, cleanParticlePrefab));

// Water that rises layer by layer while a tap is open. It runs off some time after the last tap was closed.
class KTCHomeWaterLevel : public KTBehaviour {
    COMPONENT(KTCHomeWaterLevel, KTBehaviour)
    List<Ref<KTClickableObject>> clickables;         // the taps
    List<Flag> isOn;                                 // for each tap: whether it is open
    List<Ref<Transform>> waters;                     // the layers, the lowest first; their scale's y is 0 to 1
    List<float> speed;                               // of each layer: how much its scale grows in a frame
    float increaseDelay = 0.5f, decreaseDelay = 15;  // seconds
    bool isIncreasing = false;
    bool hasListeners = false;  // true when there are taps

    void Start() override {
        hasListeners = !clickables.empty();
        isOn.resize(clickables.size());
        speed.resize(waters.size(), 0.01f);
        for (auto& tap : clickables)
            if (tap) Listen(tap->OnPointerDown, &Self::Clickable_OnPointerDown);
        SetRising(isIncreasing);
    }

    void SetRising(bool rises) {
        StopAllRoutines();
        StartRoutine(rises ? IncreaseLevel() : DecreaseLevel());
    }

  private:
    void Clickable_OnPointerDown(Object* sender) {
        auto tap = size_t(std::find(clickables.begin(), clickables.end(), sender) - clickables.begin());
        isOn.at(tap) = !isOn[tap];
        bool isAnyOpen = std::ranges::any_of(isOn, [](bool open) { return open; });
        if (!isAnyOpen || !isIncreasing) SetRising(isAnyOpen);
    }

    Routine IncreaseLevel() {
        isIncreasing = true;
        co_await Seconds(increaseDelay);
        for (size_t i = 0; i < waters.size(); ++i)
            while (waters[i] && waters[i]->LocalScale().y < 1) {
                Raise(*waters[i], speed[i]);
                co_await NextFrame();
            }
    }

    Routine DecreaseLevel() {
        isIncreasing = false;
        co_await Seconds(decreaseDelay);
        for (size_t i = waters.size(); i-- > 0;)
            while (waters[i] && waters[i]->LocalScale().y > 0) {
                Raise(*waters[i], -speed[i] / 4);
                co_await NextFrame();
            }
    }

    static void Raise(Transform& water, float by) {
        Vector3 scale = water.LocalScale();
        scale.y = Clamp01(scale.y + by);
        water.SetLocalScale(scale);
    }
};
DESCRIBE(KTCHomeWaterLevel, clickables, isOn, waters, speed, increaseDelay, decreaseDelay, isIncreasing, hasListeners);
METHOD_AS(KTCHomeWaterLevel, IncreaseLevel, [](KTCHomeWaterLevel& tub) { tub.SetRising(true); });
METHOD_AS(KTCHomeWaterLevel, DecreaseLevel, [](KTCHomeWaterLevel& tub) { tub.SetRising(false); });

// A laundry basket: clothes pile up in it, and only the top one can be taken.
class KTCHomeBasketBathRoom : public KTResponse {
    COMPONENT(KTCHomeBasketBathRoom, KTResponse)

    bool Refuses(KTDraggableObject* thing) override { return !thing->Get<KTEClothing>(); }
    void OnReceivedObject(KTDraggableObject* thing) override {
        draggableList.push_back(thing);
        auto size = KTUtilities::CalculateBoundsFromRenderers(thing->gameObject);
        thing->SetLocalPosition({0, (size.y - WorldPosition().y) * float(draggableList.size())});
        SetAllGameObjectState(false);
        EnableTop();
    }

    void OnRemovedObject(KTDraggableObject* thing) override {
        std::erase(draggableList, thing);
        EnableTop();
    }

    void SetAllGameObjectState(bool on) {  // whether fingers can take the clothes
        for (auto& item : draggableList)
            if (item) item->Physics()->DraggableCollider()->SetEnabled(on);
    }

  private:
    void EnableTop() {
        if (!draggableList.empty() && draggableList.back())
            draggableList.back()->Physics()->DraggableCollider()->SetEnabled(true);
    }

    List<Ref<KTDraggableObject>> draggableList;  // the clothes, the lowest first
};
DESCRIBE(KTCHomeBasketBathRoom);
METHODS(KTCHomeBasketBathRoom, SetAllGameObjectState);

// Things and people are smaller while they are in this socket.
class KTCHomeOnReceiveScale : public KTResponse {
    COMPONENT(KTCHomeOnReceiveScale, KTResponse)
    void OnReceivedObject(KTDraggableObject* thing) override { Scale(thing, 0.65f); }
    void OnRemovedObject(KTDraggableObject* thing) override { Scale(thing, 1); }

  private:
    static void Scale(KTDraggableObject* thing, float size) {
        thing->Within<KTSprites>(Inactive::Include)->SetScale({size, size});
    }
};
DESCRIBE(KTCHomeOnReceiveScale).NotSaved();

// An effect that moves along with the thing in the socket: flies around a bone, sparkles on a crown.
class KTCHomePsToReceived : public KTBehaviour {
    COMPONENT(KTCHomePsToReceived, KTBehaviour)
    Ref<KTSocket> socket;
    Ref<KTEInstantiateParticleSystem> psInstantiater;

    void Start() override {
        if (!socket || !psInstantiater) return;
        Listen(socket->OnReceivedObject, &Self::HandleReceived);
        Listen(socket->OnRemovedObject, &Self::HandleRemoved);
    }

  private:
    void HandleReceived(KTDraggableObject* thing) {
        place = psInstantiater->WorldPosition() - socket->WorldPosition();
        psInstantiater->transform->SetParent(thing->transform);
    }

    void HandleRemoved() {
        psInstantiater->transform->SetParent(socket->transform);
        psInstantiater->SetWorldPosition(socket->WorldPosition() + place);
    }

    Vector2 place;  // of the effect, seen from the socket
};
DESCRIBE(KTCHomePsToReceived, socket, psInstantiater);

// Moves small things to one side of the socket, so that there is room for others.
class KTCHomeReceivedSmallobject : public KTResponse {
    COMPONENT(KTCHomeReceivedSmallobject, KTResponse)
    enum class Side : int32_t { Left, LeftCenter, RightCenter, Right };
    Side moveTo{};
    float sizeLimit = 0.5f;  // wider things stay in the middle; 0: all things are moved

    void OnReceivedObject(KTDraggableObject* thing) override {
        float width = thing->Physics()->DraggableCollider()->GetBounds().Size().x;
        if (sizeLimit > 0 && width > sizeLimit) return;
        float half = Socket()->Collider()->GetBounds().extents.x;
        bool isOuter = moveTo == Side::Left || moveTo == Side::Right;
        float aside = (isOuter ? half : half / 2) - width;
        thing->SetLocalPositionX(moveTo == Side::Left || moveTo == Side::LeftCenter ? -aside : aside);
    }
};
DESCRIBE(KTCHomeReceivedSmallobject, moveTo, sizeLimit);

// Plays an effect where a thing arrives in the socket. The thing can disappear at the same time.
class KTCHomeOnReceiveEffect : public KTBehaviour {
    COMPONENT(KTCHomeOnReceiveEffect, KTBehaviour)
    enum class Timing : int32_t { BeforeReceive, AfterReceive, Both };
    Ref<GameObject> effect;            // a template
    bool useDefaultTransform = false;  // the effect appears at the template's own place, not at the thing
    bool destroyMe = false;            // the thing that arrives disappears
    Timing timing = Timing::AfterReceive;

    void WhenLoaded() override {  // not in Start: things that were saved in the socket don't arrive
        auto socket = Within<KTSocket>();
        if (!socket) {
            LogInfo(GetName() + " KTCHomeOnReceiveEffect no socket found!", this);
            SetEnabled(false);
            return;
        }
        if (timing != Timing::BeforeReceive) Listen(socket->OnReceivedObject, &Self::Socket_OnReceivedObject);
        if (timing != Timing::AfterReceive) Listen(socket->OnBeforeReceivedObject, &Self::Socket_OnReceivedObject);
    }

  private:
    void Socket_OnReceivedObject(KTDraggableObject* thing) {
        PlayParticleSystem(thing->WorldPosition3());
        if (destroyMe) thing->DestroyMe();
    }

    void PlayParticleSystem(Vector3 place) {
        if (!effect) return;
        auto* copy = useDefaultTransform ? Instantiate(effect, transform) : Instantiate(effect, place, {}, transform);
        copy->hideFlags |= GameObject::DontSave;
        auto system = copy->Within<ParticleSystem>();
        if (!system) return;
        if (!system->playOnAwake) system->Play();
        if (!system->loop) Destroy(copy, system->duration + system->startLifetime.max);
    }
};
DESCRIBE(KTCHomeOnReceiveEffect, effect, useDefaultTransform, destroyMe, timing);

}  // namespace
