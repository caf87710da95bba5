/*
 * Plays a film of two coloured pictures and checks what is seen, whether the sound runs and which
 * events are told. The fixture sets up player, screen and listener; each test then starts the
 * player, lets frames pass and looks at colours. A frame lasts 1/30 of a second, so each picture
 * stays for 3 frames.
 */
#include "engine/draw/video.h"
#include "drawing.h"

namespace {

// Collects what the player tells, in order, so that one string shows both the events and their
// number.
class Cinema : public Component {
    COMPONENT(Cinema, Component)
    std::string story;
    void HandleEnd() { story += "end "; }
    void HandleError(const std::string& why) { story += why; }
};
DESCRIBE(Cinema);

struct VideoTest : DrawTest {
    // The members below are made before this body runs. Two pictures at 10 per second last 0.2
    // seconds, as do the 200 samples at 1000 per second.
    VideoTest() {
        player->clip = Make<VideoClip>();
        for (auto color : {kRed32, kGreen32}) player->clip->pictures.push_back(Square(color)->texture);
        player->clip->perSecond = 10;
        player->clip->sound = AudioClip::FromSamples("beep", 1, 1000, std::vector<float>(200));
        player->audioSource = player->gameObject->Add<AudioSource>();
        player->ShowOn(screen);
        player->playOnAwake = false;
        cinema->Listen(player->onEnd, &Cinema::HandleEnd);
        cinema->Listen(player->onError, &Cinema::HandleError);
    }

    // Empties the story as it reads it, so each check sees only what came since the last.
    std::string Tell() { return std::exchange(cinema->story, ""); }

    SpriteRenderer* screen = Put(kBlue32);
    VideoPlayer* player = GameObject::Create("player")->Add<VideoPlayer>();
    Cinema* cinema = GameObject::Create("cinema")->Add<Cinema>();
};

TEST_F(VideoTest, PlaysPausesAndEnds) {
    EXPECT_EQ(DrawnColor(), "#0000ff");
    player->Play();
    EXPECT_EQ(DrawnColor(), "#ff0000");
    EXPECT_TRUE(player->audioSource->IsPlaying());
    player->Pause();
    Frame::Advance(9);
    EXPECT_EQ(DrawnColor(), "#ff0000") << "the picture stays";
    EXPECT_FALSE(player->audioSource->IsPlaying());
    player->Play();
    Frame::Advance(3);
    EXPECT_EQ(DrawnColor(), "#00ff00");
    EXPECT_EQ(Tell(), "");
    Frame::Advance(3);
    EXPECT_EQ(DrawnColor(), "#0000ff") << "the screen's own picture is back";
    EXPECT_EQ(Tell(), "end ");
    EXPECT_FALSE(player->IsPlaying());

    player->loop = true;
    player->Play();
    // The film ends after 6 and 12 frames, and the third end at 18 isn't reached.
    Frame::Advance(14);
    EXPECT_EQ(Tell(), "end end ");
    EXPECT_TRUE(player->IsPlaying());
    player->SetEnabled(false);
    EXPECT_EQ(DrawnColor(), "#0000ff");
    player->SetEnabled(true);
    // Only the missing film is told below, so switching the player off has told no end.
    player->clip = nullptr;
    player->Play();
    EXPECT_EQ(Tell(), "there is no film");
}

TEST_F(VideoTest, MovesToAnotherScreen) {
    player->Play();
    // The point lies beside the screen's square but within the camera's view.
    EXPECT_EQ(DrawnColor({4.5f, 2}), "#000000");
    player->ShowOver(camera);
    EXPECT_EQ(DrawnColor({4.5f, 2}), "#ff0000") << "over all that the camera sees";
    auto texture = RenderTexture::Create(10, 10);
    player->ShowIn(texture);
    EXPECT_EQ(DrawnColor(), "#0000ff");
    EXPECT_EQ(texture->PixelAt(5, 5), kRed32);
    player->Stop();
    // Stopping leaves the texture transparent, not on its last picture.
    EXPECT_EQ(texture->PixelAt(5, 5).a, 0);
}

}  // namespace
