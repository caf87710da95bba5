#pragma once
#include "shell/panels.h"

// A small sum that keeps children out. The right answer opens what the canvas has selected.
class UIMathBoard : public UIPopup {
    COMPONENT(UIMathBoard, UIPopup)
    Ref<Text> txtQuestion;
    std::vector<Ref<UITextButton>> txtBtnAnswers;  // three
    Ref<Text> txtTryAgain;

    void Awake() override;
    void Show() override;

  private:
    void Equation();
    void HandleClick(UIClickable* clicked);
};

class UIScreenParentalControl : public UIScreen {
    COMPONENT(UIScreenParentalControl, UIScreen)
    Ref<UIMathBoard> mathBoard;
    Ref<UIClickable> btnClose;
    Event<std::string> OnParentalGateClosed;  // without an answer; the name of the screen
    Event<> OnAnswered;                       // the right answer to this question: the next one forgets who listened

    void Awake() override;
    void Show() override;

  private:
    void Close();
};

// Asks the question anew. Who joins OnAnswered of what this gives hears of the right answer to this question alone.
Ref<UIScreenParentalControl> AskGrownUps();
