#include "behaviours/animation/frame_animation.h"
#include "core/basics/user_interface.h"
#include "engine/animate/animator.h"
#include "engine/draw/video.h"
#include "engine/object/unused_fields.h"
#include "engine/ui/canvas.h"
#include "engine/ui/selectable.h"

// The television of the crew.
namespace {

// A button of the television, shown while the film runs.
class KTCFireStationTvButton : public KTInteractive {
    COMPONENT(KTCFireStationTvButton, KTInteractive)
    enum class Type { close, fullscreen, pause };
    Type type{};
    Delegate onPressed;

    void OnPointerDown(Vector2) override { onPressed(this); }
};
DESCRIBE(KTCFireStationTvButton, type).NotSaved();
EVENTS(KTCFireStationTvButton, onPressed);
ENUM(KTCFireStationTvButton::Type, close, fullscreen, pause)

// The button that starts the film. If it has an animation, this plays for three seconds before the film.
class KTCFirestationPlayVideo : public KTBehaviour {
    COMPONENT(KTCFirestationPlayVideo, KTBehaviour)
    Ref<Animator> anim;
    Ref<KTClickableObject> playButton;
    Delegate onPlay;

    void Start() override {
        if (anim) anim->gameObject->SetActive(false);
        Listen(playButton->OnPointerDown, &Self::HandlePress);
    }

    void Show(bool on) {
        CancelAfter(&Self::Play);
        playButton->gameObject->SetActive(on);
        if (anim) anim->gameObject->SetActive(false);
    }

  private:
    void HandlePress() {
        Show(false);
        if (!anim) {
            Play();
            return;
        }
        anim->gameObject->SetActive(true);
        anim->Play("Play");
        After(3, &Self::Play);
    }

    void Play() {
        if (anim) anim->gameObject->SetActive(false);
        onPlay(this);
    }
};
DESCRIBE_WITH_UNUSED(KTCFirestationPlayVideo, UNUSED_FIELD(std::string, url), anim, playButton).NotSaved();
EVENTS(KTCFirestationPlayVideo, onPlay);

// The television of the crew. Its film is shown on the television in the room, or over the whole view. The film stops
// when the player leaves the room.
class KTCFirestationYoutube : public KTBehaviour {
    COMPONENT(KTCFirestationYoutube, KTBehaviour)
    Ref<AudioSource> audioSource;
    Ref<Renderer> normalScreenRender;
    Ref<KTCFireStationTvButton> fullscreenButton, pauseButton;
    Ref<VideoPlayer> videoPlayer;
    Ref<KTCFirestationPlayVideo> playButton;
    Ref<Canvas> overlay;  // over the large film, with a button that closes it

    void Start() override {
        videoPlayer = Within<VideoPlayer>();
        if (!videoPlayer) {
            LogWarning("NO VIDEOPLAYER (prepare)", this);
            return;
        }
        videoPlayer->audioSource = audioSource;
        Listen(videoPlayer->onError, &Self::HandleErrorReceived);
        Listen(videoPlayer->onEnd, &Self::StopMedia);
        Listen(playButton->onPlay, &Self::PlayMedia);
        for (auto& button : {fullscreenButton, pauseButton}) Listen(button->onPressed, &Self::HandleButton);
        if (auto back = overlay ? overlay->Within<Button>(Inactive::Include) : nullptr)
            Listen(back->onClick, &Self::HandleBack);
        StopMedia();
    }

    void OnRoomShownOrHidden(bool shown) override {
        if (!shown && videoPlayer) StopMedia();
    }

    void BeforeSave() override {
        if (videoPlayer) StopMedia();
    }

  private:
    void PlayMedia() {
        SetPlaying(true);
        videoPlayer->Play();
    }

    void StopMedia() {
        SetFullScreen(false);
        videoPlayer->Stop();
        SetPlaying(false);
    }

    void SetPlaying(bool on) {
        playButton->Show(!on);
        for (auto& button : {fullscreenButton, pauseButton}) button->SetActive(on);
        if (normalScreenRender) normalScreenRender->SetEnabled(on);
    }

    void HandleButton(Object* sender) {
        auto type = As<KTCFireStationTvButton>(sender)->type;
        if (type == KTCFireStationTvButton::Type::pause)
            StopMedia();
        else
            SetFullScreen(type == KTCFireStationTvButton::Type::fullscreen && !fullscreen);
    }

    void SetFullScreen(bool on) {
        bool wasFullscreen = fullscreen;
        fullscreen = on;
        if (overlay) overlay->gameObject->SetActive(on);
        if (on) {
            videoPlayer->ShowOver(Camera::Main());
            hidden = KTUserInterface::HideOthers(GetFrom<KTUserInterface>(overlay));
            return;
        }
        videoPlayer->ShowOn(normalScreenRender);
        if (wasFullscreen) KTUserInterface::Show(hidden);
    }

    void HandleBack() { SetFullScreen(false); }
    void HandleErrorReceived(const std::string& message) {
        LogInfo("Video player received error: " + message, this);
        StopMedia();
    }

    bool fullscreen = false;
    List<Ref<KTUserInterface>> hidden;
};
DESCRIBE(KTCFirestationYoutube, audioSource, normalScreenRender, fullscreenButton, pauseButton, videoPlayer, playButton,
         overlay)
    .NotSaved();

}  // namespace
