// Is the town after a restart as it was left? The tour plays in each place, closes the town, and compares where
// everything stands, and in which state.

#include <cstring>
#include <fstream>
#include <set>

#include "behaviours/animation/sprite_animation.h"
#include "behaviours/containers/suitcase.h"
#include "behaviours/doors/door.h"
#include "behaviours/motion/rocking.h"
#include "behaviours/play/trampoline.h"
#include "core/game/audio_controller.h"
#include "core/game/identifier.h"
#include "core/objects/placement.h"
#include "core/objects/spawners.h"
#include "engine/animate/animator.h"
#include "engine/device/device.h"
#include "engine/machine/state_machine.h"
#include "engine/scene/content.h"
#include "map/map_car.h"
#include "player.h"
#include "sibling.h"
#include "visit.h"

namespace {

// A thing's place and state, which a restart mustn't change.
struct Standing {
    std::string what;  // the thing's path and its state
    float x, y, turn;

    std::string Describe() const {
        return what + " at " + DescribePlace({x, y}) + ", turned by " + std::to_string(int(turn));
    }
    bool operator==(const Standing& o) const {
        return what == o.what && std::hypot(x - o.x, y - o.y) < 0.06f && std::abs(DeltaAngle(turn, o.turn)) < 1;
    }
};

// A floor and its edges look the same to a player, and so do two seats side by side. So they share one path.
std::string PathOf(const GameObject* object) {
    auto path = object->Path();
    constexpr const char* kSame[][2] = {{"/Things/Back/", "/Things/Floor/"},
                                        {"/Things/Front/", "/Things/Floor/"},
                                        {"/Right/Surface/", "/Left/Surface/"}};
    for (auto& [part, whole] : kSame)
        if (auto start = path.find(part); start != path.npos) path.replace(start, strlen(part), whole);
    return path;
}

std::string StateOf(GameObject* object) {
    std::string state = object->ActiveInHierarchy() ? "" : " away";
    bool refills = HasScript(object, "KTESoupLaddleSpawner");  // the soup comes back by itself from time to time
    if (auto machine = object->Get<StateMachineFSM>(); machine && !refills) state += " " + machine->ActiveStateName();
    bool blinks = HasScript(object, "KTEBinocular");
    if (auto poses = object->Own<Animator>(); !blinks && poses && poses->Enabled() && !poses->Get<KTEDoor>())
        state += " " + poses->StateName();
    bool isIdle =
        !object->ActiveInHierarchy() && object->name.ends_with(" hand");  // a hidden hand gets its scripts when seen
    for (auto* script : object->GetAll<KTBehaviour>())
        if (!script->GetType().saved && !isIdle) state += " " + script->GetType().name;
    auto thing = object->Get<KTDraggableObject>();
    if (!thing) return state;
    bool takesTurns = thing->Get<KTESpriteAnimation>() || thing->Within<KTCHomeJump>();  // its pictures change anyway
    if (auto picture = thing->Sprites()->MainSprite();
        !takesTurns && picture && picture->GetSprite() && picture->gameObject->ActiveInHierarchy())
        state += " " + picture->GetSprite()->GetName();
    bool isHeld = object->transform->Parent()->Get<KTSocket>();  // also for things that a shut door locks in
    return state + (isHeld ? " held" : "");
}

bool IsKept(const Transform* node) {
    for (; node; node = node->Parent())
        if (!node->gameObject->IsSaved()) return false;
    return true;
}

// People who ride in a car are saved in one of the rooms, and find their seat again after the restart.
bool IsPassenger(const KTIdentifier* thing) {
    auto person = thing->Above<KTECharacterController>();
    auto room = thing->Above<KTRoom>();
    return person && (person->Above<GPSMapCar>() || person->transform->Parent() == room->SaveHierarchy->transform);
}

// The numbers of things that spawners put into their place by themselves: new ones may have come since the save.
std::set<int> Refills() {
    std::set<int> numbers;
    for (auto* spawner : GameObject::FindAll<KTSpawnerBase>(Inactive::Include))
        if (As<KTConstantSpawner>(spawner) || HasScript(spawner->gameObject, "KTCCakeSpawnNext") ||
            HasScript(spawner->gameObject, "KTCCinemaPotionFix"))
            numbers.insert(spawner->prefabsToSpawn.begin(), spawner->prefabsToSpawn.end());
    return numbers;
}

// Things that move by themselves, or that a restart puts in order. The test doesn't compare these parts of them.
enum Part { kX = 1, kY = 2, kPlace = kX | kY, kTurn = 4, kEverything = 8 };
constexpr int kAnywhere = -1;
constexpr struct {
    const char* name;  // of an object, or of one of its scripts
    int above;         // how many levels this object is above the compared thing
    int parts;         // what isn't compared
} kRestless[] = {
    {"KTHovering", 0, kEverything},  // the region of a thing that may hang elsewhere now
    {"KTEHelicopter", 0, kY},        // lands
    {"KTCHomeFish", 0, kX},
    {"KTEDuck", 0, kX},                                    // swims to and fro
    {"KTCSpaFishtank", 1, kPlace},                         // its fish swim
    {"KTERainDrop", 0, kEverything},                       // drips
    {"KTCFireStationAmbulanceSlideDoor", 0, kEverything},  // shuts
    {"KTCAirportStuwardessCallBtn", 1, kEverything},       // is no longer lit
    {"KTCMuseumSarcophag", 0, kX},                         // shuts
    {"KTCCinemaPullTheLever", 0, kEverything},             // is up
    {"KTCTrain", 2, kPlace},                               // the train is back at its platform
    {"KTCTrain", 1, kTurn},                                // the lever of the train is off
    {"KTCGrandparentsSafe", 1, kEverything},               // has its cover again
    {"KTEOnDragRotate", 0, kTurn},                         // a spanner goes on turning its bolt
    {"FrameAnimation", 1, kEverything},
    {"KTCPetstoreTovermak", 0, kTurn},                   // a seesaw with two riders
    {"KTCPetstoreTovermak", 1, kTurn},                   // its seats
    {"KTCGrandparentsMovingChair", kAnywhere, kPlace},   // and whatever is on its seat
    {"KTCGrandparentsRockingChair", kAnywhere, kPlace},  // and everybody who stands on the chair
    {"Left hand", 1, kPlace},                            // the hand finds its grip anew
    {"Right hand", 1, kPlace},
    {"Billboard", 2, kEverything},  // begins with its first poster
    {"Warning", 1, kEverything},    // a street sign for the next obstacle, which is another one each time
    {"Obstacles", 1, kEverything},
    {"Siren", 1, kEverything},
    {"Beacon", 1, kEverything},  // flashes during an alarm
    {"Beacon 2", 1, kEverything},
    {"Heart monitor", 2, kEverything},  // its moving curve
    {"Party button", 1, kEverything},
    {"Film camera", 1, kEverything},
    {"Projector", 1, kEverything},  // off after a restart
    {"Lights", 2, kEverything},
    {"Bars", 1, kEverything},
    {"Spring snail", 1, kEverything},
    {"KTCFashionShowHairConditionerMachine", 1, kEverything},  // its hood is up after a restart
    {"Hood", 1, kEverything},
    {"First slider", 0, kX},  // of a deck, while a record plays
    {"Second slider", 0, kX},
    {"Third slider", 0, kX},
    {"Disco", 2, kX},  // the sliders of its desk
    {"Beams", 0, kEverything},
    {"Spots", 0, kEverything},
    {"Match volleyball", 0, kEverything},   // flies on as soon as both players are seen again
    {"Hamster wheel", 1, kY},               // baskets, which move while the wheel turns
    {"KTEParachuteFixer", 2, kEverything},  // a restart packs the parachute again
    {"Swingball", 1, kEverything},
    {"Weights", 0, kY},                 // somebody lifts them
    {"KTCVimble1Carousel", 2, kPlace},  // the animals, which go round
    {"Food machine", 1, kEverything},   // waits for an order
    {"Ripple", 0, kEverything},         // on the water, where somebody casts a fishing line anew
    {"Rig", kAnywhere, kEverything},
    {"Long rig", kAnywhere, kEverything},
    {"KTEWaterFiller", kAnywhere, kEverything},           // stops pouring
    {"KTEScrollableObjectList", kAnywhere, kEverything},  // lays out its pages anew
    {"KTCHomeJump", kAnywhere, kPlace},
    {"Floating", kAnywhere, kPlace | kTurn},
};

int RestlessParts(const KTIdentifier* thing) {
    int parts = 0, above = 0;
    for (auto* node = thing->transform; node; node = node->Parent(), ++above)
        for (auto& mover : kRestless)
            if ((mover.above == above || mover.above == kAnywhere) &&
                (node->gameObject->name == mover.name || HasScript(node->gameObject, mover.name)))
                parts |= mover.parts;
    auto rocking = thing->Get<KTEOnReceiveRotation>();
    if (rocking && rocking->isRotating) parts |= kTurn;
    if (thing->Get<Animator>() && !thing->Get<KTDraggableObject>()) parts |= kPlace | kTurn;  // it sways
    return parts;
}

// The thing's place. On a bench it is measured from the whole bench, because a thing may stand on two of its seats.
Vector2 PlaceOf(const Transform* thing) {
    auto surface = thing->Parent(), seat = surface->Parent();
    bool isOnSeat = seat && seat->Get<KTSocket>() && surface->Get<KTPlacementCollider>();
    return thing->LocalPosition() + (isOnSeat ? surface->LocalPosition() + seat->LocalPosition() : Vector3());
}

std::vector<Standing> Town() {
    std::vector<Standing> town;
    auto refills = Refills();
    auto isRefill = [&](const KTIdentifier* thing) {
        auto owners = thing->gameObject->AllAbove<KTIdentifier>(Inactive::Include);
        return std::ranges::any_of(owners, [&](auto* owner) { return refills.contains(owner->ID); });
    };
    for (auto* room : KTRoom::rooms())
        for (auto* thing : room->gameObject->AllWithin<KTIdentifier>(Inactive::Include)) {
            int restless = RestlessParts(thing);
            if (restless & kEverything || !IsKept(thing->transform) || IsPassenger(thing) || isRefill(thing)) continue;
            Vector2 place = PlaceOf(thing->transform);
            Standing standing{PathOf(thing->gameObject) + StateOf(thing->gameObject), place.x, place.y,
                              thing->transform->LocalEuler().z};
            if (restless & kX) standing.x = 0;
            if (restless & kY) standing.y = 0;
            if (restless & kTurn) standing.turn = 0;
            town.push_back(standing);
        }
    return town;
}

void ExpectTown(const std::vector<Standing>& left) {
    auto town = Town();
    for (auto& was : left) {
        auto match = std::find(town.begin(), town.end(), was);
        if (match == town.end())
            ADD_FAILURE() << "lost: " << was.Describe();
        else
            town.erase(match);
    }
    for (auto& is : town) ADD_FAILURE() << "new: " << is.Describe();
}

// Runs in a new process: opens the place, and compares it with the file that the old process has written.
struct RestartedPlace : Visit {
    void TestBody() override {
        isSecondDay = false;
        Folders::SetBase(Sibling::Folder());
        std::ifstream file(Sibling::Folder() / "town.txt");
        std::string place;
        std::getline(file, place);
        OpenRooms(RoomsOf(place));
        std::vector<Standing> left;
        for (Standing was; std::getline(file, was.what) && file >> was.x >> was.y >> was.turn; file.ignore())
            left.push_back(was);
        ExpectTown(left);
    }
};

struct TourOfRestart : Visit, testing::WithParamInterface<std::string> {
    std::filesystem::path folder = std::filesystem::temp_directory_path() / "restart";

    void SetUp() override {
        isSecondDay = false;
        std::filesystem::remove_all(folder);  // the town of the test before
        Folders::SetBase(folder);
        OpenRooms(RoomsOf(GetParam()));
    }

    // People who fell, climbed or slid when their room was left go on only in sight. So this shows their rooms again.
    static void LetAllComeDown() {
        std::string room = Room();
        std::set<KTECharacterController*> seen;
        auto watch = [&] {
            Frame::Advance(7 * 30);
            for (auto* person : KTECharacterController::characters)
                if (!person->IsInMenu()) seen.insert(person);
        };
        watch();
        for (auto* person : KTECharacterController::characters) {
            if (seen.contains(person) || RoomOf(person).empty()) continue;
            Show(person);
            watch();
        }
        GoTo(room, 0);
    }
};

TEST_P(TourOfRestart, ThePlaceStandsAsItWasLeft) {
    Player player(3);
    for (auto& room : RoomsOf(GetParam())) {
        GoTo(room, 0);
        for (int frame = 0; frame < 600; ++frame) player.Play();
        player.LetGo();
        Frame::Advance(1);
    }
    LetAllComeDown();
    for (auto* door : GameObject::FindAll<KTEDoor>())  // because doors are shut after a restart
        if (door->Get<Animator>()) door->Close(false);
    for (auto* suitcase : GameObject::FindAll<KTEScannedSuitcase>()) suitcase->Close();  // suitcases are shut then, too
    Frame::Advance(35 * 30);
    auto growsBack = [](auto* thing) { return thing->IsGrowingBack(); };  // as a ball whose toy disappears late
    for (int seconds = 0; seconds < 31; ++seconds)
        if (std::ranges::any_of(GameObject::FindAll<KTDraggableObject>(), growsBack)) Frame::Advance(30);
    Check(player.Story());
    Device::ReportPause(true);
    Frame::Advance();  // things that aren't saved disappear now
    std::ofstream file(folder / "town.txt");
    file << GetParam() << '\n';
    auto left = Town();
    for (auto& thing : left) file << thing.what << '\n' << thing.x << ' ' << thing.y << ' ' << thing.turn << '\n';
    file.close();
    Sibling(folder).Run([] { RestartedPlace().TestBody(); });

    SCOPED_TRACE("after the pause");
    Device::ReportPause(false);
    Frame::Advance(30);
    ExpectTown(left);
}

// Sounds that may play after a restart, because something goes on in the place, or grows back there.
bool GoesOn(const std::string& sound) {
    constexpr const char* kGoingOn[] = {"beach/cast",     "family/creak",   "family/whistling",
                                        "machines/punch", "park/propeller", "petstore/tip"};
    return sound.starts_with("drop_") || std::ranges::find(kGoingOn, sound) != std::end(kGoingOn);
}

// Fills all sockets and starts the town again. While a restart puts the things back, no sound may play and no machine
// may start.
TEST_P(TourOfRestart, NobodyIsToldAgainOfWhatPlacesHold) {
    auto isLoose = [](const Ref<KTDraggableObject>& thing) {
        return thing && thing->DoNotHaveASocketParent() && !thing->Get<KTECharacterController>() &&
               !RoomOf(thing).empty() && thing->gameObject->ActiveInHierarchy();
    };
    for (Ref<KTSocket> socket : std::vector(KTSocket::sockets.begin(), KTSocket::sockets.end())) {
        if (!socket || !socket->MoveAnimation || socket->Count() || socket->Above<KTDraggableObject>()) continue;
        if (!socket->Collider()->Enabled() || socket->Collider()->IsLocked()) continue;  // a lid covers the socket
        for (Ref<KTDraggableObject> thing : GameObject::FindAll<KTDraggableObject>())
            if (isLoose(thing) && thing->ContainsSocketTag(socket->socketTag) &&
                !socket->draggableIgnoreInterogations.Invoke(thing, socket->WorldPosition()) && socket->Receive(thing))
                break;
    }
    Frame::Advance(5 * 30);
    OpenAgain();
    for (auto* sound : GameObject::FindAll<KTAudioController>(Inactive::Include)) {
        bool wasPlayed = sound->PlayID() != std::numeric_limits<int>::min() && !sound->Loop();
        std::string name = wasPlayed ? sound->Source()->clip->name : "";
        EXPECT_TRUE(!wasPlayed || GoesOn(name)) << name << " in " << sound->gameObject->Path();
    }
}

struct LettingGoTest : Visit {};

TEST_F(LettingGoTest, WhatFellJustBeforeIsAsLargeAsEver) {
    Open(R"({"use": "Toy", "name": "Book", "at": [0, 0.6], "picture": "toys/book"})");
    auto size = [] { return At("Book")->Get<KTDraggableObject>()->Sprites()->Scale().x; };
    Take("Book");
    Wait(0.5f);
    EXPECT_GT(size(), 1);
    Release();
    Frame::Advance(1);
    OpenAgain();
    EXPECT_EQ(size(), 1);
}

INSTANTIATE_TEST_SUITE_P(Places, TourOfRestart, testing::ValuesIn(Content::NamesIn("data/places", ".json")),
                         [](auto& place) { return place.param; });

}  // namespace
