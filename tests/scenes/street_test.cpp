#include "../visit.h"
#include "locations/street/pipe_game.h"
#include "engine/draw/screen.h"

namespace {

struct PipeGame : Visit {};

TEST_F(PipeGame, Look) {
    Open("Market street");
    ASSERT_TRUE(Screen::OpenHidden({1280, 720}));
    Frame::Advance(30);
    Screen::Save("/tmp/street-a.png");
    Touch("Pipe Game/Machine");
    Wait(1);
    Screen::Save("/tmp/street-b.png");
    Wait(17);
    Screen::Save("/tmp/street-c.png");
    Wait(6);
    Screen::Save("/tmp/street-d.png");
}
TEST_F(PipeGame, Dentist) {
    Open("Dentist");
    ASSERT_TRUE(Screen::OpenHidden({1280, 720}));
    Frame::Advance(30);
    Screen::Save("/tmp/street-e.png");
    Touch("Dentist game/Patient");
    Wait(1);
    Screen::Save("/tmp/street-f.png");
}

}  // namespace
