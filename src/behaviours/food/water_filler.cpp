#include "behaviours/food/water_filler.h"

#include "engine/particles/particle_system.h"

DESCRIBE(KTEWaterFiller::WaterButton, button, color);
DESCRIBE(KTEWaterFiller, buttons, anim, particle, socket, onSound, offSound, loopSound, emptyLoopSound,
         particleInstantiate, disablePuddle, puddleR, puddleSpeed, puddleIncreaseDelay, puddleMaxScale, isPlaying);

void KTEWaterFiller::Start() {
    if (!disablePuddle) puddle = puddleR.Target();
    if (particleInstantiate) particle = particleInstantiate.System();
    loop = LoopSound(loopSound);
    emptyLoop = LoopSound(emptyLoopSound);
    for (auto& drink : buttons) Listen(drink.button->OnPointerDown, &Self::HandleClick);
    Listen(socket->OnReceivedObject, &Self::HandleRecieve);
    Listen(socket->OnRemovedObject, &Self::HandleRemove);
    isPlaying = false;
    if (puddle) puddleChanges = StartRoutine(Puddle(false));
}

// The button of the running drink turns it off. Another button changes the drink.
void KTEWaterFiller::HandleClick(Object* sender, Vector2) {
    int pressed = 0;
    while (pressed < int(buttons.size()) && buttons[size_t(pressed)].button.get() != sender) ++pressed;
    Run(pressed == pouring ? -1 : pressed);
}

void KTEWaterFiller::HandleRecieve(Object*, KTDraggableObject*) { Run(pouring); }
void KTEWaterFiller::HandleRemove(Object*, KTDraggableObject*) { Run(-1); }

void KTEWaterFiller::Run(int button) {
    if (pouring >= 0) {
        running.Stop();
        loop.Stop();
        emptyLoop.Stop();
        PlaySoundHere(offSound);
        if (particle) particle->Stop();
        OnStopFill(this);
        OnStopParticle(this);
    }
    auto first = socket->FirstChild();
    auto vessel = GetFrom<KTELiquidItem>(first);
    if (vessel && vessel->IsFilled()) button = -1;
    if (first && first->IsGrowingBack()) button = -1;
    pouring = button;
    isPlaying = button >= 0;
    if (anim) anim->Play(isPlaying ? "on" : "off");
    if (puddle) {
        puddleChanges.Stop();
        puddleChanges = StartRoutine(Puddle(isPlaying && !vessel));
    }
    if (!isPlaying) return;
    auto color = buttons.at(size_t(button)).color;
    if (particle) {
        particle->startColor = color;
        particle->Play();
    }
    PlaySoundHere(onSound);
    (vessel || !emptyLoop ? loop : emptyLoop).Play();
    OnStartParticle(this);
    if (!vessel) return;
    OnStartFill(this);
    running = StartRoutine(YRun(vessel, color));
}

Routine KTEWaterFiller::YRun(Ref<KTELiquidItem> vessel, Color color) {
    while (vessel && !vessel->IsFilled()) {
        vessel->Fill(0.05f, color);
        co_await Seconds(0.1f);
    }
    Run(-1);
}

Routine KTEWaterFiller::Puddle(bool grows) {
    co_await Seconds(puddleIncreaseDelay * (grows ? 1 : 10));
    auto size = [&] { return puddle->transform->LocalScale().x; };
    float target = grows ? puddleMaxScale : 0;
    while (puddle && size() != target) {
        float next = MoveTowards(size(), target, puddleSpeed * (grows ? 1 : 0.5f));
        puddle->transform->SetLocalScale({next, next, 1});
        co_await NextFrame();
    }
}
