/*
 * Moves vehicles that follow a finger within a zone, and takes some of them through gates into
 * other rooms. Pointer events only note the state: whether a finger drives, where it holds the
 * vehicle, and whether the vehicle goes on afterwards. Update then makes one step a frame with
 * DriveTowards, puts the vehicle on the surface below it, and fits the engine sound to the length
 * of that step. While a finger holds the vehicle, CheckGates also looks for a gate of its path in
 * the table of KTEDrivableManager, and ChangeRoom moves the vehicle to the spawn listed for that
 * gate.
 */
#include "behaviours/vehicles/driving.h"

#include "core/basics/polygons.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "core/objects/placement.h"
#include "core/objects/room_navigator.h"
#include "engine/object/unused_fields.h"

// ---- driving

DESCRIBE(DrivenVehicle);

static constexpr float kStands = 0.01f;  // units in a frame: a smaller step is no movement

// Keeps the first scale, whose size DriveTowards uses whenever it turns the vehicle, so a subclass
// with its own Start has to call this one. The engine sound begins at volume 0 and swells later. A
// kinematic body isn't pulled down by gravity.
void DrivenVehicle::Start() {
    scale = Scale();
    engine = LoopSound(dragSound, 0);
    auto body = Get<Rigidbody2D>();
    if (!body) return;
    body->SetSimulated(true);
    body->SetKinematic(true);
}

// Loudness goes back to 0 too, so the next drive swells from silence again.
void DrivenVehicle::StandStill() {
    driving = false;
    moveSpeed = loudness = 0;
    engine.Stop();
}

// Makes one step towards the target and notes its length in moveSpeed, which the sound and the
// gates read.
void DrivenVehicle::DriveTowards(Vector2 target, LayerMask zone) {
    Vector2 from = WorldPosition();
    auto hit = PolyNavigation::GetLimitedDestinationInPolygon(target, from, zone);
    // True if the vehicle stands outside the zone but the way to the target crosses it. It then
    // goes straight for the hit point instead of sliding along an edge: with normalSpeed 0.5 and 4
    // units to go, this step is 2 units.
    bool isBeside = !Physics2D::OverlapPoint(from, zone) && Physics2D::Linecast(from, target, zone);  // put outside
    Vector2 to = isBeside
                     ? Lerp(from, hit.point, normalSpeed)
                     : PolyNavigation::GetSlidedDestinationInPolygon(from, hit, normalSpeed, slideSpeed, 0.1f, zone);
    moveSpeed = Distance(from, to);
    // Steps below 0.1 units don't turn the vehicle, or it would flip to and fro under a finger
    // that hardly moves. The pictures look to the left, so a drive to the right needs a negative x
    // scale.
    if (turnToDirection && moveSpeed >= 0.1f && to.x != from.x)
        SetScale({to.x > from.x ? -std::abs(scale.x) : std::abs(scale.x), scale.y});
    SetWorldPosition(to);
}

void DrivenVehicle::UpdateEngineSound() {
    if (!engine) return;
    bool isHeard = dragSoundWhenIdle ? driving : moveSpeed > kStands;
    // With the default dragSoundSpeed of 0.5 the loudness changes by 5 a second, so it goes from 0
    // to 1 in 0.2 seconds, and fades as fast.
    loudness = MoveTowards(loudness, isHeard ? dragSoundMaxVolume : 0, Time::Delta() * dragSoundSpeed * 10);
    engine.SetVolume(loudness);
    if (loudness == 0) {
        engine.Stop();
        return;
    }
    if (!engine.IsPlaying()) engine.Play();
    // Maps the step to 0 to 1 for the curve: with normalSpeed 0.5, a step of 0.255 units gives
    // 0.5. While the vehicle stands, the last pitch stays.
    if (moveSpeed > kStands) engine.SetPitch(dragSoundPitch.Evaluate(InverseLerp(kStands, normalSpeed, moveSpeed)));
}

// ---- paths

DESCRIBE(KTEDrivableManager::DrivableManagerNode, name, rgate, rspawn);
DESCRIBE(KTEDrivableManager::DrivableManagerPath, name, nodes);
DESCRIBE(KTEDrivableManager, paths, isReady).ContentOnly({"isReady"});

KTRoomNavigator* KTEDrivableManager::DrivableManagerNode::gate() const { return rgate.GetTarget<KTRoomNavigator>(); }

// The first manager stays the Instance; a later one destroys its own game object.
void KTEDrivableManager::Awake() {
    if (Instance && Instance != this)
        Destroy(gameObject);
    else
        Instance = this;
}

// Only warns about gaps in the table. The paths stay in use as they are, so callers still have to
// check for a missing spawn.
void KTEDrivableManager::Start() {
    if (paths.empty()) Error("Create at least one <b>Path</b> in the <b>Drivable Manager</b>.");
    for (auto& path : paths) {
        if (path.nodes.empty()) Error("Add at least one <b>Node</b> to the '" + path.name + "' <b>Path</b>.");
        for (size_t i = 0; i < path.nodes.size(); ++i) {
            if (!path.nodes[i].spawn())
                Error("Be sure to add a <b>Spawn</b>(Transform) to the '" + path.name +
                      "' <b>Drivable System</b>'s node #<b>" + std::to_string(i) + "</b>");
        }
    }
    isReady = true;
}
void KTEDrivableManager::Error(const std::string& message) { LogWarning("<color=#880000>" + message + "</color>"); }
const KTEDrivableManager::DrivableManagerPath* KTEDrivableManager::GetPath(const std::string& key) const {
    for (auto& path : paths)
        if (path.name == key) return &path;
    Error("Requested <b>Drivable Path</b>: " + key + " not existing.");
    return nullptr;
}
// The first node that fits both the path and the gate, or null. Unlike GetPath it logs nothing,
// because CheckGates asks it again and again during a hold, also for doors that aren't on the
// path.
const KTEDrivableManager::DrivableManagerNode* KTEDrivableManager::GetNode(const std::string& key,
                                                                           const KTRoomNavigator* gate) const {
    for (auto& path : paths) {
        for (auto& node : path.nodes)
            if (path.name == key && node.gate() == gate) return &node;
    }
    return nullptr;
}

// ---- through the gates

DESCRIBE_WITH_UNUSED(KTEDrivable, pathKey, normalSpeed, slideSpeed, turnToDirection, inertiaForce, sortingPoint,
                     bodywork, startSound, startSoundVolume, endSound, endSoundVolume, dragSound, dragSoundMaxVolume,
                     dragSoundWhenIdle, dragSoundSpeed, dragSoundPitch, delayBeforeChangeRoom,
                     UNUSED_FIELD(int, currentNode))
    .ContentOnly({"bodywork"})
    .Ignores({"debugDraw"});

static LayerMask Zone() { return LayerMask::Of("L_DRIVABLE_ZONE"); }

void KTEDrivable::Start() {
    Super::Start();
    if (!sortingPoint || sortingPoint->Parent() != transform)
        KTEDrivableManager::Error(
            "Make sure you have a GameObject's Transform (which is a child of the Drivable) set as Sorting Point for " +
            GetName());
    // The result isn't needed: the call is there for the warning it logs if no path has this key.
    if (KTEDrivableManager::Instance) KTEDrivableManager::Instance->GetPath(pathKey);
    if (!bodywork) return;
    // A finger on the bodywork is passed on to the vehicle's own clickable, so both take the same
    // way through the pointer methods below.
    bodywork->OnPointerDown.Add(this, [this](Object*, Vector2 position) { Clickable()->PointerDown(position); });
    bodywork->OnPointerHold.Add(this, [this](Object*, Vector2 position) { Clickable()->PointerHold(position, 0); });
    bodywork->OnPointerUp.Add(this, [this](Object*, Vector2 position) { Clickable()->PointerUp(position); });
}

void KTEDrivable::OnPointerDown(Vector2 position) {
    driving = true;
    // Keeps the held spot under the finger. If the finger is at x 5 and the vehicle at 4, the
    // offset is 1, and a finger at 7 sends the vehicle to 6.
    offset = position - WorldPosition();
    PlaySound(startSound, startSoundVolume);
}

// Inertia is left as it is: if it is set, Update drives on to the last target. The wait at a gate
// begins anew with the next hold.
void KTEDrivable::OnPointerUp(Vector2) {
    driving = false;
    timeBeforeChangeRoom = 0;
    PlaySound(endSound, endSoundVolume);
}

void KTEDrivable::OnPointerHold(Vector2) {
    driving = true;  // another finger may have let go
    inertia = inertiaForce > 0;
    CheckGates();
}

void KTEDrivable::Update() {
    // Set to 0 first, so that a frame without a drive counts as standing.
    moveSpeed = 0;
    if (driving || inertia) Drive();
    UpdateEngineSound();
}

void KTEDrivable::Drive() {
    if (driving) {
        mousePosition = Clickable()->PointerPosition() - offset;
        auto view = KTCameraManager::Instance()->GameCamera()->View();  // the passengers stay in view
        float half = Clickable()->EventCollider()->GetBounds().extents.x;
        // Half the vehicle's width is kept free on both sides: in a view from -8 to 8, a vehicle 4
        // units wide gets targets from -6 to 6.
        mousePosition.x = Clamp(mousePosition.x, view.x + half, view.XMax() - half);
    }
    DriveTowards(mousePosition, Zone());
    StandOnZone();
}

// The zone's collider is a child of the surface, so its parent becomes the vehicle's parent. If no
// zone is under the point, the vehicle keeps the parent and order it had. Where the order is 0,
// the height in the room decides what is drawn in front.
void KTEDrivable::StandOnZone() {
    auto ground = Physics2D::OverlapPoint(sortingPoint ? Vector2(sortingPoint->Position()) : WorldPosition(), Zone());
    auto surface = ground ? ground->transform->Parent() : nullptr;
    if (surface && surface != transform->Parent()) {
        placementCollider = surface->gameObject->Get<KTPlacementCollider>();
        transform->SetParent(surface);
    }
    int order = placementCollider ? placementCollider->Order() : 0;  // a floor has no order
    Clickable()->UpdateSorting(order ? order : KTUtilities::GetOrderByY(WorldPosition().y), SpriteLayer::S_INTERACTIVE);
}

// Opens a gate when a finger holds the vehicle against it, at the edge of the zone.
void KTEDrivable::CheckGates() {
    auto& manager = KTEDrivableManager::Instance;
    Ref<KTRoomNavigator> gate;  // a door may stand behind it
    for (auto* collider : Physics2D::OverlapPointAll(Clickable()->PointerPosition(), LayerMask::Of("L_INTERACTIVE"))) {
        auto navigator = collider->Get<KTRoomNavigator>();
        if (navigator && manager && manager->GetNode(pathKey, navigator.get())) gate = navigator;
    }
    if (!gate) {
        // The wait has to be unbroken: a finger that leaves the gate for a moment starts it from
        // 0.
        timeBeforeChangeRoom = 0;
        return;
    }
    // The cast starts at the gate, so it meets the zone's edge on the gate's side. Within 0.1
    // units of that edge the vehicle counts as being at the gate.
    auto edge = Physics2D::Linecast(gate->WorldPosition(), WorldPosition(), Zone());
    // A vehicle that is pulled by its nose may be stopped by the zone's edge before it is beside the gate.
    bool isHeldBack = moveSpeed < kStands && !Physics2D::OverlapPoint(mousePosition, Zone());
    if (isHeldBack || (edge && Distance(edge.point, WorldPosition()) < 0.1f)) ChangeRoom(gate);
}

// Called in each hold at the gate, and does nothing but add up time until the delay is reached.
// Time counts double, so a delay of 1 is over after half a second.
void KTEDrivable::ChangeRoom(KTRoomNavigator* gate) {
    timeBeforeChangeRoom += 2 * Time::Delta();
    auto& manager = KTEDrivableManager::Instance;
    auto* node = timeBeforeChangeRoom >= delayBeforeChangeRoom && manager ? manager->GetNode(pathKey, gate) : nullptr;
    if (!node || !node->spawn()) return;
    timeBeforeChangeRoom = 0;
    transform->SetPosition(node->spawn()->Position());
    transform->SetParent(node->spawn());
    // Has to follow the move, as it looks for the zone under the new position and replaces the
    // spawn as parent if it finds a surface there.
    StandOnZone();
    // The last target lies in the room just left, and inertia would pull the vehicle back towards
    // it.
    inertia = false;
    gate->ChangeRoom(true, false);
}
