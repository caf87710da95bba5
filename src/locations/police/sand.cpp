#include "behaviours/containers/covers.h"
#include "behaviours/pets/pet.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/objects/spawners.h"
#include "engine/machine/state_machine.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"

// A sand pit with buried things.
namespace {

// Whether the spawner has a thing left, and a free place in the sand for it.
bool CanBury(const Ref<KTClickSpawner>& spawner) {
    auto freeSpot = spawner ? GetFrom<KTSocket>(spawner->spawnTarget) : nullptr;
    return freeSpot && freeSpot->Count() == 0 && spawner->AvailItemsCount() > 0;
}

// The sand pit. Each of its spots is open or covered with sand. A tap covers an empty spot. A thing that is dropped on
// a spot opens it, and a pet there finds the buried thing. Some time after a thing was taken, another one is buried,
// until all were found.
class KTCPoliceSand : public KTBehaviour {
    COMPONENT(KTCPoliceSand, KTBehaviour)
    Effect particle;
    // Two sockets for each spot. The outer one has the spot's two pictures as children: open, covered.
    List<Ref<KTSocket>> outsideSocket, insideSocket;
    List<Ref<KTClickSpawner>> spawners;  // each has one thing, and leaves the list when it has buried it
    Ref<AudioClip> sandSound, clickSound;
    Ref<KTSocket> firstSocket;   // optional: until its thing was taken, nothing new is buried
    bool isInCoroutine = false;  // true until something new is buried
    bool takesAgain = false;     // an open spot takes the next thing without a tap before

    void WhenLoaded() override {
        for (auto& spot : Existing(outsideSocket)) {
            Listen(spot->OnReceivedObject, &Self::OpenSpot);
            Listen(spot->OnRemovedObject, &Self::UpdateSpots);
            if (auto sand = spot->Within<KTClickableObject>(Inactive::Include))
                Listen(sand->OnPointerDown, &Self::ClickPointerDown);
        }
        for (auto& spot : Existing(insideSocket)) {
            Listen(spot->OnReceivedObject, &Self::UpdateSpots);
            Listen(spot->OnRemovedObject, &Self::HandleFound);
        }
        UpdateSpots();
        if (firstSocket) {
            Listen(firstSocket->OnReceivedObject, &Self::HandleFirstBuried);
            Listen(firstSocket->OnRemovedObject, &Self::HandleFirstFound);
            if (firstSocket->Count() > 0) HandleFirstBuried();
        }
        bool isEmpty = std::ranges::all_of(Existing(insideSocket), [](auto& spot) { return spot->Count() == 0; });
        if (((isEmpty && !firstSocket) || isInCoroutine) && !HasDelayedCalls()) BurySoon(10, 5);
    }

  private:
    static List<Ref<KTSocket>> Existing(List<Ref<KTSocket>> spots) {  // content may leave gaps
        std::erase(spots, nullptr);
        return spots;
    }

    size_t SpotCount() const { return std::min(outsideSocket.size(), insideSocket.size()); }
    static GameObject* OpenPicture(const KTSocket* spot) { return spot->transform->Child(0)->gameObject; }
    static GameObject* CoveredPicture(const KTSocket* spot) { return spot->transform->Child(1)->gameObject; }
    static bool IsCovered(const KTSocket* spot) { return IsPictureShown(CoveredPicture(spot)); }

    void SetCovered(const KTSocket* spot, bool covered) {
        SetPictureShown(OpenPicture(spot), !covered);
        if (auto hole = OpenPicture(spot)->Get<Collider2D>()) hole->SetEnabled(!covered);
        SetPictureShown(CoveredPicture(spot), covered);
        UpdateSpots();
    }

    void OpenSpot(Object* sender) {
        auto* spot = As<KTSocket>(sender);
        if (IsCovered(spot)) particle.PlayAt(spot->WorldPosition());
        PlaySoundHere(sandSound);
        SetCovered(spot, false);
        if (!takesAgain) spot->SetCollider(false);  // until a tap
    }

    void ClickPointerDown(Object* sand) {
        auto spot = As<Component>(sand)->Above<KTSocket>();
        spot->SetCollider(true);
        if (spot->Count() > 0) return;
        particle.PlayAt(spot->WorldPosition());
        PlaySoundHere(clickSound);
        SetCovered(spot.get(), true);
    }

    void HandleTapped(Object* thing) {  // a thing in an open spot gets the spot's taps
        auto spot = As<Component>(thing)->Above<KTSocket>();
        for (size_t i = 0; i < SpotCount(); ++i)
            if (insideSocket[i] == spot && outsideSocket[i]) ClickPointerDown(outsideSocket[i].get());
    }

    void UpdateSpots() {
        constexpr int kBeforeSand = 40;  // the drawing order of things, before both pictures of their spot
        for (auto* spots : {&outsideSocket, &insideSocket})
            for (auto& spot : Existing(*spots))
                if (auto thing = spot->FirstChild()) thing->SetSortingOrder(kBeforeSand);
        for (auto& spot : Existing(insideSocket)) {
            if (auto thing = spot->FirstChild()) Listen(thing->OnTapped, &Self::HandleTapped);
        }
        for (size_t i = 0; i < SpotCount(); ++i) {
            if (!outsideSocket[i] || !insideSocket[i]) continue;
            bool isCovered = IsCovered(outsideSocket[i].get());
            auto guest = outsideSocket[i]->FirstChild();
            covers.SetHidden(insideSocket[i].get(), isCovered && !(guest && guest->Get<KTEPetController>()));
        }
    }

    void HandleFound(KTDraggableObject* thing) {
        Unlisten(thing->OnTapped, &Self::HandleTapped);
        UpdateSpots();
        HandleFirstFound();
    }

    void HandleFirstBuried() { firstSocket->SetCollider(false); }  // it takes nothing else
    void HandleFirstFound() {  // things that the player has buried don't delay the next one
        bool isFirstThere = firstSocket && firstSocket->Count() > 0;
        if (!isInCoroutine && !isFirstThere) BurySoon(60, 30);
    }

    void BurySoon(int seconds, int more) {
        isInCoroutine = true;
        Postpone(float(seconds + Random::Index(more)), &Self::GenerateItem);
    }

    // Buries a random thing. The thing of the last spawner comes only when no other is left.
    void GenerateItem() {
        isInCoroutine = false;
        List<KTClickSpawner*> spawnersLeft;
        for (auto& spawner : spawners)
            if (CanBury(spawner)) spawnersLeft.push_back(spawner.get());
        if (spawnersLeft.empty()) return;
        auto* spawner = spawnersLeft[size_t(Random::Index(int(spawnersLeft.size()) - 1))];
        GetFrom<KTSocket>(spawner->spawnTarget)->SetCollider(true);
        if (spawner->GenerateNewItem()) std::erase(spawners, spawner);
    }

    SocketCovers covers{this};
};
DESCRIBE_WITH_UNUSED(KTCPoliceSand, particle, outsideSocket, insideSocket, spawners, sandSound, clickSound, firstSocket,
                     isInCoroutine, UNUSED_FIELD(Ref<KTDraggableObject>, dobSpawner), UNUSED_FIELD(int, randomNumber),
                     takesAgain)
    .ContentOnly({"takesAgain"});

// On each spawner of the sand pit: a thing that was found and thrown away is buried again after a while.
class KTCPoliceSandSpawner : public KTBehaviour {
    COMPONENT(KTCPoliceSandSpawner, KTBehaviour)
    bool isGenerating = false;  // the thing will be buried soon
    Ref<StateMachineFSM> fsm;   // of the thing; found by itself, unless set
    bool wasDestroyed = false;  // fsm says that the thing was thrown away: it is buried again after a load

    void WhenLoaded() override {
        Listen(Get<KTClickSpawner>()->OnDraggableAdded, &Self::HandleThingAdded);
        if (!fsm) fsm = Within<StateMachineFSM>(Inactive::Include);
        auto* told = fsm ? fsm->Find<FsmBool>("wasDestroyed") : nullptr;
        wasDestroyed = told && told->value;
        if ((isGenerating || wasDestroyed) && !HasDelayedCalls()) After(5, &Self::GenerateItem);
    }

  private:
    void HandleThingAdded() {
        isGenerating = true;
        Postpone(20, &Self::GenerateItem);
    }

    void GenerateItem() {
        auto spawner = Get<KTClickSpawner>();
        isGenerating = spawner->AvailItemsCount() > 0 && !(CanBury(spawner) && spawner->GenerateNewItem());
        if (isGenerating) After(20, &Self::GenerateItem);  // another thing lies there
    }
};
DESCRIBE(KTCPoliceSandSpawner, isGenerating, wasDestroyed, fsm);

}  // namespace
