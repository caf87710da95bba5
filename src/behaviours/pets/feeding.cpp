#include "behaviours/food/vessels.h"
#include "core/objects/camera_manager.h"
#include "core/objects/hovering.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

namespace {

// A bowl for dry food. It shows how many portions are in it. Held at a mouth, it is eaten up portion by portion.
class KTEPetFoodBowl : public Meal {
    COMPONENT(KTEPetFoodBowl, Meal)
    List<Ref<SpriteRenderer>> states;  // one for each portion, the lowest first
    float eatDelay = 1.5f;             // seconds for a portion
    Ref<AudioClip> eatSound, pourSound;
    Ref<ParticleSystem> eatEffect;  // replaced by the one of the Effect, if that has one
    Effect psInst;

    bool isFull() const { return _currentState == int(states.size()); }
    void addFood(const Ref<Sprite>& sprite) {
        if (isFull()) return;
        auto& portion = states[_currentState++];
        if (sprite) SetSpritesInChildren(portion, sprite);
        portion->gameObject->SetActive(true);
        PlayPourSound();
    }

    void removeFood() {  // eats a portion
        if (_currentState == 0) return;
        states[--_currentState]->gameObject->SetActive(false);
        PlayEatSound();
        if (eatEffect) eatEffect->Play();
    }

    void PlayPourSound() { pouring.Play(); }
    void StopPourSound() { pouring.Stop(); }
    void PlayEatSound() { eating.Play(); }
    void StopEatSound() { eating.Stop(); }
    void Reset() {  // empties it
        while (_currentState > 0) states[--_currentState]->gameObject->SetActive(false);
    }

    void Start() override {
        eating = KeepSound(eatSound);
        pouring = KeepSound(pourSound);
        if (psInst.System()) eatEffect = psInst.System();
        std::erase(states, nullptr);
        for (auto& portion : states) _currentState += portion->gameObject->ActiveSelf();
        Listen(Draggable()->OnDestroyEvent, &Self::Reset);
    }

    void OnOverHoverExit(KTHovering*) override { StopEating(); }
    void OnOverHoverUp(KTHovering* hover) override {
        Super::OnOverHoverUp(hover);
        After(eatDelay, &Self::StopEating);
    }

  protected:
    float BiteTime() const override { return eatDelay; }
    void Taste(KTHovering*) override { removeFood(); }

  private:
    static void SetSpritesInChildren(const Ref<SpriteRenderer>& portion, const Ref<Sprite>& sprite) {
        for (auto* piece : portion->gameObject->AllWithin<SpriteRenderer>(Inactive::Include)) {
            piece->SetSprite(sprite);
            piece->gameObject->SetActive(true);
        }
    }

    void StopEating() {
        if (eatEffect) eatEffect->Stop();
        StopEatSound();
    }

    OwnSound eating, pouring;
    int _currentState = 0;  // portions in it
};
DESCRIBE_WITH_UNUSED(KTEPetFoodBowl, states, eatDelay, eatSound, pourSound, eatEffect, psInst,
                     UNUSED_FIELD(SensitiveType, mouthSocket, "Animals\\AnimalMouth"),
                     UNUSED_FIELD(SensitiveType, charMouthSocket, "DefaultHover\\CharMouth"));
METHODS(KTEPetFoodBowl, addFood, removeFood, Reset, PlayPourSound, StopPourSound, PlayEatSound, StopEatSound);

// A bag of dry food. Over a bowl it tilts and pours one portion after the other. When it is empty, a full one soon
// stands where it came from.
class KTEPetFood : public KTInteractive {
    COMPONENT(KTEPetFood, KTInteractive)
    List<Ref<SpriteRenderer>> states;        // how full it looks; the first is full
    List<Ref<Sprite>> bowlFoodStateSprites;  // what each portion looks like in the bowl
    float stateChangeInterval = 1.5f;        // seconds for a portion
    bool respawnAfter = true;                // false: it grows back at once
    bool destroyWhenEmpty = false;           // then it goes into the pool
    bool resetAfterEachState = false;        // stands up after each portion
    float respwanInterval = 2;               // seconds
    Vector2 offset{0.3f, 0.3f};              // of its pictures from the bowl, while it pours
    Effect psInstance;
    Ref<Sprite> psPourTexture;
    KTHoverTag container;  // of bowls

    void BeforeSave() override {
        if (!IsEmpty()) return;
        if (Active()) StartReset();
        respawn();  // or else it would stay away for ever
    }

    void Start() override {
        if (!Get<KTDraggableObject>()) {
            LogError("[PetFood]Required draggable missing!", this);
            return;
        }
        Listen(Draggable()->OnDestroyEvent, &Self::Draggable_OnDestroyEvent);
        if (auto* crumbs = psInstance.System()) {
            if (psPourTexture) {
                crumbs->sprite = psPourTexture;
                crumbs->transform->SetLocalEuler({0, 235, 270});  // they fall down while the bag is tilted
            }
            crumbs->duration = stateChangeInterval;
            crumbs->loop = false;
        }
        std::erase(states, nullptr);
        for (int i = 0; i < int(states.size()); ++i)
            if (states[i]->gameObject->ActiveSelf()) _currentState = i;
    }

    void OnOverHoverHold(KTHovering* hover) override {
        if (hover->hoverTag != container.hoverTag) return;
        if (_bowl) Draggable()->Sprites()->SetWorldPosition(hover->WorldPosition() + offset);
        auto below = hover->Above<KTEPetFoodBowl>();
        if (!below || _tweening || IsEmpty() || below->isFull()) return;
        _bowl = below;
        _tweening = true;
        constexpr float kPouring = 85;  // degrees
        Tween::RotateTo(Draggable()->Sprites(), kPouring, stateChangeInterval)
            .Ease(Ease::Linear)
            .Then(this, &Self::TweenComplete);
    }

    void OnOverHoverExit(KTHovering* hover) override {
        if (hover->hoverTag == container.hoverTag) reset();
    }

    void OnPointerUp(Vector2) override {
        if (_tweening) TweenComplete();  // small children don't wait for a whole portion
        reset();
    }

  private:
    // A bag without states never runs out.
    bool IsEmpty() const { return !states.empty() && _currentState >= int(states.size()); }

    void TweenComplete() {
        _tweening = false;
        startPS();
        auto portion = size_t(++_currentState);
        ShowState();
        if (_bowl) _bowl->addFood(GetFoodSprite(portion));
        if (resetAfterEachState) reset();
        if (IsEmpty()) After(stateChangeInterval, &Self::StartReset);
    }

    void startPS() {
        constexpr int kAtOnce = 6;  // they fall even if the bag stands up in the next moment
        psInstance.Play();
        psInstance.Emit(kAtOnce);
    }

    Ref<Sprite> GetFoodSprite(size_t portion) const {
        auto& looks = bowlFoodStateSprites;
        if (looks.empty()) return nullptr;
        return portion < looks.size() && looks[portion] ? looks[portion] : looks[0];
    }

    void ShowState() {
        for (int i = 0; i < int(states.size()); ++i) states[i]->gameObject->SetActive(i == _currentState);
    }

    void reset() {  // stops pouring and stands up; what is left stays in the bag
        psInstance.Stop();
        auto pictures = Draggable()->Sprites();
        Tween::Stop(pictures, TweenKind::Rotate);
        pictures->SetLocalPosition({});
        pictures->SetLocalRotation(0);
        _tweening = false;
        _bowl = nullptr;
        Draggable()->Physics()->UpdateColliders();
    }

    void StartReset() {  // the empty bag disappears, and a full one comes later
        KTCameraManager::Instance()->DropDraggable(Draggable());
        Draggable()->LeaveSocket();
        reset();
        SetActive(false);
        After(respawnAfter ? respwanInterval : 0, &Self::respawn);
    }

    void respawn() {  // the full bag stands where the first one came from
        ResetState();
        SetActive(true);
        Draggable()->ResetTo({Draggable()->startXPos, Draggable()->startYPos});
        if (destroyWhenEmpty) DestroyMe();
    }

    void ResetState() {  // fills the bag
        CancelAfter(&Self::StartReset);
        CancelAfter(&Self::respawn);
        _currentState = 0;
        ShowState();
    }

    void Draggable_OnDestroyEvent() { ResetState(); }

    Ref<KTEPetFoodBowl> _bowl;  // into which it pours
    int _currentState = 0;      // portions that are gone
    bool _tweening = false;     // it pours
};
DESCRIBE(KTEPetFood, states, bowlFoodStateSprites, stateChangeInterval, respawnAfter, destroyWhenEmpty,
         resetAfterEachState, respwanInterval, offset, psInstance, psPourTexture, container);

// A bowl of water that can't be poured out. When it is empty and no finger holds it, it fills itself again. Its
// mouthSocket and petMouthSocket say where it is drunk from. Without them, these are the mouths of people and animals.
class KTEPetWaterBowl : public KTEBottle {
    COMPONENT(KTEPetWaterBowl, KTEBottle)
    Ref<ParticleSystem> drinkPS;  // replaced by the one of the Effect, if that has one
    Effect drinkPSInstantiator;

    void Start() override {
        if (drinkPSInstantiator.System()) drinkPS = drinkPSInstantiator.System();
        LiquidSetup();
    }

    void BeforeSave() override {
        Super::BeforeSave();
        if (isFilling) SetLevel(1);
    }

    void Drink() override {
        if (IsEmpty()) return;
        Super::Drink();
        StartParticles();
        if (!Draggable()->IsMoving()) RefillWhenEmpty();
    }

    void StartParticles() {
        if (drinkPS) drinkPS->Play();
    }

    void StopParticles() {
        if (drinkPS) drinkPS->Stop();
    }

    void OnOverHoverExit(KTHovering*) override { StopParticles(); }
    void OnOverHoverUp(KTHovering* hover) override {
        Super::OnOverHoverUp(hover);
        After(drinkDelay, &Self::StopParticles);
    }

    void OnPointerUp(Vector2) override { RefillWhenEmpty(); }

  protected:
    bool IsMouth(const KTHovering* hover) const override {
        if (mouthSocket.name.empty() && petMouthSocket.name.empty()) return Super::IsMouth(hover);
        return hover->hoverTag == mouthSocket || hover->hoverTag == petMouthSocket;
    }

  private:
    void RefillWhenEmpty() {
        if (IsEmpty() && autoRefill && !isFilling) isFilling = StartRoutine(refill());
    }

    Routine refill() {
        co_await Seconds(2);
        while (scale < 1) {
            SetLevel(std::min(scale + 0.01f, 1.f));
            co_await Seconds(0.01f);
        }
    }

    RoutineHandle isFilling;
};
DESCRIBE(KTEPetWaterBowl, drinkPS, drinkPSInstantiator);
METHODS(KTEPetWaterBowl, StartParticles, StopParticles);

}  // namespace
