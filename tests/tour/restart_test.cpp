#include <fstream>

#include "behaviours/containers/suitcase.h"
#include "behaviours/generic/door.h"
#include "behaviours/generic/rocking.h"
#include "behaviours/tools/toilet_paper.h"
#include "core/persistence/identifier.h"
#include "engine/animate/animator.h"
#include "engine/device/device.h"
#include "engine/machine/state_machine.h"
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
    if (auto machine = object->Get<StateMachineFSM>()) state += " " + machine->ActiveStateName();
    if (auto poses = object->Below<Animator>()) state += " " + poses->StateName();
    for (auto* script : object->GetAll<KTBehaviour>())
        if (!script->GetType().saved) state += " " + script->GetType().name;
    auto thing = object->Get<KTDraggableObject>();
    if (!thing) return state;
    if (auto picture = thing->Sprites()->MainSprite();
        picture && picture->GetSprite() && picture->gameObject->ActiveInHierarchy())
        state += " " + picture->GetSprite()->GetName();
    bool isShutAway = !object->ActiveInHierarchy() && object->transform->Parent()->Get<KTSocket>();
    return state + (thing->HaveASocketParent() || isShutAway ? " held" : "");  // it is taken when the door opens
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

std::vector<Standing> Town() {
    std::vector<Standing> town;
    for (auto* room : KTRoom::rooms())
        for (auto* identifier : room->gameObject->AllBelow<KTIdentifier>(Inactive::Include)) {
            if (!IsKept(identifier->transform)) continue;
            if (IsPassenger(identifier)) continue;
            if (identifier->Above<KTEToiletPaper>()) continue;  // from a holder it falls down
            if (identifier->Get<KTHovering>()) continue;  // a region of something, which may hang elsewhere now
            if (identifier->Above<KTEScrollableObjectList>()) continue;  // its pages are laid out anew
            auto* place = identifier->transform;
            auto& owner = place->Parent()->gameObject->name;
            if (owner == "Bars" || owner == "Siren" || owner == "Spring snail") continue;  // they dance, flash and rock on
            auto at = place->LocalPosition();
            if (identifier->Get<KTCHomeFish>()) at.x = 0;            // it swims on
            if (identifier->Above<KTCHomeJump>()) at = {};           // it jumps on
            if (owner == "Left hand" || owner == "Right hand") at = {};  // which finds its grip anew
            auto rocking = identifier->Get<KTEOnReceiveRotation>();  // it goes on, at another point of its swing
            float turn = rocking && rocking->isRotating ? 0 : place->LocalEuler().z;
            if (identifier->Get<Animator>() && !identifier->Get<KTDraggableObject>()) at = {}, turn = 0;  // it sways
            town.push_back({PathOf(identifier->gameObject) + StateOf(identifier->gameObject), at.x, at.y, turn});
        }
    return town;
}

// The town in a new process, compared with what the old one wrote down.
struct RestartedTown : Tour {
    void TestBody() override {
        Folders::SetBase(Sibling::Folder());
        Open("Town");
        auto town = Town();
        std::ifstream file(Sibling::Folder() / "town.txt");
        for (Standing was; std::getline(file, was.what) && file >> was.x >> was.y >> was.turn; file.ignore()) {
            auto same = std::find(town.begin(), town.end(), was);
            if (same == town.end())
                ADD_FAILURE() << "lost: " << was.what << " at " << Where({was.x, was.y});
            else
                town.erase(same);
        }
        for (auto& is : town) ADD_FAILURE() << "new: " << is.what << " at " << Where({is.x, is.y});
    }
};

struct TourOfRestart : Tour {
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("town_restart_" + std::to_string(getpid()));

    void SetUp() override {
        Folders::SetBase(folder);
        Open("Town");
    }
    void TearDown() override { std::filesystem::remove_all(folder); }
};

TEST_F(TourOfRestart, TheTownStandsAsItWasLeft) {
    Player player(3);
    for (auto& room : KTGeneralGameManager::Instance()->rooms) {
        GoTo(room.RoomName, 0);
        for (int frame = 0; frame < 1000; ++frame) player.Play();
        player.LetGo();
        Frame::Advance(1);
    }
    for (auto* door : GameObject::FindAll<KTEDoor>())  // that's how a restart finds them
        if (door->Get<Animator>()) door->Close(false);
    for (auto* suitcase : GameObject::FindAll<KTEScannedSuitcase>()) suitcase->Close();  // and those
    Frame::Advance(35 * 30);
    Check(player.Story());
    Device::ReportPause(true);
    Frame::Advance();  // some things aren't saved and go now
    std::ofstream file(folder / "town.txt");
    for (auto& thing : Town()) file << thing.what << '\n' << thing.x << ' ' << thing.y << ' ' << thing.turn << '\n';
    file.close();
    Sibling(folder).Do([] { RestartedTown().TestBody(); });
}

}  // namespace
