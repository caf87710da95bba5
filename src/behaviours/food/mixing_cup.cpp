/*
 * Collects ingredients in a cup and hands the finished batter to a baking place. Egg and flour
 * arrive through the cup's socket and are used up in HandleReceived, while milk only has to be
 * held over it long enough for HandleHeldOver. Both set flags and start a colour fade.
 * OnOverSocketHold checks the flags, tells the state machine of the baking place which muffin to
 * make, and empties the cup.
 */
#include "behaviours/food/food_item.h"
#include "behaviours/toolkit/fill_in.h"
#include "engine/machine/state_machine.h"

namespace {

// A mixing cup. An egg, one kind of flour and milk make a batter in it. Held over a baking place, the batter becomes a
// muffin there.
class KTEMixerCup : public KTInteractive {
    COMPONENT(KTEMixerCup, KTInteractive)
    bool isBrownFloured = false, isOrangeFloured = false, isYellowFloured = false, isEgged = false, isMilked = false;
    Color flourColor, eggColor, milkColor;  // of the batter, after each
    Ref<SpriteRenderer> liquid;
    SensitiveType sock;          // of the baking place
    bool milkInAnyCase = false;  // also takes things called "milk", not only "Milk"

    void Start() override {
        FillIn(liquid, this);
        auto socket = Within<KTSocket>();
        socket->draggableIgnoreInterogations.Add(this, &Self::ValidateDraggable);
        Listen(socket->OnDraggableHoldOverMe, &Self::HandleHeldOver);
        Listen(socket->OnReceivedObject, &Self::HandleReceived);
        // The flags and the colour go when the cup is destroyed, so no old batter stays in it.
        Listen(Draggable()->OnDestroyEvent, &Self::Empty);
    }

    void BeforeSave() override {
        if (!fading) return;
        // The flags already count the new ingredient, so the picture jumps to the final colour.
        // Otherwise a colour from the middle of the fade would be saved.
        fading.Stop();
        liquid->SetColor(batterColorAfterFade);
    }

    void OnOverSocketHold(KTSocket* socket) override {
        auto bakingPlace = socket->socketTag == sock ? socket->Above<StateMachineFSM>() : nullptr;
        bool isBatter = IsFloured() && isEgged && isMilked;
        // TakeHoldTime stands last, so it is asked only for a finished batter over a matching
        // baking place.
        if (!bakingPlace || !isBatter || !TakeHoldTime(Draggable(), 0.5f * Food::kSocketSecond)) return;
        // Read before Empty, which clears the flour flags that this number comes from.
        int muffin = MuffinOfThisFlour();
        Empty();
        bakingPlace->SendEvent("OnTrigger");
        bakingPlace->Set<FsmInt>("spawnInt", muffin);
    }

  private:
    enum class Ingredient { None, Egg, BrownFlour, OrangeFlour, YellowFlour, Milk };
    Ingredient IngredientOf(const KTDraggableObject* thing) const {  // told by the thing's name
        // The order of the tests matters: a name with both "Egg" and "Flour_" counts as an egg. A
        // "Flour_" name with neither "Brown" nor "Orange" counts as yellow flour.
        if (NameContains(thing, "Egg")) return Ingredient::Egg;
        if (NameContains(thing, "Flour_")) {
            if (NameContains(thing, "Brown")) return Ingredient::BrownFlour;
            return NameContains(thing, "Orange") ? Ingredient::OrangeFlour : Ingredient::YellowFlour;
        }
        return NameContains(thing, "Milk", milkInAnyCase ? Letters::AnyCase : Letters::Exact) ? Ingredient::Milk
                                                                                              : Ingredient::None;
    }

    void Empty() {
        // A fade that still ran would colour the liquid again after it was cleared.
        StopAllRoutines();
        liquid->SetColor({1, 1, 1, 0});
        isBrownFloured = isOrangeFloured = isYellowFloured = isEgged = isMilked = false;
    }

    bool IsFloured() const { return isBrownFloured || isOrangeFloured || isYellowFloured; }
    int MuffinOfThisFlour() const {  // its number in the state machine of the baking place
        // Brown gives 0, orange 1 and the rest 2. The last case means yellow only because the
        // caller has checked IsFloured.
        if (isBrownFloured) return 0;
        return isOrangeFloured ? 1 : 2;
    }

    bool ValidateDraggable(KTDraggableObject* thing) {  // true: the cup has such an ingredient already
        switch (IngredientOf(thing)) {
            case Ingredient::Egg: return isEgged;
            case Ingredient::BrownFlour:
            case Ingredient::OrangeFlour:
            // One flour of whatever kind shuts out all the others, so the batter has a single
            // flavour.
            case Ingredient::YellowFlour: return IsFloured();
            default: return false;
        }
    }

    void HandleHeldOver(Object* sender, KTDraggableObject* thing) {
        // Once isMilked is set, further holding does nothing, so the fade isn't started again and
        // again.
        if (isMilked || IngredientOf(thing) != Ingredient::Milk) return;
        if (As<KTSocket>(sender)->GetHoverTime(thing) < 0.5f * Food::kSocketSecond) return;
        isMilked = true;
        Fade(milkColor);
    }

    void HandleReceived(KTDraggableObject* thing) {
        Ingredient ingredient = IngredientOf(thing);
        if (ingredient == Ingredient::None || ingredient == Ingredient::Milk) return;  // milk: see HandleHeldOver
        bool isEgg = ingredient == Ingredient::Egg;
        if (isEgg) {
            isEgged = true;
        } else {
            // All three flags are set from one ingredient, so exactly one of them is true
            // afterwards.
            isBrownFloured = ingredient == Ingredient::BrownFlour;
            isOrangeFloured = ingredient == Ingredient::OrangeFlour;
            isYellowFloured = ingredient == Ingredient::YellowFlour;
        }
        thing->DestroyMe();
        Fade(isEgg ? eggColor : flourColor);
    }

    void Fade(Color to) {
        liquid->SetEnabled(true);
        // Two fades at once would both write the colour. The new one starts from the colour shown
        // now: an egg fade that is stopped after 0.4 s is left 40% of the way, and the flour fade
        // goes on from there.
        fading.Stop();
        batterColorAfterFade = to;
        fading = StartRoutine(
            Over(1, [this, from = liquid->GetColor(), to](float part) { liquid->SetColor(Lerp(from, to, part)); }));
    }

    RoutineHandle fading;
    // The end colour of the latest fade, which BeforeSave uses when it cuts the fade short.
    Color batterColorAfterFade;
};
DESCRIBE(KTEMixerCup, isBrownFloured, isOrangeFloured, isYellowFloured, isEgged, isMilked, flourColor, eggColor,
         milkColor, liquid, sock, milkInAnyCase)
    .ContentOnly({"milkInAnyCase"});

}  // namespace
