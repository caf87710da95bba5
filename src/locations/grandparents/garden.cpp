#include "behaviours/garden/seed_bag.h"
#include "behaviours/garden/seed_hole.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/game/rooms.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

// Leaves, bushes, flower pots and toys in the garden.
namespace {

// A pile of leaves. A tap or BlowLeaves blows it away, bit by bit. Then the leaves come back.
class KTCGrandparentsLeafPile : public KTBehaviour {
    COMPONENT(KTCGrandparentsLeafPile, KTBehaviour)
    Event<> OnBoolChanged;     // a wind begins or ends to blow the leaves away
    List<Ref<Sprite>> leaves;  // pictures of the pile, from no leaves to all
    int currentState = 0;
    float regenerationRate = 3, blowingRate = 0.4f;  // seconds a step
    Ref<SpriteRenderer> spriteRenderer;

    void Start() override {
        spriteRenderer = Get<SpriteRenderer>();
        if (auto button = Get<KTClickableObject>()) {
            Listen(button->OnPointerDown, &Self::HandleTap);
            Listen(button->OnPointerUp, &Self::IncreaseLeaves);
        }
        ShowState(currentState);
        IncreaseLeaves();
    }

    void BlowLeaves() { ChangeLeaves(blowingRate, -1); }
    void IncreaseLeaves() { ChangeLeaves(regenerationRate, 1); }
    void IsBeingBlown(bool blown) {  // content tells it
        blown ? BlowLeaves() : IncreaseLeaves();
        OnBoolChanged();
    }

  private:
    void HandleTap() {  // the first step comes at once, so that a short tap shows, too
        BlowLeaves();
        ShowNextState();
    }

    void ChangeLeaves(float seconds, int change) {
        direction = change;
        CancelAfter(&Self::ShowNextState);
        Every(seconds, seconds, &Self::ShowNextState);
    }

    void ShowNextState() { ShowState(currentState + direction); }
    void ShowState(int state) {
        if (leaves.empty()) return;
        currentState = Clamp(state, 0, int(leaves.size()) - 1);
        spriteRenderer->SetSprite(leaves[currentState]);
    }

    int direction = 1;
};
DESCRIBE(KTCGrandparentsLeafPile, leaves, currentState, regenerationRate, blowingRate, spriteRenderer);
METHODS(KTCGrandparentsLeafPile, BlowLeaves, IncreaseLeaves, IsBeingBlown);
EVENTS(KTCGrandparentsLeafPile, OnBoolChanged);

// A young bush. A tap plants it in the bed beside it. The grown bush can be trimmed.
class KTCGrandparentsBushSeedling : public KTBehaviour {
    COMPONENT(KTCGrandparentsBushSeedling, KTBehaviour)
    Event<> OnTrimmed;
    Ref<KTESeedHole> seedHole;
    Ref<KTSocket> scissorHoverSocket;
    Ref<AudioClip> plantingSound;
    List<Ref<Sprite>> growSprites, cutSprites;
    bool wasTrimmed = false;
    bool scissorsTrim = false;  // as soon as they are over the socket; else content calls WasTrimmed

    void Start() override {
        Listen(Get<KTClickableObject>()->OnPointerUp, &Self::HandleTap);
        if (auto bed = GetFrom<KTSocket>(seedHole)) bed->draggableIgnoreInterogations.Add(this, &Self::IsSeedBag);
        if (seedHole) seedHole->flowers.clear();  // bushes have none, and nothing else grows in this bed
        if (scissorsTrim && scissorHoverSocket)
            Listen(scissorHoverSocket->OnDraggableEnterOverMe, &Self::HandleScissors);
    }

    void Update() override {
        if (!seedHole) return;
        bool isFree = !seedHole->hasPlant;
        if (isFree == isShown && seedHole->isGrown == isRipe) return;
        isShown = isFree;
        isRipe = seedHole->isGrown;
        SetCollider(isFree);
        SetPictureShown(Within<SpriteRenderer>(Inactive::Include), isFree);
        if (scissorHoverSocket) scissorHoverSocket->SetCollider(isRipe && !wasTrimmed);
    }

    void WasTrimmed(bool trimmed) {  // content tells it, for example when a button trims the bush
        wasTrimmed = trimmed;
        if (!trimmed) return;
        if (!cutSprites.empty() && seedHole && seedHole->plant) seedHole->plant->SetSprite(RandomOf(cutSprites));
        if (scissorHoverSocket) scissorHoverSocket->SetCollider(false);
        OnTrimmed();
    }

  private:
    bool IsSeedBag(KTDraggableObject* thing) { return thing->Get<KTESeedBag>(); }
    void HandleTap() {
        if (!seedHole || !seedHole->CanBePlanted() || growSprites.empty()) return;
        PlaySoundHere(plantingSound);
        if (auto puff = Within<KTEInstantiateParticleSystem>()) Effect(puff).Play();
        wasTrimmed = false;
        seedHole->PlantBush(growSprites);
    }

    void HandleScissors() {  // also called for shears; no other thing has the tag of this socket
        if (cutSprites.empty() || !seedHole->isGrown || seedHole->isDead) return;
        WasTrimmed(true);
        PlaySoundHere(scissorHoverSocket->recieveClip);
        if (auto leaves = scissorHoverSocket->Within<KTEInstantiateParticleSystem>()) Effect(leaves).Emit(12);
    }

    bool isShown = false, isRipe = false;
};
DESCRIBE(KTCGrandparentsBushSeedling, seedHole, scissorHoverSocket, plantingSound, growSprites, cutSprites, wasTrimmed,
         scissorsTrim)
    .ContentOnly({"scissorsTrim"});
METHODS(KTCGrandparentsBushSeedling, WasTrimmed);
EVENTS(KTCGrandparentsBushSeedling, OnTrimmed);

// A basketball net. A ball that is dropped into it falls through.
class KTCGranparentsBasketballNet : public KTBehaviour {
    COMPONENT(KTCGranparentsBasketballNet, KTBehaviour)
    RGameObject RCollider;     // the ring; off while a ball falls through
    Ref<KTSocket> exitSocket;  // below the net; receives the ball, and lets it fall
    float colliderEnableDelay = 0.5f;

    void Start() override {
        Listen(Get<KTSocket>()->OnReceivedObject, &Self::HandleReceived);
        if (exitSocket) Listen(exitSocket->OnReceivedObject, &Self::HandleExit);
    }

    void BeforeSave() override { EnableCollider(); }

  private:
    void HandleReceived(KTDraggableObject* ball) {
        if (auto ring = Ring()) ring->SetEnabled(false);
        Get<KTSocket>()->Remove(ball);
        After(colliderEnableDelay, &Self::EnableCollider);
        if (exitSocket && exitSocket->Receive(ball)) return;
        if (exitSocket) ball->SetWorldPosition(exitSocket->WorldPosition());
        ball->BeginDrop();
    }

    void HandleExit() { exitSocket->DiscardAll(); }

    void EnableCollider() {
        if (auto ring = Ring()) ring->SetEnabled(true);
    }

    Ref<Collider2D> Ring() const { return GetFrom<Collider2D>(RCollider.Target()); }
};
DESCRIBE(KTCGranparentsBasketballNet, RCollider, exitSocket, colliderEnableDelay);

// Gives a tiled picture its size, at the start and again each time its room is shown or left.
class KTCGrandparentSpriteTiler : public KTBehaviour {
    COMPONENT(KTCGrandparentSpriteTiler, KTBehaviour)
    float newHeight = 0, newWidth = 0;

    void Start() override { SetSize(); }
    void OnRoomShownOrHidden(bool) override { SetSize(); }

  private:
    void SetSize() {
        auto picture = Get<SpriteRenderer>();
        if (picture && newWidth != 0 && newHeight != 0) picture->SetSize({newWidth, newHeight});
    }
};
DESCRIBE(KTCGrandparentSpriteTiler, newHeight, newWidth).NotSaved();

// A flower pot that slides away from the finger.
class KTCGrandparentsMovingPots : public KTInteractive {
    COMPONENT(KTCGrandparentsMovingPots, KTInteractive)
    void OnPointerDown(Vector2 finger) override {
        constexpr float kWall = 2.6f;  // units from an end of the room, which only wide screens show
        bool goesRight = finger.x < WorldPosition().x;
        float push = Random::Range(0.1f, 0.5f) * (goesRight ? 1.f : -1.f), x = WorldPosition().x + push;
        auto* room = KTGeneralGameManager::Instance()->RoomAt(WorldPosition().x);
        if (room && (goesRight ? x > room->rightLimit - kWall : x < room->leftLimit + kWall)) return;
        Tween::MoveTo(this, OnlyX(LocalPosition().x + push), 0.5f).Local().Ease(Ease::OutSine);
    }
};
DESCRIBE(KTCGrandparentsMovingPots);

}  // namespace
