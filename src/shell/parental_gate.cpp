#include "shell/parental_gate.h"

#include <numeric>

#include "core/basics/named_events.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "shell/main_canvas.h"

DESCRIBE(UIMathBoard, txtQuestion, txtBtnAnswers, txtTryAgain, sums, allowedMistakes).NotSaved();
METHODS(UIMathBoard, Reset);
DESCRIBE(UIScreenParentalControl, mathBoard, btnClose).NotSaved();
METHODS(UIScreenParentalControl, Reset);
EVENTS(UIScreenParentalControl, OnParentalGateClosed, OnAnswered);

void UIMathBoard::Awake() {
    for (auto& button : txtBtnAnswers) Listen(button->OnClickThis, &Self::HandleClick);
    auto image = txtBtnAnswers.at(0)->Get<Image>();
    if (image) color = image->GetColor();
}

void UIMathBoard::Show() {
    constexpr int kMostFailures = 3;  // that count
    UIPopup::Show();
    if (txtTryAgain) txtTryAgain->SetEnabled(false);
    mistakes = 0;
    sumsLeft = sums + std::min(failures, kMostFailures);
    Equation();
}

// The numbers on the buttons: from 1 on in order. Fewer than nine buttons get the sum and some wrong numbers.
static List<int> NumbersFor(int buttons, int sum) {
    constexpr int kHighestSum = 9;
    List<int> numbers(std::max(buttons, kHighestSum));
    std::iota(numbers.begin(), numbers.end(), 1);
    if (buttons >= kHighestSum) return numbers;
    std::swap(numbers.at(0), numbers.at(sum - 1));
    std::shuffle(numbers.begin() + 1, numbers.end(), Random::Dice());
    numbers.resize(buttons);
    std::shuffle(numbers.begin(), numbers.end(), Random::Dice());
    return numbers;
}

// Makes a new sum with a result of one digit. The result differs from the last one, so that pressing the same button
// again and again is wrong.
void UIMathBoard::Equation() {
    int lastSum = sum;
    int a = 0;
    int b = 0;
    while (sum == lastSum || a == b) {
        a = 1 + Random::Index(8);
        b = 1 + Random::Index(9 - a);
        sum = a + b;
    }
    txtQuestion->SetText(std::to_string(a) + "+" + std::to_string(b) + " = ?");
    auto numbers = NumbersFor(int(txtBtnAnswers.size()), sum);
    for (size_t i = 0; i < txtBtnAnswers.size(); ++i) {
        txtBtnAnswers[i]->txt->SetText(std::to_string(numbers[i]));
        txtBtnAnswers[i]->isCorrect = numbers[i] == sum;
    }
}

void UIMathBoard::HandleClick(UIClickable* clicked) {
    auto* answer = As<UITextButton>(clicked);
    if (!answer || answer->uniqueID.find("answer") == std::string::npos) return;
    if (txtTryAgain) txtTryAgain->SetEnabled(!answer->isCorrect);
    Flash(answer);
    if (!answer->isCorrect)
        HandleMistake();
    else if (--sumsLeft > 0)
        Equation();
    else
        HandleSolved();
}

void UIMathBoard::HandleMistake() {
    if (allowedMistakes < 0 || ++mistakes <= allowedMistakes) {
        Equation();
        return;
    }
    ++failures;
    UICanvasMainScene::Instance()->screenParentalControl->Close();
}

void UIMathBoard::HandleSolved() {
    failures = 0;
    auto& canvas = UICanvasMainScene::Instance();
    canvas->HideScreen(UIScreen::Type::ParentalControl);
    if (Scene::Active()->name != "MAP") {  // a scene of that name opens the store by itself
        auto selected = std::exchange(canvas->SelectedItemOnMap, {});
        if (selected) selected->OpenStoreLink();
    }
    canvas->screenParentalControl->OnAnswered();
}

// Colours the button for half a second: green for the right answer, red for a wrong one.
void UIMathBoard::Flash(UITextButton* answer) {
    constexpr Color kRight{0.49f, 0.79f, 0.37f, 1}, kWrong{1, 0, 0, 1};
    auto image = answer->Get<Image>();
    if (!image) return;
    Tween::Value(answer, answer->isCorrect ? kRight : kWrong, color, 0.5f, [=](Color to) { image->SetColor(to); });
}

void UIScreenParentalControl::Awake() { Listen(btnClose->OnClick, &Self::Close); }

void UIScreenParentalControl::Show() {
    UIScreen::Show();
    OnAnswered.Clear();
    mathBoard->Show();
}

void UIScreenParentalControl::Close() {
    OnParentalGateClosed(GetName());
    Hide();
}

Ref<UIScreenParentalControl> AskGrownUps() {
    auto& canvas = UICanvasMainScene::Instance();
    canvas->SelectedItemOnMap.reset();
    canvas->ShowScreen(UIScreen::Type::ParentalControl);
    return canvas->screenParentalControl;
}
