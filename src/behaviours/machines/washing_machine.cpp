/*
 * While a box of powder or softener is held over the tray, it works like a tool, and the machine
 * widens the matching filling. The button and a timer share one toggle, which starts or stops a
 * wash. During a wash, a routine narrows both fillings step by step and ends when neither has
 * anything left. isOn can therefore stay true after consuming has become false.
 */
#include "behaviours/machines/washing_machine.h"

#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/make_touchable.h"
#include "engine/object/unused_fields.h"

DESCRIBE_WITH_UNUSED(KTEWashingPowder, rotateZ, cap, disableCap, overSocket, ps, UNUSED_FIELD(float, duration),
                     fillSpeed, type);
DESCRIBE(KTEWashingMachineGrandparents, washingSocket, washingAnimation, washingDoor, buttonPush, washingSound,
         finishSound, washingTime, lightSpriteRenderer, lightTextures, traySocket, trayPowder, powderMinMax,
         traySoftener, softenerMinMax, washingConsume, isOn, consuming);
EVENTS(KTEWashingMachineGrandparents, OnWashingMachineOn);

void KTEWashingPowder::Start() {
    // Set before the base starts, so that its Start already finds them.
    whileOn.sound = LoopSound(overSocket.enterClip);
    whileOn.effect = ps;
    workingAngle = rotateZ;
    Super::Start();
}

void KTEWashingPowder::Switch(bool on) {
    Super::Switch(on);
    if (!on) ps.Clear();
    // Without disableCap the cap is visible in both states.
    if (cap) cap->SetEnabled(!on || !disableCap);
}

void KTEWashingPowder::OnOverSocketHold(KTSocket* socket) {
    if (socket->socketTag != overSocket.socketTag) return;
    SetWorldPosition(socket->WorldPosition() + overSocket.offset);
    auto machine = socket->transform->Parent();  // or a part of it with the tray, like a drawer
    if (machine && machine->Parent()) machine = machine->Parent();
    // A box that was only pressed snaps to its place over the tray, but doesn't pour until it is
    // dragged.
    if (hasMoved && machine && machine->gameObject->Within<KTEWashingMachineGrandparents>()) WorkOn(socket);
}

// ---- machine

void KTEWashingMachineGrandparents::Start() {
    washing = LoopSound(washingSound);
    Listen(Clickable()->OnPointerUp, &Self::Button_OnPointerUp);
    if (auto door = Door()) Listen(door->onOpening, &Self::KeepDoorClosed);
    if (traySocket && trayPowder && traySoftener)
        Listen(traySocket->OnDraggableHoldOverMe, &Self::TraySocket_OnDraggableHoldOverMe);
    ShowWashing(false);
    consuming = false;
}

void KTEWashingMachineGrandparents::WhenLoaded() {
    if (!isOn || washing.IsPlaying()) return;
    // A wash that was on begins anew with the full washingTime. The light goes back to its first
    // picture, so that StartWashing moves it on from there. If washing isn't possible now, the
    // machine stays off.
    Switch(false);
    if (lightSpriteRenderer && !lightTextures.empty()) lightSpriteRenderer->SetSprite(lightTextures.front());
    if (CanWash()) StartWashing();
}

bool KTEWashingMachineGrandparents::CanWash() const {
    auto door = Door();
    return washingSocket && washingSocket->Count() && !(door && door->isOpen());
}

void KTEWashingMachineGrandparents::Button_OnPointerUp() {
    PlaySoundHere(buttonPush);
    if (isOn)
        StopWashing();
    else if (CanWash())
        StartWashing();
}

void KTEWashingMachineGrandparents::StartWashing() {
    Switch(true);
    washing.Play();
    After(washingTime, &Self::Button_OnPointerUp);  // it jumps out by itself
    StartRoutine(Consume());
    OnWashingMachineOn();
}

void KTEWashingMachineGrandparents::StopWashing() {
    // Otherwise the timer of a wash stopped by hand would toggle the next one: stopped after 5 of
    // 20 seconds and started again at 8, it would end at 20 instead of 28.
    CancelAllAfter();
    StopAllRoutines();
    // The stopped routine can't clear this itself, and pouring would then never start a new one.
    consuming = false;
    Switch(false);
    washing.Stop();
    PlaySoundHere(finishSound);
    MakeTouchable(washingDoor);
}

void KTEWashingMachineGrandparents::Switch(bool on) {
    isOn = on;
    ShowNextLight();
    ShowWashing(on);
    if (auto door = Door()) door->isControlled = on;
}

void KTEWashingMachineGrandparents::ShowWashing(bool on) const { SetShown(washingAnimation, on); }

void KTEWashingMachineGrandparents::ShowNextLight() {
    if (!lightSpriteRenderer || lightTextures.empty()) return;
    auto shown = size_t(IndexOf(lightTextures, lightSpriteRenderer->GetSprite(), 0));
    // With two pictures, index 0 leads to 1, and 1 leads back to 0.
    lightSpriteRenderer->SetSprite(lightTextures[Wrap(shown + 1, lightTextures.size())]);
}

void KTEWashingMachineGrandparents::KeepDoorClosed() {
    if (!isOn) return;
    // It stays untouchable until StopWashing.
    washingDoor->SetCollider(false);
    Door()->Close();
}

void KTEWashingMachineGrandparents::TraySocket_OnDraggableHoldOverMe(KTDraggableObject* thing) {
    auto box = thing->Get<KTEWashingPowder>();
    if (!box) return;
    bool isPowder = box->type == KTEWashingPowder::item::powder;
    // Checked before adding, so the last addition can pass the maximum by less than one fillSpeed.
    if (isPowder ? powderIsFull() : softenerIsFull()) return;
    // The routine ends when the tray is empty, though the wash goes on. The flag prevents a second
    // one, which would take twice as much.
    if (isOn && !consuming) StartRoutine(Consume());
    auto& tray = isPowder ? trayPowder : traySoftener;
    tray->SetLocalScale(tray->LocalScale() + Vector3(box->fillSpeed, 0, 0));
}

bool KTEWashingMachineGrandparents::TakeFrom(Transform* tray, float empty) const {
    if (!tray || tray->LocalScale().x <= empty) return false;
    tray->SetLocalScale(tray->LocalScale() - Vector3(washingConsume, 0, 0));
    return true;
}

Routine KTEWashingMachineGrandparents::Consume() {
    consuming = true;
    while (consuming) {
        co_await Seconds(0.1f);
        // Both calls come before the ||, which would otherwise skip the softener while powder is
        // left. From width 1 to 0.2, steps of 0.01 take about 8 seconds.
        bool hadPowder = TakeFrom(trayPowder, powderMinMax.x);
        bool hadSoftener = TakeFrom(traySoftener, softenerMinMax.x);
        consuming = hadPowder || hadSoftener;
    }
}
