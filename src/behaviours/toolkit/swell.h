#pragma once
#include "core/script.h"
#include "engine/animate/tween.h"

// An emblem grows, shrinks, and gets its own size back. This takes four times `time`, in seconds.
inline Routine Swell(KTBehaviour* emblem, float time) {
    co_await Tween::ScaleTo(emblem, {1.2f, 1.2f}, time).Ease(Ease::Linear);
    co_await Tween::ScaleTo(emblem, {0.8f, 0.8f}, 2 * time).Ease(Ease::Linear);
    co_await Tween::ScaleTo(emblem, {1, 1}, time).Ease(Ease::Linear);
}

// Ends it at once. Call it in BeforeSave.
inline void EndSwell(KTBehaviour* emblem, RoutineHandle& swelling) {
    if (!swelling) return;
    swelling.Stop();
    Tween::Stop(emblem);
    emblem->SetScale({1, 1});
}
