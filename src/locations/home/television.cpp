#include "behaviours/generic/beckon.h"
#include "behaviours/generic/frame_animation.h"
#include "behaviours/play/cassettes.h"
#include "core/game/rooms.h"
#include "engine/animate/animator.h"
#include "engine/draw/video.h"
#include "engine/object/kept.h"

namespace {

// Who wants to see something in an empty player needs one of these.
void BeckonWithDiscs(const Ref<KTSocket>& slot) {
    auto room = slot->Above<KTRoom>();
    if (!room) return;
    for (auto* disc : room->gameObject->AllBelow<KTEDisc>()) {
        auto thing = disc->Get<KTDraggableObject>();
        if (thing->ContainsSocketTag(slot->socketTag)) Beckon(thing->Sprites());
    }
}

// Shows the film of the disc that is put into it. A tap on the screen stops the film, and lets it go on.
class KTCHomeVideoPlayer : public KTBehaviour {
    COMPONENT(KTCHomeVideoPlayer, KTBehaviour)
    Ref<VideoPlayer> videoPlayer;
    Ref<AudioSource> audioSource;
    Ref<KTSocket> discSocket;
    Ref<KTClickableObject> screenClickable;
    Ref<Renderer> screen;
    Ref<SpriteRenderer> background;         // while nothing is on
    std::vector<Ref<VideoClip>> videoClip;  // by the number of a disc
    float delay = 0.1f;                     // seconds, until a new one starts

    void Start() override { SetScreen(false); }  // and not after a pause
    void WhenLoaded() override {
        if (!videoPlayer || !discSocket) return gameObject->SetActive(false);
        Listen(discSocket->OnReceivedObject, &Self::HandleReceivedObject);
        Listen(discSocket->OnRemovedObject, &Self::RemoveDisc);
        if (screenClickable) Listen(screenClickable->OnPointerDown, &Self::HandlePointerDown);
        videoPlayer->audioSource = audioSource;
        videoPlayer->ShowOn(screen);
        SetDisc(discSocket->Below<KTEDisc>());
    }
    void StopDisc() {
        CancelAllAfter();
        videoPlayer->Stop();
        SetScreen(false);
    }

  private:
    void HandleReceivedObject(Object*, KTDraggableObject* draggable) {
        SetDisc(draggable->Get<KTEDisc>());
        PlayDisc(delay);
    }
    void SetDisc(const Ref<KTEDisc>& inserted) {
        disc = inserted;
        bool isKnown = disc && disc->clipIndex >= 0 && disc->clipIndex < int(videoClip.size());
        videoPlayer->clip = isKnown ? videoClip[size_t(disc->clipIndex)] : nullptr;
    }
    void PlayDisc(float wait) {
        CancelAllAfter();
        After(wait, &Self::Play);
    }
    void Play() {
        if (!disc) return;
        SetScreen(true);
        videoPlayer->Play();
    }
    void RemoveDisc() {
        StopDisc();
        SetDisc(nullptr);
    }
    void HandlePointerDown() {
        if (!disc) return BeckonWithDiscs(discSocket);
        videoPlayer->IsPlaying() ? videoPlayer->Pause() : PlayDisc(0);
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
METHODS(KTCHomeVideoPlayer, StopDisc);

// The same with programmes that are drawn: each is a state of an animator, and a sound. It begins anew after a stop.
class KTCHomeVideoPlayer1 : public KTBehaviour {
    COMPONENT(KTCHomeVideoPlayer1, KTBehaviour)
    RComponent socket;
    Ref<Animator> videoPlayer;
    Ref<AudioSource> audioSource;
    Ref<KTClickableObject> screenClickable;
    std::vector<std::string> title;  // states, by the number of a disc
    std::vector<Ref<AudioClip>> sound;
    float delay = 0.1f;  // seconds, until a new one starts

    void WhenLoaded() override {
        auto discSocket = socket.GetTarget<KTSocket>();
        if (!videoPlayer || !discSocket) return;
        Listen(discSocket->OnReceivedObject, &Self::HandleReceivedObject);
        Listen(discSocket->OnRemovedObject, &Self::Stop);
        if (screenClickable) Listen(screenClickable->OnPointerDown, &Self::HandlePointerDown);
        if (!isPlaying) Stop();
    }

  private:
    void HandleReceivedObject(Object*, KTDraggableObject* draggable) {
        if (!draggable->Get<KTEDisc>()) return;
        CancelAllAfter();
        After(delay, &Self::Play);
    }
    void HandlePointerDown() { isPlaying ? Stop() : Play(); }
    void Play() {
        auto slot = socket.GetTarget<KTSocket>();
        auto disc = slot->Below<KTEDisc>();
        if (!disc) return BeckonWithDiscs(slot);
        auto number = size_t(disc ? disc->clipIndex : -1);
        if (number >= title.size() || number >= sound.size()) return;
        isPlaying = true;
        videoPlayer->Get<SpriteRenderer>()->SetEnabled(true);
        videoPlayer->Play(title[number]);
        audioSource->clip = sound[number];
        audioSource->Play();
    }
    void Stop() {
        isPlaying = false;
        CancelAllAfter();
        videoPlayer->Get<SpriteRenderer>()->SetEnabled(false);
        videoPlayer->Play("default");
        audioSource->Stop();
    }
    bool isPlaying = false;
};
DESCRIBE_WITH_KEPT(KTCHomeVideoPlayer1, socket, videoPlayer, audioSource, screenClickable,
                   KEPT(Ref<SpriteRenderer>, background), title, sound, delay)
.NotSaved();

// The sound of a television, which its pictures start and stop.
class KTCHomeTv : public KTBehaviour {
    COMPONENT(KTCHomeTv, KTBehaviour)
    Ref<AudioSource> audioo;
    void Play() { audioo->Play(); }
    void Stop() { audioo->Stop(); }
};
DESCRIBE(KTCHomeTv, audioo)
.NotSaved();
METHODS(KTCHomeTv, Play, Stop);

// The cradle of a wall phone, whose screen is awake while the receiver is off.
class KTCHomeWallPhoneScreen : public KTBehaviour {
    COMPONENT(KTCHomeWallPhoneScreen, KTBehaviour)
    RGameObject rPhoneScreenAnimation;

    void Start() override {
        auto phoneSocket = Get<KTSocket>();
        if (!phoneSocket) return;
        Listen(phoneSocket->OnReceivedObject, &Self::StopAnimation);
        Listen(phoneSocket->OnRemovedObject, &Self::PlayAnimation);
        phoneSocket->Below<KTDraggableObject>() ? StopAnimation() : PlayAnimation();
    }

  private:
    void PlayAnimation() {
        if (!Screen()) return;
        Screen()->SetActive(true);
        Screen()->PlayTheAnimation();
    }
    void StopAnimation() {
        if (!Screen()) return;
        Screen()->StopAnimation();
        Screen()->ResetAnimation();
        Screen()->SetActive(false);
    }
    Ref<KTEObjectAnimation> Screen() const {
        return rPhoneScreenAnimation.IsAssigned() ? rPhoneScreenAnimation.Target()->Get<KTEObjectAnimation>() : nullptr;
    }
};
DESCRIBE(KTCHomeWallPhoneScreen, rPhoneScreenAnimation);

}  // namespace
