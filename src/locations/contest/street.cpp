/*
 * Brings four shop props to life: three signs answer taps, and one picture follows a spawner's
 * stock. The salon and make-up signs listen to the clickable area on their own object and run a
 * coroutine, whose handle makes them ignore taps until the movement has ended. The flower sign
 * needs no coroutine: it remembers when its fade ends and leaves the stepping through colours to
 * its base class. The two signs with coroutines also go back to rest before a save, so that no
 * half-finished pose is kept.
 */
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/objects/spawners.h"
#include "core/script.h"
#include "engine/animate/tween.h"

// The street with its shops. Each shop has a sign that moves when it is tapped.
namespace {

// The effect may be switched off in content until it is needed.
void PlaySparkles(const Effect& sparkles) {
    // Switched on before Play, since a burst on an inactive object wouldn't be seen.
    if (auto* system = sparkles.System()) system->gameObject->SetActive(true);
    sparkles.Play();
}

// The sign of the hair salon. The first tap makes it wave, the second one its scissors cut, the third one sparkle.
class KTCBeautyContestSalonLogo : public KTBehaviour {
    COMPONENT(KTCBeautyContestSalonLogo, KTBehaviour)
    struct SequenceOne {
        RECORD(SequenceOne)
        List<Ref<GameObject>> items;  // at rest, and the pictures of its movement
        int totalIterations = 2;
        float timeBetweenStates = 0.15f;
    };
    struct SequenceTwo {
        RECORD(SequenceTwo)
        float rotationDurationNormalizerValue = 0.01f;  // seconds a degree
        float timeBetweenStates = 0.1f;
        List<Ref<GameObject>> items;  // two blades
        // Degrees for the first blade. Turn gives the second blade the negative angle, so an
        // openRotation of 35 puts them 70 degrees apart. totalIterations is a float here: 3 gives
        // three cuts, and so would 2.5.
        float defaultRotation = 15, closedRotation = 0, openRotation = 35, totalIterations = 3;
    };
    struct SequenceThree {
        RECORD(SequenceThree)
        Effect psInst;
        int totalIterations = 3;
        float timeBetweenIterations = 0.5f;
    };
    SequenceOne sequenceOne;
    SequenceTwo sequenceTwo;
    SequenceThree sequenceThree;

    void Start() override {
        if (auto area = Get<KTClickableObject>()) Listen(area->OnPointerDown, &Self::HandlePointerDown);
    }

    // A sign that isn't moving is already at rest, so there is work only while a sequence runs.
    // The routine is stopped first, or its next step would change the pictures again.
    void BeforeSave() override {
        if (!playing) return;
        playing.Stop();
        ShowOnly(sequenceOne.items, 0);
        if (turn == 1) Turn(sequenceTwo.defaultRotation, 0);
    }

    // These three don't look at playing themselves. Only HandlePointerDown keeps one sequence from
    // starting during another.
    void StartSequenceOne() { playing = StartRoutine(YSequenceOne()); }
    void StartSequenceTwo() { playing = StartRoutine(YSequenceTwo()); }
    void StartSequenceThree() { playing = StartRoutine(YSequenceThree()); }

  private:
    void HandlePointerDown() {
        if (playing) return;
        // Begins at -1, so the first tap gives 0, and after 2 it comes round to 0 again.
        turn = (turn + 1) % 3;
        if (turn == 0) StartSequenceOne();
        if (turn == 1) StartSequenceTwo();
        if (turn == 2) StartSequenceThree();
    }

    Routine YSequenceOne() {
        auto& pictures = sequenceOne.items;
        for (int pass = 0; pass < sequenceOne.totalIterations; ++pass) {
            // Starts at 1 because picture 0 is the one at rest. With four pictures the wave takes
            // 2 * 3 * 0.15 = 0.9 seconds, and then the rest picture returns.
            for (int picture = 1; picture < int(pictures.size()); ++picture) {
                ShowOnly(pictures, picture);
                co_await Seconds(sequenceOne.timeBetweenStates);
            }
        }
        ShowOnly(pictures, 0);
    }

    Routine YSequenceTwo() {
        for (int cut = 0; float(cut) < sequenceTwo.totalIterations; ++cut) {
            co_await TurnBlades(sequenceTwo.openRotation);
            co_await TurnBlades(sequenceTwo.closedRotation);
        }
        co_await TurnBlades(sequenceTwo.defaultRotation, 2);
    }

    // The time grows with the angle, so the speed is the same for each turn of equal slowness.
    // From 15 to 35 degrees takes 20 * 0.01 = 0.2 seconds, from 35 to 0 takes 0.35, and the last
    // turn back to 15, at slowness 2, takes 0.3. Only the first blade is measured, as the second
    // mirrors it.
    Routine TurnBlades(float angle, float slowness = 1) {
        float before = sequenceTwo.items.empty() ? 0 : sequenceTwo.items[0]->transform->LocalEuler().z;
        float seconds =
            std::abs(DeltaAngle(0, before) - angle) * sequenceTwo.rotationDurationNormalizerValue * slowness;
        Turn(angle, seconds);
        // Waits for the turn itself and then the pause, so that the next turn starts from where
        // this one ended.
        co_await Seconds(seconds + sequenceTwo.timeBetweenStates);
    }

    void Turn(float angle, float seconds) {
        for (size_t i = 0; i < 2 && i < sequenceTwo.items.size(); ++i)
            Tween::RotateTo(sequenceTwo.items[i], i ? -angle : angle, seconds).Local().Ease(Ease::OutSine);
    }

    Routine YSequenceThree() {
        for (int burst = 0; burst < sequenceThree.totalIterations; ++burst) {
            // Ends the burst before, so that each pass begins afresh. With the defaults, bursts
            // start at 0, 0.5 and 1 second, and taps count again after 1.5.
            sequenceThree.psInst.Stop();
            PlaySparkles(sequenceThree.psInst);
            co_await Seconds(sequenceThree.timeBetweenIterations);
        }
    }

    int turn = -1;
    RoutineHandle playing;
};
DESCRIBE(KTCBeautyContestSalonLogo::SequenceOne, items, totalIterations, timeBetweenStates);
DESCRIBE(KTCBeautyContestSalonLogo::SequenceTwo, rotationDurationNormalizerValue, timeBetweenStates, items,
         defaultRotation, closedRotation, openRotation, totalIterations);
DESCRIBE(KTCBeautyContestSalonLogo::SequenceThree, psInst, totalIterations, timeBetweenIterations);
DESCRIBE(KTCBeautyContestSalonLogo, sequenceOne, sequenceTwo, sequenceThree).NotSaved();
METHODS(KTCBeautyContestSalonLogo, StartSequenceOne, StartSequenceTwo, StartSequenceThree);

// The sign of the flower shop. A tap gives its flowers the next colour.
class KTCBeautyContestFlowerShopLogo : public TapCycle {
    COMPONENT(KTCBeautyContestFlowerShopLogo, TapCycle)
    float fadeTime = 0.2f;
    List<Color> flowerColors;
    List<Ref<GameObject>> itemsToChange;
    bool keepsColor = false;  // begins with the colour that the flowers have, also after a restart

    void Start() override {
        auto flower = itemsToChange.empty() ? nullptr : GetFrom<SpriteRenderer>(itemsToChange[0]);
        // Set before Super::Start, so that the base class finds the right colour through
        // Current().
        if (keepsColor && flower) current = IndexOf(flowerColors, flower->GetColor(), 0);
        Super::Start();
    }

    void OnPointerDown(Vector2) override {
        // A tap during a fade is dropped, not queued, so a fade is never cut short by the next
        // colour.
        if (Time::Now() < fadesUntil) return;
        fadesUntil = Time::Now() + fadeTime;
        Next();
    }

  private:
    int& Current() override { return current; }
    int Count() const override { return int(flowerColors.size()); }
    // The number must be a valid index into flowerColors. Empty entries among the flowers are
    // skipped.
    void Show(int number) override {
        for (auto& flower : itemsToChange)
            if (flower) Tween::ColorTo(flower, flowerColors[number], fadeTime).Ease(Ease::Linear);
    }

    int current = 0;
    double fadesUntil = 0;
};
DESCRIBE(KTCBeautyContestFlowerShopLogo, fadeTime, flowerColors, itemsToChange, keepsColor).NotSaved();

// The sign of the make-up shop. A tap makes it swing, and it sparkles at every turn.
class KTCBeautyContestMakeupStoreLogo : public KTBehaviour {
    COMPONENT(KTCBeautyContestMakeupStoreLogo, KTBehaviour)
    List<float> rotations;           // degrees; the first is at rest
    float timeBetweenSteps = 0.01f;  // seconds a degree
    Ref<GameObject> objectToAnimate;
    Effect psInstRight, psInstLeft;

    void Start() override {
        if (auto area = Get<KTClickableObject>()) Listen(area->OnPointerDown, &Self::HandlePointerDown);
    }

    // The tween is stopped as well as the routine, before the angle is set, or it could turn the
    // sign away from rest again.
    void BeforeSave() override {
        if (!swinging) return;
        swinging.Stop();
        Tween::Stop(objectToAnimate);
        objectToAnimate->transform->SetLocalEuler({0, 0, rotations.front()});
    }

  private:
    void HandlePointerDown() {
        // Swing uses objectToAnimate without a check, so it is checked here.
        if (!swinging && objectToAnimate) swinging = StartRoutine(Swing());
    }

    Routine Swing() {
        // Runs one step past the last index, and the modulo turns that step into the way back to
        // rest. Rotations of 0, 20 and -20 give the moves 0 to 20, 20 to -20 and -20 to 0, lasting
        // 0.2, 0.4 and 0.2 seconds.
        for (size_t i = 1; i <= rotations.size(); ++i) {
            float from = rotations[i - 1], to = rotations[i % rotations.size()];
            co_await Tween::RotateTo(objectToAnimate, to, std::abs(to - from) * timeBetweenSteps)
                .Local()
                .Ease(Ease::InOutSine);
            bool isAtRest = i == rotations.size();
            // The sign of the angle just reached picks the side. The return to rest never
            // sparkles, even if the rest angle isn't 0.
            if (to < 0 && !isAtRest) PlaySparkles(psInstRight);
            if (to > 0 && !isAtRest) PlaySparkles(psInstLeft);
        }
    }

    RoutineHandle swinging;
};
DESCRIBE(KTCBeautyContestMakeupStoreLogo, rotations, timeBetweenSteps, objectToAnimate, psInstRight, psInstLeft)
    .NotSaved();

// Shows a picture only while a spawner still has things.
class KTCBeautyContestClickSpawnerEmptySprite : public KTBehaviour {
    COMPONENT(KTCBeautyContestClickSpawnerEmptySprite, KTBehaviour)
    Ref<KTClickSpawner> spawner;
    Ref<SpriteRenderer> spriteToDisable;

    void Start() override {
        if (!spawner) return;
        Listen(spawner->OnRanOutOfItems, &Self::ShowStock);
        Listen(spawner->OnHaveItemsAgain, &Self::ShowStock);
    }

    void WhenLoaded() override {
        if (spawner && spawner->AvailItemsCount() > 0) ShowStock();
    }

  private:
    // Serves both events by asking for the count anew. It needs a spawner, which its callers make
    // sure of.
    void ShowStock() { SetPictureShown(spriteToDisable, spawner->AvailItemsCount() > 0); }
};
DESCRIBE(KTCBeautyContestClickSpawnerEmptySprite, spawner, spriteToDisable).NotSaved();

}  // namespace
