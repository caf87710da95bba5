#include "behaviours/characters/character.h"
#include "behaviours/characters/washable.h"
#include "behaviours/containers/data_holder.h"
#include "behaviours/pets/pet.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/wearables/make_up.h"
#include "core/game/utilities.h"
#include "core/objects/touch_lock.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/object/kept.h"
#include "locations/beach/water.h"

// Things to play with on the sand, a shower and bins.
namespace {

// The place below a shower. A tap on the shower lets the water run for a while, which cleans whoever is in this place.
class KTCBeachShower : public KTBehaviour {
    COMPONENT(KTCBeachShower, KTBehaviour)
    float removeDuration = 1;  // seconds between two checks
    Ref<AudioClip> waterSound;
    RGameObject showerGo;

    void Start() override {
        rushing = LoopSound(waterSound);
        Every(removeDuration, removeDuration, &Self::RemoveBubbles);
    }

    void WhenLoaded() override {
        auto shower = showerGo.Target();
        if (!shower) return;
        water = shower->Below<KTEInstantiateParticleSystem>();
        Listen(shower->Below<KTClickableObject>()->OnPointerDown, &Self::HandleOnPointerDown);
    }

    void Update() override {  // other scripts can turn the water on and off, too
        rushing.SetPlaying(water.IsPlaying());
    }

  private:
    void HandleOnPointerDown() {
        if (!water.IsPlaying()) water.Play();
    }

    void RemoveBubbles() {
        auto guest = Get<KTSocket>()->FirstChild();
        if (!guest || !IsRoomShown()) return;
        bool rains = water.IsPlaying();
        if (auto outline = guest->Get<KTEPolygon>(); outline) outline->ShowCleanParticle();
        if (auto person = guest->Get<KTECharacterController>(); person && rains && person->hasShampooPS()) {
            person->removeShampooPS();
            WashFace(*person);
        }
        auto pet = guest->Get<KTEPetController>();
        if (pet && rains && (!pet->_dirtPatterns || pet->_dirtPatterns->ActiveSelf())) {
            pet->removeShampooPS();
            pet->ResetDirtPatterns();
        }
    }

    Effect water;
    OwnSound rushing;
};
DESCRIBE_WITH_KEPT(KTCBeachShower, removeDuration, waterSound, showerGo, KEPT(Ref<GameObject>, cleanParticlePrefab));

// A bin with a gauge. For every trashItems pieces of rubbish it gives a heart. All other things come out again at once.
class KTCBeachRecycleBin : public KTResponse {
    COMPONENT(KTCBeachRecycleBin, KTResponse)
    RGameObject indicator;  // the needle
    int trashItems = 4;
    Ref<GameObject> heartPrefab;
    std::vector<Ref<AudioClip>> sounds;  // the first sound is for the last piece

    void WhenLoaded() override {  // the saved needle tells how full the bin is
        auto needle = indicator.Target();
        float turned = needle ? Repeat(kEmpty - needle->transform->LocalEuler().z + 1, 360) : 0;
        items = trashItems - int(turned / kSweep * float(trashItems) + 0.5f) % std::max(trashItems, 1);
    }

    void BeforeSave() override {
        auto needle = indicator.Target();
        if (!needle) return;
        Tween::Stop(needle);
        needle->transform->SetLocalEuler({0, 0, Angle(items)});
    }

    bool Refuses(KTDraggableObject* thing) override { return thing->Get<Figure>(); }
    void OnReceivedObject(Object*, KTDraggableObject* thing) override { StartRoutine(Sort(thing)); }

  private:
    static constexpr float kEmpty = 120, kSweep = 240;  // degrees
    static constexpr float kBefore = 0.9f, kBeside = 1;
    float Angle(int left) const { return kEmpty - kSweep * float(trashItems - left) / float(std::max(trashItems, 1)); }
    Tween MoveIndicator(int left) {
        return Tween::RotateTo(indicator.Target(), Angle(left)).Local().FullWay().Ease(Ease::InOutBack);
    }

    Routine Sort(Ref<KTDraggableObject> thing) {
        co_await FrameEnd();
        if (!thing || !Socket()->Contains(thing)) co_return;
        auto data = thing->Get<KTEDataHolder>();
        if (!data || data->strings != "garbage") {
            Socket()->Remove(thing);
            Vector2 foot = transform->Parent()->Position();
            thing->SetWorldPosition(foot + Vector2(Random::Range(-kBeside, kBeside), -kBefore));
            thing->BeginDrop();  // on the sand, and not into the sea behind
            co_await MoveIndicator(items - 1);
            co_await MoveIndicator(items);
            co_return;
        }
        Socket()->Remove(thing);
        thing->DestroyMe();  // it grows back where it lay
        if (size_t(--items) < sounds.size()) PlaySoundHere(sounds[size_t(items)]);
        bool isFull = items == 0;
        if (isFull) items = trashItems;
        co_await MoveIndicator(isFull ? 0 : items);
        if (!isFull) co_return;
        LetHeartRise(heartPrefab, this, WorldPosition(), 1);
        MoveIndicator(items);
    }

    int items = 0;  // pieces that are still missing for a heart
};
DESCRIBE(KTCBeachRecycleBin, indicator, trashItems, heartPrefab, sounds);

// A bin. Its lid opens when something is held over it, or after a tap.
class KTCBeachTrashCanWithLid : public KTBehaviour {
    COMPONENT(KTCBeachTrashCanWithLid, KTBehaviour)
    Ref<AudioClip> openSound, closeSound;
    Ref<KTSocket> socket;
    Ref<KTClickableObject> clickable;
    Ref<SpriteRenderer> closedState, opennedState;
    bool isOpen = false;

    void Start() override {
        Listen(socket->OnDraggableEnterOverMe, &Self::HandleEnter);
        Listen(socket->OnDraggableExitOverMe, &Self::HandleLeft);
        Listen(socket->OnReceivedObject, &Self::HandleLeft);
        Listen(clickable->OnPointerUp, &Self::HandleOnPointerUp);
        Open(false);
    }

  private:
    void Open(bool on) {
        CancelAfter(&Self::CloseLid);
        isOpen = on;
        closedState->SetEnabled(!on);
        opennedState->SetEnabled(on);
    }

    void HandleEnter() {
        if (!isOpen) PlaySoundHere(openSound, 0.8f);
        Open(true);
    }

    void HandleLeft() {
        CancelAfter(&Self::CloseLid);
        if (isOpen) After(0.5f, &Self::CloseLid);
    }

    void HandleOnPointerUp() {
        if (isOpen) {
            Open(false);
            return;
        }
        HandleEnter();
        After(1, &Self::CloseLid);
    }

    void CloseLid() {
        Open(false);
        PlaySoundHere(closeSound, 0.8f);
    }
};
DESCRIBE(KTCBeachTrashCanWithLid, openSound, closeSound, socket, clickable, closedState, opennedState, isOpen);

// One of two rackets. A person with a racket bounces a ball on it. Two people with rackets play with each other.
class KTCBeachRacket : public KTInteractive {
    COMPONENT(KTCBeachRacket, KTInteractive)
    Ref<GameObject> ball;                      // the template of its ball
    bool inHand = false;                       // a person in this room holds it
    std::vector<Ref<KTCBeachRacket>> rackets;  // all that people in this room hold

    void Update() override {  // the person may be picked up, or go to the menu strip
        if (inHand != IsHeld()) Change(!inHand);
    }

    void OnRemovedFromSocket(Object*, KTSocket*) override { Change(false); }

  private:
    bool IsHeld() {
        auto who = Draggable()->CurrentSocketParent() ? Above<KTECharacterController>() : nullptr;
        return who && !who->IsInMenu() && !who->Get<KTDraggableObject>()->IsMoving() && IsRoomShown();
    }

    void Change(bool held) {
        inHand = held;
        for (auto* racket : KTUtilities::FindAllComponentsOfType<KTCBeachRacket>()) racket->DestroyBall();
        Play();
    }

    void DestroyBall() {
        StopAllRoutines();
        if (spawnedBall) Destroy(spawnedBall);
        spawnedBall = nullptr;
    }

    // The first racket that is held gets the ball.
    void Play() {
        rackets.clear();
        for (auto* racket : KTUtilities::FindAllComponentsOfType<KTCBeachRacket>())
            if (racket->inHand) rackets.push_back(racket);
        if (rackets.empty()) return;
        auto first = rackets.front();
        first->DestroyBall();
        first->StartRoutine(first->YBounce(rackets.back()));
    }

    Vector2 Middle() const { return WorldPosition() + Vector2(0, 0.75f); }
    Routine YBounce(Ref<KTCBeachRacket> other) {
        if (!ball) co_return;
        spawnedBall = Instantiate(ball, Vector3(Middle()));
        spawnedBall->name = "RACKET_BALL";
        spawnedBall->hideFlags |= GameObject::DontSave;
        spawnedBall->SetActive(true);
        for (bool there = true;; there = !there) {
            float far = Distance(Middle(), other->Middle()), high = 0.8f + far / 4;
            for (float past = 0, all = 0.5f + far / 6; past < all; past += Time::Delta()) {
                if (!other || !spawnedBall) co_return;
                float part = past / all;
                Vector2 place = Lerp(Middle(), other->Middle(), there ? part : 1 - part);
                spawnedBall->transform->SetPosition(Vector3(place + Vector2(0, 4 * high * part * (1 - part))));
                co_await NextFrame();
            }
        }
    }

    Ref<GameObject> spawnedBall;
};
DESCRIBE(KTCBeachRacket, ball, inHand, rackets)
.NotSaved();

}  // namespace
