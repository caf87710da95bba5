/*
 * Keeps fish swimming inside the bounds of their water, in two ways. KTCHomeFish can be picked up:
 * a touch stops its swimming routine, and a fish that was taken out comes back through the
 * aquarium's socket, whose receive event moves it to a height within the water and starts the
 * routine again. KTCHomeAquarium chooses its fish at random once, at the start, and gives each an
 * endless routine of its own. A tap there speeds up all of them through one shared boost.
 */
#include "behaviours/pets/aquarium.h"

#include "behaviours/animation/sprite_animation.h"
#include "behaviours/toolkit/lists.h"
#include "core/objects/camera_manager.h"
#include "engine/math/random.h"
#include "ui/gifts.h"

DESCRIBE(KTCHomeFish, speedIntervall, aquariumSocket, isMoving);
METHODS(KTCHomeFish, Activate, Deactivate, StartMove, StopMove);

void KTCHomeFish::Start() {
    speed = Random::Range(speedIntervall.x, speedIntervall.y);
    if (auto gift = Get<KTGiftItem>()) ListenOnce(gift->onGiftAllocated, &Self::GiftAllocated);
    if (isMoving) StartMove();
}

void KTCHomeFish::Activate() {
    if (!gameObject->ActiveInHierarchy()) return;
    if (auto fins = Get<KTESpriteAnimation>()) fins->PlayAnimation();
    if (aquariumSocket->Contains(Draggable()))
        StartMove();
    else
        GoBack();
}

void KTCHomeFish::Deactivate() {
    if (auto fins = Get<KTESpriteAnimation>()) fins->StopAnimation();
    StopMove();
}

void KTCHomeFish::StartMove() {
    isMoving = true;
    // Two routines at once would each move the fish in every frame, and it would swim at double
    // speed.
    if (!swimming) swimming = StartRoutine(Move());
}

void KTCHomeFish::StopMove() {
    isMoving = false;
    swimming.Stop();
}

Routine KTCHomeFish::Move() {
    auto picture = Within<SpriteRenderer>();
    for (; picture && aquariumSocket; co_await NextFrame()) {
        // The wait stands in the head of the loop, so this still lets a frame pass and doesn't
        // hang.
        if (!transform->IsWithin(aquariumSocket->transform)) continue;  // it is shown as a present now
        bool toRight = picture->FlipX();
        float front = WorldPosition().x + (toRight ? 1 : -1) * Body().extents.x;
        // Only the edge in front is tested, so a fish that has just turned isn't turned back while
        // it is still a little outside. With water up to 10, a fish at 9.6 with half width 0.5
        // reaches 10.1 and turns left.
        if (toRight ? front > Water().Max().x : front < Water().Min().x) picture->SetFlip(!toRight, picture->FlipY());
        Vector2 ahead = transform->Right();
        // The step is for a frame and not for a second, and follows the fish's own axis, so a
        // tilted fish also rises or sinks.
        SetWorldPosition(WorldPosition() + ahead * (picture->FlipX() ? speed : -speed));
    }
}

void KTCHomeFish::OnPointerDown(Vector2) { StopMove(); }
void KTCHomeFish::OnPointerUp(Vector2) { ReturnToAquarium(); }

void KTCHomeFish::OnGroundDroped(const Collision2D&) { After(0.2f, &Self::GoBack); }
void KTCHomeFish::OnGroundPlaced(Collider2D*) { After(0.2f, &Self::GoBack); }

void KTCHomeFish::GoBack() {
    auto heldThings = KTCameraManager::Instance()->GetCurrentObjects();
    // While a finger holds the fish, this asks again every 0.2 seconds.
    if (IsListed(heldThings, static_cast<IInput*>(Draggable())))
        After(0.2f, &Self::GoBack);
    else
        ReturnToAquarium();
}

void KTCHomeFish::ReturnToAquarium() {
    auto fish = Draggable();
    // A fish that sits in a socket, whichever it is, stays there.
    if (!fish->DoNotHaveASocketParent()) return;
    fish->StopFalling();
    aquariumSocket->Receive(fish);
}

void KTCHomeFish::OnOverSocketRecieve(KTSocket* socket) {
    if (socket != aquariumSocket) return;
    Bounds water = Water();
    Bounds body = Body();
    float half = body.extents.y;
    // The whole body must fit in the water. With water from 0 to 10 and half height 1, a fish at
    // 12 goes to 9, and one at -3 goes to 1.
    SetWorldPositionY(std::max(std::min(WorldPosition().y, water.Max().y - half), water.Min().y + half));
    StartMove();
}

// The player has won this fish as a gift: the camera goes to its room, and the fish appears in the aquarium.
void KTCHomeFish::GiftAllocated() {
    auto gift = Get<KTGiftItem>();
    KTCameraManager::Instance()->GoToRoom(gift->RoomTag.RoomName);
    auto fish = Draggable();
    // A fish that is in some other socket is left there, and only the effect is played.
    if (fish->DoNotHaveASocketParent() || fish->CurrentSocketParent() == aquariumSocket) {
        aquariumSocket->Receive(fish);
        Bounds water = Water();
        Vector3 half = Body().extents;
        transform->SetPosition({Random::Range(water.Min().x + half.x, water.Max().x - half.x),
                                Random::Range(water.Min().y + half.y, water.Max().y - half.y), 0});
    }
    Gifts::PlayEffect(gift->particleSystemPrefab, WorldPosition3(), 4);
}

namespace {

// An aquarium whose fish can't be taken out. Each time it shows a random choice of them. A tap startles them.
class KTCHomeAquarium : public KTInteractive {
    COMPONENT(KTCHomeAquarium, KTInteractive)
    Ref<SpriteRenderer> aquarium;  // the water
    List<Ref<SpriteRenderer>> fishes;
    Vector2 activeFishCount;                    // the lowest and the highest number of fish
    float speedMin = 0.001f, speedMax = 0.01f;  // part of the way across in each frame
    bool boostEnabled = false;
    float boostMin = 0.01f, boostMax = 0.02f;  // added to the speed of startled fish
    float boostDuration = 1;                   // seconds; then they calm down

    void Start() override { StartRoutine(ShowFish()); }
    void OnPointerDown(Vector2) override {
        if (!boostEnabled) return;
        boost = true;
        After(boostDuration, &Self::StopBoost);  // a second tap doesn't put it off
    }

  private:
    Routine ShowFish() {
        if (!aquarium) co_return;
        auto hidden = fishes;
        std::erase(hidden, nullptr);
        // The limit is drawn anew for each fish. With 2 and 4, the third fish comes almost surely,
        // the fourth about half the time, and a fifth never.
        for (int shown = 0; !hidden.empty() && Random::Range(activeFishCount.x, activeFishCount.y) > float(shown);
             ++shown) {
            auto chosen = hidden.begin() + Random::Index(int(hidden.size()));
            auto fish = *chosen;
            hidden.erase(chosen);
            fish->gameObject->SetActive(true);
            if (auto fins = fish->Get<KTESpriteAnimation>()) fins->PlayAnimation();
            fish->SetSortingOrder(shown + 11);
            Bounds water = aquarium->GetBounds();
            Vector3 margin = fish->GetBounds().extents + Vector3(0.1f, 0.1f, 0);
            fish->transform->SetPosition({Random::Range(water.Min().x + margin.x, water.Max().x - margin.x),
                                          Random::Range(water.Min().y + margin.y, water.Max().y - margin.y), 0});
            StartRoutine(Launch(fish, Random::Range(speedMin, speedMax)));
            co_await NextFrame();
        }
        // Fish that weren't chosen are hidden only now, after the others have appeared one in each
        // frame.
        for (auto& fish : hidden) fish->gameObject->SetActive(false);
    }

    // Lets a fish swim from side to side.
    Routine Launch(Ref<SpriteRenderer> fish, float speed) {
        while (fish) {
            // The turn comes first, because the flip decides to which side this crossing leads.
            fish->SetFlip(!fish->FlipX(), fish->FlipY());
            Bounds water = aquarium->GetBounds();
            float reach = water.extents.x - fish->GetBounds().extents.x - 0.1f;  // from the middle to one side
            Vector3 from = fish->transform->Position();
            Vector3 to{water.center.x + (fish->FlipX() ? reach : -reach), from.y, from.z};
            // A crossing takes the same number of frames however long it is: with speed 0.01 and
            // no boost, about 100. The fish is tested again after each wait, as it may be gone by
            // then.
            for (float part = 0; part < 1 && fish; part += speed + NextBoost()) {
                fish->transform->SetPosition(Lerp(from, to, part));
                co_await NextFrame();
            }
        }
    }

    float NextBoost() {
        if (boost) return Random::Range(boostMin, boostMax);
        // Each call weakens the power that all fish share, so it fades faster the more fish there
        // are. From 0.02 it takes 69 calls to fall below 0.01, and then the boost is over.
        return boostPower > 0.01f ? boostPower *= 0.99f : 0;
    }

    void StopBoost() {
        // One last random boost is the start of the fading, so the fish slow down gradually.
        boostPower = Random::Range(boostMin, boostMax);
        boost = false;
    }

    bool boost = false;
    float boostPower = 0;  // extra speed that is left after a boost, for all fish
};
DESCRIBE(KTCHomeAquarium, aquarium, fishes, activeFishCount, speedMin, speedMax, boostEnabled, boostMin, boostMax,
         boostDuration)
    .NotSaved();

}  // namespace
