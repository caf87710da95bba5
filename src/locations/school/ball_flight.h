#pragma once
#include "core/script.h"
#include "engine/machine/state_machine.h"

// Throws a ball from one player to the other, even if they move meanwhile. The ball flies half as high as height says.
inline Routine ThrowBall(Ref<Transform> ball, Ref<Transform> from, Ref<Transform> to, float height, float seconds) {
    Vector2 start = from->Position(), top = (start + Vector2(to->Position())) * 0.5f + Vector2(0, height);
    for (float part = 0; part < 1 && ball && from && to;) {
        part = std::min(part + Time::Delta() / seconds, 1.f);
        ball->SetPosition(
            Vector3(Lerp(Lerp(Vector2(from->Position()), top, part), Lerp(top, Vector2(to->Position()), part), part)));
        co_await NextFrame();
    }
}

// A point of a thing for a game, as its state machine names it: where a racket hits, or where a ball rests.
inline Ref<GameObject> PointOf(const Component* thing, std::string_view name) {
    auto machine = GetFrom<StateMachineFSM>(thing);
    auto* point = machine ? machine->Find<FsmGameObject>(name) : nullptr;
    return point ? point->value : nullptr;
}
