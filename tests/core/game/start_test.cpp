/*
 * Checks how a game comes up: the order in which managers, components and the town wake, and the
 * way through the loading scene. Chronicler and Early append words to the shared story, which is
 * cleared before a scene loads and compared as a whole afterwards. Scenes and data are written as
 * files first, since the load reads them. Memory, free space and preferences are set before it
 * too, because they decide whether the town is saved or which scene follows.
 */
#include "core/persistence/sharing.h"
#include "engine/draw/text_mesh.h"
#include "engine/scene/scene.h"
#include "engine/ui/text.h"
#include "game_town.h"

namespace {

std::string story;

// A manager that tells each thing that happens to it and around it, once.
class Chronicler : public ManagerSingleton<Chronicler> {
    ASSET(Chronicler, ManagerSingleton<Chronicler>)
    void Say(const std::string& what) {
        // A word that is already in the story is left out, so update and late stand there once
        // however many frames pass. The search finds parts of words as well, so no word may be
        // contained in another one.
        if (story.find(what) == story.npos) story += what + " ";
    }

    void HandleAwake() override {
        ManagerSingleton::HandleAwake();
        Say("awake");
        KTGameManager::Instance()->onFoundPath.Add(this, &Self::HearPath);
        KTGameManager::Instance()->focused.Add(this, &Self::HearFocus);
        KTSharing::Instance()->onAfterLoad.Add(this, &Self::HearLoad);
    }

    void HandleStart() override { Say("start"); }
    void HandleUpdate() override { Say("update"); }
    void HandleLateUpdate() override { Say("late"); }
    void HandleDisable() override { Say("disable"); }
    void HearPath() { Say("path"); }
    void HearFocus() { Say("focus"); }
    void HearLoad() { Say("load"); }
};
DESCRIBE(Chronicler);

// Reads a manager in its Awake, as rooms do.
class Early : public KTBehaviour {
    COMPONENT(Early, KTBehaviour)
    void Awake() override { story += Chronicler::Instance() ? "component " : "too-early "; }
};
DESCRIBE(Early);

using StartTest = GameTown;

TEST_F(StartTest, TheGameStartsInOrder) {
    Write("data/TestChronicle.json", R"({"type": "Chronicler"})");
    Write("scenes/Short.json", R"({"objects": [{"name": "First", "Early": {}},
        {"name": "Game", "KTGameManager": {"managers": ["TestChronicle"], "gameCamera": "/Camera"}},
        {"name": "Camera", "Camera": {}}]})");
    std::string saving = "awake path component start focus update late load ";
    std::string notSaving = "awake path component start focus update late ";
    // The memory limit is tested from both sides: 1550 is enough and 1549 isn't. Of the values for
    // DisableSave only 1 turns saving off here, and 2 leaves it on.
    struct {
        const char* name;
        int memory, space, disableSave;
        bool saves;
    } cases[] = {
        {"a usual device", 1550, 100, 0, true},
        {"saving is allowed", 1550, 100, 2, true},
        {"the player doesn't save", 1550, 100, 1, false},
        {"little memory", 1549, 5000, 0, false},
        {"a full disk, from which all can be read", 8000, 99, 0, true},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.name);
        LogCapture log;
        Frame::Reset();
        Device::PretendMemorySizeMB(c.memory);
        Device::PretendFreeSpaceMB(c.space);
        // Zero stands for a preference that isn't there, so the key is deleted, which also removes
        // what the case before has set.
        c.disableSave ? Preferences::Set("DisableSave", c.disableSave) : Preferences::Delete("DisableSave");
        story.clear();
        Scene::Load("Short");
        Frame::Advance(2);
        EXPECT_EQ(KTGameManager::Instance()->enableSharing, c.saves);
        EXPECT_EQ(log.Has("##### This is a low end device!!!"), c.memory < 1550);
        // Little memory brings this message as well, even with 5000 free. With 99 free it comes
        // too, yet saving stays on.
        EXPECT_EQ(log.Has("Low disk space, disabling sharing!"), c.memory < 1550 || c.space < 100);
        EXPECT_EQ(KTGameManager::GameStarted(), !c.saves) << "only a town with saved rooms waits";
        Frame::Advance(85);
        EXPECT_TRUE(KTGameManager::GameStarted());
        EXPECT_EQ(story, c.saves ? saving : notSaving);
        EXPECT_EQ(KTGameManager::SharedFolder().string().starts_with(Folders::Shared().string()), c.saves);
    }
}

TEST_F(StartTest, TheLoadingSceneBringsTheTown) {
    Write("scenes/Loading.json", R"({"objects": [
        {"name": "Permission", "PermissionHandler": {}},
        {"name": "Version", "Canvas": {}, "UIVersion": {}, "children": [{"name": "Number", "Text": {}}]},
        {"name": "Loader", "LoadGame": {"ProgressText": "Text", "backgroundSpriteRenderer": "Picture"},
            "children": [{"name": "Text", "TextMesh": {}}, {"name": "Picture", "SpriteRenderer": {}}]}]})");
    Write("data/RuntimeGameInformations.json", R"({"loadingScreenMainSprite": "effects/circle"})");
    LogCapture log;
    struct {
        int memory;
        const char* scene;
    } cases[] = {{1550, "Town"}, {1549, "Small town"}};
    Write("scenes/Small town.json", R"({"objects": []})");
    for (auto& c : cases) {
        Device::PretendMemorySizeMB(c.memory);
        Scene::Load(0);
        Frame::Advance(2);
        Ref<TextMesh> text = GameObject::FindAny<TextMesh>();
        EXPECT_TRUE(GameObject::FindAny<SpriteRenderer>()->GetSprite());
        std::string last;
        // Each turn sleeps a millisecond, which gives the loading real time besides frames. After
        // 300 turns the loop gives up, and the check of the scene's name fails. The text is read
        // before the frame, as it may go with its scene.
        for (int i = 0; i < 300 && Scene::Active()->name == "Loading"; ++i) {
            if (text) last = text->GetText();
            Frame::Advance();
            usleep(1000);
        }
        EXPECT_EQ(Scene::Active()->name, c.scene);
        EXPECT_EQ(last, "100%");
        // The small town has no objects of its own, so the text found there has come along from
        // the loading scene. Loading that scene a second time must not leave two.
        std::vector<Text*> versions = GameObject::FindAll<Text>();
        ASSERT_EQ(versions.size(), 1u) << "it stays, for whoever reports a fault";
        EXPECT_TRUE(versions[0]->GetText().starts_with("v1.00b1A")) << versions[0]->GetText();
    }
    EXPECT_EQ(log.Count(LogLevel::Error), 0) << log.All();
}

}  // namespace
