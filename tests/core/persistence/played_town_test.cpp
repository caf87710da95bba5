#include <cstdlib>
#include <cstring>
#include <fstream>

#include "core/basics/saved_files.h"
#include "engine/device/device.h"
#include "engine/files/files.h"
#include "engine/scene/content.h"
#include "serialization/serialization_mappings.h"
#include "setting.h"
#include "visit.h"

// A kitchen and a bedroom as the first build saved them. played_town.tgz holds the folder "shared" of that time:
// assetsData has the numbers of the pictures and sounds, but not the pictures and sounds themselves. Somebody had
// played there: the fridge stands open, the lamp is on, and the baker sits on a chair. The banana, glass, pinwheel and
// car lie elsewhere, the car even in the other room. The spoon and the crown are gone for good.
struct PlayedTown : Visit {
    void SetUp() override {
        auto packed = SourceFolder() / "tests/core/persistence/played_town.tgz";
        auto command = "tar -xzf '" + packed.string() + "' -C '" + Folders::Shared().string() + "'";
        ASSERT_EQ(std::system(command.c_str()), 0) << command;
    }

    static bool IsAt(const std::string& path, Vector2 place) {
        return IsThere(path) && Distance(Vector2(At(path)->transform->LocalPosition()), place) < 0.05f;
    }

    static void Edit(const std::string& name, const std::string& after, const std::string& added) {
        auto rooms = Folders::Data() / "content/scenes/rooms";
        auto room = ReadFile(Content::Find("scenes/rooms/" + name + ".json"));
        ASSERT_NE(room.find(after), room.npos);
        room.insert(room.find(after) + after.size(), added);
        std::filesystem::create_directories(rooms);
        std::ofstream(rooms / (name + ".json")) << room;
    }
};

// The first build didn't save what its content said. Things that are new since then must come all the same.
TEST_F(PlayedTown, GetsWhatIsNew) {
    Edit("Bedroom", R"("Things/Floor": {"children": [)",
         R"({"use": "Toy", "name": "New toy", "picture": "toys/duck", "at": [3, 1]},)");
    Open("Bedroom", {"Kitchen"});
    for (int start = 0; start < 2; ++start) {
        EXPECT_TRUE(IsAt("Things/Floor/New toy", {3, 1}));
        Put("Things/Floor/New toy", Vector2{2, 0.5f});
        OpenAgain();
        EXPECT_TRUE(IsAt("Things/Floor/New toy", {2, 0.5f}));
        Put("Things/Floor/New toy", Vector2{3, 1});
    }
    EXPECT_FALSE(IsThere("Things/Bookcase/Lower/crown"));
}

TEST_F(PlayedTown, LaysWhatIsNewBesideAFullHand) {
    std::string hand = "Things/Floor/Pastry cook/Pictures/Right hand/";
    Open("Kitchen", {"Bedroom"});
    Put("Things/Floor/banana", "Things/Floor/Pastry cook/Pictures/Right hand");
    Edit("Kitchen", R"("wears": ["Pinafore", "BlueSandals"]},)",
         R"("inRightHand": {"use": "Toy", "name": "New toy", "picture": "toys/duck"},)");
    for (int start = 0; start < 2; ++start) {
        OpenAgain();
        EXPECT_TRUE(IsThere(hand + "banana"));
        EXPECT_TRUE(IsThere("Things/Floor/New toy"));
    }
}

TEST_F(PlayedTown, OpensWithEveryLaterBuild) {
    Open("Kitchen", {"Bedroom"});
    for (int start = 0; start < 2; ++start) {
        SCOPED_TRACE(start);
        EXPECT_TRUE(IsAt("Things/Floor/banana", {-6, 0.6f}));
        EXPECT_TRUE(IsAt("Things/Floor/Glass", {0.5f, 0.6f}));
        EXPECT_TRUE(IsAt("Things/Floor/car", {-1, 0.5f}));
        EXPECT_TRUE(IsAt("Bedroom/Things/Floor/pinwheel", {-1, 0.5f}));
        EXPECT_TRUE(IsThere("Things/Chair/Seat/Baker"));
        EXPECT_TRUE(IsThere("Things/Fridge/On"));
        EXPECT_TRUE(IsThere("Bedroom/Things/Lamp/On"));
        for (auto* gone : {"Things/Table/Surface/Spoon", "Bedroom/Things/Bookcase/Lower/crown",
                           "Bedroom/Things/Bookcase/Middle/car", "Things/Window sill/Glass"})
            EXPECT_FALSE(IsThere(gone)) << gone;
        for (auto& file : std::filesystem::recursive_directory_iterator(Folders::Shared()))
            EXPECT_NE(file.path().extension(), ".damaged") << file.path();
        OpenAgain();
    }
}

// Builds before 27 December 2026 saved the things of some hooks as things without a home.
TEST_F(PlayedTown, KnowsWhatBelongsOnItsHooks) {
    Open(R"({"use": "family/MugRack", "name": "Rack", "at": [0, 4]})");
    At<KTDraggableObject>("Rack/Hooks/1/Mug")->startSocket = -1;
    OpenAgain();
    auto mug = At<KTDraggableObject>("Rack/Hooks/1/Mug");
    mug->DestroyMe();
    Wait(2);
    EXPECT_TRUE(mug->transform->IsWithin(At("Rack/Hooks")->transform));
}

struct EditedTown : Visit {};

// An update takes away the chair of Tom and the table of the mug. A child had put a duck into Tom's hand, and another
// one beside the mug.
TEST_F(EditedTown, HasNobodyAndNothingTwice) {
    std::string ducks = R"({"use": "Toy", "name": "Duck", "picture": "toys/duck", "at": [5, 1]},
        {"use": "Toy", "name": "Other duck", "picture": "toys/duck", "at": [7, 1]},)";
    auto table = [](const std::string& name) {
        return R"({"use": "Furniture", "name": ")" + name + R"(", "at": [-2, 2.2], "picture": "furniture/table",
            "children": [{"use": "Surface", "name": "Top", "at": [0, 1.15], "BoxCollider2D": {"size": [3, 0.3]},
                "children": [{"use": "Cup", "name": "Mug", "at": [-0.8, 0]}]}]},)";
    };
    Open(ducks + table("Table") + R"({"use": "Chair", "at": [2, 2.2], "below": {"Seat": {"children": [
        {"use": "people/Boy", "name": "Tom"}]}}})");
    Put("Duck", "Chair/Seat/Tom/Pictures/Right hand");
    Put("Other duck", Place("Table") + Vector2(0.7f, 1.4f));
    CloseApp();
    Open(ducks + table("Desk") + R"({"use": "people/Boy", "name": "Tom", "at": [2, 1]})");
    std::map<std::string, int> count;
    for (auto* thing : GameObject::FindAll<KTDraggableObject>(Inactive::Include)) ++count[thing->gameObject->name];
    EXPECT_EQ(count["Tom"], 1);
    EXPECT_EQ(count["Mug"], 1);
    EXPECT_TRUE(IsThere("Tom/Pictures/Right hand/Duck"));
    EXPECT_FALSE(IsThere("Chair"));
}

// An update takes away a table on which a duck stands. The next update takes away the table that is empty by then.
TEST_F(EditedTown, LosesOldFurnitureWhenItIsEmpty) {
    std::string duck = R"({"use": "Toy", "name": "Duck", "picture": "toys/duck", "at": [5, 1]})";
    std::string table = R"(, {"use": "Furniture", "name": "Table", "at": [-2, 2.2], "picture": "furniture/table",
        "children": [{"use": "Surface", "name": "Top", "at": [0, 1.15], "BoxCollider2D": {"size": [3, 0.3]}}]})";
    auto update = [this](const std::string& things) {
        CloseApp();
        Open(things);
    };
    Open(duck + table);
    Put("Duck", Place("Table") + Vector2(0.7f, 1.4f));
    update(duck);
    EXPECT_TRUE(IsThere("Table/Top/Duck"));
    Put("Table/Top/Duck", Vector2(5, 1));
    EXPECT_TRUE(IsThere("Table"));
    update(duck + R"(, {"use": "Chair", "at": [8, 2.2]})");
    EXPECT_FALSE(IsThere("Table"));
    EXPECT_TRUE(IsThere("Duck"));
}

// A socket moves what it holds. That doesn't count as play.
TEST_F(EditedTown, HasNewThingsInHands) {
    auto tom = [](const std::string& fruit) {
        return R"({"use": "people/Boy", "name": "Tom", "at": [2, 1], "below": {"Pictures/Right hand": {"children": [
            {"use": "Toy", "picture": "toys/)" +
               fruit + R"("}]}}})";
    };
    Open(tom("duck"));
    EXPECT_TRUE(IsThere("Tom/Pictures/Right hand/duck"));
    CloseApp();
    Open(tom("car"));
    EXPECT_TRUE(IsThere("Tom/Pictures/Right hand/car"));
    EXPECT_FALSE(IsThere("Tom/Pictures/Right hand/duck"));
}

// An update hangs the mug on another hook. A mug that is thrown away comes back to there.
TEST_F(EditedTown, KnowsTheNewHomeOfAThing) {
    auto hook = [](const std::string& name, int x, const std::string& things) {
        return R"({"use": "Place", "name": ")" + name + R"(", "at": [)" + std::to_string(x) +
               R"(, 4], "KTSocket": {"socketTag": "Family\\Mug rack"}, "children": [)" + things + "]}";
    };
    std::string mug = R"({"use": "family/Mug", "name": "Mug"})";
    Open(hook("Left", 0, mug) + "," + hook("Right", 5, ""));
    CloseApp();
    Open(hook("Left", 0, "") + "," + hook("Right", 5, mug));
    ASSERT_TRUE(IsThere("Right/Mug"));
    At<KTDraggableObject>("Right/Mug")->DestroyMe();
    Wait(2);
    EXPECT_TRUE(IsThere("Right/Mug"));
}

// Leaves every third field out of the room's components.
static std::string WithoutFields(std::string_view room, size_t first) {
    std::string rest(room.substr(0, 8));
    auto number = [&](size_t at) {
        int32_t value;
        std::memcpy(&value, &room[at], sizeof value);
        return value;
    };
    for (size_t at = 8; at < room.size();) {
        size_t body = at + 12;
        size_t end = body + size_t(number(at + 8));
        size_t start = rest.size();
        size_t field = first;
        auto* data = SerializationMappings::Find(number(at + 4));
        bool isPlain =
            data && !data->codec && data->type->Is(TypeOf<Component>()) && !data->type->Is(TypeOf<Transform>());
        constexpr size_t kHead = 9;
        size_t fields = isPlain && body + kHead < end ? body + kHead : end;
        rest += room.substr(at, fields - at);
        for (size_t next = 0; fields < end;) {
            size_t size = 8 + size_t(std::max(number(fields + 4), 0));
            auto* known = data->Find(number(fields), next);
            bool isOptional = !known || !known->value || known->rule != SerializationMappings::SavedField::Always;
            if (isOptional || field++ % 3) rest += room.substr(fields, size);
            fields += size;
        }
        auto length = int32_t(rest.size() - start - 12);
        std::memcpy(&rest[start + 8], &length, sizeof length);
        at = end;
    }
    return rest;
}

// What a child sees of things: where they are, and how they look.
static std::map<std::string, std::string> Things() {
    std::map<std::string, std::string> things;
    for (auto* thing : GameObject::FindAll<KTDraggableObject>()) {
        auto picture = thing->Within<SpriteRenderer>();
        auto* sprite = picture ? picture->GetSprite().get() : nullptr;
        things[thing->gameObject->Path()] +=
            DescribePlace(thing->transform->LocalPosition()) + (sprite ? sprite->GetName() : "");
    }
    return things;
}

struct DamagedTown : Visit {};

TEST_F(DamagedTown, LacksNothingThatContentKnows) {
    Open("Kitchen", {"Bedroom", "Bathroom", "Playroom"});
    Device::ReportPause(true);
    OpenAgain();
    auto whole = Things();
    EXPECT_GT(whole.size(), 60u);
    Device::ReportPause(true);
    std::map<std::filesystem::path, std::string> saved;
    for (auto& file : FilesBelow(Folders::Shared())) saved[file] = ReadFile(file);
    for (size_t first : {0, 1, 2}) {
        SCOPED_TRACE(first);
        Frame::Reset();
        std::filesystem::remove_all(Folders::Shared());
        for (auto& [file, content] : saved) {
            std::filesystem::create_directories(file.parent_path());
            std::ofstream(file, std::ios::binary)
                << (file.extension() == ".roominfo" ? WithoutFields(content, first) : content);
        }
        Tour::Open("Town");
        auto things = Things();
        for (auto& [name, look] : whole) EXPECT_EQ(things[name], look) << name;
        for (auto& [name, look] : things) EXPECT_TRUE(whole.contains(name)) << name << " wasn't there";
        Wait(5);
    }
}
