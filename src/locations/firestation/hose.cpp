/*
 * Lets a finger drag the nozzle of a fire hose, sprays water while it is held, and draws the tube
 * between reel and nozzle. A press starts the water if the tank has some, holding moves the
 * nozzle, and letting go stops the water and sends the nozzle back to its holder. The tube is
 * drawn anew in LateUpdate from wherever the nozzle is by then.
 */
#include "locations/firestation/hose.h"

#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/reach.h"
#include "core/objects/socket.h"
#include "engine/object/unused_fields.h"
#include "locations/firestation/water.h"

DESCRIBE_WITH_UNUSED(KTCFireStationTruckHose, HoseSocket, waterLevel, startLine, material,
                     UNUSED_FIELD(bool, isWaterPipe, true), limitMin, limitMax, waterBox, waterSize, fireLayer,
                     UNUSED_FIELD(Ref<KTCFireStationTruckWaterLevel>, lever), sound, width, pointsRight)
    .ContentOnly({"pointsRight"});
METHODS(KTCFireStationTruckHose, StopWater, GoBack, HandleUp);

void KTCFireStationTruckHose::WhenLoaded() {
    if (!hiss) hiss = LoopSound(sound);
    tube.line = GetWithin<LineRenderer>(startLine);
    if (tube.line) {
        if (material) tube.line->SetSharedMaterial(material);
        tube.line->SetWidth(width, width);
        tube.line->SetRoundness(5, 5);
    }
    GoBack();
    MakeTouchable(this);
}

void KTCFireStationTruckHose::LateUpdate() {
    if (!IsRoomShown() || !startLine) return;
    auto end = transform->FindChild("End");
    // The tube ends at the child named End, or else at the first child, or else at the nozzle
    // itself.
    if (!end && NumOfChilds()) end = transform->Child(0);
    Vector2 from = startLine->Position();
    Vector2 to = end ? end->Position() : transform->Position();
    // For a distance of 2 this gives 2.4, so the hose has some slack to sag.
    tube.length = 1.1f * Distance(from, to) + 0.2f;  // the reel gives as much hose as needed
    tube.floor = from.y - 1;
    tube.Hang(from, to);
    if (!tube.line) return;
    auto points = tube.line->Positions();
    // The hanging curve can leave the permitted area even when both ends lie inside, so each point
    // is clamped.
    for (auto& point : points) point = ClampToReach(limitMin, limitMax, point);
    tube.line->SetPositions(points);
}

void KTCFireStationTruckHose::OnPointerDown(Vector2) {
    // Without water the nozzle can still be dragged, but it does not spray.
    if (!waterLevel || !waterLevel->HasWater()) return;
    waterLevel->SetWater2(true);
    SetSpraying(true);
    Every(0.3f, 0.3f, &Self::CheckFire);
}

void KTCFireStationTruckHose::OnPointerHold(Vector2 position) {
    SetWorldPosition(ClampToReach(limitMin, limitMax, position));
    auto holder = HoseSocket.GetTarget<KTSocket>();
    bool isRight = holder && position.x > holder->WorldPosition().x;
    // The picture is mirrored when the side of the holder it is on differs from the side it is
    // drawn for.
    SetScale({isRight == pointsRight ? 1.f : -1.f, 1});
    auto truck = GetAbove<KTCFireStationFireAmbulanceTruck>(holder);
    auto group = truck ? GetFrom<SortingGroup>(truck->transform->Parent()) : nullptr;
    if (group) Draggable()->UpdateSorting(group->SortingOrder() + 1, group->SortingLayer());  // just before the truck
}

void KTCFireStationTruckHose::OnPointerUp(Vector2) {
    StopWater();
    After(0, &Self::GoBack);
}

void KTCFireStationTruckHose::CheckFire() {
    for (auto* pet : SplashWater(waterBox.get(), waterSize, fireLayer)) pet->ResetPatterns();
}

void KTCFireStationTruckHose::SetSpraying(bool on) {
    PlayOrStop(Within<ParticleSystem>().get(), on);
    hiss.PlayOrStop(on);
}

void KTCFireStationTruckHose::StopWater() {
    // Ends the repeated check that OnPointerDown began, or fires would go on being splashed after
    // release.
    CancelAfter(&Self::CheckFire);
    SetSpraying(false);
    if (waterLevel && waterLevel->water2) waterLevel->SetWater2(false);
}

void KTCFireStationTruckHose::GoBack() {
    auto holder = HoseSocket.GetTarget<KTSocket>();
    auto nozzle = Draggable();
    // Also stops here if the nozzle already sits in the holder, since Count is then not zero.
    if (!holder || !nozzle || nozzle->IsMoving() || holder->Count()) return;
    SetScale({1, 1});
    nozzle->StopFalling();
    nozzle->LeaveSocket();
    holder->Receive(nozzle);
}
