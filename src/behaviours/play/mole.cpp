#include "behaviours/play/mole.h"

Routine Mole::Pop() {
    Hide();
    state = Up;
    for (float part = 0; part < 1 && state == Up; part += Time::Delta() / rises) {
        figure->SetLocalPosition(Vector3(Lerp(hidden, shown, part), 0));
        co_await NextFrame();
    }
    if (state == Up) figure->SetLocalPosition(Vector3(shown, 0));
    for (float waited = 0; state == Aimed || (state == Up && waited < waits); waited += Time::Delta())
        co_await NextFrame();
    wasHit = state == Struck;
    state = Down;
    if (wasHit) {
        if (look) look(true);
        co_await Seconds(dazed);
    }
    Vector2 from = figure->LocalPosition();
    co_await Over(sinks, [=, this](float part) { figure->SetLocalPosition(Vector3(Lerp(from, hidden, part), 0)); });
    Hide();
}

void Mole::Hide() {
    state = Down;
    figure->SetLocalPosition(Vector3(hidden, 0));
    if (look) look(false);
}
