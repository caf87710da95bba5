#include "behaviours/characters/character.h"
#include "behaviours/characters/washable.h"
#include "behaviours/pets/pet.h"
#include "behaviours/wearables/clothing.h"
#include "behaviours/wearables/make_up.h"
#include "core/game/debug_log.h"
#include "core/game/utilities.h"
#include "engine/math/random.h"
#include "engine/object/kept.h"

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
            auto missing = place ? "switcher" : "place";
            KTCDebugLogDisplayer::OwnPrinter(
                gameObject->name + " KTCHomeShower has no " + missing + ". Script turns off.", this);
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
        isTurnedOn ? WashAll() : StopAllRoutines();
    }

    void WashAll() {
        StopAllRoutines();
        for (auto* character : place->gameObject->AllBelow<KTECharacterController>())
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
            for (float end = Time::Now() + removeDuration; character->hasShampooPS() && !Time::IsPast(end);) {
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
DESCRIBE_WITH_KEPT(KTCHomeShower, place, switcher, removeDuration, isTurnedOn,
                   KEPT(Ref<GameObject>, cleanParticlePrefab));

// Water that rises layer by layer while a tap is open. It runs off some time after the last tap was closed.
class KTCHomeWaterLevel : public KTBehaviour {
    COMPONENT(KTCHomeWaterLevel, KTBehaviour)
    std::vector<Ref<KTClickableObject>> clickables;  // the taps
    std::vector<Flag> isOn;                          // for each tap: whether it is open
    std::vector<Ref<Transform>> waters;              // the layers, the lowest first; their scale's y is 0 to 1
    std::vector<float> speed;                        // of each layer: how much its scale grows in a frame
    float increaseDelay = 0.5f, decreaseDelay = 15;  // seconds
    bool isIncreasing = false;
    bool hasListeners = false;  // true when there are taps

    void Start() override {
        hasListeners = !clickables.empty();
        isOn.resize(clickables.size());
        speed.resize(waters.size(), 0.01f);
        for (auto& tap : clickables)
            if (tap) Listen(tap->OnPointerDown, &Self::Clickable_OnPointerDown);
        StartRoutine(isIncreasing ? IncreaseLevel() : DecreaseLevel());
    }

  private:
    void Clickable_OnPointerDown(Object* sender, Vector2) {
        auto tap = size_t(std::find(clickables.begin(), clickables.end(), sender) - clickables.begin());
        isOn.at(tap) = !isOn[tap];
        bool isAnyOpen = std::any_of(isOn.begin(), isOn.end(), [](bool open) { return open; });
        if (isAnyOpen && isIncreasing) return;
        StopAllRoutines();
        StartRoutine(isAnyOpen ? IncreaseLevel() : DecreaseLevel());
    }

    Routine IncreaseLevel() {
        isIncreasing = true;
        co_await Seconds(increaseDelay);
        for (size_t i = 0; i < waters.size(); ++i)
            while (waters[i]->LocalScale().y < 1) {
                Raise(*waters[i], speed[i]);
                co_await NextFrame();
            }
    }

    Routine DecreaseLevel() {
        isIncreasing = false;
        co_await Seconds(decreaseDelay);
        for (size_t i = waters.size(); i-- > 0;)
            while (waters[i]->LocalScale().y > 0) {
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

// A laundry basket: clothes pile up in it, and only the top one can be taken.
class KTCHomeBasketBathRoom : public KTResponse {
    COMPONENT(KTCHomeBasketBathRoom, KTResponse)

    bool Refuses(KTDraggableObject* draggable) override { return !draggable->Get<KTEClothing>(); }
    void OnReceivedObject(Object*, KTDraggableObject* draggable) override {
        draggableList.push_back(draggable);
        auto size = KTUtilities::CalculateBoundsFromRenderers(draggable->gameObject);
        draggable->SetLocalPosition({0, (size.y - WorldPosition().y) * float(draggableList.size())});
        SetAllGameObjectState(false);
        EnableTop();
    }

    void OnRemovedObject(Object*, KTDraggableObject* draggable) override {
        std::erase(draggableList, draggable);
        EnableTop();
    }

  private:
    void SetAllGameObjectState(bool on) {
        for (auto& item : draggableList)
            if (item) item->Physics()->DraggableCollider()->SetEnabled(on);
    }

    void EnableTop() {
        if (!draggableList.empty() && draggableList.back())
            draggableList.back()->Physics()->DraggableCollider()->SetEnabled(true);
    }

    std::vector<Ref<KTDraggableObject>> draggableList;  // the clothes, the lowest first
};
DESCRIBE(KTCHomeBasketBathRoom);

// A basket without a bottom, like those for basketballs: things that are thrown into it fall through.
class KTCHomeBasket : public KTInteractive {
    COMPONENT(KTCHomeBasket, KTInteractive)
    float colliderEnableDelay = 0.1f;  // seconds
    Ref<KTSocket> socket;
    Ref<Collider2D> colliderr;  // catches things that fall from above

    void BeforeSave() override { EnableCollider(); }
    void Start() override {
        socket = Get<KTSocket>();
        if (!socket) return;
        Listen(socket->OnBeforeReceivedObject, &Self::Socket_OnBeforeReceivedObject);
        Listen(socket->OnReceivedObject, &Self::Socket_OnReceivedObject);
    }

  private:
    void Socket_OnBeforeReceivedObject(Object*, KTDraggableObject* draggable) {
        gravityScale = draggable->Physics()->Body2D()->GravityScale();
    }

    void Socket_OnReceivedObject(Object*, KTDraggableObject* draggable) {
        if (colliderr) colliderr->SetEnabled(false);
        socket->DiscardAll();
        draggable->Physics()->Body2D()->SetGravityScale(gravityScale);
        After(colliderEnableDelay, &Self::EnableCollider);
    }

    void EnableCollider() {
        if (colliderr) colliderr->SetEnabled(true);
    }

    float gravityScale = 1;  // of the thing that comes in
};
DESCRIBE(KTCHomeBasket, colliderEnableDelay, socket, colliderr);

// Makes the pets of the town clean or muddy: at its start, and with playOnEnable each time that it appears.
class KTCHomeCleanAllPets : public Component {
    COMPONENT(KTCHomeCleanAllPets, Component)
    enum class PetCleanState { None, CleanAll, DirtyAll, CleanRandom, DirtyRandom };
    PetCleanState state{};
    bool playOnEnable = false;

    void OnEnable() override {
        if (playOnEnable) GetPets();
    }

    void Start() override { GetPets(); }

  private:
    void GetPets() {
        bool isByChance = state == PetCleanState::CleanRandom || state == PetCleanState::DirtyRandom;
        bool clean = state == PetCleanState::CleanAll || state == PetCleanState::CleanRandom;
        for (auto* pet : GameObject::FindAll<KTEPetController>()) {
            if (state == PetCleanState::None || (isByChance && Random::Below(2))) continue;
            clean ? pet->ResetDirtPatterns() : pet->SetDirtPatterns();
        }
    }
};
DESCRIBE(KTCHomeCleanAllPets, state, playOnEnable)
.NotSaved();
ENUM(KTCHomeCleanAllPets::PetCleanState, None, CleanAll, DirtyAll, CleanRandom, DirtyRandom)

}  // namespace
