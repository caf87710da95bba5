#include "core/basics/in_front.h"
#include "core/basics/user_interface.h"
#include "core/objects/camera_manager.h"
#include "core/script.h"
#include "engine/draw/video.h"
#include "engine/ui/canvas.h"
#include "engine/ui/selectable.h"

namespace {

// A television or cinema screen. A tap starts and stops its film. Two quick taps show the film on the whole screen.
class KTEVideoPlayer : public KTBehaviour {
    COMPONENT(KTEVideoPlayer, KTBehaviour)
    Ref<Canvas> canvas;  // lies over the film on the whole screen
    Ref<Button> exitFullscreenButton;
    Ref<Texture2D> defaultTexture;  // while no film runs
    Ref<KTClickableObject> clickable;

    bool IsFullScreen() const { return isFullScreen; }

    void Start() override {
        if (canvas) canvas->SetSortingOrder(kOnTop);
        if (exitFullscreenButton) Listen(exitFullscreenButton->onClick, &Self::ExitFullscreen);
        Listen(KTCameraManager::Instance()->onRoomChanged, &Self::ExitFullscreen);
        Listen(Player()->onEnd, &Self::EndedVideo);
        EndedVideo();
        if (auto sound = Within<AudioSource>())  // in the plane of the camera: loud here, not heard next door
            sound->transform->SetPosition(
                {Vector2(sound->transform->Position()), KTCameraBounds::Instance()->WorldPosition3().z});
        if (clickable) Listen(clickable->OnPointerDown, &Self::Clickable_OnPointerDown);
    }

    void OnDisable() override { NormalScreen(); }

  private:
    Ref<VideoPlayer> Player() const { return Get<VideoPlayer>(); }
    void Clickable_OnPointerDown() {
        if (isFullScreen) {
            NormalScreen();
            return;
        }
        if (Time::Now() - lastPointerDown < 1) {
            FullScreen();
            return;
        }
        lastPointerDown = Time::Now();
        if (Player()->IsPlaying()) {
            EndedVideo();
            return;
        }
        PlayRandom();
    }

    void PlayRandom() {  // there is only one film
        NormalScreen();
        Player()->Play();
    }

    void FullScreen() {
        isFullScreen = true;
        SetBackdropShown(true);
        Player()->ShowOver(Camera::Main());
        SetShown(canvas, true);
        if (!Player()->IsPlaying()) Player()->Play();
        KTUserInterface::HideOthers(disabledInterfaces, GetFrom<KTUserInterface>(canvas));
    }

    void NormalScreen() {
        if (isFullScreen) SetBackdropShown(false);
        isFullScreen = false;
        Player()->ShowOn(Within<Renderer>());
        SetShown(canvas, false);
        KTUserInterface::Show(disabledInterfaces);
    }

    void ExitFullscreen() {
        if (isFullScreen) NormalScreen();
    }

    void EndedVideo() {
        NormalScreen();
        Player()->Stop();
        SetDefaultTexture();
    }

    void SetDefaultTexture() {
        if (!defaultTexture) return;
        Within<Renderer>()->SetValue("_MainTex", defaultTexture);
        Within<Renderer>()->SetValue("_Color", kWhite);  // the material of a screen may be dark
    }

    // Shows black around a film that is wider than the screen.
    void SetBackdropShown(bool shown) {
        if (!backdrop) {
            backdrop = GameObject::Create("Backdrop")->Add<SpriteRenderer>();
            backdrop->gameObject->hideFlags |= GameObject::DontSave;
            backdrop->SetSprite(
                Sprite::Create(Texture2D::FromPixels(1, 1, {0, 0, 0, 255}), {0, 0, 1, 1}, {0.5f, 0.5f}, 1));
            backdrop->transform->SetLocalScale({10000, 10000, 1});
            backdrop->SetSortingLayer("S_DRAGGABLE");
            backdrop->SetSortingOrder(kOnTop);
        }
        backdrop->gameObject->SetActive(shown);
    }

    static inline Ref<SpriteRenderer> backdrop;  // one for all screens
    bool isFullScreen = false;
    double lastPointerDown = -1;
    List<Ref<KTUserInterface>> disabledInterfaces;
};
DESCRIBE(KTEVideoPlayer, canvas, exitFullscreenButton, defaultTexture, clickable)
    .NotSaved()
    .Ignores({"rezolution", "videoList"});
METHODS(KTEVideoPlayer, PlayRandom, FullScreen, NormalScreen, ExitFullscreen, SetDefaultTexture);

}  // namespace
