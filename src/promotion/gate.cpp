/*
 * Shows two random numbers and compares the place of the tapped button, counted from 1, with their
 * sum. A right tap calls OnSolved before Close destroys the object, so listeners run while it
 * still exists.
 */
#include "promotion/gate.h"

#include "core/basics/named_events.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/ui/image.h"

DESCRIBE(ParentalGate, _buttons, _numberTexts, _closeButton, allowedMistakes)
    .NotSaved()
    .NotInContent("the town asks harder sums: UIMathBoard");
EVENTS(ParentalGate, OnSolved);

void ParentalGate::Awake() {
    constexpr int kHighestSum = 9;
    for (size_t i = 0; i < _buttons.size(); ++i)
        if (_buttons[i]) _buttons[i]->onClick.Add(this, [this, i] { ClickedNumber(i); });
    if (_closeButton) Listen(_closeButton->onClick, &Self::Close);
    int a = 1 + Random::Index(kHighestSum - 1);
    // The range for b shrinks as a grows, which keeps the sum at 9 or less: a = 8 leaves only b =
    // 1.
    int b = 1 + Random::Index(kHighestSum - a);
    sum = a + b;
    _numberTexts[0]->SetText(std::to_string(a));
    _numberTexts[1]->SetText(std::to_string(b));
}

void ParentalGate::ClickedNumber(size_t button) {
    if (auto animator = _buttons[button]->Get<Animator>()) animator->SetTrigger("Tapped");
    bool isRight = int(button) + 1 == sum;
    if (isRight) OnSolved();
    // With allowedMistakes at 1, the first wrong tap flashes red and the second closes.
    if (isRight || --allowedMistakes < 0)
        Close();
    else if (auto image = _buttons[button]->Get<Image>())
        Tween::Value(image, Color{1, 0, 0, 1}, kWhite, 0.5f, [=](Color color) { image->SetColor(color); });
}

void ParentalGate::Close() { DestroyNow(gameObject); }
