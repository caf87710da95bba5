#include "behaviours/food/food_item.h"
#include "engine/machine/state_machine.h"

namespace {

// A mixing cup. An egg, one kind of flour and milk make a batter in it. Held over a baking place, the batter becomes a
// muffin there.
class KTEMixerCup : public KTInteractive {
    COMPONENT(KTEMixerCup, KTInteractive)
    bool isBrownFloured = false, isOrangeFloured = false, isYellowFloured = false, isEgged = false, isMilked = false;
    Color flourColor, eggColor, milkColor;  // of the batter, after each
    Ref<SpriteRenderer> liquid;
    SensitiveType sock;  // of the baking place

    void Start() override {
        auto socket = Below<KTSocket>();
        socket->draggableIgnoreInterogations.Add(this, &Self::ValidateDraggable);
        Listen(socket->OnDraggableHoldOverMe, &Self::HeldOver);
        Listen(socket->OnReceivedObject, &Self::Received);
        Listen(Draggable()->OnDestroyEvent, &Self::Empty);
    }

    void BeforeSave() override {
        if (!fading) return;
        fading.Stop();
        liquid->SetColor(batter);
    }

    void OnOverSocketHold(Object*, KTSocket* socket) override {
        auto bakingPlace = socket->socketTag == sock ? socket->Above<StateMachineFSM>() : nullptr;
        const bool isBatter = IsFloured() && isEgged && isMilked;
        if (!bakingPlace || !isBatter || !WasHeldFor(Draggable(), 0.5f * Food::kSocketSecond)) return;
        const int muffin = MuffinOfThisFlour();
        Empty();
        bakingPlace->SendEvent("OnTrigger");
        bakingPlace->Set<FsmInt>("spawnInt", muffin);
    }

  private:
    void Empty() {
        StopAllRoutines();
        liquid->SetColor({1, 1, 1, 0});
        isBrownFloured = isOrangeFloured = isYellowFloured = isEgged = isMilked = false;
    }

    bool IsFloured() const { return isBrownFloured || isOrangeFloured || isYellowFloured; }
    int MuffinOfThisFlour() const {  // its number in the state machine of the baking place
        if (isBrownFloured) return 0;
        return isOrangeFloured ? 1 : 2;
    }

    bool ValidateDraggable(KTDraggableObject* draggable, Vector2) {
        return (isEgged && NameContains(draggable, "Egg")) || (IsFloured() && NameContains(draggable, "Flour_"));
    }

    void HeldOver(Object* sender, KTDraggableObject* draggable, Vector2) {
        if (isMilked || !NameContains(draggable, "milk", Letters::AnyCase)) return;
        if (As<KTSocket>(sender)->GetHoverTime(draggable) < 0.5f * Food::kSocketSecond) return;
        isMilked = true;
        Fade(milkColor);
    }

    void Received(Object*, KTDraggableObject* draggable) {
        bool isEgg = NameContains(draggable, "Egg");
        if (!isEgg && !NameContains(draggable, "Flour_")) return;
        if (isEgg) {
            isEgged = true;
        } else {
            isBrownFloured = NameContains(draggable, "Brown");
            isOrangeFloured = !isBrownFloured && NameContains(draggable, "Orange");
            isYellowFloured = !isBrownFloured && !isOrangeFloured;
        }
        draggable->DestroyMe();
        Fade(isEgg ? eggColor : flourColor);
    }

    void Fade(Color to) {
        liquid->SetEnabled(true);
        fading.Stop();
        batter = to;
        fading = StartRoutine(
            Over(1, [this, from = liquid->GetColor(), to](float part) { liquid->SetColor(Lerp(from, to, part)); }));
    }

    RoutineHandle fading;
    Color batter;  // the batter's colour after the fade
};
DESCRIBE(KTEMixerCup, isBrownFloured, isOrangeFloured, isYellowFloured, isEgged, isMilked, flourColor, eggColor,
         milkColor, liquid, sock);

}  // namespace
