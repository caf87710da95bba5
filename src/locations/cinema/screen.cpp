#include "behaviours/toolkit/fill_parent.h"
#include "behaviours/toolkit/free_place.h"
#include "behaviours/toolkit/make_touchable.h"
#include "core/basics/touch_lock.h"
#include "core/basics/user_interface.h"
#include "core/objects/camera_manager.h"
#include "core/objects/spawners.h"
#include "core/script.h"
#include "engine/animate/animator.h"
#include "engine/device/device.h"
#include "engine/draw/video.h"
#include "engine/object/unused_fields.h"
#include "engine/particles/particle_system.h"
#include "engine/ui/graphic.h"

// The big screen with its buttons, and the machine in the lobby where a film is chosen.
namespace {

// A cannon of confetti. A finger fires it, and so does the end of a film.
class KTCCinemaConfettiMachine : public KTInteractive {
    COMPONENT(KTCCinemaConfettiMachine, KTInteractive)
    Ref<AudioClip> confettiSound;
    Ref<Transform> hereToInstantiateThePS;
    Ref<GameObject> particleTemplate;
    Vector3 startRotation;

    void Start() override {
        if (!particleTemplate || !hereToInstantiateThePS) return;
        auto* made = Instantiate(particleTemplate, hereToInstantiateThePS);
        made->hideFlags |= GameObject::DontSave;
        made->transform->SetLocalPosition({});
        particleSys = made->Within<ParticleSystem>();
        if (!particleSys) return;
        particleSys->transform->SetLocalPosition({});
        particleSys->transform->SetLocalEuler(startRotation);
        particleSys->SetSortingLayer("S_INTERACTIVE");
        particleSys->Stop();
    }

    void OnPointerDown(Vector2) override { StartConfetti(); }
    void StartConfetti() {
        if (particleSys) particleSys->Play();
        PlaySoundHere(confettiSound);
        LockFor(kSeconds);
        Postpone(kSeconds, &Self::StopParticle);
    }

    void StopParticle() {
        if (particleSys) particleSys->Stop();
        MakeTouchable(this);
    }

  private:
    static constexpr float kSeconds = 2;
    Ref<ParticleSystem> particleSys;
};
DESCRIBE(KTCCinemaConfettiMachine, confettiSound, hereToInstantiateThePS, particleTemplate, startRotation)
    .NotSaved()
    .Ignores({"rotateLeft"});
METHODS(KTCCinemaConfettiMachine, StartConfetti, StopParticle);

class KTCCinemaTvButton;

// The big play button, and the intro between the tap and the film.
class KTCCinemaPlayVideo : public MonoSingleton<KTCCinemaPlayVideo> {
    COMPONENT(KTCCinemaPlayVideo, MonoSingleton<KTCCinemaPlayVideo>)
    Ref<Animator> anim;  // its state "Play" takes three seconds
    Ref<KTClickableObject> playButton;
    bool isStarting = false;  // from the first tap until the film is back at its start

    void Start() override {
        if (playButton) Listen(playButton->OnPointerDown, &Self::HandleTap);
        HideIntro();
    }

    bool HasBegun() const { return isStarting; }  // then a tap lets the film go on

    enum class Film { AtStart, Paused };
    void Show(Film film) {
        if (film == Film::AtStart) isStarting = false;
        HideIntro();
        if (playButton) {
            playButton->SetActive(true);
            playButton->SetCollider(true);
        }
        SetCoverVisible(film == Film::AtStart);
    }

    void Hide() {
        SetShown(playButton, false);
        SetCoverVisible(false);
        HideIntro();
    }

  private:
    void SetCoverVisible(bool on) {
        if (auto cover = Within<SpriteRenderer>()) cover->SetEnabled(on);
    }

    void HideIntro() {
        CancelAfter(&Self::Play);
        SetShown(anim, false);
    }

    void HandleTap();
    void Play();
};
DESCRIBE(KTCCinemaPlayVideo, anim, playButton).NotSaved().Ignores({"url", "control", "scale", "isStarting"});

// The cinema's one player. Films are data assets, and known by their names.
class KTCCinemaYouTubeController : public MonoSingleton<KTCCinemaYouTubeController> {
    COMPONENT(KTCCinemaYouTubeController, MonoSingleton<KTCCinemaYouTubeController>)
    Ref<RawImage> fullscreenRender;    // its parent covers the whole screen
    bool keepsSize = false;            // the large film is as large as content has it; false: it fills that parent
    Ref<Renderer> normalScreenRender;  // a picture or a mesh
    Ref<KTCCinemaTvButton> fullscreenButton, pauseButton;
    std::string videoID, videoName;  // videoID, an address, is only kept
    RComponent cf1, cf2;             // confetti for the end
    Ref<SpriteRenderer> thumbnail;   // while no film runs
    List<Ref<Sprite>> thumbnails;
    Ref<Animator> anim;  // hidden as soon as the film runs

    void Start() override {
        Listen(Player()->onEnd, &Self::OnVideoEnd);
        Listen(Player()->onError, &Self::HandleErrorReceived);
        Listen(Device::onFocus, &Self::HandleFocus);
        picture = RenderTexture::Create(1280, 720);
        if (fullscreenRender) fullscreenRender->SetTexture(picture);
        SetFullScreen(false);
        SetControlsVisible(false);
    }

    void Update() override {
        if (fullscreen && Input::BackPressed()) EndFilm();
    }

    void OnRoomShownOrHidden(bool shown) override {
        auto start = KTCCinemaPlayVideo::Instance();
        if (!shown && start && start->HasBegun()) PauseMedia();  // also a film that is about to begin
    }

    // Brings the chosen film to its beginning, ready for a tap.
    void ChooseFilm(const std::string& name, const std::string& address, int number) {
        videoName = name;
        videoID = address;
        Player()->Stop();
        ResetFilm();
        if (!thumbnail || number < 0 || number >= int(thumbnails.size())) return;
        thumbnail->SetSprite(thumbnails[number]);
        thumbnail->SetEnabled(true);
    }

    void PrepareMedia() {
        Player()->clip = nullptr;  // one film at a time is in memory
        Player()->clip = Assets::Load<VideoClip>(videoName);
    }

    void Play() {
        if (Device::MemorySizeMB() < kMemoryNeeded) {
            ResetFilm();
            return;
        }
        SetControlsVisible(true);
        Player()->SetPosition(0);
        Player()->Play();
    }

    void ResumeMedia() {
        SetControlsVisible(true);
        Player()->Play();
    }

    void PauseMedia() {
        Player()->Pause();
        SetControlsVisible(false);
        SetFullScreen(false);
        KTCCinemaPlayVideo::Instance()->Show(KTCCinemaPlayVideo::Film::Paused);
    }

    void StopMedia() {
        if (thumbnail) thumbnail->SetEnabled(true);
        Player()->Stop();
    }

    void MediaChanged() {  // ends the film as if it was over
        Player()->Stop();
        OnVideoEnd();
    }

    void PlayApp() {}  // content may call it; there is nothing to do
    void FullScreen(bool on) { SetFullScreen(on); }
    void SetFullScreen(bool on) {
        fullscreen = on;
        if (fullscreenRender) fullscreenRender->transform->Parent()->gameObject->SetActive(on);
        if (on) {
            if (!keepsSize) FillParent(fullscreenRender);
            Player()->ShowIn(picture);
            KTUserInterface::HideOthers(hiddenInterfaces, GetAbove<KTUserInterface>(fullscreenRender).get());
        } else {
            Player()->ShowOn(normalScreenRender);
            KTUserInterface::Show(hiddenInterfaces);
        }
    }

  private:
    static constexpr int kMemoryNeeded = 600;  // megabytes

    Ref<VideoPlayer> Player() const { return Within<VideoPlayer>(Inactive::Include); }
    void SetControlsVisible(bool playing);
    void ResetFilm() {
        SetControlsVisible(false);
        SetFullScreen(false);
        KTCCinemaPlayVideo::Instance()->Show(KTCCinemaPlayVideo::Film::AtStart);
    }

    void OnVideoEnd() {
        ResetFilm();
        for (auto* confetti : {&cf1, &cf2})
            if (auto machine = confetti->GetTarget<KTCCinemaConfettiMachine>()) machine->StartConfetti();
    }

    void HandleErrorReceived(const std::string& message) {
        LogInfo("Video player received error: " + message);
        ResetFilm();
    }

    void HandleFocus(bool hasFocus) {
        if (!hasFocus) EndFilm();
    }

    void EndFilm() {  // the next tap begins it anew
        if (!KTCCinemaPlayVideo::Instance()->HasBegun()) return;
        Player()->Stop();
        ResetFilm();
    }

    bool fullscreen = false;
    Ref<RenderTexture> picture;
    List<Ref<KTUserInterface>> hiddenInterfaces;
};
DESCRIBE(KTCCinemaYouTubeController, fullscreenRender, keepsSize, normalScreenRender, fullscreenButton, pauseButton,
         videoID, videoName, cf1, cf2, thumbnail, thumbnails, anim)
    .NotSaved()
    .Ignores({"audioSource"});
METHODS(KTCCinemaYouTubeController, Play, PauseMedia, ResumeMedia, StopMedia, MediaChanged, PlayApp, FullScreen);

void KTCCinemaPlayVideo::HandleTap() {
    auto player = KTCCinemaYouTubeController::Instance();
    playButton->SetCollider(false);
    if (HasBegun()) {
        player->ResumeMedia();
        return;
    }
    isStarting = true;
    if (player->thumbnail) player->thumbnail->SetEnabled(false);
    player->PrepareMedia();
    if (!anim) {
        Play();
        return;
    }
    constexpr int kInFront = 10000;  // of the screen
    if (auto group = anim->Get<SortingGroup>()) group->SetSortingOrder(kInFront);
    anim->gameObject->SetActive(true);
    anim->Play("Play");
    After(3, &Self::Play);
}

void KTCCinemaPlayVideo::Play() { KTCCinemaYouTubeController::Instance()->Play(); }

// One of the small buttons beside the screen, or over the large film.
class KTCCinemaTvButton : public KTInteractive {
    COMPONENT(KTCCinemaTvButton, KTInteractive)
    enum class Type : int32_t { close, fullscreen, pause };
    Type type{};

    void OnPointerDown(Vector2) override { Press(); }
    void Press() {
        auto player = KTCCinemaYouTubeController::Instance();
        if (type == Type::pause)
            player->PauseMedia();
        else
            player->SetFullScreen(type == Type::fullscreen);
    }
};
DESCRIBE(KTCCinemaTvButton, type).NotSaved();
METHODS(KTCCinemaTvButton, Press);

void KTCCinemaYouTubeController::SetControlsVisible(bool playing) {
    if (thumbnail) thumbnail->SetEnabled(!playing);
    for (auto& button : {fullscreenButton, pauseButton}) SetShown(button, playing);
    if (!playing) return;
    SetShown(anim, false);
    KTCCinemaPlayVideo::Instance()->Hide();
}

// An arrow that leads out of the hall. A tap on it pauses the film.
class KTCCinemaStopVideo : public KTBehaviour {
    COMPONENT(KTCCinemaStopVideo, KTBehaviour)
    void Start() override { Listen(Get<KTClickableObject>()->OnPointerDown, &Self::Rn_OnPointerDown); }

  private:
    void Rn_OnPointerDown() {
        if (KTCCinemaPlayVideo::Instance()->HasBegun()) KTCCinemaYouTubeController::Instance()->PauseMedia();
    }
};
DESCRIBE(KTCCinemaStopVideo);

// The ticket machine. Two buttons choose the film that the hall shows. A tap on the machine itself gives a ticket.
class KTCCinemaTicketMachine : public KTBehaviour {
    COMPONENT(KTCCinemaTicketMachine, KTBehaviour)
    struct VideoData {
        RECORD(VideoData)
        std::string Name, Url;  // of the film; the address, Url, is only kept
        Ref<Sprite> Thumbnail;
    };
    Ref<SpriteRenderer> screen;
    Ref<KTClickableObject> leftButton, rightButton;
    int currentScreen = 0;
    Ref<KTClickableObject> spawnTicket;  // on the object of the tickets' spawner
    Ref<AudioClip> spawnSound;
    Ref<Transform> spawnPlace;  // where the last ticket waits
    RComponent videoPlayer;     // when it isn't set: the player of the town
    List<VideoData> Videos;

    void WhenLoaded() override {
        HandleChoosingVideo();
        if (leftButton) Listen(leftButton->OnPointerDown, &Self::HandleLeftMouseDown);
        if (rightButton) Listen(rightButton->OnPointerDown, &Self::HandleRightMouseDown);
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandleTicketSpawn);
    }

    void BeforeSave() override { EndSlide(); }

  private:
    void HandleLeftMouseDown() { GoToFilm(-1); }
    void HandleRightMouseDown() { GoToFilm(1); }
    void GoToFilm(int by) {
        currentScreen += by;
        HandleChoosingVideo();
    }

    void HandleChoosingVideo() {
        int count = int(Videos.size());
        if (!count) return;
        currentScreen = Wrap(currentScreen, count);
        auto& film = Videos[currentScreen];
        if (screen) screen->SetSprite(film.Thumbnail);
        auto player = videoPlayer.GetTarget<KTCCinemaYouTubeController>();
        if (!player) player = KTCCinemaYouTubeController::Instance();
        if (player) player->ChooseFilm(film.Name, film.Url, currentScreen);
    }

    void EndSlide() {
        StopAllRoutines();
        OpenFor(ticketLock, GetWithin<KTDraggableObject>(spawnPlace));
    }

    void HandleTicketSpawn() {
        EndSlide();  // else the last ticket would be moved while it falls
        if (auto oldTicket = GetWithin<KTDraggableObject>(spawnPlace)) {
            oldTicket->LeaveSocket();
            oldTicket->SetWorldPosition(FreePlace(oldTicket.get(), oldTicket->WorldPosition(), 0.6f));
            oldTicket->BeginDrop();
        } else if (spawnPlace && spawnPlace->ChildCount() &&
                   !spawnPlace->Within<KTDraggableObject>(Inactive::Include)) {
            return;  // something else blocks the slot
        }
        auto spawner = GetFrom<KTClickSpawner>(spawnTicket);
        if (spawner && spawner->GenerateNewItem()) StartRoutine(SlideTicket(spawner->SpawnedDraggable()));
    }

    Routine SlideTicket(Ref<KTDraggableObject> ticket) {
        ticketLock.Close(ticket->Physics()->DraggableCollider());
        co_await Seconds(0.1f);
        PlaySound(spawnSound);
        constexpr float kSlide = 0.1f;
        float end = ticket ? ticket->LocalPosition().y : 0;
        if (ticket && !ticket->HaveASocketParent()) end -= kSlide;  // but a socket keeps its thing at its place
        co_await Over(1, [=](float part) {
            if (ticket) ticket->SetLocalPositionY(end + kSlide * (1 - part));
        });
        OpenFor(ticketLock, ticket);
    }

    TouchLock ticketLock;
};
DESCRIBE(KTCCinemaTicketMachine::VideoData, Name, Url, Thumbnail);
DESCRIBE_WITH_UNUSED(KTCCinemaTicketMachine, screen, leftButton, rightButton, currentScreen, spawnTicket,
                     UNUSED_FIELD(Ref<Transform>, ticketPlace), spawnSound, spawnPlace, videoPlayer, Videos);

}  // namespace
