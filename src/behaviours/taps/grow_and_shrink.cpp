/*
 * A tap flips the direction and restarts a routine that moves the scale at constant speed between
 * the two limits. The flag for a movement survives an interrupted routine, so the next one goes on
 * from the scale reached instead of jumping to a limit. The routine and saving share the last
 * step, which clears that flag.
 */
#include "behaviours/taps/grow_and_shrink.h"

DESCRIBE(KTCHomeOnClickScale, scalable, intervall, delay, duration, myPurpose).NotSaved();

void KTCHomeOnClickScale::Start() {
    bool isOut = scalable && scalable->gameObject->ActiveSelf() && scalable->LocalScale().x == intervall.y;
    if (myPurpose == purpose::Both) increase = isOut;
}

void KTCHomeOnClickScale::BeforeSave() {
    if (!isMoving || !scalable) return;
    float size = increase ? intervall.y : intervall.x;
    // The scale must be set first, because End() reads it to decide about hiding.
    scalable->SetLocalScale({size, size, size});
    End();
}

void KTCHomeOnClickScale::OnPointerDown(Vector2) {
    increase = !increase;
    StopAllRoutines();
    Scale();
}

void KTCHomeOnClickScale::Scale() { StartRoutine(StartScale()); }

Routine KTCHomeOnClickScale::StartScale() {
    co_await Seconds(delay);
    if (!scalable) co_return Destroy(this);
    if (myPurpose != purpose::Both && increase != (myPurpose == purpose::Increase)) co_return;
    float from = increase ? intervall.x : intervall.y;
    float to = increase ? intervall.y : intervall.x;
    float size = isMoving ? scalable->LocalScale().x : from;
    // From 0 to 1 in 2 seconds gives 0.5 per second, so turning back at 0.5 takes 1 second.
    float speed = std::abs(to - from) / std::max(duration, 0.001f);
    isMoving = true;
    scalable->gameObject->SetActive(true);
    while (scalable && size != to) {
        size = MoveTowards(size, to, speed * Time::Delta());
        scalable->SetLocalScale({size, size, size});
        co_await NextFrame();
    }
    End();
}

void KTCHomeOnClickScale::End() {
    isMoving = false;
    if (scalable && scalable->LocalScale().x <= 0.1f) scalable->gameObject->SetActive(false);
}
