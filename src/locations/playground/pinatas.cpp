/*
 * Runs two kinds of hanging pinata that give out sweets, disappear and come back after a delay. In
 * the first, taps and held things share one hit counter; when it runs out, ResetPinata requests
 * sweets from a spawner, whose event throws them, then hides the body and starts the timer for its
 * return. The second copies sweets from one original and lists them, so that old ones can go as
 * new ones come. In both, a pause cancels the pending return and hangs the pinata up at once.
 */
#include "behaviours/toolkit/effect.h"
#include "core/game/rooms.h"
#include "core/game/utilities.h"
#include "core/objects/spawners.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"
#include "engine/physics/rigidbody.h"

namespace {

// A pinata on a rope. It swings when a finger taps it, or hits it with a thing. After some hits it bursts and throws
// its sweets around. Later it hangs there again.
class KTCBakeryPinatav2 : public KTBehaviour {
    COMPONENT(KTCBakeryPinatav2, KTBehaviour)
    Ref<KTSocket> pinataSockets;             // the area where a held thing hits the pinata; may be null
    Ref<KTClickableObject> pinataClickable;  // its body
    Effect explosionInst, hitInst, tapInst;
    Ref<Transform> hitPlace;  // of hitInst; this object, unless set
    Ref<AudioClip> destroyPinataSound, hitSound;
    // Hits left. Taps take it from 3 to 0 and the fourth tap bursts the pinata, while a held thing
    // bursts it with the hit that reaches 0, here the third.
    int destroyCount = kHits;
    float respawnTime = 15;            // seconds
    bool isPlayingAnimation = false;   // a held thing still swings
    Ref<KTClickSpawner> candySpawner;  // null: it has no sweets

    Event<> OnPinataDestroyed;

    void Start() override {
        // The timer that clears this flag starts with an accepted hit, so a value loaded as true
        // would keep later hits from counting.
        isPlayingAnimation = false;
        HangUp();
    }

    void WhenLoaded() override {
        if (candySpawner) Listen(candySpawner->OnDraggableSpawned, &Self::CandySpawner_OnDraggableSpawned);
        if (pinataClickable) Listen(pinataClickable->OnPointerDown, &Self::PinataClickable_OnPointerDown);
        if (pinataSockets) Listen(pinataSockets->OnDraggableDragOverMe, &Self::PinataSockets_OnDraggableDragOverMe);
    }

    void WhenPaused() override { HangUp(); }
    void ResetPinata() {  // bursts, and hangs there again later
        PlaySoundHere(destroyPinataSound);
        explosionInst.Play();
        int candies = candySpawner ? int(candySpawner->prefabsToSpawn.size()) : 0;
        // At most half of the spawner's list, rounded up: 7 entries allow 4 sweets, and 30 allow
        // 15, cut to 10. Without a spawner the list counts as 0, so the loop never touches the
        // null reference.
        int handful = std::min({NumOfChilds(), kMostCandies, (candies + 1) / 2});
        for (int i = 0; i < handful; ++i) candySpawner->GenerateNewItem();
        destroyCount = kHits;
        SetHanging(false);
        After(respawnTime, &Self::RespawnPinata);
        OnPinataDestroyed();
    }

  private:
    static constexpr int kHits = 3, kMostCandies = 10;

    void PinataClickable_OnPointerDown(Vector2 finger) {
        if (destroyCount < 1) {
            ResetPinata();
            return;
        }
        --destroyCount;
        tapInst.PlayAt(finger);
        Push(finger);
    }

    void PinataSockets_OnDraggableDragOverMe(KTDraggableObject* stick, Vector2 finger) {
        constexpr float kSwing = 0.9f;  // seconds
        if (destroyCount < 1) {
            ResetPinata();
            return;
        }
        // Events that come during the swing are ignored, so a thing held over the pinata scores at
        // most once in 0.9 seconds.
        if (isPlayingAnimation) return;
        isPlayingAnimation = true;
        After(kSwing, &Self::ResetAnimation);
        Tween::PunchRotation(stick, {0, 0, finger.x > WorldPosition().x ? 60.f : -60.f}, kSwing);
        hitInst.PlayAt(hitPlace ? hitPlace->Position() : transform->Position());
        Push(finger);
        if (--destroyCount == 0) ResetPinata();
    }

    void ResetAnimation() { isPlayingAnimation = false; }
    void Push(Vector2 from) {
        constexpr float kPush = 6;
        PlaySoundHere(hitSound);
        // The push goes away from the touch: a finger to the right of this object gives -6, which
        // is to the left.
        if (auto body = Body()) body->AddForce({from.x > WorldPosition().x ? -kPush : kPush, 0}, ForceMode2D::Impulse);
    }

    void CandySpawner_OnDraggableSpawned(KTDraggableObject* candy) {
        candy->BeginDrop();
        KTUtilities::FreeTransform(candy);
        // A kinematic body ignores forces, so this has to come before the impulse.
        candy->Physics()->SetKinematic(false);
        candy->Physics()->AddForce({float(Random::Index(20) - 10), float(10 + Random::Index(10))},
                                   ForceMode2D::Impulse);
    }

    // HangUp alone brings the pinata back without an effect, as at the start or on a pause; the
    // timed return shows one.
    void RespawnPinata() {
        HangUp();
        explosionInst.Play();
    }

    void HangUp() {
        // A pause can bring the pinata back early. The old timer would then still fire, play the
        // effect again and cut short a newer absence.
        CancelAfter(&Self::RespawnPinata);
        SetHanging(true);
        auto body = Body();
        if (!body) return;
        body->SetAngularVelocity(0);
        body->SetVelocity({});
    }

    void SetHanging(bool on) {
        SetShown(pinataClickable, on);
        if (pinataSockets) pinataSockets->SetCollider(on);
    }

    Ref<Rigidbody2D> Body() const { return pinataClickable ? pinataClickable->RigidbodyClickable() : nullptr; }
};
DESCRIBE_WITH_UNUSED(KTCBakeryPinatav2, pinataSockets, pinataClickable, UNUSED_FIELD(Ref<GameObject>, candyGameObject),
                     UNUSED_FIELD(List<Ref<GameObject>>, candies), explosionInst, hitInst, tapInst, destroyPinataSound,
                     hitSound, destroyCount, respawnTime, isPlayingAnimation, candySpawner, hitPlace)
    .ContentOnly({"hitPlace"});
METHODS(KTCBakeryPinatav2, ResetPinata);
EVENTS(KTCBakeryPinatav2, OnPinataDestroyed);

// A pinata that loses a sweet at every tap. When its string is pulled, it drops a handful and disappears for a while.
class KTCBakeryPinata : public KTBehaviour {
    COMPONENT(KTCBakeryPinata, KTBehaviour)
    Ref<GameObject> pinata, pinataHolderTop;
    Ref<GameObject> candyInstance;  // the original that is copied for each sweet
    Ref<KTClickableObject> clickable;
    int spawnCounter = 5;  // number of sweets in a handful, plus one

    void Start() override {
        if (clickable) Listen(clickable->OnPointerDown, &Self::GenerateNewItem);
        SetHanging(true);
        auto room = Above<KTRoom>();
        if (!room || !candyInstance) return;
        // These count towards the limit too. With 15 found, the next sweet makes 16 and one is
        // taken, so the list stays at 15 and does not shrink to 12.
        for (auto* thing : room->gameObject->AllWithin<KTDraggableObject>())  // sweets from a saved room
            if (NameContains(thing, candyInstance->name)) droppedSweets.push_back(thing);
    }

    void WhenPaused() override {
        CancelAfter(&Self::SetPinataBack);
        SetHanging(true);
    }

    void GenerateNewItem() {
        if (!candyInstance) return;
        auto* candy = Instantiate(candyInstance.get(), transform);
        candy->SetActive(true);  // the original may be hidden
        candy->transform->SetLocalPosition({Random::Range(-0.6f, 0.6f), 1.805f, 0});
        auto sweet = candy->Get<KTDraggableObject>();
        sweet->BeginDrop();
        droppedSweets.push_back(sweet);
        if (droppedSweets.size() > kMostSweets) TakeOldest();
    }

    // Does nothing while the pinata is away, so a second pull gives no sweets and starts no second
    // timer. Without an original no sweets come, but the pinata still disappears for 15 seconds.
    void spawnCandies() {
        if (pinata && !pinata->ActiveSelf()) return;
        for (int i = 1; i < spawnCounter; ++i) GenerateNewItem();
        if (auto parent = transform->Parent())
            Effect(parent->gameObject->Within<KTEInstantiateParticleSystem>()).Play();
        SetHanging(false);
        After(15, &Self::SetPinataBack);
    }

  private:
    static constexpr size_t kMostSweets = 12;

    // The thirteenth sweet pushes out the first. One that is moving or sits in a socket is spared
    // but leaves the list all the same, so more than 12 can be in the room.
    void TakeOldest() {
        auto sweet = droppedSweets.front();
        droppedSweets.erase(droppedSweets.begin());
        if (sweet && !sweet->IsMoving() && !sweet->CurrentSocketParent()) Destroy(sweet->gameObject);
    }

    void SetPinataBack() { SetHanging(true); }
    void SetHanging(bool on) {
        SetShown(pinata, on);
        SetShown(pinataHolderTop, on);
        SetCollider(on);
    }

    List<Ref<KTDraggableObject>> droppedSweets;
};
DESCRIBE(KTCBakeryPinata, pinata, pinataHolderTop, candyInstance, clickable, spawnCounter);
METHODS(KTCBakeryPinata, GenerateNewItem, spawnCandies);

}  // namespace
