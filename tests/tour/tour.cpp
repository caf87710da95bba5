#include "tour.h"

#include <thread>

#include "behaviours/characters/character.h"
#include "behaviours/characters/shifter.h"
#include "behaviours/characters/visibility.h"
#include "behaviours/food/potion.h"
#include "behaviours/motion/floating.h"
#include "core/basics/binary_date.h"
#include "core/game/game_manager.h"
#include "core/game/save_manager.h"
#include "core/objects/placement.h"
#include "engine/device/device.h"
#include "engine/device/touch.h"
#include "engine/draw/screen.h"
#include "engine/math/random.h"
#include "engine/ui/canvas.h"
#include "ui/bottom_menu.h"

static KTCameraManager& Cameras() { return *KTCameraManager::Instance(); }

std::string DescribePlace(Vector2 place) {
    char text[32];
    std::snprintf(text, sizeof text, "(%.1f, %.1f)", place.x, place.y);
    return text;
}

bool IsInTown() { return KTGameManager::GameStarted() && KTGameManager::Instance()->GameName != "Builder"; }

// Another thread reads the town. Without the short sleep, all frames would be over before the town is there.
void AwaitTown() {
    if (KTGameManager::GameStarted() && !IsInTown()) Scene::Load("Town");
    for (int frame = 0; frame < 20'000 && !IsInTown(); ++frame) {
        Frame::Advance();
        if (!KTGameManager::Instance()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

static void TakePresentOfToday() {
    auto& days = KTSaveManager::Instance()->dailyGifts;
    if (days.currentWeekDay)
        days.lastYearDay = BinaryDate::Now();
    else
        days.CollectDay();
}

void Tour::Open(const std::string& scene) {
    Device::SetScreenSize(kPhone);
    Random::Seed(1);
    Scene::Load(scene);
    AwaitTown();
    ASSERT_TRUE(KTGameManager::GameStarted()) << log.All();
    TakePresentOfToday();
    KTSaveManager::Instance()->Save();
    Frame::Advance(30);
    Check("the start");
}

void Tour::UseAnotherApp() {
    Device::ReportPause(true);
    Device::ReportPause(false);
}

void Tour::CloseApp() {
    Device::ReportPause(true);
    Frame::Reset();
}

// ---- rooms

void Tour::GoTo(const std::string& room, float x) {
    AwaitTown();
    auto* entry = KTGeneralGameManager::Instance()->ReturnReferencedRoom(room);
    if (!entry) throw std::runtime_error("there is no room " + room);
    Cameras().GoToRoom(*entry, InverseLerp(entry->leftLimit, entry->rightLimit, x));
    Frame::Advance();  // a held thing follows the camera
}

const Transform* PlaceOf(const Component* thing) {
    auto person = thing->Above<KTECharacterController>();
    return person && person->IsInMenu() ? person->Visibility()->transform : thing->transform;
}

std::string RoomOf(const Component* thing) {
    auto* place = PlaceOf(thing);
    bool isHidden = place->Position().y > 100;  // in the hand of somebody in a car
    auto* room = isHidden ? nullptr : KTGeneralGameManager::Instance()->RoomAt(place->Position().x);
    return room && place->gameObject->Above<KTRoom>() ? room->RoomName : "";
}

bool Tour::IsHere(const KTRoomNavigator* arrow) {
    auto room = arrow->Above<KTRoom>();
    return !room || room->IsInThisRoom();
}

void Tour::Show(const Component* thing) {
    auto room = RoomOf(thing);
    if (!room.empty()) GoTo(room, PlaceOf(thing)->Position().x);  // else the thing moves with the camera, or is away
}

void Tour::TakePicture(const std::string& name, Vector2Int screen) {
    static const auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "pictures";
    std::filesystem::create_directories(folder);
    ASSERT_TRUE(Screen::OpenHidden(screen));
    Frame::Advance();
    EXPECT_TRUE(Screen::Save(folder / (name + ".png")));
    Screen::Close();
    Device::SetScreenSize(kPhone);
}

// ---- fingers

static Vector2 Pixel(Vector2 place) { return Cameras().GameCamera()->WorldToScreen(place); }

void Tour::Press(Vector2 place, int finger) {
    Input::Press(finger, Pixel(place));
    Frame::Advance();
}

Vector2 Tour::Finger(int finger) {
    for (auto& touch : Input::Touches())
        if (touch.fingerId == finger) return Cameras().GameCamera()->ScreenToWorld(touch.position);
    throw std::runtime_error("finger " + std::to_string(finger) + " doesn't touch the screen");
}

// Converts the place in each frame, because the camera may move.
void Tour::Move(Vector2 to, int frames, int finger) {
    Vector2 from = Finger(finger);
    for (int i = 1; i <= frames; ++i) {
        Input::Move(finger, Pixel(Lerp(from, to, float(i) / frames)));
        Frame::Advance();
    }
}

void Tour::Release(int finger) {
    Input::Release(finger);
    Frame::Advance();
}

void Tour::Tap(Vector2 place) {
    Press(place);
    Frame::Advance();
    Release();
}

std::optional<Vector2> Tour::TouchPlaceOf(IRequireOrderAndLayerUpdate* thing) {
    Ref<Collider2D> collider;
    for (auto* candidate : thing->gameObject->GetAll<Collider2D>())
        if (!collider && candidate->IsTrigger()) collider = candidate;
    if (!collider || !collider->Enabled()) return {};
    auto bounds = collider->GetBounds();
    Vector2 middle = bounds.center;
    constexpr int kSteps = 8;
    constexpr float kInside = 0.98f;  // a touch on the very edge works only by chance
    std::vector<Vector2> places;
    for (int i = 1; i < kSteps * kSteps; ++i) {
        Vector2 part(float(i % kSteps) / kSteps - 0.5f, float(i / kSteps) / kSteps - 0.5f);
        places.push_back(middle + part * kInside * Vector2(bounds.Size()));
    }
    // Begins in the middle, where mostly nothing is in front of the thing.
    std::ranges::stable_sort(places, {}, [&](Vector2 place) { return Distance(place, middle); });
    auto found = std::ranges::find_if(places, [&](Vector2 place) {
        return place.y > 0 && Cameras().GetObjectAtPosition(place) == As<IInput>(thing) &&
               !Canvas::FrontGraphicAt(Pixel(place));  // no button of the interface covers it
    });
    return found == places.end() ? std::nullopt : std::optional(*found);
}

Vector2 Tour::Middle(KTDraggableObject* thing) {
    auto physics = thing->Physics();
    if (physics->sweepType == KTPhysics::SweepType::UseCustom) return thing->WorldPosition() + physics->boxOffset;
    return physics->DraggableCollider()->GetBounds().center;
}

void Tour::WaitUntilStill(KTDraggableObject* thing) {
    Ref<KTDraggableObject> watched = thing;
    Frame::Advance(20);  // the thing may still glide into a socket or out of the finger
    auto isMoving = [&] {
        return watched->IsFalling() || watched->IsGliding() || watched->Physics()->Velocity() != Vector2();
    };
    for (int i = 0; i < 150 && watched && isMoving(); ++i) Frame::Advance();
    Frame::Advance(3);  // until the thing belongs to the surface on which it lies
}

// ---- faults

void Tour::ReportFault(const std::string& fault, const std::string& done) {
    if (!asksOnlyToGoOn && reportedFaults.insert(fault).second) ADD_FAILURE() << fault << "\n  after " << done;
}

void Tour::CheckLog(const std::string& done) {
    for (auto& line : log.lines)
        if (line.level == LogLevel::Error) ReportFault("the log says: " + line.text, done);
    log.lines.clear();
}

void Tour::Check(const std::string& done) {
    CheckLog(done);
    for (auto& fault : FaultsOfTown()) ReportFault(fault, done);
}

namespace {

bool IsFinite(const Transform& transform) {
    auto& world = transform.ToWorld();
    Vector3 sum = world.origin + world.x + world.y;
    return std::isfinite(sum.x + sum.y + sum.z);
}

// Somebody who waits is in one group of the strip. Unless the strip owns them, they return as soon as their place is in
// view.
std::string FaultOfWaiting(KTECharacterController& person) {
    auto& menu = *BottomMenu::Instance();
    int groups = 0;
    for (auto& [name, group] : menu.menuObjects)
        groups += int(std::count(group.begin(), group.end(), person.gameObject));
    if (groups != 1) return "waits in " + std::to_string(groups) + " groups";
    auto row = person.transform->Parent();
    if (row ? row->gameObject->name != "objects" : !menu.IsPutAway(person.gameObject))
        return "should wait in the strip, but is at " + DescribePlace(person.WorldPosition());
    auto probe = person.Visibility();
    if (person.OwnedByMenu()) return "";
    constexpr float kTown = 1e5f;  // no room lies farther away
    if (std::abs(probe->WorldPosition().x) > kTown) return "waits to be seen where nobody looks";
    // A shelf that is there only at night brings its people back when it appears.
    if (!probe->IsObjectVisible() || !probe->gameObject->ActiveInHierarchy()) return "";
    // A swing may have moved the place into view in this very frame.
    bool isNoticed = probe->isVisibleStatus != KTEVisibility::VisibleStatus::Invisible;
    return isNoticed ? "isn't there though its place is seen" : "";
}

// For a thing that lies about, in nobody's hand and in no machine.
std::string FaultOfLoose(KTDraggableObject& thing) {
    auto room = thing.Above<KTRoom>();
    if (!room && thing.Physics()->Velocity() != Vector2()) return "";  // like somebody who jumps off a diving board
    if (!room) return "belongs to no room, at " + DescribePlace(thing.WorldPosition());
    auto* limits = KTGeneralGameManager::Instance()->ReturnReferencedRoom(room->RoomTag);
    Vector2 place = thing.WorldPosition();
    if (place.y < -50) return "";  // put aside until it is wanted again
    auto holder = thing.transform->Parent()->Above<KTDraggableObject>();
    bool isTaken = holder && holder->CurrentSocketParent();  // maybe by a cloud in the next room
    auto surface = thing.transform->Parent()->Get<KTPlacementCollider>();
    bool isOnBoard = surface && !surface->Collider()->IsTrigger() && !surface->dynamicOrder;
    float margin = isOnBoard ? 1 : 0;  // a trolley's board may go behind a curtain
    bool isOutside = place.x < limits->leftLimit - margin || place.x > limits->rightLimit + margin || place.y > 20;
    if (isOutside && !isTaken) return "is outside of its room, at " + DescribePlace(place);
    if (thing.Physics()->SupportBottom() < -0.1f) return "is below the floor, at " + DescribePlace(place);
    if (thing.IsFalling() || thing.Physics()->Velocity() != Vector2()) return "";  // like after a jump on a trampoline
    if (thing.Physics()->Body2D()->GravityScale() < 0) return "";                  // a balloon begins to rise
    if (thing.SortingLayerID() == SortingLayers::Id("S_DRAGGABLE")) return "is still drawn as if a finger held it";
    if (!surface || surface->Get<Floating>()) return "";
    auto bounds = surface->Collider()->GetBounds();
    float feet = thing.Physics()->SupportBottom();
    bool isOnSurface = feet >= bounds.Min().y - 0.3f && feet <= bounds.Max().y + 0.3f;
    return isOnSurface ? "" : "doesn't stand there, but at " + DescribePlace(place);
}

std::string FaultOf(KTDraggableObject& thing) {
    if (!IsFinite(*thing.transform)) return "is nowhere";
    auto person = thing.Get<KTECharacterController>();
    if (person && person->IsInMenu()) return FaultOfWaiting(*person);
    if (thing.IsMoving()) return "";
    auto potion = thing.Get<KTEPotion>();
    if (potion && potion->hiddenCharacter) return "";  // somebody drank it, and it is full again when the spell ends
    auto socket = thing.CurrentSocketParent();
    if (socket) return socket->Contains(&thing) ? "" : "thinks that " + socket->Describe() + " holds it";
    auto wearer = thing.Above<KTECharacterController>();
    if (wearer && wearer->IsInMenu()) return "";  // like a sticker on a waiting person
    auto shifter = thing.Get<KTEDraggableShifter>();
    if (auto beside = shifter ? shifter->selectedSocket : nullptr)
        return thing.transform->Parent() == beside->transform->Parent() ? "" : "has left its place beside a socket";
    return FaultOfLoose(thing);
}

std::string FaultOf(KTSocket& socket) {
    for (auto& held : socket.DraggablesList()) {
        if (!held) return "holds something that is gone";
        auto place = held->CurrentSocketParent();  // the socket, or one inside of it, like under a blanket
        if (!place || !place->transform->IsWithin(socket.transform))
            return "holds " + held->Describe() + ", which doesn't know of it";
        if (!held->transform->IsWithin(socket.transform) && !PlaceOf(held)->IsWithin(socket.transform))
            return "holds " + held->Describe() + ", which stands elsewhere";
    }
    return "";
}

}  // namespace

std::vector<std::string> FaultsOfTown() {
    std::vector<std::string> faults;
    auto look = [&](auto& component) {
        auto fault = FaultOf(component);
        if (!fault.empty()) faults.push_back(component.Describe() + " " + fault);
    };
    for (auto* thing : GameObject::FindAll<KTDraggableObject>()) look(*thing);
    for (auto* socket : KTSocket::sockets)
        if (socket->gameObject->ActiveInHierarchy()) look(*socket);
    std::map<Origin, KTDraggableObject*> originals;
    for (auto* thing : GameObject::FindAll<KTDraggableObject>(Inactive::Include)) {
        auto& origin = thing->gameObject->sceneOrigin;
        if (!origin.file || origin.IsCopy()) continue;
        auto [original, isFirst] = originals.emplace(origin, thing);
        if (!isFirst) faults.push_back(thing->Describe() + " is there twice, also as " + original->second->Describe());
    }
    return faults;
}
