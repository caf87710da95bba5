#include "behaviours/characters/character.h"
#include "behaviours/characters/emotions.h"
#include "behaviours/toolkit/effect.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

// Birds that cross the sky, two at a time. When one hits a person, the person is frightened, and the bird is angry.
namespace {

// A bird.
class KTCAirportBirdTriggerer : public KTBehaviour, public IContacts {
    COMPONENT(KTCAirportBirdTriggerer, KTBehaviour)
    Ref<GameObject> normalBird, angryBird;
    Effect inst;               // of the angry bird
    Ref<Transform> moveToPos;  // to which the angry bird flees
    Ref<AudioClip> birdFlappingSound, birdCollisionSound;

    void Start() override {
        start = LocalPosition();
        flapping = LoopSound(birdFlappingSound, 0.3f);
        EndFlight();
    }

    bool IsResting() const { return state == State::Resting; }
    void EndFlight() {
        state = State::Resting;
        Tween::Stop(this);
        flapping.Stop();
        inst.Stop();
        normalBird->SetActive(false);
        angryBird->SetActive(false);
        SetLocalPosition(start);
    }

    Routine Fly(Vector2 end, float speed) {
        state = State::Flying;
        normalBird->SetActive(true);
        flapping.Play();
        auto flight = Tween::MoveTo(this, end).Speed(speed).Ease(Ease::Linear);
        co_await Until([flight, this] { return !flight || state == State::Angry; });
        if (state == State::Angry) {
            flight.Stop();
            co_await Seconds(1);
            co_await Tween::MoveTo(this, Vector2(moveToPos->Position())).Speed(speed * 2).Ease(Ease::InSine);
        }
        EndFlight();
    }

    void OnTriggerEnter2D(Collider2D* collider) override {
        if (auto person = collider->Get<KTECharacterController>()) CollidedWithCharacter(person);
    }

  private:
    void CollidedWithCharacter(const Ref<KTECharacterController>& person) {
        if (state != State::Flying) return;
        state = State::Angry;
        PlaySoundHere(birdCollisionSound);
        normalBird->SetActive(false);
        angryBird->SetActive(true);
        inst.Play();
        auto face = person->Face();
        if (!face) return;
        face->Express(KTEEmotions::Surprise);
        PlaySound(face->selectClip);
        After(3, [face] {
            if (face) face->UpdateFace(KTEEmotions::Normal);
        });
    }

    Vector2 start;
    OwnSound flapping;
    enum class State { Resting, Flying, Angry };
    State state = State::Resting;
};
DESCRIBE(KTCAirportBirdTriggerer, normalBird, angryBird, inst, moveToPos, birdFlappingSound, birdCollisionSound)
    .NotSaved();

// Sends the birds off while the sky is shown.
class KTCAirportBirdSpawner : public KTBehaviour {
    COMPONENT(KTCAirportBirdSpawner, KTBehaviour)
    List<Ref<KTCAirportBirdTriggerer>> birds;
    List<Ref<Transform>> positions;  // the goal of each bird
    float flySpeed = 2;

    void OnRoomShownOrHidden(bool shown) override {
        StopAllRoutines();
        for (auto& bird : birds) bird->EndFlight();
        if (shown) {
            StartRoutine(SendBirds());
            StartRoutine(SendBirds());
        }
    }

  private:
    Routine SendBirds() {
        int count = int(std::min(birds.size(), positions.size()));
        while (count > 0) {
            co_await Seconds(Random::Range(0.2f, 2));
            int number = Random::Index(count);
            if (birds[number]->IsResting()) co_await birds[number]->Fly(positions[number]->Position(), flySpeed);
        }
    }
};
DESCRIBE(KTCAirportBirdSpawner, birds, positions, flySpeed).NotSaved();

}  // namespace
