/*
 * Writes small content files into a temporary folder and checks how scenes, templates and data are
 * read from them. Scenes are loaded through Scene and take effect as frames advance, while
 * Content::Build makes objects at once from JSON text that may use the templates in the folder.
 * Many tests hold a LogCapture, because a mistake in a file is expected to end in a message while
 * the rest is still built.
 */
#include <gtest/gtest.h>

#include <unistd.h>

#include <fstream>

#include "engine/scene/content.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"

namespace {

namespace fs = std::filesystem;

// A content folder that ends with the test.
struct LoadingTest : testing::Test {
    // Initialised before the constructor's body, which hands it to Content.
    fs::path folder = fs::temp_directory_path() / "content";

    LoadingTest() { Content::AddRoot(folder); }
    ~LoadingTest() override { fs::remove_all(folder); }

    void Write(const std::string& file, std::string_view text) {
        // Makes the folders on the way first, because an ofstream creates a file but no folder.
        fs::create_directories((folder / file).parent_path());
        std::ofstream(folder / file) << text;
    }
};

TEST_F(LoadingTest, ASceneReplacesTheOldOneOnlyWhenAllowed) {
    Write("scenes/Island.json", R"({"objects": [{"name": "Palm"}, {"name": "Boat", "children": [{"name": "Oar"}]}]})");
    auto* old = GameObject::Create("Harbour");
    auto* kept = GameObject::Create("Sailor");
    Scene::KeepAcrossScenes(kept);
    auto loading = Scene::LoadInBackground("Island");
    // Holds the change of scenes back: the file is read, but progress stays at 0.9 until this is
    // set to true.
    loading->canFinish = false;
    // Reading goes on in the background, so the loop gives it real time between frames. The limit
    // of 200 rounds keeps a load that hangs from hanging the test.
    for (int i = 0; i < 200 && loading->progress < 0.9f; ++i) {
        Frame::Advance();
        usleep(1000);
    }
    EXPECT_FLOAT_EQ(loading->progress, 0.9f);
    EXPECT_TRUE(old->IsAlive());
    EXPECT_FALSE(GameObject::Find("Boat"));
    loading->canFinish = true;
    // The reference turns empty when its object is destroyed. The bare pointer can't tell that, so
    // it isn't used after the next frame.
    Ref<GameObject> seen = old;
    Frame::Advance();
    EXPECT_TRUE(loading->done);
    EXPECT_FALSE(seen);
    EXPECT_TRUE(GameObject::Find("Boat/Oar"));
    EXPECT_TRUE(GameObject::Find("Sailor"));
}

TEST_F(LoadingTest, ASceneThatIsStillReadOutlivesAChangeOfScenes) {
    Write("scenes/Island.json", R"({"objects": [{"name": "Palm"}]})");
    Write("scenes/Harbour.json", R"({"objects": [{"name": "Boat"}]})");
    auto loading = Scene::LoadInBackground("Island");
    loading->canFinish = false;
    while (loading->progress < 0.9f && !loading->done) {
        Frame::Advance();
        usleep(1000);
    }
    // The load of Island is still waiting here. It must survive the change to Harbour and replace
    // that scene once it is allowed to finish.
    Scene::Load("Harbour");
    Frame::Advance();
    EXPECT_TRUE(GameObject::Find("Boat"));
    loading->canFinish = true;
    Frame::Advance();
    EXPECT_TRUE(GameObject::Find("Palm"));
    EXPECT_FALSE(GameObject::Find("Boat"));
}

TEST_F(LoadingTest, AMissingOrBrokenSceneLeavesTheOldOne) {
    // The text breaks off before its brackets are closed. Its name is also close to Tron, which
    // makes it the suggestion for the scene that doesn't exist.
    Write("scenes/Torn.json", R"({"objects": [{"name": "Palm")");
    auto* old = GameObject::Create("Harbour");
    LogCapture log;
    Scene::Load("Tron");
    Scene::Load("Torn");
    Frame::Advance(2);
    EXPECT_TRUE(old->IsAlive());
    EXPECT_TRUE(log.Has("there is no scene Tron; did you mean Torn?")) << log.All();
    EXPECT_TRUE(log.Has("scenes/Torn.json isn't sound JSON")) << log.All();
}

TEST_F(LoadingTest, ASceneMayBeMadeOfOthers) {
    Write("scenes/Harbour.json", R"({"objects": [{"name": "Boat"}, {"name": "Crane"}]})");
    Write("scenes/Torn.json", "{");
    Write("scenes/bays/Blue.json", R"({"objects": [{}]})");
    Write("scenes/bays/Green.json", R"({"objects": [{"tag": "sand", "Object": {}}]})");
    // A string in the list stands for another scene, and the star takes the scenes of a folder.
    // The misspelt and the torn one are reported, and what stands after them is still built.
    Write("scenes/Coast.json", R"({"objects": ["Harbour", "Habour", "Torn", "bays/*", {"name": "Gull"}]})");
    LogCapture log;
    Scene::Load("Coast");
    Frame::Advance();
    // The objects in the bays have no name of their own and take that of their file, Blue and
    // Green.
    for (auto* name : {"Boat", "Crane", "Blue", "Green", "Gull"}) EXPECT_TRUE(GameObject::Find(name)) << name;
    EXPECT_TRUE(log.Has("there is no such scene; did you mean Harbour?")) << log.All();
    EXPECT_TRUE(log.Has("scenes/bays/Green.json, Green: there is no component Object")) << log.All();
    // Object is no component, so it mustn't be suggested as one either.
    EXPECT_FALSE(log.Has("did you mean Object?")) << log.All();
    EXPECT_TRUE(log.Has("scenes/Torn.json isn't sound JSON")) << log.All();
}

TEST_F(LoadingTest, TemplatesAreChangedWhereTheyAreUsed) {
    Write("templates/Cup.json", R"({"tag": "china", "scale": 2, "children": [{"name": "Handle", "at": [1, 0]}]})");
    auto* object =
        Content::Build(R"({"use": "Cup", "name": "Red cup", "at": [3, 4], "below": {"Handle": {"at": [2, 0]}}})");
    ASSERT_TRUE(object);
    EXPECT_EQ(object->name, "Red cup");
    EXPECT_EQ(object->tag, "china");
    EXPECT_TRUE(object->ActiveInHierarchy());
    // The changes below move the handle to 2, the template's scale doubles that, and the cup
    // stands at 3: 3 + 2 * 2 = 7. The handle's 4 comes from the cup alone.
    EXPECT_EQ(object->transform->Child(0)->Position(), Vector3(7, 4, 0));
    auto* original = Content::Template("Cup");
    EXPECT_TRUE(original->IsTemplate());
    EXPECT_FALSE(original->ActiveInHierarchy());
    // The changes went to the copy, so the template keeps its handle at 1.
    EXPECT_EQ(original->transform->Child(0)->LocalPosition(), Vector3(1, 0, 0));
    EXPECT_EQ(original->name, "Cup");
    EXPECT_TRUE(Instantiate(original)->ActiveInHierarchy());
}

class PorchBell : public Component {
    COMPONENT(PorchBell, Component)
    Ref<GameObject> house;
    std::vector<Ref<Transform>> doors;
};
DESCRIBE(PorchBell, house, doors);

TEST_F(LoadingTest, TemplatesReferToWhatIsAboveThem) {
    Write("templates/Button.json",
          R"({"children": [{"name": "Knob", "PorchBell": {"house": "../..", "doors": ["../../Door", ".."]}}]})");
    Write("templates/Porch.json", R"({"children": [{"use": "Button"}, {"use": "Button", "name": "Other", "below": {
        "Knob": {"PorchBell": {"house": null, "doors": ["../../../Gate"]}}}}, {"name": "Door"}]})");
    LogCapture log;
    auto* house = Content::Build(R"({"name": "House", "children": [{"use": "Porch"}, {"name": "Gate"}]})");
    auto bell = house->transform->FindChild("Porch/Button/Knob")->Get<PorchBell>();
    EXPECT_EQ(bell->house->name, "Porch");
    EXPECT_EQ(bell->doors.at(0), house->transform->FindChild("Porch/Door"));
    EXPECT_EQ(bell->doors.at(1)->gameObject->name, "Button");
    auto other = house->transform->FindChild("Porch/Other/Knob")->Get<PorchBell>();
    EXPECT_EQ(other->house, nullptr) << "where it is used, it may say otherwise";
    ASSERT_EQ(other->doors.size(), 1u);
    EXPECT_EQ(other->doors[0], house->transform->FindChild("Gate"));
    // A copy made in code finds its references in its new place too, here the porch it is put
    // below.
    auto* copy = Instantiate(Content::Template("Button"), house->transform->FindChild("Porch"));
    EXPECT_EQ(copy->Within<PorchBell>()->house->name, "Porch");
    EXPECT_EQ(log.All(), "");
}

class Parcel : public Component {
    COMPONENT(Parcel, Component)
    std::vector<std::string> stamps;
};
DESCRIBE(Parcel, stamps);

TEST_F(LoadingTest, ListsAreExtendedWhereATemplateIsUsed) {
    Write("templates/Parcel.json", R"({"Parcel": {"stamps": ["sun", "moon"]}})");
    LogCapture log;
    // The plus adds to the list of the template. Without it the new list would take the old one's
    // place, as the doors above do.
    auto* object = Content::Build(R"({"use": "Parcel", "Parcel": {"stamps+": ["star"]}})");
    EXPECT_EQ(object->Get<Parcel>()->stamps, (std::vector<std::string>{"sun", "moon", "star"}));
    EXPECT_EQ(Content::Template("Parcel")->Get<Parcel>()->stamps.size(), 2u);
    // There is no list called stamp, so there is nothing to extend.
    Content::Build(R"({"Parcel": {"stamp+": ["star"]}})");
    EXPECT_TRUE(log.Has("only a list of values can be extended")) << log.All();
}

TEST_F(LoadingTest, NothingInAFileStopsTheRest) {
    // Egg uses Hen and Hen uses Egg. The circle has to be noticed, or building either would never
    // end.
    Write("templates/Egg.json", R"({"name": "Egg", "children": [{"use": "Hen"}]})");
    Write("templates/Hen.json", R"({"use": "Egg", "name": 5, "at": "here"})");
    Write("data/Wall.json", R"(["type"])");
    LogCapture log;
    // The first entry has wrong values and a template in a circle, the second is no object at all.
    // Nest comes last and shows that neither stopped the list.
    ASSERT_TRUE(Content::Build(R"([{"use": "Hen", "name": ["x"], "picture": 3}, 17, {"name": "Nest"}])"));
    EXPECT_TRUE(GameObject::Find("Nest"));
    EXPECT_TRUE(log.Has("template Hen is made of itself")) << log.All();
    EXPECT_TRUE(log.Has("an object is written in braces"));
    Assets::Load<Asset>("Wall");
    EXPECT_TRUE(log.Has("its fields stand in braces")) << log.All();
    // Deep enough to exhaust the stack of a reader that calls itself for each bracket without a
    // limit.
    std::string brackets(30000, '['), closed(30000, ']');
    for (auto& [object, complaint] :
         {std::pair<std::string, const char*>{R"({"at": [1e300, 0]})", "can't take [1e+300,0]"},
          {R"({"Sorted": {}})", "there is no component Sorted"},
          {R"({"children": )" + brackets + closed + "}", "too many braces within each other"},
          {R"({"use": ")" + std::string(100000, 'x') + "\"}", "there is no template xxx"}}) {
        Content::Build(object);
        EXPECT_TRUE(log.Has(complaint)) << complaint;
    }
}

// The first list is gone when its references are set.
TEST_F(LoadingTest, AListOfReferencesMayBeSetTwice) {
    LogCapture log;
    // The first list notes eight references to be found later, then the changes below shrink it to
    // one. Setting the eight afterwards would write past the end of the new list.
    auto* house = Content::Build(R"({"name": "House", "children": [
        {"name": "Bell", "PorchBell": {"doors": ["..", "..", "..", "..", "..", "..", "..", ".."]}}],
        "below": {"Bell": {"PorchBell": {"doors": ["."]}}}})");
    auto bell = house->Within<PorchBell>();
    ASSERT_EQ(bell->doors.size(), 1u);
    EXPECT_EQ(bell->doors[0], bell->transform);
    EXPECT_EQ(log.All(), "");
}

// Towns that were played look for edits only when the version is another one.
TEST_F(LoadingTest, EveryFileThatShapesObjectsChangesTheVersion) {
    for (auto* file : {"words.json", "templates/Cup.json", "scenes/rooms/Attic.json", "data/Wall.json"}) {
        // Taken anew for each file, so each one has to change the version by itself.
        auto before = Content::Version();
        Write(file, "{}");
        EXPECT_NE(Content::Version(), before) << file;
    }
}

}  // namespace
