/*
 * Runs two cake machines that share one cycle: take batter from a bowl, let children choose dough
 * and cake, bake for a set time, then serve. The base class owns the cycle and its flags, while
 * the derived classes supply the lists, the rules for when a button works, and extra pictures.
 * Fill opens a round by setting hasAccepted, Bake starts the timed work, and SpawnTarget closes
 * the round: it empties the output, serves a cake and drops both flags. ShowState draws the
 * machine from these flags, so it has to run after they change.
 */
#include "behaviours/food/recipe_mixer.h"
#include "behaviours/food/sliced_cake.h"
#include "behaviours/toolkit/work.h"
#include "core/game/named_events.h"
#include "core/objects/socket.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "locations/bakery/cakes.h"

// Machines that bake cakes. Children pour a bowl of batter into a machine, and choose a cake.
namespace {

// Events for the bowl, the two choice buttons and the output arrive here, and the handlers ask the
// derived class through the virtual methods. A derived class adds listeners just for its own
// parts, and must call Super::Start and Super::WhenLoaded to keep these.
class CakeMachine : public CakeServer {
    COMPONENT(CakeMachine, CakeServer)

    Ref<KTClickableObject> changeBread, changeBreadResults;  // buttons to choose the dough and the cake
    Effect psInst;                                           // the batter that flows
    RComponent targetSock;                                   // where the cake comes out
    int currentBreadIndex = 0;
    Ref<SpriteRenderer> breadTypeSR, breadResultSR;  // show what is chosen
    // hasAccepted holds from Fill until SpawnTarget has served the cake, and isPreparingFood from
    // Bake until SpawnTarget begins. Both are therefore true during baking, and a new bowl is
    // welcome once both are false.
    bool isPreparingFood = false, hasAccepted = false;
    float delay = 3;  // seconds until a cake is done
    Effect puffInst;
    Ref<Transform> readySwitch;  // its children: pictures for ready, for at work
    Ref<AudioClip> pouringClip;
    Ref<KTSocket> sock;  // over which the bowl is held

    void Start() override {
        sound = LoopSound(pouringClip);
        sock->draggableIgnoreInterogations.Add(this, &Self::IsNoBowl);
        Listen(sock->OnDraggableHoldOverMe, &Self::HandleBowl);
        Listen(sock->OnDraggableExitOverMe, &Self::HandleBowlGone);
        Listen(sock->OnDraggableDropOverMe, &Self::HandleBowlLetGo);
        Listen(changeBread->OnPointerDown, &Self::HandleBread);
        Listen(changeBreadResults->OnPointerDown, &Self::HandleResult);
    }

    void WhenLoaded() override {
        Super::WhenLoaded();
        // Listening comes before SpawnTarget, so that a cake served right here also passes through
        // HandleOut and is made whole.
        if (auto place = Out()) Listen(place->OnReceivedObject, &Self::HandleOut);
        if (isPreparingFood) SpawnTarget();  // the town was closed while the cake was baking
        ShowState();
    }

    void BeforeSave() override {
        // An unfinished pour is undone, not completed: the bowl stands upright again and, if Fill
        // hasn't run yet, keeps its batter.
        StopPouring();
        baking.Finish();
    }

  protected:
    struct Choice {
        Ref<Sprite> bread, result;
        GameObject* spawner = nullptr;
        int* number = nullptr;  // of the chosen result, from 0 to count - 1
        int count = 0;
    };
    CakeMachine() = default;
    virtual Choice Chosen() = 0;
    // A template for both machines, because each machine has record types of its own.
    template <class Types, class Result>
    Choice ChosenOf(Types& breads, Ref<Sprite> Result::*picture) const {
        // The returned number points into the list itself, so that HandleResult can change the
        // choice through it. Don't keep a Choice while breads may grow or shrink. at() throws for
        // an index outside the list, so a dough needs at least one result before it can be asked
        // for its choice.
        auto& type = breads.at(size_t(currentBreadIndex));
        auto& made = type.breadSpawnerAndSprite.at(size_t(type.currentBreadResultIndex));
        return {type.breadType, made.*picture, made.clickSpawner.Target(), &type.currentBreadResultIndex,
                int(type.breadSpawnerAndSprite.size())};
    }

    virtual int Breads() const = 0;
    virtual bool CanChooseBread() const = 0;
    virtual bool CanChooseResult() const = 0;
    virtual bool IsNext(KTClickableObject* button, Vector2 finger) const = 0;  // false: the one before
    virtual void HandleFilled() {}
    virtual void HandleBaked() {}

    Ref<KTSocket> Out() const { return targetSock.GetTarget<KTSocket>(); }
    // Callers check first that batter is in and that nothing bakes yet. The flag is set before
    // ShowState, which reads it, and it also turns away bowls and button presses until SpawnTarget
    // clears it.
    void Bake() {
        isPreparingFood = true;
        baking.Begin(this, delay, &Self::SpawnTarget);
        ShowState();
    }

    virtual void ShowState() {
        // The flag serves as the index of the child: 0 is the picture for ready, 1 the one for at
        // work.
        ShowOnlyChild(readySwitch, isPreparingFood);
        if (auto hint = transform->FindChild("Batter hint"))
            hint->gameObject->SetActive(!hasAccepted && !isPreparingFood);
        // Without doughs there is nothing to look up, and Chosen would throw.
        if (Breads() == 0) return;
        auto chosen = Chosen();
        breadTypeSR->SetSprite(chosen.bread);
        breadResultSR->SetSprite(chosen.result);
    }

    // Starts the picture at a fifth of its size; OutBack shoots a little past full size and then
    // settles. Only the scale changes, so a hidden picture stays hidden until ShowState enables
    // it.
    void Grow(const Ref<SpriteRenderer>& picture) {
        picture->transform->SetLocalScale({0.2f, 0.2f, 1});
        Tween::ScaleTo(picture, {1, 1}, 0.4f).Ease(Ease::OutBack);
    }

  private:
    void Step(int& number, int count, Ref<KTClickableObject> button, Vector2 finger) {
        // Wraps around at both ends. With count 4, the next after 3 is (3 + 1) % 4 = 0, and the
        // one before 0 is (0 + 3) % 4 = 3. Adding count - 1 instead of subtracting 1 keeps the
        // number from going negative, and the check for count avoids a division by zero.
        if (count > 0) number = (number + (IsNext(button, finger) ? 1 : count - 1)) % count;
        ShowState();
    }

    void HandleBread(Object*, Vector2 finger) {
        if (!CanChooseBread()) return;
        Step(currentBreadIndex, Breads(), changeBread, finger);
        Grow(breadTypeSR);
        // Another dough brings its own list of cakes, so the cake picture changes as well. In the
        // large machine the two steps are never open together, so there it doesn't grow here.
        if (CanChooseResult()) Grow(breadResultSR);
    }

    void HandleResult(Object*, Vector2 finger) {
        if (!CanChooseResult()) return;
        auto chosen = Chosen();
        // Writes into the record of the current dough. Each dough thus remembers its own cake when
        // children switch to another dough and back.
        Step(*chosen.number, chosen.count, changeBreadResults, finger);
        Grow(breadResultSR);
    }

    // -------------------------------------------------------------------------------------------------- the batter
    static constexpr float kTip = 1.2f;  // seconds

    bool IsNoBowl(KTDraggableObject* thing, Vector2) { return !thing->Get<KTECrafting>(); }
    // A bowl counts only if its mixer has a last recipe, that is, if something was mixed in it.
    // Fill resets that recipe, so an emptied bowl isn't taken again.
    bool Wants(KTDraggableObject* thing) const {
        auto batter = thing->Get<KTECrafting>();
        return !hasAccepted && !isPreparingFood && batter && batter->GetLastRecipe();
    }

    void HandleBowl(Object*, KTDraggableObject* thing, Vector2) {
        if (!Wants(thing)) return;
        auto batter = thing->Get<KTECrafting>();
        // Comes before the check for a running pour, so that each further event holds the bowl at
        // the same spot beside the socket while it pours. The code below the check runs once per
        // pour.
        thing->SetWorldPosition(sock->WorldPosition() + Vector2(0.4f, 0));
        if (bowl) return;
        bowl = thing;
        Tween::RotateTo(bowl, 30, kTip);
        // The colour has to be read now, because Fill resets the contents of the bowl later.
        auto seen = GetBelow<SpriteRenderer>(batter->fillObject);
        if (seen) psInst.SetColor(seen->GetColor());
        pouring = StartRoutine(Pour());
    }

    // The batter starts to flow after 1 second, shortly before the bowl is fully tipped at 1.2. At
    // 2 seconds the machine counts as filled, and at about 3.2 the bowl is upright and released.
    // Taking the bowl away before the 2 seconds leaves the machine empty. The field bowl stays set
    // to the end, so that StopPouring can still straighten the bowl while it tips back.
    Routine Pour() {
        co_await Seconds(1);
        psInst.Play();
        sound.Play();
        co_await Seconds(1);
        psInst.Stop();
        sound.Stop();
        Fill(bowl);
        co_await Tween::RotateTo(bowl, 0, kTip);
        bowl = nullptr;
    }

    // When Pour calls this, thing is a reference to the field bowl, so whatever clears that field
    // clears thing too. For this reason the batter is dealt with first. hasAccepted must be set
    // before HandleFilled and ShowState, since ShowState shows the choice by it.
    void Fill(const Ref<KTDraggableObject>& thing) {
        auto batter = thing->Get<KTECrafting>();
        batter->ResetAll();
        batter->ResetLastRecipe();
        hasAccepted = true;
        HandleFilled();
        ShowState();
    }

    // Small children let go of the bowl too early. In this case all batter is in the machine at once.
    void HandleBowlLetGo(Object*, KTDraggableObject* thing, Vector2) {
        // If the pour has already reached Fill, Wants is false by now, and letting go doesn't fill
        // the machine a second time.
        if (!Wants(thing)) return;
        PlaySoundHere(pouringClip);
        puffInst.Play();
        Fill(thing);
    }

    void HandleBowlGone(Object*, KTDraggableObject* thing, Vector2) {
        // Another bowl that passes over the socket and leaves again doesn't disturb the pour.
        if (thing == bowl) StopPouring();
    }

    // May be called at any time, even when nothing pours. Both fields are emptied before anything
    // is stopped, so a nested call would find nothing left to do. The tween is stopped before the
    // rotation is set, or it would go on turning the bowl.
    void StopPouring() {
        auto routine = std::exchange(pouring, {});
        if (auto emptied = std::exchange(bowl, nullptr)) {
            Tween::Stop(emptied, TweenKind::Rotate);
            emptied->SetLocalRotation(0);
        }
        psInst.Stop();
        sound.Stop();
        routine.Stop();
    }

    // ---------------------------------------------------------------------------------------------------- the cake
    void SpawnTarget() {
        isPreparingFood = false;
        // Must come before Serve: both machines empty the output here, and Serve takes a cake that
        // lies there as its sign of success.
        HandleBaked();
        auto* spawner = Breads() ? Chosen().spawner : nullptr;
        if (auto cakes = GetFrom<KTClickSpawner>(spawner)) Serve(cakes);
        // The batter is used up, so the next bowl may come, even if no cake could be served.
        hasAccepted = false;
        puffInst.Play();
        ShowState();
    }

    // Gives a cake of another kind if all cakes of the chosen kind are in use, so that nobody bakes for nothing.
    void Serve(const Ref<KTClickSpawner>& chosen) {
        auto place = Out();
        // Asks for a cake at least once, then goes on until one lies in the output or the spawner
        // has none to give. Without an output it asks just once, because there is no count that
        // could end the loop.
        auto give = [&](KTClickSpawner& cakes) {
            while (cakes.GenerateNewItem() && place && place->Count() == 0) continue;
        };
        give(*chosen);
        if (!place) return;
        // The chosen kind stands first, so it is also the first whose cake is taken back below.
        // Other spawners join only if they deliver to the same place; their cakes would otherwise
        // land elsewhere and the count would stay 0.
        std::vector<Ref<KTClickSpawner>> kinds{chosen};
        for (auto* cakes : gameObject->AllBelow<KTClickSpawner>())
            if (cakes != chosen && cakes->spawnTarget == place->transform) kinds.push_back(cakes);
        for (auto& kind : kinds)
            if (place->Count() == 0) give(*kind);
        for (auto& kind : kinds) {  // then a cake that nobody uses is taken back
            if (place->Count() > 0) return;
            // Frees one cake of this kind and tries again at once. The check at the top of the
            // loop stops this as soon as a cake is served, so no more cakes are taken back than
            // needed.
            kind->Gather(1);
            give(*kind);
        }
    }

    void HandleOut(Object*, KTDraggableObject* cake) { MakeWhole(cake, Out().get()); }

    OwnSound sound;
    Work baking;
    Ref<KTDraggableObject> bowl;  // the bowl that is being poured out; null: none
    RoutineHandle pouring;
};
DESCRIBE(CakeMachine);

// The large cake machine. Children first choose and confirm the dough, and then the cake. After that the machine shuts
// its door and bakes.
class KTCBakeyCakeMachinev2 : public CakeMachine {
    COMPONENT(KTCBakeyCakeMachinev2, CakeMachine)
    struct BreadResults {
        RECORD(BreadResults)
        Ref<Sprite> breadResult;
        RGameObject clickSpawner;
    };
    struct BreadTypes {
        RECORD(BreadTypes)
        Ref<Sprite> breadType;
        std::vector<BreadResults> breadSpawnerAndSprite;
        int currentBreadResultIndex = 0;
    };
    Event<> OnProductBaked;  // sent when baking begins

    Ref<KTClickableObject> finishedChangeBread, finishedChangeBreadResults, doorHandler;
    std::vector<Ref<GameObject>> door;  // from shut to open
    bool isOpen = false;
    Ref<AudioClip> openSound, closeSound, workingSound;
    std::vector<BreadTypes> breads;
    // At rest both are true. HandleFilled opens the dough step, HandleBreadChosen closes it and
    // opens the cake step, and HandleCakeChosen closes that too. At most one of the two steps is
    // open at a time.
    bool disableRightButton = true, disableLeftButton = true;  // for the dough, for the cake

    void Start() override {
        Super::Start();
        Listen(finishedChangeBread->OnPointerDown, &Self::HandleBreadChosen);
        Listen(finishedChangeBreadResults->OnPointerDown, &Self::HandleCakeChosen);
        Listen(doorHandler->OnPointerDown, &Self::HandleDoor);
    }

    void WhenLoaded() override {
        Super::WhenLoaded();
        // Puts the door straight into its saved position, without the sound and steps of MoveDoor.
        ShowOnly(door, isOpen ? int(door.size()) - 1 : 0);
        LetReach();
    }

  protected:
    Choice Chosen() override { return ChosenOf(breads, &BreadResults::breadResult); }
    int Breads() const override { return int(breads.size()); }
    bool CanChooseBread() const override { return !disableRightButton && !isPreparingFood; }
    bool CanChooseResult() const override { return !disableLeftButton && !isPreparingFood; }
    bool IsNext(KTClickableObject* button, Vector2 finger) const override {
        return finger.x > button->WorldPosition().x;
    }

    void HandleFilled() override {
        disableRightButton = false;
        Grow(breadTypeSR);
    }

    void ShowState() override {
        Super::ShowState();
        breadTypeSR->SetEnabled(hasAccepted);
        // disableRightButton is true again once the dough is confirmed, so the cake appears only
        // then and stays visible during baking.
        breadResultSR->SetEnabled(hasAccepted && disableRightButton);
    }

  private:
    void HandleBreadChosen() {
        if (!CanChooseBread()) return;
        disableRightButton = true;
        disableLeftButton = false;
        ShowState();
        Grow(breadResultSR);
    }

    void HandleCakeChosen() {
        if (!CanChooseResult()) return;
        disableLeftButton = true;
        // An old cake is cleared away in view: the door opens, the cake goes, the door shuts. With
        // a delay of 3 the cake goes after 1 second, the door shuts after 1.5, and the new cake
        // comes after 3. A third of the delay is less than half of it, so short delays keep this
        // order.
        bool isTaken = Out() && Out()->Count() > 0;
        if (isTaken && !isOpen && !moving) MoveDoor(true);
        if (isTaken) After(std::min(1.f, delay / 3), &Self::DiscardSocket);
        After(delay / 2, &Self::CloseDoor);
        PlaySoundHere(workingSound);
        Bake();
        OnProductBaked();
    }

    void HandleBaked() override {
        // A discard that is still waiting would otherwise throw away the new cake, which is served
        // right after this.
        CancelAfter(&Self::DiscardSocket);
        DiscardSocket();  // only needed if the town is closed during baking
    }

    void DiscardSocket() {
        if (Out()) Out()->DiscardAll();
    }

    void CloseDoor() {
        if (isOpen) MoveDoor(false);
    }

    void HandleDoor() {
        // Taps during the movement are ignored. CloseDoor doesn't wait like this: MoveDoor stops
        // the running movement and begins the new one.
        if (!moving) MoveDoor(!isOpen);
    }

    void MoveDoor(bool open) {
        // Set first, because LetReach and the routine both read the new state from it.
        isOpen = open;
        LetReach();
        moving.Stop();
        moving = StartRoutine(OpenCloseDoor());
    }

    void LetReach() {
        // Releases the lock before deciding anew, so the result depends on isOpen alone, however
        // often this is called.
        behindDoor.Open();
        if (!isOpen && Out()) behindDoor.Close(Out().get());
    }

    Routine OpenCloseDoor() {
        PlaySoundHere(isOpen ? openSound : closeSound);
        int last = int(door.size()) - 1;
        // Begins at 1 because the picture for the old position is already showing. With 4
        // pictures, opening shows 1, 2, 3 and closing shows 2, 1, 0, in about 0.3 seconds. With a
        // single picture there is just the sound.
        for (int step = 1; step <= last; ++step) {
            ShowOnly(door, isOpen ? step : last - step);
            co_await Seconds(0.1f);
        }
    }

    RoutineHandle moving;
    TouchLock behindDoor;
};
DESCRIBE(KTCBakeyCakeMachinev2::BreadResults, breadResult, clickSpawner);
EVENTS(KTCBakeyCakeMachinev2, OnProductBaked);
DESCRIBE(KTCBakeyCakeMachinev2::BreadTypes, breadType, breadSpawnerAndSprite, currentBreadResultIndex);
DESCRIBE(KTCBakeyCakeMachinev2, changeBread, changeBreadResults, finishedChangeBread, finishedChangeBreadResults,
         psInst, doorHandler, door, isOpen, openSound, closeSound, targetSock, currentBreadIndex, breadTypeSR,
         breadResultSR, breads, isPreparingFood, disableRightButton, disableLeftButton, hasAccepted, delay, puffInst,
         readySwitch, pouringClip, workingSound, sock, missingSlice);

// The small cake machine. Dough and cake are chosen at the same time. Its buttons throb while they wait for a finger.
class KTCBakeryCakeMachine : public CakeMachine {
    COMPONENT(KTCBakeryCakeMachine, CakeMachine)
    struct BreadResults {
        RECORD(BreadResults)
        Ref<Sprite> breadresult;
        RGameObject clickSpawner;
    };
    struct BreadTypes {
        RECORD(BreadTypes)
        Ref<Sprite> breadType;
        std::vector<BreadResults> breadSpawnerAndSprite;
        int currentBreadResultIndex = 0;
    };
    Ref<Transform> leftButtonAnimation, rightButtonAnimation, processButtonAnimatio;  // the parts that throb
    std::vector<BreadTypes> breads;
    Ref<KTClickableObject> prepareFood;  // its children: pictures for pressed, for at rest

    void Start() override {
        Super::Start();
        Listen(prepareFood->OnPointerDown, &Self::HandlePrepare);
    }

  protected:
    Choice Chosen() override { return ChosenOf(breads, &BreadResults::breadresult); }
    int Breads() const override { return int(breads.size()); }
    bool CanChooseBread() const override { return hasAccepted && !isPreparingFood; }
    bool CanChooseResult() const override { return CanChooseBread(); }
    bool IsNext(KTClickableObject* button, Vector2 finger) const override {
        // The upper half of a button leads to the next choice, the lower half to the one before.
        return finger.y > button->WorldPosition().y;
    }

    void HandleFilled() override {
        Grow(breadTypeSR);
        Grow(breadResultSR);
    }

    void HandleBaked() override {
        // The old cake stays in the output during baking and goes only now, to make room for the
        // new one.
        if (Out()) Out()->DiscardAll();
    }

    void ShowState() override {
        Super::ShowState();
        for (auto& picture : {breadTypeSR, breadResultSR}) picture->SetEnabled(hasAccepted);
        for (auto& button : {changeBread, changeBreadResults}) button->SetCollider(hasAccepted);
        ShowOnlyChild(prepareFood->transform, !isPreparingFood);
        // Each change of state begins the throbbing afresh. The hints are put back to their normal
        // look first, since the routine may have been stopped halfway through a throb.
        beckoning.Stop();
        for (auto& hint : Hints()) Show(hint, 0);
        if (!isPreparingFood) beckoning = StartRoutine(FadeOut());
    }

  private:
    void HandlePrepare() {
        // The same rule as for choosing: batter is in and nothing bakes. Further taps during
        // baking do nothing.
        if (CanChooseBread()) Bake();
    }

    std::vector<Ref<Transform>> Hints() const {
        return {leftButtonAnimation, rightButtonAnimation, processButtonAnimatio};
    }

    static void Show(const Ref<Transform>& hint, float part) {
        if (!hint) return;
        // At part 0 the hint looks normal, at 1 it is 1.3 times as large with an alpha of 0.6;
        // halfway that makes 1.15 and 0.8.
        float size = Lerp(1, 1.3f, part);
        hint->SetLocalScale({size, size, 1});
        for (auto* picture : hint->gameObject->AllBelow<SpriteRenderer>()) picture->SetAlpha(Lerp(1, 0.6f, part));
    }

    // Never ends by itself; ShowState stops it through beckoning. After a rest of 2 seconds the
    // hints swell and fade for 0.6 seconds, then jump back to normal.
    Routine FadeOut() {
        while (true) {
            co_await Seconds(2);
            co_await Over(0.6f, [this](float part) {
                for (auto& hint : Hints()) Show(hint, part);
            });
            for (auto& hint : Hints()) Show(hint, 0);
        }
    }

    RoutineHandle beckoning;
};
DESCRIBE(KTCBakeryCakeMachine::BreadResults, breadresult, clickSpawner);
DESCRIBE(KTCBakeryCakeMachine::BreadTypes, breadType, breadSpawnerAndSprite, currentBreadResultIndex);
DESCRIBE(KTCBakeryCakeMachine, leftButtonAnimation, rightButtonAnimation, processButtonAnimatio, changeBread,
         changeBreadResults, psInst, targetSock, currentBreadIndex, breadTypeSR, breadResultSR, breads, prepareFood,
         isPreparingFood, hasAccepted, delay, puffInst, readySwitch, pouringClip, sock);

}  // namespace
