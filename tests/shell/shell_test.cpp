/*
 * Tests what surrounds the game: the board that asks a sum, the volume that apps have in common
 * and the folder where a family shares its towns. The tests work on global state. The one for the
 * volume puts the app and its folders back, while the one for the folder leaves its content root
 * in place.
 */
#include <gtest/gtest.h>

#include <set>

#include "core/basics/directories.h"
#include "engine/device/device.h"
#include "engine/device/services.h"
#include "engine/files/files.h"
#include "engine/scene/content.h"
#include "shell/parental_gate.h"
#include "shell/volume.h"

// What content of other towns asks of the app around the game.

namespace {

template <class T>
T* MakePart(const char* name, const Component* parent) {
    return GameObject::Create(name, parent->transform)->template Add<T>();
}

// A board with fewer buttons than numbers must have the right answer, too.
TEST(ShellTest, EverySumHasItsAnswerOnThreeButtons) {
    // The board sleeps until its texts and buttons are set, so they are there when it wakes.
    auto* object = GameObject::CreateAsleep("Board");
    auto* board = object->Add<UIMathBoard>();
    board->txtQuestion = MakePart<Text>("Question", board);
    board->txtTryAgain = MakePart<Text>("Try again", board);
    for (int i = 0; i < 3; ++i) {
        auto* button = MakePart<UITextButton>("Answer", board);
        button->txt = MakePart<Text>("Number", button);
        board->txtBtnAnswers.push_back(button);
    }
    object->WakeUp();
    for (int sum = 0; sum < 100; ++sum) {
        board->Show();
        auto question = board->txtQuestion->GetText();  // "3+4 = ?"
        // Both numbers have a single digit, so they stand at 0 and 2: "3+4 = ?" gives 3 + 4, and
        // the right text is "7".
        std::string right = std::to_string(question[0] - '0' + question[2] - '0');
        std::set<std::string> numbers;
        for (auto& button : board->txtBtnAnswers) {
            numbers.insert(button->txt->GetText());
            EXPECT_EQ(button->isCorrect, button->txt->GetText() == right) << question;
        }
        EXPECT_EQ(numbers.size(), 3u) << question;
        EXPECT_TRUE(numbers.contains(right)) << question;
    }

    for (int mistakes = 0; mistakes < 3; ++mistakes) {
        auto question = board->txtQuestion->GetText();
        // There is a wrong button to find, since the three numbers differ and only one of them is
        // right.
        auto wrong = std::ranges::find_if(board->txtBtnAnswers, [](auto& button) { return !button->isCorrect; });
        (*wrong)->uniqueID = "answer";
        (*wrong)->OnClickThis(*wrong);
        EXPECT_TRUE(board->Active() && board->txtTryAgain->Enabled());
        EXPECT_NE(board->txtQuestion->GetText(), question) << "else two guesses of three would do";
    }
}

TEST(ShellTest, AllAppsOfAFamilyAreEquallyLoud) {
    Volume::Set(0.25f);
    auto base = Folders::Shared().parent_path();
    auto own = std::exchange(Apps::thisApp, "toy.farm");
    Folders::SetBase(base);  // so that the preferences of this app are read
    // Set to 1 first, so that the 0.25 below can only come from Restore.
    AudioListener::volume = 1;
    Volume::Restore();
    EXPECT_EQ(AudioListener::volume, 0.25f);
    Volume::Set(1);
    Apps::thisApp = own;
    Folders::SetBase(base);
}

// Only the apps of one family share their towns.
TEST(ShellTest, EachFamilyHasAFolder) {
    bool isLocal = true;
    // This check has to come before AddRoot, which the test does not undo. Until then the json
    // file below has no say in the folder's name.
    EXPECT_EQ(FrameworkDirectories::GetSharingFolder(isLocal), Folders::Shared() / "group.lumvik/2");
    auto content = Folders::Data() / "content";
    std::filesystem::create_directories(content / "data");
    ReplaceFile(content / "data/RuntimeGameInformations.json", R"({"shareFolderType": "freemium"})");
    Content::AddRoot(content);
    EXPECT_EQ(FrameworkDirectories::GetSharingFolder(isLocal), Folders::Shared() / "group.freemium/2");
    // It was true at the start, so the call has changed it.
    EXPECT_FALSE(isLocal);
}

}  // namespace
