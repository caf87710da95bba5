#include "behaviours/animation/run_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/pets/pet.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/while_shown.h"
#include "core/basics/touch_lock.h"
#include "core/objects/placement.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/draw/line.h"
#include "engine/object/unused_fields.h"

// Ways down to the bottom of the sea, and back.
namespace {

// A diving bell, or another thing that hangs on a crane. A lever lowers it to the bottom of the sea, with everything
// that is in it, and brings it up again.
class KTCBeachCrane : public KTBehaviour {
    COMPONENT(KTCBeachCrane, KTBehaviour)
    RGameObject beachParent, underwaterParent;  // its parents, above the sea and below
    RComponent rBeachLine, rUnderwaterLine;     // its cables, above and below
    RComponent rLeverClickable;
    float surfaceDepth = 1.7f, underwaterDepth = 7.3f;  // units
    bool isSubmerged = false;
    float cableEnd = -0.3f;  // height of the cable's end, measured from the place of this object

    void WhenLoaded() override {
        auto lever = rLeverClickable.GetTarget<KTClickableObject>();
        if (!lever) return;
        Listen(lever->OnPointerDown, &Self::HandleLever);
        if (auto animation = LeverAnimation()) {
            if (!animation->isPlaying) PutAtStartOrEnd(animation, isSubmerged);
            Listen(animation->onEndAnimReached, &Self::SubmergeBeach);
            Listen(animation->onStartAnimReached, &Self::SurfaceUnderwater);
        }
        ResetCrane();
    }

    void WhenPaused() override { Arrive(); }

  private:
    // At its end the crane goes down, and when it has run back, the crane comes up. It is on the lever or on a part of
    // the crane.
    Ref<KTEObjectAnimation> LeverAnimation() const {
        auto animation = rLeverClickable.GetTarget<KTEObjectAnimation>();
        return animation ? animation : Own<KTEObjectAnimation>();
    }

    void HandleLever() {
        if (moving) return;
        if (auto animation = LeverAnimation())
            animation->PlayTheAnimation();
        else
            SetSubmerged(!isSubmerged);
    }

    void SubmergeBeach() { SetSubmerged(true); }
    void SurfaceUnderwater() { SetSubmerged(false); }
    void SetSubmerged(bool down) {
        if (moving || isSubmerged == down) return;
        lock.Close(rLeverClickable.GetTarget<KTClickableObject>().get());
        isSubmerged = down;
        moving = Routines::Run(MoveCrane(this, down));  // goes on while these rooms are hidden
    }

    static Routine MoveCrane(Ref<KTCBeachCrane> self, bool down) {
        constexpr float kSurfaceSeconds = 2, kDeepSeconds = 4;
        for (bool atSurface : {down, !down}) {
            float depth = atSurface ? self->surfaceDepth : self->underwaterDepth;
            float seconds = atSurface ? kSurfaceSeconds : kDeepSeconds;
            float from = down ? 0 : -depth;
            float to = down ? -depth : 0;
            self->MoveCraneTo(atSurface, from);
            for (float time = 0; time < seconds; time += Time::Delta()) {
                self->HangAt(atSurface, Lerp(from, to, time / seconds));
                co_await NextFrame();
                if (!self) co_return;
            }
        }
        self->Arrive();
    }

    void Arrive() {
        ResetCrane();
        MakeTouchable(rLeverClickable.GetTarget<KTClickableObject>());
    }

    void MoveCraneTo(bool atSurface, float y) {
        if (auto parent = (atSurface ? beachParent : underwaterParent).Target())
            transform->SetParent(parent->transform);
        HangAt(atSurface, y);
    }

    void HangAt(bool atSurface, float y) {
        transform->SetLocalPosition({0, y, 0});
        for (auto* cable : {&rBeachLine, &rUnderwaterLine}) {
            auto line = cable->GetTarget<LineRenderer>();
            if (!line || line->Positions().size() < 2) continue;
            bool isInUse = (cable == &rBeachLine) == atSurface;
            float end = atSurface ? 0 : -surfaceDepth;
            if (isInUse) end = y;
            line->SetPosition(1, {0, end + cableEnd, 0});
            line->SetEnabled(isInUse || !atSurface);
        }
    }

    void ResetCrane() {
        moving.Stop();
        MoveCraneTo(!isSubmerged, isSubmerged ? -underwaterDepth : 0);
        lock.Open();
    }

    RoutineHandle moving;
    TouchLock lock;
};
DESCRIBE(KTCBeachCrane, beachParent, underwaterParent, rBeachLine, rUnderwaterLine, rLeverClickable, surfaceDepth,
         underwaterDepth, isSubmerged, cableEnd)
    .ContentOnly({"cableEnd"});

// A submarine for one passenger. When its door is shut, it dives, swims along the bottom of the sea, and comes back.
// Then its door opens by itself.
class KTCBeachSubmarine : public KTBehaviour {
    COMPONENT(KTCBeachSubmarine, KTBehaviour)
    float depth = 4;  // units
    Ref<AudioClip> underwaterSound, goingUpSound, goingDownSound;
    RGameObject wave;                                // rings around it while it swims
    RGameObject wave_splash;                         // with an animation
    RGameObject beachParent, underwaterParent;       // its parents at the beach, and at the bottom
    Ref<KTECharacterController> submarineCharacter;  // the passenger is a person or a pet
    Ref<KTEPetController> submarinePet;

    void Awake() override {  // before the seat receives its saved passenger
        auto place = Within<KTSocket>(Inactive::Include);
        place->OvverideDraggableLocalPosition = [place](Vector2 localPlace) {
            return localPlace + Vector2(0, LiftOf(place->DraggablesList().back()));
        };
    }

    void Start() override { hum = LoopSound(underwaterSound); }
    void WhenLoaded() override {
        seat = Within<KTSocket>();
        door = Own<KTEClickObjectAnimation>();  // and not a toy that the passenger holds
        Listen(seat->OnReceivedObject, &Self::HandleReceivedCharacter);
        Listen(seat->OnRemovedObject, &Self::HandleRemovedCharacter);
        Listen(seat->OnGuestHidden, &Self::HandleHidden);
        Listen(seat->OnGuestSeen, &Self::HandleSeen);
        Listen(door->onStartAnimReached, &Self::Submerge);
        if (auto passenger = seat->FirstChild()) HandleReceivedCharacter(passenger);
        if (!trip && !door->isPlaying) EndTrip();  // it doesn't rise first, so that somebody can board at once
    }

  private:
    static constexpr float kDiveSeconds = 2, kCruiseSeconds = 10;
    static constexpr float kCruiseWay = 18;   // units
    static constexpr float kFarScale = 0.6f;  // of the submarine at the bottom, which is further away

    void Submerge() {
        if (trip) return;
        tripLock.CloseAll(door);
        tripLock.Close(seat);
        LockPassenger();
        trip = Routines::Run(MakeTrip(this));
    }

    static Routine MakeTrip(Ref<KTCBeachSubmarine> self) {
        self->TurnPropeller(true);
        self->PlaySoundHere(self->goingDownSound);
        self->Splash({0, 0.3f, 1}, 0.1f, 1);
        co_await self->Move({0, self->depth}, {0, 0}, kDiveSeconds);
        if (!self) co_return;
        self->MoveSubmarineTo(self->underwaterParent);
        self->hum.Play();
        self->PlayBubbles();
        self->SetScale({-kFarScale, kFarScale});
        co_await self->Move({0, 0}, {kCruiseWay, 0}, kCruiseSeconds);
        if (!self) co_return;
        self->SetScale({kFarScale, kFarScale});
        co_await self->Move({kCruiseWay, 0}, {0, 0}, kCruiseSeconds);
        if (!self) co_return;
        self->hum.Stop();
        self->Bubbles().Stop();
        self->MoveSubmarineTo(self->beachParent);
        self->SetScale({1, 1});
        self->After(0.5f, [self] { self->PlaySoundHere(self->goingUpSound); });
        self->Splash({1, 1, 1}, 0.6f, 0.8f);
        co_await self->Move({0, 0}, {0, self->depth}, kDiveSeconds);
        if (!self) co_return;
        self->EndTrip();
        PutAtStart(self->door);
        self->door->PlayAnimation();
    }

    Routine Move(Vector2 from, Vector2 to, float seconds) {
        return Over(seconds, [self = Ref(this), from, to](float part) {
            if (self) self->SetLocalPosition(Lerp(from, to, part));
        });
    }

    // Puts the submarine back to the surface, with an open door.
    void EndTrip() {
        trip.Stop();
        hum.Stop();
        TurnPropeller(false);
        Bubbles().Stop();
        MoveSubmarineTo(beachParent);
        SetScale({1, 1});
        SetLocalPosition({0, depth});
        if (auto ring = wave.Target()) {
            Tween::Stop(ring);
            ring->transform->SetLocalScale({1, 1, 1});
        }
        tripLock.Open();
        passengerLock.Open();
        if (auto passenger = seat->FirstPresent()) passenger->Physics()->DraggableCollider()->SetEnabled(true);
        seat->SetEnabled(true);  // content may ship a submarine whose door is shut and can't be touched
        for (auto& picture : door->objects) MakeTouchable(picture);
        PutAtEnd(door);
    }

    void MoveSubmarineTo(const RGameObject& parent) {
        if (auto place = parent.Target()) transform->SetParent(place->transform);
        SetLocalPosition({0, 0});
    }

    void Splash(Vector3 newRingScale, float delay, float seconds) {  // the rings vanish when the submarine dives
        if (auto ring = wave.Target()) Tween::ScaleTo(ring, newRingScale, seconds).Delay(delay).Ease(Ease::InCubic);
        if (auto splash = wave_splash.Target())
            After(1, [splash = Ref(splash)] {
                if (splash) splash->Get<KTEObjectAnimation>()->PlayTheAnimation();
            });
    }

    Effect Bubbles() const {  // below the door, or anywhere in the submarine
        auto bubbles = door->Own<KTEInstantiateParticleSystem>();
        return bubbles ? bubbles : Own<KTEInstantiateParticleSystem>();
    }

    void PlayBubbles() const {
        Effect bubbles = Bubbles();
        if (auto* system = bubbles.System()) system->loop = true;
        bubbles.Play();
    }

    // The propeller is an animation below the door's first picture, or a child "Propeller" with an animator.
    void TurnPropeller(bool on) const {
        if (door->NumOfChilds())
            RunAnimation(door->transform->Child(0)->gameObject->Within<KTEObjectAnimation>(Inactive::Include), on);
        auto propeller = transform->FindChild("Propeller");
        if (auto animator = GetFrom<Animator>(propeller)) animator->Play(on ? "Turn" : "Default");
    }

    // The passenger can't get out during the trip, but can be taken out of the menu strip while waiting there.
    void LockPassenger() {
        passengerLock.Open();
        auto passenger = seat->FirstChild();
        bool isInStrip = submarineCharacter && submarineCharacter->IsInMenu();
        if (passenger && !isInStrip) passengerLock.Close(passenger->Physics()->DraggableCollider());
    }

    void HandleSeen() {
        if (trip) LockPassenger();
    }

    // How high the passenger stands: small ones stand on a box, so that they can look out.
    static float LiftOf(const KTDraggableObject* passenger) {
        if (auto person = passenger->Get<KTECharacterController>()) {
            constexpr float kLifts[] = {0, 0.3f, 0.35f, 0.5f};  // by age
            bool isWoman = person->bodyType == CharacterBodyType::Adult && person->gender == CharacterGender::Female;
            return isWoman ? 0.1f : kLifts[int(person->bodyType)];
        }
        if (auto pet = passenger->Get<KTEPetController>()) {
            constexpr float kLifts[] = {0.45f, 0.45f, 1, 0.8f, 1, 0, 1};  // by kind
            return kLifts[int(pet->bodyType)];
        }
        return 0;
    }

    void HandleReceivedCharacter(KTDraggableObject* passenger) {
        submarineCharacter = passenger->Get<KTECharacterController>();
        submarinePet = passenger->Get<KTEPetController>();
    }

    void HandleHidden() { passengerLock.Open(); }
    void HandleRemovedCharacter() {
        passengerLock.Open();
        submarineCharacter = nullptr;
        submarinePet = nullptr;
    }

    Ref<KTSocket> seat;
    Ref<KTEClickObjectAnimation> door;  // shut in its first picture
    RoutineHandle trip;
    TouchLock tripLock, passengerLock;
    OwnSound hum;
};
DESCRIBE_WITH_UNUSED(KTCBeachSubmarine, depth, underwaterSound, goingUpSound, goingDownSound, wave, wave_splash,
                     beachParent, underwaterParent, submarineCharacter, submarinePet,
                     UNUSED_FIELD(Vector2, characterOffset));

// The ground under water. People who land on it breathe out bubbles.
class KTCUnderwaterBubblesForCharacters : public KTBehaviour {
    COMPONENT(KTCUnderwaterBubblesForCharacters, KTBehaviour)
    List<Ref<AudioClip>> bubbleSounds;

    void WhenLoaded() override {
        people = PeopleHere();
        Listen(Get<KTPlacementCollider>()->OnLayerUpdate, &Self::LookAround);
    }

  private:
    using People = List<Ref<KTECharacterController>>;

    People PeopleHere() const {
        auto here = gameObject->AllWithin<KTECharacterController>();
        return People(here.begin(), here.end());
    }

    void LookAround() {
        auto oldPeople = std::exchange(people, PeopleHere());
        for (auto& person : people)
            if (!IsListed(oldPeople, person)) StartRoutine(BreatheOut(person));
    }

    Routine BreatheOut(Ref<KTECharacterController> person) {  // when the person has landed
        do co_await NextFrame();
        while (person && person->Get<KTDraggableObject>()->IsFalling());
        if (!person || !person->transform->IsWithin(transform)) co_return;
        person->PlaySoundHere(RandomOf(bubbleSounds));
        Effect bubbles = Get<KTEInstantiateParticleSystem>();
        if (!bubbles.System()) co_return;
        bubbles.PlayAt(person->socketData.mouth->WorldPosition());
        auto group = person->Get<SortingGroup>();
        bubbles.System()->SetSortingLayer(group->SortingLayer());
        bubbles.System()->SetSortingOrder(group->SortingOrder() + 1);
    }

    People people;  // who stood here at the last update
};
DESCRIBE(KTCUnderwaterBubblesForCharacters, bubbleSounds);

// Old stone faces that light up one after the other, each with its own voice.
class KTCUnderwaterTotems : public WhileShown {
    COMPONENT(KTCUnderwaterTotems, WhileShown)
    float time = 7;  // seconds for each
    Ref<AudioClip> clickSound;
    List<Ref<AudioClip>> totemsSounds;

    void Start() override { Listen(Within<KTClickableObject>()->OnPointerUp, &Self::HandleOnPointerUp); }

  private:
    Routine Play() override {  // at once, as if they had shone all the time
        auto found = transform->Child(0)->gameObject->AllWithin<SpriteRenderer>();
        List<Ref<SpriteRenderer>> totems(found.begin(), found.end());
        for (auto& glow : totems) glow->SetColor(kWhite.WithAlpha(0));
        if (totems.empty()) co_return;
        for (size_t i = 0;; i = Wrap(i + 1, totems.size())) {
            if (i < totemsSounds.size()) PlaySoundHere(totemsSounds[i]);
            co_await Over(time, [glow = totems[i]](float part) { glow->SetAlpha(std::sin(part * kPi)); });
        }
    }

    void HandleOnPointerUp() {
        Effect sparkles = Within<KTEInstantiateParticleSystem>();
        if (sparkles.IsPlaying()) return;
        sparkles.Play();
        PlaySoundHere(clickSound);
    }
};
DESCRIBE(KTCUnderwaterTotems, time, clickSound, totemsSounds).NotSaved();

}  // namespace
