// Is everybody and everything there once when a new edition of the town has moved people and renamed furniture? The
// tour plays in a place, changes its rooms as an update would, and counts people, things and furniture.

#include <fstream>
#include <iomanip>
#include <nlohmann/json.hpp>
#include <random>

#include "core/game/identifier.h"
#include "core/objects/character.h"
#include "engine/scene/content.h"
#include "player.h"
#include "visit.h"

namespace {

using Json = nlohmann::ordered_json;

const std::string kNew = "New ";  // before each name that the new edition changes

// The paths of all that content has in the rooms, by the names from before the new edition.
std::map<std::string, std::vector<std::string>> Town() {
    std::map<std::string, std::vector<std::string>> town;
    for (auto* identifier : GameObject::FindAll<KTIdentifier>(Inactive::Include)) {
        auto& object = *identifier->gameObject;
        if (!object.sceneOrigin.IsShipped() && !object.Get<ICharacter>()) continue;  // it was made in play
        town[object.name.starts_with(kNew) ? object.name.substr(kNew.size()) : object.name].push_back(object.Path());
    }
    return town;
}

// The lists of things in a room's file.
void FindLists(Json& node, std::vector<Json*>& lists) {
    if (!node.is_structured()) return;
    if (node.is_object() && node.contains("children")) lists.push_back(&node["children"]);
    for (auto& part : node) FindLists(part, lists);
}

// A newer edition of the town. It moves people to other rooms, and renames furniture together with all that stands and
// sits there.
class Edition {
  public:
    Edition(const std::vector<std::string>& names, int seed) : names(names), dice(uint32_t(seed)) {
        for (auto& name : names)
            rooms[name] = Json::parse(ReadFile(Content::Find("scenes/rooms/" + name + ".json")), nullptr, true, true);
        for (auto* folder : {"scenes", "templates", "data"})
            for (auto& [name, file] : Content::Files(folder, ".json")) allContent += ReadFile(file);
    }

    void Edit() {
        auto& lists = ListsOf(Any(names));
        if (lists.empty()) return;
        auto& list = *Any(lists);
        if (list.empty()) return;
        auto& thing = list[dice() % list.size()];
        if (!thing.is_object() || !thing.contains("use") || !thing.contains("name")) return;
        std::string use = thing["use"], name = thing["name"];
        if (IsCalled(name) || name.starts_with(kNew)) return;
        if (!use.starts_with("people/")) {
            if (!thing.contains("children") && !thing.contains("below")) return;
            thing["name"] = kNew + name;
            story += "; " + name + " has a new name";
            return;
        }
        auto person = thing;
        list.erase(&thing - &list[0]);
        auto& to = Any(names);
        person["at"] = {0, 0.6};
        rooms[to]["objects"][0]["below"]["Things/Floor"]["children"].push_back(person);
        story += "; " + name + " moves to " + to;
    }

    void Write() const {
        auto folder = Folders::Data() / "content/scenes/rooms";
        std::filesystem::create_directories(folder);
        // Laid out like all content, or OpenRooms doesn't find the rooms to which arrows lead.
        for (auto& [name, room] : rooms) std::ofstream(folder / (name + ".json")) << std::setw(1) << room;
    }

    std::string story;

  private:
    template <class T>
    T& Any(std::vector<T>& all) {
        return all[dice() % all.size()];
    }

    std::vector<Json*>& ListsOf(const std::string& room) {
        lists.clear();
        FindLists(rooms[room], lists);
        return lists;
    }

    // Whether other things refer to this name, and would lose it: here, in templates, or from other rooms.
    bool IsCalled(const std::string& name) const {
        size_t count = 0;
        for (auto& [room, json] : rooms) {
            auto text = json.dump();
            for (auto position = text.find(name); position != text.npos; position = text.find(name, position + 1))
                ++count;
        }
        return count > 1 || allContent.find("/" + name) != allContent.npos;
    }

    std::vector<std::string> names;
    std::string allContent;
    std::map<std::string, Json> rooms;
    std::vector<Json*> lists;
    std::mt19937 dice;
};

struct TourOfUpdates : Visit, testing::WithParamInterface<std::string> {
    TourOfUpdates() { isSecondDay = false; }
};

TEST_P(TourOfUpdates, EverythingIsThereOnce) {
    constexpr int kStay = 4 * 30, kEdits = 60;  // frames in a room
    auto rooms = RoomsOf(GetParam());
    int seed = NumberFromEnvironment("TOWN_SEED", 1);
    OpenRooms(rooms);
    Player player(seed);
    for (auto& room : rooms) {
        GoTo(room, 0);
        for (int frame = 0; frame < kStay; ++frame) player.Play();
    }
    player.LetGo();
    Frame::Advance(30);
    auto played = Town();
    CloseApp();
    Edition edition(rooms, seed);
    for (int edit = 0; edit < kEdits; ++edit) edition.Edit();
    edition.Write();
    for (int start = 0; start < 2; ++start) {
        OpenRooms(rooms);
        auto town = Town();
        for (auto& [name, places] : played)
            EXPECT_EQ(town[name].size(), places.size())
                << name << ", which was at " << testing::PrintToString(places) << ", is at "
                << testing::PrintToString(town[name]) << " at start " << start << ", after" << edition.story;
        CloseApp();
    }
}

INSTANTIATE_TEST_SUITE_P(Places, TourOfUpdates, testing::ValuesIn(Content::NamesIn("data/places", ".json")),
                         [](auto& place) { return place.param; });

}  // namespace
