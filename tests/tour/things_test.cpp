// Does everything in a room bear it to be tapped, dragged, carried away and put into each place that takes it? After
// each touch nothing may stand where nothing can stand, and no error may be logged.

#include "behaviours/characters/shifter.h"
#include "core/basics/menu.h"
#include "core/game/rooms.h"
#include "core/game/utilities.h"
#include "core/objects/character.h"
#include "core/objects/room_navigator.h"
#include "engine/device/services.h"
#include "engine/scene/content.h"
#include "player.h"
#include "shell/desktop_app.h"
#include "visit.h"

namespace {

class TourOfThings : public Visit, public testing::WithParamInterface<std::string> {
  protected:
    TourOfThings() { isSecondDay = false; }
    void SetUp() override;
    void TouchEverything();
    void TakeArrows(const std::string& room);
    void TapAll(const std::string& room);
    void DragAll(const std::string& room);
    void Check(const std::string& done) {
        if (!isTidy) Frame::Advance(12);  // until things that were let go behind others have come forward
        Tour::Check(done);
    }

    bool isTidy = true;  // false: things may cover each other, and only faults of the town count

  private:
    using Thing = IRequireOrderAndLayerUpdate;
    using Tour::Middle;

    // The room's next wanted thing that isn't in `had`. Some things come out only while others are touched.
    template <class T>
    T* Next(const std::string& room, std::set<Thing*>& had, bool (*isWanted)(Thing*)) {
        auto components = GameObject::FindAll<T>();
        for (auto& thing :
             std::vector<Ref<T>>(components.begin(), components.end()))  // a thing may vanish while isWanted runs
            if (thing && !had.count(thing.get()) && RoomOf(thing) == room && isWanted(thing.get()) && thing) {
                had.insert(thing.get());
                return thing.get();
            }
        return nullptr;
    }

    void Expect(bool isSo, const std::string& otherwise) const { EXPECT_TRUE(isSo || !isTidy) << otherwise; }
    void Drag(Ref<KTDraggableObject> thing);
    void MakeWay(KTDraggableObject* thing);
    void MakeWay(KTSocket* socket);
    bool PutAside(IInput* input, float x);
    bool Take(KTDraggableObject* thing, const std::string& from);
    void CarryTo(KTDraggableObject* thing, Vector2 place);
    void DropInto(const Ref<KTDraggableObject>& thing, KTSocket* socket);
    void CarryThroughArrow(const Ref<KTDraggableObject>& thing, KTRoomNavigator* arrow);
    std::vector<KTRoomNavigator*> ArrowsFor(KTDraggableObject* thing);
    static void OpenShutDoor(KTRoomNavigator* arrow);

    std::map<KTRoomNavigator*, int> carried;  // how many things were carried through each arrow
};

void TourOfThings::SetUp() { OpenRooms({GetParam()}); }

// Taps each arrow that is there from the start. It must lead to the room that it names.
void TourOfThings::TakeArrows(const std::string& room) {
    std::vector<Ref<KTRoomNavigator>> arrows;
    for (auto* arrow : GameObject::FindAll<KTRoomNavigator>())
        if (auto in = arrow->Above<KTRoom>(); in && in->Name() == room && arrow->WorldPosition().y < 100)
            arrows.push_back(arrow);
    for (auto& arrow : arrows) {
        auto& target = arrow->goToRoom.RoomName;
        auto isTarget = [&](auto* someRoom) { return someRoom->Name() == target; };
        if (arrow->navigateToLastRoom || std::none_of(KTRoom::rooms().begin(), KTRoom::rooms().end(), isTarget))
            continue;
        GoTo(room, 0);
        Show(arrow);
        auto place = TouchPlaceOf(arrow);
        for (int i = 0; i < 60 && !place; ++i) {  // an arrow rests after a use
            Frame::Advance();
            place = TouchPlaceOf(arrow);
        }
        Expect(bool(place), arrow->Describe() + " is covered");
        if (!place) continue;
        Tap(*place);
        for (int i = 0; i < 60 && Room() == room; ++i) Frame::Advance();
        Expect(Room() == target, arrow->Describe() + " leads to " + Room());
        Check("going to " + Room());
    }
    GoTo(room, 0);
}

void TourOfThings::TapAll(const std::string& room) {
    std::set<Thing*> had;
    auto isReachable = [](Thing* thing) {
        if (!As<IInput>(thing) || thing->Get<KTRoomNavigator>() || DrivesAway(thing)) return false;
        Show(thing);
        return bool(TouchPlaceOf(thing));
    };
    while (auto* thing = Next<Thing>(room, had, isReachable)) {
        std::string name = thing->Describe();  // kept, because a tap may use the thing up
        Tap(*TouchPlaceOf(thing));
        Frame::Advance(8);
        Check("a tap on " + name);
    }
}

void TourOfThings::DragAll(const std::string& room) {
    std::set<Thing*> had;
    auto isLoose = [](Thing* thing) {  // a body changes its clothes, but never takes them off
        return thing->Enabled() && (!thing->Get<IWearable>() || !thing->Above<ICharacter>());
    };
    while (auto* thing = Next<KTDraggableObject>(room, had, isLoose)) Drag(thing);
}

// Moves the things away that stand in front of this one.
void TourOfThings::MakeWay(KTDraggableObject* thing) {
    for (int triesLeft = 3; triesLeft > 0 && !TouchPlaceOf(thing); --triesLeft) {
        auto* input =
            KTCameraManager::Instance()->GetObjectAtPosition(thing->Physics()->DraggableCollider()->GetBounds().center);
        if (!PutAside(input, thing->WorldPosition().x)) return;
    }
}
void TourOfThings::MakeWay(KTSocket* socket) {
    auto owner = socket->DraggableParent();
    const Transform* whole = owner ? owner->transform : socket->transform;
    for (int triesLeft = 3; triesLeft > 0; --triesLeft) {
        auto* input = KTCameraManager::Instance()->GetObjectAtPosition(socket->Collider()->GetBounds().center);
        auto* before = As<Component>(input);
        if (!before || before->transform->IsWithin(whole)) return;
        Show(socket);
        if (!PutAside(input, socket->WorldPosition().x)) return;
    }
}
bool TourOfThings::PutAside(IInput* input, float x) {
    auto* before = As<KTDraggableObject>(input);
    auto place = before ? TouchPlaceOf(before) : std::nullopt;
    if (!place) return false;
    Press(*place);
    Move(*place + Vector2(place->x < x ? -2 : 2, 0.5f), 10);
    Release();
    WaitUntilStill(before);
    return true;
}

// Whether no finger can take the thing now: it is gone for good, grows back later, or is at work.
bool IsAway(const Ref<KTDraggableObject>& thing) {
    return !thing || !thing->gameObject->ActiveInHierarchy() || !thing->Sprites()->Active() ||
           !thing->Physics()->Simulated() || !thing->Physics()->DraggableCollider()->Enabled() ||
           thing->Physics()->DraggableCollider()->IsLocked();
}

bool TourOfThings::Take(KTDraggableObject* thing, const std::string& from) {
    if (IsAway(thing)) return false;
    Show(thing);
    auto collider = thing->Physics()->DraggableCollider();
    auto isHeld = [&] { return !collider->Enabled() || collider->IsLocked(); };
    for (int seconds = 0; isHeld() && seconds < 10; ++seconds) Frame::Advance(30);  // a machine may hold it
    MakeWay(thing);
    auto place = TouchPlaceOf(thing);
    if (auto* shut = As<KTClickableObject>(KTCameraManager::Instance()->GetObjectAtPosition(Middle(thing)));
        !place && shut) {
        Touch(Middle(thing));  // opens the door or the box that hides the thing
        Frame::Advance(40);
        place = TouchPlaceOf(thing);
    }
    if (!place) {
        auto* over = As<Component>(KTCameraManager::Instance()->GetObjectAtPosition(Middle(thing)));
        Expect(false, thing->Describe() + " can't be taken from " + from + ", at " +
                          DescribePlace(thing->WorldPosition()) + ", but " + (over ? over->Describe() : "nothing") +
                          " is");
        return false;
    }
    Press(*place);
    Move(*place + Vector2(0, 0.3f), 3);
    Expect(thing->IsMoving(), thing->Describe() + " doesn't follow the finger");
    return true;
}

void TourOfThings::CarryTo(KTDraggableObject* thing, Vector2 place) {
    for (int frames : {6, 3, 3}) Move(Finger() + place - Middle(thing), frames);  // a machine may catch the thing
    Frame::Advance(2);
}

// The socket keeps nothing: things fall through, or land on the nearest plate or on a pile.
bool PassesOn(const KTSocket* socket) {
    auto& parts = socket->gameObject->Components();
    return std::ranges::any_of(parts, [](auto* part) {
        static const std::set<std::string> kKinds{
            "KTCHomeBasket",       "KTCHomeAddToPlate",           "KTEStackInSocket",
            "KTCLogAndAxeSocket",  "KTCGranparentsBasketballNet", "KTCBeachRecycleBin",
            "KTCPetstorePetsPoop", "OtherThingsOnScale"};
        return kKinds.count(std::string(part->GetType().name)) > 0;
    });
}

// Whether another socket is in front of this one, because its carrier was put behind a car or a second glass, for
// example.
bool IsCovered(KTSocket* socket, Vector2 place) {
    return socket->DraggableParent() && std::ranges::any_of(KTSocket::sockets, [=](KTSocket* neighbour) {
               return neighbour != socket && neighbour->gameObject->ActiveInHierarchy() &&
                      neighbour->Collider()->Enabled() && neighbour->Collider()->Contains(place) &&
                      !KTUtilities::IsAInFront(socket->SortingGroup(), neighbour->SortingGroup());
           });
}

void TourOfThings::DropInto(const Ref<KTDraggableObject>& thing, KTSocket* socket) {
    std::string name = thing->Describe();
    Show(socket);
    if (!socket->Collider()->Enabled()) {  // the hand of a sleeping person takes nothing
        Release();
        return WaitUntilStill(thing);
    }
    Vector2 place = socket->Collider()->GetBounds().center;
    CarryTo(thing, place);
    bool isCovered = IsCovered(socket, place) || (thing && IsCovered(socket, thing->WorldPosition()));
    Release();
    WaitUntilStill(thing);
    auto shifter = GetFrom<KTEDraggableShifter>(thing);
    bool hangsBeside = shifter && shifter->selectedSocket == socket;
    auto taker = thing ? thing->CurrentSocketParent() : nullptr;                // in a car, one hand covers the other
    bool isRefused = thing && thing->socketIgnoreInterogations.Invoke(socket);  // maybe only since it was carried there
    bool isUpstairs = HasScript(socket->transform->Parent()->gameObject, "KTCFireStationOpenLadder");
    Expect(IsAway(thing) || socket->Contains(thing) || hangsBeside || PassesOn(socket) || isRefused || isCovered ||
               isUpstairs || (taker && taker->Collider()->Contains(place)),
           name + " doesn't go into " + socket->Describe() + " but to " + (thing ? thing->Describe() : "nowhere"));
    Check("dropping " + name + " into " + socket->Describe());
}

void TourOfThings::CarryThroughArrow(const Ref<KTDraggableObject>& thing, KTRoomNavigator* arrow) {
    std::string from = Room(), name = thing->Describe();
    Show(arrow);
    auto place = TouchPlaceOf(arrow);
    Expect(bool(place), arrow->Describe() + " is covered");
    if (!place) {
        Release();
        return WaitUntilStill(thing);
    }
    Move(*place, 8);
    Frame::Advance(int(KTDraggableObject::ChangeRoomTime / Time::kFrame) + 3);
    Expect(Room() == arrow->goToRoom.RoomName, name + " isn't carried by " + arrow->Describe());
    Release();
    WaitUntilStill(thing);
    Check("carrying " + name + " over " + arrow->Describe());
    if (IsAway(thing) || thing->HaveASocketParent()) return;  // some fly home, sweets vanish or are eaten
    if (HasScript(thing->gameObject, "SoapBubble")) return;   // the bubble burst, and is blown again
    bool takesThings = !KTGeneralGameManager::Instance()->IsStartRoom(&arrow->goToRoom);
    if (IMenu::Instance && IMenu::Instance->ContainsObject("", thing->gameObject)) return;  // let go in the start room
    auto room = thing->Above<KTRoom>();
    Expect(room && room->Name() == (takesThings ? arrow->goToRoom.RoomName : from),
           thing->Describe() + " isn't put down behind " + arrow->Describe());
}

// All arrows that have had no thing yet, or else the one with the fewest things. So each thing goes through an arrow,
// and each arrow gets some things.
std::vector<KTRoomNavigator*> TourOfThings::ArrowsFor(KTDraggableObject* thing) {
    std::vector<KTRoomNavigator*> arrows;
    for (auto* arrow : GameObject::FindAll<KTRoomNavigator>())
        if (IsHere(arrow) && !arrow->ignoreAutomaticRoomChange &&
            KTGeneralGameManager::Instance()->ReturnReferencedRoom(arrow->goToRoom) &&  // not the avenue's doors
            !thing->roomIgnoreInterogations.Invoke(&arrow->goToRoom))                   // the thing has to stay here
            arrows.push_back(arrow);
    std::stable_sort(arrows.begin(), arrows.end(), [&](auto* a, auto* b) { return carried[a] < carried[b]; });
    size_t count = 0;
    while (count < arrows.size() && (count == 0 || !carried[arrows[count]])) ++count;
    arrows.resize(count);
    for (auto* arrow : arrows) ++carried[arrow];
    return arrows;
}

// The nearest socket that takes the thing, also in another room; null if there is none.
KTSocket* FreeSocket(KTDraggableObject* thing, const SensitiveType& type) {
    KTSocket* nearest = nullptr;
    auto distance = [&](KTSocket* socket) { return Distance(socket->WorldPosition(), thing->WorldPosition()); };
    for (auto* socket : KTSocket::sockets)
        if (socket->HasTag(type) && TakesNow(socket, thing) && (!nearest || distance(socket) < distance(nearest)))
            nearest = socket;
    return nearest;
}

// Taps what is in front of the arrow, if no finger reaches the arrow.
void TourOfThings::OpenShutDoor(KTRoomNavigator* arrow) {
    Vector2 middle = arrow->EventCollider()->GetBounds().center;
    auto* before = KTCameraManager::Instance()->GetObjectAtPosition(middle);
    if (!before || As<KTRoomNavigator>(before) || As<KTDraggableObject>(before) || TouchPlaceOf(arrow)) return;
    Tap(middle);
    Frame::Advance(45);
}

void TourOfThings::Drag(Ref<KTDraggableObject> thing) {
    Show(thing);
    std::string room = Room(), name = thing->Describe();
    Vector2 home = Middle(thing);
    auto putBack = [&](const std::string& from) {
        if (!Take(thing, from)) return;
        GoTo(room, home.x);
        CarryTo(thing, home);
        Release();
        WaitUntilStill(thing);
        Check("putting back " + name);
    };

    if (!Take(thing, "its place")) return;
    CarryTo(thing, home + Vector2(1, 3));
    Release();
    WaitUntilStill(thing);
    Check("dropping " + name + " from above");
    if (IsAway(thing)) return;  // like a bubble that burst
    for (auto* arrow : ArrowsFor(thing)) {
        if (!thing) return;  // a sweet vanishes after a while
        Show(arrow);
        OpenShutDoor(arrow);
        if (!Take(thing, "the floor")) return;
        CarryThroughArrow(thing, arrow);
        putBack("the other room");
    }
    if (!thing) return;
    auto tags = thing->socketTags;
    if (thing->canBeDestroyed) tags.push_back({"Miscs\\TrashCan"});
    for (auto& tag : tags) {
        if (!thing) return;
        auto* socket = tag.onlyDetectHover ? nullptr : FreeSocket(thing, tag.socketTag);
        if (socket) MakeWay(socket);
        if (!socket || !Take(thing, "its place")) continue;
        DropInto(thing, socket);
        if (IsAway(thing) || !thing->Enabled()) return;  // the thing was eaten, or is now a part of the socket's owner
        if (socket->Contains(thing)) putBack(socket->Describe());
    }
}

void TourOfThings::TouchEverything() {
    std::vector<std::pair<Ref<KTDraggableObject>, std::string>> before;
    for (auto* thing : GameObject::FindAll<KTDraggableObject>(Inactive::Include))
        before.emplace_back(thing, thing->Describe());
    GoTo(GetParam(), 0);
    TakePicture(GetParam(), kPhone);
    TakePicture(GetParam() + " on a tablet", kTablet);
    TakeArrows(GetParam());
    TapAll(GetParam());  // opens doors, so that the things behind them can be dragged
    DragAll(GetParam());
    TapAll(GetParam());
    Frame::Advance(35 * 30);  // what was thrown away grows back
    Check("half a minute of rest");
    for (auto& [thing, name] : before) EXPECT_TRUE(thing) << name << " is gone for ever";
}

TEST_P(TourOfThings, EverythingCanBeTouched) { TouchEverything(); }

// The rooms of another app of the family.
struct TourOfFarm : TourOfThings {
    void SetUp() override {
        Apps::thisApp = "toy.farm";
        DesktopApp::AddContent();
        Tour::Open("Town");
    }

    void TearDown() override { Apps::thisApp = "toy.town"; }
};

TEST_P(TourOfFarm, EverythingCanBeTouched) { TouchEverything(); }

TEST_P(TourOfFarm, TheCardOnTheStartScreenLeadsIntoTheMiddle) {
    Tap(Place("Start/Ground/Board/" + GetParam()));
    Wait(1);
    ASSERT_EQ(Room(), GetParam());
    EXPECT_NEAR(KTCameraManager::Instance()->GameCamera()->transform->Position().x, Place(GetParam()).x, 0.1f);
}

INSTANTIATE_TEST_SUITE_P(Rooms, TourOfFarm, testing::Values("Street", "Stable", "Farmhouse", "Duck pond", "Orchard"),
                         [](auto& room) { return room.param.substr(0, room.param.find(' ')); });

struct TourOfPlayed : TourOfThings {
    void SetUp() override { OpenRooms(RoomsOf(GetParam())); }
};

// Plays in a place for a while, starts the town again, and touches everything. TOWN_MINUTES plays longer in each room.
TEST_P(TourOfPlayed, EverythingCanStillBeTouched) {
    auto rooms = RoomsOf(GetParam());
    Player player(400);
    for (int turn = 0; turn < 3 * NumberFromEnvironment("TOWN_MINUTES", 1); ++turn)
        for (auto& room : rooms) {
            GoTo(room, 0);
            for (int frame = 0; frame < 20 * 30; ++frame) player.Play();
        }
    player.LetGo();
    Frame::Advance(40 * 30);
    Check(player.Story());
    OpenAgain();
    Check("a restart");
    isTidy = false;
    for (auto& room : rooms) {
        GoTo(room, 0);
        TapAll(room);
        DragAll(room);
        Frame::Advance(35 * 30);
        Check("half a minute of rest");
    }
}

INSTANTIATE_TEST_SUITE_P(Places, TourOfPlayed, testing::ValuesIn(Content::NamesIn("data/places", ".json")),
                         [](auto& place) { return place.param; });

INSTANTIATE_TEST_SUITE_P(Rooms, TourOfThings, testing::ValuesIn(Content::NamesIn("scenes/rooms", ".json")),
                         [](auto& room) {
                             std::string testName = room.param;
                             std::erase_if(testName, [](char c) { return !std::isalnum(uint8_t(c)); });
                             return testName;
                         });

}  // namespace
