#include "behaviours/food/sliced_cake.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/names.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/socket.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"

// The wedding cake. There is always a whole cake on the trolley. A button sends it to the party.
namespace {

// The button that sends the cake from the trolley to the party.
class KTCWeddingCakeTransport : public KTBehaviour {
    COMPONENT(KTCWeddingCakeTransport, KTBehaviour)
    RGameObject partySocket;  // where the cake arrives, in any room
    Ref<KTSocket> storeSocket;
    float tweenLimit = 0;             // the local x to which the trolley drives
    RGameObject buttonOn, buttonOff;  // the looks of the button
    Ref<AudioClip> clickSound, teleportSound;

    void Start() override {
        if (storeSocket) socketOrigPos = storeSocket->LocalPosition();
    }

    void WhenLoaded() override {
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::Clickable_OnPointerDown);
        SetButtonPressed(bool(sending));
    }

  private:
    void Clickable_OnPointerDown() {
        if (!storeSocket || !storeSocket->FirstChild() || !partySocket.IsAssigned()) return;
        constexpr float kSeconds = 0.5f;
        PlaySoundHere(clickSound);
        SetButtonPressed(true);
        sending.Begin(this, kSeconds, &Self::BackToOrigPos);
        sending.lock.CloseAll(storeSocket);
        sending.lock.Close(this);
        Tween::MoveTo(storeSocket, OnlyX(tweenLimit), kSeconds).Local().Ease(Ease::Linear);
    }

    // Ends the trolley's drive. The new cake takes the place of the old one at the party.
    void BackToOrigPos() {
        Tween::Stop(storeSocket);
        storeSocket->SetLocalPosition(socketOrigPos);
        SetButtonPressed(false);
        auto cake = storeSocket->FirstChild();
        auto party = GetFrom<KTSocket>(partySocket.Target());
        if (!cake || !party) return;
        PlaySoundHere(teleportSound);
        storeSocket->Remove(cake);
        if (auto oldCake = party->FirstChild()) oldCake->DestroyMe();
        if (party->Receive(cake))
            cake->SetLocalPosition({});
        else
            cake->BeginDrop();
        MakeTouchable(cake);
    }

    void SetButtonPressed(bool pressed) { ShowOnOrOff(pressed, buttonOn, buttonOff); }

    Vector2 socketOrigPos;
    TimedWork sending;
};
DESCRIBE(KTCWeddingCakeTransport, partySocket, storeSocket, tweenLimit, buttonOn, buttonOff, clickSound, teleportSound);

// Works beside a spawner of cakes. When the cake's place is empty, a whole cake comes after a while. Slices that lie in
// the town are taken back for it only when there is no other whole cake.
class KTCWeddingSpawnFullCake : public CakeServer {
    COMPONENT(KTCWeddingSpawnFullCake, CakeServer)
    float waitTime = 2;  // seconds

    void WhenLoaded() override {
        Super::WhenLoaded();
        spawner = Get<KTClickSpawner>();
        if (!CakeSocket()) return;
        Listen(CakeSocket()->OnRemovedObject, &Self::SpawnLater);
        Listen(spawner->OnDraggableAdded, &Self::SpawnLater);
    }

  protected:
    void HandleLoaded() override {
        if (!HasDelayedCalls()) SpawnNew();
    }

  private:
    KTSocket* CakeSocket() const { return GetFrom<KTSocket>(spawner->spawnTarget).get(); }
    static constexpr float kRetry = 5, kRetryIncomplete = 3;  // seconds
    void SpawnLater() { Postpone(waitTime, &Self::SpawnNew); }

    void SpawnNew() {
        if (!CakeSocket() || CakeSocket()->Count() > 0) return;
        Transform* nextCake = nullptr;
        for (auto* cake : spawner->poolTransform->Children())
            if (!nextCake || SlicedCake::IsWhole(SlicedCake::SlicesOf(cake))) nextCake = cake;
        if (!nextCake) {
            Postpone(kRetry, &Self::SpawnNew);
            return;
        }
        auto& order = spawner->prefabsToSpawn;  // the first one comes next
        int nextID = nextCake->Get<KTIdentifier>()->ID;
        std::stable_partition(order.begin(), order.end(), [nextID](int id) { return id == nextID; });
        if (!spawner->GenerateNewItem()) {
            Postpone(kRetry, &Self::SpawnNew);
            return;
        }
        auto cake = spawner->SpawnedDraggable();
        if (auto group = cake->SortingGroup()) group->SetEnabled(true);
        for (auto* part : cake->gameObject->AllWithin<Transform>(Inactive::Include))
            if (InSmallLetters(part->GetName()) == "plate") part->gameObject->SetActive(true);
        if (!MakeWhole(cake.get(), CakeSocket())) Postpone(kRetryIncomplete, &Self::SpawnNew);
    }

    Ref<KTClickSpawner> spawner;
};
DESCRIBE(KTCWeddingSpawnFullCake, waitTime, missingSlice);

}  // namespace
