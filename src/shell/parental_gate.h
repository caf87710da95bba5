#pragma once
#include "shell/panels.h"

// Small sums that keep children out: who taps at random is wrong more often than that is forgiven, and closes the
// board. The right answers open what the canvas has selected.
class UIMathBoard : public UIPopup {
    COMPONENT(UIMathBoard, UIPopup)
    Ref<Text> txtQuestion;
    std::vector<Ref<UITextButton>> txtBtnAnswers;  // for the numbers from 1 to 9
    Ref<Text> txtTryAgain;
    int allowedMistakes = 1;

    void Awake() override;
    void Show() override;

  private:
    void Equation();
    void HandleClick(UIClickable* clicked);
    void Flash(UITextButton* answer);

    static constexpr int kFewestSums = 3;
    int sums = kFewestSums;  // that have to be solved: one more whenever somebody has guessed
    int sum = 0, left = 0, mistakes = 0;
    Color color;  // of the buttons
};

class UIScreenParentalControl : public UIScreen {
    COMPONENT(UIScreenParentalControl, UIScreen)
    Ref<UIMathBoard> mathBoard;
    Ref<UIClickable> btnClose;
    Event<std::string> OnParentalGateClosed;  // without an answer; the name of the screen
    Event<> OnAnswered;                       // the right answer to this question: the next one forgets who listened

    void Awake() override;
    void Show() override;
    void Close();
};

// Asks the question anew. Who joins OnAnswered of what this gives hears of the right answer to this question alone.
Ref<UIScreenParentalControl> AskGrownUps();
