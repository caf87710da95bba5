/*
 * Sends birds on single flights at random moments and lets them react to what they touch. Each of
 * the spawner's two routines rests, picks a bird by chance and waits in that bird's Fly until the
 * flight is over. Fly and the trigger callback work together through the bird's state: a hit on a
 * person makes it Angry, and the waiting Fly sees this and breaks off the flight. EndFlight brings
 * the bird back to Resting, without which the spawner doesn't send it again.
 */
#include "locations/airport/sky/birds.h"

#include "behaviours/animation/run_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/characters/emotions.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/make_touchable.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

// A bird of the sky. When it hits a person, the person is frightened, and the bird is angry.
class KTCAirportBirdTriggerer : public KTBehaviour, public IContacts {
    COMPONENT(KTCAirportBirdTriggerer, KTBehaviour)
    Ref<GameObject> normalBird, angryBird;
    Effect inst;               // of the angry bird
    Ref<Transform> moveToPos;  // to which the angry bird flees
    Ref<AudioClip> birdFlappingSound, birdCollisionSound;
    bool mindsOnlyPeople = false;  // it makes no sound when it touches other things

    void Start() override {
        // This must be kept before EndFlight below, which puts the bird back at this place.
        start = LocalPosition();
        flapping = LoopSound(birdFlappingSound, 0.3f);
        MakeTouchable(this);
        EndFlight();
    }

    bool IsResting() const { return state == State::Resting; }
    void EndFlight() {
        state = State::Resting;
        Tween::Stop(this);
        flapping.Stop();
        inst.Stop();
        Show(nullptr);
        SetLocalPosition(start);
    }

    Routine Fly(Vector2 end, float speed) {
        state = State::Flying;
        Show(normalBird);
        flapping.Play();
        auto flight = Tween::MoveTo(this, end).Speed(speed).Ease(Ease::Linear);
        // The wait ends when the tween is over, or as soon as CollidedWithCharacter has made the
        // bird angry.
        co_await Until([flight, this] { return !flight || state == State::Angry; });
        if (state == State::Angry) {
            // Without this the first tween would go on to its goal during the second in which the
            // angry bird hangs still.
            flight.Stop();
            co_await Seconds(1);
            if (moveToPos) co_await Tween::MoveTo(this, Vector2(moveToPos->Position())).Speed(speed).Ease(Ease::Linear);
        }
        EndFlight();
    }

    void OnTriggerEnter2D(Collider2D* collider) override {
        auto person = collider->Get<KTECharacterController>();
        // A hit on a person ends the Flying state, so one flight frightens one person at most.
        // Other things leave the state as it is, and the bird flies on.
        if (state != State::Flying || (mindsOnlyPeople && !person)) return;
        PlaySoundHere(birdCollisionSound);
        if (person) CollidedWithCharacter(person);
    }

  private:
    void Show(const Ref<GameObject>& look) {  // null: neither of them
        for (auto& bird : {normalBird, angryBird}) {
            if (!bird) continue;
            bird->SetActive(bird == look);
            RunAnimation(bird->Get<KTEObjectAnimation>(), bird == look);
        }
    }

    void CollidedWithCharacter(const Ref<KTECharacterController>& person) {
        state = State::Angry;
        Show(angryBird);
        inst.Play();
        auto face = person->Face();
        if (!face) return;
        face->Express(KTEEmotions::Surprise);
        PlaySound(face->selectClip);
        // The face can be gone after these three seconds, so it is checked again.
        After(3, [face] {
            if (face) face->UpdateFace(KTEEmotions::Normal);
        });
    }

    Vector2 start;
    OwnSound flapping;
    enum class State { Resting, Flying, Angry };
    State state = State::Resting;
};
DESCRIBE(KTCAirportBirdTriggerer, normalBird, angryBird, inst, moveToPos, birdFlappingSound, birdCollisionSound,
         mindsOnlyPeople)
    .NotSaved()
    .Ignores({"spawnerScript", "resetTime", "secondBird"});

DESCRIBE(KTCAirportBirdSpawner, birds, positions, flySpeed, rest, fliesWhileShown).NotSaved().Ignores({"randomTime"});
METHODS(KTCAirportBirdSpawner, StartStartSpawn, StopSpawn);

void KTCAirportBirdSpawner::StartStartSpawn() {
    // A second call replaces the two routines and doesn't add two more.
    StopSpawn();
    StartRoutine(SendBirds());
    StartRoutine(SendBirds());
}

void KTCAirportBirdSpawner::StopSpawn() {
    StopAllRoutines();
    // Birds that were in the air go back to rest at once, or IsResting would keep them from later
    // flights.
    for (auto& bird : birds)
        if (bird) bird->EndFlight();
}

Routine KTCAirportBirdSpawner::SendBirds() {
    // Only numbers that both lists have are drawn: with 5 birds and 3 positions, birds 0 to 2 fly.
    // With an empty list the routine ends at once.
    int count = int(std::min(birds.size(), positions.size()));
    while (count > 0) {
        co_await Seconds(Random::Range(rest.x, rest.y));
        int number = Random::Index(count);
        // The other routine may have this bird in the air. Then this one rests again and draws
        // anew.
        if (birds[number] && positions[number] && birds[number]->IsResting())
            co_await birds[number]->Fly(positions[number]->Position(), flySpeed);
    }
}

WITHOUT_EFFECT(KTCAirportParachuteBirdSpawner);
