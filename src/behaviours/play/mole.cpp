/*
 * Moves a figure out of its hole and back, with state as the link between the routines and the
 * hits: Aim and Hit change it, and the loops in Rise and Stay notice that in their next frame.
 */
#include "behaviours/play/mole.h"

Routine Mole::Rise() {
    Hide();
    state = Up;
    for (float part = 0; part < 1 && state == Up; co_await NextFrame()) {
        part += Time::Delta() / riseTime;
        figure->SetLocalPosition({Lerp(hidden, shown, part), 0});
    }
}

Routine Mole::Stay() {
    for (float waited = 0; state == Aimed || (state == Up && waited < waitTime); waited += Time::Delta())
        co_await NextFrame();
}

Routine Mole::Sink() {
    // Read before state is overwritten, or the dazed moment would be lost.
    bool wasStruck = state == Struck;
    state = Down;
    if (wasStruck) {
        if (showLook) showLook(true);
        co_await Seconds(dazedTime);
    }
    Vector2 from = figure->LocalPosition();
    co_await Over(sinkTime, [=, this](float part) { figure->SetLocalPosition({Lerp(from, hidden, part), 0}); });
    Hide();
}

void Mole::Hide() {
    state = Down;
    figure->SetLocalPosition({hidden, 0});
    if (showLook) showLook(false);
}
