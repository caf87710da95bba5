/*
 * Waters the bed below the spout while a finger holds the can. OnPointerHold looks for the bed,
 * starts YPour and makes the seed hole grow; YPour only tips the pictures, shows the water and
 * empties the can. Leaving the bed, running empty and letting go all end in StopPouring.
 */
#include "behaviours/garden/watering_can.h"

#include "behaviours/garden/seed_hole.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/objects/character.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

DESCRIBE_WITH_UNUSED(KTEWateringCan, targetPoint, wateringPoint, rotatePoint, fillSound, fillSoundDelay, plantSocket,
                     watersAll, psInstatiate, UNUSED_FIELD(bool, isLeft, true))
    .ContentOnly({"watersAll"});
METHODS(KTEWateringCan, StartParticles, StopParticles);

void KTEWateringCan::Start() {
    water = LoopSound(fillSound);
    if (targetPoint) {
        wateringPoint = targetPoint->transform->LocalPosition();
        rotatePoint = targetPoint->transform->LocalEuler();
        targetPoint->SetEnabled(false);
    }
    LiquidSetup();
    Draggable()->roomIgnoreInterogations.Add(this, &Self::RefusesRoomChange);
}

Vector2 KTEWateringCan::WateringPoint() const {
    // The spout shifts with the offset in the hand, and more so at a small scale: an offset of (2,
    // 1) moves it by (-1, 1) at scale 1, but by (-1, 2) at scale 0.5.
    return WorldPosition() + wateringPoint + Vector2(offset.x * -0.5f, offset.y * (3 - 2 * scale));
}

bool KTEWateringCan::Fill(float speed, Color incoming) {
    // Checked before mixing, or a full can would change its colour without taking in water.
    if (IsFilled()) return false;
    MixColor(incoming);
    return AddLiquid(speed);
}

void KTEWateringCan::OnOverSocketRecieve(KTSocket* socket) {
    auto* tag = Draggable()->CurrentSocketTag();
    if (tag && socket->Above<ICharacter>()) offset = tag->offset;
}

void KTEWateringCan::OnPointerDown(Vector2) {
    if (!targetPoint) return;
    targetPoint->transform->SetPosition(WateringPoint());
    SetPictureShown(targetPoint, true);
}

Ref<KTSocket> KTEWateringCan::BedUnderSpout() const {
    Ref<KTSocket> bed;
    for (auto* collider : Physics2D::OverlapPointAll(WateringPoint())) {
        auto socket = collider->Get<KTSocket>();
        if (socket && (socket->HasTag(plantSocket.socketTag) || (watersAll && socket->Get<KTESeedHole>())))
            bed = socket;
    }
    return bed;
}

void KTEWateringCan::OnPointerHold(Vector2) {
    auto bed = BedUnderSpout();
    // Set before the check for water, so an empty can above a bed refuses a room change, too.
    isAtPlant = bool(bed);
    if (!bed || IsEmpty()) {
        StopPouring();
        return;
    }
    if (!pouring && canPour) pouring = StartRoutine(YPour());
    auto hole = pouring ? bed->Within<KTESeedHole>() : nullptr;
    if (hole) hole->Grow();
}

void KTEWateringCan::OnPointerUp(Vector2) {
    StopPouring();
    if (targetPoint) targetPoint->SetEnabled(false);
}

Routine KTEWateringCan::YPour() {
    auto sprites = Draggable()->Sprites();
    isTipped = true;
    water.Play(fillSoundDelay);
    // Taken once, from the scale at the start: 1 gives startTilt, 0 gives endTilt.
    float full = LerpAngle(endTilt, startTilt, scale);
    co_await Over(0.2f, [=, this](float part) { sprites->RotateAround(RotatePoint(), LerpAngle(0, full, part)); });
    StartParticles();
    while (!IsEmpty()) {
        Pour(pourSpeed);
        sprites->RotateAround(RotatePoint(), LerpAngle(endTilt, full, scale));
        co_await Seconds(0.2f);
    }
}

void KTEWateringCan::StartParticles() {
    psInstatiate.SetColor(color.WithAlpha(1));
    psInstatiate.Play();
}

void KTEWateringCan::StopPouring() {
    // OnPointerHold comes here again and again while there is no bed; without this check the
    // tweens below would start anew each time.
    if (!isTipped) return;
    isTipped = false;
    pouring.Stop();
    pouring = {};
    water.Stop();
    StopParticles();
    auto sprites = Draggable()->Sprites();
    // Turning around a point has also moved the pictures, so both angle and place must go back.
    Tween::RotateTo(sprites, 0, 0.2f).Local();
    Tween::MoveTo(sprites, {0, 0}, 0.2f).Local();
}
