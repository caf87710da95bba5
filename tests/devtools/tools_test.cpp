#include "../visit.h"
#include "core/persistence/save_manager.h"
#include "engine/scene/content.h"
#include "engine/ui/text.h"

namespace {

struct ToolsTest : Visit {
    // What content's buttons do.
    static void Call(const std::string& path, const char* method, Argument argument = {}) {
        for (auto* script : At(path)->Components())
            if (auto* found = script->GetType().FindMethod(method)) return found->call(script, argument);
        FAIL() << path << " has no " << method;
    }
    static std::string Says(const std::string& path) { return At<Text>("Tools/Bar/" + path)->GetText(); }
    void Show(int page) {
        Instantiate(Content::Template("tools/Bar"))->name = "Tools";
        Wait(0.2f);
        Call("Tools", "Open", page);
        Wait(0.2f);
    }
};

TEST_F(ToolsTest, DressCopiesThatAreNeverSaved) {
    Open("Wardrobe", {"Bedroom"});
    auto count = [] { return GameObject::FindAll<KTDraggableObject>(Inactive::Include).size(); };
    const auto before = count();
    Show(1);
    for (int kind : {0, 4, 6})
        for (auto* next : {"NextBody", "NextPiece", "LastPiece"}) {
            Call("Tools/Bar/Clothes", "Choose", kind);
            Call("Tools/Bar/Clothes", next);
            Wait(0.2f);
            EXPECT_GT(count(), before);
        }
    OpenAgain();
    EXPECT_EQ(count(), before);
}

TEST_F(ToolsTest, ChangeRewards) {
    Open("Home");
    Show(3);
    Call("Tools/Bar/Rewards", "AddHearts", 7);
    Call("Tools/Bar/Rewards", "AddHearts", -1);
    EXPECT_EQ(KTSaveManager::Instance()->commonData.Hearts(), 6);
    Call("Tools/Bar/Rewards", "AddHearts", -1000);
    EXPECT_EQ(Says("Rewards/Hearts"), "0 hearts");
    Call("Tools/Bar/Rewards", "NewWeek");
    EXPECT_EQ(Says("Rewards/Day"), "day 1");
}

}  // namespace
