#include "behaviours/play/mole.h"

Routine Mole::Rise() {
    Hide();
    state = Up;
    for (float part = 0; part < 1 && state == Up; co_await NextFrame()) {
        part += Time::Delta() / rises;
        figure->SetLocalPosition({Lerp(hidden, shown, part), 0});
    }
}

Routine Mole::Stay() {
    for (float waited = 0; state == Aimed || (state == Up && waited < waits); waited += Time::Delta())
        co_await NextFrame();
}

Routine Mole::Sink() {
    bool wasStruck = state == Struck;
    state = Down;
    if (wasStruck) {
        if (look) look(true);
        co_await Seconds(dazed);
    }
    Vector2 from = figure->LocalPosition();
    co_await Over(sinks, [=, this](float part) { figure->SetLocalPosition({Lerp(from, hidden, part), 0}); });
    Hide();
}

void Mole::Hide() {
    state = Down;
    figure->SetLocalPosition({hidden, 0});
    if (look) look(false);
}
