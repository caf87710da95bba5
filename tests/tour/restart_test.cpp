#include <fstream>
#include <set>

#include "../visit.h"
#include "behaviours/containers/suitcase.h"
#include "behaviours/food/water_filler.h"
#include "behaviours/generic/door.h"
#include "behaviours/generic/floating.h"
#include "behaviours/generic/frame_animation.h"
#include "behaviours/generic/rocking.h"
#include "behaviours/generic/sprite_animation.h"
#include "behaviours/tools/toilet_paper.h"
#include "core/objects/placement.h"
#include "core/persistence/identifier.h"
#include "engine/animate/animator.h"
#include "engine/device/device.h"
#include "engine/machine/state_machine.h"
#include "engine/scene/content.h"
#include "locations/home/fish.h"
#include "locations/home/trampoline.h"
#include "map/map_car.h"
#include "player.h"
#include "sibling.h"
#include "ui/object_list.h"

namespace {

// What a player would miss if it were otherwise after a restart.
struct Standing {
    std::string what;  // where in the town, and in which state
    float x, y, turn;

    std::string Describe() const { return what + " at " + Where({x, y}) + ", turned by " + std::to_string(int(turn)); }
    bool operator==(const Standing& o) const {
        return what == o.what && std::hypot(x - o.x, y - o.y) < 0.05f && std::abs(DeltaAngle(turn, o.turn)) < 1;
    }
};

// A floor and its edges are one to the eye.
std::string PathOf(const GameObject* object) {
    auto path = object->Path();
    for (std::string edge : {"/Things/Back/", "/Things/Front/"})
        if (auto at = path.find(edge); at != path.npos) path.replace(at, edge.size(), "/Things/Floor/");
    return path;
}

std::string StateOf(GameObject* object) {
    std::string state = object->ActiveInHierarchy() ? "" : " away";
    bool refills = HasScript(object, "KTESoupLaddleSpawner");  // by itself, every now and then
    if (auto machine = object->Get<StateMachineFSM>(); machine && !refills) state += " " + machine->ActiveStateName();
    if (auto poses = object->Below<Animator>(); poses && poses->Enabled() && !poses->Get<KTEDoor>()) state += " " + poses->StateName();
    for (auto* script : object->GetAll<KTBehaviour>())
        if (!script->GetType().saved) state += " " + script->GetType().name;
    auto thing = object->Get<KTDraggableObject>();
    if (!thing) return state;
    if (auto picture = thing->Sprites()->MainSprite();
        !thing->Get<KTESpriteAnimation>() && picture && picture->GetSprite() && picture->gameObject->ActiveInHierarchy())
        state += " " + picture->GetSprite()->GetName();
    bool isHeld = object->transform->Parent()->Get<KTSocket>();  // also what is taken only when a door opens
    return state + (isHeld ? " held" : "");
}

bool IsKept(const Transform* node) {
    for (; node; node = node->Parent())
        if (!node->gameObject->IsSaved()) return false;
    return true;
}

// Whoever rides in a car is put into some room to be saved, and finds his seat again.
bool IsPassenger(const KTIdentifier* thing) {
    auto person = thing->Above<KTECharacterController>();
    auto room = thing->Above<KTRoom>();
    return person && (person->Above<GPSMapCar>() || person->transform->Parent() == room->SaveHierarchy->transform);
}

// Spawners that refill a place may have done so meanwhile.
std::set<int> Refills() {
    std::set<int> numbers;
    for (auto* spawner : GameObject::FindAll<KTSpawnerBase>(Inactive::Include))
        if (As<KTConstantSpawner>(spawner) || HasScript(spawner->gameObject, "KTCCakeSpawnNext") ||
            HasScript(spawner->gameObject, "KTCCinemaPotionFix"))
            numbers.insert(spawner->prefabsToSpawn.begin(), spawner->prefabsToSpawn.end());
    return numbers;
}

std::vector<Standing> Town() {
    std::vector<Standing> town;
    const auto refills = Refills();
    auto isRefill = [&](const KTIdentifier* thing) {
        for (const Transform* node = thing->transform; node; node = node->Parent())
            if (auto identifier = node->gameObject->Get<KTIdentifier>(); identifier && refills.count(identifier->ID)) return true;
        return false;
    };
    for (auto* room : KTRoom::rooms())
        for (auto* identifier : room->gameObject->AllBelow<KTIdentifier>(Inactive::Include)) {
            if (!IsKept(identifier->transform)) continue;
            if (IsPassenger(identifier) || isRefill(identifier)) continue;
            if (identifier->Above<KTEToiletPaper>()) continue;  // from a holder it falls down
            if (identifier->Get<KTHovering>()) continue;  // a region of something, which may hang elsewhere now
            if (identifier->Above<KTEScrollableObjectList>()) continue;  // its pages are laid out anew
            auto* place = identifier->transform;
            auto pictures = place->Parent()->Get<FrameAnimation>();
            if (pictures && pictures->isPlaying) continue;  // which take turns
            auto& owner = place->Parent()->gameObject->name;
            auto* around = place->Parent()->Parent();
            bool isLight = owner == "Siren" || owner == "Party button" || owner == "Film camera" || (around && around->gameObject->name == "Lights");
            auto* owning = place->Parent()->gameObject;
            if (HasScript(owning, "KTEObjectAnimation") || HasScript(owning, "KTEClickObjectAnimation")) continue;  // frames
            if (identifier->Above<KTEWaterFiller>()) continue;  // it stops pouring
            if (HasScript(place->gameObject, "KTCFireStationAmbulanceSlideDoor")) continue;  // it shuts
            bool swings = owner == "Bars" || owner == "Spring snail" || owner == "Swingball";
            if (swings || isLight) continue;  // they go on
            if (owner == "Chest machine") continue;  // its weights go up and down
            auto at = place->LocalPosition();
            if (around && around->Get<KTSocket>() && place->Parent()->Get<KTPlacementCollider>())
                at = at + place->Parent()->LocalPosition() + around->LocalPosition();  // it stands on two seats
            if (HasScript(place->Parent()->gameObject, "KTCGrandparentsMovingChair")) at = {};  // it rocks with its chair
            if (identifier->Get<KTCHomeFish>()) at.x = 0;            // it swims on
            if (identifier->Above<KTCHomeJump>() || identifier->Above<Floating>()) at = {};  // it goes up and down
            if (HasScript(identifier->gameObject, "KTEHelicopter")) at.y = 0;          // it lands
            if (owner == "Left hand" || owner == "Right hand") at = {};  // which finds its grip anew
            auto rocking = identifier->Get<KTEOnReceiveRotation>();  // it goes on, at another point of its swing
            bool rocks = (rocking && rocking->isRotating) || identifier->Above<Floating>();
            float turn = rocks ? 0 : place->LocalEuler().z;
            if (identifier->Get<Animator>() && !identifier->Get<KTDraggableObject>()) at = {}, turn = 0;  // it sways
            town.push_back({PathOf(identifier->gameObject) + StateOf(identifier->gameObject), at.x, at.y, turn});
        }
    return town;
}

// The place in a new process, compared with what the old one wrote down.
struct RestartedPlace : Visit {
    void TestBody() override {
        Folders::SetBase(Sibling::Folder());
        std::ifstream file(Sibling::Folder() / "town.txt");
        std::string place;
        std::getline(file, place);
        OpenRooms(RoomsOf(place));
        auto town = Town();
        for (Standing was; std::getline(file, was.what) && file >> was.x >> was.y >> was.turn; file.ignore()) {
            auto same = std::find(town.begin(), town.end(), was);
            if (same == town.end())
                ADD_FAILURE() << "lost: " << was.Describe();
            else
                town.erase(same);
        }
        for (auto& is : town) ADD_FAILURE() << "new: " << is.Describe();
    }
};

struct TourOfRestart : Visit, testing::WithParamInterface<std::string> {
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("town_restart_" + std::to_string(getpid()));

    void SetUp() override {
        Folders::SetBase(folder);
        OpenRooms(RoomsOf(GetParam()));
    }
    void TearDown() override { std::filesystem::remove_all(folder); }

    // Who was falling, climbing or on a slide when the room was left goes on when it is seen again.
    static void LetAllComeDown() {
        const std::string room = Room();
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
    for (auto* door : GameObject::FindAll<KTEDoor>())  // that's how a restart finds them
        if (door->Get<Animator>()) door->Close(false);
    for (auto* suitcase : GameObject::FindAll<KTEScannedSuitcase>()) suitcase->Close();  // and those
    Frame::Advance(35 * 30);
    Check(player.Story());
    Device::ReportPause(true);
    Frame::Advance();  // some things aren't saved and go now
    std::ofstream file(folder / "town.txt");
    file << GetParam() << '\n';
    for (auto& thing : Town()) file << thing.what << '\n' << thing.x << ' ' << thing.y << ' ' << thing.turn << '\n';
    file.close();
    Sibling(folder).Do([] { RestartedPlace().TestBody(); });
}

INSTANTIATE_TEST_SUITE_P(Places, TourOfRestart, testing::ValuesIn(Content::List("data/places", ".json")),
                         [](auto& place) { return place.param; });

}  // namespace
