/*
 * Runs a car that can break down, get dirty, be repaired and drive. In each frame the car checks
 * its wheels, switches its motor on or off, measures how far it moved and tests that way for
 * holes, nails and mud. Fuel, oil, charge, wheels and repair signs sit in components of their own,
 * which the car reads and resets. Loading has to come first, because it records the room, the
 * position and the state of the wheels that later changes are compared with. The door passes a
 * drag on to the car and keeps a tap for itself.
 */
#include "locations/garage/car.h"

#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/vehicles/driving.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "engine/animate/tween.h"
#include "engine/draw/camera.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"
#include "locations/garage/tow.h"
#include "locations/garage/wheel.h"

DESCRIBE(KTCGarageCarColor, color, sprites, preview);
METHODS(KTCGarageCarColor, UpdateColor);
DESCRIBE(KTCGarageCharged, charged);
DESCRIBE(KTCGarageScrech, scrached, scrach1, scrach2);
METHODS(KTCGarageScrech, Fade);

void KTCGarageCarColor::UpdateColor() {
    for (auto& part : sprites)
        if (part) part->SetColor(color);
    for (auto& picture : preview)
        if (auto part = GetFrom<SpriteRenderer>(picture.Target())) part->SetColor(color);
    if (auto car = Get<KTCGarageCarTire>()) car->UpdateSigns();  // one of them shows this car
}

bool KTCGarageScrech::IsSeen() const { return scrached || (scrach1 && scrach1->GetColor().a > 0); }

// One stroke. Both pictures are set from the alpha of the first, so the second is a stroke further
// gone: from 1, the first call leaves 0.95 and 0.9. The clamp lets the first end at exactly 0,
// which the comparison needs. Only the call after that clears the flag.
void KTCGarageScrech::Fade() {
    constexpr float kStroke = 0.05f;
    float alpha = scrach1 ? scrach1->GetColor().a : 0;
    if (alpha == 0) {
        scrached = false;
        return;
    }
    scrach1->SetAlpha(std::max(alpha - kStroke, 0.f));
    if (scrach2) scrach2->SetAlpha(std::max(alpha - 2 * kStroke, 0.f));
}

// ---- driving

void CarMotion::Follow(const Component& car) {
    constexpr float kJump = 3;  // units in one frame: the car didn't drive, but was put there
    float x = car.transform->Position().x;
    // lastX moves on even when the distance is dropped below, so the frame after a jump is
    // measured normally again.
    distance = x - std::exchange(lastX, x);
    if (std::abs(distance) > kJump) distance = 0;
}

// Tests the whole way the wheel went in this frame, so a fast car can't skip a small thing. After
// a move of +1 the thing may lie from 1.45 left of the wheel to 0.45 right of it. Vertically it
// must lie 0.1 to 0.9 below the wheel's position, as kRadius shifts the middle down by half a
// unit.
bool CarMotion::Hits(const KTSocket& wheel, const RGameObject& obstacle) const {
    constexpr float kWide = 0.45f, kDeep = 0.4f, kRadius = 0.5f;
    auto thing = obstacle.Target();
    if (distance == 0 || !thing || !thing->ActiveInHierarchy()) return false;
    Vector2 offset = Vector2(thing->transform->Position()) - wheel.WorldPosition() + Vector2(0, kRadius);
    return std::abs(offset.y) < kDeep && offset.x > std::min(-distance, 0.f) - kWide &&
           offset.x < std::max(-distance, 0.f) + kWide;
}

// ---- fuel and oil

DESCRIBE(KTCGarageGasFillUp, gasLvl, car, anim, gulp, spout).ContentOnly({"gulp", "spout"});
METHODS(KTCGarageGasFillUp, StartFill, StopFill);

// While a filling runs, a second call changes nothing, not even the speed.
void KTCGarageGasFillUp::PourIn(float everyHalfSecond) {
    if (!filling) filling = StartRoutine(Fill(everyHalfSecond));
}

// Undoes the turn and the mirroring of Tilt, but only for a nozzle that really left. One that sits
// in the socket keeps its pose.
void KTCGarageGasFillUp::OnDraggableExitOverMe(KTDraggableObject* nozzle, Vector2) {
    StopFill();
    if (Socket()->Contains(nozzle)) return;
    nozzle->SetLocalRotation(0);
    nozzle->SetScale({1, 1});
}

void KTCGarageGasFillUp::OnReceivedObject(KTDraggableObject* nozzle) {
    Tilt(nozzle);
    if (anim) anim->SetEnabled(false);
}

void KTCGarageGasFillUp::OnRemovedObject(KTDraggableObject*) {
    if (anim) anim->SetEnabled(true);
    MakeTouchable(car);
}

void KTCGarageGasFillUp::Tilt(KTDraggableObject* nozzle) {
    constexpr float kTilt = 25.5f;           // degrees
    bool isIn = Socket()->Contains(nozzle);  // then the nozzle turns with the car by itself
    float side = !isIn && car && car->transform->LocalScale().x < 0 ? -1.f : 1.f;
    Vector2 position(side * spout.x, spout.y);
    if (isIn)
        nozzle->SetLocalPosition(position);
    else
        nozzle->SetWorldPosition(WorldPosition() + position);
    nozzle->SetLocalRotation(side * kTilt);
    nozzle->SetScale({side, 1});
}

// The first portion comes at once, the others half a second apart. The clamp makes the level stop
// at exactly kFull, whatever the portion.
Routine KTCGarageGasFillUp::Fill(float everyHalfSecond) {
    for (; gasLvl < kFull; co_await Seconds(0.5f)) gasLvl = std::min(gasLvl + everyHalfSecond, kFull);
}

DESCRIBE(KTCGarageOilFunellSocket, oil, car);

// The hint for the funnel is over: it is the car's, or the first child.
void KTCGarageOilFunellSocket::OnReceivedObject(KTDraggableObject* funnel) {
    if (car && car->oilFunel) car->oilFunel->SetSprite(nullptr);
    auto* first = NumOfChilds() > 0 ? transform->Child(0) : nullptr;
    // The funnel itself may be the first child by now, and then its picture must stay.
    if (auto hint = GetFrom<SpriteRenderer>(first); hint && first != funnel->transform) hint->SetSprite(nullptr);
}

// ---- faults and tools

DESCRIBE(KTCGarageCarRepairTool, smokePart, blinkers, scretchClosed, scratchOpen, mud, gasFunel, oilFunel, redCharger,
         blackCharger, gasFunnleSocket, oilFunnelSocket, redChargerSocket, blackChargerSocket, mudSound);
METHODS(KTCGarageCarRepairTool, StartSmokeParticle, StopSmokeParticle, StartBlinkers, StopBlinkers, MakeScratch,
        MakeMudy, DeactivatePreviews, DroppAllRepairTools);

// SetCarForRepair calls this too, after it has changed oil and charge, so it must work more than
// once and set both signs either way.
void KTCGarageCarRepairTool::WhenLoaded() {
    auto car = Get<KTCGarageCarTire>();
    if (!car) return;
    smokePart.PlayOrStop(!car->HasOil());
    if (car->IsCharged())
        StopBlinkers();
    else
        StartBlinkers();
}

// At most one blinking routine runs. Blinker uses the lamp without a check, so this one for a
// missing lamp has to stay.
void KTCGarageCarRepairTool::StartBlinkers() {
    if (!blinking && blinkers) blinking = StartRoutine(Blinker());
}

void KTCGarageCarRepairTool::StopBlinkers() {
    // The routine may stop while the lamp is lit, so the lamp is hidden afterwards.
    blinking.Stop();
    SetShown(blinkers, false);
}

Routine KTCGarageCarRepairTool::Blinker() {
    for (bool on = true;; on = !on) {
        blinkers->SetActive(on);
        co_await Seconds(1);
    }
}

void KTCGarageCarRepairTool::MakeScratch() {
    for (auto& scratch : {scretchClosed, scratchOpen})
        if (scratch) scratch->SetAlpha(1);
}

void KTCGarageCarRepairTool::MakeMudy() {
    PlaySoundHere(mudSound);
    if (!mud) return;
    mud->mudy = 1;
    mud->UpdateMud();
}

void KTCGarageCarRepairTool::DeactivatePreviews() {
    for (auto& hint : {gasFunel, oilFunel, redCharger, blackCharger})
        if (hint) hint->SetSprite(nullptr);
}

// Empties the four tool sockets and also the tank's own socket, which holds the nozzle.
void KTCGarageCarRepairTool::DroppAllRepairTools() {
    for (auto& socket : {gasFunnleSocket, oilFunnelSocket, redChargerSocket, blackChargerSocket})
        if (socket) socket->DiscardAll();
    if (auto tank = Within<KTCGarageGasFillUp>()) tank->Socket()->DiscardAll();
}

// ---- wheels

DESCRIBE_WITH_UNUSED(KTCGarageCarTiresNew, UNUSED_FIELD(Ref<KTPhysics>, backTirePhysics),
                     UNUSED_FIELD(Ref<KTPhysics>, frontTirePhysics), tireSocketFront, tireSocketBack, tireRemovedEvent,
                     tireReceivedEvent, tireCounter);
METHODS(KTCGarageCarTiresNew, SetTireBlock);

void KTCGarageCarTiresNew::WhenLoaded() {
    for (auto& socket : {tireSocketFront, tireSocketBack}) {
        if (!socket) continue;
        Listen(socket->OnReceivedObject, &Self::HandleTireReceived);
        Listen(socket->OnRemovedObject, &Self::HandleTireRemoved);
    }
    CountTires();
}

// Counts afresh from the sockets instead of adding and subtracting, so wheels that were there at
// loading are included and the number can't drift.
void KTCGarageCarTiresNew::CountTires() {
    tireCounter = 0;
    for (auto& socket : {tireSocketFront, tireSocketBack}) tireCounter += socket ? socket->Count() : 0;
}

void KTCGarageCarTiresNew::HandleTireReceived() {
    CountTires();
    // Putting on the first of two wheels is silent; the event comes with the second. Removal is
    // reported for each wheel.
    if (tireCounter == 2) tireReceivedEvent();
}

void KTCGarageCarTiresNew::HandleTireRemoved() {
    CountTires();
    tireRemovedEvent();
}

// A fixed wheel can't be dragged off, and its socket takes part in no touches, since both
// colliders are off. The socket must exist, so callers check that first.
static void SetWheelFixed(const Ref<KTSocket>& socket, bool isFixed) {
    socket->SetCollider(!isFixed);
    if (auto wheel = socket->FirstChild()) wheel->Physics()->DraggableCollider()->SetEnabled(!isFixed);
}

void KTCGarageCarTiresNew::SetTireBlock(bool block) {
    for (auto& socket : {tireSocketFront, tireSocketBack})
        if (socket) SetWheelFixed(socket, block);
}

// ---- the car

DESCRIBE_WITH_UNUSED(KTCGarageCarTire, inCarWash, inGarage, normalNavCarWas, noCarNavCarWas, normalNavGarage,
                     noCarNavGarage, carMud, callTruck, tireBlock1, tireBlock2, potHole, nails, mudSplash, podHole,
                     nail, mud, wheelSocket1, wheelSocket2, UNUSED_FIELD(Ref<Camera>, mainC),
                     UNUSED_FIELD(float, scrolSpeed, 1), gas, oil, charge, smokeParticle, blinker, previewGarage,
                     previewCarWash, warnsOfObstacles, blocksOnlyInside)
    .ContentOnly({"warnsOfObstacles", "blocksOnlyInside"});
METHODS(KTCGarageCarTire, Lift, Unlift, SetCarForRepair, RepairOil, RepairBatery);
EVENTS(KTCGarageCarTire, onMoved);

KTCGarageCarTire* KTCGarageCarTire::FindAt(const GameObject* parkingSpot) {
    auto car = GetWithin<KTCGarageCarTire>(parkingSpot);
    return car.get();
}

// Sockets set in the content win. Otherwise they are the first two children of the car's first
// child, in that order.
void KTCGarageCarTire::Awake() {
    auto* places = NumOfChilds() > 0 ? transform->Child(0) : nullptr;
    if (!places || places->ChildCount() < 2) return;
    if (!wheelSocket1) wheelSocket1 = places->Child(0)->Get<KTSocket>();
    if (!wheelSocket2) wheelSocket2 = places->Child(1)->Get<KTSocket>();
}

void KTCGarageCarTire::WhenLoaded() {
    auto camera = KTCameraManager::Instance();
    lastRoom = camera->CurrentRoom();
    Listen(camera->onRoomChanged, &Self::HandleRoomChanged);
    // Records where the car stands, so the first frame doesn't take its position for a movement.
    motion.Follow(*this);
    wasWhole = IsWhole();
    SetLifted(isLifted);
    // The place must be known before the signs are updated, because they depend on inGarage and
    // inCarWash.
    FindPlace();
    UpdateSigns();
    toolPlaces.clear();
    for (auto* socket : gameObject->AllWithin<KTSocket>(Inactive::Include)) {
        if (!IsForGarageThings(socket)) continue;
        toolPlaces.emplace_back(socket);
        socket->draggableIgnoreInterogations.Add(this, &Self::RefusesAtToolPlace);
    }
    if (!faults) faults = StartRoutine(ShowFaults());
}

// Sockets for tools refuse toys and food. These are for the people in the car, whose hands are behind these sockets.
bool KTCGarageCarTire::RefusesAtToolPlace(KTDraggableObject* thing) {
    // A thing passes if its tag fits any one of the car's tool places, not just the one it is held
    // over.
    return std::ranges::none_of(toolPlaces,
                                [&](auto& socket) { return socket && thing->ContainsSocketTag(socket->socketTag); });
}

// Content needn't say that a car begins in the garage or in the car wash.
void KTCGarageCarTire::FindPlace() {
    // A place that is already known is kept; the search is only for cars without one.
    if (inGarage || inCarWash) return;
    for (auto* exit : GameObject::FindAll<KTCGarageEntranceButton>())
        if (!exit->isEntrance && exit->CarInside() == this) exit->NotePlace(*this);
    auto lamp = GetFrom<KTCGarageCallTruck>(callTruck.Target());
    if (lamp && FindAt(lamp->garage.Target()) == this) inGarage = true;
}

// Keeps lift and wheels in step: while the car is down the blocks show and the wheels are fixed,
// and while it is up the blocks are hidden and the wheels come off.
void KTCGarageCarTire::SetLifted(bool lifted) {
    isLifted = lifted;
    for (auto& block : {tireBlock1, tireBlock2}) SetShown(block, !lifted);
    for (auto& socket : {wheelSocket1, wheelSocket2})
        if (socket) SetWheelFixed(socket, !lifted);
    if (auto tires = Get<KTCGarageCarTiresNew>()) tires->SetTireBlock(!lifted);
}

void KTCGarageCarTire::Unlift() {
    SetLifted(false);
    if (IsWhole()) MakeTouchable(this);
}

void KTCGarageCarTire::DropTools() const {
    if (auto body = Get<KTCGarageCarRepairTool>()) body->DroppAllRepairTools();
}

// Only an empty socket counts here. A flat wheel is still a wheel, though IsWhole rejects it.
bool KTCGarageCarTire::LacksWheel() const {
    auto isEmpty = [](auto& place) { return place && place->Count() == 0; };
    auto tires = Get<KTCGarageCarTiresNew>();
    return isEmpty(wheelSocket1) || isEmpty(wheelSocket2) ||
           (tires && (isEmpty(tires->tireSocketFront) || isEmpty(tires->tireSocketBack)));
}

// Missing sockets are passed over, so a car without wheel sockets counts as whole.
bool KTCGarageCarTire::IsWhole() const {
    for (auto& socket : {wheelSocket1, wheelSocket2}) {
        if (!socket) continue;
        auto wheel = socket->Within<KTCGarageCarWheel>();
        if (!wheel || wheel->isDeflated) return false;
    }
    return true;
}

// A car can drive on the road when it is whole, not towed, and has no nozzle in its tank. A broken car calls for help.
void KTCGarageCarTire::Update() {
    bool isOnRoad = !inGarage && !inCarWash;
    bool isWhole = IsWhole();
    // True only in the frame when the last wheel fault is gone, so the car is made touchable once
    // and not in each frame.
    bool wasBroken = !std::exchange(wasWhole, isWhole);
    if (isWhole && wasBroken) MakeTouchable(this);
    bool isFuelled = gas && gas->Socket()->Count() > 0;
    if (auto motor = Get<KTEDrivable>()) motor->SetEnabled(isWhole && isOnRoad && !isFuelled && !isTowed);
    // The report is repeated in each frame as long as the car stands broken on the road and isn't
    // towed.
    if (auto lamp = GetFrom<KTCGarageCallTruck>(callTruck.Target()); lamp && isOnRoad && !isWhole && !isTowed)
        lamp->ReportBroken(this);
    for (auto& block : {tireBlock1, tireBlock2})
        if (auto picture = GetFrom<SpriteRenderer>(block); picture && blocksOnlyInside) picture->SetEnabled(!isOnRoad);
    if (isOnRoad && warnsOfObstacles) ShowWarnings();
    // Must run once per frame and before the rims and obstacles, which both use the distance it
    // stores. A towed car's rims still turn, but obstacles do nothing to it.
    motion.Follow(*this);
    if (motion.IsMoving())
        for (auto& socket : {wheelSocket1, wheelSocket2}) TurnRim(socket);
    if (motion.IsMoving() && !isTowed) HandleObstacles();
}

void KTCGarageCarTire::HandleObstacles() {
    for (auto& socket : {wheelSocket1, wheelSocket2}) {
        auto wheel = GetWithin<KTCGarageCarWheel>(socket);
        // An empty socket can neither be punctured nor throw up mud.
        if (!wheel) continue;
        if (motion.Hits(*socket, potHole) || motion.Hits(*socket, nails)) wheel->Deflate();
        if (motion.Hits(*socket, mudSplash)) MakeMuddy();
    }
}

void KTCGarageCarTire::MakeMuddy() const {
    auto body = Get<KTCGarageCarRepairTool>();
    auto dirt = body && body->mud ? body->mud : carMud;
    // A wheel can touch the splash for several frames. Stopping here when the car is already fully
    // muddy keeps the sound from starting again each time.
    if (!dirt || dirt->mudy == 1) return;
    if (body && body->mud) {
        body->MakeMudy();
        return;
    }
    dirt->mudy = 1;
    dirt->UpdateMud();
}

// Cars that don't warn of real obstacles get one of the three signs at random, and only when the
// room really changes. For the others ShowWarnings sets the signs.
void KTCGarageCarTire::HandleRoomChanged(RoomInformations* room) {
    bool isOther = room != std::exchange(lastRoom, room);
    if (isOther && !warnsOfObstacles) ShowOnly({podHole.Target(), nail.Target(), mud.Target()}, Random::Index(3));
}

void KTCGarageCarTire::ShowWarnings() const {
    using Warning = std::pair<const RGameObject*, const RGameObject*>;
    for (auto [thing, sign] : {Warning(&potHole, &podHole), Warning(&nails, &nail), Warning(&mudSplash, &mud)})
        if (thing->IsAssigned() && sign->IsAssigned()) sign->Target()->SetActive(thing->Target()->ActiveSelf());
}

// Oil, charge and fuel are reset first, because the signs are worked out from them. The routine
// has to start anew, since it turns on the smoke only at its beginning.
void KTCGarageCarTire::SetCarForRepair() {
    if (oil) oil->oil = false;
    if (charge) charge->charged = false;
    if (gas) gas->gasLvl = 0;
    faults.Stop();
    faults = StartRoutine(ShowFaults());
    if (auto signs = Get<KTCGarageCarRepairTool>()) signs->WhenLoaded();
}

// Looks once a second until oil and charge are both there. With oil but no charge the blinker is
// on for one second and off for the next. Once charged it stays dark, even if the loop still waits
// for oil.
Routine KTCGarageCarTire::ShowFaults() {
    smokeParticle.PlayOrStop(!HasOil());
    for (bool on = true; !HasOil() || !IsCharged(); on = !on) {
        if (HasOil()) RepairOil();
        SetShown(blinker, on && !IsCharged());
        co_await Seconds(1);
    }
    RepairOil();
    RepairBatery();
}

void KTCGarageCarTire::RepairBatery() {
    // Stopped first, or the routine could light the blinker again.
    faults.Stop();
    SetShown(blinker, false);
}

// Puts the car down in a fixed pose. A running tween is stopped first, or it would pull the car
// away again. The parent comes before rotation and scale, which are relative to it, and the
// drawing order follows from the new y. onMoved comes last, so listeners find the car in its final
// state.
void KTCGarageCarTire::StandAt(Vector2 position, Transform* parent) {
    constexpr Vector2 kToTheRight{-1, 1};
    Tween::Stop(this);
    transform->SetParent(parent);
    SetWorldPosition(position);
    SetLocalRotation(0);
    SetScale(kToTheRight);
    auto clickable = Get<KTClickableObject>();
    clickable->UpdateSorting(KTUtilities::GetOrderByY(WorldPosition().y), SpriteLayer::S_INTERACTIVE);
    onMoved();
}

// Finds the free spot nearest to the wanted one, trying left before right in steps of 0.5. With
// the road's middle and the wanted x at 0 and another car at 2, the room there is 2; it grows to
// the left until x = -2.5 has the full 4.5, and the car stands there.
void KTCGarageCarTire::StandOnRoad(Vector2 position, Transform* road) {
    constexpr float kShortest = 7, kStep = 0.5f, kLength = 4.5f;
    float middle = road->Position().x;
    float roadEnd = std::max(kShortest, std::abs(position.x - middle));  // counted from the middle of the road
    float bestX = position.x;
    float bestRoom = -1;
    // Twice roadEnd reaches from one end of the road to the other. If no spot has the full length,
    // the search runs to its end and the roomiest spot is taken.
    for (float distance = 0; distance <= 2 * roadEnd && bestRoom < kLength; distance += kStep) {
        for (float x : {position.x - distance, position.x + distance}) {
            if (std::abs(x - middle) > roadEnd) continue;
            float room = kLength;
            for (auto* otherCar : road->gameObject->AllWithin<Self>())
                if (otherCar != this) room = std::min(room, std::abs(otherCar->WorldPosition().x - x));
            // Only more room replaces a spot, so of equal ones the nearest stays. Because bestRoom
            // begins at -1, the wanted spot is accepted first even when another car stands right
            // on it.
            if (room > bestRoom) {
                bestRoom = room;
                bestX = x;
            }
        }
    }
    StandAt({bestX, position.y}, road);
}

// Garage and car wash exclude each other. With neither set, the car counts as being on the road.
void KTCGarageCarTire::SetPlace(Place place) {
    inGarage = place == Garage;
    inCarWash = place == CarWash;
    UpdateSigns();
}

void KTCGarageCarTire::UpdateSigns() const {
    ShowInside(&Self::inGarage, &Self::normalNavGarage, &Self::noCarNavGarage, &Self::previewGarage);
    ShowInside(&Self::inCarWash, &Self::normalNavCarWas, &Self::noCarNavCarWas, &Self::previewCarWash);
}

// Cars may share a sign. Then it tells whether any of them is inside.
void KTCGarageCarTire::ShowInside(bool Self::*isInside, Sign freeSign, Sign takenSign, Sign preview) const {
    // Finds a car that is inside and uses the same sign as this one. If there are several, the
    // last one found decides.
    auto carOn = [&](Sign sign) {
        const Self* lastCar = nullptr;
        for (auto* car : GameObject::FindAll<Self>())
            if (car->*isInside && (car->*sign).Target() == (this->*sign).Target()) lastCar = car;
        return lastCar;
    };
    if (auto sign = (this->*freeSign).Target()) sign->SetActive(!carOn(freeSign));
    if (auto sign = (this->*takenSign).Target()) sign->SetActive(carOn(takenSign));
    auto picture = (this->*preview).Target();
    if (!picture) return;
    auto* car = carOn(preview);
    picture->SetActive(car);
    // The picture takes the paint of the car found, which needn't be this one.
    if (car) car->SetPreviewColor(picture);
}

void KTCGarageCarTire::SetPreviewColor(GameObject* preview) const {
    auto paint = Get<KTCGarageCarColor>();
    // Paint with alpha 0 counts as no paint, and the preview keeps its colours.
    if (!preview || !paint || paint->color.a == 0) return;
    for (auto* part : preview->AllWithin<SpriteRenderer>(Inactive::Include))
        if (part->GetColor() != kWhite) part->SetColor(paint->color);
}

// ---- the door

namespace {

// The door of a car. A tap opens or shuts it. A finger that presses the door and then moves drives the car.
class CarDoor : public KTInteractive {
    COMPONENT(CarDoor, KTInteractive)

    void OnPointerDown(Vector2 position) override {
        pressedAt = position;
        drives = false;
    }

    // Once the finger has gone 0.2 units it drives until it is lifted, even if it comes back.
    // Pressed at (0, 0), a hold at (0.1, 0) does nothing; at (0.3, 0) the car first gets the press
    // at (0, 0) and then the hold, so its drag begins where the finger did.
    void OnPointerHold(Vector2 position) override {
        constexpr float kTap = 0.2f;  // units; a finger that moves less only taps
        if (!drives && Distance(pressedAt, position) < kTap) return;
        if (!drives) Car()->PointerDown(pressedAt);
        drives = true;
        Car()->PointerHold(position, 0);
    }

    // The car gets a release only if it got a press before.
    void OnPointerUp(Vector2 position) override {
        if (drives)
            Car()->PointerUp(position);
        else
            Get<KTEObjectAnimation>()->PlayTheAnimation();
        drives = false;
    }

  private:
    // The door must be a direct child of the car.
    Ref<KTClickableObject> Car() const { return GetFrom<KTClickableObject>(transform->Parent()); }
    Vector2 pressedAt;
    bool drives = false;
};
DESCRIBE(CarDoor).NotSaved();

}  // namespace
