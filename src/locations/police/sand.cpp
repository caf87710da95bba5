#include "behaviours/containers/covers.h"
#include "behaviours/pets/pet.h"
#include "behaviours/toolkit/effect.h"
#include "core/objects/spawners.h"
#include "engine/machine/state_machine.h"
#include "engine/math/random.h"
#include "engine/object/kept.h"

// A sand pit with buried things.
namespace {

// Whether the spawner has a thing left, and a free place in the sand for it.
bool CanBury(const Ref<KTClickSpawner>& spawner) {
    auto spot = GetFrom<KTSocket>(spawner->spawnTarget);
    return spawner->AvailItemsCount() > 0 && spot && spot->Count() == 0;
}

// The sand pit. Each of its spots is open or covered with sand. A tap covers an empty spot. A thing that is dropped on
// a spot opens it, and a pet there finds the buried thing. Some time after a thing was taken, another one is buried,
// until all were found.
class KTCPoliceSand : public KTBehaviour {
    COMPONENT(KTCPoliceSand, KTBehaviour)
    Effect particle;
    // Two sockets for each spot. The outer one has the spot's two pictures as children: open, covered.
    std::vector<Ref<KTSocket>> outsideSocket, insideSocket;
    std::vector<Ref<KTClickSpawner>> spawners;  // each has one thing
    Ref<AudioClip> sandSound, clickSound;
    bool isInCoroutine = false;  // true until something new is buried

    void WhenLoaded() override {
        for (size_t i = 0; i < outsideSocket.size(); ++i) {
            Listen(outsideSocket[i]->OnReceivedObject, &Self::Open);
            Listen(outsideSocket[i]->OnRemovedObject, &Self::Arrange);
            Listen(outsideSocket[i]->Below<KTClickableObject>(Inactive::Include)->OnPointerDown,
                   &Self::ClickPointerDown);
            Listen(insideSocket[i]->OnReceivedObject, &Self::Arrange);
            Listen(insideSocket[i]->OnRemovedObject, &Self::HandleFound);
        }
        Arrange();
        bool isEmpty =
            std::all_of(insideSocket.begin(), insideSocket.end(), [](auto& spot) { return spot->Count() == 0; });
        if (isEmpty || isInCoroutine) Bury(10, 5);
    }

  private:
    static GameObject* Look(const KTSocket* spot, bool covered) { return spot->transform->Child(covered)->gameObject; }
    void Show(const KTSocket* spot, bool covered) {
        Look(spot, false)->SetActive(!covered);
        Look(spot, true)->SetActive(covered);
        particle.PlayAt(spot->WorldPosition());
        Arrange();
    }

    void Open(Object* spot, KTDraggableObject*) {
        if (Look(As<KTSocket>(spot), true)->ActiveSelf()) PlaySoundHere(sandSound);
        Show(As<KTSocket>(spot), false);
    }

    void ClickPointerDown(Object* sand, Vector2) {
        auto spot = As<Component>(sand)->Above<KTSocket>();
        if (spot->Count() > 0) return;
        PlaySoundHere(clickSound);
        Show(spot, true);
    }

    void HandleTapped(Object* found, Vector2) {  // a thing in an open spot gets the spot's taps
        auto below = As<Component>(found)->Above<KTSocket>();
        for (size_t i = 0; i < insideSocket.size(); ++i)
            if (insideSocket[i] == below) ClickPointerDown(outsideSocket[i].get(), {});
    }

    void Arrange() {
        for (auto& spot : insideSocket) {
            if (auto found = spot->FirstChild()) {
                Unlisten(found->OnTapped, &Self::HandleTapped);
                Listen(found->OnTapped, &Self::HandleTapped);
            }
        }
        for (size_t i = 0; i < outsideSocket.size(); ++i) {
            bool isCovered = Look(outsideSocket[i], true)->ActiveSelf();
            auto guest = outsideSocket[i]->FirstChild();
            covers.SetHidden(insideSocket[i].get(), isCovered && !(guest && guest->Get<KTEPetController>()));
        }
    }

    void HandleFound(Object*, KTDraggableObject* found) {
        Unlisten(found->OnTapped, &Self::HandleTapped);
        Arrange();
        Bury(60, 30);
    }

    void Bury(int seconds, int more) {
        isInCoroutine = true;
        CancelAfter(&Self::GenerateItem);
        After(float(seconds + Random::Below(more)), &Self::GenerateItem);
    }

    // Buries a random thing. The thing of the last spawner comes only when no other is left.
    void GenerateItem() {
        isInCoroutine = false;
        std::vector<KTClickSpawner*> left;
        for (auto& spawner : spawners)
            if (CanBury(spawner)) left.push_back(spawner.get());
        if (!left.empty()) left[size_t(Random::Below(int(left.size()) - 1))]->GenerateNewItem();
    }

    Covers covers{this};
};
DESCRIBE_WITH_KEPT(KTCPoliceSand, particle, outsideSocket, insideSocket, spawners, sandSound, clickSound,
                   KEPT(Ref<KTSocket>, firstSocket), isInCoroutine, KEPT(Ref<KTDraggableObject>, dobSpawner),
                   KEPT(int, randomNumber));

// On each spawner of the sand pit: a thing that was found and thrown away is buried again after a while.
class KTCPoliceSandSpawner : public KTBehaviour {
    COMPONENT(KTCPoliceSandSpawner, KTBehaviour)
    bool isGenerating = false;  // the thing will be buried soon

    void WhenLoaded() override {
        Listen(Get<KTClickSpawner>()->OnDraggableAdded, &Self::HandleBack);
        if (isGenerating) After(5, &Self::GenerateItem);
    }

  private:
    void HandleBack() {
        isGenerating = true;
        CancelAfter(&Self::GenerateItem);
        After(20, &Self::GenerateItem);
    }

    void GenerateItem() {
        auto spawner = Get<KTClickSpawner>();
        isGenerating = spawner->AvailItemsCount() > 0 && !(CanBury(spawner) && spawner->GenerateNewItem());
        if (isGenerating) After(20, &Self::GenerateItem);  // another thing lies there
    }
};
DESCRIBE_WITH_KEPT(KTCPoliceSandSpawner, isGenerating, KEPT(bool, wasDestroyed), KEPT(Ref<StateMachineFSM>, fsm));

}  // namespace
