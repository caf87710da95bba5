/*
 * Turns eggs in three nests into new items after a countdown. The green button, or loading while
 * isOn is set, starts a run, which locks the nests, eggs and lid and ticks once a second. At zero,
 * or on the red button, StopHatching ends the run and unlocks everything; only the countdown then
 * goes on to swap eggs for spawned items. A small response class decides what a nest accepts.
 */
#include "behaviours/food/egg.h"
#include "behaviours/food/food_item.h"
#include "behaviours/toolkit/make_touchable.h"
#include "core/basics/touch_lock.h"
#include "core/objects/spawners.h"
#include "core/script.h"
#include "engine/draw/text_mesh.h"
#include "engine/machine/state_machine.h"

// The incubator for eggs.
namespace {

// Hatches up to three eggs in twenty seconds. The red button stops it.
class KTCFarmHouseIncubator : public KTBehaviour {
    COMPONENT(KTCFarmHouseIncubator, KTBehaviour)
    RComponent rTextMesh;
    Ref<StateMachineFSM> lid;  // "isDown" while it is closed; "OnPointerDown" opens or closes it
    Ref<KTClickableObject> greenButton, redButton;
    // During a run these hold the next time to show, so while the text reads 00:20 they are
    // already 1 and 9.
    int timerSeconds1 = 2, timerSeconds2 = 0;  // tens and ones
    bool isOn = false;
    Ref<KTClickSpawner> spawner1, spawner2, spawner3;
    RGameObject rsocket1, rsocket2, rsocket3;
    Ref<AudioClip> loopSound, hatchSound;

    void Start() override { hum = LoopSound(loopSound); }
    void WhenLoaded() override {
        if (greenButton) Listen(greenButton->OnPointerDown, &Self::HandleGreenButton);
        if (redButton) Listen(redButton->OnPointerDown, &Self::HandleRedButton);
        auto hatched = transform->FindChild("Hatched");
        for (auto& chicks : {spawner1, spawner2, spawner3}) {
            if (chicks && hatched) chicks->spawnTarget = hatched;  // older saved towns have other targets
        }
        // A held lock means that a run is still going. Otherwise StartHatching sets the timer back
        // to 20, whatever digits were loaded.
        if (isOn && !lock) StartHatching();  // after a restart it begins again, after a pause it goes on
    }

  private:
    // Keeps a null entry for an unassigned place, so that an index still matches its spawner in
    // Hatch; callers must check for null.
    List<Ref<KTSocket>> Sockets() const {
        List<Ref<KTSocket>> sockets;
        for (auto* place : {&rsocket1, &rsocket2, &rsocket3})
            sockets.push_back(place->IsAssigned() ? place->Target()->Get<KTSocket>() : nullptr);
        return sockets;
    }

    void HandleGreenButton() {
        auto sockets = Sockets();
        bool isEmpty = std::ranges::none_of(sockets, [](auto& nest) { return nest && nest->Count(); });
        if (!isOn && !isEmpty) StartHatching();
    }

    void HandleRedButton() {
        if (isOn) StopHatching();
    }

    void StartHatching() {
        isOn = true;
        timerSeconds1 = 2;
        timerSeconds2 = 0;
        hum.Play();
        for (auto& nest : Sockets()) {
            if (!nest) continue;
            lock.Close(nest);
            if (nest->Count()) lock.CloseAll(nest->FirstChild());
        }
        SetLidDown(true);
        lock.CloseAll(lid);
        // Drops a pending countdown first, so that two can't run at once and count double.
        CancelAfter(&Self::CountDown);
        Every(1, 1, &Self::CountDown);
    }

    // Shows the time before lowering it: the first call shows 00:20 and stores 19, and the
    // twenty-first shows 00:00 and hatches.
    void CountDown() {
        ShowTime();
        if (timerSeconds1 == 0 && timerSeconds2 == 0) {
            Hatch();
            return;
        }
        if (--timerSeconds2 < 0) {
            timerSeconds2 = 9;
            --timerSeconds1;
        }
    }

    void ShowTime() {
        if (auto text = rTextMesh.GetTarget<TextMesh>())
            text->SetText("00:" + std::to_string(timerSeconds1) + std::to_string(timerSeconds2));
    }

    void Hatch() {
        StopHatching();
        auto sockets = Sockets();
        // The order is reversed: the egg in rsocket1 hatches from spawner3, the one in rsocket3
        // from spawner1.
        const Ref<KTClickSpawner> spawners[] = {spawner3, spawner2, spawner1};
        for (size_t i = 0; i < sockets.size(); ++i) {
            auto egg = sockets[i] ? sockets[i]->FirstChild() : nullptr;
            // The egg is destroyed only once its spawner has made an item; if that fails, it stays
            // in the nest.
            if (!egg || !spawners[i] || !spawners[i]->GenerateNewItem()) continue;
            egg->DestroyMe();
            PlaySoundHere(hatchSound);
        }
    }

    void StopHatching() {
        CancelAfter(&Self::CountDown);
        isOn = false;
        timerSeconds1 = timerSeconds2 = 0;
        ShowTime();
        hum.Stop();
        lock.Open();
        OpenForFingers();
        SetLidDown(false);
    }

    void OpenForFingers() {
        for (auto& nest : Sockets()) {
            MakeTouchable(nest);
            if (nest) MakeTouchable(nest->FirstPresent());
        }
        if (!lid) return;
        for (auto* part : lid->gameObject->AllWithin<BoxCollider2D>(Inactive::Include)) part->SetEnabled(true);
    }

    void SetLidDown(bool down) {
        // The event toggles the lid, so it is sent only when the lid isn't yet as wanted.
        if (lid && lid->Get<FsmBool>("isDown") != down) lid->SendEvent("OnPointerDown");
    }

    OwnSound hum;
    TouchLock lock;
};
DESCRIBE(KTCFarmHouseIncubator, rTextMesh, lid, greenButton, redButton, timerSeconds1, timerSeconds2, isOn, spawner1,
         spawner2, spawner3, rsocket1, rsocket2, rsocket3, loopSound, hatchSound);

// A nest in the incubator. It takes only eggs, and no egg boxes or egg cups.
class KTCFarmHouseOnlyEggs : public KTResponse {
    // Failing either test is enough for a thing to be refused.
    COMPONENT(KTCFarmHouseOnlyEggs, KTResponse)
    bool Refuses(KTDraggableObject* thing) override { return !IsEgg(thing) || !thing->Get<KTEFoodItem>(); }
};
DESCRIBE(KTCFarmHouseOnlyEggs);

}  // namespace
