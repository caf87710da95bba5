/*
 * Runs a drink machine as a switch with one state, the index of the running button. Clicks,
 * arriving vessels and stops all end in RunButton, which first shuts off the old drink and then
 * decides whether a new one may run. With a vessel a routine adds portions until it is full and
 * then presses the button itself; without one the puddle grows.
 */
#include "behaviours/food/water_filler.h"

#include "engine/particles/particle_system.h"

DESCRIBE(KTEWaterFiller::WaterButton, button, color);
EVENTS(KTEWaterFiller, OnStartFill, OnStopFill, OnStartParticle, OnStopParticle);
DESCRIBE(KTEWaterFiller, buttons, anim, particle, socket, onSound, offSound, loopSound, emptyLoopSound,
         particleInstantiate, disablePuddle, puddleR, puddleSpeed, puddleIncreaseDelay, puddleMaxScale,
         puddleExtraHeight, isPlaying)
    .ContentOnly({"puddleExtraHeight"});
METHODS(KTEWaterFiller, StopFill, PlayParticle, StopParticle);
METHOD_AS(KTEWaterFiller, PauseParticle, [](KTEWaterFiller& machine) { machine.StopParticle(); });

void KTEWaterFiller::Start() {
    // Stays null if puddles are disabled, and SetPuddleGrowing then starts nothing.
    if (!disablePuddle) puddle = puddleR.Target();
    if (particleInstantiate.System()) particle = particleInstantiate.System();
    // Must be read before RunButton first tints the water, and from the system that is really
    // used.
    if (particle) ownWaterColor = particle->startColor;
    loop = LoopSound(loopSound);
    emptyLoop = LoopSound(emptyLoopSound);
    for (auto& drink : buttons)
        if (drink.button) Listen(drink.button->OnPointerDown, &Self::HandleClick);
    Listen(socket->OnReceivedObject, &Self::HandleRecieve);
    Listen(socket->OnRemovedObject, &Self::StopByItself);
    // The saved value may say that water runs, but no button is active after loading. A puddle
    // that is left over begins to dry.
    isPlaying = false;
    SetPuddleGrowing(false);
}

void KTEWaterFiller::BeforeSave() {
    auto vessel = running ? GetFrom<KTELiquidItem>(socket->FirstChild()) : nullptr;
    // Comes before StopFill, which ends the routine that shows a vessel is being filled.
    if (vessel) vessel->Fill(1);
    StopFill();
}

// The button of the running drink turns it off. Another button changes the drink.
void KTEWaterFiller::HandleClick(Object* sender) {
    int pressed = 0;
    while (pressed < int(buttons.size()) && buttons[pressed].button.get() != sender) ++pressed;
    // While button 1 runs, pressing 1 gives -1 and pressing 2 gives 2.
    RunButton(pressed == pouring ? -1 : pressed);
}

void KTEWaterFiller::HandleRecieve() {
    // Water already runs without a vessel. Starting the same drink again stops the puddle and
    // begins to fill what has arrived.
    if (isPlaying) RunButton(pouring);
}

// Presses the running button, as a finger does. This stops the water, and the button is seen to move.
void KTEWaterFiller::StopByItself() {
    auto button = pouring < 0 ? nullptr : buttons[pouring].button;
    if (button)
        button->SimulatePointerDown(button->WorldPosition());
    else
        RunButton(-1);
}

void KTEWaterFiller::StopPouring() {
    running.Stop();
    loop.Stop();
    emptyLoop.Stop();
    PlaySoundHere(offSound);
    OnStopFill(this);
    StopParticle();
}

void KTEWaterFiller::PlayParticle() {
    if (particle) particle->Play();
    OnStartParticle(this);
}

void KTEWaterFiller::StopParticle() {
    if (particle) particle->Stop();
    OnStopParticle(this);
}

// The old drink stops before the checks, so a change of drink also plays offSound and raises
// OnStopFill. A full vessel or a thing that is growing back turns the request into off.
void KTEWaterFiller::RunButton(int button) {
    if (pouring >= 0) StopPouring();
    auto thing = socket->FirstChild();
    auto vessel = GetFrom<KTELiquidItem>(thing);
    if (vessel && vessel->IsFilled()) button = -1;
    if (thing && thing->IsGrowingBack()) button = -1;
    pouring = button;
    isPlaying = button >= 0;
    if (anim) anim->Play(isPlaying ? "on" : "off");
    // A thing that isn't a vessel for liquids doesn't hold the water back, so the puddle grows
    // under it too.
    SetPuddleGrowing(isPlaying && !vessel);
    if (!isPlaying) return;
    auto color = buttons.at(button).color;
    if (particle) particle->startColor = color == kClear ? ownWaterColor : color;
    if (thing) PlaySoundHere(onSound);
    (thing || !emptyLoop ? loop : emptyLoop).Play();
    PlayParticle();
    if (!vessel) return;
    OnStartFill(this);
    running = StartRoutine(YFill(vessel, color));
}

Routine KTEWaterFiller::YFill(Ref<KTELiquidItem> vessel, Color color) {
    constexpr float kPortion = 0.05f, kPause = 0.1f;  // part of a full vessel, and seconds between two portions
    // An empty vessel takes about 20 portions in 2 seconds, a cup about half of that because it
    // doubles each one.
    while (vessel && !vessel->IsFilled()) {
        vessel->Fill(kPortion, color);
        co_await Seconds(kPause);
    }
    // Must stay the last step: it leads to StopPouring, which stops this very routine.
    StopByItself();
}

void KTEWaterFiller::SetPuddleGrowing(bool isGrowing) {
    // Growing and drying must not run together, or they would pull the size both ways.
    puddleChanges.Stop();
    if (puddle) puddleChanges = StartRoutine(YPuddle(isGrowing));
}

Routine KTEWaterFiller::YPuddle(bool isGrowing) {
    constexpr float kDryingDelay = 10, kDryingSpeed = 0.5f;  // compared with a growing puddle
    co_await Seconds(puddleIncreaseDelay * (isGrowing ? 1 : kDryingDelay));
    float finalSize = isGrowing ? puddleMaxScale : 0;
    float step = puddleSpeed * (isGrowing ? 1 : kDryingSpeed);
    // The exact comparison ends because MoveTowards lands on the final size. With the default
    // values the puddle grows in 5 frames by 0.1 and dries in 10 by 0.05. At size 0 it has no
    // width, so its extra height isn't seen.
    while (puddle && puddle->transform->LocalScale().x != finalSize) {
        float size = MoveTowards(puddle->transform->LocalScale().x, finalSize, step);
        puddle->transform->SetLocalScale({size, size + puddleExtraHeight, 1});
        co_await NextFrame();
    }
}
