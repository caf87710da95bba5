/*
 * Lets Anna, Zoe and their toys travel between two app processes, home and away, that share one
 * folder, and checks where they are, how often, and in which state. Steps mostly run in one
 * process at a time, and leave behind the open town of their process and the shared files. Pause
 * writes these files, Resume and OpenAgain read them, so the order of steps decides which app
 * knows what. OpenAgain without a Pause before it acts like an app that was killed. Some tests
 * also let file operations fail or kill a process.
 */
#include <random>
#include <thread>

#include "core/persistence/auto_save.h"
#include "engine/device/background_copy.h"
#include "failing_disk.h"
#include "setting.h"
#include "sibling_app.h"

namespace {

using TravellingTest = SavedTown;

// Looks Anna up at each call, since a pointer kept across Resume or OpenAgain may belong to a town
// that is gone.
Traveller* Anna() { return SavedTown::Find("Anna")->Get<Traveller>(); }
Traveller* Zoe() { return SavedTown::Find("Zoe")->Get<Traveller>(); }
const std::string& AppOf(Component* thing) { return thing->Get<KTShareItem>()->shareInformations.currentGame; }

// Does what a finger does when it takes Anna from the menu into the room.
void TakeAnna() {
    auto anna = Anna()->Get<KTDraggableObject>();
    // The touch comes before the move, as with a real finger. Afterwards AppOf(Anna()) is the app
    // that runs this, which the tests rely on.
    anna->OnPointerDown(anna, anna->WorldPosition());
    anna->transform->SetParent(SavedTown::Floor("Cellar"));
    anna->transform->SetPosition({25, 1, 0});
}

void OpenAndSave() {
    SavedTown::Open();
    SavedTown::Pause();
}

void OpenAndTakeAnna() {
    SavedTown::Open();
    Frame::Advance(5);
    TakeAnna();
}

TEST_F(TravellingTest, ACharacterVisitsAnotherAppAndComesHome) {
    SiblingApp home(folder, "home"), away(folder, "away");
    home.Run([] {
        SavedTown::Open();
        EXPECT_EQ(Anna()->mood, "0");
        SavedTown::Pause();
    });
    away.Run([] {
        SavedTown::Open();
        EXPECT_EQ(AppOf(Anna()), "home") << "she only waits here";
        SavedTown::Pause();
        EXPECT_EQ(SavedTown::Count("Anna"), 0) << "and isn't saved here";
        SavedTown::Resume();
        Frame::Advance(5);
        TakeAnna();
        EXPECT_EQ(AppOf(Anna()), "away");
        Anna()->mood = "wild";
        SavedTown::Pause();
    });
    home.Run([] {
        SavedTown::Resume();
        Frame::Advance(5);
        EXPECT_EQ(Anna()->mood, "wild");
        EXPECT_EQ(AppOf(Anna()), "away");
        SavedTown::Pause();
        // Home has just saved while Anna belongs to away. After opening that save she must still
        // be away's, so a save alone doesn't claim her.
        SavedTown::OpenAgain();
        EXPECT_EQ(AppOf(Anna()), "away");
        Frame::Advance(5);
        TakeAnna();
        Anna()->mood = "tired";
        SavedTown::Pause();
    });
    away.Run([] {
        SavedTown::Resume();
        EXPECT_EQ(Anna()->mood, "tired");
        EXPECT_EQ(AppOf(Anna()), "home");
        SavedTown::Pause();
        SavedTown::OpenAgain();
        EXPECT_EQ(Anna()->mood, "tired");
        EXPECT_EQ(AppOf(Anna()), "home");
    });
    home.Run([] {
        SavedTown::OpenAgain();
        EXPECT_EQ(Anna()->mood, "tired");
        EXPECT_EQ(Anna()->transform->Parent(), SavedTown::Floor("Cellar"));
    });
}

TEST_F(TravellingTest, WhoComesWithEveryAppIsThereOnce) {
    SiblingApp home(folder, "home"), away(folder, "away");
    home.Run([] {
        SavedTown::Open();
        Zoe()->mood = "dressed up";
        SavedTown::Pause();
    });
    away.Run([] {
        SavedTown::Open();
        EXPECT_EQ(Zoe()->mood, "dressed up") << "the one that the child knows";
        EXPECT_EQ(AppOf(Zoe()), "home");
        // Claims Zoe for away without moving her into a room, so her state has to be kept although
        // no floor holds her.
        Zoe()->Get<KTShareItem>()->UpdateCurrentGame();
        SavedTown::Pause();
        SavedTown::OpenAgain();
        EXPECT_EQ(Zoe()->mood, "dressed up") << "although she stood in no room";
    });
    home.Run([] {
        SavedTown::Resume();
        EXPECT_EQ(AppOf(Zoe()), "away");
    });
}

TEST_F(TravellingTest, WhoIsSwitchedOffIsThereOnce) {
    Open();
    Find("Anna")->SetActive(false);
    for (int i = 0; i < 2; ++i) {
        Pause();
        OpenAgain();
        EXPECT_EQ(Count("Anna"), 1);
    }
}

TEST_F(TravellingTest, WhatIsThrownAwayGoesHome) {
    SiblingApp home(folder, "home"), away(folder, "away");
    home.Run(OpenAndSave);
    away.Run([] {
        OpenAndTakeAnna();
        Anna()->mood = "dizzy";
        SavedTown::Pause();
        SavedTown::Resume();
        Anna()->DestroyMe();
        Frame::Advance();
        EXPECT_EQ(SavedTown::Count("Anna"), 0);
        // The app is ended before it can save. Its last save still has Anna, but she has left.
        SavedTown::OpenAgain();
        EXPECT_EQ(SavedTown::Count("Anna"), 0);
    });
    home.Run([] {
        SavedTown::Resume();
        EXPECT_EQ(Anna()->mood, "dizzy");
        EXPECT_EQ(AppOf(Anna()), "home");
        // x is 11 and not the 25 that TakeAnna set, so being sent home also undoes the place she
        // had in the other app.
        EXPECT_NEAR(Anna()->transform->Position().x, 11, 1e-3) << "where she belongs";
        Anna()->mood = "glad";
        SavedTown::Pause();
        SavedTown::OpenAgain();
        EXPECT_EQ(Anna()->mood, "glad");
    });
}

// Anna's own app has deleted her after she came home, and no other app has her either.
TEST_F(TravellingTest, WhoIsDeletedAfterATripStaysAway) {
    SiblingApp home(folder, "home"), away(folder, "away");
    home.Run(OpenAndSave);
    away.Run([] {
        OpenAndTakeAnna();
        Zoe()->Get<KTShareItem>()->UpdateCurrentGame();
        SavedTown::Pause();
        SavedTown::Resume();
        Anna()->DestroyMe();
        // No Pause follows, so the last save of away is from before she was thrown away when it
        // opens again below.
        Frame::Advance();
    });
    home.Run([] {
        SavedTown::Resume();
        // DeleteCharacter needs the KTShareItem, which is gone once DestroyNow has run, so the
        // order matters.
        KTSharing::Instance()->DeleteCharacter(Anna()->Get<KTShareItem>().get());
        DestroyNow(Anna()->gameObject);
        SavedTown::Pause();
    });
    away.Run([] {
        SavedTown::OpenAgain();
        EXPECT_EQ(SavedTown::Count("Anna"), 0);
    });
}

// Does what a finger does when it takes the doll from Anna.
void TakeDoll() {
    auto doll = SavedTown::Find("Doll")->Get<KTDraggableObject>();
    doll->OnPointerDown(doll, doll->WorldPosition());
    doll->transform->SetParent(SavedTown::Floor("Cellar"));
    // x 27 is the mark that later tests check, beside Anna's 25 in the same room.
    doll->transform->SetPosition({27, 1, 0});
}

// GiveDuck gives Anna an ordinary toy of that app. GiveDoll gives her a toy that also travels by itself.
void GiveDuck() {
    SavedTown::Open();
    auto* doll = SavedTown::Find("Duck");
    // The new name sets this duck apart from the one that the other app has in its own town, so
    // that Count and Find see the right one.
    doll->name = "Doll";
    doll->transform->SetParent(Anna()->transform);
    SavedTown::Pause();
}
void GiveDoll() {
    SavedTown::Open();
    SavedTown::AddShared(Anna()->transform, "home", 50)->gameObject->name = "Doll";
    SavedTown::Pause();
}

// The thing stays also when the app is killed before it has saved.
TEST_F(TravellingTest, WhatIsTakenFromWhoIsSentHomeStays) {
    // The cases are 0 saved duck, 1 killed duck, 2 saved doll and 3 killed doll: i % 2 tells
    // killed, i / 2 tells shared. Each gets its own folder, so no case sees the saves of another.
    for (int i = 0; i < 4; ++i) {
        bool isKilled = i % 2, isShared = i / 2;
        SCOPED_TRACE(std::string(isKilled ? "killed" : "saved") + (isShared ? ", a doll" : ", a duck"));
        auto family = folder / std::to_string(i);
        SiblingApp home(family, "home"), away(family, "away");
        home.Run(isShared ? GiveDoll : GiveDuck);
        away.Run([] {
            // Anna waits in away through a whole save and return before she is taken, so in the
            // killed cases the last save dates from before the toy left her hands.
            SavedTown::Open();
            Frame::Advance(5);
            SavedTown::Pause();
            SavedTown::Resume();
            Frame::Advance(5);
            TakeAnna();
            TakeDoll();
            // Anna goes home after her toy was taken from her. She must not take it along, and
            // home must not bring it back from its older copy.
            Anna()->DestroyMe();
            Frame::Advance();
        });
        if (!isKilled)
            away.Run([] {
                SavedTown::Pause();
                SavedTown::Resume();
            });
        away.Run([] {
            // Opens twice without a save between. What brings the toy back must not be used up by
            // the first opening.
            for (int kills = 0; kills < 2; ++kills) {
                SavedTown::OpenAgain();
                EXPECT_EQ(SavedTown::Count("Anna"), 0);
                EXPECT_NEAR(SavedTown::Find("Doll")->transform->Position().x, 27, 0.1f);
            }
            SavedTown::Pause();
            SavedTown::OpenAgain();
            SavedTown::Find("Doll");
            SavedTown::Pause();
        });
        home.Run([] {
            SavedTown::Resume();
            EXPECT_EQ(SavedTown::Count("Anna"), 1);
            EXPECT_EQ(SavedTown::Count("Doll"), 0);
        });
    }
}

// The thing's own room is in the other app.
TEST_F(TravellingTest, WhatAGuestBroughtGrowsBackWhereItWasThrownAway) {
    SiblingApp home(folder, "home"), away(folder, "away");
    home.Run(GiveDuck);
    away.Run([] {
        OpenAndTakeAnna();
        TakeDoll();
        auto doll = SavedTown::Find("Doll")->Get<KTDraggableObject>();
        // The starting place belongs to the town of home. The toy grows back at 27, where the
        // finger left it, and startXPos stays unchanged for the day it returns.
        float home = doll->startXPos;
        doll->DestroyMe();
        EXPECT_NEAR(doll->WorldPosition().x, 27, 0.1f);
        EXPECT_EQ(doll->startXPos, home) << "should it go back there";
    });
}

// An update takes away the room of the thing, or the cart on which it lies. The thing's own home is in the other app.
TEST_F(TravellingTest, WhatAGuestBroughtOutlivesWhatHeldIt) {
    // Even numbers leave the thing in a room and odd ones put it on the cart, 0 and 1 with the
    // duck, 2 and 3 with the doll.
    for (int i = 0; i < 4; ++i) {
        bool isOnCart = i % 2, isShared = i / 2;
        SCOPED_TRACE(std::string(isOnCart ? "on a cart" : "in a room") + (isShared ? ", a doll" : ", a duck"));
        auto family = folder / std::to_string(i);
        SiblingApp home(family, "home"), away(family, "away");
        home.Run(isShared ? GiveDoll : GiveDuck);
        away.Run([] {
            SavedTown::Furnish("", R"({"name": "Cart", "at": [7, 2]})");
            OpenAndTakeAnna();
            TakeDoll();
            auto doll = SavedTown::Find("Doll")->Get<KTDraggableObject>();
            // 500 lies far outside the 0 to 40 that is checked at the end, so a thing that is sent
            // to its starting place fails the test.
            doll->startXPos = 500;
            doll->belongsToRooms = true;  // a finger has had it
        });
        if (isOnCart)
            away.Run([] {
                SavedTown::Find("Doll")->transform->SetParent(GameObject::Find("Kitchen/Machines/Cart")->transform);
            });
        away.Run(SavedTown::Pause);
        home.Run([] {
            SavedTown::Resume();
            SavedTown::Pause();
        });
        away.Run([] {
            // Furnishing with nothing takes the cart away, and renaming Cellar to Loft in scene
            // and room data takes the room away, so both places where the thing may lie are gone.
            SavedTown::Furnish("");
            for (auto* file : {"scenes/SavedTown.json", "data/SavedRooms.json"})
                SavedTown::Replace(file, R"(": "Cellar")", R"(": "Loft")");
            for (int start = 0; start < 2; ++start) {
                SavedTown::OpenAgain();
                Frame::Advance(30);
                auto place = SavedTown::Find("Doll")->transform->Position();
                EXPECT_TRUE(place.x > 0 && place.x < 40 && place.y > 0) << place.x << ", " << place.y;
                SavedTown::Pause();
            }
        });
    }
}

// Somebody who was made while playing, not by content.
TEST_F(TravellingTest, WhoIsDeletedWhileAwayDoesntComeBack) {
    SiblingApp home(folder, "home"), away(folder, "away");
    home.Run([] {
        SavedTown::Open();
        // Content knows no Mia, so the saved files are the only source from which she could come
        // back.
        auto* mia = SavedTown::AddShared(SavedTown::Floor("Kitchen"), "home", 60)->gameObject;
        mia->name = "Mia";
        mia->Add<Traveller>();
        SavedTown::Pause();
    });
    away.Run([] {
        SavedTown::Open();
        Frame::Advance(5);
        auto mia = SavedTown::Find("Mia")->Get<KTShareItem>();
        mia->UpdateCurrentGame();
        mia->transform->SetParent(SavedTown::Floor("Cellar"));
        SavedTown::Pause();
        SavedTown::Resume();
        KTSharing::Instance()->DeleteCharacter(mia.get());
        DestroyNow(mia->gameObject);
        SavedTown::Pause();
    });
    home.Run([] {
        // Home's own last save still has Mia from before the trip. That she was deleted can reach
        // it only through the shared files.
        SavedTown::Resume();
        EXPECT_EQ(SavedTown::Count("Mia"), 0);
        SavedTown::OpenAgain();
        EXPECT_EQ(SavedTown::Count("Mia"), 0);
        EXPECT_EQ(SavedTown::Count("Anna"), 1);
    });
}

TEST_F(TravellingTest, WhatIsTakenOutOfHerHandsIsThereOnce) {
    SiblingApp home(folder, "home"), away(folder, "away");
    home.Run([] {
        SavedTown::Open();
        SavedTown::AddShared(Anna()->transform, "home", 50)->gameObject->name = "Doll";
        SavedTown::Pause();
    });
    away.Run([] {
        SavedTown::Open();
        Frame::Advance(5);
        auto doll = SavedTown::Find("Doll")->Get<KTDraggableObject>();
        // Anna herself isn't touched and stays a guest here. Her doll alone changes apps, so
        // saving and returning must not put it back into her hands.
        doll->OnPointerDown(doll, doll->WorldPosition());
        doll->transform->SetParent(SavedTown::Floor("Cellar"));
        SavedTown::Pause();
        SavedTown::Resume();
        EXPECT_EQ(SavedTown::Find("Doll")->transform->Parent(), SavedTown::Floor("Cellar"));
    });
}

// Each time another file operation fails, while Anna is saved, or while the town is opened.
TEST_F(TravellingTest, WhatSheBringsHomeIsNeverLost) {
    // In the first case away has sent Anna home already, in the second she is still with away and
    // home has to fetch her.
    for (bool isSent : {true, false}) {
        auto family = folder / (isSent ? "sent" : "fetched");
        SiblingApp home(family, "home"), away(family, "away");
        home.Run([] {
            SavedTown::Open();
            SavedTown::AddShared(Anna()->transform, "home", 50)->gameObject->name = "Doll";
            SavedTown::Pause();
        });
        away.Run([] {
            OpenAndTakeAnna();
            SavedTown::Pause();
        });
        if (isSent)
            away.Run([] {
                SavedTown::Resume();
                Anna()->DestroyMe();
                Frame::Advance();
                SavedTown::Pause();
            });
        home.Run([] {
            namespace fs = std::filesystem;
            auto files = SavedTown::Shared();
            auto before = Folders::Shared().parent_path() / "before";
            // Each try changes the shared files, so this copy restores them before the next. It
            // has to lie outside of files, which is removed each time.
            fs::copy(files, before, fs::copy_options::recursive);
            for (bool isOpening : {false, true}) {
                // calls starts at 1 and grows to the number of file operations that a try made. If
                // the first try makes 12, the loop goes on to let the second, the third and so on
                // up to the twelfth fail.
                for (int call = 1, calls = call; call <= calls && !HasFailure(); ++call) {
                    SCOPED_TRACE("call " + std::to_string(call) + (isOpening ? " of the start" : " of the save"));
                    LogCapture log;
                    Frame::Reset();
                    fs::remove_all(files);
                    fs::copy(before, files, fs::copy_options::recursive);
                    if (!isOpening) { OpenAndTakeAnna(); }
                    {
                        // The disk fails only within this block. The opening that is checked below
                        // works normally, so a loss there comes from what the failure left behind.
                        FailingDisk disk(files, call);
                        isOpening ? SavedTown::Open() : SavedTown::Pause();
                        calls = std::max(calls, disk.Calls());  // whoever gives up makes fewer
                    }
                    if (isOpening) {  // the app tries again
                        Frame::Advance(6 * 30);
                        SavedTown::Pause();
                    }
                    SavedTown::OpenAgain();
                    EXPECT_EQ(SavedTown::Count("Anna"), 1) << log.All();
                    EXPECT_EQ(SavedTown::Count("Doll"), 1) << log.All();
                }
            }
        });
    }
}

TEST_F(TravellingTest, WhoseTownCouldntBeReadDoesntUndoWhatItsSiblingDid) {
    SiblingApp home(folder, "home"), away(folder, "away");
    home.Run(OpenAndSave);
    away.Run([] {
        OpenAndTakeAnna();
        Anna()->mood = "wild";
        SavedTown::Pause();
    });
    home.Run([] {
        {
            FailingDisk disk(SavedTown::Shared(), 1, 1);
            SavedTown::Resume();
            // Reading failed, so home still shows the Anna it knew. The Pause that follows must
            // not write this old mood over "wild".
            EXPECT_EQ(Anna()->mood, "0");
        }
        SavedTown::Pause();
        SavedTown::Resume();
        EXPECT_EQ(Anna()->mood, "wild");
        EXPECT_EQ(AppOf(Anna()), "away");
        SavedTown::Pause();
    });
    away.Run([] {
        SavedTown::OpenAgain();
        EXPECT_EQ(Anna()->mood, "wild");
        EXPECT_EQ(AppOf(Anna()), "away");
    });
}

TEST_F(TravellingTest, WhatSheWasGivenAfterTheLastSaveStays) {
    SiblingApp home(folder, "home"), away(folder, "away");
    home.Run([] {
        SavedTown::Open();
        auto give = [](const char* thing, const char* name) {  // the other app has such things, too
            auto* object = SavedTown::Find(thing);
            object->name = name;
            object->transform->SetParent(Anna()->transform);
        };
        // The scarf gets into a save and the kite doesn't, since the next Pause meets a failing
        // disk. Away therefore knows an Anna with a scarf alone, and this is the one that counts
        // after she is taken there. The kite must still exist in home, but not in her hands.
        give("Duck", "Scarf");
        SavedTown::Pause();
        SavedTown::Resume();
        give("Ball", "Kite");
        LogCapture log;
        FailingDisk disk(SavedTown::Shared(), 1, 1);
        SavedTown::Pause();
    });
    away.Run([] {
        SavedTown::Open();
        Frame::Advance(5);
        EXPECT_EQ(SavedTown::Find("Scarf")->transform->Parent(), Anna()->transform);
        TakeAnna();
        SavedTown::Pause();
    });
    home.Run([] {
        SavedTown::Resume();
        EXPECT_EQ(AppOf(Anna()), "away");
        EXPECT_EQ(SavedTown::Find("Scarf")->transform->Parent(), Anna()->transform);
        EXPECT_NE(SavedTown::Find("Kite")->transform->Parent(), Anna()->transform);
    });
}

void GiveHerTheDuck() {
    auto* duck = SavedTown::Find("Duck");
    duck->name = "Teddy";  // the other app has a duck, too
    duck->transform->SetParent(Anna()->transform);
}

void ExpectOneTeddy() {
    SavedTown::Resume();
    Frame::Advance(5);
    EXPECT_EQ(SavedTown::Count("Teddy"), 1);
    SavedTown::Pause();
}

// The other app is open meanwhile, or is opened next. A finger takes Anna there, as she was before.
TEST_F(TravellingTest, WhatAGuestWasGivenIsThereOnce) {
    for (bool isOpen : {true, false}) {
        auto family = folder / (isOpen ? "side by side" : "one by one");
        SiblingApp home(family, "home"), away(family, "away");
        home.Run(OpenAndSave);
        away.Run([] {
            SavedTown::Open();
            Frame::Advance(5);
        });
        if (isOpen)
            home.Run([] {
                SavedTown::Resume();
                Frame::Advance(5);
            });
        away.Run([] {
            TakeAnna();
            GiveHerTheDuck();
            LogCapture log;
            // The path names one file in the draft of home instead of the whole folder, so the
            // failure strikes the save at a chosen point, after the duck was given.
            FailingDisk disk(SavedTown::Shared() / "Save.draft/home/SharedGameObjectsList.json", 1, 1);
            SavedTown::Pause();
        });
        if (!isOpen)
            home.Run([] {
                SavedTown::OpenAgain();
                Frame::Advance(5);
            });
        home.Run([] {
            TakeAnna();
            SavedTown::Pause();
        });
        for (int i = 0; i < 2; ++i) {
            away.Run(ExpectOneTeddy);
            home.Run(ExpectOneTeddy);
        }
    }
}

// Notes which app has Anna, so that the next app can compare.
void ExpectOneAnna() {
    // An empty note passes, because nobody has written yet. Home comes first and writes the name
    // it sees, and the second app must then find the same name.
    auto note = SavedTown::Shared() / "owner.lock";
    auto before = ReadFile(note);
    EXPECT_TRUE(before.empty() || before == AppOf(Anna())) << before;
    std::ofstream(note) << AppOf(Anna());
}

TEST_F(TravellingTest, SheIsInOneAppAlsoWhenItIsKilledWhileSheComesOrGoes) {
    std::mt19937 random(unsigned(NumberFromEnvironment("TOWN_SEED", 1)));
    // The folder stays the same in all rounds, so each one starts from what the kill before left
    // behind. Home first takes Anna again and removes the note.
    for (int i = NumberFromEnvironment("TOWN_ROUNDS", 3); i > 0 && !HasFailure(); --i) {
        SiblingApp home(folder, "home"), away(folder, "away");
        home.Run([] {
            OpenAndTakeAnna();
            SavedTown::Pause();
            std::filesystem::remove(SavedTown::Shared() / "owner.lock");
        });
        away.Run([] { OpenAndTakeAnna(); });
        // StartStep doesn't wait for the step to end, which lets the kill below hit the saving,
        // the return or the sending home.
        away.StartStep([] {
            SavedTown::Pause();
            SavedTown::Resume();
            Anna()->DestroyMe();  // sends her home
        });
        // Waits for 0 to 39'999 microseconds. The seed fixes these delays, but not how far the
        // child has come when they end.
        std::this_thread::sleep_for(std::chrono::microseconds(random() % 40'000));
        away.Kill();
        home.Run([] {
            SavedTown::Resume();
            ExpectOneAnna();
            SavedTown::Pause();
        });
        // A new process takes the place of the killed one with the same folder and name, so it
        // opens the saves which that one left.
        SiblingApp(folder, "away").Run([] {
            SavedTown::Open();
            ExpectOneAnna();
        });
    }
}

// Mia sleeps behind a door, and only the saved copy of the town opens it.
TEST_F(TravellingTest, WhoWakesUpInTheSavedCopyIsThereOnce) {
    SiblingApp home(folder, "home"), away(folder, "away");
    home.Run([] {
        SavedTown::Furnish(
            R"({"use": "SavedThing", "name": "Mia", "active": false, "KTIdentifier": {"ID": 77}, "KTShareItem": {}, "Traveller": {}},
            {"name": "Door", "KTCPetstoreSaveHandler": {"gameObjects": [{"active": false, "go": "../Mia"}]}})");
        SavedTown::Open();
        SavedTown::Pause();
    });
    away.Run([] {
        SavedTown::Open();
        auto mia = SavedTown::Find("Mia")->Get<KTDraggableObject>();
        // Away touches Mia but puts her into no room. Home must then count one Mia, although its
        // own content has a sleeping one.
        mia->OnPointerDown(mia, mia->WorldPosition());
        SavedTown::Pause();
    });
    home.Run([] {
        SavedTown::Resume();
        EXPECT_EQ(SavedTown::Count("Mia"), 1);
    });
}

// A thing that lies elsewhere in the saved town.
class TidyThing : public Component {
    COMPONENT(TidyThing, Component)
    Ref<Transform> holderInSave;
    // The thing changes its holder as the town is saved, so the save has it in another place than
    // play had.
    void BeforeSave() override { transform->SetParent(holderInSave); }
};
DESCRIBE(TidyThing).NotSaved();

void PrepareTidyThings() {
    SavedTown::Open();
    auto prepare = [](const char* name, Transform* holder, Transform* holderInSave) {
        auto* thing = SavedTown::Find(name);
        thing->name = "Tidy " + thing->name;  // the other app has such things, too
        thing->transform->SetParent(holder);
        thing->Add<TidyThing>()->holderInSave = holderInSave;
    };
    // The duck is in Anna's hands in play but on the floor in the save, and the ball the other way
    // round. So away must see the ball come with her, and no duck.
    prepare("Duck", Anna()->transform, SavedTown::Floor("Kitchen"));
    prepare("Ball", SavedTown::Floor("Kitchen"), Anna()->transform);
    Frame::Advance();
}

TEST_F(TravellingTest, WhatASaveTakesFromHerOrGivesHerIsThereOnce) {
    for (bool isAutomatic : {false, true}) {
        auto family = folder / (isAutomatic ? "automatic" : "pause");
        SiblingApp home(family, "home"), away(family, "away");
        home.Run(PrepareTidyThings);
        if (isAutomatic)
            home.Run([] {
                // An automatic save leaves the town open and copies in the background, so the step
                // waits for the copy before away may read it.
                EXPECT_TRUE(AutoSave::SaveNow() && BackgroundCopy::Await());
                Frame::Advance();
            });
        else
            home.Run(SavedTown::Pause);
        away.Run([] {
            OpenAndTakeAnna();
            EXPECT_EQ(SavedTown::Count("Tidy Duck"), 0);
            EXPECT_EQ(SavedTown::Count("Tidy Ball"), 1);
            SavedTown::Pause();
        });
        home.Run([] {
            // In the automatic case home was still open while Anna was taken. Saving now must not
            // win her back.
            SavedTown::Pause();
            SavedTown::Resume();
            for (int i = 0; i < 2; ++i) {
                EXPECT_EQ(AppOf(Anna()), "away");
                EXPECT_NE(SavedTown::Find("Tidy Duck")->transform->Parent(), Anna()->transform);
                EXPECT_EQ(SavedTown::Find("Tidy Ball")->transform->Parent(), Anna()->transform);
                SavedTown::Pause();
                SavedTown::OpenAgain();
            }
        });
    }
}

}  // namespace
