/*
 * Plays trips between two apps that share one folder and checks that each traveller ends up in one
 * of them, with what they hold. Sibling runs a step in a process of its own; the step builds a
 * Town, plays in it and usually ends with Close or Tell, which report a pause so that the app
 * saves. Tell also writes the people it sees to a text file, and the test process reads these
 * files through Place and compares them with kInTown or kOnFarm. Expectations about people thus
 * rest on what the apps wrote, and LookAround must run before People is read.
 */
#include <sys/resource.h>

#include <csignal>
#include <fstream>

#include "behaviours/characters/builder/made_person.h"
#include "core/game/game_manager.h"
#include "core/objects/placement.h"
#include "core/objects/share_item.h"
#include "core/persistence/sharing.h"
#include "engine/audio/audio.h"
#include "engine/device/device.h"
#include "engine/device/services.h"
#include "engine/files/files.h"
#include "red_car.h"
#include "shell/desktop_app.h"
#include "sibling.h"
#include "visit.h"

// A family drives from one app to another. Each app is a separate process.

namespace {

namespace fs = std::filesystem;

// These names serve as the app's identity, as the name of its start file under shared/apps and as
// the prefix in the expected texts.
constexpr auto kTown = "toy.town", kFarm = "toy.farm";

// An app, as a child plays in it. Each process opens one.
struct Town : Visit {
    // Visit is a test fixture with an abstract TestBody. This empty one lets a step create a Town
    // as a plain object.
    void TestBody() override {}
    using Tour::Middle;
    using Visit::IsThere, Visit::Middle, Visit::Touch, Visit::Wait, Visit::WaitUntilThere;

    explicit Town(const char* app, const std::vector<std::string>& others = {"GPS"}) {
        // The app's name and the shared folder are set before Open, because the opening already
        // loads what was saved under them.
        Apps::thisApp = app;
        isSecondDay = false;  // the tests play for several days anyway
        Folders::SetBase(Sibling::Folder());
        DesktopApp::AddContent();
        Visit::Open("Street", others);
    }

    void Close() {
        Device::ReportPause(true);
        CheckLog("saving " + Apps::thisApp);
    }

    // Tells which people of the first town are here. People who only wait in the strip don't count.
    void Tell() {
        // Arrivals take a while to reach their places, so they are given seven seconds before
        // anybody is counted.
        Wait(7);
        // A set sorts the entries, so the text doesn't depend on the order in which the characters
        // were registered.
        std::set<std::string> people;
        for (auto* person : KTECharacterController::characters) {
            auto& infos = person->Get<KTShareItem>()->shareInformations;
            // The origin stays "Town" when somebody travels, so the farm reports its visitors and
            // leaves out its own people.
            if (!infos.BelongToThisGame() || infos.originGame != "Town") continue;
            std::string who = " " + person->gameObject->name + (person->Above<GPSMapCar>() ? " rides" : "");
            for (auto* hand : {"Left hand", "Right hand"}) {
                for (auto& held :
                     person->transform->FindChild("Pictures/" + std::string(hand))->Get<KTSocket>()->DraggablesList())
                    who += " with " + held->gameObject->name;
            }
            people.insert(who);
        }
        std::ofstream file(Sibling::Folder() / (Apps::thisApp + ".people"));
        for (auto& person : people) file << person;
        file << "\n";
        // Closing flushes the text to disk before the pause below starts a save.
        file.close();
        Device::ReportPause(true);
    }

    void GiveBabyToFather() {
        Put("Caretaker's flat/Things/High chair/Seat/Caretaker's baby", "Things/Floor/Father/Pictures/Left hand");
    }

    void GetIn() {
        CallRedCar();
        // The boy's hands are filled while he still stands on the floor; dog and ball then get
        // into the car with him.
        Put("Things/Floor/Dog", "Things/Floor/Boy/Pictures/Left hand");
        Put("Things/Floor/football", "Things/Floor/Boy/Pictures/Right hand");
        auto seats = At("GPS/Things/Convertible")->AllWithin<KTSocket>();
        for (size_t i : {0, 1}) {
            auto person = Take(i ? "Things/Floor/Boy" : "Things/Floor/Father");
            // CarryTo places the person's own position, which needn't be the middle of the
            // picture. Adding the difference puts the middle on the seat: with a middle 1 above
            // the position, the target is 1 below the seat's centre.
            CarryTo(Vector2(seats[i]->Get<Collider2D>()->GetBounds().center) - Middle(person) +
                    person->WorldPosition());
            Drop();
        }
    }

    void DriveTo(const std::string& place) {
        Touch("To the map");
        Wait(1);
        EXPECT_TRUE(Camera::Main()->View().Contains(Middle("GPS/Things/Map/" + place))) << "its goal is in view";
        Tap(Middle("GPS/Things/Map/" + place));
        WaitUntilThere("GPS/Things/Go", 30);
        Tap(Middle("GPS/Things/Go"));
        // The app returns to its street whether or not the trip succeeded, so a caller may go on
        // playing in it.
        WaitUntil([] { return Room() == "Street"; }, 30);
    }
};

// There is no Close here: the trip itself has to save everything that the other app needs.
void Drive() { Town(kTown).DriveTo("Toy farm"); }

struct TripTest : testing::Test {
    fs::path folder = Folders::Data() / "family";

    // Starting an app does nothing here, because the test opens it by itself.
    static void Install(const fs::path& folder, const char* app, const char* start = "") {
        auto file = folder / "shared/apps" / app;
        fs::create_directories(file.parent_path());
        std::ofstream(file) << "#!/bin/sh\n" << start << "\n";
        // The start file is a script, which the system runs only if it is executable.
        fs::permissions(file, fs::perms::owner_all);
    }

    // Both towns were played before. Father and son sit in the first town's car.
    void SetUp() override {
        for (auto* app : {kTown, kFarm}) Install(folder, app);
        // The farm is opened and closed once so that it already has a save when the family comes.
        Sibling(folder).Run([] { Town(kFarm).Close(); });
        Sibling(folder).Run([] {
            Town town(kTown);
            town.GetIn();
            town.Close();
        });
    }

    // Where the people of the first town are, after the child has looked into both towns. Several places are checked at
    // a time.
    struct Place {
        fs::path folder;
        bool isTownFirst = false;

        std::string People() const { return In(kTown) + In(kFarm); }
        std::string In(const std::string& app) const { return app + ":" + ReadFile(folder / (app + ".people")); }
    };
    // Starts one process for each place and lets them run side by side, which works because each
    // place has its own folder. A null step skips its place. Callers count on the processes being
    // over when this returns.
    static void All(const std::vector<Place>& places, const std::function<Sibling::Step(size_t)>& step) {
        std::vector<std::unique_ptr<Sibling>> apps;
        for (size_t i = 0; i < places.size(); ++i)
            if (auto* doing = step(i)) apps.emplace_back(new Sibling(places[i].folder))->StartStep(doing);
    }

    static void LookAround(const std::vector<Place>& places) {
        constexpr Sibling::Step kLooks[] = {[] { Town(kFarm).Tell(); }, [] { Town(kTown).Tell(); }};
        // Three looks take turns: farm, town, farm, or town, farm, town if isTownFirst. The app
        // opened first is opened once more, so its text also shows what the other one's opening
        // changed.
        for (size_t look = 0; look < 3; ++look)
            All(places, [&](size_t i) { return kLooks[(look + places[i].isTownFirst) % 2]; });
    }
};

// The teenager never gets into the car and stays in town in both texts. Names come in alphabetical
// order, as Tell sorts them.
const std::string kInTown = "toy.town: Boy rides with Dog with football Father rides Teenager with Board\ntoy.farm:\n",
                  kOnFarm = "toy.town: Teenager with Board\ntoy.farm: Boy rides with Dog with football Father rides\n";

TEST_F(TripTest, AFamilyArrivesInItsSeats) {
    Sibling(folder).Run(Drive);
    LookAround({{folder}});
    EXPECT_EQ(Place{folder}.People(), kOnFarm);
    Sibling(folder).Run([] { Town(kFarm).DriveTo("Toy town"); });
    LookAround({{folder, true}});
    EXPECT_EQ(Place{folder}.People(), kInTown);
}

TEST_F(TripTest, ABabyStaysInItsFathersArms) {
    // A folder of its own is needed, because in the usual one the father already sits in the car
    // without the baby.
    fs::path fresh = folder.parent_path() / "fresh";
    for (auto* app : {kTown, kFarm}) Install(fresh, app);
    Sibling(fresh).Run([] {
        Town town(kTown, {"GPS", "Caretaker's flat"});
        town.GiveBabyToFather();
        town.GetIn();
        town.Close();
    });
    // The baby appears twice: once as a person who rides, and once as what the father holds.
    std::string family =
        " Boy rides with Dog with football Caretaker's baby rides Father rides with Caretaker's baby\n";
    Sibling(fresh).Run(Drive);
    LookAround({{fresh}});
    EXPECT_EQ(Place{fresh}.In(kFarm), "toy.farm:" + family);
    Sibling(fresh).Run([] { Town(kFarm).DriveTo("Toy town"); });
    LookAround({{fresh, true}});
    EXPECT_EQ(Place{fresh}.In(kFarm), "toy.farm:\n");
    // A second trip out must give the same text, so coming home has neither lost nor doubled the
    // baby.
    Sibling(fresh).Run(Drive);
    LookAround({{fresh}});
    EXPECT_EQ(Place{fresh}.In(kFarm), "toy.farm:" + family);
}

TEST_F(TripTest, AFamilyIsTheFirstToOpenATown) {
    fs::path fresh = folder.parent_path() / "fresh";
    for (auto* app : {kTown, kFarm}) Install(fresh, app);
    Sibling(fresh).Run([] {
        Town town(kTown);
        town.GetIn();
        town.Close();
    });
    fs::path waiting = folder.parent_path() / "waiting";
    // The copy is taken before the trip, so one folder tests a family that only sits in the car
    // and the other a family that leaves. The farm has no save yet in either.
    fs::copy(fresh, waiting, fs::copy_options::recursive);
    LookAround({{waiting}});
    EXPECT_EQ(Place{waiting}.People(), kInTown) << "they wait in the car while the other town is opened";
    Sibling(fresh).Run(Drive);
    LookAround({{fresh}});
    EXPECT_EQ(Place{fresh}.People(), kOnFarm);
}

TEST_F(TripTest, WhoseCarIsCalledAwayStandsOnTheStreet) {
    Sibling(folder).Run(Drive);
    Sibling(folder).Run([] {
        Town farm(kFarm);
        farm.Wait(7);
        farm.Close();
    });
    Sibling(folder).Run([] {
        Town town(kTown);
        // The family has already arrived on the farm in this car. Showing it in the town takes it
        // away from there while they still sit in it.
        GameObject::Find("GPS/Things/Convertible")->Get<GPSMapCar>()->ShowCar();
        town.Wait(8);
        town.Close();
    });
    Sibling(folder).Run([] {
        Town farm(kFarm);
        farm.Wait(3);
        for (auto* who : {"Father", "Boy"}) {
            // A parent with a placement collider means that the person stands on something, and
            // not where the seat used to be.
            auto person = GameObject::Find(who);
            EXPECT_TRUE(person->transform->Parent()->Get<KTPlacementCollider>())
                << person->Path() << " hangs in the air";
        }
    });
}

// Ends the process at the moment the event fires. The listener takes any arguments, so it fits
// events of different kinds, and its owner is held in a static so that it stays loaded until then.
template <class E>
void DieAt(E& event) {
    static auto town = Assets::Load<KTGeneralGameManager>("Rooms");
    event.Add(town.get(), [](auto&&...) { Sibling::Die(); });
}

// An app is ended at any moment of the trip, and then either app may be opened next.
TEST_F(TripTest, EverybodyIsInOneAppAlone) {
    constexpr Sibling::Step dieInSave = [] {
        Town town(kTown);
        // Armed only after the town is open, so that the process dies in the save that the trip
        // makes.
        DieAt(KTSharing::Instance()->onAfterSave);
        town.DriveTo("Toy farm");
    };
    // Each case gives the moment of death, a step in the town, a step on the farm and the app to
    // look into first. A case without an arrival leaves the step null, and All skips it.
    struct {
        const char* moment;
        Sibling::Step drive, arrive;
        bool isTownFirst;
    } cases[] = {
        {"in the town's save", dieInSave},
        {"in the town's save, and the farm waits for its jingle", dieInSave,
         [] {
             Speakers::OpenForTest();
             Town farm(kFarm);
             Speakers::Hear(3);
             farm.Tell();
         },
         true},
        {"before the farm's load", Drive,
         [] {
             // Here the event is armed before the Town is built, because the load already happens
             // while it opens.
             DieAt(KTSharing::Instance()->onBeforeLoad);
             Town farm(kFarm);
         },
         true},
        {"after the arrival", Drive,
         [] {
             Town farm(kFarm);
             farm.Wait(7);
             // No pause is reported before the end, so only what the farm saved by itself during
             // the arrival is left.
             Sibling::Die();
         },
         true},
        {"in the farm's save", Drive,
         [] {
             Town farm(kFarm);
             farm.Wait(7);
             DieAt(KTSharing::Instance()->onAfterSave);
             farm.Close();
         }},
    };
    std::vector<Place> places;
    for (auto& c : cases) {
        // Each case gets its own copy of the prepared folder, named after its moment, so the cases
        // can run at once without meeting.
        places.push_back({folder.parent_path() / c.moment, c.isTownFirst});
        fs::copy(folder, places.back().folder, fs::copy_options::recursive);
    }
    All(places, [&](size_t i) { return cases[i].drive; });
    All(places, [&](size_t i) { return cases[i].arrive; });
    LookAround(places);
    for (auto& place : places) {
        auto people = place.People();
        // Either the whole trip counts or none of it. A person in both apps, in neither, or parted
        // from the others gives a third text and fails.
        EXPECT_TRUE(people == kInTown || people == kOnFarm) << place.folder.filename() << "\n" << people;
    }
}

TEST_F(TripTest, WhoCannotLeaveStaysInTheCar) {
    // The start file keeps its permissions but no longer holds anything that can be started, so
    // the start itself fails and is logged.
    std::ofstream(folder / "shared/apps" / kFarm) << "no program";
    Sibling(folder).Run([] {
        LogCapture log;
        Town town(kTown);
        town.DriveTo("Toy farm");
        EXPECT_TRUE(log.Has("can't start the app toy.farm")) << log.All();
        town.Tell();
    });
    EXPECT_EQ(Place{folder}.In(kTown), "toy.town: Boy rides with Dog with football Father rides Teenager with Board\n");
    Install(folder, kFarm);
    Sibling(folder).Run([] {
        Town town(kTown);
        town.DriveTo("Toy farm");
        // This time the start succeeds, but the script ends at once. The loop waits for that end,
        // so that Tell sees how the town deals with it.
        while (!Apps::HasEnded()) {}
        town.Tell();
    });  // the other app ends before it has opened
    EXPECT_EQ(Place{folder}.In(kTown), "toy.town: Boy rides with Dog with football Father rides Teenager with Board\n");
    LookAround({{folder}});
    EXPECT_EQ(Place{folder}.People(), kInTown);
}

// The disk is full while this object exists.
struct FullDisk {
    FullDisk() {
        // A write beyond the limit normally raises SIGXFSZ, which ends the process. Ignored, it
        // makes the write fail with an error, as on a full disk.
        signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &usual);
        // Files may grow to 1000 bytes, so small ones can still be written. The hard limit is left
        // alone, because an ordinary process couldn't raise it again in the destructor.
        rlimit full{1000, usual.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
    }

    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &usual); }
    rlimit usual;
};

TEST_F(TripTest, WhoGotInStaysInTheCarOnAFullDisk) {
    fs::path fresh = folder.parent_path() / "fresh";
    for (auto* app : {kTown, kFarm}) Install(fresh, app);
    Sibling(fresh).Run([] {
        Town town(kTown);
        Device::ReportPause(true);
        Device::ReportPause(false);  // saves the map while the car is empty
        town.Wait(7);
        town.GetIn();
        {
            LogCapture log;
            FullDisk disk;
            Device::ReportPause(true);
            Device::ReportPause(false);
            // The people got in after the last good save, so memory and disk now disagree about
            // them, and the car must still keep them.
            EXPECT_FALSE(KTGameManager::Instance()->hasLastSaveSucceeded);
            town.Wait(7);
        }
        // The block above has ended, so the usual limit is back and this save can succeed.
        town.Tell();
    });
    EXPECT_EQ(Place{fresh}.In(kTown), "toy.town: Boy rides with Dog with football Father rides Teenager with Board\n");
}

TEST_F(TripTest, NobodyLeavesATownThatCannotBeSaved) {
    Sibling(folder).Run([] {
        Town town(kTown);
        {
            LogCapture log;
            FullDisk disk;
            town.DriveTo("Toy farm");
            // The trip is called off with a notice about the missing space, and the family stays
            // in the car.
            EXPECT_TRUE(town.IsThere("App canvas/No space")) << log.All();
        }
        town.Tell();
    });
    EXPECT_EQ(Place{folder}.In(kTown), "toy.town: Boy rides with Dog with football Father rides Teenager with Board\n");
}

// Saves Mia like the mirror in which people are made, and shows her in the salon.
void GiveMia(const char* hair) {
    Town town(kTown);
    auto people = MadePerson::All();
    // The first call creates Mia and the second finds her in the store and changes only her hair.
    if (people.empty()) people.push_back({.id = 5000, .name = "Mia"});
    people[0].hair = hair;
    MadePerson::Store(people, people[0]);
    // The town is opened again after Store, now with the salon, so that it loads Mia as she was
    // just saved.
    Town(kTown, {"GPS", "Salon"}).Close();
}
KTECharacterController* Mia() { return GameObject::Find("Mia")->Get<KTECharacterController>().get(); }

TEST_F(TripTest, WhoIsMadeAnewWhileSheIsAwayStaysSo) {
    Sibling(folder).Run([] { GiveMia("bun"); });
    Sibling(folder).Run([] {
        Town farm(kFarm);
        // Mia is moved by hand instead of by a trip: she is made to belong to the farm, taken out
        // of the strip and put on the floor. The farm's save then holds her with the bun.
        Mia()->Get<KTShareItem>()->UpdateCurrentGame();
        Mia()->RemoveFromMenu();
        Mia()->transform->SetParent(GameObject::Find("Street/Things/Floor")->transform);
        farm.Close();
    });
    Sibling(folder).Run([] { GiveMia("afro"); });
    Sibling(folder).Run([] {
        Town town(kTown, {"GPS", "Salon"});
        // The farm's copy is older than the new look, so the town must show the afro.
        EXPECT_EQ(Mia()->visualData.hairSprite->GetName(), "characters/hair/afro_child");
    });
}

// The gum machine and the ball machine give nothing until their last thing is back.
TEST(SpentThingsTest, ComeBackToTheirMachineFromAnotherTown) {
    // Static, so that the steps can use it without a capture; Sibling takes plain functions.
    static constexpr std::array kThings = {"Gum", "MachineBall"};
    fs::path folder = Folders::Data() / "machines";
    Sibling(folder).Run([] {
        Town town(kTown, {"Arcade", "Playroom"});
        town.Touch("Playroom/Ball machine");
        town.WaitUntilThere("Arcade/Things/Gum machine/Flap/Gum", 5);
        auto hands = GameObject::Find("Father")->Get<KTECharacterController>()->Hands();
        for (size_t i = 0; i < kThings.size(); ++i) {
            auto thing = GameObject::Find(kThings[i])->Get<KTDraggableObject>();
            // Each thing leaves its machine's socket before a hand receives it. The gum goes into
            // the first hand and the ball into the second, the right one.
            thing->LeaveSocket();
            EXPECT_TRUE(hands[i]->Receive(thing.get()));
        }
        town.Touch("Playroom/Ball machine");
        EXPECT_TRUE(GameObject::Find("Father/Pictures/Right hand/MachineBall")) << "there is one ball at a time";
        town.Close();
    });
    Sibling(folder).Run([] {
        Town farm(kFarm);
        GameObject::Find("Father")->Get<KTShareItem>()->UpdateCurrentGame();
        // Father brings both things to the farm, where they are destroyed. The town can learn of
        // this only through the shared folder.
        for (auto* thing : kThings) GameObject::Find(thing)->Get<KTDraggableObject>()->DestroyMe();
        farm.Close();
    });
    Sibling(folder).Run([] {
        Town town(kTown, {"Arcade", "Playroom"});
        // No ball may be left over on opening; the touch after it must produce a new one.
        EXPECT_FALSE(GameObject::Find("MachineBall"));
        town.Touch("Playroom/Ball machine");
        EXPECT_TRUE(GameObject::Find("MachineBall"));
        town.WaitUntilThere("Arcade/Things/Gum machine/Flap/Gum", 5);
    });
}

// Dozens of visitors wait at one place. If they touched each other there, every frame would take long.
TEST_F(TripTest, WhoWaitsTouchesNobody) {
    Sibling(folder).Run([] {
        Town town(kTown);
        // Looks once right after the opening and again two seconds later, when the visitors have
        // had time to move.
        for (float seconds : {0.f, 2.f}) {
            town.Wait(seconds);
            std::map<std::pair<int, int>, std::set<Transform*>> places;
            int waiting = 0;
            for (auto* body : GameObject::FindAll<Rigidbody2D>()) {
                // Climbs from the body to the character it belongs to, or to the topmost parent.
                // Several bodies of one person thus count as one entry in the set.
                auto* top = body->transform;
                while (top->Parent() && !top->Get<KTECharacterController>()) top = top->Parent();
                // Whoever waits is kept far below the street, under a height of -50; everything
                // above is in play and is skipped.
                if (top->Position().y > -50) continue;
                ++waiting;
                // Bodies that aren't simulated can't touch, so they may share a place. Positions
                // are cut to whole numbers: 3.2 and 3.9 both fall into cell 3.
                if (body->Simulated()) places[{int(top->Position().x), int(top->Position().y)}].insert(top);
            }
            // Without anybody waiting the loop below would check nothing and pass.
            EXPECT_GT(waiting, 1);
            for (auto& [place, people] : places) EXPECT_EQ(people.size(), 1u) << place.first << ", " << place.second;
        }
    });
}

}  // namespace
