/*
 * Runs the finished program as a process of its own and judges it by its exit status, its error
 * output and the colours on its screen. Program gives each test a folder for the town and builds
 * the command line. ProgramInAWindow adds a virtual X screen, moves its mouse with xdotool and
 * reads the pixels from a file. Running holds such a process while the test goes on. The tests
 * that save move a teddy, end the program, and start it again on the same folder to see the teddy
 * where it was left.
 */
#include <gtest/gtest.h>

#include <csignal>
#include <fstream>
#include <optional>

#include "engine/draw/sprite.h"
#include "engine/files/files.h"

namespace fs = std::filesystem;

namespace {

// A command that runs beside the test and ends with it, even when the test crashes. It also notices when its terminal
// closes if the tests were started with nohup.
class Running {
  public:
    // The shell prints its process number, and exec then puts the next program in its place under
    // the same number, so a signal sent there reaches timeout, which hands it on. If the test
    // dies, the system sends TERM. A command that hangs gets TERM after 900 seconds and is killed
    // 300 seconds later.
    explicit Running(const std::string& command)
        : output(popen(
              ("echo $$; exec env --default-signal=HUP setpriv --pdeathsig TERM timeout -k 300 900 " + command).c_str(),
              "r")) {}
    Running(const Running&) = delete;
    ~Running() {
        if (output) End();
    }

    int Number() const {  // the next number in the command's output
        int number = 0;
        if (std::fscanf(output, "%d", &number) != 1) throw std::runtime_error("a command didn't start");
        return number;
    }

    int End(int signal = SIGTERM) {  // returns the command's exit status; the signal 0 only waits for the end
        kill(process, signal);
        // pclose waits until the command has ended, so whatever it saves on its way out is there
        // afterwards. The null that stays in output tells the destructor that nothing is left to
        // end.
        return pclose(std::exchange(output, nullptr));
    }

  private:
    // Must stand before process, whose first value is read from this output. That takes the line
    // with the process number, so a later Number() gets what the command itself prints.
    FILE* output;
    pid_t process = Number();
};

// The program itself, started as a player starts it.
class Program : public testing::Test {
  protected:
    void SetUp() override { fs::create_directories(folder); }
    void TearDown() override { fs::remove_all(folder); }

    std::string Command(const std::string& arguments = "") const {
        auto program = fs::read_symlink("/proc/self/exe").parent_path() / "play";
        // Errors are appended, so after several runs in one test the file holds the messages of
        // them all.
        return program.string() + " --data=" + folder.string() + " " + arguments + " 2>>" + errors.string();
    }

    static bool AreAlike(Color32 a, Color32 b) {
        // Adds up the differences of the three colours. Door and teddy differ by 61 + 29 + 9 = 99
        // and can't be taken for each other, while slight changes from drawing stay below 60.
        return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) < 60;
    }

    fs::path folder = fs::temp_directory_path() / ("program_" + std::to_string(getpid()));
    fs::path errors = folder / "errors";
    Color32 door{234, 91, 74, 255}, teddy{173, 120, 83, 255};
};

TEST_F(Program, SavesAPictureOfARoom) {
    fs::path file = folder / "home.png";
    EXPECT_EQ(system(Command("--picture=" + file.string() + " Home").c_str()), 0);
    EXPECT_EQ(ReadFile(errors), "");
    auto png = ReadFile(file);
    auto picture = Texture2D::Decode({reinterpret_cast<uint8_t*>(png.data()), png.size()});
    ASSERT_TRUE(picture);
    // The subtraction turns the direction in which the height is counted: 552 becomes 168.
    EXPECT_TRUE(AreAlike(picture->PixelAt(165, 720 - 552), teddy));
}

TEST_F(Program, SaysWhatItDoesNotUnderstand) {
    for (std::string argument : {"--sise=640x360", "--frames=0"}) {
        // system returns a wait status, from which WEXITSTATUS takes the program's own exit code.
        EXPECT_EQ(WEXITSTATUS(system(Command(argument).c_str())), 2);
        EXPECT_NE(ReadFile(errors).find(argument), std::string::npos);
    }
}

TEST_F(Program, SaysThatAFileIsNoFolderForTheTown) {
    fs::path file = folder / "letter";
    std::ofstream(file) << "Dear Grandma";
    // The command now has --data twice. The sentence must name the second one, the letter.
    EXPECT_EQ(WEXITSTATUS(system(Command("--data=" + file.string()).c_str())), 2);
    auto sentence = ReadFile(errors);
    EXPECT_TRUE(sentence.starts_with(file.string())) << sentence;
    EXPECT_EQ(std::count(sentence.begin(), sentence.end(), '\n'), 1) << sentence;
}

TEST_F(Program, SaysOnceThatItsFolderCanOnlyBeRead) {
    fs::path shared = folder / "shared/group.lumvik/2";
    for (auto& part : {shared, folder / "data", folder / "cache"}) fs::create_directories(part);
    fs::permissions(folder / "data", fs::perms::all);
    // 0555 leaves reading and entering but takes away writing, for the owner too.
    fs::permissions(shared, fs::perms(0555));
    std::string user = geteuid() == 0 ? "setpriv --bounding-set=-dac_override " : "";  // root may write everywhere
    EXPECT_EQ(system((user + Command("--picture=/dev/null Home")).c_str()), 0);
    EXPECT_EQ(ReadFile(errors), "warning: Nothing is saved: " + shared.string() + " can only be read\n");
}

// Plays in a window, on a virtual screen.
class ProgramInAWindow : public Program {
  protected:
    void SetUp() override {
        Program::SetUp();
        // Xvfb looks for a free display itself and prints its number, which Number() reads below;
        // tests that run side by side don't collide. The screen's contents go to a file in the
        // folder, so the folder must exist first.
        screen.emplace("Xvfb -displayfd 1 -screen 0 1280x720x24 -fbdir " + folder.string());
        // env is needed because timeout starts a program and wouldn't understand a bare
        // assignment.
        there = "env DISPLAY=:" + std::to_string(screen->Number()) + " ";
        play = there + "SDL_VIDEODRIVER=x11 SDL_NO_SIGNAL_HANDLERS=0 " + Command();
    }

    void Mouse(const std::string& does) const { EXPECT_EQ(system((there + "xdotool " + does).c_str()), 0); }
    void WaitFor(Color32 colour, int x, int y) const {
        // Tries ten times a second for about five minutes, and opens the file anew each time.
        for (int tenths = 3000; tenths > 0; --tenths, usleep(100'000)) {
            std::ifstream pixels(folder / "Xvfb_screen0", std::ios::binary);
            char seen[3] = {};  // blue, green, red
            // The pixels stand at the end of the file, behind a header, so the place is counted
            // from the end, with 4 bytes for each pixel. For 640, 480 that is 1280 * 240 - 640 =
            // 306560 pixels, or 1226240 bytes, before the end.
            pixels.seekg(-4 * (1280 * (720 - y) - x), std::ios::end).read(seen, sizeof seen);
            if (AreAlike(Color32(seen[2], seen[1], seen[0], 255), colour)) return;
        }
        throw std::runtime_error("not seen at " + std::to_string(x) + ", " + std::to_string(y) + ": " +
                                 ReadFile(errors));
    }

    void Enter() const {
        // A click before the door is drawn would be lost, so its colour is awaited first.
        WaitFor(door, 640, 480);
        Mouse("mousemove 640 480 click 1");
    }
    void MoveTeddy() const {
        WaitFor(teddy, 389, 552);
        Mouse("mousemove 389 552 mousedown 1 mousemove 700 640");
        // The button stays down until the teddy has been seen at both places, so the release can't
        // overtake the drag.
        WaitFor(teddy, 700, 640);
        Mouse("mousemove 800 624");
        WaitFor(teddy, 800, 624);
        Mouse("mouseup 1");
    }
    void ExpectTeddyWhereItWasLeft() const {
        Running again(play);
        Enter();
        WaitFor(teddy, 800, 624);
        EXPECT_EQ(again.End(), 0);
    }

    std::optional<Running> screen;
    std::string there, play;
};

TEST_F(ProgramInAWindow, IsPlayedWithAMouseAndOpensAsItWasLeft) {
    Running town(play);
    Enter();
    MoveTeddy();
    EXPECT_EQ(town.End(), 0);
    ExpectTeddyWhereItWasLeft();
    EXPECT_EQ(ReadFile(errors), "");
}

TEST_F(ProgramInAWindow, KeepsTheFingersWhenTheMouseClicks) {
    auto tests = fs::read_symlink("/proc/self/exe").string();
    auto options = "SDL_VIDEODRIVER=x11 SDL_MOUSE_FOCUS_CLICKTHROUGH=1 ";  // the first click counts, as in the town
    // Starts this same test program again for a single group of tests, on the virtual screen that
    // this fixture has made.
    EXPECT_EQ(system((there + options + tests + " --gtest_filter=WindowTest.OnX11*").c_str()), 0);
}

TEST_F(ProgramInAWindow, SavesWhenItsTerminalCloses) {
    Running town(play);
    Enter();
    MoveTeddy();
    EXPECT_EQ(town.End(SIGHUP), 0);
    ExpectTeddyWhereItWasLeft();
}

TEST_F(ProgramInAWindow, SavesWhenTheScreenEndsBeforeIt) {
    Running town(play);
    Enter();
    MoveTeddy();
    screen->End();
    // The signal 0 leaves the program alone: it must end by itself once its screen is gone. Its
    // exit status isn't checked here, only what it saved.
    town.End(0);
    screen.reset();
    // Starts another screen and writes its number into the commands. The folder stays as it is,
    // and with it the saved town.
    SetUp();
    ExpectTeddyWhereItWasLeft();
}

}  // namespace
