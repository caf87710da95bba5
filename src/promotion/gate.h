#pragma once
#include "core/game/behaviour.h"
#include "engine/ui/selectable.h"
#include "engine/ui/text.h"

// Asks for one small sum before a child leaves the town. It destroys itself after the answer. A town without such a
// template asks the harder sums of the app's own question: see AskGrownUps.
class ParentalGate : public KTBehaviour {
    COMPONENT(ParentalGate, KTBehaviour)
    List<Ref<Button>> _buttons;    // for the numbers from 1 on
    List<Ref<Text>> _numberTexts;  // the two numbers to add
    Ref<Button> _closeButton;      // may be null
    int allowedMistakes = 0;       // one more ends the question

    Event<> OnSolved;

    void Awake() override;

  private:
    void ClickedNumber(size_t button);
    void Close();

    int sum = 0;
};
