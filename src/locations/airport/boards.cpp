#include <numeric>

#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/while_shown.h"
#include "core/basics/touch_lock.h"
#include "core/game/utilities.h"
#include "engine/animate/tween.h"
#include "engine/draw/written.h"
#include "engine/math/random.h"

// Boards, clocks and screens on the airport's walls. Their times, flights and figures are all invented.
namespace {

// Different numbers from 0 to limit - 1, in random order: count of them, or all if there are fewer.
List<int> RandomNumbers(int count, int limit) {
    List<int> numbers(static_cast<size_t>(std::max(limit, 0)));
    std::iota(numbers.begin(), numbers.end(), 0);
    KTUtilities::Shuffle(numbers);
    numbers.resize(size_t(std::min(count, limit)));
    return numbers;
}

// The departure board. A tap turns all its rows over; then they show new times, flights and flags.
class KTCAirportDepartureBoard : public KTInteractive {
    COMPONENT(KTCAirportDepartureBoard, KTInteractive)
    List<Ref<GameObject>> objectsToRoll;  // the rows
    List<Ref<IText>> timesText, namesText;
    List<Ref<Sprite>> flags;
    List<Ref<SpriteRenderer>> flagRenderers;

    void Start() override {
        std::erase(objectsToRoll, nullptr);
        std::erase(flagRenderers, nullptr);
        StartRoutine(Turn());
    }

    void OnPointerDown(Vector2) override {
        if (!lock) StartRoutine(Turn());
    }

  private:
    static constexpr float kTurn = 0.5f;

    Routine Turn() {
        lock.Close(this);
        for (auto& row : objectsToRoll) Tween::RotateTo(row, {-90, 0, 0}, kTurn).Local();
        co_await Seconds(kTurn);
        ChangeLettersVoid();
        for (auto& row : objectsToRoll) Tween::RotateTo(row, {0, 0, 0}, kTurn).Local();
        OpenFor(lock, this);
    }

    static std::string TwoDigits(int number) { return std::string(number < 10, '0') + std::to_string(number); }
    static std::string RandomFlight() {
        std::string name;
        for (int letters = 1 + Random::Index(2); letters; --letters) name += char('A' + Random::Index(26));
        name += ' ';
        for (int digits = 2 + Random::Index(2); digits; --digits) name += char('0' + Random::Index(10));
        return name;
    }

    void ChangeLettersVoid() {
        for (auto& time : timesText)
            if (time) time->SetText(TwoDigits(1 + Random::Index(22)) + ":" + TwoDigits(Random::Index(59)));
        for (auto& name : namesText)
            if (name) name->SetText(RandomFlight());
        auto chosen = RandomNumbers(int(flagRenderers.size()), int(flags.size()));
        for (size_t i = 0; i < chosen.size(); ++i) flagRenderers[i]->SetSprite(flags[chosen[i]]);
    }

    TouchLock lock;
};
DESCRIBE(KTCAirportDepartureBoard, objectsToRoll, timesText, namesText, flags, flagRenderers).NotSaved();

// A clock that doesn't show the real time: every tap moves its hands on. The hands are its first two children.
class KTCAirportClocks : public KTInteractive {
    COMPONENT(KTCAirportClocks, KTInteractive)
    void Start() override { TurnHands(); }
    void OnPointerDown(Vector2) override { TurnHands(); }

  private:
    void TurnHands() {
        for (int hand : {0, 1}) Tween::RotateBy(transform->Child(hand), -Random::Range(0.f, 1.f)).Ease(Ease::InOutSine);
    }
};
DESCRIBE(KTCAirportClocks).NotSaved();

// The only hand of a small clock. It moves on by itself every few seconds.
class KTCAirportMiniClock : public WhileShown {
    COMPONENT(KTCAirportMiniClock, WhileShown)
  private:
    Routine Play() override {
        for (;;) {
            float turn = Random::Range(0.f, 1.f);
            Tween::RotateBy(this, -turn, turn).Ease(Ease::InOutSine);
            co_await Seconds(5);
        }
    }
};
DESCRIBE(KTCAirportMiniClock).NotSaved();

// A control panel that shows three of many screens. Two arrows change all three screens. The button below a screen
// changes only this screen.
class KTCAirportControlPanel : public KTBehaviour {
    COMPONENT(KTCAirportControlPanel, KTBehaviour)
    Ref<KTClickableObject> arrowLeft, arrowRight, button1, button2, button3;
    List<Ref<GameObject>> screens;
    Ref<Transform> screenPoss;  // its children are the screens' places

    void Start() override {
        std::erase(screens, nullptr);
        if (arrowLeft) Listen(arrowLeft->OnPointerDown, &Self::ClickedLeftArrow);
        if (arrowRight) Listen(arrowRight->OnPointerDown, &Self::ClickedRightArrow);
        if (button1) Listen(button1->OnPointerDown, &Self::ClickedButton0);
        if (button2) Listen(button2->OnPointerDown, &Self::ClickedButton1);
        if (button3) Listen(button3->OnPointerDown, &Self::ClickedButton2);
        PopulateScreens();
    }

  private:
    void ClickedLeftArrow() { ScrollScreens(-1); }
    void ClickedRightArrow() { ScrollScreens(1); }
    void ClickedButton0() { ChangeScreenAt(0); }
    void ClickedButton1() { ChangeScreenAt(1); }
    void ClickedButton2() { ChangeScreenAt(2); }

    int NextScreen(int screen, int steps) const { return Wrap(screen + steps, screens.size()); }
    void ScrollScreens(int steps) {
        if (screens.size() < 3) return;
        for (int& screen : shown) screen = NextScreen(screen, steps);
        PopulateScreens();
    }

    void ChangeScreenAt(int place) {
        if (screens.size() <= 3) return;
        do shown[place] = NextScreen(shown[place], 1);
        while (std::count(std::begin(shown), std::end(shown), shown[place]) > 1);
        PopulateScreens();
    }

    void PopulateScreens() {
        for (auto& screen : screens) screen->SetActive(false);
        for (int place = 0; place < std::min(3, int(screens.size())); ++place) {
            auto& screen = screens[shown[place]];
            screen->SetActive(true);
            if (screenPoss) screen->transform->SetPosition(screenPoss->Child(place)->Position());
        }
    }

    int shown[3] = {0, 1, 2};
};
DESCRIBE(KTCAirportControlPanel, arrowLeft, arrowRight, button1, button2, button3, screens, screenPoss).NotSaved();

// The small lamps of a control panel. Two of them are lit at a time, and every half second two others.
class KTCAirportControlPanelLights : public WhileShown {
    COMPONENT(KTCAirportControlPanelLights, WhileShown)
    bool teleport = false;  // true: light1 and light2 jump between the places; false: each place has its own lamp
    List<Ref<GameObject>> lightPoses;
    Ref<GameObject> light1, light2;

    void Start() override { std::erase(lightPoses, nullptr); }

  private:
    Routine Play() override {
        for (;;) {
            auto chosen = RandomNumbers(2, int(lightPoses.size()));
            if (chosen.size() == 2) ShowLights(chosen);
            co_await Seconds(0.5f);
        }
    }

    void ShowLights(const List<int>& chosen) {
        if (teleport) {
            if (light1) light1->transform->SetPosition(lightPoses[chosen[0]]->transform->Position());
            if (light2) light2->transform->SetPosition(lightPoses[chosen[1]]->transform->Position());
            return;
        }
        for (int i = 0; i < int(lightPoses.size()); ++i) lightPoses[i]->SetActive(i == chosen[0] || i == chosen[1]);
    }
};
DESCRIBE(KTCAirportControlPanelLights, teleport, lightPoses, light1, light2).NotSaved();

}  // namespace
