/*
 * Builds the small town as JSON files and runs it for the tests. UseContent makes a folder the
 * only content and writes the scene, the rooms and their things into it. Add and Furnish later
 * replace two of these files, which has to happen before the Open that shall show it. SetNumber
 * and Numbers are a pair that writes and reads the same things. The content folder and the running
 * scene are global, so a process has one such town at a time.
 */
#include "saved_town.h"
#include "engine/device/device.h"
#include "engine/files/files.h"
#include "engine/scene/scene.h"

// Lets the JSON below set the mood, and puts it into the saves.
DESCRIBE(Traveller, mood);

namespace fs = std::filesystem;

// The text in more is put inside the object after its last entry, so it must be empty or begin
// with a comma. The place is relative to the floor: the duck at 5 in the cellar, which begins at
// 20, is at 25 in the town.
static std::string Thing(const char* name, int id, float x, const char* more = "") {
    std::ostringstream json;
    json << R"({"use": "SavedThing", "name": ")" << name << R"(", "at": [)" << x << R"(, 1], "KTIdentifier": {"ID": )"
         << id << "}" << more << "}";
    return json.str();
}

// The names of two templates are made from the name of the room, such as SavedCellar and
// BesideCellar, and both files must exist. Things are put below Saved/Floor, where Floor looks for
// them.
static std::string Room(const char* name, float left, const std::string& things) {
    std::ostringstream json;
    json << R"({"name": ")" << name << R"(", "at": [)" << left << R"(, 0],
        "KTRoom": {"RoomTag": {"RoomName": ")"
         << name << R"("}, "SaveHierarchy": "Saved"}, "children": [{"name": "Saved", "children": [
            {"name": "Floor", "layer": "L_FLOOR", "SortingGroup": {}, "KTPlacementCollider": {},
                "PolygonCollider2D": {"isTrigger": true, "points": [[0, 0.2], [20, 0.2], [20, 2], [0, 2]]},
                "children": [)"
         << things << R"(]},
            {"name": "Edge", "layer": "L_FLOOR", "SortingGroup": {}, "KTPlacementCollider": {"dynamicOrder": true},
                "EdgeCollider2D": {"points": [[0, 0.2], [20, 0.2]]}},
            {"use": "Saved)"
         << name << R"("}]}, {"use": "Beside)" << name << R"("}]})";
    return json.str();
}

void SavedTown::Write(const std::string& file, const std::string& text) {
    auto path = Content::Roots().front() / file;
    fs::create_directories(path.parent_path());
    std::ofstream(path) << text;
}

void SavedTown::Replace(const std::string& file, const std::string& from, const std::string& to) {
    auto text = ReadFile(Content::Roots().front() / file);
    // The search goes on behind the inserted text, so "a" can become "aa" without being found
    // again. An empty text to look for would be found without end.
    for (size_t at = text.find(from); at != text.npos; at = text.find(from, at + to.size()))
        text.replace(at, from.size(), to);
    Write(file, text);
}

void SavedTown::UseContent(const fs::path& content) {
    for (std::string file : {"layers.json", "sorting.json", "words.json", "art/toys/ball@2x.pixels"}) {
        fs::create_directories((content / file).parent_path());
        // This must come before the roots are exchanged, because Find looks for the files in the
        // content used until now.
        fs::copy_file(Content::Find(file), content / file, fs::copy_options::skip_existing);
    }
    Content::Roots() = {content};
    std::string app = content.filename();
    Write("data/SavedCameras.json", R"({"type": "KTCameraManager", "interactiveLayer": "L_INTERACTIVE"})");
    Write("data/SavedPool.json", R"({"type": "KTPoolManager"})");
    Write("data/SavedProgress.json", R"({"type": "KTSaveManager"})");
    Write("data/SavedRooms.json", R"({"type": "KTGeneralGameManager", "startRoom": {"RoomName": "Kitchen"}, "rooms": [
        {"RoomName": "Kitchen", "leftLimit": 0, "rightLimit": 20},
        {"RoomName": "Cellar", "leftLimit": 20, "rightLimit": 40}]})");
    Write("templates/SavedThing.json", R"({"name": "Thing", "layer": "L_INTERACTIVE",
        "Rigidbody2D": {"bodyType": "Kinematic"},
        "BoxCollider2D": [{"isTrigger": true, "size": [0.5, 0.5]}, {"size": [0.5, 0.5]}],
        "KTPhysics": {"placementLayers": ["L_FLOOR", "L_SHELF"]}, "KTIdentifier": {}, "KTDraggableObject": {}, "KTOffset": {},
        "children": [{"name": "Pictures", "KTSprites": {}, "children": [
            {"name": "Picture", "SpriteRenderer": {"sprite": "toys/ball"}}]}]})");
    // Zoe has the ID 5 at home and 6 in other apps, but the same staticObjectID 9 everywhere. That
    // marks her as one person.
    auto things = Thing("Ball", 1, 5) + "," +
                  Thing("Zoe", app == "home" ? 5 : 6, 14,
                        R"(, "KTShareItem": {"shareInformations": {"staticObjectID": 9}}, "Traveller": {"mood": "0"})");
    if (app == "home") things += "," + Thing("Anna", 3, 11, R"(, "KTShareItem": {}, "Traveller": {"mood": "0"})");
    Write("scenes/SavedTown.json",
          R"({"objects": [
        {"name": "Game", "KTGameManager": {"GameName": ")" +
              app + R"(", "gameCamera": "/Camera",
            "managers": ["SavedCameras", "SavedRooms", "SavedPool", "SavedProgress"]}},
        {"name": "Camera", "tag": "MainCamera", "at": [8, 4.5, -10], "Camera": {"orthographicSize": 4.5},
            "KTCameraBounds": {}},)" +
              Room("Kitchen", 0, things) + "," + Room("Cellar", 20, Thing("Duck", 2, 5)) +
              R"(, {"name": "Clock", "KTIdentifier": {"ID": 4}, "TransformSaver": {"ID": 1}}, "SavedExtras"]})");
    // The scene and the kitchen name these files, so they have to exist even if they are empty.
    Add("");
    Furnish("", "");
    for (auto* file : {"templates/SavedCellar.json", "templates/BesideCellar.json"}) Write(file, "{}");
}

void SavedTown::Add(const std::string& objects) { Write("scenes/SavedExtras.json", "[" + objects + "]"); }

void SavedTown::Furnish(const std::string& saved, const std::string& beside) {
    Write("templates/SavedKitchen.json", R"({"name": "Furniture", "children": [)" + saved + "]}");
    Write("templates/BesideKitchen.json", R"({"name": "Machines", "children": [)" + beside + "]}");
}

void SavedTown::Open() {
    Device::SetScreenSize({1600, 900});
    Scene::Load("SavedTown");
    Frame::Advance(10);
    // A failed ASSERT only leaves this method. The test that called it goes on.
    ASSERT_TRUE(KTGameManager::GameStarted());
    ASSERT_TRUE(KTGameManager::Instance()->enableSharing);
}

void SavedTown::OpenAgain() {
    // Nothing is saved here, so whatever has changed since the last Pause is lost, as in an app
    // that was killed.
    Frame::Reset();
    Open();
}

// The ball is saved with the kitchen, the duck with the cellar and the clock in Other.data. Anna
// changes rooms with each step from one number to the next: 1 puts her into the cellar, 2 into the
// kitchen. A mixture of two saves could therefore lose or double her, which Find notices.
void SavedTown::SetNumber(int number) {
    for (auto* name : {"Ball", "Duck"}) Find(name)->Get<KTOffset>()->offset.x = float(number);
    Find("Clock")->transform->SetLocalPosition({float(number), 0, 0});
    auto* anna = Find("Anna")->transform;
    anna->SetParent(Floor(number % 2 ? "Cellar" : "Kitchen"));
    anna->Get<Traveller>()->mood = std::to_string(number);
}

// After a whole save of 5 this is {5}. If only the kitchen is older, it is something like {4, 5}.
std::set<int> SavedTown::Numbers() {
    std::set<int> numbers;
    for (auto* name : {"Ball", "Duck"}) numbers.insert(int(Find(name)->Get<KTOffset>()->offset.x));
    numbers.insert(int(Find("Clock")->transform->LocalPosition().x));
    numbers.insert(std::stoi(Find("Anna")->Get<Traveller>()->mood));
    return numbers;
}

int SavedTown::Count(const std::string& name) {
    int count = 0;
    // Hidden things count too, but only those with a KTIdentifier. A thing that a test looks for
    // with Find needs one.
    for (auto* identifier : GameObject::FindAll<KTIdentifier>(Inactive::Include))
        count += identifier->gameObject->name == name;
    return count;
}

GameObject* SavedTown::Find(const std::string& name) {
    // This only records the failure, and the search goes on. A test that can't continue without
    // the thing should ask Count with an ASSERT first.
    EXPECT_EQ(Count(name), 1) << name;
    return GameObject::Find(name);
}

KTShareItem* SavedTown::AddShared(Transform* parent, const std::string& origin, int id, float memory) {
    // The copy sleeps until its ID and its origin are set, so that its components don't wake up
    // with those of the template.
    auto* object = detail::CopyAsleep(Content::Template("SavedThing"), parent);
    object->transform->SetPosition({8, 1, 0});
    object->Get<KTIdentifier>()->ID = id;
    auto* item = object->Add<KTShareItem>();
    item->shareInformations = {origin, origin, id, 0, memory};
    object->WakeUp();
    return item;
}

// The room must be in the scene, as the result is used without a check.
Transform* SavedTown::Floor(const std::string& room) { return GameObject::Find(room + "/Saved/Floor")->transform; }
