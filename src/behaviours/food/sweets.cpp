/*
 * Runs three sweets: a popcorn box, an ice cream cone and a mixing cup for muffins. The box keeps
 * one level, from which the height of the popcorn and the stock of its three spawners follow. The
 * cone shows one of two kinds of ice, and sends each bite to the ice before the cone. The cup
 * collects ingredients as flags, and hands the kind of flour to the state machine of a baking
 * place. Each of them empties itself when its object is destroyed, so that it grows back fresh.
 */
#include "behaviours/food/plate.h"
#include "behaviours/food/popcorn_box.h"
#include "core/objects/hovering.h"
#include "engine/machine/state_machine.h"

// ------------------------------------------------------------------------------------------------------------ popcorn

DESCRIBE(KTEPopcornBox, popcorn, currLevel, popcornSpawnerBlue, popcornSpawnerYellow, popcornSpawnerRed,
         selectedPopcorn);
METHODS(KTEPopcornBox, popcornState, Open);

void KTEPopcornBox::Start() {
    for (auto& spawner : {popcornSpawnerBlue, popcornSpawnerYellow, popcornSpawnerRed})
        Listen(spawner->OnDraggableSpawned, &Self::PieceTaken);
    Listen(Get<KTDraggableObject>()->OnDestroyEvent, &Self::HandleBoxDestroy);
    popcornState(currLevel);
    // Open doesn't look at the level. In an empty box it would turn on a collider that
    // popcornState(0) has just turned off.
    if (currLevel > 0) Open(selectedPopcorn);  // an update of a saved town closes it
}

// Sets the level, and ignores one outside 0 to 5. The popcorn rises by 0.05 a level, so level 3
// puts it at 0.133 + 0.15 = 0.283. All three spawners get the same stock, whichever of them is
// open. Level 0 turns their colliders off, and a higher level doesn't turn them on again: that is
// left to Open.
void KTEPopcornBox::popcornState(int level) {
    if (level > 5 || level < 0) return;
    // While the box grows back, the level may fall but not rise, so HandleBoxDestroy can still
    // empty it then.
    if (level > currLevel && IsGrowingBack()) return;
    currLevel = level;
    auto place = popcorn->transform->LocalPosition();
    popcorn->transform->SetLocalPosition({place.x, 0.133f + 0.05f * float(level), place.z});
    for (auto& spawner : {popcornSpawnerBlue, popcornSpawnerYellow, popcornSpawnerRed}) {
        spawner->itemsLeft = int16_t(level);
        if (level == 0) spawner->SetCollider(false);
    }
}

// Turns on the collider of one spawner and turns off the other two, so pieces of only one colour
// can be taken.
void KTEPopcornBox::Open(whatPopCornIsSelected kind) {
    if (IsGrowingBack()) return;
    selectedPopcorn = kind;
    popcornSpawnerBlue->SetCollider(kind == whatPopCornIsSelected::blue);
    popcornSpawnerRed->SetCollider(kind == whatPopCornIsSelected::red);
    popcornSpawnerYellow->SetCollider(kind == whatPopCornIsSelected::yellow);
}

bool KTEPopcornBox::IsGrowingBack() const { return Get<KTDraggableObject>()->IsGrowingBack(); }
void KTEPopcornBox::PieceTaken(Object*, KTDraggableObject*) { popcornState(currLevel - 1); }
void KTEPopcornBox::HandleBoxDestroy(Object*) { popcornState(0); }

namespace {

// ---------------------------------------------------------------------------------------------------------- ice cream

// An ice cream cone, with scoops from a spoon or with ice from a machine. The ice is eaten before the cone.
class KTEIcecreamHandler : public Meal {
    COMPONENT(KTEIcecreamHandler, Meal)
    float scoopDelay = 1;  // seconds that a spoon is held over it
    Ref<KTEFoodItem> coneFoodItem, scoopsIcecreamFoodItem, spritesIcecreamFoodItem;  // an empty cone has no active ice

    void Start() override {
        top = Below<KTHovering>();
        if (!coneFoodItem || !scoopsIcecreamFoodItem || !spritesIcecreamFoodItem || !top) {
            LogError(Describe() + " needs a cone, both kinds of ice and a KTHovering");
            return;
        }
        for (auto& ice : {scoopsIcecreamFoodItem, spritesIcecreamFoodItem}) Listen(ice->OnConsumed, &Self::IceConsumed);
        Listen(coneFoodItem->OnConsumed, &Self::ConeConsumed);
        Listen(top->OnDraggableHoldHover, &Self::HeldOver);
        Listen(top->OnDraggableDropOverRegion, &Self::AddScoop);
        Listen(Draggable()->OnDestroyEvent, &Self::Reset);
    }

    void OnOverSocketRecieve(Object*, KTSocket* socket) override {
        if (socket->socketTag == Food::kTrash) HideIce();
    }

    // Puts machine ice on the cone, unless scoops are there. Ice of this kind that is half eaten
    // is filled up again to its last state, and takes the new colour.
    void FillIcecream(Color color) {
        auto& ice = spritesIcecreamFoodItem;
        if (coneFoodItem->currentState != 1 || IsShown(scoopsIcecreamFoodItem)) return;
        Show(ice, true);
        ice->Below<SpriteRenderer>()->SetColor(color);
        // Taste uses this colour for the particles, so it has to follow the ice.
        ice->eatParticleColor = color;
        ice->currentState = ice->States() - 1;
        ice->UpdateSprite();
    }

  protected:
    float BiteTime() const override { return Eaten()->consumeDelay; }
    void Taste(KTHovering* mouth) override {
        auto& eaten = Eaten();
        if (eaten->currentState < 0) return;
        KTEFoodParticle::ShowAt(mouth, eaten->eatParticleColor);
        eaten->ConsumeFood();
    }

  private:
    // The order matters: while ice is shown, it takes the bites. Once IceConsumed has hidden it,
    // the next bite goes to the cone.
    const Ref<KTEFoodItem>& Eaten() const {
        return IsShown(scoopsIcecreamFoodItem)    ? scoopsIcecreamFoodItem
               : IsShown(spritesIcecreamFoodItem) ? spritesIcecreamFoodItem
                                                  : coneFoodItem;
    }

    static bool IsShown(const Ref<KTEFoodItem>& ice) { return ice->Active(); }
    static void Show(const Ref<KTEFoodItem>& ice, bool on) { ice->SetActive(on); }
    void IceConsumed(Object* sender) { As<KTEFoodItem>(sender)->SetActive(false); }
    void HideIce() {
        Show(scoopsIcecreamFoodItem, false);
        Show(spritesIcecreamFoodItem, false);
    }

    void ConeConsumed(Object*) { Draggable()->DestroyMe(); }
    void Reset(Object*) {  // a new cone grows back
        HideIce();
        coneFoodItem->Reset();
    }

    // A spoon has to hover longer than scoopDelay, while letting go of it over the cone calls
    // AddScoop without a wait.
    void HeldOver(Object* sender, KTDraggableObject* draggable, Vector2 position) {
        if (top->GetHoverTime(draggable) > scoopDelay) AddScoop(sender, draggable, position);
    }

    // Moves the ice from a full ice cream spoon to the cone. Scoops and machine ice exclude each
    // other, here and in FillIcecream.
    void AddScoop(Object*, KTDraggableObject* draggable, Vector2) {
        auto spoon = draggable->Get<KTESilverware>();
        auto& ice = scoopsIcecreamFoodItem;
        if (!spoon || spoon->isEmpty() || !NameContains(spoon, "spoon_icecream")) return;
        if (IsShown(spritesIcecreamFoodItem) || coneFoodItem->currentState != 1) return;
        // The last state is the highest that fits. With three states, scoops land on 0, 1 and 2,
        // and a fourth is refused and stays on the spoon.
        if (IsShown(ice) && ice->currentState >= ice->States() - 1) return;
        draggable->ResetHoverTime();
        if (!IsShown(ice)) {
            Show(ice, true);
            // The increment below turns this into 0, the first scoop, whatever state the ice was
            // left in when it was hidden.
            ice->currentState = -1;
        }
        ++ice->currentState;
        ice->UpdateSprite();
        // Only the new scoop is coloured, so those below it keep their own flavours.
        ice->foodGameObjects.at(size_t(ice->currentState))
            ->Below<SpriteRenderer>()
            ->SetColor(spoon->foodSprite->GetColor());
        spoon->foodSprite->SetSprite(nullptr);
        StartRoutine(YFlipSpoon(spoon->Below<SpriteRenderer>()));
    }

    Routine YFlipSpoon(Ref<SpriteRenderer> spoon) {
        spoon->SetFlip(spoon->FlipX(), true);
        co_await Seconds(0.5f);
        // The spoon may be gone after the half second, so it is tested again.
        if (spoon) spoon->SetFlip(spoon->FlipX(), false);
    }

    Ref<KTHovering> top;
};
DESCRIBE(KTEIcecreamHandler, scoopDelay, coneFoodItem, scoopsIcecreamFoodItem, spritesIcecreamFoodItem)
.NotSaved();
METHODS(KTEIcecreamHandler, FillIcecream);

// ------------------------------------------------------------------------------------------------------------- muffin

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

    // The running fade isn't among the saved fields, so a half mixed colour would stay after
    // loading. This jumps to the final one.
    void BeforeSave() override {
        if (fading) {
            fading.Stop();
            liquid->SetColor(batter);
        }
    }

    void OnOverSocketHold(Object*, KTSocket* socket) override {
        auto machine = socket->socketTag == sock ? socket->Above<StateMachineFSM>() : nullptr;
        // The number for the baking place: brown is 0, orange 1, yellow 2, and -1 means that there
        // is no flour yet. It has to be read before Empty clears the flags.
        int flour = isBrownFloured ? 0 : isOrangeFloured ? 1 : isYellowFloured ? 2 : -1;
        if (!machine || flour < 0 || !isEgged || !isMilked || !WasHeldFor(Draggable(), 0.5f * Food::kSocketSecond))
            return;
        Empty();
        machine->SendEvent("OnTrigger");
        machine->Set<FsmInt>("spawnInt", flour);
    }

  private:
    void Empty() {
        // A fade that is still running would paint the liquid again after it was made transparent.
        StopAllRoutines();
        liquid->SetColor({1, 1, 1, 0});
        isBrownFloured = isOrangeFloured = isYellowFloured = isEgged = isMilked = false;
    }

    bool IsFloured() const { return isBrownFloured || isOrangeFloured || isYellowFloured; }
    // True makes the socket ignore the thing: a second egg, or more flour of whatever kind once
    // some is in. Egg and flour can come in either order.
    bool ValidateDraggable(KTDraggableObject* draggable, Vector2) {
        return (isEgged && NameContains(draggable, "Egg")) || (IsFloured() && NameContains(draggable, "Flour_"));
    }

    // Milk is poured by holding it over the cup, so its carton isn't used up. It counts once, and
    // may come before the egg and the flour.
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
            // Flour that is neither brown nor orange counts as yellow, so exactly one of the three
            // flags is set.
            isYellowFloured = !isBrownFloured && !isOrangeFloured;
        }
        draggable->DestroyMe();
        Fade(isEgg ? eggColor : flourColor);
    }

    // Starts from the colour shown now. If milk comes while the egg's fade is half done, the
    // liquid goes on from that mix without a jump. The old fade is stopped first, or both would
    // write the colour.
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
