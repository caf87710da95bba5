/*
 * Runs the television's film and the music player. A press on the play button reaches the
 * television through onPlay, after an optional animation, and PlayMedia then swaps that button for
 * the two film buttons. The end of the film, an error, the pause button, a save and leaving the
 * room lead to StopMedia, which puts everything back to rest. The music player works apart from
 * this: its handlers change isOn or index, and Show brings sound, lamps, loudspeakers and bars in
 * line with isOn.
 */
#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/effect.h"
#include "core/game/debug_log.h"
#include "core/game/user_interface.h"
#include "core/objects/touch_lock.h"
#include "engine/animate/animator.h"
#include "engine/draw/video.h"
#include "engine/math/random.h"
#include "engine/object/kept.h"
#include "engine/ui/canvas.h"
#include "engine/ui/selectable.h"

namespace {

class KTCFirestationYoutube;

// A button of the television, shown while the film runs.
class KTCFireStationTvButton : public KTInteractive {
    COMPONENT(KTCFireStationTvButton, KTInteractive)
    enum class Type { close, fullscreen, pause };
    Type type{};
    Delegate onPressed;

    // Passes the button itself, so that one handler can serve several buttons and tell them apart
    // by type.
    void OnPointerDown(Object*, Vector2) override { onPressed(this); }
};
DESCRIBE(KTCFireStationTvButton, type)
.NotSaved();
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

    // The television calls this with false when the film starts and with true when it stops.
    void Show(bool on) {
        // A film start may still be waiting behind the animation. Without this, leaving the room
        // in those three seconds would start the film after the player has gone.
        CancelAfter(&Self::Play);
        playButton->gameObject->SetActive(on);
        if (anim) anim->gameObject->SetActive(false);
    }

  private:
    void HandlePress() {
        // Has to come first, because Show also hides the animation and cancels a waiting Play,
        // which the lines below set up anew.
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
DESCRIBE_WITH_KEPT(KTCFirestationPlayVideo, KEPT(std::string, url), anim, playButton)
.NotSaved();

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

    // Without a video player nothing is connected, and RoomShown and BeforeSave test videoPlayer
    // for that reason. The last step, StopMedia, gives the resting state: play button shown, film
    // buttons hidden, screen off.
    void Start() override {
        videoPlayer = Below<VideoPlayer>();
        if (!videoPlayer) {
            KTCDebugLogDisplayer::OwnPrinter("NO VIDEOPLAYER (prepare)", this);
            return;
        }
        videoPlayer->audioSource = audioSource;
        Listen(videoPlayer->onError, &Self::HandleErrorReceived);
        Listen(videoPlayer->onEnd, &Self::StopMedia);
        Listen(playButton->onPlay, &Self::PlayMedia);
        for (auto& button : {fullscreenButton, pauseButton}) Listen(button->onPressed, &Self::HandleButton);
        // The search includes inactive objects, because the overlay is switched off whenever the
        // film isn't large.
        if (auto back = overlay ? overlay->Below<Button>(Inactive::Include) : nullptr)
            Listen(back->onClick, &Self::HandleBack);
        StopMedia();
    }

    void RoomShown(bool shown) override {
        if (!shown && videoPlayer) StopMedia();
    }

    // A save ends the film, so the interfaces hidden by the large view are back by then.
    void BeforeSave() override {
        if (videoPlayer) StopMedia();
    }

  private:
    void PlayMedia() {
        ShowScreen(true);
        videoPlayer->Play();
    }

    // Leaves the large view first, while the film can still be handed back to the screen in the
    // room, and then switches that screen off. It may be called when nothing plays, as Start does.
    void StopMedia() {
        SetFullScreen(false);
        videoPlayer->Stop();
        ShowScreen(false);
    }

    void ShowScreen(bool on) {
        // Show also cancels a start that is still waiting, so stopping works during the animation
        // too.
        playButton->Show(!on);
        for (auto& button : {fullscreenButton, pauseButton}) button->SetActive(on);
        if (normalScreenRender) normalScreenRender->SetEnabled(on);
    }

    // Pause ends the film and brings back the play button. The fullscreen button toggles: if the
    // film is already large, true && !true gives false and it becomes small. Close gives false in
    // either state.
    void HandleButton(Object* sender) {
        auto type = As<KTCFireStationTvButton>(sender)->type;
        if (type == KTCFireStationTvButton::Type::pause)
            StopMedia();
        else
            SetFullScreen(type == KTCFireStationTvButton::Type::fullscreen && !fullscreen);
    }

    void SetFullScreen(bool on) {
        // The former state is needed because StopMedia asks for the small view even when the film
        // is small already. Interfaces are shown again only on a real change from large to small.
        bool was = std::exchange(fullscreen, on);
        on ? videoPlayer->ShowOver(Camera::Main()) : videoPlayer->ShowOn(normalScreenRender);
        if (overlay) overlay->gameObject->SetActive(on);
        // The list is kept for the way back. HandleButton asks for the large view only while the
        // film is small, so a second call can't replace the list with one that lacks the
        // interfaces already hidden.
        if (on) hidden = KTUserInterface::HideOthers(GetFrom<KTUserInterface>(overlay));
        if (was && !on) KTUserInterface::Show(hidden);
    }

    void HandleBack() { SetFullScreen(false); }
    void HandleErrorReceived(VideoPlayer*, const std::string& message) {
        KTCDebugLogDisplayer::OwnPrinter("Video player received error: " + message, this);
        StopMedia();
    }

    bool fullscreen = false;
    std::vector<Ref<KTUserInterface>> hidden;
};
DESCRIBE(KTCFirestationYoutube, audioSource, normalScreenRender, fullscreenButton, pauseButton, videoPlayer, playButton,
         overlay)
.NotSaved();

// The music player, with lamps, dancing loudspeakers and the bars of an equalizer. SwitchButton changes the music:
// a tap on its left half plays the next piece, and a tap on its right half plays the piece before.
class KTCFireStationMusicPlayer : public KTBehaviour {
    COMPONENT(KTCFireStationMusicPlayer, KTBehaviour)
    RComponent SwitchButton, PlayButton;
    RGameObject indicators;  // with two lamps: on and off
    bool isOn = true;
    std::vector<Ref<AudioClip>> musicList;
    std::vector<RComponent> speakers;
    std::vector<float> heightList;  // of the bars; the first one is at rest
    std::vector<RGameObject> equalizerSprites;
    Effect particleInstantiate, particleInstantiate2;

    void WhenLoaded() override {
        // If this runs again, the sound is kept, and with it the piece that was chosen. The first
        // piece matches the starting index of 0.
        if (!music && !musicList.empty()) music = LoopSound(musicList[0]);
        if (auto next = SwitchButton.GetTarget<KTClickableObject>()) Listen(next->OnPointerDown, &Self::HandleSwitch);
        if (auto play = PlayButton.GetTarget<KTClickableObject>()) Listen(play->OnPointerDown, &Self::HandlePlay);
        Show();
    }

  private:
    void HandlePlay() {
        isOn = !isOn;
        Show();
    }

    void HandleSwitch(Object* sender, Vector2 position) {
        // With no music, the remainder below would divide by zero.
        if (musicList.empty()) return;
        bool isNext = position.x < As<Component>(sender)->transform->Position().x;
        // Adding size - 1 goes one step back without dropping below zero, which an unsigned index
        // can't do. With 4 pieces, back from 0 is (0 + 3) % 4 = 3, and next from 3 is (3 + 1) % 4
        // = 0.
        index = (index + (isNext ? 1 : musicList.size() - 1)) % musicList.size();
        music.SetClip(musicList[index]);
        // While the player is off, the new piece is just set, and it is heard after the next press
        // on PlayButton.
        if (isOn) music.Play();
    }

    void Show() {
        music.SetPlaying(isOn);
        for (auto& one : speakers) {
            auto speaker = one.GetTarget<KTEObjectAnimation>();
            // Loudspeakers already in the right state are left alone, so their animation doesn't
            // start over.
            if (!speaker || speaker->isPlaying == isOn) continue;
            isOn ? speaker->PlayTheAnimation() : speaker->StopAnimation();
            if (!isOn) speaker->ResetAnimation();
        }
        auto play = PlayButton.GetTarget<KTClickableObject>();
        // The flag serves as the number of the child: PlayButton shows child 1 while the music is
        // on. The indicators are the other way round, with the lamp for "on" as child 0.
        if (play) ShowOnlyChild(play->transform, isOn);
        if (indicators.Target()) ShowOnlyChild(indicators.Target()->transform, !isOn);
        particleInstantiate.PlayOrStop(isOn);
        particleInstantiate2.PlayOrStop(isOn);
        // Show can run while the bars already dance. Without this stop, a second loop would run
        // beside the first.
        StopAllRoutines();
        if (isOn) StartRoutine(EqualizerAnimation());
        if (!isOn) SetBars(false);
    }

    void SetBars(bool dance) {
        for (auto& bar : equalizerSprites) {
            if (!bar.Target() || heightList.empty()) continue;
            // Dancing bars draw their heights separately, and the resting height is among those
            // they can draw.
            float height = heightList[dance ? size_t(Random::Below(int(heightList.size()))) : 0];
            bar.Target()->transform->SetLocalPosition({bar.Target()->transform->LocalPosition().x, height, 0});
        }
    }

    // Has no end of its own; it runs until Show stops the routines.
    Routine EqualizerAnimation() {
        while (true) {
            SetBars(true);
            co_await Seconds(0.4f);
        }
    }

    size_t index = 0;
    OwnSound music;
};
DESCRIBE_WITH_KEPT(KTCFireStationMusicPlayer, SwitchButton, PlayButton, indicators, isOn, musicList, speakers,
                   heightList, equalizerSprites, particleInstantiate, particleInstantiate2,
                   KEPT(Ref<ParticleSystem>, particle), KEPT(Ref<ParticleSystem>, particle2));

}  // namespace
