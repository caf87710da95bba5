/*
 * Breaks saves in many ways, by kills, failing disks, missing space and damaged files, and then
 * starts the town again to see what is left of it. SetNumber writes one number onto things that
 * are saved in different files, Pause saves them, and OpenAgain drops the running town and loads
 * the files. Numbers then yields a single number for a whole save and several for a mixture. Steps
 * that have to be killed or that crash run in a SiblingApp, while disk errors last as long as the
 * scope of a FailingDisk. TOWN_SEED and TOWN_ROUNDS choose the random cases and how many there
 * are.
 */
#include <fcntl.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/stat.h>

#include <random>
#include <thread>

#include "core/persistence/sharing.h"
#include "failing_disk.h"
#include "serialization/damage.h"
#include "serialization/serialization_mappings.h"
#include "setting.h"
#include "sibling_app.h"

// Whatever happens to the app, its disk or its files, the next start finds a whole town.

namespace {

struct SafetyTest : SavedTown {
    // The town with the number 1 has had a good start. The town with the number 2 isn't saved yet.
    static void PlayTwoDays() {
        Open();
        SetNumber(1);
        Pause();
        OpenAgain();
        // Only after these frames is number 1 what a damaged or crashing room goes back to. Number
        // 2 exists just in memory until the caller pauses.
        Frame::Advance(20);
        SetNumber(2);
    }
};
namespace fs = std::filesystem;

std::vector<uint8_t> BytesOf(const fs::path& file) {
    auto text = ReadFile(file);
    return {text.begin(), text.end()};
}
// The stream is a temporary, so the old content is cut off and the new bytes are written and
// closed when the statement ends. A start right after it reads them all.
void Put(const fs::path& file, const std::vector<uint8_t>& bytes) {
    std::ofstream(file, std::ios::binary)
        .write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
}

// With the default seed 1, round 3 gets 1'000'003. The same TOWN_SEED repeats a failed round
// exactly.
unsigned Seed(int round) { return unsigned(NumberFromEnvironment("TOWN_SEED", 1) * 1'000'000 + round); }

// The killed app's notes about its saves. The next start must find the last town that was saved for certain, or a later
// one.
struct Progress {
    // Both are copied to the file and back as raw bytes. While the app saves, saved is below
    // tried, and a kill may leave any town from saved to tried.
    int saved = 0, tried = 0;
    static fs::path File() { return Folders::Shared() / "progress"; }
};

void OpenAndCheck() {
    SavedTown::Open();
    Frame::Advance(20);  // until this counts as a start that went well
    Progress progress;
    auto bytes = BytesOf(Progress::File());
    // Before the first kill there are no notes. Both numbers then stay 0, which only the town as
    // it is shipped fulfils.
    if (bytes.size() == sizeof progress) std::memcpy(&progress, bytes.data(), sizeof progress);
    auto numbers = SavedTown::Numbers();
    EXPECT_EQ(numbers.size(), 1u) << "a mixture of several saves";
    // Numbers puts in several values and so is never empty. For a mixture, its smallest number is
    // compared.
    EXPECT_GE(*numbers.begin(), progress.saved);
    EXPECT_LE(*numbers.begin(), progress.tried);
}

void SaveForEver() {
    // Without O_TRUNC, a kill before the first write below leaves the notes of the last round,
    // which still fit the town on the disk.
    int file = open(Progress::File().c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0644);
    int number = *SavedTown::Numbers().begin();
    // A town with the number 4 begins with the notes {4, 5}. Once 5 is found on the disk, the next
    // round notes {5, 6}. After a save that failed, only tried goes on, so the notes become {4,
    // 6}.
    for (Progress progress{number, number + 1};; ++progress.tried) {
        // The notes must be written before the save. Otherwise a kill during the save could leave
        // a town with a number above tried, and the check would fail for no reason. What pwrite
        // has handed to the system outlives the process.
        if (pwrite(file, &progress, sizeof progress, 0) != sizeof progress) return;
        SavedTown::SetNumber(progress.tried);
        RunGuarded(nullptr, "saving", [] { KTSharing::Instance()->Save(); });
        auto clock = "\"x\":" + std::to_string(progress.tried) + ".0";
        // The place of the clock in Other.data shows whether the new number is on the disk, for
        // example "x":5.0 for 5. If this read fails, saved just stays lower, which makes the check
        // milder but not wrong.
        if (ReadFile(SavedTown::Shared() / "home/Other.data").find(clock) != clock.npos)
            progress.saved = progress.tried;
    }
}

void SaveForEverOnABadDisk() {
    LogCapture quiet;
    // The number of the town is the seed, so the failures change as the town moves on from kill to
    // kill.
    FailingDisk disk(SavedTown::Shared(), Seed(*SavedTown::Numbers().begin()), 100);
    SaveForEver();
}

TEST_F(SafetyTest, AKillLeavesTheOldTownOrTheNewOne) {
    std::mt19937 random(Seed(0));
    for (int i = NumberFromEnvironment("TOWN_ROUNDS", 8); i > 0 && !HasFailure(); --i) {
        SiblingApp app(folder, "home");
        app.Run(OpenAndCheck);
        // Odd rounds save on a good disk and even ones on a bad disk. Neither step ends by itself
        // while its notes can be written.
        app.StartStep(i % 2 ? SaveForEver : SaveForEverOnABadDisk);
        // The kill comes up to 50 ms after the step was started, so it can hit any part of a save,
        // or the time between two saves.
        std::this_thread::sleep_for(std::chrono::microseconds(random() % 50'000));
        app.Kill();
    }
    // Each round begins by checking what the kill before it has left. The last kill needs this
    // additional start.
    SiblingApp(folder, "home").Run(OpenAndCheck);
}

TEST_F(SafetyTest, AKilledResetDeletesAllOrNothing) {
    std::mt19937 random(Seed(0));
    for (int i = NumberFromEnvironment("TOWN_ROUNDS", 5); i > 0 && !HasFailure(); --i) {
        SiblingApp app(folder, "home");
        app.Run([] {
            SavedTown::Open();
            SavedTown::SetNumber(5);
            // This puts the 5 on the disk, so that the reset has a whole town to delete.
            SavedTown::Pause();
            SavedTown::Resume();
        });
        app.StartStep([] { KTSharing::Instance()->DeleteAllSavesOfGames(); });
        std::this_thread::sleep_for(std::chrono::microseconds(random() % 5'000));
        app.Kill();
        SiblingApp(folder, "home").Run([] {
            SavedTown::Open();
            auto numbers = SavedTown::Numbers();
            // 5 means that the reset hasn't taken effect, and 0 is the town as it is shipped. A
            // mixture such as {0, 5} would be a reset that stopped halfway.
            EXPECT_TRUE(numbers == std::set{5} || numbers == std::set{0}) << "half of the town is left";
            SavedTown::Pause();
        });
    }
}

TEST_F(SafetyTest, AFullDiskKeepsTheOldTown) {
    Open();
    SetNumber(1);
    Pause();
    Resume();
    // By default, this signal ends a process that writes beyond the limit. When it is ignored, the
    // write fails with an error instead, like on a full disk.
    signal(SIGXFSZ, SIG_IGN);
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    int last = 1, failures = 0;
    // The limit holds for the size of each single file and not for their sum. Small limits stop
    // even short files, and the last one has room for a whole save.
    for (rlim_t space : {10, 100, 1000, 3000, 5000, 100'000}) {
        LogCapture log;
        SetNumber(last + 1);
        // Only the soft limit is lowered. The hard limit stays as it was, so the usual one can be
        // set again without special rights.
        rlimit full{space, usual.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
        Pause();
        setrlimit(RLIMIT_FSIZE, &usual);
        bool failed = log.Count(LogLevel::Error);
        failures += failed;
        last += !failed;
        Resume();
        // When saving 2 fails, last stays 1: the running town shows 1 + 1 = 2, and after a new
        // start it is 1 again. When it succeeds, last becomes 2 and both show 2.
        EXPECT_EQ(Numbers(), std::set{last + failed}) << "the town itself goes on";
        OpenAgain();
        EXPECT_EQ(Numbers(), std::set{last}) << "with room for " << space << " bytes\n" << log.All();
    }
    // If all saves failed or all succeeded, the loop would have shown only half of what it is for.
    EXPECT_GE(failures, 3);
    EXPECT_GE(last, 2);
}

TEST_F(SafetyTest, ANearlyFullDiskIsReadAndNotWritten) {
    Open();
    SetNumber(1);
    Pause();
    // Like OpenAgain, but the lack of space is set between the end of the old app and the start of
    // the new one, so the whole start runs with it.
    auto openWithoutSpace = [] {
        Frame::Reset();
        Device::PretendFreeSpaceMB(50);
        Open();
    };
    openWithoutSpace();
    EXPECT_EQ(Numbers(), std::set{1}) << "not the town as it is shipped";
    SetNumber(2);
    Pause();
    EXPECT_FALSE(KTGameManager::Instance()->hasLastSaveSucceeded);
    openWithoutSpace();
    EXPECT_EQ(Numbers(), std::set{1});
    SetNumber(3);
    // The app isn't started anew here. The space has to be looked at again when it pauses, and not
    // only when it starts.
    Device::PretendFreeSpaceMB(5000);
    Pause();
    EXPECT_TRUE(KTGameManager::Instance()->hasLastSaveSucceeded) << "somebody has made room";
    OpenAgain();
    EXPECT_EQ(Numbers(), std::set{3});
}

TEST_F(SafetyTest, AFolderThatCanOnlyBeReadIsRead) {
    SiblingApp app(folder, "home");
    app.Run([] {
        SavedTown::Open();
        SavedTown::SetNumber(1);
        SavedTown::Pause();
        auto setWritable = [](bool on) {
            for (auto& entry : fs::recursive_directory_iterator(Folders::Shared()))
                fs::permissions(entry.path(), fs::perms::owner_write,
                                on ? fs::perm_options::add : fs::perm_options::remove);
        };
        constexpr uid_t kNobody = 65534;
        // The order matters. The round without mending loses its 2 and leaves 1 on the disk, which
        // the next round expects at its start. The mended round leaves 2.
        for (bool isMended : {false, true}) {  // whether the disk works again before the app is closed
            setWritable(false);
            // Permissions are changed before root gives up its rights, and given back only after
            // it has them again, because only the owner or root may change them. The user id holds
            // for the whole process, which is why all this runs in a sibling.
            bool wasRoot = geteuid() == 0 && seteuid(kNobody) == 0;  // because root could write all the same
            {
                LogCapture log;
                SavedTown::OpenAgain();
                EXPECT_EQ(SavedTown::Numbers(), std::set{1}) << log.All();
                SavedTown::SetNumber(2);
                SavedTown::Pause();
                EXPECT_FALSE(KTGameManager::Instance()->hasLastSaveSucceeded);
            }
            if (wasRoot) { EXPECT_EQ(seteuid(0), 0); }
            setWritable(true);
            if (isMended) {
                SavedTown::Resume();
                SavedTown::Pause();
            }
            SavedTown::OpenAgain();
            EXPECT_EQ(SavedTown::Numbers(), std::set{isMended ? 2 : 1});
        }
    });
}

TEST_F(SafetyTest, ADiskThatFailsNowAndThenLosesNothing) {
    Open();
    SetNumber(1);
    Pause();
    int last = 1, saves = 0;
    for (int round = 0; round < NumberFromEnvironment("TOWN_ROUNDS", 40) && !HasFailure(); ++round) {
        SCOPED_TRACE("round " + std::to_string(round));
        LogCapture log;
        unsigned seed = Seed(round);
        // The remainder is taken first, so the result is a power of two from 2 to 128. Seed
        // 1'000'000 has the remainder 1 and gives 4. Thus some rounds have a disk that fails often
        // and others one that fails seldom.
        unsigned every = 2u << seed % 7;
        {
            FailingDisk disk(Shared(), seed, every);
            OpenAgain();
        }
        Frame::Advance(16 * 30);  // the app tries again
        // A start on the bad disk may lack something at first, but once the disk works again, the
        // whole last town has to be there.
        ASSERT_EQ(Numbers(), std::set{last}) << log.All();
        SetNumber(last + 1);
        {
            // Another seed than for the start, so that the save meets other failures.
            FailingDisk disk(Shared(), seed + 1, every);
            Pause();
        }
        OpenAgain();
        ASSERT_EQ(Numbers().size(), 1u) << "a mixture of several saves\n" << log.All();
        // Here the save may fail. Then the old town comes back, and the next round goes on from
        // whichever town was found.
        saves += *Numbers().begin() == last + 1;
        last = *Numbers().begin();
        Pause();
    }
    // Without this, an app that saves nothing at all would pass. It also means that TOWN_ROUNDS
    // has to be at least 4 for this test.
    EXPECT_GT(saves, 3);
}

TEST_F(SafetyTest, ClosingRepeatsARefusedWrite) {
    Open();
    // The number of calls is known only after the first save. Each round refuses the next call and
    // counts them anew, so a save with 12 calls leads to 12 rounds, and each step of it is refused
    // once.
    for (int call = 1, calls = 1; call <= calls && !HasFailure(); ++call) {
        SCOPED_TRACE("call " + std::to_string(call));
        LogCapture log;
        SetNumber(call);
        {
            FailingDisk disk(Shared(), call);
            Pause();
            calls = disk.Calls();
        }
        OpenAgain();
        EXPECT_EQ(Numbers(), std::set{call}) << log.All();
    }
}

// Where a thing and all below it are, and which of them are shown.
std::string LookOf(const Transform* thing) {
    Vector2 place = thing->LocalPosition();
    // The name, place and state of a thing make one line, followed by those of its children in
    // their order. Only its own state counts, so a child below a hidden thing is still "at".
    // to_string writes six decimals, hence the "9.000000" below.
    std::string look = thing->gameObject->name + (thing->gameObject->ActiveSelf() ? " at " : " hidden at ") +
                       std::to_string(place.x) + ", " + std::to_string(place.y) + "\n";
    for (auto* part : thing->Children()) look += LookOf(part);
    return look;
}

// The door is saved shut, the gift in the sky and the mouse before its hole. A save that fails is tried again at once.
TEST_F(SafetyTest, ASaveChangesNothingThatAChildSees) {
    Furnish(
        R"({"name": "Door", "KTCBakerySlidingDoors": {"isOpen": true, "leftDoor": "Leaf"}, "children": [{"name": "Leaf"}]},
        {"name": "Gift", "at": [9, 12], "KTCAirportGiftParachute": {"waitTime": 0, "timeToMoveDown": 0.1}},
        {"name": "Mouse"},
        {"name": "Hole", "KTCPetstoreSaveHandler": {"gameObjects": [{"active": false, "go": "../Mouse"}]}})");
    Open();
    auto look = [] { return LookOf(GameObject::Find("Kitchen")->transform); };
    std::string before = look();
    // These states differ from the saved ones: the door is open, the gift has come down from 12,
    // and the mouse is hidden. Otherwise, a save that leaves the things as it writes them wouldn't
    // be noticed.
    for (auto* seen : {"Leaf at -1.15", "Gift at 9.000000, 0.0", "Mouse hidden"})
        EXPECT_NE(before.find(seen), before.npos) << before;
    for (int call = 1, calls = 1; call <= calls && !HasFailure(); ++call) {
        SCOPED_TRACE("call " + std::to_string(call));
        LogCapture log;
        FailingDisk disk(Shared(), call);
        KTSharing::Instance()->Save();
        calls = disk.Calls();
        // No frame passes after the save, so whatever it changed for writing must already be back,
        // even if one of its calls was refused.
        EXPECT_EQ(look(), before) << log.All();
    }
}

TEST_F(SafetyTest, ARoomThatCantBeReadForLongIsThereAtTheNextStart) {
    Open();
    SetNumber(1);
    Pause();
    {
        LogCapture log;
        FailingDisk disk(Shared() / "home/Kitchen.roominfo", 1, 1);
        OpenAgain();
        // Long enough for the app to give up on the file, as the log then says.
        Frame::Advance(90 * 30);
        EXPECT_TRUE(log.Has("until the next start")) << log.All();
    }
    EXPECT_EQ(Find("Duck")->Get<KTOffset>()->offset.x, 1) << "all else goes on";
    // Now the pause has two duties: it mustn't replace the saved kitchen, which still holds the
    // ball with its 1, by the shipped one, and it has to keep the duck that was carried into it.
    Find("Duck")->transform->SetParent(Floor("Kitchen"));  // the kitchen is still as it was shipped
    Pause();
    OpenAgain();
    EXPECT_EQ(Numbers(), std::set{1});
    EXPECT_EQ(Find("Duck")->transform->Parent(), Floor("Kitchen"));
}

TEST_F(SafetyTest, AFileThatCantBeReadForLongDoesntPreventASave) {
    Open();
    SetNumber(1);
    Pause();
    Resume();
    SetNumber(2);
    {
        LogCapture log;
        FailingDisk disk(Shared() / "home/Other.data", 3, 1);  // each of its reads fails
        // The first pauses may fail. What counts is that the app doesn't wait for the unreadable
        // file for ever.
        for (int pause = 0; pause < 3; ++pause) {
            Pause();
            Resume();
        }
        EXPECT_TRUE(KTGameManager::Instance()->hasLastSaveSucceeded) << log.All();
    }
    OpenAgain();
    EXPECT_EQ(Find("Anna")->Get<Traveller>()->mood, "2");
}

// Then the people of the room come from their own files.
TEST_F(SafetyTest, ALostRoomAndARefusedReadLoseNobody) {
    Open();
    SetNumber(1);  // Anna is in the cellar
    Pause();
    fs::remove(Shared() / "home/Cellar.roominfo");
    // With the folder Good gone as well, the cellar has no older copy to come from.
    fs::remove_all(Shared() / "home/Good");
    for (int call = 1, calls = 1; call <= calls && !HasFailure(); ++call) {
        SCOPED_TRACE("call " + std::to_string(call));
        LogCapture log;
        FailingDisk disk(Shared(), call);
        OpenAgain();
        Frame::Advance(6 * 30);  // the app tries again
        // A refused call can make a start shorter or longer. Keeping the largest count prevents a
        // short start from ending the loop too early.
        calls = std::max(calls, disk.Calls());
        // 0 would be a lost Anna and 2 a doubled one. The test stops here, because the next line
        // needs her.
        ASSERT_EQ(Count("Anna"), 1) << log.All();
        EXPECT_EQ(Find("Anna")->Get<Traveller>()->mood, "1");
    }
}

TEST_F(SafetyTest, ADamagedRoomComesFromItsLastGoodCopy) {
    PlayTwoDays();
    // The ball and the duck change places after the good copy was made. That copy of the kitchen
    // still has the ball with 1 and knows nothing of the duck.
    Find("Ball")->transform->SetParent(Floor("Cellar"));
    Find("Duck")->transform->SetParent(Floor("Kitchen"));
    Pause();
    auto kitchen = Shared() / "home/Kitchen.roominfo";
    fs::resize_file(kitchen, fs::file_size(kitchen) / 2);
    LogCapture log;
    OpenAgain();
    // The undamaged cellar has the newer ball, so it wins over the one in the old kitchen. The
    // duck was only in the damaged file, so it returns with its older number.
    EXPECT_EQ(Find("Ball")->transform->Parent(), Floor("Cellar")) << "where it was last, and not twice";
    EXPECT_EQ(Find("Ball")->Get<KTOffset>()->offset.x, 2);
    EXPECT_EQ(Find("Duck")->Get<KTOffset>()->offset.x, 1) << "it comes from where it was before";
    EXPECT_EQ(Find("Anna")->Get<Traveller>()->mood, "2");
}

// One wrong byte cuts an object off from the place where it stood.
TEST_F(SafetyTest, ARoomThatLacksAnObjectComesFromItsLastGoodCopy) {
    PlayTwoDays();
    Pause();
    auto kitchen = Shared() / "home/Kitchen.roominfo";
    auto room = BytesOf(kitchen);
    auto number = [&](size_t at) {
        return int32_t(room[at] | room[at + 1] << 8 | room[at + 2] << 16 | room[at + 3] << 24);
    };
    size_t last = 0;
    // After 8 bytes, the file is a row of records: three numbers of 4 bytes, lowest byte first,
    // and then as many bytes as the third number says. The second number is the type. A record
    // with 20 bytes of data is followed by the next one 32 bytes later. The loop ends with the
    // start of the last game object.
    for (size_t at = 8; at < room.size(); at += 12 + size_t(number(at + 8))) {
        if (auto* data = SerializationMappings::Find(number(at + 4)); data && data->type == &TypeOf<GameObject>())
            last = at;
    }
    // This changes the highest byte of the first number of the record, and so the number by
    // 268'435'456. The lengths stay right, so the file can still be walked through to its end, and
    // only the missing object tells of the damage.
    room[last + 3] ^= 0x10;
    Put(kitchen, room);
    LogCapture log;
    OpenAgain();
    // The ball comes back with 1 from the old kitchen. The duck, the clock and Anna keep their 2.
    EXPECT_EQ(Numbers(), (std::set{1, 2})) << log.All();
    EXPECT_EQ(Find("Duck")->Get<KTOffset>()->offset.x, 2);
}

TEST_F(SafetyTest, WhoClosesTheAppWhileItStartsLosesNothing) {
    Open();
    for (int number : {1, 2}) {
        SetNumber(number);
        Pause();
        if (number == 1) {
            // A good start with 1 gives the app an older town that it could wrongly go back to.
            OpenAgain();
            Frame::Advance(20);
        }
    }
    // Each of these starts is over after the 10 frames of Open, sooner than the 20 that the other
    // tests wait for a good start. If they were taken for crashes, the 1 would come back.
    for (int start = 0; start < 4; ++start) {
        OpenAgain();
        EXPECT_EQ(Numbers(), std::set{2});
    }
}

// Ends the app as soon as it exists.
class Bomb : public KTBehaviour {
    COMPONENT(Bomb, KTBehaviour)
    bool isLit = false;
    void Awake() override {
        if (isLit) raise(SIGSEGV);
    }
};
// As isLit is described, it is saved with the room. The content has the bomb unlit, so only a save
// can bring back a lit one.
DESCRIBE(Bomb, isLit);

TEST_F(SafetyTest, ARoomThatEndsTheAppGoesBackAlone) {
    Sibling::Step intoKitchen = [] { Furnish(R"({"name": "Bomb", "KTIdentifier": {}, "Bomb": {}})"); };
    // A second room with the same name, to see that the right one of the two goes back. Its bomb
    // is at 40 or beyond, which tells below where it is.
    Sibling::Step intoNamesake = [] {
        Add(R"({"name": "Kitchen", "at": [40, 0], "KTRoom": {"SaveHierarchy": "Saved"}, "children": [
            {"name": "Saved", "children": [{"name": "Bomb", "KTIdentifier": {}, "Bomb": {}}]}]})");
    };
    for (auto furnish : {intoKitchen, intoNamesake}) {
        auto start = [&](Sibling::Step step) {
            SiblingApp app(folder, "home");
            app.Run(furnish);
            app.Run(step);
        };
        start([] {
            PlayTwoDays();
            // The bomb is already awake, so it doesn't go off here but at the next start, when the
            // saved room is restored.
            Find("Bomb")->Get<Bomb>()->isLit = true;
            Pause();
        });
        {
            SiblingApp app(folder, "home");
            app.Run(furnish);
            app.StartStep(Open);
            auto note = folder / "files/shared/group.lumvik/2/home/Starts.note";
            // Waits at most ten seconds (1000 times 10 ms) for the note that the crash leaves. The
            // step itself can't be waited for, as it isn't meant to end well.
            for (int tries = 0; tries < 1000 && ReadFile(note).empty(); ++tries)
                std::this_thread::sleep_for(std::chrono::milliseconds(10));
            app.Kill();
        }
        start([] {
            LogCapture log;
            Open();
            bool isNamesake = log.Has("crashed in Kitchen~1:");
            EXPECT_TRUE(isNamesake || log.Has("crashed in Kitchen:")) << log.All();
            EXPECT_EQ(isNamesake, Find("Bomb")->transform->Position().x >= 40);
            // Only the room of the bomb goes back. If that is the first kitchen, its ball has 1
            // again, otherwise it keeps 2. The cellar with the duck keeps 2 in both cases.
            EXPECT_EQ(Find("Ball")->Get<KTOffset>()->offset.x, isNamesake ? 2 : 1) << log.All();
            EXPECT_EQ(Find("Duck")->Get<KTOffset>()->offset.x, 2) << log.All();
        });
        fs::remove_all(folder / "files");
    }
}

// Things that were carried there from other rooms come home from it.
TEST_F(SafetyTest, ARoomThatContentHasLostGoesBackAlone) {
    Add(R"({"name": "Attic", "at": [40, 0], "KTRoom": {"SaveHierarchy": "Saved"}, "children": [{"name": "Saved"}]})");
    PlayTwoDays();
    Pause();
    // Takes the attic out of the content, while the saves and the note below still name it.
    Add("");
    std::ofstream(Shared() / "home/Starts.note") << "Attic\n";
    LogCapture log;
    OpenAgain();
    EXPECT_TRUE(log.Has("crashed in Attic:")) << log.All();
    EXPECT_EQ(Numbers(), std::set{2});
}

// A broken driver or a bad update can crash the app like this. The note of the last starts can't tell that from a
// damaged room.
TEST_F(SafetyTest, WhatCrashesWithoutTheSavesDoesntTakeThemAway) {
    for (const std::string room : {"", "Cellar"}) {
        for (bool isUpdated : {true, false}) {
            SCOPED_TRACE(room + (isUpdated ? " until an update" : " until it is well again"));
            PlayTwoDays();
            Pause();
            LogCapture log;
            std::set<std::set<int>> seen;
            for (int crash = 0; crash < 12; ++crash) {
                // Each line is one more start that ended in this room, or in none if the line is
                // empty. The lines add up, since the file is appended to.
                std::ofstream(Shared() / "home/Starts.note", std::ios::app) << room << "\n";
                OpenAgain();
                seen.insert(Numbers());
                // The update comes after four crashes. Without one, the app crashes twelve times
                // before it is well again.
                if (isUpdated && crash == 3) break;
            }
            EXPECT_GT(seen.size(), 1u) << "older rooms are tried, too";
            if (isUpdated) Furnish(R"({"name": "Mended"})");
            OpenAgain();
            EXPECT_EQ(Numbers(), std::set{2}) << log.All();
            // The next combination has to begin without saves. The reset comes last and doesn't
            // save the running town again.
            KTSharing::Instance()->DeleteAllSavesOfGames();
            Frame::Reset();
        }
    }
}

// Each round damages a fresh copy of the same saved town, so no damage can carry over into the
// next round.
struct DamageTest : SavedTown {
    fs::path saved = folder / "saved";
    fs::path files;
    std::vector<fs::path> names;  // names of the files of a town with the number 7

    void SetUp() override {
        Open();
        SetNumber(7);
        KTSaveManager::Instance()->commonData.SetHearts(7);
        KTSaveManager::Instance()->dailyGifts.CollectDay();
        Pause();
        files = Shared();
        fs::copy(files, saved, fs::copy_options::recursive);
        for (auto& file : FilesBelow(saved)) names.push_back(file.lexically_relative(saved));
        // Folders are listed in no certain order. Sorted names give each round the same file in
        // every run.
        std::sort(names.begin(), names.end());
    }

    void Restore() {
        // The running town goes first, so that it doesn't work on the files while they are
        // exchanged.
        Frame::Reset();
        fs::remove_all(files);
        fs::copy(saved, files, fs::copy_options::recursive);
    }

    static int Number(const char* thing) { return int(Find(thing)->Get<KTOffset>()->offset.x); }
};

TEST_F(DamageTest, ALostFileHarmsNothingElse) {
    const std::pair<const char*, void (*)(const fs::path&)> damages[] = {
        {"a quarter of it", [](auto& file) { fs::resize_file(file, fs::file_size(file) / 4); }},
        {"nothing", [](auto& file) { fs::resize_file(file, 0); }},
        {"noise",
         [](auto& file) {
             std::vector<uint8_t> noise(fs::file_size(file));
             // The size of the file is the seed, so the same file gets the same noise each time.
             std::generate(noise.begin(), noise.end(), std::mt19937(unsigned(noise.size())));
             Put(file, noise);
         }},
        {"a pipe",
         [](auto& file) {
             fs::remove(file);
             // Whoever simply opens a pipe for reading waits until somebody writes into it, so a
             // careless start would hang here.
             mkfifo(file.c_str(), 0644);
         }},
        {"a link to itself",
         [](auto& file) {
             fs::remove(file);
             fs::create_symlink(file, file);
         }},
        {"far too long",
         [](auto& file) {
             fs::resize_file(file, 0);
             // Emptied first, the file then consists of zeros that take hardly any space on most
             // disks. An app that reads it as a whole would need 20 GB of memory.
             fs::resize_file(file, 20'000'000'000);
         }},
        {"a folder",
         [](auto& file) {
             fs::remove(file);
             // With something inside, the folder can't be deleted like a file or an empty folder
             // when the next save needs its name.
             fs::create_directories(file / "more");
         }},
    };
    for (auto& name : names) {
        for (auto& [what, damage] : damages) {
            SCOPED_TRACE(name.string() + " is " + what);
            LogCapture log;
            Restore();
            damage(files / name);
            Open();
            bool isRoom = name.extension() == ".roominfo";
            bool isOfOthers = name == "home/Other.data";
            // This town has no older copy to go back to. What stood in the lost file is as it was
            // shipped: the ball for the kitchen, the duck for the cellar, the clock for
            // Other.data. All else keeps its 7.
            EXPECT_EQ(Numbers(), isRoom || isOfOthers ? std::set({0, 7}) : std::set({7}));
            EXPECT_EQ(Find("Anna")->Get<Traveller>()->mood, "7") << "she also stands in the file of the characters";
            EXPECT_EQ(KTSaveManager::Instance()->commonData.Hearts(), 7);
            EXPECT_EQ(KTSaveManager::Instance()->dailyGifts.currentWeekDay, 1);
            EXPECT_EQ(Find("Ball")->Within<SpriteRenderer>()->GetSprite(), Assets::Load<Sprite>("toys/ball"));
            EXPECT_TRUE(!isRoom || log.Has("Fatal error: ")) << log.All();
            SetNumber(8);
            Pause();
            OpenAgain();
            EXPECT_EQ(Numbers(), std::set({8})) << "nothing can be saved any more\n" << log.All();
        }
    }
}

TEST_F(DamageTest, DamagedBytesHarmNothingElse) {
    for (int round = 0; round < NumberFromEnvironment("TOWN_ROUNDS", 100) && !HasFailure(); ++round) {
        // The files take turns, so with enough rounds each of them is damaged several times, in
        // different ways.
        auto& name = names[size_t(round) % names.size()];
        SCOPED_TRACE(name.string() + ", round " + std::to_string(round));
        LogCapture log;
        Restore();
        Put(files / name, Damaged(BytesOf(saved / name), Seed(round)));
        Open();
        auto isSpared = [&](const char* file) { return name != fs::path("home") / file; };
        if (isSpared("Kitchen.roominfo")) { EXPECT_EQ(Number("Ball"), 7) << log.All(); }
        // As 7 is odd, Anna stands in the cellar. Of the damaged file itself nothing is expected
        // but that the app starts and can pause.
        if (isSpared("Cellar.roominfo")) {
            EXPECT_EQ(Number("Duck"), 7) << log.All();
            EXPECT_EQ(Find("Anna")->Get<Traveller>()->mood, "7") << log.All();
        }
        if (isSpared("Other.data")) { EXPECT_EQ(Find("Clock")->transform->LocalPosition().x, 7) << log.All(); }
        Pause();
    }
}

// A door into another scene is pressed while the town comes back from a pause.
TEST_F(SafetyTest, ATownThatCouldntBeLeftIsSavedAtTheNextPause) {
    Open();
    Pause();
    // Not Resume, which would let some frames pass. The town is left before the app has done
    // anything after the pause.
    Device::ReportPause(false);
    {
        LogCapture log;
        FailingDisk disk(Shared(), 1, 1);
        EXPECT_FALSE(KTSharing::Instance()->SaveBeforeLeaving());
    }
    Frame::Advance(10);
    SetNumber(7);
    Pause();
    OpenAgain();
    EXPECT_EQ(Numbers(), std::set({7}));
}

TEST_F(SafetyTest, OnlyWhatChangedIsWritten) {
    Open();
    Pause();
    auto fileOf = [](const char* room) {
        struct stat status {};
        stat((Shared() / "home" / (std::string(room) + ".roominfo")).c_str(), &status);
        // A file that is written anew beside the old one and then takes its place has another
        // inode. An equal number therefore means that the file wasn't replaced.
        return status.st_ino;
    };
    auto kitchen = fileOf("Kitchen"), cellar = fileOf("Cellar");
    OpenAgain();
    Pause();
    EXPECT_EQ(fileOf("Kitchen"), kitchen) << "nothing has happened there, only the app was started anew";
    Resume();
    Find("Ball")->transform->SetLocalScale({2, 2, 1});
    Pause();
    EXPECT_NE(fileOf("Kitchen"), kitchen);
    EXPECT_EQ(fileOf("Cellar"), cellar);
    OpenAgain();
    EXPECT_EQ(Find("Ball")->transform->LocalScale().x, 2);
}

}  // namespace
