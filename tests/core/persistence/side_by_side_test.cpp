/*
 * Plays random rounds with two app processes that share one folder, and checks after each return
 * or restart that Anna is there once and the doll at most once. Deeds run in one app at a time. An
 * open app can move things or leave, a closed one can return or restart. What happened is appended
 * to a shared story file, which the failed checks print.
 */
#include <random>

#include "setting.h"
#include "sibling_app.h"

// Two apps are open at once, and a child goes to and fro between them with Anna and her doll.

namespace {

using SideBySideTest = SavedTown;

std::filesystem::path Story() { return SavedTown::Shared() / "story.lock"; }

// Writes down what happened, and where everybody is then.
void Tell(const std::string& deed) {
    std::ofstream story(Story(), std::ios::app);
    story << KTGameManager::Instance()->GameName << " " << deed << ":";
    for (auto& item : KTShareItem::shareItems()) {
        if (auto parent = item->transform->Parent(); parent && item->gameObject->name != "Zoe")
            story << " " << item->gameObject->name << " on " << parent->gameObject->name;
    }
    story << "\n";
}

void Take(const char* name, Transform* to) {
    auto object = GameObject::Find(name);
    // What isn't in this app can't be taken, so the deed passes without a line in the story.
    if (!object || !to) return;
    auto thing = object->Get<KTDraggableObject>();
    thing->OnPointerDown(thing, thing->WorldPosition());
    object->transform->SetParent(to);
    Tell("moves " + object->name);
}

void Look() {
    Frame::Advance(3);
    Tell("opens");
    EXPECT_EQ(SavedTown::Count("Anna"), 1) << ReadFile(Story());
    EXPECT_LE(SavedTown::Count("Doll"), 1) << ReadFile(Story());
}
void Return() {
    SavedTown::Resume();
    Look();
}
void Restart() {
    SavedTown::OpenAgain();
    Frame::Advance(20);
    Look();
}
void Leave() {
    Tell("closes");
    SavedTown::Pause();
}

void TakeAnna() { Take("Anna", SavedTown::Floor("Cellar")); }
void TakeDoll() { Take("Doll", SavedTown::Floor("Kitchen")); }
void GiveDoll() {
    auto anna = GameObject::Find("Anna");
    if (!anna || !GameObject::Find("Doll")) return;
    anna->Get<KTShareItem>()->UpdateCurrentGame();  // like when her hand takes something
    Take("Doll", anna->transform);
}

// Leave stands here twice, so an open app closes in about two of five deeds and the other one soon
// meets its save.
constexpr Sibling::Step kDeeds[] = {Leave, Leave, TakeAnna, TakeDoll, GiveDoll};

TEST_F(SideBySideTest, NobodyIsThereTwice) {
    for (int round = 0; round < NumberFromEnvironment("TOWN_ROUNDS", 8) && !HasFailure(); ++round) {
        SCOPED_TRACE("round " + std::to_string(round));
        // Round 3 with TOWN_SEED 1 gets the seed 1'000'003, so a failed round can be played again
        // with the same deeds.
        std::mt19937 random(unsigned(NumberFromEnvironment("TOWN_SEED", 1) * 1'000'000 + round));
        auto place = folder / std::to_string(round);
        SiblingApp home(place, "home"), away(place, "away");
        home.Run([] {
            SavedTown::Open();
            SavedTown::AddShared(SavedTown::Floor("Kitchen"), "home", 50)->gameObject->name = "Doll";
            Leave();
        });
        away.Run([] {
            SavedTown::Open();
            Leave();
        });
        bool isOpen[] = {false, false};
        for (int deeds = 0; deeds < 20 && !HasFailure(); ++deeds) {
            auto app = random() % 2;
            auto deed = isOpen[app] ? kDeeds[random() % std::size(kDeeds)] : random() % 4 ? Return : Restart;
            (app ? away : home).Run(deed);
            isOpen[app] = deed != Leave;
        }
        for (int app : {0, 1})
            if (isOpen[app]) (app ? away : home).Run(Leave);
        home.Run([] {
            // The last check searches the story for the doll. With the old lines moved away, it
            // can only be found where it is now, in one app or the other.
            std::filesystem::rename(Story(), Story() += ".before");
            Return();
            Leave();
        });
        away.Run([] {
            Return();
            EXPECT_NE(ReadFile(Story()).find("Doll"), std::string::npos) << ReadFile(Story() += ".before");
        });
    }
}

}  // namespace
