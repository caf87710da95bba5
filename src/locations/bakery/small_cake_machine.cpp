/*
 * Runs a cake machine whose dough and cake can be chosen once it is filled and until baking
 * starts. The base class holds the shared flags hasAccepted and isPreparingFood, and the overrides
 * here answer its questions and react to its steps. ShowState brings pictures, colliders and
 * button into line with those flags, and restarts or ends the throbbing of the hints.
 */
#include "behaviours/toolkit/set_shown.h"
#include "locations/bakery/cake_machine.h"

namespace {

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
        List<BreadResults> breadSpawnerAndSprite;
        // Stored in each bread, not once for the machine, so each can keep its own choice of cake.
        int currentBreadResultIndex = 0;
    };
    Ref<Transform> leftButtonAnimation, rightButtonAnimation, processButtonAnimatio;  // the parts that throb
    List<BreadTypes> breads;
    Ref<KTClickableObject> prepareFood;  // its children: pictures for pressed, for at rest

    void Start() override {
        Super::Start();
        // Must come before ShowState, which scales the hints from these sizes. A missing hint
        // still gets an entry, so that the indexes match those of Hints().
        for (auto& hint : Hints()) restingHintSizes.push_back(hint ? hint->LocalScale() : Vector3());
        Listen(prepareFood->OnPointerDown, &Self::HandlePrepare);
        ShowState();
    }

    void BeforeSave() override {
        Super::BeforeSave();
        // A hint saved while swollen would be measured by Start as its resting size after loading,
        // and would then grow from there.
        ShowHints(0);
    }

  protected:
    Choice Chosen() override { return ChosenOf(breads, &BreadResults::breadresult); }
    int BreadCount() const override { return int(breads.size()); }
    bool CanChooseBread() const override { return hasAccepted && !isPreparingFood; }
    bool CanChooseResult() const override { return CanChooseBread(); }
    bool IsNextButton(KTClickableObject* button, Vector2 finger) const override {
        // The height of the finger decides: above the button's position means next, level or below
        // doesn't.
        return finger.y > button->WorldPosition().y;
    }

    void HandleFilled() override {
        Grow(breadTypeSR);
        Grow(breadResultSR);
    }

    void HandleBaked() override {
        if (OutputSocket()) OutputSocket()->DiscardAll();
    }

    void ShowState() override {
        Super::ShowState();
        for (auto& picture : {breadTypeSR, breadResultSR}) SetPictureShown(picture, hasAccepted);
        for (auto& button : {changeBread, changeBreadResults}) button->SetCollider(hasAccepted);
        // The flag serves as the child's index: 0, pressed, while baking and 1 otherwise.
        ShowOnlyChild(prepareFood->transform, !isPreparingFood);
        // Stopped first, because the old routine could be halfway through a swell and would go on
        // changing the hints.
        beckoning.Stop();
        ShowHints(0);
        if (!isPreparingFood) beckoning = StartRoutine(FadeOut());
    }

  private:
    void HandlePrepare() {
        if (CanChooseBread()) StartBaking();
    }

    List<Ref<Transform>> Hints() const { return {leftButtonAnimation, rightButtonAnimation, processButtonAnimatio}; }

    // From 0, at rest, to 1, largest and faintest. At 0.5 a hint has 1.15 times its size and an
    // alpha of 0.8.
    void ShowHints(float part) {
        auto hints = Hints();
        for (size_t i = 0; i < hints.size(); ++i) {
            if (!hints[i]) continue;
            hints[i]->SetLocalScale(restingHintSizes[i] * Lerp(1, 1.3f, part));
            for (auto* picture : hints[i]->gameObject->AllWithin<SpriteRenderer>())
                picture->SetAlpha(Lerp(1, 0.6f, part));
        }
    }

    Routine FadeOut() {  // the hints grow and become faint, again and again
        while (true) {
            co_await Seconds(2);
            co_await Over(0.6f, [this](float part) { ShowHints(part); });
            // The hints snap back instead of shrinking. The loop has no end of its own; ShowState
            // stops it through beckoning.
            ShowHints(0);
        }
    }

    List<Vector3> restingHintSizes;
    RoutineHandle beckoning;
};
DESCRIBE(KTCBakeryCakeMachine::BreadResults, breadresult, clickSpawner);
DESCRIBE(KTCBakeryCakeMachine::BreadTypes, breadType, breadSpawnerAndSprite, currentBreadResultIndex);
DESCRIBE(KTCBakeryCakeMachine, leftButtonAnimation, rightButtonAnimation, processButtonAnimatio, changeBread,
         changeBreadResults, psInst, targetSock, currentBreadIndex, breadTypeSR, breadResultSR, breads, prepareFood,
         isPreparingFood, hasAccepted, delay, puffInst, readySwitch, pouringClip, sock);

}  // namespace
