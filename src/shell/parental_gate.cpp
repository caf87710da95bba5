#include "shell/parental_gate.h"

#include "core/game/utilities.h"
#include "shell/main_canvas.h"

DESCRIBE(UIMathBoard, txtQuestion, txtBtnAnswers, txtTryAgain)
.NotSaved();
DESCRIBE(UIScreenParentalControl, mathBoard, btnClose)
.NotSaved();

void UIMathBoard::Awake() {
    for (auto& button : txtBtnAnswers) Listen(button->OnClickThis, &Self::HandleClick);
}

void UIMathBoard::Show() {
    UIPopup::Show();
    Equation();
    txtTryAgain->SetEnabled(false);
}

// Two different numbers whose sum has one digit, and two wrong answers.
void UIMathBoard::Equation() {
    std::vector<int> numbers(8);
    std::iota(numbers.begin(), numbers.end(), 1);
    KTUtilities::Shuffle(numbers);
    int first = numbers[0];
    int second = *std::find_if(numbers.begin() + 1, numbers.end(), [&](int other) { return first + other <= 9; });
    int sum = first + second;
    txtQuestion->SetText(std::to_string(first) + "+" + std::to_string(second) + " = ?");

    KTUtilities::Shuffle(numbers);
    std::erase(numbers, sum);
    std::vector<int> answers{sum, numbers[0], numbers[1]};
    KTUtilities::Shuffle(answers);
    for (size_t i = 0; i < answers.size() && i < txtBtnAnswers.size(); ++i) {
        txtBtnAnswers[i]->txt->SetText(std::to_string(answers[i]));
        txtBtnAnswers[i]->isCorrect = answers[i] == sum;
    }
}

void UIMathBoard::HandleClick(UIClickable* clicked) {
    auto* answer = As<UITextButton>(clicked);
    if (!answer || answer->uniqueID.find("answer") == std::string::npos) return;
    if (!answer->isCorrect) {
        txtTryAgain->SetEnabled(true);
        return Equation();
    }
    auto canvas = UICanvasMainScene::Instance();
    canvas->HideScreen(UIScreen::Type::ParentalControl);
    auto selected = canvas->SelectedItemOnMap;
    canvas->SelectedItemOnMap.reset();
    if (selected) selected->OpenStoreLink();
    canvas->screenParentalControl->OnAnswered();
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
