#include "behaviours/animation/run_animation.h"
#include "behaviours/play/disc.h"
#include "behaviours/toolkit/beckon.h"
#include "behaviours/toolkit/effect.h"
#include "core/game/rooms.h"
#include "engine/animate/animator.h"
#include "engine/draw/video.h"
#include "engine/object/unused_fields.h"

namespace {

// After a tap on a video player without a disc: the fitting discs in the room grow for a moment, so that they are seen.
void BeckonWithDiscs(const Ref<KTSocket>& slot) {
    auto room = slot->Above<KTRoom>();
    if (!room) return;
    for (auto* disc : room->gameObject->AllWithin<KTEDisc>()) {
        auto thing = disc->Get<KTDraggableObject>();
        if (thing->ContainsSocketTag(slot->socketTag)) Beckon(thing->Sprites());
    }
}

// A video player. It shows the film of the disc that is put into it. A tap on the screen pauses or continues the film.
class KTCHomeVideoPlayer : public KTBehaviour {
    COMPONENT(KTCHomeVideoPlayer, KTBehaviour)
    Ref<VideoPlayer> videoPlayer;
    Ref<AudioSource> audioSource;
    Ref<KTSocket> discSocket;
    Ref<KTClickableObject> screenClickable;
    Ref<Renderer> screen;
    Ref<SpriteRenderer> background;  // seen while no film is shown
    List<Ref<VideoClip>> videoClip;  // by the clipIndex of a disc
    float delay = 0.1f;              // seconds until the film of a new disc starts

    void Start() override { SetScreen(false); }  // not in WhenLoaded: a film goes on after a pause
    void WhenLoaded() override {
        if (!videoPlayer || !discSocket) {
            gameObject->SetActive(false);
            return;
        }
        Listen(discSocket->OnReceivedObject, &Self::HandleReceivedObject);
        Listen(discSocket->OnRemovedObject, &Self::RemoveDisc);
        if (screenClickable) Listen(screenClickable->OnPointerDown, &Self::HandlePointerDown);
        videoPlayer->audioSource = audioSource;
        videoPlayer->ShowOn(screen);
        auto preset = videoPlayer->clip;
        SetDisc(discSocket->Within<KTEDisc>());
        if (!videoPlayer->clip) videoPlayer->clip = preset;  // of a disc that was here from the start
    }

    void PlayDisc(float wait) {  // seconds; below 0: the usual delay
        CancelAllAfter();
        After(wait < 0 ? delay : wait, &Self::Play);
    }

    void PauseDisc() { videoPlayer->Pause(); }
    void StopDisc() {
        CancelAllAfter();
        videoPlayer->Stop();
        SetScreen(false);
    }

  private:
    void HandleReceivedObject(KTDraggableObject* thing) {
        SetDisc(thing->Get<KTEDisc>());
        PlayDisc(delay);
    }

    void SetDisc(const Ref<KTEDisc>& inserted) {
        disc = inserted;
        bool isKnown = disc && disc->clipIndex >= 0 && disc->clipIndex < int(videoClip.size());
        videoPlayer->clip = isKnown ? videoClip[disc->clipIndex] : nullptr;
    }

    void Play() {
        if (!disc) return;
        SetScreen(true);
        videoPlayer->SetEnabled(true);
        videoPlayer->Play();
    }

    void RemoveDisc() {
        StopDisc();
        videoPlayer->SetEnabled(false);
        SetDisc(nullptr);
    }

    void HandlePointerDown() {
        if (!disc)
            BeckonWithDiscs(discSocket);
        else if (videoPlayer->IsPlaying())
            PauseDisc();
        else
            PlayDisc(0);
    }

    void SetScreen(bool on) {
        if (background) background->SetEnabled(!on);
        if (screen) screen->SetEnabled(on);
    }

    Ref<KTEDisc> disc;
};
DESCRIBE(KTCHomeVideoPlayer, videoPlayer, audioSource, discSocket, screenClickable, screen, background, videoClip,
         delay)
    .NotSaved();
METHODS(KTCHomeVideoPlayer, PlayDisc, PauseDisc, StopDisc);

// A video player for drawn films: each film is a state of an animator and a sound. After a stop it begins again.
class KTCHomeVideoPlayer1 : public KTBehaviour {
    COMPONENT(KTCHomeVideoPlayer1, KTBehaviour)
    RComponent socket;
    Ref<Animator> videoPlayer;
    Ref<AudioSource> audioSource;
    Ref<KTClickableObject> screenClickable;
    List<std::string> title;  // the films' states, by the clipIndex of a disc
    List<Ref<AudioClip>> sound;
    float delay = 0.1f;  // seconds until the film of a new disc starts

    void WhenLoaded() override {
        auto discSocket = socket.GetTarget<KTSocket>();
        if (!videoPlayer || !discSocket) return;
        Listen(discSocket->OnReceivedObject, &Self::HandleReceivedObject);
        Listen(discSocket->OnRemovedObject, &Self::Stop);
        if (screenClickable) Listen(screenClickable->OnPointerDown, &Self::HandlePointerDown);
        if (!isPlaying) Stop();
    }

    void Play() {
        auto slot = socket.GetTarget<KTSocket>();
        auto disc = slot->Within<KTEDisc>();
        if (!disc) {
            BeckonWithDiscs(slot);
            return;
        }
        auto number = size_t(disc->clipIndex);
        if (number >= title.size() || number >= sound.size()) return;
        isPlaying = true;
        videoPlayer->Get<SpriteRenderer>()->SetEnabled(true);
        videoPlayer->Play(title[number]);
        if (audioSource) audioSource->clip = sound[number];
        PlayOrStop(audioSource, true);
    }

    void Stop() {
        isPlaying = false;
        CancelAllAfter();
        videoPlayer->Get<SpriteRenderer>()->SetEnabled(false);
        videoPlayer->Play("default");
        PlayOrStop(audioSource, false);
    }

    void Remove() { Stop(); }  // as when the disc is taken out

  private:
    void HandleReceivedObject(KTDraggableObject* thing) {
        if (!thing->Get<KTEDisc>()) return;
        CancelAllAfter();
        After(delay, &Self::Play);
    }

    void HandlePointerDown() {
        if (isPlaying)
            Stop();
        else
            Play();
    }

    bool isPlaying = false;
};
DESCRIBE_WITH_UNUSED(KTCHomeVideoPlayer1, socket, videoPlayer, audioSource, screenClickable,
                     UNUSED_FIELD(Ref<SpriteRenderer>, background), title, sound, delay)
    .NotSaved();
METHODS(KTCHomeVideoPlayer1, Play, Stop, Remove);

// The sound of a television. The animation of the television starts and stops it.
class KTCHomeTv : public KTBehaviour {
    COMPONENT(KTCHomeTv, KTBehaviour)
    Ref<AudioSource> audioo;
    void Play() { audioo->Play(); }
    void Stop() { audioo->Stop(); }
};
DESCRIBE(KTCHomeTv, audioo).NotSaved();
METHODS(KTCHomeTv, Play, Stop);

// The holder of a wall phone's receiver. While the receiver isn't in it, the phone's screen is on.
class KTCHomeWallPhoneScreen : public KTBehaviour {
    COMPONENT(KTCHomeWallPhoneScreen, KTBehaviour)
    RGameObject rPhoneScreenAnimation;

    void Start() override {
        auto phoneSocket = Get<KTSocket>();
        if (!phoneSocket) return;
        Listen(phoneSocket->OnReceivedObject, &Self::StopAnimation);
        Listen(phoneSocket->OnRemovedObject, &Self::PlayAnimation);
        SwitchScreen(!phoneSocket->Within<KTDraggableObject>());
    }

    void PlayAnimation() { SwitchScreen(true); }
    void StopAnimation() { SwitchScreen(false); }

  private:
    void SwitchScreen(bool on) {
        auto screen = GetFrom<KTEObjectAnimation>(rPhoneScreenAnimation.Target());
        if (!screen) return;
        screen->SetActive(on);
        RunOrReset(screen, on);
    }
};
DESCRIBE(KTCHomeWallPhoneScreen, rPhoneScreenAnimation);
METHODS(KTCHomeWallPhoneScreen, PlayAnimation, StopAnimation);

}  // namespace
