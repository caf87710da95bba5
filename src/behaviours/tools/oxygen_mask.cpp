/*
 * Moves a mask between the face of a person in a bed and its hook, with isEquiped as the shared
 * state that says where it belongs. WhenLoaded resolves the references, listens to the mask and
 * the bed, and snaps the mask into place. After that a press clears isEquiped, a hold drags the
 * mask within its reach, and a release ends in Wear or GoBack. LateUpdate runs MoveLine, which
 * keeps a worn mask on the mouth and then hangs the tube from it.
 */
#include "behaviours/tools/oxygen_mask.h"

#include "behaviours/characters/character.h"
#include "core/basics/saving.h"
#include "core/game/audio_controller.h"
#include "core/objects/scoped_pose.h"
#include "engine/animate/tween.h"

DESCRIBE(OxygenMask);
METHODS(OxygenMask, GoBack, SetTank, PlaySound, StopSound, Mute, Unmute);
DESCRIBE(KTCHospitalMask, draggable, animator, bed, Masksocket, alwaysUpdate, bedPos, startPos, maskRotate, mat, color,
         width, lengthX, lengthY, offsetX, offsetY, putSound, breathSound, checkRoom, isEquiped, mute, middle)
    .ContentOnly({"middle"});
DESCRIBE(KTCFireStationOxygenTank, draggable, animator, bed, Masksocket, bedPos, startPos, maskRotate, mat, width,
         lengthX, lengthY, offsetX, offsetY, putSound, breathSound, isEquiped, mute, middle)
    .Order(-1)  // it must see the saved place of the mask before the holder takes the mask
    .NotSaved();

static constexpr float kFlight = 0.5f;  // seconds to the face, and home
static constexpr float kNear = 0.5f;    // units from where it is put on

void OxygenMask::Start() {
    breath = LoopSound(breathSound);
    SetMute(mute);
    tube.line = Within<LineRenderer>(Inactive::Include);
    tube.length = lengthX;
    if (!tube.line) return;
    if (mat) tube.line->SetSharedMaterial(mat);
    tube.line->SetWidth(width, width);
}

void OxygenMask::WhenLoaded() {
    mask = draggable.GetTarget<KTDraggableObject>();
    bedSocket = bed.GetTarget<KTSocket>();
    maskSocket = Masksocket.GetTarget<KTSocket>();
    anim = animator.GetTarget<Animator>();
    // SetTank returns early when no animator is assigned, so the air set here stays on.
    if (!anim) hasAir = true;
    if (mask) {
        Listen(mask->OnPointerDown, &Self::HandleDown);
        Listen(mask->OnPointerHold, &Self::HandleHold);
        Listen(mask->OnPointerUp, &Self::HandleUp);
    }
    if (bedSocket) {
        Listen(bedSocket->OnReceivedObject, &Self::HandleRecieve);
        Listen(bedSocket->OnRemovedObject, &Self::HandleRemove);
    }
    PutInPlace();
    // PutInPlace must run first: it clears isEquiped when nobody is in the bed, and so a mask over
    // an empty bed stays silent.
    breath.SetPlaying(isEquiped && (hasAir || !isTankKnown));
}

// Ends a flight or a drag at its final place, so that no position in mid-air is saved.
void OxygenMask::BeforeSave() { PutInPlace(); }

void OxygenMask::PutInPlace() {
    if (!mask) return;
    // Mouth needs a patient, so a worn mask without one counts as hanging.
    isEquiped = isEquiped && Patient();
    Tween::Stop(mask);
    mask->Physics()->SetKinematic(true);
    mask->transform->SetPosition(isEquiped ? Mouth() : Vector3(StartPos()));
    mask->SetLocalRotation(isEquiped ? maskRotate : 0);
    if (!isEquiped) mask->SetScale({1, 1});
    SetLooksWorn(isEquiped);
    tube.Forget();
}

Vector2 OxygenMask::StartPos() const {
    return startPos.IsAssigned() ? startPos.Target()->transform->Position() : transform->Position();
}

// Where the tube ends at the mask: a part with "end" in its name, or else the mask's own place.
static Vector2 TubeEnd(KTDraggableObject& mask) {
    Vector2 end = mask.WorldPosition();
    if (auto pictures = mask.Sprites())
        for (auto* part : pictures->transform->Children())
            if (NameContains(part->gameObject, "end")) end = part->Position();
    return end;
}

void OxygenMask::MoveLine() {
    if (!mask) return;
    // During the flight to the face the tween owns the position; setting it here too would make
    // the mask jump to the mouth at once.
    if (isEquiped && !flight && Patient()) mask->transform->SetPosition(Mouth());  // it moves with the patient's breath
    // The same lower edge as in NearestInReach: with a home at y 2, offsetY 0 and lengthY 3 the
    // floor is 0.5.
    tube.floor = StartPos().y + offsetY - lengthY / 2;  // the tube stays in the area of the mask, too
    tube.Hang(WorldPosition(), TubeEnd(*mask));
}

KTDraggableObject* OxygenMask::Patient() const {
    // Something in the bed without a KTECharacterController counts as nobody.
    auto sleeper = bedSocket ? bedSocket->FirstPresent() : nullptr;
    return GetFrom<KTECharacterController>(sleeper) ? sleeper.get() : nullptr;
}

// Where the mask is while it is worn.
Vector3 OxygenMask::Mouth() const {
    // Patient() must not be null here; PutInPlace, MoveLine and HandleUp check it beforehand.
    auto mouth = Patient()->Get<KTECharacterController>()->socketData.mouth;
    // The offset is measured at the worn angle, so the result is right even while the mask is
    // still turning.
    ScopedRotation asWorn(mask.get(), maskRotate);
    Vector2 fromPlace = Vector2(mask->transform->TransformPoint(middle)) - mask->WorldPosition();
    return (mouth ? mouth->transform : Patient()->transform)->Position() - Vector3(fromPlace);
}

Vector2 OxygenMask::NearestInReach(Vector2 position) const {
    // This local is the centre of the area and hides the member middle, a point on the mask. With
    // a home at x 0, offsetX 1 and lengthX 3, x may run from -0.5 to 2.5, and a finger at 4 gives
    // 2.5.
    Vector2 middle = StartPos() + Vector2(offsetX, offsetY);
    return {Clamp(position.x, middle.x - lengthX / 2, middle.x + lengthX / 2),
            Clamp(position.y, middle.y - lengthY / 2, middle.y + lengthY / 2)};
}

void OxygenMask::HandlePut() { PlaySoundHere(putSound); }

void OxygenMask::HandleDown() {
    // From here on MoveLine no longer pulls the mask back to the mouth. The breath isn't stopped,
    // as HandleUp decides whether it goes on.
    isEquiped = false;
    // Without this, a mask caught in flight would still make the sound of being put on.
    CancelAfter(&Self::HandlePut);
    StopAllRoutines();
    Tween::Stop(mask);
}

void OxygenMask::HandleHold(Vector2 position) { mask->SetWorldPosition(NearestInReach(position)); }

void OxygenMask::HandleUp(Vector2 position) {
    if (maskSocket) {
        KTSocketTag tag;
        tag.socketTag = maskSocket->socketTag;
        maskSocket->Receive(mask, &tag);
    }
    // Measured from the given position, not from the mask, which may have stopped at the edge of
    // its reach. A distance of 0.4 is near, 0.5 no longer is.
    bool isNear = bedPos.IsAssigned() && Distance(bedPos.Target()->transform->Position(), position) < kNear;
    if (isNear && Patient()) {
        Wear();
        return;
    }
    StopSound();
    GoBack();
}

void OxygenMask::Wear() {
    isEquiped = true;
    mask->Physics()->SetKinematic(true);
    SetLooksWorn(true);
    After(kFlight, &Self::HandlePut);
    // The delay is slightly longer than kFlight, so the breath begins once the mask has arrived.
    if (hasAir) PlaySound(0.6f);
    flight = Tween::MoveTo(mask, Mouth(), kFlight);
    Tween::RotateTo(mask, maskRotate, kFlight);
}

// Leaves the breathing sound alone; HandleUp and HandleRemove call StopSound themselves.
void OxygenMask::GoBack() {
    if (!mask) return;
    isEquiped = false;
    CancelAfter(&Self::HandlePut);
    mask->StopFalling();
    mask->SetScale({1, 1});
    mask->Physics()->SetKinematic(true);
    SetLooksWorn(false);
    Tween::Stop(mask);
    Tween::MoveTo(mask, Vector3(StartPos()), kFlight);
    Tween::RotateTo(mask, 0, kFlight);
}

void OxygenMask::SetLooksWorn(bool worn) {
    if (anim) anim->SetBool("move2", worn);
}

void OxygenMask::SetTank(bool on) {
    if (!animator.IsAssigned()) return;
    hasAir = on;
    isTankKnown = true;
    if (!on) StopSound();
    // The mask is already on the face, so there is no flight to wait for.
    if (on && isEquiped) PlaySound(0);
}

void OxygenMask::PlaySound(float delay) {
    if (!breath.IsPlaying()) breath.Play(delay);
}

void OxygenMask::SetMute(bool on) {
    mute = on;
    if (auto controller = breath.Controller()) controller->Source()->mute = on;
}

void OxygenMask::HandleRecieve() {
    auto patient = GetFrom<KTECharacterController>(Patient());
    auto snore = patient ? patient->SleepAudioController() : nullptr;
    if (snore) snore->Stop();
}

void OxygenMask::HandleRemove(KTDraggableObject* thing) {
    SetLooksWorn(false);
    // A mask in a finger has isEquiped false already, so it isn't pulled away when the patient
    // leaves the bed.
    if (!isEquiped || thing == mask) return;
    GoBack();
    StopSound();
}

void KTCHospitalMask::Start() {
    // Must come first, as it finds tube.line.
    Super::Start();
    if (tube.line) tube.line->SetColors(color, color);
}

void KTCHospitalMask::OnRoomShownOrHidden(bool shown) {
    if (tube.line && checkRoom) tube.line->SetEnabled(shown);
}

void KTCFireStationOxygenTank::Start() {
    auto savedMask = Saving::IsLoading() ? draggable.GetTarget<KTDraggableObject>() : nullptr;
    // BeforeSave leaves the mask either at home or on a mouth, so the distance tells which: 0.05
    // means hanging, 2 means worn. PutInPlace still clears the flag if the bed is empty.
    if (savedMask && Distance(savedMask->WorldPosition(), StartPos()) > 0.1f) isEquiped = true;  // it isn't at its hook
    Super::Start();
}
