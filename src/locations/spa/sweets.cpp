#include "behaviours/animation/run_animation.h"
#include "behaviours/food/food_item.h"
#include "behaviours/toolkit/beckon.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/hovering.h"
#include "core/objects/spawners.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"

// Machines that make sweets.
namespace {

constexpr int kEmptyCone = 2;  // the state of a cone without ice

// An ice cream machine. Three buttons mix a colour. The lever pours three scoops of it into the cone below the spout.
class KTCStoresIcecreamMachine : public KTInteractive {
    COMPONENT(KTCStoresIcecreamMachine, KTInteractive)
    enum class CreamColor : int32_t { BLUE, RED, ORANGE, PURPLE, GREEN, YELLOW, RAINBOW, NONE };
    struct IceCreamType {
        RECORD(IceCreamType)
        CreamColor icecreamColor{};
        List<Ref<Sprite>> sprites;  // of the scoops, the lowest one first
    };
    Event<> OnIceCreamMade;

    List<IceCreamType> icecreamTypes;
    Ref<KTSocket> coneSocket;
    RComponent liquidAnim;  // the stream, with the states "Flowing" and "Default"
    RGameObject machineOn, machineOff, blueOn, blueOff, yellowOn, yellowOff, redOn, redOff;
    List<Ref<Sprite>> liquidSprites;
    Ref<KTClickableObject> blueClick, yellowClick, redClick;
    CreamColor currentColor{};
    bool blue = false, yellow = false, red = false;  // the buttons that are pressed
    Ref<AudioClip> onSound;
    Vector3 liquidPlace{0, -0.247f, 0};  // where the stream is put back after each cone

    void WhenLoaded() override {
        if (blueClick) Listen(blueClick->OnPointerDown, &Self::BlueClick_OnPointerDown);
        if (yellowClick) Listen(yellowClick->OnPointerDown, &Self::YellowClick_OnPointerDown);
        if (redClick) Listen(redClick->OnPointerDown, &Self::RedClick_OnPointerDown);
        ShowOnOrOff(bool(pouring), machineOn, machineOff);
        ShowButtons();
        if (blue || yellow || red) ComputeColor();  // before the first press, the colour is that of the content
    }

    void OnPointerDown(Vector2) override {
        coneBelowSpout = coneSocket ? GetWithin<KTEFoodItem>(coneSocket->FirstPresent()) : nullptr;
        if (pouring || !coneBelowSpout || coneBelowSpout->currentState != kEmptyCone ||
            currentColor == CreamColor::NONE)
            return;
        pouring.Begin(this, 2.7f, &Self::HandleMade);
        pouring.lock.CloseAll(coneBelowSpout);
        ShowOnOrOff(true, machineOn, machineOff);
        if (auto stream = liquidAnim.GetTarget<Animator>()) stream->Play("Flowing");
        PlaySoundHere(onSound);
        StartRoutine(LiquidAnimation());
        StartRoutine(MakeIceCream());
    }

  private:
    static constexpr int kScoops = 3;

    void BlueClick_OnPointerDown() { ToggleButton(blue); }
    void YellowClick_OnPointerDown() { ToggleButton(yellow); }
    void RedClick_OnPointerDown() { ToggleButton(red); }
    void ToggleButton(bool& button) {
        if (pouring) return;
        button = !button;
        ShowButtons();
        ComputeColor();
    }

    void ComputeColor() {
        using enum CreamColor;
        static const std::pair<CreamColor, Color32> kMixed[2][2][2] = {
            // with red, with yellow, with blue
            {{{NONE, {0, 0, 0, 255}}, {BLUE, {25, 171, 255, 255}}},
             {{YELLOW, {255, 241, 25, 255}}, {GREEN, {51, 255, 75, 255}}}},
            {{{RED, {255, 0, 0, 255}}, {PURPLE, {209, 27, 75, 255}}},
             {{ORANGE, {255, 152, 0, 255}}, {RAINBOW, {255, 255, 255, 255}}}}};
        auto& [mixed, streamColor] = kMixed[red][yellow][blue];
        currentColor = mixed;
        if (auto stream = liquidAnim.GetTarget<SpriteRenderer>()) stream->SetColor(streamColor);
    }

    void ShowButtons() {
        ShowOnOrOff(blue, blueOn, blueOff);
        ShowOnOrOff(yellow, yellowOn, yellowOff);
        ShowOnOrOff(red, redOn, redOff);
    }

    Routine LiquidAnimation() {
        constexpr int kRounds = 2, kPictures = 3;
        auto stream = liquidAnim.GetTarget<SpriteRenderer>();
        for (int i = 0; i < kRounds * kPictures && stream && !liquidSprites.empty(); ++i) {
            stream->SetSprite(liquidSprites[Wrap(i % kPictures, liquidSprites.size())]);
            co_await Seconds(0.4f);
        }
    }

    Routine MakeIceCream() {
        for (int i = 0; i < kScoops; ++i) {
            co_await Seconds(0.8f);
            AddScoop();
        }
        StopStream();
    }

    void StopStream() {
        if (auto stream = liquidAnim.GetTarget<Animator>()) stream->Play("Default");
        auto stream = liquidAnim.GetTarget<Transform>();
        if (!stream) return;
        stream->SetLocalPosition(liquidPlace);
        stream->SetLocalScale({1, 0, 1});
    }

    void AddScoop() {
        auto type = std::ranges::find(icecreamTypes, currentColor, &IceCreamType::icecreamColor);
        if (type != icecreamTypes.end()) typeNum = int(type - icecreamTypes.begin());
        if (!coneBelowSpout || coneBelowSpout->currentState >= kEmptyCone + kScoops || icecreamTypes.empty()) return;
        int scoop = ++coneBelowSpout->currentState;
        auto& look = icecreamTypes[typeNum].sprites[scoop - kEmptyCone - 1];
        coneBelowSpout->foodGameObjects[scoop]->Get<SpriteRenderer>()->SetSprite(look);
        coneBelowSpout->UpdateSprite();
    }

    void HandleMade() {
        StopAllRoutines();
        for (int i = 0; i < kScoops; ++i) AddScoop();  // adds the missing scoops, if a save has cut the work short
        StopStream();
        ShowOnOrOff(false, machineOn, machineOff);
        MakeTouchable(coneBelowSpout);
        OnIceCreamMade();
    }

    Ref<KTEFoodItem> coneBelowSpout;
    int typeNum = 0;  // the last poured of icecreamTypes, which also serves for colours that have no type
    TimedWork pouring;
};
OPEN_ENUM(KTCStoresIcecreamMachine::CreamColor)
DESCRIBE(KTCStoresIcecreamMachine::IceCreamType, icecreamColor, sprites);
DESCRIBE(KTCStoresIcecreamMachine, icecreamTypes, coneSocket, liquidAnim, machineOn, machineOff, blueOn, blueOff,
         yellowOn, yellowOff, redOn, redOff, liquidSprites, blueClick, yellowClick, redClick, currentColor, blue,
         yellow, red, onSound, liquidPlace)
    .ContentOnly({"liquidPlace"});

// Works beside a spawner of cones. All new cones are empty.
class KTCStoresConeSpawnerHelper : public KTBehaviour {
    COMPONENT(KTCStoresConeSpawnerHelper, KTBehaviour)
    void Start() override { Listen(Get<KTClickSpawner>()->OnDraggableSpawned, &Self::HandleOnDraggableSpawned); }

  private:
    void HandleOnDraggableSpawned(KTDraggableObject* cone) {
        auto food = cone->Within<KTEFoodItem>();
        if (!food) return;
        food->currentState = kEmptyCone;
        food->UpdateSprite();
    }
};
DESCRIBE(KTCStoresConeSpawnerHelper);

// A cotton candy machine. While it is on, a stick gets candy if it is dropped in the bowl or held there for a second.
// As a hint, the switch moves when a stick comes while the machine is off, and the sticks move while it spins unused.
class KTCStoresCottonCandyMachine : public SwitchedProp {
    COMPONENT(KTCStoresCottonCandyMachine, SwitchedProp)
    Event<> OnCottonCandyMade;

    Ref<KTHovering> hoverArea;
    RGameObject indicatorOn, indicatorOff;
    RGameObject switcher;   // upside down while it is on
    RGameObject candyAnim;  // the sugar in the bowl
    Ref<AudioClip> loop;
    List<RGameObject> sticks;
    bool turnsCandy = true;  // the candy is drawn lying on its side

    void Start() override {
        whileOn.sound = LoopSound(loop);
        Super::Start();
    }

    void WhenLoaded() override {
        if (hoverArea) {
            hoverArea->SetCollider(true);  // in older saves it is off while the machine is off
            Listen(hoverArea->OnDraggableEnterRegion, &Self::HoverArea_OnDraggableEnterRegion);
            Listen(hoverArea->OnDraggableLeaveRegion, &Self::HoverArea_OnDraggableLeaveRegion);
            Listen(hoverArea->OnDraggableDropOverRegion, &Self::HandleStickDropped);
        }
    }

    void Switch(bool on) override {
        Super::Switch(on);
        ShowOnOrOff(on, indicatorOn, indicatorOff);
        if (auto knob = GetFrom<SpriteRenderer>(switcher.Target())) knob->SetFlip(knob->FlipX(), on);
        SetShown(candyAnim, on);
        RunAnimation(GetFrom<KTEObjectAnimation>(candyAnim.Target()), on);
        CancelAfter(&Self::BeckonWithSticks);
        if (!on) return;  // a stick that came before still gets its candy
        Postpone(1, &Self::MakeCottonCandy);
        After(kPatience, &Self::BeckonWithSticks);
    }

  private:
    static constexpr float kPatience = 3;  // seconds
    void BeckonWithSticks() {
        for (auto& jar : sticks) Beckon(jar.Target());
        After(kPatience, &Self::BeckonWithSticks);
    }

    static bool IsCandyStick(const Object* thing) { return NameContains(thing, "88_food_cotton", Letters::AnyCase); }
    static Ref<KTEFoodItem> CandyOn(KTDraggableObject* stick) {
        return IsCandyStick(stick) ? stick->Get<KTEFoodItem>() : nullptr;
    }

    void HoverArea_OnDraggableEnterRegion(KTDraggableObject* stick) {
        if (!IsCandyStick(stick)) return;
        candyStick = CandyOn(stick);
        if (!isOn) {
            Beckon(switcher.Target());
            return;
        }
        Postpone(1, &Self::MakeCottonCandy);
    }

    void HandleStickDropped(KTDraggableObject* stick) {
        candyStick = CandyOn(stick);
        if (isOn) MakeCottonCandy();
        candyStick = nullptr;
    }

    void HoverArea_OnDraggableLeaveRegion(KTDraggableObject* stick) {
        if (candyStick && candyStick->gameObject == stick->gameObject) candyStick = nullptr;
    }

    void MakeCottonCandy() {
        if (!candyStick || candyStick->currentState != 0) return;
        CancelAfter(&Self::BeckonWithSticks);  // no more hints: somebody knows how it works
        candyStick->currentState = candyStick->StateCount() - 1;
        candyStick->UpdateSprite();
        auto candy = candyStick->Get<KTDraggableObject>();
        if (turnsCandy) candy->Sprites()->SetLocalRotation(-90);
        candy->Physics()->UpdateColliders();
        OnCottonCandyMade();
    }

    Ref<KTEFoodItem> candyStick;  // in the bowl
};
DESCRIBE(KTCStoresCottonCandyMachine, hoverArea, indicatorOn, indicatorOff, switcher, candyAnim, loop, isOn, sticks,
         turnsCandy)
    .ContentOnly({"sticks", "turnsCandy"});

// A wall of sweets with a valve. A tap lets a sweet slide down the chute. The next one comes only after it was taken.
class KTCStoresCandyWall : public KTInteractive {
    COMPONENT(KTCStoresCandyWall, KTInteractive)
    RGameObject valve;
    Ref<KTClickSpawner> candySpawner;

    void Start() override { Listen(candySpawner->OnDraggableSpawned, &Self::CandySpawner_OnDraggableSpawned); }
    void OnPointerDown(Vector2) override {
        auto& chute = candySpawner->spawnTarget;
        if (chute->ChildCount()) return;
        chute->SetLocalPosition({});
        candySpawner->GenerateNewItem();
    }

  private:
    void CandySpawner_OnDraggableSpawned() {
        Tween::MoveTo(candySpawner->spawnTarget, OnlyY(-0.35f), 0.5f).Local().Ease(Ease::Linear);
        if (!valve.Target()) return;
        valveAngle = (turning ? valveAngle : valve.Target()->transform->LocalEuler().z) + 180;
        turning = Tween::RotateTo(valve.Target(), valveAngle, 0.5f).Local().FullWay().Ease(Ease::Linear);
    }

    Tween turning;
    float valveAngle = 0;  // at the end of its turn
};
DESCRIBE(KTCStoresCandyWall, valve, candySpawner);

EVENTS(KTCStoresCottonCandyMachine, OnCottonCandyMade);
EVENTS(KTCStoresIcecreamMachine, OnIceCreamMade);

}  // namespace
