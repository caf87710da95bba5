/*
 * Runs a film on a television in a room, small or over the whole view. Buttons just report presses
 * through delegates; KTCFirestationYoutube listens and decides. A start goes from the play
 * button's onPlay to PlayMedia and SetPlaying, which swaps the play button for the buttons of the
 * running film, while the ways to end it meet in StopMedia. ShowLarge handles the size apart from
 * that and keeps the fullscreen flag in step with the list of hidden interfaces. Start finds
 * buttons and player first, then calls StopMedia to reach the idle state.
 */
#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/fill_parent.h"
#include "core/basics/user_interface.h"
#include "engine/animate/animator.h"
#include "engine/device/device.h"
#include "engine/device/touch.h"
#include "engine/draw/video.h"
#include "engine/object/unused_fields.h"
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"
#include "engine/ui/selectable.h"

// The television of the crew.
namespace {

// A button of the television, shown while the film runs.
class KTCFireStationTvButton : public KTInteractive {
    COMPONENT(KTCFireStationTvButton, KTInteractive)
    enum class Type { close, fullscreen, pause };
    // Without a set value this is close, the first enumerator, so such a button just leaves the
    // large view.
    Type type{};
    Delegate onPressed;

    void OnPointerDown(Vector2) override { onPressed(this); }
};
DESCRIBE(KTCFireStationTvButton, type).NotSaved();
EVENTS(KTCFireStationTvButton, onPressed);

// The button that starts the film. If it has an animation, the film begins three seconds after it. The last picture of
// the animation stays.
class KTCFirestationPlayVideo : public KTBehaviour {
    COMPONENT(KTCFirestationPlayVideo, KTBehaviour)
    Ref<Animator> anim;
    Ref<KTClickableObject> playButton;
    Delegate onPlay;

    void Start() override {
        SetShown(anim, false);
        if (playButton) Listen(playButton->OnPointerDown, &Self::HandlePress);
    }

    void Show(bool on) {
        // Drops a start that still waits in After. Otherwise a film stopped during the three
        // seconds, for instance because the player left the room, would begin anyway.
        CancelAfter(&Self::Play);
        if (playButton) {
            playButton->SetActive(on);
            playButton->SetCollider(on);
        }
        if (auto icon = Within<SpriteRenderer>(Inactive::Include)) icon->SetEnabled(on);
    }

  private:
    void HandlePress() {
        if (!anim) {
            Play();
            return;
        }
        // No second press can come during the wait. Show(true) makes the button touchable again
        // when the film is stopped.
        playButton->SetCollider(false);
        constexpr int kInFront = 10000;  // of the television
        if (auto group = anim->Get<SortingGroup>()) group->SetSortingOrder(kInFront);
        anim->gameObject->SetActive(true);
        anim->Play("Play");
        After(3, &Self::Play);
    }

    void Play() { onPlay(this); }
};
DESCRIBE_WITH_UNUSED(KTCFirestationPlayVideo, UNUSED_FIELD(std::string, url), anim, playButton)
    .NotSaved()
    .Ignores({"isStarting"});
EVENTS(KTCFirestationPlayVideo, onPlay);

// The television of the crew. Its film is shown on the television in the room, or over the whole view. The film stops
// when the player leaves the room. Without a playButton, any play button and all television buttons of the town belong
// to this television.
class KTCFirestationYoutube : public KTBehaviour {
    COMPONENT(KTCFirestationYoutube, KTBehaviour)
    Ref<AudioSource> audioSource;
    Ref<Renderer> normalScreenRender;
    Ref<KTCFireStationTvButton> fullscreenButton, pauseButton;
    Ref<VideoPlayer> videoPlayer;
    Ref<KTCFirestationPlayVideo> playButton;
    std::string videoName;           // the film, if the player has none
    Ref<RawImage> fullscreenRender;  // shows the large film in its RenderTexture; its parent is shown meanwhile
    Ref<Canvas> overlay;             // over the large film, with a button that closes it

    void Start() override {
        // Must come before the next line, as it may be what fills in playButton.
        FindButtons();
        if (playButton) Listen(playButton->onPlay, &Self::PlayMedia);
        Listen(Device::onFocus, &Self::HandleFocus);
        videoPlayer = Within<VideoPlayer>();
        if (videoPlayer)
            PreparePlayer();
        else
            LogWarning("NO VIDEOPLAYER (prepare)", this);
        if (auto back = overlay ? overlay->Within<Button>(Inactive::Include) : nullptr)
            Listen(back->onClick, &Self::RestoreScreen);
        // Comes last, because it needs the player and the buttons found above.
        StopMedia();
    }

    void OnRoomShownOrHidden(bool shown) override {
        if (!shown) StopMedia();
    }

    void BeforeSave() override { StopMedia(); }

    void Update() override {
        // In the large view the back key ends the film altogether instead of returning to the
        // small picture.
        if (fullscreen && Input::BackPressed()) StopMedia();
    }

    void Play() { PlayMedia(); }
    void PlayMedia() {
        if (!videoPlayer) {
            LogWarning("NO VIDEOPLAYER (play)", this);
            return;
        }
        SetPlaying(true);
        videoPlayer->Play();
    }

    void SetFullScreen() { ShowLarge(true); }
    void RestoreScreen() { ShowLarge(false); }
    // Can also be called when nothing plays. SetPlaying runs even without a player, so the play
    // button comes back in either case, and a start that is still waiting is cancelled.
    void StopMedia() {
        if (videoPlayer) {
            RestoreScreen();
            videoPlayer->Stop();
        }
        SetPlaying(false);
    }

  private:
    void PreparePlayer() {
        if (!videoName.empty()) videoPlayer->clip = Assets::Load<VideoClip>(videoName);
        videoPlayer->audioSource = audioSource;
        Listen(videoPlayer->onError, &Self::HandleErrorReceived);
        if (!videoPlayer->loop) Listen(videoPlayer->onEnd, &Self::StopMedia);
    }

    void HandleFocus(bool gained) {
        if (!gained) StopMedia();
    }

    void FindButtons() {
        for (auto& button : {fullscreenButton, pauseButton})
            if (button) Listen(button->onPressed, &Self::HandleButton);
        // With its own playButton the television hears just the two buttons above. Otherwise it
        // takes one play button and listens to the television buttons found anywhere, inactive
        // ones included.
        if (playButton) return;
        playButton = GameObject::FindAny<KTCFirestationPlayVideo>(Inactive::Include);
        for (auto* button : GameObject::FindAll<KTCFireStationTvButton>(Inactive::Include))
            Listen(button->onPressed, &Self::HandleButton);
    }

    void SetPlaying(bool on) {
        if (playButton) playButton->Show(!on);
        for (auto& button : {fullscreenButton, pauseButton}) SetShown(button, on);
        if (normalScreenRender) normalScreenRender->SetEnabled(on);
    }

    // The fullscreen button is a toggle: while fullscreen is false it asks for the large view,
    // while it is true for the small one. A close button gives false whatever the state.
    void HandleButton(Object* sender) {
        auto type = As<KTCFireStationTvButton>(sender)->type;
        if (type == KTCFireStationTvButton::Type::pause)
            StopMedia();
        else
            ShowLarge(type == KTCFireStationTvButton::Type::fullscreen && !fullscreen);
    }

    void ShowLarge(bool on) {
        bool wasFullscreen = fullscreen;
        fullscreen = on;
        SetShown(overlay, on);
        Ref<Transform> frame = fullscreenRender ? fullscreenRender->transform->Parent() : nullptr;
        SetShown(frame, on);
        if (on) {
            FillParent(fullscreenRender);
            // With a RenderTexture the film is drawn into fullscreenRender; without one it is laid
            // over the view of the main camera.
            auto texture = fullscreenRender ? As<RenderTexture>(fullscreenRender->GetTexture()) : nullptr;
            if (texture)
                videoPlayer->ShowIn(texture);
            else
                videoPlayer->ShowOver(Camera::Main());
            // The list in hidden is kept for the way back. The interface that stays is taken from
            // the overlay, or else looked for above fullscreenRender.
            KTUserInterface::HideOthers(
                hidden, overlay ? GetFrom<KTUserInterface>(overlay) : GetAbove<KTUserInterface>(fullscreenRender));
            return;
        }
        videoPlayer->ShowOn(normalScreenRender);
        // StopMedia comes here also when the picture was small, as in Start. Nothing was hidden
        // then, so there is nothing to bring back.
        if (wasFullscreen) KTUserInterface::Show(hidden);
    }

    void HandleErrorReceived(const std::string& message) {
        LogInfo("Video player received error: " + message, this);
        StopMedia();
    }

    bool fullscreen = false;
    List<Ref<KTUserInterface>> hidden;
};
DESCRIBE(KTCFirestationYoutube, audioSource, normalScreenRender, fullscreenButton, pauseButton, videoPlayer, playButton,
         videoName, fullscreenRender, overlay)
    .NotSaved();
METHODS(KTCFirestationYoutube, Play, PlayMedia, StopMedia, SetFullScreen, RestoreScreen);

}  // namespace
