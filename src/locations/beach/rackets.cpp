#include "behaviours/characters/character.h"
#include "behaviours/toolkit/lists.h"

// Rackets and their ball.
namespace {

// One of two rackets. A person with a racket bounces a ball on it. Two people with rackets play with each other.
class KTCBeachRacket : public KTInteractive {
    COMPONENT(KTCBeachRacket, KTInteractive)
    Ref<GameObject> ball;               // the template of its ball
    bool throwsBall = false;            // it flies up, and to the other racket; else it only has its own animation
    bool inHand = false;                // a person in this room holds it
    List<Ref<KTCBeachRacket>> rackets;  // all that people in this room hold

    void Start() override {
        if (ball && !ball->IsTemplate()) ball->SetActive(false);
        if (GameObject::FindAll<KTCBeachRacket>(Inactive::Include).size() > 2)
            LogWarning("<color=red>There are more than 2 rackets in the scene: </color> Remove all extra rackets",
                       this);
    }

    void Update() override {  // the person may be picked up, or go to the menu strip
        if (inHand != IsHeld()) SetHeld(!inHand);
    }

    void OnRemovedFromSocket(KTSocket*) override { SetHeld(false); }

  private:
    bool IsHeld() {
        auto hand = Draggable()->Holder();
        auto person = GetAbove<KTECharacterController>(hand);
        return person && IsListed(person->Hands(), hand) && !person->IsInMenu() &&
               !person->Get<KTDraggableObject>()->IsMoving() && IsRoomShown();
    }

    void SetHeld(bool held) {
        inHand = held;
        for (auto* racket : GameObject::FindAll<KTCBeachRacket>(Inactive::Include)) racket->DestroyBall();
        StartGame();
    }

    void DestroyBall() {
        StopAllRoutines();
        if (spawnedBall) Destroy(spawnedBall);
        spawnedBall = nullptr;
    }

    // The first racket that is held gets the ball.
    void StartGame() {
        rackets.clear();
        for (auto* racket : GameObject::FindAll<KTCBeachRacket>(Inactive::Include))
            if (racket->inHand) rackets.push_back(racket);
        if (rackets.empty()) return;
        auto firstRacket = rackets.front();
        firstRacket->DestroyBall();
        firstRacket->StartRoutine(firstRacket->YBounce(rackets.back()));
    }

    Vector2 Middle() const { return WorldPosition() + Vector2(0, 0.75f); }
    Routine YBounce(Ref<KTCBeachRacket> partner) {
        if (!ball) co_return;
        spawnedBall = Instantiate(ball, Vector3(Middle()));
        spawnedBall->name = "RACKET_BALL";
        spawnedBall->hideFlags |= GameObject::DontSave;
        if (!spawnedBall->Get<SortingGroup>()) {
            auto* group = spawnedBall->Add<SortingGroup>();
            group->SetSortingLayer("S_INTERACTIVE");
            group->SetSortingOrder(partner->Draggable()->SortingOrder() + 1);
        }
        spawnedBall->SetActive(true);
        if (!throwsBall) {  // it is in this hand, and then belongs to the partner's
            spawnedBall->transform->SetParent(transform->Parent(), KeepPlace::InParent);
            spawnedBall->transform->SetLocalPosition({});
            spawnedBall->transform->SetParent(partner->transform->Parent());
            co_return;
        }
        for (bool fliesAway = true;; fliesAway = !fliesAway) {
            float distance = Distance(Middle(), partner->Middle()), height = 0.8f + distance / 4;
            for (float time = 0, seconds = 0.5f + distance / 6; time < seconds; time += Time::Delta()) {
                if (!partner || !spawnedBall) co_return;
                float part = time / seconds;
                Vector2 place = Lerp(Middle(), partner->Middle(), fliesAway ? part : 1 - part);
                spawnedBall->transform->SetPosition(Vector3(place + Vector2(0, 4 * height * part * (1 - part))));
                co_await NextFrame();
            }
        }
    }

    Ref<GameObject> spawnedBall;
};
DESCRIBE(KTCBeachRacket, ball, throwsBall, inHand, rackets).NotSaved();

}  // namespace
