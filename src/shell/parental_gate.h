#pragma once
#include "shell/panels.h"

// Asks small sums to keep children out. After enough right answers, it opens the store page that the canvas has
// selected. With several sums and few allowed mistakes, tapping at random doesn't help.
class UIMathBoard : public UIPopup {
    COMPONENT(UIMathBoard, UIPopup)
    Ref<Text> txtQuestion;
    List<Ref<UITextButton>> txtBtnAnswers;  // nine for the numbers from 1 to 9, or fewer
    Ref<Text> txtTryAgain;
    int sums = 1;              // to solve; one more each time that somebody has failed
    int allowedMistakes = -1;  // after one more the board closes; -1: it never does

    void Awake() override;
    void Show() override;
    void Reset() { Hide(); }

  private:
    void Equation();
    void HandleClick(UIClickable* clicked);
    void HandleMistake();
    void HandleSolved();  // all sums
    void Flash(UITextButton* answer);

    int failures = 0;  // since somebody has solved all sums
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
    void Reset() { Hide(); }
    void Close();
};

// Opens the gate with new sums, and answers its screen. Listeners of the screen's OnAnswered only hear of these sums.
Ref<UIScreenParentalControl> AskGrownUps();
