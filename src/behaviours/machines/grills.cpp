#include "behaviours/food/food_item.h"
#include "behaviours/food/frying.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/basics/waits.h"

namespace {

// The base of grills. While a grill is on, its coals glow one after the other. When it is switched off, they all flare
// up and go out.
class Grill : public SwitchedProp {
    COMPONENT(Grill, SwitchedProp)
    Ref<AudioClip> loopSound;

    void Switch(bool on) override {
        Super::Switch(on);
        StopAllRoutines();
        if (on)
            StartRoutine(Glow());
        else
            for (auto& coal : coalsInGlowOrder) StartRoutine(Fade(coal, 2, 0));
    }

  protected:
    Grill() = default;
    List<Ref<SpriteRenderer>> coalsInGlowOrder;

  private:
    static constexpr float kSeconds = 4;  // from one coal to the next

    Routine Glow() {
        for (size_t i = 0; !coalsInGlowOrder.empty(); i = Wrap(i + 1, coalsInGlowOrder.size())) {
            auto coal = coalsInGlowOrder[i];
            StartRoutine(Fade(coal, 0, kSeconds));
            co_await Seconds(kSeconds);
            StartRoutine(Fade(coal, kSeconds, 0));
        }
    }

    // The alpha changes by 1 a second. Above 1 the coal looks the same, so it glows longer.
    Routine Fade(Ref<SpriteRenderer> coal, float from, float to) {
        for (float alpha = from; coal; alpha = MoveTowards(alpha, to, Time::Delta())) {
            coal->SetColor({1, 1, 1, Clamp01(alpha)});
            if (alpha == to) break;
            co_await NextFrame();
        }
    }
};
DESCRIBE(Grill);
METHOD_AS(Grill, TurnOnTheHeat, [](Grill& grill, bool on) { grill.Switch(on); });

// A grill that cooks nothing.
class KTCGrill : public Grill {
    COMPONENT(KTCGrill, Grill)
    RComponent rClickable, rPsInst;  // its switch and its heat
    List<RComponent> coals;

    void Start() override {
        for (auto& coal : coals) coalsInGlowOrder.push_back(coal.GetTarget<SpriteRenderer>());
        whileOn = {.sound = LoopSound(loopSound), .effect = rPsInst.GetTarget<KTEInstantiateParticleSystem>()};
        pressed = rClickable.GetTarget<KTClickableObject>();
        Super::Start();
    }
};
DESCRIBE(KTCGrill, isOn, rClickable, rPsInst, coals, loopSound);
METHOD_AS(KTCGrill, TurnOnTheHeat, [](KTCGrill& grill, bool on) { grill.Switch(on); });

// The base of grills that cook. While the grill is on, each piece of food is cooked after its own time. When something
// else is put there, the grill throws everything off.
class CookingGrill : public Grill {
    COMPONENT(CookingGrill, Grill)
    float cookingSpeed = 10;  // seconds
    bool cooksAll = true;  // false: food that lies there before the grill is on stays raw, except for the first piece

    void Switch(bool on) override {
        Super::Switch(on);
        if (!on || !socket) return;
        for (auto& food : socket->DraggablesList()) {
            StartRoutine(Cook(food));
            if (!cooksAll) break;
        }
    }

  protected:
    CookingGrill() = default;
    void UseGrate(Ref<KTSocket> grate) {
        socket = std::move(grate);
        if (socket) Listen(socket->OnReceivedObject, &Self::HandleOnReceivedObject);
        Super::Start();
    }

    Ref<KTSocket> socket;

  private:
    void HandleOnReceivedObject(KTDraggableObject* thing) {
        if (!thing->Get<KTEFoodItem>()) {
            LogInfo("I wouldn't recommend eating this :(", this);
            socket->DiscardAll();
        } else if (isOn) {
            StartRoutine(Cook(thing));
        }
    }

    Routine Cook(Ref<KTDraggableObject> food) {
        auto isGone = [this, food] { return !food || !socket->Contains(food); };
        co_await Until([food, isGone] { return isGone() || !food->IsGrowingBack(); });
        co_await KTWaitForSeconds(cookingSpeed, isGone);
        if (!isGone()) Bake(food->gameObject);
    }
};
DESCRIBE(CookingGrill);

// A barbecue on legs: its coals lie below the first child of its body.
class KTCBarbecueGrill : public CookingGrill {
    COMPONENT(KTCBarbecueGrill, CookingGrill)
    RGameObject barbecueGrillGo;  // the body

    void Start() override {
        Ref<GameObject> body = barbecueGrillGo.Target();
        auto* coals = body->transform->Child(0)->gameObject;
        for (auto* coal : coals->AllWithin<SpriteRenderer>()) coalsInGlowOrder.push_back(coal);
        whileOn = {.sound = LoopSound(loopSound), .effect = body->Within<KTEInstantiateParticleSystem>()};
        pressed = body->Get<KTClickableObject>();
        UseGrate(Get<KTSocket>());
    }
};
DESCRIBE(KTCBarbecueGrill, isOn, cookingSpeed, loopSound, barbecueGrillGo);
METHOD_AS(KTCBarbecueGrill, FireUpGrill, [](KTCBarbecueGrill& grill, bool on) { grill.Switch(on); });

// A small grill for a table. It is switched when the finger lifts.
class KTCBbq : public CookingGrill {
    COMPONENT(KTCBbq, CookingGrill)
    RComponent rSocket;
    List<Ref<SpriteRenderer>> coals;

    KTCBbq() {
        cookingSpeed = 6;
        cooksAll = false;
    }

    void Start() override {
        coalsInGlowOrder = coals;
        whileOn = {.sound = LoopSound(loopSound), .effect = Within<KTEInstantiateParticleSystem>()};
        pressed = Within<KTClickableObject>();
        if (pressed) Listen(pressed->OnPointerUp, &Self::HandleClick);
        UseGrate(rSocket.GetTarget<KTSocket>());
    }

    void BeforeSave() override {  // after a restart the grill is cold, so what cooks on it is done
        if (isOn && socket) Bake(socket->gameObject);
    }

  protected:
    void HandleTap() override {}

  private:
    void HandleClick() {
        Switch(!isOn);
        if (!isOn)
            LogInfo("Light those coals!", this);
        else if (!socket || socket->Count() == 0)
            LogInfo("Put something on the grill!", this);
    }
};
DESCRIBE(KTCBbq, cookingSpeed, cooksAll, isOn, rSocket, coals, loopSound).NotSaved();
METHOD_AS(KTCBbq, TurnOnTheHeat, [](KTCBbq& grill, bool on) { grill.Switch(on); });

// A large grill that takes only food.
class KTCFireStationBBQ : public KTCBbq {
    COMPONENT(KTCFireStationBBQ, KTCBbq)
    void Start() override {
        Super::Start();
        if (socket) socket->draggableIgnoreInterogations.Add(this, &Self::IgnoreFood);
    }

  private:
    bool IgnoreFood(KTDraggableObject* thing) { return !thing->Get<KTEFoodItem>(); }
};
DESCRIBE(KTCFireStationBBQ, cookingSpeed, cooksAll, isOn, rSocket, coals, loopSound).NotSaved().Ignores({"smoke"});

}  // namespace
