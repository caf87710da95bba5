#pragma once
#include "shell/panels.h"

// Asks small sums to keep children out. The board closes after a few wrong answers, so tapping at random doesn't help.
// After enough right answers, it opens the store page that the canvas has selected.
class UIMathBoard : public UIPopup {
    COMPONENT(UIMathBoard, UIPopup)
    Ref<Text> txtQuestion;
    List<Ref<UITextButton>> txtBtnAnswers;  // nine for the numbers from 1 to 9, or fewer
    Ref<Text> txtTryAgain;
    int allowedMistakes = 1;

    void Awake() override;
    void Show() override;

  private:
    void Equation();
    void HandleClick(UIClickable* clicked);
    void HandleMistake();
    void HandleSolved();  // all sums
    void Flash(UITextButton* answer);

    static constexpr int kFewestSums = 3;
    int sumsToSolve = kFewestSums;  // one more each time that somebody has failed
    int sum = 0, sumsLeft = 0, mistakes = 0;
    Color color;  // of the buttons
};

class UIScreenParentalControl : public UIScreen {
    COMPONENT(UIScreenParentalControl, UIScreen)
    Ref<UIMathBoard> mathBoard;
    Ref<UIClickable> btnClose;
    Event<std::string> OnParentalGateClosed;  // closed without an answer; with the screen's name
    Event<> OnAnswered;                       // all sums are solved; the next Show removes all listeners

    void Awake() override;
    void Show() override;
    void Close();
};

// Opens the gate with new sums, and answers its screen. Listeners of the screen's OnAnswered only hear of these sums.
Ref<UIScreenParentalControl> AskGrownUps();
